// The command that puts labels on welds, or edits one. "[Title]" in its text shows that attribute of the weld,
// "[0.2@Title]" with two decimals, and follows it from then on.
#pragma once
#include "host/builder/annotation.h"
#include "weld/tools/annotation/plane.h"

namespace KYR::Weld {
// Builds labels for picked welds, or rewrites the one label that InitCreate was given. InitCreate
// has to run first, because it creates the selection list and the sub-builders for text, origin,
// leader and style that commit reads. While a label is being edited, commit settles its plane and
// origin before it rewrites the content.
struct LeaderPlace;
}
namespace KYR::WeldJA {
class WeldLabelBuilder : public Annot::GlueBuilder {
    OM_BEGIN(WeldLabelBuilder, Annot::GlueBuilder)
    OM_JOURNAL_CLASS("QVOpen.Weld.WeldLabelBuilder")
    OM_ATTRIBUTE(0, OM::Owned<SELECT_OBJECT_list>, Objects, m_objects)
    OM_ATTRIBUTE(1, OM::Owned<Annot::TextWithEditControlsBuilder>, Text, m_text)
    OM_ATTRIBUTE(2, OM::Owned<Annot::OriginBuilder>, Origin, m_origin)
    OM_ATTRIBUTE(3, PlaneType, PlaneType, m_planeType)
    OM_MEMBER(4, OM::Ref<ENTITY>, m_userCsys)
    OM_ATTRIBUTE(5, bool, IncludeLeader, m_includeLeader, true)
    OM_ATTRIBUTE(6, OM::Owned<Annot::LeaderBuilder>, Leader, m_leader)
    OM_ATTRIBUTE(7, OM::Owned<Annot::StyleBuilder>, Style, m_style)
    OM_MEMBER(8, std::vector<OM::Ref<ENTITY>>, m_committedObjects)
    OM_PUBLIC
    void InitCreate(PART_part*, tag_t label = 0);
    tag_t GetUserCsys() const { return OM_ask_object_tag(m_userCsys); }
    // Tag 0 clears the system. EditPlaces does that once the plane is applied, so that the next
    // commit doesn't choose the plane again.
    void SetUserCsys(tag_t csys) { set(m_userCsys, OM::Ref<ENTITY>::of(csys)); }

    tag_list GetCommittedObjects() override; // of all its commits
    bool CanHaveMultipleCommittedObjects() const override { return true; }
    bool needs_defaults() const override { return !AskEdited(); }

  protected:
    // Returns 0 even on success; the labels are handed out by GetCommittedObjects.
    tag_t commit() override;
    void FillData(Annot::AnnotationData&, tag_t part) const override;

  private:
    void EditPlaces(Annot::AnnotationObject&);
    Annot::Plane AskPlaneOfNewLabel(tag_t part) const;
    // The new label has no text, weld or leader end yet. EditLabel fills these in for new and
    // edited labels alike, so it has to follow.
    tag_t CreateLabel(const Weld::LeaderPlace&, tag_t part) const;
    void EditLabel(Annot::AnnotationObject&, const Weld::LeaderPlace&) const;
    std::vector<std::string> GetLabelTextLines(const Weld::LeaderPlace&) const;
};
using WeldLabelBuilderFactory = OM::Factory<WeldLabelBuilder>;
} // namespace KYR::WeldJA
