// Pipes and conical shells for the tests of fillets, in millimetres, along z.
#pragma once
#include "host/kernel/modify.h"
#include "host/kernel/primitives.h"
#include "tests/shapes/shapes.h"

namespace shapes {
inline BV_ENTITY_t pipe(double from_z, double length, double outer, double inner) { // radii
    const BV_ENTITY_t whole = BV_BODY_create_solid_cyl({0, 0, from_z / 1e3}, Z, X, outer / 1e3, length / 1e3);
    BV_BODY_boolean_2(whole, BV_BODY_create_solid_cyl({0, 0, from_z / 1e3 - 0.1}, Z, X, inner / 1e3, 3), {BV_subtract});
    return whole;
}
inline BV_ENTITY_t cone(double radius, double wall, double high, double lean) { // on z = 0; the wall is measured there
    const auto solid = [&](double below) {
        const double above = below - high * std::tan(lean * degrees);
        return BV_BODY_create_solid_cone({0, 0, high / 1e3}, -Z, X, above / 1e3, high / 1e3, lean * degrees);
    };
    const BV_ENTITY_t whole = solid(radius);
    BV_BODY_boolean_2(whole, {solid(radius - wall)}, {BV_subtract});
    return whole;
}
} // namespace shapes
