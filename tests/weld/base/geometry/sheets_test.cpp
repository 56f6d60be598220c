// Working sheets cut and healed, questions about them, and the marks on the faces of welds.
#include "host/system/error.h"
#include "tests/code_of.h"
#include "tests/weld/base/geometry/in_part.h"
#include "tests/weld/base/geometry/leftovers.h"
#include "weld/base/geometry/body_queries.h"
#include "weld/base/geometry/display_info.h"
#include "weld/base/geometry/sheets.h"

using namespace KYR::Weld;
using namespace shapes;
using Sheets = InPart;

// The web's side lies 4 off the middle of the 200 wide plate, which splits it into 104 and 96.
// Trimming keeps its tool: both side and above are used again for the unions below.
TEST_F(Sheets, AreCutOnTheSideAskedFor) {
    const BV_ENTITY_t top = plate_top(), other = plate_top(), side = web_side(), above = web_side(50, 200, 3);
    // The rib stands in the plane x = 0 from y = 15 to 45 and so meets the wall of radius 25 only
    // at y = 25.
    const BV_ENTITY_t pipe = tube_wall(25, 80, {}),
                      rib = BV_BODY_create_sheet_rectangle(at(0, 30, 40), X, Y, 0.03, 0.02);
    const Leftovers left;
    TrimSheet(top, {above}, 1e-7); // passes by
    EXPECT_NEAR(area_of(top), 300 * 200, 1e-6);
    TrimSheet(top, {side, BV_side::behind}, 1e-7);
    EXPECT_NEAR(area_of(top), 300 * 104, 1e-6);
    EXPECT_EQ(code_of([&] { TrimSheet(pipe, {rib}, 1e-7); }),
              Fault::toe_cut_failed); // one line parts nothing of a tube
    // A failed union is told by the returned code, where TrimSheet throws. The sheet must still be
    // usable afterwards, as the next line unites it with another one.
    EXPECT_EQ(UniteSheets({other}, {above}, 1e-7), 1067);
    EXPECT_EQ(UniteSheets({other}, {side}, 1e-7), 0);
    // The 96 wide strip of the plate, and the whole side of the web, 200 by 150.
    EXPECT_NEAR(area_of(other), 300 * 96 + 200 * 150, 1e-6);
    EXPECT_EQ(left.count(), 0);
}

TEST_F(Sheets, AreExtendedAtTheEdgesThatAreLeft) {
    const BV_ENTITY_t side = web_side(), foot = edges_where(side, [](const Point3&p) { return p.z < 1e-6; }).at(0);
    // The null entry stands for an edge that no longer exists and is passed over. The foot, 200
    // long, moves out by 2, which makes 150 into 152.
    ExtendEdges({BV_ENTITY_null, foot}, 2 * mm);
    EXPECT_NEAR(area_of(side), 200 * 152, 1e-6);
    EXPECT_EQ(code_of([&] { ExtendEdges(BV_BODY_ask_edges(side)[0], 0); }), Fault::extension_failed);
}

TEST_F(Sheets, LoseLooseEdgesWhenSewn) {
    OwnedList sheets({plate_top(), BV_BODY_create_sheet_rectangle(at(350, 0, 0), Z, X, 0.1, 0.2)});
    // Imprints a line from the border to the middle of the plate. It parts nothing, so its edge
    // ends loosely in a vertex at y = 0.
    BV_BODY_imprint_curves(sheets.get()[0], Owned(BVP_BCURVE_create_line_segment(at(50, -100, 0), at(50, 0, 0))).get());
    // Fetches the sheet from the list at each call, because sewing may put another body there. The
    // corners lie at y = -100 and 100 and are not counted.
    const auto inner_vertices = [&] {
        return std::ranges::count_if(BV_BODY_ask_vertices(sheets.get()[0]),
                                     [](auto v) { return std::abs(BVP_VERTEX_ask_coords(v).y) < 1e-6; });
    };
    ASSERT_EQ(inner_vertices(), 1);
    EXPECT_EQ(SewAndHeal(sheets, 1e-5), sewn);
    EXPECT_EQ(inner_vertices(), 0);
    EXPECT_NEAR(area_of(sheets.get()[0]), 400 * 200, 1e-6);
    EXPECT_TRUE(Utils::IsBodyValid(sheets.get()[0]));
}

TEST_F(Sheets, TellTheirBordersAndPinches) {
    const BV_ENTITY_t top = plate_top(), face = BV_BODY_ask_faces(top)[0];
    BV_BODY_boolean_2(top, rod(25, 20, at(150, 0, -10)), {BV_subtract});
    // The point is 15 from the hole of radius 25 and 60 from the outer border, so it gets the
    // hole's single edge. At y = 80 it is 20 from the border and 55 from the hole, and gets the
    // four outer edges.
    EXPECT_EQ(Utils::AskLaminarEdgeLoopNearPoint(top, at(150, 40, 0), 1e-5).strings.size(), 1u);
    EXPECT_EQ(Utils::AskLaminarEdgeLoopNearPoint(top, at(150, 80, 0), 1e-5).strings.size(), 4u);
    // A solid has no open borders, so the answer is empty.
    EXPECT_TRUE(Utils::AskLaminarEdgeLoopNearPoint(plate(), {}, 1e-5).edges.empty());
    // The left edge, 200 long, is 1 away and within the reach of 2; from x = 3 it is out of reach.
    EXPECT_NEAR(BVP_EDGE_GetLength(Utils::AskFaceEdgeNearestPoint(face, at(1, 0, 0), 2 * mm)), 0.2, 1e-9);
    EXPECT_EQ(Utils::AskFaceEdgeNearestPoint(face, at(3, 0, 0), 2 * mm), BV_ENTITY_null);

    const BV_ENTITY_t bow_tie = plate_top(); // two quarters that meet in the middle
    // Takes away the quarter with x > 150 and y > 0, then the one with x < 150 and y < 0. The two
    // quarters that stay touch only at (150, 0).
    for (const double s : {1, -1})
        BV_BODY_boolean_2(bow_tie, BV_BODY_create_solid_block(at(150 + 100 * s, 100 * s, -1), Z, X, 0.2, 0.2, 0.01),
                          {BV_subtract});
    const std::set<BV_ENTITY_t> pinches = Utils::AskNonManifoldVertices(bow_tie);
    ASSERT_EQ(pinches.size(), 1u);
    EXPECT_LT(distance(BVP_VERTEX_ask_coords(*pinches.begin()), at(150, 0, 0)), 1e-9);
    EXPECT_TRUE(Utils::AskNonManifoldVertices(plate()).empty());
}

TEST_F(Sheets, DisplayInfoLeadsToThePlaceOfTheSymbol) {
    using Type = FILLWELD_face_type_t;
    const BV_ENTITY_t strip = BV_BODY_create_sheet_rectangle({}, Z, X, 40 * mm, 10 * mm);
    // A type of 7 can be stored but is read back as none, while the length along u is still there.
    FILLWELD_set_display_info(strip, FILLWELD_flow_t::u, static_cast<Type>(7));
    const auto info = FILLWELD_ask_display_info(BV_BODY_ask_faces(strip)[0]);
    EXPECT_EQ(info->type, Type::none);
    EXPECT_NEAR(info->length, 40 * mm, 1e-12);

    const BV_ENTITY_t bar = plate(300, 20, 10), top = face_towards(bar, Z), end = face_towards(bar, X);
    // Asks anew at each call, always from the same place, so that a change in the answer comes
    // from the marks alone.
    const auto place = [&] { return FILLWELD_ask_symbol_edge_of_body(host(bar), {200, 9, 5}); };
    EXPECT_EQ(place().edge, 0u);
    FILLWELD_set_display_info(top, FILLWELD_flow_t::u, Type::weld);
    // With only the top marked, the symbol goes straight down to that face and there is no edge.
    EXPECT_LT(distance(place().point, {200, 9, 0}), 1e-9);
    EXPECT_EQ(place().normal1, Vector3{});
    FILLWELD_set_display_info(end, FILLWELD_flow_t::u, Type::end);
    // Once an end face is marked too, the symbol moves to the middle of the edge between end and
    // weld, though it was asked for 100 away. The first normal is then that of the end, the second
    // that of the weld.
    EXPECT_LT(distance(place().point, {300, 0, 0}), 1e-9);
    EXPECT_EQ(place().edge, pxlook(BVP_FACE_ask_common_edges(top, end)[0]));
    EXPECT_LT(length(place().normal1 - X) + length(place().normal2 - Z), 1e-9);
}
