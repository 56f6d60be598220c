// A straight root between two flat faces takes a short way, which has to end in the same body as the long one.
#include "host/kernel/curve.h"
#include "host/kernel/measure.h"
#include "host/math/unit.h"
#include "joint.h"
#include "weld/base/geometry/display_info.h"
#include "weld/kinds/fillet/construction.h"
#include "weld/kinds/fillet/origin.h"
#include "weld/kinds/fillet/plate_section.h"

using namespace joint;
using namespace KYR::Weld::Fillet;

namespace {
// One row of the tables below. The change runs last, on a record already complete with plates,
// legs and seed points, so it overrides whatever was set before; by default it does nothing.
struct StraightCase {
    const char* name;
    // A plain function pointer, so the bodies are made only once a test asks for them. A lambda
    // that captures nothing converts to it, which is how corner(61.7) gets its argument.
    Plates (*plates)();
    double first_leg, second_leg;
    void (*change)(Record&) = [](Record&) {};
};
// Lets a failing test print the name of its case instead of the raw bytes of the struct.
std::ostream& operator<<(std::ostream& o, const StraightCase& c) { return o << c.name; }

Plates longer_wall() { return {{face_towards(block(3, 97, -50, 70, -10, 0), Z)}, {face_towards(web(), Y)}}; }
// The wall runs from -33 to 41 in height and so stands out on both sides of the floor's top at 0.
// The cases behind and below need material there to weld to.
Plates through_the_floor() { return on_plate({face_towards(block(60, 217.3, -9, 0, -33, 41), Y)}); }
Plates with_a_hole(double away) { // its middle from that of the web
    return {{face_towards(without(plate(), rod(4, 50, at(150, away, -30), Z)), Z)}, {face_towards(web(), Y)}};
}
// Two faces of one body in the second set, of which the top meets no plate and must not disturb
// the result.
Plates with_its_top() { return on_plate(faces_towards(web(), {Y, Z})); }

class Straight : public InPart, public testing::WithParamInterface<StraightCase> {
  protected:
    // The order matters: the bodies are moved first, so that the seed points are worked out where
    // the plates finally lie.
    Record record() const { // far from round numbers
        const Plates p = GetParam().plates();
        Matrix4 m = get_translation_matrix(1.2345, -0.777, 3.21);
        const Matrix3 turn = MTX3_rot_about_axis({1, 2, 3}, 0.7);
        // Writes elements 0 to 2, 4 to 6 and 8 to 10 only, so the translation set above stays in
        // the matrix.
        for (const auto& [row, axis] : {std::pair{0, turn.x}, {4, turn.y}, {8, turn.z}})
            for (int i = 0; i < 3; ++i) m.m[row + i] = std::array{axis.x, axis.y, axis.z}[i];
        const KYR::Weld::Owned place(BV_TRANSF_create(m));
        // Only the body of each set's first face is moved. A set with faces of two bodies would be
        // torn apart here.
        for (const BV_ENTITY_t face : {p.first[0], p.second[0]}) BV_BODY_transform(BV_FACE_ask_body(face), place);
        Record r = weld(p, GetParam().first_leg, GetParam().second_leg);
        FILLWELD_update_seed_points(r);
        GetParam().change(r);
        return r;
    }
};
// Runs the general steps one by one, each fed by those before it. The extent is asked over the
// whole path, and only then are the strands cut down to it. The last member stays empty, so a
// comparison has to keep to the body and the three lengths.
Built long_way(const Task& task) {
    const Joint joint = join_plates(task, take_plates(task));
    const Path path = find_path(task, joint);
    const auto strands = where_there_is_room(task, joint, lay_strands(task, joint, path));
    const Extent extent = ask_extent(task, path, {0, path.length()});
    const Course course = within(task, {&extent, 1}, path, strands);
    return {build_body(task, joint, course), path.length(), extent.length(path), course.length(), {}};
}
} // namespace

TEST_P(Straight, BothWaysFollowTheSameRoot) {
    Record r = record();
    const auto root = straight_root(Task(r));
    ASSERT_TRUE(root);
    const Joint joint = join_plates(Task(r), take_plates(Task(r)));
    const Path path = find_path(Task(r), joint);
    ASSERT_EQ(path.edges.size(), 1u);
    // Start against share 0 and end against share 1 also pins the direction: a root that ran
    // backwards would fail.
    EXPECT_LT(distance(root->start, path.edges[0].at_share(0)), 1e-8);
    EXPECT_LT(distance(root->at(root->length), path.edges[0].at_share(1)), 1e-8);

    // A cut square to the root at a third of its length, away from both ends and from the middle.
    const auto sections = cut_plates(joint.faces, root->at(root->length / 3), root->along);
    for (const int side : {0, 1}) {
        const double leg = Task(r).leg(side);
        // Going one leg straight along the plate from the root must reach the same point as
        // measuring that leg along the section's outline.
        EXPECT_LT(distance(sections[side].root() + root->up[side] * leg, *sections[side].at_length(leg)), 1e-8) << side;
    }
}

TEST_P(Straight, BothWaysEndInTheSameBody) {
    // Copied before either build, since each way works on its own record and the start values left
    // in them are compared below.
    Record r = record(), s = r;
    const auto quick = build_straight(Task(r));
    ASSERT_TRUE(quick);
    const Built usual = long_way(Task(s));
    EXPECT_TRUE(BV_BODY_check(quick->body).empty());
    EXPECT_NEAR(quick->path_length, usual.path_length, 1e-8);
    EXPECT_NEAR(quick->asked_for, usual.asked_for, 1e-8);
    EXPECT_NEAR(quick->length, usual.length, 1e-8);
    // This is in the record's unit, the lengths above in thousandths of it: a web of 200 gives
    // 0.2. Their 1e-8 is thus 1e-5 here.
    EXPECT_NEAR(r.start.value, s.start.value, 1e-6);

    const BV_list faces = BV_BODY_ask_faces(quick->body), others = BV_BODY_ask_faces(usual.body);
    ASSERT_EQ(faces.size(), others.size());
    for (std::size_t i = 0; i < faces.size(); ++i) { // in the same order: journals name faces by it
        const auto amounts = BV_TOPOL_eval_mass_props(BV_list{faces[i]}),
                   other = BV_TOPOL_eval_mass_props(BV_list{others[i]});
        EXPECT_NEAR(amounts.amount, other.amount, 1e-10) << i;
        EXPECT_LT(distance(amounts.centre, other.centre), 1e-7) << i;
        // Both normals are taken at the same point. A flipped face would give -1, and the limit
        // lets through a tilt of about 4.5e-5 radians.
        EXPECT_GT(dot(BVP_FACE_evaluate_normal(faces[i], amounts.centre),
                      BVP_FACE_evaluate_normal(others[i], amounts.centre)),
                  1 - 1e-9)
            << i;
        EXPECT_EQ(side_of(faces[i]), side_of(others[i])) << i;
        const auto shown = FILLWELD_ask_display_info(faces[i]), usually = FILLWELD_ask_display_info(others[i]);
        // Has to stop the test on a mismatch, as both are dereferenced once the first is known to
        // be there.
        ASSERT_EQ(shown.has_value(), usually.has_value()) << i;
        if (!shown) continue;
        EXPECT_EQ(shown->type, usually->type) << i;
        if (shown->type == FILLWELD_face_type_t::weld) { EXPECT_NEAR(shown->length, usually->length, 1e-8); }
    }
}
// The names become part of the test names, so they must be unique and hold only letters, digits
// and underscores.
INSTANTIATE_TEST_SUITE_P(
    Short, Straight,
    testing::Values(StraightCase{"tee", tee, 6, 6}, StraightCase{"unequal_legs", tee, 4.3, 7.1},
                    StraightCase{"kept_free_at_its_ends", tee, 6, 6,
                                 [](Record& r) { r.start = value(11.3), r.end = value(7.7); }},
                    StraightCase{"from_the_other_end", tee, 5, 6,
                                 [](Record& r) { r.start = value(11.3), r.start_vector_flag = false; }},
                    StraightCase{"behind_the_wall", tee, 5, 6,
                                 [](Record& r) { r.start = value(11.3), r.face_set2.direction_flag = true; }},
                    StraightCase{"behind_both", through_the_floor, 5, 6,
                                 [](Record& r) { r.face_set1.direction_flag = r.face_set2.direction_flag = true; }},
                    StraightCase{"below_the_floor", through_the_floor, 5, 6,
                                 [](Record& r) { r.end = value(3.3), r.face_set1.direction_flag = true; }},
                    StraightCase{"second_segment", tee, 5, 6,
                                 [](Record& r) {
                                     r.skip_weld = r.number_given = r.length_given = true;
                                     // The index counts from 0, so 1 is the last of the two
                                     // segments.
                                     r.number = value(2), r.length = value(21.7), r.segment_index = 1;
                                 }},
                    StraightCase{"acute", [] { return corner(61.7); }, 6.2, 4},
                    StraightCase{"obtuse", [] { return corner(133); }, 6, 4},
                    StraightCase{"wall_longer_than_the_floor", longer_wall, 6, 5},
                    StraightCase{"wall_through_the_floor", through_the_floor, 6, 5},
                    StraightCase{"hole_beside_it", [] { return with_a_hole(30); }, 6, 6},
                    StraightCase{"face_that_touches_nothing", with_its_top, 6, 6}),
    [](const auto& c) { return std::string(c.param.name); });

using Involved = Straight;
// The alias gives these cases a suite of their own. Under the name Straight they would also run
// through the comparisons above, which demand a result from the short way.
TEST_P(Involved, WhatIsNotPlainlyOfThatKindGoesTheLongWay) {
    Record r = record();
    EXPECT_FALSE(build_straight(Task(r)));
}
// Several have a neighbour above that is accepted: a hole at 30 passes and one at 13 does not, a
// corner of 133 passes and one of 155 does not.
INSTANTIATE_TEST_SUITE_P(
    Long, Involved,
    testing::Values(StraightCase{"toe_on_the_border", lap, 5, 5}, StraightCase{"toe_near_the_border", lap, 5, 4.9},
                    StraightCase{"hole_below_the_toe", [] { return with_a_hole(13); }, 6, 6},
                    StraightCase{"corner_of_the_root", column, 6, 6},
                    StraightCase{"nearly_flush", [] { return corner(155); }, 6, 6},
                    StraightCase{"convex", tee, 6, 6,
                                 [](Record& r) { r.contour_type = KYR::Weld::Contour::convex, r.contour = value(1); }}),
    [](const auto& c) { return std::string(c.param.name); });

// A web of 200 whose front, top and back were picked: the weld lies where that was, and the other side is left for the
// next.
TEST_F(InPart, AStraightFilletTellsOfTheOtherLinesInWhichItsPlatesMeet) {
    const BV_ENTITY_t stiffener = web();
    Record r = weld(on_plate(faces_towards(stiffener, {Y, Z, -Y})), 6, 6);
    FILLWELD_update_seed_points(r);
    r.face_set1.seed_face = host_faces(top())[0];
    for (const double side : {1., -1.}) {
        r.face_set1.seed_point = {150, side * 20, 0};
        // Cleared in each round, so that the second set names no face and the seed point, 20 to
        // one side or the other, decides.
        r.face_set2.seed_face = 0;
        const auto built = build_straight(Task(r));
        ASSERT_TRUE(built);
        EXPECT_NEAR(built->length, 0.2, 1e-9);
        // Multiplying by the side turns both rounds into one check: for -1 the middle must have a
        // negative y.
        EXPECT_GT(side * built->middle.y, 0);
        // Three faces were picked, but the top meets nothing, so only the line on the far side
        // remains.
        ASSERT_EQ(built->surrounded.others.size(), 1u);
        EXPECT_NEAR(built->surrounded.others[0].length, 0.2, 1e-9);
        EXPECT_LT(side * built->surrounded.others[0].places[0].y, 0);
    }
}

// A post stands 0.03 above its plate, and leans by so much in both directions. The way down turns it, and bends
// nothing.
class Leaning : public InPart, public testing::WithParamInterface<double> {};
TEST_P(Leaning, PostsAreLedToWhereTheyTouch) {
    const double lean = GetParam() * std::numbers::pi / 180;
    const Plates p = column();
    // The two leaning directions alone are not square: their product is sin(lean) * sin(1.7 *
    // lean). The second is therefore straightened against the first, or the frame would be skewed.
    const Vector3 x{std::cos(lean), 0, std::sin(lean)},
        y = KYR::Math::square_to(x, {0, std::cos(1.7 * lean), std::sin(1.7 * lean)});
    BV_BODY_transform(BV_FACE_ask_body(p.second[0]),
                      BV_TRANSF_create(MTX4_csys_to_csys(at(150, 0, 0), X, Y, at(150, 0, 0.03), x, y)));
    Record r = weld(p, 6, 6);
    const auto way = WayToTouch(Task(r));
    ASSERT_TRUE(way);
    // The difference of two moved points drops the shift and leaves what the way does to a
    // direction.
    const auto led = [&](const Vector3& v) { return apply(*way, Point3{} + v) - apply(*way, Point3{}); };
    // Three lengths must stay 1 and three products 0. A linear map that keeps these for the axes
    // keeps every length and angle.
    for (const auto& [a, b] : {std::pair{X, X}, {Y, Y}, {Z, Z}, {X, Y}, {Y, Z}, {Z, X}})
        EXPECT_NEAR(dot(led(a), led(b)), dot(a, b), 1e-12);
}
// In degrees. At 0 the post stands upright and only the gap is left to close; at 0.047 it leans by
// about 0.08 the other way.
INSTANTIATE_TEST_SUITE_P(ByHundredths, Leaning, testing::Values(0, 0.013, 0.047));
