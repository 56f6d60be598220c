// Which faces and edges a node takes, how sure it is of them, and whether a weld may be connected to them.
#include "weld/tools/finder/face_nodes.h"
#include "host/part/occurrence.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/plates/inventory.h"
#include "weld/base/plates/utilities.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/tools/finder/faults.h"
#include "weld/tools/finder/weld_nodes.h"
#include <algorithm>

// Fills the leaves of the tree with the faces or edges found for each plate and decides how far to
// trust them. Fill sets up a collector and passes the objects on to Add, while the reports made on
// the way leave a node with its worst status. When other faces are picked, Reassign empties the
// node, takes the picks and carries them over to the associated nodes, whose views show their
// status from then on. IsValid names what keeps a node marked for saving from being connected.
OM_REGISTER_BUILDER(KYR::WeldJA::ConnectionFinderNodeObjectFace, 3)
OM_REGISTER_BUILDER(KYR::WeldJA::ConnectionFinderNodeObjectEdge, 3)
OM_REGISTER_BUILDER(KYR::WeldJA::ConnectionFinderNodeObjectLimitedFace, 2)
OM_REGISTER_BUILDER(KYR::WeldJA::ConnectionFinderNodeObjectLimitedEdge, 2)

namespace KYR::WeldJA {
using Node = ConnectionFinderNodeObject;
using Face = ConnectionFinderNodeObjectFace;
using Edge = ConnectionFinderNodeObjectEdge;
using LimitedFace = ConnectionFinderNodeObjectLimitedFace;
using WELD_ADV_code::no_face;
using WELD_ADV_code::no_part_number;

static NodeStatus status_of(const WELD_ADV_OBJECT_s& found) { return static_cast<NodeStatus>(found.status); }
static std::string message_of(const WELD_ADV_OBJECT_s& found) {
    return Weld::Utils::BuildCustomErrorMessage(found).value_or("");
}

// Datums and measurements know a part by other attributes than welds do.
static bool lacks_part_number(const Node& node, tag_t object) {
    // What is no occurrence has no component to read attributes from, so it is not reported as
    // lacking a number.
    if (!OCC_is_occurrence(object)) return false;
    // The attribute title depends on the family of the parent's weld, so the node must already
    // hang below a parent that has its weld object.
    const Weld::Family family = Weld::AskFamily(Weld::KindOf(node.FindNodeParent()->GetWeldObject().tag));
    const tag_t component = OCC_ask_part_occurrence(object);
    const auto number = Weld::WELD_read_conn_part_attributes(Weld::AskPartNumberTitle(family), {&component, 1});
    return number.empty() || number[0].empty();
}

// ---- faces or edges -----------------------------------------------------------------------------------------------

tag_list CollectorNode::AskObjects() const { return DIEDES_UTILS_OCC_convert_tags(GetCollector()->AskKyEids()); }

void CollectorNode::Add(tag_t object) {
    const tag_list known = AskObjects();
    // AskObjects gives occurrences, so the object is converted before comparing; a prototype of a
    // known face would otherwise be added twice.
    if (std::ranges::count(known, DIEDES_UTILS_OCC_ask_occ_of_tag(object))) return;
    if (!known.empty() && !Accepts(object, known[0])) return Report(NodeStatus::failed, Fault::face_of_other_component);

    const SC_rule rule = SC_make_rule(IsFaceNode() ? SC_rule_type::Faces : SC_rule_type::Edges, {&object, 1});
    GetCollector()->AddRule(rule);
    if (!rule.xform) return;
    GetCollector()->SetInterPart(true);
    ES__geom_set_condemned(rule.xform); // else it would outlive the tree, in the file too
}

void CollectorNode::AddAndUpdateStatus(tag_t object, NodeStatus status, int code) {
    // A null object never reaches the collector. It fails the node with the code given, or with
    // no_face if that is 0.
    if (!object) return Report(NodeStatus::failed, code ? code : no_face);
    Add(object);
    // Report keeps only the worst, so a refusal in Add or this warning outlasts a passed status
    // reported afterwards.
    if (lacks_part_number(*this, object)) Report(NodeStatus::warning, no_part_number);
    Report(status, code);
}

void CollectorNode::Take(const tag_list& objects) {
    // Views may have a status of their own from the search, which says nothing about the new
    // faces.
    for (Node* view : Views())
        if (view) static_cast<ViewNode*>(view)->FollowTrueNode();
    GetCollector()->Clear();
    // Must come before the new reports: an old failure would otherwise outrank them, and the node
    // would stay failed with good faces.
    ForgetReports();
    if (objects.empty()) Report(NodeStatus::failed, no_face);
    for (const tag_t t : objects) AddAndUpdateStatus(t, NodeStatus::passed, 0);
}

void CollectorNode::Reassign(const SC_collector& picked) {
    Take(picked.AskKyEids());
    const auto associated = [](CollectorNode& n) {
        std::vector<CollectorNode*> out;
        for (Node* other : n.Associated())
            if (other) out.push_back(static_cast<CollectorNode*>(other));
        return out;
    };
    // Tells the direction. Below a point the node belongs to one weld and its associates are sets;
    // otherwise it is the set's node and its associates belong to welds.
    const bool of_one_weld = dynamic_cast<ConnectionFinderNodeObjectPoint*>(FindNodeParent());
    for (CollectorNode* other : associated(*this)) {
        tag_list all;
        // A set gathers from all its welds: if one now has face 1 and another faces 1 and 2, the
        // set gets 1 and 2, as Add skips the repeat. If the set is reassigned to face 3, each weld
        // gets just 3.
        for (const CollectorNode* source : of_one_weld ? associated(*other) : std::vector{this})
            std::ranges::copy(source->AskObjects(), std::back_inserter(all));
        other->Take(all);
    }
}
bool CollectorNode::IsAsFound() {
    return !IsModified() && std::ranges::none_of(Associated(), [](const auto& n) { return n && n->IsModified(); });
}
// Links one way only, so two nodes that are to follow each other need a call on each. Repeated
// calls add nothing.
void CollectorNode::Associate(CollectorNode& other) {
    if (!std::ranges::count(Associated(), OM::Ref<Node>(&other))) set_at(Associated(), Associated().size(), &other);
}
void CollectorNode::AddView(Node& limited) { set_at(Views(), Views().size(), &limited); }

bool CollectorNode::StandsFor(tag_t t) const {
    if (GetCollector()->ask_tag() == t) return true;
    const tag_t prototype = DIEDES_UTILS_OCC_ask_prototype_of_tag(t);
    // The objects are compared as occurrences, but the type can only be looked up on the
    // prototype.
    return OM::find_as<BODY_PIECE>(prototype) && std::ranges::count(AskObjects(), DIEDES_UTILS_OCC_ask_occ_of_tag(t));
}
tag_t CollectorNode::GetWeldObjectOrQvEntity() const {
    const tag_list objects = AskObjects();
    return objects.empty() ? GetCollector()->ask_tag() : objects[0];
}

NodeStatus CollectorNode::GetWeldStatusOfNode() const {
    if (!AskObjects().empty()) return m_faceEdgeStatus;
    // An optional side without faces shows a warning at worst, and passes if nothing was reported;
    // a required one has failed.
    return m_optional ? std::min(m_faceEdgeStatus, NodeStatus::warning) : NodeStatus::failed;
}

// Returns 0 if nothing stands against connecting the weld, else the first fault met. Nodes not
// marked for saving are not checked.
int CollectorNode::IsValid() const {
    constexpr int empty = Fault::side_without_faces, several_parts = Fault::set_in_several_parts;
    const int no_plate = IsFaceNode() ? Fault::linked_faces_refused : Fault::linked_edges_refused;
    if (!IsSaved()) return 0;
    const tag_list objects = AskObjects();
    // The first child needs faces even if it is optional; only later sides may stay empty.
    if (objects.empty()) return m_optional && FindNodeParent()->GetChildren()[0] != this ? 0 : empty;

    OM::Set parts;
    for (const tag_t t : objects) {
        // Parts are counted by prototype, so faces on two components of the same part count as one
        // part here, though Accepts tells the components apart.
        const tag_t object = DIEDES_UTILS_OCC_ask_prototype_of_tag(t), part = PART_ask_part_of_object(object);
        parts.insert(part);
        if (parts.size() > 1 && !m_allowMultiPartFaceSelection) return several_parts;
        if (Weld::IsCopy(ES_solid_ask_body(object))) return no_plate;
    }
    return 0;
}

// ---- faces --------------------------------------------------------------------------------------------------------

void Face::Fill(const WELD_ADV_face_set& found) {
    set(m_faceSet, SC_collectorFactory::object(ask_part()));
    // The permission has to be set before the loop below, since Accepts asks for it; otherwise the
    // second plate's face would be refused as one of another component.
    Node& weld = *FindNodeParent();
    if (found.size() > 1 || weld.GetAllowMultiPartFaceSelection()) {
        m_faceSet->SetMultiComponent(true);
        SetAllowMultiPartFaceSelection(true);
        weld.SetAllowMultiPartFaceSelection(true);
    }
    for (const auto& [face] : found) {
        if (face.removed)
            Report(status_of(face), face.code);
        else
            AddAndUpdateStatus(face.tag, status_of(face), face.code);
        // The first message that has a text stays, even if a later face has a worse status.
        if (m_errorMessage.empty()) SetErrorMessage(message_of(face));
    }
}
// Passes on no status of the faces it adds, only a failure where one is missing; the view of each
// weld reports the rest.
void Face::AppendFaces(const WELD_ADV_face_set& found) {
    for (const auto& [face] : found)
        if (face.tag)
            Add(face.tag);
        else
            Report(NodeStatus::failed, no_face);
}
bool Face::Accepts(tag_t face, tag_t first) const {
    // The first object comes from AskObjects and is an occurrence already, so only the new face
    // needs converting.
    return m_allowMultiPartFaceSelection ||
           Weld::PartOrComponentOf(DIEDES_UTILS_OCC_ask_occ_of_tag(face)) == Weld::PartOrComponentOf(first);
}
std::string Face::GetName() const { return nat110("Connected Face Set ") + std::to_string(std::max(m_nodeIndex, 1)); }

// ---- edges --------------------------------------------------------------------------------------------------------

void Edge::Fill(const WELD_ADV_face_set& found) {
    set(m_edgeSet, SC_collectorFactory::object(ask_part()));
    // Only the first entry counts, and at() throws if there is none.
    const WELD_ADV_OBJECT_s& nearest = found.at(0).object;
    const auto* weld = parms_of<Weld::WeldParms>(FindNodeParent()->GetWeldObject());
    // Leaves before any edge is taken, so the collector stays empty and only the status tells why.
    if (nearest.removed) return Report(status_of(nearest), nearest.code);
    const tag_list edges = weld->GetEdgesFromFaces({&nearest.tag, 1});
    if (edges.empty()) return Report(NodeStatus::failed, no_face);
    if (nearest.tag)
        Report(status_of(nearest), nearest.code);
    else // its own are still there, and farther away than any face was looked for
        Report(NodeStatus::warning, WELD_ADV_code::too_far);
    // Passed does not lower the status reported above, so a warning about the face stays on the
    // node.
    for (const tag_t edge : edges) AddAndUpdateStatus(edge, NodeStatus::passed, 0);
}
std::string Edge::GetName() const { return nat110("Connected Edge Set ") + std::to_string(std::max(m_nodeIndex, 1)); }

// ---- views --------------------------------------------------------------------------------------------------------

NodeStatus ViewNode::GetWeldStatusOfNode() const {
    return Follows() ? GetTrueNode()->GetWeldStatusOfNode() : m_faceEdgeStatus;
}
int ViewNode::GetErrorCode() const { return Follows() ? GetTrueNode()->GetErrorCode() : m_errorCode; }

void LimitedFace::Fill(Face& of_set, const WELD_ADV_face_set* own) {
    set(m_trueFace, &of_set);
    set(m_errorCodeFromTrueFace, false);
    // Registers the view so that Take can make it follow once the set's node is reassigned.
    of_set.AddView(*this);
    of_set.SetErrorMessage({}); // it told of one weld, and each has its own now
    // Copies the status the set's node has at this moment; faces appended later for other welds do
    // not change it.
    if (!own) return Report(of_set.GetWeldStatusOfNode(), of_set.GetErrorCode());

    const WELD_ADV_OBJECT_s& nearest = own->at(0).object;
    if (!nearest.tag) Report(NodeStatus::failed, nearest.code);
    if (lacks_part_number(*this, nearest.tag)) Report(NodeStatus::warning, no_part_number);
    Report(status_of(nearest), nearest.code);
    SetErrorMessage(message_of(nearest));
    // Comes last and touches only the set's node, so that the set ends up with the faces of every
    // weld filled into it.
    of_set.AppendFaces(*own);
}

void ConnectionFinderNodeObjectLimitedEdge::Fill(Edge& of_set) {
    set(m_trueEdge, &of_set);
    // No status is taken here: the flag starts out true, so the view follows the set's node from
    // the beginning.
    of_set.AddView(*this);
}
} // namespace KYR::WeldJA
