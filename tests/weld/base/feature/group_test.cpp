// Linked faces with the sets that share them, and welds grouped by the parts that they join.
#include "host/system/defaults.h"
#include "toy_weld.h"
#include "weld/base/feature/linked_geometry.h"
#include "weld/tools/queries/groups.h"

using namespace test;

// Checks how features belong together: which weld sets are suppressed along with a linked face,
// and how welds are grouped by the titles of the parts they join. The first test puts one linked
// face into a growing number of sets and suppresses the face each time. The second writes titles
// straight onto simple welds, so that no real plates are needed, then compares the computed group
// numbers with the feature groups created from them.
TEST_F(Welds, ALinkedFaceTakesAlongTheSetsThatShareIt) {
    FEATURE_RECORD& link = WELDPT_create_linked_face(top, 0);
    EXPECT_EQ(ES_solid_ask_body(WELDPT_ask_linked_face(&link)), FREC_ask_body_eid(link));
    EXPECT_FALSE(link.GetParms()->IsBrowseable(link, 0));

    const auto set_with_link = [&] {
        FEATURE_RECORD* const members[] = {&link, &bar()};
        return &WELDPT_create_fset(members, Kind::fillet);
    };
    FEATURE_RECORD* const first = set_with_link();
    FEATURE_RECORD* const faces[] = {&link};
    SUP_suppress_feature_list(faces, true);
    // With a single set using the link, suppressing the link leaves the set alone; once a second
    // set shares it, both are suppressed.
    EXPECT_FALSE(SUP_ask_suppress_frec(*first));
    SUP_suppress_feature_list(faces, false);

    FEATURE_RECORD* const second = set_with_link();
    SUP_suppress_feature_list(faces, true);
    EXPECT_TRUE(SUP_ask_suppress_frec(*first));
    EXPECT_TRUE(SUP_ask_suppress_frec(*second));
}

TEST_F(Welds, ThoseBetweenTheSamePartsGetOneGroupForEachKind) {
    const auto joins = [&](std::vector<std::string> parts) {
        const tag_t weld = bar().ask_tag();
        // The parts known from the geometry are dropped first, so that only the titles written
        // below count. Their numbers start at 1.
        ForgetConnectedParts(weld);
        for (std::size_t i = 0; i < parts.size(); ++i)
            Attr::SetUserAttribute(weld, PMAN_ask_string("Weld_ConnectedPartTitle") + " " + std::to_string(i + 1),
                                   parts[i]);
        return weld;
    };
    const tag_t there = joins({"A", "B"}), other = joins({"A", "C"}), back = joins({"B", "A"}), alone = joins({"A"});
    using Groups = std::vector<std::pair<tag_t, int>>;
    const auto sorted = [](const std::vector<tag_t>& welds) {
        Groups groups;
        for (const auto& g : Utils::GroupByCommonConnectedParts(welds)) groups.emplace_back(g.weld, g.group);
        return groups;
    };
    // A-B and B-A are the same pair and share group 2. Groups are numbered in the order of their
    // names: A, then A-B, then A-C.
    EXPECT_EQ(sorted({there, other, back, alone}), (Groups{{alone, 1}, {there, 2}, {back, 2}, {other, 3}}));
    // Without the A-B weld, the pair is ordered as B-A and comes after A-C.
    EXPECT_EQ(sorted({back, other}), (Groups{{other, 1}, {back, 2}})) << "by the names as the welds give them";

    // A weld passed twice is still a single member of its group.
    EXPECT_EQ(Utils::CreateFeatureGroupsForCommonConnectedParts({there, other, back, there}), 0);
    const auto group_of = [](tag_t t) { return FSET_frec_ask_group_of_member(*OM::find_as<FEATURE_RECORD>(t)); };
    ASSERT_TRUE(group_of(there));
    EXPECT_EQ(group_of(there), group_of(back));
    EXPECT_EQ(FSET_ask_group_members(*group_of(there)).size(), 2);
    EXPECT_NE(group_of(there), group_of(other));
    EXPECT_EQ(group_of(alone), nullptr);
}
