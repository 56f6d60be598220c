// The way in which the faces of a tube or bar are straight, told from their normals.
#pragma once
#include "host/math/math.h"
#include <algorithm>
#include <cmath>
#include <optional>
#include <span>

// None: they all look the same way or apart from it, as on a plate, or lie askew by more than that.
inline std::optional<Vector3> GrainOf(std::span<const Vector3> normals, double askew) {
    if (normals.empty()) return {};
    const auto turn_of = [&](const Vector3& n) { return cross(normals[0], n); };
    Vector3 grain = turn_of(std::ranges::max(normals, {}, [&](const Vector3& n) { return length(turn_of(n)); }));
    if (VEC3_unitize(grain) < 0.1 ||
        std::ranges::any_of(normals, [&](const Vector3& n) { return std::abs(dot(n, grain)) > askew; }))
        return {};
    return grain;
}
