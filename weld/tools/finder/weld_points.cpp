// Rewrites the face sets, titles and coordinate systems of weld points.
#include "weld/tools/finder/weld_points.h"
#include "host/feature/smart.h"
#include "host/geometry/faces.h"
#include "host/part/context.h"
#include "host/part/xform.h"
#include "host/ui/display.h"
#include "weld/base/feature/attributes.h"
#include "weld/base/feature/connected_parts.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/preferences/preferences.h"
#include "weld/base/sheet/placing.h"
#include "weld/base/terms/titles.h"
#include "weld/kinds/point/feature.h"
#include "weld/kinds/point/orientation.h"

namespace KYR::Weld {
static void write_axes(tag_t feature, int kind, const Matrix3& axes) {
    static constexpr std::array of_welds{Title::weld_x_i, Title::weld_x_j, Title::weld_x_k,
                                         Title::weld_i,   Title::weld_j,   Title::weld_k};
    static constexpr std::array of_datums{Title::csys_x_i, Title::csys_x_j, Title::csys_x_k,
                                          Title::csys_i,   Title::csys_j,   Title::csys_k};
    const bool weld = kind >= Kind::resistance_spot && kind <= Kind::custom_point5;
    if (!weld && AskFamily(kind) != Family::datum && kind != Kind::jointmark) return;
    const std::array values{axes.x.x, axes.x.y, axes.x.z, axes.z.x, axes.z.y, axes.z.z};
    for (std::size_t i = 0; i < values.size(); ++i)
        WELD_assign_decimal_places_str_attribute(feature, (weld ? of_welds : of_datums)[i], values[i]);
}

// z stands square on the first sheet. Axes that somebody has chosen keep the side that they point to.
static void update_coordinate_system(FEATURE_RECORD& weld, const tag_list& faces, bool was_default) {
    WeldPtParms& parms = *WELDPT_get_weldpt_parms(&weld);
    const WELDPT_appl_data_s d = parms.AskRecord();
    const Point3 position = ES_ask_coordinates_of_point(parms.AskPoint());
    if (!d.csys)
        WELDPT_set_csys(parms, ES_create_csys(position, {}));
    else if (d.weld_type != Kind::measurement_trim) {
        Matrix3 axes = WELDPT_ask_point_matrix(d.weld_type, d.face_set_info, d.spacing_calc_method, d.section_plane,
                                               position, faces);
        if (!was_default && dot(axes.z, ES_ask_matrix_values_of_entity(d.csys).z) < -1e-9)
            axes = {axes.x, -axes.y, -axes.z};
        es4520(d.csys, position);
        ES_replace_matrix_of_entity(d.csys, axes);
        write_axes(weld.ask_tag(), d.weld_type, axes);
    }
    parms.SetWeldCsysDefault(false);
    for (const tag_t t : {parms.GetCsys(), DIEDES_UTILS_OCC_ask_occ_of_tag(parms.GetCsys())}) DSS_REGEN_regen_object(t);
}

// A point that followed a face of its old sheet follows the new one if it lies on that, else none. It never moves.
static void reattach(tag_t point, const tag_list& faces) {
    const tag_t old = POINT_ask_surface_parms(point).face;
    if (!old || faces.empty() || std::ranges::count(faces, old)) return;
    const Point3 position = ES_ask_coordinates_of_point(point);
    if (!FaceFinder(faces).nearest(position, TOLER_ask_distance_tol())) return POINT_set_three_scalars(point, position);
    const tag_t donor = WELDPT_create_point_on_face(position, faces);
    SO_replace_parms(point, donor);
    OM::destroy(OM::find(donor));
}

void PointWriter::CreateNewSpotWeld(FEATURE_RECORD& weld, const FaceSets& found) {
    WeldPtParms& parms = *WELDPT_get_weldpt_parms(&weld);
    const tag_t set = OM_ask_object_tag(SetOf(weld));
    WELDPT_face_set_info_s sheets;
    std::vector<FEATURE_RECORD*> new_links;
    for (const tag_list& faces : found.faces) {
        WELDPT_face_set_s& sheet = sheets.face_sets.emplace_back();
        for (const tag_t face : faces) {
            if (!IP_is_object_not_in_work_context(face)) {
                sheet.faces.push_back(DIEDES_UTILS_OCC_ask_prototype_of_tag(face));
                continue;
            }
            WELD_ADV_linked_face& link = m_links[{set ? set : weld.ask_tag(), face}];
            if (!link.feature) link = WELD_ADV_link_face_to_work_part(face, weld.ask_tag());
            if (std::exchange(link.is_new, false)) new_links.push_back(link.feature);
            sheet.features.push_back(link.feature);
            sheet.faces.push_back(link.face);
        }
    }
    WELDPT_write_face_set_to_feature(weld.ask_tag(), sheets);
    WELDPT_renew_number_of_sheets(parms);
    reattach(parms.AskPoint(), sheets.AllFaces());
    if (!new_links.empty()) WELD_ADV_reorder_linked_faces(weld, new_links);

    const bool associative = parms.AskRecord().output_type == WELDPT_appl_data_s::Output::Associative;
    ES_write_color(parms.AskPoint(), associative ? WELD_ask_pref_assoc_color() : WELD_ask_pref_non_assoc_color());
    DSS_REGEN_regen_object(parms.AskPoint());
    UPDATE_log_object_to_update(weld.ask_tag());
}

void PointWriter::Write(const Reconnected& r) {
    FEATURE_RECORD& weld = *r.point->weld;
    const WeldPtParms& parms = *WELDPT_get_weldpt_parms(&weld);
    const bool was_default = parms.IsWeldCsysDefault();
    const Part::Context::CoreContextStateSaver context;
    CONTEXT_set_work_part_quiet(weld.ask_part());

    if (!r.forwarded) CreateNewSpotWeld(weld, r.point->found);
    Attr::RemoveUserAttribute(parms.AskPoint(), Title::retained_weld, Attr::Type::null);
    WriteConnectedPartTitles(r.forwarded ? parms.AskPoint() : weld.ask_tag(), r.titles);

    const auto sheets = parms.AskRecord().face_set_info.face_sets;
    if (m_updateCoordinateSystem && !sheets.empty() && !sheets[0].faces.empty())
        update_coordinate_system(weld, sheets[0].faces, was_default);
}
} // namespace KYR::Weld
