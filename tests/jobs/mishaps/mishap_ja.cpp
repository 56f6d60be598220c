// For scripts of tests: makes calls of the kernel fail, and tells all that a part holds.
#include "host/feature/record.h"
#include "host/jam/describe.h"
#include "host/kernel/measure.h"
#include "host/kernel/occ.h"
#include "host/part/attribute.h"
#include "host/part/context.h"
#include <Standard_ConstructionError.hxx>
#include <fmt/format.h>
#include <map>
#include <sstream>

#define JA_PREFIX TEST_MISHAP
NAMED_CLASS(void, "QVOpen.Mishap", "QVOpen.QVObject", 0, none)

static int calls, failing;
// Set only when a call was made to fail, so an empty text after a run means that the run made
// fewer calls than the number asked for.
static std::string failed;

// The count is raised before it is compared, so fail_at(0) never throws, and fail_at(3) throws in
// the third call only: the calls after it, such as those that clean up, go through.
static void on_call(const char* function) {
    if (++calls != failing) return;
    failed = function;
    throw Standard_ConstructionError("made to fail");
}
static void fail_at(int call) { // 0: only counts them
    calls = 0;
    failing = call;
    failed.clear();
    occ_on_call = on_call;
}
// Only takes the hook away. The count stays until the next fail_at, so GetCalls still answers
// after Stop.
static std::string stop() { // the function that failed; empty: there were not so many calls
    occ_on_call = nullptr;
    return failed;
}

static std::string text(const KYR::Attr::Value& v) {
    std::ostringstream out;
    if (const auto* s = std::get_if<std::string>(&v)) out << *s;
    if (const auto* n = std::get_if<int>(&v)) out << *n;
    if (const auto* r = std::get_if<double>(&v)) out << *r;
    return out.str();
}
// Puts what is compared of one feature in one line, so that a change of its name, notes, bodies or
// attributes shows as another line. Rounding to six digits and four decimals keeps small numerical
// noise out.
static std::string line_of(const FEATURE_RECORD& f) {
    std::ostringstream out;
    out << FREC_ask_displayed_name(f);
    for (const FREC_diagnostic& d : f.AskDiagnostics()) out << " note " << d.code;
    for (const tag_t t : FREC_ask_body_eids(f)) {
        const BV_mass m = BV_TOPOL_eval_mass_props(PX_ask_ptag_of_ky_eid(t));
        out << fmt::format(" {:.6g} at {:.4f} {:.4f} {:.4f}", m.amount * 1e9, m.centre.x * 1e3, m.centre.y * 1e3,
                           m.centre.z * 1e3);
    }
    // Sorted by title, so the order in which the iterator gives them does not matter.
    std::map<std::string, std::string> attributes;
    for (KYR::Attr::Iterator i(f.ask_tag()); const auto a = i.GetNext();) attributes[a->desc.title] = text(a->value);
    for (const auto& [title, value] : attributes) out << " [" << title << '=' << value << ']';
    return out.str();
}
std::vector<std::string> MISHAP_state() {
    const tag_t part = CONTEXT_ask_work_part();
    // The counts show objects left behind or lost that no feature's line would tell of.
    std::map<std::string, int> objects; // but for the names of faces, which are given when somebody asks
    for (KYR::OM::Object* o : KYR::OM::objects_of(part, KYR::OM::Object::ThisClass()))
        if (!o->ask_top()->ask_class().is_transient() && !(o->ask_class().kind & KYR::OM::handle) &&
            o->ask_class().name != "KYR::PIECE_LABEL")
            ++objects[o->ask_class().name];
    std::vector<std::string> lines;
    for (const auto& [name, count] : objects) lines.push_back(name + ' ' + std::to_string(count));
    for (const FEATURE_RECORD* f : FREC_ask_all_frecs_of_part(part)) lines.push_back(line_of(*f));
    return lines;
}
METHOD(FailAt, fail_at, in("call"))
METHOD(Stop, stop, result("function"))
METHOD(
    GetCalls, [] { return calls; }, result("calls"))
METHOD(GetState, MISHAP_state, out("lines"))
