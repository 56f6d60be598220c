// Goes through the stack of sheets at each point of a weld set.
#include "weld/kinds/point/spot_info.h"
#include "host/feature/links.h"
#include "host/geometry/faces.h"
#include "host/part/occurrence.h"
#include "weld/base/feature/bodies.h"
#include "weld/base/feature/dependents.h"
#include "weld/base/feature/entities.h"
#include "weld/base/feature/kind_of.h"
#include "weld/base/terms/work_place.h"
#include <algorithm>

// Points and faces must lie in one space: that of the assembly which shows the sheets.
static tag_t assembly_of(const std::vector<tag_list>& sheets) {
    // The first occurrence found among the faces decides for all sheets. With none, the root part
    // serves if there is a work occurrence; otherwise the answer is 0, and as_shown then leaves
    // objects as they are.
    for (const tag_list& faces : sheets)
        if (const auto shown = std::ranges::find_if(faces, OCC_is_occurrence); shown != faces.end())
            return PART_ask_part_of_object(*shown);
    return KYR::Weld::UseAtWork() ? CONTEXT_ask_root_part() : 0;
}
static tag_t as_shown(tag_t t, tag_t assembly) {
    // Objects that are already occurrences, or belong to the assembly itself, need no translation.
    if (!assembly || OCC_is_occurrence(t) || PART_ask_part_of_object(t) == assembly) return t;
    // A part may be used several times in the assembly. Under the root part, the use that is being
    // worked in takes precedence over the first one listed.
    const tag_t work = assembly == CONTEXT_ask_root_part() ? KYR::Weld::UseAtWork() : 0;
    if (const tag_t in_work = work ? OCC_find_occurrence(work, t) : 0) return in_work;
    const tag_list uses = OCC_ask_occs_of_entity_in_part(t, assembly);
    // An object that the assembly does not use is returned unchanged, not dropped.
    return uses.empty() ? t : uses[0];
}

// Weld points, or the plain points of a named set.
static tag_list points_of_set(tag_t weld, tag_t assembly) {
    tag_list points;
    // A tag that leads to no feature gives no points, and so no spots.
    if (auto* set = KYR::OM::find_as<FEATURE_RECORD>(weld))
        for (const FEATURE_RECORD* member : WELD__ask_fset_members(*set))
            if (WELD_feat_name_cmp(member, "WELD_PT") || WELD_feat_name_cmp(member, "POINTS"))
                for (const tag_t point : WELD_ask_points_in_feat(member)) points.push_back(as_shown(point, assembly));
    return points;
}

static QD_WELD_spot_face_s on_first_sheet(const Point3& p, const tag_list& faces) {
    tag_t nearest = 0;
    double least = 1e300;
    for (const tag_t face : faces)
        if (const auto d = MIN_point_object(p, face); d && d->distance < least + 1e-10) { // a tie goes to the later
            nearest = face;
            least = d->distance;
        }
    // The position is the weld point itself, not its foot on the face, and later rays start from
    // it. With no measurable face the entry has face 0.
    return {nearest, p, nearest ? MODL_ask_face_parm(nearest, p).normal : Vector3{}};
}

static QD_WELD_spot_face_s on_further_sheet(const QD_WELD_spot_face_s& first, const tag_list& faces) {
    tag_t tried = 0;
    for (const tag_t face : faces) {
        const tag_t body = ES_solid_ask_body(face);
        // Neighbouring faces in the list often share a body, and the ray is cast at the whole
        // body, so a repeat directly after the same body is skipped.
        if (body == std::exchange(tried, body)) continue;
        // Looks along the normal first and against it only if that misses. The first hit ends the
        // search, even if another body would be nearer.
        for (const Vector3& direction : {first.normal, -first.normal})
            if (const auto hits = INT_ray_body(first.position, direction, {&body, 1}, 1); !hits.empty())
                return {hits[0].face, hits[0].point, hits[0].normal};
    }
    return {};
}

static std::vector<QD_WELD_spot_info_s> spots_on(std::vector<tag_list> sheets, tag_t weld) {
    const tag_t assembly = assembly_of(sheets);
    for (tag_list& faces : sheets) {
        // Removes what is no face before translating the rest. A sheet that ends up empty keeps
        // its place, so entry i of a spot still belongs to face set i.
        std::erase_if(faces, [](tag_t t) { return !ES_solid_is_a_face(t); });
        for (tag_t& face : faces) face = as_shown(face, assembly);
    }
    std::vector<QD_WELD_spot_info_s> spots;
    for (const tag_t point : points_of_set(weld, assembly)) {
        std::vector<QD_WELD_spot_face_s> faces(sheets.size());
        // The first sheet must be done before the others, since its normal is the line on which
        // they are sought. If it yields no face, the others keep face 0.
        if (!sheets.empty()) faces[0] = on_first_sheet(ES_ask_coordinates_of_point(point), sheets[0]);
        for (std::size_t i = 1; i < sheets.size() && faces[0].face; ++i)
            faces[i] = on_further_sheet(faces[0], sheets[i]);
        spots.push_back({point, std::move(faces)});
    }
    return spots;
}

std::vector<QD_WELD_spot_info_s> WELD_ask_spot_face_data(tag_t weld) {
    return spots_on(WELD__ask_weld_faces(weld).faces, weld);
}
std::vector<QD_WELD_spot_data_s> WELD_ask_spot_face_info(tag_t weld) {
    std::vector<tag_list> sheets = WELD__ask_weld_faces(weld).faces;
    std::map<tag_t, std::string> sources; // of the first face of each link
    for (tag_list& faces : sheets)
        for (tag_t& t : faces)
            if (auto* link = KYR::OM::find_as<FEATURE_RECORD>(t)) {
                // A link must be replaced by its face here, because spots_on throws away
                // everything that is not a face. Plain faces pass through untouched.
                const tag_list made = WELDPT_ask_faces_of_features({&link, 1});
                t = first_of(made);
                if (const tag_t source = VEXIL_ask_link_source(*link)) sources[t] = KYR::OM::ask_handle(source);
            }
    std::vector<QD_WELD_spot_data_s> spots;
    for (const auto& [point, met] : spots_on(std::move(sheets), weld)) {
        spots.push_back({point, {}});
        for (const QD_WELD_spot_face_s& sheet : met) {
            QD_WELD_spot_face_data_s& told = spots.back().faces.emplace_back(sheet);
            // The spots hold faces as the assembly shows them, but the sources are listed under
            // the faces that the links made, so the lookup goes back to the prototype.
            const auto source = sources.find(DIEDES_UTILS_OCC_ask_prototype_of_tag(sheet.face));
            if (!sheet.face || source == sources.end()) continue;
            // Position and normal stay. A face of 0 with a handle is thus a hit on a linked face,
            // and a face of 0 without one is a miss.
            told.face = 0;
            told.face_handle = source->second;
        }
    }
    return spots;
}

// Unlike the spot queries, this hands the face sets on as stored, without translating them to the
// assembly.
WELD_weld_info WELD_ask_spot_weld_info(tag_t weld) { return {WELD_ask_body_id(weld), WELD__ask_weld_faces(weld)}; }

WELD_weld_info WELD_ask_seam_weld_info(tag_t weld) { return WELD_ask_spot_weld_info(weld); }
