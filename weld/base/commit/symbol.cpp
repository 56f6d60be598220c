// Attaches weld symbols to welds, one each, and takes them away.
#include "weld/base/commit/symbol.h"
#include "host/annotation/preferences.h"
#include "host/weld/weldsym.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/feature/services.h"

namespace KYR::Weld::Utils {
using Annot::LeaderDefinition;

// Also the one whose body is suppressed, or went with its segment.
static std::vector<Annot::Weld*> pmi_symbols(const FEATURE_RECORD& weld) {
    // The feature's own tag joins its bodies and curves, because a symbol made here refers to the
    // weld as well as to its anchor.
    std::vector<tag_t> objects = AskWeldObjectsOfFeature(&weld);
    objects.push_back(weld.ask_tag());
    return those(Annot::AskSymbolsOf(objects), [](const Annot::Weld* s) { return s->IsPmi() && s->IsWeldSymbol(); });
}

// Ends in the middle of a curve, or of the first face of a body.
static LeaderDefinition leader_to(tag_t anchor) {
    const int arrowhead = ANN_GBL_preferences().arrowheadType;
    const std::vector<tag_t> faces = ES_solid_ask_faces(anchor);
    // An anchor without faces is taken for a curve: of its start, middle and end points, index 1
    // is the middle.
    if (faces.empty()) return {anchor, DFM_ask_start_mid_end_pts(anchor)[1], arrowhead};
    const Point3 middle = BVP_FACE_GetMidFaceNormal(PX_ask_ptag_of_ky_eid(faces[0])).point;
    // The middle of the face has to be scaled to the part, whereas that of a curve is used as it
    // comes.
    return {faces[0], middle * scale_of(anchor).to_part, arrowhead};
}

// A single symbol that is not retained is edited in place and keeps its tag. With a retained one,
// or with two or more, all the old ones are logged for deletion and one new symbol is made.
tag_t CreatePmiSymbol(FEATURE_RECORD& weld) {
    const std::vector<tag_t> objects = AskWeldObjectsOfFeature(&weld);
    // Without an anchor the old symbols are neither changed nor deleted.
    if (objects.empty()) return 0;
    const tag_t anchor = objects[0];
    const std::vector<Annot::Weld*> old = pmi_symbols(weld);
    if (old.size() == 1 && !old[0]->IsRetained()) {
        // The data are read whole and only four fields replaced, so that the rest goes back as it
        // was.
        Annot::SymbolData data = old[0]->Ask(); // its leader stays where the user may have put it
        data.weld = weld.ask_tag();
        data.anchor = anchor;
        data.spaceFactor = Annot::AskSpaceFactor(weld.ask_part());
        data.associated = {anchor};
        old[0]->Edit(data);
        return old[0]->ask_tag();
    }
    for (const Annot::Weld* s : old) UPDATE_log_object_to_delete(s->ask_tag());
    // The new symbol has its origin where its leader ends, since no earlier position is carried
    // over from the old ones.
    const LeaderDefinition leader = leader_to(anchor);
    const auto plane = static_cast<Annot::PlaneMethod>(ConvertPmiPlanePreferencetoWeld());
    return Annot::CreateWeldSymbol(weld.ask_part(), {.weld = weld.ask_tag(),
                                                     .anchor = anchor,
                                                     .isPmi = true,
                                                     .spaceFactor = Annot::AskSpaceFactor(weld.ask_part()),
                                                     .leaders = {leader},
                                                     .associated = {anchor},
                                                     .origin = leader.point,
                                                     .plane = Annot::PlaneOf(plane),
                                                     .style = Annot::DefaultStyle(weld.ask_part())});
}

// If there are several symbols for the moment, this is the first one found.
tag_t AskPmiSymbol(const FEATURE_RECORD& weld) { return OM_ask_object_tag(first_of(pmi_symbols(weld))); }
bool HasPmiSymbol(const FEATURE_RECORD& weld) { return AskPmiSymbol(weld); }
void DeletePmiSymbolsOfFeature(FEATURE_RECORD& weld) {
    // All symbols found are logged, also surplus ones, but they exist until an update carries out
    // the deletion.
    for (const Annot::Weld* s : pmi_symbols(weld)) UPDATE_log_object_to_delete(s->ask_tag());
}
} // namespace KYR::Weld::Utils

std::vector<tag_t> Weld_QueryPmiSymbols(std::span<const tag_t> objects) {
    std::vector<tag_t> out;
    // A symbol counts only if it is associated with one of the given objects themselves, which
    // pmi_symbols does not ask for. One that is attached to two of them is still added once, as
    // any_of stops at the first match.
    for (const KYR::Annot::Weld* s : KYR::Annot::AskSymbolsOf(objects))
        if (s->IsPmi() && s->IsWeldSymbol() &&
            std::ranges::any_of(objects, [s](tag_t t) { return s->IsAssociatedWith(t); }))
            out.push_back(s->ask_tag());
    return out;
}
bool WeldAnnotation_IsWeldLabel(tag_t t) {
    // An object of another type gives null here and so counts as no weld label.
    const auto* label = KYR::OM::find_as<KYR::Annot::LabelObject>(t);
    return label && label->Ask().context == KYR::Annot::Context::weld;
}
