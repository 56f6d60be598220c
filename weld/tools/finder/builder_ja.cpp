// The finder of connected faces as scripts see it.
#include "host/jam/describe.h"
#include "weld/base/plates/connected_part.h"
#include "weld/tools/finder/builder.h"

namespace connected_face_finder {
// Binds the finder command, its connection finder and the record of a connected part to the script
// interface through macros. Each of the three sections sets JA_PREFIX, names its class, lists what
// scripts can reach, and clears the prefix for the next one. Most entries lead straight to a C++
// member; a few go through a static function of their section. Scripts get the connection finder
// from the command and work on its nodes there.
#define JA_PREFIX CONNECTED_FACE_FINDER_BUILDER
CLASS(KYR::WeldJA::ConnectedFaceFinderBuilder, "QVOpen.Builder", 0x97648B3C, object)
OWNED(RetainedWelds, as("QVOpen.SelectTaggedObjectList", "QVOpen.SelectObjectList", "QVOpen.TaggedObject"))
VALUE(ListFeatureSet)
METHOD_BY_TAG(PerformAnalysis, PerformAnalysis, &B::PerformAnalysis)
OWNED(ConnectionFinder)
METHOD(Reconnect, &B::Reconnect, in("acceptdoubts"), in("ontoplates"), result("welds"))
INITIALISED
#undef JA_PREFIX
} // namespace connected_face_finder

namespace connection_finder {
#define JA_PREFIX CONNECTION_FINDER_BUILDER
CLASS(KYR::WeldJA::ConnectionFinderBuilder, "QVOpen.TaggedObject", 0xD0E9062F, object)
static void choose_list(B& b, bool by_sets) { // else it follows the command that it belongs to
    // Without the local setting, a value from a script is dropped and no error is raised, so a
    // script that reads the property afterwards may not find what it has set. The command itself
    // calls the member directly and is not held up by this test.
    if (b.GetAllowLocalJaSetting()) b.SetListFeatureSet(by_sets);
}

// Scripts see names that are given apart from the members: ClearAllTree runs CleanAnalysis. A
// member can thus be renamed without changing them, while a change to a quoted name reaches the
// scripts.
VALUE(Filter)
PROPERTY(ListFeatureSet, &B::GetListFeatureSet, choose_list)
METHOD_BY_TAG(ReorderBeforeFaceNode, ReorderBeforeFaceNode, &B::ReorderBeforeFaceNode, in("parenttag"),
              in("facesetindextomove"), in("facesetindextoreoderbefore"))
METHOD_BY_TAG(ReorderAfterFaceNode, ReorderAfterFaceNode, &B::ReorderAfterFaceNode, in("parenttag"),
              in("facesetindextomove"), in("facesetindextoreoderafter"))
METHOD_BY_TAG(CenterNode, CenterNode, &B::CenterNode, in("nodetag"))
OWNED(ReassignFace)
METHOD_BY_TAG(DeleteNode, DeleteNode, &B::DeleteNode, in("nodetag"))
METHOD_BY_TAG(SaveAllTree, SaveAllTree, &B::SaveAllTree)
METHOD_BY_TAG(ClearAllTree, ClearAllTree, &B::CleanAnalysis)
METHOD_BY_TAG(SaveNode, SaveNode, &B::SaveNode, in("nodetag"))
METHOD_BY_TAG(ReassignFaceNode, ReassignFaceNode, &B::ReassignFaceNode, in("ownertag"), in("nodetag"))
METHOD_BY_TAG(ClearMarking, ClearMarking, &B::ClearMarking, in("nodetag"))
VALUE(UpdateCoordinateSystem)
METHOD(IsFaceNodeEmpty, &B::IsFaceNodeEmpty, in("weldobject"), in("facenodeindex"), result("isempty"))
METHOD(GetFaceNodeCollector, &B::GetFaceNodeCollector, in("weldobject"), in("facenodeindex"), result("facecollector"))
METHOD_BY_TAG(ReorderBeforeEdgeNode, ReorderBeforeEdgeNode, &B::ReorderBeforeEdgeNode, in("parenttag"),
              in("edgesetindextomove"), in("edgesetindextoreoderbefore"))
METHOD_BY_TAG(ReorderAfterEdgeNode, ReorderAfterEdgeNode, &B::ReorderAfterEdgeNode, in("parenttag"),
              in("edgesetindextomove"), in("edgesetindextoreoderafter"))
OWNED(ReassignEdge)
METHOD_BY_TAG(ReassignEdgeNode, ReassignEdgeNode, &B::ReassignEdgeNode, in("ownertag"), in("nodetag"))
METHOD(IsEdgeNodeEmpty, &B::IsEdgeNodeEmpty, in("weldobject"), in("edgenodeindex"), result("isempty"))
METHOD(GetEdgeNodeCollector, &B::GetEdgeNodeCollector, in("weldobject"), in("edgenodeindex"), result("edgecollector"))
METHOD_BY_TAG(RequiredFaceNode, RequiredFaceNode, &B::RequiredFaceNode, in("nodetag"), in("isrequired"))
METHOD_BY_TAG(GetFaces, GetFaces, &B::GetFaces, in("weldobject"), result("facecollectors", "QVOpen.ScCollector"))
IMPLEMENTS("QVOpen.GeometricUtilities.IComponentBuilder")
DEFAULTS_ONLY({"Filter", "All"}, {"ListFeatureSet", "1"}, {"UpdateCoordinateSystem", "1"})
#undef JA_PREFIX
} // namespace connection_finder

namespace connected_part {
#define JA_PREFIX WELD_CONNECTED_PART
CLASS(KYR::WeldJA::ConnectedPart, "QVOpen.TransientObject", 0xB2C43778, object)
// What joins nothing has no record, and C callers ask that one like any other.
static B* record(tag_t t) { return As<B*>::from(Tag{t}); }
// The record ends here, so its tag must not be used afterwards.
static void dispose(tag_t t) { KYR::OM::destroy(record(t)); }
static int number_of_sets(tag_t t) { return t ? record(t)->GetNumberSets() : 0; }
// For 0 the count is 0, so a loop over the sets never gets here; a caller that asks all the same
// gets an empty list. The index is passed on as it is.
static std::vector<tag_t> set_information(tag_t t, int index) {
    return t ? record(t)->GetSetInformation(index) : std::vector<tag_t>{};
}
METHOD_AS(dispose, Dispose, dispose)
METHOD(GetNumberSets, number_of_sets, result("numberofsets"))
METHOD(GetSetInformation, set_information, in("setindex"), out("eids"))
#undef JA_PREFIX
} // namespace connected_part
