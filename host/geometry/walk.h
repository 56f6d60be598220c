// Straight ahead on faces: the way an ant takes that never turns. For the sources of this folder only.
#pragma once
#include "host/geometry/face_set.h"

class Walker {
  public:
    explicit Walker(const FaceSet& f) : m_faces(f) {}

    struct Place {
        const PlacedFace* face;
        gp_Pnt2d uv;
        gp_Pnt point;
        gp_Vec normal;
        double beyond = 0; // the border, sideways
    };
    // Where the point is on the faces. None when it lies beside them, or above them by more than `reach`.
    std::optional<Place> place(const gp_Pnt&, double reach) const;

    // Of a point that is known to lie on the faces: quick where they are one, even on its border.
    // Of faces that meet there, the one on which `beside` lies counts.
    std::optional<Place> place_on(const gp_Pnt&, const gp_Pnt& beside) const;

    struct Arrival {
        Place place;
        gp_Vec direction;
        double distance; // walked; less than asked when the faces end before
    };
    Arrival walk(Place from, gp_Vec direction, double distance) const;

  private:
    Arrival to_border(const Place& from, const gp_Vec& direction, double most) const;
    std::optional<Arrival> onto_next_face(const Arrival& at_border) const;
    const FaceSet& m_faces;
};
