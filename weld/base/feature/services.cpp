// Deleting features, and questions about the session.
#include "weld/base/feature/services.h"
#include "host/annotation/preferences.h"
#include "host/om/update.h"
#include "host/part/refset.h"
#include "host/pdm/managed.h"
#include "host/ui/display.h"
#include "host/weld/generic.h"
#include "weld/base/feature/entities.h"
#include "weld/base/feature/numbers.h"
#include "weld/base/terms/design_mode.h"
#include "weld/base/terms/work_place.h"

using namespace KYR;

// Answers small questions about parts, occurrences and the session, and makes a few changes that
// commands share. Deletion logs its features and runs the update inside one undo scope. Most
// questions go to the host after a guard, and input that does not fit gives an empty or neutral
// result. FindNextWeldId differs in that it keeps its collected numbers from one call to the next.
int WELD_modl_delete_feature(tag_span features) {
    return UNDO_protect("KY Open Delete Feature", [&] {
        // Everything is logged before the single update, so features that depend on each other go
        // together.
        for (const tag_t t : features) UPDATE_log_object_to_delete(WELD__need_feature(t).ask_tag());
        return UPDATE_do_update().code;
    });
}

bool WELD__has_root_part() { return CONTEXT_ask_root_part() != 0; }
bool Weld_AllowUdoCreation() { return !Weld::IsCollaborativeDesign(); }
void WELD_ensure_part_fully_loaded(tag_t occurrence) {
    if (const auto* component = OM::find_as<PartOccurrence>(OCC_ask_part_occurrence(occurrence)))
        PART_ensure_this_part_fully_loaded(component->ask_part());
}
Matrix4 WELD__ask_transformation_matrix(tag_t occurrence) { return OCC_ask_transform_of_occurrence(occurrence); }
std::optional<int> WELD_find_closest_color_in_part(tag_t part, int colour) {
    constexpr int last_colour = 216; // all parts have the same palette
    // A valid colour comes back unchanged: 216 gives 216, while 0 and 217 give nothing, as does a
    // tag that is no part.
    return OM::find_as<PART_part>(part) && colour >= 1 && colour <= last_colour ? std::optional(colour) : std::nullopt;
}

std::string WELD_get_export_dir() {
    const auto* work = OM::find_as<PART_part>(Weld::PartAtWork());
    // While a subset is at work, the export directory is asked of the root part instead.
    const tag_t part = work && work->IsSubset() ? CONTEXT_ask_root_part() : Weld::PartAtWork();
    if (std::string managed = KYMGR_ask_export_directory(part); !managed.empty()) return managed;
    const char* named = std::getenv("KYII_TMP_DIR");
    // A variable that is set but empty counts as not set.
    return named && *named ? named : std::filesystem::current_path().string();
}

namespace KYR::Weld {
bool IsIn9KWMode() {
    if (IsCollaborativeDesign()) return true;
    const int kind = UseAtWork() ? OCC_ask_occurrence_kind(UseAtWork()) : OCC_ordinary;
    // Relies on the order of the occurrence kinds: whatever lies between the two ends counts,
    // except a design feature. A kind inserted between them would count too.
    return kind >= OCC_workset && kind <= OCC_design_control_element && kind != OCC_design_feature;
}
InWorkSet IsInWorkSet(tag_t object) {
    if (!IsIn9KWMode()) return InWorkSet::no;
    const PART_part* root = Part::Context::GetActiveRootPart();
    if (!root) return InWorkSet::undetermined;
    // An occurrence is judged by the part that holds its prototype, so an object of a component
    // below the workset gives `no`.
    const tag_t part = PART_ask_part_of_object(DIEDES_UTILS_OCC_ask_prototype_of_tag(object));
    return root->IsWorkset() && part == root->ask_tag() ? InWorkSet::yes : InWorkSet::no;
}

int ConvertPmiPlanePreferencetoWeld() {
    const int plane = ANN_GBL_preferences().pmiPlane;
    // 1 gives 0, 3 gives 1 and 4 gives 2; everything else, 2 included, gives 3.
    return plane == 1 ? 0 : plane == 3 ? 1 : plane == 4 ? 2 : 3;
}
int FindNextWeldId(tag_t part) {
    // Built on the first call and then shared by the calls for all parts, so the function it is
    // given must not depend on `part`.
    static UsedNumbers used([](FEATURE_RECORD& f) -> std::optional<UsedNumbers::Entry> {
        auto* weld = parms_of<DiedesGenericShipWeldParms>(&f);
        if (!weld) return {};
        return UsedNumbers::Entry{0, weld->GetMaximumWeldIdValue(), FREC_ask_rm_children(f)};
    });
    const std::vector<int>& numbers = used.Of(part, 0);
    // Takes the last number for the highest, so the list has to be ascending. Gaps are not filled:
    // 0, 1, 4 gives 5.
    return numbers.empty() ? 0 : numbers.back() + 1;
}
void SetCollectorInterPart(SC_base* collector, tag_t object) {
    const bool outside = !IsAtHome(DIEDES_UTILS_OCC_ask_prototype_of_tag(object));
    // Written only when it differs, so a collector that is already right is not touched.
    if (collector && collector->IsInterPart() != outside) collector->SetInterPart(outside);
}
void SetBlankStatusInAllOccurrences(tag_t entity, bool blank, int layer) {
    for (const tag_t shown : OCC_ask_occurrences_of_entity(entity)) {
        // The entity may be listed among its own occurrences. It is handled after the loop, where
        // its layer is left alone.
        if (shown == entity) continue;
        ES_write_blank_status(shown, blank);
        // Blanking does not move anything to another layer, nor does a layer below 1.
        if (!blank && layer >= 1) ES_set_layer(shown, layer);
        DSS_REGEN_regen_object(shown);
    }
    ES_write_blank_status(entity, blank);
    DSS_REGEN_regen_object(entity);
}
void AddFeatureChildrenToReferenceSet(const FEATURE_RECORD& f, const std::string& name) {
    if (const tag_t set = OCC_find_ref_set_by_name(f.ask_part(), name))
        for (const tag_t t : FREC_ask_rm_children(f)) OCC_add_to_reference_set(set, t);
}
} // namespace KYR::Weld
