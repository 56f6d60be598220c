// The builders of annotations and their parts, and the managers that give them to scripts.
#include "host/annotation/preferences.h"
#include "host/builder/annotation.h"
#include "host/jam/describe.h"
#include "host/part/entity_type.h"

namespace Annot = KYR::Annot;

namespace text {
#define JA_PREFIX HOST_TEXT_WITH_EDIT_CONTROLS_BUILDER
// The parts of an annotation stand directly under QVOpen.TaggedObject and not under
// QVOpen.Builder, so a script gets no Commit or Destroy with them.
CLASS(Annot::TextWithEditControlsBuilder, "QVOpen.TaggedObject", 0, object)
METHOD(GetEditorText, ([](B& b) { return b.GetEditorText(); }), out("lines"))
METHOD(SetEditorText, &B::SetEditorText, in("lines"))
#undef JA_PREFIX
} // namespace text

namespace plane {
#define JA_PREFIX HOST_PLANE_BUILDER
// A script gives the coordinate system by its tag. Setting it changes m_csys alone: the origin and
// axes that served before stay stored as they were.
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

static Annot::LeaderData* new_leader(tag_t part) {
    // Only the arrowhead comes from the preferences; the other fields of the definition keep their
    // defaults.
    const Annot::LeaderDefinition leader{.arrowhead = ANN_GBL_preferences().arrowheadType};
    // No builder owns the new leader yet. Until one does, DestroyOpenBuilders counts it among the
    // open builders and destroys it with them.
    return KYR::OM::Factory<Annot::LeaderData>::Create(part, leader);
}
namespace manager {
#define JA_PREFIX HOST_ANNOTATION_MANAGER
// No C++ class stands behind this one, hence void: its methods get the tag of the part in place of
// an object.
NAMED_CLASS(void, "QVOpen.Annotations.AnnotationManager", "QVOpen.QVObject", 0, tag)
PROPERTY(SpaceFactor, Annot::AskSpaceFactor, Annot::SetSpaceFactor)
METHOD(GetContents, ([](tag_t part) { return ES_cycle_entities_by_type(part, EntityType::label.type); }),
       out("annotations"))
METHOD(CreateLeaderData, new_leader, result("leader"))
#undef JA_PREFIX
} // namespace manager
