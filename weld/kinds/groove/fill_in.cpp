// The fillet's legs, toes and corners on the flanks of a groove.
#include "weld/kinds/groove/fill_in.h"
#include "host/geometry/join.h"
#include "host/kernel/measure.h"
#include "host/math/search.h"
#include "weld/base/geometry/cut_down.h"
#include "weld/kinds/fillet/toes.h"
#include "weld/kinds/groove/faults.h"
#include "weld/kinds/groove/flare_section.h"
#include <algorithm>

using namespace KYR::Weld;
using namespace KYR::Weld::Fillet;
using Groove::Construction;
using Groove::CurvePair;
using Groove::FlareSection;
using Groove::G1Piece;

namespace {
// ---- legs ---------------------------------------------------------------------------------------------------------

double depth_of(const GWELD_appl_data_s& groove) {
    // The record holds lengths in units of the part, and the geometry here is in those of the
    // kernel. Sections, legs and toes all start from this value.
    return groove.section.penetration_depth.value * groove.scale.to_kernel;
}
// Both depths go in as kernel lengths, with the scale beside them. A `deepest` of 0 stands for a
// place where no depth was found that would do.
[[noreturn]] void refuse_depth(const GWELD_appl_data_s& groove, double deepest) {
    throw Groove::TooDeep("The groove is deeper than the rounding beside it is high", deepest, depth_of(groove),
                          groove.scale);
}

// The section begins at the flank's edge along the joint, which need not touch the other flank.
PlateSection section_of(const GWELD_appl_data_s& groove, const Construction& c, int side, const Point3& near,
                        const Vector3& across) {
    // The edges of all pieces are searched, not just those of the piece at hand, so the section
    // begins at whichever edge lies nearest to the point.
    BV_list edges;
    for (const G1Piece& piece : c.pieces) std::ranges::copy(piece.edges[side], std::back_inserter(edges));
    const BV_range_r at = BV_range(edges, near);
    if (!at) refuse_depth(groove, 0);
    return {FaceFinder(c.side[side].sheet.get()), at.a.point, across,
            IntoFace(at.a.entity, BV_EDGE_ask_faces(at.a.entity)[0], at.a.point)};
}

// Both flanks are cut by the same plane, through the point on the bottom line and square to it.
// `across` is therefore the direction of the joint, which the preview hands on as such.
FlareSection section_at(const GWELD_appl_data_s& groove, const Construction& c, const CurveEvaluator& bottom,
                        double parameter) {
    const Point3 p = bottom.at(parameter).point;
    const Vector3 across = bottom.tangent(parameter);
    return {{section_of(groove, c, 0, p, across), section_of(groove, c, 1, p, across)},
            IsOneSided(groove.section.groove_shape),
            depth_of(groove)};
}

// Beside the end of a flank that has a corner, as that of a tube, the shorter one counts.
std::optional<CurveEvaluator> shorter_bottom(const Construction& c) {
    std::optional<CurveEvaluator> shorter;
    for (const int side : {0, 1}) {
        std::vector<CurveEvaluator> bottoms;
        for (const G1Piece& piece : c.pieces)
            for (const BV_ENTITY_t curve : piece.ordered[side].get()) bottoms.emplace_back(curve);
        if (bottoms.empty()) return {};
        // Both sides are measured from the pick on the first flank, so that the two lines compared
        // belong to the same stretch of the joint.
        const CurveEvaluator nearest =
            std::ranges::min(bottoms, {}, [&](const CurveEvaluator& b) { return b.closest(c.side[0].help).distance; });
        // The second flank's line wins only if it is shorter by more than `fine`; of two equal
        // ones that of the first flank stays.
        if (!shorter || nearest.length() < shorter->length() - fine) shorter = nearest;
    }
    return shorter;
}
// Where the first flank was picked.
std::optional<FlareSection> find_section(const GWELD_appl_data_s& groove, const Construction& c) {
    const auto bottom = shorter_bottom(c);
    if (!bottom) return {};
    // The section keeps a tenth of the length away from either end: on a line of 200, a pick at 5
    // gives a section at 20, and one at 195 gives 180.
    const double whole = bottom->length(),
                 at = bottom->length(bottom->first(), bottom->closest(c.side[0].help).parameter);
    return section_at(groove, c, *bottom, bottom->parameter_at(std::clamp(at, whole / 10, 0.9 * whole)));
}

// ---- toes ---------------------------------------------------------------------------------------------------------

using Toes = std::vector<std::vector<Rail>>; // of one piece on one flank: those beside each edge

// All of the flank but the faces along other pieces.
BV_list faces_of(const Construction& c, const G1Piece& piece, int side) {
    // Pieces are told apart by address, so `piece` has to be an element of c.pieces and not a
    // copy. With a copy, its own faces would land in `elsewhere`.
    BV_list here, elsewhere;
    for (const G1Piece& p : c.pieces)
        for (const BV_ENTITY_t e : p.edges[side])
            std::ranges::copy(BV_EDGE_ask_faces(e), std::back_inserter(&p == &piece ? here : elsewhere));
    return faces_for_toes(BV_BODY_ask_faces(c.side[side].sheet), here, elsewhere);
}

// Offsets the edges of one piece by the leg and sorts the results by the edge they came from. An
// edge may get several toes, or none where the flank has no room; its entry is then empty, and the
// callers have to reckon with that.
Toes lay_toes(const Construction& c, const G1Piece& piece, int side, double leg) {
    OwnedList edges, made;
    for (std::size_t j = 0; j < piece.edges[side].size(); ++j) {
        const BV_ENTITY_t e = piece.edges[side][j];
        const Vector3 along =
            CurveEvaluator(piece.ordered[side].get().at(j)).closest(BVP_EDGE_get_mid_point(e)).tangent;
        // An edge may run against its ordered curve. It is turned here so that the toes follow one
        // another along the joint, the end of one next to the start of the following, as
        // lead_together expects.
        edges.add(dot(along, BVP_EDGE_EvaluateTangentAtMidpoint(e)) > 0 ? BVP_EDGE_ask_curve(e)
                                                                        : BV_CURVE_make_curve_reversed(e));
    }
    Toes toes(piece.edges[side].size());
    for (const KYR::Join::OffsetCurve& o : KYR::Join::OffsetEdgesInSheet(faces_of(c, piece, side), edges, leg, false)) {
        made.add(o.curve);
        toes[o.source].emplace_back(CurveEvaluator(o.curve));
    }
    return toes;
}

// Closes the gap between the toes of two neighbouring pieces: both are cut back or led on to a
// common tip. Nothing changes if the toes meet already, or if either piece has none beside its
// outermost edge. The two must be different pieces, as both are written to.
void lead_together(Toes& before, Toes& after, const BV_list& flank) {
    if (before.empty() || after.empty() || before.back().empty() || after.front().empty()) return;
    std::vector<Rail>&last = before.back(), &first = after.front();
    if (distance(last.back().end(), first.front().start()) <= together) return;
    const Point3 tip = tip_between(last.back().end(), first.front().start(), flank);
    const Led in = lead_to(tip, last.back(), At::end, flank), out = lead_to(tip, first.front(), At::start, flank);
    // Both leads were worked out from the toes as they stood, so these may be replaced now. One
    // lead goes behind the last toe and the other before the first, which keeps the rails in order
    // along the joint.
    last.back() = in.rest;
    last.push_back(in.lead);
    first.front() = out.rest;
    first.insert(first.begin(), out.lead);
}

std::vector<Toes> lay_toes(const Construction& c, int side, double leg) {
    std::vector<Toes> all;
    for (const G1Piece& piece : c.pieces) all.push_back(lay_toes(c, piece, side, leg));
    const std::size_t n = all.size();
    // Of three pieces, an open groove joins 0 to 1 and 1 to 2. If both flanks are closed it starts
    // with 2 to 0 as well. A single piece is left alone, or it would be joined to itself.
    for (std::size_t i = c.side[0].closed && c.side[1].closed ? 0 : 1; n > 1 && i < n; ++i)
        lead_together(all[(i + n - 1) % n], all[i], BV_BODY_ask_faces(c.side[side].sheet));
    return all;
}

// ---- caps ---------------------------------------------------------------------------------------------------------

std::optional<CurveEvaluator> joined(std::span<const Rail> rails) {
    // Empty if the rails, within `fine`, make more than one chain or none at all.
    OwnedList curves;
    for (const Rail& r : rails) curves.add(r.curves());
    if (DFM_sort_bv_edges(curves, fine).size() != 1) return {};
    return CurveEvaluator(curves, fine);
}
CurveEvaluator one_line(std::span<const Rail> rails) {
    if (const std::optional<CurveEvaluator> line = joined(rails)) return *line;
    ERROR_raise(
        Fault::edges_not_one_line,
        ERROR_for_log("FILLWELD_create_fillin_cap_primary: Could not combine multiple curves into a single piece."));
}
// Cuts the ring at the parameter and puts the later part first: a ring from 0 to 10 cut at 3 runs
// from 3 to 10 and on from 0 to 3.
CurveEvaluator starting_at(const CurveEvaluator& ring, double parameter) {
    const Rail whole(ring);
    return one_line(std::array{whole.part(parameter, whole.to()), whole.part(whole.from(), parameter)});
}

// One index serves both flanks, so they must have equally many edges;
// FILLWELD_create_groove_fillin_curves sees to that. An edge without a toe on either flank gets no
// pair, and it is an error only if none is left.
std::vector<CurvePair> pair_for_each_edge(const G1Piece& piece, const std::array<const Toes*, 2>& toes) {
    std::vector<CurvePair> pairs;
    for (std::size_t j = 0; j < piece.edges[0].size(); ++j) {
        if ((*toes[0])[j].empty() || (*toes[1])[j].empty()) continue;
        CurvePair& pair = pairs.emplace_back();
        for (const int side : {0, 1}) {
            pair.top.rail.push_back(one_line((*toes[side])[j]));
            pair.bottom.rail.emplace_back(piece.ordered[side].get()[j]);
        }
    }
    if (pairs.empty())
        ERROR_raise(Fault::plate_too_narrow,
                    ERROR_for_log("FILLWELD_create_fillin_cap_primary: Could not offset intersection curves"));
    return pairs;
}

// Strings all toes of a flank together into one rail, and the edges below them into another. An
// edge without a toe is left out of both, so that the cap at the bottom does not reach further
// than the one at the top.
CurvePair one_pair(const Construction& c, const G1Piece& piece, const std::array<const Toes*, 2>& toes) {
    CurvePair pair;
    for (const int side : {0, 1}) {
        std::vector<Rail> top, bottom;
        for (std::size_t j = 0; j < toes[side]->size(); ++j) {
            // If the first toe falls into two parts, its last part is kept, which touches the
            // second toe; of the last toe it is the first part. A toe in the middle is taken
            // whole, and one_line then raises if a gap remains.
            std::span<const Rail> beside = (*toes[side])[j];
            if (beside.empty()) continue;
            // Of a toe that falls apart at an end of the piece, the part next to the others counts.
            if (!joined(beside) && (top.empty() || j + 1 == toes[side]->size()))
                beside = top.empty() ? beside.last(1) : beside.first(1);
            top.insert(top.end(), beside.begin(), beside.end());
            bottom.emplace_back(CurveEvaluator(piece.ordered[side].get()[j]));
        }
        if (top.empty())
            ERROR_raise(Fault::edges_not_one_line,
                        ERROR_for_log("FILLWELD_create_fillin_cap_primary: No offset curves exists."));
        CurveEvaluator toe = one_line(top), root = one_line(bottom);

        // These are still the pairs from before, as the caller puts the new ones in place only
        // after all pieces are done.
        const std::vector<CurvePair>& old = c.pieces[0].pairs;
        if (c.side[side].closed && c.pieces.size() == 1 && !old.empty() && !old[0].sample.points[side].empty()) {
            const Point3& seam = old[0].sample.points[side][0];
            // The plane through the old seam may cut a ring in several places, on its far side
            // too, so the cut nearest to the seam is taken. The bottom line needs no plane; its
            // closest point to the seam will do.
            const std::vector<CurveHit> cuts = toe.cut(seam, old[0].sample.tangents[side][0], 1e-7);
            if (cuts.empty() || !toe.closed(fine))
                ERROR_raise(
                    Fault::no_start_in_closed_groove,
                    ERROR_for_log("FILLWELD_create_gweld_cap_info: Cannot find new start point for single curve."));
            toe = starting_at(toe, std::ranges::min(cuts, {}, &CurveHit::distance).parameter);
            root = starting_at(root, root.closest(seam).parameter);
        }
        pair.top.rail.push_back(toe);
        pair.bottom.rail.push_back(root);
    }
    return pair;
}
} // namespace

// Finds the legs that give the wanted depth in one section, then lays toes at those distances all
// along both flanks, and pairs them with the edges.
void FILLWELD_create_groove_fillin_curves(const GWELD_appl_data_s& groove, Construction& c) {
    const double depth = depth_of(groove);
    const std::optional<FlareSection> section = find_section(groove, c);
    auto legs = section ? section->legs(depth) : std::nullopt;
    if (!legs) { // a groove may end right at the top of a rounding, which is no more exact than that
        const double deepest = section ? section->deepest(depth) : 0;
        // If the flanks fall short of the depth by less than `fine`, the legs are those of the
        // deepest groove they allow. The depth in the record does not change.
        if (deepest > depth - fine) legs = section->legs(deepest);
        if (!legs) refuse_depth(groove, deepest);
    }
    const std::array toes{lay_toes(c, 0, (*legs)[0]), lay_toes(c, 1, (*legs)[1])};
    std::vector<std::vector<CurvePair>> pairs;
    bool single = false;
    for (std::size_t i = 0; i < c.pieces.size(); ++i) {
        const G1Piece& piece = c.pieces[i];
        const std::array own{&toes[0][i], &toes[1][i]};
        // Once set, this holds for the later pieces too: if the second of three pieces has 3 edges
        // on one flank and 2 on the other, the first may have a pair for each edge, while the
        // second and third get one each.
        single = single || piece.pairs.size() == 1 || piece.edges[0].size() != piece.edges[1].size();
        pairs.push_back(single ? std::vector{one_pair(c, piece, own)} : pair_for_each_edge(piece, own));
    }
    // A loop of its own, since any of the steps above may raise. Until here nothing in the
    // construction has been changed.
    for (std::size_t i = 0; i < pairs.size(); ++i) c.pieces[i].pairs = std::move(pairs[i]);
}

// Unlike the build, this does not refuse a depth for which there are no legs; it gives back an
// empty preview.
FILLWELD_fillin_preview FILLWELD_ask_groove_fillin_preview(const GWELD_appl_data_s& groove, const Construction& c) {
    const std::optional<FlareSection> section = find_section(groove, c);
    const auto legs = section ? section->legs(depth_of(groove)) : std::nullopt;
    if (!legs) return {};
    return {leg_curves(section->flanks(), *legs), section->flanks()[0].across()};
}

// Searches upwards from the depth in the record, so the answer is not below that depth even if
// less would do for the width. Without a section every depth counts as enough, and the depth comes
// back as it was.
double FILLWELD_ask_groove_depth_for_width(const GWELD_appl_data_s& groove, const Construction& c, double width) {
    const double to_kernel = groove.scale.to_kernel;
    const std::optional<FlareSection> section = find_section(groove, c);
    const auto is_enough = [&](double depth) { return !section || section->width(depth) >= width * to_kernel; };
    double less = depth_of(groove), more = less;
    while (!is_enough(more)) less = std::exchange(more, 1.5 * more);
    // `less` is too shallow and `more` is enough, and each step halves the distance. From a depth
    // of 4 the loop above goes to 6 and 9; if 9 is enough, the search is between 6 and 9, and 20
    // halvings leave about 0.000003.
    for (int i = 0; i < 20; ++i) (is_enough((less + more) / 2) ? more : less) = (less + more) / 2;
    return less / to_kernel;
}
