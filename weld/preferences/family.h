// To which family of numbers and names a kind belongs.
#pragma once
#include "weld/features/kinds.h"

namespace KYR::Weld {
// Sorts kinds into families of numbers by comparing their values, so the order of the Kind
// enumerators matters.
constexpr bool IsDatum(int kind) { return kind >= Kind::datum_surface && kind <= Kind::datum_custom3; }
constexpr bool IsMeasurement(int kind) {
    return kind >= Kind::measurement_surface && kind <= Kind::measurement_custom3;
}
constexpr Family NumberedFamily(int kind) {
    if (IsDatum(kind)) return Family::datum;
    if (IsMeasurement(kind)) return Family::measurement;
    // Datums and measurements have been answered by now; a kind that is neither listed here nor
    // below fillet counts as a weld.
    const bool unnumbered =
        kind == Kind::joint || kind == Kind::edge_preparation || kind == Kind::surface || kind >= Kind::transform;
    return kind < Kind::fillet || unnumbered ? Family::none : Family::weld;
}
} // namespace KYR::Weld
