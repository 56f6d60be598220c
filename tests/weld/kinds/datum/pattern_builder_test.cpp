// What dialogs see of a pattern builder, and what it does when single locations fail.
#include "tests/weld/kinds/datum/flange.h"
#include <gtest/gtest.h>

using namespace KYR;

// A pattern builder splits an edge into locations, and the tests watch when it forgets them and
// what a refused commit leaves in the part. CreateMeasurementPatterns fills the list; a new grid
// or a cleared path empties it, a new trim offset does not.
TEST(PatternBuilder, KeepsItsLocationsUntilThePlanesChange) {
    const spots::Stack stack(1);
    WeldJA::EasyPatternBuilder& b = flange::builder(stack, 25);
    // On an edge of 100 a step of 25 gives 100 / 25 + 1 = 5 locations, ends included, and a step
    // of 50 gives 3.
    ASSERT_EQ(b.CreateMeasurementPatterns(), 5);
    EXPECT_NEAR(std::abs(b.GetPatternItems(0)->GetCurveTangentVector().x), 1, 1e-9);
    b.SetTrimEdgeOffset(3);
    EXPECT_EQ(b.GetNumberPatternItems(), 5);
    b.SetGridIncrement(50);
    EXPECT_EQ(b.GetNumberPatternItems(), 0);
    ASSERT_EQ(b.CreateMeasurementPatterns(), 3);
    b.GetPatternPath()->Clear();
    EXPECT_EQ(b.GetNumberPatternItems(), 0);
    b.Destroy();
}

TEST(PatternBuilder, RefusesAnEdgeForWhichThereAreNotEnoughIdentifiers) {
    const spots::Stack stack(1);
    flange::allow_identifiers(stack, 3);
    WeldJA::EasyPatternBuilder& b = flange::builder(stack, 25);
    const std::size_t before = FREC_ask_all_frecs_of_part(stack.part).size();
    try {
        b.Commit();
        ADD_FAILURE() << "half an edge was measured";
    } catch (const Error::Exception& e) {
        EXPECT_EQ(e.askCode(), Fault::spot_identifiers_used_up);
        EXPECT_STREQ(e.what(), "The identifier 4 lies above the range, which ends with 3; the setting "
                               "Weld_MeasurementIdNumUpperRange allows more");
    }
    // Five are needed and the fourth is refused, so those that would have fitted are not kept
    // either.
    EXPECT_EQ(FREC_ask_all_frecs_of_part(stack.part).size(), before);
    b.Destroy();
}
