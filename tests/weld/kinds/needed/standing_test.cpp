// What the search tells of two plates, wherever they lie: which one rests on the other, and what is open between them.
#include "host/system/library.h"
#include "tests/shapes/shapes.h"
#include "tests/toys/features.h"
#include "weld/kinds/joint/search.h"
#include "weld/kinds/needed/plate_pairs.h"
#include <algorithm>
#include <fmt/format.h>
#include <set>

using namespace KYR;
using namespace KYR::Weld;
using namespace shapes;

namespace {
BV_ENTITY_t cut(BV_ENTITY_t solid, BV_ENTITY_t tool) {
    BV_BODY_boolean_2(solid, {tool}, {.function = BV_subtract});
    return solid;
}
BV_ENTITY_t lying_rod(double radius) { return rod(radius, 1200, at(-600, 0, 0), X); }
BV_ENTITY_t upright_rod(double radius, double from = 0) { return rod(radius, 500, at(0, 0, from)); }
using Solid = BV_ENTITY_t (*)();
struct Standing : toy::PartTest {
    Standing() { System::InitializeLibraries(); }
    tag_t placed(BV_ENTITY_t solid, bool is_turned) const { // by two mirrors
        for (const Vector3& normal : {Vector3{0.36, 0.48, 0.8}, Vector3{0.6, -0.64, 0.48}})
            if (is_turned) BV_BODY_transform(solid, BV_TRANSF_create_reflection(at(17.3, -41.9, 8.7), normal));
        return BREF::create(part, solid).ask_tag();
    }
};
} // namespace

TEST_F(Standing, IsToldAlikeForFilletsAndForJoints) {
    const struct {
        const char* what;
        FILLWELD_joint type;
        Solid standing, ground;
    } rows[] = {
        {"a rib on a plate", FILLWELD_joint::tee,
         [] {
             return box({20, -4.1, 0}, {161, 4.1, 73});
         },
         [] {
             return box({0, -50, -11.3}, {190, 50, 0});
         }},
        {"a pad", FILLWELD_joint::lap,
         [] {
             return box({20, -31, 0}, {97, 27, 9.7});
         },
         [] {
             return box({0, -50, -11.3}, {190, 50, 0});
         }},
        {"a rib in a groove with play", FILLWELD_joint::tee,
         [] {
             return box({20, -5.1, -7.9}, {143, 5.1, 41});
         },
         [] {
             return cut(box({0, -41, -19.7}, {163, 41, 0}), box({-1, -6.1, -7.9}, {164, 6.1, 1}));
         }},
        {"a flange on a pipe", FILLWELD_joint::tee,
         [] { return cut(rod(71, 18.3, at(0, 0, 40)), rod(33.7, 99, at(0, 0, 0))); },
         [] { return cut(rod(33.7, 211, at(0, 0, 0)), rod(29.9, 300, at(0, 0, -9))); }},
        {"a sleeve on a pipe", FILLWELD_joint::lap,
         [] { return cut(rod(38.1, 61.3, at(0, 0, 40)), rod(33.7, 199, at(0, 0, 0))); },
         [] { return cut(rod(33.7, 211, at(0, 0, 0)), rod(29.9, 300, at(0, 0, -9))); }},
        {"a web on a flange that is shorter than its foot is long", FILLWELD_joint::tee,
         [] {
             return box({-700, -4.1, 0}, {807, 4.1, 91});
         },
         [] {
             return box({0, -30.7, -9.3}, {199, 30.7, 0});
         }},
        {"a post on its end plate", FILLWELD_joint::tee,
         [] {
             return box({-20, -20, 0}, {23, 21, 307});
         },
         [] {
             return box({-31, -33, -9.7}, {37, 31, 0});
         }},
    };
    for (const auto& [what, type, standing, ground] : rows)
        for (const bool is_turned : {false, true})
            for (const bool goes_first : {false, true}) {
                SCOPED_TRACE(fmt::format("{}, turned {}, first {}", what, is_turned, goes_first));
                const UNDO_scope for_these("plates");
                tag_list plates(2);
                for (const bool first : {goes_first, !goes_first})
                    plates[!first] = placed((first ? standing : ground)(), is_turned);
                const auto pairs = Needed::FindPlatePairs(plates, 4);
                ASSERT_EQ(pairs.size(), 1u);
                EXPECT_EQ(pairs[0].plate, plates[0]);
                EXPECT_EQ(pairs[0].type, type);
                Joints::Search search;
                const auto joints = FindFilletJoints(
                    search, {Joints::PieceOf(plates[1]), Joints::PieceOf(plates[0]), 1e-5}, Joints::Type::Any);
                ASSERT_FALSE(joints.empty());
                EXPECT_EQ(Joints::BodyOf(joints[0][Joints::placement_face][0]).entity, plates[0]);
            }
}

// The front and the back of a solid rung are flush with its stile. Only where that is hardly longer than a fillet is
// high, nobody misses a groove weld.
TEST_F(Standing, LeavesGroovesAtTheFlushEdgesOfLowRungs) {
    for (const auto& [high, grooves] : {std::pair{12.9, 0U}, {16.1, 2U}, {24.3, 2U}, {34.7, 2U}})
        for (const bool is_turned : {false, true}) {
            SCOPED_TRACE(fmt::format("{} high, turned {}", high, is_turned));
            const UNDO_scope for_these("plates");
            const tag_t stile = placed(box({-37, 0, -200}, {0, 47.3, 211}), is_turned),
                        rung = placed(box({0, 0, -high / 2}, {303, 47.3, high / 2}), is_turned);
            const auto pairs = Needed::FindPlatePairs({stile, rung}, 5);
            ASSERT_EQ(pairs.size(), 1U);
            EXPECT_EQ(pairs[0].grooves.size(), grooves);
            EXPECT_EQ(pairs[0].corners.size(), 2U); // above and below
        }
}

// Below and on one side a solid rail is flush with its post: a groove goes round that edge, through half of the rail.
TEST_F(Standing, LeavesHalfOfABarThatIsGroovedRoundAnEdge) {
    const tag_t post = placed(box({0, 0, 0}, {50.3, 60.7, 131}), true),
                rail = placed(box({50.3, 22.1, 0}, {291, 60.7, 40.9}), true);
    const auto pairs = Needed::FindPlatePairs({post, rail}, 4.7);
    ASSERT_EQ(pairs.size(), 1U);
    ASSERT_EQ(pairs[0].grooves.size(), 1U);
    EXPECT_NEAR(pairs[0].grooves[0].place.length, 38.6 + 40.9, 0.1);
    EXPECT_NEAR(pairs[0].grooves[0].wall, 38.6 / 2, 0.01);
}

// The toe of an angle is flat at the plate, and rounded above: one weld goes round all of it, whatever its leg.
TEST_F(Standing, TakesTheRoundedToeOfAnAngleForOneSide) {
    for (const double radius : {1.9, 3.1, 4.3})
        for (const double leg : {3.3, 4.9}) {
            SCOPED_TRACE(fmt::format("radius {}, leg {}", radius, leg));
            const UNDO_scope for_these("plates");
            BV_ENTITY_t angle = cut(box({0, 0, 0}, {51, 307, 51}), box({6.1, -1, 6.1}, {52, 308, 52}));
            BV_list toe = BV_BODY_ask_edges(angle);
            std::erase_if(toe,
                          [](BV_ENTITY_t e) { return distance(BVP_EDGE_get_mid_point(e), at(51, 153.5, 6.1)) > 1e-6; });
            BV_BODY_fix_blends(toe, radius / 1e3);
            const tag_t brace = placed(angle, true), plate = placed(box({-60, -60, -8.3}, {121, 91, 0}), true);
            const auto pairs = Needed::FindPlatePairs({brace, plate}, leg);
            ASSERT_EQ(pairs.size(), 1U);
            ASSERT_EQ(pairs[0].corners.size(), 2U); // the other one lies below the brace, at the edge of the plate
            const auto& round = std::ranges::max(pairs[0].corners, {}, [](const auto& c) { return c.place.length; });
            EXPECT_EQ(round.due, Needed::Due::Lap);
            EXPECT_NEAR(round.place.length, 2 * 91 + 51, 0.1);
        }
}

// A pipe set on the wall of a tank stands over the hole in that; the shank of a screw lies in it.
TEST_F(Standing, TellsScrewsFromNozzlesOnATank) {
    const auto lying = [](double radius) { return BV_BODY_create_solid_cyl({-0.3, 0, 0}, X, Z, radius / 1e3, 0.6); };
    const auto upright = [](double radius, double from, double to) {
        return BV_BODY_create_solid_cyl(at(0, 0, from), Z, X, radius / 1e3, (to - from) / 1e3);
    };
    for (const bool is_screw : {false, true})
        for (const bool is_turned : {false, true}) {
            SCOPED_TRACE(fmt::format("screw {}, turned {}", is_screw, is_turned));
            const UNDO_scope for_these("plates");
            const BV_ENTITY_t tank = cut(cut(lying(203), lying(196.9)), upright(12.1, 100, 300)),
                              body = cut(upright(16.3, 100, 291), lying(203));
            if (is_screw)
                BV_BODY_boolean_2(body, {upright(11.7, 170, 291)}, {.function = BV_unite});
            else
                cut(body, upright(12.1, 99, 300));
            const auto pairs = Needed::FindPlatePairs({placed(tank, is_turned), placed(body, is_turned)}, 3.3);
            ASSERT_EQ(pairs.size(), 1U);
            EXPECT_EQ(pairs[0].screw != 0, is_screw);
        }
}

// Round a neck a pad lies on the shell, above the hole in that; the end of a leaning tube beside the middle of a pipe
// is cut to that.
TEST_F(Standing, TakesNeitherPadsNorPipesForScrews) {
    static const auto leaning = [](double wide, double rounding) {
        const Vector3 way{0.45, 0, -0.893};
        return rounded(BV_BODY_create_solid_block(at(0, 17.1, 0), way, Y, wide / 1e3, wide / 1e3, 0.2), rounding, way);
    };
    const struct {
        const char* what;
        Solid ground, other;
    } rows[] = {
        {"a pad on a shell", [] { return cut(cut(lying_rod(409.7), lying_rod(401.3)), upright_rod(117.9)); },
         [] {
             const BV_ENTITY_t pad = cut(cut(lying_rod(417.9), lying_rod(409.7)), upright_rod(117.9));
             BV_BODY_boolean_2(pad, {upright_rod(204.7)}, {.function = BV_intersect});
             return pad;
         }},
        {"a tube on a pipe", [] { return cut(lying_rod(37.6), lying_rod(34.5)); },
         [] { return cut(cut(leaning(28.4, 1.6), leaning(23.8, 0.3)), lying_rod(37.6)); }},
    };
    for (const auto& row : rows)
        for (const bool is_turned : {false, true}) {
            SCOPED_TRACE(fmt::format("{}, turned {}", row.what, is_turned));
            const UNDO_scope for_these("plates");
            const auto pairs =
                Needed::FindPlatePairs({placed(row.ground(), is_turned), placed(row.other(), is_turned)}, 5.7);
            ASSERT_EQ(pairs.size(), 1U);
            EXPECT_EQ(pairs[0].screw, 0U);
        }
}

// A neck goes through its shell. Outside a pad covers that corner, so that the one within is left: a saddle, along
// which the neck's 740.8 mm become 744.8.
TEST_F(Standing, LeavesTheInnerCornerOfANeckBelowItsPad) {
    const BV_ENTITY_t shell = cut(cut(lying_rod(409.7), lying_rod(401.3)), upright_rod(117.9)),
                      neck = cut(upright_rod(117.9, 369.4), upright_rod(110.1, 369.4)),
                      pad = cut(cut(lying_rod(417.9), lying_rod(409.7)), upright_rod(117.9));
    BV_BODY_boolean_2(pad, {upright_rod(204.7)}, {.function = BV_intersect});
    const tag_t around = placed(shell, true), through = placed(neck, true);
    const auto pairs = Needed::FindPlatePairs({around, through, placed(pad, true)}, 5.2);
    const auto there = std::ranges::find_if(pairs, [&](const Needed::PlatePair& p) {
        return std::set{p.plate, p.other} == std::set{around, through};
    });
    ASSERT_NE(there, pairs.end());
    ASSERT_EQ(there->corners.size(), 1U);
    EXPECT_EQ(there->corners[0].due, Needed::Due::Fillet);
    EXPECT_NEAR(there->corners[0].place.length, 744.8, 2);
}

// A bar has no narrow ends, and is welded all round, in whatever way it leans: two sides of its foot are longer.
// Nothing is left for a groove weld, neither at the ends of these.
TEST_F(Standing, LeavesNoSideOfALeaningBarFree) {
    for (const double lean : {24.6, 27.3, 38.4, 41., 63.})
        for (const auto& [leg, hollow] : {std::pair{1.9, 19.9}, {2.3, 19.9}, {3.1, 0.}, {4.7, 0.}}) {
            SCOPED_TRACE(fmt::format("lean {}, leg {}, hollow {}", lean, leg, hollow));
            const UNDO_scope for_these("plates");
            const double a = lean * degrees, wide = 24.7;
            const auto leaning = [up = Vector3{std::cos(a), 0, std::sin(a)}](double wide, double below) {
                return BV_BODY_create_solid_block(Point3{} - up * below, up, Y, wide / 1e3, wide / 1e3, 0.5);
            };
            const BV_ENTITY_t bar = leaning(wide, 0.1);
            if (hollow > 0) cut(bar, leaning(hollow, 0.12));
            const tag_t standing = placed(cut(bar, box({-500, -500, -500}, {500, 500, 0})), true),
                        floor = placed(box({-150, -90, -8.3}, {150, 91, 0}), true);
            const auto pairs = Needed::FindPlatePairs({standing, floor}, leg);
            ASSERT_EQ(pairs.size(), 1U);
            ASSERT_EQ(pairs[0].corners.size(), 1U);
            EXPECT_EQ(pairs[0].corners[0].due, Needed::Due::Fillet);
            EXPECT_NEAR(pairs[0].corners[0].place.length, 2 * (wide + wide / std::sin(a)), 0.1);
            EXPECT_TRUE(pairs[0].grooves.empty());
        }
}

// A branch that was cut a little long runs into its pipe by less than a fillet bridges.
TEST_F(Standing, GoesRoundABranchThatWasCutALittleLong) {
    constexpr double saddle = 154.56; // long, from the radii of both: once round, sqrt(r² + z'²)
    for (const double deep : {0., 0.31, 0.62}) {
        SCOPED_TRACE(fmt::format("{} deep", deep));
        const UNDO_scope for_these("plates");
        const auto lying = [](double radius) {
            return BV_BODY_create_solid_cyl({-0.2, 0, 0}, X, Z, radius / 1e3, 0.4);
        };
        const auto upright = [](double radius) { return BV_BODY_create_solid_cyl({}, Z, X, radius / 1e3, 0.2); };
        const tag_t run = placed(cut(lying(38.7), lying(35.1)), true),
                    branch = placed(cut(cut(upright(23.9), upright(20.7)), lying(38.7 - deep)), true);
        const auto pairs = Needed::FindPlatePairs({run, branch}, 4.1);
        ASSERT_EQ(pairs.size(), 1U);
        ASSERT_EQ(pairs[0].corners.size(), 1U);
        EXPECT_EQ(pairs[0].corners[0].due, Needed::Due::Fillet);
        EXPECT_NEAR(pairs[0].corners[0].place.length, saddle, 0.5);
    }
}

// Rounded tubes that lie side by side have a flare above and one below, however long each of them is.
TEST_F(Standing, FindsAFlareOnEitherSideOfDoubledTubes) {
    const auto tube = [](double from, double long_) {
        const BV_ENTITY_t body = box({from, 0, 0}, {from + 39.7, 40.3, long_});
        BV_list edges = BV_BODY_ask_edges(body);
        std::erase_if(edges, [&](BV_ENTITY_t e) { return BVP_EDGE_GetLength(e) < long_ / 1e3 - 1e-6; });
        BV_BODY_fix_blends(edges, 4.7e-3);
        return cut(body, box({from + 3, 3, -1}, {from + 36.7, 37.3, long_ + 1}));
    };
    for (const double long_ : {403., 291.})
        for (const bool is_turned : {false, true}) {
            SCOPED_TRACE(fmt::format("{} long, turned {}", long_, is_turned));
            const UNDO_scope for_these("plates");
            const tag_t first = placed(tube(0, 403), is_turned), second = placed(tube(39.7, long_), is_turned);
            const auto pairs = Needed::FindPlatePairs({first, second}, 4.1);
            ASSERT_EQ(pairs.size(), 1U);
            EXPECT_EQ(pairs[0].flares.size(), 2U);
        }
}

// Round a branch a pad lies on the run, which is whole below that: the corner between the two is nobody's.
TEST_F(Standing, LeavesTheCornerWithinAPadToThat) {
    const auto lying = [](double radius) { return BV_BODY_create_solid_cyl({-0.5, 0, 0}, X, Z, radius / 1e3, 1); };
    const auto upright = [](double radius) { return BV_BODY_create_solid_cyl({}, Z, X, radius / 1e3, 0.347); };
    const UNDO_scope for_these("plates");
    const BV_ENTITY_t run = cut(lying(226.8), lying(220.4)),
                      branch = cut(cut(upright(108.9), upright(104.1)), lying(226.8)),
                      pad = cut(cut(lying(234.1), lying(226.8)), upright(108.9));
    BV_BODY_boolean_2(pad, {upright(160.2)}, {.function = BV_intersect});
    const tag_t first = placed(run, true), second = placed(branch, true), third = placed(pad, true);
    const auto pairs = Needed::FindPlatePairs({first, second, third}, 4);
    const auto below = std::ranges::find_if(pairs, [&](const auto& p) { return p.plate != third && p.other != third; });
    ASSERT_NE(below, pairs.end());
    EXPECT_TRUE(below->corners.empty());
}
