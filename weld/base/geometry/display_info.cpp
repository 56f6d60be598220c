// Display information on the faces of welds.
#include "weld/base/geometry/display_info.h"
#include "host/geometry/curve.h"
#include "host/kernel/measure.h"
#include "host/kernel/topology.h"
#include "host/part/body.h"
#include <algorithm>

static int definition() {
    static const int def = BV_ATTDEF_create({"KYR/FILLWELD_display_info_face", BV_CLASS::face, BV_FIELD::doubles});
    return def;
}

void FILLWELD_set_display_info(BV_ENTITY_t entity, FILLWELD_flow_t flow, FILLWELD_face_type_t type) {
    const bool known = type >= FILLWELD_face_type_t::weld && type <= FILLWELD_face_type_t::end_at_path_end;
    const double values[] = {flow == FILLWELD_flow_t::u ? 1. : 2., known ? static_cast<double>(type) : 0, 0, 0, 0};
    const bool body = BV_ENTITY_ask_class(entity) == BV_CLASS::body;
    for (const BV_ENTITY_t f : body ? BV_BODY_ask_faces(entity) : BV_list{entity})
        BV_ATTRIB_set_doubles(f, definition(), values);
}

// The longer of the two borders that run along the weld.
static double flow_length(BV_ENTITY_t face, FILLWELD_flow_t flow) {
    const BV_ENTITY_t surface = BV_FACE_ask_surf(face);
    const auto [u, v] = BV_FACE_find_uvbox(face);
    const bool along_u = flow == FILLWELD_flow_t::u;
    const BV_interval &along = along_u ? u : v, &across = along_u ? v : u;
    const int samples = BVP_FACE_is_planar(face) ? 2 : 60;
    double longest = 0;
    for (const double side : {across.low, across.high}) {
        double sum = 0;
        Point3 last;
        for (int i = 0; i < samples; ++i) {
            const double t = along.low + i * (along.high - along.low) / (samples - 1);
            const Point3 p = BV_SURF_eval_with_normal(surface, along_u ? t : side, along_u ? side : t).point;
            if (i) sum += distance(p, last);
            last = p;
        }
        longest = std::max(longest, sum);
    }
    return longest;
}

static std::optional<FILLWELD_display_info> read(BV_ENTITY_t face) { // without the length
    const std::vector<double> values = BV_ATTRIB_ask_doubles(face, definition());
    if (values.size() < 2) return {};
    FILLWELD_display_info info;
    info.flow = values[0] == 1 ? FILLWELD_flow_t::u : values[0] == 2 ? FILLWELD_flow_t::v : FILLWELD_flow_t::none;
    if (values[1] >= 1 && values[1] < 7) info.type = static_cast<FILLWELD_face_type_t>(static_cast<int>(values[1]));
    return info;
}
std::optional<FILLWELD_display_info> FILLWELD_ask_display_info(BV_ENTITY_t face) {
    auto info = read(face);
    if (info) info->length = flow_length(face, info->flow);
    return info;
}

static FILLWELD_symbol_place symbol_place(tag_t host_body, const Point3& given) {
    FILLWELD_symbol_place place{.point = given};
    const BV_ENTITY_t body = PX_ask_ptag_of_ky_eid(host_body);
    if (!BV_ENTITY_is(body)) return place;
    BV_list weld, others, border;
    for (const BV_ENTITY_t f : BV_BODY_ask_faces(body))
        if (const auto info = read(f)) (info->type == FILLWELD_face_type_t::weld ? weld : others).push_back(f);
    for (const BV_ENTITY_t w : weld)
        for (const BV_ENTITY_t o : others)
            for (const BV_ENTITY_t e : BVP_FACE_ask_common_edges(w, o))
                if (!std::ranges::count(border, e)) border.push_back(e);
    if (weld.empty()) return place;

    const PART_scale scale = scale_of(host_body);
    const Point3 p = given * scale.to_kernel;
    if (!border.empty()) {
        const BV_ENTITY_t edge = BV_range(border, p).a.entity;
        const Point3 middle = DIE_ADD_interior_sample_bv_edge(edge, 1).at(0);
        place.edge = pxlook(edge);
        place.point = middle * scale.to_part;
        for (const BV_ENTITY_t f : BV_EDGE_ask_faces(edge))
            (std::ranges::count(others, f) ? place.normal1 : place.normal2) = BVP_FACE_evaluate_normal(f, middle);
        return place;
    }
    const BV_range_r nearest = BV_range(weld, p);
    place.point = nearest.a.point * scale.to_part;
    place.edge = pxlook(BV_range(BV_BODY_ask_edges(body), nearest.a.point).a.entity);
    place.normal2 = BVP_FACE_evaluate_normal(nearest.a.entity, nearest.a.point);
    return place;
}

FILLWELD_symbol_place FILLWELD_ask_symbol_edge_of_body(tag_t body, const Point3& point) {
    try {
        return symbol_place(body, point);
    } catch (...) { return {.code = ERROR_acknowledge(), .point = point}; }
}
