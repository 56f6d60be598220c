// Gives the welds of the tree their faces as far as that is sure, and tells what has become of each.
#include "host/feature/fset.h"
#include "host/feature/links.h"
#include "host/feature/notes.h"
#include "host/part/entity_form.h"
#include "host/part/in_part.h"
#include "host/pdm/contents.h"
#include "weld/base/feature/entities.h"
#include "weld/base/feature/search.h"
#include "weld/base/plates/gathering.h"
#include "weld/base/plates/inventory.h"
#include "weld/base/plates/utilities.h"
#include "weld/base/plates/weld_queries.h"
#include "weld/base/reconnect/covers_panel.h"
#include "weld/base/reconnect/in_segments.h"
#include "weld/base/reconnect/moves_onto_plates.h"
#include "weld/base/sheet/faults.h"
#include "weld/base/terms/faults.h"
#include "weld/base/terms/titles.h"
#include "weld/kinds/derived/faults.h"
#include "weld/tools/finder/builder.h"
#include "weld/tools/finder/own_panel.h"

namespace KYR::WeldJA {
using B = ConnectedFaceFinderBuilder;
using namespace Weld;

namespace {

Point3 place_of(const FEATURE_RECORD& weld) { return CenterInDisplayedPart(weld.ask_tag(), weld.ask_tag()); }
bool is_in_one_place(const FEATURE_RECORD& weld) {
    return Is(parms_of<WeldParms>(&weld)->Kind(), Trait::point | Trait::aid | Trait::mark);
}

// A trim point lies on an edge, and a pin in the middle of its hole.
double way_off(const FEATURE_RECORD& weld, const std::vector<PlateOfWeld>& plates) {
    const auto& parms = *parms_of<WeldParms>(&weld);
    const Point3 place = place_of(weld);
    double least = HUGE_VAL;
    const auto reach = [&](tag_t object) {
        if (const auto way = MIN_point_object(parms.AskPlaceOnSheet(object, place), object))
            least = std::min(least, way->distance);
    };
    for (const PlateOfWeld& plate : plates)
        for (const tag_t face : plate.faces)
            if (es0017(face) == EntityForm::edge && parms.GetEdgesFromFaces({}).empty())
                return 0; // it has not taken the opening that was found
            else if (const auto in = parms.AskPlaceInOpening(face, place))
                return Utils::HasLeftItsOpening(*in) ? std::hypot(in->beside, in->along) * scale_of(face).to_part : 0;
            else if (Is(parms.Kind(), Trait::at_border))
                std::ranges::for_each(weld_modl_ask_face_edges(face), reach);
            else
                reach(face);
    return least < HUGE_VAL && least > scale_of(CONTEXT_ask_root_part()).tol() ? least : 0;
}

// A plate that has left another one is as far from the weld as from that.
void find_lost_plate(const FEATURE_RECORD& weld, WeldOutcome& out) {
    tag_list found;
    for (const PlateOfWeld& plate : out.plates)
        for (const tag_t face : plate.faces) found.push_back(ES_solid_ask_body(face));
    const tag_t left = found.empty() ? DIEDES_UTILS_OCC_ask_occ_of_tag(FREC_ask_body_eid(weld)) : found[0];
    for (const tag_t plate : JoinedPlates(weld.ask_tag(), 0)) {
        if (std::ranges::count(found, plate)) continue;
        const auto way = is_in_one_place(weld) ? MIN_point_object(place_of(weld), plate) : s392(left, plate);
        if (!way) continue;
        out.lost_plate = plate;
        out.away = way->distance;
        return;
    }
}

// Of what the finder gives no faces. Joints and surface welds follow the plates that they have.
std::optional<WeldOutcome> outcome_of_follower(FEATURE_RECORD& weld, bool accept_doubts) {
    const tag_t t = weld.ask_tag();
    if (!PDM_is_shown_whole(t))
        return Attr::HasUserAttribute(t, Title::id) ? std::optional<WeldOutcome>({t, Outcome::ReachesBeyondPart})
                                                    : std::nullopt;
    if (!Is(parms_of<WeldParms>(&weld)->Kind(), Trait::seen_as_curve)) return {};
    const bool is_doubted = !TakeOwnPanelAgain(weld, accept_doubts);
    HasMissingConnectedParts(t, true, true);
    if (accept_doubts && !NamesItsParts(t)) {
        UPDATE_log_object_to_update(t);
        UPDATE_do_update();
    }
    const bool is_missing = parms_of<WeldParms>(&weld)->IsMissingParts() || HasMissingConnectedParts(t, false);
    WeldOutcome out{t, weld.IsSuppressed()              ? Outcome::Suppressed
                       : is_doubted                     ? Outcome::LeftForReview
                       : is_missing                     ? Outcome::PlateMissing
                       : !weld.AskDiagnostics().empty() ? Outcome::LeftForReview
                                                        : Outcome::FollowsItsPlates};
    const bool has_no_place = // on the panel that it was told to take
        accept_doubts && out.verdict == Outcome::LeftForReview && parms_of<CoversPanel>(&weld);
    out.has_lost_place = out.verdict == Outcome::PlateMissing || has_no_place;
    return out;
}

bool fits_its_panel(const FEATURE_RECORD* weld) {
    auto* cover = parms_of<CoversPanel>(weld);
    if (!cover) return true;
    const InPartOf own(weld);
    try {
        return cover->FitsItsPanel();
    } catch (const Error::Exception&) { // it keeps its old form
        ERROR_acknowledge();
        return true;
    }
}

// Since somebody approved it, or its plates have: there may be more to weld beside it now.
bool has_changed(const WeldNode& node) {
    FEATURE_RECORD* const weld = node.GetWeldObject();
    const auto* parms = parms_of<DIEDES_GENERIC_BODY_PARMS>(weld);
    return Utils::ConnectionFinderIsSolidBodyWeld(weld->ask_tag()) &&
           ((parms->GetChecksumInfo() && parms->GetChecksumInfo()->GetAlertFlag()) ||
            !LiesOnItsOwnPicks({{}, weld, node.CollectSets(), true}));
}

// A measurement, a nut or a stud belongs where its sheet is now, or ends now: the finder would not look for it there.
bool goes_with_its_sheet(const FEATURE_RECORD& weld) {
    const auto* parms = parms_of<WeldParms>(&weld);
    if (!parms || !parms_of<MovesOntoPlates>(&weld)) return false;
    return Is(parms->Kind(), Trait::fastener) || (Is(parms->Kind(), Trait::aid) && !Is(parms->Kind(), Trait::locator));
}

// Another weld was in the way of some: it has gone on with its own plate since, or does so now.
bool build_again_what_failed(const tag_list& welds) {
    const auto ask_failed = [&welds] {
        tag_list failed = welds;
        std::erase_if(failed, [](tag_t t) {
            const auto* weld = OM::find_as<FEATURE_RECORD>(t);
            return !weld || !weld->AskLastError();
        });
        return failed;
    };
    std::size_t last = welds.size() + 1;
    for (tag_list failed = ask_failed(); !failed.empty() && failed.size() < last; failed = ask_failed()) {
        last = failed.size();
        for (const tag_t t : failed) UPDATE_log_object_to_update(t);
        UPDATE_do_update();
    }
    return last <= welds.size();
}

// The first edit takes away what a whole row has too much.
bool lay_out_rows_anew(const tag_list& welds) {
    bool any = false;
    for (const tag_t t : welds) {
        const auto* weld = OM::find_as<FEATURE_RECORD>(t);
        if (!parms_of<InSegments>(weld) ||
            !std::ranges::count(weld->AskDiagnostics(), Fault::no_room_for_segment, &FREC_diagnostic::code))
            continue;
        const auto row = parms_of<DIEDES_GENERIC_BODY_PARMS>(weld)->AskConnectionFinderSiblingMembers();
        try {
            parms_of<InSegments>(row.empty() ? weld : row[0])->LayOutAnew(); // which stays
            any = true;
        } catch (const Error::Exception&) { // its note stays
            ERROR_acknowledge();
        }
    }
    return any;
}

// One that has kept its faces has other sizes on them now.
void approve_shape(const FEATURE_RECORD* weld) {
    const auto* parms = parms_of<DIEDES_GENERIC_BODY_PARMS>(weld);
    ChecksumInfo* info = parms ? parms->GetChecksumInfo() : nullptr;
    if (!info || !info->GetAlertFlag()) return;
    info->Reset();
    UPDATE_log_object_to_update(weld->ask_tag());
}

// A layer that has kept its faces is saved, but its new outline is not approved with that.
bool awaits_approval(const FEATURE_RECORD& weld) {
    const InPartOf own(weld);
    const SpecificChecksums known = parms_of<WeldParms>(&weld)->AskSpecificChecksums();
    return std::ranges::any_of(weld.AskDiagnostics(), [&known](const FREC_diagnostic& note) {
        return note.code == known.shapeAlert ||
               std::ranges::count(known.lists, note.code, &SpecificChecksums::List::alert) > 0;
    });
}

std::string why_refused(const WeldNode& node, const std::vector<FinderFailure>& refused) {
    for (const FinderFailure& f : refused)
        if (std::ranges::count(f.nodes, node.ask_tag())) return f.text;
    return {};
}
WeldOutcome outcome_of(const WeldNode& node, bool was_saved, const std::string& refusal) {
    const FEATURE_RECORD& weld = *node.GetWeldObject();
    WeldOutcome out{.weld = weld.ask_tag(), .due_depth = parms_of<WeldParms>(&weld)->AskDueDepth()};
    for (const CollectorNode* plate : node.ChildrenOf<CollectorNode>()) out.plates.push_back({plate->AskObjects()});
    out.has_lost_place = !refusal.empty(); // on its own plates it cannot be built any more
    if (out.has_lost_place) out.doubts.push_back(refusal);
    for (const FREC_diagnostic& note : weld.AskDiagnostics()) {
        if (note.level != FREC_level::information && note.text != refusal) out.doubts.push_back(note.text);
        const bool is_off = note.code == Fault::off_its_faces && Is(parms_of<WeldParms>(&weld)->Kind(), Trait::point);
        const bool is_left_behind = note.code == Fault::parent_weld_missing; // a copy, which follows nothing any more
        out.has_lost_place = out.has_lost_place || note.level == FREC_level::failure || is_off || is_left_behind;
    }
    const bool is_missing = std::ranges::any_of(out.plates, &tag_list::empty, &PlateOfWeld::faces);
    const bool lacks_file = is_missing && VEXIL_lacks_file(*node.GetWeldObject());
    out.has_lost_place = !weld.IsSuppressed() && !lacks_file && (is_missing || out.has_lost_place);
    out.verdict = weld.IsSuppressed()               ? Outcome::Suppressed
                  : lacks_file                      ? Outcome::FileMissing
                  : is_missing                      ? Outcome::PlateMissing
                  : was_saved && out.doubts.empty() ? Outcome::Saved
                                                    : Outcome::LeftForReview;
    out.awaits_consent =
        out.verdict == Outcome::LeftForReview && !out.has_lost_place && (!was_saved || awaits_approval(weld));
    if (out.verdict == Outcome::PlateMissing)
        find_lost_plate(weld, out);
    else if (!is_missing && is_in_one_place(weld))
        out.off = way_off(weld, out.plates);
    out.goes_with_its_sheet =
        goes_with_its_sheet(weld) || (out.off && Is(parms_of<WeldParms>(&weld)->Kind(), Trait::aid));
    return out;
}

// A planned point that is in doubt may belong elsewhere. Datums and measurements keep to their panel wherever that is.
void move_onto_plates(const WeldNode& node, WeldOutcome& out) {
    const FEATURE_RECORD& weld = *node.GetWeldObject();
    auto* own = parms_of<MovesOntoPlates>(&weld);
    const bool may_move = out.verdict == Outcome::Saved || Is(parms_of<WeldParms>(&weld)->Kind(), Trait::aid);
    if (!own || !out.off || !may_move) return;
    tag_list picked;
    for (const PlateOfWeld& plate : out.plates) std::ranges::copy(plate.faces, std::back_inserter(picked));
    {
        const InPartOf working(weld);
        own->MoveOnto(picked);
    }
    out = outcome_of(node, true, {});
}
} // namespace

std::vector<WeldOutcome> B::Reconnect(bool accept_doubts, bool onto_plates) {
    const bool has_built = build_again_what_failed(m_given), has_other_rows = lay_out_rows_anew(m_given);
    std::map<tag_t, Point3> before;
    for (const tag_t t : m_given)
        if (auto* weld = OM::find_as<FEATURE_RECORD>(t); onto_plates && parms_of<MovesOntoPlates>(weld)) {
            before[t] = place_of(*weld);
            if (!goes_with_its_sheet(*weld)) continue;
            const InPartOf working(*weld);
            parms_of<MovesOntoPlates>(weld)->MoveOnto({});
        }
    for (const tag_t t : m_given)
        if (!fits_its_panel(OM::find_as<FEATURE_RECORD>(t))) UPDATE_log_object_to_update(t);
    UPDATE_do_update();
    const auto way_of = [&before](tag_t t) { return distance(before[t], place_of(*OM::find_as<FEATURE_RECORD>(t))); };
    if (has_built || has_other_rows ||
        std::ranges::any_of(before, [&](const auto& known) { return way_of(known.first) > 0; }))
        AnalyseGiven();

    SetListFeatureSet(false); // the spots of one set may lie on different sheets now
    ConnectionFinderBuilder& tree = *m_connectionFinder;
    const auto node_of = [&tree](tag_t weld) {
        const auto* node = dynamic_cast<const WeldNode*>(tree.FindNodeByQvTag(weld));
        return node && !node->GetChildren().empty() ? node : nullptr;
    };
    OM::Set changed;
    for (const tag_t t : m_given)
        if (const WeldNode* node = node_of(t); node && has_changed(*node)) changed.insert(t);
    tree.SetFilter(accept_doubts ? FinderFilter::All : FinderFilter::Passed);
    tree.SaveAllTree();
    const std::vector<FinderFailure> refused = SaveWhatFits();
    if (accept_doubts) {
        for (const tag_t t : m_given)
            if (tree.HasSaved(t)) approve_shape(OM::find_as<FEATURE_RECORD>(t));
        UPDATE_do_update();
    }

    std::vector<WeldOutcome> all, others;
    std::vector<FEATURE_RECORD*> welds;
    for (const tag_t t : m_given) {
        auto* weld = OM::find_as<FEATURE_RECORD>(t); // links may have gone
        if (!parms_of<WeldParms>(weld) || FSET_frec_is_a_group(weld)) continue;
        if (const WeldNode* node = node_of(t)) {
            all.push_back(outcome_of(*node, tree.HasSaved(t), why_refused(*node, refused)));
            if (onto_plates) move_onto_plates(*node, all.back());
            if (before.contains(t)) all.back().moved = way_of(t);
            welds.push_back(weld);
        } else if (const auto follower = outcome_of_follower(*weld, accept_doubts))
            others.push_back(*follower);
    }
    FREC_diagnostics notes = FREC_ask_notes(welds);
    for (WeldOutcome& o : all) {
        const bool leaves_rest = std::ranges::any_of(notes[o.weld], [](const FREC_diagnostic& n) { // with room for more
            return n.level == FREC_level::information && n.code != Fault::plate_too_narrow;
        });
        o.joint_has_changed = o.verdict != Outcome::PlateMissing && (changed.contains(o.weld) || leaves_rest);
    }
    all.insert(all.end(), others.begin(), others.end());
    for (const WeldOutcome& o : all)
        if (o.verdict == Outcome::Saved || o.verdict == Outcome::FollowsItsPlates)
            approve_shape(OM::find_as<FEATURE_RECORD>(o.weld));
    UPDATE_do_update();
    return all;
}
} // namespace KYR::WeldJA
