// The regions of the automatic placement as its dialog shows and edits them.
#include "host/kernel/occ.h"
#include "host/ui/observer.h"
#include "tests/weld/kinds/point/checks.h"
#include "weld/kinds/autopoint/builder.h"
#include "weld/kinds/autopoint/faults.h"
#include "weld/kinds/mark/point_mark.h"
#include <Standard_ConstructionError.hxx>
#include <fstream>

using namespace spots;
using Region = ClearanceBrowserInterference;

namespace {
// Looks for places where the components of a small assembly overlap, edits what was found as the
// dialog's tree would, and commits to see which welds come of it. Search sets up a builder for one
// assembly and destroys it at the end of its scope; the regions are reached through the builder,
// so references to them must not outlive it. A search or a commit fills the regions, and the welds
// are read back through the committed objects.
struct Search {
    explicit Search(tag_t assembly)
        : builder(*AutoPointBuilderFactory::Create(nullptr)), regions(builder.GetRegions()) {
        JAM::initialise(builder.ask_tag(), true);
        builder.GetComponentsToJoin()->Set(OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(assembly)));
    }
    ~Search() { builder.Destroy(); }
    // The last region; in a stack of three it is the one that goes through all three sheets. There
    // must be a region, since an empty list would give the index -1.
    Region& deepest() { return regions.Items()[std::ssize(regions.Items()) - 1]; }
    Region& find() {
        builder.FindInterferenceRegions();
        return deepest();
    }
    const PointMarkPoint& commit() { // its first weld
        builder.Commit();
        return *parms_of<PointMarkPoint>(OM::find_as<FEATURE_RECORD>(builder.GetCommittedObjects().at(0)));
    }
    AutoPointBuilder& builder;
    Regions& regions;
};
} // namespace

TEST(Regions, OnlyCheckedLocationsBecomeWelds) {
    const Stack stack(2, assembly);
    Search s(stack.part);
    Region& region = s.find();
    OverlapSheet& sheet = region.Sheets()[0];
    ASSERT_EQ(region.AskNumberInterferencePoints(), 3);
    EXPECT_EQ(s.builder.GetCustomNames().at(s.builder.GetDefaultIndex(PointType::ArcSpot)), "Arc Spot");
    // The numbers are region 1, sheet 2 and second location 3, so 3 leads to the place {0, 0, 1},
    // while 0 belongs to no node.
    region.tree_object = 1;
    sheet.tree_object = 2;
    sheet.Points()[1].tree_object = 3;
    EXPECT_EQ(s.regions.GetInterferenceIndexFromTreeList(3), (TreePlace{0, 0, 1}));
    EXPECT_EQ(s.regions.GetInterferenceIndexFromTreeList(0), TreePlace{});
    EXPECT_EQ(s.regions.GetOverlapSheetFromTreeList(3), sheet.sheet);
    EXPECT_EQ(s.regions.GetOverlapSheetFromTreeList(1), BV_ENTITY_null);

    const PointAndFrame centre = region.AskCenterOfGravity().value();
    EXPECT_NEAR(centre.point.x, 50, 0.5);
    EXPECT_NEAR(std::abs(centre.axes.x.x), 1, 1e-3);
    EXPECT_LT(distance(sheet.AskCenterOfGravity()->point, centre.point), 1e-9);
    EXPECT_GT(region.AlignVectorWithGlobalBoundingBox({50, 30, -0.5}, {0, 0, -3}).z, 2.9);

    // Switching the region off leaves the marks of its three locations alone, yet no weld is made
    // while it is off.
    s.regions.CheckNode(1, false);
    EXPECT_EQ(region.AskNumberCheckedInterferencePoints(), 3);
    s.builder.Commit();
    EXPECT_TRUE(s.builder.GetCommittedObjects().empty());
    s.regions.CheckNode(1, true);
    s.regions.CheckNode(3, false);
    EXPECT_EQ(s.builder.CreateFeatureSet(0), 0);
    EXPECT_EQ(s.builder.GetCommittedObjects().size(), 2u);
    // The two welds made before are not doubled: with the third location on again the part ends up
    // with 3 records, not 2 + 3.
    s.regions.CheckNode(3, true);
    s.builder.Commit();
    EXPECT_EQ(FREC_ask_all_frecs_of_part(stack.part).size(), 3u);
}

TEST(Regions, AWeldSetFromBelowLiesOnTheOtherSideAndNamesThePartsTheOtherWay) {
    const Stack stack(3, assembly); // from z = -6 to 0
    Search s(stack.part);
    Region& region = s.find();
    ASSERT_EQ(region.AskNumberFaceSets(), 3);
    EasySpotPoint& point = region.Sheets()[0].Points()[0];
    const double top = point.vertex.z, up = point.normal.z;
    // Together with reverse_stack this puts the weld on the far side, mirrored about z = -3: one
    // at z = 0 goes to -6, and its normal turns round.
    s.regions.ComputeBottomPoint({static_cast<int>(s.regions.Items().size()) - 1, 0, 0});
    point.reverse_stack = true;

    const PointMarkPoint& mark = s.commit();
    EXPECT_NEAR(ES_ask_coordinates_of_point(mark.GetPoint()).z, -6 - top, 1e-6);
    EXPECT_NEAR(ES_ask_matrix_values_of_entity(mark.GetCsys()).z.z, -up, 1e-9);
    EXPECT_NEAR(PX_face_ask_centroid(mark.GetCachedFaces().at(0).at(0)).z, -6 - top, 1e-6);
    EXPECT_NEAR(mark.GetGuideMidPts(0).at(0).z, -6 - top, 1e-6);
    const Region::Likeness turned = s.deepest().IsSameFlange(PartsJoinedBy(mark.Feature()->ask_tag()));
    EXPECT_TRUE(turned.same && !turned.ordered);
    EXPECT_TRUE(s.deepest().IsSameFlange(PartsJoinedBy(s.builder.GetCommittedObjects().at(1))).ordered);
    EXPECT_TRUE(s.regions.Items()[0].IsSameFlange(PartsJoinedBy(mark.Feature()->ask_tag())).deleted);
}

// Also the first and the third sheet are near enough to each other to be taken for a pair: three pairs and a stack.
TEST(Regions, WhereOneFailsNoWeldOfAnotherJoinsFewerSheetsThanItGoesThrough) {
    // Static, so the hook reaches them without a capture; both are set anew for each case.
    static int calls, failing;
    struct Listener : UI::Observer {
        std::string said;
        void OnStatus(std::string_view text) override { said += std::string(text) + '\n'; }
    };
    const struct {
        // Bit n makes call n fail, counted from 0: 0b0100 lets calls 0 and 1 pass and stops call
        // 2, the pair S2 + S3.
        int failing; // these overlaps, as bits
        std::size_t welds;
        const char* names;
    } cases[] = {{0b0001, 3, "S1 + S2 got"},
                 {0b0100, 3, "S2 + S3 got"},
                 {0b1000, 0, "S1 + S2 + S3 got"},
                 {0b0111, 0, "S1 + S2, "}};
    for (const auto& [overlaps, welds, names] : cases) {
        const Stack stack(3, assembly);
        Search s(stack.part);
        // The middle sheet is 2 thick, so the outer two lie 2 apart and 2.1 lets them pass as a
        // pair.
        s.builder.Rules().face_gap = 2.1;
        Listener listener;
        UI::Observer* usual = UI::SetObserver(&listener);
        calls = 0;
        failing = overlaps;
        occ_on_call = [](const char* function) {
            if (function == std::string("WELDSHEET_create_overlap_sheets") && failing >> calls++ & 1)
                throw Standard_ConstructionError("made to fail");
        };
        s.builder.Commit();
        // The hook and the usual observer are put back before the checks, as the listener lives no
        // longer than this round.
        occ_on_call = nullptr;
        UI::SetObserver(usual);
        const std::vector<tag_t> made = s.builder.GetCommittedObjects();
        EXPECT_EQ(made.size(), welds) << overlaps;
        for (const tag_t weld : made) { EXPECT_EQ(AskConnectedPartTitles(weld).size(), 3u) << overlaps; }
        EXPECT_NE(listener.said.find(names), std::string::npos) << listener.said;
        EXPECT_NE(listener.said.find("(230)"), std::string::npos) << listener.said;
    }
}

TEST(Regions, EachOldWeldGoesToOneLocation) {
    const Stack stack(2, assembly);
    // The temporary Search lasts to the end of the statement, so its builder is gone before the
    // next one starts; the weld stays in the part.
    const tag_t old = Search(stack.part).commit().Feature()->ask_tag();
    Search s(stack.part);
    s.builder.SetType(AutoPointBuilder::Types::Move);
    Region& region = s.find();
    // A view, not a copy: what is written through it below is what validation reads.
    const auto points = region.Sheets()[0].Points();
    region.reuse_features = {old};
    s.regions.MapFeaturesToPoints(0);
    EXPECT_EQ(points[0].mapping_feature.tag, old);
    EXPECT_EQ(s.builder.validate_nothrow(), 0);
    points[2].mapping_feature = old;
    EXPECT_EQ(s.builder.validate_nothrow(), Fault::reused_twice);
    // Takes the weld from the locations as well as from the region's list.
    region.RemoveReuseFeatures({&old, 1});
    EXPECT_TRUE(region.reuse_features.empty());
    EXPECT_FALSE(points[0].GetMappingFeature());
}

TEST(Regions, ComponentsNeedBodiesAndTheFilesThatTheyCameFrom) {
    const Stack stack(2, assembly);
    PART_save(stack.part);
    EXPECT_EQ(Search(stack.part).builder.FindInterferenceRegions(), 0);
    // The temporary stream closes here, so the file differs from the loaded part before the next
    // search asks.
    std::ofstream(PART_ask(stack.sheets[0].part).ask_file(), std::ios::app) << "changed";
    EXPECT_EQ(Search(stack.part).builder.FindInterferenceRegions(), Fault::modified_on_disk);

    const tag_t empty = PART_create(stack.folder / "empty.prt", 0);
    DieDesUtilsCreatePart(empty, stack.folder / "nothing.prt");
    CONTEXT_set_root_part_quiet(empty);
    try {
        Search(empty).builder.Commit();
        FAIL();
    } catch (const Error::Exception& e) { EXPECT_EQ(e.askCode(), Fault::components_without_bodies); }
}
