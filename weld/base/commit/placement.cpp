// Moves welds to their layers and into their reference sets.
#include "weld/base/commit/placement.h"
#include "host/feature/links.h"
#include "host/part/occurrence.h"
#include "host/part/refset.h"
#include "host/system/defaults.h"
#include "host/system/text.h"
#include "host/ui/display.h"
#include "weld/base/feature/weld_parms.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/base/terms/traits.h"

namespace KYR::Weld {
// Puts weld objects on a layer and into the reference sets that the customer defaults list for the
// family of their kind. Place does both and can add a colour, while the WELD_ functions serve
// callers that bring a layer number of their own. Objects are layered in two ways that must not be
// confused: MoveToLayer makes a layer selectable unless it is that already or the work layer,
// whereas SetLayerOfFeatureEntities sets the number on each entity and leaves the state of the
// layer alone.
void MoveToLayer(std::span<const tag_t> objects, int layer) {
    constexpr int last_layer = 256;
    // Leaving without an error lets Place go on to the reference sets when the preference gives no
    // usable layer, such as 0 or 257.
    if (layer < 1 || layer > last_layer || objects.empty()) return;
    if (const int state = LAYER_ask_state(layer); state != LAYER_WORK && state != LAYER_SELECTABLE)
        LAYER_set_state(layer, LAYER_SELECTABLE);
    for (const tag_t t : objects)
        if (t) ES_layer_move_entity(t, layer);
}

// The default's name is the family's own beginning plus "ReferenceSet". An empty answer yields no
// name in AddToReferenceSets, so such kinds join no set.
static std::string reference_sets_of(int kind) { // names between colons
    const Family family = AskFamily(kind);
    return family == Family::none || Is(kind, Trait::no_reference_set)
               ? ""
               : PMAN_ask_string(WordsOf(family).defaults + std::string("ReferenceSet"));
}
void AddToReferenceSets(std::span<const tag_t> objects, int kind) {
    std::vector<tag_t> members;
    // Promotions are left out, and an occurrence is replaced by its prototype.
    for (const tag_t t : objects)
        if (t && !PROM_is_object_a_promotion(t))
            members.push_back(OCC_is_occurrence(t) ? OCC_ask_prototype_of_occ(t) : t);
    if (members.empty()) return;
    // The sets are looked up and made in the part of the first member alone, so one call serves
    // the objects of a single part.
    const tag_t part = PART_ask_part_of_object(members[0]);
    for (const std::string& listed : STR_split(reference_sets_of(kind), ':')) {
        // Sets are found and made in upper case: "Weld" and "weld" in the default lead to the same
        // set.
        const std::string name = STR_make_uc(listed);
        if (name.empty()) continue;
        if (const tag_t set = OCC_find_ref_set_by_name(part, name))
            for (const tag_t t : members) OCC_add_to_reference_set_tol(set, t);
        else
            OCC_create_reference_set(part, name, members);
    }
}

void Place(int kind, std::span<const tag_t> objects, int colour) {
    MoveToLayer(objects, AskPreference(PreferencesOf(AskFamily(kind)).layer));
    AddToReferenceSets(objects, kind);
    for (const tag_t t : objects)
        if (t && IsColour(colour)) ES_write_color(t, colour);
}
void PlaceLinks(std::span<FEATURE_RECORD* const> links) {
    SetLayerOfFeatureEntities(WELD_ask_pref_construction_layer(), links);
}
void SetLayerOfFeatureEntities(int layer, std::span<FEATURE_RECORD* const> features) {
    if (layer < 1) return;
    for (const FEATURE_RECORD* f : features) {
        if (!f) continue;
        std::vector<tag_t> made = FREC_ask_body_eids(*f);
        if (made.empty()) made = FREC_ask_rm_children(*f);
        for (const tag_t t : made) {
            const bool shown = OM::find_as<BREF>(t) || OM::find_as<POINT>(t) || OM::find_as<CURVE>(t);
            if (shown && ES_ask_entity_layer(t) != LAYER_discarded) ES_set_layer(t, layer);
        }
    }
}
} // namespace KYR::Weld

using namespace KYR::Weld;

void WELD_put_objects_in_layer(int layer, std::span<const tag_t> objects) {
    // Without a 0 in the list the search gives its end, and all objects are moved.
    MoveToLayer({objects.begin(), std::ranges::find(objects, tag_t{0})}, layer);
}
void WELD_put_objs_in_weld_layer2(int layer, int kind, std::span<const tag_t> objects) {
    // A negative layer also keeps the objects out of the reference sets, whereas 0 is turned away
    // only later, in MoveToLayer.
    if (layer < 0) return;
    WELD_put_objects_in_layer(layer, objects);
    AddToReferenceSets(objects, kind);
}
void WELD_put_points_in_weld_layer(int layer, const FEATURE_RECORD* weld_point, int kind) {
    const auto* weld = KYR::parms_of<WeldParms>(weld_point);
    if (!weld) return;
    std::vector<tag_t> shown = FREC_ask_body_eids(*weld_point);
    if (const tag_t point = weld->AskPoint()) shown.push_back(point);
    WELD_put_objs_in_weld_layer2(layer, kind, shown);
    for (const tag_t t : shown) DSS_REGEN_regen_object(t);
}
