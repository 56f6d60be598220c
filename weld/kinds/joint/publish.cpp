// What a joint tells others once it is built: the attributes of its curves, their identifiers and design features.
#include "host/feature/links.h"
#include "host/part/unit.h"
#include "host/part/xform.h"
#include "host/pdm/managed.h"
#include "weld/base/commit/container.h"
#include "weld/base/design/design_feature.h"
#include "weld/base/exits/exits.h"
#include "weld/base/feature/attributes.h"
#include "weld/base/feature/connected_parts.h"
#include "weld/base/feature/identifiers.h"
#include "weld/base/feature/services.h"
#include "weld/base/terms/titles.h"
#include "weld/base/terms/work_place.h"
#include "weld/kinds/joint/faults.h"
#include "weld/kinds/joint/joint_split.h"

namespace KYR::Weld {
using namespace Joints;

// ---- design features ------------------------------------------------------------------------------------------------

DesignMetaData JointSplit::DesignOf(Type type, std::string name) {
    DesignMetaData design = AskKind(type == Type::Groove ? Kind::groove : Kind::fillet).design;
    design.prefix = std::move(name);
    design.characteristics = "Weld_JointCharacteristics";
    return design;
}

tag_t JointSplit::CreateUpdateWeldingJointDesignFeature(tag_t curve, const std::string& name) {
    if (!IsCollaborativeDesign()) return 0;
    const tag_t feature = Feature()->ask_tag();
    tag_t design = GetDesignFeature(curve);
    if (!design && m_joint.size() == 1) design = GetDesignFeature(feature);
    if (!design && Part::Context::GetActiveRootPart()->IsDesignControlElement())
        ERROR_raise(Fault::design_feature_in_shown_element);
    // The feature itself is tracked by the design features of all its curves, and so tells none of them.
    if (!design && GetPartOccOfWeldFeature(curve) && UseAtWork())
        design = RefreshDesignFeature({&curve, 1}, DesignOf(GetWeldType(), name),
                                      PART_ask(ask_part()).IsDesignFeature() && !GetDesignFeature(feature)
                                          ? WhenNone::setUpOccurrence
                                          : WhenNone::create);
    CpdUpdateDesignFeatureObjects(design, std::array{curve, feature});
    ShowState(design, curve);
    return design;
}
void JointSplit::ShowState(tag_t design_feature, tag_t curve) {
    if (auto* implementation = ImplementationOf(design_feature))
        implementation->SetIconIdentifier(GetJointParmsFromCurve(curve)->AskState());
}

// A segment that an update has added is named like the first one, and belongs to the same subsets.
void JointSplit::PublishCurve(tag_t curve) {
    if (GetDesignFeature(curve)) {
        CreateUpdateWeldingJointDesignFeature(curve);
        ConvertXformsToConnectedToUsageLink();
        RaiseExit(WeldExit::JointUpdated, {&curve, 1});
    } else if (const tag_t first = GetDesignFeature(m_joint[0]->AskOutputCurve())) {
        const std::string name = TextOf(first, design_feature_name);
        const tag_t made = CreateUpdateWeldingJointDesignFeature(curve, name.substr(0, name.rfind('_')));
        const tag_list subsets = CpdGetOwningSubsetParts(ask_part());
        if (subsets.size() > 1) CpdAddDesignFeatureToSubsets(made, std::span(subsets).subspan(1));
    }
}

int JointSplit::ValidateForChangeManagement() const {
    for (const tag_t curve : KYMGR_ask_change_management_enabled() ? GetSplitCurves() : tag_list{}) {
        const auto* design = OM::find_as<Part::PdmDesignFeature>(GetDesignFeature(curve));
        if (!design || !design->GetDesignFeatureRevision()) continue;
        for (const auto* element : design->GetDesignFeatureRevision()->GetAllReferencingDesignControlElements())
            if (const auto* use = element->GetReferencingDor(); use && !IsIslandDataCreationAllowed(use->ask_tag()))
                return Fault::change_not_allowed;
    }
    return 0;
}

// ---- connected parts ------------------------------------------------------------------------------------------------

static Piece plate_behind(const Piece& body) {
    const tag_t base = PROM_FEAT_find_base_of_prom(body.entity);
    if (!base) return body;
    const tag_t link = VEXIL_ask_link_xform(*MOD_UI_ask_frec_of_disp_entity(body.entity));
    if (!body.xform) return {base, link};
    const tag_t component = XFORM_assy_context_ask_part_occ(link, XFORM_assy_context_ask_part_occ(body.xform, 0));
    return component ? Piece{base, XFORM_assy_context_find_or_create(UseAtWork(), component)} : body;
}
void JointSplit::CollectConnectedBodies() {
    Pieces plates;
    for (const Pieces& picked : m_masterJoint->AskPicks())
        for (const Piece& body : BodiesOf(picked)) AddOnce(plates, plate_behind(body));
    m_masterJoint->Collect(Joint::connected, plates);
}
tag_list JointSplit::GetXformsFromConnectedBodiesCollector() const {
    const SC_collector* bodies = m_masterJoint->Collector(Joint::connected);
    return bodies ? bodies->AskAllXforms() : tag_list{};
}
tag_list JointSplit::AskConnectedComponents() const {
    tag_list components;
    for (const tag_t xform : IsSupportPromotedBody(Feature()) ? GetXformsFromConnectedBodiesCollector() : tag_list{})
        components.push_back(CpdGetPartOccFromXform(xform, UseOf(ask_tag())));
    return components;
}
tag_list JointSplit::AskLinkedCollectors() const {
    tag_list collectors;
    for (const Input i : all_inputs)
        if (i != placement_face) collectors.push_back(OM_ask_object_tag(m_masterJoint->Collector(i)));
    return collectors;
}

// ---- attributes -----------------------------------------------------------------------------------------------------

namespace {
// In the unit that the attribute has already, else in that of the part.
using Measure = DiedesGenericShipWeldParms::Measure;
void set_amount(tag_t object, const char* title, double amount, Measure measure) {
    const int unit = DiedesGenericShipWeldParms::GetUnitType(object, measure, title);
    const int own = UNIT_get_unit_type_of(PART_ask_part_of_object(object), UNIT_ask_dimension(unit));
    SetLocked(object, title, amount * UNIT_to_base(own, 1) / UNIT_to_base(unit, 1), unit);
}
void set_length(tag_t object, const char* title, double length) { set_amount(object, title, length, Measure::length); }
void write_amounts(tag_t object, const Joint::Amounts& amounts) {
    set_length(object, length_title, amounts.length);
    set_amount(object, volume_title, amounts.volume, Measure::volume);
}
void write_skip_values(tag_t curve, const SplitRule& rule, std::size_t count) {
    constexpr char spacing[] = "Spacing";
    if (rule.type != SplitType::Skip) {
        Attr::RemoveUserAttribute(curve, Title::number_of_welds, Attr::Type::integer);
        for (const char* title : {spacing, Title::segment_length, Title::pitch})
            Attr::RemoveUserAttribute(curve, title, Attr::Type::real);
        return;
    }
    set_length(curve, spacing, rule.spacing);
    set_length(curve, Title::segment_length, rule.length);
    set_length(curve, Title::pitch, rule.length + rule.spacing);
    SetLocked(curve, Title::number_of_welds, static_cast<int>(count));
}

class NewIds { // the part is searched for the highest number once, and only when one is needed
  public:
    NewIds(tag_t part, const std::string& prefix) : m_part(part) {
        m_start = (prefix.empty() ? Utils::DecodePartFileName(part) : prefix) + '_';
        if (RTENV_ask_kymanager_active()) m_start = "WeldingJoint_" + m_start;
    }
    void Name(tag_t curve) {
        if (HasId(curve)) return;
        m_last = m_last ? *m_last + 1 : FindNextWeldId(m_part);
        SetLocked(curve, Title::id, m_start + std::to_string(*m_last));
        OM::UserObjectName::Set(curve, m_start + std::to_string(*m_last));
    }

  private:
    tag_t m_part;
    std::string m_start;
    std::optional<int> m_last;
};
} // namespace

int JointSplit::WriteAttributes(FEATURE_RECORD& f) {
    const tag_t feature = f.ask_tag();
    const bool single = m_joint.size() == 1;
    if (!single) // the feature is none of its segments
        for (const char* title : {length_title, volume_title})
            Attr::RemoveUserAttribute(feature, title, Attr::Type::real);
    if (IsSupportPromotedBody(&f)) {
        CollectConnectedBodies();
        AssignJointConnectedPartAttributes(f);
    }
    const std::vector<std::string> parts = AskConnectedPartTitles(feature);
    NewIds ids(ask_part(), m_weldIdPrefix);
    for (const Joint* joint : GetJoints()) {
        const tag_t curve = joint->AskOutputCurve();
        if (!curve) continue;
        WriteConnectedPartTitles(curve, parts);
        write_amounts(curve, joint->CalculateLengthAndVolume());
        write_skip_values(curve, GetSplitRule(), m_joint.size());
        SetLocked(curve, Title::weld_type, std::string("Joint"));
        SetLocked(curve, joint_type_title, std::string(TypeText(GetWeldType())));
        if (IsCollaborativeDesign())
            PublishCurve(curve);
        else // a subset that is shown alone has design features, too
            ShowState(GetDesignFeature(curve), curve);
        ids.Name(curve);
    }
    if (!single && PART_ask(ask_part()).IsDesignFeature()) // one design feature tells the sums of all
        CreateUpdateWeldingJointDesignFeature(m_joint[0]->AskOutputCurve());
    if (single && m_joint[0]->AskOutputCurve()) {
        write_amounts(feature, m_joint[0]->CalculateLengthAndVolume());
        SetLocked(feature, Title::id, TextOf(m_joint[0]->AskOutputCurve(), Title::id));
    } else if (Attr::RemoveUserAttribute(feature, Title::id, Attr::Type::string))
        OM::UserObjectName::Set(feature, {});
    return 0;
}

// A pasted joint is another weld, and gets its own identifiers when it is built.
int JointSplit::CopyFrecs(FEATURE_RECORD& source, FEATURE_RECORD& target) {
    for (const tag_t curve : parms_of<JointSplit>(&target)->GetSplitCurves())
        Attr::RemoveUserAttribute(curve, Title::id, Attr::Type::string);
    UPDATE_log_object_to_update(target.ask_tag());
    return Super::CopyFrecs(source, target);
}

SpecificChecksums JointSplit::AskSpecificChecksums() {
    std::vector<double> depths, angles, fillets, openings;
    for (const Joint* joint : m_joint) {
        const auto sizes = joint->AskFilletLengths();
        for (const Side side : {Side::First, Side::Second}) {
            const Bevel bevel = joint->AskEdgePrepData(side);
            for (const Step& step : bevel.steps) {
                depths.push_back(step.thickness);
                angles.push_back(step.angle);
            }
            for (const FilletLengths& f : sizes) fillets.insert(fillets.end(), {f.throat, f.leg1, f.leg2});
            openings.push_back(bevel.root_opening);
        }
    }
    return {{{Fault::bevel_depths_changed, depths},
             {Fault::bevel_angles_changed, angles},
             {Fault::fillet_sizes_changed, fillets},
             {Fault::root_opening_changed, openings}}};
}

void JointSplit::AddFacts(Facts& facts) {
    const Joint::Amounts all = CalculateLengthAndVolume();
    facts.Text("type", TypeText(GetWeldType()));
    facts.Length("length", all.length);
    if (all.volume > 0) facts.Volume(all.volume);
    if (m_joint.size() == 1) return;
    std::string ids;
    for (const tag_t curve : GetSplitCurves()) ids += (ids.empty() ? "" : ", ") + TextOf(curve, Title::id);
    facts.Text("ID", ids);
}
} // namespace KYR::Weld
