// The displayed root part, the work part and the work occurrence.
#include "host/part/context.h"
#include "host/part/occurrence.h"
#include "host/system/lasting.h"
#include <map>

using namespace KYR;

namespace {
// Holds the shared state of root part, work part and work occurrence, and converts geometry
// between the frames that follow from it. Setters check a tag before storing it, and the queries
// check again, because a part may be closed or a component deleted in between. Setting the root
// resets the other two, so the order is root, work part, occurrence, as in CONTEXT_show. The
// occurrence last used is remembered for each pair of root and work part.
struct Context {
    tag_t root = 0, work = 0, occurrence = 0;
    std::map<std::pair<tag_t, tag_t>, tag_t> last_occurrence; // by root and work part
};
Lasting<Context> context;
tag_t open_part(tag_t t) { return OM::find_as<PART_part>(t) ? t : 0; }

void use_occurrence(tag_t occ) {
    Context& c = context();
    c.occurrence = occ;
    // The key is read from the state, so the new work part must be stored before this call.
    if (occ) c.last_occurrence[{c.root, c.work}] = occ;
}
} // namespace

tag_t CONTEXT_ask_root_part() { return open_part(context().root); }
tag_t CONTEXT_ask_work_part() { return open_part(context().work); }
tag_t CONTEXT_ask_work_occ() {
    const Context& c = context();
    if (!c.occurrence || OCC_is_part_occurrence(c.occurrence)) return c.occurrence;
    const std::vector<tag_t> others = OCC_ask_part_occs_in_part(c.root, c.work); // its component was deleted
    return first_of(others);
}

void CONTEXT_set_root_part_quiet(tag_t part) {
    context().root = context().work = open_part(part);
    context().occurrence = 0;
}
void CONTEXT_set_work_part_quiet(tag_t part) {
    Context& c = context();
    c.work = open_part(part);
    c.occurrence = 0;
    if (!c.work || c.work == c.root) return;
    const auto last = c.last_occurrence.find({c.root, c.work});
    // The remembered component may have been deleted since, so it is tested before it is used
    // again.
    if (last != c.last_occurrence.end() && OCC_is_part_occurrence(last->second)) return use_occurrence(last->second);
    const std::vector<tag_t> all = OCC_ask_part_occs_in_part(c.root, c.work);
    use_occurrence(first_of(all));
}
void CONTEXT_set_work_occ_quiet(tag_t occ) {
    const tag_t part = OCC_is_part_occurrence(occ) ? OCC_ask_prototype_of_occ(occ) : 0;
    // An occurrence of the root part itself counts as working in the root, just like no
    // occurrence.
    if (!part || part == context().root) return CONTEXT_set_work_part_quiet(context().root);
    context().work = part;
    use_occurrence(occ);
}

CONTEXT_shown CONTEXT_ask_shown() { return {CONTEXT_ask_root_part(), CONTEXT_ask_work_part(), CONTEXT_ask_work_occ()}; }
void CONTEXT_show(const CONTEXT_shown& s) {
    CONTEXT_set_root_part_quiet(s.root);
    if (s.root != CONTEXT_ask_root_part()) return; // it was closed meanwhile
    CONTEXT_set_work_part_quiet(s.work);
    if (s.occurrence) CONTEXT_set_work_occ_quiet(s.occurrence);
}

// ---- coordinates ------------------------------------------------------------------------------------------------

static Matrix4 to_absolute(int from) {
    if (from == CONTEXT_ABSOLUTE) return {};
    const tag_t occ = CONTEXT_ask_work_occ();
    const Matrix4 of_work_part = occ ? OCC_ask_transform_of_occurrence(occ) : Matrix4{};
    const auto* csys = OM::find_as<ENTITY>(WCS_ask());
    // The work coordinate system falls back to the work part's frame when there is none.
    if (from != CONTEXT_WCS || !csys) return of_work_part;
    return concat_matrices(of_work_part, csys->ask_frame().value_or(Matrix4{}));
}
static Matrix4 between(int from, int to) {
    // Goes up from the first frame to absolute and then down into the second. Equal frames skip
    // this, which spares the values any rounding.
    return from == to ? Matrix4{} : concat_matrices(inverse(to_absolute(to)), to_absolute(from));
}
Point3 CONTEXT_adjust_point(int from, const Point3& p, int to) { return apply(between(from, to), p); }
Vector3 CONTEXT_adjust_vector(int from, const Vector3& v, int to) { return apply(between(from, to), v); }
Vector3 CONTEXT_adjust_direction(int from, const Vector3& v, int to) {
    Vector3 turned = CONTEXT_adjust_vector(from, v, to);
    // If a change of units turns (1, 0, 0) into (25.4, 0, 0), unitizing and multiplying by the old
    // length gives (1, 0, 0) again. A vector without length is returned as it came.
    return VEC3_unitize(turned, 0) > 0 ? turned * length(v) : v;
}
Matrix3 CONTEXT_adjust_matrix(int from, const Matrix3& m, int to) {
    const auto turned = [&](const Vector3& axis) { return CONTEXT_adjust_direction(from, axis, to); };
    return {turned(m.x), turned(m.y), turned(m.z)};
}
tag_t WCS_ask() {
    const auto* p = OM::find_as<PART_part>(CONTEXT_ask_work_part());
    return p && p->GetWcs() ? p->GetWcs().tag : 0;
}

namespace KYR::Part::Context {
PART_part* GetActiveRootPart() { return OM::find_as<PART_part>(CONTEXT_ask_root_part()); }

void CoreContextStateSaver::RestoreContext() {
    // The exchange lets the first call alone restore, so after an explicit restore the destructor
    // does not undo what was changed since.
    if (!std::exchange(m_restored, true) && m_before != CONTEXT_ask_shown()) CONTEXT_show(m_before);
}
} // namespace KYR::Part::Context
