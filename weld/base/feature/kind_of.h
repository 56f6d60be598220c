// Which kind of weld a feature or a feature set is, and by which type names they are picked.
#pragma once
#include "weld/base/terms/kinds.h"

namespace KYR::Weld {
// "FILLET_WELD", "LINKED_FACE", ...: the type name by which members are picked from a set. Empty: never picked.
std::string AskTypeName(const FEATURE_RECORD*);
bool IsWeldPoint(const FEATURE_RECORD*);
bool IsJointmarkElement(const FEATURE_RECORD*); // or a point of a point mark

enum class Wanted { linked_face, linked_body, linked_point, linked_curve, source, weld, weld_point };
} // namespace KYR::Weld

QD_WELD_types_e WELD__ask_feat_type_of_set(const FEATURE_RECORD*);
// Of a weld set the keyword of its kind, of another set its name, else what the host calls such features.
std::string WELD_ask_feat_set_type_name(const FEATURE_RECORD*);
// What a feature or feature set counts as where welds are searched by kind. A weld point alone has no kind: its set
// has.
int WELD__ask_feat_type_of_set2(tag_t feature); // Kind::none: it is no weld, or none that is searched for
bool WELD_feat_name_cmp(const FEATURE_RECORD* f, std::string_view text);
bool WELD_IsAWeldFeature(const FEATURE_RECORD*); // not a joint, a surface or compound weld or a master of marks
// Wanted::source: linked bodies and promotions, the host's own linked faces and the module's linked curves.
// Wanted::weld: grooves, weld points, datums, user-defined and transformed welds.
bool WELD_IsPotentialDesiredWeldFeature(KYR::Weld::Wanted, const FEATURE_RECORD*);
