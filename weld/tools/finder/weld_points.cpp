// Rewrites the face sets, titles and coordinate systems of weld points.
#include "weld/tools/finder/weld_points.h"
#include "host/feature/smart.h"
#include "host/part/xform.h"
#include "host/ui/display.h"
#include "weld/base/feature/connected_parts.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/preferences/defaults.h"
#include "weld/base/preferences/preferences.h"
#include "weld/base/sheet/placing.h"
#include "weld/base/terms/titles.h"
#include "weld/kinds/point/command/attributes.h"
#include "weld/kinds/point/feature.h"
#include "weld/kinds/point/orientation.h"

namespace KYR::Weld {
// The normal of the sheet at the point. Where a sheet ends, its cut face is as near as its skin, and the one counts
// that the weld looks out of.
static std::optional<Vector3> normal_at(const Point3& p, const tag_list& faces, const Vector3& along) {
    std::optional<FaceHit> best;
    for (const tag_t face : faces) {
        // A face without an entity behind its tag is skipped, so one dead face doesn't stop the
        // search on the others.
        if (PX_ask_ptag_of_ky_eid(face) == BV_ENTITY_null) continue;
        const auto hit = FaceFinder(tag_span(&face, 1)).nearest(p, WELD_pref_ask_finding_face_tolerance());
        if (!hit) continue;
        // Without a best yet, -1 stands for "nearer", so the first hit is taken. After that a hit
        // within the tolerance counts as equally near. With a tolerance of 0.01, a best at 0.500
        // and a hit at 0.505 are a tie, and the hit wins only if its normal runs more along the
        // weld. The absolute values make the side that a normal points to irrelevant.
        const double farther = best ? hit->distance - best->distance : -1, same = scale_of(face).tol();
        const bool looks_out = best && std::abs(dot(hit->normal, along)) > std::abs(dot(best->normal, along));
        if (farther < -same || (farther <= same && looks_out)) best = hit;
    }
    return best ? std::optional(best->normal) : std::nullopt;
}

namespace {
struct AxesBefore {
    bool are_default;              // nobody has chosen them
    std::optional<Vector3> normal; // of the sheet that the weld had
};
// Has to run before the face sets are rewritten, since the old normal is measured on the faces
// that the record still holds.
AxesBefore axes_before(const WeldPtParms& parms) {
    const WELDPT_appl_data_s d = parms.AskRecord();
    const Matrix3 axes = d.csys ? ES_ask_matrix_values_of_entity(d.csys) : Matrix3{};
    return {parms.IsWeldCsysDefault(),
            normal_at(ES_ask_coordinates_of_point(parms.AskPoint()), d.face_set_info.AllFaces(), axes.z)};
}
} // namespace

// The cheap reasons to write come first: a forwarded weld, a missing coordinate system,
// diagnostics, the mark of a retained weld or other part titles. Only then is the geometry
// measured.
bool LiesAsItDid(const Reconnected& r) {
    const FEATURE_RECORD& weld = *r.point->weld;
    const WeldPtParms& parms = *WELDPT_get_weldpt_parms(&weld);
    const tag_t csys = parms.GetCsys();
    if (!r.point->as_found || r.forwarded || !csys || !weld.AskDiagnostics().empty() ||
        Attr::HasUserAttribute(parms.AskPoint(), Title::retained_weld) ||
        AskConnectedPartTitles(weld.ask_tag()) != r.titles)
        return false;
    const auto shown = [](const tag_list& own) { return DIEDES_UTILS_OCC_convert_tags(own); };
    // Without a normal on its present faces the weld counts as changed. The sets are compared one
    // by one in their order, but the faces within a set in any order: {a, b}, {c} matches {b, a},
    // {c}, but not {c}, {a, b}. The weld's own faces are first converted to the occurrences in
    // which the finder's faces are given.
    const auto normal = axes_before(parms).normal;
    return normal && VEC3_is_parallel(ES_ask_matrix_values_of_entity(csys).z, *normal, 1e-6) &&
           std::ranges::equal(parms.AskOwnFaces(false).sets, r.point->found.faces, std::ranges::is_permutation, shown);
}

// A fixture is planned with the directions in which it holds and measures. They turn as the sheet has turned, and only
// one that no longer leads to the sheet is found anew. A hem is measured from beside its sheet.
static std::optional<Matrix3> planned_axes(int kind, const Matrix3& axes, const std::optional<Vector3>& normal_before,
                                           const std::optional<Vector3>& normal) {
    // An empty result tells the caller to compute the axes from the sheet. Real welds always take
    // that way, while a fixture that finds no sheet now keeps its axes.
    if (AskFamily(kind) == Family::weld) return {};
    if (!normal) return axes;
    Matrix3 turned = axes;
    if (normal_before) {
        const Matrix3 sheet = MTX3_init_z(*normal_before);
        // The new normal is first flipped to the side of the old one. If the old is (0, 0, 1) and
        // the new one reads (0, 0, -1), the sheet counts as not having turned, and the fixture
        // isn't thrown over by half a turn.
        turned = TurnedAlong(axes, sheet, LeantTo(sheet, dot(*normal, *normal_before) < 0 ? -*normal : *normal));
    }
    // The limit is about 0.707. With z at 60 degrees to the normal the product is 0.5, so the
    // turned axes are dropped, unless the kind is measured from beside its sheet.
    const bool leads_to_sheet = std::abs(dot(turned.z, *normal)) > std::cos(45 * degrees);
    return leads_to_sheet || Is(kind, Trait::beside_sheet) ? std::optional(turned) : std::nullopt;
}

// z stands square on the first sheet. Axes that somebody has chosen keep the side that they point to.
static Matrix3 axes_on_sheet(const WELDPT_appl_data_s& d, const Point3& p, const tag_list& faces, bool keep_side) {
    const Matrix3 m =
        WELDPT_ask_point_matrix(d.weld_type, d.face_set_info, d.spacing_calc_method, d.section_plane, p, faces);
    // Keeping the side reads the old matrix, so d.csys must exist and must not have been
    // overwritten yet. The small margin keeps rounding at a right angle from counting as the other
    // side. Negating y and z together is a half turn about x, so the axes keep their handedness.
    const bool turned_over = keep_side && dot(m.z, ES_ask_matrix_values_of_entity(d.csys).z) < -1e-9;
    return turned_over ? Matrix3{m.x, -m.y, -m.z} : m;
}

static void update_coordinate_system(FEATURE_RECORD& weld, const tag_list& faces, const AxesBefore& before) {
    WeldPtParms& parms = *WELDPT_get_weldpt_parms(&weld);
    WELDPT_appl_data_s d = parms.AskRecord();
    d.frec = &weld;
    const Point3 position = ES_ask_coordinates_of_point(parms.AskPoint());
    if (!d.csys)
        WELDPT_set_csys(parms, ES_create_csys(position, {}));
    else if (!Is(d.weld_type, Trait::fixed_axes)) {
        // Read before the matrix is replaced below, because both the planned axes and the side to
        // keep depend on the old directions.
        const Matrix3 axes = ES_ask_matrix_values_of_entity(d.csys);
        const auto planned = before.are_default
                                 ? std::nullopt
                                 : planned_axes(d.weld_type, axes, before.normal, normal_at(position, faces, axes.z));
        es4520(d.csys, position);
        ES_replace_matrix_of_entity(d.csys,
                                    planned ? *planned : axes_on_sheet(d, position, faces, !before.are_default));
        WriteAxes(d);
    }
    parms.SetWeldCsysDefault(false);
    // The tag is asked from the parameters again, since d is a copy from before a coordinate
    // system may have been created, and still holds 0 then.
    for (const tag_t t : {parms.GetCsys(), DIEDES_UTILS_OCC_ask_occ_of_tag(parms.GetCsys())}) DSS_REGEN_regen_object(t);
}

// A point that followed a face of its old sheet follows the new one if it lies on that, else none. It never moves.
static void reattach(tag_t point, const tag_list& faces) {
    const tag_t old = POINT_ask_surface_parms(point).face;
    // Nothing to do for a point that follows no face, for an empty result, or when its face is
    // still among the new ones.
    if (!old || faces.empty() || std::ranges::count(faces, old)) return;
    const Point3 position = ES_ask_coordinates_of_point(point);
    if (!FaceFinder(faces).nearest(position, scale_of(point).tol())) return POINT_set_three_scalars(point, position);
    // The donor only lends its parameters: the point keeps its own tag, so whatever refers to it
    // stays valid. The donor may go only after they have been taken over.
    const tag_t donor = WELDPT_create_point_on_face(position, faces);
    SO_replace_parms(point, donor);
    OM::destroy(OM::find(donor));
}

void PointWriter::CreateNewSpotWeld(FEATURE_RECORD& weld, const FaceSets& found) {
    WeldPtParms& parms = *WELDPT_get_weldpt_parms(&weld);
    // 0 for a weld that is in no set; its own tag then serves as the key for its links.
    const tag_t set = OM_ask_object_tag(SetOf(weld));
    WELDPT_face_set_info_s sheets;
    std::vector<FEATURE_RECORD*> new_links;
    for (const tag_list& faces : found.faces) {
        WELDPT_face_set_s& sheet = sheets.face_sets.emplace_back();
        for (const tag_t face : faces) {
            // A face within the work context needs no link; its prototype goes into the sheet
            // directly.
            if (!IP_is_object_not_in_work_context(face)) {
                sheet.faces.push_back(DIEDES_UTILS_OCC_ask_prototype_of_tag(face));
                continue;
            }
            // Welds of one set share a link. If two points of set 7 both take face 9, the first
            // makes the entry {7, 9} and the second finds it filled.
            WELD_ADV_linked_face& link = m_links[{set ? set : weld.ask_tag(), face}];
            if (!link.feature) link = WELD_ADV_link_face_to_work_part(face, weld.ask_tag());
            // Clearing the mark lets only the first weld that uses the link put it in order and
            // into the set; later ones find it there.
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
    // Taken ahead of everything else, as the next step replaces the faces from which the old
    // normal is read.
    const AxesBefore before = axes_before(parms);

    if (!r.forwarded) CreateNewSpotWeld(weld, r.point->found);
    Attr::RemoveUserAttribute(parms.AskPoint(), Title::retained_weld, Attr::Type::null);
    WriteConnectedPartTitles(r.forwarded ? parms.AskPoint() : weld.ask_tag(), r.titles);

    // Read again after the faces were written, so the axes fit the new first sheet. If that is
    // empty, the coordinate system stays as it is.
    const auto sheets = parms.AskRecord().face_set_info.face_sets;
    if (m_updateCoordinateSystem && !sheets.empty() && !sheets[0].faces.empty())
        update_coordinate_system(weld, sheets[0].faces, before);
}
} // namespace KYR::Weld
