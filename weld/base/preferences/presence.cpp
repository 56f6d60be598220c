// Whether a part or component holds welds.
#include "weld/base/preferences/presence.h"
#include "host/part/entity_type.h"
#include "host/part/occurrence.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/base/terms/titles.h"

// Leads an occurrence to its prototype part and other objects to the part that owns their
// prototype. Null and stubs give 0.
static tag_t part_of(tag_t t) {
    if (!t || KYR::OM::is_stub(t)) return 0;
    if (OCC_is_part_occurrence(t)) return OCC_ask_prototype_of_occ(t);
    return PART_ask_part_of_object(DIEDES_UTILS_OCC_ask_prototype_of_tag(t));
}
bool WELD_are_there_welds_in_part(tag_t t) {
    // A tag that leads to no part answers false. A part of another kind than ordinary counts even
    // without preferences.
    const auto* part = KYR::OM::find_as<PART_part>(part_of(t));
    return part && (part->ask_kind() != PART_kind::ordinary || KYR::Weld::HasPreferences(part->ask_tag()));
}

WeldSearch Weld_HasWeldObjects(tag_t t, int limit) {
    if (!WELD_are_there_welds_in_part(t)) return {};
    struct Carrier {
        int type;
        std::vector<const char*> titles;
    };
    // One count runs through bodies, points and splines together, so the limit holds for the whole
    // search.
    int examined = 0;
    for (const auto& [type, titles] :
         {Carrier{EntityType::body.type, {Title::weld_type, Title::datum_type, Title::measurement_type}},
          Carrier{EntityType::point.type, {Title::weld_type}}, Carrier{EntityType::spline.type, {Title::weld_type}}})
        for (const tag_t object : OCC_is_part_occurrence(t) ? OCC_cycle_ents_in_part_occ(t, type)
                                                            : ES_cycle_entities_by_type(part_of(t), type)) {
            for (const char* title : titles)
                if (KYR::Attr::HasUserAttribute(object, title, KYR::Attr::Type::string)) return {true, false};
            // The titles are tested before the count: with a limit of 2, a weld in third place is
            // still found, and a third object without titles ends the search.
            if (++examined > limit) return {true, true};
        }
    return {};
}
