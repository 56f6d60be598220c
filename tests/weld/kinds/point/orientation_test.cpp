// The axes of weld points by their kind, and the holes and slots that pins and measurements sit in.
#include "checks.h"
#include "host/part/xform.h"
#include "weld/kinds/point/orientation.h"

using namespace spots;
using namespace shapes;
using Calc = Record::SpacingCalc;

TEST(Orientation, FollowsSheetGuideAndKind) {
    Stack stack;
    const tag_list top{stack.sheets[0].top}, bottom{stack.sheets[0].bottom};
    const tag_list along{ES_create_line_in_part(0, {0, 0, 0}, {100, 0, 0})};
    const tag_list back{ES_create_line_in_part(0, {0, 60, 0}, {100, 60, 0})};
    const tag_list rising{ES_create_line_in_part(0, {0, 0, -9}, {100, 0, 9})};
    const tag_list upright{ES_create_line_in_part(0, {0, 0, 0}, {0, 0, 9})};
    // The squares 0.04, 0.81 and 0.01 add up to 0.86, so this has unit length. Its largest part is
    // along -Y, the axis that the hem square to the part must snap to.
    const Vector3 leaning = Vector3{0.2, -0.9, 0.1} / std::sqrt(0.86);
    // A tiny sheet, tilted and centred at (50, 0, 0), so that its normal lies along none of the
    // axes.
    const tag_list hem =
        ES_solid_ask_faces(BREF::create(0, BV_BODY_create_sheet_rectangle(at(50, 0, 0), leaning,
                                                                          VEC3_ask_perpendicular(leaning), 0.1, 0.1))
                               .ask_tag());
    auto* plane = OM::create<PLANE>(stack.part);
    // This is the direction that the hem in a plane must take for y. The plane is passed in all
    // the cases, so the others also show that it is left alone.
    plane->SetDirection(-Y);

    const struct {
        const char* what;
        int kind;
        Point3 at;
        tag_list faces, guides;
        // Left empty where the direction within the sheet is not checked; y is then compared with
        // itself, and z and the handedness alone decide.
        std::optional<Vector3> y;
        Vector3 z;
        Calc method = Calc::Arclength;
    } cases[] = {
        {"spot on a guide", Kind::resistance_spot, {50, 0, 0}, top, along, X, Z},
        {"from below", Kind::resistance_spot, {50, 0, -2}, bottom, along, X, -Z},
        {"guide that leaves the sheet", Kind::resistance_spot, {50, 0, 0}, top, rising, X, Z},
        {"guide along the normal", Kind::resistance_spot, {50, 0, -2}, bottom, upright, Y, Z},
        {"sheets alone", Kind::resistance_spot, {50, 30, -9}, {}, {}, {}, Z},
        {"stud on any face of them", Kind::measurement_stud, {105, 30, -1}, top, {}, {}, X},
        {"trim in front", Kind::measurement_trim, {50, 0, 0}, top, along, -X, -Y},
        {"trim behind", Kind::measurement_trim, {50, 60, 0}, top, back, X, Y},
        {"hem in a plane", Kind::measurement_hem, {50, 0, 0}, top, along, -Y, Z, Calc::MiddleOfCurve},
        {"hem square to the part", Kind::measurement_hem, {50, 0, 0}, hem, {}, {}, -Y, Calc::NormalToBody},
        {"hem without a rule", Kind::measurement_hem, {50, 0, -2}, bottom, along, Y, Z},
    };
    // The guide that leaves the sheet runs along (100, 0, 18) and is flattened to X. The stud at x
    // = 105 takes the normal of the side face, though the top was given. A trim points away from
    // the sheet, which spans y = 0 to 60: to -Y at its front edge and to Y at the back.
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        const Matrix3 m =
            WELDPT_ask_point_matrix(c.kind, stack.face_sets(), c.method, plane->ask_tag(), c.at, c.faces, c.guides);
        EXPECT_TRUE(is_at(m.z, c.z));
        EXPECT_TRUE(is_at(m.y, c.y.value_or(m.y)));
        // Whatever the rule, the axes must stay right-handed.
        EXPECT_TRUE(is_at(cross(m.x, m.y), m.z));
    }
    // The largest component by amount decides, whatever its sign. On a tie X comes first, but an
    // excess of 1e-9 is enough for Y.
    EXPECT_EQ(WELDPT_calculate_datum_direction({1, 1, -1}), Record::Axis::X);
    EXPECT_EQ(WELDPT_calculate_datum_direction({1, -1 - 1e-9, 0}), Record::Axis::Y);
}

TEST(Orientation, OfATrimPointsAwayFromANarrowSheetInInches) {
    const TemporaryFolder folder;
    CONTEXT_set_root_part_quiet(PART_create(folder / "inches.prt", 1));
    // The strip is 100 by 10 by 2 mm. Its width is about 0.39 inch, so a distance of 1 in the
    // units of the part would already reach right across it.
    const tag_t strip = BREF::create(0, BV_BODY_create_solid_block(at(50, 5, -2), Z, X, 0.1, 0.01, 0.002)).ask_tag();
    const tag_list top{face_near(strip, {2, 0.2, 0})}, along{ES_create_line_in_part(0, {0, 0, 0}, {3, 0, 0})};
    EXPECT_TRUE(is_at(WELDPT_ask_point_matrix(Kind::measurement_trim, {}, {}, 0, {1.3, 0, 0}, top, along).z, -Y));
}

namespace {
// Round (50, 30) in the first sheet, along `way`: two half circles and the sides between them.
BV_ENTITY_t oblong(double sides, double width, const Vector3& way) {
    // The rod takes millimetres while the block takes metres, hence the factor mm there. The tool
    // reaches from z = -5 to 4, through the whole of the first sheet.
    const auto end = [&](double side) { return rod(width / 2, 9, at(50, 30, -5) + way * (side * sides / 2 * mm)); };
    // Without sides there is nothing to join, and one rod makes the round hole. Otherwise the full
    // length is sides + width, as in 12 + 8 = 20.
    if (sides == 0) return end(0);
    const BV_ENTITY_t tool = BV_BODY_create_solid_block(at(50, 30, -5), Z, way, sides * mm, width * mm, 9 * mm);
    BV_BODY_boolean_2(tool, {end(1), end(-1)}, {BV_unite});
    BV_BODY_simplify_geom(tool);
    return tool;
}
// Cuts the tool out of a new sheet and puts that in place of the first one, so an opening from an
// earlier call is gone. As a bare sheet only the side towards Z is kept, and the opening has a rim
// but no walls.
void pierce(Stack& stack, BV_ENTITY_t tool, bool as_sheet = false) {
    BV_ENTITY_t body = sheet_solid({});
    BV_BODY_boolean_2(body, tool, {BV_subtract});
    replace_body(stack.sheets[0].body, as_sheet ? sheet_towards(body, Z) : body);
}
} // namespace

TEST(Opening, IsToldByItsRim) {
    const Vector3 slant{0.6, 0.8, 0};
    const auto window = [&] { return BV_BODY_create_solid_block(at(50, 30, -5), Z, slant, 20 * mm, 8 * mm, 9 * mm); };
    const struct {
        const char* what;
        // A function instead of a body, so that each tool is built after the stack of its own
        // round.
        std::function<BV_ENTITY_t()> tool;
        int kind;
        bool slot;
        double length;
        const char* complaint = "";
        bool as_sheet = false;
    } cases[] = {
        {"hole", [&] { return oblong(0, 8, X); }, Kind::measurement_hole, false, 8},
        {"slot", [&] { return oblong(12, 8, slant); }, Kind::measurement_slot, true, 20},
        {"window", window, Kind::datum_pin, true, 20},
        {"window in a bare sheet", window, Kind::datum_pin, true, 20, "", true},
        {"hole for a slot", [&] { return oblong(0, 8, X); }, Kind::measurement_slot, false, 8, "Invalid slot type."},
        {"slot for a hole", [&] { return oblong(12, 8, slant); }, Kind::measurement_hole, true, 20, "Invalid Input"},
        {"nearly a hole", [&] { return oblong(2, 8, slant); }, Kind::measurement_hole, false, 10, "Invalid hole type."},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        Stack stack;
        pierce(stack, c.tool(), c.as_sheet);
        const WELDPT_face_set_info_s sheets{{{.faces = {face_near(stack.sheets[0].body, {5, 5, 0})}}}};
        // The point is 5 off the centre across the slot. As half the width is 4, it lies on the
        // sheet, 1 outside the rim.
        const WELDPT_opening found =
            WELDPT_is_creating_on_slot_or_hole(c.kind, sheets, Point3{50, 30, 0} + cross(Z, slant) * 5);
        EXPECT_EQ(found.is_slot, c.slot);
        // An opening of the wrong kind is still told for what it is, and only the complaint
        // objects. The one of 10 by 8 is a hole by its shape, but too long to be measured as one.
        EXPECT_EQ(found.is_hole, !c.slot);
        EXPECT_EQ(found.complaint, c.complaint);
        // Asked again from the centre and from 1.7 beside it, where there is no material, the
        // answer must be the same.
        for (const Point3& within : {found.centre, found.centre + slant * 1.7}) {
            const WELDPT_opening again = WELDPT_is_creating_on_slot_or_hole(c.kind, sheets, within);
            EXPECT_EQ(again.complaint, c.complaint);
            EXPECT_TRUE(is_at(again.centre, found.centre, 1e-4)); // also of a pin that was put a little beside it
        }
        EXPECT_TRUE(is_at(found.centre, {50, 30, 0}, 1e-4));
        EXPECT_TRUE(is_at(found.axes.z, Z));
        EXPECT_NEAR(found.size1, c.length, 1e-3);
        EXPECT_NEAR(found.size2, 8, 1e-3);
        // The direction may come out either way along the slot, so only parallelism is asked for.
        if (c.slot) { EXPECT_TRUE(VEC3_is_parallel(found.axes.x, slant, 1e-6)); }
    }
}

// Whatever their size and the side that they are picked from.
TEST(Opening, LooksTheSameWayInAll) {
    const Vector3 slant{-0.6, 0.8, 0};
    for (const double width : {4.1, 5.3, 6.0, 7.7, 8.9, 9.4, 10.3, 11.6})
        for (const bool slot : {false, true}) {
            SCOPED_TRACE(testing::Message() << (slot ? "slot " : "hole ") << width);
            Stack stack;
            // The sides grow with the width, so each slot has the same proportions and is clearly
            // longer than wide.
            pierce(stack, oblong(slot ? width * 1.3 : 0, width, slant));
            for (const double z : {0, -2}) {
                const WELDPT_face_set_info_s sheets{{{.faces = {face_near(stack.sheets[0].body, {5, 5, z})}}}};
                const WELDPT_opening found =
                    WELDPT_is_creating_on_slot_or_hole(Kind::datum_pin, sheets, Point3{50, 30, z} + slant * 1.1);
                // Here the sign counts as well: from both faces x has to be the slant itself, not
                // its reverse, and for a hole, which has no long direction, X.
                EXPECT_TRUE(is_at(found.axes.x, slot ? slant : X, 1e-6));
                EXPECT_TRUE(is_at(found.axes.z, z == 0 ? Z : -Z, 1e-6));
            }
        }
}

TEST(Opening, IsNeitherTheBorderOfItsSheetNorLostBesideIt) {
    Stack stack;
    pierce(stack, oblong(0, 8, X)); // round (50, 30) in 100 x 60
    const WELDPT_face_set_info_s sheets{{{.faces = {face_near(stack.sheets[0].body, {5, 5, 0})}}}};
    for (const int kind : {Kind::measurement_hole, Kind::measurement_slot, Kind::measurement_stud, Kind::datum_pin}) {
        // The point is 9 from the border and 37 from the rim of the hole. Neither may be taken,
        // and the centre given back is the point itself.
        const WELDPT_opening found = WELDPT_is_creating_on_slot_or_hole(kind, sheets, {9, 30, 0});
        EXPECT_FALSE(found.is_hole || found.is_slot);
        EXPECT_TRUE(is_at(found.centre, {9, 30, 0}));
        // A measurement of a hole or slot cannot do without its opening, but a stud or pin may sit
        // on plain sheet.
        EXPECT_EQ(found.complaint.empty(), kind != Kind::measurement_hole && kind != Kind::measurement_slot);
    }
    const BV_ENTITY_t top = PX_ask_ptag_of_ky_eid(sheets.face_sets[0].faces[0]);
    // The search for a rim has no such limit of distance: from the same point it finds the hole,
    // and not the border, which is nearer. It works in metres, hence the factor.
    EXPECT_TRUE(is_at(FindRimOfOpening(top, at(9, 30, 0)).centre * 1e3, {50, 30, 0}, 1e-4));

    // The floor of a pocket and the top of a stud have borders, too.
    const BV_ENTITY_t block = sheet_solid({}), stud = rod(4, 9, at(20, 20, -1));
    BV_BODY_boolean_2(block, {rod(3, 9, at(70, 40, -1))}, {BV_subtract});
    BV_BODY_boolean_2(block, {stud}, {BV_unite});
    replace_body(stack.sheets[0].body, block);
    const auto at_face = [&](int kind, const Point3& p) {
        return WELDPT_is_creating_on_slot_or_hole(kind, {{{.faces = {face_near(stack.sheets[0].body, p)}}}}, p);
    };
    EXPECT_TRUE(is_at(at_face(Kind::datum_pin, {71, 40, -1}).centre, {70, 40, -1}, 1e-4));
    const WELDPT_opening on_stud = at_face(Kind::measurement_stud, {21, 20, 8});
    EXPECT_TRUE(is_at(on_stud.centre, {20, 20, 8}, 1e-4));
    EXPECT_NEAR(on_stud.size1, 8, 1e-3);
    // Wherever it is touched, the stud keeps its own axis. The wall at y = 16 would give -Y if the
    // nearest face decided.
    for (const Point3& p : {Point3{21, 20, 8}, Point3{24, 20, 8}, Point3{20, 16, 1}}) { // its top, rim and wall
        const WELDPT_face_set_info_s sheets{{{.faces = {face_near(stack.sheets[0].body, {21, 20, 8})}}}};
        EXPECT_TRUE(is_at(WELDPT_ask_point_matrix(Kind::measurement_stud, sheets, Calc::Arclength, 0, p, {}, {}).z, Z));
    }
}

TEST(Opening, BendsWithItsSheet) {
    // A rod along X whose axis lies 200 below the sheet's usual place, so with a radius of 200 its
    // crest is at z = 0. Taking out the one of 198 leaves a sheet 2 thick.
    const auto shell = [](double radius) { return rod(radius, 100, at(0, 30, -200), X); };
    for (const double sides : {0., 12.}) {
        Stack stack;
        const BV_ENTITY_t body = shell(200);
        // The slot runs along Y, across the bend, so its ends lie about 0.25 lower than its
        // middle.
        BV_BODY_boolean_2(body, {shell(198), oblong(sides, 8, Y)}, {BV_subtract});
        replace_body(stack.sheets[0].body, body);
        for (const double z : {0., -0.5}) { // on the rim, and on the wall below it
            const int kind = sides ? Kind::measurement_slot : Kind::measurement_hole;
            // Half the width is 4 and the centre is at x = 50, so x = 54 is on the edge of the
            // opening.
            const WELDPT_opening found = WELDPT_is_creating_on_slot_or_hole(kind, stack.face_sets(), {54, 30, z});
            EXPECT_EQ(found.is_slot, sides > 0);
            EXPECT_EQ(found.complaint, std::string());
            EXPECT_TRUE(is_at(found.axes.z, Z));
            // The length is measured straight, not along the bend, which would give about 20.008
            // for the slot.
            EXPECT_NEAR(found.size1, sides + 8, 1e-3);
            EXPECT_NEAR(found.size2, 8, 1e-3);
            if (sides) { EXPECT_TRUE(VEC3_is_parallel(found.axes.x, Y, 1e-6)); }
        }
    }
}

TEST(Opening, OfATurnedComponentOrientsItsPinAndWarnsItsMeasurement) {
    Stack stack(2, assembly);
    pierce(stack, oblong(12, 8, X));
    // The placement maps (x, y) to (60 - y, x): the centre (50, 30) goes to (30, 50), and the slot
    // turns from X to Y.
    OCC_move_component(stack.sheets[0].component, {{0, -1, 0, 60, 1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}});
    Record d;
    d.weld_type = Kind::datum_pin;
    const FEATURE_RECORD& pin = stack.spot({35, 50}, d);
    // The pin has its y along the slot, whereas the opening itself tells that direction as x.
    EXPECT_TRUE(VEC3_is_parallel(axes(pin).y, Y, 1e-9)) << "along the slot";
    EXPECT_TRUE(is_at(axes(pin).z, Z));
    EXPECT_TRUE(is_at(WELDPT_is_creating_on_slot_or_hole(d.weld_type, stack.face_sets(), {35, 50, 0}).centre,
                      {30, 50, 0}, 1e-4));

    d.weld_type = Kind::measurement_slot;
    const FEATURE_RECORD& measured = stack.spot({35, 50}, d);
    EXPECT_TRUE(diagnostics(measured).empty());
    // The new sheet has a round hole where the slot was. The measurement already exists, so it is
    // not refused but carries the warning.
    pierce(stack, oblong(0, 8, X));
    EXPECT_EQ(diagnostics(measured), std::vector{wrong_opening});
}
