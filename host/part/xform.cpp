// Finds the source of a link through the assembly, in whatever tree the link is looked at.
#include "host/part/xform.h"
#include "host/kernel/curve.h"
#include "host/om/looking.h"
#include "host/part/context.h"
#include "host/part/loading.h"
#include "host/part/tree.h"
#include <algorithm>

using namespace KYR;
using Assy::Core::InterPartLinkContext;
using Assy::Core::PdmInterPartLinkContext;

// Remembers how to get from the part that owns a link to its source: so many levels up to an
// ancestor part, then down through given components. An XFORM refers to such a context, and
// transforms in one part with the same way can share it. When a matrix is asked for, the way is
// walked again from an occurrence of the owner and the result is stored in the context; if no use
// of the part has the way, the last stored matrix is the answer. The rest tells why a way fails,
// turns matrices into kernel transforms and carries occurrences over from one tree to another.
OM_REGISTER(KYR::Assy::Core::InterPartLinkContext, 0, 0, "host", 1)
OM_REGISTER(KYR::Assy::Core::PdmInterPartLinkContext, 0, 0, "host", 1)
OM_REGISTER(KYR::XFORM, 0, 0, "host", 1)

namespace {
Matrix4 between(const PartOccurrence& owner, const PartOccurrence& source) {
    // Leads from the source up to the root and from there down into the owner. With the owner
    // shifted by 10 and the source by 30 along x, the result shifts by 20. Both must be in the
    // same tree.
    return concat_matrices(inverse(owner.to_root()), source.to_root());
}
} // namespace

// ---- the way ----------------------------------------------------------------------------------------------------

static PartOccurrence* follow(const PartOccurrence* o, std::span<const OM::Tag> components) {
    // Stops at the first component that is missing. With no components the start itself is the
    // result, as when the source lies straight above the owner.
    for (const tag_t component : components)
        if (o = OccurrenceTrees::get().child(*o, component); !o) return nullptr;
    return const_cast<PartOccurrence*>(o);
}
PartOccurrence* InterPartLinkContext::Map(const PartOccurrence& owner) const {
    const PartOccurrence* o = &owner;
    for (int i = 0; i < m_levelsUp && o; ++i) o = o->ask_parent();
    // Counting levels is not enough: under another root the same number of steps may end in a
    // different assembly, where the components below would mean nothing.
    if (o && o->ask_part() == m_ancestor) return follow(o, m_down);
    // An owner that went over to another subset, and a workset saved under another name, have the same subsets beside
    // them.
    for (o = &owner; o && !PART_ask(o->ask_part()).IsWorkset();) o = o->ask_parent();
    if (!o) return nullptr;
    for (const PartOccurrence* subset : o->children()) {
        // If the subset is the ancestor itself, the whole way lies below it. Otherwise the way
        // began in the workset and its first component led to a subset, so that one is skipped and
        // the rest tried in each subset.
        const bool is_top = subset->ask_part() == m_ancestor;
        // With a single component nothing would remain after skipping it, and any subset would
        // pass for the source.
        if (!is_top && m_down.size() < 2) continue;
        if (PartOccurrence* source = follow(subset, std::span(m_down).subspan(is_top ? 0 : 1))) return source;
    }
    return nullptr;
}
void InterPartLinkContext::set_last_matrix(const Matrix4& m) {
    const UNDO_looking_scope follows_from_the_components;
    // Runs while a matrix is merely being asked for, so the object is touched only if the value
    // differs.
    if (m != m_matrix) set(m_matrix, m);
}
static bool is_above(const OCC_instance& component, tag_t part, int levels) {
    // With two levels, the component may hold the part itself or an assembly that uses it. The
    // falling count also ends the search where parts contain each other.
    return levels > 0 && (component.ask_child() == part ||
                          std::ranges::any_of(OCC_where_is_part_used(part),
                                              [&](tag_t user) { return is_above(component, user, levels - 1); }));
}
bool InterPartLinkContext::may_lead_through(const OCC_instance& component) const {
    // The way up is stored only as a number of levels, so any component that could lie on it
    // counts; the way down is known by its tags.
    return is_above(component, ask_part(), m_levelsUp) || std::ranges::count(m_down, OM::Tag(component.ask_tag()));
}
bool InterPartLinkContext::has_lost_component() const {
    tag_t assembly = m_ancestor;
    for (const tag_t t : m_down) {
        const auto* component = OM::find_as<OCC_instance>(t);
        // A component that is no stub is gone. A stub counts as lost only if the assembly that
        // should hold it is open; while that is closed, the component is just not loaded.
        if (!component) return !OM::is_stub(t) || OM::find(assembly); // that may have been made anew
        assembly = component->ask_child();
    }
    return false;
}
const OCC_instance* InterPartLinkContext::ask_unloaded_component() const {
    // The first closed part on the way decides, as what lies below it cannot be reached before it
    // is open.
    for (const tag_t t : m_down)
        if (const auto* component = OM::find_as<OCC_instance>(t); component && !OM::find(component->ask_child()))
            return component;
    return nullptr;
}
bool InterPartLinkContext::is_same_way(const InterPartLinkContext& c) const {
    // The matrix is left out, since it follows from the way. The class is compared so that
    // set_managed does not get the plain context back.
    return &ask_class() == &c.ask_class() && ask_part() == c.ask_part() && m_levelsUp == c.m_levelsUp &&
           m_ancestor == c.m_ancestor && m_down == c.m_down;
}
void PdmInterPartLinkContext::OnLoad(ENTITY* link_revision, ENTITY* source_revision) {
    SetLinkRevision(link_revision);
    SetSourceRevision(source_revision);
}

// ---- the transform ----------------------------------------------------------------------------------------------

void XFORM::InitCreate(Kind kind, int update_option) {
    set(m_kind, int{kind});
    set(m_updateOption, update_option);
}
// The way of the fresh context must be complete before this call, as it forms the key. Where an
// equal one exists, the fresh one is destroyed, so callers must not use it afterwards.
void XFORM::share_context(InterPartLinkContext& fresh) {
    // Only a hint where to look: what it names may have died or changed, and is compared.
    static auto& known = *new std::map<std::pair<tag_t, std::vector<tag_t>>, tag_t>;
    std::vector<tag_t> way{fresh.m_ancestor, static_cast<tag_t>(fresh.m_levelsUp)};
    way.insert(way.end(), fresh.m_down.begin(), fresh.m_down.end());
    tag_t& same = known[{ask_part(), std::move(way)}];
    auto* old = OM::find_as<InterPartLinkContext>(same);
    if (old && old != &fresh && old->is_same_way(fresh)) {
        set(m_context, old);
        OM::destroy(&fresh);
    } else {
        set(m_context, &fresh);
        same = fresh.ask_tag();
    }
}
void XFORM::set_way(const PartOccurrence& owner, const PartOccurrence& source) {
    const auto to_owner = way_to(owner), to_source = way_to(source);
    // For r, s1, a and r, s2, b the ways part at index 1: two levels up from a, the ancestor is
    // the part of r, and the way down is s2, b.
    const auto [up, down] = std::ranges::mismatch(to_owner, to_source);
    // Nothing in common means two different roots. This has to be ruled out before up[-1], which
    // would lie in front of the first element.
    if (up == to_owner.begin())
        ERROR_raise(Fault::occurrence_unfit_for_transform,
                    "The source of a link must be in the same assembly as the part that links it");
    auto* way = OM::create<InterPartLinkContext>(ask_part());
    way->m_levelsUp = static_cast<int>(to_owner.end() - up);
    way->m_ancestor = up[-1]->ask_part();
    for (const PartOccurrence* o : std::span(down, to_source.end()))
        way->m_down.emplace_back(o->ask_instance()->ask_tag());
    // If share_context finds an equal way, this matrix goes with the fresh context, and the older
    // one keeps its own until XFORM_ask_xform renews it.
    way->m_matrix = between(owner, source);
    share_context(*way);
}
void XFORM::set_managed() {
    const InterPartLinkContext* old = m_context;
    if (!old || dynamic_cast<const PdmInterPartLinkContext*>(old)) return;
    // A new context is made instead of changing the old one, which other transforms may share.
    auto* managed = OM::create<PdmInterPartLinkContext>(ask_part());
    managed->m_levelsUp = old->m_levelsUp;
    managed->m_ancestor = old->m_ancestor;
    managed->m_down = old->m_down;
    managed->m_matrix = old->m_matrix;
    share_context(*managed);
}

// ---- calls ------------------------------------------------------------------------------------------------------

static XFORM* find_xform(tag_t t) { return OM::find_as<XFORM>(t); }

tag_t XFORM_assy_context_parms_create(tag_t work_occ, tag_t source_occ, int update_option) {
    const tag_t root = OCC_ask_root_of_occ_part(CONTEXT_ask_root_part());
    // An occurrence of 0 stands for the root of the displayed assembly, for either end.
    const PartOccurrence* owner = part_occurrence(work_occ ? work_occ : root);
    const PartOccurrence* source = part_occurrence(source_occ ? source_occ : root);
    if (!owner || !source) ERROR_raise(Fault::occurrence_unfit_for_transform);
    XFORM* x = OM::create<XFORM>(owner->ask_part());
    x->InitCreate(XFORM::assembly_context, update_option);
    try {
        x->set_way(*owner, *source);
    } catch (...) {
        // set_way raises if the two have no root in common; without this the part would keep a
        // transform that has no way.
        OM::destroy(x);
        throw;
    }
    return x->ask_tag();
}
tag_t XFORM_assy_context_find_or_create(tag_t work_occ, tag_t source_occ) {
    XFORM* fresh = find_xform(XFORM_assy_context_parms_create(work_occ, source_occ));
    // Works because share_context gives equal ways the same context object: whoever refers to it
    // has the same way, and only the update option is left to compare.
    for (const auto* o : OM::referencing<XFORM>(fresh->ask_context()->ask_tag()))
        if (o != fresh && o->ask_update_option() == fresh->ask_update_option()) {
            OM::destroy(fresh);
            return o->ask_tag();
        }
    return fresh->ask_tag();
}
tag_t XFORM_create_identity_pilo_xform(tag_t part, tag_t object, int update_option) {
    XFORM* x = OM::create<XFORM>(PART_ask(part).ask_tag());
    x->InitCreate(XFORM::position_independent, update_option);
    x->set_object(object);
    return x->ask_tag();
}
tag_t EXTRACT_UTILS_create_xform() { return XFORM_create_identity_pilo_xform(CONTEXT_ask_work_part(), 0); }

static PartOccurrence* map_from(const XFORM& x, tag_t context_occ) {
    const PartOccurrence* owner =
        part_occurrence(context_occ ? context_occ : KYR::Join::AskPartOccFromXform(x.ask_tag()));
    // An occurrence of some other part is refused, because the levels up are counted from the part
    // that holds the transform.
    return owner && x.ask_context() && owner->ask_part() == x.ask_part() ? x.ask_context()->Map(*owner) : nullptr;
}
tag_t XFORM_assy_context_ask_part_occ(tag_t t, tag_t context_occ) {
    const XFORM* x = find_xform(t);
    return x ? OM_ask_object_tag(map_from(*x, context_occ)) : 0;
}
tag_t XFORM_assy_context_ask_occ(tag_t t, tag_t context_occ, tag_t entity) {
    return OCC_establish_occurrence(XFORM_assy_context_ask_part_occ(t, context_occ), entity);
}

static bool is_kind(tag_t t, int kind) {
    const XFORM* x = find_xform(t);
    return x && x->ask_kind() == kind;
}
bool XFORM_is_pilo_xform(tag_t t) { return is_kind(t, XFORM::position_independent); }
bool XFORM_is_assy_context_xform(tag_t t) { return is_kind(t, XFORM::assembly_context); }
bool XFORM_is_xform_dumb(tag_t t) { return is_kind(t, XFORM::dumb); }
bool XFORM_is_broken(tag_t t) {
    const XFORM* x = find_xform(t);
    return x && x->ask_context() && x->ask_context()->has_lost_component();
}
// The file of the component itself, or of a subassembly that it lies in.
static bool lacks_file(const XFORM* x) {
    const OCC_instance* component = x && x->ask_context() ? x->ask_context()->ask_unloaded_component() : nullptr;
    return component && PART_is_unloadable(component->ask_child());
}
// Both ends of the way. Under another root than the one where the link was made it may be missing; then the other uses
// of the part have it, also in trees that are not displayed.
struct Ends {
    const PartOccurrence *owner = nullptr, *source = nullptr;
};
static Ends find_ends(const XFORM& x) {
    // Owner 0 is kept from map_from, which would choose an occurrence by itself and return a
    // source whose owner is missing here.
    const auto below = [&x](tag_t owner) { return Ends{part_occurrence(owner), owner ? map_from(x, owner) : nullptr}; };
    // The displayed assembly comes first, then the part as a root of its own, and only then every
    // other use, so the same link can get its matrix from another tree when the first has no way.
    for (const tag_t owner : {KYR::Join::AskPartOccFromXform(x.ask_tag()), OCC_ask_root_of_occ_part(x.ask_part())})
        if (const Ends ends = below(owner); ends.source) return ends;
    for (const tag_t owner : OCC_ask_part_occs_of_occ_part(x.ask_part()))
        if (const Ends ends = below(owner); ends.source) return ends;
    return {};
}
bool XFORM_lacks_file(tag_t t) { return lacks_file(find_xform(t)); }
bool XFORM_leads_out_of_sight(tag_t t) {
    const XFORM* x = find_xform(t);
    // find_ends stands last, as it may walk through every use of the part.
    return x && x->ask_context() && !x->ask_context()->has_lost_component() && !lacks_file(x) && !find_ends(*x).source;
}
bool XFORM_has_lost_source(tag_t xform, tag_t source) {
    if (OM::find(source)) return false;
    if (!OM::is_stub(source)) return true;
    const auto* shown = OM::find_as<PartOccurrence>(XFORM_assy_context_ask_part_occ(xform, 0));
    // The source is only a stub here. It is lost if its part is open and still lacks it, or if the
    // transform's part is shown but a file on the way cannot be had.
    return (shown && OM::find(shown->ask_part())) ||
           (Join::AskPartOccFromXform(xform) && lacks_file(find_xform(xform)));
}

Matrix4 XFORM_ask_xform(tag_t t) {
    const XFORM* x = find_xform(t);
    if (!x || !x->ask_context()) return {};
    // Without a source the stored matrix stays, so a link keeps its last place while parts on its
    // way are closed.
    if (const auto [owner, source] = find_ends(*x); source) x->ask_context()->set_last_matrix(between(*owner, *source));
    return x->ask_context()->ask_last_matrix();
}
BV_ENTITY_t XFORM_create_kernel_transform(const Matrix4& matrix, tag_t part) {
    Matrix4 m = matrix;
    // One length serves for all three axes, so the matrix must scale evenly. For a source in
    // inches and an owner in millimetres the scale is 25.4, and the division leaves a pure
    // rotation.
    const double scale = length(apply(m, Vector3{1, 0, 0})); // of the units; the kernel has but one
    for (const std::size_t row : {0, 4, 8}) {
        for (std::size_t column = 0; column < 3; ++column) m.m[row + column] /= scale;
        // The shift is a length in the units of the given part, which therefore has to be the
        // owner's: with a factor of 0.001, 50 becomes 0.05.
        m.m[row + 3] *= PART_ask_bv_scale_factors(part).to_kernel;
    }
    return BV_TRANSF_create(m);
}
static Matrix4 matrix_of(BV_ENTITY_t way) { // which goes
    const Matrix4 m = BV_TRANSF_ask(way);
    // The kernel transform belongs to this function once it is passed in, and must not be used
    // afterwards.
    BV_ENTITY_delete({way});
    return m;
}
Matrix4 XFORM_in_metres(const Matrix4& m, tag_t part) { return matrix_of(XFORM_create_kernel_transform(m, part)); }
bool XFORM_is_rigid(const Matrix4& m) {
    const Vector3 x = apply(m, Vector3{1, 0, 0}), y = apply(m, Vector3{0, 1, 0}), z = apply(m, Vector3{0, 0, 1});
    constexpr double tolerance = 1e-6;
    // The cross product also rules out mirrored matrices: with z turned to 0, 0, -1 it differs
    // from z by 2. The length of z needs no check of its own, as it follows from x and y.
    return length(cross(x, y) - z) < tolerance && std::fabs(dot(x, y)) < tolerance &&
           std::fabs(length(x) - 1) < tolerance && std::fabs(length(y) - 1) < tolerance &&
           std::isfinite(m.m[3] + m.m[7] + m.m[11]) && m.m[15] == 1 && m.m[12] == 0 && m.m[13] == 0 && m.m[14] == 0;
}
BV_ENTITY_t XFORM_ask_kernel_transform(tag_t t) {
    const XFORM* x = find_xform(t);
    if (!x) ERROR_raise(Fault::not_an_assembly_transform);
    return XFORM_create_kernel_transform(XFORM_ask_xform(t), x->ask_part());
}
Matrix4 XFORM_ask_place(tag_t t) { return t ? matrix_of(XFORM_ask_kernel_transform(t)) : Matrix4{}; }
tag_t XFORM_ask_assy_context_of_xform(tag_t t) {
    const XFORM* x = find_xform(t);
    return x ? OM_ask_object_tag(x->ask_context()) : 0;
}
void XFORM_convert_link_usage_type_for_xform(tag_t t, int usage) {
    // Usage 1 is the only one that has an effect, and nothing here turns a managed context back
    // into a plain one.
    if (XFORM* x = find_xform(t); x && usage == 1) x->set_managed();
}

tag_t KYR::Join::AskPartOccFromXform(tag_t t) {
    const XFORM* x = find_xform(t);
    if (!x) return 0;
    const tag_t owner = x->ask_part(), root = CONTEXT_ask_root_part();
    if (owner == root) return OCC_ask_root_of_occ_part(root);
    // A weld's part may be shown in several subsets, but its ways start in the one where it was made.
    const auto leads_there = [x](tag_t use) { return !x->ask_context() || map_from(*x, use); };
    const tag_t work = owner == CONTEXT_ask_work_part() ? CONTEXT_ask_work_occ() : 0;
    if (work && leads_there(work)) return work;
    const std::vector<tag_t> uses = OCC_ask_part_occs_in_part(root, owner);
    if (const auto use = std::ranges::find_if(uses, leads_there); use != uses.end()) return *use;
    // No use has the way, so the link is at least given some place: the one worked in, or the
    // first.
    return work ? work : first_of(uses);
}
bool KYR::Join::IsSinglePart() {
    return OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(CONTEXT_ask_root_part())).empty();
}

// ---- one assembly seen from parts of it -------------------------------------------------------------------------

tag_t OCC_remap_occurrence(tag_t occ, tag_t part) {
    return OCC_remap_occurrence_to_use(occ, OCC_ask_root_of_occ_part(part));
}
tag_t OCC_remap_occurrence_to_use(tag_t occ, tag_t use) {
    const PartOccurrence *there = part_occurrence(use), *o = part_occurrence(OCC_ask_part_occurrence(occ));
    std::vector<tag_t> down;
    // Climbs from the occurrence to the nearest one above it, or itself, that shows the same part
    // as the use, and notes the components passed.
    while (there && o && o->ask_part() != there->ask_part()) {
        down.push_back(OM_ask_object_tag(o->ask_instance()));
        o = o->ask_parent();
    }
    if (!o) return 0;
    // Noted from the bottom up, so they are walked backwards: for r/s/a/b and the part of s, b and
    // a were noted, and the descent takes a, then b.
    for (auto component = down.rbegin(); component != down.rend() && there; ++component)
        there = OccurrenceTrees::get().child(*there, *component);
    // For an entity this is only the part occurrence around it; the entity itself is established
    // there below.
    if (!there || OCC_is_part_occurrence(occ)) return OM_ask_object_tag(there);
    return OCC_establish_occurrence(there->ask_tag(), OCC_ask_prototype_of_occ(occ));
}
std::optional<tag_t> IP_is_object_not_in_work_context(tag_t t) {
    const tag_t work_occ =
        CONTEXT_ask_work_occ() ? CONTEXT_ask_work_occ() : OCC_ask_root_of_occ_part(CONTEXT_ask_root_part());
    tag_t place = OCC_ask_part_occurrence(t);
    if (!place) {
        // The object is no occurrence but lies in a part directly. In the work part it is in
        // context; for another part its first use in the displayed assembly is taken.
        const tag_t part = PART_ask_part_of_object(t);
        if (!part || part == CONTEXT_ask_work_part()) return std::nullopt;
        const std::vector<tag_t> uses = OCC_ask_part_occs_in_part(CONTEXT_ask_root_part(), part);
        place = first_of(uses);
    }
    // Nothing is returned both for the work occurrence itself and for a part that the displayed
    // assembly does not use.
    return place && place != work_occ ? std::optional(place) : std::nullopt;
}
