// A spot weld in a collaborative design: its design feature takes its attributes, and shows it as the site draws spots.
#include "host/pdm/jt.h"
#include "host/pdm/jt_file.h"
#include "host/system/files.h"
#include "tests/weld/kinds/mark/marks.h"
#include "weld/base/commit/design_creation.h"
#include "weld/kinds/mark/point_mark.h"
#include <gtest/gtest.h>

using namespace marks;

TEST(DesignOfSpots, APointMarkTakesTheDesignFeatureOfItsPartAndIsShownByThePictureOfItsMarker) {
    Stack stack;
    const tag_t workset = PDM_create_workset(stack.folder / "workset.prt", 0);
    PDM_add_element(PDM_add_subset(workset, stack.folder / "door.prt", "DOOR"), PART_ask(stack.part).ask_file(), {});
    CONTEXT_set_root_part_quiet(workset);
    // The marks are now made from the workset, so the sheets have to be given as occurrences. This
    // can be done only after the workset has become the root part.
    for (Stack::Sheet& s : stack.sheets) s.top = DIEDES_UTILS_OCC_ask_occ_of_tag(s.top);

    CpdCreation creation(tag_list{stack.sheets[0].top});
    // The design feature is made first, and the mark created next has to take it over instead of
    // getting another.
    const tag_t feature = creation.EnterDesignFeature(Kind::resistance_spot);
    FEATURE_RECORD& mark = single(stack, {20, 30});
    ASSERT_EQ(GetDesignFeature(mark.ask_tag()), feature);
    auto& implementation = *ImplementationOf(feature);
    EXPECT_EQ(implementation.GetPelmarClassName(), "Zrk0ResistanceWeld");
    EXPECT_EQ(Attr::GetUserAttribute(feature, design_feature_name)->value,
              Attr::Value(std::string("ResistanceWeld_000001")));
    Attr::SetUserAttribute(mark.ask_tag(), "WELD_CLASS", "A");
    // The attribute reaches the design feature in an update, so the mark is logged for one.
    UPDATE_log_object_to_update(mark.ask_tag());
    UPDATE_do_update();
    EXPECT_TRUE(Attr::HasUserAttribute(feature, "Zrk0DesignFeature:zrk0weld_class"));
    EXPECT_EQ(implementation.GetParentDesignFeature(), 0u);

    auto& parms = *parms_of<PointMarkPoint>(&mark);
    parms.SetShowSolids(false);
    // The number of the marker chooses the file: 12 leads to weld_12.jt.
    OM::find_as<POINT>(parms.GetPoint())->SetMarker(12);
    const auto staging = stack.folder / "staging";
    std::filesystem::create_directory(staging);
    PDM_set_staging_directory(staging);
    PDM_set_visualisation_directory(stack.folder);
    EXPECT_EQ(implementation.GetJTData(), "") << "the site has no picture";
    // A file that cannot be read as a picture is still handed on under its own name.
    WriteFile(stack.folder / "weld_12.jt", "of a later version");
    EXPECT_EQ(implementation.GetJTData(), staging / "weld_12.jt");
    // This one can be read, so its points are moved to the mark: the corner at the origin comes
    // out at 20, 30, 0. The staged file of the same name is replaced.
    JT::write(stack.folder / "weld_12.jt", {"spot", false, {{false, {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}}}}});
    EXPECT_EQ(JT::read(implementation.GetJTData()).shapes.at(0).points.at(0), (Point3{20, 30, 0}));
}
