// Where a plate was picked: of several places for a weld, the one nearest to that is meant.
#pragma once
#include "host/math/math.h"
#include "host/system/tag.h"

namespace KYR {
struct SC_entity;
}
namespace KYR::Weld {
struct Seed {       // a place on one of the faces of a collector
    tag_t face = 0; // as its own part has it
    std::array<double, 2> parameters{};
    Point3 point{}; // this and the normal: in the part of the collector
    Vector3 normal{};
    tag_t xform = 0; // from the face's part to that
};
std::optional<Seed> SeedOn(const SC_entity& face, const Point3&);
std::optional<Seed> NearestSeed(tag_t collector, const Point3&); // nothing: it has no face
std::optional<Seed> FirstSeed(tag_t collector);                  // the middle of the first one
Matrix4 PlaceOfPicked(tag_t collector, tag_t face);              // from the face's part to that of the collector
} // namespace KYR::Weld
