// Sewing; when that fails, the outer envelope of the sheets is found face by face and sewn instead.
#include "weld/base/geometry/repair/sew.h"
#include "host/geometry/faces.h"
#include "host/geometry/tolerance.h"
#include "host/kernel/measure.h"
#include "host/math/angle.h"
#include "weld/base/geometry/attempt.h"
#include <algorithm>

namespace KYR::Weld {
namespace {
// A point of the face that is no farther from the sheet than need be: a long face is judged where it passes the sheet.
std::optional<Point3> point_beside(BV_ENTITY_t face, BV_span sheet, double tol) {
    const BV_oriented_box box = BV_TOPOL_find_nabox(sheet);
    const Point3 &lo = box.low, &hi = box.high;
    const double margin = 50 * tol;
    const Matrix3& a = box.axes;
    const Point3 base = box.origin + a.x * ((lo.x + hi.x) / 2) + a.y * ((lo.y + hi.y) / 2) + a.z * (lo.z - margin);
    const Owned piece(BV_FACE_make_sheet_body(face));
    Owned block(BV_BODY_create_solid_block(base, a.z, a.x, hi.x - lo.x + 2 * margin, hi.y - lo.y + 2 * margin,
                                           hi.z - lo.z + 2 * margin));
    const bool inside =
        Attempt([&] { return !BV_BODY_boolean_2(piece, block.get(), {.function = BV_intersect}).bodies.empty(); });
    const auto found = GEN_BVTPAD_GetPointAndNormalOnFace(inside ? BV_BODY_ask_faces(piece).at(0) : face);
    return found ? std::optional(found->point) : std::nullopt;
}

enum class Lies { free, behind, upon };
Lies place_of(BV_ENTITY_t face, const BV_list& sheet, double tol) {
    if (!BV_range(face, sheet, {2 * tol})) return Lies::free;
    const std::optional<Point3> p = point_beside(face, sheet, tol);
    if (!p) return Lies::free;
    const BV_range_r nearest = BV_range(sheet, *p);
    if (nearest.distance <= tol) return Lies::upon;
    const auto on = BVP_FACE_eval_closest_pt_normal_on_faces(sheet, *p);
    const BV_range_r contact = on ? BV_range(face, on->face, {2 * tol}) : BV_range_r{};
    if (!contact) return Lies::free;
    // What goes on smoothly beyond the border of a curved sheet falls away from it, but is not hidden by it.
    if (BV_range(BV_FACE_ask_edges(on->face), on->point, {tol}) &&
        VEC3_angle_with_sense(BVP_FACE_evaluate_normal(face, contact.a.point),
                              BVP_FACE_evaluate_normal(on->face, contact.b.point)) < TOLER_ask_angular_tol())
        return Lies::free;
    return dot(on->point - *p, on->normal) > 1e-6 * on->distance ? Lies::behind : Lies::free;
}

// The faces of each sheet that belong to the envelope. All are judged before any is left out.
std::vector<BV_list> envelope(BV_span sheets, double tol) {
    for (std::size_t i = 0; i < sheets.size(); ++i)
        for (std::size_t j = i + 1; j < sheets.size(); ++j)
            if (BV_range(sheets[i], sheets[j], {2 * tol}))
                Attempt([&] { return BV_BODY_imprint_body(sheets[i], sheets[j], {tol}); });
    std::vector<BV_list> faces, kept(sheets.size());
    for (const BV_ENTITY_t s : sheets) faces.push_back(BV_BODY_ask_faces(s));
    for (std::size_t i = 0; i < sheets.size(); ++i)
        for (const BV_ENTITY_t f : faces[i]) {
            bool keep = true;
            for (std::size_t j = 0; keep && j < sheets.size(); ++j) {
                if (i == j) continue;
                const Lies place = Attempt([&] { return place_of(f, faces[j], tol); }, Lies::behind);
                keep = place == Lies::free || (place == Lies::upon && i < j);
            }
            if (keep) kept[i].push_back(f);
        }
    return kept;
}

// Null when the pieces do not hang together.
BV_ENTITY_t sew_envelope(BV_span sheets, double tol, BV_SEW closed) {
    std::vector<BV_list> kept = envelope(sheets, tol);
    std::erase(kept, BV_list{});
    if (kept.empty()) return BV_ENTITY_null;
    if (kept.size() == 1) return BV_FACE_ask_body(kept[0][0]); // it hides all the others
    OwnedList pieces;
    for (const BV_list& faces : kept) pieces.add(BV_FACE_make_sheet_bodies(faces));
    if (!BV_BODY_sew_bodies(pieces, tol, closed).unsewn.empty()) return BV_ENTITY_null;
    BV_BODY_simplify_geom(pieces.get()[0]);
    return pieces.release()[0];
}

// Sheets that overlap can hang together by their borders. Then a face, or the end of one, lies upon another.
bool lies_double(BV_ENTITY_t body, double tol) {
    const std::vector<BV_list> borders = BV_BODY_find_laminar_edges(body);
    if (borders.empty()) return false;
    const BV_list faces = BV_BODY_ask_faces(body);
    const auto covered = [&](const Point3& p, const BV_list& own) {
        BV_list others;
        std::ranges::copy_if(faces, std::back_inserter(others), [&](auto f) { return !std::ranges::count(own, f); });
        return !others.empty() && BV_range(others, p, {tol});
    };
    for (const BV_ENTITY_t f : faces)
        if (const auto inside = GEN_BVTPAD_GetPointAndNormalOnFace(f); inside && covered(inside->point, {f}))
            return true;
    for (const BV_list& border : borders)
        for (const BV_ENTITY_t e : border)
            if (covered(BVP_EDGE_get_mid_point(e), BV_EDGE_ask_faces(e))) return true;
    return false;
}

BV_ENTITY_t sew_edge_to_edge(BV_span sheets, double tol, BV_SEW closed) {
    const BV_sew_r r = BV_BODY_sew_bodies(sheets, tol, closed);
    return r.unsewn.empty() && !lies_double(r.body, tol) ? r.body : BV_ENTITY_null;
}

} // namespace

SewFault SewSheets(OwnedList& given, double tol, BV_SEW closed) {
    if (given.get().size() < 2) return sewn;
    BV_list sheets;
    for (const BV_ENTITY_t s : given.get())
        if (BV_ENTITY_is(s) && !BV_BODY_ask_faces(s).empty() && !std::ranges::count(sheets, s)) sheets.push_back(s);
    if (sheets.empty()) return sheets_without_faces;
    for (const auto way : {sew_edge_to_edge, sew_envelope}) {
        UNDO_scope undo("SewBodies");
        const BV_ENTITY_t body = Attempt([&] { return way(sheets, tol, closed); }, BV_ENTITY_null);
        if (body == BV_ENTITY_null) continue;
        undo.keep();
        for (const BV_ENTITY_t s : given.release())
            if (s != body) BV_ENTITY_delete(s);
        given.add(body);
        return sewn;
    }
    return sheets_apart;
}
} // namespace KYR::Weld
