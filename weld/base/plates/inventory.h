// What an assembly consists of: which bodies are plates, and which welds it shows. Whoever searches plates or welds
// asks here, so that commands agree however a design is spread over files.
#pragma once
#include "host/feature/record.h"
#include "host/geometry/objects.h"
#include "host/jam/types.h"
#include <set>

namespace KYR::Weld {
namespace Utils {
bool ConnectionFinderIsWeldOwnedFace(tag_t face_or_body); // made by a weld, or by another member of a weld set
}
// It stands in the place of what it copies: linked faces, a plate that a weld cuts, or one for manufacturing. A
// promoted body does not, as long as its component is there: it is shown instead of that.
bool IsCopy(tag_t body);
bool StandsForSheet(tag_t body); // a surface does so as well as a solid
// A solid that no weld has made, and that is no copy. What else lies in its part doesn't matter, nor whether it is
// hidden.
bool IsPlate(tag_t body);
bool IsStandardPart(tag_t body); // such as a screw, which nobody welds: its attribute says so, or that of its part
// As the assembly shows them, each place once.
tag_list SheetsIn(tag_t part); // without those of welds
tag_list PlatesIn(tag_t part);
tag_list PlatesAsCut(tag_t part); // those that bevels and groove welds have cut are told by their copies

struct ShownWeld {
    FEATURE_RECORD* weld;
    tag_t component;  // that shows it; 0: it lies in the part itself
    bool is_own;      // of the part's design, so that commands may change it; others belong to a component's file
    tag_list objects; // its bodies, points and curves, in the place where they are shown
};
// Welds, joints, datums and measurements in feature order, each place once: those of the part, its subsets and the
// parts of its welds, and of all sub-assemblies and plates. No feature sets. With a question only those for which it
// holds.
std::vector<ShownWeld> ShownWelds(tag_t part, bool (*is_wanted)(const FEATURE_RECORD*) = nullptr);

// Those between the same plates that are cut into these along the curve of a joint, no farther from it than `reach`,
// and none nearer to another joint of these plates.
std::vector<ShownWeld> WeldsCutAlong(tag_t joint_curve, double reach);
// Of the curves of joints those beside which no weld runs. Of several between the same plates, as a bar has one on each
// side, a weld belongs to the nearest.
tag_list JointsWithoutWeld(const tag_list& curves);

// The plates that a weld joins, as the assembly shows them beside it where this component shows the weld.
tag_list JoinedPlates(tag_t weld, tag_t component);
tag_t InFirstUse(tag_t plate); // several subsets may show it in one place: these lists have the first

struct AssemblySearch {
    bool entire_assembly = false;                                          // else the work part alone
    bool visible_only = false;                                             // not in hidden components
    bool features = false, solids = false, curves = false, points = false; // what to give of each weld
};
tag_list GetWeldsInAssembly(const AssemblySearch&); // prototypes, part after part, once for each place
void AppendWeldsInPart(tag_t part, const std::set<int>& categories, const AssemblySearch&, tag_list&);
} // namespace KYR::Weld

JA_STRUCT(KYR::Weld::ShownWeld, "QVOpen.Weld.ShownWeld", JA_FIELD("Weld", weld), JA_FIELD("Component", component),
          JA_FIELD("IsOwn", is_own), JA_FIELD("Objects", objects))
