// Limits on a path, and measurements that place them.
#include "host/builder/die_limits.h"
#include "host/feature/measurement.h"
#include "host/om/update.h"
#include "tests/host/geometry/fixture.h"

using namespace test;
using namespace KYR::DieDes;

// Cuts paths by a start and an end limit and measures what is left. The limits are formulas, so
// they can also follow a named measurement. The helper makes a builder, gives it the path and then
// sets both formulas; the length comes from a curve made anew on each call.
class Limits : public InPart {
  protected:
    DieLimitsBuilder* limits(tag_t path, const char* start, const char* end) const {
        DieLimitsBuilder* l = DieLimitsBuilderFactory::Create(part);
        l->TakePath(path);
        EXP_edit_exp(*l->GetStart()->GetExpression(), start);
        EXP_edit_exp(*l->GetEnd()->GetExpression(), end);
        return l;
    }
    static double length(const DieLimitsBuilder* l) { return DIE_ADD_ask_arc_length(l->MakeLimitedCurve()); }
};

TEST_F(Limits, AnOpenPathIsCutFromBothEndsAndGoesWithItsBuilder) {
    const tag_t path = line({0, 0, 0}, {100, 0, 0});
    DieLimitsBuilder* l = limits(path, "10", "30");
    // The end counts back from the far end: 100 - 10 - 30 = 60.
    EXPECT_NEAR(length(l), 60, 1e-6);
    // The point lies beside the path, and its foot at 50 counts: 100 - 10 - 50 = 40.
    l->GetEnd()->SetPoint(ES_create_point({50, 7, 0}));
    EXPECT_NEAR(length(l), 40, 1e-6);
    l->ResetFromCurve(line({20, 1, 0}, {95, 1, 0}));
    // The given curve ends at 95, which is 5 from the far end; from 20 to 95 leaves 75.
    EXPECT_NEAR(l->ToRecord().end_exp->ask_value(), 5, 1e-6);
    EXPECT_NEAR(length(l), 75, 1e-6);
    l->Destroy();
    EXPECT_FALSE(KYR::OM::find(path));
}

TEST_F(Limits, OnAClosedPathBothCountFromItsStart) {
    const auto circle = [] { return ES_create_arc({{}, {}, 100 / (360 * degrees), 0, 360 * degrees}); }; // 100 round
    // Equal limits on a closed path mean the whole round, not nothing.
    EXPECT_NEAR(length(limits(circle(), "0", "0")), 100, 1e-6);
    DieLimitsBuilder* l = limits(circle(), "10", "30");
    // Here both count from the start, so 10 to 30 leaves 20, and reversing takes the other 80.
    EXPECT_NEAR(length(l), 20, 1e-6);
    l->SetReverse(true);
    EXPECT_NEAR(length(l), 80, 1e-6);
}

TEST_F(Limits, AFormulaFollowsAMeasurementUntilThatIsReleasedOrGone) {
    const tag_t moved = ES_create_point({6, 0, 0}),
                gap = MEASURE_create_distance(part, "gap", ES_create_point({}), moved);
    const auto [start, end, from, to] = limits(line({0, 0, 0}, {100, 0, 0}), "gap", "2*gap")->ToRecord();
    EXPECT_EQ(MEASURE_get_so_of_name("gap"), gap);
    EXPECT_EQ(MEASURE_get_so_of_name(start->ask_name()), 0u);
    // Released, the start keeps 6 as a plain number, while the end still follows: 2 · 8 = 16.
    EXP_release_measurement(*start);
    POINT_set_coordinates(moved, {8, 0, 0});
    UPDATE_log_object_to_update(moved);
    EXPECT_EQ(UPDATE_do_update().code, 0);
    EXPECT_EQ(start->ask_rhs(), "6");
    EXPECT_EQ(end->ask_value(), 16);
    EXPECT_TRUE(EXP_kf_is_measure_exp(*end));
    // Refused are a name already taken, an empty one, a number, a sum and a name with a leading
    // underscore.
    for (const char* name : {"gap", "", "5", "gap+0", "_pi"})
        EXPECT_THROW(MEASURE_create_distance(part, name, moved, moved), KYR::Error::Exception) << name;

    UPDATE_log_object_to_delete(gap);
    UPDATE_do_update();
    // When the measurement goes, the end keeps its last value and no longer counts as measured.
    EXPECT_EQ(end->ask_value(), 16);
    EXPECT_FALSE(EXP_kf_is_measure_exp(*end));
}
