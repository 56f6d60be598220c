// What a user-defined weld does with the bodies that it was given, and what it answers about them.
#include "weld/kinds/derived/user_defined.h"
#include "host/annotation/objects.h"
#include "host/feature/links.h"
#include "host/geometry/curve.h"
#include "host/geometry/faces.h"
#include "host/kernel/topology.h"
#include "host/om/refs.h"
#include "weld/base/commit/steps.h"
#include "weld/base/design/design_feature.h"
#include "weld/base/feature/bodies.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/plates/utilities.h"
#include "weld/base/preferences/defaults.h"
#include "weld/base/reconnect/carry.h"
#include "weld/base/terms/titles.h"
#include "weld/kinds/derived/transform.h"

// Keeps a weld whose body is picked instead of computed: the feature refers to the body, to its
// root edges and to one collector with the faces of the plates. MakeUserDefined fills these three
// and builds; the build passes the body on, WriteAttributes then writes sizes and titles and notes
// whether the body still lies on its plates, and Publish refreshes the design feature. The finder
// of connected parts is answered from the same three fields and puts its result back into the
// collector. When the body is exchanged, copies and attributes have to move to the new one before
// the old one is stripped.
OM_REGISTER(KYR::WeldUDWGroupBodyParms, 9000, KYR::OM::parameters, "KYR::WELD", 5, "WeldUDWGroupBodyParms")

namespace KYR {
using namespace Weld;

const WeldTraits& WeldUDWGroupBodyParms::Traits() const {
    static constexpr WeldTraits traits{.className = "KYR::WeldUDWGroupBodyParms",
                                       .journalName = "QVOpen.Weld.UserDefinedWeld",
                                       .genericName = "USER_DEFINED_WELD",
                                       .namePrefix = "User Defined Weld",
                                       .icon = "linkedbody",
                                       .kind = Kind::user_defined,
                                       .flags = no_copy | no_rollback | multi_body | shows_parent | shows_retained |
                                                alerts_links,
                                       .recordless = "User Defined Weld"};
    return traits;
}

tag_list WeldUDWGroupBodyParms::ask_bodies() const { return OM::tags_of(m_bodies); }
tag_list WeldUDWGroupBodyParms::ask_edges() const { return OM::tags_of(m_evalEdges); }
void WeldUDWGroupBodyParms::set_bodies(tag_span bodies) { set(m_bodies, OM::refs_to(bodies)); }
void WeldUDWGroupBodyParms::set_edges(tag_span edges) { set(m_evalEdges, OM::refs_to(edges)); }
// Attributes, volume and stripping go by this body alone. MakeUserDefined stores just one,
// although the build below can take several. An empty list gives 0, which callers read as no body.
tag_t WeldUDWGroupBodyParms::FirstBody() const { return m_bodies.empty() ? 0 : OM_ask_object_tag(m_bodies[0]); }
tag_list WeldUDWGroupBodyParms::AskShownObjects() const { return FirstBody() ? tag_list{FirstBody()} : tag_list{}; }

// ---- life ---------------------------------------------------------------------------------------------------------

BodyResult WeldUDWGroupBodyParms::appl_create_body(ApplData&) {
    // The list keeps a null for a body that no longer exists, so one lost body stops the build
    // with an error instead of being passed over.
    BV_list solids = each(ask_bodies(), PX_ask_ptag_of_ky_eid);
    if (std::ranges::count(solids, BV_ENTITY_null))
        ERROR_raise(Fault::body_gone,
                    "WeldUI_UserDefined__create_body: A body of " + FREC_ask_displayed_name(*Feature()) + " is gone.");
    FREC_set_tool_bodies(*Feature(), solids);
    return {0, solids.empty() ? BV_ENTITY_null : solids[0]};
}

// The picked faces of each plate. Several plates may lie in one part.
static std::vector<tag_list> plates_of(const SC_collector& picked) {
    // Grouped by part and then by solid: three faces on one body and one on another in the same
    // part, plus one face in a second part, give three plates.
    std::vector<tag_list> plates;
    for (const tag_list& of_part : Utils::GroupByPartFromCollector(&picked))
        for (tag_list& plate : Utils::GroupBy(of_part, ES_solid_ask_body)) plates.push_back(std::move(plate));
    return plates;
}

// A root edge touches the plate with one end alone. Beside the plate's border it has nothing to touch.
static bool leans_away(const tag_list& edges, const tag_list& plate) {
    const tag_list faces = DIEDES_UTILS_OCC_convert_tags(plate);
    const FaceFinder finder(faces);
    return std::ranges::any_of(DIEDES_UTILS_OCC_convert_tags(edges), [&](tag_t edge) {
        // Counts the two ends of an edge. With a limit of 0.1, distances of 0 and 2 give one near
        // and one away, so the edge leans. Two ends that are 2 away do not count, as such an edge
        // may belong to another plate. An end without a foot adds to neither number.
        int near = 0, away = 0;
        const CurveEnds ends = CurveEvaluator(edge).ends();
        for (const Point3& end : {ends.start, ends.end})
            if (const auto feet = finder.feet(end); !feet.empty())
                ++(feet[0].distance * scale_of(edge).to_kernel > FindingTolerance() + fine ? away : near);
        return near && away;
    });
}

int WeldUDWGroupBodyParms::WriteAttributes(FEATURE_RECORD& f) {
    tag_list edges = those(ask_edges(), [](tag_t edge) { return PX_ask_ptag_of_ky_eid(edge) != BV_ENTITY_null; });
    if (const tag_t body = FirstBody()) {
        SetFormattedNumber(f.ask_tag(), Title::segment_length, DIEDES_UTILS_length(edges));
        SetWeldVolume(f.ask_tag(), body);
        for (const char* title : {Title::id, Title::weld_type}) {
            const auto own = Attr::GetUserAttribute(f.ask_tag(), title, Attr::Type::string);
            const auto there = Attr::GetUserAttribute(body, title, Attr::Type::string);
            // The text on the body may be written if there is none, or if it is unlocked and equal
            // to the weld's. With "W12" on the weld, an empty title is filled and an unlocked
            // "W12" becomes locked, while "A7" stays.
            const bool is_free = !there || (!there->desc.locked && there->value == own.value_or(Attr::Attr{}).value);
            if (own && is_free) SetLocked(body, title, own->value); // another text is the user's own
        }
    }
    SetConnectedPartTitles(f, Family::weld, 1, false);
    if (m_connectedObjects) {
        const std::vector<tag_list> plates = plates_of(*m_connectedObjects);
        // Broken links settle the matter before anything is measured. After that come the body as
        // a whole and then the root edges against each plate.
        Utils::NoteOffPlates(f, LinksBroken() || Utils::HasLeftAPlate(FREC_ask_body_eid(f), plates) ||
                                    std::ranges::any_of(plates, std::bind_front(leans_away, edges)));
    }
    return 0;
}

void WeldUDWGroupBodyParms::Publish(FEATURE_RECORD& f) {
    if (!IsCollaborativeDesign()) return;
    ConvertXformsToConnectedToUsageLink();
    RefreshDesignFeature(CpdGetWeldFeatureObjects(f), Get9KWFeatureSpecificMetaData(), WhenNone::leave);
}

// Makes a plain body again of one that was a weld.
static void strip(tag_t body) {
    // The body itself stays. Its name, its connected parts and the weld's titles go at once, and
    // the annotations on it are logged for deletion.
    ES_remove_entity_name(body);
    ForgetConnectedParts(body);
    for (const char* title : {Title::weld_type, Title::id, Title::segment_length, Title::weld_volume})
        Attr::RemoveUserAttribute(body, title);
    for (const auto* annotation : Annot::AskAnnotationsOf({&body, 1}))
        UPDATE_log_object_to_delete(annotation->ask_tag());
}
int WeldUDWGroupBodyParms::DeleteParms(FEATURE_RECORD& f) {
    // The body is asked for before the base class deletes the parms, because the reference to it
    // is kept in them.
    if (const tag_t body = FirstBody()) strip(body);
    return UserDefinedBase::DeleteParms(f);
}

// The body of the copy goes to a feature of its own. It stays the same object, so whatever refers to it goes on doing
// that: labels, and copies of the copy.
FEATURE_PARMS& WeldUDWGroupBodyParms::Carried(Carry& carry) {
    FEATURE_RECORD& copy = carry.Copy();
    const tag_t body = FREC_ask_body_eid(copy);
    if (!body) ERROR_raise(Fault::body_gone);
    FEATURE_RECORD& maker = CM_create_frec(*OM::create<BREP_PARMS>(copy.ask_part()));
    BREF* host = BREF_ask_bref_of_eidbody(body);
    // Body and maker have to name each other: the BREF gets its new maker, and the maker takes the
    // BREF into its list. After that the maker is put in with the copy.
    host->SetMaker(&maker);
    FREC_replace_brefs(maker, {host});
    FREC_insert_feature_no_checking(copy, std::array{&maker});

    std::vector<SC_entity> edges;
    for (const tag_t edge : ask_edges())
        if (PX_ask_ptag_of_ky_eid(edge) != BV_ENTITY_null) edges.push_back({edge, 0});
    // The faces of all plates are put into one list, because this kind of weld has a single
    // collector for them.
    tag_list faces = in_one(carry.FindFaces(AskParentFaces().faces));

    auto& parms = *OM::create<WeldUDWGroupBodyParms>(copy.ask_part());
    parms.set_bodies({&body, 1});
    parms.set_edges(carry.Edges(edges, {&body, 1}));
    SC_collector* const joined = // its body does without plates
        faces.empty() ? SC_collectorFactory::object(copy.ask_part()) : carry.Collector(faces, Utils::LinkMethod::none);
    if (faces.empty()) joined->SetMultiComponent(true); // as the builder makes it, so that the weld says what it lacks
    parms.SetSelectConnectParts(joined);
    return parms;
}

// ---- the parts that it joins --------------------------------------------------------------------------------------

bool WeldUDWGroupBodyParms::LinksBroken() {
    const SC_collector* faces = m_connectedObjects;
    if (!faces) return false;
    // Having no collector is not a break. An empty collector is one only if it is multi-component,
    // which is why Carried sets that mark on the empty collector it makes.
    if (AreInputsBroken(Inputs()) || faces->IsAnyParentDeleted()) return true;
    return faces->IsMultiComponent() &&
           (faces->IsEmpty() || std::ranges::any_of(faces->AskAllXforms(), XFORM_is_xform_dumb));
}

// A component stands there once for each face that was picked in it.
static PartOccurrences components_of(const SC_collector& faces) {
    PartOccurrences out{{}, false};
    for (const auto& [face, xform] : faces.AskEntities()) {
        // A face without an xform has no component to name and is passed over. One whose xform
        // leads to no component sets the missing mark.
        if (!xform) continue;
        if (const tag_t component = ComponentThrough(xform, face))
            out.occurrences.push_back(component);
        else
            out.missing = true;
    }
    return out;
}
PartOccurrences WeldUDWGroupBodyParms::AskPartOccurrences() {
    PartOccurrences out = m_connectedObjects ? components_of(*m_connectedObjects) : PartOccurrences{{}, false};
    out.missing = out.missing || LinksBroken();
    return out;
}
ConnectedParts WeldUDWGroupBodyParms::AskConnectedParts() const {
    const SC_collector* faces = m_connectedObjects;
    if (!faces) return {};
    // If even one rule has no xform, some faces are not reached through a component, so the bodies
    // are counted instead of the occurrences.
    if (!faces->IsMultiComponent() || std::ranges::count(faces->AskRules(), 0u, &SC_rule::xform))
        return EachAlone(WELD_ask_bodies_from_collectors(Inputs().faces).bodies);
    const PartOccurrences found = components_of(*faces);
    // One lost component or broken input gives an empty answer, not a shorter list that would look
    // complete.
    return found.missing || AreInputsBroken(Inputs()) ? ConnectedParts{} : EachAlone(found.occurrences);
}

void WeldUDWGroupBodyParms::AskExtractXformsCascade(tag_list& xforms) {
    DIEDES_GENERIC_BODY_PARMS::AskExtractXformsCascade(xforms);
    if (!IsCollaborativeDesign() || !Feature()) return;
    for (const auto& body : m_bodies) {
        const auto* maker = FREC_ask_root_frec_of_body(BREF_ask_bref_of_eidbody(body.tag));
        if (const tag_t xform = maker ? VEXIL_ask_link_xform(*maker) : 0) xforms.push_back(xform);
    }
    if (m_connectedObjects)
        for (const tag_t xform : m_connectedObjects->AskAllXforms()) xforms.push_back(xform);
}

// ---- answers to the finder of connected parts ---------------------------------------------------------------------

static Utils::BoxFrame mean_box(tag_span bodies) {
    std::vector<Utils::BoxFrame> boxes;
    for (const tag_t body : bodies)
        if (const auto box = Utils::AskBoundingBox(body)) boxes.push_back(*box);
    Utils::BoxFrame mean;
    if (boxes.empty()) return mean;
    const double share = 1.0 / static_cast<double>(boxes.size());
    // The axes are set to zero before the shares are added, or the default ones would count as a
    // further box. For two boxes the share is 0.5, so centres at x = 0 and x = 4 give 2.
    mean.orientation = {{}, {}, {}};
    for (const auto& [centre, orientation] : boxes) {
        mean.centre = mean.centre + (centre - Point3{}) * share;
        for (const auto axis : {&Matrix3::x, &Matrix3::y, &Matrix3::z})
            mean.orientation.*axis = mean.orientation.*axis + orientation.*axis * share;
    }
    return mean;
}
Point3 WeldUDWGroupBodyParms::GetConnectionFinderCenterLocation() { return mean_box(ask_bodies()).centre; }
WeldFrame WeldUDWGroupBodyParms::GetConnectionFinderWeldMatrix() { return {0, mean_box(ask_bodies()).orientation}; }

// The edges run along the root, so the faces on either side of them lie on the plates.
std::vector<tag_list> WeldUDWGroupBodyParms::AskBaseFaces(tag_t) {
    std::vector<tag_list> sides(2);
    for (const tag_t t : ask_edges()) {
        const BV_ENTITY_t edge = PX_ask_ptag_of_ky_eid(t);
        const BV_list faces = edge == BV_ENTITY_null ? BV_list{} : BV_EDGE_ask_faces(edge);
        // An edge that is gone, or that does not have exactly two faces, tells nothing about
        // sides. Both lists therefore grow together, and the test of the first one below covers
        // the second.
        if (faces.size() != 2) continue;
        for (const std::size_t side : {0, 1}) sides[side].push_back(pxlook(faces[side]));
    }
    return sides[0].empty() ? std::vector<tag_list>{} : sides;
}
FaceSets WeldUDWGroupBodyParms::AskParentFaces() {
    if (!m_connectedObjects || m_connectedObjects->IsEmpty()) return {};
    FaceSets out{plates_of(*m_connectedObjects), {}};
    // Empty sets stand for plates that cannot be shown, and at least one is added. One plate found
    // under three rules gives three sets, two of them empty; two plates under one rule also give
    // three.
    if (LinksBroken() || m_connectedObjects->IsAnyParentNotLoaded())
        out.faces.resize(std::max(out.faces.size() + 1, m_connectedObjects->AskRules().size())); // without faces: gone
    out.edges.resize(out.faces.size());
    return out;
}
tag_list WeldUDWGroupBodyParms::UpdateFromConnectedFaceFinder(const FaceSets& found, bool) {
    if (!m_connectedObjects) SetSelectConnectParts(SC_collectorFactory::object(ask_part()));
    // The finder's sets are merged, and plates_of divides them by body again when they are next
    // asked for.
    tag_list faces = in_one(found.faces);
    m_connectedObjects->PickEach(faces);
    UPDATE_log_object_to_update(Feature()->ask_tag());
    if (ChecksumInfo* info = GetChecksumInfo()) info->Reset(); // an edit approves what it makes
    return {};
}
} // namespace KYR

// ---- for the builder and other libraries --------------------------------------------------------------------------

using namespace KYR;

bool WELD_is_user_defined(const FEATURE_RECORD* f) {
    if (!f) ERROR_raise(Fault::wrong_parameters, "Invalid arguments.");
    return parms_of<WeldUDWGroupBodyParms>(f);
}

// Copies know their parent by its body.
static void lead_copies_to(tag_t body, const FEATURE_RECORD& weld) {
    // Reaches copies in loaded parts only, and just the direct ones: a copy of a copy has another
    // parent. The match goes through the old body, so this has to run before the weld refers to
    // the new one.
    for (const tag_t part : PART_ask_all_loaded())
        for (const FEATURE_RECORD* f : FREC_ask_all_frecs_of_part(part))
            if (const auto* copy = parms_of<Transform>(f); copy && copy->GetWeldFrec() == &weld) {
                SC_collector& picked = *copy->Read().collector;
                std::vector<SC_rule> rules = picked.AskRules();
                // The new body replaces the seeds of the first rule, and the rest of that rule is
                // kept. The collector must have at least one rule.
                rules.front().seeds = {body};
                picked.ReplaceRules(rules);
                UPDATE_log_object_to_update(f->ask_tag());
            }
}

static void change_body(FEATURE_RECORD& weld, tag_t old, tag_t body) {
    if (FEATURE_RECORD* maker = MOD_UI_ask_frec_of_disp_entity(body)) Weld::OrderLinks({&maker, 1}, weld);
    // If the old body is already gone, there are no attributes to take over and nothing to strip.
    // Otherwise the attributes are copied before strip removes them.
    if (!OM::find(old)) return;
    lead_copies_to(body, weld);
    Attr::CopyUserAttributes(old, body, true);
    strip(old);
    if (Weld::GetDesignFeature(weld.ask_tag())) UPDATE_log_object_to_delete(old); // it was copied for the weld
}

int Weld_UserDefined_CreateFeature(tag_t part, tag_span bodies, tag_span edges, SC_collector* faces,
                                   FEATURE_RECORD*& weld) {
    // An error raised inside comes back as a code. weld is assigned after MakeUserDefined has
    // returned, so a failure leaves it as it was, and so does an empty list of bodies.
    return ERROR_as_code([&] {
        if (!bodies.empty()) weld = &Weld::MakeUserDefined(part, bodies, edges, faces, weld);
    });
}
FEATURE_RECORD& Weld::MakeUserDefined(tag_t part, tag_span bodies, tag_span edges, SC_collector* faces,
                                      FEATURE_RECORD* weld) {
    if (weld && !WELD_is_user_defined(weld)) ERROR_raise(Fault::wrong_parameters);
    // Covers everything up to undo.keep(). An error on the way skips that call, and the scope then
    // takes the changes back.
    UNDO_scope undo("user-defined weld");
    FEATURE_RECORD& f = weld ? *weld : CM_create_frec(*OM::create<WeldUDWGroupBodyParms>(part), part);
    auto& parms = *parms_of<WeldUDWGroupBodyParms>(&f);
    // Runs while the parms still hold the old body, because change_body finds the copies through
    // it. bodies must not be empty here; Weld_UserDefined_CreateFeature sees to that for its
    // callers.
    if (const tag_t old = Weld_UserDefined_AskBodyOfFeature(f.ask_tag()); weld && old != bodies.front())
        change_body(f, old, bodies.front());
    // The former collector goes unless the same one is handed in again, as an edit may do.
    if (const SC_collector* old = parms.GetSelectConnectParts(); old && old != faces)
        UPDATE_log_object_to_delete(old->ask_tag());
    parms.set_bodies(bodies.first(1));
    parms.set_edges(edges);
    parms.SetSelectConnectParts(faces);
    if (ChecksumInfo* info = parms.GetChecksumInfo()) info->Reset(); // an edit approves what it makes
    if (weld)
        FREC_rebuild(f);
    else
        FREC_first_build(f);
    undo.keep();
    return f;
}

tag_t Weld_UserDefined_AskBodyOfFeature(tag_t feature) {
    const auto* parms = parms_of<WeldUDWGroupBodyParms>(OM::find_as<FEATURE_RECORD>(feature));
    return first_of(parms ? parms->ask_bodies() : tag_list{});
}
FEATURE_RECORD* Weld_UserDefined_AskFeatureofBody(tag_t body) {
    FEATURE_RECORD* f = ES_solid_is_a_solid_body(body) ? Weld::WeldOf(body) : nullptr;
    // A transform of a user-defined weld is accepted too, so the result need not be one that
    // WELD_is_user_defined confirms.
    return parms_of<WeldUDWGroupBodyParms>(f) || Weld::Transform::IsUserDefinedTransform(f) ? f : nullptr;
}
