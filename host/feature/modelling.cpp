// Builds the plain modelling features.
#include "host/feature/modelling.h"
#include "host/geometry/join.h"
#include "host/geometry/loft.h"
#include "host/kernel/modify.h"
#include "host/om/update.h"

using namespace KYR;

OM_REGISTER(KYR::DCRV_parms, 0, KYR::OM::abstract_class | KYR::OM::parameters, "host", 1)
OM_REGISTER(KYR::CRV_JOIN_feature_parms, 0, KYR::OM::parameters, "host", 1)
OM_REGISTER(KYR::TRCRV_parms, 0, KYR::OM::parameters, "host", 1)
OM_REGISTER(KYR::ICURVES_parms, 0, KYR::OM::parameters, "host", 1)
OM_REGISTER(KYR::INTSEC_parms, 0, KYR::OM::parameters, "host", 1)
OM_REGISTER(KYR::CPROJ_normal_feature_parms, 0, KYR::OM::parameters, "host", 1)
OM_REGISTER(KYR::OFFCRV_feature_parms, 0, KYR::OM::parameters, "host", 1)
OM_REGISTER(KYR::POINT_feature_parms, 0, KYR::OM::parameters, "host", 1)
OM_REGISTER(KYR::DATUM_CSYS_parms, 0, KYR::OM::parameters, "host", 1)
OM_REGISTER(KYR::HOLE_SLOT_UDO_parms, 0, KYR::OM::parameters, "host", 1)
OM_REGISTER(KYR::GEXP_parms, 0, KYR::OM::parameters, "host", 1)
OM_REGISTER(KYR::SWEEP_parms, 0, KYR::OM::abstract_class | KYR::OM::parameters, "host", 1)
OM_REGISTER(KYR::SWEEP_extruded_parms, 0, KYR::OM::parameters, "host", 1)
OM_REGISTER(KYR::SWEEP_swept_parms, 0, KYR::OM::parameters, "host", 1)
OM_REGISTER(KYR::FF_SWEPT_PARMS, 0, KYR::OM::parameters, "host", 1)
OM_REGISTER(KYR::SEW_parms, 0, KYR::OM::parameters, "host", 1)
OM_REGISTER(KYR::META_PARMS, 0, KYR::OM::parameters, "host", 1)

// ---- curves and points --------------------------------------------------------------------------------------------

int DCRV_parms::ApplyFeature(FEATURE_RECORD&, BuildMode) {
    tag_list made = MakeCurves();
    std::erase(made, tag_t{0});
    if (made.empty()) return Fault::inputs_give_nothing;
    const tag_list before = TagsOf(m_curves);
    for (std::size_t i = 0; i < before.size(); ++i)
        if (i < made.size())
            RM_replace_object_data(before[i], std::exchange(made[i], before[i]));
        else
            UPDATE_log_object_to_delete(before[i]);
    set(m_curves, OM::refs_to(made));
    return 0;
}

tag_list CRV_JOIN_feature_parms::MakeCurves() const {
    return {GEN_BVTPAD_combine_curves(TagsOf(m_chain), join_any, TOLER_ask_distance_tol()).curve};
}
tag_list TRCRV_parms::MakeCurves() const {
    tag_list out;
    for (const tag_t t : TagsOf(m_stringToTrim))
        out.push_back(DIE_ADD_trim_curve_to_pts(t, m_from, m_to, TOLER_ask_distance_tol()));
    return out;
}
static BV_list faces_of(const ObjectRefs& faces_or_bodies) {
    BV_list out;
    for (const tag_t t : TagsOf(faces_or_bodies))
        for (const tag_t face : ES_solid_is_a_face(t) ? tag_list{t} : ES_solid_ask_faces(t))
            out.push_back(PX_ask_ptag_of_ky_eid(face));
    return out;
}
static tag_list curves_of_cuts(tag_span planes, tag_span objects) {
    tag_list curves;
    for (const tag_t t : planes)
        for (const tag_t object : objects) {
            const auto [origin, normal] = ES_ask_plane_data(t);
            const BV_ENTITY_t cut = PX_ask_ptag_of_ky_eid(object);
            const BV_ENTITY_t copy =
                ES_solid_is_a_face(object) ? BV_FACE_make_sheet_bodies(BV_list{cut})[0] : BV_ENTITY_copy(cut);
            const BV_ENTITY_t plane =
                BV_PLANE_create(origin * pxsfac().to_kernel, normal, VEC3_ask_perpendicular(normal));
            for (const BV_ENTITY_t edge : BV_BODY_imprint_plane(copy, plane, {.tolerance = fine}).edges)
                curves.push_back(kfp_bv_edge(edge));
            BV_ENTITY_delete(BV_list{copy, plane});
        }
    return curves;
}
tag_list INTSEC_parms::MakeCurves() const { return curves_of_cuts(TagsOf(m_planes), TagsOf(m_objects)); }
tag_list ICURVES_parms::MakeCurves() const {
    for (const auto& [planes, objects] : {std::pair{&m_first, &m_second}, {&m_second, &m_first}})
        if (!planes->empty() && OM::find_as<DATUM_PLANE>(planes->front().tag))
            return curves_of_cuts(TagsOf(*planes), TagsOf(*objects));
    tag_list out;
    const BV_list others = faces_of(m_second);
    for (const BV_ENTITY_t a : faces_of(m_first))
        for (const BV_ENTITY_t b : others)
            for (const BV_ENTITY_t curve : BV_FACE_intersect_face(a, b)) {
                out.push_back(kfp_bv_edge(curve));
                BV_ENTITY_delete(curve);
            }
    return out;
}
tag_list CPROJ_normal_feature_parms::MakeCurves() const { return CPROJ_create_curves_face(m_curve.tag, m_face.tag); }
tag_list OFFCRV_feature_parms::MakeCurves() const {
    return Join::OffsetCurveInFace(std::array{m_curve.tag}, std::array{m_face.tag}, m_distance, false);
}

int GEXP_parms::ApplyFeature(FEATURE_RECORD&, BuildMode) {
    const auto nearest = s392(m_first.tag, m_second.tag);
    if (!nearest) return Fault::inputs_give_nothing;
    set(m_distance, nearest->distance);
    constexpr double steps = 1e9; // the way through the kernel's metres leaves noise that users would read
    if (m_expression) EXP_edit_exp(*m_expression, EXP_format_value(std::round(m_distance * steps) / steps));
    return 0;
}

// ---- bodies -------------------------------------------------------------------------------------------------------
// What a failed build leaves in the kernel is taken back with it.

static BV_list kernel_curves(const ObjectRefs& chain) {
    BV_list out = each(TagsOf(chain), pxcutc);
    if (out.empty()) ERROR_raise(Fault::inputs_give_nothing);
    return out;
}
static BV_ENTITY_t wire_of(const ObjectRefs& chain) {
    const BV_list curves = kernel_curves(chain);
    const BV_ENTITY_t wire = BV_CURVE_make_wire_body(curves);
    BV_ENTITY_delete(curves);
    return wire;
}
static BodyResult sweep(const ObjectRefs& profile, const ObjectRefs& guide) {
    const BV_list wires{wire_of(profile), wire_of(guide)};
    const BV_swept_r swept = BV_BODY_make_swept_body(wires[0], wires[1]);
    BV_ENTITY_delete(wires);
    return {swept.status == BV_sweep_done ? 0 : Fault::inputs_give_nothing, swept.body};
}

BodyResult SWEEP_extruded_parms::CreateBody(FEATURE_RECORD&, BuildMode) {
    const BV_list curves = kernel_curves(GetProfile());
    BV_ENTITY_t body = FlatSheet(curves);
    if (body == BV_ENTITY_null) body = BV_CURVE_make_wire_body(curves);
    BV_ENTITY_delete(curves);
    BV_BODY_sweep(body, m_way * scale_of(ask_part()).to_kernel, false);
    return {0, body};
}
BodyResult SWEEP_swept_parms::CreateBody(FEATURE_RECORD&, BuildMode) { return sweep(GetProfile(), GetGuide()); }

BodyResult FF_SWEPT_PARMS::CreateBody(FEATURE_RECORD&, BuildMode) {
    if (m_guides.empty()) return {Fault::inputs_give_nothing};
    const BodyResult result = sweep(m_section, m_guides[0]);
    if (result.code) return result;
    constexpr int samples = 9;
    const double scale = scale_of(ask_part()).to_kernel;
    const FaceFinder surface(BV_list{result.body});
    for (const ObjectRefs& guide : std::span(m_guides).subspan(1))
        for (const Point3& p : CurveEvaluator(TagsOf(guide), TOLER_ask_distance_tol()).equal_points(samples))
            if (!surface.nearest(p * scale, TOLER_ask_distance_tol() * scale))
                ERROR_raise(Fault::inputs_give_nothing, "The section leaves one of its guides");
    return result;
}

BodyResult SEW_parms::CreateBody(FEATURE_RECORD&, BuildMode) {
    BV_list copies;
    for (const tag_t sheet : TagsOf(m_sheets)) copies.push_back(BV_ENTITY_copy(PX_ask_ptag_of_ky_eid(sheet)));
    if (copies.empty()) return {Fault::null_object};
    const BV_sew_r sewn = BV_BODY_sew_bodies(copies, fine);
    if (sewn.unsewn.empty()) return {0, sewn.body};
    BV_ENTITY_delete(copies);
    return {Fault::inputs_give_nothing};
}
BodyResult META_PARMS::CreateBody(FEATURE_RECORD&, BuildMode) {
    const BV_ENTITY_t target = PX_ask_ptag_of_ky_eid(m_target.tag), tool = PX_ask_ptag_of_ky_eid(m_tool.tag);
    if (target == BV_ENTITY_null || tool == BV_ENTITY_null) return {Fault::inputs_give_nothing};
    const BV_ENTITY_t common = BV_ENTITY_copy(target), used_up = BV_ENTITY_copy(tool);
    BV_BODY_boolean_2(common, used_up, {BV_intersect});
    if (!BV_ENTITY_is(common)) return {Fault::inputs_give_nothing};
    return {0, common};
}
