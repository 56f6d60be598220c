// The names by which other libraries know the steps of a fillet weld.
#include "weld/entry/exports/fillet.h"
#include "weld/base/commit/faults.h"
#include "weld/base/commit/steps.h"
#include "weld/base/feature/bodies.h"
#include "weld/base/feature/hatching.h"
#include "weld/base/preferences/preferences.h"

using namespace KYR;
using namespace KYR::Weld;

// Only `frec` is read from the record; everything else in it is overwritten by what ReadFillet
// returns.
void FILLWELD_read_appl_data(FILLWELD_appl_data_s& record) {
    if (!record.frec) ERROR_raise(Fault::wrong_parameters);
    record = ReadFillet(*record.frec);
}
// A feature that has no fillet parameters is left alone and counts as success.
int FILLWELD_PostUpdate(FEATURE_RECORD* f) {
    auto* fillet = parms_of<FilletWeldParms>(f);
    return fillet ? fillet->WriteAttributes(*f) : 0;
}
tag_t FILLWELD_ask_feat_body(tag_t feature) { return WELD_modl_ask_feat_body(feature); }
void FILLWELD_set_weld_grid_hatching(tag_t body, double weld_size) { HatchWeld(body, weld_size); }

// A null tag gives 0, so an unset collector or section stays unset. A tag of some other type
// raises a fault instead of passing for unset.
template <class Picked> static tag_t copy_of(tag_t t) {
    const auto* picked = OM::find_as<Picked>(t);
    if (t && !picked) ERROR_raise(Fault::collector_not_copied);
    return picked ? picked->Copy()->ask_tag() : 0;
}
tag_t FILLWELD_copy_collector(tag_t t) { return copy_of<SC_collector>(t); }
tag_t FILLWELD_copy_section(tag_t t) { return copy_of<SC_section>(t); }

// The feature is built on copies held in `own`, so the caller's record keeps its own collectors
// and sections and receives only `frec`. After success the copies stay, as the new feature uses
// them; after an error code they are destroyed.
int WeldFillet_create_feature_with_copied_collectors(FILLWELD_appl_data_s& record) {
    FILLWELD_appl_data_s own = record;
    tag_list copies;
    const auto drop_copies = [&] {
        for (const tag_t t : copies) OM::destroy(OM::find(t));
    };
    try {
        // Each copy is noted as soon as it is made. If copying fails at the collector of the
        // second set, the two copies of the first are already listed and can be dropped.
        for (FILLWELD_face_set_s* set : {&own.face_set1, &own.face_set2}) {
            copies.push_back(set->collector = FILLWELD_copy_collector(set->collector));
            copies.push_back(set->section = FILLWELD_copy_section(set->section));
        }
    } catch (...) {
        drop_copies();
        throw;
    }
    const int code = FILLWELD_create_fillet_weld_feature(own);
    record.frec = own.frec;
    if (code) drop_copies();
    return code;
}

// Members of the set that are no fillet welds are left out, and a null set gives an empty list.
std::vector<FEATURE_RECORD*> WeldFillet_get_fillet_frecs_from_fset(FEATURE_RECORD* set) {
    if (!set) return {};
    std::vector<FEATURE_RECORD*> members = those(FSET_ask_group_members(*set), FilletWeldParms::IsFilletWeld);
    FREC_sort_frecs(members);
    return members;
}
void WeldFillet_reorder_and_replace_fset_members(FEATURE_RECORD* set, std::span<FEATURE_RECORD* const> members) {
    if (set) WELDPT_replace_fset_members(*set, members);
}
void WeldFillet_put_bodies_in_layers(std::span<FEATURE_RECORD* const> features) {
    for (const FEATURE_RECORD* f : features)
        if (FilletWeldParms::IsFilletWeld(f))
            WELD_put_objs_in_weld_layer2(WELD_ask_pref_weld_object_layer(), Kind::fillet, FREC_ask_body_eids(*f));
        else if (f)
            WELD_put_objects_in_layer(WELD_ask_pref_construction_layer(), FREC_ask_body_eids(*f));
}
void WeldFillet_set_color_and_attribute(tag_t body, const FILLWELD_appl_data_s& record) {
    // The setting is applied only if it is a colour; otherwise the body keeps the one it has.
    const int colour = record.associative ? WELD_ask_pref_assoc_color() : WELD_ask_pref_non_assoc_color();
    if (IsColour(colour)) ES_write_color(body, colour);
}

std::string FILLWELD_format_number_text(std::string number) { return AsAnnotationsWrite(std::move(number)); }
void FILLWELD_assign_str_attribute_with_formula(tag_t t, const std::string& title, double value) {
    if (t) SetFormattedNumber(t, title, value);
}
void FILLWELD_assign_weld_volume_attribute(tag_t t, tag_t body) {
    if (t && body) SetWeldVolume(t, body);
}
void WeldFillet_assign_null_attribute(tag_t t, const std::string& title) { WELD_assign_null_attribute(t, title); }
void WeldFillet_assign_str_attribute(tag_t t, const std::string& title, const std::string& value) {
    WELD_assign_str_attribute(t, title, value);
}
void WeldFillet_delete_attribute(tag_t t, const std::string& title, Attr::Type type) {
    // Asking first makes the removal of an absent attribute do nothing.
    if (t && Attr::HasUserAttribute(t, title, type)) Attr::RemoveUserAttribute(t, title, type);
}

// Works in both directions, depending on whether `text` is set. With the table A, B, C, an unset
// text and index 1 give "B", and the text "C" gives index 2. An index outside the table leaves the
// text unset and still returns 0, so callers must look at the text.
int FILLWELD_map_enum_name(std::span<const char* const> table, int& index, std::optional<std::string>& text) {
    if (!text) {
        if (index >= 0 && index < std::ssize(table)) text = table[static_cast<std::size_t>(index)];
        return 0;
    }
    const auto found = std::find(table.begin(), table.end(), *text);
    // An unknown text is an error, and `index` keeps its former value.
    if (found == table.end()) return Fault::not_a_feature;
    index = static_cast<int>(found - table.begin());
    return 0;
}
int WeldFillet_map_enum_name(std::span<const char* const> table, int& index, std::optional<std::string>& text) {
    return FILLWELD_map_enum_name(table, index, text);
}
const char* FILLWELD_ask_contour_type_name(int type) { return WeldFillet_contour_str(Contour(type)); }
