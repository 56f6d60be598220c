// The middle of the strip in which the primary faces overlap the secondary ones, beside a curve.
//
// Beside each place of the curve a disc touches the border there and the side that faces it. Halfway between these two
// touches runs the middle. Where the nearest thing that faces the border is a corner, as where another branch of the
// overlap begins, there is no middle: it goes straight on.
#include "host/geometry/join.h"
#include "host/geometry/overlap.h"
#include "host/geometry/samples.h"
#include "host/kernel/topology.h"
#include "host/math/angle.h"
#include "host/math/unit.h"
#include "weld/base/geometry/curve_queries.h"
#include "weld/kinds/bead/data.h"
#include "weld/kinds/bead/faults.h"
#include <algorithm>
#include <cmath>

namespace KYR::Weld {
namespace {
using Points = std::vector<Point3>;
constexpr double bend = 20; // DEGREES up to which two lines run alike

struct Middle {
    Point3 point;
    Vector3 along;
    double width; // of the strip
};

class Strip { // in metres
  public:
    Strip(BV_ENTITY_t sheet, const std::vector<BV_list>& loops, double tol)
        : m_sheet(sheet), m_tol(tol), m_faces(BV_list{sheet}) {
        constexpr int places = 1000;
        for (const BV_list& loop : loops) {
            const CurveEvaluator line(loop, tol);
            const Loop& border = m_loops.emplace_back(line, sense_of(line));
            for (int i = 0; i < places; ++i) {
                const double t = line.parameter_at(line.length() * i / places);
                m_places.push_back({line.at(t).point, line.tangent(t) * border.sense, line.length() / places});
            }
        }
    }

    // Nothing for a place from which the border runs another way than the curve.
    std::optional<Middle> beside(const Point3& p, const Vector3& way) const {
        const auto hit_of = [&p](const Loop& loop) { return loop.line.closest(p); };
        const Loop& border = std::ranges::min(m_loops, {}, [&](const Loop& l) { return hit_of(l).distance; });
        const CurveHit here = hit_of(border);
        const Vector3 along = here.tangent * border.sense, inwards = cross(normal_at(here.point), along);
        if (std::abs(dot(along, way)) < std::cos(bend * degrees)) return {};

        const Place* other = nullptr;
        double least = HUGE_VAL;
        for (const Place& q : m_places) {
            const Vector3 across = q.point - here.point;
            const double height = dot(across, inwards);
            if (height <= m_tol || dot(q.along, along) > -std::cos(bend * degrees)) continue;
            if (const double radius = dot(across, across) / (2 * height); radius < least) least = radius, other = &q;
        }
        if (!other) return {};
        // The disc touches the other side as far ahead as this one.
        const Vector3 middle = unit(along - other->along);
        const double on = dot(here.point - other->point, middle) / dot(other->along, middle);
        if (std::abs(on) > other->step) return {}; // it is a corner
        const Vector3 across = other->point + other->along * on - here.point;
        return Middle{here.point + across / 2, dot(middle, way) < 0 ? -middle : middle, length(across)};
    }

    // From the point straight ahead to the border.
    Points ahead(const Point3& from, const Vector3& way) const {
        constexpr double step = 0.0075;
        const OwnedList section = SectionOfBody(m_sheet, from, cross(way, normal_at(from)), 0, m_tol);
        if (section.get().empty()) return {};
        const CurveEvaluator line(section, m_tol);
        const CurveHit here = line.closest(from);
        const double start = line.length(line.first(), here.parameter);
        const double rest = dot(here.tangent, way) > 0 ? line.length() - start : -start;
        const int n = 1 + static_cast<int>(std::abs(rest) / step);
        Points points;
        for (int i = 1; i <= n; ++i) points.push_back(line.at(line.parameter_at(start + rest * i / n)).point);
        return points;
    }

  private:
    struct Loop {
        CurveEvaluator line;
        double sense; // 1 when the sheet lies to its left
    };
    struct Place { // the sheet lies to the left
        Point3 point;
        Vector3 along;
        double step; // to the next one
    };
    Vector3 normal_at(const Point3& p) const { return m_faces.nearest(p).value().normal; }
    double sense_of(const CurveEvaluator& line) const {
        const double step = 1e-4 * line.length(), t = line.parameter_at(10 * step);
        const Point3 p = line.at(t).point, left = p + cross(normal_at(p), line.tangent(t)) * step;
        return m_faces.nearest(left).value().distance < step / 2 ? 1 : -1;
    }

    BV_ENTITY_t m_sheet;
    double m_tol;
    FaceFinder m_faces;
    std::vector<Loop> m_loops;
    std::vector<Place> m_places;
};

std::optional<Point3> corner_between(const Middle& a, const Middle& b) {
    if (VEC3_angle_with_sense(a.along, b.along) < bend) return {};
    const double turn = dot(a.along, b.along);
    const Vector3 way = b.point - a.point;
    const double on = (dot(way, a.along) - turn * dot(way, b.along)) / (1 - turn * turn);
    return on > 0 ? std::optional(a.point + a.along * on) : std::nullopt;
}

// The border of the overlap, and with it that of an opening round which it runs. Those in a strip are much shorter.
std::vector<BV_list> borders_of(BV_ENTITY_t sheet, bool all_round) {
    const auto length = [](const BV_list& loop) { return BV_TOPOL_eval_mass_props(loop).amount; };
    const BV_list outline = DIEDES_UTILS_ask_outer_laminar_edges(sheet);
    std::vector<BV_list> loops = BV_BODY_find_laminar_edges(sheet);
    const bool is_ring = all_round && loops.size() == 2;
    std::erase_if(
        loops, [&](const BV_list& loop) { return loop != outline && !is_ring && length(loop) < length(outline) / 2; });
    return loops;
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
    const std::vector<BV_list> borders = borders_of(sheet, all_round);
    if (borders.empty() || (all_round && borders.size() < 2)) return {};

    const Strip strip(sheet, borders, tol * scale.to_kernel);
    std::vector<Middle> row;
    for (int i = 0; i < stations; ++i) {
        const double t = curve.parameter_at(curve.length() * (all_round ? i : i + 0.5) / stations);
        const auto here = strip.beside(curve.at(t).point * scale.to_kernel, curve.tangent(t));
        if (here && here->width >= min_width * scale.to_kernel) row.push_back(*here);
    }
    if (row.size() < enough * stations) return {};

    Points line = all_round ? Points{} : strip.ahead(row.front().point, -row.front().along);
    std::ranges::reverse(line);
    for (std::size_t i = 0; i < row.size(); ++i) {
        if (i > 0 || all_round)
            if (const auto corner = corner_between(i ? row[i - 1] : row.back(), row[i])) line.push_back(*corner);
        line.push_back(row[i].point);
    }
    if (all_round)
        line.push_back(line.front());
    else
        std::ranges::copy(strip.ahead(row.back().point, row.back().along), std::back_inserter(line));

    double length = 0;
    for (std::size_t i = 1; i < line.size(); ++i) length += distance(line[i - 1], line[i]);
    if (std::ranges::max(row, {}, &Middle::width).width > most * length) return {};
    for (Point3& p : line) p = p * scale.to_part;
    return line;
}
