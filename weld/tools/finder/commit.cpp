// The order of a commit: all welds get their faces, one update builds them, then the links go that nobody needs now.
#include "weld/tools/finder/commit.h"
#include "host/feature/bref.h"
#include "host/feature/notes.h"
#include "host/part/in_part.h"
#include "host/system/abort/abort.h"
#include "weld/base/design/design_feature.h"
#include "weld/base/exits/dialog_library.h"
#include "weld/base/feature/connected_parts.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/feature/sources.h"
#include "weld/base/plates/records.h"
#include "weld/base/reconnect/ends_at_plates.h"
#include "weld/kinds/point/feature.h"
#include "weld/kinds/point/queries.h"
#include "weld/tools/finder/faults.h"
#include "weld/tools/finder/weld_points.h"
#include <map>

namespace KYR::Weld {
// Saves what the finder has found. SaveWelds has a Saving write the features, then the weld
// points, and then finish. Features first gathers marks under their masters and segments that
// bring the same faces, so that these are written once. A step that fails is noted and the others
// go on, so one commit can tell of several failures. Finish runs the common update, and only if
// nothing has failed does it remove empty sets and links that have become unused. The functions
// before Saving delete welds and decide whether a weld still lies on its picks.
std::vector<FEATURE_RECORD*> WeldsOf(const FEATURE_RECORD& f) {
    auto* const self = OM::find_as<FEATURE_RECORD>(f.ask_tag());
    std::vector<FEATURE_RECORD*> welds =
        FSET_frec_is_a_group(self) ? FSET_GetAllMembersOfFeatureSet(f) : f.AskAttached();
    std::erase_if(welds, [](const FEATURE_RECORD* m) { return !WELD_IsAWeldFeature(m); });
    return welds.empty() && WELD_IsAWeldFeature(self) ? std::vector{self} : welds;
}

// In a collaborative design each weld has a part of its own, and is built there at once.
template <class F> static UpdateResult in_part_of(const FEATURE_RECORD& weld, F&& change) {
    // Asked before InPartOf is made, because the comparison is with the part at work until then.
    // The update for a weld elsewhere runs while own is still alive; otherwise the result is empty
    // and the update is left to the caller.
    const bool is_elsewhere = IsCollaborativeDesign() && weld.ask_part() != PartAtWork();
    const InPartOf own(weld);
    change();
    return is_elsewhere ? UPDATE_do_update() : UpdateResult{};
}

// Of a set those of its welds: they would stay in the design with nothing to show.
static bool delete_design_features(const FEATURE_RECORD& f) {
    // False tells DeleteWelds that no published feature was logged, and that it has to log the
    // weld itself.
    if (!IsCollaborativeDesign()) return false;
    bool any = false;
    for (const FEATURE_RECORD* weld : WeldsOf(f))
        if (auto* published = OM::find_as<Part::PdmDesignFeature>(GetDesignFeature(weld->ask_tag()))) {
            published->LogForDeletion();
            any = true;
        }
    return any;
}

void DeleteWelds(std::span<FEATURE_RECORD* const> welds) {
    const std::vector<OM::Ref<FEATURE_RECORD>> all(welds.begin(), welds.end()); // one may take another along
    for (const auto& weld : all) {
        if (!weld) continue;
        if (!delete_design_features(*weld)) in_part_of(*weld, [&] { UPDATE_log_object_to_delete(weld.tag); });
        ABORT_stop_if_asked();
    }
    if (!all.empty()) UPDATE_do_update();
}

// Gives the same object under that use of its component which shares a subset with the weld, so
// that tags can be compared. An object in no component, or in one that no subset owns, comes back
// unchanged, and so does one for which no such use lies in the same place.
tag_t BesideWeld(const FEATURE_RECORD* weld, tag_t object) {
    const tag_t component = OCC_ask_part_occurrence(object);
    if (!weld || !component || !GetOwningSubsetInstance(component)) return object;
    std::set<const Assy::Subset::SubsetInstance*> own;
    // A use that no subset owns puts a null into the set, and then a use of the component without
    // a subset matches as well.
    for (const tag_t use : OCC_ask_part_occs_in_part(CONTEXT_ask_root_part(), weld->ask_part()))
        own.insert(GetOwningSubsetInstance(use));
    const tag_list uses = OCC_ask_uses_in_place(component);
    const auto use = std::ranges::find_if(uses, [&](tag_t t) { return own.contains(GetOwningSubsetInstance(t)); });
    return use == uses.end() ? object : OCC_establish_occurrence(*use, OCC_ask_prototype_of_occ(object));
}

// A bevel may have taken away the whole face that was picked, and lies in its place.
static bool has_cut(const WeldToSave& save, tag_t face) {
    std::vector<FEATURE_RECORD*> row =
        parms_of<DIEDES_GENERIC_BODY_PARMS>(save.weld)->AskConnectionFinderSiblingMembers();
    row.push_back(save.weld);
    const auto makers = FREF_ask_makers(DIEDES_UTILS_OCC_ask_prototype_of_tag(face));
    return std::ranges::any_of(row, [&](const FEATURE_RECORD* f) { return std::ranges::count(makers, f->ask_tag()); });
}

// Of the faces that were picked, a weld between plates may touch only some, and would need the others once it is
// edited.
bool LiesOnItsOwnPicks(const WeldToSave& save) {
    auto& parms = *parms_of<DIEDES_GENERIC_BODY_PARMS>(save.weld);
    if (!save.as_found || save.weld->AskLastError() || parms.AreLinksBroken()) return false;
    const auto is_among = [&save](const tag_list& found, const tag_list& picked) {
        tag_list known = DIEDES_UTILS_OCC_convert_tags(WELD__resolve_source_faces(picked, false));
        // Both lists must name a face by the same occurrence, or the comparison of tags would miss
        // it.
        for (tag_t& t : known) t = BesideWeld(save.weld, t);
        return !found.empty() &&
               std::ranges::all_of(found, [&](tag_t t) { return std::ranges::count(known, t) || has_cut(save, t); });
    };
    std::vector<tag_list> edges;
    for (const SC_collector* c : parms_of<WeldParms>(save.weld)->Inputs().edges)
        if (c) edges.push_back(c->AskKyEids());
    std::vector<tag_list> found = save.found.faces, picked = parms.AskParentFaces().faces;
    // With three found sides for two picked ones, a side made up of cut faces alone is dropped,
    // and the two that remain are compared with the picks in order.
    if (found.size() > picked.size()) // nothing is left of what was picked on a side
        std::erase_if(found, [&](const tag_list& side) {
            return !side.empty() && std::ranges::all_of(side, [&](tag_t face) { return has_cut(save, face); });
        });
    return std::ranges::equal(save.found.edges, edges, is_among) && std::ranges::equal(found, picked, is_among);
}

namespace {
// The state of one commit, for which Finish is the last call. m_nodes leads from a weld that fails
// in an update back to the nodes that it was saved for, and at the end tells which welds were
// written. m_links collects candidates for deletion.
class Saving {
  public:
    explicit Saving(bool update_coordinate_system) : m_updateCoordinateSystem(update_coordinate_system) {}
    void Features(std::span<const WeldToSave>);
    void Points(std::span<const PointToSave>);
    FinderOutcome Finish();

  private:
    template <class F> bool Try(const WeldToSave&, F&& step);
    void Fail(const tag_list& nodes, const FEATURE_RECORD& weld, int code, const std::string& text);
    void Note(const UpdateResult&);
    void DeleteUnusedLinkFrec() const;

    bool m_updateCoordinateSystem;
    FinderOutcome m_outcome;
    std::map<tag_t, tag_list> m_nodes; // by the welds that were written
    OM::Set m_links;                   // that they have used
    Regrouping m_regrouping;
};

void Saving::Fail(const tag_list& nodes, const FEATURE_RECORD& weld, int code, const std::string& text) {
    // Several segments may fail for the same nodes; the first failure stands for them.
    if (std::ranges::count(m_outcome.failures, nodes, &FinderFailure::nodes)) return;
    m_outcome.failures.push_back({nodes, code, FREC_ask_displayed_name(weld), text});
}
// Books the failures of an update to the nodes of the welds, and passes over objects that have
// none. The text is the weld's own diagnostic with that code, or else the general one for the
// code.
void Saving::Note(const UpdateResult& update) {
    for (const auto& [object, code] : update.failures)
        if (const auto written = m_nodes.find(object); written != m_nodes.end())
            if (const auto* weld = OM::find_as<FEATURE_RECORD>(object)) {
                const auto said = weld->AskDiagnostics();
                const auto own = std::ranges::find(said, code, &FREC_diagnostic::code);
                Fail(written->second, *weld, code, own == said.end() ? ERROR_decode(code) : own->text);
            }
}
template <class F> bool Saving::Try(const WeldToSave& save, F&& step) {
    // Stands before the try, so that a stop leaves the commit and is not noted as a failure of
    // this weld.
    ABORT_stop_if_asked();
    try {
        step();
        return true;
    } catch (const std::exception& e) {
        Fail(save.nodes, *save.weld, ERROR_acknowledge(), e.what());
        return false;
    }
}

// Marks that lie on the faces of their master cannot take any themselves: it gets all that was found for them.
std::vector<WeldToSave> handed_to_masters(std::span<const WeldToSave> saves) {
    std::vector<WeldToSave> out;
    std::map<const FEATURE_RECORD*, std::size_t> places;
    for (WeldToSave save : saves) {
        // The master takes the place of the mark, which is kept in marks so that the approval
        // covers it as well.
        if (const auto* mark = parms_of<WeldParms>(save.weld); mark && mark->AskMaster() && !mark->IsMirrored())
            save.marks = {std::exchange(save.weld, mark->AskMaster())};
        const auto [place, is_new] = places.try_emplace(save.weld, out.size());
        if (is_new) out.push_back({save.nodes, save.weld, {{}, save.found.edges}, save.as_found, save.set});
        WeldToSave& all = out[place->second];
        if (!is_new) all.nodes.push_back(save.nodes[0]);
        std::ranges::copy(save.marks, std::back_inserter(all.marks));
        all.as_found = all.as_found && save.as_found;
        // Sides are joined by their place, each face once: {a}, {b} together with {a, c}, {b}, {d}
        // give {a, c}, {b}, {d}.
        all.found.faces.resize(std::max(all.found.faces.size(), save.found.faces.size()));
        for (std::size_t i = 0; i < save.found.faces.size(); ++i)
            for (const tag_t face : save.found.faces[i])
                if (!std::ranges::count(all.found.faces[i], face)) all.found.faces[i].push_back(face);
    }
    return out;
}

std::vector<FEATURE_RECORD*> segments_of(const WeldToSave& save) {
    return parms_of<DIEDES_GENERIC_BODY_PARMS>(save.weld)->AskConnectionFinderSiblingMembers();
}
// A segment hands its faces to all others of its weld, so those that would bring the same ones again only go along.
std::vector<WeldToSave> once_for_all_segments(std::span<const WeldToSave> saves) {
    std::vector<WeldToSave> out;
    std::map<const FEATURE_RECORD*, std::size_t> written_by;
    for (const WeldToSave& save : saves) {
        const auto earlier = written_by.find(save.weld);
        // Compared with the last save that wrote the weld, not with all of them. If segments bring
        // F, F, G, F, the second goes along with the first, but the fourth is written again,
        // because G has taken the place of F by then.
        if (earlier != written_by.end() && out[earlier->second].found.faces == save.found.faces) {
            std::ranges::copy(save.nodes, std::back_inserter(out[earlier->second].nodes));
            continue;
        }
        for (const FEATURE_RECORD* segment : segments_of(save)) written_by[segment] = out.size();
        out.push_back(save);
    }
    return out;
}

// Nothing has changed since it was approved last, so the part stays as it is.
bool is_approved(const WeldToSave& save) {
    const auto is = [](const FEATURE_RECORD* weld) {
        const auto* parms = parms_of<DIEDES_GENERIC_BODY_PARMS>(weld);
        const auto* info = parms ? parms->GetChecksumInfo().get() : nullptr;
        return std::ranges::all_of(weld->AskDiagnostics(),
                                   [](const FREC_diagnostic& d) { return d.level == FREC_level::information; }) &&
               (!info || !info->GetAlertFlag()) && NamesItsParts(weld->ask_tag());
    };
    return is(save.weld) && std::ranges::all_of(save.marks.empty() ? WeldsOf(*save.weld) : save.marks, is) &&
           std::ranges::all_of(segments_of(save), is);
}
void approve(const WeldToSave& save) {
    std::vector<FEATURE_RECORD*> welds = save.marks;
    welds.push_back(save.weld);
    for (const FEATURE_RECORD* weld : welds) {
        parms_of<DIEDES_GENERIC_BODY_PARMS>(weld)->ResetChecksumsOfFset();
        UPDATE_log_object_to_update(weld->ask_tag());
    }
    for (const FEATURE_RECORD* segment : segments_of(save)) UPDATE_log_object_to_update(segment->ask_tag());
}

void Saving::Features(std::span<const WeldToSave> saves) {
    std::vector<FEATURE_RECORD*> welds = each(saves, &WeldToSave::weld);
    // Welds with the note plate_in_weld are dealt with before any faces are given out. Their
    // update is logged even if they have no EndsAtPlates that could look around.
    for (const auto& [weld, notes] : FREC_ask_notes(welds)) {
        if (!std::ranges::count(notes, Fault::plate_in_weld, &FREC_diagnostic::code)) continue;
        if (auto* own = parms_of<EndsAtPlates>(OM::find_as<FEATURE_RECORD>(weld))) own->LookAround();
        UPDATE_log_object_to_update(weld);
    }
    // Marks come first: only when a master has all its faces can these be compared with what other
    // segments bring.
    for (const WeldToSave& save : once_for_all_segments(handed_to_masters(saves))) {
        m_nodes[save.weld->ask_tag()] = save.nodes;
        // The update may report a failure at any of these welds, and each must lead back to the
        // nodes.
        for (const auto& welds : {WeldsOf(save.set ? *save.set : *save.weld), segments_of(save)})
            for (const FEATURE_RECORD* weld : welds) m_nodes[weld->ask_tag()] = save.nodes;
        auto& parms = *parms_of<DIEDES_GENERIC_BODY_PARMS>(save.weld);
        const auto take_faces = [&] {
            const bool stays = LiesOnItsOwnPicks(save);
            // The weld is in m_nodes already, so it counts as written although nothing has
            // changed.
            if (stays && is_approved(save)) return;
            // A layer on one plate is asked all the same: it approves no shape that it was cut down to.
            if (stays && save.found.faces.size() > 1) return approve(save);
            // These are only candidates: DeleteUnusedLinkFrec decides about them after the update.
            for (const tag_t link : parms.UpdateFromConnectedFaceFinder(save.found, m_updateCoordinateSystem))
                m_links.insert(link);
            if (!NamesItsParts(save.weld->ask_tag())) UPDATE_log_object_to_update(save.weld->ask_tag());
        };
        Try(save, [&] { Note(in_part_of(*save.weld, take_faces)); });
    }
}

Reconnected reconnected(const PointToSave& save) {
    if (!WELDPT_is_weldpt_type(save.weld)) ERROR_raise(Fault::wrong_argument, "It cannot be connected to other faces");
    Reconnected r{&save, {}};
    const Family family = AskFamily(KindOf(save.weld->ask_tag()));
    for (const tag_list& faces : save.found.faces) r.titles.push_back(WELD_ask_conn_string(faces, family));
    if (const tag_t parent = WELD__ask_parent_point(WELDPT_get_point_from_feature(save.weld->ask_tag()))) {
        if (save.found.faces.empty()) ERROR_raise(WELD_ADV_code::no_face);
        r.forwarded = ForwardFaceSetsToDialogLibrary(save.found.faces, parent, 0);
    }
    return r;
}

void Saving::Points(std::span<const PointToSave> saves) {
    std::vector<Reconnected> points;
    OM::Set sets;
    for (const PointToSave& save : saves) {
        if (!Try(save, [&] { points.push_back(reconnected(save)); })) continue;
        m_nodes.emplace(save.weld->ask_tag(), save.nodes);
    }
    std::vector<const Reconnected*> moved; // the others may get another set, and stay as they are
    for (const Reconnected& r : points)
        if (!LiesAsItDid(r)) moved.push_back(&r);
    if (moved.empty()) return;
    // The links are read while the points still hold their old face sets, so this has to come
    // before the regrouping and the writing.
    for (const Reconnected& r : points) {
        for (const WELDPT_face_set_s& sheet : WELDPT_read_parms(r.point->weld).face_set_info.face_sets)
            for (const FEATURE_RECORD* link : sheet.features) m_links.insert(link->ask_tag());
        FEATURE_RECORD* const set = r.point->listed_in ? r.point->listed_in : SetOf(*r.point->weld);
        if (set && sets.insert(set->ask_tag()))
            for (const FEATURE_RECORD* link : WELDPT_get_all_WeldPtParms(set).linked_faces)
                m_links.insert(link->ask_tag());
    }
    m_regrouping.PutPointsIntoCorrectFsets(points);
    PointWriter writer(m_updateCoordinateSystem);
    for (const Reconnected* r : moved)
        Try(*r->point, [&] { Note(in_part_of(*r->point->weld, [&] { writer.Write(*r); })); });
}

// A link that is broken stays too while a weld rests on it: that weld would lose the last of its plate.
void Saving::DeleteUnusedLinkFrec() const {
    for (const tag_t t : m_links)
        if (auto* link = OM::find_as<FEATURE_RECORD>(t))
            if (std::ranges::all_of(MODL_ask_feature_dependents(*link, false), parms_of<WeldFsetParms>))
                UPDATE_log_object_to_delete(t);
}

FinderOutcome Saving::Finish() {
    Note(UPDATE_do_update());
    // The caller then gets the failures with no written welds, and the empty sets and unused links
    // are left in place.
    if (!m_outcome.failures.empty()) return m_outcome;
    m_regrouping.DropEmptySets();
    DeleteUnusedLinkFrec();
    // Carries out the deletions. A failure in this update is noted too, but the written welds are
    // listed all the same.
    Note(UPDATE_do_update());
    for (const auto& [weld, nodes] : m_nodes)
        if (auto* f = OM::find_as<FEATURE_RECORD>(weld)) m_outcome.written.push_back(f);
    FREC_sort_frecs(m_outcome.written);
    return m_outcome;
}
} // namespace

// Finish also runs after failed steps, so that what the update finds wrong joins the same outcome.
FinderOutcome SaveWelds(const FinderSaves& saves) {
    Saving saving(saves.update_coordinate_system);
    saving.Features(saves.features);
    saving.Points(saves.points);
    return saving.Finish();
}
} // namespace KYR::Weld
