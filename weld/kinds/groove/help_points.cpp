// Where the plates were picked, and where the weld has come to lie since.
//
// A pick is kept as a share of its face, and slips when that grows. A weld that has several places in its joint also
// remembers what doesn't slip: the edge along which it runs, or how far round its bar it lies, and which way it looks.
#include "host/kernel/curve.h"
#include "host/kernel/measure.h"
#include "host/kernel/surface_axis.h"
#include "host/kernel/topology.h"
#include "host/math/unit.h"
#include "host/part/body.h"
#include "host/part/entity_form.h"
#include "host/part/xform.h"
#include "weld/base/geometry/seeds.h"
#include "weld/base/plates/placed_faces.h"
#include "weld/kinds/groove/create.h"
#include "weld/kinds/groove/feature.h"
#include "weld/kinds/groove/joint.h"
#include <algorithm>
#include <numeric>

using namespace KYR;
using namespace KYR::Weld;
using P = WeldGrooveBCParms;

static std::optional<Point3> nearest_to_other(const GWELD_appl_data_s& groove, const GWELD_data_set_s& set) {
    const auto *own = OM::find_as<SC_collector>(set.faces),
               *others =
                   OM::find_as<SC_collector>((&set == &groove.first_set ? groove.second_set : groove.first_set).faces);
    if (groove.number_of_face_sets < 2 || !own || !others) return {};
    const PlacedFaces faces = PlaceFaces(own), beside = PlaceFaces(others);
    const BV_range_r nearest = BV_range(faces.faces(), beside.faces());
    return nearest ? std::optional(nearest.a.point * groove.scale.to_part) : std::nullopt;
}
static PointNormal place_on(const SC_entity& face, double u_share, double v_share) {
    const auto [u, v] = BV_FACE_find_uvbox(PX_ask_ptag_of_ky_eid(face.entity));
    const FaceProps at =
        MODL_ask_face_props(face.entity, std::lerp(u.low, u.high, u_share), std::lerp(v.low, v.high, v_share));
    const Matrix4 place = XFORM_ask_xform(face.xform);
    return {apply(place, at.point), unit(apply(place, at.normal))};
}

static std::array<double, 4> picks_of(const GWELD_appl_data_s& r) {
    return {r.first_set.help_u, r.first_set.help_v, r.second_set.help_u, r.second_set.help_v};
}

static void go_to(GWELD_appl_data_s& groove, const Point3& place, double reach = HUGE_VAL) {
    const std::array sets{&groove.first_set, &groove.second_set};
    const std::array beside{NearestSeed(sets[0]->faces, place), NearestSeed(sets[1]->faces, place)};
    for (const auto& seed : beside)
        if (seed && distance(seed->point, place) > reach) return;
    for (const std::size_t side : {0, 1})
        if (!beside[side]) // its plate is gone; one that comes back is picked there
            sets[side]->help_point = place;
        else {
            sets[side]->help_point = beside[side]->point;
            sets[side]->normal = sets[side]->normal_reversed ? -beside[side]->normal : beside[side]->normal;
        }
}

// Which way a bar looks where the weld lies, and where it touches the other plate.
using Looks = std::array<Vector3, 2>;
static Looks looks_of(const GWELD_appl_data_s& groove, const GWELD_data_set_s& set, const Point3& at_weld) {
    const auto seed = NearestSeed(set.faces, at_weld);
    const auto touching = nearest_to_other(groove, set);
    const auto contact = touching ? NearestSeed(set.faces, *touching) : std::nullopt;
    return {seed ? seed->normal : Vector3{}, contact ? contact->normal : Vector3{}};
}
// A new release may have its seam elsewhere, from which the share counts. Unless the bar was turned, the weld still
// looks the same way.
static std::optional<Point3> place_looking(const SC_entity& bar, const Point3& by_share, const Looks& then,
                                           const Looks& now) {
    constexpr double same = 0.996; // cosine of 5 degrees
    const auto axis = BV_FACE_ask_axis(PX_ask_ptag_of_ky_eid(bar.entity));
    if (!axis || dot(then[1], now[1]) < same || dot(then[0], now[0]) > same) return {};
    const double to_part = scale_of(bar.entity).to_part;
    const Matrix4 place = XFORM_ask_xform(bar.xform);
    const Point3 origin = apply(place, axis->point * to_part);
    const Vector3 along = unit(apply(place, axis->direction)), out = square_to(along, then[0]);
    const Point3 foot = origin + along * dot(by_share - origin, along);
    return foot + out * distance(by_share, foot);
}

struct OwnEdge {
    CurveEvaluator line;
    Matrix4 place;
};
// One edge of a plate may run beside several of the other, and on beyond them.
static Point3 middle_of_shared(const OwnEdge& a, const OwnEdge& b) {
    const CurveEnds ends = b.line.ends();
    if (distance(ends.start, ends.end) < fine) return apply(a.place, a.line.at_share(0.5).point);
    const Matrix4 to_a = concat_matrices(inverse(a.place), b.place);
    const auto beside = [&](const Point3& end) { return a.line.closest(apply(to_a, end)).parameter; };
    return apply(a.place, a.line.at(std::midpoint(beside(ends.start), beside(ends.end))).point);
}

// Unless the plates were picked anew. Welds of older parts know no more than where they have been until now.
static void go_to_own_places(GWELD_appl_data_s& groove) {
    const auto* parms = parms_of<P>(groove.frec);
    if (!parms) return;
    const std::vector<double> kept = parms->Remembered(P::own_shares);
    const BV_ENTITY_t body = PX_ask_ptag_of_ky_eid(FREC_ask_body_eid(*groove.frec));
    if (kept.empty() && body != BV_ENTITY_null)
        go_to(groove, BV_TOPOL_eval_mass_props(body).centre * groove.scale.to_part,
              groove.section.penetration_depth.value);
    if (kept.size() < 8 || !std::ranges::equal(picks_of(groove), std::span(kept).first(4))) return;
    std::optional<Point3> there;
    std::vector<OwnEdge> edges;
    const std::array sets{&groove.first_set, &groove.second_set};
    for (const std::size_t side : {0, 1}) {
        const tag_t own = parms->GetSingleDieDesItems<ItemKind::FaceRef>(P::own_places, static_cast<int>(side));
        const auto* picked = OM::find_as<SC_collector>(sets[side]->faces);
        std::vector<SC_entity> faces = own && picked ? picked->AskEntities() : std::vector<SC_entity>{};
        for (std::size_t i = 0, n = faces.size(); i < n; ++i) faces.push_back(BehindLink(faces[i]));
        const auto face = std::ranges::find_if(
            faces, [&](const SC_entity& f) { return ES_solid_ask_body(f.entity) == ES_solid_ask_body(own); });
        if (face == faces.end()) continue;
        if (es0017(own) != EntityForm::edge) {
            there = place_on({own, face->xform}, kept[4 + 2 * side], kept[5 + 2 * side]).point;
            const auto k = kept.begin() + 8 + 6 * static_cast<int>(side);
            if (kept.size() == 20)
                there = place_looking({own, face->xform}, *there, {Vector3{k[0], k[1], k[2]}, {k[3], k[4], k[5]}},
                                      looks_of(groove, *sets[side], *there))
                            .value_or(*there);
        } else
            edges.push_back({CurveEvaluator(own), XFORM_ask_xform(face->xform)});
    }
    std::ranges::sort(edges, {}, [](const OwnEdge& e) { return e.line.length(); });
    if (!edges.empty()) there = middle_of_shared(edges.front(), edges.back());
    if (there) go_to(groove, *there);
}

static tag_t edge_at(const std::vector<SC_entity>& faces, const Point3& in_metres) {
    for (const SC_entity& f : faces)
        for (const BV_ENTITY_t edge : BV_FACE_ask_edges(PX_ask_ptag_of_ky_eid(f.entity)))
            if (BV_range(BV_list{edge}, apply(inverse(XFORM_ask_place(f.xform)), in_metres), {fine}))
                return pxlook(edge);
    return 0;
}

void Groove::KeepOwnPlaces(const GWELD_appl_data_s& groove, const Joint& joint) {
    auto& parms = *parms_of<P>(groove.frec);
    const std::array picks = picks_of(groove);
    std::vector<double> shares(picks.begin(), picks.end());
    std::vector<double> looks;
    const std::array sets{&groove.first_set, &groove.second_set};
    const G1Piece& piece = joint.sides().pieces[joint.sides().pieces.size() / 2];
    for (const std::size_t side : {0, 1}) {
        tag_t own = 0;
        GWELD_data_set_s place = *sets[side];
        if (!IsFlared(groove.section.groove_shape)) {
            if (const BV_list& edges = piece.edges[side]; !edges.empty())
                own = edge_at(joint.sides().side[side].tops, BVP_EDGE_get_mid_point(edges[edges.size() / 2]));
        } else if (groove.number_of_face_sets > 1) {
            GWELD_set_help_point(place, joint.sides().side[side].help * groove.scale.to_part);
            const BV_ENTITY_t surface = BV_FACE_ask_surf(PX_ask_ptag_of_ky_eid(place.seed_face));
            if (BV_ENTITY_ask_class(surface) != BV_CLASS::plane) own = place.seed_face;
            BV_ENTITY_delete(surface);
        }
        shares.insert(shares.end(), {place.help_u, place.help_v});
        if (IsFlared(groove.section.groove_shape))
            for (const Vector3& way : looks_of(groove, *sets[side], place.help_point))
                looks.insert(looks.end(), {way.x, way.y, way.z});
        if (own != parms.GetSingleDieDesItems<ItemKind::FaceRef>(P::own_places, static_cast<int>(side)))
            parms.SetSingleDieDesItems<ItemKind::FaceRef>(P::own_places, static_cast<int>(side), own);
    }
    shares.insert(shares.end(), looks.begin(), looks.end());
    parms.Remember(P::own_shares, shares);
}

void GWELD_evaluate_help_points(GWELD_appl_data_s& groove) {
    for (GWELD_data_set_s* set : {&groove.first_set, &groove.second_set}) {
        const auto* picked = OM::find_as<SC_collector>(set->faces);
        const std::vector<SC_entity> faces = picked ? picked->AskEntities() : std::vector<SC_entity>{};
        auto face = std::ranges::find(faces, set->seed_face, &SC_entity::entity);
        if (face == faces.end()) {
            // Of the pieces of a face that another groove has parted, the weld lies on the one beside the other plate.
            const auto beside = faces.size() > 1 ? nearest_to_other(groove, *set) : std::nullopt;
            const std::optional<Seed> first = beside ? NearestSeed(set->faces, *beside) : FirstSeed(set->faces);
            if (!first) continue;
            GWELD_set_help_point(*set, first->point);
            face = std::ranges::find(faces, set->seed_face, &SC_entity::entity);
        }
        const PointNormal at = place_on(*face, set->help_u, set->help_v);
        set->help_point = at.point;
        set->normal = set->normal_reversed ? -at.normal : at.normal;
    }
    go_to_own_places(groove);
}
void GWELD_set_help_point(GWELD_data_set_s& set, const Point3& point) {
    const std::optional<Seed> seed = NearestSeed(set.faces, point);
    if (!seed) return;
    const auto [u, v] = BV_FACE_find_uvbox(PX_ask_ptag_of_ky_eid(seed->face));
    const auto share = [](const BV_interval& i, double t) {
        return std::clamp((t - i.low) / (i.high - i.low), 0., 1.);
    };
    set.seed_face = seed->face;
    set.help_u = share(u, seed->parameters[0]);
    set.help_v = share(v, seed->parameters[1]);
    set.help_point = seed->point;
}
