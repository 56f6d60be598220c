// A mirrored or translated copy becomes a weld of its own: the weld that it copies carries its inputs to the new place.
// Places are moved; distances and directions are then derived from them, since a path may run the other way there.
#pragma once
#include "host/builder/sc_section.h"
#include "host/feature/populate.h"
#include "weld/base/feature/carrying.h"
#include "weld/base/plates/search.h"
#include "weld/base/reconnect/carriable.h"
#include "weld/base/reconnect/link_faces.h"

namespace KYR::Weld {
struct MovedSearch {                   // in metres, in the space of the work part
    Matrix4 move;                      // of the faces
    double tolerance;                  // within which a face counts as their image
    BV_ENTITY_t weld = BV_ENTITY_null; // where it lies now: plates that it touches win over those that it does not
    tag_t use = 0;                     // of their part, from which the faces are moved; 0: as the assembly shows them
};
// For each set the faces of plates that lie where its own are moved to, as the assembly shows them.
std::vector<Utils::ConnectionFinderResult> FindMovedFaces(const std::vector<tag_list>& sets, const MovedSearch&,
                                                          const Candidates&);

tag_t MovedCopy(tag_t curve_edge_or_point, const Matrix4& move); // in the work part; the move is in metres

struct PathLimits {
    double start = 0, end = 0; // kept free
    bool across = false;       // a closed path is welded from `end` before its closing point to `start` behind it
};
struct PathCurves { // takes the curves of a preview, which go
    PathCurves(tag_span curves, bool closed, double tol);
    CurveEvaluator course;
    bool closed;
    double tol;
};
struct WeldedStretch {
    WeldedStretch(const PathCurves&, const PathLimits&);
    Point3 from, middle, to;
    Vector3 direction; // in the middle
    bool all_round;
};

class Carry { // the part of the copy is the work part; what is made lies there
  public:
    // `move` leads from the part of the original to the copy, in metres.
    Carry(FEATURE_RECORD& copy, tag_t from_part, const Matrix4& move, const MovedSearch&, const Candidates&);
    FEATURE_RECORD& Copy() const { return m_copy; }
    bool Mirrors() const;

    // ---- from the part of the original
    Point3 Place(const Point3&) const;
    Vector3 Direction(const Vector3&) const; // of unit length
    double Length(double) const;
    tag_t Point(tag_t) const;                    // 0 for none
    tag_t Curve(tag_t) const;                    // it goes with its last user
    SC_section* Curves(const SC_section*) const; // and points; null for null
    template <class Weld, class Record> void Values(Record& r) { m_values.Copies<Weld>(r); } // lengths and formulas
    template <class Weld, class Record> FEATURE_PARMS& Parms(Record& r) const { // what the copy is from now on
        auto& parms = *OM::create<Weld>(m_copy.ask_part());
        if (const int code = parms.populate_parms(&m_copy, r, Populate::new_feature)) ERROR_raise(code);
        return parms;
    }
    struct Limits : PathLimits {
        bool reversed; // the new path runs against the old one
    };
    Limits OnPath(const WeldedStretch&, const PathCurves& now) const;

    // ---- the plates at the new place
    std::vector<tag_list> FindFaces(const std::vector<tag_list>& sets) const;
    // Links come before the copy. Raises 3630224 for no faces.
    SC_collector* Collector(tag_span faces, Utils::LinkMethod = Utils::LinkMethod::faces) const;
    tag_list Edges(std::span<const SC_entity> edges, tag_span bodies) const; // those that lie where these are moved to
    SC_section* Edges(const SC_section*, const SC_collector& faces) const;   // null for null

  private:
    FEATURE_RECORD& m_copy;
    const tag_t m_fromPart;
    const Matrix4 m_inMetres, m_inUnits;
    const MovedSearch m_search;
    const Candidates& m_candidates;
    Carrying m_values;
};
} // namespace KYR::Weld
