// Flared grooves between round bars: where their flanks are cut off, and the lines between which they are filled.
#include "host/geometry/join.h"
#include "tests/weld/kinds/fillet/steel.h"
#include "weld/base/geometry/cut_down.h"
#include "weld/base/terms/faults.h"
#include "weld/kinds/groove/fill_in.h"
#include "weld/kinds/groove/flanks.h"

using namespace joint;
using KYR::Weld::Owned;
using KYR::Weld::Groove::Construction;

namespace {
Owned sheet_of(const BV_list& faces) { return Owned(BV_FACE_make_sheet_body(faces)); }
Owned bar(double y, double radius = 10) { return sheet_of(round_faces(rod(radius, 200, at(0, y, 0), X), radius)); }
Owned standing_wall() { return Owned(BV_BODY_create_sheet_rectangle(at(100, 0, 0), -Y, X, 0.2, 0.08)); }

class FillIn : public InPart {
  protected:
    // The flanks touch at y = 0, z = 0 unless they are rings; the weld lies above.
    void prepare(Owned first, Owned second, GWELD_shape shape, double depth, const Point3& picked = at(100, 0, 5)) {
        groove.section.groove_shape = shape;
        groove.section.penetration_depth = value(depth);
        c.side[0].sheet = std::move(first);
        c.side[1].sheet = std::move(second);
        for (auto& side : c.side) side.help = FaceFinder(side.sheet.get()).nearest(picked)->point;
        EndFlanksAtBottom(c.side, groove);
    }
    // The edges of both flanks that lie along the line.
    void add_piece(const CurveEvaluator& line) {
        auto& piece = c.pieces.emplace_back();
        for (const int k : {0, 1})
            for (const BV_ENTITY_t e :
                 edges_where(c.side[k].sheet, [&](auto& p) { return line.closest(p).distance < 6e-4; })) {
                const Point3 p = BVP_EDGE_get_mid_point(e);
                const double along = dot(line.closest(p).tangent, BVP_EDGE_EvaluateTangentAtMidpoint(e));
                if (std::abs(along) < 0.9 || p.z < -1e-6) continue;
                piece.edges[k].push_back(e);
                piece.ordered[k].add(along > 0 ? BVP_EDGE_ask_curve(e) : BV_CURVE_make_curve_reversed(e));
            }
    }
    void add_piece(const Point3& from, const Point3& to) {
        add_piece(CurveEvaluator(BVP_BCURVE_create_line_segment(from, to)));
    }
    static void expect_line(const CurveEvaluator& line, const Point3& from, const Point3& to) {
        EXPECT_LT(distance(line.ends().start, from), 1e-6);
        EXPECT_LT(distance(line.ends().end, to), 1e-6);
    }
    int code() try {
        FILLWELD_create_groove_fillin_curves(groove, c);
        return 0;
    } catch (const KYR::Error::Exception& e) { return e.askCode(); }

    GWELD_appl_data_s groove;
    Construction c;
};

// Bars of 20 filled 6 above the line where they touch: there each has receded by 10 - 8.
TEST_F(FillIn, BetweenTwoBarsIsLevelAtItsDepth) {
    prepare(bar(-10), bar(10), GWELD_shape::flared_v, 6);
    for (const auto& side : c.side)
        EXPECT_GT(BV_TOPOL_find_box(side.sheet.get()).lo.z, -1e-6); // the lower half is gone
    add_piece(at(200, 0, 0), at(0, 0, 0));
    ASSERT_EQ(code(), 0);
    ASSERT_EQ(c.pieces[0].pairs.size(), 1u);
    const auto& pair = c.pieces[0].pairs[0];
    expect_line(pair.top.rail.at(0), at(200, -2, 6), at(0, -2, 6));
    expect_line(pair.top.rail.at(1), at(200, 2, 6), at(0, 2, 6));
    expect_line(pair.bottom.rail.at(1), at(200, 0, 0), at(0, 0, 0));

    const auto [legs, direction] = FILLWELD_ask_groove_fillin_preview(groove, c);
    EXPECT_NEAR(direction.x, -1, 1e-9);
    EXPECT_LT(distance(SWEEP_ask_ky_endpoints(legs[1]).end, {100, 2, 6}), 1e-3);
    EXPECT_NEAR(DIE_ADD_ask_arc_length(legs[0]), 10 * std::asin(0.6), 1e-3);
}

TEST_F(FillIn, BetweenWallAndBarIsSquareToTheWall) {
    prepare(standing_wall(), bar(-10), GWELD_shape::flared_bevel, 6);
    EXPECT_NEAR(area(c.side[0].sheet.get()), 200 * 40, 1e-3);
    add_piece(at(0, 0, 0), at(200, 0, 0));
    ASSERT_EQ(code(), 0);
    expect_line(c.pieces[0].pairs.at(0).top.rail.at(0), at(0, 0, 6), at(200, 0, 6));
    expect_line(c.pieces[0].pairs.at(0).top.rail.at(1), at(0, -2, 6), at(200, -2, 6));
}

TEST_F(FillIn, LeavesFlanksAloneThatMeetAtTheirEdges) {
    const auto edge_of_tube = [](double y) { // a rounding of 10 on a hollow section
        return sheet_of(round_faces(swept(flat({{0, -30}, {y, -30}, {y, 10}, {0, 10, 10}}, {}, Y, Z), X * 200), 10));
    };
    prepare(edge_of_tube(-40), edge_of_tube(40), GWELD_shape::flared_v, 6);
    EXPECT_NEAR(area(c.side[1].sheet.get()), 200 * 5 * pi, 1e-3);
    add_piece(at(0, 0, 0), at(200, 0, 0));
    groove.section.penetration_depth = value(15);
    EXPECT_EQ(code(), Fault::throat_gives_no_legs);
    EXPECT_EQ(FILLWELD_ask_groove_fillin_preview(groove, c).legs[0], 0u);
    for (const auto& [depth, aside] : {std::pair{8, 4}, {10, 10}}) { // at last up to the flat tops
        groove.section.penetration_depth = value(depth);
        c.pieces[0].pairs.clear();
        ASSERT_EQ(code(), 0) << depth;
        expect_line(c.pieces[0].pairs.at(0).top.rail.at(1), at(0, aside, depth), at(200, aside, depth));
    }
}

// A ball of 50 in a tube that fits it: at 15 above its equator it has receded by 25 - 20.
TEST_F(FillIn, AllRoundKeepsItsSeam) {
    prepare(Owned(tube_wall(25, 80, at(0, 0, -40))),
            sheet_of(BV_BODY_ask_faces(BV_BODY_create_solid_sphere({}, Z, X, 0.025))), GWELD_shape::flared_bevel, 15,
            at(20, 10, 10));
    add_piece(CurveEvaluator(BV_CIRCLE_create({}, Z, X, 0.025)));
    c.side[0].closed = c.side[1].closed = true;
    auto& sample = c.pieces[0].pairs.emplace_back().sample;
    sample.points.fill({at(0, 25, 0)});
    sample.tangents.fill({-X});
    ASSERT_EQ(code(), 0);
    const auto& pair = c.pieces[0].pairs.at(0);
    expect_line(pair.top.rail.at(0), at(0, 25, 15), at(0, 25, 15));
    expect_line(pair.top.rail.at(1), at(0, 20, 15), at(0, 20, 15));
    expect_line(pair.bottom.rail.at(1), at(0, 25, 0), at(0, 25, 0));
    EXPECT_NEAR(pair.top.rail[1].length(), 40 * pi * mm, 1e-6);
    EXPECT_LT(pair.top.rail[1].ends().start_direction.x, -0.999);
}

// Flanks round a corner, one of whose walls leans: the toes on it would miss each other.
TEST_F(FillIn, HasToesThatMeetAtCornersAndOneCapFromTheFirstSingleOneOn) {
    const auto flank = [](const Vector3& up) {
        return Owned(swept(wire({at(0, 0, 0), at(50, 0, 0), at(100, 0, 0), at(100, 100, 0)}), up));
    };
    prepare(flank({-10, 5, 40}), flank({10, -20, 40}), GWELD_shape::fill_in_flared_v, 6, at(30, 0, 10));
    add_piece(at(0, 0, 0), at(100, 0, 0));
    add_piece(at(100, 0, 0), at(100, 100, 0));
    for (const int k : {0, 1})
        if (BVP_EDGE_get_mid_point(c.pieces[0].edges[k].at(0)).x > 0.05) {
            std::ranges::reverse(c.pieces[0].edges[k]);
            BV_list curves = c.pieces[0].ordered[k].release();
            c.pieces[0].ordered[k].add({curves[1], curves[0]});
        }
    ASSERT_EQ(code(), 0);
    ASSERT_EQ(c.pieces[0].pairs.size(), 2u);
    for (const int k : {0, 1})
        EXPECT_LT(
            distance(c.pieces[0].pairs[1].top.rail[k].ends().end, c.pieces[1].pairs.at(0).top.rail[k].ends().start),
            1e-7);
    c.pieces[0].pairs.resize(1);
    ASSERT_EQ(code(), 0);
    ASSERT_EQ(c.pieces[0].pairs.size(), 1u);
    expect_line(c.pieces[0].pairs[0].bottom.rail.at(0), at(0, 0, 0), at(100, 0, 0));
}

TEST_F(FillIn, SheetIsCutDownToABandAlongItsEdge) {
    const Owned sheet(plate_top());
    const BV_list edge = edges_where(sheet, [](const Point3& p) { return p.y > 0.09; });
    EXPECT_THROW(KeepAlongEdges(sheet, edge, 300 * mm, fine), KYR::Error::Exception);
    KeepAlongEdges(sheet, edge, 12 * mm, fine);
    EXPECT_NEAR(area(sheet.get()), 300 * 12, 1e-3);
}
} // namespace
