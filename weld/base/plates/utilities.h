// Small questions that the finder, its tree and the welds' answers to it have in common.
#pragma once
#include "weld/base/feature/connected_parts.h"
#include "weld/base/plates/records.h"

namespace KYR::Weld::Utils {
std::vector<tag_list> GroupBy(tag_span objects, tag_t (&key)(tag_t)); // in the order in which the keys appear
inline std::vector<tag_list> GroupByPart(tag_span objects) { return GroupBy(objects, PartOrComponentOf); }
// Linked faces count for the component that they come from. The part with the highest tag comes first.
std::vector<tag_list> GroupByPartFromCollector(const SC_collector*);

// Fillet, groove, plug and slot, bead, fill, user-defined or transformed weld, or a weld set that holds one.
bool ConnectionFinderIsSolidBodyWeld(tag_t feature);
tag_t ConnectionFinderGetBodyOfWeldSolid(const FEATURE_RECORD*); // of a group that of its first such weld; 0: none
bool IsWeldMultiPartSelectionCapable(const FEATURE_RECORD*);     // one face set of it may lie in several parts

// "Expected:4711 Found:4712"; nothing when they agree or one is not known.
std::optional<std::string> BuildCustomErrorMessage(const WELD_ADV_OBJECT_s&);

struct BoxFrame {
    Point3 centre; // in units of the work part
    Matrix3 orientation;
};
std::optional<BoxFrame> AskBoundingBox(tag_t body_or_face); // of a small box round it, which may be turned

// One of the plates was moved away from the body of its weld, or that stayed behind: none of its faces is as near as
// the finding-face tolerance and `further`, in metres, allow.
bool HasLeftAPlate(tag_t body, const std::vector<tag_list>& plates, double further = 0);
// From the body to the nearest face of the plate that is farthest from it, in metres.
double WayToFarthestPlate(tag_t body, const std::vector<tag_list>& plates);
// Once a weld is built that its plates do not shape: it would not miss one that has left it. A list without faces
// stands for a plate that is missing.
void NoteWhenOffPlates(FEATURE_RECORD& weld, const std::vector<tag_list>& plates);
bool HasLeftItsOpening(const PlaceInOpening&);
void NoteOffPlates(FEATURE_RECORD& weld, bool is_off, const std::string& text = {}); // nothing when a note tells more
void NoteOnSlope(FEATURE_RECORD& weld, bool is_on_slope);

// Of each rule the first face within the tolerance of a kernel entity of the work part, else the nearest.
tag_list ConnectionFinderNearestFacePerRule(BV_ENTITY_t, const SC_collector&, double tolerance);
} // namespace KYR::Weld::Utils
