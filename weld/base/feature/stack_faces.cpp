// Weld points know their faces; the plain points of named sets name them in attributes.
#include "weld/base/feature/stack_faces.h"
#include "host/feature/modelling.h"
#include "host/part/context.h"
#include "host/part/entity_type.h"
#include "host/part/occurrence.h"
#include "host/system/text.h"
#include "weld/base/feature/attributes.h"
#include "weld/base/feature/bodies.h"
#include "weld/base/feature/discrete.h"
#include "weld/base/feature/entities.h"
#include "weld/base/feature/faults.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/feature/sources.h"
#include <fmt/format.h>

using namespace KYR;
using namespace KYR::Weld;

// ---- from attributes ----------------------------------------------------------------------------------------------

static tag_t named_face(tag_t point, std::size_t set, int number) {
    // Builds the attribute title from what, set and number, so the first face of the second set is
    // read from "WeldConObject_2_1" and its component from "Weldpartocc_2_1".
    const auto named = [&](const char* what) {
        return OM::of_handle(AskText(point, fmt::format("{}_{}_{}", what, set, number)));
    };
    const tag_t face = named("WeldConObject"), component = named("Weldpartocc");
    // A face that no longer exists gives 0, which the caller leaves out of its set.
    if (!OM::find(face)) return 0;
    if (OCC_is_part_occurrence(component)) return OCC_find_occurrence(component, face);
    // Without a component the face itself is the answer, but only while no root occurrence is
    // loaded for the root part; otherwise it counts as not found.
    return OCC_ask_loaded_root_of_occ_part(CONTEXT_ask_root_part()) ? 0 : face;
}

WELD_face_sets WELD_get_spot_weld_faces_from_attributes(tag_span points) {
    WELD_face_sets out;
    tag_t parent = 0;
    for (const tag_t point : points) {
        // Only a point changes the parent. Other tags in the span go with the parent of the point
        // before them, and are skipped while there is none.
        if (RM_ask_entity_type(point) == EntityType::point.type) parent = WELD__ask_parent_point(point);
        if (!parent) continue;
        // With several parents, the last one that names an overlap body decides.
        if (const tag_t overlap = OM::of_handle(AskText(parent, "WeldOvlpBody"))) out.body = overlap;
        std::vector<int> numbers; // "3_2_1_2": three sets, of two faces, one and two
        for (const std::string& n : STR_split(AskText(parent, "Weldnumset"), '_'))
            if (!n.empty()) numbers.push_back(std::atoi(n.c_str()));
        // Each face needs an attribute of its own, so the number of attributes caps the loop
        // below, however large a count the text states.
        const int most_faces = static_cast<int>(OM::find_as<ENTITY>(parent)->user_attributes().size());
        // numbers[0] is the count of sets and numbers[set] the count of faces in that set. Both
        // limits matter: "3_2_1" announces three sets but has counts for only two, so the third is
        // not read.
        for (std::size_t set = 1; set < numbers.size() && static_cast<int>(set) <= numbers[0]; ++set) {
            // Set n of each parent goes into entry n - 1, so the same sheet is merged over all
            // points.
            if (out.faces.size() < set) out.faces.resize(set);
            tag_list& merged = out.faces[set - 1];
            for (int k = 1; k <= std::min(numbers[set], most_faces); ++k)
                if (const tag_t face = named_face(parent, set, k); face && !std::ranges::count(merged, face)) {
                    merged.push_back(face);
                    // One face that was found is enough; others that gave 0 do not take this back.
                    out.all_valid = true;
                }
        }
    }
    // Drops the empty entries that resize made when not a single face was found. The body stays.
    if (!out.all_valid) out.faces.clear();
    return out;
}

// ---- of a weld set ------------------------------------------------------------------------------------------------

static WELD_face_sets faces_of_first_point(FEATURE_RECORD& set) {
    // Only the first weld point is asked; a set without one gives an empty answer.
    for (const FEATURE_RECORD* member : FSET_ask_group_members(set))
        if (IsWeldPoint(member)) return parms_of<DiscreteWeld>(member)->AskStack();
    return {};
}

// A named set measures from its first sheet to each of the others.
static std::vector<tag_list> faces_of_measured_sheets(FEATURE_RECORD& set) {
    tag_list sheets;
    for (const FEATURE_RECORD* f : WELD__ask_feat_tag_from_fset(set, "DISTANCE_EXP")) {
        const tag_t from = parms_of<GEXP_parms>(f)->GetFirst().tag, to = parms_of<GEXP_parms>(f)->GetSecond().tag;
        // Distances that do not run from body to body say nothing about sheets.
        if (!WELD__is_body(from) || !WELD__is_body(to)) continue;
        // The first distance sets the common start. A to B and A to C give the sheets A, B, C; a
        // further one from B to C raises the fault.
        if (sheets.empty()) sheets.push_back(from);
        if (from != sheets[0])
            ERROR_raise(Fault::unfitting_members, "The distances of the weld set start at different sheets");
        sheets.push_back(to);
    }
    std::vector<tag_list> faces;
    std::ranges::transform(sheets, std::back_inserter(faces), WELD__ask_source_faces_of_sheet);
    return faces;
}

// The sheets of a stack are each intersected with one of them, which then stands for the weld.
static tag_t intersected_sheet(std::span<FEATURE_RECORD* const> overlaps, std::size_t sheets) {
    if (sheets < 2) return 0;
    tag_list bodies;
    // A stack of n sheets takes n - 1 intersections, so later ones are ignored.
    for (const FEATURE_RECORD* f : overlaps.first(std::min(overlaps.size(), sheets - 1)))
        if (const auto* overlap = parms_of<META_PARMS>(f))
            bodies.insert(bodies.end(), {overlap->GetTarget().tag, overlap->GetTool().tag});
    // With three sheets, A with B and A with C list A, B, A, C, and A is the one that occurs
    // twice. Two sheets have a single intersection, where nothing repeats, so its target is taken.
    const auto shared =
        std::ranges::find_if(bodies, [&](tag_t t) { return sheets == 2 || std::ranges::count(bodies, t) > 1; });
    return shared == bodies.end() ? 0 : *shared;
}

WELD_face_sets WELD__ask_weld_faces(tag_t weld) {
    auto* set = OM::find_as<FEATURE_RECORD>(weld);
    if (!set) return {};
    if (!FSET_frec_is_a_group(set))
        ERROR_raise(Fault::not_a_feature_set, FREC_ask_displayed_name(*set) + " is no feature set");
    WELD_face_sets out;
    if (IsNamedSetOfPoints(WELD__ask_feat_type_of_set2(weld)))
        out = WELD_get_spot_weld_faces_from_attributes(WELD_ask_body_id(weld));
    else
        out = faces_of_first_point(*set);
    // What follows is only a fallback; all_valid stays false on that way, also when measured
    // sheets supply the faces.
    if (out.all_valid) return out;
    if (auto measured = faces_of_measured_sheets(*set); !measured.empty()) out.faces = std::move(measured);
    const int kind = WELD__ask_feat_type_of_set2(weld) - NamedSet::non_associative;
    const auto overlaps = WELD__ask_feat_tag_from_fset(*set, "INTERSECT(");
    if (!overlaps.empty() && kind != NamedSet::seam && kind != NamedSet::bead) {
        // Replaces a body that the attributes named, even by 0 when no sheet is shared.
        out.body = intersected_sheet(overlaps, out.faces.size());
        return out;
    }
    constexpr const char* left_of_sheets[] = {"UNPARAMETERIZED", "LINKED_FACE", "EXTRACT_FACE"};
    // The types are tried in this order until a body is found, and one from the attributes is
    // kept. When there are intersections, which here means a seam or bead, UNPARAMETERIZED is
    // passed over.
    for (const char* type : std::span(left_of_sheets).subspan(overlaps.empty() ? 0 : 1))
        if (const auto members = WELD__ask_feat_tag_from_fset(*set, type); !members.empty() && !out.body)
            out.body = FREC_ask_body_eid(*members[0]);
    return out;
}
