// The middle of the strip in which the primary faces overlap the secondary ones, beside a curve. Before and behind
// that, and where another branch of the overlap begins, it goes straight on.
#include "host/geometry/overlap.h"
#include "host/geometry/samples.h"
#include "weld/base/sheet/strip.h"
#include "weld/kinds/bead/data.h"
#include "weld/kinds/bead/faults.h"
#include <algorithm>

namespace KYR::Weld {
std::vector<Point3> BeadData::ComputeCenterline(tag_t curve) const {
    constexpr double any_gap = 1e8;
    const BV_list sides[] = {m_primary.get(), m_secondary.get()};
    const OwnedList sheets(WELDSHEET_create_overlap_sheets(reference_overlap, any_gap, sides));
    if (sheets.get().empty())
        ERROR_raise(Fault::no_bead_path, "The bead has no path: its primary and secondary faces do not overlap");
    // An opening right through a flange parts the overlap. What lies side by side has no single middle.
    struct Stretch {
        double from, to;
        std::vector<Point3> line;
    };
    std::vector<Stretch> stretches;
    const CurveEvaluator picked(curve);
    for (const BV_ENTITY_t sheet : sheets.get()) {
        std::vector<Point3> line =
            FILLWELD_compute_bead_centerline_points(curve, sheet, m_bead.tol, m_bead.scale.mm(2));
        if (line.empty()) continue;
        const auto way_to = [&picked](const Point3& p) {
            return picked.length(picked.first(), picked.closest(p).parameter);
        };
        stretches.push_back({way_to(line.front()), way_to(line.back()), std::move(line)});
    }
    std::ranges::sort(stretches, {}, &Stretch::from);
    const auto overlap = [this](const Stretch& a, const Stretch& b) { return b.from < a.to - m_bead.tol; };
    if (sheets.get().size() > 1 &&
        (stretches.empty() || std::ranges::adjacent_find(stretches, overlap) != stretches.end()))
        ERROR_raise(Fault::several_sheets,
                    "The faces of the bead overlap in several places: it has no single centre line");
    std::vector<Point3> whole;
    for (const Stretch& s : stretches) std::ranges::copy(s.line, std::back_inserter(whole));
    return FACETOPS_reduce_curve_sample(whole, {178, m_bead.scale.mm(1), m_bead.scale.mm(7.5)});
}
} // namespace KYR::Weld

// The border of the opening has the outer one beside it everywhere, which the outer one may not, as in wide corners.
// The row runs as the picked curve does.
static std::vector<KYR::Weld::Strip::Middle> round_the_opening(const KYR::Weld::Strip& ring,
                                                               const CurveEvaluator& picked, int places, double tol) {
    const auto [outer, opening] = ring.AskSides().value().edges;
    std::vector<KYR::Weld::Strip::Middle> row = ring.Along(CurveEvaluator(opening, tol), places, outer);
    if (row.empty()) return row;
    row.pop_back();
    const auto away = [start = picked.ends().start](const auto& m) { // it lies on either border
        return std::min(distance(m.point - m.across / 2, start), distance(m.point + m.across / 2, start));
    };
    std::ranges::rotate(row, std::ranges::min_element(row, {}, away));
    if (dot(row[0].along, picked.closest(row[0].point).tangent) < 0) std::ranges::reverse(row.begin() + 1, row.end());
    row.push_back(KYR::Weld::Strip::Middle(row[0]));
    return row;
}

// Of the curve the part that has the sheet beside it, as a share: a gap leaves short pieces of a strip.
static double share_beside(const CurveEvaluator& curve, BV_ENTITY_t sheet) {
    double from = curve.length(), to = 0;
    for (const BV_ENTITY_t edge : DIEDES_UTILS_ask_outer_laminar_edges(sheet))
        for (const Point3& p : CurveEvaluator(edge).equal_points(9)) {
            const double way = curve.length(curve.first(), curve.closest(p).parameter);
            from = std::min(from, way), to = std::max(to, way);
        }
    return std::max(0., to - from) / curve.length();
}

std::vector<Point3> FILLWELD_compute_bead_centerline_points(tag_t path, BV_ENTITY_t sheet, double tol,
                                                            double min_width) {
    using namespace KYR::Weld;
    constexpr int places = 200;
    constexpr double enough = 0.25; // of those beside the strip; a rounded end has fewer
    constexpr double most = 2;      // times as wide as long: the curve is an end of the strip
    const PART_scale scale = scale_of(path);
    const double metres = tol * scale.to_kernel;
    const CurveEvaluator picked(path);
    const OwnedList pieces(picked.curves(picked.first(), picked.last()));
    const CurveEvaluator curve(pieces, metres);
    const bool all_round = curve.closed(metres);
    const Strip strip(sheet, metres, all_round);
    if (all_round && !strip.IsRing()) return {};

    std::vector<Strip::Middle> row =
        all_round ? round_the_opening(strip, curve, places, metres) : strip.Along(curve, places);
    const auto width = [](const Strip::Middle& m) { return KYR::Math::length(m.across); };
    std::erase_if(row, [&](const Strip::Middle& m) { return width(m) < min_width * scale.to_kernel; });
    if (row.size() < std::max(2., enough * places * share_beside(curve, sheet))) return {};

    std::vector<Point3> line = all_round ? std::vector<Point3>{} : strip.Ahead(row.front().point, -row.front().along);
    std::ranges::reverse(line);
    for (const Strip::Middle& m : row) line.push_back(m.point);
    if (!all_round) std::ranges::copy(strip.Ahead(row.back().point, row.back().along), std::back_inserter(line));

    double length = 0;
    for (std::size_t i = 1; i < line.size(); ++i) length += distance(line[i - 1], line[i]);
    if (width(std::ranges::max(row, {}, width)) > most * length) return {};
    for (Point3& p : line) p = p * scale.to_part;
    return line;
}
