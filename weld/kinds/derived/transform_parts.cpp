// The plates that a transform weld joins, and what is written on it after each build.
#include "host/feature/bref.h"
#include "host/feature/notes.h"
#include "host/kernel/topology.h"
#include "weld/base/commit/steps.h"
#include "weld/base/design/design_feature.h"
#include "weld/base/exits/exits.h"
#include "weld/base/feature/hatching.h"
#include "weld/base/plates/utilities.h"
#include "weld/base/preferences/defaults.h"
#include "weld/base/reconnect/carry.h"
#include "weld/base/sheet/faults.h"
#include "weld/base/terms/kind_titles.h"
#include "weld/base/terms/work_place.h"
#include "weld/kinds/bead/feature.h"
#include "weld/kinds/derived/faults.h"
#include "weld/kinds/derived/transform.h"
#include "weld/kinds/fillet/feature.h"
#include "weld/kinds/groove/feature.h"

namespace KYR::Weld {
// ---- connected faces ----------------------------------------------------------------------------------------------

std::array<tag_t, 2> Transform::GetConnectedFacesCollectors() const {
    return {OM_ask_object_tag(Collector(first_faces)), OM_ask_object_tag(Collector(second_faces))};
}
void Transform::LoadParts() const {
    LoadConnectedParts({.faces = {Collector(parent_body), Collector(first_faces), Collector(second_faces)}});
}

// Turns an occurrence of this weld's part into one of the parent's part. Without a parent xform
// the same occurrence serves for both.
tag_t Transform::UseOfParent(tag_t own_use) const {
    return ParentXform() ? XFORM_assy_context_ask_part_occ(ParentXform(), own_use) : own_use;
}
// Climbs one parent at a time. For a copy C of a copy B of a weld A, C.UseOfRoot(u) becomes
// B.UseOfRoot(C.UseOfParent(u)); there the climb ends with B.UseOfParent, since A has no Transform
// parms.
tag_t Transform::UseOfRoot(tag_t own_use) const {
    const auto* parent = parms_of<Transform>(GetWeldFrec());
    return parent ? parent->UseOfRoot(UseOfParent(own_use)) : UseOfParent(own_use);
}
MovedSearch Transform::SearchFor(const Matrix4& move, tag_t use) const {
    const EXP_expression* within = Read().connected_part_tolerance;
    const bool by_body = m_connectedPartMethod == ConnectedPartMethods::TransformBody;
    // The expression is a length in units of the part, so it is scaled to the kernel's. Without
    // one the length counts as 0, and fine is the least tolerance either way.
    return {move, std::max(within ? within->ask_value() * scale_of(ask_part()).to_kernel : 0, fine),
            by_body ? PX_ask_ptag_of_ky_eid(FREC_ask_body_eid(*Feature())) : BV_ENTITY_null, use};
}

MovedSearch Transform::SearchFromRoot() const {
    // The right-hand matrix acts first, as in AskGround: the place of the root is undone before
    // CreateTrans() is applied. The use is the root's too, because its faces are the ones that are
    // moved.
    return SearchFor(concat_matrices(CreateTrans(), inverse(PlaceOfRoot())), UseOfRoot(UseOf(ask_tag())));
}

static FaceSets faces_of(const FEATURE_RECORD& weld) {
    LoadConnectedParts(parms_of<WeldParms>(&weld)->Inputs());
    auto* bead = parms_of<WeldBeadParms>(&weld);
    return bead ? bead->AskParentFaces(ReduceFacesOption::touched)
                : parms_of<DIEDES_GENERIC_BODY_PARMS>(&weld)->AskParentFaces();
}
// A copy may stand in the air on the way from its root to this one.
static bool joins_nothing(const FEATURE_RECORD& weld, const FaceSets& sets) {
    return Transform::IsTransform(&weld) && (sets.faces.empty() || std::ranges::any_of(sets.faces, &tag_list::empty));
}

// Looks for the plates by moving the faces that the parent joins. If the parent is itself a copy
// and lacks a plate, the faces of the root are moved instead, with the move and the use that
// belong to the root.
std::vector<Utils::ConnectionFinderResult> Transform::FindPlates(const Candidates& candidates, double reach) const {
    const FEATURE_RECORD *parent = GetWeldFrec(), *root = GetTopWeldFrec();
    if (!parent) return {};
    FaceSets old = faces_of(*parent);
    const bool from_root = root && joins_nothing(*parent, old);
    if (from_root) old = faces_of(*root);
    MovedSearch asked = from_root ? SearchFromRoot() : SearchFor(OwnMove(), UseOfParent(UseOf(ask_tag())));
    asked.tolerance = std::max(asked.tolerance, reach);
    std::vector<Utils::ConnectionFinderResult> plates = FindMovedFaces(old.faces, asked, candidates);
    // The results run parallel to old.faces, so they are erased from the back to keep the other
    // indices true. With old sets of 3, 0 and 2 faces the middle result goes. A result that is
    // empty although its old set had faces stays: it stands for a missing plate.
    for (std::size_t i = plates.size(); i-- > 0;)
        if (old.faces[i].empty()) plates.erase(plates.begin() + static_cast<std::ptrdiff_t>(i));
    return plates;
}

// One or two face sets get a collector each; more share the first.
void Transform::StoreConnectedFaces(const Candidates& candidates) {
    if (!GetWeldFrec()) return;
    std::vector<tag_list> sets;
    for (Utils::ConnectionFinderResult& plate : FindPlates(candidates)) sets.push_back(std::move(plate.faces));
    // Three sets become one, and the second collector is then left out. No sets at all become one
    // empty set, so the first collector exists even then and GetChecksumCode can report a copy
    // without faces.
    if (sets.size() != 2) {
        tag_list all = in_one(sets);
        sets = {all};
    }
    for (const Input input : {first_faces, second_faces}) {
        if (const SC_collector* before = Collector(input)) UPDATE_log_object_to_delete(before->ask_tag());
        const std::size_t i = input - first_faces;
        SC_collector* now = i < sets.size() ? SC_collectorFactory::object(ask_part()) : nullptr;
        if (now) {
            now->PickEach(sets[i]);
            UPDATE_unlog_object(now->ask_tag()); // the body does not depend on it
        }
        // When there is one set, now is null for second_faces, and the slot loses its former
        // collector.
        SetSingleDieDesItems<ItemKind::Tag>(inputs, input, OM_ask_object_tag(now));
    }
    if (ChecksumInfo* info = GetChecksumInfo()) info->Reset();
    ApplyFeatureUpdateChecksums(false);
}

// A missing second collector is no break, because StoreConnectedFaces fills that slot only when
// there are exactly two sets.
bool Transform::LinksBroken() { return !Collector(first_faces) || AreInputsBroken(Inputs()); }

// A weld within one component repeats that part's number, so any count of the parent will do.
int Transform::GetChecksumCode() const {
    const FEATURE_RECORD* parent = GetWeldFrec();
    const std::size_t titles = parent ? AskConnectedPartTitles(parent->ask_tag()).size() : 0;
    if (!titles) return 0;
    for (const SC_collector* faces : Inputs().faces)
        if (faces && faces->AskEntities().empty()) return Fault::copy_without_faces;
    const std::size_t own = AskConnectedParts().size();
    // The copy may match the parent's titles, its title values or its parts. If these number 2, 1
    // and 2, a copy that joins one part or two passes, and one that joins three gets the fault.
    const std::array expected{titles, AskConnectedPartTitleValues(parent->ask_tag()).size(),
                              parms_of<WeldParms>(parent)->AskConnectedParts().size()};
    return std::ranges::count(expected, own) ? 0 : Fault::copy_joins_other_number;
}

// ---- answers to the finder of connected parts ---------------------------------------------------------------------

FaceSets Transform::AskParentFaces() {
    LoadParts();
    FaceSets sets;
    // A collector without faces still adds an empty set. NoteWhenOffPlates counts such sets as
    // missing plates, so they must not be dropped here.
    for (const SC_collector* faces : Inputs().faces)
        if (faces) sets.faces.push_back(faces->AskKyEids());
    sets.edges.resize(sets.faces.size());
    return sets;
}
// The copies of the faces with which the parent lies on its plates; they bear the same numbers.
std::vector<tag_list> Transform::AskBaseFaces(tag_t body) {
    const FEATURE_RECORD* parent = GetWeldFrec();
    const tag_t original = parent ? FREC_ask_body_eid(*parent) : 0;
    if (!original || !body) return {};
    const auto number = [](tag_t face) {
        const auto label = FREF_ask_face_label_of_fref(face);
        // A face without a label gets 0 and is struck out below, so that unlabelled faces do not
        // match one another.
        return label ? label->number : 0;
    };
    std::vector<tag_list> sets;
    for (const tag_list& of_parent : parms_of<DIEDES_GENERIC_BODY_PARMS>(parent)->AskBaseFaces(original)) {
        tag_list& own = sets.emplace_back(ES_solid_ask_faces(body));
        std::erase_if(
            own, [&](tag_t face) { return !number(face) || !std::ranges::count(of_parent, number(face), number); });
        // One set without a match empties the whole answer, so callers do not get a partial one.
        if (own.empty()) return {};
    }
    return sets;
}
std::vector<OwnedList> Transform::AskGround() const {
    const auto* parent = parms_of<KnowsItsGround>(GetWeldFrec());
    std::vector<OwnedList> ground = parent ? parent->AskGround() : std::vector<OwnedList>{};
    // The sheets are first put in the place of the parent and then moved by this copy's own step.
    // A parent that is a copy has already made its own step in its AskGround.
    const Owned move(BV_TRANSF_create(concat_matrices(OwnMove(), PlaceOfParent())));
    for (const OwnedList& sheets : ground)
        for (const BV_ENTITY_t sheet : sheets.get()) BV_BODY_transform(sheet, move);
    return ground;
}
tag_list Transform::AskConnectionFinderBodies() {
    return m_connectedPartMethod == ConnectedPartMethods::TransformBody ? AskBodyIds() : tag_list{};
}
static Utils::BoxFrame frame_of(const FEATURE_RECORD& f) {
    return Utils::AskBoundingBox(FREC_ask_body_eid(f)).value_or(Utils::BoxFrame{});
}
Point3 Transform::GetConnectionFinderCenterLocation() { return frame_of(*Feature()).centre; }
WeldFrame Transform::GetConnectionFinderWeldMatrix() { return {0, frame_of(*Feature()).orientation}; }

tag_list Transform::UpdateFromConnectedFaceFinder(const FaceSets& found, bool) {
    const std::vector<SC_collector*> collectors = Inputs().faces;
    // A set that was not found leaves the old faces in its collector. The smaller count keeps the
    // index inside both lists.
    for (std::size_t i = 0; i < std::min(collectors.size(), found.faces.size()); ++i)
        if (collectors[i] && !found.faces[i].empty()) collectors[i]->PickEach(found.faces[i]);
    WriteConnectedParts(*Feature());
    UPDATE_log_object_to_update(Feature()->ask_tag());
    if (ChecksumInfo* info = GetChecksumInfo()) info->Reset();
    return {};
}

// ---- after a build ------------------------------------------------------------------------------------------------

void Transform::WriteConnectedParts(FEATURE_RECORD& f) {
    const FEATURE_RECORD* parent = GetWeldFrec();
    if (!parent) return;
    const std::size_t expected = AskConnectedPartTitles(parent->ask_tag()).size();
    SetConnectedPartTitles(f, Family::weld, static_cast<int>(expected), AskConnectedParts().size() > expected);
}

// The copy says of its form and its sizes what the parent says now, in the units of its own part.
static void follow_attributes(const FEATURE_RECORD& parent, const FEATURE_RECORD& f) {
    // The units are those of the copy's part, which may differ from the parent's. A title that the
    // parent lacks is removed from the copy below, so that no outdated value stays behind.
    const double millimetres = PART_millimetres_per_unit(f.ask_part());
    for (const char* title : TitlesThatCopiesFollow())
        if (auto a = Attr::GetUserAttribute(parent.ask_tag(), title)) {
            // A value without a unit is a bare number and has to be converted; one with a unit is
            // taken over as it is.
            if (!a->desc.unit) a->value = MeasuredIn(millimetres, parent.ask_tag(), *a);
            a->SetLockedNow();
            Attr::SetUserAttribute(f.ask_tag(), *a);
        } else
            Attr::RemoveUserAttribute(f.ask_tag(), title);
    if (parent.ask_part() != f.ask_part()) SetWeldVolume(f.ask_tag(), FREC_ask_body_eid(f)); // an older one has no unit
}

static void hatch_like(FEATURE_RECORD& root, tag_t body) {
    if (FILLWELD_is_a_fillweld_frec(&root)) HatchWeld(body, SizeOf(ReadFillet(root)));
    if (GWELD_is_a_GrooveWeld_frec(&root)) HatchWeld(body, ReadGroove(root).section.penetration_depth.value);
}

// While one subset alone is open, the panels of the others are not there to be found anew.
static bool lacks_panels_of_other_subsets(const ConnectedParts& parts) {
    // A connected part whose list is empty or begins with a null body has no panel to search now.
    // WriteAttributes then keeps the faces that are stored.
    return PART_ask(CONTEXT_ask_root_part()).IsSubset() &&
           std::ranges::any_of(parts, [](const tag_list& bodies) { return bodies.empty() || !bodies.front(); });
}

// From a corner of the weld, in metres; nearest plate first.
static std::vector<double> ways_to_plates(const Point3& corner, const std::vector<std::vector<ShownFace>>& plates) {
    std::vector<double> ways;
    for (const std::vector<ShownFace>& faces : plates) {
        double& way = ways.emplace_back(HUGE_VAL);
        for (const ShownFace& face : faces)
            if (const auto hit = face.Nearest(corner)) way = std::min(way, hit->distance);
    }
    // Sorted, the distances compare by rank, so the plates of the parent and of the copy need not
    // come in the same order.
    std::ranges::sort(ways);
    return ways;
}
static std::vector<std::vector<ShownFace>> shown_plates(const std::vector<tag_list>& plates) {
    std::vector<std::vector<ShownFace>> shown;
    for (const tag_list& faces : plates) {
        shown.emplace_back();
        for (const tag_t face : faces)
            if (PX_ask_ptag_of_ky_eid(face) != BV_ENTITY_null)
                shown.back().emplace_back(DIEDES_UTILS_OCC_ask_occ_of_tag(face));
    }
    return shown;
}

// Whether a corner is farther from the plates than that of the parent is from its own: the plates are shorter here, for
// example. Some corners are off the plates from the start, such as those of a plug that is lower than its plate. Where
// all are as far away as those of a parent that has lost its place, the copy has lost its own.
bool Transform::LiesOffPlates(const FEATURE_RECORD& parent, const std::vector<tag_list>& own_plates) const {
    const tag_t body = FREC_ask_body_eid(*Feature()), original = FREC_ask_body_eid(parent);
    if (!body || !original) return false;
    const auto own_shown = shown_plates(own_plates),
               plates = shown_plates(parms_of<DIEDES_GENERIC_BODY_PARMS>(&parent)->AskParentFaces().faces);
    // Both measurements start from the corners of the parent's body. For the copy they pass
    // through the place of the parent, the copy's own move and the place of its body's occurrence,
    // in that order.
    const Matrix4 place = OCC_ask_place(DIEDES_UTILS_OCC_ask_occ_of_tag(original)),
                  own_place = concat_matrices(OCC_ask_place(DIEDES_UTILS_OCC_ask_occ_of_tag(body)),
                                              concat_matrices(OwnMove(), PlaceOfParent()));
    const double play = FindingTolerance() + fine;
    bool lies_likewise = true;
    const bool lies_farther =
        std::ranges::any_of(BV_BODY_ask_vertices(PX_ask_ptag_of_ky_eid(original)), [&](BV_ENTITY_t vertex) {
            const Point3 corner = BVP_VERTEX_ask_coords(vertex);
            const std::vector<double> ways = ways_to_plates(apply(place, corner), plates),
                                      own = ways_to_plates(apply(own_place, corner), own_shown);
            // Compares rank by rank as far as the shorter list goes. Say the play is 0.1 and a
            // corner of the parent is 0 and 5 from its plates: 0 and 5.05 here is likewise, while
            // 0 and 6 is farther and ends the search. lies_likewise may then be incomplete, but
            // the result no longer depends on it.
            for (std::size_t i = 0; i < std::min(ways.size(), own.size()); ++i) {
                if (own[i] > ways[i] + play) return true;
                lies_likewise = lies_likewise && own[i] > ways[i] - play;
            }
            return false;
        });
    const bool has_all_plates = plates.size() == own_plates.size(); // those that a deleted one has left tell nothing
    const auto has_lost_its_place = [&](const FREC_diagnostic& d) {
        return d.code == Fault::off_its_faces ||
               (d.level == FREC_level::failure && has_all_plates); // or it cannot be built any more
    };
    // Lying just as the parent does counts against the copy only when the parent has lost its own
    // place.
    return lies_farther || (lies_likewise && std::ranges::any_of(parent.AskDiagnostics(), has_lost_its_place));
}

void Transform::NoteWhenOffPlates(FEATURE_RECORD& f, const FEATURE_RECORD& parent) {
    const std::vector<tag_list> plates = AskParentFaces().faces;
    // Sets of 5 and 0 faces give one bare set out of two, hence the second text; a single empty
    // set gives one out of one, hence the first. Distances are not measured in either case.
    if (const auto bare = std::ranges::count_if(plates, &tag_list::empty))
        return Utils::NoteOffPlates(f, true,
                                    bare == std::ssize(plates) ? "There are no plates where this copy lies"
                                                               : "One of the plates is missing where this copy lies");
    Utils::NoteOffPlates(f, LiesOffPlates(parent, plates), "This copy does not lie on its plates");
}

int Transform::WriteAttributes(FEATURE_RECORD& f) {
    // Stands before the check for a parent, which would return without a word. Clearing the mark
    // keeps the next build from reporting it again.
    if (m_missingReference) {
        FREC_log_diagnostic(f, Fault::parent_weld_missing);
        SetMissingReference(false);
    }
    const FEATURE_RECORD* parent = GetWeldFrec();
    if (!parent) return 0;
    // The mark asks for one new search. It is cleared even when an open subset prevents that
    // search, and the stored faces then stay in use.
    if (m_updateConnectedPartAttribute) {
        if (!lacks_panels_of_other_subsets(AskConnectedParts())) {
            StoreConnectedFaces(Candidates());
            ForgetConnectedParts(f.ask_tag()); // where it has gone it may join fewer
        }
        SetUpdateConnectedPartAttribute(false);
    }
    // Must follow the search above, since the parts are counted through the collectors that it has
    // just replaced.
    WriteConnectedParts(f);
    if (LinksBroken()) FREC_log_diagnostic(f, Fault::connected_parts_missing);
    NoteWhenOffPlates(f, *parent);
    // A conversion stops here: the connected parts and the notes are written, but attributes, name
    // and hatching stay as they were.
    if (m_isConverting) return 0;
    follow_attributes(*parent, f);
    if (FEATURE_RECORD* root = GetTopWeldFrec()) {
        SetSaveFeatureName(root->GetParms()->ask_name_prefix());
        if (const tag_t body = FREC_ask_body_eid(f)) hatch_like(*root, body);
    }
    return 0;
}

// The parent's strings are cached before the base class does its step. The base gets false
// whatever the argument was.
void Transform::PostUpdateChecksums(bool) {
    const FEATURE_RECORD* parent = GetWeldFrec();
    if (!parent) return;
    if (ChecksumInfo* info = GetChecksumInfo()) info->CacheParentConnectedPartStrings(parent->ask_tag());
    TransformBase::PostUpdateChecksums(false);
}

void Transform::Publish(FEATURE_RECORD& f) {
    const tag_t parent = OM_ask_object_tag(GetWeldFrec());
    if (!parent) return;
    if (const tag_t design_feature = GetDesignFeature(f.ask_tag())) {
        tag_list objects = FREC_ask_rm_children(f);
        objects.insert(objects.begin(), f.ask_tag());
        objects.push_back(FREC_ask_body_eid(f));
        CpdUpdateDesignFeatureObjects(design_feature, objects);
    }
    // The exit receives the tag of the parent, not that of the copy. The span points at the local
    // variable, which outlives the call.
    if (IsCollaborativeDesign()) RaiseExit(WeldExit::WeldUpdated, {&parent, 1});
}
} // namespace KYR::Weld
