// The row that a weld point stands in: its guide, and the places along that. The command lays a row out with the same
// functions with which the update finds each of its points again.
#pragma once
#include "host/geometry/curve.h"
#include "weld/kinds/point/record.h"

namespace KYR::Weld {
// In metres. Nothing when the sections or the faces are gone, or give none.
std::optional<CurveEvaluator> GuideOfRow(const WELDPT_appl_data_s&, tag_span faces);
// `scale`: from the units of the part to those of the guide, in which the places are.
std::vector<Point3> PlacesOfRow(const WELDPT_appl_data_s&, const CurveEvaluator& guide, double scale);

struct LaidRow {
    tag_list faces;
    std::optional<CurveEvaluator> guide; // this and the places in metres
    std::vector<Point3> places;
};
// The points of a row are built one after the other; all but the first of them find it laid out.
std::shared_ptr<const LaidRow> LayRow(const WELDPT_appl_data_s&, double to_kernel);
} // namespace KYR::Weld
