// What lies on each other at a weld, and whether electrodes get there. None comes between two sheets that lie nearly on
// each other; and no gun to what lies deep in a hollow that is closed around the weld, as by a hat on its panel.
#pragma once
#include "host/feature/hollow.h"
#include "weld/kinds/autopoint/regions.h"
#include <set>

namespace KYR::Weld {
class Hollows {
  public:
    explicit Hollows(const Regions&);
    // A face that keeps electrodes off the outer sheets of a weld: of another sheet, or of a hem. 0: none does.
    tag_t CoverOf(const ClearanceBrowserInterference& sheets, const PointNormal&, const Vector3& along) const;
    // One face of each sheet that lies on the next there, from the top down: of those of the region, and of the others
    // the nearest, up to four. Nothing where those of the region do not lie on each other.
    tag_list StackAt(const ClearanceBrowserInterference&, const PointNormal&) const;
    // The widest one between two of its sheets that are next to each other there, or how deep they run into each other.
    double GapAt(const ClearanceBrowserInterference&, const PointNormal&) const;
    std::set<std::string> AskUnjoined(const OldWeld&) const; // sheets that lie with its own, as after they have grown
    // The bodies that close the hollow in which the weld lies, above or below it; 0 for those that it joins, if they do
    // so by themselves. `sheets`: the titles of these.
    tag_list AskWallsOver(const OldWeld&, const std::set<std::string>& sheets) const;

  private:
    struct Metal { // that a line goes through
        tag_t body;
        double from, to;
        bool is_level; // it enters at right angles
        tag_t face;    // by which it enters
        Point3 point;  // where it does
    };
    std::vector<Metal> PileAt(const Point3&, const Vector3& up) const; // each sheet on the next, from the top down
    std::vector<Metal> MetalBelow(const Point3&, const Vector3& up, double depth) const;
    tag_t FlangeOf(const Metal&, const Vector3& up) const;

    const PlacementRules& m_rules;
    const tag_list m_sheets, m_faces; // of all of them
    const FaceFinder m_finder;
    const ToolAccess m_access;
};
} // namespace KYR::Weld
