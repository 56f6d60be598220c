// Welds that one command made: how their set grows, shrinks and goes, and how intermittent welds use its members again.
#include "host/feature/links.h"
#include "toy_weld.h"
#include "weld/base/commit/skip_welds.h"

using namespace test;

// The bars are made before the set because members are initialised in the order they are declared,
// and the set is created from them. Every test thus starts with three welds on the same two
// plates, already updated.
class Sets : public Welds {
  protected:
    std::vector<FEATURE_RECORD*> welds{&bar(), &bar(), &bar()};
    FEATURE_RECORD& set = WELDPT_create_fset(welds, Kind::fillet);
    // The whole list is logged first and one update then deletes it, so the set sees all its
    // losses at once. Tests that look for an object afterwards take its tag before this call.
    void remove(const std::vector<FEATURE_RECORD*>& gone) {
        for (const FEATURE_RECORD* f : gone) UPDATE_log_object_to_delete(f->ask_tag());
        UPDATE_do_update();
    }
    // The attribute has to exist and hold an integer: the result is dereferenced unchecked, and
    // std::get throws for another type.
    static int count(tag_t t) { return std::get<int>(Attr::GetUserAttribute(t, "Number of Welds")->value); }
};

TEST_F(Sets, ASetAnswersFromItsKind) {
    EXPECT_EQ(set.ask_journal_class_name(), "QVOpen.Weld.Fillet");
    EXPECT_EQ(WELD__ask_feat_type_of_set2(set.ask_tag()), Kind::fillet);
    EXPECT_EQ(KindOf(set.ask_tag()), Kind::fillet);
    EXPECT_EQ(AskWeldObjectsOfFeature(&set).size(), 3u);
    EXPECT_EQ(AskConnectedParts(set.ask_tag()), AskConnectedParts(welds[0]->ask_tag()));
    // A set may be created without members; its displayed name then comes from the kind alone.
    FEATURE_RECORD& nuts = WELDPT_create_fset({}, Kind::weld_nut);
    EXPECT_EQ(FREC_ask_displayed_name(nuts).substr(0, 9), "Weld Nut(");
    EXPECT_TRUE(WELDPT_is_weld_point_fset(&nuts) && !WELDPT_is_weld_point_fset(&set));
    // Members are picked by the generic name in their traits, which is "BAR" for all three, so
    // they come back in order and "WELD_PT" matches none.
    EXPECT_EQ(WELD__ask_feat_tag_from_fset(set, "BAR"), welds);
    EXPECT_TRUE(WELD__ask_feat_tag_from_fset(set, "WELD_PT").empty());
}

TEST_F(Sets, ItShrinksWithItsMembersAndGoesWithTheLast) {
    // Each weld starts with the old number 3, so a 2 further down proves that the update wrote it
    // anew, on the feature and on its body.
    for (FEATURE_RECORD* w : welds) WriteCount(*w, 3);
    const tag_t t = set.ask_tag(), body = FREC_ask_body_eid(*welds[2]);
    remove({welds[0]});
    EXPECT_EQ(FSET_ask_group_members(set), (std::vector{welds[1], welds[2]}));
    EXPECT_EQ(count(welds[2]->ask_tag()), 2);
    EXPECT_EQ(count(body), 2);
    // Only the two members are logged here. The set is left with none and has to go by itself.
    remove({welds[1], welds[2]});
    EXPECT_FALSE(OM::find(t));
}

TEST_F(Sets, NewMembersComeBeforeTheSet) {
    // This bar is younger than the set, so the replacement has to bring it before the set in time
    // stamp order, which the comparison below checks.
    FEATURE_RECORD& late = bar();
    const std::vector now{welds[0], &late};
    WELDPT_replace_fset_members(set, now);
    EXPECT_EQ(FSET_ask_group_members(set), now);
    EXPECT_LT(FREC_ask_time_stamp(late), FREC_ask_time_stamp(set));
    EXPECT_EQ(SetOf(late), &set);
    // A weld that was dropped from the list still exists but has no set any more.
    EXPECT_EQ(SetOf(*welds[1]), nullptr);
    EXPECT_EQ(SetMembers<Bar>(late).size(), 2u);
}

TEST_F(Sets, LinkedFacesGoWithTheSetUnlessSomebodyElseUsesThem) {
    // Each call makes a separate feature with its own linked body, though both take the same face
    // of the lower plate as source.
    const auto link = [&] {
        auto* parms = OM::create<EXTRACT_face_parms>(part);
        parms->SetSources({&top, 1});
        return &FREC_create(*parms);
    };
    FEATURE_RECORD &own = *link(), &shared = *link();
    // Because first is given, bar() adds no collectors of its own, so the linked face is the only
    // face that the weld uses.
    const auto weld_on = [&](const FEATURE_RECORD& l) -> FEATURE_RECORD& {
        BarRecord d;
        d.first = on(ES_solid_ask_faces(FREC_ask_body_eid(l))[0]);
        return bar(d);
    };
    // One link has a single user, the other has two, and the last of these stays outside the set.
    FEATURE_RECORD &a = weld_on(own), &b = weld_on(shared), &other = weld_on(shared);
    const tag_t tags[] = {own.ask_tag(), a.ask_tag(), b.ask_tag()};
    FEATURE_RECORD& whole = WELDPT_create_fset(std::vector{&own, &shared, &a, &b}, Kind::fillet);
    // Only the set is logged. Its welds go with it, and so does the link that no other weld uses,
    // while the shared one stays for the weld outside.
    remove({&whole});
    for (const tag_t t : tags) EXPECT_FALSE(OM::find(t));
    EXPECT_TRUE(OM::find(shared.ask_tag()) && OM::find(other.ask_tag()));

    // The last user lets go of it in an edit.
    FEATURE_RECORD* links[] = {&shared};
    // The weld outside still uses the link, so this first call must leave it alone.
    DropUnusedLinks(links, {}, nullptr);
    UPDATE_do_update();
    EXPECT_TRUE(OM::find(shared.ask_tag()));
    BarRecord d;
    // The record is read back first so that the edit changes nothing but the face. With first on
    // the plate itself, no weld uses the link and the next call deletes it.
    parms_of<Bar>(&other)->read_parms(true, d);
    d.first = on(top);
    FREC_edit(other, d);
    const tag_t t = shared.ask_tag();
    DropUnusedLinks(links, {}, nullptr);
    UPDATE_do_update();
    EXPECT_FALSE(OM::find(t));
}

TEST_F(Sets, SegmentsKeepTheirPlacesWhenTheirNumberChanges) {
    FEATURE_RECORD *a = welds[0], *b = welds[1], *c = welds[2]; // one between b and c was deleted
    // The places 0, 1 and 3 are taken and 2 is free.
    const auto place = [&](const FEATURE_RECORD& f) { return &f == a ? 0 : &f == b ? 1 : 3; };
    // In the steps a null member stands for a segment still to be made. Surplus lists the existing
    // welds that get no place.
    struct Case {
        int n;
        bool fills_row;
        FEATURE_RECORD* keep;
        std::vector<std::pair<FEATURE_RECORD*, int>> steps;
        std::vector<FEATURE_RECORD*> surplus;
    };
    // With 4 segments the gap at 2 stays unless the row is to be filled. With 3, place 3 is out of
    // range, so c moves to 2. With 2 and c to be kept, b gives way and c takes place 1. Even with
    // 0 the kept weld stays, at place 0.
    const Case cases[] = {
        {4, false, nullptr, {{a, 0}, {b, 1}, {c, 3}}, {}},
        {4, true, nullptr, {{a, 0}, {b, 1}, {c, 3}, {nullptr, 2}}, {}},
        {5, true, nullptr, {{a, 0}, {b, 1}, {c, 3}, {nullptr, 2}, {nullptr, 4}}, {}},
        {3, true, nullptr, {{a, 0}, {b, 1}, {c, 2}}, {}},
        {2, true, c, {{a, 0}, {c, 1}}, {b}},
        {0, true, b, {{b, 0}}, {a, c}},
    };
    for (const Case& x : cases) {
        SCOPED_TRACE(x.n);
        const SegmentPlan plan = PlanSegments(welds, x.n, x.fills_row, x.keep, place);
        std::vector<std::pair<FEATURE_RECORD*, int>> steps;
        for (const auto& s : plan.steps) steps.emplace_back(s.member, s.index);
        EXPECT_EQ(steps, x.steps);
        EXPECT_EQ(plan.surplus, x.surplus);
    }
}
