// One boundary loop of a sheet, walked with the material on the left. In metres.
#pragma once
#include "host/geometry/patch.h"
#include "host/kernel/curve.h"

namespace KYR::Join {
class Border {
  public:
    static std::vector<Border> Of(BV_ENTITY_t sheet);

    struct Place {    // a corner is two places: the end of one edge and the start of the next
        int edge;     // counted along the border; goes on counting, round and round
        double share; // of it, from 0 to 1
        auto operator<=>(const Place&) const = default;
    };
    struct Frame {
        Point3 point;
        Vector3 tangent, normal; // along the border, and of the sheet
        Vector3 outward() const { return cross(tangent, normal); }
    };

    int size() const { return static_cast<int>(m_edges.size()); }
    const BV_list& edges() const { return m_edges; }
    BV_ENTITY_t start_vertex(int edge) const;
    Frame at(Place) const;
    // Places along the border: both ends of each edge and some between, no farther apart than the step unless the edge
    // is very long, and closer where it bends.
    std::vector<Place> places(double step) const;

    Rim rim(Place from, Place to) const;
    Rim rim() const { return rim({0, 0}, {size() - 1, 1}); }
    BV_ENTITY_t whole_loop() const; // of a face, when the border is just that; else null
    bool is_hole() const;           // else it is the outline of the sheet, or an end of a tube

  private:
    explicit Border(BV_list edges);
    BV_ENTITY_t first_loop() const;
    struct Step : RimPiece {
        BV_ENTITY_t face;
        double parameter(double share) const { return from + (to - from) * share; }
    };
    const Step& step(int edge) const { return m_steps[(edge % size() + size()) % size()]; }

    BV_list m_edges;
    std::vector<Step> m_steps;
};

// The edges round each hole of these faces of a body. It may lie across several, also across those that they go on in.
std::vector<BV_list> HolesIn(const BV_list& faces);
std::vector<BV_list> HolesAndFeetIn(const BV_list& faces); // also round what stands on them
} // namespace KYR::Join
