// What dialogs, the import and other commands ask of datums and their builders.
#include "host/feature/datums.h"
#include "tests/weld/kinds/point/spots.h"
#include "weld/base/feature/bodies.h"
#include "weld/kinds/datum/builder.h"
#include <gtest/gtest.h>

using namespace KYR;
using Weld::DatumParms;

namespace {
// Datums on the top of the first sheet are built as a dialog would, and then questioned through
// the calls that serve welds. on_top_of() hands out a builder that is ready to commit, the test
// changes what it needs, and finish() commits and destroys it, after which the builder must not be
// used.
WeldJA::DatumSurfaceBuilder& on_top_of(const spots::Stack& stack) {
    auto& b = *WeldJA::DatumSurfaceBuilderFactory::Create(nullptr, nullptr);
    b.SetModelingTolerance(0.0254);
    b.UpdateCustomData(0);
    b.GetRestingFace()->ReplaceRules({SC_face_rule({&stack.sheets[0].top, 1})});
    // At z = 9 the origin hovers above the face, so it counts as on it once projection is switched
    // on.
    b.InitializeAxis({20, 30, 9});
    return b;
}
FEATURE_RECORD& finish(WeldJA::DatumSurfaceBuilder& b) {
    FEATURE_RECORD& f = *OM::find_as<FEATURE_RECORD>(b.Commit());
    b.Destroy();
    return f;
}
} // namespace

TEST(DatumBuilder, MakesADatumThatAnswersLikeAnyWeld) {
    const spots::Stack stack(2, spots::assembly);
    const tag_t own = OCC_ask_part_occurrence(stack.sheets[0].top),
                other = OCC_ask_part_occurrence(stack.sheets[1].top);
    auto& b = on_top_of(stack);
    EXPECT_EQ(b.GetCustomNames(), std::vector<std::string>{"Surface"});
    EXPECT_FALSE(b.IsAxisOriginOnFace());
    b.SetProjectAlongDirection(true);
    EXPECT_TRUE(b.IsAxisOriginOnFace());
    b.GetAdditionalReferences()->Add(other);
    b.SetAutoId(false);
    FEATURE_RECORD& f = finish(b);

    EXPECT_FALSE(Weld::HasId(f.ask_tag()));
    EXPECT_EQ(DatumParms::AskDatumCenterAndSeedFace(&f).face, stack.sheets[0].top);
    EXPECT_EQ(WELD_get_objects_from_feat_set(f.ask_tag()), FREC_ask_body_eids(f));
    EXPECT_EQ(WELD_ask_connected_parts(f.ask_tag()), (Weld::ConnectedParts{{own}, {other}}));
    // With this component gone the datum is retained and still knows the title of the lost part.
    OCC_remove_component(stack.sheets[1].component);
    UPDATE_do_update();
    EXPECT_TRUE(parms_of<DatumParms>(&f)->IsRetained());
    EXPECT_EQ(Weld::AskConnectedPartTitles(f.ask_tag()), (std::vector<std::string>{"S1", "S2"}));
}

TEST(DatumBuilder, ALeaningSectionPlaneKeepsItsSize) {
    const spots::Stack stack(1);
    auto& b = on_top_of(stack);
    // Leans by atan(1/3), about 18 degrees, from the face normal; the lengths are taken between
    // corners, in the plane itself, so the lean must not change them.
    b.SetSectionPlaneNormal(OM::Ref<DIRECTION>::of(DIRR_create_doubles(stack.part, {}, {1, 0, 3})));
    b.SetCreatePlane(true);
    b.SetPlaneWidth(20);
    b.SetPlaneHeight(8);
    const auto corners = parms_of<ABS_DPLANE_PARMS>(DatumParms::AskDatumPlaneSlave(finish(b)))->GetCorners();
    EXPECT_NEAR(distance(corners[0], corners[1]), 20, 1e-9);
    EXPECT_NEAR(distance(corners[1], corners[2]), 8, 1e-9);
}
