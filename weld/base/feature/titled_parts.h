// Connected parts written under a title that the caller chooses, and on any object: for other libraries.
#pragma once
#include "weld/base/terms/kinds.h"

namespace KYR::Weld::Utils {
// As SetConnectedPartTitles and AssignJointConnectedPartAttributes, which take the title from the customer defaults.
void AssignConnectedPartTitleAttributes(Family, const std::string& title, tag_t weld, int minimum, tag_t target,
                                        bool sort);
void AssignJointConnectedPartAttributes(const std::string& title, FEATURE_RECORD& joint);
} // namespace KYR::Weld::Utils
