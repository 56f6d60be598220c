// Characteristics of weld points and measurement patterns: lists that are edited and then written as user attributes.
#pragma once
#include "host/system/tag.h"
#include "weld/base/characteristics/definitions.h"
#include <optional>

namespace KYR::Weld {
// Replaces the characteristics of a weld object; its other attributes stay. "Group ID" and "Tol" are texts of the weld
// point itself and only written with `group_texts`.
void WriteCharacteristics(tag_t object, const Characteristics&, const Characteristics& definitions, int kind,
                          bool group_texts);
void WriteRequiredCharacteristics(tag_t object, const Characteristics& present, const Characteristics& definitions);

// A new title or value makes the characteristic `assigned`. When its type changes, the attribute of the old type must
// go: the answer joins the list.
std::optional<Characteristic> EditCharacteristic(Characteristic&, const Attr::Attr&);
// Writes the assigned ones, removes the removed ones; the list then keeps these alone, as applied.
void ApplyCharacteristics(tag_t object, Characteristics&, const std::string& prefix);
void ForgetWritten(Characteristics&); // the second half of that
} // namespace KYR::Weld
