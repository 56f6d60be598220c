// Measures what a weld rests on and what it made, and tells what differs from the approved state.
#include "host/weld/checksum.h"
#include "host/builder/sc_collector.h"
#include "host/feature/relations.h"
#include "host/kernel/measure.h"
#include "host/kernel/topology.h"
#include "host/part/context.h"
#include "host/part/xform.h"
#include <algorithm>
#include <cmath>

// Measures the faces that a weld rests on and those of its body as lists of numbers, and keeps
// them in two sets. The Cache methods fill the cached set, and UpdateVerifiedChecksums copies it
// to the verified one. ProcessAlertMessages compares inputs, outputs and connected parts of both,
// so the caches have to be filled before it runs. The specific values are compared apart, in
// CompareFeatureSpecificChecksums, and have no part in the alert flag.
OM_REGISTER(KYR::ChecksumInfo, 0, 0, "host", 1)

namespace KYR {
namespace {
using List = std::vector<double>;
constexpr double tolerance = 1e-6; // relative

List measure(BV_ENTITY_t face) { // size, centre, box
    const BV_mass mass = BV_TOPOL_eval_mass_props(face);
    const Box3 box = BV_TOPOL_find_box(face);
    return {mass.amount, mass.centre.x, mass.centre.y, mass.centre.z, box.lo.x,
            box.lo.y,    box.lo.z,      box.hi.x,      box.hi.y,      box.hi.z};
}
// Puts ten numbers for each face one after the other, in the order of the faces: the same faces in
// another order can count as a change. No faces give an empty list.
List measure(const BV_list& faces) {
    List out;
    for (const BV_ENTITY_t f : faces) {
        const List l = measure(f);
        out.insert(out.end(), l.begin(), l.end());
    }
    return out;
}
// Positions count against the size of the whole: a coordinate may be 0.
bool is_same(const List& a, const List& b, double room = 0) {
    double size = 0;
    for (const double v : a) size = std::max(size, std::abs(v));
    return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                      [&](double x, double y) { return std::abs(x - y) <= tolerance * size + room; });
}
bool are_same(const std::vector<List>& a, const std::vector<List>& b) {
    return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](const List& x, const List& y) {
        return is_same(x, y, BV_SESSION_ask_precision()); // older boxes of round faces have that much room to spare
    });
}

// The files of the other parts that a weld takes geometry from, each once. Its own may be saved under any name.
std::vector<std::string> connected_parts(tag_t feature) {
    std::vector<std::string> out;
    auto* f = OM::find_as<FEATURE_RECORD>(feature);
    if (!f) return out;
    for (const BREF* b : ground_of(inputs_of(*f), f).bodies) {
        if (b->ask_part() == f->ask_part()) continue;
        const std::string file =
            PART_name_for_display(b->ask_part()) + "/" + std::to_string(OM::ask_number(b->ask_tag()));
        if (std::find(out.begin(), out.end(), file) == out.end()) out.push_back(file);
    }
    // The lists of parts are later compared as a whole, so the order in which the bodies were
    // found must not count.
    std::sort(out.begin(), out.end());
    return out;
}
} // namespace

ChecksumInfo* ChecksumInfo::CreateObjectForUpdate(tag_t part) {
    return OM::create<ChecksumInfo>(part ? part : CONTEXT_ask_work_part());
}

void ChecksumInfo::CacheCollectorChecksums(FEATURE_RECORD& f, std::span<const tag_t> collectors, bool) {
    log();
    m_cachedInputs.clear();
    // Each collector leaves one list for its faces, even an empty one, and then one for each
    // transform. With two faces and one transform that makes a list of 20 numbers and a list for
    // the way. Lists are compared place by place, so the order of the collectors counts.
    for (const tag_t c : collectors) {
        BV_list faces;
        for (const BODY_PIECE* p : ground_of({&c, 1}, &f).pieces)
            if (const BV_ENTITY_t e = PX_ask_ptag_of_ky_eid(p->ask_tag()); e != BV_ENTITY_null) faces.push_back(e);
        m_cachedInputs.push_back(measure(faces));
        // Faces picked in a component look the same wherever that is moved: the ways to them count, too.
        const auto* collector = OM::find_as<SC_base>(c);
        for (const tag_t t : collector ? collector->AskAllXforms() : tag_list{})
            if (OM::find_as<XFORM>(t)) {
                const auto way = XFORM_ask_xform(t).m;
                m_cachedInputs.emplace_back(way.begin(), way.end());
            }
    }
}
void ChecksumInfo::CacheFeatureOutputChecksums(FEATURE_RECORD& f) {
    log();
    m_cachedOutputs.clear();
    // A body that the kernel no longer has is passed over. It then shows as a list too few, which
    // are_same takes for a difference.
    for (const BREF* b : FREC_ask_brefs(f))
        if (BV_ENTITY_is(b->ask_body())) m_cachedOutputs.push_back(measure(BV_BODY_ask_faces(b->ask_body())));
}
// Replaces the whole list, while CacheParentConnectedPartStrings adds to it. So this one has to
// come first, and the parents after it.
void ChecksumInfo::CacheConnectedPartStrings(tag_t feature) { set(m_cachedParts, connected_parts(feature)); }
void ChecksumInfo::CacheParentConnectedPartStrings(tag_t parent) {
    auto all = m_cachedParts;
    for (std::string& s : connected_parts(parent))
        if (std::find(all.begin(), all.end(), s) == all.end()) all.push_back(std::move(s));
    set(m_cachedParts, std::move(all));
}
void ChecksumInfo::CacheFeatureSpecificChecksums(Lists values) { set(m_cachedSpecific, std::move(values)); }

ChecksumInfo::Difference ChecksumInfo::CompareFeatureSpecificChecksums() const {
    Difference d;
    // Nothing is approved yet, so there is nothing to differ from: every list counts as the same.
    if (!m_isVerified) return {false, std::vector<bool>(m_cachedSpecific.size(), true)};
    // What a later release looks at, too, was never approved in an older part, and is no change.
    const std::size_t approved = m_verifiedSpecific.size();
    // The count is tested first because std::equal reads as many cached lists as were approved.
    // With 2 approved and 3 cached the third passes as the same; with 3 approved and 2 cached the
    // shape is another.
    d.otherShape = approved > m_cachedSpecific.size() ||
                   !std::equal(m_verifiedSpecific.begin(), m_verifiedSpecific.end(), m_cachedSpecific.begin(),
                               [](const List& a, const List& b) { return a.size() == b.size(); });
    // After another shape `same` stays empty, so a caller must look at `otherShape` before it asks
    // for a place in it.
    for (std::size_t i = 0; !d.otherShape && i < m_cachedSpecific.size(); ++i)
        d.same.push_back(i >= approved || is_same(m_cachedSpecific[i], m_verifiedSpecific[i]));
    return d;
}
void ChecksumInfo::UpdateVerifiedChecksums() {
    log();
    m_verifiedInputs = m_cachedInputs;
    m_verifiedOutputs = m_cachedOutputs;
    m_verifiedSpecific = m_cachedSpecific;
    m_verifiedParts = m_cachedParts;
    m_isVerified = true;
    m_alertFlag = false;
}
void ChecksumInfo::ProcessAlertMessages(const std::set<int>& codes, FEATURE_RECORD& f) {
    // On the first run, or after Reset, the cached set becomes the approved one, and is then
    // compared below with its own copy.
    if (!m_isVerified) UpdateVerifiedChecksums();
    for (const int code : codes) FREC_log_diagnostic(f, code);
    const bool alert = !codes.empty() || m_cachedParts != m_verifiedParts ||
                       !are_same(m_cachedInputs, m_verifiedInputs) || !are_same(m_cachedOutputs, m_verifiedOutputs);
    // Set only when it changes, so that a run with the same outcome leaves the flag untouched.
    if (alert != m_alertFlag) SetAlertFlag(alert);
}
std::vector<std::string> ChecksumInfo::GetFeatureChecksums(bool inputs, bool outputs) const {
    std::vector<std::string> out;
    const auto add = [&](const Lists& lists) {
        for (const List& l : lists) {
            // A list without values still gives an empty text, so the texts keep the places of the
            // lists: the inputs first, then the outputs.
            std::string& text = out.emplace_back();
            for (const double v : l) text += (text.empty() ? "" : " ") + EXP_format_value(v);
        }
    };
    if (inputs) add(m_cachedInputs);
    if (outputs) add(m_cachedOutputs);
    return out;
}
} // namespace KYR
