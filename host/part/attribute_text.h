// The dates of attributes as people read them. They are stored in universal time.
#pragma once
#include "host/part/attribute.h"

namespace KYR::Attr {
Time ToLocalTime(const Time& universal);
std::string ToFormattedString(const Time&); // "2026-12-26 16:49:13"
} // namespace KYR::Attr
