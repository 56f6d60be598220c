// The item of a joint builder: its picks, their checks, and what follows when a script changes them.
#include "weld/kinds/joint/item_builder.h"
#include "host/om/update.h"
#include "host/ui/display.h"
#include "weld/kinds/joint/builder.h"
#include "weld/kinds/joint/faults.h"
#include "weld/kinds/joint/pipe.h"

// Keeps the picks of one joint segment in one collector for each input and answers for them.
// InitCreate fills the collectors and has them report here. A change arrives in Notify, goes to
// the other segments of the group through TakeRules, and then to the parent, whose preview follows
// the picks. The curve tells whether the item is alive: without one the checks pass over it. A
// routing object marks a pipe joint, whose path comes from its port and not from picked faces and
// edges.
OM_REGISTER_BUILDER(KYR::WeldJA::JointItemBuilder, 41)

namespace KYR::WeldJA {
using namespace Joints;

void JointItemBuilder::InitCreate(JointBuilder& parent, Type type, const JointRules& rules, tag_t port) {
    init_object(parent.GetOwningPart());
    m_parentBuilder = parent.ask_tag();
    m_weldType = type;
    m_values.from_exit = !parent.IsPipeJoint();
    // The collectors are added in the order of the inputs, since Collector and Notify take the
    // place in the list for the input.
    for (const Input i : all_inputs) {
        SC_collector* c = Keep(SC_collectorFactory::object(ask_part()));
        c->SetMultiComponent(true);
        if (!rules[i].empty()) c->ReplaceRules(rules[i]);
        UPDATE_unlog_object(c->ask_tag()); // no feature will ever use it
        // Set only after the first rules are in, so that filling the collector does not call
        // Notify.
        c->SetNotify(ask_tag());
        m_collectors.emplace_back(c);
    }
    if (!port) return;
    m_routingObject = NewSelection();
    m_routingObject->Set(port);
}
JointBuilder& JointItemBuilder::Parent() const {
    auto* parent = OM::find_as<JointBuilder>(m_parentBuilder);
    if (!parent) ERROR_raise(Fault::null_object, "The joint builder of this item is gone");
    return *parent;
}

PerInput<SC_collector*> JointItemBuilder::Collectors() const {
    PerInput<SC_collector*> all{};
    std::ranges::copy(m_collectors, all.begin());
    return all;
}
JointRules JointItemBuilder::AskRules() const {
    JointRules rules;
    for (const Input i : all_inputs) rules[i] = Collector(i)->AskRules();
    return rules;
}
Picks JointItemBuilder::AskPicks() const {
    // Nothing reads this variable, but it has to live until the picks are evaluated: they are to
    // be found on the plates as they were before the groove weld in m_cutBy.
    const BodiesBefore uncut = UncutPlates();
    return Picks::Of(m_weldType, Collectors());
}
void JointItemBuilder::TakeRules(Input i, const SC_collector& from) {
    // Notify is off meanwhile. Otherwise the segment would take the change for its own and hand it
    // back to the one it came from, without end.
    Collector(i)->SetNotify(0);
    Collector(i)->ReplaceRules(from.AskRules());
    Collector(i)->SetNotify(ask_tag());
}
std::optional<Path> JointItemBuilder::CreatePath(Scene& scene) const {
    return AskPort() ? CreatePipeJointCurve(AskPort()) : CreateOverlapCurve(scene, AskPicks());
}

// The first item of a group speaks for the whole joint.
void JointItemBuilder::Notify(OM::TaggedObject* changed) {
    const auto place = std::ranges::find(m_collectors, changed->ask_tag(), &OM::TagHolder::tag);
    if (place == m_collectors.end()) return;
    const auto input = static_cast<Input>(place - m_collectors.begin());
    for (JointItemBuilder* segment : Parent().ItemsOfGroup(m_splitGroup))
        if (segment != this) segment->TakeRules(input, *Collector(input));
    // A backing face is handed to the other segments too, but it does not move the curve. A
    // retired item has no curve that could follow.
    if (input != backing_face && GetJointCurve()) Parent().FollowPicks(*this);
}

void JointItemBuilder::Retire() {
    if (const tag_t curve = GetJointCurve()) gt316(curve);
    OM::destroy(m_jointCurve);
    log();
    m_jointCurve = {};
    m_splitGroup = {};
    m_changed = m_keepJoint = m_newlyCreated = false;
}
void JointItemBuilder::DeleteCurve() {
    if (!GetJointCurve()) return;
    // This comes before Retire, which clears the group by which the other segments are found.
    for (JointItemBuilder* segment : Parent().ItemsOfGroup(m_splitGroup)) segment->SetMarkForDelete(segment != this);
    Retire();
}

// ---- its values -----------------------------------------------------------------------------------------------------

void JointItemBuilder::SetUseCallbackValues(bool on) {
    log();
    m_values.from_exit = on;
}
void JointItemBuilder::CopyJointParameters(JointItemBuilder& target) const {
    SegmentValues values = m_values;
    // Only groove and corner joints hand on their second side. With another type the target keeps
    // its own, while the rest of its values is replaced.
    if (m_weldType != Type::Groove && m_weldType != Type::Corner) values[Side::Second] = target.m_values[Side::Second];
    target.SetValues(values);
}
double JointItemBuilder::GetPrimaryThickness() const { return PrimaryThickness(AskPicks(), ask_part()); }
double JointItemBuilder::GetSecondaryThickness() const { return SecondaryThickness(AskPicks(), ask_part()); }
double JointItemBuilder::GetPortEngagement() const { return AskPortData(AskPort()).engagement; }

// ---- checks ---------------------------------------------------------------------------------------------------------

bool TouchesTarget(tag_t candidate, const Pieces& targets) {
    if (targets.empty()) return true;
    const auto* feature = OM::find_as<FEATURE_RECORD>(candidate);
    Pieces faces;
    // A feature stands for its bodies and a body for its faces. A tag that is neither face nor
    // body adds nothing, and so touches no target.
    for (const tag_t t : feature ? FREC_ask_body_eids(*feature) : tag_list{candidate})
        if (ES_solid_is_a_face(t))
            faces.push_back(PieceOf(t));
        else if (ES_solid_ask_body(t) == t)
            AddOnce(faces, FacesOf(PieceOf(t)));
    Scene scene;
    return std::ranges::any_of(faces, [&](const Piece& face) {
        return std::ranges::any_of(targets, [&](const Piece& target) { return scene.Touch(face, target); });
    });
}
bool JointItemBuilder::FilterPlacementFace(tag_t candidate) const {
    return TouchesTarget(candidate, Collector(target_face)->AskEntities());
}

void JointItemBuilder::CheckSelection() const {
    if (!GetJointCurve() || m_routingObject) return;
    const Picks p = AskPicks();
    // Returns what it was given, so that the chain of || below stops at the first fault, while a
    // butt joint files each of its three.
    const auto file = [&](bool wrong, JointBuilder::List list) {
        if (wrong) Parent().AddToList(list, GetJointCurve());
        return wrong;
    };
    using enum JointBuilder::List;
    if (!StandsOnTarget(p.type)) {
        file(!ShareOne(p[primary_edge], EdgesOf(p[primary_face])), primary_edge_not_on_face);
        file(!ShareOne(p[secondary_edge], EdgesOf(p[secondary_face])), secondary_edge_not_on_face);
        file(ShareOne(BodiesOf(p[primary_face]), BodiesOf(p[secondary_face])), primary_on_secondary_body);
        return;
    }
    const Pieces edges = BodiesOf(p[master_edge]), plate = BodiesOf(p[placement_face]),
                 target = BodiesOf(p[target_face]);
    // Once the sizes have passed, the lists compared hold one body at most, so their order cannot
    // matter.
    file(edges.size() > 1, master_edges_of_several_bodies) || file(plate.size() > 1, placement_of_several_bodies) ||
        file(edges != plate, master_edge_not_on_placement) || file(target.size() > 1, targets_of_several_bodies) ||
        file(target == plate, target_on_placement_body);
}

int JointItemBuilder::validate_nothrow() {
    if (!GetJointCurve()) return 0;
    if (m_routingObject) return AskPort() ? 0 : Fault::no_port_data;
    const BodiesBefore uncut = UncutPlates();
    const bool complete =
        std::ranges::none_of(RequiredInputs(m_weldType), [this](Input i) { return Collector(i)->IsEmpty(); });
    if (StandsOnTarget(m_weldType)) return complete ? 0 : Fault::fillet_joint_incomplete;
    if (!complete) return Fault::butt_joint_incomplete;
    const Picks p = AskPicks();
    // All picked edges have to border the faces, where CheckSelection is content with one. An
    // empty list of edges would pass, which is why completeness is tested before.
    const auto bound = [&](Input edges, Input faces) {
        const Pieces outline = EdgesOf(p[faces]);
        return std::ranges::all_of(p[edges], [&](const Piece& edge) { return Has(outline, edge); });
    };
    if (!bound(primary_edge, primary_face)) return Fault::primary_edge_off_face;
    return bound(secondary_edge, secondary_face) ? 0 : Fault::secondary_edge_off_face;
}
} // namespace KYR::WeldJA
