// What welds write on themselves for users, reports and other applications.
#pragma once
#include "weld/base/feature/weld_parms.h"

// The feature of a weld point's point, or of any smart object; of a feature itself. Null for anything else.
FEATURE_RECORD* WELD_spot_get_sm_point_feature(tag_t);

// Writers do nothing for a 0. Numbers and marks stay on the object;
void WELD_assign_int_attribute(tag_t, const std::string& title, int);
void WELD_assign_real_attribute(tag_t, const std::string& title, double);
void WELD_assign_null_attribute(tag_t, const std::string& title);
// a weld point's texts belong to its feature, wherever they are written.
void WELD_assign_str_attribute(tag_t, const std::string& title, const std::string& value);
void WELD_assign_str_attribute_lock(tag_t, const std::string& title, const std::string& value);
void WELD_assign_decimal_places_str_attribute(tag_t, const std::string& title, double); // as many as weld symbols have
void WELD_assign_ref_attribute(tag_t, const std::string& title, const EXP_expression*); // a text that names it
void WELD_delete_attribute(tag_t, const std::string& title); // of the feature, when the object has one as above
std::string WELD_remove_trailing_zeros(std::string number);  // unless annotations show them

std::vector<KYR::Attr::Attr> WELD__cycle_attributes(tag_t); // its own, in their order
// Of the object, else of the weld that it belongs to; also by an alias.
std::optional<KYR::Attr::Attr> WELD__read_attribute(tag_t, const std::string& title);
std::vector<std::string> WELD_populate_attr_list(std::span<const tag_t> welds); // all their titles, each once
// The user's own: false for the titles that the module itself writes on welds of this kind.
bool WELD_is_charx_attribute(int kind, std::string_view title);

namespace KYR::Weld {
std::string AskText(tag_t, const std::string& title); // as WELD__read_attribute finds it; empty: none, or no text
// Locked: users and scripts cannot change it. It replaces one of the same title and another type.
void SetLocked(tag_t, const std::string& title, Attr::Value, int unit = 0, const std::string& category = {});
void SetMark(tag_t, const std::string& title, bool present); // an attribute without value: "FIELD WELD"
// In place of all texts that an earlier run has written, which `is_old` tells by their titles. What stays the same
// isn't touched, so that a run that finds nothing new leaves nothing to be saved.
using TitledTexts = std::vector<std::pair<std::string, std::string>>; // titles and values
void ReplaceTexts(tag_t weld, const TitledTexts&, const std::function<bool(const std::string&)>& is_old);
// With or without trailing zeros, as annotations write numbers. The decimal point stays one.
std::string FormatNumber(double, int decimals);
std::string AsAnnotationsWrite(std::string number);               // their trailing zeros and their decimal sign
void SetFormattedNumber(tag_t, const std::string& title, double); // locked, exactly as annotations write it
std::optional<double> NumberOf(const Attr::Value&);               // a text is one, too: 0 when it says something else
// The units in which an object tells its lengths as texts and plain numbers: 1 or 25.4. Those of its own part; and the
// data management counts in millimetres.
double MillimetresOf(tag_t object);
Attr::Value MeasuredIn(double millimetres, tag_t object, const Attr::Attr&); // in units of so many; the type stays
void SetPosition(tag_t, const Point3&);                                      // "X_Pos", "Y_Pos", "Z_Pos"
void SetDirection(tag_t, const std::array<const char*, 3>& titles, const Vector3&); // as texts
void SetWeldVolume(tag_t object, tag_t body);               // locked "Weld Volume", in units of the part
void SetWeldVolume(tag_t object, BV_ENTITY_t solid);        // the same while the body is being built
void SetSegmentLength(tag_t object, double length);         // locked "Segment Length"
void CopyAttributes(tag_t from, std::span<const tag_t> to); // replaces those of the same title
} // namespace KYR::Weld
