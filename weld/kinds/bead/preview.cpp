// The paths of a bead become one curve: each between its limits, in the order in which they lie, with bridges between.
#include "host/builder/on_path_dim.h"
#include "host/geometry/samples.h"
#include "weld/kinds/bead/faults.h"
#include "weld/kinds/bead/samples.h"
#include <algorithm>

namespace KYR::Weld {
using namespace Bead;

using OnPath = std::unique_ptr<OnPathDimBuilder, decltype(&OM::destroy)>;
// Joins the laid paths of a bead into one preview curve. CombinePreviewPath cuts each path with
// within_limits, lets in_a_row order and turn the pieces, closes gaps wider than the tolerance
// with Bridge and combines the chain. ExtendedEnds puts the picked curves through in_a_row as
// well, to learn which ends lie at the outside of the way. DistanceOf and WriteDistanceOfPoint
// each build an object through on_path for a single use, and its pointer destroys it through
// OM::destroy.
static OnPath on_path(const Bead::Place& place, tag_t path, bool from_end) {
    OnPath built(OnPathDimBuilderFactory::ByUnit(place.value, path, from_end), OM::destroy);
    built->SetPoint(place.point);
    return built;
}
// A place without a value counts as 0, so the path is not cut there.
double Bead::DistanceOf(const Bead::Place& place, tag_t path, bool from_end) {
    return place.value ? on_path(place, path, from_end)->AskValue() : 0;
}
void Bead::WriteDistanceOfPoint(const Bead::Place& place, tag_t path, bool from_end) {
    if (place.value) on_path(place, path, from_end)->Update();
}

// Null when they leave nothing.
static ScratchCurve within_limits(const Path& path, tag_t laid, double tol) {
    const double start = DistanceOf(path.start, laid, false), end = DistanceOf(path.end, laid, true);
    if (!(std::min(start, end) >= -tol))
        ERROR_raise(Fault::no_bead_path, "A bead cannot begin before its path or end behind it: a limit is negative");
    // A copy, because CombinePreviewPath may reverse the piece, and the laid path must not turn
    // with it.
    if (std::max(start, end) <= tol) return ScratchCurve(GEN_BVTPAD_curve_copy(laid));
    const CurveEvaluator curve(laid);
    // On a path of 100, limits of 60 and 40 leave nothing, while 60 and 30 leave the stretch from
    // 60 to 70: the end limit is measured back from the far end.
    if (start + end + tol > curve.length()) return {};
    Point3 from = curve.at(curve.parameter_at(start)).point,
           to = curve.at(curve.parameter_at(curve.length() - end)).point;
    // Two points on a closed curve bound two stretches; swapping them asks for the other one.
    if (path.end_to_start && curve.closed(tol)) std::swap(from, to);
    return ScratchCurve(DIE_ADD_trim_curve_to_pts(laid, from, to, tol));
}

// The first piece keeps its direction. The chain grows at either end by the piece that is nearest.
static std::vector<ChainLink> in_a_row(const std::vector<std::array<Point3, 2>>& pieces) {
    std::vector<ChainLink> row{{0, false}};
    const auto end_of = [&](const ChainLink& link, bool behind) {
        // Index 0 is the start of a piece and 1 its end. For a reversed link the two change
        // places: its end behind is entry 0.
        return pieces[static_cast<std::size_t>(link.index)][behind != link.reversed];
    };
    // Pieces from 0 to 10, from 30 to 20 and from 12 to 18 on a line give the first, then the
    // third at a gap of 2, then the second, turned, again at a gap of 2.
    while (row.size() < pieces.size()) {
        struct {
            double gap = 1e300;
            ChainLink link{};
            bool behind = true;
        } best;
        for (int i = 0; i < static_cast<int>(pieces.size()); ++i)
            for (const bool behind : {true, false})
                for (const bool turned : {false, true}) {
                    const ChainLink link{i, turned};
                    const double gap =
                        distance(end_of(behind ? row.back() : row.front(), behind), end_of(link, !behind));
                    // The small margin lets the earlier candidate win a tie: the lower index,
                    // behind before in front, unturned before turned. A closed piece, whose ends
                    // coincide, therefore stays unturned.
                    if (gap < best.gap - 1e-9 && !std::ranges::count(row, i, &ChainLink::index))
                        best = {gap, link, behind};
                }
        row.insert(best.behind ? row.end() : row.begin(), best.link);
    }
    return row;
}

// Only the two ends of the whole way are extended.
BeadData::Ends BeadData::ExtendedEnds(const Path& path) const {
    if (!m_bead.extend_to_boundary || m_bead.paths.size() < 2)
        return {m_bead.extend_to_boundary, m_bead.extend_to_boundary};
    std::vector<std::array<Point3, 2>> picked;
    std::optional<int> own;
    for (const Path& other : m_bead.paths)
        if (const ScratchCurve curve = PickedCurve(other)) {
            // Paths that give no curve are skipped, so `own` counts among the picked curves and
            // not among the paths of the bead.
            if (other.section == path.section) own = static_cast<int>(picked.size());
            picked.push_back(SWEEP_extract_end_pts(curve));
        }
    if (!own) return {};
    const std::vector<ChainLink> row = in_a_row(picked);
    const ChainLink first = row.front(), last = row.back();
    const auto is = [&](const ChainLink& link, bool reversed) {
        return link.index == *own && link.reversed == reversed;
    };
    // If the path is turned and comes first in the row, the way begins at its end, so the end is
    // extended and not the start. A path in the middle gets neither.
    return {is(first, false) || is(last, true), is(last, false) || is(first, true)};
}

// A bridge follows the faces, as high above them as the two paths are; where there are none it spans the gap.
ScratchCurve BeadData::Bridge(tag_t from, tag_t to) const {
    ScratchCurve free(Join::CreateBridgeCurve(from, to));
    if (m_bead.location == Location::InSpace) return free;
    const Samples samples = SamplesOf(free);
    const auto height = [this](const Point3& p) {
        const Faces::Foot foot = Ground().foot_of(p);
        return dot(p - foot.point, foot.normal);
    };
    const Sample &first = samples.front(), &last = samples.back();
    const double start = height(first.point), end = height(last.point);
    std::vector<Point3> points{first.point};
    for (std::size_t i = 1; i + 1 < samples.size(); ++i)
        if (const Faces::Foot foot = Ground().foot_of(samples[i].point); foot.under)
            points.push_back(foot.point + foot.normal * std::lerp(start, end, double(i) / double(samples.size() - 1)));
    points.push_back(last.point);
    // The tangents of the free bridge are kept at both ends, so that the fitted one leaves and
    // meets the paths in the same directions. The last index can be taken only now that all points
    // are in.
    const Slope slopes[] = {{0, first.tangent}, {static_cast<int>(points.size()) - 1, last.tangent}};
    return ScratchCurve(BCRVFIT_thru_pts_slopes(points, slopes));
}

BeadData::Preview BeadData::CombinePreviewPath(std::span<const tag_t> laid_paths) const {
    const double tol = m_bead.tol;
    Preview preview;
    ScratchCurves pieces;
    // Each laid path takes its limits from the bead's path at the same index, so the two lists
    // must be in the same order.
    for (std::size_t i = 0; i < laid_paths.size(); ++i)
        if (ScratchCurve piece = within_limits(m_bead.paths[i], laid_paths[i], tol))
            pieces.push_back(std::move(piece));
        else
            ++preview.used_up;
    if (pieces.empty()) return preview;

    ScratchCurves chain;
    for (const auto& [place, reversed] : in_a_row(each(pieces, SWEEP_extract_end_pts))) {
        ScratchCurve& piece = pieces[static_cast<std::size_t>(place)];
        // Turned before the gap is measured, since the test below takes the end of the last piece
        // and the start of this one.
        if (reversed) CURVE_reverse(piece);
        if (!chain.empty() && distance(SWEEP_extract_end_pts(chain.back())[1], SWEEP_extract_end_pts(piece)[0]) > tol)
            chain.push_back(Bridge(chain.back(), piece));
        chain.push_back(std::move(piece));
    }
    preview.curve = ScratchCurve(GEN_BVTPAD_combine_curves(TagsOf(chain), join_any, tol).curve);
    if (!preview.curve) ERROR_raise(Fault::no_bead_path, "The paths of the bead cannot be joined into one");
    return preview;
}
} // namespace KYR::Weld
