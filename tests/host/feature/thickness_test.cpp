// A plate is as thick at its edge as a rule held across its end would tell.
#include "host/feature/bref.h"
#include "host/feature/thickness.h"
#include "host/geometry/faces.h"
#include "host/kernel/primitives.h"
#include "tests/host/geometry/fixture.h"
#include "tests/shapes.h"
#include "tests/shapes/shapes.h"
#include <BRepAlgoAPI_Common.hxx>
#include <BRepAlgoAPI_Cut.hxx>
#include <BRepFilletAPI_MakeChamfer.hxx>
#include <BRepFilletAPI_MakeFillet.hxx>
#include <BRepPrimAPI_MakeBox.hxx>
#include <BRepPrimAPI_MakeCone.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>
#include <BRepPrimAPI_MakeSphere.hxx>
#include <BRepPrimAPI_MakeWedge.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <gtest/gtest.h>

namespace {
using shapes::mm;
using Outline = std::vector<std::array<double, 2>>; // across x and z, in mm

// The outline lies in the plane y = 0 and is closed here, so its first point is not repeated. The
// body extends from there towards positive y.
TopoDS_Shape prism(const Outline& outline, double along) {
    BRepBuilderAPI_MakePolygon line;
    for (const auto& [x, z] : outline) line.Add(gp_Pnt(x * mm, 0, z * mm));
    line.Close();
    return BRepPrimAPI_MakePrism(BRepBuilderAPI_MakeFace(line.Wire()).Face(), gp_Vec(0, along * mm, 0)).Shape();
}
TopoDS_Shape box(double x, double y, double z, double dx, double dy, double dz) {
    return BRepPrimAPI_MakeBox(gp_Pnt(x * mm, y * mm, z * mm), dx * mm, dy * mm, dz * mm).Shape();
}
TopoDS_Shape cut(const TopoDS_Shape& a, const TopoDS_Shape& b) { return BRepAlgoAPI_Cut(a, b).Shape(); }
// Takes radii, not diameters. The tube stands on z = 0.
TopoDS_Shape tube(double outside, double inside, double length) {
    return cut(BRepPrimAPI_MakeCylinder(outside * mm, length * mm).Shape(),
               BRepPrimAPI_MakeCylinder(inside * mm, length * mm).Shape());
}
// Works for chamfers and fillets alike, as both makers are fed in the same way. Edges that begin
// left of from_x stay sharp, which lets a test break one side of a box and measure at the other.
template <class Maker> TopoDS_Shape broken(const TopoDS_Shape& solid, double by, double from_x = 0) { // edges along y
    Maker maker(solid);
    for (TopExp_Explorer e(solid, TopAbs_EDGE); e.More(); e.Next()) {
        const BRepAdaptor_Curve curve(TopoDS::Edge(e.Current()));
        const gp_Pnt start = curve.Value(curve.FirstParameter());
        // The slack of 0.1 keeps edges that lie at from_x itself. The direction is taken at the
        // start of the edge, and its sign does not matter.
        if (start.X() > (from_x - 0.1) * mm && std::abs(curve.DN(curve.FirstParameter(), 1).Normalized().Y()) > 0.9)
            maker.Add(by * mm / 2, TopoDS::Edge(e.Current())); // each edge is met twice
    }
    return maker.Shape();
}
// An I-beam along y, which lies on the ground: 120 wide, flanges of 9.8, a web of 6.2.
const Outline beam{{0, 0},     {120, 0}, {120, 9.8}, {63.1, 9.8},   {63.1, 230.2}, {120, 230.2},
                   {120, 240}, {0, 240}, {0, 230.2}, {56.9, 230.2}, {56.9, 9.8},   {0, 9.8}};
} // namespace

// Measures at a point near an edge and compares with the value a rule would show there. Many of
// the bodies have a second distance close by that must not be taken, such as the floor of a
// pocket, a bevel or a rounded corner.
TEST(Thickness, IsThatAcrossTheEndOfAPlate) {
    const double quarter = std::numbers::pi / 2;
    // The shell is cut at x = 100, aslant to its wall. Along that cut the two sides are 293.4 -
    // 282.8 = 10.6 apart, but 10 is expected. The taper grows from 12 to 20 within 32, so its thin
    // end must give 12 from either side. The wedge takes the upper 5 of the flange and leaves a
    // land of 4.8, where 9.8 still counts.
    const TopoDS_Shape leaning = prism({{0, 0}, {16, 0}, {15.95, 60}, {0, 60}}, 120),
                       taper = prism({{0, 0}, {200, 0}, {200, 20}, {32, 20}, {0, 12}}, 301),
                       shell = cut(tube(310, 300, 400), box(-400, -400, 0, 500, 800, 400)),
                       pocket = cut(box(0, 0, 0, 200, 300, 30), box(8, 20, 0, 100, 260, 20)),
                       open_pocket = cut(box(0, 0, 0, 200, 300, 30), box(20, 20, 9, 100, 260, 21)),
                       i = prism(beam, 907),
                       bevel = BRepPrimAPI_MakeWedge(gp_Ax2({120 * mm, 0, 240 * mm}, {-1, 0, 0}, {0, 1, 0}), 5 * mm,
                                                     5 * mm, 120 * mm, 0)
                                   .Shape();
    using Fillet = BRepFilletAPI_MakeFillet;
    // The inner box is 4.1 smaller on each side, and the outer corners are rounded far more than
    // the inner ones. The wall is therefore thinner at the corners than the 4.1 that is expected.
    const TopoDS_Shape hollow =
        cut(broken<Fillet>(box(0, 0, 0, 60, 300, 40), 10.4), broken<Fillet>(box(4.1, -1, 4.1, 51.8, 302, 31.8), 0.4));
    const gp_Pnt origin;
    const TopoDS_Shape petal =
        BRepAlgoAPI_Common(cut(BRepPrimAPI_MakeSphere(origin, 512 * mm, 0.2, 1.1, quarter / 2).Shape(),
                               BRepPrimAPI_MakeSphere(500 * mm).Shape()),
                           box(0, 0, 0, 600, 600, 600))
            .Shape();
    // Cutting the ring around the spigot in two halves divides its side. What remains is a block
    // from -29 to 0 with a spigot up to 7.5, and the block's 29 is the answer, not the 36.5 over
    // everything.
    const TopoDS_Shape outside = cut(tube(40, 16, 10), box(-50, 0, 0, 100, 50, 10)), // the spigot has two halves
        cap = cut(cut(cut(box(-22.5, -22.5, -29, 45, 45, 36.5), outside), cut(tube(40, 16, 10), outside)),
                  BRepPrimAPI_MakeCylinder(12.2 * mm, 10 * mm).Shape());
    // Walls of 11 that rise one in one: their faces lie 11 * sqrt(2) apart along the axis.
    const double up = 11 * std::numbers::sqrt2;
    // Both cones lose 200 in radius over a height of 200, so they lean by 45 degrees. The ring at
    // the foot is 15.56 wide, yet the wall measures 15.56 / sqrt(2) = 11.
    const TopoDS_Shape cone = cut(BRepPrimAPI_MakeCone((400 + up) * mm, (200 + up) * mm, 200 * mm).Shape(),
                                  BRepPrimAPI_MakeCone(400 * mm, 200 * mm, 200 * mm).Shape());
    // The last two rows show what counts for round bars: from the end it is the radius of 25, and
    // at the shoulder it is the width of the ring, 25 - 11.3 = 13.7.
    const struct {
        const char* what;
        TopoDS_Shape solid;
        Point3 near; // in mm
        double thickness;
    } rows[] = {
        {"a plate", box(0, 0, 0, 207, 93, 12.3), {0, 40, 12.3}, 12.3},
        {"a rib whose side leans, at its foot", leaning, {16, 60, 0}, 16},
        {"the same, on its upright side", leaning, {0, 60, 0}, 16},
        {"the same, at its top", leaning, {15.95, 60, 60}, 15.95},
        {"a taper, from above", taper, {0, 100, 12}, 12},
        {"a taper, from below", taper, {0, 100, 0}, 12},
        {"the thick end of that plate", taper, {200, 100, 20}, 20},
        {"a shell that is cut by a plane, outside", shell, {100, std::sqrt(310. * 310 - 1e4), 200}, 10},
        {"the same, inside", shell, {100, std::sqrt(300. * 300 - 1e4), 200}, 10},
        {"the same, at its ring", shell, {310, 0, 400}, 10},
        {"a strake", tube(310, 300, 1000), {0, 310, 1000}, 10},
        {"a cone", cone, {0, 400 + up, 0}, 11},
        {"a cone, at its small end", cone, {0, 200, 200}, 11},
        {"a petal of a sphere", petal, {512 * std::cos(0.6), 0, 512 * std::sin(0.6)}, 12},
        {"a plate with a pocket beside the seam", pocket, {0, 150, 30}, 30},
        {"a plate with an open pocket", open_pocket, {0, 150, 0}, 30},
        {"a plate with a slot, from below",
         cut(box(0, 0, 0, 200, 300, 30), box(20, -1, 9, 100, 302, 21)),
         {0, 150, 0},
         30},
        {"a tray of sheet, at its lip", cut(box(0, 0, 0, 200, 300, 30), box(3, -1, 3, 194, 302, 27)), {0, 150, 0}, 3},
        {"a pointed web, at its foot", prism({{0, 0}, {200, 0}, {0, 61}}, 8.3), {100, 0, 0}, 8.3},
        {"the same, on its slope", prism({{0, 0}, {200, 0}, {0, 61}}, 8.3), {100, 0, 30.5}, 8.3},
        {"one that is lower than thick", prism({{0, 0}, {111, 0}, {0, 19}}, 11.7), {53, 0, 0}, 11.7},
        {"one with a short nose", prism({{0, 0}, {211, 0}, {211, 2.3}, {0, 49}}, 11.7), {103, 0, 0}, 11.7},
        {"broken edges", broken<BRepFilletAPI_MakeChamfer>(box(0, 0, 0, 16, 120, 60), 0.5), {0, 60, 0.5}, 16},
        {"broken edges, at the foot",
         broken<BRepFilletAPI_MakeChamfer>(box(0, 0, 0, 16, 120, 60), 0.5),
         {0.5, 60, 0},
         16},
        {"rounded edges", broken<BRepFilletAPI_MakeFillet>(box(0, 0, 0, 16, 120, 60), 3), {3, 60, 0}, 16},
        {"one rounded edge, at the other one",
         broken<BRepFilletAPI_MakeFillet>(box(0, 0, 0, 9.7, 120, 60), 1.7, 9.7),
         {0, 60, 0},
         9.7},
        {"one rounded edge, at the foot",
         broken<BRepFilletAPI_MakeFillet>(box(0, 0, 0, 9.7, 120, 60), 2.3, 9.7),
         {7.4, 60, 0},
         9.7},
        {"one edge that is broken steeply",
         prism({{0, 0}, {11.3, 0}, {13.1, 5.7}, {13.1, 60}, {0, 60}}, 120),
         {0, 60, 0},
         13.1},
        {"the flange of a beam", i, {60, 0, 240}, 9.8},
        {"the flange of a beam, beside its web", i, {20, 0, 9.8}, 9.8},
        {"the flange of a beam, at the land below its bevel", cut(i, bevel), {20, 0, 235}, 9.8},
        {"a hollow section, at a corner that is thinner", hollow, {3, 0, 3}, 4.1},
        {"the end of a flange that slopes: its tip counts",
         prism({{-45, 0}, {45, 0}, {45, 6.3}, {3, 12.3}, {3, 80}, {-3, 80}, {-3, 12.3}, {-45, 6.3}}, 300),
         {0, 0, 0},
         6.3},
        {"the web of a beam", i, {63.1, 0, 130}, 6.2},
        {"a cap with a hollow spigot, which is none of its sides", cap, {12.8, 22.5, 0}, 29},
        {"a post with a hollow ball within, which has no edge",
         cut(box(0, 0, 0, 30, 31, 80), BRepPrimAPI_MakeSphere(gp_Pnt(15 * mm, 15 * mm, 40 * mm), 9 * mm)),
         {0, 15, 0},
         30},
        {"a round bar is as thick as it is deep", BRepPrimAPI_MakeCylinder(25 * mm, 300 * mm).Shape(), {0, 25, 0}, 25},
        {"at its shoulder, as that is broad",
         cut(BRepPrimAPI_MakeCylinder(25 * mm, 300 * mm).Shape(), tube(30, 11.3, 42)),
         {0, 25, 42},
         13.7},
    };
    for (const auto& row : rows) {
        // The rows are in mm and the kernel works in metres, so the point is scaled on the way in
        // and the result on the way out. The tolerance is then a millionth of a millimetre.
        const Point3 near = row.near * mm;
        EXPECT_NEAR(BVP_BODY_measure_thickness(occ_new_body(row.solid), near) / mm, row.thickness, 1e-6) << row.what;
    }
}

// Asks of one face at a time whether it is an end or a side. Size alone does not decide: the bore
// of a flange ring is an end, while the inside of a pipe is a side.
TEST(Thickness, TellsEndsFromSides) {
    // The bar is 20.1 by 20, so both pairs of its long faces have to pass as sides. The letters
    // are grooves 2 deep from above and below, 5 behind the end, where 8.3 of the plate's 12.3 are
    // left.
    const TopoDS_Shape plate = box(0, 0, 0, 207, 93, 12.3), bar = box(0, 0, 0, 20.1, 300, 20), i = prism(beam, 907),
                       pipe = tube(57, 51, 310), ring = tube(120, 60, 25), disc = tube(43, 7, 12.3),
                       sharp = cut(box(0, 0, 0, 50, 300, 100), box(5, -1, 5, 40, 302, 90)),
                       below = BRepPrimAPI_MakeCylinder(gp_Ax2({0, -99 * mm, 0}, gp::DY()), 57 * mm, 198 * mm).Shape(),
                       branch = cut(pipe, below),
                       engraved = cut(cut(plate, box(5, 3, 10.3, 4, 87, 3)), box(5, 3, -1, 4, 87, 3));
    // The strut leans by 70 over a height of 60, so its foot is far from square to its sides and
    // must still be an end.
    const TopoDS_Shape web = prism({{0, 0}, {183, 0}, {0, 61}}, 8.3),
                       strut = prism({{0, 0}, {9, 0}, {79, 60}, {70, 60}}, 120);
    TopoDS_Shape perforated = plate;
    // The holes begin 19 - 8 = 11 behind the end, which is less than the plate is thick, and leave
    // bridges of about 7 between them. Much of what lies behind the end is therefore air.
    for (const double y : {23.3, 46.5, 69.7}) {
        const gp_Ax2 axis({19 * mm, y * mm, -mm}, gp::DZ());
        perforated = cut(perforated, BRepPrimAPI_MakeCylinder(axis, 8 * mm, 20 * mm).Shape());
    }
    const struct {
        const char* what;
        TopoDS_Shape solid;
        Point3 on; // in mm
        bool is_end;
    } rows[] = {
        {"a side of a plate", plate, {100, 40, 12.3}, false},
        {"its edge", plate, {100, 0, 6}, true},
        {"its end", plate, {0, 40, 6}, true},
        {"the same beside letters that are cut into its sides", engraved, {0, 40, 6}, true},
        {"the same beside holes", perforated, {0, 40, 6}, true},
        {"a side of a square bar", bar, {20.1, 150, 10}, false},
        {"the next one", bar, {10, 150, 20}, false},
        {"its end", bar, {10, 0, 10}, true},
        {"the flange of a beam, behind which its web stands", i, {60, 450, 0}, false},
        {"the end of a beam", i, {60, 0, 120}, true},
        {"the outside of a pipe", pipe, {57, 0, 150}, false},
        {"its inside", pipe, {51, 0, 150}, false},
        {"its end", pipe, {54, 0, 0}, true},
        {"the saddle of a branch that is as wide as its run", branch, {54, 0, std::sqrt(57. * 57 - 54 * 54)}, true},
        {"a flange ring", ring, {85, 0, 25}, false},
        {"its bore", ring, {60, 0, 12}, true},
        {"a washer", disc, {25, 0, 0}, false},
        {"the narrow side of a sharp hollow section", sharp, {25, 150, 0}, false},
        {"a side of a post between rounded corners",
         broken<BRepFilletAPI_MakeFillet>(box(0, 0, 0, 44, 62, 36), 5.3),
         {22, 31, 0},
         false},
        {"the foot of a pointed web", web, {90, 4, 0}, true},
        {"its side", web, {60, 0, 20}, false},
        {"the foot of a plate that leans", strut, {4, 60, 0}, true},
    };
    for (const auto& row : rows) {
        // The face is picked as the one closest to the point, so a point has to lie well within
        // its face and away from the edges. For the saddle, the height follows from the run's
        // radius: sqrt(57 * 57 - 54 * 54) is about 18.2.
        const BV_ENTITY_t face = BVP_BODY_FindClosestFace(occ_new_body(row.solid), row.on * mm);
        EXPECT_EQ(BVP_FACE_is_end_of_plate(face), row.is_end) << row.what;
    }
}

using ThicknessOfObjects = test::InPart;
// A ball has one face and no opposite side. Both the body and that face must give exactly 0, which
// callers can tell from a real thickness.
TEST_F(ThicknessOfObjects, IsNothingWhereTheyHaveNoTwoSides) {
    const tag_t ball = KYR::BREF::create(part, BV_BODY_create_solid_sphere({}, {0, 0, 1}, {1, 0, 0}, 5 * mm)).ask_tag();
    for (const tag_t t : {ball, ES_solid_ask_faces(ball).at(0)}) EXPECT_EQ(PLATE_ask_thickness(t), 0);
}
