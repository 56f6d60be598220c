// The body of a fillet whose root and toes are lines and arcs: it follows from their ends.
#pragma once
#include "weld/kinds/fillet/construction.h"

namespace KYR::Weld::Fillet {
// None where its lines are not that plain, or its toes get to further faces.
std::optional<Owned> body_from_outlines(const Task&, const Joint&, const Course&);

struct PlainStrand { // the root and both toes, each a line or an arc
    std::array<Point3, 3> start, end;
    Vector3 along;                               // at the start
    std::array<std::optional<Point3>, 3> over{}; // a place in the middle of an arc
    std::vector<tag_t> origins{};
};
struct Strip { // what the weld has of one face of a plate, beside these strands
    int side;
    std::size_t from, to;
    std::vector<tag_t> origins;
};
Owned body_between(const Task&, const std::vector<PlainStrand>&, bool closed, const std::vector<Strip>&);
} // namespace KYR::Weld::Fillet
