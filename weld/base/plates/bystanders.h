// The one index of all bodies that the displayed part shows, by their places: what stands beside the plates of a weld,
// and on what it may lie. In metres.
#pragma once
#include "host/geometry/objects.h"
#include "host/part/body.h"
#include "weld/base/geometry/owned.h"

namespace KYR {
class FEATURE_RECORD;
class SC_base;
}
namespace KYR::Weld {
struct Neighbour {
    tag_t shown;   // as the assembly shows it
    tag_t body;    // of its own part
    Matrix4 place; // from there
    Box3 box;      // in its place
    tag_t weld;    // that has made it; 0: none

    BV_ENTITY_t Solid() const { return PX_ask_ptag_of_ky_eid(body); }
    Point3 There(const Point3& p) const { return Math::apply(inverse(place), p); } // in the space of the solid
    bool Holds(const Point3&) const;                                               // within the solid
    Owned Copy() const;                                                            // of the solid, in its place
    bool IsWeldBefore(const FEATURE_RECORD* own) const; // a new one has no place among the others yet, and is the last
};
std::optional<Neighbour> NeighbourAt(tag_t shown, tag_t body, const Matrix4& place);
std::optional<Neighbour> SeenFromWork(tag_t shown_body); // none while its feature is suppressed
// In the space of the displayed part, in the order of the assembly: also sheets, and what several subsets show in one
// place.
tag_list BodiesShownNear(const Box3&, double reach);
// By these, components sort as the assembly lists them. Their tags tell who was asked for first.
std::vector<std::size_t> OrderOfComponent(tag_t part_occurrence);
Box3 BoxOfComponent(tag_t part_occurrence); // round its own bodies, in the same space
// The solids, each once. In the space of the part at work.
std::vector<Neighbour> BodiesNear(const Box3&);
// Copies of the plates there, but for those that something was picked of.
OwnedList FurtherPlates(std::initializer_list<const SC_base*> picked, const Box3&);
} // namespace KYR::Weld
