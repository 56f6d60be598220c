// A strip is a sheet between two sides that face each other, such as the overlap of two flanges. In metres.
#pragma once
#include "host/geometry/curve.h"
#include "host/geometry/faces.h"
#include <set>

namespace KYR::Weld {
struct SheetBorders {
    SheetBorders(BV_ENTITY_t sheet, double tol);
    BV_list outline;
    // A window is wider than the metal round it, or nearly as long as the outline: rows go round it, and on over holes.
    std::vector<BV_list> windows{}, holes{};
};

class Strip {
  public:
    // Between the outline and the windows; a ring without any lies round its largest hole.
    explicit Strip(BV_ENTITY_t sheet, double tol, bool is_ring = false);
    bool HasWindow() const { return m_has_window; }
    bool IsRing() const { return m_borders.size() == 2; } // of more windows the frames have branches

    struct Middle { // halfway between a place on the border and the one that faces it
        Point3 point;
        Vector3 along, across; // from the one place to the other
        int faced;             // edge
    };
    // Nothing where the border runs another way, or faces a corner, as it does where another branch begins.
    std::optional<Middle> Beside(const Point3&, const Vector3& way) const;
    // At so many places of the curve, without those that have none, or face other edges than these. The middle has
    // corners where it turns sharply.
    std::vector<Middle> Along(const CurveEvaluator&, int places, const BV_list& facing = {}) const;
    // From end to end, or all round; of a sheet that branches, beside its longest edge.
    std::vector<Middle> FromEndToEnd(int places) const;
    std::vector<Point3> Ahead(const Point3& from, const Vector3& way) const; // straight on to the border

    struct End {
        Point3 middle;
        double room; // from there to the sides, less what lies beyond them, or with what a notch takes away
    };
    struct Sides {
        std::array<BV_list, 2> edges;
        std::vector<End> ends; // a ring has none
    };
    std::optional<Sides> AskSides() const; // nothing for a sheet that branches, or is a disc
    // The same. A disc lies between its border and an opening that this faces, however small.
    static std::optional<Sides> SidesOf(BV_ENTITY_t sheet, double tol);

  private:
    struct Edge {
        BV_ENTITY_t edge;
        CurveEvaluator line;
        double sense; // 1 when the sheet lies to its left
    };
    struct Place { // the sheet lies to the left
        Point3 point;
        Vector3 along;
        int edge;
    };
    using EdgePair = std::pair<int, int>;
    Vector3 NormalAt(const Point3& p) const { return m_faces.nearest(p).value().normal; }
    std::set<EdgePair> FacingEdges() const;
    End EndBetween(const EdgePair&) const;
    bool HasArms() const; // of a ring

    BV_ENTITY_t m_sheet;
    double m_tol, m_step = 0;
    FaceFinder m_faces;
    std::vector<BV_list> m_borders;
    bool m_has_window = false;
    std::vector<Edge> m_edges;   // of all borders, one behind the other,
    std::vector<Place> m_places; // and places on them, no farther apart than `m_step`
};
} // namespace KYR::Weld
