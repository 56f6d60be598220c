// Brings characteristics from edges to segments, and paints one joint with the settings of another.
#include "weld/kinds/joint/characteristics.h"
#include "host/om/update.h"
#include "host/part/unit.h"
#include "host/weld/weld_symbols.h"
#include "weld/kinds/joint/joint_split.h"
#include "weld/kinds/joint/site.h"

namespace KYR::Weld {
using namespace Joints;

Characteristics::Characteristics(tag_t read_from, const CharacteristicsInherit* inheritance)
    : m_builder(WeldJA::CharacteristicsBuilderFactory::Create(nullptr, characteristics_type, OM::find(read_from))) {
    Inherit(inheritance);
}
void Characteristics::Inherit(const CharacteristicsInherit* inheritance) {
    m_builder->SetOwningFeatureInheritance(inheritance ? inheritance->Clone(*m_builder) : nullptr);
}
void Characteristics::ReadOnly(const Pieces& edges) {
    m_builder->DeactivateAttributes();
    for (const Piece& edge : edges) m_builder->CopyAttributesFromObject(edge.entity);
}
Pieces Joints::EdgesOfJoint(const Picks& picks) {
    if (StandsOnTarget(picks.type)) return picks[master_edge];
    Pieces edges = picks[primary_edge];
    AddOnce(edges, picks[secondary_edge]);
    return edges;
}
void Joints::CopyCharacteristics(tag_t from, tag_t to, const CharacteristicsInherit* inheritance) {
    Characteristics copy;
    copy->CopyAttributesFromObject(from);
    copy.Inherit(inheritance);
    copy->ApplyAttributes({to});
}

// ---- at each update -------------------------------------------------------------------------------------------------

static void show_backing(Joint& joint) {
    constexpr int backing = static_cast<int>(Annot::Symbol::Backing);
    const bool has_backing = HasAttributeValue(joint.AskOutputCurve(), "DEMO_WELD_BACKING", "Active");
    Symbols symbols = joint.GetSymbols();
    if (has_backing == (symbols.other_side == backing)) return;
    symbols.other_side = has_backing ? backing : 0;
    joint.SetSymbols(symbols);
}

void JointSplit::SetCharacteristicsAndCallPlugin() {
    const Characteristics probe(0, m_inheritance);
    const Pieces edges = those(EdgesOfJoint(m_masterJoint->AskPicks()),
                               [&](const Piece& edge) { return probe->DoesObjectHaveAttributes(edge.entity); });
    for (Joint* joint : GetJoints()) {
        const tag_t curve = joint->AskOutputCurve();
        Characteristics own(curve, m_inheritance);
        own->RemoveInheritedAttributes();
        for (const Piece& edge : edges) own->CopyAttributesFromObject(edge.entity);
        own.Inherit(nullptr);
        own->ApplyAttributes({curve});
        show_backing(*joint);
        AskSiteForValues(*joint);
    }
    const tag_t feature = Feature()->ask_tag();
    if (m_joint.size() != 1) return probe->RemoveAllAttributes({feature});
    Characteristics copy;
    copy->CopyAttributesFromObject(m_joint[0]->AskOutputCurve());
    copy->SetAllAttributesChanged(true); // what the curve has no more goes from the feature, too
    copy->ApplyAttributes({feature});
}

// ---- painting -------------------------------------------------------------------------------------------------------

static double scale_between(const OM::Object& from, const OM::Object& to) {
    return PART_convert_length(1, from.ask_part(), to.ask_part());
}
static SegmentValues scaled(SegmentValues v, double by) {
    for (std::vector<Step>& steps : v.sides)
        for (Step& step : steps) step.thickness *= by;
    for (FilletLengths* f : {&v.mold, &v.opposite}) *f = {f->throat * by, f->leg1 * by, f->leg2 * by};
    v.root_opening *= by;
    return v;
}

void Joint::Paint(Joint& target) const {
    if (AskOutputCurve() && target.AskOutputCurve())
        CopyCharacteristics(AskOutputCurve(), target.AskOutputCurve(),
                            dynamic_cast<CharacteristicsInherit*>(target.GetCharacteristicsInheritanceObject()));
    if (&Master() == this) target.TakeLimits(GetLimits());
    target.SetWeldType(m_weldType);
    target.SetStyle(GetStyle());
    SegmentValues values = scaled(ReadEdgePrepValues(), scale_between(*this, target));
    values.edges_prepared = target.GetEdgesPrepared();
    target.SetEdgePrepValues(values);
}

bool JointSplit::IsCompatibleForPaint(IPaintableObject& other) {
    const auto* split = dynamic_cast<JointSplit*>(&other);
    return split && split->GetWeldType() == GetWeldType();
}
int JointSplit::Paint(IPaintableObject& other) {
    auto* target = dynamic_cast<JointSplit*>(&other);
    if (!target || !target->Feature() || !Feature()) return Fault::not_paintable;
    SplitRule rule = GetSplitRule();
    rule.length *= scale_between(*this, *target);
    rule.spacing *= scale_between(*this, *target);
    target->SetSplitRule(rule);
    m_masterJoint->Paint(*target->m_masterJoint);
    for (std::size_t i = 0; i < m_joint.size(); ++i) m_joint[i]->Paint(target->NeedJoint(i));
    // The update gives a feature of one segment the characteristics of its curve.
    UPDATE_log_object_to_update(target->Feature()->ask_tag());
    return 0;
}
} // namespace KYR::Weld
