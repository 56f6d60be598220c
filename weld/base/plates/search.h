// Finds which faces of other bodies a weld joins now: after its plates were replaced, exchanged or moved, it still lies
// where it was, and so do the plates that belong to it.
#pragma once
#include "host/geometry/tolerance.h"
#include "weld/base/plates/candidates.h"
#include "weld/base/terms/faults.h"

namespace KYR::Weld::Utils {
struct ConnectionFinderOptions {
    bool searchFacesOnParts = true;   // false: the search starts from the weld's own faces, which look the other way
    bool nearestFaceOnly = false;     // of each component
    bool includeWeldFaces = false;    // other welds count as plates where they lie flush
    bool searchEmptyFaceSets = false; // they get an answer, too
    // Components far from this are left out. The curves also have to lie above a face that is found.
    enum class Geometry { curves, bodies, search_faces } weldGeometryKind = Geometry::curves;
};
struct ConnectionFinderSearch { // in metres, kernel entities in the space of the work part
    ConnectionFinderOptions options{};
    std::vector<tag_list> faceSets{};
    std::vector<int> walls{};      // for each set on which wall of its plate the weld lay; see Wall
    std::vector<BV_list> ground{}; // further sets, of sheets that belong to no part,
    tag_t above_ground = 0;        // and the body of the weld that knows them: it is no plate
    BV_list weldGeometry{};
    double searchDistance = 0.02;
    Tolerances tolerances{fine, 89};
    // For a mirrored or translated weld: moves the faces before the search. Each may have an assembly transform that
    // leads to the work part; else it starts where the assembly shows it.
    BV_ENTITY_t extraTransform = BV_ENTITY_null;
    std::vector<tag_list> faceXforms{};
};
struct ConnectionFinderResult {
    enum Status : int {
        joined = Fault::no_part_number,
        apart = Fault::face_too_far, // faces lie opposite, farther away than the finding-face tolerance
        none = Fault::no_connected_faces,
    };
    tag_list faces{}; // as the displayed assembly shows them
    Status status = none;
    int code = 0; // of the first component that could not be searched; the others were
};

// One answer for each face set that is searched.
std::vector<ConnectionFinderResult> ConnectionFinderFindConnectedFaces(const ConnectionFinderSearch&,
                                                                       const Candidates&);
} // namespace KYR::Weld::Utils
