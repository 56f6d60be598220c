// The builders of annotations and their parts, and the managers that give them to scripts.
#include "host/annotation/preferences.h"
#include "host/builder/annotation.h"
#include "host/jam/describe.h"

namespace Annot = KYR::Annot;

namespace text {
#define JA_PREFIX HOST_TEXT_WITH_EDIT_CONTROLS_BUILDER
CLASS(Annot::TextWithEditControlsBuilder, "QVOpen.TaggedObject", 0, object)
METHOD(GetEditorText, ([](B& b) { return b.GetEditorText(); }), out("lines"))
METHOD(SetEditorText, &B::SetEditorText, in("lines"))
#undef JA_PREFIX
} // namespace text

namespace plane {
#define JA_PREFIX HOST_PLANE_BUILDER
CLASS(Annot::PlaneBuilder, "QVOpen.TaggedObject", 0, object)
VALUE(PlaneMethod)
PROPERTY(CoordinateSystem, &B::GetCsysTag, &B::SetCsysTag, as("QVOpen.CoordinateSystem"))
#undef JA_PREFIX
} // namespace plane

namespace origin {
#define JA_PREFIX HOST_ORIGIN_BUILDER
CLASS(Annot::OriginBuilder, "QVOpen.TaggedObject", 0, object)
OWNED(Plane)
VALUE(OriginPoint)
#undef JA_PREFIX
} // namespace origin

namespace leader_data {
#define JA_PREFIX HOST_LEADER_DATA
CLASS(Annot::LeaderData, "QVOpen.TaggedObject", 0, object)
OWNED(Leader)
VALUE(Arrowhead)
#undef JA_PREFIX
} // namespace leader_data

namespace leader {
#define JA_PREFIX HOST_LEADER_BUILDER
CLASS(Annot::LeaderBuilder, "QVOpen.TaggedObject", 0, object)
OWNED(Leaders)
#undef JA_PREFIX
} // namespace leader

namespace style {
#define JA_PREFIX HOST_STYLE_BUILDER
CLASS(Annot::StyleBuilder, "QVOpen.TaggedObject", 0, object)
VALUE(TextHeight)
VALUE(Color)
#undef JA_PREFIX
} // namespace style

namespace associated {
#define JA_PREFIX HOST_ASSOCIATED_OBJECTS_BUILDER
CLASS(Annot::AssociatedObjectsBuilder, "QVOpen.TaggedObject", 0, object)
OWNED(Objects)
#undef JA_PREFIX
} // namespace associated

namespace line_weld {
#define JA_PREFIX HOST_LINE_WELD_BUILDER
CLASS(Annot::LineWeldBuilder, "QVOpen.Builder", 0, object)
OWNED(WeldObject)
OWNED(Origin)
OWNED(Leader)
OWNED(Style)
VALUE(SpaceFactor)
#undef JA_PREFIX
} // namespace line_weld

namespace pmi_line_weld {
#define JA_PREFIX HOST_PMI_LINE_WELD_BUILDER
CLASS(Annot::PmiLineWeldBuilder, "QVOpen.Annotations.LineWeldBuilder", 0, object)
OWNED(AssociatedObjects)
#undef JA_PREFIX
} // namespace pmi_line_weld

template <class Builder> static Builder* builder_for(tag_t part, tag_t symbol) {
    return KYR::OM::Factory<Builder>::Create(&PART_ask(part), symbol);
}
namespace welds {
#define JA_PREFIX HOST_WELD_COLLECTION
NAMED_CLASS(void, "QVOpen.Annotations.WeldCollection", "QVOpen.QVObject", 0, tag)
METHOD(CreateLineWeldBuilder, builder_for<Annot::LineWeldBuilder>, in("symbol", "QVOpen.Annotations.Weld"),
       result("builder"))
METHOD(CreatePmiLineWeldBuilder, builder_for<Annot::PmiLineWeldBuilder>, in("symbol", "QVOpen.Annotations.Weld"),
       result("builder"))
#undef JA_PREFIX
} // namespace welds

static Annot::LeaderData* new_leader(tag_t part) {
    const Annot::LeaderDefinition leader{.arrowhead = ANN_GBL_preferences().arrowheadType};
    return KYR::OM::Factory<Annot::LeaderData>::Create(part, leader);
}
namespace manager {
#define JA_PREFIX HOST_ANNOTATION_MANAGER
NAMED_CLASS(void, "QVOpen.Annotations.AnnotationManager", "QVOpen.QVObject", 0, tag)
PROPERTY(SpaceFactor, Annot::AskSpaceFactor, Annot::SetSpaceFactor)
METHOD(GetContents, ([](tag_t part) { return ES_cycle_entities_by_type(part, 25); }), out("annotations"))
METHOD(CreateLeaderData, new_leader, result("leader"))
#undef JA_PREFIX
} // namespace manager
