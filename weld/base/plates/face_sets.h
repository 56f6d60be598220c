// Inside of this folder: the three ways in which the record of a weld gets its face sets.
#pragma once
#include "weld/base/plates/nearest.h"
#include "weld/base/plates/part_titles.h"
#include "weld/base/plates/records.h"
#include "weld/base/plates/search.h"

namespace KYR::Weld {
inline WELD_ADV_FACE_s MissingFace(int code = WELD_ADV_code::no_face) { return {{0, WELD_ADV_status::error, code}}; }
Matrix4 PlaceOfWeld(tag_t context); // from its own part to the displayed one, each in its units
Point3 CenterInDisplayedPart(tag_t weld, tag_t context);

// A weld with a solid body: what lies against that. All segments of a weld share one search round all their bodies.
using SearchResults = std::vector<Utils::ConnectionFinderResult>;
using ResultsByBodies = std::map<tag_list, SearchResults>;
void FindFacesOfSolidWeld(WELD_ADV_POINT_s&, const Candidates&, PartNumbers&, ResultsByBodies& known);
// A weld point that still knows its faces. False when it doesn't.
bool TakeOwnFaces(WELD_ADV_POINT_s&, const PlateSearch&, bool check_run);
// Any other one: what lies in line with it, in the parts that it names or else in any.
void FindFacesByTitles(WELD_ADV_POINT_s&, const PlateSearch&, PartNumbers&);
} // namespace KYR::Weld
