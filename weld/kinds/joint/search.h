// Finds joints between plates. A search only looks: what it finds, the joint builder turns into items and curves.
#pragma once
#include "weld/kinds/joint/classify.h"
#include "weld/kinds/joint/grooved_side.h"
#include "weld/kinds/joint/in_line.h"
#include "weld/kinds/joint/path.h"

namespace KYR::Weld::Joints {
using Found = std::vector<Picks>;
struct PlateContact {     // of two plates
    Found butts;          // edge to edge, with their mold faces flush
    Feet feet;            // also those of the butts
    FlushFaces in_line{}; // sides that go on from each other beyond bevels or broken edges
};
struct Search {
    Scene scene{};
    Marks marks = Marks::OfSite();
    Pieces unmarked_edges{}; // of standard parts: they would have got a joint

    const PlateContact& Between(const BodyPair&); // looked for once

  private:
    std::map<std::array<tag_t, 4>, PlateContact> m_contacts{};
};

// ---- one plate on another
Found FindFilletJoints(Search&, const BodyPair&, Type wanted); // T-joints, corners and laps
Found FindFilletJoints(Search&, const Picks& edges_and_targets, double gap, bool whole_chains);
Found FindMarkedJoints(Search&, tag_span bodies); // T-joints along the marking lines of these bodies

// ---- edge to edge
Found FindButtJoints(Scene&, const Pieces& mold_faces);
void KeepMarkedEdges(Search&, Found& butts); // of standard parts
// Makes that plate the primary one which lies towards the positive end of the nearest axis of the ship.
bool OrientByShipAxes(Scene&, Picks&, const Path&, const Matrix3& axes);
} // namespace KYR::Weld::Joints
