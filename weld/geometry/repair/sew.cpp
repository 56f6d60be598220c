// Sewing; when that fails, the outer envelope of the sheets is found face by face and sewn instead.
#include "weld/geometry/repair/sew.h"
#include "host/geometry/faces.h"
#include "host/kernel/measure.h"
#include "host/kernel/modify.h"
#include "host/system/error.h"
#include <algorithm>

namespace KYR::Weld {
namespace {
// A point of the face that is no farther from the sheet than need be: a long face is judged where it passes the sheet.
std::optional<Point3> point_beside(BV_ENTITY_t face, BV_span sheet, double tol) {
    const BV_oriented_box box = BV_TOPOL_find_nabox(sheet);
    const Point3 &lo = box.low, &hi = box.high;
    const double margin = 50 * tol;
    const Matrix3& a = box.axes;
    // The block surrounds the sheet with a margin on all sides. Its base lies one margin below the
    // box and its height has two added: z from 0 to 10 with a margin of 0.5 gives a base at -0.5
    // and a height of 11.
    const Point3 base = box.origin + a.x * ((lo.x + hi.x) / 2) + a.y * ((lo.y + hi.y) / 2) + a.z * (lo.z - margin);
    const Owned piece(BV_FACE_make_sheet_body(face));
    Owned block(BV_BODY_create_solid_block(base, a.z, a.x, hi.x - lo.x + 2 * margin, hi.y - lo.y + 2 * margin,
                                           hi.z - lo.z + 2 * margin));
    const BV_boolean_r cut = BV_BODY_boolean_2(piece, block.get(), {.function = BV_intersect});
    // When the cut fails or leaves nothing, the point is taken from the whole face instead.
    const bool inside = cut.status == BV_boolean_done && !cut.bodies.empty();
    const auto found = GEN_BVTPAD_GetPointAndNormalOnFace(inside ? BV_BODY_ask_faces(piece).at(0) : face);
    return found ? std::optional(found->point) : std::nullopt;
}

// How a face lies to another sheet: upon it within the tolerance, behind it on the side that its
// normal points away from, or free. What cannot be judged counts as free, so the face stays.
enum class Place { free, behind, upon };
Place place_of(BV_ENTITY_t face, const BV_list& sheet, double tol) {
    if (!BV_range(face, sheet, {2 * tol})) return Place::free;
    const std::optional<Point3> p = point_beside(face, sheet, tol);
    if (!p) return Place::free;
    const BV_range_r nearest = BV_range(sheet, *p);
    if (nearest.distance <= tol) return Place::upon;
    const auto on = BVP_FACE_eval_closest_pt_normal_on_faces(sheet, *p);
    // The verdict counts only if the part of the sheet nearest to the point also comes up to the
    // face itself.
    if (!on || !BV_range(face, on->face, {2 * tol})) return Place::free;
    // For a sheet at z = 0 with its normal upwards, a point at z = -1 gives 1 and is behind, one
    // at z = 1 gives -1 and is free.
    return dot(on->point - *p, on->normal) > 1e-6 * on->distance ? Place::behind : Place::free;
}

// The faces of each sheet that belong to the envelope. All are judged before any is left out.
std::vector<BV_list> envelope(BV_span sheets, double tol) {
    // All pairs are imprinted before the faces are collected, because imprinting divides faces and
    // a list made earlier would miss the new ones.
    for (std::size_t i = 0; i < sheets.size(); ++i)
        for (std::size_t j = i + 1; j < sheets.size(); ++j) BV_BODY_imprint_body(sheets[i], sheets[j], {tol});
    std::vector<BV_list> faces, kept(sheets.size());
    for (const BV_ENTITY_t s : sheets) faces.push_back(BV_BODY_ask_faces(s));
    for (std::size_t i = 0; i < sheets.size(); ++i)
        for (const BV_ENTITY_t f : faces[i]) {
            bool keep = true;
            for (std::size_t j = 0; keep && j < sheets.size(); ++j) {
                if (i == j) continue;
                const Place place = place_of(f, faces[j], tol);
                // Of faces that lie upon each other, the one from the earlier sheet stays: between
                // sheets 0 and 2, that of 0.
                keep = place == Place::free || (place == Place::upon && i < j);
            }
            if (keep) kept[i].push_back(f);
        }
    return kept;
}

SewFault sew_envelope(OwnedList& sheets, double tol) {
    OwnedList pieces;
    for (const BV_list& faces : envelope(sheets, tol))
        if (!faces.empty()) pieces.add(BV_FACE_make_sheet_bodies(faces));
    if (pieces.get().empty()) return sheets_without_faces;
    if (!BV_BODY_sew_bodies(pieces, tol).unsewn.empty()) return sheets_apart;
    BV_list all = pieces.release();
    BV_BODY_simplify_geom(all[0]);
    // The caller's list is replaced only once the sewing has succeeded, so a fault before this
    // leaves it as it was.
    sheets = OwnedList({all[0]});
    return sewn;
}

// Sheets that overlap can hang together by their borders. Then a face, or the end of one, lies upon another.
bool lies_double(BV_ENTITY_t body, double tol) {
    const BV_list faces = BV_BODY_ask_faces(body);
    const auto covered = [&](const Point3& p, const BV_list& own) {
        BV_list others;
        std::ranges::copy_if(faces, std::back_inserter(others), [&](auto f) { return !std::ranges::count(own, f); });
        return !others.empty() && BV_range(others, p, {tol});
    };
    for (const BV_ENTITY_t f : faces)
        if (const auto inside = GEN_BVTPAD_GetPointAndNormalOnFace(f); inside && covered(inside->point, {f}))
            return true;
    // The point inside a face can miss an overlap at its end, so the middle of each border edge is
    // tested too, against all faces but the edge's own.
    for (const BV_list& border : BV_BODY_find_laminar_edges(body))
        for (const BV_ENTITY_t e : border)
            if (covered(BVP_EDGE_get_mid_point(e), BV_EDGE_ask_faces(e))) return true;
    return false;
}

// Any result but sewn, which is 0, takes the kernel back to the mark; a kernel error counts as
// sheets_apart. The mark does not cover the OwnedList itself, so what is passed in may change that
// list only when it succeeds.
template <class F> SewFault or_as_before(const F& sew) {
    const BV_MARK_t mark = BV_MARK_create();
    SewFault fault = sheets_apart;
    try {
        fault = sew();
    } catch (const Error::Exception&) {
        if (!BV_ERROR_ask_last()) throw;
    }
    if (fault) BV_MARK_goto(mark);
    BV_MARK_delete(mark);
    return fault;
}
} // namespace

SewFault SewSheets(OwnedList& sheets, double tol) {
    if (sheets.get().size() < 2) return sewn;
    const SewFault direct = or_as_before([&] {
        if (!BV_BODY_sew_bodies(sheets, tol).unsewn.empty() || lies_double(sheets.get()[0], tol)) return sheets_apart;
        sheets = OwnedList({sheets.release()[0]});
        return sewn;
    });
    // The second attempt starts from the restored sheets, and its fault is the one that the caller
    // gets.
    return direct ? or_as_before([&] { return sew_envelope(sheets, tol); }) : sewn;
}
} // namespace KYR::Weld
