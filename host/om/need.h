// Objects that a caller names by their tags.
#pragma once
#include "host/om/object.h"
#include "host/system/error.h"

namespace KYR::OM {
template <class T> T& need(tag_t t, const std::string& what) { // "curve": as the error calls an object of this class
    T* o = find_as<T>(t);
    if (!o) ERROR_raise(Fault::wrong_argument, "The object is no " + what);
    return *o;
}
} // namespace KYR::OM
