// Writes what the user decided in the finder's tree into the welds.
#pragma once
#include "host/weld/generic.h"

namespace KYR::Weld {
struct WeldToSave {
    std::vector<tag_t> nodes; // that ask for it
    FEATURE_RECORD* weld;
    FaceSets found;                          // as the displayed assembly shows them
    bool as_found = false;                   // no user has picked others
    FEATURE_RECORD* set = nullptr;           // all whose welds get these faces through this one
    std::vector<FEATURE_RECORD*> marks = {}; // for which their master takes them
};
struct PointToSave : WeldToSave {
    FEATURE_RECORD* listed_in = nullptr; // the set whose node holds it
};
struct FinderSaves {
    std::vector<WeldToSave> features; // welds that take faces through their own hook
    std::vector<PointToSave> points;
    bool update_coordinate_system = true;
};

struct FinderFailure {
    std::vector<tag_t> nodes;
    int code;
    std::string weld, text; // its name, and the cause
};
struct FinderOutcome {
    std::vector<FEATURE_RECORD*> written;
    std::vector<FinderFailure> failures; // a weld did not take its faces, or cannot be built on them
};

// Deleting and reconnecting run the update a few times, however many welds there are, and raise 210 when the user wants
// to stop.
void DeleteWelds(std::span<FEATURE_RECORD* const>); // in a collaborative design their design features
FinderOutcome SaveWelds(const FinderSaves&);        // goes on after a failure, so that all of them become known

// Several subsets may show a plate in one place. A weld keeps to one that shows the weld, too.
tag_t BesideWeld(const FEATURE_RECORD* weld, tag_t object);
bool LiesOnItsOwnPicks(const WeldToSave&);                   // it needs no other faces
std::vector<FEATURE_RECORD*> WeldsOf(const FEATURE_RECORD&); // of a group or the master of marks; of a weld itself
} // namespace KYR::Weld
