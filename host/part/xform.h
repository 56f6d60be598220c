// Assembly transforms: the way from a part that links geometry in to the component that the geometry comes from.
//
// The way is stored, not the matrix alone: so many levels up to a common ancestor, then down through named components.
// It holds in every tree that contains it, follows the component when that moves, and is broken when a piece is
// missing.
#pragma once
#include "host/part/occurrence.h"

namespace KYR::Assy::Core {
// The way itself. All transforms of a part that go the same way share one; it dies with the last of them.
class InterPartLinkContext : public ENTITY {
    OM_BEGIN(InterPartLinkContext, ENTITY)
    OM_MEMBER(1, int, m_levelsUp)
    OM_MEMBER(2, OM::Tag, m_ancestor)          // the part at the top of the way
    OM_MEMBER(3, std::vector<OM::Tag>, m_down) // the components from there to the source
    OM_MEMBER(4, Matrix4, m_matrix)            // source → owner, as last seen
    OM_PUBLIC
    InterPartLinkContext() { m_condemned = true; }
    PartOccurrence* Map(const PartOccurrence& owner) const; // null: broken here
    const Matrix4& ask_last_matrix() const { return m_matrix; }
    void set_last_matrix(const Matrix4&);
    bool may_lead_through(const OCC_instance&) const;           // in one of the trees that show the owner
    bool leads_to_component() const { return !m_down.empty(); } // not to what lies in the ancestor itself
    bool has_lost_component() const;                    // one on the way down was deleted; not loaded is not lost
    const OCC_instance* ask_unloaded_component() const; // the first on the way down that is there without its part

    ES_type entity_type() const override { return {217, 0}; }
    bool is_displayable() const override { return false; }

  private:
    friend class KYR::XFORM;
    bool is_same_way(const InterPartLinkContext&) const;
};

// A link between parts of a managed design: its ends name what is linked, once both are known there.
class PdmInterPartLinkContext : public InterPartLinkContext {
    OM_BEGIN(PdmInterPartLinkContext, InterPartLinkContext)
    OM_ATTRIBUTE(1, OM::Ref<ENTITY>, LinkRevision, m_linkRevision)
    OM_ATTRIBUTE(2, OM::Ref<ENTITY>, SourceRevision, m_sourceRevision)
    OM_ATTRIBUTE(3, OM::Ref<ENTITY>, LinkedObject, m_linkedObject)
    OM_PUBLIC
    void OnLoad(ENTITY* link_revision, ENTITY* source_revision);
};
} // namespace KYR::Assy::Core

namespace KYR {
class XFORM : public ENTITY { // it dies with the last object that refers to it
    OM_BEGIN(XFORM, ENTITY)
    OM_MEMBER(1, int, m_kind)
    OM_MEMBER(2, int, m_updateOption, 3)
    OM_MEMBER(3, OM::Ref<Assy::Core::InterPartLinkContext>, m_context)
    OM_MEMBER(4, OM::Tag, m_object) // what a position-independent one was made for
    OM_PUBLIC
    XFORM() { m_condemned = true; }
    enum Kind { dumb = 0, assembly_context = 1, position_independent = 2 };
    void InitCreate(Kind, int update_option);

    int ask_kind() const { return m_kind; }
    int ask_update_option() const { return m_updateOption; }
    Assy::Core::InterPartLinkContext* ask_context() const { return m_context; }
    void set_object(tag_t t) { set(m_object, OM::Tag(t)); }
    void set_way(const PartOccurrence& owner, const PartOccurrence& source);
    void set_managed(); // the context becomes one between parts of a managed design

    ES_type entity_type() const override { return {215, 0}; }
    bool is_displayable() const override { return false; }

  private:
    void share_context(Assy::Core::InterPartLinkContext& fresh);
};
} // namespace KYR

tag_t XFORM_assy_context_parms_create(tag_t work_occ, tag_t source_occ, int update_option = 3); // 0: root occurrence
// For those who never change or delete it: one that leads the same way will do.
tag_t XFORM_assy_context_find_or_create(tag_t work_occ, tag_t source_occ);
tag_t XFORM_assy_context_ask_part_occ(tag_t xform, tag_t context_occ); // context 0: that of the owner; broken: 0
tag_t XFORM_assy_context_ask_occ(tag_t xform, tag_t context_occ, tag_t entity);
inline tag_t XFORM_ask_occ_in_assembly(tag_t xform, tag_t entity) {
    return XFORM_assy_context_ask_occ(xform, 0, entity);
}
tag_t XFORM_create_identity_pilo_xform(tag_t part, tag_t object, int update_option = 3); // position-independent
tag_t EXTRACT_UTILS_create_xform();                                                      // the same in the work part
bool XFORM_is_pilo_xform(tag_t);
bool XFORM_is_assy_context_xform(tag_t);
bool XFORM_is_xform_dumb(tag_t);
bool XFORM_is_broken(tag_t);          // a component on its way was deleted
bool XFORM_lacks_file(tag_t);         // that of a component on its way is missing or damaged
bool XFORM_leads_out_of_sight(tag_t); // its way runs through an assembly that is not open
// True when the source was deleted, or the file of its component is missing or holds another part by now. What is
// merely not loaded is not lost.
bool XFORM_has_lost_source(tag_t xform, tag_t source);
Matrix4 XFORM_ask_xform(tag_t); // source → owner, each in its units; the last one known while the way is broken
Matrix4 XFORM_ask_place(tag_t); // the same, rigid and from metres to metres; without transform the identity
BV_ENTITY_t XFORM_ask_kernel_transform(tag_t);                         // and as a new kernel transform
BV_ENTITY_t XFORM_create_kernel_transform(const Matrix4&, tag_t part); // of any matrix into the units of the part
Matrix4 XFORM_in_metres(const Matrix4&, tag_t part);                   // the same as a matrix
bool XFORM_is_rigid(const Matrix4&);          // turns and shifts, by finite numbers; neither scales nor mirrors
tag_t XFORM_ask_assy_context_of_xform(tag_t); // 0: none
void XFORM_convert_link_usage_type_for_xform(tag_t, int usage); // 1: link between parts of a managed design

tag_t OCC_remap_occurrence(tag_t occ, tag_t part); // the same occurrence seen in the part's own tree; 0: not in it
tag_t OCC_remap_occurrence_to_use(tag_t occ, tag_t part_occ); // the same below another use of a part that shows it
std::optional<tag_t> IP_is_object_not_in_work_context(tag_t object); // its part occurrence when it lies outside

namespace KYR::Join {
tag_t AskPartOccFromXform(tag_t xform); // the owner's occurrence under the displayed root
bool IsSinglePart();                    // the displayed root has no component
} // namespace KYR::Join
