// Characteristics of weld points and measurement patterns: lists that are edited and then written as user attributes.
#pragma once
#include "weld/base/characteristics/definitions.h"

namespace KYR::Weld {
// Replaces the characteristics of a weld object; its other attributes stay. "Group ID" and "Tol" are texts of the weld
// point itself and only written with `group_texts`.
void WriteCharacteristics(tag_t object, const Characteristics&, const Characteristics& definitions, int kind,
                          bool group_texts);
void WriteRequiredCharacteristics(tag_t object, const Characteristics& present, const Characteristics& definitions);
} // namespace KYR::Weld
