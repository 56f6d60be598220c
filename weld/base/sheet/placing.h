// Where weld points and marks go: along guides that lie in faces, and to the images of other points.
#pragma once
#include "host/builder/sc_section.h"
#include "host/geometry/join.h"
#include "weld/base/geometry/owned.h"
#include "weld/base/terms/enumerations.h"

namespace KYR::Weld {
struct GuideDefinition { // lengths in units of the part that holds the sections
    WeldJA::WeldPointLocation location;
    const SC_section *first, *second; // the second one for a centre line only
    double offset;                    // from the edges
    bool extend;                      // an offset curve goes on until the faces end
    double tolerance;
    tag_t plane = 0; // that cuts the sheet
};
// A copy of the sheet that the face belongs to. Guides go on over openings, so that lengths along them count from end
// to end; what would lie there gets no weld.
Owned SheetWithoutOpenings(tag_t face, double tol_in_metres);
// The curve in the sheet, in metres, running as the first section does; nothing when there is none. Of a section plane
// the first section is where it has cut the sheet before. It is made in the
// kernel alone: the part need not be the work part, and gets no curves.
std::optional<CurveEvaluator> GuideOnFaces(const GuideDefinition&, tag_span faces_of_sheet);
// Which places of a row have metal below them, by their numbers.
std::vector<int> PlacesOnMetal(std::span<const Point3>, tag_span faces);
// The sheet ends beside the point, or has moved farther away than welds are sought.
bool HasLeft(const Point3&, const Join::RangeHit& nearest_of_sheet, const PART_scale&);
void TellOfOpenings(std::size_t places, std::size_t on_metal); // when some are not
std::vector<Point3> EdgeMiddles(const SC_base*);               // by which its edges are known again; raises 3630066
} // namespace KYR::Weld

struct WELDPT_section_point {
    int code; // 3630094: the distance is negative, and the point is the start
    Point3 point;
};
WELDPT_section_point WELDPT_ask_section_point(const CurveEvaluator& chain, double distance); // at most its end
// New curves of the work part, face after face; none when nothing falls on the faces.
tag_list WELDPT_check_curve_projected_in_face(tag_span faces, tag_span curves);
// A smart point on the nearest of the faces, in the work part; 0 without faces.
tag_t WELDPT_create_point_on_face(const Point3&, tag_span faces);

Matrix4 WELDPT_ask_mirror_transform(tag_t plane);
Matrix4 WELDPT_ask_translation_in_csys(tag_t csys, const Vector3& along_its_axes); // csys 0: those of the part
