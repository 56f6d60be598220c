// What the queries that serve all welds say of marks.
#include "checks.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/feature/measures.h"
#include "weld/base/feature/search.h"
#include "weld/tools/queries/groups.h"

using namespace marks;

TEST(MarkQueries, GoByPointsPartsAndAttributes) {
    Stack stack(2, spots::assembly);
    FEATURE_RECORD &plain = jointmark(stack, {{20, 50, 0}}), &whole = point_mark(stack);
    FEATURE_RECORD &a = single(stack, {50, 40}), &b = single(stack, {80, 40});
    const tag_t symbol = element(*master(plain).AskElements()[0]).GetSymbol(), solid = FREC_ask_body_eid(a);

    // Measured from point to point, (20, 50) to (50, 40), hence 30 and 10 apart, although the
    // symbol is a line of 5 along X and the other a solid.
    EXPECT_NEAR(*WELD_find_min_dist_with_two_point_set({&symbol, 1}, {&solid, 1}), std::hypot(30, 10), 1e-9);
    EXPECT_EQ(KindOf(whole.ask_tag()), Kind::resistance_spot);
    EXPECT_EQ(GetWeldObjectFormType(symbol), 115);
    EXPECT_EQ(GetWeldObjectFormType(solid), 94);
    // Two parts are joined, but the attribute's name comes back once.
    EXPECT_EQ(WELD_populate_detail_conn_parts_attribs({&solid, 1}), std::vector<std::string>{"PART_NUMBER"});

    // A text on its point belongs to the feature, and comes back to all that it shows.
    WELD_assign_str_attribute(element(a).GetPoint(), "Gun", "G7");
    for (const tag_t t : {a.ask_tag(), solid, element(a).GetPoint()}) EXPECT_EQ(value(t, "Gun"), Attr::Value{"G7"});

    // Unless told which, the marks that stand alone are grouped.
    ASSERT_EQ(Utils::CreateFeatureGroupsForCommonConnectedParts({}), 0);
    // Stops the test here if there is no group, since the next line dereferences it.
    ASSERT_TRUE(FSET_frec_is_a_member(a));
    // Both marks join the same two sheets, so they share one group. The elements of `whole` have a
    // master and stay out, as the last line checks.
    EXPECT_EQ(FSET_ask_group_members(*FSET_frec_ask_group_of_member(a)), (Features{&a, &b}));
    EXPECT_FALSE(FSET_frec_is_a_member(*master(whole).AskElements()[0]));
}

TEST(MarkQueries, FindPartsMissingOnlyWhereOneIs) {
    Stack stack(2, spots::assembly);
    FEATURE_RECORD& whole = point_mark(stack);
    FEATURE_RECORD& first = *master(whole).AskElements()[0];
    // An element without a master, which refers to the point of `first` and spans the same two
    // sheets.
    auto& e = new_element<PointMarkPoint>(MarkMethod::translate, element(first).GetPoint());
    e.SetXforms(XformsOfFaceSets({{stack.sheets[0].top}, {stack.sheets[1].top}}));
    FEATURE_RECORD& shifted = FREC_create(e);
    UPDATE_do_update();
    const auto missing = [](const FEATURE_RECORD& f) { return HasMissingConnectedParts(f.ask_tag(), false); };
    EXPECT_TRUE(e.IsRetained()) << "as every mirrored or translated one";
    // With both sheets in place nothing is missing, so what is found below is due to the removal
    // alone.
    EXPECT_FALSE(missing(shifted));

    OCC_remove_component(stack.sheets[1].component);
    // The query sees the loss at once, before any update; the alert on the feature is checked only
    // after one.
    EXPECT_TRUE(missing(shifted));
    EXPECT_TRUE(missing(first));
    EXPECT_FALSE(missing(whole)) << "its elements speak for it";
    UPDATE_do_update();
    EXPECT_EQ(diagnostics(shifted), std::vector{missing_parts_alert});
}
