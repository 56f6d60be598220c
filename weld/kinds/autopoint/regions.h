// All regions of one search, as the tree that a dialog shows: found, gathered into stacks, compared with the welds that
// are there, and edited. Indexes that name no node make an operation do nothing.
#pragma once
#include "weld/kinds/autopoint/clearance.h"

namespace KYR::Weld {
struct TreePlace {
    int region = -1, sheet = -1, point = -1;
    bool operator==(const TreePlace&) const = default;
};

struct OldWeld {
    tag_t feature;
    Point3 place;                // in metres
    std::optional<Vector3> axis; // across its sheets
    std::vector<std::string> parts;
};
struct Locator {  // a datum or a measurement point
    Point3 place; // in metres
    double least; // that the site wants between it and a weld
};
struct OldPoints { // that the assembly has already
    std::vector<OldWeld> welds;
    std::vector<Locator> locators;
};
OldPoints OldPointsOfAssembly(double to_kernel);

class Crowd;
class Hollows;

class Regions : public OM::SubObject {
    using Places = OM::Unstored<std::vector<Point3>>;
    OM_BEGIN(Regions, SubObject)
    NODE_MEMBER(0, PlacementRules, rules) // in units of the displayed part
    NODE_MEMBER(3, tag_list, sheets)      // among which they were found
    NODE_MEMBER(2, bool, is_any_too_high) // more sheets lie on each other somewhere than one weld joins
    NODE_MEMBER(4, Places, adhesive)      // on its bodies, in metres
    OM_MEMBER(1, Children<ClearanceBrowserInterference>, m_items)
    OM_PUBLIC
    Nodes<ClearanceBrowserInterference> Items() { return m_items; }
    Nodes<const ClearanceBrowserInterference> Items() const { return m_items; }

    // ---- the search; the displayed part is the work part meanwhile. A region that fails keeps its code.
    // What lies in the unit is not welded to each other. New welds keep off the old ones, if these stay where they are.
    void Find(tag_span bodies, tag_span one_unit, bool old_ones_stay);
    void DeletePoints();             // that are the doubles of others
    void UpdateInterferenceStatus(); // sheets that have their welds already are unchecked,
    void FillRows();                 // but for the places where their rows lack some
    void Clear();                    // with their kernel bodies
    struct BareFlange {
        const ClearanceBrowserInterference* region;
        Point3 middle;
        double width;                              // of the lap
        std::optional<Clearance::Width> between{}; // its edges and bends
        bool is_crowded;                           // by the welds beside it
        tag_list covers;                           // faces that keep electrodes off
        bool has_adhesive;
    };
    std::vector<BareFlange> BareFlanges(const Hollows&, std::span<const OldWeld>) const; // that none of these holds
    bool IsHeld(const ClearanceBrowserInterference&, const OverlapSheet&, std::span<const OldWeld>) const;
    struct WideGap {
        tag_t from, to; // the welds; 0: the end of the flange
        double apart;
        tag_list covers;
    };
    // Wider than asked, as no weld fits between. Of flanges that have got new welds: of others the user knows.
    std::vector<WideGap> WideGaps(const Hollows&, std::span<const OldWeld>, tag_span made) const;
    PlacementRules RulesOf(const ClearanceBrowserInterference&) const; // with the site's limits for its sheets
    // Those that lie on the sheet and hold all sheets of the region.
    std::vector<const OldWeld*> WeldsThrough(const ClearanceBrowserInterference&, const OverlapSheet&,
                                             std::span<const OldWeld>) const;

    // ---- stacks of three and four sheets
    // Of five sheets and more the groups of four overlap. All that do so in a row lie in one pile, which is told by the
    // first of them.
    std::vector<int> AskPiles() const;
    void FindOtherInterferenceRegions(int region, const Hollows&);
    void MovePoint(const TreePlace&, const Hollows&); // into the stack that its two sheets form there with others
    void ComputeBottomPoint(const TreePlace&);

    // ---- the tree
    bool ValidateInterferenceIndex(int i) const { return i >= 0 && i < std::ssize(Items()); }
    EasySpotPoint* PointAt(const TreePlace&);
    TreePlace GetInterferenceIndexFromTreeList(int row) const;
    BV_ENTITY_t GetOverlapSheetFromTreeList(int row) const; // of a sheet, or of one of its points
    void CheckNode(int row, bool checked);                  // this one alone
    InterferenceDetails ReturnInterferenceStatus(int region) const;

    // ---- old welds that are used again
    void HandOutReuseFeatures(tag_span); // each to the region with the nearest location, unless one has some already
    void MapFeaturesToPoints(int region);
    bool IsPointMappedToMultipleFeatures() const;

  private:
    ClearanceBrowserInterference& NewRegion();
    void AskSiteSpacings();
    void FromTheHighestStacks(const std::function<void(ClearanceBrowserInterference&, OverlapSheet&)>&);
    void KeepOffNeighbours(const OldPoints&, const Hollows&); // nor the edges of their own sheet
    bool Lay(ClearanceBrowserInterference&, OverlapSheet&, const Crowd&, const Hollows&); // false: it lacks nothing
    void LayWithinReach(const ClearanceBrowserInterference&, OverlapSheet&, Neighbours&, const Hollows&);
    bool IsInReach(const ClearanceBrowserInterference&, OverlapSheet&, const EasySpotPoint&, const Hollows&) const;
    void FindRests(); // what further sheets leave of a flange
    void FillUp(Crowd&, const Hollows&);
    void TakeTurns();
    Neighbours NeighboursOf(const ClearanceBrowserInterference&, const OverlapSheet&) const;
    void AddToInterferenceArray(const TreePlace&, tag_list faces_from_the_top);
};
} // namespace KYR::Weld
