// What the automatic placement finds where sheets lie on each other: a region for each pair or stack of bodies, its
// overlap sheets, and on each of those the weld locations.
//
// A weld is made where region, sheet and location are all checked. Faces and bodies are as the displayed assembly shows
// them, and places are in its space and its units.
#pragma once
#include "host/feature/record.h"
#include "host/geometry/objects.h"
#include "host/om/unstored.h"
#include "weld/kinds/autopoint/ladder.h"
#include "weld/kinds/autopoint/nodes.h"

namespace KYR::Weld {
class EasySpotPoint : public OM::SubObject {
    OM_BEGIN(EasySpotPoint, SubObject)
    NODE_MEMBER(0, int, sequence_number)
    NODE_MEMBER(1, double, spacing) // these two of its run
    NODE_MEMBER(2, double, start_distance)
    NODE_MEMBER(3, Point3, vertex)
    NODE_MEMBER(4, Vector3, direction)       // along the flange
    NODE_MEMBER(5, Vector3, normal)          // of the sheet
    NODE_MEMBER(6, int, tree_object)         // its row in a dialog; 0: none
    NODE_MEMBER(7, OM::Tag, mapping_feature) // an old weld that is moved here, or one of its objects
    NODE_MEMBER(8, bool, checked, true)
    NODE_MEMBER(9, OM::Tag, feature)               // that was made for it
    NODE_MEMBER(10, bool, reverse_stack)           // the weld is set from the other side,
    NODE_MEMBER(11, std::optional<Point3>, bottom) // where it leaves the stack there
    OM_PUBLIC
    static constexpr int one_of_a_pair = -2; // its number on a flange that is welded along both edges

    PointAndFrame ConstructInputCsysVectors() const;
    FEATURE_RECORD* GetMappingFeature() const;
};

class OverlapSheet : public OM::SubObject {
    using Sides = OM::Unstored<std::array<std::vector<Point3>, 2>>;
    using MaybeLadder = OM::Unstored<std::optional<Ladder>>;
    OM_BEGIN(OverlapSheet, SubObject)
    NODE_MEMBER(13, BV_ENTITY_t, sheet, BV_ENTITY_null) // in metres, and so is the box,
    NODE_MEMBER(14, Box3, box)                          // which holds all that may lie in one stack with it
    NODE_MEMBER(15, int, tree_object)
    NODE_MEMBER(16, bool, checked, true)
    NODE_MEMBER(17, Sides, guides) // the middles of the edges on either side of its welds
    NODE_MEMBER(18, bool, is_rest) // of another one, beside its row or a further sheet
    OM_MEMBER(19, Children<EasySpotPoint>, m_pointItems)
    NODE_MEMBER(34, tag_list, covers)    // faces that keep electrodes off some of it
    NODE_MEMBER(35, MaybeLadder, ladder) // nothing: it is too narrow
    NODE_MEMBER(36, double, gap)         // between its sheets where they lie too far apart for the site
    NODE_MEMBER(37, Point3, gap_at)
    NODE_MEMBER(38, bool, is_divided) // further sheets lie on it, and its rests beside them stand for it
    OM_PUBLIC
    Nodes<EasySpotPoint> Points() { return m_pointItems; }
    Nodes<const EasySpotPoint> Points() const { return m_pointItems; }
    EasySpotPoint& NewPoint();
    void RemoveWeldPoint(int);
    void RemoveWeldPoints(const std::function<bool(const Point3&)>& goes);
    // The centre of its points, with the axes of the nearest one turned so that X runs along the flange.
    std::optional<PointAndFrame> AskCenterOfGravity() const;
};

std::vector<std::string> PartsJoinedBy(tag_t weld); // as they are written on it
std::string PartOf(tag_t face_or_body);             // as it would be written there

enum class InterferenceDetails { NoWeldsNearBodies, Same, Replaced, Added, Deleted };

class ClearanceBrowserInterference : public OM::SubObject {
    using Pair = std::array<tag_t, 2>;
    using Faces = OM::Unstored<std::array<tag_list, 4>>;
    using Feet = OM::Unstored<BV_list>;
    OM_BEGIN(ClearanceBrowserInterference, SubObject)
    NODE_MEMBER(20, Pair, bodies)                       // that were found touching; zeros for a stack
    NODE_MEMBER(21, int, parent, -1)                    // of a stack: the pair where it was found first,
    NODE_MEMBER(22, int, duplicate_check, -1)           // and a stack of the same bodies upside down
    NODE_MEMBER(23, BV_ENTITY_t, block, BV_ENTITY_null) // around the two bodies
    NODE_MEMBER(24, int, return_code)                   // of its placement, or of making its welds
    NODE_MEMBER(25, int, tree_object)
    NODE_MEMBER(26, InterferenceDetails, status)
    NODE_MEMBER(27, bool, checked, true)
    NODE_MEMBER(28, Faces, faces)         // of each sheet from the top down, all looking upwards
    NODE_MEMBER(29, double, site_spacing) // between welds through its sheets; 0: as between all
    NODE_MEMBER(39, Feet, feet) // of studs and nuts on their sheet: no spot stands there, nor in the hole of a nut
    OM_MEMBER(32, Children<OverlapSheet>, m_overlapItems)
    NODE_MEMBER(33, tag_list, reuse_features)
    OM_PUBLIC
    Nodes<OverlapSheet> Sheets() { return m_overlapItems; }
    Nodes<const OverlapSheet> Sheets() const { return m_overlapItems; }
    OverlapSheet& NewSheet();
    // A plate in a channel meets its walls with its edges, too.
    bool IsFastener() const { return !feet.empty() && m_overlapItems.empty(); }

    // ---- its sheets of metal; a set is counted from 0
    int AskNumberFaceSets() const;
    tag_t AskFaceSetParentBody(int set) const;
    tag_list AskBodies() const; // also of a pair that has no faces
    int AskNumberSharedBodies(const ClearanceBrowserInterference&) const;
    void AddLinkedFaces(tag_span one_of_each_set); // a 0 adds nothing to its set
    bool HasLinkedFaceBeenCreated(int set, tag_t face) const;
    bool HasNormalsInSameDirection(const Point3&, tag_span one_of_each_set) const;
    std::vector<std::string> AskConnectedParStrings() const;
    struct Likeness {
        bool added = false, deleted = false; // the region has more sheets than the weld joins, or fewer
        bool same = false, ordered = false;  // the same parts; and in the same order
        bool held = false;                   // the weld joins all sheets of the region, and maybe more
    };
    Likeness IsSameFlange(const std::vector<std::string>& parts_of_weld) const;
    Vector3 AlignVectorWithGlobalBoundingBox(const Point3&,
                                             const Vector3&) const; // towards the nearer wall of the block

    // ---- its locations
    bool IsPointInInterference(const Point3&, double tol) const; // one of them is nearer than that
    int AskNumberInterferencePoints() const;
    int AskNumberCheckedInterferencePoints() const;
    std::optional<PointAndFrame> AskCenterOfGravity() const;
    void RemoveReuseFeatures(tag_span);
};
using Region = ClearanceBrowserInterference; // as the sources of this folder call it
} // namespace KYR::Weld
