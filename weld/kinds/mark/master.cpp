// The master of a jointmark: its guides and elements, its update, and new faces from the finder.
#include "weld/kinds/mark/master.h"
#include "host/geometry/make_curve.h"
#include "host/om/undo.h"
#include "weld/base/commit/placement.h"
#include "weld/base/feature/bodies.h"
#include "weld/base/feature/links.h"
#include "weld/base/plates/utilities.h"
#include "weld/base/preferences/preferences.h"
#include "weld/base/reconnect/take_faces.h"
#include "weld/kinds/mark/element.h"
#include "weld/kinds/point/queries.h"

// Keeps a jointmark together: the guides sit as children in its first module, the elements are
// records attached to its feature, and both draw on one reference sheet. An update lays the guides
// again on that sheet or, for mirrored marks, renews the symbol. Faults of an update are logged
// rather than returned. When the finder brings new faces, the collectors are refilled first, then
// the sheet is rebuilt and adopted, and at last the elements take over the connected parts.
OM_REGISTER(KYR::Weld::JointmarkParms, 1000, KYR::OM::parameters, "KYR::Weld::Jointmark", 3)
OM_REGISTER(KYR::Weld::PointMark, 1000, KYR::OM::parameters, "KYR::Weld::PointMark", 1)

namespace KYR::Weld {
static constexpr WeldTraits jointmark{.className = "KYR::Weld::JointmarkParms",
                                      .journalName = "QVOpen.Weld.Jointmark",
                                      .genericName = "JOINTMARK",
                                      .namePrefix = "Jointmark",
                                      .icon = "weld_joint_mark",
                                      .kind = Kind::jointmark,
                                      .flags = no_copy | no_cut | no_move | no_instance | no_body | not_in_sets,
                                      .typeName = "JOINTMARK",
                                      .recordless = "Jointmark"};
const WeldTraits& JointmarkParms::Traits() const { return jointmark; }
// Starts as a copy of the traits above, so a change to the flags or the kind there holds for this
// class too; only the two names set here differ.
const WeldTraits& PointMark::Traits() const {
    static constexpr WeldTraits traits = [] {
        WeldTraits t = jointmark;
        t.journalName = "QVOpen.Weld.PointMark";
        t.genericName = "WELD_POINTMARK";
        return t;
    }();
    return traits;
}
std::string IconOfMethod(MarkMethod m, const std::string& otherwise) {
    return m == MarkMethod::mirror ? "mirror_sphere" : m == MarkMethod::translate ? "qv_weldpt_translate" : otherwise;
}

// ---- what it stores -----------------------------------------------------------------------------------------------

void JointmarkParms::InitCreate() {
    using enum ItemKind;
    // Items are reached by their number, so the order of these types is part of the stored form.
    // That is why the fifth stays in place, though empty.
    CreateDiedesItems(std::array{Integer, String, Tag, Tag, Tag, Tag, Tag, ExpressionLen, Tag});
    SetNthDiedesItems(5, nullptr); // older releases kept the transforms there
    // The one module that AddGuide and KeepGuides expect at index 0.
    SetModules({OM::create<JointmarkParentGuideParms>()});
    set_angle_tol(TOLER_ask_angular_tol());
}
Tolerances JointmarkParms::AskTolerances() const {
    constexpr int first_with_own_tolerances = 4;
    // Older features go by the tolerances of their part and the present angular one: version 3
    // ignores its own stored values, version 4 uses them.
    if (ask_algorithm_version() >= first_with_own_tolerances) return {ask_distance_tol(), ask_angle_tol()};
    return {scale_of(ask_part()).tol(), TOLER_ask_angular_tol()};
}

// Empty as long as there is no feature. Several methods below let the first element speak for the
// whole row.
std::vector<FEATURE_RECORD*> JointmarkParms::AskElements() const {
    return those(Feature() ? Feature()->AskAttached() : std::vector<FEATURE_RECORD*>{},
                 [](const FEATURE_RECORD* f) { return JointmarkElementParms::IsJointmarkElement(f); });
}
std::vector<JointmarkChildGuideParms*> JointmarkParms::GetGuideChildrenParms() const {
    std::vector<JointmarkChildGuideParms*> out;
    for (const auto& parent : GetModules())
        for (const auto& child : parent->GetChildren())
            if (auto* guide = OM::find_as<JointmarkChildGuideParms>(child.tag)) out.push_back(guide);
    return out;
}
JointmarkChildGuideParms& JointmarkParms::AddGuide() {
    auto* guide = OM::Factory<JointmarkChildGuideParms>::Create();
    // The new guide belongs to the first module. The list of children is taken out, extended and
    // set again.
    DIEDES_GEN_PARENT_MOD_PARMS& parent = *at(GetModules(), 0);
    auto children = parent.GetChildren();
    children.emplace_back(guide);
    parent.SetChildren(std::move(children));
    return *guide;
}
void JointmarkParms::KeepGuides(std::span<JointmarkChildGuideParms* const> kept) {
    // Guides that are dropped have to be discarded before the list is replaced, since they are
    // found through that list.
    for (JointmarkChildGuideParms* guide : GetGuideChildrenParms())
        if (!std::ranges::count(kept, guide)) guide->Discard();
    at(GetModules(), 0)->SetChildren({kept.begin(), kept.end()});
}
// Only marks along a guide curve have outputs. For the other methods the list is empty, even if
// guides are stored.
tag_list JointmarkParms::GetOutputs() const {
    if (GetConstructionMethod() != MarkMethod::guide_curve) return {};
    return in_one(each(GetGuideChildrenParms(), &JointmarkChildGuideParms::GetOutputCurves));
}

// ---- questions ----------------------------------------------------------------------------------------------------

WeldInputs JointmarkParms::Inputs() const {
    return {.faces = AskSheet() ? AskSheet()->GetFaceCollectors() : std::vector<SC_collector*>{}};
}
// The row may go on from one plate to the next.
static tag_t nearest_of(const tag_list& bodies, tag_t mark) {
    // Distances are measured only when there is a choice and a mark to measure from; otherwise the
    // first body stands for the face set.
    if (bodies.size() < 2 || !mark) return first_of(bodies);
    return *std::ranges::min_element(bodies, {}, [mark](tag_t body) {
        const auto gap = s392(DIEDES_UTILS_OCC_ask_occ_of_tag(mark), body);
        // A body without a measurable distance counts as infinitely far, so it is chosen only if
        // none can be measured.
        return gap ? gap->distance : HUGE_VAL;
    });
}
ConnectedParts JointmarkParms::AskPartsAt(tag_t mark) const { // one body for each face set
    tag_list bodies;
    // Each collector is asked on its own. Asked together, they would give one body for the whole
    // joint instead of one for each face set.
    for (SC_collector* faces : Inputs().faces)
        bodies.push_back(nearest_of(WELD_ask_bodies_from_collectors({&faces, 1}, {.placeholder = false}).bodies, mark));
    return GroupByComponent(bodies);
}
tag_list JointmarkParms::AskBodyIds() const {
    // The symbols of the elements stand in for bodies here.
    return each(AskElements(), [](const FEATURE_RECORD* f) { return parms_of<JointmarkElementParms>(f)->GetSymbol(); });
}
tag_list JointmarkParms::AskProxyObjects(const Filter& accepts) const {
    return in_one(each(AskElements(), [&](const FEATURE_RECORD* f) {
        return parms_of<JointmarkElementParms>(f)->AskProxyObjects(accepts);
    }));
}
// A master without a sheet counts as broken as well.
bool JointmarkParms::LinksBroken() { return !AskSheet() || AskSheet()->IsBroken(); }
tag_t JointmarkParms::AskOwningBody() { return first_of(GetOutputs()); }
DIEDES_GENERIC_BODY_PARMS::Exps JointmarkParms::appl_ask_exps(FEATURE_RECORD&) {
    Exps out;
    for (const auto& module : GetModules()) DIEDES_NODE_ask_exps(*module, "", "", "Guide", out.list);
    return out;
}

// ---- the update ---------------------------------------------------------------------------------------------------

// The guides of a master list their elements, but it is the elements that rest on it.
int JointmarkParms::GetParents(FEATURE_RECORD& f, int flag, OM::Set& parents) {
    OM::Set all, own;
    const int code = Super::GetParents(f, flag, all);
    // The parents are gathered in a set of their own first, so that only what this call found is
    // filtered. An element left among them would rest on the master and be its parent at once.
    for (const JointmarkChildGuideParms* guide : GetGuideChildrenParms())
        for (const FEATURE_RECORD* element : guide->GetElementFrecs()) own.insert(element->ask_tag());
    for (const tag_t parent : all)
        if (!own.contains(parent)) parents.insert(parent);
    return code;
}
int JointmarkParms::GetRMChildrenFMIUniqueData(FEATURE_RECORD&, OM::Set& children) {
    for (const tag_t curve : GetOutputs()) children.insert(curve);
    return 0;
}

// A guide that cannot be laid again stays as it was, and so do the marks on it: the update goes on.
int JointmarkParms::ApplyFeature(FEATURE_RECORD& f, BuildMode mode) {
    // With a failed sheet there is nothing sound to lay guides on. The code is logged on this
    // feature, and guides and symbol stay untouched.
    if (const int code = AskSheet() ? AskSheet()->GetCachedUpdateErrorCode() : 0) {
        FREC_log_diagnostic(f, code);
        return 0;
    }
    // The work runs under undo protection, and what goes wrong inside comes back as a code. A
    // guide that cannot be laid is no such failure: it is logged, and the loop goes on to the
    // next.
    const int code = UNDO_protect("jointmark", [&] {
        if (GetConstructionMethod() == MarkMethod::guide_curve && AskSheet())
            for (JointmarkChildGuideParms* guide : GetGuideChildrenParms())
                if (!guide->CreateGuideCurves(*AskSheet(), AskTolerances())) FREC_log_diagnostic(f, Fault::no_location);
        if (GetConstructionMethod() == MarkMethod::mirror && mode == BuildMode::update) CreateMirrorReference();
        return 0;
    });
    // A creation hands its error to the caller. In the other modes it becomes a diagnostic, and
    // the feature reports success.
    if (!code || mode == BuildMode::create) return code;
    FREC_log_diagnostic(f, code);
    return 0;
}

// Mirrored marks show the symbol that their sources have now.
void JointmarkParms::CreateMirrorReference() {
    const auto elements = AskElements();
    // Marks that are not associative keep the symbol they have.
    if (!GetAssociativity() || elements.empty()) return;
    tag_t symbol = GetSymbolFromReference(parms_of<JointmarkElementParms>(elements[0])->GetReference()).curve;
    if (!symbol || symbol == GetSymbol()) return;
    // The symbol has to lie in the part of the mark, so one from elsewhere is copied and the copy
    // is used.
    if (PART_ask_part_of_object(symbol) != ask_part()) {
        symbol = GEN_BVTPAD_curve_copy_asleep(symbol);
        WELD_put_objs_in_const_layer2({&symbol, 1});
    }
    ReplaceSymbol(symbol);
}
void JointmarkParms::ReplaceSymbol(tag_t now) {
    const auto* symbol = OM::find(GetSymbol());
    // The new symbol is set before the old one is tested, or the reference held here would still
    // count as a use. An old symbol that something else refers to is kept.
    SetSymbol(now);
    if (symbol && !UPDATE_is_in_use(*symbol, {})) UPDATE_log_object_to_delete(symbol->ask_tag());
}

int JointmarkParms::DeleteLinks(FEATURE_RECORD& f, bool unlink, OM::Set& deleting) {
    const auto goes = [&deleting](const FEATURE_RECORD* element) { return deleting.contains(element->ask_tag()); };
    // The master goes with its last element: of three, two being deleted leave it, all three take
    // it along. The test for an empty list is needed because all_of is true for nothing, and a
    // master without elements would be deleted too.
    if (const auto elements = AskElements(); !elements.empty() && std::ranges::all_of(elements, goes))
        deleting.insert(f.ask_tag());
    return Super::DeleteLinks(f, unlink, deleting);
}
int JointmarkParms::DeleteFeatParmsFMIUniqueData(FEATURE_RECORD&) {
    // Zero lets go of the symbol, which is deleted if nothing else uses it.
    ReplaceSymbol(0);
    SetXforms({});
    return 0;
}
int JointmarkParms::PostLoad(FEATURE_RECORD&) {
    if (const tag_t symbol = GetSymbol()) WELD_put_objs_in_const_layer2({&symbol, 1});
    // The way back from an element to its guide is set up again from the lists that the guides
    // hold.
    for (JointmarkChildGuideParms* guide : GetGuideChildrenParms())
        for (const FEATURE_RECORD* f : guide->GetElementFrecs())
            if (auto* element = parms_of<JointmarkElementParms>(f)) element->SetGuideParms(guide);
    return 0;
}
void JointmarkParms::fixup_xfered_object(FEATURE_PARMS&) {
    // Transforms and cached faces are emptied, not converted, when the object is transferred.
    SetXforms({});
    UpdateCachedFacesObject(CachedFaces(), {});
}

// ---- new faces ----------------------------------------------------------------------------------------------------

void JointmarkParms::AdoptSheet(FEATURE_RECORD& sheet) {
    FEATURE_RECORD* moved = &sheet;
    // The master reads the sheet in its update, so a sheet that is younger is moved before it. The
    // links of the faces follow in the next step, as they must come before the place that the
    // sheet has by then.
    if (sheet.time_stamp() > Feature()->time_stamp()) FREC_insert_feature_no_checking(*Feature(), {&moved, 1});
    for (const SC_collector* faces : parms_of<SheetNewParms>(&sheet)->GetFaceCollectors())
        if (faces) OrderLinks(AskLinks(*faces), sheet);
    WELD_put_objs_in_const_layer2(FREC_ask_body_eids(sheet));
    Feature()->Attach(sheet);
    SetSheetFrec(&sheet);
    // Each element holds its own reference to the sheet, which has to change together with that of
    // the master.
    for (const FEATURE_RECORD* f : AskElements()) parms_of<JointmarkElementParms>(f)->SetSheetFrec(&sheet);
}

void JointmarkParms::RebuildSheet(const std::vector<SC_collector*>& collectors) {
    WELDSHEETNEW_appl_data_s d;
    d.distance_tol = ask_distance_tol();
    d.allow_minimal_body = true;
    // No collector may be null here; UpdateFromConnectedFaceFinder fills the gaps beforehand.
    for (const SC_collector* c : collectors) d.collectors.push_back(c->ask_tag());
    if (AskSheet()) d.ref_sheet_type = AskSheet()->GetReferenceSheetType();
    // The type that the first element asks for wins over that of the present sheet, unless it is
    // reference_none.
    if (const auto elements = AskElements(); !elements.empty())
        if (const auto type = parms_of<JointmarkElementParms>(elements[0])->GetReferenceSheetType();
            type != reference_none)
            d.ref_sheet_type = type;

    FEATURE_RECORD* sheet = GetSheetFrec();
    // An existing sheet is edited in place, so its record stays the same for whatever refers to
    // it. Only a master without one gets a new record.
    if (AskSheet())
        FREC_edit(*sheet, d);
    else
        sheet = &FREC_create(SheetNewParms::ThisClass(), d);
    AdoptSheet(*sheet);
}

tag_list JointmarkParms::UpdateFromConnectedFaceFinder(const FaceSets& found, bool) {
    // Nothing is touched unless all faces were found. Marks made from source marks are left out,
    // too.
    if (!AreAllFound(found) || HasSourceMark(GetConstructionMethod())) return {};
    std::vector<SC_collector*> collectors = Inputs().faces;
    // The links in use are noted before a collector changes. Those still in use afterwards are
    // struck out, and the rest is returned: with A, B and C before and B and D after, that is A
    // and C.
    OM::Set old_links;
    for (const SC_collector* c : collectors)
        for (const FEATURE_RECORD* link : c ? AskLinks(*c) : std::vector<FEATURE_RECORD*>{})
            old_links.insert(link->ask_tag());
    // There is one collector for each face set. Surplus ones drop out, and their links stay among
    // the old ones; added places are null until the loop below fills them.
    collectors.resize(found.faces.size());

    // New links are made with regard to the sheet if there is one, else to the master.
    const Utils::LinkOptions links{Utils::LinkMethod::faces, WELD_ask_pref_construction_layer(),
                                   AskSheet() ? GetSheetFrec() : Feature()};
    for (std::size_t i = 0; i < collectors.size(); ++i) {
        if (!collectors[i]) collectors[i] = SC_collectorFactory::object(ask_part());
        Utils::ConnectionFinderUpdateCollectorFromFaceSets(Utils::GroupByPart(found.faces[i]), links, collectors[i]);
        for (const FEATURE_RECORD* link : AskLinks(*collectors[i])) old_links.erase(link->ask_tag());
    }
    RebuildSheet(collectors);

    CacheFaceSets(CachedFaces(), found.faces);
    // An empty list of transforms does not wipe out the stored ones.
    if (const tag_list xforms = XformsOfFaceSets(found.faces); !xforms.empty()) SetXforms(xforms);
    UPDATE_log_object_to_update(Feature()->ask_tag());
    // Comes after the rebuilding, when the elements already refer to the new sheet.
    for (const FEATURE_RECORD* f : AskElements()) parms_of<JointmarkElementParms>(f)->AcceptConnectedParts(found);
    return {old_links.begin(), old_links.end()};
}
} // namespace KYR::Weld
