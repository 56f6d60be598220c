// Characteristics for the host's other libraries. The module keeps no list of its own: each caller holds the
// definitions that it has read, and hands them in. `states` are bits of Characteristic::State.
#pragma once
#include "weld/base/characteristics/attributes.h"
#include "weld/base/characteristics/markers.h"
#include "weld/base/terms/enumerations.h"
#include <optional>

using WELD_charx_s = KYR::Weld::Characteristic;
using WELD_charx_list = KYR::Weld::Characteristics;
using WELD_charx_attrib_info_s = KYR::Attr::Attr;
using WELD_texts = std::vector<std::string>;

// ---- reading
KYR::Weld::CharacteristicDefinitions WELD_charx_read_to_list(int kind);
KYR::Weld::CharacteristicDefinitions WELD_charx_read_to_list_ja(int builder_type);
KYR::Weld::CharacteristicsWords WELD_GetCharxCharacteristicName(int builder_type);
std::string WELD_CHARX_get_feat_type_from_weld_type(int kind); // "CUSTOM1_POINT_FEATURE"; empty: it has none
WELD_charx_list WELD_pref_read_available_charx_from_dpx(const std::string& key);
WELD_charx_list WELD_read_read_available_charx_from_strings(const WELD_texts& definitions);

// ---- listing. The one titled "none" only carries markers, and has neither a place nor a name for users.
WELD_charx_list WELD_CHARX_ask_nodes_from_charx_type(const WELD_charx_list&, int states);
const WELD_charx_s* WELD_charx_ask_node(const WELD_charx_list&, int index);
bool WELD_charx_is_appl_charx_read(const WELD_charx_list&); // it holds more than definitions
// Titles and values leave out the characteristics that are to be removed.
WELD_texts WELD_charx_ask_charx_titles(const WELD_charx_list&, int states); // their names
WELD_texts WELD_charx_ask_attr_titles(const WELD_charx_list&, int states);
WELD_texts WELD_charx_ask_attr_type_str(const WELD_charx_list&, int states);  // empty for one without a type,
WELD_texts WELD_charx_ask_attr_value_str(const WELD_charx_list&, int states); // which has no entry here
std::vector<WELD_charx_attrib_info_s> WELD_charx_ask_weld_attr_values(const WELD_charx_list&);

// ---- searching; null: none
const WELD_charx_s* WELD_check_if_node_exists(const WELD_charx_list&, int states, const WELD_charx_attrib_info_s&);
const WELD_charx_s* WELD_charx_check_if_node_exists(const WELD_charx_list&, int states,
                                                    const WELD_charx_attrib_info_s&);
const WELD_charx_s* WELD_charx_ask_node_frm_attribute(const WELD_charx_list&, int states, std::string_view title,
                                                      std::string_view type_word);
const WELD_charx_s* WELD_charx_ask_list_node_frm_attribute(const WELD_charx_list&, int states, std::string_view title,
                                                           std::string_view type_word);
KYR::Weld::CommonCharacteristics WELD_charx_compare_list(const WELD_charx_list&, const WELD_charx_list&);

// ---- texts
std::string WELD_pref_strip_spaces(std::string_view);
WELD_texts WELD_CHARX_split_string_to_list(std::string_view, std::string_view separators); // trimmed
WELD_texts WELD_charx_ask_option_str_list(std::string_view, std::string_view separators);  // as they stand
bool WELD_charx_is_integer_string(std::string_view);                                       // also an empty one
bool WELD_charx_is_real_string(std::string_view);
WELD_texts WELD_charx_ask_attrib_list_for_dlg(const WELD_charx_list&, int states); // "CLASS -> 3(Integer)"
struct WELD_charx_dialog_text {
    std::string title, type;
    std::optional<std::string> value;
};
WELD_charx_dialog_text WELD_charx_split_attrib_string_of_dlg(std::string_view);
// Of a menu's entries: integer, real, text, without value.
std::optional<KYR::WeldJA::WeldAttribType> WELD_charx_ask_attrib_type_of_opt_index(int index, bool is_string);

// ---- markers
int WELD_CHARX_ask_marker_from_marker_name(std::string_view);
int WELD_CHARX_ask_marker_from_str(const std::string& markers, int sheets);
KYR::Weld::MarkerAndColour WELD_CHARX_ask_marker_color_from_list(const std::string& markers, const std::string& colours,
                                                                 const std::string& options, std::string_view value);
KYR::Weld::MarkerAndColour WELD_CHARX_ask_default_marker(const WELD_charx_list& definitions, int sheets,
                                                         const std::string& text);
KYR::Weld::MarkerAndColour WELD_charx_ask_display_marker(const WELD_charx_list& definitions,
                                                         const WELD_charx_list& of_point, int sheets);
KYR::Weld::MarkerAndColour WELD_CHARX_ask_marker_and_color_from_obj(const WELD_charx_list& definitions, tag_t);

// ---- writing
void WELD_charx_assign_feat_attrs(const WELD_charx_list& definitions, tag_t, const WELD_charx_list&, bool group_texts,
                                  int kind);
void WELD_CHARX_assign_required_attrs(const WELD_charx_list& definitions, tag_t, const WELD_charx_list& present);
// A new title or value makes the characteristic `assigned`. One of the old type joins the list, to be removed.
void WELD_charx_edit_attribute(WELD_charx_list&, std::size_t index, const WELD_charx_attrib_info_s&);
void WELD_charx_assign_applied_charx(tag_t, const WELD_charx_list&, const std::string& prefix);
void WELD_charx_reset_attributes(WELD_charx_list&); // after they were written
