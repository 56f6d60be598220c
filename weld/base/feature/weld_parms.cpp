// What all welds answer alike.
#include "weld/base/feature/weld_parms.h"
#include "host/annotation/objects.h"
#include "host/feature/categories.h"
#include "host/feature/links.h"
#include "host/geometry/faces.h"
#include "host/system/library.h"
#include "weld/base/feature/bodies.h"
#include "weld/base/feature/connected_parts.h"
#include "weld/base/feature/design_tracker.h"
#include "weld/base/feature/edit_dialog.h"
#include "weld/base/feature/faults.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/feature/identifiers.h"
#include "weld/base/feature/links.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/geometry/wall.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/base/terms/design_mode.h"
#include "weld/base/terms/titles.h"
#include "weld/base/terms/traits.h"
#include "weld/base/terms/work_place.h"

namespace KYR::Weld {
// Derives from the traits and inputs of a weld what the host feature asks: names, icons, bodies,
// links, deletions and checksums. WeldParms stands beside the host class, so it reaches the
// feature and its body parameters by dynamic casts, and the reference casts throw for an object of
// another class. In a build, CacheInputs first creates the checksum store and records the picked
// faces. After the attributes are written and the design feature is told, CheckChecksums compares
// the weld's own numbers and raises alerts; without that store it does nothing.
static DIEDES_GENERIC_BODY_PARMS& generic(WeldParms& w) { return dynamic_cast<DIEDES_GENERIC_BODY_PARMS&>(w); }

// Lists faces, then edges, then sections. Inputs that are not given are left out, so a position
// here does not tell which input it was.
std::vector<const SC_base*> WeldInputs::All() const {
    std::vector<const SC_base*> out;
    const auto add = [&](const auto& list) {
        for (const SC_base* s : list)
            if (s) out.push_back(s);
    };
    add(faces);
    add(edges);
    add(sections);
    return out;
}

FEATURE_RECORD* WeldParms::Feature() const { return dynamic_cast<const FEATURE_PARMS&>(*this).AskFrec(); }
ConnectedParts WeldParms::AskConnectedParts() const {
    return GroupByComponent(WELD_ask_bodies_from_collectors(Inputs().faces).bodies);
}
std::vector<tag_t> WeldParms::AskBodyIds() const { return BodiesOf(std::array{Feature()}); }
std::vector<tag_t> WeldParms::AskShownObjects() const {
    // The order decides: a weld that is not listed in sets shows nothing, one with a body shows
    // just that, and only one without falls back on its points and curves.
    if (Has(not_in_sets)) return {};
    if (const tag_t body = KeptBody()) return {body};
    return FREC_ask_rm_children(*Feature());
}
void WeldParms::GiveUpTakenId() const {
    const FEATURE_RECORD* f = Feature();
    // An identifier is replaced only when another weld already has it.
    if (!f || AskFamily(Kind()) != Family::weld || !IsIdTaken(*f, f->ask_part(), f)) return; // joints name themselves
    WELD_pref_populate_udo_data(); // which tells the prefix and the last number
    // Objects without a user name are not passed on, so only those already named are handed over
    // with the new identifier.
    tag_list named = those(AskShownObjects(), [](tag_t t) { return !OM::UserObjectName::Get(t).empty(); });
    WriteId(f->ask_tag(), Identifiers().Next(Kind()), named);
}
tag_t WeldParms::KeptBody() const { return OM_ask_object_tag(first_of(FREC_ask_brefs(*Feature()))); }
tag_t WeldParms::AskPoint() const {
    for (const tag_t t : FREC_ask_rm_children(*Feature()))
        if (OM::find_as<POINT>(t)) return t;
    return 0;
}
bool WeldParms::LinksBroken() { return AreInputsBroken(Inputs()); }
bool WeldParms::IsMissingParts() {
    // A weld without body parameters cannot be retained, so it never counts as missing parts.
    auto* with_body = dynamic_cast<DIEDES_GENERIC_BODY_PARMS*>(this);
    return with_body && with_body->IsRetained();
}
// The code is not looked at: the warnings are logged after a failed build just as after a good
// one.
void WeldParms::AfterBody(FEATURE_RECORD& f, int) {
    generic(*this).AddRetainedWarningDiagnostic(f);
    if (std::ranges::any_of(Inputs().sections, IsCourseDeleted)) FREC_log_diagnostic(f, Fault::course_deleted);
    DesignTracker::installed->AlertsChanged(f);
}
void WeldParms::Publish(FEATURE_RECORD& f) {
    if (!CpdIsEnableStandaloneDfInWeld()) return;
    DesignTracker::installed->Built(f, generic(*this).Get9KWFeatureSpecificMetaData());
    generic(*this).ConvertXformsToConnectedToUsageLink();
}
// Welds with several bodies are excepted, since the loss of one body need not be the end of them.
bool WeldParms::LosesItsBody(const FEATURE_RECORD& f, const OM::Set& deleting) const {
    return !Has(not_in_sets) && !Has(multi_body) && deleting.contains(FREC_ask_body_eid(f));
}
// A plate is copied to be cut. Without a cut the copy would lie there as a second plate.
static void take_copies_along(const FEATURE_RECORD& f, OM::Set& deleting) {
    OM::Set parents;
    // GetParents takes a feature that is not const, hence the cast.
    f.GetParms()->GetParents(const_cast<FEATURE_RECORD&>(f), 0, parents);
    for (const tag_t t : parents)
        if (auto* copy = OM::find_as<FEATURE_RECORD>(t);
            parms_of<EXTRBDY_feature_parms>(copy) && IsLinkUnused(*copy, SetOf(f), deleting))
            deleting.insert(t);
}
void WeldParms::TakeAlong(const FEATURE_RECORD& f, OM::Set& deleting) {
    // Adds to the set that is being deleted, so the copies go in the same step as the weld.
    if (Is(parms_of<WeldParms>(&f)->Kind(), Trait::cuts_plates)) take_copies_along(f, deleting);
    DesignTracker::installed->TakeAlong(f, deleting);
    for (const auto* annotation : Annot::AskAnnotationsOf(std::array{f.ask_tag()}))
        deleting.insert(annotation->ask_tag());
}

// ---- identity -----------------------------------------------------------------------------------------------------

std::string WeldParms::Icon() {
    // Has comes first because generic throws for a weld without body parameters. The parent's icon
    // wins over the warning for missing parts.
    if (Has(shows_parent) && generic(*this).IsParentOfTransform()) return "qv_weldpt_parent";
    if (Has(shows_retained) && AskMissingPartsAlert(Feature())) return "exclamationred";
    return Traits().icon;
}
std::string WeldParms::NamePrefix() {
    return Has(shows_retained) && AskMissingPartsAlert(Feature()) ? Title::retained_weld : Traits().namePrefix;
}
int WeldParms::Category() const {
    const int c = WELDPT_get_weld_category(Kind());
    // A negative answer means that the kind has no category of its own, and the general one for
    // welds is used.
    return c < 0 ? FeatureCategory::weld : c;
}
int WeldParms::UnsupportedEduOptions() const {
    const FEATURE_RECORD* f = Feature();
    // Only a member of a feature set has such options; a weld that is still being made has no
    // feature and answers 0.
    return f && FSET_frec_is_a_member(*f) ? 12288 : 0;
}
FEATURE_PARMS::Edit WeldParms::EditDialog(FEATURE_RECORD& f) {
    // The dialog is looked up by the class name from the traits, so a changed className no longer
    // finds its dialog.
    auto* dialog = System::GetInterface<IEditUIInvoker>("libseamapp", Traits().className);
    if (!dialog) return {Fault::no_edit_dialog, 0};
    FEATURE_PARMS::Edit answer{};
    answer.code = dialog->Edit(f, answer.result);
    return answer;
}
int WeldParms::RefuseRecord() const {
    ERROR_log(std::string(Traits().recordless ? Traits().recordless : Traits().className) +
              " populate parms is an invalid call.");
    return Fault::wrong_argument;
}

// ---- inputs and bodies --------------------------------------------------------------------------------------------

FaceSets WeldParms::ParentFaces() const {
    FaceSets out;
    // Collectors that are null or hold no faces are skipped, so the entries may not line up with
    // Inputs().faces.
    for (const SC_collector* c : Inputs().faces)
        if (auto faces = c ? c->AskKyEids() : tag_list{}; !faces.empty()) out.faces.push_back(std::move(faces));
    // There is one empty edge list for each face set, which keeps both lists equally long.
    out.edges.resize(out.faces.size());
    return out;
}
// The bodies of all welds of its class that the same command made.
std::vector<tag_t> WeldParms::Bodies() const {
    FEATURE_RECORD* f = Feature();
    if (!f) return {};
    const FEATURE_RECORD* set = SetOf(*f);
    // A weld outside any set stands for itself alone.
    std::vector<FEATURE_RECORD*> siblings = set ? FSET_ask_group_members(*set) : std::vector{f};
    std::erase_if(siblings, [&](const FEATURE_RECORD* s) {
        // Classes are compared by the address of their class object, so a derived class does not
        // count as the same.
        return !s->GetParms() || &s->GetParms()->ask_class() != &f->GetParms()->ask_class();
    });
    return BodiesOf(siblings);
}
void WeldParms::AddLinkXforms(std::vector<tag_t>& xforms) const {
    if (!IsCollaborativeDesign()) return;
    const auto own = AskLinkXforms(Inputs());
    xforms.insert(xforms.end(), own.begin(), own.end());
}

// ---- checksums ----------------------------------------------------------------------------------------------------

void WeldParms::CacheInputs(bool flag) {
    FEATURE_RECORD* f = Feature();
    // A suppressed weld keeps the checksums that it had.
    if (!f || SUP_ask_suppress_frec(*f)) return;
    auto& parms = generic(*this);
    // The store is made at the first update and kept from then on, as later comparisons need what
    // it holds.
    if (!parms.GetChecksumInfo()) parms.SetChecksumInfo(ChecksumInfo::CreateObjectForUpdate(f->ask_part()));
    std::vector<tag_t> collectors;
    for (const SC_collector* c : Inputs().faces)
        if (c) collectors.push_back(c->ask_tag());
    parms.GetChecksumInfo()->CacheCollectorChecksums(*f, collectors, flag);
}
// Where all faces of the weld on this plate lie alike. It may run round a whole beam.
static Wall wall_below(tag_span faces, tag_t plate) {
    std::set<Wall> walls;
    // Leads from the weld's part through the assembly into the plate's own coordinates. With plain
    // shifts, a plate at x = 100 and a weld part at x = 130, the weld's point x = 5 lies at 135 in
    // the assembly and at 35 in the plate. The first face decides for all, so the list must not be
    // empty; KeepWalls sees to that.
    const Matrix4 way = OCC_is_occurrence(plate)
                            ? concat_matrices(inverse(OCC_ask_place(plate)), OCC_ask_place(UseOf(faces[0])))
                            : Matrix4{}; // it lies in the weld's own part
    for (const tag_t face : faces) {
        const auto inside = GEN_BVTPAD_GetPointAndNormalOnFace(PX_ask_ptag_of_ky_eid(face));
        if (!inside) continue;
        // Outward normals of two touching bodies oppose each other, so the weld's normal is turned
        // round to suit the plate.
        walls.insert(WallAt(PX_ask_ptag_of_ky_eid(plate), apply(way, inside->point), apply(way, -inside->normal)));
    }
    // Faces on two different walls, or none with a usable point, give Wall::only.
    return walls.size() == 1 ? *walls.begin() : Wall::only;
}
void WeldParms::KeepWalls(ChecksumInfo& info) {
    const std::vector<SC_collector*> plates = Inputs().faces;
    const auto faces = generic(*this).AskBaseFaces(FREC_ask_body_eid(*Feature()));
    // Leaves the stored walls untouched when the base faces cannot be matched to the plates one by
    // one, or when a source is gone.
    if (faces.size() != plates.size() || LinksBroken()) return;
    std::vector<int> walls;
    for (std::size_t i = 0; i < plates.size(); ++i) {
        const tag_list bodies = BodiesBehind(plates[i]);
        // A plate with no base faces, or with other than one body, still gets a 0, so that entry i
        // belongs to plate i.
        walls.push_back(bodies.size() == 1 && !faces[i].empty() ? int(wall_below(faces[i], bodies[0])) : 0);
    }
    // Writes only on a change, so an unchanged weld does not touch the store.
    if (walls != info.GetWalls()) info.SetWalls(walls);
}
void WeldParms::CheckChecksums(bool links) {
    FEATURE_RECORD* f = Feature();
    ChecksumInfo* info = generic(*this).GetChecksumInfo();
    if (!f || SUP_ask_suppress_frec(*f) || !info) return;
    info->CacheConnectedPartStrings(f->ask_tag());
    info->CacheFeatureOutputChecksums(*f);
    KeepWalls(*info);

    std::set<int> alerts;
    const SpecificChecksums own = AskSpecificChecksums();
    std::vector<std::vector<double>> values;
    // Keeps the order of own.lists, because the comparison answers by position: if same is {true,
    // false}, only the alert of the second list is raised.
    for (const auto& l : own.lists) values.push_back(l.values);
    info->CacheFeatureSpecificChecksums(values);
    const auto difference = info->CompareFeatureSpecificChecksums();
    // Applies when the numbers of values differ from what was approved; a shapeAlert of 0 turns it
    // off.
    if (difference.otherShape && own.shapeAlert) alerts.insert(own.shapeAlert);
    for (std::size_t i = 0; i < difference.same.size() && i < own.lists.size(); ++i)
        if (!difference.same[i]) alerts.insert(own.lists[i].alert);
    // The links are tested only when the caller asks for it; the post-update in WeldFeature passes
    // false.
    if (links && Has(alerts_links) && LinksBroken()) alerts.insert(Fault::source_missing);
    info->ProcessAlertMessages(alerts, *f);
}

// Keeps the tags of the former outputs alive over a rebuild, so that what refers to them still
// finds them. Former {10, 11} and new {20, 21, 22} of one class are stored as {10, 11, 22}. The
// list is taken by value, as its entries are overwritten here.
void KeepOutputs(DieDesItems& items, int slot, std::vector<tag_t> made) {
    auto& item = items.NeedItem<DiedesGenericOutputTag>(slot);
    const std::vector<tag_t> before = item.Ask();
    for (std::size_t i = 0; i < std::min(before.size(), made.size()); ++i) {
        const OM::Object *old = OM::find(before[i]), *now = OM::find(made[i]);
        // An output that is gone, unchanged or of another class cannot take over the new data, so
        // the new tag is stored as it is.
        if (!old || !now || old == now || &old->ask_class() != &now->ask_class()) continue;
        RM_replace_object_data(before[i], made[i]);
        made[i] = before[i];
    }
    item.Set(made);
}
} // namespace KYR::Weld
