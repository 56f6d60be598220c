// What the cut takes off the manufacturing bodies of plates in one part.
#include "host/geometry/loft.h"
#include "host/kernel/modify.h"
#include "host/part/measure.h"
#include "shop.h"
#include "tests/shapes/shapes.h"
#include "weld/base/feature/lookup.h"
#include "weld/kinds/edgeprep/course.h"
#include "weld/kinds/edgeprep/faults.h"
#include <numbers>

using namespace structure;

namespace {
// Prepares joints and compares the volume lost by the manufacturing body of a plate with a section
// times a length. The helpers at the top model plates from outlines and make joints by hand from
// picked faces and edges; prepare then enters the steps and cuts. The plates themselves stay
// whole, and taken_off gives -1 for one that has no manufacturing body. Steps are depths across
// the thickness with an angle. In a butt joint each side gives half of the root opening, while at
// a T-joint the web gives the whole.
const double v_cut = 200 * (v_area + 10); // with half an opening of 2

BV_ENTITY_t polygon(const std::vector<Point3>& corners) {
    Weld::OwnedList lines;
    // The modulo leads the last corner back to the first, so the outline is closed without
    // repeating a corner.
    for (std::size_t i = 0; i < corners.size(); ++i)
        lines.add(BVP_BCURVE_create_line_segment(corners[i] * mm, corners[(i + 1) % corners.size()] * mm));
    return FlatSheet(lines);
}
// The corners have to lie in one plane that the way leaves. The outline is just a helper for the
// extrusion, and the body goes to the current work part with a feature of its own.
tag_t prism(const std::vector<Point3>& corners, const Vector3& way, double length) {
    const Weld::Owned outline(polygon(corners));
    const tag_t body = BREF::create(CONTEXT_ask_work_part(), BV_BODY_extrude(outline, way, 0, length * mm)).ask_tag();
    CM_create_brep_frecs(CONTEXT_ask_work_part());
    return body;
}
// The list must not be empty. Of objects equally near, the first one wins.
tag_t nearest(const tag_list& objects, const Point3& p) {
    return std::ranges::min(objects, {}, [&](tag_t t) { return MIN_point_object(p, t)->distance; });
}
// Along the edges of the body that are nearest to the points.
FEATURE_RECORD* standing(tag_t body, const std::vector<Point3>& on_edges, tag_t base, Type type = Type::Fillet) {
    JointBuilder& b = Yard::builder();
    b.SetCreateMethod(Method::CreateManual);
    b.SetWeldType(type);
    const tag_t foot = face(body, -Z);
    tag_list edges;
    for (const Point3& p : on_edges) edges.push_back(nearest(Shown(EdgesOf(PieceOf(foot))), p));
    pick(b.Collector(master_edge), edges);
    pick(b.Collector(placement_face), {foot});
    pick(b.Collector(target_face), {face(base, Z)});
    b.ShowJoints();
    return Yard::commit(b).at(0);
}
// Looks into the manufacturing body, which must exist already, and not into the plate.
bool has_metal(tag_t plate, const Point3& p) {
    return BV_BODY_contains_vector(PX_ask_ptag_of_ky_eid(Joint::FindManufacturingBody(plate)), p * mm);
}
std::size_t pieces_of_copy(tag_t plate) { // the first region is the air around it
    return BV_BODY_ask_regions(PX_ask_ptag_of_ky_eid(Joint::FindManufacturingBody(plate))).size() - 1;
}
// Edge to edge along the mold faces of both.
FEATURE_RECORD* butted(const std::array<tag_t, 2>& sides, const Point3& on_edge) {
    JointBuilder& b = Yard::builder();
    b.SetCreateMethod(Method::CreateManual);
    b.SetWeldType(Type::Groove);
    for (const int i : {0, 1}) {
        pick(b.Collector(i ? secondary_face : primary_face), {sides[i]});
        pick(b.Collector(i ? secondary_edge : primary_edge), {nearest(Shown(EdgesOf(PieceOf(sides[i]))), on_edge)});
    }
    b.ShowJoints();
    return Yard::commit(b).at(0);
}
struct Deck : Shop {
    tag_t base = 0;
    void SetUp() override {
        Shop::SetUp();
        // The top lies at z = 0, where the webs of the tests stand.
        base = plate({-100, -100, -10}, {400, 400, 0}, Z);
        CM_create_brep_frecs(part);
    }
};
} // namespace

TEST_F(Shop, AButtJointLosesWhatItsWeldFills) {
    const struct {
        Steps steps;
        double opening, each;
    } cases[] = {{v_bevel, 2, v_cut},
                 {v_bevel, 0, 200 * v_area},
                 {{{Position::Upper, 10, 45}}, 0, 10000}, // exactly through the lower edge
                 {{{Position::Middle, 10, 0}}, 0, 0}};
    // Each joint is moved on by 500 so that it does not meet the plates of the one before.
    for (double y = 0; const auto& c : cases) {
        const Butt p(10, y += 500);
        const FEATURE_RECORD* f = join({p.left, p.right});
        EXPECT_EQ(prepare(f, c.steps, c.steps, c.opening).size(), 2u);
        for (const tag_t one : {p.left, p.right}) {
            EXPECT_NEAR(taken_off(one), c.each, 1e-3);
            // 100 * 200 * 10 = 200000 is the whole plate, so the cut went into the copy alone.
            EXPECT_NEAR(volume(one), 200000, 1e-3);
        }
        EXPECT_NEAR(number(f->ask_tag(), "Estimated Volume"), 2 * c.each, 1e-3);
        // The points lie 2 inside the edge. Near the lower face the cut reaches in by 1 at most
        // and leaves metal there, while near the upper face any bevel of these cases has gone past
        // it.
        EXPECT_TRUE(has_metal(p.left, {98, y + 100, -9.5}));
        EXPECT_EQ(has_metal(p.left, {98, y + 100, -0.5}), c.each == 0);
    }
}

// The bevel goes all the way through an end that overhangs, and leaves no tip of it behind.
TEST_F(Shop, AnEndThatIsNotSquareLosesItsTip) {
    double y = 0;
    for (const double lean : {4.7, 15.3, 38.}) {
        // The lower edge overhangs by 10 * tan(lean), about 0.8, 2.7 and 7.8. These lie on either
        // side of the opening, so the tip is cut in different ways.
        const double over = 10 * std::tan(lean * degrees);
        y += 500;
        const std::array plates{prism({{0, y, 0}, {100, y, 0}, {100 + over, y, -10}, {0, y, -10}}, Y, 200),
                                prism({{100, y, 0}, {200, y, 0}, {200, y, -10}, {100 + over, y, -10}}, Y, 200)};
        const FEATURE_RECORD* f = butted({face(plates[0], Z), face(plates[1], Z)}, {100, y + 100, 0});
        prepare(f, v_bevel, v_bevel, 2);
        EXPECT_EQ(pieces_of_copy(plates[0]), 1u) << lean;
        EXPECT_EQ(pieces_of_copy(plates[1]), 1u) << lean;
        // On top of the usual cut goes the overhanging wedge, over * 10 / 2 in section, because
        // the end is cut back to the upper edge.
        EXPECT_NEAR(taken_off(plates[0]), v_cut + 200 * 10 * over / 2, 0.01) << lean;
    }
}

// Where the end of a branch follows the pipe, it leans another way at each place.
TEST_F(Shop, NoCrescentStaysUnderABranchOrInAMitre) {
    const auto tube = [](double outside, double inside, const Point3& from, const Vector3& way, double length) {
        const Vector3 aside = std::abs(way.y) > 0.5 ? X : Y;
        const BV_ENTITY_t solid = BV_BODY_create_solid_cyl(from * mm, way, aside, outside * mm, length * mm);
        if (inside > 0)
            BV_BODY_boolean_2(solid, BV_BODY_create_solid_cyl(from * mm, way, aside, inside * mm, length * mm),
                              {.function = BV_subtract});
        return solid;
    };
    const auto adopted = [&](BV_ENTITY_t solid, BV_ENTITY_t without) {
        BV_BODY_boolean_2(solid, without, {.function = BV_subtract});
        return BREF::create(part, solid).ask_tag();
    };
    const auto outside_of = [](tag_t body) {
        // The outer wall of a tube is its largest face, which holds as the ends are small and the
        // bore is narrower.
        return std::ranges::max(ES_solid_ask_faces(body), {}, [](tag_t f) { return ES_ask_area(f); });
    };
    const auto pipe = [&] { return tube(150, 0, {0, -400, 0}, Y, 800); };
    const tag_t run = BREF::create(part, pipe()).ask_tag(),
                branch = adopted(tube(57, 49, {63.1, 0, 0}, Z, 300), pipe());
    CM_create_brep_frecs(part);
    prepare(commit(shown({branch, run})).at(0), {{Position::Upper, 6, 45}, {Position::Middle, 2, 0}}, {}, 1);
    EXPECT_EQ(pieces_of_copy(branch), 1u);
    EXPECT_GT(taken_off(branch), 1000);

    const Vector3 slant{std::sin(22.5 * degrees), 0, std::cos(22.5 * degrees)};
    std::array<tag_t, 2> halves{}, walls{};
    for (const int i : {0, 1}) {
        const Vector3 way{i ? -slant.x : slant.x, 0, slant.z};
        const Point3 middle{0, 5000, 0};
        // The block removes what lies below z = 0 from one half and what lies above from the
        // other. The tubes lean by 22.5 degrees in opposite ways, which gives a bend of 45 with a
        // flat mitre.
        halves[i] = adopted(tube(60, 54, middle - way * 200, way, 400),
                            BV_BODY_create_solid_block((middle + Z * (i ? 0 : -500)) * mm, Z, X, 1, 1, 0.5));
        walls[i] = outside_of(halves[i]);
    }
    CM_create_brep_frecs(part);
    prepare(butted(walls, {0, 5060, 0}), {{Position::Upper, 4, 45}, {Position::Middle, 2, 0}},
            {{Position::Upper, 4, 45}, {Position::Middle, 2, 0}}, 1);
    for (const tag_t half : halves) EXPECT_EQ(pieces_of_copy(half), 1u);
}

// The pipe below leans hardly at the end of a branch, and much at its sides.
TEST_F(Shop, ABranchLosesTheSameWhereverItsSeamLies) {
    std::array<double, 2> taken{};
    for (const int i : {0, 1}) {
        const auto rod = [&](const Vector3& way, const Vector3& seam, double radius) {
            return BV_BODY_create_solid_cyl((Point3{1000. * i, 0, 0} - way * 250) * mm, way, seam, radius * mm,
                                            500 * mm);
        };
        // The seam of the branch starts at its steep side the first time and at the flat end the
        // second time. A radius of 50 on a pipe of 57 gives slopes from 0 up to about 61 degrees.
        const BV_ENTITY_t branch = rod(Z, i ? X : Y, 50);
        BV_BODY_boolean_2(branch, BV_list{rod(Z, X, 45), rod(X, -Z, 57)}, {.function = BV_subtract});
        BV_BODY_boolean_2(branch, BV_BODY_create_solid_block(Point3{1000. * i, 0, -300} * mm, Z, X, 0.2, 0.2, 0.3),
                          {.function = BV_subtract});
        const tag_t stub = BREF::create(part, branch).ask_tag(), run = BREF::create(part, rod(X, -Z, 57)).ask_tag();
        CM_create_brep_frecs(part);
        prepare(commit(shown({stub, run})).at(0), {{Position::Upper, 4, 45}, {Position::Middle, 1, 0}}, {});
        taken[i] = taken_off(stub);
    }
    // Sampling that began at the seam and missed the steep places would show here as a difference
    // between the two.
    EXPECT_NEAR(taken[0], taken[1], 1e-3 * taken[0]);
}

// On a flat floor it would lose 1.7 * pi * (10.5^2 - 8.2^2) to the gap and 2.3^2 / 2 * 2 * pi * (10.5 - 2.3 / 3) to the
// bevel. The pipe falls away at its sides, by a fifth of a right angle at most.
TEST_F(Shop, ANarrowBranchLosesTheRingThatIsCutOff) {
    const auto rod = [&](const Vector3& way, double radius) {
        return BV_BODY_create_solid_cyl({}, way, way.z != 0 ? X : Y, radius * mm, 200 * mm);
    };
    const BV_ENTITY_t branch = rod(Z, 10.5), run = rod(X, 31.8);
    // The pipe starts at the origin and is 200 long, so it is moved back by half to have the
    // branch in its middle.
    BV_BODY_transform(run, BV_TRANSF_create_translation({-0.1, 0, 0}));
    BV_BODY_boolean_2(branch, BV_list{rod(Z, 8.2), BV_ENTITY_copy(run)}, {.function = BV_subtract});
    const tag_t stub = BREF::create(part, branch).ask_tag(), pipe = BREF::create(part, run).ask_tag();
    CM_create_brep_frecs(part);
    prepare(commit(shown({stub, pipe})).at(0), {{Position::Upper, 2.3, 45}}, {}, 1.7);
    // The two terms are the gap and the bevel on a flat floor, and the tolerance of a tenth allows
    // for the slope of the pipe.
    EXPECT_NEAR(taken_off(stub), 229.7 + 161.7, 0.1 * 391.4);
}

TEST_F(Shop, LimitsEndTheCutAndSegmentsAddUp) {
    const Butt a, b(10, 500);
    FEATURE_RECORD* limited = join({a.left, a.right});
    // The limits leave 200 - 50 - 30 = 120 of the length, which is 0.6 of the whole cut. The
    // tolerance is wider here than for a cut from end to end.
    EXP_edit_exp(*joint(limited).GetMasterJoint()->GetLimits().start_exp, "50");
    EXP_edit_exp(*joint(limited).GetMasterJoint()->GetLimits().end_exp, "30");
    UPDATE_do_update();
    prepare(limited, v_bevel, v_bevel, 2);
    for (const tag_t plate : {a.left, a.right}) EXPECT_NEAR(taken_off(plate), v_cut * (200 - 50 - 30) / 200, 1.5);

    JointBuilder& halves = shown({b.left, b.right});
    halves.SetNumberSegments(2);
    split(halves, SplitType::EqualSegments);
    // Two segments on two plates make four features, and the pieces on one plate must add up
    // without a gap or an overlap.
    EXPECT_EQ(prepare(commit(halves).at(0), v_bevel, v_bevel, 2).size(), 4u);
    EXPECT_NEAR(taken_off(b.left), v_cut, 0.01);
    EXPECT_NEAR(taken_off(b.right), v_cut, 0.01);
}

TEST_F(Shop, PipesAreBevelledAllRoundOrInSegments) {
    for (const int segments : {1, 2}) {
        const auto pipe = [&](double z) {
            const Point3 at{0.3 * segments, 0, z * mm};
            const BV_ENTITY_t solid = BV_BODY_create_solid_cyl(at, Z, X, 50 * mm, 100 * mm);
            BV_BODY_boolean_2(solid, BV_BODY_create_solid_cyl(at, Z, X, 40 * mm, 100 * mm), {.function = BV_subtract});
            return BREF::create(part, solid).ask_tag();
        };
        const std::array pipes{pipe(0), pipe(100)};
        CM_create_brep_frecs(part);
        JointBuilder& b = builder();
        b.SetCreateMethod(Method::CreateManual);
        b.SetWeldType(Type::Groove);
        for (const int i : {0, 1}) {
            // The point lies 60 from the axis, outside the radius of 50, so the outer wall is
            // nearer than the bore. The edge is taken at z = 100, where the pipes meet.
            const tag_t outside = nearest(ES_solid_ask_faces(pipes[i]), {300. * segments, 60, 50 + 100. * i});
            pick(b.Collector(i ? secondary_face : primary_face), {outside});
            pick(b.Collector(i ? secondary_edge : primary_edge),
                 {nearest(Shown(EdgesOf(PieceOf(outside))), {300. * segments, 60, 100})});
        }
        b.ShowJoints();
        b.SetNumberSegments(2);
        // The number of segments is set in both rounds, but the joint is divided just in the
        // second.
        if (segments == 2) split(b, SplitType::EqualSegments);
        prepare(commit(b).at(0), v_bevel, v_bevel);
        // The bevel is 8 deep, so its centre lies at a radius of 50 - 8 / 3 = 47.33. Its section
        // of 18.475 goes round 2 * pi * 47.33, which makes 5494.60.
        for (const tag_t one : pipes) EXPECT_NEAR(taken_off(one), 5494.60, 5.5) << segments;
    }
}

TEST_F(Deck, OnlyTheWebOfATJointIsCut) {
    const struct {
        const char* name;
        std::vector<Point3> foot, on_edges;
        double taken;
    } cases[] = {
        {"a flat bar", {{0, 0, 0}, {12, 0, 0}, {12, 200, 0}, {0, 200, 0}}, {{0, 100, 0}}, 5000},
        {"a flat bar with slanting ends", {{0, 0, 0}, {12, 20, 0}, {12, 220, 0}, {0, 200, 0}}, {{0, 100, 0}}, 5000},
        {"a T-profile keeps its flange",
         {{0, 0, 0}, {12, 0, 0}, {12, 200, 0}, {50, 200, 0}, {50, 215, 0}, {-38, 215, 0}, {-38, 200, 0}, {0, 200, 0}},
         {{0, 100, 0}},
         5000},
        {"an angle loses nothing behind its web",
         {{0, 0, 0}, {12, 0, 0}, {12, 185, 0}, {80, 185, 0}, {80, 200, 0}, {0, 200, 0}},
         {{0, 100, 0}},
         5000},
        // In the middle of the plate the slanting flange lies 0.3 * 6 further on, or less far.
        {"a slanting flange ends it where that meets the web",
         {{0, 0, 0}, {12, 0, 0}, {12, 218.6, 0}, {-38, 203.6, 0}, {-38, 188.6, 0}, {0, 200, 0}},
         {{0, 100, 0}},
         25 * 201.8},
        {"so does one that slants the other way",
         {{0, 0, 0}, {12, 0, 0}, {12, 211.4, 0}, {-38, 226.4, 0}, {-38, 211.4, 0}, {0, 200, 0}},
         {{0, 100, 0}},
         25 * 198.2},
        // The centres of the two triangles lie 5/3 inside the faces, and so are 400 - 4 * 5/3 and 352 + 4 * 5/3 long.
        {"round two corners",
         {{0, 0, 0}, {12, 0, 0}, {12, 88, 0}, {188, 88, 0}, {188, 0, 0}, {200, 0, 0}, {200, 100, 0}, {0, 100, 0}},
         {{0, 50, 0}, {100, 100, 0}, {200, 50, 0}},
         12.5 * 752}};
    for (const auto& c : cases) {
        const tag_t web = prism(c.foot, Z, 100);
        const FEATURE_RECORD* f = standing(web, c.on_edges, base);
        // The base is no side to be cut at a T-joint, so one feature is due. Two bevels 5 deep at
        // 45 degrees have a section of 2 * 12.5 = 25, or 5000 over a length of 200.
        EXPECT_EQ(prepare(f, k_bevel, {}).size(), 1u) << c.name;
        EXPECT_NEAR(taken_off(web), c.taken, 0.1) << c.name;
        // The curve is split at the corners of the web, so there are as many pieces as edges were
        // picked: three round the two corners and one otherwise.
        EXPECT_EQ(Weld::Bevels::SplitCurveAtCornerPoints(curves(f)[0], 2.5).size(), c.on_edges.size());
        const auto course = Weld::Bevels::GetFilletPath(*joint(f).GetJoints()[0], curves(f)[0]);
        // The root lies 5 inside the face, which is the depth of the upper bevel.
        EXPECT_NEAR(distance(course.legs.at(0)[0].origin, course.legs[0][0].on_path), 5 * mm, 1e-9);
    }
    // No manufacturing body was made for the base by any of the cases.
    EXPECT_EQ(taken_off(base), -1);
}

TEST_F(Deck, BevelsThatMeetAtASlantingEndTakeOffTheSameInEitherOrder) {
    const Steps steep{{Position::Upper, 12, 60}};
    std::vector<double> taken;
    for (const bool end_first : {false, true}) {
        const tag_t web = prism({{0, 0, 0}, {12, 12, 0}, {12, 212, 0}, {0, 200, 0}}, Z, 100);
        const tag_t wall = prism({{-50, 150, 0}, {100, 300, 0}, {93, 307, 0}, {-57, 157, 0}}, Z, 100);
        const FEATURE_RECORD* joints[] = {standing(web, {{0, 100, 0}}, base), join({web, wall})};
        // The comparison swaps the indices when the end goes first: 0 and 1 become 1 and 0.
        for (const bool second : {false, true}) prepare(joints[second != end_first], steep, {});
        taken.push_back(taken_off(web));
    }
    // The bevel along the foot has a section of 12 * 12 / 2 * tan 60, and the end must add to it.
    // What both bevels cover is taken off once, so the order must not matter.
    EXPECT_GT(taken[0], 200 * 72 * std::tan(60 * degrees)); // the one along the foot alone
    EXPECT_NEAR(taken[0], taken[1], 0.01);
}

// The centre of the one triangle lies 5/3 inside the outer faces.
TEST_F(Deck, ATubeIsCutAllRoundWithSharpOrRoundedCorners) {
    for (const double radius : {0., 12.2, 20.}) { // 12.2 is hardly more than the wall
        const auto bar = [&](double width, double rounding) {
            return shapes::rounded(BV_BODY_create_solid_block({0.1, 0.1, 0}, Z, X, width * mm, width * mm, 100 * mm),
                                   rounding);
        };
        const BV_ENTITY_t solid = bar(100, radius);
        // The bore is rounded by 12 less than the outside, so the wall stays 12 thick round the
        // corner. At 12.2 that leaves a rounding of 0.2.
        BV_BODY_boolean_2(solid, bar(76, radius - 12), {.function = BV_subtract});
        const tag_t tube = BREF::create(part, solid).ask_tag();
        CM_create_brep_frecs(part);
        std::vector<Point3> outside{{50, 100, 0}, {100, 150, 0}, {150, 100, 0}, {100, 50, 0}};
        // Roundings are edges of the foot as well and need points of their own, or the picked
        // chain would be open at the corners.
        if (radius > 0) outside.insert(outside.end(), {{55, 55, 0}, {55, 145, 0}, {145, 145, 0}, {145, 55, 0}});
        prepare(standing(tube, outside, base), {{Position::Upper, 5, 45}, {Position::Middle, 7, 0}}, {});
        const double at_corners = radius > 0 ? 2 * std::numbers::pi * (radius - 5. / 3) : -8 * 5. / 3;
        const double round = 400 - 8 * radius + at_corners;
        // With sharp corners the length is 400 - 8 * 5 / 3 = 386.7. With a radius of 20 it is 240
        // on the flats and 2 * pi * 18.33 = 115.2 on the arcs, 355.2 in all.
        EXPECT_NEAR(taken_off(tube), 12.5 * round, 1) << radius;
    }
}

TEST_F(Shop, EachPlateOfASideGetsAFeatureOfItsOwn) {
    const tag_t wide = plate({0, 0, -10}, {100, 200, 0}, Z);
    const tag_list narrow{plate({100, 0, -10}, {200, 50, 0}, Z), plate({100, 50, -10}, {200, 200, 0}, Z)};
    CM_create_brep_frecs(part);
    JointBuilder& b = builder();
    b.SetCreateMethod(Method::CreateManual);
    b.SetWeldType(Type::Groove);
    pick(b.Collector(primary_face), {face(wide, Z)});
    pick(b.Collector(primary_edge), {edge(wide, Z, X)});
    pick(b.Collector(secondary_face), {face(narrow[0], Z), face(narrow[1], Z)});
    pick(b.Collector(secondary_edge), {edge(narrow[0], Z, -X), edge(narrow[1], Z, -X)});
    b.ShowJoints();
    // One feature is due for the wide plate and one for each of the narrow ones, which share the
    // 200 of the edge as 50 and 150.
    EXPECT_EQ(prepare(commit(b).at(0), v_bevel, v_bevel).size(), 3u);
    EXPECT_NEAR(taken_off(narrow[0]), 50 * v_area, 0.01);
    EXPECT_NEAR(taken_off(narrow[1]), 150 * v_area, 0.01);
}

TEST_F(Deck, ALeaningWebGetsTheSameBevelFromEitherFace) {
    const double run = 100 / std::tan(60 * degrees), foot = 12 / std::sin(60 * degrees);
    // The web is picked by the edge at either face. The steps must not change their places with
    // it, or the deep one would meet the other slope of the floor.
    for (const double mold : {0., foot}) {
        const tag_t web = prism({{0, 0, 0}, {foot, 0, 0}, {foot + run, 0, 100}, {run, 0, 100}}, Y, 200);
        const FEATURE_RECORD* f = standing(web, {{mold, 100, 0}}, base);
        prepare(f, {{Position::Upper, 4, 45}, {Position::Lower, 8, 10}}, {});
        const double t30 = std::tan(30 * degrees);
        // The floor slopes by 30 degrees against a square cut. That takes from the 4 * 4 / 2 = 8
        // of the one bevel and adds to the 8 * 8 / 2 = 32 of the other, about 27.5 in section
        // together.
        EXPECT_NEAR(taken_off(web), 200 * (8 * (1 - t30) + 32 * (t30 + std::tan(10 * degrees))), 0.01) << mold;
    }
}

TEST_F(Deck, AWebAboveItsBaseIsLengthenedToItsRoot) {
    const tag_t web = prism({{0, 0, 1}, {12, 0, 1}, {12, 200, 1}, {0, 200, 1}}, Z, 100);
    const tag_list made = prepare(standing(web, {{0, 100, 0}}, base), k_bevel, {});
    // The web ends 1 above the deck. Lengthening it adds 200 * 12 * 1 = 2400 of metal before the
    // bevels take off 5000.
    EXPECT_NEAR(taken_off(web), 5000 - 2400, 0.01);
    // A further update must start from the source again, since lengthening the former result would
    // change the volume.
    UPDATE_log_object_to_update(made.at(0));
    UPDATE_do_update();
    EXPECT_NEAR(taken_off(web), 5000 - 2400, 0.01);
}

TEST_F(Deck, EachEndOfAWebReachesItsOwnRootInEitherOrder) {
    // The gap of 3 above the web is still found because the builder allows that much.
    const tag_t roof = plate({-100, -100, 103}, {400, 400, 113}, Z);
    for (const bool upper_first : {false, true}) { // it touches the base, and ends 3 below the roof
        const tag_t web = prism({{0, 0, 0}, {10, 0, 0}, {10, 200, 0}, {0, 200, 0}}, Z, 100);
        JointBuilder& b = builder();
        b.SetMaximumFaceGap(3);
        b.GetShipComponent()->Set(upper_first ? tag_list{web, roof} : tag_list{web, base});
        b.ShowJoints();
        const Steps bevel{{Position::Upper, 6, 45}, {Position::Middle, 4, 0}};
        prepare(commit(b).at(0), bevel, {}, 1);
        JointBuilder& second = builder();
        second.SetMaximumFaceGap(3);
        second.GetShipComponent()->Set(upper_first ? tag_list{web, base} : tag_list{web, roof});
        second.ShowJoints();
        prepare(commit(second).at(0), bevel, {}, 1);
        // At the deck the web loses 18 for the bevel and 10 for the opening of 1. At the roof it
        // has to grow by 3 - 1 = 2, which gives 20 back, so the sum is 200 * 26 = 5200.
        EXPECT_NEAR(taken_off(web), 200 * (18 + 10) + 200 * (18 - 20), 0.01) << upper_first;
    }
}

TEST_F(Deck, ABevelEndsAtANarrowSlot) {
    const struct { double slot, land; } cases[] = {{1.7, 2}, {6, 2}, {20, 2}, {5.3, 4}, {5.3, 9.2}};
    for (const auto& [slot, land] : cases) {
        const tag_t web = prism({{0, -100, 0}, {10, -100, 0}, {10, 300, 0}, {0, 300, 0}}, Z, 100);
        const double half = slot / 2;
        // The slot goes through the thickness and is open at the foot, so it divides the foot into
        // two runs with a joint each.
        BV_BODY_boolean_2(PX_ask_ptag_of_ky_eid(web),
                          {BV_BODY_create_solid_block(Point3{5, 100, -1} * mm, Z, X, 20 * mm, slot * mm, 30 * mm)},
                          {.function = BV_subtract});
        const auto joints = commit(shown({web, base}));
        ASSERT_EQ(joints.size(), 2u);
        for (const int cuts : {1, 2}) {
            prepare(joints[cuts - 1], {{Position::Upper, 10 - land, 45}, {Position::Middle, land, 0}}, {});
            // A run is 200 less half the slot. With a slot of 6 and a land of 2 that is 32 * 197 =
            // 6304 after the first cut and twice as much after the second. A cut that ran on
            // across the slot would take more.
            EXPECT_NEAR(taken_off(web), cuts * (10 - land) * (10 - land) / 2 * (200 - half), 0.01)
                << slot << " " << land;
        }
    }
}

// It curves away from the floor there, and no weld would fill what was cut off.
TEST_F(Deck, TheRoundedCornerOfAWebKeepsItsMetal) {
    for (const double radius : {5.3, 16., 31.7}) {
        const tag_t web = prism({{0, -100, 0}, {10, -100, 0}, {10, 300, 0}, {0, 300, 0}}, Z, 100);
        shapes::rounded(PX_ask_ptag_of_ky_eid(web), radius, X);
        CM_create_brep_frecs(part);
        prepare(commit(shown({web, base})).at(0), {{Position::Upper, 8, 45}, {Position::Middle, 2, 0}}, {});
        // Both rounded ends are left out: with a radius of 16 the length is 400 - 32 = 368, and
        // the loss 368 * 32 = 11776.
        EXPECT_NEAR(taken_off(web), (400 - 2 * radius) * 8 * 8 / 2, 2) << radius;
    }
}

// Like a hat, whose brims are alike: whichever end of a bevel lies at the fold, it runs from end to end.
TEST_F(Deck, TheFlatsOfAFoldedWebAreBevelledAlike) {
    const tag_t web = prism({{0, 0, 0},
                             {87.3, 0, 0},
                             {127.3, 36.1, 0},
                             {200, 36.1, 0},
                             {240, 0, 0},
                             {327.3, 0, 0},
                             {327.3, 6, 0},
                             {242.4, 6, 0},
                             {202.4, 42.1, 0},
                             {124.9, 42.1, 0},
                             {84.9, 6, 0},
                             {0, 6, 0}},
                            Z, 60);
    double taken = 0;
    for (const Point3& on_edge : {Point3{43, 0, 0}, {284, 0, 0}}) {
        prepare(standing(web, {on_edge}, base), {{Position::Upper, 4.5, 45}, {Position::Middle, 1.5, 0}}, {}, 1.9);
        const double due = 88.5 * (4.5 * 4.5 / 2 + 1.9 * 6);
        // Both cuts work on the same copy, so the loss from the first flat is subtracted before
        // the second is compared. Either should take about 1905.
        EXPECT_NEAR(taken_off(web) - taken, due, 0.05 * due) << on_edge.x;
        taken = taken_off(web);
    }
}

TEST_F(Deck, BothPlatesOfACornerAreCutFromTheOutside) {
    const tag_t wall = prism({{388, -100, 0}, {400, -100, 0}, {400, 400, 0}, {388, 400, 0}}, Z, 100);
    Attr::RemoveUserAttribute(base, "THICKNESS");
    const Steps bevel{{Position::Upper, 8, 30}, {Position::Middle, 4, 0}};
    prepare(standing(wall, {{400, 100, 0}}, base, Type::Corner), bevel, bevel);
    // The steps add up to the 12 of the wall, and the joint runs for 500 along the deck. Both
    // plates lose the same triangle, 8 deep from the outer face.
    EXPECT_NEAR(taken_off(wall), 500 * v_area, 0.01);
    EXPECT_NEAR(taken_off(base), 500 * v_area, 0.01);
}

TEST_F(Deck, AnOpenCornerThatWasFoundCanBeCut) {
    const tag_t wall = plate({400, -100, 0}, {410, 400, 100}, -X);
    CM_create_brep_frecs(part);
    prepare(join({base, wall}), v_bevel, v_bevel);
    for (const tag_t one : {base, wall}) EXPECT_NEAR(taken_off(one), 500 * v_area, 0.01);
}

TEST_F(Shop, PlatesWithAGapAreBevelledEachFromItsOwnEdge) {
    const tag_list plates{plate({0, 0, -10}, {100, 200, 0}, Z), plate({102, 0, -10}, {200, 200, 0}, Z)};
    CM_create_brep_frecs(part);
    JointBuilder& b = builder();
    b.SetMaximumFaceGap(3);
    b.GetShipComponent()->Set(plates);
    b.ShowJoints();
    prepare(commit(b).at(0), v_bevel, v_bevel);
    // The gap of 2 between the plates is no root opening. Each bevel starts at the edge of its own
    // plate, so nothing is added for the gap.
    for (const tag_t one : plates) EXPECT_NEAR(taken_off(one), 200 * v_area, 0.01);
}

TEST_F(Deck, TheVolumeGoesByHowEachWebLeansAndItsCopyIsNoPlate) {
    const double run = 100 / std::tan(60 * degrees), foot = 12 / std::sin(60 * degrees);
    const tag_t upright = prism({{200, 0, 0}, {212, 0, 0}, {212, 0, 100}, {200, 0, 100}}, Y, 200);
    const tag_t leaning = prism({{0, 0, 0}, {foot, 0, 0}, {foot + run, 0, 100}, {run, 0, 100}}, Y, 200);
    const tag_list joints{standing(upright, {{200, 100, 0}}, base)->ask_tag(),
                          standing(leaning, {{0, 100, 0}}, base)->ask_tag()};
    EdgePrepValuesBuilder& values = values_of(joints);
    set_steps(*values.GetJointExitBuilder(), Side::First, k_bevel);
    values.SetRootOpening(1);
    values.Commit();
    EXPECT_EQ(cut(joints).code, 0);
    EXPECT_NEAR(number(joints[0], "Estimated Volume"), 200 * 37, 0.01);
    // The land is cut square to the web, and its corner nearest to the deck keeps the opening of
    // 1. That corner lies 1 off the middle, so a slope of tan 30 adds 12 * tan 30 = 6.9 to the 25
    // + 12 of the upright web.
    EXPECT_NEAR(number(joints[1], "Estimated Volume"), 200 * (37 + 12 * std::tan(30 * degrees)), 0.01);
    EXPECT_NEAR(taken_off(leaning), number(joints[1], "Estimated Volume"), 0.01);
    values.SetRootOpening(0); // the land stays on the deck then, as far as the bevels leave it
    values.Commit();
    UPDATE_do_update();
    const double t = std::tan(30 * degrees), low = 7 * (1 + t) - 2, high = 5 * (1 - t);
    // Without an opening the land no longer adds a strip, and the bevels take what is left of
    // their triangles above the sloping deck, about 6239 in all.
    EXPECT_NEAR(taken_off(leaning), 200 * (low * low / (1 + t) / 2 + high * 5 / 2), 0.01);
    EXPECT_NEAR(taken_off(leaning), number(joints[1], "Estimated Volume"), 0.01);

    const tag_t copy = FREC_ask_body_eid(*Joint::ExtractManufacturingBodyFromSource(base));
    // The copy lies where the base does. If it counted as a plate, the upright web would have a
    // joint with it as well.
    EXPECT_EQ(previews(shown({base, copy, upright})).size(), 1u);
}

TEST_F(Deck, ATwistedWebIsCutAlongItsTwist) {
    Weld::OwnedList sections;
    for (int i = 0; i <= 4; ++i) { // it leans one way at its start, and the other way at its end
        const double y = 50. * i, lean = (i - 2) * 2.;
        const std::vector<Point3> c{{0, y, 0}, {12, y, 0}, {12 + lean, y, 100}, {lean, y, 100}};
        Weld::OwnedList lines;
        for (std::size_t k = 0; k < 4; ++k) lines.add(BVP_BCURVE_create_line_segment(c[k] * mm, c[(k + 1) % 4] * mm));
        sections.add(BV_CURVE_make_wire_body(lines));
    }
    for (const int segments : {1, 2}) {
        const tag_t web = BREF::create(part, BV_BODY_make_lofted_body(sections)).ask_tag();
        CM_create_brep_frecs(part);
        JointBuilder& b = builder(standing(web, {{0, 100, 0}}, base));
        b.SetNumberSegments(2);
        if (segments == 2) split(b, SplitType::EqualSegments);
        prepare(commit(b).at(0), k_bevel, {}, 1);
        // Each half leans by 0.02 on average and has its root 1 off the middle, towards the side that it leans to.
        EXPECT_NEAR(taken_off(web), 200 * (25 + 12 + (segments == 2 ? 12 * 0.02 : 0)), 0.005 * 7400) << segments;
    }
}

TEST_F(Shop, TheCutFollowsValuesAndPlatesAndCanBeTakenAway) {
    const Butt p;
    FEATURE_RECORD* f = join({p.left, p.right});
    const tag_list made = prepare(f, v_bevel, v_bevel, 2);
    const auto expect_each = [&](double v) {
        EXPECT_EQ(UPDATE_do_update().code, 0);
        for (const tag_t one : {p.left, p.right}) EXPECT_NEAR(taken_off(one), v, 0.01);
    };
    const UNDO_mark_t before = UNDO_KY_set_mark();
    enter(f, {{Position::Upper, 8, 45}}, {{Position::Upper, 8, 45}}, 2);
    // The section is now 8 * 8 / 2 + 10 = 42, over a length of 200.
    expect_each(8400);
    UNDO_KY_undo_to_mark(before);
    EXPECT_NEAR(taken_off(p.left), v_cut, 0.01);
    UNDO_KY_redo();
    // Updating the joint and the cut in turn must not take off more each time.
    for (int i = 0; i < 10; ++i) {
        UPDATE_log_object_to_update(i % 2 ? f->ask_tag() : made[0]);
        expect_each(8400);
    }
    // The new plates are 300 long, so the joint and its cut grow with them to 300 * 42 = 12600.
    for (const auto& [one, x] : {std::pair{p.left, 0.}, {p.right, 100.}})
        BREF_replace_body(*OM::find_as<BREF>(one), *OM::find_as<BREF>(plate({x, 0, -10}, {x + 100, 300, 0}, Z)));
    expect_each(12600);

    const std::array features{OM::find_as<FEATURE_RECORD>(made[0]), OM::find_as<FEATURE_RECORD>(made[1])};
    EXPECT_EQ(Weld::KindOf(made[0]), 56);
    Joint* master = nullptr;
    EXPECT_EQ(parms_of<EdgePrep>(features[0])->GetJointParms(master), 0);
    EXPECT_EQ(master, joint(f).GetMasterJoint());
    EXPECT_TRUE(parms_of<EdgePrep>(features[0])->ContainsJoint(f->ask_tag()));
    EXPECT_FALSE(parms_of<EdgePrep>(features[0])->ContainsJoint(p.left));
    // Editing an existing cut gives back the same feature instead of adding one.
    EXPECT_EQ(cut({}, features[1]).features, tag_list{made[1]});
    expect_each(12600);
    SUP_suppress_feature_list(features, true);
    // A suppressed cut leaves the copy whole, hence 0 and not the -1 of a missing copy.
    expect_each(0);
    SUP_suppress_feature_list(features, false);
    expect_each(12600);
    for (const tag_t one : made) UPDATE_log_object_to_delete(one);
    expect_each(-1); // the copies are gone as well
}

TEST_F(Shop, TheCutIsSuppressedWithItsJoint) {
    const Butt p;
    FEATURE_RECORD* f = join({p.left, p.right});
    prepare(f, v_bevel, v_bevel, 2);
    for (const bool suppressed : {true, false}) {
        SUP_suppress_feature_list({&f, 1}, suppressed);
        EXPECT_EQ(UPDATE_do_update().code, 0);
        for (const tag_t one : {p.left, p.right}) EXPECT_NEAR(taken_off(one), suppressed ? 0 : v_cut, 0.01);
    }
}

TEST_F(Shop, ASideWithoutStepsIsReportedAndTheOtherIsCut) {
    const Butt p;
    // Without the thickness there is nothing to take the place of the missing steps.
    for (const tag_t one : {p.left, p.right}) Attr::RemoveUserAttribute(one, "THICKNESS");
    const FEATURE_RECORD* f = join({p.left, p.right});
    enter(f, v_bevel, {}, 2);
    const Cut result = cut({f->ask_tag()});
    EXPECT_EQ(result.code, Fault::side_without_steps);
    EXPECT_EQ(result.reported, curves(f));
    // The first side is the right plate here. As the other side is not cut, this one gives the
    // whole opening, 2 * 10 = 20.
    EXPECT_NEAR(taken_off(p.right), 200 * (v_area + 20), 0.01);
    EXPECT_EQ(taken_off(p.left), -1);
}

TEST_F(Shop, AFailingJointLeavesNothingAndTheOthersAreCut) {
    const std::array plates{Butt(10, 0), Butt(10, 500), Butt(10, 1000)};
    tag_list joints;
    for (const Butt& p : plates) {
        for (const tag_t one : {p.left, p.right}) Attr::RemoveUserAttribute(one, "THICKNESS");
        const FEATURE_RECORD* f = join({p.left, p.right});
        enter(f, v_bevel, &p == &plates[1] ? Steps{{Position::Upper, 0.01, 30}} : v_bevel, 2);
        joints.push_back(curves(f)[0]);
    }
    const std::size_t before = FREC_ask_all_frecs_of_part(part).size();
    const Cut result = cut(joints);
    EXPECT_EQ(result.code, Fault::no_bevel_profile);
    EXPECT_EQ(result.reported, tag_list{joints[1]});
    EXPECT_EQ(result.features.size(), 4u);
    // The two good joints bring four cuts and the four copies that these work on. The failed joint
    // must not leave a copy, although its first side had proper steps.
    EXPECT_EQ(FREC_ask_all_frecs_of_part(part).size(), before + 8);
    EXPECT_EQ(taken_off(plates[1].right), -1);
    EXPECT_NEAR(taken_off(plates[2].left), v_cut, 0.01);
}

// The bevels go on below the roundings, where the corners are sharp.
TEST_F(Shop, SolidBarsLoseAsMuchWhereTheirRoundingsAreNarrowerThanTheBevel) {
    constexpr double side = 44.4, radius = 8.2, land = 6.3, deep = side / 2 - land, missing = 4 - std::numbers::pi,
                     slope = 1 / std::numbers::sqrt3;
    const auto cube = [](double a) { return a * a * a; };
    const double section = side * side - missing * radius * radius,
                 left = (cube(side) - cube(side - 2 * deep)) / 6 - missing * cube(radius) / 3,
                 due = slope * (section * deep - left);
    tag_list bars;
    for (const double low : {0., 311.}) {
        // Each bar is 311 high, so the second one stands directly on the first.
        const BV_ENTITY_t bar = BV_BODY_create_solid_block(Point3{0, 0, low} * mm, Z, X, side * mm, side * mm, 0.311);
        bars.push_back(BREF::create(part, shapes::rounded(bar, radius)).ask_tag());
    }
    CM_create_brep_frecs(part);
    const Steps steps{{Position::Upper, deep, 30}, {Position::Middle, land, 0}};
    prepare(join(bars), steps, steps);
    for (const tag_t bar : bars) EXPECT_NEAR(taken_off(bar), due, 1e-4 * due);
}
