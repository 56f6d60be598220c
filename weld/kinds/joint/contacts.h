// Where edges of one plate lie on faces of another, and which of those edges belong to one joint. In metres.
#pragma once
#include "weld/base/geometry/loose.h"
#include "weld/kinds/joint/pieces.h"

namespace KYR::Weld::Joints {
inline constexpr double hair = fine / 1000; // added to a gap, so that plates just that far apart still count

struct BodyPair {
    Piece first, second;
    double gap; // within which their faces count as lying on each other
};
// All of them, or those with one of these bodies, but for the known ones.
std::vector<BodyPair> FindBodyPairsWithinGap(Scene&, tag_span bodies, double gap, const Pieces& with = {},
                                             const std::vector<BodyPair>& known = {});

struct Contact {
    Piece edge, face;
    Point3 place{}; // on the edge, in a stretch that lies on the face
    double distance = 0;
};
struct Contacts : std::vector<Contact> {
    Pieces Edges() const;
    Pieces FacesUnder(const Pieces& edges) const;
};
// Nothing when it is farther off than twice the tolerance, or meets the face in a point only.
std::optional<Contact> EdgeLiesOnFace(Scene&, const Piece& edge, const Piece& face, double tol);
Contacts FindPairs(Scene&, const BodyPair&); // the nearest first
Contacts FindClashPairs(Scene&, const Pieces& standing, const Pieces& marked);

// The edge with those of the others that go on from it between the same faces, or such as go on flush from these: a
// plate that was united from several has its border in pieces.
Pieces WholeEdge(Scene&, const Piece& edge, const Pieces& others);
// Unless they stay whole, chains are cut at bends of more than 45 degrees and between bodies. The edge of a branch as
// wide as its pipe has such bends in itself.
std::vector<Pieces> SortEdgesIntoChains(Scene&, const Pieces& edges, bool whole);

// The first of the others that passes the middle of the edge within twice the tolerance.
std::optional<Piece> FindNearEdge(Scene&, const Piece& edge, const Pieces& others, double tol);
struct EdgePairs { // that run side by side; the lists are of one length
    Pieces first, second;
    void Match(Scene&, const Pieces& firsts, const Pieces& seconds, double tol);
};
double OverlapOfEdges(Scene&, const Piece&, const Piece&, double tol = fine); // its length; 0: they meet in points
std::vector<std::array<Piece, 2>> FindIntersectingFaces(Scene&, const Pieces& faces); // two are paired untested
} // namespace KYR::Weld::Joints
