// The joint as a path with a cross-section at every place of it. In metres.
#pragma once
#include "weld/base/geometry/loose.h"
#include "weld/kinds/groove/plate_end.h"
#include "weld/kinds/groove/profile.h"

namespace KYR::Weld::Groove {
// Where the line goes through the plane, and how far along it a point lies; beyond its ends as if it went on straight.
Point3 AcrossFrom(const CurveEvaluator& line, const Point3& origin, const Vector3& normal);
double LengthTo(const CurveEvaluator& line, const Point3&);
// Carries what lies at this end of the line on, along the circle that fits the line there.
Matrix4 SlideOn(const CurveEvaluator& line, double parameter, double by);

// A part of the joint without a corner. Places on it are lengths along the edges of its guiding plate.
struct Run {
    std::array<std::optional<CurveEvaluator>, 2> edge, toe; // a floor has no edge, and only flared grooves have toes
    std::array<FaceFinder, 2> faces;                        // at the edges
    Stretch shared{};                                       // where both plates are
    std::array<Stretch, 2> whole{};                         // where each of them is
    std::vector<double> breaks{};                           // between its edges
    int first_stretch = 1;                                  // the number of its first edge in the whole joint
    double start = 0;                                       // of `shared`, on the path
    int leader = 0;                                         // the plate that guides it
    const CurveEvaluator& guide() const { return *edge[leader]; }
    bool is_smooth_ring() const;
    std::vector<Stretch> stretches() const; // of `shared`, one along each edge
};

class Joint {
  public:
    // Measures the gap and writes into the record what follows from it: the root opening, unless that is fixed, and how
    // far each plate gives way.
    explicit Joint(GWELD_appl_data_s&);

    const Sides& sides() const { return m_sides; }
    const Sizes& sizes() const { return m_sizes; }
    const std::vector<Run>& runs() const { return m_runs; }
    bool closed() const { return m_sides.side[0].closed && m_sides.side[1].closed; }
    // The web meets such a floor now higher, now lower, and is cut as its root runs; see web.h.
    bool on_bent_floor() const { return m_on_bent_floor; }
    bool is_top(const Point3& p) const { // of a plate that ends at the joint
        return m_sheets[1].nearest(p, fine) || (!m_sides.on_floor && m_sheets[0].nearest(p, fine));
    }
    // The weld fills nothing but what it cuts off: the plates touch, are whole up to their edges, and equally high.
    bool has_only_cuts() const;
    bool ends(int side, const Point3& p) const { return m_ends[side].end && m_ends[side].end->nearest(p, fine); }
    Vector3 tangent_near(const Point3&) const;
    double length() const { return m_runs.back().start + m_runs.back().shared.length(); }

    struct Place {
        const Run* run;
        double at;
    };
    Place start_at(double on_path) const; // in a corner the run that follows,
    Place end_at(double on_path) const;   // and the one before
    Place narrowest() const { return {&m_runs[m_narrowest.first], m_narrowest.second}; }
    const std::array<PlateStop, 2>& stops(bool at_end) const { return m_stops[at_end]; } // of both plates
    bool goes_on(int side, bool at_end) const { return m_goes_on[at_end][side]; }        // the plate, beyond the joint

    bool is_bevelled() const;                                                  // the ends lean away from each other
    std::array<double, 2> bevels() const { return bevels(rims(narrowest())); } // how far, in radians; 0 of a floor
    double lean() const;                // how much wider the gap is at the end than at the start; 0 all round
    void check_walls(double tol) const; // raises when the weld would hang in the air, or have no thickness

    Section rims(Place) const;    // without walls
    Section section(Place) const; // beyond the ends of a run it goes on as that bends there
    // Walls are closed as if the floor was straight within the weld. Here the other one goes on to where it truly is.
    Section ended_on_floor(Section) const;
    template <class Test> bool holds_somewhere(const Test& of_section) const {
        for (const Run& run : m_runs) // a ring may fold on one of its sides only
            for (const double share :
                 closed() ? std::vector{0.5, 0.1, 0.9, 0.2, 0.8, 0.3, 0.7, 0.4, 0.6} : std::vector{0.5, 0.1, 0.9})
                if (of_section(section({&run, std::lerp(run.shared.from, run.shared.to, share)}))) return true;
        return false;
    }

  private:
    bool has_tighter_bend(const G1Piece&) const;
    void lay_runs();
    bool fits() const;
    void trim_ends();
    void find_stops();
    double gap_at(const Section&) const;
    double measure_gap();
    void put_toe_on_plate(Wall&, int side, const Vector3& up) const;
    bool is_level() const; // one top goes on in the other, without a step
    std::vector<Point3> on_round_plates(const Section&) const;
    Point3 on_floor(const Rim&, double depth) const;
    Wall floor_wall(const Section&) const;
    Vector3 to_floor_root(const Section&) const;
    bool floor_sinks_evenly() const;
    bool lies_in_corner() const;
    void find_common_up();
    void find_grain();
    Vector3 to_root(const Section&, int side) const;
    void find_roots(Section&) const;
    Wall uncut_wall(const Rim&) const;
    std::array<double, 2> bevels(const Section&) const;
    void end_walls_with_bevels();

    Sides m_sides;
    std::array<FaceFinder, 2> m_sheets;
    std::optional<Vector3> m_up; // of plates that are flush below, where one is tapered down to the other
    std::array<std::optional<FaceFinder>, 2> m_behind_taper; // where such a plate has its full height
    std::array<std::optional<Vector3>, 2> m_grain;           // along which mitred tubes are straight
    std::array<PlateEnd, 2> m_ends;                          // only the first plate of a one-sided groove is not cut
    Sizes m_sizes;
    bool m_in_corner = false; // one plate ends in the top of the other, and is picked there
    bool m_is_round = false;  // both tops are, and lead into each other
    bool m_fits = false;      // the plates touch all along, but for what they are off: no gap is left at the root
    bool m_on_bent_floor = false;
    bool m_opens_at_root = false; // the web's wall starts on the floor below, as deep as was asked for
    bool m_is_slot = false;       // a square groove that follows a round floor, equally wide all along
    std::vector<Run> m_runs;
    std::array<std::array<PlateStop, 2>, 2> m_stops;
    std::array<std::array<bool, 2>, 2> m_goes_on{};
    std::pair<std::size_t, double> m_narrowest;
};
} // namespace KYR::Weld::Groove
