// Tells when the bevels of a joint no longer take up its plates, as after one was replaced by a thinner one.
#include "host/feature/earlier.h"
#include "host/jam/identifier.h"
#include "weld/base/terms/titles.h"
#include "weld/kinds/joint/faults.h"
#include "weld/kinds/joint/joint_split.h"
#include "weld/kinds/joint/plate_cut.h"
#include "weld/kinds/joint/plates.h"
#include <fmt/ranges.h>

namespace KYR::Weld {
using namespace Joints;

// Compares the thickness for which the bevels of each segment were made with that of the plates,
// and turns what differs into notes on the feature. AskPlateThickness prefers a stored thickness
// above 0 and else measures the wall behind the picked edges, in units of the part; 0 means that
// it is not known. Only a groove weld tells its two sides apart here, other types use the primary
// one for both. FindMisfits makes the comparison, and AddNotes words its results after those on
// lost bevels and farther cuts.
double JointSplit::AskPlateThickness(Side side) const {
    const bool is_butt = GetWeldType() == Type::Groove, first = side == Side::First || !is_butt;
    if (const double told = first ? GetPrimaryThickness() : GetSecondaryThickness(); told > 0) return told;
    const BodiesSeenBy uncut(AskFrec()); // a groove weld may have taken the edges since
    const Picks picks = m_masterJoint->AskPicks();
    const Pieces& edges = picks[!is_butt ? master_edge : first ? primary_edge : secondary_edge];
    const Pieces sides = picks.Faces(first ? Side::First : Side::Second);
    return edges.empty() ? 0 : WallBehind(edges, sides) * scale_of(ask_part()).to_part;
}

void JointSplit::AddNotes(Surroundings&, std::vector<FREC_diagnostic>& notes) {
    if (IsPipeJoint() || GetWeldType() == Type::Lap || IsMissingParts()) return; // that of a plate says more
    if (AskFrec()->HasLostAttached())
        notes.push_back({Fault::bevel_gone, "A plate has lost the bevel that was cut for the joint", 2});
    FartherCuts farther;
    for (const Joint* segment : m_joint) {
        const auto [are_there, of_closed] = FindFartherCuts(*segment);
        farther.are_there |= are_there;
        // Several segments may meet the same cut, which is to be named once in the note.
        for (const tag_t cut : of_closed)
            if (!std::ranges::count(farther.of_closed_assemblies, cut)) farther.of_closed_assemblies.push_back(cut);
    }
    if (farther.are_there) {
        std::string text = "A plate is cut farther here than the joint tells, for another use of it";
        if (!farther.of_closed_assemblies.empty()) {
            std::vector<std::string> names;
            std::ranges::transform(farther.of_closed_assemblies, std::back_inserter(names), JAM::ask_identifier);
            text += fmt::format(" in an assembly that is not open; if that is gone, delete {}", fmt::join(names, ", "));
        }
        notes.push_back({Fault::plate_cut_farther, text, 2});
    }
    const char* unit = PART_ask_units(ask_part()) ? "in" : "mm";
    for (const auto& [curve, made_for, plate] : FindMisfits())
        notes.push_back(
            {Fault::bevel_does_not_fit,
             fmt::format("The bevel{} is made for a plate {:.6g} {} thick, and this one has {:.6g} {}",
                         m_joint.size() > 1 ? " of " + TextOf(curve, Title::id) : "", made_for, unit, plate, unit),
             2});
}
std::vector<JointSplit::Misfit> JointSplit::FindMisfits() {
    const Type type = GetWeldType();
    std::vector<Misfit> found;
    if (IsPipeJoint() || type == Type::Lap || IsMissingParts()) return found;
    std::array<std::optional<double>, 2> plates; // asked for the first segment that has bevels
    for (const Joint* segment : m_joint)
        for (const Side side : {Side::First, Side::Second}) {
            const SegmentValues values = segment->ReadEdgePrepValues();
            // The steps of a side together make up the plate: steps of 4 and 8 were made for one
            // of 12.
            double made_for = total(values[side], &Step::thickness);
            // A sum of 0 means no bevel on this side. The second side of a joint that stands on
            // its target is passed over too, except at a corner.
            if (made_for <= 0 || !segment->AskOutputCurve() ||
                (side == Side::Second && StandsOnTarget(type) && type != Type::Corner))
                continue;
            std::optional<double>& plate = plates[side != Side::First];
            if (!plate) plate = AskPlateThickness(side);
            // The tolerance goes with the plate: at 10 thick, a sum of 12 is a misfit, and one
            // that is off by 0.00001 or less is not.
            if (*plate <= 0 || std::abs(made_for - *plate) <= 1e-6 * *plate) continue;
            found.push_back({segment->AskOutputCurve(), made_for, *plate});
            // One misfit per segment is enough, so the second side is not looked at once the first
            // has failed.
            break;
        }
    return found;
}
} // namespace KYR::Weld
