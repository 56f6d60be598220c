// The paths of a bead become one curve: each between its limits, in the order in which they lie, with bridges between.
#include "host/builder/on_path_dim.h"
#include "host/geometry/samples.h"
#include "weld/kinds/bead/faults.h"
#include "weld/kinds/bead/samples.h"
#include <algorithm>

namespace KYR::Weld {
using namespace Bead;

using OnPath = std::unique_ptr<OnPathDimBuilder, decltype(&OM::destroy)>;
static OnPath on_path(const Bead::Place& place, tag_t path, bool from_end) {
    OnPath built(OnPathDimBuilderFactory::ByUnit(place.value, path, from_end), OM::destroy);
    built->SetPoint(place.point);
    return built;
}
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
    if (std::max(start, end) <= tol) return ScratchCurve(GEN_BVTPAD_curve_copy(laid));
    const CurveEvaluator curve(laid);
    if (start + end + tol > curve.length()) return {};
    Point3 from = curve.at(curve.parameter_at(start)).point,
           to = curve.at(curve.parameter_at(curve.length() - end)).point;
    if (path.end_to_start && curve.closed(tol)) std::swap(from, to);
    return ScratchCurve(DIE_ADD_trim_curve_to_pts(laid, from, to, tol));
}

// The first piece keeps its direction. The chain grows at either end by the piece that is nearest.
static ScratchCurves in_a_row(ScratchCurves pieces) {
    ScratchCurves row;
    row.push_back(std::move(pieces.front()));
    pieces.erase(pieces.begin());
    while (!pieces.empty()) {
        const Point3 head = SWEEP_extract_end_pts(row.front())[0], tail = SWEEP_extract_end_pts(row.back())[1];
        struct {
            double gap = 1e300;
            ScratchCurves::iterator piece;
            bool behind = true, turned = false;
        } best;
        for (auto piece = pieces.begin(); piece != pieces.end(); ++piece) {
            const auto ends = SWEEP_extract_end_pts(*piece);
            for (const bool behind : {true, false})
                for (const bool turned : {false, true})
                    if (const double gap = distance(behind ? tail : head, ends[behind == turned]);
                        gap < best.gap - 1e-9)
                        best = {gap, piece, behind, turned};
        }
        if (best.turned) CURVE_reverse(*best.piece);
        row.insert(best.behind ? row.end() : row.begin(), std::move(*best.piece));
        pieces.erase(best.piece);
    }
    return row;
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
    const Slope slopes[] = {{0, first.tangent}, {static_cast<int>(points.size()) - 1, last.tangent}};
    return ScratchCurve(BCRVFIT_thru_pts_slopes(points, slopes));
}

BeadData::Preview BeadData::CombinePreviewPath(std::span<const tag_t> laid_paths) const {
    const double tol = m_bead.tol;
    Preview preview;
    ScratchCurves pieces;
    for (std::size_t i = 0; i < laid_paths.size(); ++i)
        if (ScratchCurve piece = within_limits(m_bead.paths[i], laid_paths[i], tol))
            pieces.push_back(std::move(piece));
        else
            ++preview.used_up;
    if (pieces.empty()) return preview;

    ScratchCurves chain;
    for (ScratchCurve& piece : in_a_row(std::move(pieces))) {
        if (!chain.empty() && distance(SWEEP_extract_end_pts(chain.back())[1], SWEEP_extract_end_pts(piece)[0]) > tol)
            chain.push_back(Bridge(chain.back(), piece));
        chain.push_back(std::move(piece));
    }
    preview.curve = ScratchCurve(GEN_BVTPAD_combine_curves(TagsOf(chain), join_any, tol).curve);
    if (!preview.curve) ERROR_raise(Fault::no_bead_path, "The paths of the bead cannot be joined into one");
    return preview;
}
} // namespace KYR::Weld
