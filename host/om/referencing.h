// Who refers to a plate: thousands may, but few in any one part.
#pragma once
#include "host/om/object.h"

namespace KYR::OM {
std::vector<Object*> referencing_in(tag_t part, tag_t, const Class& of_top); // like `referencing`
} // namespace KYR::OM
