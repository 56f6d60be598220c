// Everything holds after the part was saved, closed and opened again.
#include "tests/toys/features.h"

using namespace toy;

// The steps are saved with one of them suppressed, then found again, edited and released. Both
// bevels are 2 deep, so the narrow one lies within the wide one.
TEST_F(PartTest, ASavedPartGoesOnWhereItStopped) {
    auto* plate = make<Plate>({{"100", "50", "10"}});
    const tag_t top = face_towards(*plate, up);
    auto* narrow = make<Bevel>({{"5", "2"}, {top}});
    auto* weld = make<Bead>({{"5"}, {top}});
    auto* slot = make<Cut>({{"40", "-1", "5", "50", "51", "11"}, {top}});
    auto* wide = make<Bevel>({{"8", "2"}, {top}});
    UPDATE_do_update();
    SUP_suppress_feature_list({&slot, 1}, true);
    UPDATE_do_update();
    // Handles are plain strings and can be held while the part is closed; the old pointers are
    // fetched anew through them.
    const auto name = [](const KYR::OM::Object& o) { return KYR::OM::ask_handle(o.ask_tag()); };
    const std::vector<std::string> names{name(*plate), name(*narrow), name(*weld),
                                         name(*slot),  name(*wide),   name(*KYR::OM::find(top))};
    PART_save(part);
    PART_close(part);

    part = PART_load(dir / "part.prt");
    CONTEXT_set_root_part_quiet(part);
    const auto find = [&](int i) { return KYR::OM::of_handle(names[static_cast<std::size_t>(i)]); };
    const auto feature = [&](int i) { return KYR::OM::find_as<FEATURE_RECORD>(find(i)); };
    plate = feature(0);
    // The wide bevel takes 8 * 50 * 2 = 800, and the suppressed slot takes nothing.
    EXPECT_NEAR(volume(*plate), 50000 - 8 * 50 * 2, 1e-3);
    EXPECT_EQ(FREC_ask_time_stamp(*feature(4)), 5);
    // The steps used 14 expressions, p0 to p13, so counting has to go on at p14.
    EXPECT_EQ(EXP_create_sys_exp_with_units_all_errors("1", KYR::Unit::none)->ask_name(),
              "p" + std::to_string(3 + 2 + 1 + 6 + 2));
    EXP_edit_exp(formula(*feature(1), 0), "20");
    EXPECT_EQ(UPDATE_do_update().code, 0);
    EXPECT_NEAR(volume(*plate), 50000 - 20 * 50 * 2, 1e-3); // the states before the cuts came along
    // The bead comes after the narrow bevel, which leaves 100 - 20 = 80 of the top.
    EXPECT_NEAR(volume(*feature(2)), 80 * 25, 1e-3);
    slot = feature(3);
    SUP_suppress_feature_list({&slot, 1}, false);
    EXP_edit_exp(formula(*plate, 0), "200");
    EXPECT_EQ(UPDATE_do_update().code, 0);
    EXPECT_NEAR(volume(*plate), 100000 - 20 * 50 * 2 - 10 * 50 * 5, 1e-3);
    EXPECT_EQ(FREF_ask_top_targets_of_fref(find(5)).size(), 2u);
}
