// The face sets of a weld point that knows its faces: they are checked, and only what is no face, or has moved away
// from the weld, is searched for.
#include "weld/base/feature/connected_parts.h"
#include "weld/base/feature/discrete.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/plates/face_sets.h"
#include "weld/base/sheet/made_objects.h"
#include "weld/base/terms/titles.h"
#include <algorithm>

namespace KYR::Weld {
static OwnFaces stored_faces(const WELD_ADV_POINT_s& point, bool check_run) {
    const tag_t weld = DIEDES_UTILS_OCC_ask_prototype_of_tag(point.object.tag);
    if (Attr::HasUserAttribute(weld, Title::retained_weld)) return {};
    if (const WELD_face_sets named = WELD_get_spot_weld_faces_from_attributes({&weld, 1}); named.all_valid)
        return {.sets = named.faces};
    const auto* discrete = parms_of<DiscreteWeld>(WeldOf(weld));
    return discrete ? discrete->AskOwnFaces(check_run) : OwnFaces{};
}

namespace {
struct Checking {
    const Point3& position;
    const PlateSearch& plates;
    bool hidden_counts; // a mark may lie on a face that nobody sees
    tag_t leading;      // the face of the first set, through which the line to the others goes

    // In the part that `beside` lies in.
    std::optional<PlateHit> FaceInPart(std::size_t set, tag_t beside) const {
        const tag_t part = PartOrComponentOf(beside);
        const auto is_it = [part](tag_t component) { // the displayed part itself has an occurrence, too
            return component == part || (!OCC_ask_instance(component) && PART_ask_part_of_object(component) == part);
        };
        if (set == 0) return plates.NearestFace(position, is_it);
        if (ES_solid_is_a_face(leading))
            for (const PlateHit& hit : plates.FacesInLine(position, leading, is_it))
                if (hit.face != leading) return hit;
        return std::nullopt;
    }
    // Beside a plate its cut face may be the nearest, which is no place for the weld.
    bool LooksLike(tag_t before, const PlateHit& now) const {
        const Vector3 normal = MODL_ask_face_parm(before, position).normal;
        return std::abs(dot(normal, now.normal)) > std::cos(45 * degrees);
    }
    // A weld lies on one of the faces that were picked on a sheet: the others may be far away.
    bool IsOnOneOf(const tag_list& entries) const {
        return std::ranges::any_of(entries,
                                   [&](tag_t t) { return ES_solid_is_a_face(t) && plates.IsInReach(position, t); });
    }
    WELD_ADV_FACE_s Check(std::size_t set, tag_t entry, bool is_on_sheet) {
        const bool is_face = ES_solid_is_a_face(entry);
        if ((WELD_ADV__is_hidden(entry) && !(is_face && hidden_counts)) || WELDPT_is_weld_generated_object(entry))
            return MissingFace();
        if (is_face && is_on_sheet) { // twice the same: the sheet is folded over, and welded to itself
            const auto other = set && entry == leading ? FaceInPart(set, entry) : std::nullopt;
            return {{other ? other->face : entry}};
        }
        const auto hit = FaceInPart(set, entry);
        if (!hit || (is_face && !LooksLike(entry, *hit))) return MissingFace();
        leading = hit->face;
        if (set || IsWithinFindingTolerance(*hit)) return {{hit->face}};
        return {{hit->face, WELD_ADV_status::error, WELD_ADV_code::too_far}};
    }
};
} // namespace

bool TakeOwnFaces(WELD_ADV_POINT_s& point, const PlateSearch& plates, bool check_run) {
    OwnFaces own = stored_faces(point, check_run);
    point.reference_sheet_none = own.reference_sheet_none;
    std::vector<tag_list>& sets = own.sets;
    if (sets.empty() || sets[0].empty() || !sets[0][0]) return false;
    for (tag_list& entries : sets) entries = DIEDES_UTILS_OCC_convert_tags(entries);

    // In an opening or over it, or beyond the border of its sheet.
    const bool lies_beside = Is(point.feature_type, Trait::in_opening | Trait::beside_sheet) ||
                             Is(KindOf(point.object.tag), Trait::over_hole);
    Checking checking{point.position, plates, own.hidden_counts, sets[0][0]};
    for (std::size_t k = 0; k < sets.size(); ++k) {
        WELD_ADV_face_set& set = point.face_sets.emplace_back();
        const bool is_on_sheet = lies_beside || checking.IsOnOneOf(sets[k]);
        for (const tag_t entry : sets[k]) set.push_back(checking.Check(k, entry, is_on_sheet));
        if (set.empty()) set.push_back(MissingFace());
        const auto away = [&](const WELD_ADV_FACE_s& f) { return plates.Distance(point.position, f.object.tag); };
        if (set.size() > 1) std::iter_swap(set.begin(), std::ranges::min_element(set, {}, away));
    }
    return true;
}
} // namespace KYR::Weld
