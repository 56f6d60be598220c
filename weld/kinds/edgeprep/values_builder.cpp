// Reads a joint into the values builder, and shows it.
#include "weld/kinds/edgeprep/values_builder.h"
#include "host/geometry/make_curve.h"
#include "host/jam/manager.h"
#include "host/om/refs.h"
#include "host/part/in_part.h"
#include "host/part/unit.h"
#include "host/ui/display.h"
#include "host/weld/weldsym.h"
#include "weld/base/exits/exits.h"
#include "weld/base/terms/design_mode.h"
#include "weld/kinds/edgeprep/faults.h"
#include "weld/kinds/edgeprep/joint_curves.h"
#include "weld/kinds/joint/site.h"

// Holds one joint's values in an exit builder while they are edited, and draws their sketch.
// ReadEdgePrepValues and ReadItem each fill a new exit builder and pass it to TakeExit, which also
// records m_asRead, the state that later changes are measured against. Methods that use Exit()
// without testing the pointer need such a read first. Drawing goes from Sketched() through the
// sketch functions to Draw, which creates the lines in this builder's part and collects them in
// m_curves.
OM_REGISTER_BUILDER(KYR::WeldJA::EdgePrepValuesBuilder, 24)

namespace KYR::WeldJA {
using namespace Joints;
using Bevels::Option;
using Bevels::SketchLine;
using Weld::JointSplit;

static bool is_zero(double v) { return std::abs(v) <= 1e-10; }

void EdgePrepValuesBuilder::InitCreate(PART_part* part) {
    init_object(part);
    m_joint = NewSelectionList();
    m_valueSegment = NewSelection();
    m_segmentAttrTitle = "Segment Number";
    // CreatePmiSymbol uses this unit line as anchor and leader of the symbol, and gives up if it
    // is gone.
    SetCurveForLeader(OM::Owned<CURVE>::of(ES_create_line_in_part(ask_part(), {0, 0, 0}, {1, 0, 0})));
    m_leaveLooseEndValue = NewOnPathDim("0");
    m_leaveLooseStartValue = NewOnPathDim("0");
}
void EdgePrepValuesBuilder::cascade_destroy() {
    // The symbol is held by its tag alone and the exit builder by reference, so both are destroyed
    // here, ahead of the base class.
    OM::destroy(OM::find(m_pmiSymbol));
    if (m_jointExitBuilder) m_jointExitBuilder->Destroy();
    JAX_BUILDER::cascade_destroy();
}
tag_list EdgePrepValuesBuilder::GetWeldJointCurves() const { return Bevels::GetWeldJointCurves(*m_joint); }
bool EdgePrepValuesBuilder::IsObjectSelected(tag_t object) const { return Bevels::IsObjectSelected(*m_joint, object); }

// ---- reading --------------------------------------------------------------------------------------------------------

JointExitBuilder& EdgePrepValuesBuilder::Exit() const {
    // Raises instead of answering null. Methods that may run before a joint is read test
    // m_jointExitBuilder themselves and return early.
    if (!m_jointExitBuilder) ERROR_raise(Fault::null_object, "No joint has been read into the values builder");
    return *m_jointExitBuilder;
}
void EdgePrepValuesBuilder::DeleteExitBuilder() {
    JointExitBuilder* exit = m_jointExitBuilder;
    // The reference is cleared before the builder is destroyed, so that it does not point to a
    // dead object in between.
    SetJointExitBuilder(nullptr);
    if (exit) exit->Destroy();
}
void EdgePrepValuesBuilder::TakeExit(JointExitBuilder& exit, bool computed) {
    // The builder held so far is destroyed first, so the one passed in must not be the same.
    // Thickness counts as defined when the primary one is not zero.
    DeleteExitBuilder();
    SetJointExitBuilder(&exit);
    SetThicknessDefined(!is_zero(exit.GetPrimaryThickness()));
    SetValuesOption(computed ? Option::Computed : Option::Entered);
    set(m_asRead, exit.GetValues());
}

int EdgePrepValuesBuilder::ReadEdgePrepValues(tag_t picked) {
    picked = DIEDES_UTILS_OCC_ask_prototype_of_tag(picked);
    const auto* feature = OM::find_as<FEATURE_RECORD>(picked);
    const auto* split = parms_of<JointSplit>(feature ? feature : MOD_UI_ask_frec_of_disp_entity(picked));
    // A picked feature that is no joint is a fault. Any other object without a joint behind it
    // returns 0 with nothing read, so 0 alone does not prove that an exit builder exists.
    if (!split) return feature ? int{Fault::no_joint_curve} : 0;
    const tag_list curves = feature ? split->GetSplitCurves() : tag_list{picked};
    if (curves.empty() || !split->GetJointParmsFromCurve(curves[0])) return Fault::no_joint_curve;

    // This must be settled before the exit builder is made, because the flag is passed on to it
    // and decides whether its values are filled from the group.
    if (AskJointManagedAttributeGroup(curves[0], false)) // which holds, whatever the joint itself has
        SetEditingManagedAttributeGroup(true);
    bool managed = false;
    {
        // The scope covers the making and filling of the exit builder, which belong to the joint's
        // part. The expressions further down belong to this builder's part and are edited after it
        // has ended.
        const InPartOf working(*split);
        JointExitBuilder& exit = *JointExitBuilderFactory::Create(&PART_ask(split->ask_part()), curves[0]);
        exit.SetEditingManagedAttributeGroup(m_editingManagedAttributeGroup);
        managed = m_editingManagedAttributeGroup && exit.PopulateBuilderFromMAG(curves[0]);
        exit.SetSide(Side::Second);
        TakeExit(exit, split->GetJointParmsFromCurve(curves[0])->ReadEdgePrepValues().from_exit);
    }
    const double first = Exit().AskEdgePrepData(Side::First).Depth();
    const double second = Exit().AskEdgePrepData(Side::Second).Depth();
    // A side without depth leaves the user's thickness alone, so a value given earlier survives
    // the reading of a joint that has no bevel.
    if (!is_zero(first)) SetPrimaryThicknessUser(first);
    if (!is_zero(second)) SetSecondaryThicknessUser(second);
    if (!is_zero(first) || m_thicknessDefined) SetEdgesPrepared(m_asRead.edges_prepared);
    if (managed || !Weld::IsCollaborativeDesign()) {
        // Converts from the joint's part to this one: 50.8 in a millimetre part is written as 2 in
        // an inch part.
        const double scale = PART_convert_length(1, split->ask_part(), ask_part());
        EXP_edit_exp(*m_leaveLooseStartValue->GetExpression(),
                     EXP_format_value(Exit().GetLeaveLooseStartValue() * scale));
        EXP_edit_exp(*m_leaveLooseEndValue->GetExpression(), EXP_format_value(Exit().GetLeaveLooseEndValue() * scale));
    }
    DrawAll();
    return 0;
}

void EdgePrepValuesBuilder::ReadItem(JointItemBuilder& item) {
    JointExitBuilder& exit = *JointExitBuilderFactory::Create(GetOwningPart(), static_cast<FEATURE_RECORD*>(nullptr));
    const Picks picks = item.AskPicks();
    exit.SetWeldType(item.GetWeldType());
    for (const Input i : all_inputs) exit.Collector(i)->ReplaceRules(item.Collector(i)->AskRules());
    if (const tag_t curve = item.GetJointCurve()) {
        exit.GetJoint()->Set({&curve, 1});
        item.Parent().SetWeldingCharacteristicsCategory(item, curve, "Welding Joint");
    }
    if (Scene scene; picks.type == Type::Corner) exit.SetCornerOpen(!DoesCornerOverlap(scene, picks));
    // The angle is worked out from the inputs copied above. Entered values are set after it and so
    // have the last word.
    exit.CalculateAngleBetweenValue();
    if (!item.GetUseCallbackValues()) exit.SetValues(item.GetValues());
    TakeExit(exit, item.GetUseCallbackValues());
    // AskSite works on Exit(), so it has to wait until TakeExit has installed the new builder. It
    // then records m_asRead again, with the computed values.
    if (item.GetUseCallbackValues()) AskSite();
    SetUserDefinedThickness();
    SetEdgesPrepared(m_asRead.edges_prepared);
    DrawAll();
    // This comes last because AskSite may have put the text of a fault into the exit builder.
    item.SetCallbackMessage(Exit().GetCallbackMessage());
}
EdgePrepValuesBuilder* ReadEdgePrepValues(JointItemBuilder& item) {
    UNDO_scope whole;
    EdgePrepValuesBuilder* values = EdgePrepValuesBuilderFactory::Create(item.GetOwningPart());
    values->ReadItem(item);
    // Reached only when the whole reading went through; if ReadItem raises, the scope ends without
    // being kept.
    whole.keep();
    return values;
}

// A handler that fails leaves what it had set by then.
void EdgePrepValuesBuilder::AskSite() {
    const tag_t exit = Exit().ask_tag();
    const JAM::JournalPauser paused;
    const Weld::SiteAnswer site = Weld::AskSite(Weld::WeldExit::Joint, exit);
    if (site.fault.code) Exit().SetCallbackMessage(site.fault.text);
    // Default rules step in only if no handler answered and the checking level is at least 1. They
    // run guarded, and the values are recorded afterwards in either case.
    if (!site.heard && MACH__checking_level >= 1) Guarded([&] { return ApplyDefaultRules(exit), true; });
    set(m_asRead, Exit().GetValues());
}
void EdgePrepValuesBuilder::ReadComputedValues() {
    if (!m_jointExitBuilder) return;
    // The opening is reset so that the handlers start from 0 and not from the value of the
    // previous run.
    Exit().SetRootOpening(0);
    AskSite();
    DrawAll();
}

// ---- the values -----------------------------------------------------------------------------------------------------

void EdgePrepValuesBuilder::SetRootOpening(double opening) {
    set(m_rootOpening, opening);
    // GetRootOpening answers from the exit builder as soon as there is one, so storing the member
    // alone would have no visible effect.
    if (m_jointExitBuilder) Exit().SetRootOpening(opening);
}
double EdgePrepValuesBuilder::GetPrimaryThickness() const {
    if (!m_jointExitBuilder) return 0;
    const double own = Exit().GetPrimaryThickness();
    // The plate's own thickness goes before the user's. A result of 0 means that no joint is read
    // or that neither of the two is known.
    return is_zero(own) ? m_primaryThicknessUser : own;
}
double EdgePrepValuesBuilder::GetSecondaryThickness() const {
    if (!m_jointExitBuilder) return 0;
    const double own = Exit().GetSecondaryThickness();
    return is_zero(own) ? m_secondaryThicknessUser : own;
}
void EdgePrepValuesBuilder::SetUserDefinedThickness() {
    // Depths stand in for thicknesses only if the values were entered and no primary thickness is
    // known. A first side 10 deep then gives a primary thickness of 10.
    if (!m_jointExitBuilder || m_valuesOption == Option::Computed || !is_zero(GetPrimaryThickness())) return;
    SetPrimaryThicknessUser(Exit().AskEdgePrepData(Side::First).Depth());
    SetSecondaryThicknessUser(Exit().AskEdgePrepData(Side::Second).Depth());
    Exit().SetSide(Side::Second);
}

// ---- what is shown --------------------------------------------------------------------------------------------------

Bevels::SketchedJoint EdgePrepValuesBuilder::Sketched() const {
    const JointExitBuilder& exit = Exit();
    Bevels::SketchedJoint joint{exit.GetWeldType(),    exit.GetValues(),        exit.GetCornerOpen(),
                                GetPrimaryThickness(), GetSecondaryThickness(), scale_of(exit.ask_part()).tol()};
    // The flag of this builder replaces the one in the exit builder's values, so the sketch
    // follows the user's choice before it is committed.
    joint.values.edges_prepared = m_edgesPrepared;
    // The actual thickness counts for the sketch only; GetSecondaryThickness, which the checks
    // use, does not look at it.
    if (const double actual = exit.GetSecondaryThicknessActual(); !is_zero(actual)) joint.secondary = actual;
    return joint;
}
void EdgePrepValuesBuilder::Draw(const std::vector<SketchLine>& lines) {
    const double scale = PART_convert_length(1, Exit().ask_part(), ask_part());
    log();
    for (const SketchLine& l : lines) {
        const Point3 from = Point3{l.from.x, l.from.y, 0} * scale, to = Point3{l.to.x, l.to.y, 0} * scale;
        // Measured after scaling, in the units of this part. Steps without extent would otherwise
        // ask for lines of no length.
        if (distance(from, to) <= scale_of(ask_part()).tol()) continue;
        const tag_t line = ES_create_line_in_part(ask_part(), from, to);
        ES_write_font(line, l.font);
        if (l.marker) Attr::SetNullUserAttribute(line, l.marker);
        // Plain lines have segment 0 and get no number, so GetSegmentFromIndex does not find them.
        if (l.segment) Attr::SetUserAttribute(line, m_segmentAttrTitle, l.segment);
        set_at(m_curves, m_curves.size(), OM::Owned<CURVE>::of(line));
    }
}
template <class Which> static void erase_lines(std::vector<OM::Owned<CURVE>>& lines, const Which& which) {
    // The test destroys the curve as a side effect, which works because erase_if asks it exactly
    // once per entry. Empty entries are dropped without asking `which`.
    std::erase_if(lines, [&](const OM::Owned<CURVE>& line) {
        if (line && !which(line.tag)) return false;
        if (line) gt316(line.tag);
        OM::destroy(line);
        return true;
    });
}
void EdgePrepValuesBuilder::DrawAll() {
    // The sketch is computed before the old lines go, so a raise for want of a joint leaves the
    // display as it was.
    const Bevels::Sketch sketch = Bevels::CreateEdgePrepCurves(Sketched());
    log();
    erase_lines(m_curves, [](tag_t) { return true; });
    Draw(sketch.lines);
    for (const std::string& message : sketch.messages) Exit().AddErrorMessage(message);
}
// Where the plates meet edge to edge their outlines stay.
void EdgePrepValuesBuilder::RecreateCurves() {
    const Type type = Exit().GetWeldType();
    log();
    // Bevel lines are recognised by their font, so no other sketch line may use it.
    erase_lines(m_curves, [](tag_t line) { return ES_ask_line_font(line) == SketchLine::bevel; });
    // These types are drawn from scratch, and so is a sketch of which no lines are left.
    if (type == Type::Fillet || type == Type::Socket || type == Type::Lap || m_curves.empty()) return DrawAll();
    for (const Side side : {Side::First, Side::Second}) Draw(Bevels::GetSketchData(Sketched(), side));
}
tag_list EdgePrepValuesBuilder::GetCurves() const { return OM::living_tags(m_curves); }
tag_t EdgePrepValuesBuilder::GetSegmentFromIndex(int number) const {
    // Positive numbers belong to the first plate and negative ones to the second. The answer is 0
    // if no living line carries the number.
    for (const tag_t line : GetCurves())
        if (const auto a = Attr::GetUserAttribute(line, m_segmentAttrTitle); a && a->value == Attr::Value(number))
            return line;
    return 0;
}
std::tuple<tag_t, tag_t> EdgePrepValuesBuilder::CreatePathCurvesForLeaveLoose() {
    const tag_list curves = GetWeldJointCurves();
    if (curves.empty()) return {0, 0};
    // Both paths are copies, so the reversal does not turn the joint's own curve around.
    const tag_t path = GEN_BVTPAD_curve_copy_asleep(curves[0]), reversed = GEN_BVTPAD_curve_copy_asleep(path);
    CURVE_reverse(reversed);
    for (const tag_t made : {path, reversed}) Keep(OM::find(made));
    return {path, reversed};
}
} // namespace KYR::WeldJA

tag_t KYR::Weld::Utils::CreatePmiSymbol(WeldJA::EdgePrepValuesBuilder& values) {
    // The old symbol goes and its tag is cleared before the checks, so that a return of 0 leaves
    // no stale tag behind.
    OM::destroy(OM::find(values.GetPmiSymbol()));
    values.SetPmiSymbol(0);
    const WeldJA::JointExitBuilder* exit = values.GetJointExitBuilder();
    const tag_t leader = OM_ask_object_tag(values.GetCurveForLeader());
    if (!exit || !leader) return 0;

    tag_list sources = exit->GetJoint()->AskObjects();
    // The curve that carries the joint's parameters takes the place of the picked objects. Of
    // several sources only the first one gives its attributes.
    if (exit->GetJointParmsCurve().tag) sources = {exit->GetJointParmsCurve().tag};
    // Attributes of the joint shown before would otherwise stay on the leader beside the new ones.
    Attr::RemoveUserAttributes(leader);
    if (!sources.empty()) Attr::CopyUserAttributes(sources[0], leader, true);
    constexpr int arrowhead = 6;
    values.SetPmiSymbol(
        Annot::CreateWeldSymbol(values.ask_part(), {.anchor = leader,
                                                    .isPmi = true,
                                                    .spaceFactor = Annot::AskSpaceFactor(values.ask_part()),
                                                    .leaders = {{leader, {}, arrowhead}},
                                                    .associated = {leader}}));
    return values.GetPmiSymbol();
}
