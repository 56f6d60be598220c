// The sheets that a weld at a point joins lie on each other there, and the point lies at them.
#pragma once
#include "host/geometry/join.h"
#include <functional>
#include <span>
#include <vector>

namespace KYR::Weld {
struct Passage { // of a line through a sheet, measured along it from the weld
    double from, to;
};
// The places in the list of those that lie apart from the pile, or all of whose pile the weld has left. In metres.
std::vector<std::size_t> FindSheetsOffPile(const std::vector<Passage>&);

// Below a weld at a point all sheets lie flat. None does so in a bend, or where it leans against the others.
// `axis` is the normal of one of them there.
bool IsBentOrLeans(tag_t face, const Point3&, const Vector3& axis);

// Of each sheet the place that is nearest to the weld, in the weld's part.
bool HasLeftItsPile(tag_t weld, const Point3&, const std::vector<Join::RangeHit>& sheets);
bool LiesOnSlope(const std::vector<Join::RangeHit>& sheets);

// Of a nut over its hole, where it touches most of its sheets. Each of these tells a place beside its own hole, and a
// nut may be hardly broader than the widest of them.
Point3 PlaceOnMost(const Point3& own, std::span<const Point3> beside_holes,
                   const std::function<long(const Point3&)>& count_touched);
} // namespace KYR::Weld
