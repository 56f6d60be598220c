// Formulas: what is refused changes nothing; what is accepted reaches everything that depends on it.
#include "host/feature/expression.h"
#include "tests/code_of.h"
#include "tests/toys/features.h"

using namespace toy;
using KYR::Unit;

// These tests edit, rename and delete expressions and look at what depends on them, first other
// formulas and then toy features. Expressions refer to each other by name in their text, so an
// edit has to be checked against the whole chain before it is accepted. Where features are
// involved, the effect shows after UPDATE_do_update().
struct Expressions : PartTest {};

TEST_F(Expressions, AFormulaWithoutOneFiniteValueIsRefusedAndNothingChanges) {
    // The chain has the values a = 6, b = 7 and c = 10/7.
    auto* a = EXP_create_sys_exp_with_units_all_errors("2*3", Unit::length);
    auto* b = EXP_create_sys_exp_with_units_all_errors(a->ask_name() + "+1", Unit::length);
    auto* c = EXP_create_sys_exp_with_units_all_errors("10/" + b->ask_name(), Unit::none);
    const auto objects = count();
    // The last three would make a depend on itself: through b, through c and b, and directly.
    // 1e300 is refused although a double can hold it.
    for (const std::string& bad :
         {std::string("5,5"), std::string(), std::string("10 mm"), std::string("p99"), std::string("1/0"),
          std::string("1e300"), b->ask_name() + "-1", c->ask_name(), a->ask_name()}) {
        EXPECT_EQ(code_of([&] { EXP_edit_exp(*a, bad); }), Fault::bad_formula) << bad;
        EXPECT_EQ(a->ask_rhs(), "2*3");
    }
    // With a = -1, b would be 0 and c would be 10/0. The failure is two steps away, yet it stops
    // the edit of a.
    EXPECT_EQ(code_of([&] { EXP_edit_exp(*a, "-1"); }), Fault::bad_formula); // leaves another one without a value
    EXPECT_EQ(b->ask_value(), 7);
    EXPECT_EQ(code_of([&] { EXP_create_sys_exp_with_units_all_errors("x", Unit::none); }), Fault::bad_formula);
    // The refused creation must not leave an object behind either.
    EXPECT_EQ(count(), objects);

    // sin takes degrees: 4 · 0.5 + 0.5 = 2.5, so b becomes 3.5.
    EXP_edit_exp(*a, "4*sin(30)+0.5");
    EXPECT_DOUBLE_EQ(b->ask_value(), 3.5);
    EXPECT_DOUBLE_EQ(c->ask_value(), 10 / 3.5);
}

TEST_F(Expressions, ANewNameGoesIntoTheFormulasThatUseIt) {
    auto* a = EXP_create_named_exp("leg", "4", Unit::length);
    // The name legs begins with leg, so replacing plain text instead of whole names would spoil
    // the formula of c.
    auto* b = EXP_create_named_exp("legs", "2*leg+leg", Unit::length);
    auto* c = EXP_create_named_exp("all", "legs-leg", Unit::length);
    const UNDO_mark_t mark = UNDO_KY_set_mark();
    EXP_rename_exp(*a, "width");
    EXPECT_EQ(b->ask_rhs(), "2*width+width");
    EXPECT_EQ(c->ask_rhs(), "legs-width");
    // In turn a name already in use, one with a blank, a number and an empty name.
    for (const char* bad : {"legs", "two words", "3", ""}) {
        EXPECT_EQ(code_of([&] { EXP_rename_exp(*a, bad); }), Fault::bad_formula) << bad;
        EXPECT_EQ(b->ask_rhs(), "2*width+width");
    }
    EXP_edit_exp(*a, "5");
    EXPECT_EQ(c->ask_value(), 10);
    // Takes back the edit and the renaming together. With a = 6 after that, b is 18 and c is 12.
    UNDO_KY_undo_to_mark(mark);
    EXPECT_EQ(c->ask_rhs(), "legs-leg");
    EXP_edit_exp(*a, "6");
    EXPECT_EQ(c->ask_value(), 12);
}

TEST_F(Expressions, ValuesAreWrittenSoThatTheyReadBackTheSame) {
    EXPECT_EQ(EXP_format_value(12.5), "12.5");
    // The comparison is exact, so the text must carry enough digits even for 1/3.
    for (const double v : {0.1, 1 / 3.0, -1e-12, 6.02e23, 100.0, 0.0})
        EXPECT_EQ(EXP_ask_value_of_exp_str(EXP_format_value(v)), v);
}

TEST_F(Expressions, ExactlyTheFeaturesThatDependOnItAreBuiltAgain) {
    auto* length = EXP_create_sys_exp_with_units_all_errors("100", Unit::length);
    // Both plates have the same size, but only a gets its length from the expression; b has the
    // number itself.
    auto* a = make<Plate>({{length->ask_name(), "50", "10"}});
    auto* b = make<Plate>({{"100", "50", "10"}});
    auto* on_a = make<Bead>({{"5"}, {face_towards(*a, up)}});
    auto* on_b = make<Bead>({{"5"}, {face_towards(*b, up)}});
    UPDATE_do_update();
    const auto body = [](const FEATURE_RECORD* f) { return PX_ask_ptag_of_ky_eid(FREC_ask_body_eid(*f)); };
    // The bodies' tags serve as the sign: if they are the same after the update, these features
    // were not built again.
    const auto was_b = body(b), was_on_b = body(on_b);
    EXP_edit_exp(*length, "200");
    UPDATE_do_update();
    EXPECT_NEAR(volume(*on_a), 200 * 25, 1e-3);
    EXPECT_EQ(body(b), was_b);
    EXPECT_EQ(body(on_b), was_on_b);
}

// An expression, like every object made for others, stays while a feature uses it.
TEST_F(Expressions, OneThatWasLoggedForDeletionStaysWhileAFeatureUsesIt) {
    auto* a = make<Plate>({{"100", "50", "10"}});
    auto* b = make<Plate>({{"100", "50", "10"}});
    EXP_expression* shared = &formula(*a, 0);
    // Puts the first formula of a into b as well, so the expression has two users. The second
    // formula, own, is used by a alone.
    KYR::parms_of<Plate>(b)->SetSingleDieDesItems<KYR::ItemKind::ExpressionLen>(0, 0, shared);
    const tag_t t = shared->ask_tag(), own = formula(*a, 1).ask_tag();
    UPDATE_log_object_to_delete(t);
    UPDATE_do_update();
    ASSERT_TRUE(KYR::OM::find(t));
    UPDATE_log_object_to_delete(a->ask_tag());
    UPDATE_do_update();
    EXPECT_TRUE(KYR::OM::find(t));
    EXPECT_FALSE(KYR::OM::find(own));
    // With b the last user goes, and the expression goes too without being logged again.
    UPDATE_log_object_to_delete(b->ask_tag());
    UPDATE_do_update();
    EXPECT_FALSE(KYR::OM::find(t));
}
