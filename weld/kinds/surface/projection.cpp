// The curves of a boundary, thrown on the faces of the panel.
#include "host/kernel/measure.h"
#include "host/kernel/modify.h"
#include "weld/kinds/surface/construction.h"
#include <algorithm>

namespace KYR::Weld::Surface {
// Throws boundary curves on the faces of a panel, either along a direction or, without one, from
// where they are. Project() handles curve after curve, drops hits that earlier pieces already
// cover, and hands each piece the source of its curve, by which tags are later carried over. The
// other functions measure and search such lists of pieces.
Point3 MiddleOf(BV_ENTITY_t curve) {
    return BV_CURVE_eval_with_tangent(curve, BVP_CURVE_ask_middle_parameter(curve)).point;
}
BV_list CurvesOf(const Pieces& pieces) {
    BV_list curves;
    for (const Piece& p : pieces) curves.push_back(p.curve);
    return curves;
}
std::vector<Point3> Polyline(const Pieces& pieces) {
    std::vector<Point3> points;
    for (const Piece& p : pieces)
        std::ranges::copy(BV_CURVE_output_vectors(p.curve, BV_CURVE_ask_interval(p.curve), fine / 10).points,
                          std::back_inserter(points));
    return points;
}
const Piece* PieceThrough(const Pieces& pieces, const Point3& p, double tolerance) {
    // CurvesOf() keeps the order, so the index of the hit is also that of the piece. The pointer
    // returned goes into the caller's list and lasts only while that list is unchanged.
    const auto hit = OPTCRV_ask_min_data_pt_to_curve(p, BV_span(CurvesOf(pieces)));
    return hit && hit->distance <= tolerance ? &pieces[static_cast<std::size_t>(hit->index)] : nullptr;
}

// A curve along the edge between two faces is thrown on both.
static bool repeats(BV_ENTITY_t curve, const Pieces& earlier, double tolerance) {
    const auto [low, high] = BV_CURVE_ask_interval(curve);
    // Over an interval from 0 to 6 this tests 1 to 5. The ends are left out, and the five points
    // may lie on different earlier pieces.
    for (int k = 1; k <= 5; ++k)
        if (!PieceThrough(earlier, BV_CURVE_eval_with_tangent(curve, low + (high - low) * k / 6).point, tolerance))
            return false;
    return true;
}

// The kernel projects forwards only, so the curve starts from where all of the panel lies ahead.
static Owned before_panel(BV_ENTITY_t curve, const Box3& panel, const Vector3& direction) {
    const Box3 own = BV_CURVE_find_box(curve);
    const double ahead = dot(middle(panel.lo, panel.hi) - middle(own.lo, own.hi), direction);
    // No box reaches further from its middle than half its diagonal. With diagonals 10 and 4 and
    // the panel 3 ahead, the curve moves by 3 - 7 = -4 and its middle ends up 7 before the
    // panel's.
    const Owned back(BV_TRANSF_create_translation(direction * (ahead - (diagonal(panel) + diagonal(own)) / 2)));
    return Owned(BV_GEOM_transform(curve, back, true).at(0));
}

Pieces Project(const Pieces& curves, const Panel& panel) {
    const Box3 box = panel.direction ? BV_TOPOL_find_box(panel.sheets) : Box3{};
    Pieces out;
    for (const Piece& piece : curves) {
        const Owned moved = panel.direction ? before_panel(piece.curve, box, *panel.direction) : Owned();
        const BV_ENTITY_t curve = moved ? moved : piece.curve;
        for (const BV_ENTITY_t hit :
             BV_CURVE_project(curve, BV_CURVE_ask_interval(curve), panel.faces, panel.tolerance / 25, panel.direction))
            if (Owned made(hit); !repeats(hit, out, panel.tolerance)) out.push_back({std::move(made), piece.source});
    }
    return out;
}
} // namespace KYR::Weld::Surface
