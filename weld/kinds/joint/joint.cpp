// How a joint keeps its picks, its limits, its curve and its weld data.
#include "weld/kinds/joint/joint.h"
#include "host/om/update.h"
#include "host/part/context.h"
#include "host/part/unit.h"
#include "host/part/xform.h"
#include "host/ui/display.h"
#include "weld/base/commit/clone_collector.h"
#include "weld/base/design/design_feature.h"
#include "weld/base/terms/titles.h"
#include "weld/kinds/joint/attribute_group.h"
#include "weld/kinds/joint/faults.h"
#include "weld/kinds/joint/joint_split.h"
#include "weld/kinds/joint/pipe.h"
#include "weld/kinds/joint/plates.h"
#include "weld/kinds/joint/profile.h"
#include "weld/kinds/joint/stored_steps.h"

// Stores a joint as parameters of a feature: collectors and a port for its picks, limits, style,
// edge values and the output curve. populate_parms writes them from a JointData, and read_parms
// fills such a record again for editing. Segments of a split joint read picks, port and limits
// from their master, but each has its own values and curve. CreatePath works out the path from the
// picks, and SetOutputCurve puts it into the curve. Weld data in an attribute group of that curve
// goes before the values stored here, so bevels, fillets, state and volume are asked through
// methods that look there first.
OM_REGISTER(KYR::Weld::EdgePrepInfo, 1000, KYR::OM::parameters, "KYR::Weld::EdgePrepInfo", 2)
OM_REGISTER(KYR::Weld::FilletSizes, 1000, KYR::OM::parameters, "KYR::Weld::FilletSizes", 1)
OM_REGISTER(KYR::Weld::Joint, 1000, KYR::OM::parameters, "KYR::Weld::Joint", 8)

namespace KYR::Weld {
using namespace Joints;

Style Style::Of(tag_t curve) { return {ES_ask_entity_color(curve), ES_ask_line_font(curve), ES_ask_line_width(curve)}; }
// A colour of 0 leaves the curve the one it has, and a font of 0 is written as 1. The display is
// regenerated last, when all three are set.
void Style::ApplyTo(tag_t curve) const {
    if (colour) ES_write_color(curve, colour);
    ES_write_font(curve, font ? font : 1);
    ES_write_width(curve, width);
    DSS_REGEN_regen_object(curve);
}

// The model has to be a curve, as its shape is taken unchecked. Its user attributes come along
// too, so a caller must remove those that may not occur twice.
tag_t Joints::CopyCurve(tag_t model, tag_t part) {
    CURVE* curve = OM::create<CURVE>(part);
    curve->set_shape(OM::find_as<CURVE>(model)->shape());
    Style::Of(model).ApplyTo(curve->ask_tag());
    Attr::CopyUserAttributes(model, curve->ask_tag(), true);
    return curve->ask_tag();
}

JointSplit* Joint::Split() const { return dynamic_cast<JointSplit*>(ask_owner()); }
// A joint without a split, or whose split has no master yet, is its own master, so callers need
// not tell single joints from segments.
const Joint& Joint::Master() const { return Split() && Split()->GetMasterJoint() ? *Split()->GetMasterJoint() : *this; }

// ---- what was picked ------------------------------------------------------------------------------------------------

SC_collector* Joint::Collector(Input i) const { return OM::find_as<SC_collector>(Master().Kept(i)); }
SC_collector* Joint::Collector(Bodies b) const { return OM::find_as<SC_collector>(Master().Kept(b)); }
tag_t Joint::AskPort() const { return Master().Kept(port_place); }
// What is kept is an extraction of the port. This leads back to the object that the user sees, or
// gives 0 without a port or a pathnet.
tag_t Joint::GetRoutingObject() const { return AskPort() && Pathnet() ? Pathnet()->AskShownSource(AskPort()) : 0; }
DIEDES_generic_limits_s Joint::GetLimits() const { return Master().GetSingleDieDesItems<ItemKind::Limits>(limits, 0); }

// A stored joint that is no butt joint stands on a target, also when it never got a type.
static Type geometric(Type type) { return type == Type::Any ? Type::Fillet : type; }
Picks Joint::AskPicks() const {
    PerInput<SC_collector*> collectors;
    for (const Input i : all_inputs) collectors[i] = Collector(i);
    return Picks::Of(geometric(Master().m_weldType), collectors);
}

void Joint::Keep(int place, tag_t now) {
    const tag_t old = Kept(place);
    // Without this return the object would be logged for deletion below while the joint still
    // keeps it.
    if (old == now) return;
    SetSingleDieDesItems<ItemKind::Tag>(tags, place, now);
    // Only auxiliary objects go, and only after the new tag has taken their place. Anything else
    // that was kept stays in the part.
    if (const OM::Object* o = OM::find(old); o && o->is_auxiliary()) UPDATE_log_object_to_delete(old);
}
void Joint::Collect(Bodies place, const Pieces& bodies) {
    const std::vector<SC_rule> rules = RulesOf(bodies, SC_rule_type::Body);
    const auto same = [](const SC_rule& a, const SC_rule& b) { return a.seeds == b.seeds && a.xform == b.xform; };
    if (!Collector(place)) Keep(place, SC_collectorFactory::object(ask_part())->ask_tag());
    // Rules are compared in their order by seeds and transform. Equal ones are left alone, so that
    // the collector is not changed without need.
    if (std::ranges::equal(Collector(place)->AskRules(), rules, same)) return;
    Collector(place)->ReplaceRules(rules);
    UPDATE_unlog_object(Kept(place)); // the joint follows from them already
}

// The joint's own expressions stay the same objects, since formulas may name them.
void Joint::TakeLimits(const DIEDES_generic_limits_s& from) {
    // A missing limit counts as 0. A formula from another part may name expressions that do not
    // exist here, so only its value is taken, converted to the units of this part: 2 in an inch
    // part becomes 50.8 in a millimetre part.
    const auto distance = [this](EXP_expression* own, const EXP_expression* given) {
        std::string formula = given ? given->ask_rhs() : "0";
        if (given && given->ask_part() != ask_part())
            formula = EXP_format_value(PART_convert_length(given->ask_value(), given->ask_part(), ask_part()));
        if (!own) return EXP_create_sys_exp_with_units_all_errors(formula, Unit::length, ask_part());
        // The texts are compared first, so that an unchanged limit is not edited.
        if (own->ask_rhs() != formula) EXP_edit_exp(*own, formula);
        return own;
    };
    // A point of this part, or none, is taken as it is. One of another part is replaced by a new
    // point at the place where its occurrence is shown. The coordinates are those of the work
    // part, so the joint's part has to be the work part then.
    const auto point = [this](tag_t given) {
        if (!given || PART_ask_part_of_object(given) == ask_part()) return given;
        const Point3 shown = ES_ask_coordinates_of_point(DIEDES_UTILS_OCC_ask_occ_of_tag(given));
        return ES_create_point_in_part_condemn(ask_part(),
                                               CONTEXT_adjust_point(CONTEXT_ABSOLUTE, shown, CONTEXT_WORK_PART));
    };
    const DIEDES_generic_limits_s own = GetLimits();
    SetSingleDieDesItems<ItemKind::Limits>(limits, 0,
                                           {distance(own.start_exp, from.start_exp),
                                            distance(own.end_exp, from.end_exp), point(from.start_point),
                                            point(from.end_point)});
}
void Joint::SetStyle(const Style& style) {
    set(m_color, style.colour);
    set(m_font, style.font);
    set(m_width, style.width);
}

int Joint::populate_parms(FEATURE_RECORD*, ApplData& record, int) {
    const auto& data = static_cast<JointData&>(record);
    // With values from the exit only that flag is taken from the record, and the stored numbers
    // stay until they are computed anew.
    SegmentValues values = data.values.from_exit ? ReadEdgePrepValues() : data.values;
    values.from_exit = data.values.from_exit;
    // When only values are handed over, the long point and the angle between the plates stay as
    // stored, and picks, type, style and limits are not touched.
    if (data.values_only) {
        values.long_point = m_isLongPoint == 1;
        values.angle_between = m_angleBetween;
    }
    SetEdgePrepValues(values);
    if (data.values_only) return 0;

    for (const Input i : all_inputs)
        if (const SC_collector* given = data.collectors[i]; !SC_are_identical(OM_ask_object_tag(given), Kept(i)))
            Keep(i, OM_ask_object_tag(given ? CloneCollector(given) : SC_collectorFactory::object(ask_part())));
    // read_parms hands out the routing object and not the extraction, so both count as unchanged.
    // Otherwise each edit would extract the port again.
    if (data.port != AskPort() && data.port != GetRoutingObject())
        Keep(port_place, CreateExtractionForRoutingPort(data.port));
    SetWeldType(data.type);
    SetStyle(data.style);
    // A record without limits leaves the old ones in place.
    if (data.limits) TakeLimits(*data.limits);
    return 0;
}
int Joint::read_parms(bool, ApplData& record) {
    auto& data = static_cast<JointData&>(record);
    // A joint outside a split leaves the record as it came. For a segment, the picks, type, style
    // and limits below are those of the master, and the values its own.
    if (!Split()) return 0;
    data.type = Master().m_weldType;
    data.style = Master().GetStyle();
    for (const Input i : all_inputs) data.collectors[i] = Collector(i);
    data.port = GetRoutingObject();
    data.limits = GetLimits();
    data.values = ReadEdgePrepValues();
    data.inheritance = dynamic_cast<CharacteristicsInherit*>(GetCharacteristicsInheritanceObject());
    return 0;
}
int Joint::check_data(ApplData&) { return AskPort() || AskPicks().AreComplete() ? 0 : Fault::no_joint_curve; }

// The collectors that lead to the plates, and those of the edges along them if asked.
static std::vector<const SC_collector*> plate_collectors(const Joint& joint, bool with_edges) {
    // All types but the groove are taken by placement and target face. A joint may lack some of
    // these collectors, and the null ones are dropped here so that callers need no test.
    const bool butt = joint.GetWeldType() == Type::Groove;
    std::vector<const SC_collector*> all{joint.Collector(butt ? primary_face : placement_face),
                                         joint.Collector(butt ? secondary_face : target_face)};
    if (with_edges) all.push_back(joint.Collector(butt ? primary_edge : master_edge));
    if (with_edges && butt) all.push_back(joint.Collector(secondary_edge));
    all.insert(all.end(), {joint.Collector(Joint::at_port), joint.Collector(backing_face)});
    std::erase(all, nullptr);
    return all;
}
static void add_new(tag_list& list, const tag_list& more) {
    for (const tag_t t : more)
        if (!std::ranges::count(list, t)) list.push_back(t);
}
void Joint::AskExtractSourcesCascade(tag_list& sources) {
    // The faces are enough to name the sources, while transforms are also asked from the edges
    // below.
    for (const SC_collector* c : plate_collectors(*this, false)) add_new(sources, c->AskKyEids());
}
void Joint::AskExtractXformsCascade(tag_list& xforms) {
    for (const SC_collector* c : plate_collectors(*this, true)) add_new(xforms, c->AskAllXforms());
}
bool Joint::is_extract_dumb() {
    // One broken link or one dumb transform among the collectors is enough.
    return std::ranges::any_of(plate_collectors(*this, true), [](const SC_collector* c) {
        return c->RefersToBrokenLink() || std::ranges::any_of(c->AskAllXforms(), XFORM_is_xform_dumb);
    });
}
int Joint::LoadPartsOfJoint() const {
    tag_list parts;
    const std::vector<const SC_collector*> collectors = plate_collectors(*this, true);
    for (const SC_collector* c : collectors) add_new(parts, c->AskSourceParts());
    // The parts are loaded first, as only then does it tell anything whether a parent is still
    // missing.
    const bool loaded = PART_ensure_parts_fully_loaded(parts) == PART_load_status::loaded &&
                        std::ranges::none_of(collectors, &SC_collector::IsAnyParentNotLoaded);
    return loaded ? 0 : Fault::joint_plates_missing;
}

Joint::Exps Joint::appl_ask_exps(FEATURE_RECORD&) {
    const DIEDES_generic_limits_s l = GetLimits();
    Exps exps{0, {{l.start_exp, "Start Limit"}, {l.end_exp, "End Limit"}}};
    // A limit without an expression is left out, so the list may have two entries, one or none.
    std::erase_if(exps.list, [](const auto& entry) { return !entry.first; });
    return exps;
}
std::vector<ParentSelect> Joint::GetUIParents(FEATURE_RECORD&) {
    // The labels are looked up by input, so they have to stand in the order of that enumeration.
    constexpr PerInput<const char*> labels{" Master Edge",    " Placement Face", " Target Face",    " Primary Face",
                                           " Secondary Face", " Primary Edge",   " Secondary Edge", " Backing Face"};
    constexpr int edges = 1, faces = 16;
    std::vector<Input> shown{target_face, placement_face, master_edge};
    if (m_weldType == Type::Groove) shown = RequiredInputs(Type::Groove);
    // If the first input has no collector, none of the plates is listed, and only the backing face
    // remains.
    if (!Collector(shown[0])) shown.clear();
    shown.push_back(backing_face);
    std::vector<ParentSelect> parents;
    for (const Input i : shown) parents.push_back({labels[i], Master().Kept(i), IsEdges(i) ? edges : faces});
    return parents;
}
OM::Object* Joint::GetCharacteristicsInheritanceObject() {
    return Split() ? Split()->GetCharacteristicsInheritanceObject() : nullptr;
}

// ---- its curve ------------------------------------------------------------------------------------------------------

// A copy of the joint in another part has no curve until it is built there.
tag_t Joint::AskOutputCurve() const {
    const tag_t curve = GetSingleDieDesItems<ItemKind::OutputTag>(output, 0);
    return OM::find_as<CURVE>(curve) && PART_ask_part_of_object(curve) == ask_part() ? curve : 0;
}
void Joint::SetOutputCurve(const Path& path) {
    // An existing curve is reshaped and not replaced, so that its tag, and whatever refers to it,
    // stays valid.
    if (const tag_t curve = AskOutputCurve()) return Reshape(curve, path);
    // The place may still name a curve of another part, as in a copied joint. It is emptied before
    // the new curve goes in.
    SetNthDiedesItems(output, nullptr);
    SetSingleDieDesItems<ItemKind::OutputTag>(output, 0, NewCurve(path, ask_part()));
}
void Joint::StartCurveLike(tag_t model) {
    const tag_t curve = CopyCurve(model, ask_part());
    // CopyCurve brought this along from the model, and two curves would carry the same one.
    Attr::RemoveUserAttribute(curve, Title::id);
    SetSingleDieDesItems<ItemKind::OutputTag>(output, 0, curve);
}
std::optional<Path> Joint::CreatePath() const {
    Scene scene;
    return AskPort() ? CreatePipeJointCurve(AskPort()) : CreateOverlapCurve(scene, AskPicks());
}
void Joint::cascade_destroy() {
    const tag_t curve = AskOutputCurve();
    // The design feature is found by way of the curve, so it is dealt with before the curve is
    // logged for deletion.
    if (auto* design = ImplementationOf(GetDesignFeature(curve))) {
        tag_list objects = design->GetTrackedObjects();
        // The features among the tracked objects are dropped, and the rest is put back after the
        // list was emptied.
        std::erase_if(objects, [](tag_t t) { return OM::find_as<FEATURE_RECORD>(t); });
        design->RemoveAllObjects();
        design->AddObjects(objects);
        // One with a part of its own goes with that part.
        if (const Part::PdmDesignFeature* own = design->GetDesignFeature(); own->GetDesignControlElement())
            for (const tag_t t : {own->ask_tag(), OM_ask_object_tag(own->GetDesignFeatureRevision())})
                UPDATE_log_object_to_delete(t);
    }
    if (curve) UPDATE_log_object_to_delete(curve);
    DiedesGenericShipWeldParms::cascade_destroy();
}

// ---- its weld data --------------------------------------------------------------------------------------------------

void FilletSizes::Read(SegmentValues& v) const {
    // Filled by position: throat, first leg, second leg. A change to the order of these fields in
    // FilletLengths would mix up the sizes without an error.
    v.mold = {m_throatThickness, m_legLength1, m_legLength2};
    v.opposite = {m_oppositeThroatThickness, m_oppositeLegLength1, m_oppositeLegLength2};
}
void FilletSizes::Write(const SegmentValues& v) {
    log();
    std::tie(m_throatThickness, m_legLength1, m_legLength2) = std::tie(v.mold.throat, v.mold.leg1, v.mold.leg2);
    std::tie(m_oppositeThroatThickness, m_oppositeLegLength1, m_oppositeLegLength2) =
        std::tie(v.opposite.throat, v.opposite.leg1, v.opposite.leg2);
}

SegmentValues Joint::ReadEdgePrepValues() const {
    SegmentValues v{.root_opening = m_rootOpening,
                    .angle_between = m_angleBetween,
                    .long_point = m_isLongPoint == 1,
                    .edges_prepared = m_edgesPrepared,
                    .from_exit = m_useCallbackValues == 1};
    v.sides = {ReadSteps(m_side1Items), ReadSteps(m_side2Items)};
    // Without stored sizes the fillets keep the defaults of SegmentValues.
    if (m_filletInfo) m_filletInfo->Read(v);
    return v;
}
void Joint::SetEdgePrepValues(const SegmentValues& v) {
    const SegmentValues before = ReadEdgePrepValues();
    if (v == before) return;
    // Steps are checked only if they change, so that old ones do not stand in the way of, say, a
    // new root opening. This comes before log() and the first assignment, so refused steps leave
    // the joint as it was.
    if (v.sides != before.sides) v.RefuseInvalidSteps();
    log();
    m_rootOpening = v.root_opening;
    m_angleBetween = v.angle_between;
    m_isLongPoint = v.long_point;
    m_edgesPrepared = v.edges_prepared;
    m_useCallbackValues = v.from_exit;
    set(m_side1Items, StoreSteps(m_side1Items, v[Side::First], ask_part()));
    set(m_side2Items, StoreSteps(m_side2Items, v[Side::Second], ask_part()));
    // The sizes get an object only once there are fillets. It then stays and is written each time,
    // so that fillets which are taken away are also cleared in it.
    if (!m_filletInfo && v.HasFillets()) set(m_filletInfo, OM::Owned<FilletSizes>(OM::create<FilletSizes>(ask_part())));
    if (m_filletInfo) m_filletInfo->Write(v);
}
// A lap joint has no bevel, whatever is stored. For others the attribute group of the curve goes
// before the joint's own steps, for each side by itself.
Bevel Joint::AskEdgePrepData(Side side) const {
    if (m_weldType == Type::Lap) return {};
    const auto managed = ReadEdgePrepValuesFromAttributeGroup(side, AskOutputCurve());
    return managed ? *managed : ReadEdgePrepValues().AskBevel(side, m_weldType);
}
std::array<FilletLengths, 2> Joint::AskFilletLengths() const {
    std::array<FilletLengths, 2> managed{};
    // Both sides come from the same source: either the attribute group gives them, or both are the
    // stored ones.
    if (ReadFilletSizesFromAttributeGroup(AskOutputCurve(), managed[0], managed[1])) return managed;
    const SegmentValues own = ReadEdgePrepValues();
    return {own.mold, own.opposite};
}
std::string Joint::FindWeldParametersAttrValue(Side side) const {
    return ParametersText(AskEdgePrepData(side), PART_ask_units(ask_part()) != 0);
}

Symbols Joint::GetSymbols() const {
    const auto field = [this](int i) { return GetSingleDieDesItems<ItemKind::Integer>(symbols, i); };
    // The type lies in the list of shapes, the other two in the integer items, in the order in
    // which SetSymbols writes them.
    return {m_shapes.empty() ? 0 : m_shapes[0], field(0), field(1)};
}
void Joint::SetSymbols(const Symbols& s) {
    set(m_shapes, std::vector{s.type});
    NeedItem<DIEDES_GENERIC_int>(symbols).Set({s.other_side, s.finish});
}

double Joint::GetPrimaryThickness() const { return PrimaryThickness(AskPicks(), ask_part()); }
double Joint::GetSecondaryThickness() const { return SecondaryThickness(AskPicks(), ask_part()); }
// A groove needs both plates, other types only the first. Anything up to 1e-10 counts as no
// thickness.
bool Joint::HasThickness() const {
    return std::abs(GetPrimaryThickness()) > 1e-10 &&
           (m_weldType != Type::Groove || std::abs(GetSecondaryThickness()) > 1e-10);
}
Joint::Amounts Joint::CalculateLengthAndVolume() const {
    if (!AskOutputCurve()) return {};
    const double length = DIE_ADD_ask_arc_length(AskOutputCurve());
    const double tol = scale_of(ask_part()).tol();
    const std::array bevels{AskEdgePrepData(Side::First), AskEdgePrepData(Side::Second)};
    SegmentValues values = ReadEdgePrepValues();
    // The result is not asked for: the stored fillets count unless this call overwrites them.
    ReadFilletSizesFromAttributeGroup(AskOutputCurve(), values.mold, values.opposite);
    // The volume is length times cross-section, so a length of 100 and an area of 12.5 give 1250.
    // A curve without length gets -1, which no real weld can have; without a curve both amounts
    // keep their defaults.
    return {length, length > 0 ? length * WeldArea(m_weldType, bevels, values, tol) : -1};
}

// Looked up by state, so the order has to follow that of JointStates_t.
static constexpr const char* icons[] = {"edge_face_connection", "detailed_weld_design", "weld_attributes_override"};
JointStates_t Joint::AskState() const {
    // A groove counts as bevelled only with steps on both sides, other types with steps on the
    // first. A groove with steps on one side and no fillets is thus without values, even if they
    // are to come from the exit.
    const bool bevelled = !m_side1Items.empty() && (m_weldType != Type::Groove || !m_side2Items.empty());
    if (!bevelled && std::ranges::none_of(AskFilletLengths(), &FilletLengths::IsGiven)) return without_values;
    return m_useCallbackValues ? computed_values : entered_values;
}
const char* Joint::GetIconFromState(JointStates_t state) {
    // Any state but these two gets the icon of entered values, which also keeps the index within
    // the list.
    return icons[state == without_values || state == computed_values ? state : entered_values];
}
JointStates_t Joint::GetStateFromIcon(std::string_view icon) {
    // The way back from the icon. A name that is not in the list is taken for entered values.
    return icon == icons[without_values]    ? without_values
           : icon == icons[computed_values] ? computed_values
                                            : entered_values;
}
} // namespace KYR::Weld
