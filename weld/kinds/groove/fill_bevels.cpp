// A groove builder takes its values from the bevels of a joint.
#include "host/feature/earlier.h"
#include "host/geometry/curve.h"
#include "host/jam/identifier.h"
#include "host/kernel/measure.h"
#include "host/kernel/modify.h"
#include "host/om/undo.h"
#include "host/part/context.h"
#include "host/system/cause.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/geometry/combine.h"
#include "weld/base/plates/bystanders.h"
#include "weld/kinds/edgeprep/bevelled.h"
#include "weld/kinds/groove/builder.h"
#include "weld/kinds/groove/commit.h"
#include "weld/kinds/groove/create.h"
#include "weld/kinds/groove/faults.h"
#include "weld/kinds/groove/feature.h"
#include <fmt/format.h>

namespace KYR::WeldJA {
using B = WeldGrooveBuilder;
using Weld::Bevels::Opening;

// Two bevelled plates make a V, one a bevel groove, none a square butt. Fill writes this type and
// IsMeantFor compares with it, so the two agree as long as both ask here.
static B::Types type_for(const Opening& open) {
    return open.bevelled == 2 ? B::Types::VGroove : open.bevelled ? B::Types::BevelGroove : B::Types::SquareButt;
}

// The openings count from 0 in the order of GetOpenings. The range is checked while the number
// still has its sign, as -1 would become a huge index in the cast.
void B::FillBevels(tag_t joint_curve, int opening) {
    const std::vector<Opening> all = Weld::Bevels::GetOpenings(joint_curve);
    if (opening < 0 || opening >= std::ssize(all)) ERROR_raise(Fault::index_out_of_range);
    Fill(all[static_cast<std::size_t>(opening)], joint_curve);
}
// An opening with a misfit is refused before the first value is written, so the builder is then as
// it was.
void B::Fill(const Opening& open, tag_t joint_curve) {
    if (!open.misfit.empty())
        ERROR_raise(Fault::no_groove_in_bevels, ERROR_decode(Fault::no_groove_in_bevels) + ": " + open.misfit);

    // Lengths of an opening are turned into units of the part before they are written or compared;
    // its angle is taken as it is.
    const double to_part = scale_of(ask_part()).to_part, tiny = 1e-6;
    const auto write = [](EXP_expression* e, double value) { EXP_edit_exp(*e, fmt::format("{:.9g}", value)); };
    m_faceSet1->PickEach(open.faces[0]);
    m_faceSet2->PickEach(open.faces[1]);
    const CurveEvaluator joint(joint_curve); // the halves of a pipe meet in two seams, between the same faces
    for (const int side : {0, 1}) SetSeedPoint(side, joint.at_share(0.5).point);
    set(m_joint, joint_curve);
    SetType(type_for(open));
    write(m_penetrationDepth, open.depth[0] * to_part);
    // Has to come before the second depth, which depends on m_weldSymmetric: depths of 6 and 6 are
    // written as 6 and 0, depths of 6 and 4 as they are.
    SetWeldSymmetric(std::abs(open.depth[0] - open.depth[1]) * to_part < tiny);
    write(m_secondPenetrationDepth, m_weldSymmetric ? 0 : open.depth[1] * to_part);
    write(m_grooveAngle, open.angle);
    SetChamferAngle(open.chamfer);
    SetShareOpening(open.is_shared);

    const double opening = open.root * to_part;
    SetIsRootOpening(opening > tiny);
    write(m_rootOpening, m_isRootOpening ? opening : 0);
    // The tolerance is lowered where it has to be, not raised: with an opening of 0.02, a
    // tolerance of 0.05 becomes 0.01, so that it stays below the gap.
    if (m_isRootOpening) SetDistanceTolerance(std::min(m_distanceTolerance, opening / 2));
    SetIsRootPenetration(open.land > 0);
    write(m_rootPenetration, open.land * to_part);
    // The bevels of the joint may lie in the model already, and not only a broken edge of the plate.
    if (!m_isRootOpening && m_chamferAngle == 0 && GWELD_are_edges_bevelled(CreateApplicationData(), true))
        SetEdgeType(Edge::Prepared);
}

// Other bevels of a plate may have taken the metal that the weld counts on, as where two plates share its end.
static std::string taken_already(const FEATURE_RECORD& weld, const std::vector<Weld::Bevels::LeftPlate>& plates) {
    const BodiesBefore uncut(&weld);
    const Weld::Owned filled(BV_ENTITY_copy(PX_ask_ptag_of_ky_eid(FREC_ask_body_eid(weld))));
    for (const auto& [body, left] : plates) {
        const Weld::Neighbour whole = Weld::SeenFromWork(body).value();
        const Weld::Owned there(BV_ENTITY_copy(left));
        BV_BODY_transform(there, Weld::Owned(BV_TRANSF_create(whole.place)));
        // Compares the metal that the weld shares with the plate as others left it and with the
        // whole plate. If it shares 100 with the whole one, 74 is too little and 75 will do. A
        // plate that it does not meet at all gives 0 < 0 and passes.
        if (Weld::ShareWithin(filled, there) < 0.75 * Weld::ShareWithin(filled, whole.Copy()))
            return JAM::ask_identifier(body) + " has another bevel there already; both need a larger land";
    }
    return "";
}

// Tries the joint out: each opening in turn gets a weld of its own, whose room and diagnostics are
// then looked at. Gives the text of the first obstacle, or an empty one if all openings pass.
// Errors on the way come back as text too and do not reach the caller.
std::string B::AskMisfit(tag_t joint_curve) {
    const UNDO_scope only_looking("misfit");
    try {
        // Asked before the first trial weld is made, so that it tells of the plates as they were
        // without one.
        const std::vector cut_before = Weld::Bevels::PlatesCutByOthers(joint_curve);
        const std::vector<Opening> all = Weld::Bevels::GetOpenings(joint_curve);
        for (int i = 0; i < std::ssize(all); ++i) {
            if (!all[i].misfit.empty()) return all[i].misfit;
            B& trial = *WeldGrooveBuilderFactory::Create(nullptr, nullptr);
            trial.FillBevels(joint_curve, i);
            trial.Commit();
            for (FEATURE_RECORD* weld : Weld::SetMembers<WeldGrooveBCParms>(*trial.get_frec())) {
                if (const std::string why = taken_already(*weld, cut_before); !why.empty()) return why;
                for (const FREC_diagnostic& note : weld->AskDiagnostics())
                    if (note.code == Fault::groove_cuts_corner || note.code == Fault::groove_below_plates)
                        return note.text;
            }
            trial.Destroy();
        }
        return "";
    } catch (...) { return Error::InFlight().text; }
}

// ---- from face to face ----------------------------------------------------------------------------------------------

static bool lie_on(const std::array<tag_list, 2>& faces, const std::array<tag_list, 2>& picked) { // in any order
    // One common face is enough; the builder may have picked more faces than the opening has, or
    // fewer.
    const auto lies_on = [&](int side, int plate) {
        return std::ranges::find_first_of(faces[side], picked[plate]) != faces[side].end();
    };
    return (lies_on(0, 0) && lies_on(1, 1)) || (lies_on(0, 1) && lies_on(1, 0));
}
// The land may be left to the joint.
bool B::IsMeantFor(const Opening& open) const {
    const double to_part = scale_of(ask_part()).to_part, land = open.land * to_part;
    const auto [less, more] = std::minmax({open.depth[0] * to_part, open.depth[1] * to_part});
    // With depths of 4 and 6 and a land of 2, the play is 0.005 * (4 + 2) = 0.03, and a weld may
    // be between 3.97 and 8.03 deep: from the shallower bevel alone to the deeper one with the
    // land.
    const double play = 0.005 * (less + land), depth = m_penetrationDepth->ask_value(),
                 opening = m_isRootOpening ? m_rootOpening->ask_value() : 0;
    return m_type == type_for(open) && (open.angle == 0 || std::abs(m_grooveAngle->ask_value() - open.angle) < 0.05) &&
           std::abs(opening - open.root * to_part) < play && depth > less - play && depth < more + land + play;
}
// Gives 0 if the values suit the bevels or no bevelled joint is concerned, otherwise a curve of
// the joint that they do not suit. A new weld without a joint also takes its values from the first
// opening that it suits.
tag_t B::FitToBevels() {
    if (m_joint) { // which may lie in another subset
        const bool fits =
            !Weld::Bevels::WasBevelled(m_joint) ||
            std::ranges::any_of(Weld::Bevels::GetOpenings(m_joint), [&](const Opening& o) { return IsMeantFor(o); });
        return fits ? 0 : Weld::Bevels::GetJointSplitFeatureOfCurve(m_joint).curve;
    }
    const std::array picked{GetFaceSet1Faces(), GetFaceSet2Faces()};
    for (const Weld::ShownWeld& shown : Weld::ShownWelds(ask_part(), Weld::JointSplit::IsWeldJointSplit)) {
        for (const tag_t curve : parms_of<Weld::JointSplit>(shown.weld)->GetSplitCurves()) {
            if (!Weld::Bevels::WasBevelled(curve)) continue;
            tag_t other = 0;
            for (const Opening& open : Weld::Bevels::GetOpenings(curve)) {
                // The openings after a misfit are not looked at, but a curve noted in `other`
                // before it still counts.
                if (!open.misfit.empty()) break;
                if (lie_on(open.faces, picked) && IsMeantFor(open)) {
                    // A weld that has its feature already keeps its own values; it is only told
                    // that they fit.
                    if (!get_frec()) Fill(open, curve);
                    return 0;
                }
                if (lie_on(open.faces, picked) || lie_on(open.behind, picked)) other = curve;
            }
            // Waits until the openings of this curve have been compared, since a later one may
            // still suit the weld. Later curves are not asked any more.
            if (other) return other;
        }
    }
    // Reached when no bevelled joint lays claim to the picked faces, so the edges themselves have
    // to tell.
    if (!get_frec() && AskEdgesPrepared()) SetEdgeType(Edge::Prepared);
    return 0;
}
} // namespace KYR::WeldJA
