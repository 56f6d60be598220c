// The faces of the assembly as the checks measure them: each is prepared once for a run, whatever the number of its
// welds. Places are those in the displayed assembly, in units of the work part.
#pragma once
#include "host/part/body.h"
#include "weld/base/plates/candidates.h"
#include <map>

namespace KYR::Weld::Advisor {
struct Hit {
    tag_t face;
    Point3 point;
    Vector3 normal;
    double distance; // from the point that was asked about
};

// `count` places round the centre, in the plane square to the normal.
std::vector<Point3> Ring(const Point3& centre, const Vector3& normal, double radius, int count);

class NearFaces { // those of one body that lines near a weld can meet
  public:
    NearFaces(std::vector<const ShownFace*> faces, double unit) : m_faces(std::move(faces)), m_unit(unit) {}
    std::vector<Hit> Along(const Point3&, const Vector3& direction) const; // the whole line; nearest first
    // Faces that may reach over the plane by more than the tolerance.
    NearFaces Above(const Point3&, const Vector3& normal, tag_span except) const;
    tag_list Tags() const;
    bool empty() const { return m_faces.empty(); }
    double Tolerance() const { return fine / m_unit; }

  private:
    std::vector<const ShownFace*> m_faces;
    double m_unit;
};

class Scene {
  public:
    Scene();
    PART_scale scale; // of the work part

    std::optional<Hit> Nearest(tag_t face, const Point3&);
    std::optional<Hit> NearestOnBody(tag_t body, const Point3&);
    Vector3 Normal(tag_t face, const Point3&); // where it is nearest
    bool IsOnSheetBody(tag_t face) { return BodyOf(ES_solid_ask_body(face)).sheet; }
    NearFaces Alone(tag_t face) { return {{&FaceOf(face).shown}, scale.to_kernel}; }
    // Of the body, or that of the face: within the radius of the line, and as far along it as a stack or `depth` goes.
    NearFaces Around(tag_t face_or_body, const Point3&, const Vector3& direction, double radius, double depth = 0);

    struct Edge {
        BV_ENTITY_t entity;
        Box3 box;    // in its own part
        bool smooth; // the sheet goes on behind it
    };
    // With their distances, as long as they may be within reach(), which may shrink on the way.
    void EachEdgeNear(tag_t face, const Point3&, const std::function<double()>& reach,
                      const std::function<void(const Edge&, double)>& visit);
    bool HasEdgeWithin(tag_t face, const Point3&, double reach);
    double Length(const Edge&) const;

  private:
    struct Face {
        explicit Face(tag_t t) : shown(t), back(inverse(OCC_ask_place(t))) {}
        ShownFace shown;
        Matrix4 back; // into its own part
        std::optional<std::vector<Edge>> edges;
    };
    Face& FaceOf(tag_t face) { return m_faces.try_emplace(face, face).first->second; }
    const Candidates::Body& BodyOf(tag_t body) { return m_bodies.try_emplace(body, body).first->second; }

    std::map<tag_t, Face> m_faces;
    std::map<tag_t, Candidates::Body> m_bodies;
};
} // namespace KYR::Weld::Advisor
