// What design features ask of a weld that is split into segments, each of which has a design feature of its own.
// Welding joints are such welds.
#pragma once
#include "host/system/tag.h"
#include <vector>

namespace KYR::Weld {
struct SplitWeld {
    virtual std::size_t GetNumberJoints() const = 0;
    // The ways to the plates themselves, also where the weld rests on promoted copies of them.
    virtual std::vector<tag_t> GetXformsFromConnectedBodiesCollector() const = 0;
    virtual std::vector<tag_t> AskConnectedComponents() const = 0; // that they lead to; none unless the site wants it
    virtual std::vector<tag_t> AskLinkedCollectors() const = 0;    // whose links the data management has to know

  protected:
    ~SplitWeld() = default;
};

// A feature that is made along one segment, as the cuts of its plates are. Segments that an edit adds get their own.
struct AlongSegment {
    virtual void RepeatAlong(tag_t segment_curve) const = 0;

  protected:
    ~AlongSegment() = default;
};
} // namespace KYR::Weld
