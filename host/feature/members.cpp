// Builds datum axes that follow a point and a direction, sewn sheets and section curves; and directions that follow.
#include "host/feature/members.h"
#include "host/feature/fset.h"
#include "host/feature/smart.h"
#include "host/geometry/make_curve.h"
#include "host/kernel/modify.h"

namespace KYR {
namespace {
class DIRR_normal_parms : public SO_parms {
    OM_BEGIN(DIRR_normal_parms, SO_parms)
    OM_ATTRIBUTE(1, OM::Ref<OM::Object>, Surface, m_surface)
    OM_END
  public:
    int Evaluate(ENTITY& o) override {
        if (!m_surface) return Fault::null_object;
        const PlaneData plane = ES_ask_plane_data(m_surface.tag);
        as<DIRECTION>(o).SetOrigin(plane.origin);
        as<DIRECTION>(o).SetDirection(plane.normal);
        return 0;
    }
};
class DIRR_cross_parms : public SO_parms {
    OM_BEGIN(DIRR_cross_parms, SO_parms)
    OM_ATTRIBUTE(1, OM::Ref<OM::Object>, First, m_first)
    OM_ATTRIBUTE(2, OM::Ref<OM::Object>, Second, m_second)
    OM_END
  public:
    int Evaluate(ENTITY& o) override {
        if (!m_first || !m_second) return Fault::null_object;
        Vector3 square = cross(DIRR_ask_direction(m_first.tag), DIRR_ask_direction(m_second.tag));
        if (VEC3_unitize(square) < 1e-9) return Fault::wrong_argument;
        as<DIRECTION>(o).SetOrigin(DIRR_ask_point(m_first.tag));
        as<DIRECTION>(o).SetDirection(square);
        return 0;
    }
};
tag_t direction_following(SO_parms& parms) {
    const tag_t direction = OM::create<DIRECTION>(parms.ask_part())->ask_tag();
    SO_set_parms(direction, parms);
    return direction;
}
} // namespace

int DAXIS_point_dir_parms::ApplyFeature(FEATURE_RECORD&, BuildMode) {
    if (!m_point || !m_direction) return Fault::null_object;
    return Show(DATUM_AXIS::ThisClass(), m_point->GetPosition(), m_direction->GetDirection());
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

tag_list INTSEC_parms::MakeCurves() const { return INTSEC_create_curves(TagsOf(m_planes), TagsOf(m_objects)); }

int DATUM_CSYS_parms::GetRMChildren(FEATURE_RECORD&, OM::Set& children) {
    children.insert(OM_ask_object_tag(m_csys));
    return 0;
}
int HOLE_SLOT_UDO_parms::GetRMChildren(FEATURE_RECORD&, OM::Set& children) {
    children.insert(OM_ask_object_tag(m_udo));
    return 0;
}
} // namespace KYR

using namespace KYR;

std::string MODL_ask_feat_type(const FEATURE_RECORD* f) {
    if (const auto* set = parms_of<FSET_parms>(f); set && !set->GetSetName().empty()) return set->GetSetName();
    return f && f->GetParms() ? f->GetParms()->GetName() : "";
}

tag_list INTSEC_create_curves(tag_span planes, tag_span objects) {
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

tag_t DIRR_create_normal(tag_t part, tag_t surface) {
    auto& parms = *OM::create<DIRR_normal_parms>(part);
    parms.SetSurface(OM::Ref<OM::Object>::of(surface));
    return direction_following(parms);
}
tag_t DIRR_create_cross(tag_t part, tag_t first, tag_t second) {
    auto& parms = *OM::create<DIRR_cross_parms>(part);
    parms.SetFirst(OM::Ref<OM::Object>::of(first));
    parms.SetSecond(OM::Ref<OM::Object>::of(second));
    return direction_following(parms);
}

OM_REGISTER(KYR::DIRR_normal_parms, 0, 0, "host", 1)
OM_REGISTER(KYR::DIRR_cross_parms, 0, 0, "host", 1)
OM_REGISTER(KYR::DAXIS_point_dir_parms, 0, KYR::OM::parameters, "host", 1)
OM_REGISTER(KYR::EXTRACTED_face_parms, 0, KYR::OM::parameters, "host", 1)
OM_REGISTER(KYR::EXTRACTED_curve_parms, 0, KYR::OM::parameters, "host", 1)
OM_REGISTER(KYR::SEW_parms, 0, KYR::OM::parameters, "host", 1)
OM_REGISTER(KYR::INTSEC_parms, 0, KYR::OM::parameters, "host", 1)
OM_REGISTER(KYR::DATUM_CSYS_parms, 0, KYR::OM::parameters, "host", 1)
OM_REGISTER(KYR::HOLE_SLOT_UDO_parms, 0, KYR::OM::parameters, "host", 1)
