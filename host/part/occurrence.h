// Components, and the tree of occurrences that follows from them for each part that is looked at as a whole.
//
// A part occurrence is a component as the root part shows it; an entity of a component seen from there is an entity
// occurrence, with a tag of its own. Both are derived: made when asked for, never saved, and back under the same tag
// when their component comes back. An entity of the root part is its own occurrence. Every list is in the order of
// the components, depth first.
#pragma once
#include "host/part/part.h"
#include <unordered_map>

enum OCC_kind { // what a component is for its parent
    OCC_ordinary = 0,
    OCC_workset = 1,
    OCC_subset = 2,
    OCC_panel = 3,
    OCC_design_feature = 7,
    OCC_design_control_element = 8
};

namespace KYR {
class OCC_instance : public ENTITY {
    OM_BEGIN(OCC_instance, ENTITY)
    OM_MEMBER(1, std::string, m_file) // relative to the folder of the parent
    OM_MEMBER(2, OM::Tag, m_child)
    OM_MEMBER(3, Matrix4, m_placement)
    OM_MEMBER(4, OM::Ref<ReferenceSet>, m_referenceSet) // null: the entire part
    OM_MEMBER(5, bool, m_empty)                         // uses the empty reference set
    OM_MEMBER(7, OCC_kind, m_kind)
    OM_PUBLIC
    PART_part& ask_parent() const;
    tag_t ask_child() const { return m_child; } // the part; may not be loaded
    const std::string& ask_file() const { return m_file; }
    const Matrix4& ask_placement() const { return m_placement; } // rigid, in the parent's units
    ReferenceSet* ask_reference_set() const;
    bool is_empty() const { return m_empty; }
    OCC_kind ask_kind() const { return m_kind; }

    void set_child(tag_t part); // found again by where its file lies from that of the parent
    void parent_moved(const std::filesystem::path& old_folder); // to the folder where it is now
    void set_placement(const Matrix4&);
    void set_reference_set(ReferenceSet*, bool empty);
    void set_kind(OCC_kind k) { set(m_kind, k); }
    void cascade_destroy() override;

    ES_type entity_type() const override { return {302, 0}; }
};

class PartOccurrence : public ENTITY {
    OM_BEGIN(PartOccurrence, ENTITY)
    OM_JOURNAL_CLASS("QVOpen.Assemblies.Component")
    OM_PUBLIC
    PartOccurrence() { inherit_display(); }
    PartOccurrence* ask_parent() const { return m_parent; } // null: the root occurrence
    const PartOccurrence& ask_root() const { return m_parent ? m_parent->ask_root() : *this; }
    OCC_instance* ask_instance() const { return static_cast<OCC_instance*>(OM::find(m_instance)); } // null for a root
    tag_t ask_part() const { return m_part; } // the prototype part; may not be loaded
    const Matrix4& to_root() const { return m_toRoot; }
    const std::vector<PartOccurrence*>& children() const { return m_children; }

    ES_type entity_type() const override { return {63, 1}; }
    const ENTITY* display_parent() const override { return m_parent; }

  private:
    friend class OccurrenceTrees;
    PartOccurrence* m_parent = nullptr;
    tag_t m_instance = 0, m_part = 0;
    Matrix4 m_toRoot;
    std::vector<PartOccurrence*> m_children;
    std::unordered_map<tag_t, class EntityOccurrence*> m_entities; // by prototype
    std::uint64_t m_generation = 0;                                // of the tree when it was last in it
};

class EntityOccurrence : public ENTITY {
    OM_BEGIN(EntityOccurrence, ENTITY)
    OM_PUBLIC
    EntityOccurrence() { inherit_display(); }
    PartOccurrence& ask_part_occurrence() const { return *m_partOccurrence; }
    tag_t ask_prototype() const { return m_prototype; }

    ES_type entity_type() const override;
    std::string ask_journal_class_name() const override; // of its prototype
    const ENTITY* display_parent() const override { return OM::find_as<ENTITY>(m_prototype); }
    std::optional<Matrix4> ask_frame() const override;

  private:
    friend class OccurrenceTrees;
    PartOccurrence* m_partOccurrence = nullptr;
    tag_t m_prototype = 0;
};
} // namespace KYR

// ---- components -------------------------------------------------------------------------------------------------

// Loads the file when it is not open. 207 when the part would contain itself.
tag_t OCC_add_component(tag_t parent, const std::filesystem::path& file, const Matrix4& rigid, const std::string& name,
                        OCC_kind = OCC_ordinary); // the instance; 670156 for a matrix that is not rigid
KYR::OCC_instance& OCC_add_component_of_class(const KYR::OM::Class&, tag_t parent, tag_t child, const Matrix4& rigid,
                                              const std::string& name, OCC_kind);
// A new, empty part in the parent's units as a component at the parent's origin: the instance. Nothing stays of a
// failure.
tag_t DieDesUtilsCreatePart(tag_t parent, const std::filesystem::path& file);
void OCC_remove_component(tag_t instance);
void OCC_move_component(tag_t instance, const Matrix4& rigid);
void OCC_use_reference_set(tag_t instance, tag_t set); // 0: entire part; REFSET_empty: nothing
tag_t OCC_ask_instance(tag_t part_occ);                // 0 for a root occurrence
int OCC_ask_occurrence_kind(tag_t part_occ);

// ---- occurrences and prototypes ---------------------------------------------------------------------------------

bool OCC_is_occurrence(tag_t); // of a part or an entity, and there at this moment
bool OCC_is_part_occurrence(tag_t);
tag_t OCC_ask_prototype_of_occ(tag_t occ); // of a part occurrence its part; 0: not loaded, or no occurrence
tag_t OCC_ask_part_occurrence(tag_t occ);  // of a part occurrence: itself
tag_t OCC_find_occurrence(tag_t part_occ, tag_t entity);      // 0: of another part, or not in the reference set in use
tag_t OCC_establish_occurrence(tag_t part_occ, tag_t entity); // the same whatever the reference set
tag_t OCC_establish_beside(tag_t shown, tag_t entity);        // in the same component; without one the entity itself
std::vector<tag_t> OCC_ask_occs_of_entity_in_part(tag_t entity, tag_t root);
std::vector<tag_t> OCC_ask_occurrences_of_entity(tag_t entity);              // under the displayed root
std::vector<tag_t> OCC_cycle_ents_in_part_occ(tag_t part_occ, int type = 0); // 0: every displayable type

// ---- trees ------------------------------------------------------------------------------------------------------

tag_t OCC_ask_root_of_occ_part(tag_t part);        // root occurrence of the part's own tree
tag_t OCC_ask_loaded_root_of_occ_part(tag_t part); // 0 when no component of it is loaded: it is a single part
std::vector<tag_t> OCC_ask_part_occs_in_part(tag_t root, tag_t part);
std::vector<tag_t> OCC_ask_part_occs_of_occ_part(tag_t part); // in every tree, the displayed root's first
bool OCC_is_same_place(const Matrix4&, const Matrix4&);
std::vector<tag_t> OCC_ask_uses_in_place(tag_t part_occ); // several subsets may show a part in one place; with itself
std::vector<tag_t> OCC_ask_children_of_part_occ(tag_t part_occ);
std::vector<tag_t> OCC_ask_all_children_of_part_occ(tag_t part_occ);
std::vector<tag_t> OCC_where_is_part_used(tag_t part); // the using parts, once for each use
bool OCC_is_part_of_part_occ_loaded(tag_t part_occ);
bool OCC_is_really_visible(tag_t part_occ); // neither it nor one above it is blanked
void OCC_set_layer_on_part_occurrence(tag_t part_occ, int layer);

// ---- coordinates: of the prototype in its part's units, and of the root part in its units ------------------------

Matrix4 OCC_ask_transform_of_occurrence(tag_t occ); // prototype → root
Matrix4 OCC_ask_place(tag_t occ);                   // the same, rigid and in metres; of what is none the identity
Point3 OCC_transform_point(tag_t occ, const Point3&);
Point3 OCC_untransform_point(tag_t occ, const Point3&);
Vector3 OCC_transform_direction(tag_t occ, const Vector3&); // a unit vector
Vector3 OCC_untransform_direction(tag_t occ, const Vector3&);
Vector3 OCC_transform_vector(tag_t occ, const Vector3&); // the length changes with the units

// ---- objects as the displayed assembly shows them ---------------------------------------------------------------

// An occurrence and an object of the root part stay as they are; any other object becomes its occurrence in the work
// occurrence when it lies in the work part, else its first one under the root. Without any it stays.
tag_t DIEDES_UTILS_OCC_ask_occ_of_tag(tag_t);
std::vector<tag_t> DIEDES_UTILS_OCC_convert_tags(std::span<const tag_t>, int mode = 1);
inline tag_t DIEDES_UTILS_OCC_ask_prototype_of_tag(tag_t t) { // of an object that is no occurrence: itself
    return OCC_is_occurrence(t) ? OCC_ask_prototype_of_occ(t) : t;
}
