// Sheets cut down to the neighbourhood of a weld, so that their far sides stay out of its way. In metres.
#pragma once
#include "host/geometry/faces.h"
#include "weld/base/geometry/owned.h"

namespace KYR::Weld {
// To the box of the curves, edges or bodies, larger by the margin on every side. Of lumps the one nearest to `keep`
// stays, or all.
void KeepInBox(BV_ENTITY_t sheet, BV_span around, double margin, const std::optional<Point3>& keep = {});
// To the band of that width along the edges. Raises 3630014.
void KeepAlongEdges(BV_ENTITY_t sheet, BV_span edges, double width, double tol);

struct MeetingLine {
    OwnedList line;       // curves; none when the sheets do not meet
    double tol = 0;       // with which they do
    bool several = false; // they meet elsewhere too, farther away than `gap`
    struct Other {
        double length;
        Point3 middle;
    };
    std::vector<Other> others{};
};
// Without a corner between them there; they lie near the point.
bool LeadIntoEachOther(const std::array<FaceFinder, 2>& sheets, const Point3&, double within = 7); // DEGREES
// Along corners. `nth`: of several the one that is the next but so many to the point.
MeetingLine FindMeetingLine(BV_ENTITY_t a, BV_ENTITY_t b, const Point3& near, double gap, double tol,
                            std::size_t nth = 0);

// Takes away what lies beyond a line on the sheet, seen from the point. A tube, which one line does not part, is left
// with a slit behind it.
void KeepOneSide(BV_ENTITY_t sheet, BV_span line, const Point3& side, double tol);

// Takes away what lies before or behind a straight line. Of lumps the one nearest to `keep` stays.
void KeepBetween(BV_ENTITY_t sheet, const Point3& start, const Point3& end, const Point3& keep);

Vector3 IntoFace(BV_ENTITY_t edge, BV_ENTITY_t face, const Point3& on_edge); // square to the edge; unit
} // namespace KYR::Weld
