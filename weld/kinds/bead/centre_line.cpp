// The middle of the strip in which the primary faces overlap the secondary ones, beside a curve. Before and behind
// that, and where another branch of the overlap begins, it goes straight on.
#include "host/geometry/join.h"
#include "host/geometry/overlap.h"
#include "host/geometry/samples.h"
#include "host/math/angle.h"
#include "weld/base/sheet/strip.h"
#include "weld/kinds/bead/data.h"
#include "weld/kinds/bead/faults.h"
#include <algorithm>
#include <cmath>

namespace KYR::Weld {
namespace {
using Points = std::vector<Point3>;
constexpr double bend = 20; // DEGREES up to which two lines run alike

std::optional<Point3> corner_between(const Strip::Middle& a, const Strip::Middle& b) {
    if (VEC3_angle_with_sense(a.along, b.along) < bend) return {};
    const double turn = dot(a.along, b.along);
    const Vector3 way = b.point - a.point;
    const double on = (dot(way, a.along) - turn * dot(way, b.along)) / (1 - turn * turn);
    return on > 0 ? std::optional(a.point + a.along * on) : std::nullopt;
}
} // namespace

std::vector<Point3> BeadData::ComputeCenterline(tag_t curve) const {
    constexpr double any_gap = 1e8;
    const BV_list sides[] = {m_primary.get(), m_secondary.get()};
    const OwnedList sheets(WELDSHEET_create_overlap_sheets(reference_overlap, any_gap, sides));
    if (sheets.get().empty())
        ERROR_raise(Fault::no_bead_path, "The bead has no path: its primary and secondary faces do not overlap");
    if (sheets.get().size() > 1)
        ERROR_raise(Fault::several_sheets,
                    "The faces of the bead overlap in several places: it has no single centre line");
    return FACETOPS_reduce_curve_sample(
        FILLWELD_compute_bead_centerline_points(curve, sheets.get().front(), m_bead.tol, m_bead.scale.mm(2)),
        {178, m_bead.scale.mm(1), m_bead.scale.mm(7.5)});
}
} // namespace KYR::Weld

std::vector<Point3> FILLWELD_compute_bead_centerline_points(tag_t path, BV_ENTITY_t sheet, double tol,
                                                            double min_width) {
    using namespace KYR::Weld;
    constexpr int stations = 200;
    constexpr double enough = 0.25; // of them; a rounded end has fewer
    constexpr double most = 2;      // times as wide as long: the curve is an end of the strip
    const PART_scale scale = scale_of(path);
    const CurveEvaluator curve(path);
    const bool all_round = curve.closed(tol);
    const Strip strip(sheet, tol * scale.to_kernel, all_round);
    if (all_round && !strip.IsRing()) return {};

    std::vector<Strip::Middle> row;
    for (int i = 0; i < stations; ++i) {
        const double t = curve.parameter_at(curve.length() * (all_round ? i : i + 0.5) / stations);
        const auto here = strip.Beside(curve.at(t).point * scale.to_kernel, curve.tangent(t));
        if (here && here->width >= min_width * scale.to_kernel) row.push_back(*here);
    }
    if (row.size() < enough * stations) return {};

    Points line = all_round ? Points{} : strip.Ahead(row.front().point, -row.front().along);
    std::ranges::reverse(line);
    for (std::size_t i = 0; i < row.size(); ++i) {
        if (i > 0 || all_round)
            if (const auto corner = corner_between(i ? row[i - 1] : row.back(), row[i])) line.push_back(*corner);
        line.push_back(row[i].point);
    }
    if (all_round)
        line.push_back(line.front());
    else
        std::ranges::copy(strip.Ahead(row.back().point, row.back().along), std::back_inserter(line));

    double length = 0;
    for (std::size_t i = 1; i < line.size(); ++i) length += distance(line[i - 1], line[i]);
    if (std::ranges::max(row, {}, &Strip::Middle::width).width > most * length) return {};
    for (Point3& p : line) p = p * scale.to_part;
    return line;
}
