// How the nodes of welds and sets are filled and named, and what their marks ask of a commit.
#include "weld/tools/finder/weld_nodes.h"
#include "weld/base/design/design_feature.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/plates/utilities.h"
#include "weld/base/plates/weld_queries.h"
#include "weld/base/terms/traits.h"
#include <algorithm>

// Turns found welds into nodes with one child for each set of faces or edges, and turns the marks
// on those nodes into lists of welds to delete or save. A set node takes its faces from its first
// weld, and its member nodes are filled from these face nodes, so the faces have to be there
// first. For a commit, IsValid is asked first, then CollectDeletions, then CollectSaves. A set
// hands its own faces to each marked member instead of what was found for that one.
OM_REGISTER_BUILDER(KYR::WeldJA::ConnectionFinderNodeObjectPoint, 0)
OM_REGISTER_BUILDER(KYR::WeldJA::ConnectionFinderNodeObjectFeature, 0)
OM_REGISTER_BUILDER(KYR::WeldJA::ConnectionFinderNodeObjectLimitedPoint, 0)
OM_REGISTER_BUILDER(KYR::WeldJA::ConnectionFinderNodeObjectLimitedFeature, 0)
OM_REGISTER_BUILDER(KYR::WeldJA::ConnectionFinderNodeObjectFeatureSet, 0)

namespace KYR::WeldJA {
using Node = ConnectionFinderNodeObject;
using Face = ConnectionFinderNodeObjectFace;
using Edge = ConnectionFinderNodeObjectEdge;
using Point = ConnectionFinderNodeObjectPoint;
using Feature = ConnectionFinderNodeObjectFeature;
using Member = ConnectionFinderNodeObjectLimitedPoint;
using MemberFeature = ConnectionFinderNodeObjectLimitedFeature;
using Set = ConnectionFinderNodeObjectFeatureSet;
using Weld::Utils::ConnectionFinderIsSolidBodyWeld;

// ---- names --------------------------------------------------------------------------------------------------------

static std::string named(const std::string& what, const std::string& name) {
    // Gives Point "A" for the name A, and just Point if the name is empty.
    return name.empty() ? what : what + " \"" + name + '"';
}
static std::string member_name(const char* what, const FEATURE_RECORD* f) {
    return named(nat110(what), f ? FREC_ask_displayed_name(*f) : "");
}
static std::string feature_name(const FEATURE_RECORD& f) { return named(FREC_ask_proper_name(f), f.GetUserName()); }

static std::vector<FEATURE_RECORD*> solid_members(const FEATURE_RECORD& set) {
    return those(Weld::WeldsOf(set),
                 [](const FEATURE_RECORD* f) { return ConnectionFinderIsSolidBodyWeld(f->ask_tag()); });
}
// The name under which the design holds the welds of one control element, without its revision.
static std::optional<std::string> control_element_name(const FEATURE_RECORD& weld) {
    const auto* design = OM::find_as<Part::PdmDesignFeature>(Weld::GetDesignFeature(weld.ask_tag()));
    const auto* element = design ? design->GetDesignControlElement() : nullptr;
    const auto* reference = element ? element->GetReferencingDor() : nullptr;
    if (!reference) return std::nullopt;
    const std::string& name = reference->GetUserName();
    // "E12/B" gives "E12", and a name without a slash stays whole. One that begins with a slash is
    // kept, since the cut would leave nothing of it.
    return name.starts_with('/') ? name : name.substr(0, name.find('/'));
}

std::string Point::GetName() const { return member_name("Point", m_weldObject); }
std::string Member::GetName() const { return member_name("Point", m_weldObject); }
std::string MemberFeature::GetName() const { return member_name("Feature", m_weldObject); }
std::string Feature::GetName() const { return m_weldObject ? feature_name(*m_weldObject) : nat110("Feature"); }
// In a collaborative design a set with a single solid weld goes by the name of that weld. With
// several, the control element of the first one names the set. Without solid welds or an element,
// the set's own name is used as elsewhere.
std::string Set::GetName() const {
    if (!m_weldObject) return nat110("Feature Set");
    if (Weld::IsCollaborativeDesign()) {
        const auto welds = solid_members(*m_weldObject);
        if (welds.size() == 1) return feature_name(*welds[0]);
        if (const auto element = welds.empty() ? std::nullopt : control_element_name(*welds[0]))
            return named(FREC_ask_proper_name(*m_weldObject), *element);
    }
    return feature_name(*m_weldObject);
}

// ---- filling ------------------------------------------------------------------------------------------------------

void WeldNode::StandFor(FEATURE_RECORD& weld, const FoundWeld& found) {
    SetWeldObject(&weld);
    SetCollectionType(found.record.feature_type);
    SetAllowMultiPartFaceSelection(Weld::Utils::IsWeldMultiPartSelectionCapable(&weld));
    Report(NodeStatus::passed, found.record.object.code);
    // A set also comes through here, with its first weld as `found`. It must not take over the
    // group of that weld.
    if (&weld == &found.Feature()) SetGroup(found.group);
}

void Point::Fill(const FoundWeld& found) {
    // Sets m_weldObject, which the next lines read.
    StandFor(found.Feature(), found);
    const auto& weld = *parms_of<Weld::WeldParms>(m_weldObject);
    // The map can be shorter than the list of sets; what lies beyond its end counts as faces. With
    // {false, true} and three sets, the children are face 1, edge 2 and face 3: one count runs
    // through both types.
    const std::vector<bool> as_edges = weld.GetEdgeConversionMap();
    const bool is_datum = Weld::AskFamily(weld.Kind()) == Weld::Family::datum &&
                          Weld::IsFeatureAllowedInConnectedFaceFinder(m_weldObject.get());
    const std::size_t sets = found.record.face_sets.size();
    for (std::size_t i = 0; i < (is_datum ? std::min<std::size_t>(sets, 1) : sets);
         ++i) { // it only names further parts
        const auto fill = [&](auto& child) {
            child.SetAllowOptional(!is_datum);
            child.Fill(found.record.face_sets[i]);
        };
        const int number = static_cast<int>(i) + 1;
        if (i < as_edges.size() && as_edges[i])
            fill(AddChild<Edge>(number));
        else
            fill(AddChild<Face>(number));
    }
}

// A member has one child for each face node of its set, whatever was found for itself. Its own
// sets are passed along only if there are as many, because they are paired by index. With three in
// the set and two of its own, all three children get null.
void Member::Fill(const FoundWeld& found, std::span<Face* const> of_set) {
    StandFor(found.Feature(), found);
    const auto& own = found.record.face_sets;
    for (std::size_t i = 0; i < of_set.size(); ++i)
        AddChild<ConnectionFinderNodeObjectLimitedFace>(static_cast<int>(i) + 1)
            .Fill(*of_set[i], own.size() == of_set.size() ? &own[i] : nullptr);
}

static bool needs_all_plates(const FEATURE_RECORD* weld) {
    return Weld::Is(parms_of<Weld::WeldParms>(weld)->Kind(), Weld::Trait::needs_all_plates);
}

// `welds` must not be empty. ListBySets makes a set node only when it meets the first weld of the
// set.
void Set::Fill(FEATURE_RECORD& set, std::span<const FoundWeld* const> welds) {
    StandFor(set, *welds[0]);
    const auto* parms = parms_of<WeldFsetParms>(&set);
    // Replaces the type that StandFor has just taken from the first weld. A set without such
    // parameters gets 0.
    SetCollectionType(parms ? parms->GetCollectionType() : 0);

    // Asks all welds of the set, also those that were not searched. A single one that needs all
    // its plates makes each face set required.
    const bool allow_optional = std::ranges::none_of(Weld::WeldsOf(set), needs_all_plates);
    std::vector<Face*> faces;
    for (const WELD_ADV_face_set& found : welds[0]->record.face_sets) {
        Face& node = AddChild<Face>(static_cast<int>(faces.size()) + 1);
        node.SetAllowOptional(allow_optional);
        node.Fill(found);
        faces.push_back(&node);
    }
    // Members are numbered from 1 again, apart from the faces. Welds with a solid body are skipped
    // before the count, so the numbers have no gaps.
    int number = 0;
    for (const FoundWeld* weld : welds) {
        if (ConnectionFinderIsSolidBodyWeld(weld->record.feature)) continue;
        if (Weld::IsFeatureAllowedInConnectedFaceFinder(&weld->Feature()))
            AddChild<MemberFeature>(++number).Fill(*weld, faces);
        else
            AddChild<Member>(++number).Fill(*weld, faces);
    }
}

// ---- what the marks ask for ---------------------------------------------------------------------------------------

int WeldNode::IsValid() const {
    // What is not marked for saving cannot hold up a commit, whatever its children say.
    if (!IsSaved()) return 0;
    if (!m_weldObject) return Fault::weld_gone;
    for (const Node* child : m_children)
        if (const int code = child->IsValid()) return code;
    return 0;
}

void WeldNode::CollectDeletions(std::vector<FEATURE_RECORD*>& out) {
    if (IsDeleted() && m_weldObject) out.push_back(m_weldObject);
}
// A set for which nothing was found has no children, and that is no reason to delete it.
void Set::CollectDeletions(std::vector<FEATURE_RECORD*>& out) {
    if (!m_children.empty() && std::ranges::all_of(GetChildren(), &Node::IsDeleted)) SetNodeAsDeleted();
    // The children come first, so in the list the welds stand before their set.
    for (Node* child : m_children) child->CollectDeletions(out);
    WeldNode::CollectDeletions(out);
}

FaceSets WeldNode::CollectSets() const {
    FaceSets sets;
    for (const CollectorNode* child : ChildrenOf<CollectorNode>()) {
        tag_list objects = child->AskObjects();
        // An empty optional set is left out, while an empty required one stays as an empty list.
        // With f1, nothing and f3, an optional middle set gives two lists and a required one
        // three.
        if (objects.empty() && child->GetOptional()) continue;
        for (tag_t& t : objects) t = Weld::BesideWeld(m_weldObject, t);
        (child->IsFaceNode() ? sets.faces : sets.edges).push_back(std::move(objects));
    }
    return sets;
}
// A weld of which no plate is known at all has passed, and must not lose the faces that it has for that.
bool WeldNode::HasSomethingToSave() const { return IsSaved() && m_weldObject && !ChildrenOf<CollectorNode>().empty(); }
Weld::WeldToSave WeldNode::ToSave() const {
    // The tag of the node goes along so that a failure finds its way back to it in NoteFailures.
    return {{ask_tag()},
            m_weldObject,
            CollectSets(),
            std::ranges::all_of(ChildrenOf<CollectorNode>(), &CollectorNode::IsAsFound)};
}

void Point::CollectSaves(Weld::FinderSaves& out) const {
    if (HasSomethingToSave()) out.points.push_back({ToSave()});
}
void Feature::CollectSaves(Weld::FinderSaves& out) const {
    if (HasSomethingToSave()) out.features.push_back(ToSave());
}
void Member::CollectSave(const Weld::WeldToSave& of_set, Weld::FinderSaves& out) const {
    // The member gives its own node and weld, but the plates of the set. The last value is the set
    // itself, as CollectSaves passes the entry from before the speaker was put in.
    out.points.push_back({{{ask_tag()}, m_weldObject, of_set.found, of_set.as_found}, of_set.weld});
}
void MemberFeature::CollectSave(const Weld::WeldToSave& of_set, Weld::FinderSaves& out) const {
    out.features.push_back({{ask_tag()}, m_weldObject, of_set.found, of_set.as_found});
}

// The master of marks takes the faces for all, and so does the first weld of a set of welds with a body.
static FEATURE_RECORD* speaker_of(FEATURE_RECORD& set) {
    // A group is spoken for by its first solid weld, anything else by itself. Only an odd
    // operation value counts: 1 or 3 gives a speaker, 0 or 2 gives null.
    const auto welds = FSET_frec_is_a_group(&set) ? solid_members(set) : std::vector{&set};
    auto* parms = parms_of<DIEDES_GENERIC_BODY_PARMS>(first_of(welds));
    return parms && parms->GetConnectionFinderSaveMethodOperation() % 2 ? welds[0] : nullptr;
}

void Set::CollectSaves(Weld::FinderSaves& out) const {
    if (!HasSomethingToSave()) return;
    const Weld::WeldToSave own = ToSave();
    if (FEATURE_RECORD* speaker = speaker_of(*m_weldObject)) {
        Weld::WeldToSave& save = out.features.emplace_back(own);
        // The speaker becomes the weld to save, and the set that stood there moves to `set`. This
        // changes the copy only; `own` still names the set for the members below.
        save.set = std::exchange(save.weld, speaker);
    }
    // A point that has lost its own sheet does not lie on that of the others.
    for (const Member* member : ChildrenOf<Member>())
        if (member->IsSaved() && member->GetWeldObject() && member->GetWeldStatusOfNode() != NodeStatus::failed)
            member->CollectSave(own, out);
}
} // namespace KYR::WeldJA
