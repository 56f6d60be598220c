// Objects by their parts, welds with a solid body, and the faces of a rule.
#include "weld/base/plates/utilities.h"
#include "host/feature/links.h"
#include "host/geometry/within.h"
#include "host/pdm/contents.h"
#include "host/system/text.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/feature/links.h"
#include "weld/base/geometry/face_queries.h"
#include "weld/base/geometry/owned.h"
#include "weld/base/preferences/defaults.h"
#include "weld/base/sheet/faults.h"
#include "weld/base/terms/traits.h"
#include <map>

namespace KYR::Weld::Utils {
// ---- by part ------------------------------------------------------------------------------------------------------

std::vector<tag_list> GroupBy(tag_span objects, tag_t (&key)(tag_t)) {
    // Answers questions about weld bodies and the faces they rest on, without keeping state
    // between calls. Objects are grouped by a key or by the part behind them, and features are
    // traced to a weld with a solid body, if need be through the members of a weld set. Distances
    // between a body and the face lists of its plates tell whether the weld has left them, and the
    // note functions turn such findings into diagnostics on the feature. Distances are compared in
    // kernel units, so tolerances and results in part units are scaled on the way.
    std::vector<tag_list> groups;
    // Maps each key to the index of its group. The map sorts by key, but the groups stay in order
    // of first appearance: keys 7, 3, 7 give the first and third object, then the second.
    std::map<tag_t, std::size_t> places;
    for (const tag_t t : objects) {
        // The size before the insertion is the index that a new group will get, so that group must
        // be appended before anything else is.
        const auto [place, fresh] = places.emplace(key(t), groups.size());
        if (fresh) groups.emplace_back();
        groups[place->second].push_back(t);
    }
    return groups;
}

// An occurrence counts for its own component. Anything else that a link feature made is traced to
// the source of the link, and falls back to its own part when that source is gone.
static tag_t part_behind(tag_t object) {
    const FEATURE_RECORD* maker = OCC_is_occurrence(object) ? nullptr : MOD_UI_ask_frec_of_disp_entity(object);
    const tag_t source = maker ? VEXIL_ask_link_source(*maker) : 0;
    if (!OM::find(source)) return PartOrComponentOf(object);
    // Without a maker the source is 0, so reaching this line relies on find giving nothing for 0.
    // A source that isn't shown through the link counts for its own part.
    const tag_t shown = ShownThrough(VEXIL_ask_link_xform(*maker), source);
    return PartOrComponentOf(shown ? shown : source);
}
std::vector<tag_list> GroupByPartFromCollector(const SC_collector* collector) {
    if (!collector) return {};
    // The order of this map is the order of the result; within a group the objects stay as the
    // collector gave them.
    std::map<tag_t, tag_list, std::greater<>> by_part;
    for (const tag_t t : DIEDES_UTILS_OCC_convert_tags(collector->AskKyEids())) by_part[part_behind(t)].push_back(t);
    std::vector<tag_list> groups;
    for (auto& [part, objects] : by_part) groups.push_back(std::move(objects));
    return groups;
}

// ---- welds with a solid body --------------------------------------------------------------------------------------

static bool has_solid(const FEATURE_RECORD* f) {
    // Groups are refused here, so a caller that wants a weld inside one has to go through
    // first_with_solid.
    const auto* weld = parms_of<WeldParms>(f);
    return weld && !FSET_frec_is_a_group(f) && Is(weld->Kind(), Trait::solid);
}
static const FEATURE_RECORD* first_with_solid(const FEATURE_RECORD& group) {
    const auto members = FSET_GetAllMembersOfFeatureSet(group);
    const auto first = std::ranges::find_if(members, has_solid);
    return first == members.end() ? nullptr : *first;
}
static const FEATURE_RECORD* solid_weld(const FEATURE_RECORD* f) {
    return parms_of<WeldFsetParms>(f) ? first_with_solid(*f) : has_solid(f) ? f : nullptr;
}

bool ConnectionFinderIsSolidBodyWeld(tag_t feature) { return solid_weld(OM::find_as<FEATURE_RECORD>(feature)); }
tag_t ConnectionFinderGetBodyOfWeldSolid(const FEATURE_RECORD* f) {
    // A group is searched whatever its parameters are, while solid_weld looks only into those with
    // WeldFsetParms and gives nothing for other groups.
    const FEATURE_RECORD* weld = FSET_frec_is_a_group(f) ? first_with_solid(*f) : solid_weld(f);
    return weld ? FREC_ask_body_eid(*weld) : 0;
}
bool IsWeldMultiPartSelectionCapable(const FEATURE_RECORD* f) {
    const auto* weld = parms_of<WeldParms>(solid_weld(f));
    return weld && !Is(weld->Kind(), Trait::copy);
}

// ---- others -------------------------------------------------------------------------------------------------------

std::optional<std::string> BuildCustomErrorMessage(const WELD_ADV_OBJECT_s& o) {
    // Blanks at the ends count neither as a title nor as a difference, but the message shows the
    // titles untrimmed.
    const std::string_view expected = STR_trim(o.expected_title), found = STR_trim(o.found_title);
    if (expected.empty() || found.empty() || expected == found) return std::nullopt;
    std::string text = System::L10N::Localize("ExpectedFoundTxt", "Expected:%s Found:%s", "Modeling:Insert->Joinara");
    std::size_t at = 0;
    for (const std::string& value : {o.expected_title, o.found_title}) {
        // The search goes on behind the inserted text, so a "%s" within a title is not filled in.
        // With 4711 the first place is 9, the search resumes at 13 and finds the second at 20. A
        // translation with fewer places just ends the loop.
        if ((at = text.find("%s", at)) == text.npos) break;
        text.replace(at, 2, value);
        at += value.size();
    }
    return text;
}

static double way_in_metres(tag_t body, tag_t face) { // endless when one of them is gone
    const auto gap = s392(DIEDES_UTILS_OCC_ask_occ_of_tag(body), DIEDES_UTILS_OCC_ask_occ_of_tag(face));
    return gap ? gap->distance * scale_of(DIEDES_UTILS_OCC_ask_occ_of_tag(body)).to_kernel : HUGE_VAL;
}
bool HasLeftAPlate(tag_t body, const std::vector<tag_list>& plates, double further) {
    // A body without a kernel entity can't be measured and is not reported as having left.
    if (PX_ask_ptag_of_ky_eid(body) == BV_ENTITY_null) return false;
    // The session precision is added so that a face right at the tolerance still counts as near.
    const double reach = FindingTolerance() + further + BV_SESSION_ask_precision();
    const tag_t shown = DIEDES_UTILS_OCC_ask_occ_of_tag(body);
    const auto is_near = [&](tag_t face) { return MIN_is_within(shown, DIEDES_UTILS_OCC_ask_occ_of_tag(face), reach); };
    // One near face is enough to hold a plate. An empty list is passed over here;
    // NoteWhenOffPlates tests for it separately.
    return std::ranges::any_of(
        plates, [&](const tag_list& faces) { return !faces.empty() && std::ranges::none_of(faces, is_near); });
}
double WayToFarthestPlate(tag_t body, const std::vector<tag_list>& plates) {
    double farthest = 0;
    for (const tag_list& faces : plates) {
        // The nearest face counts within a plate, the farthest plate among them all: faces at
        // 0.002 and 0.005 and a second plate at 0.001 give 0.002. A plate that can't be measured
        // stays endless and is left out, so 0 may also mean that none could be measured.
        double way = HUGE_VAL;
        for (const tag_t face : faces) way = std::min(way, way_in_metres(body, face));
        if (way < HUGE_VAL) farthest = std::max(farthest, way);
    }
    return farthest;
}

bool HasLeftItsOpening(const PlaceInOpening& place) {
    constexpr double play = 1e-4;
    return place.beside > play || place.along > FindingTolerance();
}
// Only the whole workset tells it of plates in other subsets.
static void note(FEATURE_RECORD& weld, int fault, const std::string& text = {}) {
    // A weld that already has a diagnostic gets no other from here, so the order in which the note
    // functions are called decides which one it shows.
    if (weld.AskDiagnostics().empty() && PDM_is_shown_whole(weld.ask_tag())) FREC_log_diagnostic(weld, fault, text);
}
void NoteOffPlates(FEATURE_RECORD& weld, bool is_off, const std::string& text) {
    if (is_off) note(weld, Fault::off_its_faces, text);
}
void NoteOnSlope(FEATURE_RECORD& weld, bool is_on_slope) {
    if (is_on_slope) note(weld, Fault::on_slope);
}
void NoteWhenOffPlates(FEATURE_RECORD& weld, const std::vector<tag_list>& plates) {
    NoteOffPlates(weld,
                  std::ranges::any_of(plates, &tag_list::empty) || HasLeftAPlate(FREC_ask_body_eid(weld), plates));
}

std::optional<BoxFrame> AskBoundingBox(tag_t object) {
    if (PX_ask_ptag_of_ky_eid(object) == BV_ENTITY_null) return std::nullopt;
    const BV_oriented_box box = FILLWELD_ask_nabox_of_topols({&object, 1});
    const Point3 m = middle(box.low, box.high);
    // The middle is given along the axes of the box and must be turned before it is added to the
    // origin: with origin (1, 0, 0), x axis (0, 1, 0) and middle (2, 0, 0) the centre is (1, 2,
    // 0), then scaled to part units.
    return BoxFrame{(box.origin + box.axes.x * m.x + box.axes.y * m.y + box.axes.z * m.z) * scale_of(object).to_part,
                    box.axes};
}

// As the displayed assembly shows them; `part` holds the rule.
static tag_list faces_of_rule(const SC_rule& rule, tag_t part) {
    // This collector exists only to resolve one rule; its faces are copied into a list before it
    // is destroyed.
    SC_collector* alone = SC_collectorFactory::from_rules(part, {rule});
    const tag_list faces = DIEDES_UTILS_OCC_convert_tags(alone->AskKyEids());
    OM::destroy(alone);
    return faces;
}

tag_list ConnectionFinderNearestFacePerRule(BV_ENTITY_t entity, const SC_collector& collector, double tolerance) {
    tag_list out;
    for (const SC_rule& rule : collector.AskRules()) {
        tag_t nearest = 0;
        // Larger than any real distance, so the first face that can be measured is taken.
        double least = 1e19;
        for (const tag_t face : faces_of_rule(rule, collector.ask_part())) {
            const KernelCopy copy = INT__get_bv_face_from_face(face);
            // Holds the temporary entity to the end of this pass, past the measurement that needs
            // it.
            const Owned temporary(copy.temporary);
            const BV_range_r r = copy.entity == BV_ENTITY_null ? BV_range_r{} : BV_range(copy.entity, entity);
            // Of two faces equally far the earlier one stays.
            if (!r || r.distance >= least) continue;
            nearest = face;
            least = r.distance;
            // Near enough ends the search, even if a later face would be nearer. A tolerance of
            // 0.5 at a scale of 0.001 is 0.0005, so a face at 0.0003 stops here.
            if (least < tolerance * scale_of(collector.ask_part()).to_kernel) break;
        }
        // A rule without a measurable face adds nothing, so positions in the result need not match
        // those of the rules.
        if (nearest) out.push_back(nearest);
    }
    return out;
}
} // namespace KYR::Weld::Utils
