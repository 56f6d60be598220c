// Fillet welds between plates, by the volume of their bodies.
#include "host/geometry/loft.h"
#include "host/part/occurrence.h"
#include "joint.h"

using namespace joint;
using KYR::Weld::Contour;
using std::numbers::pi;

namespace {
// Builds fillet welds between plates and compares the volume of each body with a figure worked out
// beforehand. A row of the table makes its plates when the test runs, weld() turns them and the
// two legs into a Record, change adjusts that Record, and the build follows. The fixtures after
// the table check what a volume alone does not tell, such as the start point, the direction of the
// path, components and inch parts. Records are in units of the part, while bare lengths handed to
// BV calls are in metres.
struct Case {
    const char* name;
    Plates (*plates)();
    double leg1, leg2, volume;
    std::function<void(Record&)> change = [](Record&) {};
    double error = 1e-6; // as a share
};
std::ostream& operator<<(std::ostream& o, const Case& c) { return o << c.name; }

class FilletBody : public InPart, public testing::WithParamInterface<Case> {};

// Legs of 6 and 6 give a section of 18, so the 200 of path along tee make 3600, and keeping 10 and
// 20 free leaves 170 * 18 = 3060. A contour of 1 over the chord of 6√2 is a segment of a circle of
// radius 9.5 with an area of 5.7192, added for convex and taken off for concave. A throat of 5
// means legs of 5√2 and a section of 25.
const Case cases[] = {
    {"tee", tee, 6, 6, 3600},
    {"kept_free_at_its_ends", tee, 6, 6, 3060, [](Record& r) { r.start.value = 10, r.end.value = 20; }},
    {"convex", tee, 6, 6, 4743.8437, [](Record& r) { r.contour_type = Contour::convex, r.contour.value = 1; }},
    {"concave", tee, 6, 6, 2456.1563, [](Record& r) { r.contour_type = Contour::concave, r.contour.value = 1; }},
    {"by_its_throat", tee, 5, 0, 5000, [](Record& r) { r.throat_toggle = true; }},
    {"over_a_slot_in_the_web",
     [] {
         // The slot is 5 wide and the gap to fill is 6, so the weld runs on across it and keeps
         // its full volume.
         const BV_ENTITY_t slotted = web();
         BV_BODY_boolean_2(slotted, BV_BODY_create_solid_block(at(150, 0, 0), Z, X, 0.005, 0.02, 0.01),
                           {.function = BV_subtract});
         return on_plate({face_towards(slotted, Y)});
     },
     6, 6, 3600, [](Record& r) { r.face_fill_gap = 6; }},
    {"oblique_plates", [] { return corner(120); }, 6, 4, 50 * 24 * std::sin(2 * pi / 3)},
    {"toe_on_the_border", lap, 5, 5, 2500},
    {"round_a_tube", [] { return on_plate(BV_BODY_ask_faces(tube_wall())); }, 6, 6, 2 * pi * 27 * 18, {}, 1e-4},
    {"round_a_column", column, 6, 6, 400 * 18 + pi * 72},
    {"inside_a_corner", inner_corner, 6, 6, 180 * 18 - 72},
    // Corners whose toes do not meet by themselves, and one where the weld changes sides.
    {"round_a_leaning_column", leaning_column, 6, 6, 5877.5, {}, 5e-4},
    {"round_crossed_plates", crossed, 6, 6, 400 * 18 + 72, {}, 1e-5},
    // Bent and free forms. The leaning tubes were measured on a fine net of triangles.
    {"on_a_bent_wall", [] { return bent_wall(270); }, 6, 6, 1.5 * pi * 48 * 18, {}, 1e-4},
    {"round_a_tube_at_45_degrees", [] { return leaning_tube(45); }, 6, 6, 3136.13, {}, 1e-4},
    {"round_a_tube_at_60_degrees", [] { return leaning_tube(60); }, 6, 6, 3575.86, {}, 2e-4},
    {"on_a_free_form_panel",
     [] {
         return Plates{BV_BODY_ask_faces(dome()), BV_BODY_ask_faces(web_side(50, 200, -50))};
     },
     6,
     6,
     199 * 18,
     {},
     0.01},
    {"on_a_rib_along_a_tube",
     [] {
         return Plates{BV_BODY_ask_faces(tube_wall(60, 300, at(0, 0, 0), X)),
                       {face_towards(BV_BODY_create_solid_block(at(150, 0, 50), Z, X, 0.2, 0.008, 0.1), Y)}};
     },
     6, 6, 3514.05},
    {"round_an_I_beam", // eight outer corners and four inner ones
     [] {
         // The outline is 624 long. At an outer corner the section swings through a quarter of a
         // cone, π * 6 * 6 * 6 / 12 = 18π. At an inner corner the two runs share 6 * 6 * 6 / 3 =
         // 72, which must be counted only once.
         const auto p = [](double x, double y) { return at(150 + x, y, 0); };
         return on_plate(bar({p(-60, -50), p(-50, -50), p(-50, -4), p(50, -4), p(50, -50), p(60, -50), p(60, 50),
                              p(50, 50), p(50, 4), p(-50, 4), p(-50, 50), p(-60, 50), p(-60, -50)}));
     },
     6, 6, 624 * 18 + 8 * pi * 18 - 4 * 72},
    {"past_a_step_lower_than_the_leg", // its toe is swallowed by those of its neighbours
     [] {
         const auto p = [](double x, double y) { return at(x, y, 0); };
         return on_plate(bar({p(100, 0), p(200, 0), p(200, 50), p(150, 50), p(150, 48), p(100, 48), p(100, 0)}));
     },
     6,
     6,
     300 * 18 + 5 * pi * 18 - 72,
     {},
     1e-4},
    // Plates that end before the weld would.
    {"until_the_web_narrows",
     [] {
         // The sides lean in by 50 over a height of 60, so at the toe, 6 up, the web is 5 shorter
         // at either end: 200 - 2 * 5 = 190.
         const Point3 p[] = {at(50, 4, 0), at(250, 4, 0), at(200, 4, 60), at(100, 4, 60)};
         const auto side = BVP_BCURVE_create_line_segment;
         return on_plate(
             BV_BODY_ask_faces(FlatSheet({side(p[1], p[0]), side(p[1], p[2]), side(p[2], p[3]), side(p[3], p[0])})));
     },
     6,
     6,
     190 * 18,
     {},
     1e-5},
    {"until_the_plate_narrows",
     [] {
         // The cut takes away the plate beyond x = 225 and y = 5. The web face is at y = 4 and the
         // toe at y = 10, so the foot is carried only from 50 to 225, which is 175.
         const BV_ENTITY_t cut = BV_BODY_create_solid_block(at(300, 50, -20), Z, X, 0.15, 0.09, 0.05);
         return Plates{{face_towards(without(plate(), cut), Z)}, {face_towards(web(), Y)}};
     },
     6,
     6,
     175 * 18,
     {},
     1e-6},
    {"over_a_hole",
     [] {
         // With a radius of 4 round y = 12 the hole begins at y = 8, under the outer part of a
         // foot that reaches y = 10. The weld is expected to bridge it.
         const BV_ENTITY_t hole = BV_BODY_create_solid_cyl(at(150, 12, -20), Z, X, 0.004, 0.05);
         return Plates{{face_towards(without(plate(), hole), Z)}, {face_towards(web(), Y)}};
     },
     6, 6, 3600},
    // Closed paths in part.
    {"a_quarter_of_a_tube", [] { return on_plate(BV_BODY_ask_faces(tube_wall())); }, 6, 6, pi * 27 * 9,
     [](Record& r) { r.end.value = 37.5 * pi; }, 1e-4},
    {"one_corner_of_a_column", column, 6, 6, 20 * 18 + pi * 18,
     [](Record& r) { r.start.value = r.end.value = 10, r.direct_toggle = true; }},
    {"cut_through_two_corners", column, 6, 6, 200 * 18 + pi * 36, [](Record& r) { r.start.value = r.end.value = 100; }},
    {"third_of_four_segments", tee, 6, 6, 15 * 18,
     [](Record& r) {
         // The index counts from 0, so 2 is the third segment, and the body holds that one alone.
         r.skip_weld = r.number_given = r.length_given = true;
         r.number.value = 4, r.length.value = 15, r.segment_index = 2;
     }},
};
INSTANTIATE_TEST_SUITE_P(Joints, FilletBody, testing::ValuesIn(cases), [](const auto& i) { return i.param.name; });

TEST_P(FilletBody, HasTheVolumeOfItsOutline) {
    const Case& c = GetParam();
    Record r = weld(c.plates(), c.leg1, c.leg2);
    // A row that writes {} to get to its error leaves change empty instead of taking the default,
    // and calling an empty function would throw.
    if (c.change) c.change(r);
    const auto [code, body] = FILLWELD_create_fillet_weld_body(r);
    ASSERT_EQ(code, 0);
    ASSERT_EQ(BV_BODY_ask_type(body), BV_BODY_TYPE::solid);
    EXPECT_TRUE(sound(body));
    EXPECT_NEAR(volume(body), c.volume, c.error * c.volume);
}

class Fillet : public InPart {};

TEST_F(Fillet, StartsAtAPointOfThePath) { // the path runs from x = 250 down to 50
    Record r = weld(tee(), 6, 6);
    // The point lies 20 along the path, so 180 remain. The build writes that distance back into
    // the Record, where the last check reads it.
    r.start_path_ref = ES_create_point({230, 4, 0});
    EXPECT_NEAR(volume(FILLWELD_create_fillet_weld_body(r).body), 180 * 18, 1e-3);
    EXPECT_NEAR(r.start.value, 20, 1e-6);
}

TEST_F(Fillet, RaisedWebIsExtendedToThePlate) {
    const Plates plates = on_plate({face_towards(web(50, 200, 150, 3), Y)});
    Record r = weld(plates, 6, 6);
    auto& edges = *KYR::SC_sectionFactory::object(part);
    // The web ends 3 above the plate. The limit is in metres, so only an edge whose middle is
    // below 4 mm is taken, which is the bottom one.
    for (const BV_ENTITY_t e : BV_FACE_ask_edges(plates.second[0]))
        if (BVP_EDGE_get_mid_point(e).z < 0.004) edges.AddRule(SC_edge_rule(std::array{pxlook(e)}));
    r.face_set2.section = edges.ask_tag();
    EXPECT_NEAR(volume(FILLWELD_create_fillet_weld_body(r).body), 3600, 1e-3);
    r.extension_method = FILLWELD_extension::by_value;
    // An extension of 2 cannot bridge the gap of 3.
    r.extension.value = 2;
    EXPECT_THROW(FILLWELD_create_fillet_weld_body(r), KYR::Error::Exception);
}

TEST_F(Fillet, PathRunsTheSameWayWhateverTheEdgesDo) {
    for (const bool forward : {true, false}) {
        Record r = weld(tee(), 6, 4);
        r.start_vector_flag = forward;
        r.face_set1.seed_point = {100, 8, 0};
        const auto [code, path] = FILLWELD_create_fillet_weld_under_mark(r);
        ASSERT_EQ(code, 0);
        EXPECT_NEAR(path.path_length, 200, 1e-9);
        EXPECT_FALSE(path.closed);
        ASSERT_EQ(path.curves.size(), 1u);
        EXPECT_NEAR(SWEEP_ask_ky_endpoints(path.curves[0]).start.x, forward ? 250 : 50, 1e-6);
        const CurveEnds first = SWEEP_ask_ky_endpoints(path.section_legs[0]),
                        second = SWEEP_ask_ky_endpoints(path.section_legs[1]);
        // From the corner at y = 4 one leg goes 6 along the plate and the other 4 up the web,
        // whichever end the path starts from.
        EXPECT_LT(distance(first.start, {100, 4, 0}) + distance(first.end, {100, 10, 0}), 1e-6);
        EXPECT_LT(distance(second.end, {100, 4, 4}), 1e-6);
    }
}

// The web comes 100 along x and 5 up from where its own part has it.
TEST_F(Fillet, JoinsPlatesOfTwoComponents) {
    const auto component = [](const char* name, BV_ENTITY_t face) {
        const auto file = std::filesystem::temp_directory_path() / (name + std::to_string(getpid()) + ".prt");
        const tag_t own = PART_create(file, 0);
        KYR::BREF::create(own, BV_FACE_ask_body(face));
        const tag_t picked = pxlook(face);
        PART_save(own);
        return std::pair{file, picked};
    };
    const auto [plate_file, top] = component("plate_", face_towards(plate(), Z));
    const auto [web_file, side] = component("web_", face_towards(web(0, 200, 150, -5), Y));
    OCC_add_component(part, plate_file, {}, "PLATE", OCC_ordinary);
    OCC_add_component(part, web_file, get_translation_matrix(80, 0, 5), "WEB", OCC_ordinary);
    Record r;
    r.face_set1.leg = r.face_set2.leg = value(6);
    for (const auto& [set, face] : {std::pair{&r.face_set1, top}, {&r.face_set2, side}}) {
        // The picked faces belong to the component parts, so the weld is given their occurrences
        // in the assembly. Each part is added once, hence the first occurrence.
        const tag_t shown = OCC_ask_occurrences_of_entity(face).at(0);
        set->collector = KYR::SC_collectorFactory::from_rules(part, {SC_face_rule({&shown, 1})})->ask_tag();
    }
    const BV_ENTITY_t body = FILLWELD_create_fillet_weld_body(r).body;
    EXPECT_NEAR(volume(body), 3600, 1e-3);
    // In its own part the web starts at x = 0 and z = -5, so the shift by (80, 0, 5) puts its foot
    // on the plate at z = 0 and its end at x = 80.
    EXPECT_LT(distance(BV_TOPOL_find_box(body).lo, at(80, 4, 0)), 1e-5);
}

class InchFillet : public InPart {
  protected:
    InchFillet() : InPart(1) {}
};
TEST_F(InchFillet, SizesAreInUnitsOfThePart) {
    Record r = weld(tee(), 6 / 25.4, 6 / 25.4);
    r.start.value = 10 / 25.4;
    // The volume comes out in cubic millimetres even in an inch part.
    EXPECT_NEAR(volume(FILLWELD_create_fillet_weld_body(r).body), 190 * 18, 1e-3);
}
} // namespace
