// What the automatic placement finds where sheets lie on each other: a region for each pair or stack of bodies, its
// overlap sheets, and on each of those the weld locations.
//
// Plain values. Faces and bodies are as the displayed assembly shows them, and places are in its space and its units.
#pragma once
#include "host/feature/record.h"
#include "host/geometry/objects.h"

namespace KYR::Weld {
struct TreeNode {
    int tree_object = 0; // its row in a dialog; 0: none
    bool checked = true; // a weld is made where region, sheet and location all are
};

struct EasySpotPoint : TreeNode {
    static constexpr int one_of_a_pair = -2; // on a flange that is welded along both edges
    int sequence_number = 0;
    double spacing = 0, start_distance = 0; // of its run
    Point3 vertex{};
    Vector3 direction{}, normal{};  // along the flange, and of the sheet
    tag_t mapping_feature = 0;      // an old weld that is moved here, or one of its objects
    tag_t feature = 0;              // that was made for it
    bool reverse_stack = false;     // the weld is set from the other side,
    std::optional<Point3> bottom{}; // where it leaves the stack there

    PointAndFrame ConstructInputCsysVectors() const;
    FEATURE_RECORD* GetMappingFeature() const;
};

struct OverlapSheet : TreeNode {
    BV_ENTITY_t sheet = BV_ENTITY_null;          // in metres, and so is the box,
    Box3 box{};                                  // which holds all that may lie in one stack with it
    std::array<std::vector<Point3>, 2> guides{}; // the middles of the edges on either side of its welds
    std::vector<EasySpotPoint> points{};

    void RemoveWeldPoint(int);
    // The centre of its points, with the axes of the nearest one turned so that X runs along the flange.
    std::optional<PointAndFrame> AskCenterOfGravity() const;
};

enum class InterferenceDetails { NoWeldsNearBodies, Same, Replaced, Added, Deleted };

struct ClearanceBrowserInterference : TreeNode {
    std::array<tag_t, 2> bodies{};      // that were found touching; zeros for a stack
    std::array<tag_list, 4> faces{};    // of each sheet from the top down, all looking upwards
    BV_ENTITY_t block = BV_ENTITY_null; // around the two bodies
    std::vector<OverlapSheet> sheets{};
    int parent = -1;          // of a stack: the pair where it was found first,
    int duplicate_check = -1; // and a stack of the same bodies upside down
    int return_code = 0;      // of its placement, or of making its welds
    InterferenceDetails status = InterferenceDetails::NoWeldsNearBodies;
    tag_list reuse_features{};

    // ---- its sheets of metal; a set is counted from 0
    int AskNumberFaceSets() const;
    tag_t AskFaceSetParentBody(int set) const;
    void AddLinkedFaces(tag_span one_of_each_set); // a 0 adds nothing to its set
    bool HasLinkedFaceBeenCreated(int set, tag_t face) const;
    bool HasNormalsInSameDirection(const Point3&, tag_span one_of_each_set) const;
    std::vector<std::string> AskConnectedParStrings() const;
    struct Likeness {
        bool added = false, deleted = false; // the region has more sheets than the weld joins, or fewer
        bool same = false, ordered = false;  // the same parts; and in the same order
    };
    Likeness IsSameFlange(tag_t weld) const;
    Vector3 AlignVectorWithGlobalBoundingBox(const Point3&,
                                             const Vector3&) const; // towards the nearer wall of the block

    // ---- its locations
    bool IsPointInInterference(const Point3&, double tol) const; // one of them is nearer than that
    int AskNumberInterferencePoints() const;
    int AskNumberCheckedInterferencePoints() const;
    std::optional<PointAndFrame> AskCenterOfGravity() const;
    void RemoveReuseFeatures(tag_span);
};
} // namespace KYR::Weld
