// What a groove weld tells the finder of connected faces, and how it and its other segments take the plates that were
// found.
#include "host/feature/earlier.h"
#include "host/feature/links.h"
#include "host/feature/populate.h"
#include "host/kernel/measure.h"
#include "weld/base/commit/skip_welds.h"
#include "weld/base/feature/bodies.h"
#include "weld/base/feature/connected_parts.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/feature/links.h"
#include "weld/base/preferences/preferences.h"
#include "weld/base/reconnect/finder_update.h"
#include "weld/kinds/groove/builder.h"
#include "weld/kinds/groove/create.h"
#include "weld/kinds/groove/feature.h"
#include "weld/kinds/groove/links.h"
#include "weld/kinds/groove/solid.h"

using namespace KYR;
using namespace KYR::Weld;
using P = WeldGrooveBCParms;

// While either side has no faces yet, nothing counts as broken.
bool P::LinksBroken() {
    const WeldInputs picked = Inputs();
    return picked.faces[0] && picked.faces[1] && (AreInputsBroken(picked) || AreSourceFilesMissing(picked));
}
ConnectedParts P::AskConnectedParts() const {
    return GroupByComponent(WELD_ask_bodies_from_collectors(Inputs().faces, {.sort = Family::weld}).bodies);
}
PartOccurrences P::AskPartOccurrences() { return Weld::AskPartOccurrences(AskLinkXforms(Inputs())); }

// The face of a linked body stands for that of the component.
FaceSets P::AskParentFaces() {
    FaceSets sets = GrooveBase::AskParentFaces();
    // The tags are exchanged in place, so order and number of the faces stay; one without a source
    // stands for itself.
    for (tag_list& faces : sets.faces)
        for (tag_t& face : faces)
            if (const tag_t source = Groove::SourceOf<EXTRBDY_feature_parms>(face)) face = source;
    return sets;
}

// AskBaseFaces() asks this too, so that the walls it hands out fit the way in which the plates are
// then sought.
int P::GetConnectionFinderUseFaces() { return IsFoundByFlanks(GWELD_shape(GetShape())); }
WeldFrame P::GetConnectionFinderWeldMatrix() {
    const BV_ENTITY_t body = PX_ask_ptag_of_ky_eid(AskOwningBody());
    return body == BV_ENTITY_null ? WeldFrame{} : WeldFrame{0, BV_TOPOL_find_nabox(body).axes};
}

// The walls of each side; where the plates are found by their edges, also the top.
std::vector<std::vector<tag_t>> P::AskBaseFaces(tag_t body) {
    using namespace Groove;
    if (!body) return {};
    const bool flanks = GetConnectionFinderUseFaces();
    const std::vector<int> wanted = flanks ? std::vector{int(Flank::first), int(Flank::second)}
                                           : std::vector{int(Face::first_wall), int(Face::second_wall), int(Face::top)};
    std::vector<tag_list> out(wanted.size());
    for (const tag_t face : ES_solid_ask_faces(body)) {
        const int number = FREF_ask_face_label_of_fref(face).value_or(FaceLabel{}).number;
        // Labels of flanks are below 100, those of other faces carry their stretch in the
        // hundreds: 201 is the first wall of the second stretch and goes into the first list,
        // while a bare 1 is taken only when flanks are wanted.
        if (const auto list = std::ranges::find(wanted, number % 100); list != wanted.end() && flanks == (number < 100))
            out[list - wanted.begin()].push_back(face);
    }
    // It is all or nothing: a body that lacks one of the wanted kinds gives no lists, so a caller
    // can rely on their order, first side, second side, then top.
    return std::ranges::any_of(out, &tag_list::empty) ? std::vector<tag_list>{} : out;
}
std::vector<FEATURE_RECORD*> P::AskConnectionFinderSiblingMembers() {
    return Feature() ? SetMembers<P>(*Feature()) : std::vector<FEATURE_RECORD*>{};
}

static void store(GWELD_appl_data_s& r) {
    // Only when the items are stored without an error is the feature logged for an update.
    if (const int code = parms_of<P>(r.frec)->populate_parms(r.frec, r, Populate::items_only)) ERROR_raise(code);
    UPDATE_log_object_to_update(r.frec->ask_tag());
}

void P::LayOutAnew() { EditUnchanged<WeldJA::WeldGrooveBuilder>(*Feature()); }

std::vector<tag_t> P::UpdateFromConnectedFaceFinder(const FaceSets& found, bool) {
    FEATURE_RECORD* f = Feature();
    if (!f) return {};
    const std::vector<FEATURE_RECORD*> segments = AskConnectionFinderSiblingMembers();
    // Both records are read before the changes of the segments are taken back. The way of linking
    // comes from the segment that cuts, which need not be this one.
    GWELD_appl_data_s r = ReadGroove(*f);
    const GWELD_appl_data_s cutting = ReadGroove(*CuttingSegment(f));
    for (FEATURE_RECORD* segment : segments) FREC_take_back_changes(*segment); // its picked edges are there again
    // The help points are worked out before the face sets are rebuilt, and set again afterwards
    // from those same places. Turning this order round would take them from the new faces.
    GWELD_evaluate_help_points(r);
    const FinderChange change =
        RebuildFaceSets(*f, Inputs(), found, Groove::LinkMethodFor(cutting), WELD_ask_pref_weld_object_layer());
    for (GWELD_data_set_s* set : {&r.first_set, &r.second_set}) GWELD_set_help_point(*set, set->help_point);
    store(r);
    for (FEATURE_RECORD* segment : segments) {
        if (segment == f) continue;
        GWELD_appl_data_s other = ReadGroove(*segment);
        // Only the two plates are handed on; section, lengths and sequence number stay those of
        // each segment. The sets now name the same objects as this weld's, so CopyPicks() has to
        // come between here and the storing.
        other.first_set = r.first_set;
        other.second_set = r.second_set;
        Groove::CopyPicks(other);
        store(other);
    }
    // This comes last, when this weld and its other segments have been stored with the new plates.
    return FinishFinderUpdate(*f, change, GWELD_is_a_GrooveWeld_frec);
}
