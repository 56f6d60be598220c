// Copies share the shape of their body: what happens to one, the other must not feel.
#include "tests/shapes/shapes.h"
#include <gtest/gtest.h>

using namespace shapes;

// Copies of target and tool are taken and measured first, then the operation runs on the
// originals. The target must come out different and the copies exactly as before; a write into a
// shared shape would show in the copy's numbers.
TEST(Sharing, NoOperationWritesIntoTheShapesItWasGiven) {
    const auto all = [](const Point3&) { return true; };
    struct Case {
        const char* name;
        std::function<BV_ENTITY_t()> target, tool;
        std::function<void(BV_ENTITY_t, BV_ENTITY_t)> run;
    };
    const auto block = [] { return plate(); };
    const auto tube = [] { return tube_wall(); };
    // Stands for the missing tool of operations on a single body. The loop below neither copies
    // nor measures it.
    const auto none = [] { return BV_ENTITY_null; };
    // The gap of 0.015 mm is smaller than the tolerance of 0.0254 mm given to the booleans.
    // Closing it is what tempts an operation to widen tolerances or move points in the shapes it
    // was given.
    const auto near_web = [] { return web(50, 200, 150, 0.015); };
    const auto near_side = [] { return web_side(50, 200, 0.015); };
    const std::vector<Case> cases{
        {"union over a gap", block, near_web,
         [](auto a, auto b) {
             BV_BODY_boolean_2(a, b, {BV_unite, 2.54e-5});
         }},
        {"sheets over a gap", plate_top, near_side,
         [](auto a, auto b) {
             BV_FACE_boolean_2(BV_BODY_ask_faces(a), BV_BODY_ask_faces(b),
                               {BV_unite, BV_side::front, BV_side::front, 2.54e-5});
         }},
        {"free-form panels cut by a tube", dome, [] { return tube_wall(25, 80, at(150, 0, -20)); },
         [](auto a, auto b) { BV_FACE_boolean_2(BV_BODY_ask_faces(a), BV_BODY_ask_faces(b), {}); }},
        {"imprint", saddle, tube, [](auto a, auto b) { BV_BODY_imprint_body(a, b, {1e-5}); }},
        {"sewing over a gap", plate_top,
         [] { return BV_BODY_create_sheet_rectangle(at(150, 150.02, 0), Z, X, 0.3, 0.1); },
         [](auto a, auto b) {
             // The offset of 0.02 mm in the rectangle's position lies below the tolerance of
             // 0.0254 mm, so nothing may be left unsewn.
             EXPECT_TRUE(BV_BODY_sew_bodies({a, b}, 2.54e-5).unsewn.empty());
         }},
        {"extension", dome, none, [&](auto a, auto) { BV_BODY_extend(edges_where(a, all), 0.005); }},
        {"thickening", saddle, none, [](auto a, auto) { BV_BODY_thicken(a, 0.001, 0.002, 1e-5); }},
        {"sweep", dome, none,
         [](auto a, auto) {
             BV_BODY_sweep(a, {0, 0, 0.01}, false);
         }},
        {"offset", block, none,
         [](auto a, auto) { BV_FACE_offset_2(BV_BODY_ask_faces(a)[0], std::array{0.002}, 1e-5); }},
        {"rounding", block, none, [](auto a, auto) { BV_BODY_fix_blends(BV_BODY_ask_edges(a)[0], 0.003); }},
        {"patch",
         [] {
             // A tube along x with a hole at x = 150 mm. The cut belongs to the preparation: it
             // happens before the copy is taken.
             const BV_ENTITY_t t = tube_wall(50, 300, at(0, 0, 0), X);
             BV_BODY_boolean_2(t, rod(10, 100, at(150, 0, 0)), {BV_subtract});
             return t;
         },
         none,
         [](auto a, auto) {
             // The limits of 100 mm and 200 mm pick out the rim of the hole and leave aside the
             // open ends of the tube at 0 and 300 mm.
             BV_BODY_fill_hole(a, edges_where(a, [](const Point3& p) { return p.x > 0.1 && p.x < 0.2; }), 1e-5);
         }},
        {"joining of faces",
         [] {
             // The plane x = 100 mm divides faces without changing the solid, which gives the
             // operation something to join. Volume and area stay equal throughout, so measured()
             // must reflect more than these for the case to show a difference.
             const BV_ENTITY_t p = plate();
             BV_BODY_imprint_plane(p, BV_PLANE_create(at(100, 0, 0), X, Y), {});
             return p;
         },
         none, [](auto a, auto) { BV_BODY_simplify_geom(a); }},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const BV_ENTITY_t target = c.target(), tool = c.tool();
        // The order matters: a copy made after the run would already carry its effects.
        const BV_ENTITY_t target_copy = BV_ENTITY_copy(target),
                          tool_copy = tool == BV_ENTITY_null ? tool : BV_ENTITY_copy(tool);
        // Without a tool the second list is just a filler and is not compared later.
        const std::vector<double> before = measured(target_copy),
                                  tool_before = tool == BV_ENTITY_null ? before : measured(tool_copy);
        c.run(target, tool);
        EXPECT_NE(measured(target), before); // it did something
        EXPECT_EQ(measured(target_copy), before);
        if (tool != BV_ENTITY_null) { EXPECT_EQ(measured(tool_copy), tool_before); }
    }
}
