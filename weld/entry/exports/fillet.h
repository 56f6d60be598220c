// The steps of making a fillet weld, one by one, for libraries that make fillets without the builder.
#pragma once
#include "weld/kinds/fillet/feature.h"

void FILLWELD_read_appl_data(FILLWELD_appl_data_s&); // from the feature that it names
int FILLWELD_PostUpdate(FEATURE_RECORD*);            // connected parts, hatching and the attributes of the body
tag_t FILLWELD_ask_feat_body(tag_t feature);         // 0: none
void FILLWELD_set_weld_grid_hatching(tag_t body, double weld_size);

// The new weld picks by copies of the record's collectors and sections; after a code they are gone again.
int WeldFillet_create_feature_with_copied_collectors(FILLWELD_appl_data_s&);
tag_t FILLWELD_copy_collector(tag_t); // 0 for 0; raises 3630020 for what is none
tag_t FILLWELD_copy_section(tag_t);

std::vector<FEATURE_RECORD*> WeldFillet_get_fillet_frecs_from_fset(FEATURE_RECORD* set); // in feature order
void WeldFillet_reorder_and_replace_fset_members(FEATURE_RECORD* set, std::span<FEATURE_RECORD* const> members);
void WeldFillet_put_bodies_in_layers(std::span<FEATURE_RECORD* const>);           // what is no fillet is construction
void WeldFillet_set_color_and_attribute(tag_t body, const FILLWELD_appl_data_s&); // by the current preferences

// ---- attributes; nothing happens to a 0
std::string FILLWELD_format_number_text(std::string); // zeros and decimal sign as annotations have them
void FILLWELD_assign_str_attribute_with_formula(tag_t, const std::string& title, double);
void FILLWELD_assign_weld_volume_attribute(tag_t, tag_t body);
void WeldFillet_assign_null_attribute(tag_t, const std::string& title);
void WeldFillet_assign_str_attribute(tag_t, const std::string& title, const std::string& value);
void WeldFillet_delete_attribute(tag_t, const std::string& title, KYR::Attr::Type);

// ---- names of values. A text gives its index, or 875033; without one the index gives its text, if it has one.
int FILLWELD_map_enum_name(std::span<const char* const> table, int& index, std::optional<std::string>& text);
int WeldFillet_map_enum_name(std::span<const char* const> table, int& index, std::optional<std::string>& text);
const char* FILLWELD_ask_contour_type_name(int);
