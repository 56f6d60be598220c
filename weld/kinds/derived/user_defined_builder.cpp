// The commit of a user-defined weld: the feature, its set, and what is written on them.
#include "weld/kinds/derived/user_defined_builder.h"
#include "host/feature/module_root.h"
#include "host/ui/part_navigator.h"
#include "weld/base/commit/design_creation.h"
#include "weld/base/commit/steps.h"
#include "weld/base/commit/symbol.h"
#include "weld/base/feature/dependents.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/feature/sources.h"
#include "weld/base/plates/inventory.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/base/terms/titles.h"
#include "weld/base/terms/work_place.h"
#include "weld/kinds/derived/faults.h"
#include "weld/kinds/derived/user_defined.h"

// Turns a modelled body, with its picked edges and the faces it joins, into a weld feature that
// shares a set with the links of those faces, or changes such a weld. The builder's object is the
// set: set_up stores it, EditedWeld finds the weld in it again, and commit puts the resulting set
// in its place. set_up loads an existing weld into the selections. commit reads them, in a
// collaborative design first moves the picks into a part of their own, and then builds the weld,
// writes its attributes, regroups the set and updates.
OM_REGISTER_BUILDER(KYR::Weld::UserDefinedWeldBuilder, 8)

namespace KYR::Weld {
using Parms = WeldUDWGroupBodyParms;
using Features = std::vector<FEATURE_RECORD*>;

// Looks the weld up afresh in the set at each call, so nothing stale is kept; null for a new
// builder, and also when the set has no such weld any more.
FEATURE_RECORD* UserDefinedWeldBuilder::EditedWeld() const {
    auto* set = OM::find_as<FEATURE_RECORD>(AskObject());
    return first_of(set ? SetMembers<Parms>(*set) : Features{});
}
bool UserDefinedWeldBuilder::has_lost_feature() const { return m_object.tag && !EditedWeld(); }

void UserDefinedWeldBuilder::set_up(FEATURE_RECORD* given) {
    FEATURE_RECORD* set = given ? SetOf(*given) : nullptr;
    // Has to come before the general test below, which would also catch a weld without a set but
    // report it as wrong parameters.
    if (parms_of<Parms>(given) && !set) ERROR_raise(Fault::user_defined_without_set);
    if (given && (!set || SetMembers<Parms>(*set).empty()))
        ERROR_raise(Fault::wrong_parameters, FREC_ask_displayed_name(*given) + " is no user-defined weld");
    // EditedWeld goes by this object, so it must be set before the weld is asked for below.
    SetObject(OM_ask_object_tag(set));
    WELD_pref_populate_udo_data();
    m_selectBody = NewSelectionList();
    m_selectEdge = NewSelectionList();
    m_selectConnectParts = NewCollector(true);
    const FEATURE_RECORD* weld = EditedWeld();
    m_characteristics = Keep(WeldJA::CharacteristicsBuilderFactory::Create(GetOwningPart(), Kind::user_defined, weld));
    if (!weld) return;

    const Parms& parms = *parms_of<Parms>(weld);
    LoadConnectedParts(parms.Inputs());
    // A tag that no longer resolves is handed over as 0, not as a stale tag.
    for (const tag_t body : parms.ask_bodies()) m_selectBody->Add(OM::find(body) ? body : 0);
    for (const tag_t edge : parms.ask_edges()) m_selectEdge->Add(OM::find(edge) ? edge : 0);
    if (const SC_collector* faces = parms.GetSelectConnectParts())
        m_selectConnectParts->ReplaceRules(faces->AskRules());
    m_assignWeldPMI = Utils::HasPmiSymbol(*weld); // else every edit would take the symbol away
}

// ---- in a collaborative design ------------------------------------------------------------------------------------

// As the assembly shows it; 0: the body was modelled where it lies.
static tag_t source_of(tag_t body) {
    // An occurrence is its own source. A linked body is traced to what it was linked from, and
    // that is turned into an occurrence if it is none yet.
    if (OCC_is_occurrence(body)) return body;
    const FEATURE_RECORD* link = MOD_UI_ask_frec_of_disp_entity(body);
    const tag_t source = link ? WELD_ask_linked_feat_source(*link) : 0;
    return source && !OCC_is_occurrence(source) ? WELD__ask_occ_tag_frm_lnk_feat(*link, source) : source;
}

// The weld gets a part of its own, with a copy of the body.
UserDefinedWeldBuilder::Picks UserDefinedWeldBuilder::InDesignPart(CpdCreation& creation, tag_t source,
                                                                   const Picks& picked) const {
    // The order of the subsets does not matter: faces of {A, B} fit a creation for {B, A}, but
    // faces of {A} alone do not.
    if (!std::ranges::is_permutation(CpdGetOwningSubsetParts(picked.faces->ask_tag()), creation.SubsetParts()))
        ERROR_raise(Fault::design_feature_outside_subset);
    std::vector<Point3> middles;
    // The copy has edges of its own, so each picked edge is remembered by its middle, element 1 of
    // start, middle and end, and found again below as the edge of the copy nearest to that point.
    for (const tag_t edge : picked.edges) middles.push_back(DFM_ask_start_mid_end_pts(edge)[1]);

    const tag_t design_feature = creation.EnterDesignFeature(AskCpdInfoOfWeldCategory(static_cast<int>(m_class9kw)));
    // Leads from the file of the body to the root by way of its occurrence, and from there back
    // into the work part.
    const Matrix4 place =
        concat_matrices(inverse(WorkToRoot()), OCC_ask_transform_of_occurrence(OCC_ask_part_occurrence(source)));
    const tag_t body = GetCPDUtils()->MakeBody(OCC_ask_prototype_of_occ(source), place);
    for (Point3& p : middles) p = creation.Local(p);
    return {{body},
            WELDPT_ask_edges_nearest_points(middles, ES_solid_ask_faces(body)).edges,
            creation.Local(picked.faces),
            design_feature};
}

// ---- the commit ---------------------------------------------------------------------------------------------------

static void check_body(tag_t body, const FEATURE_RECORD* edited) {
    if (!ES_solid_is_a_solid_body(body) || !IsAtHome(body) || OCC_is_occurrence(body))
        ERROR_raise(Fault::unusable_input, "A user-defined weld is a solid body of its own part; link the body first");
    // The weld being edited may keep its body; only a body of another weld is refused.
    if (const FEATURE_RECORD* weld = WeldOf(body); parms_of<WeldParms>(weld) && weld != edited)
        ERROR_raise(Fault::unusable_input, "The body belongs to " + FREC_ask_displayed_name(*weld) + " already");
}

tag_t UserDefinedWeldBuilder::commit() {
    RemoveStaleNegatedEntities(*m_selectConnectParts);
    Picks picks{m_selectBody->AskObjects(), m_selectEdge->AskObjects(), m_selectConnectParts};
    if (picks.bodies.empty()) ERROR_raise(Fault::unusable_input, "Pick the body that is to become a weld");

    FEATURE_RECORD* weld = EditedWeld();
    if (weld && weld->ask_part() != ask_part()) weld = nullptr; // it has copies of what the builder holds
    const bool is_new = !weld;
    // Only a new weld of exactly one body can get a part of its own; with two bodies, or on an
    // edit, the source stays 0.
    const tag_t source = is_new && picks.bodies.size() == 1 ? source_of(picks.bodies.front()) : 0;
    // Declared out here so that it lasts until the commit returns, while the weld is built and its
    // set written.
    std::optional<CpdCreation> creation;
    const bool gets_part = source && CpdIsEnableStandaloneDfInWeld() && !CpdGetOwningSubsetParts(source).empty();
    // Asked of the source now, because check_body will only see the fresh copy.
    if (gets_part && Utils::ConnectionFinderIsWeldOwnedFace(source))
        ERROR_raise(Fault::unusable_input, "The body belongs to a weld already");
    if (gets_part)
        picks = InDesignPart(creation.emplace(std::array{source}), source, picks);
    else
        picks.faces = static_cast<SC_collector*>(picks.faces->Copy());
    // Occurrences of what lies in the part itself become the objects there; others stay
    // occurrences, and check_body refuses one as the first body.
    for (tag_list* list : {&picks.bodies, &picks.edges})
        for (tag_t& t : *list)
            if (const tag_t own = DIEDES_UTILS_OCC_ask_prototype_of_tag(t); IsAtHome(own)) t = own;
    check_body(picks.bodies.front(), weld);

    // The old links must be read before the build replaces the faces; DropUnusedLinks compares
    // them with the new ones at the end.
    const Features links_before = weld ? AskLinks(parms_of<Parms>(weld)->Inputs()) : Features{},
                   links = AskLinks(*picks.faces);
    if (weld) OrderLinks(links, *weld);
    if (weld && picks.faces->IsEmpty()) ForgetConnectedParts(weld->ask_tag()); // a build keeps those that were lost
    weld = &MakeUserDefined(PartAtWork(), picks.bodies, picks.edges, picks.faces, weld);
    if (gets_part) parms_of<Parms>(weld)->SetOriginal(OM::find(DIEDES_UTILS_OCC_ask_prototype_of_tag(source)));
    ModuleRoot::AddWorkingFeatures({&weld, 1},
                                   is_new ? ModuleRoot::Status::newly_created : ModuleRoot::Status::modified);
    if (is_new) Attr::RemoveUserAttributes(picks.bodies.front());
    SetLocked(weld->ask_tag(), Title::weld_type, "User Defined");
    // An edited weld without an id stays without one, and one that has an id passes its present
    // text on.
    if (!picks.design_feature && (is_new || HasId(weld->ask_tag())))
        WELD_attr_assign_id(Kind::user_defined, *weld, AskText(weld->ask_tag(), Title::id));
    m_characteristics->ApplyAttributes({weld->ask_tag()});
    Place(Kind::user_defined, picks.bodies);

    Features members = links;
    // A link to a body that is itself a user-defined weld is left where it is.
    for (FEATURE_RECORD* link : links)
        if (!Weld_UserDefined_AskFeatureofBody(FREC_ask_body_eid(*link))) PlaceLinks({&link, 1});
    members.push_back(weld);
    // An edit keeps its set and exchanges the members, links first and the weld last.
    FEATURE_RECORD& set = is_new ? WELDPT_create_fset(members, Kind::user_defined) : *SetOf(*weld);
    if (!is_new) WELDPT_replace_fset_members(set, members);
    SetObject(set.ask_tag());
    if (picks.design_feature)
        RefreshDesignFeature(CpdGetWeldFeatureObjects(*weld), AskCpdInfoOfWeldCategory(static_cast<int>(m_class9kw)),
                             WhenNone::setUpOccurrence);
    PN_refresh_part_navigator_on_update();
    Update(std::array{weld});
    // Only now do the set and the weld refer to the new links alone.
    DropUnusedLinks(links_before, links, &set);

    if (m_assignWeldPMI)
        Utils::CreatePmiSymbol(*weld);
    else
        Utils::DeletePmiSymbolsOfFeature(*weld);
    return set.ask_tag();
}

// Empty before a set exists; otherwise the members in the order of the set, and the set itself
// last.
std::vector<tag_t> UserDefinedWeldBuilder::GetCommittedObjects() {
    const auto* set = OM::find_as<FEATURE_RECORD>(AskObject());
    if (!set) return {};
    tag_list made = each(FSET_GetAllMembersOfFeatureSet(*set), &FEATURE_RECORD::ask_tag);
    made.push_back(set->ask_tag());
    return made;
}
} // namespace KYR::Weld
