// Plates as host bodies, and a fillet weld between picked faces of them. Lengths in millimetres.
#pragma once
#include "host/annotation/preferences.h"
#include "host/builder/sc_section.h"
#include "host/part/body.h"
#include "host/part/context.h"
#include "tests/shapes/shapes.h"
#include "weld/kinds/fillet/create.h"
#include <filesystem>
#include <gtest/gtest.h>
#include <unistd.h>

namespace joint {
using namespace shapes;
using Record = FILLWELD_appl_data_s;

// Builds pairs of plates from kernel bodies and turns them into the input of a fillet weld.
// Functions such as tee, lap and crossed return the faces of the two plates as a Plates pair; weld
// then makes their bodies host bodies, collects the faces and writes collectors and legs into a
// Record, which the caller hands on. A part has to be open before that, which InPart sees to for
// the life of a test. The helpers at, block and bar take millimetres, while the BV_ calls take
// metres, so 0.1 there is 100.
class InPart : public testing::Test {
  protected:
    explicit InPart(int units = 0) : part(PART_create(file(), units)) { CONTEXT_set_root_part_quiet(part); }
    ~InPart() override {
        // A test may open further parts, so whatever is loaded is closed, not just the fixture's
        // own part.
        for (const tag_t open : PART_ask_all_loaded()) PART_close(open);
        // The preferences are global to the process: without this reset, what one test sets would
        // reach the next.
        ANN_GBL_preferences() = {};
    }
    // The process id keeps test processes that run side by side apart. Fixtures within one process
    // share the name, one after the other.
    static std::filesystem::path file() {
        return std::filesystem::temp_directory_path() / ("fillet_" + std::to_string(getpid()) + ".prt");
    }
    tag_t part;
};

inline tag_list host_faces(const BV_list& faces) { // of bodies that become host bodies
    tag_list tags;
    for (const BV_ENTITY_t f : faces) {
        // Several faces may share a body, so it is made a host body at the first of them only. It
        // has to happen before the face itself is looked up.
        if (!pxlook(BV_FACE_ask_body(f))) KYR::BREF::create(0, BV_FACE_ask_body(f));
        tags.push_back(pxlook(f));
    }
    return tags;
}
inline tag_t collect(const BV_list& faces) {
    const tag_list tags = host_faces(faces);
    // The first face decides in which part the collector is made, so the list must not be empty.
    return KYR::SC_collectorFactory::from_rules(PART_ask_part_of_object(tags[0]), {SC_face_rule(tags)})->ask_tag();
}
inline KYR::Weld::Formula value(double v) { return {nullptr, EXP_format_value(v), v}; }
// The order matters: weld puts first into face_set1 with leg1, and second into face_set2 with
// leg2.
struct Plates {
    BV_list first, second;
};
inline Record weld(const Plates& p, double leg1, double leg2) {
    Record r(scale_of(CONTEXT_ask_work_part()));
    r.face_set1.collector = collect(p.first);
    r.face_set2.collector = collect(p.second);
    r.face_set1.leg = value(leg1);
    r.face_set2.leg = value(leg2);
    return r;
}

// ---- joints -------------------------------------------------------------------------------------------------------

inline BV_list faces_towards(BV_ENTITY_t body, std::initializer_list<Vector3> directions) {
    BV_list faces;
    for (const Vector3& d : directions) faces.push_back(face_towards(body, d));
    return faces;
}
inline BV_list top() { return {face_towards(plate(), Z)}; }
inline Plates tee() { return {top(), {face_towards(web(), Y)}}; }
inline Plates on_plate(const BV_list& others) { return {top(), others}; }
inline Plates corner(double degrees) { // plates of 100 that share an edge
    const double a = degrees * std::numbers::pi / 180;
    // The second normal is Z turned about X by the angle, as both sheets share the line along X.
    const BV_ENTITY_t floor = BV_BODY_create_sheet_rectangle(at(50, 0, 0), Z, X, 0.1, 0.2),
                      other = BV_BODY_create_sheet_rectangle(at(50, 0, 0), {0, -std::sin(a), std::cos(a)}, X, 0.1, 0.2);
    // Turns the second sheet's face towards the floor: at 90 degrees its normal goes from -Y to Y,
    // the way the web of a tee looks.
    BV_BODY_reverse_orientation(other);
    return {BV_BODY_ask_faces(floor), BV_BODY_ask_faces(other)};
}
inline Plates lap() { // the upper plate is 5 thick
    // The block is 100 deep about y = -46, so the picked face lies at y = 4.
    return on_plate({face_towards(BV_BODY_create_solid_block(at(150, -46, 0), Z, X, 0.2, 0.1, 0.005), Y)});
}
inline Plates column() {
    return on_plate(faces_towards(BV_BODY_create_solid_block(at(150, 0, 0), Z, X, 0.1, 0.1, 0.1), {X, Y, -X, -Y}));
}
inline Plates inner_corner() { // webs of 100 and 80
    // The picked faces lie at y = 0 and x = 0 and meet in the upright line through the origin.
    return {BV_BODY_ask_faces(BV_BODY_create_sheet_rectangle(at(0, 0, 0), Z, X, 0.4, 0.4)),
            {face_towards(BV_BODY_create_solid_block(at(50, -4, 0), Z, X, 0.1, 0.008, 0.1), Y),
             face_towards(BV_BODY_create_solid_block(at(-4, 40, 0), Z, X, 0.008, 0.08, 0.1), X)}};
}
// A tube of 50 through the plate.
inline Plates leaning_tube(double degrees) {
    const double a = degrees * std::numbers::pi / 180;
    const Vector3 axis{std::sin(a), 0, std::cos(a)};
    // Starting 150 down the axis puts the middle of the 300 long tube at the plate, whatever the
    // lean.
    return on_plate(BV_BODY_ask_faces(tube_wall(25, 300, at(150, 0, 0) - axis * 0.15, axis)));
}
// The plates lie across each other: the weld comes from above the lower one and goes on below the upper one.
inline Plates crossed() {
    // The lower plate ends at x = 100 and the upper one at y = 100, and they touch at z = 0. So
    // the weld changes sides at (100, 100, 0).
    return {faces_towards(BV_BODY_create_solid_block(at(0, 0, -10), Z, X, 0.2, 0.4, 0.01), {Z, X}),
            faces_towards(BV_BODY_create_solid_block(at(0, 0, 0), Z, X, 0.4, 0.2, 0.01), {Y, -Z})};
}
// Four walls of 100 and 60 that lean to one side, seen from outside.
inline Plates leaning_column() {
    const BV_ENTITY_t walls =
        swept(wire({at(100, -30, 0), at(200, -30, 0), at(200, 30, 0), at(100, 30, 0), at(100, -30, 0)}), {20, 10, 80});
    BV_BODY_reverse_orientation(walls);
    return on_plate(BV_BODY_ask_faces(walls));
}
inline Plates bent_wall(double degrees) { // radius 50 in plan; the weld lies on its inner side
    const BV_interval arc{0, degrees * std::numbers::pi / 180};
    const BV_ENTITY_t circle = BV_CIRCLE_create(at(150, 0, 0), Z, X, 0.05);
    return on_plate(BV_BODY_ask_faces(swept(BV_CURVE_make_wire_body_2(circle, {&arc, 1}, 1e-7), {0, 0, 50})));
}
inline BV_ENTITY_t block(double x0, double x1, double y0, double y1, double z0, double z1, const Vector3& first = X) {
    // The box stays the same whichever way first points; only the block's own axes turn. With Y, a
    // box of 300 by 200 is made as 200 along and 300 across. It has to be X or Y, of either sign.
    const double along = std::abs(dot(first, Vector3{x1 - x0, y1 - y0, z1 - z0})),
                 across = (first.x != 0 ? y1 - y0 : x1 - x0);
    return BV_BODY_create_solid_block(at((x0 + x1) / 2, (y0 + y1) / 2, z0), Z, first, along * mm, across * mm,
                                      (z1 - z0) * mm);
}
// Cuts the body in place and returns the same entity, so that calls can be nested.
inline BV_ENTITY_t without(BV_ENTITY_t body, BV_ENTITY_t cut) {
    BV_BODY_boolean_2(body, cut, {BV_subtract});
    return body;
}
// The sides of an upright bar whose section is the polygon, seen from outside.
inline BV_list bar(std::initializer_list<Point3> corners) {
    const BV_ENTITY_t walls = swept(wire(corners), {0, 0, 100});
    const BV_ENTITY_t first = BV_BODY_ask_faces(walls)[0];
    const auto [point, along, normal, u, v] = BVP_FACE_GetMidFaceNormal(first);
    // A ray from the middle of the first wall along its normal meets that wall at 0. A last hit
    // farther off means that the normal looks through the inside, so the sheet is reversed. No
    // other wall may stand before the first one.
    if (BV_BODY_pick_topols(walls, point, normal).faces.back().t > 1e-6) BV_BODY_reverse_orientation(walls);
    return BV_BODY_ask_faces(walls);
}
} // namespace joint
