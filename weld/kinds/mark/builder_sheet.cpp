// The reference sheet of a jointmark builder: made from its face sets, or from the faces that old marks lie on.
#include "host/part/refset.h"
#include "host/system/defaults.h"
#include "host/ui/display.h"
#include "weld/base/feature/entities.h"
#include "weld/base/feature/links.h"
#include "weld/base/plates/gathering.h"
#include "weld/base/plates/utilities.h"
#include "weld/base/reconnect/take_faces.h"
#include "weld/kinds/mark/builder.h"
#include "weld/kinds/mark/in_part.h"
#include "weld/kinds/point/queries.h"

namespace KYR::WeldJA {
using namespace Weld;
using B = JointmarkBuilder;

// ---- making it ----------------------------------------------------------------------------------------------------

SheetRequest B::AskedSheet() const {
    // The last field is the number of face sets, not of panels found: three face sets of which one
    // is empty give two panels and a count of 3.
    SheetRequest request{
        {}, JA_WELD_point_reference_sheet_type(m_referenceSheetType), m_distanceTolerance, FaceSets().size()};
    for (const JointmarkFaceSetsBuilder* set : FaceSets())
        if (tag_list faces = SourceFacesOf(*set->GetFaceSelect()); !faces.empty())
            request.panels.push_back(std::move(faces));
    return request;
}

// The sheet of a master stays as it is for now: the builder goes on with one of its own.
void B::MakeSheet() {
    const SheetRequest request = AskedSheet();
    if (request.panels.empty()) ERROR_raise(Fault::no_overlap, "No face set of the marks has any face");
    // A sheet that already answers the request is kept, which spares the rebuild and the update.
    if (Sheet() && IsMadeOf(*Sheet(), request)) return;
    if (OwnsSheet())
        RebuildSheet(*m_sheetFrec, request);
    else {
        // Has to come before SetSheetFrec, because it takes the bodies of m_sheetFrec out of the
        // reference set and so needs the old sheet still in place.
        RestoreDisplay();
        SetSheetFrec(&NewSheet(request, Sheet()));
    }
    UPDATE_do_update();
}

void B::CarryGuidesToSheet() {
    for (JointmarkGuideBuilder* guide : Guides()) {
        // Both facts are read before the curve is dropped in the next step, for afterwards it
        // could no longer be told whether there was one.
        const bool had_curve = guide->GetGuideCurve(),
                   on_edges = guide->GetLocationOption() != GuideLocation::existing_curve;
        guide->SetGuideCurve(nullptr);
        if (had_curve && on_edges) std::ranges::for_each(guide->SectionsInUse(), &SC_section::Clear);
        // A guide on edges gets its curves back if its sections are found again, even when it had
        // none before. A guide along an existing curve is remade only if it had one.
        if (on_edges ? guide->FindSectionsAgain(guide->OldMarks()) : had_curve) guide->CreateGuideCurves();
    }
}

int B::UpdateReferenceSheet(bool faces_modified) {
    // With no face sets nothing is made and the result is still 0, so a caller that needs a sheet
    // must see to it that there is a face set first, as CreateReferenceData does.
    if (faces_modified && FaceSets().empty()) return 0;
    return UNDO_protect("reference sheet", [&]() -> int {
        if (faces_modified) MakeSheet();
        // A suppressed sheet is brought back and updated before its error code and its bodies are
        // asked for.
        if (FEATURE_RECORD* sheet = m_sheetFrec; sheet && sheet->IsSuppressed()) {
            SUP_suppress_feature_list({&sheet, 1}, false);
            UPDATE_do_update();
        }
        // Asked before the availability test, so that a sheet that failed to update reports its
        // own code rather than the general no_overlap.
        if (const int code = Sheet() ? Sheet()->GetCachedUpdateErrorCode() : 0) return code;
        if (!IsReferenceSheetAvailable()) return Fault::no_overlap;
        ShowInReferenceSet();
        if (faces_modified && m_constructionMethod == MarkMethod::guide_curve) CarryGuidesToSheet();
        return 0;
    });
}

void B::DeleteSheetFrec() {
    if (!OwnsSheet()) return;
    UPDATE_log_object_to_delete(m_sheetFrec.tag); // its links go with it
    // The builder falls back on the sheet of its master, or on none. The old sheet is logged for
    // deletion first, while m_sheetFrec still names it.
    SetSheetFrec(Master() ? Master()->GetSheetFrec() : nullptr);
    UPDATE_do_update();
}

// ---- faces of old marks -------------------------------------------------------------------------------------------

// Nothing when the marks disagree on how many panels there are.
std::optional<Panels> B::PanelsUnder(const Features& marks) {
    // Only the first entry of a face set tells whether the panel was found.
    const auto has_face = [](const WELD_ADV_face_set& set) { return set[0].object.tag != 0; };
    std::vector<WELD_ADV_POINT_s> found;
    WeldGathering gathering;
    for (const FEATURE_RECORD* f : marks) found.push_back(gathering.Gather(f->ask_tag()));

    std::optional<std::pair<std::ptrdiff_t, std::size_t>> agreed; // panels found, and panels sought
    for (const WELD_ADV_POINT_s& mark : found) {
        const std::pair count{std::ranges::count_if(mark.face_sets, has_face), mark.face_sets.size()};
        // Marks that found something must agree on both numbers: 2 of 2 and 2 of 3 differ, so the
        // result is nothing. A mark that found no face at all is passed over, unless there is a
        // master, where it ends the search as well.
        if (count.first ? agreed && count != *agreed : Master() != nullptr) return {};
        if (count.first) agreed = count;
    }
    const int named = parms_of<JointmarkElementParms>(marks[0])->GetNumberConnectedParts();
    // At least two panels are allowed for, but never more than were sought: 4 sought and 3 named
    // give 3, 4 sought and 0 named give 2, 1 sought gives 1. If no mark found a face, the last one
    // tells how many were sought, so marks must not be empty.
    Panels panels(std::min<std::size_t>(agreed ? agreed->second : found.back().face_sets.size(), std::max(named, 2)));
    for (const WELD_ADV_POINT_s& mark : found)
        for (std::size_t i = 0; i < std::min(panels.size(), mark.face_sets.size()); ++i) {
            const WELD_ADV_OBJECT_s& face = mark.face_sets[i][0].object;
            if (face.tag && !std::ranges::count(panels[i], face.tag)) panels[i].push_back(face.tag);
            // Stored for a panel without a face too, so that its message can be reported.
            StoreStatusCode(face.code, Utils::BuildCustomErrorMessage(face).value_or(""));
        }
    return panels;
}

int B::SetPanels(const Panels& panels) {
    while (m_faceSetsList->Size() < panels.size()) m_faceSetsList->Add(NewFaceSets()->ask_tag());
    // Read after the list has grown, so that there is a set for each panel. Surplus face sets are
    // neither removed nor emptied.
    const auto sets = FaceSets();
    for (std::size_t i = 0; i < panels.size(); ++i)
        if (!panels[i].empty())
            Utils::ConnectionFinderUpdateCollectorFromFaces(panels[i], {}, sets[i]->GetFaceSelect());
    // An empty panel leaves its face set untouched but makes the whole call report a fault: {a},{}
    // fills the first set and returns panel_not_found. A list without panels returns 0.
    return std::ranges::any_of(panels, &tag_list::empty) ? Fault::panel_not_found : 0;
}

int B::RediscoverFaces(bool use_cached_faces) {
    DeleteStatusCodes();
    const Features marks = Master()          ? Master()->AskElements()
                           : EditedElement() ? Features{EditedElement()}
                                             : GetReuseFrecs();
    if (marks.empty()) return 0;
    // Cached faces serve only a single edited element. With a master or with reused marks the
    // faces are searched for even if use_cached_faces is true.
    if (const auto* alone = Master() ? nullptr : parms_of<JointmarkElementParms>(EditedElement());
        alone && use_cached_faces) {
        alone->LoadConnectedParts();
        if (const Panels cached = alone->GetCachedFaces(); !cached.empty()) return SetPanels(cached);
    }
    // If the marks disagree, SetPanels gets no panels, so the face sets stay as they are and the
    // result is 0.
    return SetPanels(PanelsUnder(marks).value_or(Panels{}));
}

// A row of one, on the edges that the mark remembers.
void B::GuideFromElement() {
    const auto locations = Locations();
    const auto guides = Guides();
    if (locations.empty() || guides.empty() || !IsGuideCurveReferenceAllowed()) return;
    JointmarkGuideBuilder& guide = *guides[0];
    locations[0]->SetGuideBuilder(&guide);
    guide.TakeSettings(locations[0]->GetOnGuide().row);
    // Set after TakeSettings, which brings in the settings of the old row; the other way round
    // they could replace the single point.
    guide.SetSpacingOption(Join::Number);
    guide.SetNumberOfPoints(1);
    FEATURE_RECORD* element = locations[0]->GetElementFrec();
    if (guide.GetLocationOption() == GuideLocation::existing_curve ||
        (element && guide.FindSectionsAgain({&element, 1})))
        guide.CreateGuideCurves();
}

int B::CreateReferenceData() {
    if (Master() || HasSourceMark(m_constructionMethod)) return 0;
    // Without a face set UpdateReferenceSheet would return 0 and make no sheet.
    if (FaceSets().empty()) m_faceSetsList->Add(NewFaceSets()->ask_tag());
    std::vector<std::pair<std::string, int>> said;
    const int code = UNDO_protect("reference data", [&] {
        const int missing = RediscoverFaces(true);
        // The messages are copied into a variable outside the protected step, so that they are at
        // hand after it, whether it succeeds or fails.
        said = GetStatusCodes();
        return missing ? missing : UpdateReferenceSheet(true);
    });
    for (const auto& [message, status] : said) StoreStatusCode(status, message); // they tell why it has failed
    if (!code) GuideFromElement();
    return code;
}

// ---- showing it ---------------------------------------------------------------------------------------------------

// The one through which the work part is seen, if that would hide a sheet.
static tag_t active_model_reference_set() {
    // A value of 1 always counts as hiding, 0 only if the second option is off, and other values
    // never. The used set is then returned only if it is the model reference set of the work part.
    const int contents = PMAN_ask_int("Assemblies_ModelReferenceSetContents");
    const bool hides =
        contents == 1 || (contents == 0 && !PMAN_ask_logical("Assemblies_ModelReferenceSet_IncludeVEXIL"));
    const tag_t used = OCC_ask_ref_set_used(UseAtWork());
    return hides && used == REFSET_ask_model(PartAtWork()) ? used : 0;
}
void B::ShowInReferenceSet() {
    const tag_t used = active_model_reference_set();
    // The membership of one body answers for all of them. Leaving here keeps m_refSet as it was,
    // so RestoreDisplay does not remove bodies that were members already.
    if (!used || OCC_ref_set_member(used, FREC_ask_body_eid(*m_sheetFrec))) return;
    for (const tag_t body : FREC_ask_body_eids(*m_sheetFrec)) OCC_add_to_reference_set(used, body);
    set(m_refSet, used);
}
void B::MoveReferenceSheet() {
    if (!Master() || !Sheet() || UpdateReferenceSheet(false)) return;
    const tag_list bodies = FREC_ask_body_eids(*m_sheetFrec);
    WELD_move_objs_to_work_layer2(bodies);
    for (const tag_t body : bodies) set_at(m_shown, m_shown.size(), body);
}
void B::RestoreDisplay() {
    // Objects may have been deleted since they were noted, so each tag is looked up before use.
    // The lists and m_refSet are emptied at the end, which leaves a second call nothing to undo.
    for (const tag_t t : m_hidden)
        if (OM::find(t)) Join::ObjectVisibility(t, true, true);
    for (const tag_t t : m_shown)
        if (OM::find(t)) WELD_put_objs_in_const_layer2({&t, 1});
    if (m_sheetFrec && OM::find(m_refSet))
        for (const tag_t body : FREC_ask_body_eids(*m_sheetFrec)) OCC_delete_from_ref_set(m_refSet, body);
    set(m_refSet, 0);
    m_hidden.clear();
    m_shown.clear();
}
void B::HighlightSheet(bool on) {
    if (Sheet()) DSS_HILT_highlight_list(Sheet()->GetSheetFaces(), on);
}

// ---- questions ----------------------------------------------------------------------------------------------------

bool B::IsReferenceSheetAvailable() const { return m_sheetFrec && FREC_ask_body_eid(*m_sheetFrec); }
bool B::IsEntityOnReferenceSheet(tag_t t) const {
    return m_sheetFrec && MOD_UI_ask_frec_of_disp_entity(t) == m_sheetFrec.get();
}

Panels B::AskConnectedFaces() const {
    if (Master()) return Master()->AskSheet() ? PanelsOf(*Master()->AskSheet()) : Panels{};
    const auto locations = Locations();
    const auto* first = locations.empty() ? nullptr : parms_of<JointmarkElementParms>(locations[0]->GetElementFrec());
    return first ? first->GetCachedFaces() : Panels{};
}
tag_list B::GetFacesToExclude() const { return in_one(each(FaceSets(), &JointmarkFaceSetsBuilder::GetFacesToExclude)); }

void B::AddMiddleGuides() {
    const tag_list faces = FaceSets().empty() ? tag_list{} : FaceSets()[0]->GetFaceSelect()->AskKyEids();
    if (faces.empty() || !IsReferenceSheetAvailable()) ERROR_raise(Fault::no_overlap);
    // The guides all start from the same point, an end of the first edge of the first face, and
    // each body of the sheet gets a guide of its own.
    const Point3 start = SWEEP_extract_end_pts(weld_modl_ask_face_edges(faces[0]).at(0))[0];
    for (const tag_t body : FREC_ask_body_eids(*m_sheetFrec)) {
        JointmarkGuideBuilder* guide = NewGuide();
        m_guideCurvesList->Add(guide->ask_tag());
        guide->RunAlong(body, start);
    }
}
bool B::IsEntityInOtherGuide(tag_t entity, const JointmarkGuideBuilder* guide) const {
    return guide && std::ranges::any_of(Guides(), [&](const JointmarkGuideBuilder* other) {
               return other != guide && std::ranges::count(other->GetGuideCurves(), entity);
           });
}
tag_t B::CreateTemporaryGuideCurve(GuideLocation location, SC_section* first, SC_section* second, double offset) {
    if (!Sheet() || !first) return 0;
    // Without a second section the first one is used for both sides.
    return OM_ask_object_tag(SectionOf(NewGuideCurves({location, {first, second ? second : first}, offset, true, false},
                                                      *Sheet(), m_distanceTolerance)));
}
B::PlaceOnGuide B::GetGuideCurveFromJointmarkFeature(const FEATURE_RECORD* f, const Point3& p) const {
    const auto* master = parms_of<JointmarkParms>(f);
    PlaceOnGuide best;
    double least = HUGE_VAL;
    for (const auto* guide : master ? master->GetGuideChildrenParms() : std::vector<JointmarkChildGuideParms*>{}) {
        const tag_list curves = guide->GetOutputCurves();
        if (curves.empty()) continue;
        const CurveEvaluator course(curves, m_distanceTolerance);
        const CurveHit hit = course.closest(p);
        // On equal distances the earlier guide wins.
        if (hit.distance >= least) continue;
        least = hit.distance;
        // Replaces the whole result, so a fraction found on a guide farther away does not survive.
        best = {curves[std::size_t(hit.index)]};
        // Only a point within the tolerance gets a fraction. With a tolerance of 0.1 and guides at
        // 0.5 and 0.05, the first gives a curve alone and the second replaces it with curve and
        // fraction; with the first guide alone, the curve is returned without a fraction and the
        // message is logged.
        if (least <= m_distanceTolerance) best.fraction = FractionAt(course, hit);
    }
    if (!best.fraction) ERROR_log("COULD NOT FIND THE GUIDE CURVE FOR THIS POINT");
    return best;
}
} // namespace KYR::WeldJA
