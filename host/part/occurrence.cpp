// Components, and the questions about their occurrences.
#include "host/part/occurrence.h"
#include "host/math/unit.h"
#include "host/om/need.h"
#include "host/om/undo.h"
#include "host/om/update.h"
#include "host/part/context.h"
#include "host/part/loading.h"
#include "host/part/refset.h"
#include "host/part/tree.h"
#include "host/part/xform.h"
#include "host/system/error.h"
#include "host/system/lasting.h"
#include <algorithm>

using namespace KYR;
namespace fs = std::filesystem;

// Adds, moves and removes the components of a part and answers questions about the occurrences
// that follow from them. A component is stored in its parent; a change of its child or placement,
// and its destruction, are reported to the shared OccurrenceTrees, which hold what is derived from
// it. Questions lead from a tag to a part occurrence, directly or through the entity occurrence
// that lies in it, and from there to the component, the prototype part or the matrix to the root.
// Which entities are in use is read from the component's reference set at the moment of the
// question.
OM_REGISTER(KYR::OCC_instance, 0, 0, "host", 1)
OM_REGISTER(KYR::PartOccurrence, 0, KYR::OM::derived, "host", 1)
OM_REGISTER(KYR::EntityOccurrence, 0, KYR::OM::derived, "host", 1)

namespace {
OccurrenceTrees& trees() { return OccurrenceTrees::get(); }
EntityOccurrence* entity_occurrence(tag_t t) { return find_derived<EntityOccurrence>(t); }
// Of either kind of occurrence; null for an object that is none.
PartOccurrence* place_of(tag_t t) {
    if (EntityOccurrence* e = entity_occurrence(t)) return &e->ask_part_occurrence();
    return part_occurrence(t);
}
std::vector<tag_t> tags_of(const std::vector<PartOccurrence*>& occurrences) {
    return each(occurrences, &PartOccurrence::ask_tag);
}
tag_t part_of(tag_t entity) {
    const OM::Object* o = OM::find(entity);
    return o ? o->ask_part() : 0;
}
OCC_instance& need_instance(tag_t t) { return OM::need<OCC_instance>(t, "component"); }
void check_rigid(const Matrix4& m) {
    if (!XFORM_is_rigid(m))
        ERROR_raise(Fault::wrong_argument, "A component can be moved and turned, but not scaled or mirrored");
}
// Searches depth first through the components of a part. The set of parts already seen keeps a
// part that is used a hundred times from being searched a hundred times. A part that is not loaded
// cannot be looked into and counts as not containing anything but itself.
bool contains(tag_t part, tag_t looked_for, OM::Set& seen) {
    if (part == looked_for) return true;
    const auto* p = OM::find_as<PART_part>(part);
    if (!p || !seen.insert(part)) return false;
    return std::any_of(p->instances().begin(), p->instances().end(),
                       [&](const OCC_instance* i) { return i && contains(i->ask_child(), looked_for, seen); });
}
} // namespace

// ---- components -------------------------------------------------------------------------------------------------

PART_part& OCC_instance::ask_parent() const { return PART_ask(ask_part()); }
ReferenceSet* OCC_instance::ask_reference_set() const { return m_referenceSet; }
void OCC_instance::set_child(tag_t part) {
    // Relative to the parent's folder, so that an assembly can be moved together with its parts:
    // for a parent /d/a/top.prt and a part /d/b/x.prt this is ../b/x.prt, with forward slashes on
    // every platform.
    std::string file =
        PART_ask(part).ask_file().lexically_proximate(ask_parent().ask_file().parent_path()).generic_string();
    if (m_file != file) set(m_file, std::move(file));
    // A new file name alone does not concern the trees; they are told only when another part takes
    // the place. Saving a parent calls this for its loaded components, mostly with the same part.
    if (m_child.tag == part) return;
    set(m_child, OM::Tag(part));
    trees().changed(ask_part(), ask_tag());
}
// Works on the stored text alone, so the child need not be loaded, but the parent must have its
// new file name already. With x.prt stored, a move from /d/a to /d/b gives /d/a/x.prt first and
// then ../a/x.prt.
void OCC_instance::parent_moved(const fs::path& old_folder) {
    const fs::path file = (old_folder / m_file).lexically_normal();
    set(m_file, file.lexically_proximate(ask_parent().ask_file().parent_path()).generic_string());
}
// Takes any matrix as it is. Those who call it check beforehand that it is rigid.
void OCC_instance::set_placement(const Matrix4& m) {
    set(m_placement, m);
    trees().changed(ask_part(), ask_tag());
}
// The trees need no word of this: is_in_use reads both fields anew for each question, and the part
// occurrences are the same whatever the reference set.
void OCC_instance::set_reference_set(ReferenceSet* s, bool empty) {
    set(m_referenceSet, s);
    set(m_empty, empty);
}
static Lasting<std::map<tag_t, KYR::OM::Set>> former_components; // by their parent
// Makes an empty set for a parent that has lost nothing. A part stays listed even when it is used
// again, so whoever reads this has to check its present uses, as saving a subset does.
const KYR::OM::Set& PART_ask_former_components(tag_t part) { return former_components()[part]; }
void OCC_instance::cascade_destroy() {
    // Noted before the base class does its share, while the component still tells its parent and
    // child.
    former_components()[ask_part()].insert(m_child);
    trees().changed(ask_part(), ask_tag());
    ENTITY::cascade_destroy();
}

// Every check comes before the object is made, so a refusal leaves the parent as it was. The child
// must be open already, since its file name is asked for.
OCC_instance& OCC_add_component_of_class(const OM::Class& c, tag_t parent_tag, tag_t child, const Matrix4& rigid,
                                         const std::string& name, OCC_kind kind) {
    check_rigid(rigid);
    PART_part& parent = PART_ask(parent_tag);
    if (parent.ask_kind() == PART_kind::enforced_piece_part) ERROR_raise(Fault::enforced_piece_part);
    const fs::path& file = PART_ask(child).ask_file();
    // The search starts in the child and looks for the parent: where C holds B and B holds A,
    // adding C to A is refused. Adding a part to itself is found in the first step.
    if (OM::Set seen; contains(child, parent_tag, seen))
        ERROR_raise(Fault::contains_itself, "Part " + parent.ask_file().string() +
                                                " cannot become a component of itself through " + file.string());
    // Created inside the parent from the start, because set_child asks for the parent's folder to
    // shorten the file name.
    auto& i = static_cast<OCC_instance&>(*OM::create(c, parent_tag));
    i.set_child(child);
    i.set_placement(rigid);
    i.set_kind(kind);
    i.SetUserName(name);
    parent.add_instance(i);
    return i;
}
tag_t OCC_add_component(tag_t parent, const fs::path& file, const Matrix4& rigid, const std::string& name,
                        OCC_kind kind) {
    check_rigid(rigid); // before anything is loaded
    // Only for its error: a parent that is not open has to be refused before a file is loaded for
    // it.
    PART_ask(parent);
    return OCC_add_component_of_class(OCC_instance::ThisClass(), parent, PART_load(file), rigid, name, kind).ask_tag();
}
tag_t DieDesUtilsCreatePart(tag_t parent, const fs::path& file) {
    UNDO_scope undo("New component");
    const tag_t part = PART_create(file, PART_ask_units(parent));
    const tag_t instance =
        OCC_add_component_of_class(OCC_instance::ThisClass(), parent, part, {}, file.stem(), OCC_ordinary).ask_tag();
    // An exception before this point leaves the scope without keeping, and both the new part and
    // its component go.
    undo.keep();
    return instance;
}
void OCC_remove_component(tag_t t) {
    UPDATE_log_object_to_delete(need_instance(t).ask_tag());
    UPDATE_do_delete_no_update(); // links through it are broken now, and their users will have to say so
    trees().refresh_all();        // references to its occurrences read 0 from now on
}
// The matrix replaces the old placement and is not applied on top of it. To shift a component by
// 10, pass its present placement with 10 added.
void OCC_move_component(tag_t t, const Matrix4& rigid) {
    check_rigid(rigid);
    need_instance(t).set_placement(rigid);
    UPDATE_log_object_to_update(t); // what takes geometry from it, or through it, follows
}
void OCC_use_reference_set(tag_t t, tag_t set) {
    auto* s = OM::find_as<ReferenceSet>(set);
    // Three cases pass: 0 for the entire part, REFSET_empty for nothing, and a reference set that
    // lies in the child part itself. One of the parent or of another component is refused.
    if (set && set != REFSET_empty && (!s || s->ask_part() != need_instance(t).ask_child()))
        ERROR_raise(Fault::wrong_argument, "The component has no reference set " + std::to_string(set));
    need_instance(t).set_reference_set(s, set == REFSET_empty);
}
tag_t OCC_ask_instance(tag_t part_occ) {
    const PartOccurrence* o = part_occurrence(part_occ);
    return o ? OM_ask_object_tag(o->ask_instance()) : 0;
}
int OCC_ask_occurrence_kind(tag_t part_occ) {
    const PartOccurrence* o = part_occurrence(part_occ);
    const OCC_instance* i = o ? o->ask_instance() : nullptr;
    return i ? i->ask_kind() : OCC_ordinary;
}

// ---- occurrences and prototypes ---------------------------------------------------------------------------------

ES_type EntityOccurrence::entity_type() const {
    // The type is asked of the prototype each time. When the part of the prototype has been closed
    // there is none to ask, and the answer is 0, 0.
    const auto* e = OM::find_as<ENTITY>(m_prototype);
    return e ? e->entity_type() : ES_type{0, 0};
}
std::string EntityOccurrence::ask_journal_class_name() const {
    const auto* e = OM::find_as<ENTITY>(m_prototype);
    return e ? e->ask_journal_class_name() : ENTITY::ask_journal_class_name();
}
std::optional<Matrix4> EntityOccurrence::ask_frame() const {
    const auto* e = OM::find_as<ENTITY>(m_prototype);
    const auto frame = e ? e->ask_frame() : std::nullopt;
    if (!frame) return frame;
    // For an inch part under a millimetre root this matrix also scales by 25.4: a frame 2 inches
    // along x lands at 50.8, and its axes become 25.4 long. The loop brings the three axis columns
    // back to length 1 and leaves the fourth, the origin, scaled.
    Matrix4 m = concat_matrices(m_partOccurrence->to_root(), *frame);
    for (std::size_t column = 0; column < 3; ++column) { // axes stay unit vectors whatever the units are
        Vector3 axis{m.m[column], m.m[column + 4], m.m[column + 8]};
        VEC3_unitize(axis);
        m.m[column] = axis.x, m.m[column + 4] = axis.y, m.m[column + 8] = axis.z;
    }
    return m;
}

bool OCC_is_occurrence(tag_t t) { return place_of(t) != nullptr; }
bool OCC_is_part_occurrence(tag_t t) { return part_occurrence(t) != nullptr; }
tag_t OCC_ask_prototype_of_occ(tag_t t) {
    tag_t prototype = 0;
    if (const EntityOccurrence* e = entity_occurrence(t))
        prototype = e->ask_prototype();
    else if (const PartOccurrence* p = part_occurrence(t))
        prototype = p->ask_part();
    // The occurrence keeps the tag of its prototype while that is not loaded; callers are to get 0
    // then, which is also how OCC_is_part_of_part_occ_loaded finds out.
    return OM::find(prototype) ? prototype : 0;
}
tag_t OCC_ask_part_occurrence(tag_t t) { return OM_ask_object_tag(place_of(t)); }

// The order matters: a root has no component and shows everything, the empty set shows nothing,
// and only then does a missing reference set mean the entire part.
static bool is_in_use(const PartOccurrence& o, tag_t entity) { // by the reference set of the component
    const OCC_instance* i = o.ask_instance();
    if (!i) return true;
    if (i->is_empty()) return false;
    const ReferenceSet* s = i->ask_reference_set();
    return !s || s->contains(entity);
}
tag_t OCC_establish_occurrence(tag_t part_occ, tag_t entity) {
    PartOccurrence* o = part_occurrence(part_occ);
    // The entity must lie in the very part of this occurrence. One from a component further down
    // needs the part occurrence of that component.
    return o && part_of(entity) == o->ask_part() ? trees().entity_occurrence(*o, entity) : 0;
}
tag_t OCC_establish_beside(tag_t shown, tag_t entity) {
    return OCC_is_occurrence(shown) ? OCC_establish_occurrence(OCC_ask_part_occurrence(shown), entity) : entity;
}
tag_t OCC_find_occurrence(tag_t part_occ, tag_t entity) {
    const PartOccurrence* o = part_occurrence(part_occ);
    return o && is_in_use(*o, entity) ? OCC_establish_occurrence(part_occ, entity) : 0;
}
std::vector<tag_t> OCC_ask_occs_of_entity_in_part(tag_t entity, tag_t root) {
    std::vector<tag_t> out;
    // One result for each use that shows the entity: a part used three times, once with a
    // reference set that leaves the entity out, gives two.
    for (PartOccurrence* o : trees().uses(root, part_of(entity)))
        if (is_in_use(*o, entity)) out.push_back(trees().entity_occurrence(*o, entity));
    return out;
}
std::vector<tag_t> OCC_ask_occurrences_of_entity(tag_t entity) {
    return OCC_ask_occs_of_entity_in_part(entity, CONTEXT_ask_root_part());
}
std::vector<tag_t> OCC_cycle_ents_in_part_occ(tag_t part_occ, int type) {
    std::vector<tag_t> out;
    const PartOccurrence* o = part_occurrence(part_occ);
    if (!o || !OM::find(o->ask_part())) return out;
    for (auto* e : OM::objects_of<ENTITY>(o->ask_part())) {
        // A type that is asked for is matched even when it is not displayable; without one, only
        // displayable entities pass.
        if (type ? e->entity_type().type != type : !e->is_displayable()) continue;
        if (const tag_t t = OCC_find_occurrence(part_occ, e->ask_tag())) out.push_back(t);
    }
    return out;
}

// ---- trees ------------------------------------------------------------------------------------------------------

tag_t OCC_ask_root_of_occ_part(tag_t part) { return OM_ask_object_tag(trees().root_of(part)); }
// Only the direct components are looked at. One loaded component is enough to make the part an
// assembly here.
tag_t OCC_ask_loaded_root_of_occ_part(tag_t part) {
    const PartOccurrence* root = trees().root_of(part);
    if (!root) return 0;
    const auto& components = root->children();
    const bool any = std::any_of(components.begin(), components.end(),
                                 [](const PartOccurrence* o) { return OM::find(o->ask_part()); });
    return any ? root->ask_tag() : 0;
}
std::vector<tag_t> OCC_ask_part_occs_in_part(tag_t root, tag_t part) { return tags_of(trees().uses(root, part)); }
std::vector<tag_t> OCC_ask_part_occs_of_occ_part(tag_t part) {
    const tag_t shown = CONTEXT_ask_root_part();
    std::vector<tag_t> out = OCC_ask_part_occs_in_part(shown, part);
    for (const tag_t root : trees().roots())
        if (root != shown)
            for (const PartOccurrence* o : trees().uses(root, part)) out.push_back(o->ask_tag());
    return out;
}
bool OCC_is_same_place(const Matrix4& a, const Matrix4& b) {
    // The same limit holds for all elements, so it is a length in the root's units for the
    // position and a plain number for the axes.
    return std::ranges::equal(a.m, b.m, [](double x, double y) { return std::abs(x - y) < 1e-6; });
}
std::vector<tag_t> OCC_ask_uses_in_place(tag_t part_occ) {
    const Matrix4 place = OCC_ask_transform_of_occurrence(part_occ);
    std::vector<tag_t> uses =
        OCC_ask_part_occs_in_part(PART_ask_part_of_object(part_occ), OCC_ask_prototype_of_occ(part_occ));
    std::erase_if(uses, [&](tag_t use) { return !OCC_is_same_place(OCC_ask_transform_of_occurrence(use), place); });
    return uses;
}
std::vector<tag_t> OCC_ask_children_of_part_occ(tag_t part_occ) {
    const PartOccurrence* o = part_occurrence(part_occ);
    return o ? tags_of(o->children()) : std::vector<tag_t>{};
}
std::vector<tag_t> OCC_ask_all_children_of_part_occ(tag_t part_occ) {
    std::vector<tag_t> out;
    // The lambda gets itself as an argument, as it has no name to call itself by. With B and D in
    // the root and C in B the order is B, C, D; the starting occurrence is not included.
    const auto add_below = [&](const auto& self, const PartOccurrence& o) -> void {
        for (const PartOccurrence* c : o.children()) {
            out.push_back(c->ask_tag());
            self(self, *c);
        }
    };
    if (const PartOccurrence* o = part_occurrence(part_occ)) add_below(add_below, *o);
    return out;
}
std::vector<tag_t> OCC_where_is_part_used(tag_t part) { return trees().users_of(part); }
bool OCC_is_part_of_part_occ_loaded(tag_t part_occ) {
    return OCC_is_part_occurrence(part_occ) && OCC_ask_prototype_of_occ(part_occ);
}
bool OCC_is_really_visible(tag_t part_occ) {
    const PartOccurrence* o = part_occurrence(part_occ);
    if (!o) return false;
    // One blanked occurrence on the way up to the root hides all that is below it.
    for (; o; o = o->ask_parent())
        if (o->is_blanked()) return false;
    return true;
}
void OCC_set_layer_on_part_occurrence(tag_t part_occ, int layer) { ES_set_layer(part_occ, layer); }

// ---- coordinates ------------------------------------------------------------------------------------------------

Matrix4 OCC_ask_transform_of_occurrence(tag_t occ) {
    const PartOccurrence* o = place_of(occ);
    return o ? o->to_root() : Matrix4{};
}
Matrix4 OCC_ask_place(tag_t occ) {
    // The matrix leads to the root, so the root part, not the prototype's, tells in which units it
    // is; that is the part that PART_ask_part_of_object gives for an occurrence.
    return OCC_is_occurrence(occ) ? XFORM_in_metres(OCC_ask_transform_of_occurrence(occ), PART_ask_part_of_object(occ))
                                  : Matrix4{};
}
Point3 OCC_transform_point(tag_t occ, const Point3& p) { return apply(OCC_ask_transform_of_occurrence(occ), p); }
Point3 OCC_untransform_point(tag_t occ, const Point3& p) {
    return apply(inverse(OCC_ask_transform_of_occurrence(occ)), p);
}
// Between units the matrix changes lengths: from inches to millimetres the vector 1, 0, 0 becomes
// 25.4 long, and is brought back to 1 here.
Vector3 OCC_transform_direction(tag_t occ, const Vector3& v) { return unit(OCC_transform_vector(occ, v)); }
Vector3 OCC_untransform_direction(tag_t occ, const Vector3& v) {
    return unit(apply(inverse(OCC_ask_transform_of_occurrence(occ)), v));
}
Vector3 OCC_transform_vector(tag_t occ, const Vector3& v) { return apply(OCC_ask_transform_of_occurrence(occ), v); }

// ---- objects as the displayed assembly shows them ---------------------------------------------------------------

tag_t DIEDES_UTILS_OCC_ask_occ_of_tag(tag_t t) {
    const tag_t part = part_of(t);
    if (!part || OCC_is_occurrence(t) || part == CONTEXT_ask_root_part()) return t;
    // A part may be used many times; the use that is being worked in goes first. When its
    // reference set leaves the object out, the search goes on under the whole root.
    if (part == CONTEXT_ask_work_part())
        if (const tag_t o = OCC_find_occurrence(CONTEXT_ask_work_occ(), t)) return o;
    const std::vector<tag_t> all = OCC_ask_occurrences_of_entity(t);
    return all.empty() ? t : all.front();
}
std::vector<tag_t> DIEDES_UTILS_OCC_convert_tags(std::span<const tag_t> tags, int /*mode*/) {
    return each(tags, DIEDES_UTILS_OCC_ask_occ_of_tag);
}
