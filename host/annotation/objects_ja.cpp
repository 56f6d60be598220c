// "QVOpen.Annotations.Weld" and "QVOpen.Annotations.AnnotationManager": weld symbols, and what those of a part share.
#include "host/annotation/objects.h"
#include "host/jam/describe.h"

JA_STRUCT(KYR::Annot::LeaderDefinition, "QVOpen.Annotations.Leader", JA_FIELD("Object", object),
          JA_FIELD("Point", point), JA_FIELD("Arrowhead", arrowhead))

namespace symbol {
#define JA_PREFIX HOST_WELD_SYMBOL
CLASS(KYR::Annot::Weld, "QVOpen.DisplayableObject", 0, object)
GET(SpaceFactor, [](B& s) { return s.Ask().spaceFactor; })
GET(IsRetained, &B::IsRetained)
METHOD(
    GetWeld, [](B& s) { return s.Ask().weld; }, result("feature", "QVOpen.Features.Feature"))
METHOD(
    GetAssociatedObjects, [](B& s) { return s.Ask().associated; }, out("objects"))
METHOD(
    GetLeaders, [](B& s) { return s.Ask().leaders; }, out("leaders"))
#undef JA_PREFIX
} // namespace symbol

namespace manager {
#define JA_PREFIX HOST_ANNOTATION_MANAGER
NAMED_CLASS(void, "QVOpen.Annotations.AnnotationManager", "QVOpen.QVObject", 0, tag)
PROPERTY(SpaceFactor, KYR::Annot::AskSpaceFactor, KYR::Annot::SetSpaceFactor)
METHOD(GetContents, ([](tag_t part) { return ES_cycle_entities_by_type(part, 25); }), out("annotations"))
#undef JA_PREFIX
} // namespace manager
