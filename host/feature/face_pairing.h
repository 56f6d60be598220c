// Inside of host/feature: which face of a changed body is which face of the body before, judged by their looks alone.
#pragma once
#include "host/kernel/entity.h"
#include <optional>
#include <vector>

namespace KYR {
// Measured when first asked for: most faces are told apart without it.
class FaceLook {
  public:
    FaceLook() = default;
    explicit FaceLook(BV_ENTITY_t face);
    // An edge is to its face what a face is to its body: it looks into the face, and has a length and neighbours.
    FaceLook(BV_ENTITY_t edge, BV_ENTITY_t face);
    FaceLook(int kind, const Vector3& normal, const Point3& centre, double area)
        : kind(kind), normal(normal), m_centre(centre), m_area(area) {}

    int known = -1;              // faces of both bodies with the same number are one
    int divided = -1;            // faces of one body with the same number were one before something parted them
    int kind = 0;                // of surface, and on which side of it the material lies
    Vector3 normal;              // of a flat face
    std::vector<int> neighbours; // places in the list

    const Point3& centre() const { return measure(), m_centre; }
    double area() const { return measure(), m_area; }
    const Box3& box() const;

  private:
    void measure() const;
    BV_ENTITY_t m_face = BV_ENTITY_null;
    mutable Point3 m_centre;
    mutable double m_area = -1;
    mutable std::optional<Box3> m_box;
};
bool looks_the_same(const FaceLook&, const FaceLook&);

struct Pairing {
    std::vector<int> before; // for each face now: its place in the list before, or -1; several for one that was divided
    std::vector<int> now;    // for each face before: its place in the list now, or -1; one of several
    std::vector<bool> unclear; // for each face before: several faces now could be it
};
Pairing pair_faces(const std::vector<FaceLook>& before, const std::vector<FaceLook>& now);
} // namespace KYR
