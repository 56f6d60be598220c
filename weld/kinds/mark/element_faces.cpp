// The faces and parts that a jointmark element joins: whether they are still there, and taking new ones from the
// finder.
#include "host/feature/links.h"
#include "weld/base/design/queries.h"
#include "weld/base/feature/connected_parts.h"
#include "weld/base/feature/links.h"
#include "weld/base/feature/services.h"
#include "weld/kinds/mark/element.h"
#include "weld/kinds/mark/orientation.h"

namespace KYR::Weld {
// Answers which faces and parts a mark joins, and takes new faces from the finder. Collectors held
// by the mark or its master become lists of faces, and those lists or the mark's transforms lead
// to the connected parts. The tests for broken, missing and retained marks build on the same
// lists. When the finder delivers, the face sets, transforms and number of parts are stored
// together and the feature is logged for update, so the outputs follow in that update and not
// here.
std::vector<SC_collector*> JointmarkElementParms::GetCachedCollectors() const {
    const auto* cache = SharesFacesOfMaster() ? Master()->GetCachedTagElement() : GetOwnCachedFaces();
    return each(cache ? cache->Ask() : tag_list{}, OM::find_as<SC_collector>);
}
bool JointmarkElementParms::SharesFacesOfMaster() const {
    const MarkMethod method = GetConstructionMethod();
    return Master() && (method == MarkMethod::guide_curve || method == MarkMethod::points);
}
// A mark under a master with a sheet uses the sheet's own collectors; otherwise the cached ones
// stand in.
WeldInputs JointmarkElementParms::Inputs() const {
    const auto* sheet = Master() ? parms_of<SheetNewParms>(GetSheetFrec()) : nullptr;
    return {.faces = sheet ? sheet->GetFaceCollectors() : GetCachedCollectors()};
}

// Without its assembly a part knows a face of a panel only as the copy that some link has made.
static tag_t linked_copy(tag_t face, tag_t part) {
    for (const FEATURE_RECORD* f : FREC_ask_all_frecs_of_part(part))
        if (const tag_t copy = VEXIL_map_source_to_link_geom(*f, face)) return copy;
    return 0;
}
// All or nothing: one collector that is null, empty, has a deleted parent or holds a face that
// cannot be shown here empties the whole result. Callers therefore read an empty result as missing
// faces, and AskConnectedParts can take faces[0] of a set unchecked.
std::vector<tag_list> JointmarkElementParms::GetCachedFaces() const {
    std::vector<tag_list> sets;
    for (const SC_collector* c : GetCachedCollectors()) {
        if (!c || c->IsAnyParentDeleted()) return {};
        tag_list& faces = sets.emplace_back();
        for (const SC_entity& e : c->AskEntities()) {
            const tag_t shown = ShownThrough(e.xform, e.entity);
            faces.push_back(shown || !Join::IsSinglePart() ? shown : linked_copy(e.entity, ask_part()));
            if (!faces.back()) return {};
        }
        if (faces.empty()) return {};
    }
    return sets;
}

// ---- connected parts ----------------------------------------------------------------------------------------------

PartOccurrences JointmarkElementParms::PartsOfXforms() const {
    const tag_list xforms = GetXforms();
    // Having no transforms counts as missing for a mirrored mark or one without a master; under a
    // master the link can still tell.
    PartOccurrences out{{}, xforms.empty() && (!Master() || IsMirrored())};
    for (const tag_t x : xforms) {
        const tag_t component = x ? CpdGetPartOccFromXform(x) : 0;
        if (component) out.occurrences.push_back(component);
        // One lost component marks the whole as missing, but the others stay in the list, so
        // LoadConnectedParts still loads them.
        out.missing = out.missing || !component;
    }
    return out;
}
ConnectedParts JointmarkElementParms::AskConnectedParts() const {
    if (GetXforms().empty() && Master()) return Master()->AskPartsAt(GetPoint());
    if (GetXforms().empty()) // in the mark's own part
        return GroupByComponent(
            each(GetCachedFaces(), [](const tag_list& faces) { return ES_solid_ask_body(faces[0]); }));
    const PartOccurrences parts = PartsOfXforms();
    if (parts.missing) return {};
    return SharesFacesOfMaster() ? Master()->AskPartsAt(GetPoint()) : EachAlone(parts.occurrences);
}
void JointmarkElementParms::LoadConnectedParts() const {
    for (const tag_t component : PartsOfXforms().occurrences) WELD_ensure_part_fully_loaded(component);
}

bool JointmarkElementParms::IsBroken() { return !IsMirrored() && (!Master() || Master()->IsBroken()); }
bool JointmarkElementParms::IsXformPilo() { return !IsMirrored() && Master() && Master()->IsXformPilo(); }
// Where no live link tells, the transforms do.
bool JointmarkElementParms::IsMissingParts() {
    if (!IsMirrored() && !IsBroken() && !IsXformPilo()) return false;
    // The component test would call a mark without transforms missing if it is mirrored or has no
    // master, so its faces decide first.
    if (GetXforms().empty()) return GetCachedFaces().empty(); // they lie in the mark's own part
    return PartsOfXforms().missing;
}
bool JointmarkElementParms::IsRetained() {
    if (GetCheckConnectedParts() || IsMirrored() || IsMissingParts() || GetCachedCollectors().empty()) return true;
    const auto said = Feature() ? Feature()->AskDiagnostics() : std::vector<FREC_diagnostic>{};
    return std::ranges::find(said, off_its_faces_alert, &FREC_diagnostic::code) != said.end();
}

SpecificChecksums JointmarkElementParms::AskSpecificChecksums() {
    // A mark at existing points is always watched, one of the points method only if it asks for
    // notice.
    const bool watches = GetConstructionMethod() == MarkMethod::points && GetNotifyIfParentPointMoved();
    if (GetConstructionMethod() != MarkMethod::existing_points && !watches) return {};
    const auto at = LocationOfReference();
    // The values are constant, so a point that stays gone gives the same entry at each call.
    if (!at) return {{{Fault::reference_point_gone, {1, 2, 3, 4}}}, Fault::reference_point_gone};
    return {{{Fault::reference_point_moved, {at->x, at->y, at->z}}}};
}

// ---- the finder ---------------------------------------------------------------------------------------------------

Point3 JointmarkElementParms::GetConnectionFinderCenterLocation() {
    return GetPoint() ? ES_ask_coordinates_of_point(GetPoint()) : Point3{};
}
WeldFrame JointmarkElementParms::GetConnectionFinderWeldMatrix() { // as the faces give it, before it is turned over
    if (!GetCsys()) return {};
    const Matrix3 axes = ES_ask_matrix_values_of_entity(GetCsys());
    // MakeOutputs has passed the reversal on to the output axes, so a reversed mark is turned over
    // once more here.
    return {GetCsys(), GetReverseDirection() ? TurnedOver(axes) : axes};
}
DIEDES_GENERIC_BODY_PARMS::Direction JointmarkElementParms::GetConnectionFinderWeldDirection() {
    return {0, GetConnectionFinderWeldMatrix().axes.z};
}

void JointmarkElementParms::Reorient(const FaceSets& found) {
    const auto below = NearestPanel(ES_ask_coordinates_of_point(GetPoint()), found.faces, ask_distance_tol());
    if (!below) return;
    // The index counts in the order of found.faces. CacheFaceSets stores the same sets, and
    // UpdateLatentFaceBodies later picks its collector by this index, so the orders have to agree.
    SetFaceSetIndexForMatrix(below->index);
    // Just the input axes change, with the old Y as a guide; the output system follows at the next
    // update.
    ES_replace_matrix_of_entity(GetInputCsys(), FrameFromNormal(below->normal, AskInputAxes().y));
}
tag_list JointmarkElementParms::UpdateFromConnectedFaceFinder(const FaceSets& found, bool reorient) {
    // A partial find changes nothing, and a mark that shares its master's faces has none of its
    // own to replace.
    if (!AreAllFound(found) || SharesFacesOfMaster()) return {};
    if (reorient && GetOrientationMethod() == MarkOrientation::surface_normal && GetPoint() && GetInputCsys())
        Reorient(found);
    CacheFaceSets(OwnCachedFaces(), found.faces);
    // Without transforms in the find, the earlier ones stay.
    if (const tag_list xforms = XformsOfFaceSets(found.faces); !xforms.empty()) SetXforms(xforms);
    AcceptConnectedParts(found);
    return {};
}
void JointmarkElementParms::AcceptConnectedParts(const FaceSets& found) {
    SetNumberConnectedParts(static_cast<int>(found.faces.size()));
    SetCheckConnectedParts(false);
    if (ChecksumInfo* info = GetChecksumInfo()) info->Reset(); // what the coming update measures
    UPDATE_log_object_to_update(Feature()->ask_tag());
}

// A check run gets the faces even of a mark that lies badly; otherwise a mirrored mark, one with
// unknown parts or one off its faces gives none. A guided mark without a sheet gives none in
// either case.
OwnFaces JointmarkElementParms::AskOwnFaces(bool check_run) const {
    const bool on_guide_alone = Master() && !GetSheetFrec() && GetConstructionMethod() == MarkMethod::guide_curve;
    // A search would come upon the other sides of the sheets, which moves the row, or upon none behind a thick plate.
    const auto lies_on_them = [this] {
        const Footing footing = AskFooting();
        // A mark that merely lost its hole still lies on its faces, so that doubt does not rule it
        // out.
        return !footing.doubt || footing.is_on_metal;
    };
    const bool lies_well = !IsMirrored() && !GetCheckConnectedParts() && lies_on_them();
    const bool counts = !on_guide_alone && (check_run || lies_well);
    return {.sets = counts ? GetCachedFaces() : std::vector<tag_list>{}, .hidden_counts = check_run};
}
} // namespace KYR::Weld
