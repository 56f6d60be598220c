// What welds write on themselves for users, reports and other applications.
#pragma once
#include "host/part/attribute.h"
#include "weld/common/weld_parms.h"

// ---- plain attributes. What is written on the point or body of a weld point goes to its feature.
void WELD_assign_str_attribute(tag_t, const std::string& title, const std::string& value);
void WELD_assign_ref_attribute(tag_t, const std::string& title, const EXP_expression&); // always shows its value
void WELD_delete_attribute(tag_t, const std::string& title);

// Of the object, else of the weld that it belongs to; titles may be aliases.
std::optional<KYR::Attr::Attr> WELD__read_attribute(tag_t, const std::string& title);
std::vector<std::string> WELD_populate_attr_list(std::span<const tag_t> welds); // all titles, each once
// The user's own: false for the titles that the module itself writes on welds of this kind.
bool WELD_is_charx_attribute(int kind, std::string_view title);

namespace KYR::Weld {
// Locked: users and scripts cannot change it. A text of the same title is removed before a number is written.
void SetLocked(tag_t, const std::string& title, Attr::Value, int unit = 0, const std::string& category = {});
void SetMark(tag_t, const std::string& title, bool present);                // an attribute without value: "FIELD WELD"
std::string FormatNumber(double, int decimals, bool decimal_comma = false); // trailing zeros as annotations show them
void SetFormattedNumber(tag_t, const std::string& title, double);           // with the decimals of weld symbols
void SetPosition(tag_t, const Point3&);                                     // "X_Pos", "Y_Pos", "Z_Pos"
void SetWeldVolume(tag_t object, tag_t body);                               // locked "Weld Volume"
void SetSegmentLength(tag_t object, double length);         // locked "Segment Length", in units of the part
void CopyAttributes(tag_t from, std::span<const tag_t> to); // replaces those of the same title

// "<title> 1", "<title> 2", ...: a number of each connected part, as the preferences choose it. Family: 1 weld, 2
// datum, 3 measurement. The last one is repeated up to `minimum`. While connected parts are missing the old ones stay.
void SetConnectedPartTitles(FEATURE_RECORD&, int family, int minimum, bool sort);
std::vector<std::string> AskConnectedPartTitles(tag_t); // in the order of their numbers
void ForgetConnectedParts(tag_t);                       // the post-update writes them anew

void CheckPastedId(FEATURE_RECORD&); // warns when another weld of the part has its identifier
} // namespace KYR::Weld
