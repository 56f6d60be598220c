// Follows the face sets of weld points to the faces that they stand for.
#include "weld/kinds/point/faces.h"
#include "host/feature/smart.h"
#include "weld/base/feature/entities.h"
#include "weld/base/feature/linked_geometry.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/feature/sources.h"
#include "weld/base/plates/candidates.h"
#include "weld/base/terms/traits.h"
#include "weld/kinds/point/feature.h"
#include "weld/kinds/point/openings.h"

using namespace KYR;
using namespace KYR::Weld;

// Resolves the stored face sets of a weld point into one list per sheet, following links to their
// sources where asked, and answers from them which faces and place the weld has. The second half
// puts a fixed point back onto its faces: MoveOnto of both classes ends in move_onto_own_faces,
// which reads the record, looks for the nearest border, opening or face, and hands the changed
// record to WELDPT_build.
static tag_t behind(const FEATURE_RECORD& link, tag_t face, WELD_linked_faces mode) {
    // A broken link answers 0 here, which the caller takes as a lost face; the other mode falls
    // back to the face itself.
    if (mode == WELD_linked_faces::to_sources)
        return VEXIL_is_link_broken(link.ask_tag()).broken ? 0 : WELD_ask_linked_feat_source(link);
    const OM::Object* source = OM::find(VEXIL_ask_link_source(link));
    return source ? source->ask_part() : face;
}

WELD_face_sets WELD_SPOT_ask_face_set_info(const WELDPT_face_set_info_s& info, WELD_linked_faces mode) {
    WELD_face_sets out{.all_valid = !info.face_sets.empty()};
    for (const WELDPT_face_set_s& set : info.face_sets) {
        // A set without faces gives its curves instead. The reference points into the result, so
        // links below replace entries in place.
        tag_list& faces = out.faces.emplace_back(set.faces.empty() ? set.curves : set.faces);
        if (mode == WELD_linked_faces::stay) continue;
        for (const FEATURE_RECORD* link : set.features)
            if (const auto face = std::ranges::find(faces, WELDPT_ask_linked_face(link)); face != faces.end()) {
                *face = behind(*link, *face, mode);
                // A lost face keeps its position as 0: {11, 12} with a broken link for 12 becomes
                // {11, 0}, and all_valid stays false whatever follows.
                out.all_valid = out.all_valid && *face;
            }
    }
    return out;
}

WELD_face_sets WELD_get_new_spot_weld_faces(tag_t weld_point, WELD_linked_faces mode) {
    const WeldPtParms* parms = WELDPT_get_weldpt_parms(WeldOf(weld_point));
    return parms ? WELD_SPOT_ask_face_set_info(WELDPT_read_item_facesets(*parms), mode) : WELD_face_sets{};
}

WELD_face_sets WeldPtParms::AskStack() const { return WELD_SPOT_ask_face_set_info(WELDPT_read_item_facesets(*this)); }
OwnFaces WeldPtParms::AskOwnFaces(bool check_run) const {
    OwnFaces own{.reference_sheet_none = AskRecord().ref_sheet_type == WELDPT_appl_data_s::SheetType::None};
    // Without a reference sheet the links are followed only if check_run asks for it. Further
    // down, one lost face leaves all the sets empty.
    if (own.reference_sheet_none && !check_run) return own;
    if (WELD_face_sets stack = AskStack(); stack.all_valid) own.sets = std::move(stack.faces);
    return own;
}
std::optional<WeldMatrix> WeldPtParms::AskOwnMatrix() const {
    const tag_t csys = GetCsys();
    if (!csys) return std::nullopt;
    return WeldMatrix{{csys, ES_ask_matrix_values_of_entity(csys)}, IsWeldCsysDefault()};
}

std::optional<PlaceInOpening> WeldPtParms::AskPlaceInOpening(tag_t face, const Point3& shown) const {
    const BV_ENTITY_t sheet = Is(Kind(), Trait::in_opening) ? PX_ask_ptag_of_ky_eid(face) : BV_ENTITY_null;
    if (sheet == BV_ENTITY_null) return {};
    const Point3 p = InSpaceOf(face, shown);
    const RimOfOpening opening = FindRimOfOpening(sheet, p);
    return opening.edges.empty() ? std::nullopt : std::optional(InOpening(p - opening.centre, opening.axis));
}
Point3 WeldPtParms::AskPlaceOnSheet(tag_t face, const Point3& shown) const { return PlaceOnSheet(Kind(), face, shown); }

// ---- onto its faces -----------------------------------------------------------------------------------------------

static std::optional<Point3> nearest_of(const Point3& p, tag_span objects) {
    // Objects without an answer are passed over, and the first of equally near ones wins. An empty
    // list gives no point.
    std::optional<MinDist> nearest;
    for (const tag_t t : objects)
        if (const auto way = MIN_point_object(p, t); way && (!nearest || way->distance < nearest->distance))
            nearest = way;
    return nearest ? std::optional(nearest->on_second) : std::nullopt;
}
static tag_list borders_of(const tag_list& faces) {
    tag_list edges;
    for (const tag_t face : faces) std::ranges::copy(weld_modl_ask_face_edges(face), std::back_inserter(edges));
    return edges;
}
// At a corner the other edge leads along the plane of the pattern, and past the point wherever the border goes.
static tag_list borders_across(const PlaneData& plane, const tag_list& faces) {
    tag_list edges = borders_of(faces);
    std::erase_if(edges, [&plane](tag_t edge) {
        // Keeps the edges that run within 45 degrees of the plane's normal: at 30 degrees the
        // cosine is 0.87 and the edge stays, at 60 it is 0.5 and the edge goes.
        return std::abs(dot(CurveEvaluator(edge).closest(plane.origin).tangent, plane.normal)) < std::cos(45 * degrees);
    });
    return edges;
}
// One of a pattern goes along with the place on the border from which it was measured.
static void move_onto_own_faces(FEATURE_RECORD& f) {
    WELDPT_appl_data_s d = WELDPT_read_parms(&f);
    const tag_t point = WELDPT_get_weldpt_parms(&f)->AskPoint();
    tag_list faces = d.face_set_info.AllFaces();
    // Must come before the test for emptiness, as faces[0] is used below without another look.
    std::erase_if(faces, [](tag_t t) { return PX_ask_ptag_of_ky_eid(t) == BV_ENTITY_null; });
    if (faces.empty() || !point || d.IsImage() || d.output_type != WELDPT_appl_data_s::Output::Fixed) return;

    const Point3 before = ES_ask_coordinates_of_point(point);
    const PART_scale scale = scale_of(f.ask_part());
    std::optional<Point3> at = before;
    if (d.section_plane) {
        const PlaneData plane = ES_ask_plane_data(d.section_plane);
        const auto start = nearest_of(plane.origin, borders_across(plane, faces));
        const Vector3 way = start ? *start - plane.origin : Vector3{};
        // With the normal along z, a way of (3, 0, 4) has 4 > 3.54 and ends the move; (4, 0, 3)
        // has 3 < 3.54 and goes on. A zero way passes too.
        if (std::abs(dot(way, plane.normal)) > length(way) * std::cos(45 * degrees))
            return; // the border ends before it
        if (length(way) > scale.tol()) {
            at = before + way;
            // The record gets a new plane at the new start, so that the next move measures from
            // there and does not add this shift again.
            auto* moved = OM::create<PLANE>(f.ask_part());
            moved->SetOrigin(*start);
            moved->SetDirection(plane.normal);
            moved->set_condemned(true);
            d.section_plane = moved->ask_tag();
        }
    }
    if (Is(d.weld_type, Trait::in_opening)) {
        const RimOfOpening opening = FindRimOfOpening(PX_ask_ptag_of_ky_eid(faces[0]), *at * scale.to_kernel);
        if (!opening.edges.empty()) at = opening.centre * scale.to_part;
    } else
        at = nearest_of(*at, Is(d.weld_type, Trait::at_border) ? borders_of(faces) : faces);
    // Within tolerance there is no rebuild.
    if (!at || distance(*at, before) <= scale.tol()) return;
    d.point = POINT_create_three_scalars(f.ask_part(), *at);
    WELDPT_build(d);
}
// The argument is not used: the faces come from the record, so new face sets must be stored before
// this call.
void WeldPtParms::MoveOnto(tag_span) { move_onto_own_faces(*Feature()); }
void WeldPtBCParms::MoveOnto(tag_span) { move_onto_own_faces(*Feature()); }
