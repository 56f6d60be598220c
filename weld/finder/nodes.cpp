// Nodes of the finder's tree: how sure a result is, and what a commit makes of it.
#include "weld/finder/nodes.h"
#include "host/om/update.h"
#include "host/part/context.h"
#include "host/part/occurrence.h"
#include "weld/common/connected_parts.h"
#include "weld/common/links.h"
#include "weld/common/lookup.h"
#include "weld/features/feature_set.h"
#include "weld/finder/take_faces.h"
#include "weld/preferences/part_preferences.h"
#include "weld/preferences/presence.h"
#include <algorithm>

// Turns the finder's answers into a tree that can be filtered, checked, changed and committed. A
// weld's node owns one face node for each answer and works out its status and validity from them.
// A face node keeps its faces in a collector, with an error code set anew whenever it takes faces.
// The mark decides the end: CommitSave gives the collected faces to the weld, CommitDelete logs it
// for deletion, and the virtual Welds says which features that concerns.
constexpr unsigned abstract_builder = KYR::OM::builder | KYR::OM::abstract_class;
OM_REGISTER(KYR::WeldJA::ConnectionFinderNodeObject, (1u << 31) + 24, abstract_builder,
            "KYR::WeldJA::ConnectionFinderNodeObject", 0)
OM_REGISTER(KYR::WeldJA::ConnectionFinderNodeObjectFeatureSet, 1u << 31, KYR::OM::builder,
            "KYR::WeldJA::ConnectionFinderNodeObjectFeatureSet", 0)
OM_REGISTER(KYR::WeldJA::ConnectionFinderNodeObjectPoint, 1u << 31, KYR::OM::builder,
            "KYR::WeldJA::ConnectionFinderNodeObjectPoint", 0)
OM_REGISTER(KYR::WeldJA::ConnectionFinderNodeObjectFeature, 1u << 31, KYR::OM::builder,
            "KYR::WeldJA::ConnectionFinderNodeObjectFeature", 0)
OM_REGISTER(KYR::WeldJA::ConnectionFinderNodeObjectFace, (1u << 31) + 3, KYR::OM::builder,
            "KYR::WeldJA::ConnectionFinderNodeObjectFace", 0)

namespace KYR::WeldJA {
using Node = ConnectionFinderNodeObject;
using Face = ConnectionFinderNodeObjectFace;
constexpr int no_part_number = 3630220, not_found = static_cast<int>(Weld::Contact::none);

// ---- welds and sets -----------------------------------------------------------------------------------------------

void Node::InitCreate(tag_t part, FEATURE_RECORD& weld_object, std::span<const Weld::ConnectedFaces> found) {
    set_part(part);
    set(m_weldObject, OM::Ref<FEATURE_RECORD>(&weld_object));
    // The face nodes keep the order of the answers, and CommitSave hands their faces over in node
    // order, so its position ties a node to a face set.
    std::vector<OM::Owned<Face>> faces;
    for (const Weld::ConnectedFaces& f : found) faces.emplace_back(OM::Factory<Face>::Create(part, f));
    set(m_faces, std::move(faces));
}

std::vector<Face*> Node::FaceNodes() const { return {m_faces.begin(), m_faces.end()}; }

// The enumerators run from good to bad, so the largest is the worst: passed, warning, passed gives
// warning. A node without face nodes passes.
NodeStatus Node::GetWeldStatusOfNode() const {
    NodeStatus worst = NodeStatus::passed;
    for (const Face* f : FaceNodes()) worst = std::max(worst, f->GetWeldStatusOfNode());
    return worst;
}
bool Node::StandsFor(tag_t t) const { return m_weldObject.tag == t; }
// Without the mark for saving a node is valid whatever it holds, since its faces will not be
// written. Otherwise the first face node with a code decides.
int Node::IsValid() const {
    constexpr int no_weld = 670079;
    if (m_mark != NodeMark::save) return 0;
    if (!m_weldObject) return no_weld;
    for (const Face* f : FaceNodes())
        if (const int code = f->IsValid()) return code;
    return 0;
}

bool Node::Display(FinderFilter filter) const {
    switch (filter) {
    case FinderFilter::All:
        return true;
    case FinderFilter::Passed:
        return GetWeldStatusOfNode() == NodeStatus::passed;
    case FinderFilter::Warning:
        return GetWeldStatusOfNode() == NodeStatus::warning;
    case FinderFilter::Failed:
        return GetWeldStatusOfNode() == NodeStatus::failed;
    case FinderFilter::Saved:
        return m_mark != NodeMark::none;
    case FinderFilter::NotSaved:
        return m_mark == NodeMark::none;
    case FinderFilter::Deleted:
        return m_mark == NodeMark::remove;
    }
    return true;
}

void Node::MoveFaceNode(int from, int to, bool behind) {
    const int n = static_cast<int>(m_faces.size());
    if (from == to || std::min(from, to) < 0 || std::max(from, to) >= n) return;
    auto faces = m_faces;
    const auto moved = faces[static_cast<std::size_t>(from)];
    faces.erase(faces.begin() + from);
    // With the node taken out, what came after it has moved down by one, and so has a target
    // beyond it. In A B C D, moving 0 to 2 gives B A C D, or B C A D with `behind`.
    faces.insert(faces.begin() + (to > from ? to - 1 : to) + behind, moved);
    set(m_faces, std::move(faces));
    SetModified(true);
}

void Node::CommitDelete() {
    if (m_mark != NodeMark::remove || !m_weldObject) return;
    // The welds go before the set that holds them. Members that Welds filters out are not logged
    // here.
    for (const FEATURE_RECORD* weld : Welds()) UPDATE_log_object_to_delete(weld->ask_tag());
    UPDATE_log_object_to_delete(m_weldObject.tag);
}
void Node::CommitSave(bool update_coordinate_system) {
    const std::vector<FEATURE_RECORD*> welds = Welds();
    if (m_mark != NodeMark::save || welds.empty()) return;
    FaceSets found;
    for (const Face* f : FaceNodes()) found.faces.push_back(f->GetFaceSet()->AskKyEids());
    auto* parms = parms_of<DIEDES_GENERIC_BODY_PARMS>(welds[0]);
    // Whether a link is unused can be asked only after the update, because the update changes
    // which faces the weld picks.
    for (const tag_t link : parms->UpdateFromConnectedFaceFinder(found, update_coordinate_system))
        if (auto* f = OM::find_as<FEATURE_RECORD>(link); f && Weld::IsLinkUnused(*f, nullptr))
            UPDATE_log_object_to_delete(link);
}
std::vector<FEATURE_RECORD*> ConnectionFinderNodeObjectFeatureSet::Welds() const {
    if (!m_weldObject) return {};
    std::vector<FEATURE_RECORD*> members = FSET_GetAllMembersOfFeatureSet(*m_weldObject);
    std::erase_if(members, [](const FEATURE_RECORD* f) { return !Weld::IsAllowedInFinder(f); });
    return members;
}

// ---- face sets ----------------------------------------------------------------------------------------------------

// Each connected part has a number, unless nobody said where numbers are written.
static bool have_part_numbers(std::span<const tag_t> faces) {
    const std::string title = Weld::AskPartNumberTitle(Weld::Family::weld);
    return title.empty() || std::ranges::all_of(faces, [&](tag_t face) {
               if (!OCC_is_occurrence(face)) return true;
               const tag_t part = OCC_ask_part_occurrence(face);
               const auto number = Weld::WELD_read_conn_part_attributes(title, {&part, 1});
               return !number.empty() && !number[0].empty();
           });
}

void Face::InitCreate(tag_t part, const Weld::ConnectedFaces& found) {
    set_part(part);
    set(m_faceSet, OM::Owned<SC_collector>(SC_collectorFactory::object(part)));
    // `joined` has to become 0: its value, 3630220, is also that of no_part_number and would
    // report a missing number. The other two values serve as error codes unchanged.
    Take(found.faces, found.contact == Weld::Contact::joined ? 0 : static_cast<int>(found.contact));
}
// Faces picked by hand are not measured against the weld, so an earlier `apart` is dropped.
void Face::ReassignFaces(const SC_collector& picked) {
    const tag_list faces = picked.AskKyEids();
    Take(faces, faces.empty() ? not_found : 0);
}
void Face::Take(std::span<const tag_t> faces, int code) {
    Weld::TakeFaces(*m_faceSet, faces);
    // A code that came in wins over a missing number: 3630223 stays, while 0 with an unnumbered
    // part becomes 3630220.
    SetErrorCode(code || have_part_numbers(faces) ? code : no_part_number);
}

NodeStatus Face::GetWeldStatusOfNode() const {
    // Emptiness is judged before the code, so not_found on an empty set means failed, or warning
    // if the set is optional.
    if (m_faceSet->AskEntities().empty()) return m_optional ? NodeStatus::warning : NodeStatus::failed;
    return m_errorCode ? NodeStatus::warning : NodeStatus::passed;
}
bool Face::StandsFor(tag_t t) const {
    return m_faceSet.tag == t || std::ranges::count(m_faceSet->AskKyEids(), t) ||
           std::ranges::count(m_faceSet->AskEntities(), t, &SC_entity::entity);
}
int Face::IsValid() const {
    constexpr int empty = 674389, not_a_plate = 670054, enough = 15000;
    const std::vector<SC_entity> faces = m_faceSet->AskEntities();
    OM::Set parts;
    for (const SC_entity& f : faces) {
        const FEATURE_RECORD* maker = MOD_UI_ask_frec_of_disp_entity(f.entity);
        const tag_t part = PART_ask_part_of_object(f.entity);
        // A face of the work part is refused when an extraction made it. For another part the
        // insert succeeds at its first face only, so ten faces of one plate cost one search. Welds
        // found there refuse the part, unless the search reached its limit.
        if (part == CONTEXT_ask_work_part() ? maker && maker->GetParms()->is_extraction() : parts.insert(part) && [&] {
                const WeldSearch welds = Weld_HasWeldObjects(part, enough);
                return welds.found && !welds.limit_reached;
            }())
            return not_a_plate;
    }
    return faces.empty() && !m_optional ? empty : 0;
}
} // namespace KYR::WeldJA
