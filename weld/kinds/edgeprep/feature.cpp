// What an edge preparation keeps, and how it reaches its joint.
#include "weld/kinds/edgeprep/feature.h"
#include "host/om/update.h"
#include "host/part/context.h"
#include "host/part/occurrence.h"
#include "host/part/part.h"
#include "host/system/library.h"
#include "weld/base/feature/bodies.h"
#include "weld/base/feature/edit_dialog.h"
#include "weld/base/feature/linked_geometry.h"
#include "weld/base/terms/titles.h"
#include "weld/kinds/edgeprep/bevelled.h"
#include "weld/kinds/edgeprep/faults.h"

// Ties the bevel cut on one plate to the welding joint that asks for it. The feature keeps a curve
// in a collector and a body; SetInputs fills both, and FindJoint looks the joint up from the curve
// whenever it is needed, so no pointer to it is stored. Since plate and joint may lie in different
// parts, the bevel values are also kept as plain numbers, by which a joint can be recognised or a
// change noticed. On deletion, DeleteLinks decides whether the feature goes with its joint, and
// DeleteParms clears away the link and body copy that served it.
OM_REGISTER(KYR::Weld::EdgePrep, 1000, KYR::OM::parameters, "KYR::Weld::EdgePrep", 2)

namespace KYR::Weld {
SC_collector* EdgePrep::Collector() const {
    return OM::find_as<SC_collector>(GetSingleDieDesItems<ItemKind::Tag>(0, curve_place));
}
// Gives 0 when there is no collector yet or it finds nothing; of several entities only the first
// counts.
tag_t EdgePrep::AskCurve() const {
    const auto curves = Collector() ? Collector()->AskEntities() : Joints::Pieces{};
    return curves.empty() ? 0 : curves[0].entity;
}
// The curve only leads to the joint, so it needs no way from its part to this one.
void EdgePrep::SetInputs(tag_t curve, tag_t body) {
    if (!Collector())
        SetSingleDieDesItems<ItemKind::Tag>(0, curve_place, SC_collectorFactory::object(ask_part())->ask_tag());
    // The old link must go before the rules are replaced, because DropOwnLink finds it through the
    // curve that the collector still holds. An unchanged curve leaves link and collector alone.
    if (curve != AskCurve()) {
        DropOwnLink();
        Collector()->SetInterPart(true);
        Collector()->ReplaceRules({{SC_rule_type::Curves, {curve}, {}, 0}});
        UPDATE_unlog_object(Collector()->ask_tag()); // the caller builds the feature
    }
    SetSingleDieDesItems<ItemKind::Tag>(0, body_place, body);
}

bool EdgePrep::IsJointUnloaded() const { // it may lie behind links
    if (Collector() && Collector()->IsAnyParentNotLoaded()) return true;
    tag_t curve = AskCurve();
    // Follows the curve back through at most two links. A link whose source is a stub means that
    // the joint is merely not loaded; a curve that is no link ends the search.
    for (int links = 0; links < 2 && curve; ++links) {
        const FEATURE_RECORD* link = MOD_UI_ask_frec_of_disp_entity(curve);
        if (!parms_of<EXTRACT_curve_parms>(link)) break;
        if (OM::is_stub(VEXIL_ask_link_source(*link))) return true;
        curve = VEXIL_map_link_geom_to_source(*link, curve);
    }
    return false;
}
// Callers may use `held` only when this returns 0.
int EdgePrep::FindJoint(Bevels::HeldCurve& held) const {
    if (!Collector()) return Fault::no_curve_to_prepare;
    held = Bevels::GetJointSplitFeatureOfCurve(AskCurve());
    return held.Segment() ? 0 : int{Fault::no_joint_to_prepare};
}
// Falls back on the joints that refer to this feature when the curve leads nowhere because its
// part is not loaded.
int EdgePrep::FindOpenJoint(Bevels::HeldCurve& held) const {
    const int code = FindJoint(held);
    if (!code || !IsJointUnloaded()) return code;
    std::vector<const Joint*> copies;
    for (const FEATURE_RECORD* user : OM::referencing<FEATURE_RECORD>(AskFrec()->ask_tag()))
        if (const auto* split = parms_of<JointSplit>(user))
            std::ranges::copy_if(split->GetJoints(), std::back_inserter(copies),
                                 [&](const Joint* segment) { return IsCutFor(*segment, m_targetSide); });
    // Two segments with equal bevels would both match, and then nothing tells which is meant, so
    // only a single match is taken.
    if (copies.size() != 1) return code;
    held = Bevels::GetJointSplitFeatureOfCurve(copies[0]->AskOutputCurve());
    return 0;
}
int EdgePrep::GetJointParms(Joint*& master) const {
    Bevels::HeldCurve held;
    const int code = FindJoint(held);
    // The caller's pointer is set in either case, to null on failure.
    master = code ? nullptr : held.split->GetMasterJoint();
    return code;
}
bool EdgePrep::ContainsJoint(tag_t object) const {
    Bevels::HeldCurve held;
    if (FindJoint(held)) return false;
    // The joint is held by its prototype, so an object picked in an assembly has to be mapped to
    // its own before comparing.
    object = DIEDES_UTILS_OCC_ask_prototype_of_tag(object);
    return object == held.curve || object == held.split->AskFrec()->ask_tag();
}

std::vector<BREF*> EdgePrep::ask_modifying_brefs(FEATURE_RECORD&) {
    BREF* body = OM::find_as<BREF>(AskTargetBody());
    // A body that is not found, or lies in another part, gives an empty list.
    return body && body->ask_part() == ask_part() ? std::vector{body} : std::vector<BREF*>{};
}

static std::vector<double> values_of(const Joint& segment) {
    // The order is fixed, as lists are compared whole: suppression, then for each side the root
    // opening and its steps. An active joint with opening 2 and one step of 10 at 30 on the first
    // side, and opening 0 without steps on the second, gives {0, 2, 10, 30, 0}.
    std::vector<double> values{double(segment.Split()->AskFrec()->IsSuppressed())};
    for (const auto side : {Joints::Side::First, Joints::Side::Second}) {
        const Joints::Bevel bevel = segment.AskEdgePrepData(side);
        values.push_back(bevel.root_opening);
        for (const Joints::Step& step : bevel.steps) values.insert(values.end(), {step.thickness, step.angle});
    }
    return values;
}
std::vector<double> EdgePrep::ValuesOf(const Bevels::HeldCurve& held) const {
    // An empty list means that the joint lies in this part, unlike the nullopt of AskValuesThere,
    // which means that no joint was found.
    return held.split->ask_part() == ask_part() ? std::vector<double>{} : values_of(*held.Segment());
}
std::optional<std::vector<double>> EdgePrep::AskValuesThere() const {
    Bevels::HeldCurve held;
    return FindJoint(held) ? std::nullopt : std::optional(ValuesOf(held));
}
bool EdgePrep::HasLostItsReason() const {
    Bevels::HeldCurve held;
    // A joint that is just not loaded is no reason to give up the bevel.
    return FindJoint(held) && !IsJointUnloaded();
}
// A copy of the assembly keeps in mind which bevels its original had.
bool EdgePrep::IsCutFor(const Joint& segment, Joints::Side side) const {
    if (side != m_targetSide) return false;
    if (ContainsJoint(segment.AskOutputCurve())) return true;
    const auto* values = Item<DIEDES_GENERIC_double>(kept_values);
    const auto known = OM::ask_references(segment.Split()->AskFrec()->ask_tag());
    // Equal values alone would also fit a stranger's joint, so the joint must refer to this
    // feature too.
    return values && std::ranges::count(known, AskFrec()->ask_tag()) && values->Ask() == values_of(segment);
}

// Both files are written, or neither is: the plate lies in another one than its joint.
void EdgePrep::SaveWithAssembly() const {
    if (const tag_t shown = CONTEXT_ask_root_part(); shown && shown != ask_part()) PART_save_with(shown, ask_part());
}
// With its joint it only stops cutting: the file of a plate may be away when that comes back.
int EdgePrep::suppress(bool on) {
    SaveWithAssembly();
    Bevels::HeldCurve held;
    // Only suppression together with an already suppressed joint takes the other way: the feature
    // is logged for update and stays unsuppressed itself.
    if (!on || FindJoint(held) || !held.split->AskFrec()->IsSuppressed())
        return DIEDES_GENERIC_BODY_PARMS::suppress(on);
    UPDATE_log_object_to_update(AskFrec()->ask_tag());
    return 0;
}

// A link that was made for edge preparations goes with the last of them.
void EdgePrep::DropOwnLink() const {
    const tag_t curve = AskCurve();
    const FEATURE_RECORD* link = MOD_UI_ask_frec_of_disp_entity(curve);
    // One user is this feature's own collector; a second means that another still needs the link.
    if (parms_of<WeldExtractCurveParms>(link) && OM::referencing<SC_base>(curve).size() <= 1)
        UPDATE_log_object_to_delete(link->ask_tag());
}
// An uncut copy would lie there as a second plate.
void EdgePrep::DropCopy(const FEATURE_RECORD& own) const {
    FEATURE_RECORD* copy = MOD_UI_ask_frec_of_disp_entity(AskTargetBody());
    if (!copy || !IsManufacturingBody(AskTargetBody())) return;
    const auto users = MODL_ask_feature_dependents(*copy, false);
    // A copy without dependents passes as well, while any other feature built on it keeps it.
    if (std::ranges::all_of(users, [&](const FEATURE_RECORD* user) { return user == &own; }))
        UPDATE_log_object_to_delete(copy->ask_tag());
}
int EdgePrep::DeleteParms(FEATURE_RECORD& f) {
    // Both helpers ask for the curve and the body, so they run before the base class deletes the
    // parameters.
    DropOwnLink();
    DropCopy(f);
    SaveWithAssembly();
    return DIEDES_GENERIC_BODY_PARMS::DeleteParms(f);
}
static void tell_welds_that_stay(tag_t joint_curve, const OM::Set& deleting) {
    for (const ShownWeld& groove : Bevels::GroovesAlong(joint_curve))
        if (!deleting.contains(groove.weld->ask_tag()))
            FREC_log_diagnostic(*groove.weld, Fault::filled_bevel_gone, {}, 2);
}
// Its own part may be saved under another name, which makes it another part.
static std::string name_for(const EdgePrep& bevel, const FEATURE_RECORD& weld) {
    const tag_t t = weld.ask_tag();
    return weld.ask_part() == bevel.ask_part() ? std::to_string(OM::ask_number(t)) : OM::ask_handle(t);
}
// A weld keeps the shape of the bevels that it was made for. It fits again when they get their former values back.
void EdgePrep::RememberWelds(const Bevels::HeldCurve& held) {
    const auto kept = [&](Slot slot) {
        const auto* item = Item<DIEDES_GENERIC_double>(slot);
        return item ? item->Ask() : std::vector<double>{};
    };
    const std::vector<double> before = kept(last_values), now = values_of(*held.Segment());
    if (before == now) return;
    NeedItem<DIEDES_GENERIC_double>(last_values).Set(now);
    if (before.empty()) return;
    auto& outgrown = NeedItem<DIEDES_GENERIC_string>(outgrown_welds);
    std::vector<std::string> welds;
    for (const ShownWeld& groove : Bevels::GroovesAlong(held.curve)) welds.push_back(name_for(*this, *groove.weld));
    const auto known = outgrown.Ask();
    // Bevels going from A to B to C keep A here, since at the second change the welds are already
    // listed. Going back to A then empties the list below. `known` has to be read before that list
    // is overwritten.
    if (std::ranges::none_of(welds, [&](const std::string& weld) { return std::ranges::count(known, weld) > 0; }))
        NeedItem<DIEDES_GENERIC_double>(filled_values).Set(before);
    outgrown.Set(now == kept(filled_values) ? std::vector<std::string>{} : welds);
}
bool EdgePrep::HaveOutgrown(const FEATURE_RECORD& weld) {
    return std::ranges::any_of(OM::objects_of<EdgePrep>(0), [&](const EdgePrep* bevel) {
        const auto* outgrown = bevel->Item<DIEDES_GENERIC_string>(outgrown_welds);
        // The name is made anew for each bevel, because one weld is a number to a bevel in its own
        // part and a handle to others.
        return outgrown && outgrown->size() && std::ranges::count(outgrown->Ask(), name_for(*bevel, weld)) > 0;
    });
}
int EdgePrep::DeleteLinks(FEATURE_RECORD& f, bool unlink, OM::Set& deleting) {
    Bevels::HeldCurve held;
    // The feature goes when its curve, the joint's curve or the joint feature itself is being
    // deleted.
    if (deleting.contains(AskCurve()) ||
        (!FindJoint(held) && (deleting.contains(held.curve) || deleting.contains(held.split->AskFrec()->ask_tag()))))
        deleting.insert(f.ask_tag());
    if (unlink && deleting.contains(f.ask_tag()) && held.Segment()) tell_welds_that_stay(held.curve, deleting);
    return DIEDES_GENERIC_BODY_PARMS::DeleteLinks(f, unlink, deleting);
}
void EdgePrep::Describe(Facts& facts) {
    if (Bevels::HeldCurve held; !FindJoint(held)) facts.Text("joint", Joints::TextOf(held.curve, Title::id));
    facts.Text("side", m_targetSide == Joints::Side::First ? "first" : "second");
    if (OM::find(AskTargetBody())) facts.Object("cuts", AskTargetBody());
}
int EdgePrep::populate_parms(FEATURE_RECORD*, ApplData&, int) {
    ERROR_log("Weld EdgePrep  populate parms is an invalid call.");
    return Fault::wrong_argument;
}
FEATURE_PARMS::Edit EdgePrep::DoEditDialog(FEATURE_RECORD& f) {
    auto* dialog = System::GetInterface<IEditUIInvoker>("libseamapp", "KYR::Weld::EdgePrep");
    // This code stays if the library offers no dialog.
    Edit answer{Fault::no_edit_dialog, 0};
    if (dialog) answer.code = dialog->Edit(f, answer.result);
    return answer;
}
} // namespace KYR::Weld
