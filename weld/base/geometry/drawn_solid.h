// Solids that an outline draws along a path, and what they take off a plate. In metres.
#pragma once
#include "weld/base/geometry/owned.h"
#include <functional>

namespace KYR::Weld {
// Most joints are straight or round and have one section all along. What that draws has planes, cones and cylinders.
struct Travel {
    Vector3 way;                   // straight on
    std::optional<CircleFit> turn; // about its normal
    double angle = 0;
    Point3 Carry(const Point3&, double share) const; // from the start; also beyond both ends
    Matrix4 Along(double share) const;
    double length() const { return turn ? angle * turn->radius : Math::length(way); }
};
// Each row has the same points of the section at one station; the first of them follows the path. Nothing for a path
// that bends otherwise, and for a section that changes.
std::optional<Travel> TravelOf(std::span<const std::vector<Point3>> rows);

struct DrawnLeg { // the curves stay the caller's
    // Closed and flat, of the same lines in the same order: at each station, or the first one alone when it travels.
    std::vector<BV_list> outlines;
    std::optional<Travel> travel;
    std::vector<int> labels;  // of the faces that its lines draw
    bool is_straight = false; // between two outlines, which need not be alike: all lines draw planes
};
struct DrawnLabels {
    tag_t feature;
    std::array<int, 2> ends; // of the lids
};
// One solid along legs that lead smoothly into each other, with what cuts its ends; null leaves one square. Where the
// legs come round these lie beside each other, and what cuts one must not reach the other: there it is drawn in halves.
// Without ends it is a ring, and has no lids; when that is a single leg, its last outline leads to the first.
// Empty when the kernel finds no solid.
using CutEnd = std::function<void(BV_ENTITY_t solid)>;
OwnedList DrawAlong(const std::vector<DrawnLeg>&, const std::optional<std::array<CutEnd, 2>>& ends, const DrawnLabels&);

struct Boundary {
    Point3 point;
    Vector3 outwards;
};
// What lies beyond all boundaries, within `width` to all sides of their points, and as deep as told: the whole plane
// might meet a bent solid twice.
bool CutOff(BV_ENTITY_t solid, std::span<const Boundary>, double width, double depth, tag_t feature, int label);

// The plate is as it was when the answer is false. `waste` are points that must not be metal afterwards, and what is
// metal `beside` the cutters has to stay: with some tolerances the kernel can take nothing off a free-form plate, or
// all of it, and not tell.
bool TakeOff(BV_ENTITY_t plate, BV_span cutters, std::span<const Point3> waste, std::span<const Point3> beside = {});
} // namespace KYR::Weld
