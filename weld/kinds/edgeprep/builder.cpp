// Finds the body to cut for each side of each joint curve, and makes or edits its feature.
#include "weld/kinds/edgeprep/builder.h"
#include "host/part/in_part.h"
#include "host/part/xform.h"
#include "host/system/cause.h"
#include "host/system/text.h"
#include "host/ui/display.h"
#include "weld/base/commit/make_each.h"
#include "weld/base/feature/linked_geometry.h"
#include "weld/kinds/edgeprep/bevelled.h"
#include "weld/kinds/edgeprep/faults.h"
#include "weld/kinds/edgeprep/feature.h"
#include "weld/kinds/edgeprep/plate_design.h"

// Turns the selected joints into one bevel feature per segment, side and plate, or rebuilds the
// one feature being edited. A commit resolves the selection to curves and handles each on its own;
// for each, the plates of a side are looked up, a curve and a body usable in the plate's part are
// found, and the feature is made there and attached to the joint's split feature. Results, curves
// without a full result and the first error gather in the builder's members, which callers read
// after the commit. Editing fills the selection from the stored feature first.
OM_REGISTER_BUILDER(KYR::WeldJA::EdgePrepBuilder, 6)

namespace KYR::WeldJA {
using namespace Weld::Joints;
using namespace Weld::Bevels;
using Weld::EdgePrep;
using Weld::Joint;

namespace {
// Written whenever inputs are set, so editing a feature stored with another level moves it to this
// one.
constexpr int version_level = 2;

using Plate = BevelledPlate;

// The walk goes on to the root and overwrites its result, so the outermost panel wins. The
// component itself counts too; 0 means that there is no panel.
tag_t panel_above(tag_t component) {
    tag_t panel = 0;
    for (const auto* o = OM::find_as<PartOccurrence>(component); o; o = o->ask_parent())
        if (OCC_ask_occurrence_kind(o->ask_tag()) == OCC_panel) panel = o->ask_tag();
    return panel;
}
// In a workset one design element sees the curve of another through a link in its own part.
tag_t curve_for(const Plate& plate, tag_t joint_curve) {
    // A link that already exists is taken first, so that repeated commits don't add another.
    if (const tag_t copy = FindCurveCopyInPart(joint_curve, plate.part)) return copy;
    if (PART_ask_part_of_object(joint_curve) == plate.part) return joint_curve;
    const tag_t panel = panel_above(OCC_ask_part_occurrence(plate.body));
    const tag_t source = OCC_ask_part_occurrence(DIEDES_UTILS_OCC_ask_occ_of_tag(joint_curve));
    // A link is needed only between different panels. Without a panel, without an occurrence of
    // the curve, or with both under one panel, the curve is used directly.
    if (!panel || !source || panel == panel_above(source)) return joint_curve;
    if (const tag_t copy = FindCurveCopyInPart(joint_curve, OCC_ask_prototype_of_occ(panel))) return copy;
    // Linking needs the panel as work occurrence; the saver puts the former context back on
    // return, also when linking raises.
    const Part::Context::CoreContextStateSaver context;
    CONTEXT_set_work_occ_quiet(panel);
    return FREC_ask_rm_children(LinkJointCurve(joint_curve)).at(0);
}

tag_t body_to_cut(const Plate& plate) {
    // A copy that exists is reused; otherwise one is extracted from the body shown. A plate with
    // neither yields 0 and raises below.
    const tag_t body = plate.copy   ? plate.copy
                       : plate.body ? FREC_ask_body_eid(*Joint::ExtractManufacturingBodyFromSource(plate.body))
                                    : 0;
    if (!body) ERROR_raise(Fault::body_gone, "Target body to prepare edges on does not exist.");
    // The feature is created in the plate's part, so a body from another part can't be its target.
    if (PART_ask_part_of_object(body) != plate.part) ERROR_raise(Fault::manufacturing_body_elsewhere);
    return body;
}
void to_parms(EdgePrep& parms, const Plate& plate, tag_t joint_curve, bool among_others) {
    parms.SetInputs(curve_for(plate, joint_curve), body_to_cut(plate));
    parms.SetMultiBody(among_others);
    parms.set_algorithm_version(version_level);
}

FEATURE_RECORD& create(const Plate& plate, tag_t joint_curve, Side side, bool among_others) {
    EdgePrep& parms = *OM::create<EdgePrep>(plate.part);
    const InPartOf working(parms);
    // Set only on creation: an edited feature keeps its side, which is what its plates are looked
    // up by.
    parms.SetTargetSide(side);
    to_parms(parms, plate, joint_curve, among_others);
    try {
        return FREC_create(parms);
    } catch (...) { Error::InFlight().raise("Could not create feature record"); }
}

// Of several plates the feature keeps to its own. A copy or a link that is new has to come before it.
void edit(FEATURE_RECORD& f, tag_t curve, tag_t joint_curve) {
    EdgePrep& parms = *parms_of<EdgePrep>(&f);
    const std::vector<Plate> all = PlatesOfSide(curve, parms.GetTargetSide());
    // The body cut so far identifies the plate best. If that copy was replaced, the first plate in
    // the feature's own part is taken instead.
    auto plate = std::ranges::find(all, parms.AskTargetBody(), &Plate::copy);
    if (plate == all.end()) plate = std::ranges::find(all, f.ask_part(), &Plate::part);
    if (plate == all.end()) ERROR_raise(Fault::manufacturing_body_elsewhere);

    const InPartOf working(parms);
    to_parms(parms, *plate, joint_curve, all.size() > 1);
    // For example, a link with time stamp 15 feeding a feature with 12 is moved before it, ahead
    // of the rebuild. Makers in other parts are left alone, as their stamps belong to another
    // sequence.
    for (const tag_t input : {parms.AskCurve(), parms.AskTargetBody()})
        if (FEATURE_RECORD* maker = MOD_UI_ask_frec_of_disp_entity(input);
            maker && maker->ask_part() == f.ask_part() && maker->time_stamp() > f.time_stamp())
            FREC_insert_feature_no_checking(f, {&maker, 1});
    FREC_rebuild(f);
}
} // namespace

void EdgePrepBuilder::set_up(FEATURE_RECORD* edited) {
    if (edited && !EdgePrep::IsWeldEdgePrep(edited))
        ERROR_raise(Fault::wrong_argument, FREC_ask_displayed_name(*edited) + " is no edge preparation");
    // Must exist before the stored data is read, which adds the curve to it.
    m_weldObjects = NewSelectionList();
    if (edited) InitFromPersistentData(*edited);
}
void EdgePrepBuilder::InitFromPersistentData(FEATURE_RECORD& f) {
    const EdgePrep& parms = *parms_of<EdgePrep>(&f);
    // Comes before the early exits, so the side is known even for a feature that has lost its
    // curve.
    SetTargetSide(parms.GetTargetSide());
    if (parms.IsJointUnloaded()) ERROR_raise(Fault::no_joint_to_prepare, "Joint part cannot be loaded");
    tag_t curve = parms.AskCurve();
    if (!curve) return;
    if (const HeldCurve held = GetJointSplitFeatureOfCurve(curve); held.split && !AskJointIndex(curve))
        curve = held.curve;
    // Only a single occurrence is unambiguous; with none or several the curve stays as it is.
    if (const tag_list shown = OCC_ask_occurrences_of_entity(curve); shown.size() == 1) curve = shown[0];
    m_weldObjects->Add(curve);
    SetEditedJoint(curve);
}
tag_list EdgePrepBuilder::GetWeldJointCurves() const { return Weld::Bevels::GetWeldJointCurves(*m_weldObjects); }
bool EdgePrepBuilder::IsObjectSelected(tag_t t) const { return Weld::Bevels::IsObjectSelected(*m_weldObjects, t); }

bool EdgePrepBuilder::CommitOne(tag_t curve) {
    const HeldCurve held = GetJointSplitFeatureOfCurve(curve);
    const Joint* joint = held.Segment();
    // A curve that holds no joint is passed over and not reported as lacking steps.
    if (!joint) return true;
    if (IsEditing()) {
        edit(*get_frec(), curve, held.curve);
        set(m_features, std::vector<OM::Tag>{AskObject()});
        return true;
    }
    bool all_prepared = true;
    for (const Side side : {Side::First, Side::Second}) {
        if (side == Side::Second && joint->GetWeldType() == Type::Fillet) continue;
        // Where the joint has links and the curve has a side index, only that side is handled;
        // otherwise both are.
        if (const auto index = held.links.empty() ? std::nullopt : AskJointIndex(curve); index && index != side)
            continue;
        // A side without steps is noted, but the other side is still prepared.
        if (!joint->AskEdgePrepData(side).IsPrepared()) {
            all_prepared = false;
            continue;
        }
        const std::vector<Plate> plates = PlatesOfSide(curve, side);
        for (const Plate& plate : plates) {
            // Keeps a second commit from cutting the same plate twice. Such a bevel is attached
            // again but isn't listed among the results.
            if (plate.bevel) { // the joint may come from an older file that knows nothing of it
                held.split->AskFrec()->Attach(*plate.bevel);
                continue;
            }
            FEATURE_RECORD& made = create(plate, held.curve, side, plates.size() > 1);
            held.split->AskFrec()->Attach(made); // and so it is suppressed with the joint
            set_at(m_features, m_features.size(), OM::Tag(made.ask_tag()));
        }
    }
    return all_prepared;
}

int EdgePrepBuilder::commit_feature(FEATURE_RECORD*& feature) {
    const tag_list curves = GetWeldJointCurves();
    set(m_features, std::vector<OM::Tag>{});
    // Kept apart from the codes: a side without steps is no failure, so what was made for the
    // other side stays.
    std::vector<bool> lacks_steps(curves.size());
    const std::string text = System::L10N::Localize("progressMessage", "Creating Weld Preparations",
                                                    "Modeling:Insert->Girderon->Weld Preparation");
    const std::vector<int> codes = WELD_make_each(text, static_cast<int>(curves.size()), false, [&](int i) {
        lacks_steps[i] = !CommitOne(curves[i]);
        return 0;
    });
    for (std::size_t i = 0; i < curves.size(); ++i) {
        if (!codes[i] && !lacks_steps[i]) continue;
        // With codes {0, 7, 0}, no steps on curve 0 and no error set yet, the error becomes
        // side_without_steps, and curves 0 and 1 are both marked.
        if (!m_firstError) SetFirstError(codes[i] ? codes[i] : Fault::side_without_steps);
        set_at(m_warningCurves, m_warningCurves.size(), OM::Tag(curves[i]));
    }
    // The caller gets the last feature; if none was made, its pointer stays untouched.
    if (!m_features.empty()) feature = OM::find_as<FEATURE_RECORD>(m_features.back());
    ShowWarningCurves();
    return 0;
}
void EdgePrepBuilder::ShowWarningCurves() const {
    constexpr int diagnostics_label = 11;
    DSS_TEMP_set_protect_status(true);
    for (const tag_t curve : GetNoResultsInfo())
        DSS_TEMP_add({.kind = TempItem::Object, .label = diagnostics_label, .object = curve});
    DSS_TEMP_set_protect_status(false);
}
} // namespace KYR::WeldJA

// Uses nothing of this feature but runs the whole command on the segment, so both sides are
// treated and bevels already there are kept.
void KYR::Weld::EdgePrep::RepeatAlong(tag_t segment_curve) const {
    WeldJA::EdgePrepBuilder* b = WeldJA::EdgePrepBuilderFactory::Create(nullptr, nullptr);
    b->GetWeldObjects()->Add(DIEDES_UTILS_OCC_ask_occ_of_tag(segment_curve));
    FEATURE_RECORD* last = nullptr;
    b->commit_feature(last);
    b->Destroy();
}
