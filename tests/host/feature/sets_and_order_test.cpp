// Feature sets, the order of features, and what happens when in an update.
#include "tests/toys/features.h"

using namespace toy;

namespace {
// These tests start from a plate with three welds of legs 3, 4 and 5 on its top face, in that
// order. They check how sets follow their members, how moving a feature changes what it is built
// on, and what an update does first and last. A weld's volume is its length times the square of
// its leg, so the volumes tell which state of the plate a weld saw.
struct Welds : PartTest {
    FEATURE_RECORD* plate = nullptr;
    std::vector<FEATURE_RECORD*> welds;
    tag_t top = 0;
    void SetUp() override {
        PartTest::SetUp();
        plate = make<Plate>({{"100", "50", "10"}});
        top = face_towards(*plate, up);
        for (const char* leg : {"3", "4", "5"}) welds.push_back(make<Bead>({{leg}, {top}}));
    }
    FEATURE_RECORD* make_set(std::vector<FEATURE_RECORD*> members) {
        auto* parms = KYR::OM::create<KYR::FSET_parms>(part);
        FEATURE_RECORD* set = &FREC_create(*parms);
        FSET_populate_feature(*set, members, true, "Welds");
        return set;
    }
    static bool lives(tag_t t) { return KYR::OM::find(t) != nullptr; }
};
} // namespace

TEST_F(Welds, ASetShrinksWithItsMembersGoesWithTheLastAndTakesAllAlong) {
    FEATURE_RECORD* set = make_set(welds);
    const tag_t tag = set->ask_tag();
    // The mark is set while the set is complete, so undoing brings back the set and its members
    // for the second half.
    const UNDO_mark_t start = UNDO_KY_set_mark();
    const std::vector<tag_t> tags{welds[0]->ask_tag(), welds[1]->ask_tag(), welds[2]->ask_tag()};
    UPDATE_log_object_to_delete(tags[1]);
    UPDATE_do_update();
    EXPECT_EQ(FSET_ask_group_members(*set), (std::vector{welds[0], welds[2]}));
    UPDATE_log_object_to_delete(tags[0]);
    UPDATE_log_object_to_delete(tags[2]);
    UPDATE_do_update();
    EXPECT_FALSE(lives(tag));
    UNDO_KY_undo_to_mark(start);
    EXPECT_EQ(FSET_ask_group_members(*set).size(), 3u);
    // Deleting the set takes its members along, but not the plate they sit on.
    UPDATE_log_object_to_delete(tag);
    UPDATE_do_update();
    for (const tag_t t : tags) EXPECT_FALSE(lives(t));
    EXPECT_TRUE(lives(plate->ask_tag()));
}

TEST_F(Welds, MembersOfNestedSetsComeInFeatureOrderEachOnce) {
    FEATURE_RECORD* inner = make_set({welds[2], welds[0]});
    // welds[0] is in outer directly and through inner, and the members are given out of order. The
    // result still has it once, and in feature order.
    FEATURE_RECORD* outer = make_set({inner, welds[1], welds[0]});
    EXPECT_EQ(FSET_GetAllMembersOfFeatureSet(*outer), welds);
    EXPECT_EQ(FSET_frec_ask_groups_of_member(*welds[0]), (std::vector{inner, outer}));
    EXPECT_EQ(MODL_ask_feature_dependents(*welds[1], false), std::vector{outer});
    EXPECT_EQ(MODL_ask_feature_dependents(*plate, false), welds);
    // With indirect dependents the two sets come in through their members: 3 welds + 2 sets = 5.
    EXPECT_EQ(MODL_ask_feature_dependents(*plate, true).size(), 5u);
}

TEST_F(Welds, NewFeaturesComeBehindTheCurrentOneAndMovedOnesSeeWhatIsBeforeThem) {
    // A new feature goes behind the current one, so the bevel gets place 2, before the welds that
    // were made earlier.
    CM_part_set_current_feature(*plate);
    auto* bevel = make<Bevel>({{"20", "2"}, {top}});
    EXPECT_EQ(FREC_ask_time_stamp(*bevel), 2);
    EXPECT_EQ(CM_part_get_current_feature(part), bevel);
    UPDATE_do_update();
    // The bevel takes 20 off the length of the top, so the weld with leg 3 has 80 · 9 = 720.
    EXPECT_NEAR(volume(*welds[0]), 80 * 9, 1e-3); // behind the bevel
    // Puts the weld directly before the bevel. It sees the full length of 100 again, while
    // welds[1] stays behind the bevel with 80.
    FREC_insert_feature_no_checking(*bevel, {&welds[0], 1});
    EXPECT_EQ(FREC_ask_all_frecs_of_part(part), (std::vector{plate, welds[0], bevel, welds[1], welds[2]}));
    EXPECT_EQ(UPDATE_do_update().code, 0);
    EXPECT_NEAR(volume(*welds[0]), 100 * 9, 1e-3);
    EXPECT_NEAR(volume(*welds[1]), 80 * 16, 1e-3);
    EXPECT_NEAR(volume(*plate), 50000 - 20 * 50 * 2, 1e-3);
    // The two welds take turns right before welds[2], so the gap there keeps getting smaller. The
    // last round, i = 39, moves welds[1], which is why it ends up behind welds[0].
    for (int i = 0; i < 40; ++i)
        FREC_insert_feature_no_checking(*welds[2], {&welds[i % 2], 1}); // until there is no room between them
    EXPECT_EQ(FREC_ask_all_frecs_of_part(part), (std::vector{plate, bevel, welds[0], welds[1], welds[2]}));
}

namespace {
// Looks at another feature while it is built.
class Watcher : public Feature {
    OM_BEGIN(Watcher, Feature)
    OM_PUBLIC
    static inline bool seen_logged = false;
    static inline double seen_volume = 0;
    // Notes what holds for the watched object at the moment of building: whether it is still
    // logged, and its Volume attribute, or 0 if it has none. It makes no body of its own.
    KYR::BodyResult appl_create_body(KYR::ApplData&) override {
        seen_logged = UPDATE_is_object_logged(object());
        const auto v = KYR::Attr::GetUserAttribute(object(), "Volume");
        seen_volume = v ? std::get<double>(v->value) : 0;
        return {};
    }
};
} // namespace
OM_REGISTER(Watcher, 0, KYR::OM::parameters, "toy", 1)

TEST_F(Welds, PostUpdatesComeAfterTheGeometryOfAllFeatures) {
    UPDATE_do_update();
    // The watcher comes behind the welds, so welds[0] has its new geometry by the time it looks.
    // The attribute still says 100 · 9 = 900 and becomes 1800 only after the features are built.
    make<Watcher>({{}, {welds[0]->ask_tag()}});
    EXP_edit_exp(formula(*plate, 0), "200");
    UPDATE_do_update();
    EXPECT_TRUE(Watcher::seen_logged);
    EXPECT_NEAR(Watcher::seen_volume, 900, 1e-3); // of before
    EXPECT_FALSE(UPDATE_is_object_logged(welds[0]->ask_tag()));
    EXPECT_NEAR(std::get<double>(KYR::Attr::GetUserAttribute(welds[0]->ask_tag(), "Volume")->value), 1800, 1e-3);
    // The lock holds until the end of the test, so the plate keeps 200 · 50 · 10 = 100000 in spite
    // of the update.
    const UPDATE_lock_scope lock;
    EXP_edit_exp(formula(*plate, 0), "100");
    UPDATE_do_update();
    EXPECT_NEAR(volume(*plate), 100000, 1e-3); // waits for the lock to go
}

TEST_F(Welds, AnAttachedFeatureIsSuppressedAndDeletedWithItsMaster) {
    // welds[1] sits on the same plate but is not attached, so it shows that it is the attachment
    // that counts, not the dependency.
    plate->Attach(*welds[0]);
    SUP_suppress_feature_list({&plate, 1}, true);
    EXPECT_TRUE(SUP_ask_suppress_frec(*welds[0]));
    EXPECT_FALSE(SUP_ask_suppress_frec(*welds[1]));
    SUP_suppress_feature_list({&plate, 1}, false);
    // The tags are taken beforehand, because the feature pointers cannot be used once the features
    // are deleted.
    const tag_t attached = welds[0]->ask_tag(), other = welds[1]->ask_tag();
    UPDATE_log_object_to_delete(plate->ask_tag());
    UPDATE_do_update();
    EXPECT_FALSE(lives(attached));
    EXPECT_TRUE(lives(other));
}
