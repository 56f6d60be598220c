// A plate, cuts in it and welds on it, through edits, failures, suppression, deletion and undo.
#include "tests/code_of.h"
#include "tests/toys/features.h"

using namespace toy;
namespace Attr = KYR::Attr;

namespace {
// The features are made in the order plate, narrow, weld, wide, and the expected numbers rest on
// it. The weld sees the plate after the first bevel and before the second, so its length is that
// of the plate less the narrow bevel. With a plate of 100, a bevel of 5 and a leg of 5 its volume
// is 95 * 25.
struct PlateAndWeld : PartTest {
    FEATURE_RECORD *plate, *narrow, *weld, *wide;
    // Both tags are taken before the bevels are made. expect_plate compares with them, so a
    // rebuild that handed out a new body or a new top face would show.
    tag_t top, body;
    void SetUp() override {
        PartTest::SetUp();
        plate = make<Plate>({{"100", "50", "10"}});
        top = face_towards(*plate, up);
        body = FREC_ask_body_eid(*plate);
        narrow = make<Bevel>({{"5", "2"}, {top}});
        weld = make<Bead>({{"5"}, {top}});
        wide = make<Bevel>({{"8", "2"}, {top}});
        UPDATE_do_update();
    }
    void edit(FEATURE_RECORD* f, int i, const char* text) { EXP_edit_exp(formula(*f, i), text); }
    // The wider bevel swallows the other one.
    void expect_plate(double length, double bevel) {
        // The plate is 50 wide and 10 high, which gives 500 for each unit of length. A bevel goes
        // 2 deep over the width of 50, which gives 100 for each unit of its own width. For 100 and
        // 8 that is 50000 - 800 = 49200.
        EXPECT_NEAR(volume(*plate), length * 500 - bevel * 100, 1e-3);
        EXPECT_EQ(FREC_ask_body_eid(*plate), body);
        EXPECT_EQ(face_towards(*plate, up), top);
    }
    // A missing attribute gives -1, which no volume or leg can be.
    double number(const char* title) {
        const auto a = Attr::GetUserAttribute(weld->ask_tag(), title);
        return a ? std::get<double>(a->value) : -1;
    }
    static std::vector<int> codes(const FEATURE_RECORD& f) {
        std::vector<int> out;
        for (const auto& d : f.AskDiagnostics()) out.push_back(d.code);
        return out;
    }
};
} // namespace

TEST_F(PlateAndWeld, CutsAreAppliedAgainAndNeverTwiceWhenAnythingBeforeThemChanges) {
    expect_plate(100, 8);
    EXPECT_NEAR(volume(*weld), 95 * 25, 1e-3); // sees the first bevel, not the later one
    edit(plate, 0, "2*100");
    EXPECT_EQ(UPDATE_do_update().code, 0);
    expect_plate(200, 8);
    EXPECT_NEAR(volume(*weld), 195 * 25, 1e-3);
    EXPECT_NEAR(number("Volume"), 195 * 25, 1e-3);
    edit(narrow, 0, "20");
    UPDATE_do_update();
    expect_plate(200, 20);
    EXPECT_NEAR(volume(*weld), 180 * 25, 1e-3);
    // Both edits go into one update. Now wide decides the volume of the plate, with 2 against 1,
    // while the weld still goes by narrow and becomes 200 - 1 = 199 long.
    edit(narrow, 0, "1");
    edit(wide, 0, "2");
    UPDATE_do_update();
    expect_plate(200, 2);
    edit(weld, 0, "6"); // alone: it still sees the plate as it was before the last bevel
    UPDATE_do_update();
    EXPECT_NEAR(volume(*weld), 199 * 36, 1e-3);
    expect_plate(200, 2);
}

TEST_F(PlateAndWeld, AFailedWeldKeepsItsLastBodyAndItsInputs) {
    const auto objects = count();
    edit(weld, 0, "11");
    // This bevel comes after the weld in the order of features, so the 9 expected below shows that
    // the update goes on past a failure.
    edit(wide, 0, "9");
    const UpdateResult r = UPDATE_do_update();
    EXPECT_EQ(r.code, too_high);
    ASSERT_EQ(r.failures.size(), 1u);
    EXPECT_EQ(r.failures[0].first, weld->ask_tag());
    EXPECT_NEAR(volume(*weld), 95 * 25, 1e-3);
    // The attribute goes with the body that was kept, not with the 11 that now stands in the
    // formula.
    EXPECT_EQ(number("Leg"), 5);
    EXPECT_EQ(count(), objects);
    EXPECT_EQ(codes(*weld), (std::vector{retained, too_high}));
    expect_plate(100, 9); // neither deleted nor held up
    edit(weld, 0, "6");
    EXPECT_EQ(UPDATE_do_update().code, 0);
    EXPECT_EQ(weld->AskLastError(), 0);
    EXPECT_TRUE(codes(*weld).empty());
    EXPECT_NEAR(volume(*weld), 95 * 36, 1e-3);
}

TEST_F(PlateAndWeld, AFailedCutStaysInThePlateUntilThePlateIsNew) {
    edit(narrow, 0, "30");
    UPDATE_do_update();
    edit(narrow, 0, "41");
    EXPECT_EQ(UPDATE_do_update().code, too_wide);
    expect_plate(100, 30);
    // A new length makes the plate afresh, and the cut of 30 that was kept so far goes with the
    // old shape. The failing bevel adds nothing, so the 8 of wide is what remains.
    edit(plate, 0, "150");
    EXPECT_EQ(UPDATE_do_update().failures.size(), 1u);
    expect_plate(150, 8);
    edit(narrow, 0, "30");
    EXPECT_EQ(UPDATE_do_update().code, 0);
    expect_plate(150, 30);
}

TEST_F(PlateAndWeld, AFailedCreationOrEditLeavesNothingBehind) {
    const auto objects = count();
    EXPECT_EQ(code_of([&] { make<Bead>({{"12"}, {top}}); }), too_high);
    Data bad({"12"});
    EXPECT_EQ(code_of([&] { FREC_edit(*weld, bad); }), too_high);
    EXPECT_EQ(count(), objects);
    EXPECT_EQ(FREC_ask_all_frecs_of_part(part).size(), 4u);
    // The failed edit has to put the old text back into the formula, or the next update would fail
    // over it.
    EXPECT_EQ(formula(*weld, 0).ask_rhs(), "5");
    EXPECT_NEAR(volume(*weld), 95 * 25, 1e-3);
    Data good({"7"});
    EXPECT_EQ(code_of([&] { FREC_edit(*weld, good); }), 0);
    EXPECT_NEAR(volume(*weld), 95 * 49, 1e-3);
    EXPECT_NEAR(number("Volume"), 95 * 25, 1e-3); // the post-update comes with the next update
    UPDATE_do_update();
    EXPECT_NEAR(number("Volume"), 95 * 49, 1e-3);
}

TEST_F(PlateAndWeld, SuppressedAndDeletedFeaturesGiveTheBodiesBack) {
    const auto suppress = [](FEATURE_RECORD* f, bool on) {
        SUP_suppress_feature_list({&f, 1}, on);
        return UPDATE_do_update();
    };
    const UNDO_mark_t start = UNDO_KY_set_mark();
    const auto objects = count();
    suppress(wide, true);
    expect_plate(100, 5);
    suppress(wide, false);
    expect_plate(100, 8);
    EXPECT_EQ(suppress(plate, true).failures.size(), 3u); // both bevels and the weld miss their plate
    EXPECT_EQ(FREC_ask_body_eid(*plate), 0u);
    EXPECT_NEAR(volume(*weld), 95 * 25, 1e-3);
    EXPECT_EQ(suppress(plate, false).code, 0);
    expect_plate(100, 8);

    UPDATE_log_object_to_delete(wide->ask_tag());
    UPDATE_do_update();
    expect_plate(100, 5);
    UPDATE_log_object_to_delete(plate->ask_tag());
    UPDATE_do_update();
    // The body goes with its plate, while the weld, whose face is gone, keeps the body it had.
    EXPECT_EQ(KYR::OM::find(body), nullptr);
    EXPECT_EQ(weld->AskLastError(), face_missing);
    EXPECT_NEAR(volume(*weld), 95 * 25, 1e-3);

    UNDO_KY_undo_to_mark(start);
    expect_plate(100, 8);
    EXPECT_EQ(count(), objects);
    EXPECT_EQ(weld->AskLastError(), 0);
    // Features are numbered in the order in which they were made, and wide was the fourth. Undo
    // has to bring it back at its old place, and under the pointers that the test still holds.
    EXPECT_EQ(FREC_ask_time_stamp(*wide), 4);
    edit(plate, 0, "120");
    EXPECT_EQ(UPDATE_do_update().code, 0);
    expect_plate(120, 8);
}

TEST_F(PlateAndWeld, ForgetsWhatWasDeletedWhileItWaited) {
    std::string log;
    ERROR_set_observer([&](std::string_view line) { log += line; });
    EXP_expression* e = EXP_create_sys_exp_with_units_all_errors("1", KYR::Unit::length);
    EXP_edit_exp(*e, "2");
    KYR::OM::destroy(e);
    UPDATE_do_update();
    // The observer refers to the local log, so it has to be taken off before the test returns.
    ERROR_set_observer({});
    EXPECT_EQ(log, "");
}

TEST_F(PartTest, AWeldIsBuiltAgainOnlyWhenTheFacesItUsesLookDifferent) {
    auto* comb = make<Comb>({{"20", "5", "10", "120", "5", "20"}});
    const auto weld_on = [&](const Vector3& direction) {
        return make<Bead>({{"2"}, {face_towards(*comb, direction)}});
    };
    FEATURE_RECORD *on_rib = weld_on(up), *below = weld_on(-up);
    // The tag of the feature's body is looked up down to the one behind it, which differs once the
    // weld has been built again. Equal values therefore mean that no work was done.
    const auto body = [](const FEATURE_RECORD* f) { return PX_ask_ptag_of_ky_eid(FREC_ask_body_eid(*f)); };
    const auto made = body(on_rib);
    UPDATE_do_update();
    const auto rib = body(on_rib), bottom = body(below);
    EXPECT_EQ(rib, made);                  // a new one is not built twice
    EXP_edit_exp(formula(*comb, 0), "30"); // the other rib
    UPDATE_do_update();
    EXPECT_EQ(body(on_rib), rib);
    EXP_edit_exp(formula(*comb, 5), "25");
    UPDATE_do_update();
    EXPECT_NE(body(on_rib), rib);
    EXPECT_EQ(body(below), bottom);
    UPDATE_log_object_to_update(below->ask_tag()); // asked for by somebody who knows better
    UPDATE_do_update();
    EXPECT_NE(body(below), bottom);
}
