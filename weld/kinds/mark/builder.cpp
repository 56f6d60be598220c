// A jointmark builder is set up for new marks or from old ones, checks what it is given, and is given up.
#include "weld/kinds/mark/builder.h"
#include "host/annotation/user_symbol.h"
#include "host/part/entity_form.h"
#include "host/system/defaults.h"
#include "host/ui/display.h"
#include "weld/base/commit/steps.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/kinds/mark/in_part.h"
#include "weld/kinds/mark/location.h"
#include "weld/kinds/mark/orientation.h"
#include "weld/kinds/mark/queries.h"
#include "weld/kinds/point/queries.h"
#include <fmt/ranges.h>

// Fills a jointmark builder with the data of new or existing marks, then checks that data and
// gives it up again. set_up makes empty selections, lists and expressions, loads the common
// settings from a master or from a lone element, and then turns the edited elements into
// locations. Face sets, guides and locations are held in lists by tag and read back through typed
// accessors, which the checks use. The checks return 0 or a fault code, and validate_nothrow runs
// them in a fixed order and stops at the first fault. give_back undoes what the command did to the
// display and to its sheet.
OM_REGISTER_BUILDER(KYR::WeldJA::JointmarkBuilder, 57)
OM_REGISTER(KYR::WeldJA::JointmarkStatusCode, (1u << 31) + 56, KYR::OM::builder_part, "KYR::WeldJA::JointmarkBuilder",
            0)
OM_REGISTER_BUILDER(KYR::WeldJA::JointmarkFaceSetsBuilder, 2)

namespace KYR::WeldJA {
using namespace Weld;
using B = JointmarkBuilder;

// ---- face sets ----------------------------------------------------------------------------------------------------

void JointmarkFaceSetsBuilder::InitCreate(PART_part* part) {
    init_object(part);
    m_faceSelect = NewCollector();
}
// The set drops a face that is both picked and a source, and sorts by tag: picked 7 and 9 with
// sources 4 and 7 give 4, 7, 9.
tag_list JointmarkFaceSetsBuilder::GetFacesToExclude() const {
    std::set<tag_t> all;
    for (const tag_list& faces : {m_faceSelect->AskKyEids(), SourceFacesOf(*m_faceSelect)})
        all.insert(faces.begin(), faces.end());
    return {all.begin(), all.end()};
}
// Faces are compared by the part of their prototype, so picks in two occurrences of one part count
// as one part. A caller must tell an empty optional from one that holds 0.
std::optional<tag_t> JointmarkFaceSetsBuilder::GetProtoPartOfSelectedFaces() const {
    std::set<tag_t> parts;
    for (const tag_t face : SourceFacesOf(*m_faceSelect))
        parts.insert(PART_ask_part_of_object(DIEDES_UTILS_OCC_ask_prototype_of_tag(face)));
    return parts.size() > 1 ? std::nullopt : std::optional(parts.empty() ? 0 : *parts.begin());
}

// ---- set-up -------------------------------------------------------------------------------------------------------

void B::set_up(FEATURE_RECORD* feature) {
    // A null feature stands for new marks and passes. The test comes before anything is made or
    // loaded.
    if (feature && !IsOwnKind(*feature))
        ERROR_raise(Fault::wrong_parameters, FREC_ask_displayed_name(*feature) + " is no mark of this command");
    WELD_pref_populate_udo_data();

    // These selections, and the lists and expressions after them, must exist before the From
    // methods run, since those add to them or edit them in place.
    for (Selection* s : {&m_selectMirrorObject, &m_selectTranslateObject, &m_selectPointsObject,
                         &m_selectPreviewObjects, &m_reuseFeatures})
        *s = NewSelectionList();
    for (List* l : {&m_faceSetsList, &m_guideCurvesList, &m_pointList}) *l = NewList();
    for (Expression* e : {&m_translateX, &m_translateY, &m_translateZ}) *e = NewExpression("0.0", Unit::length);
    // A default for new marks; FromParms and FromElementOnly replace it with the stored tolerance.
    m_distanceTolerance = scale_of(ask_part()).tol();
    m_masterFrec = Utils::AskJointmarkFrec(feature);
    // True for new marks and for a lone element alike, and CheckSections then passes without
    // looking at the guides.
    m_createSingleFeatures = !m_masterFrec;

    // EditedMarks asks Master(), so this has to follow the assignment of m_masterFrec. The list is
    // empty for new marks.
    const Features elements = EditedMarks();
    m_characteristics = Keep(
        CharacteristicsBuilderFactory::Create(GetOwningPart(), CharacteristicsTypeOf(nullptr), first_of(elements)));
    // A master wins even when a single element of it is edited: the common settings come from the
    // master, while the elements hold just that one mark.
    if (Master())
        FromParms(*Master());
    else if (feature)
        FromElementOnly(*feature);
    // Comes last because FromElements reads the sheet, the guides and the construction method
    // loaded above. It also takes elements[0], so the list must not be empty.
    if (!elements.empty()) FromElements(elements);
}
FEATURE_RECORD* B::EditedElement() const { return Utils::AskJointmarkElementFrec(get_frec()); }
// The single element is asked for first, so editing one mark of a row does not draw in its
// neighbours.
B::Features B::EditedMarks() const {
    if (EditedElement()) return {EditedElement()};
    return Master() ? Master()->AskElements() : Features{};
}

// Null distances change nothing, and a missing component leaves its expression at the 0.0 from
// set_up. The right-hand side is copied, not the value, so a formula stays a formula.
void B::TakeTranslation(const DIEDES_GENERIC_exp_len* distances) {
    for (int i = 0; distances && i < 3; ++i)
        if (const EXP_expression* e = distances->Ask(i)) EXP_edit_exp(*Translation()[std::size_t(i)], e->ask_rhs());
}

void B::FromParms(const JointmarkParms& master) {
    m_algorithmVersion = master.ask_algorithm_version();
    m_distanceTolerance = master.ask_distance_tol();
    // Must be read before the reference below. The master keeps a single reference, which goes to
    // m_plane for mirroring and to m_vector for the other methods.
    m_constructionMethod = master.GetConstructionMethod();
    m_associativity = master.GetAssociativity();
    m_connectPartType = master.GetConnectPart();
    m_orientationMethod = master.GetOrientationMethod();
    m_symbolName = master.GetSymbolName();
    SetSymbol(master.GetSymbol());
    (m_constructionMethod == MarkMethod::mirror ? m_plane : m_vector) = master.GetReference();
    m_translateCsys = master.GetTranslateCsys();
    TakeTranslation(master.GetTranslation());

    LoadConnectedParts(master.Inputs());
    // Set before the panels are gathered: Sheet() reads it, and the cached collectors are added
    // only where there is no sheet.
    m_sheetFrec = master.GetSheetFrec();
    // A copy, so adding the cached collectors leaves the inputs of the master as they are.
    std::vector<SC_collector*> panels = master.Inputs().faces;
    if (const auto* cache = master.GetCachedTagElement(); cache && !Sheet())
        for (const tag_t t : cache->Ask()) panels.push_back(OM::find_as<SC_collector>(t));
    for (const SC_collector* faces : panels) {
        // A null collector still gets a face set, an empty one. The panel keeps its place in the
        // list, and NameLostPlates can see that its faces are gone.
        JointmarkFaceSetsBuilder* set = NewFaceSets();
        if (faces) set->GetFaceSelect()->ReplaceRules(faces->AskRules());
        m_faceSetsList->Add(set->ask_tag());
    }
    // FromElements ties marks to these guides by their stored parameters, so the guides have to be
    // in the list by then.
    for (JointmarkChildGuideParms* stored : master.GetGuideChildrenParms()) {
        JointmarkGuideBuilder* guide = NewGuide();
        guide->FromParms(*stored);
        m_guideCurvesList->Add(guide->ask_tag());
    }
}

// Reached only where no master was found, so the element's own references are read. Plane and Y
// direction are both filled here, whatever the method, unlike in FromParms.
void B::FromElementOnly(FEATURE_RECORD& f) {
    auto& e = *parms_of<JointmarkElementParms>(&f);
    m_distanceTolerance = e.ask_distance_tol();
    m_constructionMethod = e.GetConstructionMethod();
    m_associativity = e.GetUIAssociativity();
    m_connectPartType = e.GetConnectOnlyOnePart();
    m_orientationMethod = e.GetOrientationMethod();
    m_symbolName = e.GetSymbolName();
    SetSymbol(e.GetDefinitionSymbol());
    m_plane = e.GetOwnPlane();
    m_vector = e.GetOwnYdir();
    m_translateCsys = e.GetOwnTranslateCsys();
    TakeTranslation(e.GetOwnTranslation());
    // A fresh guide goes into the list for guide curves and for existing points, but only the
    // former turns on the guide mode.
    m_editingGuideMode = m_constructionMethod == MarkMethod::guide_curve;
    if (m_editingGuideMode || m_constructionMethod == MarkMethod::existing_points)
        m_guideCurvesList->Add(NewGuide()->ask_tag());
}

// The first one tells what all have in common, and the master does not keep.
void B::FromElements(const Features& elements) {
    const auto& first = *parms_of<JointmarkElementParms>(elements[0]);
    // The type that the sheet has now goes before the one stored in the mark.
    const auto sheet_type = Sheet() ? Sheet()->GetReferenceSheetType() : first.GetReferenceSheetType();
    m_referenceSheetType = sheet_type == reference_top ? ReferenceSheetTypes::top : ReferenceSheetTypes::overlap;
    // Three parts give 3 - 2 = 1, which is three, and four give 2, which is four. Other counts,
    // such as 0 or 5, fall back to two.
    m_connectedPanelType = PanelTypeFor(first.GetNumberConnectedParts());
    m_notifyIfParentPointMoved = first.GetNotifyIfParentPointMoved();
    // A csys on the discarded layer still exists but counts as not displayed. The null test must
    // stay in front of the layer query.
    m_displayCsys = first.GetCsys() && ES_ask_entity_layer(first.GetCsys()) != LAYER_discarded;
    m_showThruState = first.GetPoint() && DSS_ATTR_ask_show_through(first.GetPoint());

    const auto guides = Guides();
    std::vector<Location> locations;
    tag_list references;
    for (FEATURE_RECORD* f : elements) {
        // The reference holds only until the next emplace_back, which may move the vector's
        // storage, so it is used within this pass alone.
        Location& l = locations.emplace_back(LocationOf(*f));
        for (JointmarkGuideBuilder* guide : guides)
            if (guide->GetDataBaseItem() == parms_of<JointmarkElementParms>(f)->GetGuideParms()) l.guide = guide;
        references.push_back(l.reference);
    }
    AddLocations(locations, GetSymbol());
    // For guide curves SelectionOfMethod would give the list of points, and the references of the
    // marks would end up there as if picked.
    if (m_constructionMethod != MarkMethod::guide_curve) SelectionOfMethod().Set(references);
    m_projectionDirectionOption = first.GetProjectionDirectionOption(); // only now: they stay where they are
    ComputePrincipalAxis(locations[0].point);
}

// The highlight and the display are undone before the sheet is deleted, and the base class gives
// up its part last.
void B::give_back() {
    HighlightSheet(false);
    RestoreDisplay();
    DeleteSheetFrec();
    Super::give_back();
}

// ---- sub-builders and selections ----------------------------------------------------------------------------------

JointmarkFaceSetsBuilder* B::NewFaceSets() {
    return Keep(OM::Factory<JointmarkFaceSetsBuilder>::Create(GetOwningPart()));
}
JointmarkGuideBuilder* B::NewGuide() { return Keep(OM::Factory<JointmarkGuideBuilder>::Create(*this)); }
// Goes through a virtual method, so a derived builder gets its own type of location here.
JointmarkPointsBuilder* B::NewPoints() { return Keep(CreatePointBuilderWrapper()); }

std::vector<JointmarkFaceSetsBuilder*> B::FaceSets() const {
    return m_faceSetsList->AskObjectsOf<JointmarkFaceSetsBuilder>();
}
std::vector<JointmarkGuideBuilder*> B::Guides() const {
    return m_guideCurvesList->AskObjectsOf<JointmarkGuideBuilder>();
}
std::vector<JointmarkPointsBuilder*> B::Locations() const {
    return m_pointList->AskObjectsOf<JointmarkPointsBuilder>();
}

// Methods other than mirror and translate, guide curves included, share the list of points. The
// list may be changed through the result although the method is const.
SELECT_OBJECT_list& B::SelectionOfMethod() const {
    return *(m_constructionMethod == MarkMethod::mirror      ? m_selectMirrorObject
             : m_constructionMethod == MarkMethod::translate ? m_selectTranslateObject
                                                             : m_selectPointsObject);
}
// Empty for methods without a source mark, and CheckMirrorTranslateData then returns 0 with
// nothing to look at.
tag_list B::Sources() const {
    return HasSourceMark(m_constructionMethod) ? SelectionOfMethod().AskObjects() : tag_list{};
}
tag_list B::GetSelectedReferences() const {
    // Looks through the three selections whatever the method in force. An object selected in two
    // of them comes twice.
    tag_list out;
    for (const Selection& s : {m_selectPointsObject, m_selectMirrorObject, m_selectTranslateObject})
        for (const tag_t t : s->AskObjects())
            if (es0017(t) == EntityForm::point || OM::find_as<FEATURE_RECORD>(t)) out.push_back(t);
    return out;
}

// ---- messages -----------------------------------------------------------------------------------------------------

void B::StoreStatusCode(int code, std::string_view message) {
    // Trimmed before it is compared, so "Lost " and "Lost" under one code make one entry, while
    // the same text under another code makes a second. Code 0 is no message and is dropped.
    const std::pair entry{std::string(STR_trim(message)), code};
    if (!code || std::ranges::count(GetStatusCodes(), entry)) return;
    auto* status = OM::create<JointmarkStatusCode>();
    status->SetStatusMessage(entry.first);
    status->SetStatusCode(code);
    // The index is one past the last entry, so this appends.
    set_at(m_statusCodes, m_statusCodes.size(), status);
}
std::vector<std::pair<std::string, int>> B::GetStatusCodes() const {
    std::vector<std::pair<std::string, int>> out;
    for (const auto& s : m_statusCodes) out.emplace_back(s->GetStatusMessage(), s->GetStatusCode());
    return out;
}
std::vector<std::string> B::GetCreateReferenceDataMessages() const {
    std::vector<std::string> out;
    // Entries differ as pairs but may still read the same, for instance when two codes carry one
    // text, so repeats are dropped again by text.
    for (const auto& [message, code] : GetStatusCodes())
        if (const std::string text = message.empty() ? ERROR_decode(code) : message; !std::ranges::count(out, text))
            out.push_back(text);
    return out;
}
void B::DeleteStatusCodes() {
    // Runs over a copy, so the loop does not depend on what destroying an entry does to the
    // member.
    for (JointmarkStatusCode* s : std::vector(m_statusCodes)) OM::destroy(s);
    set(m_statusCodes, decltype(m_statusCodes){});
}

// ---- symbols ------------------------------------------------------------------------------------------------------

void B::SetSymbol(tag_t curve) {
    // The builder's own symbol, or 0 while it has none, changes nothing.
    if (curve == GetSymbol()) return;
    const tag_t copy = PlacedSymbol(curve, {}, {});
    if (copy && m_symbol) return RM_replace_object_data(m_symbol.tag, copy); // the locations go on showing it
    // Reached when there was no symbol yet or when no copy could be had. In the latter case the
    // old symbol goes and the builder is left without one.
    OM::destroy(m_symbol);
    set(m_symbol, OM::Owned<CURVE>::of(copy));
    if (!copy) return;
    // Only a first symbol gets here; a later one has its data put into the existing object above,
    // which keeps its tag.
    WELD_put_objs_in_const_layer2({&copy, 1});
    RM_set_sleep_state(copy, true);
}
tag_t B::CreateSymbolCurve(const std::string& path, const std::string& name) {
    tag_t curve = 0;
    try {
        curve = CopyUserSymbol(ask_part(), path);
    } catch (const Error::Exception& e) {
        // A failed import becomes a message instead of an exception. Symbol and name have not been
        // touched at this point.
        StoreStatusCode(e.askCode(), e.what());
        return 0;
    }
    SetSymbol(curve);
    SetSymbolName(name);
    // SetSymbol has taken its own copy, so the imported curve is no longer needed. The tag
    // returned is that of the builder's symbol, not of this curve.
    OM::destroy(OM::find(curve));
    return GetSymbol();
}
std::string B::GetSymbolNameForMirror(tag_t object) const { return GetSymbolFromReference(object).name; }

void B::HideSymbolPointDisplayDuringEdit(bool points, bool symbols) {
    // New marks and a mark without a master give an empty list, so nothing is hidden for them.
    for (const FEATURE_RECORD* f : IsEditing() && Master() ? Master()->AskElements() : Features{}) {
        const auto& e = *parms_of<JointmarkElementParms>(f);
        for (const tag_t t : {points ? e.GetPoint() : 0, symbols ? e.GetSymbol() : 0})
            if (t && !ES_is_blanked(t)) {
                // Objects that were blanked before are passed over, so m_hidden names only what
                // was hidden here.
                Join::ObjectVisibility(t, false, false);
                set_at(m_hidden, m_hidden.size(), t);
            }
    }
}

// ---- checks -------------------------------------------------------------------------------------------------------

int B::CheckSections(bool allow_missing) const {
    if (m_constructionMethod != MarkMethod::guide_curve || m_createSingleFeatures || EditedElement()) return 0;
    for (const JointmarkGuideBuilder* guide : Guides())
        if (const int code = guide->CheckSections(allow_missing)) return code;
    return 0;
}

int B::CheckMirrorTranslateData() const {
    for (const tag_t t : Sources()) {
        const SourceMark source = SourceMarkOf(t);
        if (!source) return Fault::source_missing;
        // An image cannot be mirrored again, but it may be translated.
        if (m_constructionMethod == MarkMethod::mirror && source.element->IsMirrored())
            return Fault::mirror_of_an_image;
    }
    return 0;
}
// A mark without one of its plates has no sheet to lie on.
std::string B::NameLostPlates() const {
    const FEATURE_RECORD* mark = first_of(EditedMarks());
    bool any_lost = FaceSets().empty();
    const auto named = mark ? AskConnectedPartTitles(mark->ask_tag()) : std::vector<std::string>{};
    // Starts with every title of the first mark and strikes out those that still have faces. With
    // A and B named and only A found, B is left, and 1 < 2 lets the message name it.
    std::vector<std::string> lost = named;
    for (const JointmarkFaceSetsBuilder* set : FaceSets()) {
        const tag_list faces = SourceFacesOf(*set->GetFaceSelect());
        any_lost = any_lost || faces.empty();
        if (!faces.empty()) std::erase(lost, WELD_ask_conn_string(faces));
    }
    if (!any_lost) return {};
    // If nothing is left, as when two plates share a title, or if no title was struck out, it is
    // unclear which plate is gone, and the message stays general.
    const bool is_known = !lost.empty() && lost.size() < named.size();
    return (is_known ? fmt::format("The plate {}", fmt::join(lost, ", ")) : "A plate") +
           " of the marks is missing: pick a face of another one in its place, or delete them";
}
std::string B::WhatIsWrong(int code) const {
    // CheckYDirection gives no_y_direction for a sheet without faces too, so in an edit both codes
    // lead to the search for a lost plate.
    if (IsEditing() && (code == Fault::no_overlap || code == Fault::no_y_direction)) return NameLostPlates();
    return !IsEditing() && code == Fault::source_missing ? "Only marks can be mirrored and translated here" : "";
}

int B::CheckYDirection() const {
    constexpr double least_angle = 10; // degrees
    if (m_constructionMethod != MarkMethod::points) return 0;
    const tag_list points = m_selectPointsObject->AskObjects();
    const std::optional<Vector3> y = DirectionOf(OM::find(m_vector) ? m_vector.tag : 0);
    const tag_list first =
        Sheet() && !PanelsOf(*Sheet()).empty() ? Sheet()->GetFaceSetInfo().face_sets[0].faces : tag_list{};
    if ((!y && !m_yDirectionOptional) || points.empty()) return Fault::no_y_direction;
    // Has to come before the angles are measured, since a vector without length has none.
    if (y && length(*y) <= 1e-10) return Fault::zero_direction;
    // Without a face there is no normal to compare with, so this is a fault even where the
    // direction is optional.
    if (first.empty()) return Fault::no_y_direction;
    const auto along_normal = [&](tag_t point) {
        const auto below = NearestFace(PlaceOf(point), first);
        // A direction close to the normal leaves hardly anything in the plane of the face. At 6
        // degrees it is refused; at exactly 10 it passes. A point with no face near it does not
        // count against the direction.
        return below && DFM_abs_angle_between_vecs(*y, below->normal) < least_angle;
    };
    // The lambda dereferences y, so y is tested first; a missing optional direction passes. One
    // point along the normal is enough for the fault.
    return y && std::ranges::any_of(points, along_normal) ? Fault::no_y_direction : 0;
}

int B::CheckLocations() const {
    OM::Set targets;
    for (JointmarkPointsBuilder* l : Locations()) {
        if (!l->IsBuilderValid()) return Fault::no_location;
        if (const int code = l->validate_nothrow()) return code;
        FEATURE_RECORD* mapped = l->GetMappingFeatureFrec();
        // A location may always keep the element it already has; only another feature must be
        // allowable.
        if (mapped && mapped != l->GetElementFrec().get() && !IsAllowableAsMappingFeature(mapped))
            return Fault::cannot_be_mapped;
        // Two locations may not take over the same old mark: the second insert fails. Locations
        // without a target are not compared.
        if (l->Target() && !targets.insert(l->Target()->ask_tag())) return Fault::cannot_be_mapped;
    }
    // The loop finds no fault in an empty list, so that case is caught here.
    return m_pointList->Size() ? 0 : Fault::no_location;
}

// A mark that stands alone keeps no sheet, and neither do fixed weld points that have become a row of marks. Their edit
// finds one again, unless the user has done that.
void B::FindMissingSheet() {
    const bool needs_sheet =
        m_constructionMethod == MarkMethod::guide_curve || m_constructionMethod == MarkMethod::points;
    if (!needs_sheet || IsReferenceSheetAvailable()) return;
    // The code is not needed here, since validate_nothrow asks afterwards whether a sheet is
    // available.
    if (Master() && !Sheet()) UpdateReferenceSheet(true);
    const auto* alone = Master() ? nullptr : parms_of<JointmarkElementParms>(EditedElement());
    if (!alone) return;
    const bool has_lost_faces = alone->GetCachedFaces().empty();
    UNDO_protect("reference data", [&] {
        const int code = CreateReferenceData();
        // Where the mark's cached faces are gone, the search may come upon other plates. A sheet
        // on those does not count, and the result becomes no_overlap.
        return !code && has_lost_faces && HasOtherPlates() ? Fault::no_overlap : code;
    });
}
// Than the edited mark names: the next ones that lie there, where its own are gone.
bool B::HasOtherPlates() const {
    // A multiset, because plates may share a title: A with A must differ from A alone. The order
    // of the face sets plays no part. An edited element must exist, as FindMissingSheet makes
    // sure.
    std::multiset<std::string> found;
    for (const JointmarkFaceSetsBuilder* set : FaceSets())
        found.insert(WELD_ask_conn_string(SourceFacesOf(*set->GetFaceSelect())));
    const auto named = AskConnectedPartTitles(EditedElement()->ask_tag());
    return found != std::multiset(named.begin(), named.end());
}

int B::validate_nothrow() {
    // Has to be opened before the search and to last until the return, as the checks below rely on
    // the sheet that was found.
    const UNDO_scope taken_back("missing sheet"); // a commit has found it already
    FindMissingSheet();
    if (const int code = Weld::CheckTolerance(m_distanceTolerance)) return code;
    if (const int code = CheckSections(false)) return code;
    if (const int code = CheckMirrorTranslateData()) return code;
    // Comes before the test for a sheet, so marks at points that have none are reported with
    // no_y_direction rather than no_overlap.
    if (const int code = CheckYDirection()) return code;
    const bool guided = m_constructionMethod == MarkMethod::guide_curve;
    if ((guided || m_constructionMethod == MarkMethod::points) && !IsReferenceSheetAvailable())
        return Fault::no_overlap;
    // The list may hold a guide under another method too, as FromElementOnly adds one for existing
    // points; such guides are not validated.
    for (JointmarkGuideBuilder* guide : Guides())
        if (const int code = guided ? guide->validate_nothrow() : 0) return code;
    return CheckLocations();
}

// ---- as a jointmark has it ----------------------------------------------------------------------------------------

bool B::IsOwnKind(const FEATURE_RECORD& f) const { return WELD_ask_jointmark_master_feature(f.ask_tag()) != 0; }
JointmarkPointsBuilder* B::CreatePointBuilderWrapper() { return OM::Factory<JointmarkPointsBuilder>::Create(*this); }
JointmarkParms* B::NewMasterParms() const { return OM::Factory<JointmarkParms>::Create(); }
JointmarkElementParms* B::NewElementParms() const { return OM::Factory<JointmarkElementParms>::Create(); }
// New and existing marks have the same type here, so the argument plays no part; a derived builder
// may tell them apart.
int B::CharacteristicsTypeOf(const FEATURE_RECORD*) const {
    return static_cast<int>(CharacteristicsType::JointmarkFeature);
}
// The element's own characteristics go first, and those of the mark it is modelled on are taken
// only where it has no element.
tag_t B::CharacteristicsSource(const Location& l) const { return OM_ask_object_tag(l.element ? l.element : l.like); }
MarkLooks B::UsualLooks(const FEATURE_RECORD& f) const {
    // The marker depends on the number of sheets the mark welds, so it is worked out for each
    // feature.
    return {MarkerForSheets(PMAN_ask_string("Weld_JointmarkCustom0_StringMarker"), SheetsWelded(f.ask_tag()))};
}
} // namespace KYR::WeldJA
