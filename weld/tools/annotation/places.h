// Where on a weld the leader of a label or symbol ends. Objects are prototypes, places lie in the weld's part.
#pragma once
#include "host/feature/record.h"

namespace KYR::Weld {
struct LeaderPlace {
    FEATURE_RECORD* weld = nullptr;
    tag_t shown = 0; // the body, point or curve that stands for the weld; 0: it has none
    tag_t end = 0;   // that itself, or a face, edge or point of it
    Point3 point{};
    std::optional<Vector3> direction{}; // along which the weld is seen best
};

// Of whatever was picked. On a body it ends on a face that has room for it.
LeaderPlace AskLabelPlace(tag_t object);
// Of a weld as AskSymbolWeld gives it. Nothing for the kinds that drawings have no symbol for.
std::optional<LeaderPlace> AskDrawingPlace(tag_t weld);

// What gets one symbol on a drawing, whichever piece of it was picked: a set, a feature or a curve of a joint. 0: none.
tag_t AskSymbolWeld(tag_t object);
// The curve that gets the symbol of a joint or surface weld; of a plain joint the picked object. 0: another kind.
tag_t AskSymbolCurve(tag_t object);
} // namespace KYR::Weld

// AskDrawingPlace under the name by which other libraries ask for it, of the weld that a body belongs to.
std::optional<KYR::Weld::LeaderPlace> FILLWELD_ask_leader_location(tag_t body);
