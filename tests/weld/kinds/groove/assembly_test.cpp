// Groove welds whose plates are replaced, that lie in a collaborative design, or that go to another part.
#include "host/system/callback.h"
#include "host/system/defaults.h"
#include "host/system/library.h"
#include "plates.h"
#include "tests/weld/tools/finder/command.h"
#include "weld/base/design/design_feature.h"
#include "weld/base/exits/exits.h"
#include "weld/base/feature/connected_parts.h"
#include "weld/kinds/groove/links.h"
#include <fmt/format.h>

using namespace groove;

namespace {
// Checks groove welds between components when the assembly around them changes or is a
// collaborative design. The first tests add blocks as components, weld them, and then swap a plate
// or cut one face again and again. Collaborative instead builds a workset that holds one panel
// twice and welds the two occurrences. Results are judged by volume, with v_area as the section of
// the default V, so a wrong plate, length or angle shows as a wrong number. Replaced changes a
// global preference, which its TearDown sets back to 1 so that the value 2 does not leak into
// later tests.
struct Replaced : Assembly, testing::WithParamInterface<const char*> {
    void TearDown() override { PMAN_set("Weld_GrooveDataLinkMethod", "1"); }
};
TEST_P(Replaced, PlateIsFoundAndCutInPlaceOfTheOldOne) {
    PMAN_set("Weld_GrooveDataLinkMethod", GetParam());
    const tag_t a = add("A", block({0, 0, -10}, {100, 50, 0})), old = add("B", block({0, -50, -10}, {100, 0, 0}));
    const Features welds = commit(*prepare({face(a, {50, 25, 0})}, {face(old, {50, -25, 0})}, three_segments));
    // The weld outlives the plate it was made on and shows the loss in its name prefix. The new
    // plate is added only after that, and is larger and thicker than the old one, so it cannot be
    // mistaken for it.
    remove(old);
    EXPECT_EQ(welds[0]->GetParms()->ask_name_prefix(), "Retained Weld");
    add("C", block({0, -80, -12}, {100, 0, 0}));

    finder::Command command(welds);
    EXPECT_EQ(command.save_all(), 0) << command.error;
    const Features links = GWELD_get_WeldFsetParms_children(welds[0]).links;
    ASSERT_EQ(links.size(), 2u) << command.shown();
    // A is 100 x 50 x 10 = 50000 and C is 100 x 80 x 12 = 96000. What the two copies lack together
    // is the V along all 100 mm, although the three segments fill only 3 x 20 of it.
    EXPECT_VOLUME(50000 + 96000 - volume_of(links[0]) - volume_of(links[1]), 100 * v_area);
    for (const FEATURE_RECORD* w : welds) {
        EXPECT_VOLUME(volume_of(w), 20 * v_area);
        EXPECT_EQ(Weld::AskConnectedPartTitles(w->ask_tag()), (std::vector<std::string>{"A", "C"}));
    }
}

INSTANTIATE_TEST_SUITE_P(Groove, Replaced, testing::Values("1", "2"));

// Each cuts the stile right across its flush face, and the next rung ends at another piece of that.
TEST_F(Assembly, GroovesFindEachPieceOfAFaceThatOthersHaveParted) {
    // The stile is 11 wide and a 45 degree bevel 11 deep is 11 wide at the top, so each cut spans
    // the face and splits it.
    const tag_t stile = add("stile", block({0, 0, -11}, {11, 301, 0}));
    for (const double y : {31., 97., 163., 229.}) {
        const tag_t rung = add(fmt::format("rung{}", y), block({11, y, -11}, {140, y + 13, 0}));
        // The stile is picked near y = 1 each time, on the piece before the first rung. From the
        // second rung on, the weld has to reach another piece of the face than the one picked.
        const Features welds = commit(*prepare({face(rung, {70, y + 6, 0})}, {face(stile, {5, 1, 0})},
                                               [](B& b) { shape(b, B::Types::BevelGroove, 11, 45); }));
        // The section is a triangle of 11 by 11, so 60.5, along the 13 mm of the rung: 786.5.
        EXPECT_VOLUME(volume_of(welds[0]), 13 * 11 * 11 / 2.);
    }
}

struct Collaborative : toy::PartTest {
    void SetUp() override {
        System::InitializeLibraries();
        PartTest::SetUp();
        CONTEXT_set_root_part_quiet(PART_create(dir / "panel.prt", 0));
        // The panel is modelled in its own part and saved there, because the subset below takes it
        // in by its path.
        const Plate panel = imported(block({0, 0, -10}, {100, 50, 0}), {{50, 25, 0}});
        PART_save(CONTEXT_ask_work_part());
        const tag_t workset = PDM_create_workset(dir / "workset.prt", 0),
                    subset = PDM_add_subset(workset, dir / "subset.prt", "FRAME");
        // The component is moved 1000 along x, so coordinates in the workset differ from those
        // inside it, and a missed transform would put the weld far from its plates.
        OCC_move_component(PART_ask(workset).instances()[0]->ask_tag(), get_translation_matrix(1000, 0, 0));
        PDM_add_element(subset, dir / "panel.prt", {});
        // The same panel shifted by -50 in y meets the first one along y = 0.
        PDM_add_element(subset, dir / "panel.prt", get_translation_matrix(0, -50, 0));
        CONTEXT_set_root_part_quiet(workset);
        // Both plates are occurrences of one prototype face, so this one tag yields the two faces
        // to weld.
        tops = OCC_ask_occurrences_of_entity(panel.top[0]);
    }
    tag_list tops;
};
TEST_F(Collaborative, GrooveHasADesignFeatureAndIsAnnouncedOnce) {
    // A static can be counted up by a lambda without captures. It keeps its value between runs in
    // one process, hence the reset below.
    static int announced;
    announced = 0;
    CALLBACK_add_function(CALLBACK_add_reason(Weld::ReasonOf(Weld::WeldExit::WeldUpdated)),
                          [](int, const CALLBACK_data_t&) { ++announced; });
    const tag_t workset = CONTEXT_ask_work_part();
    FEATURE_RECORD* w = commit(*prepare({tops.at(0)}, {tops.at(1)})).at(0);
    EXPECT_EQ(announced, 1);
    // The weld lies in a design feature part of its own, yet the commit must leave the work part
    // as it was.
    EXPECT_EQ(CONTEXT_ask_work_part(), workset);
    EXPECT_TRUE(PART_ask(w->ask_part()).IsDesignFeature());
    EXPECT_VOLUME(volume_of(w), 100 * v_area);
    const auto* design_feature = OM::find_as<Part::PdmDesignFeature>(Weld::GetDesignFeature(w->ask_tag()));
    ASSERT_TRUE(design_feature);
    EXPECT_EQ(design_feature->GetImplementation()->GetPelmarClassName(), "Zrk0ArcGrooveWeld");
    change(w, [](B& b) { edit(b.GetGrooveAngle(), 40); });
    // At 40 degrees the section is 10 x 10 x tan 20 = 36.397, so 3639.70 over 100 mm, and each
    // panel gives half of that.
    EXPECT_VOLUME(50000 - volume_of(GWELD_get_WeldFsetParms_children(w).links.at(0)), 1819.85);

    const Features segments = commit(*prepare({tops.at(0)}, {tops.at(1)}, three_segments));
    ASSERT_EQ(segments.size(), 3u);
    // Segments do not share a design feature through their set; each must lead to one by its own
    // tag.
    for (const FEATURE_RECORD* segment : segments) EXPECT_TRUE(Weld::GetDesignFeature(segment->ask_tag()));
}
} // namespace
