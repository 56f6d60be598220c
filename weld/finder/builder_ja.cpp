// The finder of connected faces as scripts see it.
#include "host/jam/describe.h"
#include "weld/finder/builder.h"

namespace connected_face_finder {
#define JA_PREFIX CONNECTED_FACE_FINDER_BUILDER
CLASS(KYR::WeldJA::ConnectedFaceFinderBuilder, "QVOpen.Builder", 0x97648B3C, object)
OWNED(RetainedWelds, as("QVOpen.SelectTaggedObjectList", "QVOpen.SelectObjectList", "QVOpen.TaggedObject"))
VALUE(ListFeatureSet)
METHOD_BY_TAG(PerformAnalysis, PerformAnalysis, &B::PerformAnalysis)
OWNED(ConnectionFinder)
INITIALISED
#undef JA_PREFIX
} // namespace connected_face_finder

namespace connection_finder {
#define JA_PREFIX CONNECTION_FINDER_BUILDER
CLASS(KYR::WeldJA::ConnectionFinderBuilder, "QVOpen.TaggedObject", 0xD0E9062F, object)
static void ignored(B&, bool) {} // it follows the command that it belongs to

VALUE(Filter)
PROPERTY(ListFeatureSet, &B::GetListFeatureSet, ignored)
METHOD_BY_TAG(ReorderBeforeFaceNode, ReorderBeforeFaceNode, &B::ReorderBeforeFaceNode, in("parenttag"),
              in("facesetindextomove"), in("facesetindextoreoderbefore"))
METHOD_BY_TAG(ReorderAfterFaceNode, ReorderAfterFaceNode, &B::ReorderAfterFaceNode, in("parenttag"),
              in("facesetindextomove"), in("facesetindextoreoderafter"))
OWNED(ReassignFace)
METHOD_BY_TAG(DeleteNode, DeleteNode, &B::DeleteNode, in("nodetag"))
METHOD_BY_TAG(SaveAllTree, SaveAllTree, &B::SaveAllTree)
METHOD_BY_TAG(ClearAllTree, ClearAllTree, &B::ClearAllTree)
METHOD_BY_TAG(SaveNode, SaveNode, &B::SaveNode, in("nodetag"))
METHOD_BY_TAG(ReassignFaceNode, ReassignFaceNode, &B::ReassignFaceNode, in("ownertag"), in("nodetag"))
METHOD_BY_TAG(ClearMarking, ClearMarking, &B::ClearMarking, in("nodetag"))
VALUE(UpdateCoordinateSystem)
METHOD(IsFaceNodeEmpty, &B::IsFaceNodeEmpty, in("weldobject"), in("facenodeindex"), result("isempty"))
METHOD(GetFaceNodeCollector, &B::GetFaceNodeCollector, in("weldobject"), in("facenodeindex"), result("facecollector"))
METHOD_BY_TAG(RequiredFaceNode, RequiredFaceNode, &B::RequiredFaceNode, in("nodetag"), in("isrequired"))
METHOD_BY_TAG(GetFaces, GetFaces, &B::GetFaces, in("weldobject"), result("facecollectors", "QVOpen.ScCollector"))
IMPLEMENTS("QVOpen.GeometricUtilities.IComponentBuilder")
#undef JA_PREFIX
} // namespace connection_finder
