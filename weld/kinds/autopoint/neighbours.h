// What lies beside the welds of one overlap sheet: its holes and the borders of other sheets on the same metal, where
// no electrode can stand, and welds that go through more sheets, from which the row goes on. In units of the part.
#pragma once
#include "host/geometry/faces.h"
#include "weld/base/geometry/owned.h"
#include "weld/kinds/autopoint/interference.h"

namespace KYR::Weld {
using Polyline = std::vector<Point3>;
constexpr double polyline_rise = 2e-6; // of an edge above the straight pieces in its place, in metres
Polyline PolylineOf(BV_ENTITY_t edge, double to_part);

class Neighbours {
  public:
    Neighbours(const OverlapSheet& own, const PlacementRules& rules);
    // Of two bodies, one of which is welded here. Welds through as many sheets as can be go on below a further one.
    void AddSheet(const OverlapSheet&, bool welds_go_below = false);
    void AddCover(tag_t face);
    void AddFoot(BV_ENTITY_t sheet);    // of a stud or a nut
    void AddWelds(const OverlapSheet&); // of a stack that holds all bodies welded here
    struct Weld {
        Point3 at;
        bool joins_others; // than those welded here
    };
    void AddWeld(const Weld& weld) { m_welds.push_back(weld); }
    struct Other { // a weld on another flange, and the distance that the advisor wants from it
        Point3 at;
        std::optional<Vector3> axis; // none: it keeps that to all sides
        double least;
        bool is_old = false;
    };
    void KeepOff(Other);
    double Lack(const Point3&, bool of_old_ones = false) const; // of distance to those
    std::vector<Point3> Others() const;
    // Between the welds here, so that those of the next row beside them find places between them.
    double LeastSpacing() const { return m_least_spacing; }
    void LeaveRoom(double spacing) { m_least_spacing = spacing; }

    void TellOfAdhesive() { m_has_adhesive = true; } // beside which welds stand farther off edges and bends
    bool HasAdhesive() const { return m_has_adhesive; }

    bool IsEmpty() const { return m_sheets.empty() && m_welds.empty() && m_holes.empty(); }
    bool Cover(const Point3&) const;
    bool IsClear(const Point3&) const;     // on the metal of its own sheet, and under no other
    std::vector<Polyline> Borders() const; // of the other sheets
    // Up to the nearest border, where that is nearer than welds keep off edges. Holes count where they are nearer than
    // the edges of the flange.
    double Room(const Point3&, double to_edge) const;
    bool IsRoundCorner(const Point3& metres,
                       const Vector3& normal) const; // what looks that way there: on another flange
    const std::vector<Weld>& Welds() const { return m_welds; }

  private:
    struct Sheet {
        BV_ENTITY_t body;
        FaceFinder face;
        Box3 reach; // in metres
        bool bars = true;
    };
    struct Border {
        Point3 point; // in metres
        double away;  // along the sheet; 0 on it
    };
    std::optional<Border> Nearest(const Sheet&, const Point3&) const;
    bool IsWithinOwn(const Point3& border) const;
    double WayToBorder(const Point3&, const Vector3& normal) const;

    // A kernel call tells of one place, but up to the next border all are alike.
    struct Disc {
        Point3 middle;
        double radius;
        bool is_clear;
    };
    mutable std::vector<Disc> m_known;
    mutable std::vector<Polyline> m_borders; // of all sheets

    const OverlapSheet& m_own;
    const PlacementRules& m_rules;
    const FaceFinder m_own_face;
    const BV_list m_own_border;
    BV_list m_holes;
    std::vector<Sheet> m_sheets;
    OwnedList m_copies; // of faces that are covers
    std::vector<Weld> m_welds;
    std::vector<Other> m_others;
    double m_least_spacing = 0;
    bool m_has_adhesive = false;
};
} // namespace KYR::Weld
