// What a fillet weld stores, and what it answers.
#include "weld/kinds/fillet/feature.h"
#include "host/feature/bref.h"
#include "host/feature/module_root.h"
#include "host/feature/populate.h"
#include "host/system/cause.h"
#include "host/ui/messages.h"
#include "host/ui/part_navigator.h"
#include "weld/base/commit/steps.h"
#include "weld/base/design/design_feature.h"
#include "weld/base/exits/exits.h"
#include "weld/base/exits/weld_object_builder.h"
#include "weld/base/feature/carrying.h"
#include "weld/base/feature/contents.h"
#include "weld/base/feature/hatching.h"
#include "weld/base/terms/measured.h"
#include "weld/base/terms/name_of.h"
#include "weld/base/terms/titles.h"
#include "weld/kinds/fillet/create.h"
#include "weld/kinds/fillet/origin.h"
#include <algorithm>

// Moves the record of a fillet weld to and from numbered slots of its feature, and answers from
// them what others ask about the weld. One template, Rows, describes the layout for reading and
// for writing, so the two cannot drift apart. What the construction finds out goes past it: static
// Keep functions each write a slot or two, and Rows or a matching reader gets them back.
// ReadFillet hands out a whole record with its picked points refreshed, and MakeFillet turns a
// record into a new feature.
OM_REGISTER(KYR::Weld::FilletWeldParms, 10100, KYR::OM::parameters, "KYR::Weld::FilletWeldParms", 2)

namespace KYR::Weld {
// Part files hold the values by their places: add at the end.
namespace {
enum Slot {
    inputs,
    leg_options,
    legs,
    directions,
    limits,
    options,
    sizes,
    seed_faces,
    numbers,
    path_points,
    latent_body,
    closed_path,
    joint_as_defined,
    bare_places,
    lengths_of_others,
    places_on_others,
    // Written by KeepNeighbours and only read by Rows, as are filled and bay.
    ends_at,
    filled,
    where_open,
    bay,
    note_codes,
    note_texts,
    earlier
};
}

// The traits are the same for each fillet weld, so one static object serves them all and outlives
// the reference returned.
const WeldTraits& FilletWeldParms::Traits() const {
    static constexpr WeldTraits traits{.className = "KYR::Weld::FilletWeldParms",
                                       .journalName = "QVOpen.Weld.Fillet",
                                       .genericName = "FILLET_WELD",
                                       .namePrefix = "Fillet",
                                       .icon = "qv_weldpt_fillet",
                                       .kind = Kind::fillet,
                                       .flags =
                                           no_copy | no_rollback | shows_parent | shows_retained | lends_attributes};
    return traits;
}
WeldInputs FilletWeldParms::Inputs() const {
    // The places 0 to 3 are those of the first row in Rows: two collectors, then two sections.
    // Both must keep the same order.
    const auto at = [this](int i) { return GetSingleDieDesItems<ItemKind::Tag>(inputs, i); };
    return {.faces = {OM::find_as<SC_collector>(at(0)), OM::find_as<SC_collector>(at(1))},
            .sections = {OM::find_as<SC_section>(at(2)), OM::find_as<SC_section>(at(3))}};
}

// ---- the record ---------------------------------------------------------------------------------------------------

template <class IO> static void rows_of_options(IO& io, FILLWELD_appl_data_s& d) {
    // A value is found again by its place in this row, so a new one goes to the end. Whether the
    // weld is associative stands here twice: inverted in the sixth place, as a computed value with
    // no field to be read back into, and plainly further on, from where it is read.
    io.template row<ItemKind::Integer>(options, 0, d.contour_type, d.start_vector_flag, d.throat_toggle,
                                       d.weld_standard, d.fillet_type, out(!d.associative), d.reserved_flag,
                                       d.skip_weld, d.field_weld, d.spacing_given, d.number_given, d.length_given,
                                       d.segment_index, d.direct_toggle, d.extension_method, d.construction_method,
                                       d.associative, d.add_cosmetic_end, d.patch_option, d.fill_face_holes);
}
template <class IO> static void rows_of_numbers(IO& io, FILLWELD_appl_data_s& d) {
    // A row is written as a whole. Whoever changes one of these values must read the others first,
    // as KeepPathLength and KeepPick do.
    io.template row<ItemKind::DoubleLen>(numbers, 0, d.face_set1.seed_parameters, d.face_set2.seed_parameters,
                                         d.stored_path_length, d.face_fill_gap);
}
template <class IO> static void rows_of_picked_faces(IO& io, FILLWELD_appl_data_s& d) {
    io.template row<ItemKind::FaceRef>(seed_faces, 0, d.face_set1.seed_face, d.face_set2.seed_face);
}
// The direction depends on the io object: with io.writing the fields go into the slots, otherwise
// the slots fill the fields.
template <class IO> void FilletWeldParms::Rows(IO& io, FILLWELD_appl_data_s& d) {
    using enum ItemKind;
    auto &a = d.face_set1, &b = d.face_set2;
    io.template row<Tag>(inputs, 0, a.collector, b.collector, a.section, b.section);
    io.template row<Integer>(leg_options, 2, a.leg_option, b.leg_option);
    // Must come before the row of the legs, which stores them as they are left here.
    if (io.writing)
        for (Formula* leg : {&a.leg, &b.leg}) DropMeasurement(*leg); // a size is decided once
    io.template row<ExpressionLen>(legs, 2, a.leg, b.leg);
    io.template row<Integer>(directions, 2, a.direction_flag, b.direction_flag);
    io.template row<ExpressionLen>(limits, 2, d.start, d.end);
    rows_of_options(io, d);
    io.template row<ExpressionLen>(sizes, 0, d.contour, d.spacing, count(d.number), d.length, d.extension);
    rows_of_picked_faces(io, d);
    rows_of_numbers(io, d);
    io.template row<Tag>(path_points, 2, d.start_path_ref, d.end_path_ref);
    io.template row<Integer>(where_open, 0, d.only_where_open);
    // Going on would overwrite what KeepNeighbours stored with whatever the record holds.
    if (io.writing) return; // the construction finds out what stands beside the joint
    io.template row<Tag>(Slot::ends_at, 0, d.ends_at);
    double first = 0, second = 0; // solids; above 0: at the start; below: at the end
    io.template row<DoubleLen>(Slot::bay, 0, d.bay.from, d.bay.to, first, second);
    // Undoes the coding in KeepNeighbours: 1 and 0 mean the start only, -1 and 0 the end only, 1
    // and -1 both, 0 and 0 neither.
    d.bay_ends = {first > 0, first < 0 || second < 0};
    std::vector<std::array<double, 2>> filled;
    // The slot needs its qualifier, since the local vector of the same name hides it.
    io.template list<DoubleLen>(Slot::filled, filled);
    for (const auto& [from, to] : filled) d.filled.push_back({from, to});
}
// The template is defined here and not in the header, so each kind of io needs its instantiation;
// a further kind would not link without one.
template void FilletWeldParms::Rows(ItemIO&, FILLWELD_appl_data_s&);
template void FilletWeldParms::Rows(Carrying&, FILLWELD_appl_data_s&);
template void FilletWeldParms::Rows(Contents&, FILLWELD_appl_data_s&);
// A weld that does not follow its plates is built once more when it is edited.
int FilletWeldParms::populate_parms(FEATURE_RECORD* f, ApplData& data, int mode) {
    constexpr int feature_version = 2;
    const int code = FilletBase::populate_parms(f, data, mode);
    // Emptying the list drops the body kept so far. AskKeptBody then answers null, which is why an
    // edit leads to a new construction. If the base class failed, the old body stays.
    if (!code) NeedItem<DIEDES_GENERIC_latent_body>(latent_body).Set(std::vector<BV_ENTITY_t>{});
    // An edited feature keeps the version that it was made with.
    if (f && mode == Populate::new_feature) f->SetVersion(feature_version);
    return code;
}
bool FilletWeldParms::IsAssociative(const FEATURE_RECORD* f) {
    auto* parms = parms_of<FilletWeldParms>(f);
    if (!parms) return false;
    FILLWELD_appl_data_s d;
    d.associative = false; // the first releases have no entry for it
    // Reads the one row that matters instead of the whole record. An entry that is not there
    // leaves the value set above.
    ItemIO io(*parms, false);
    rows_of_options(io, d);
    return d.associative;
}
BV_ENTITY_t FilletWeldParms::AskKeptBody(const DieDesItems& items) {
    // No item and an empty one, as populate_parms leaves it, both mean that no body is kept.
    const auto* item = items.Item<DIEDES_GENERIC_latent_body>(latent_body);
    return item && item->size() > 0 ? item->Ask(0) : BV_ENTITY_null;
}
void FilletWeldParms::KeepBody(DieDesItems& items, BV_ENTITY_t body) {
    items.NeedItem<DIEDES_GENERIC_latent_body>(latent_body).Set(0, body);
}
std::vector<FREC_diagnostic> FilletWeldParms::KeptNotes(DieDesItems& items) {
    std::vector<int> codes;
    std::vector<std::string> texts;
    ItemIO io(items, false);
    io.list<ItemKind::Integer>(note_codes, codes);
    io.list<ItemKind::String>(note_texts, texts);
    std::vector<FREC_diagnostic> notes;
    // Codes and texts lie in two slots and belong together by index. Should the lists differ in
    // length, the surplus is dropped: three codes and two texts give two notes. The last member is
    // not stored, so it is 1 for each note read back.
    for (std::size_t i = 0; i < std::min(codes.size(), texts.size()); ++i) notes.push_back({codes[i], texts[i], 1});
    return notes;
}
template <ItemKind K, class T> static void keep_list(DieDesItems& items, int slot, std::vector<T>& values) {
    // An empty list makes no new item, but it does clear one that is there. Without the second
    // condition, old values would outlive a construction that found none.
    if (!values.empty() || items.Item<GenericItem<K>>(slot)) ItemIO(items, true).list<K>(slot, values);
}
void FilletWeldParms::KeepNotes(DieDesItems& items, std::span<const FREC_diagnostic> notes) {
    std::vector<int> codes;
    std::vector<std::string> texts;
    for (const FREC_diagnostic& n : notes) codes.push_back(n.code), texts.push_back(n.text);
    keep_list<ItemKind::Integer>(items, note_codes, codes);
    keep_list<ItemKind::String>(items, note_texts, texts);
}
void FilletWeldParms::KeepPathLength(DieDesItems& items, double length) {
    // Without stored numbers there is nothing to update, and no item is made for the length alone.
    if (!items.Item<DIEDES_GENERIC_double_len>(numbers)) return;
    FILLWELD_appl_data_s d;
    // Reads the row, changes one value and writes it back, so that the parameters of the picks and
    // the gap survive.
    ItemIO reading(items, false), writing(items, true);
    rows_of_numbers(reading, d);
    d.stored_path_length = length;
    rows_of_numbers(writing, d);
}
void FilletWeldParms::KeepPick(DieDesItems& items, int side, const Seed& pick) {
    FILLWELD_appl_data_s d;
    ItemIO reading(items, false), writing(items, true);
    // The face and its parameters lie in different rows, and each row also holds the values of the
    // other plate. Both are read before anything is changed, or the other pick would be lost.
    rows_of_picked_faces(reading, d), rows_of_numbers(reading, d);
    // Side 0 is the first plate, anything else the second.
    FILLWELD_face_set_s& plate = side ? d.face_set2 : d.face_set1;
    plate.seed_face = pick.face;
    plate.seed_parameters = pick.parameters;
    rows_of_picked_faces(writing, d), rows_of_numbers(writing, d);
}
bool FilletWeldParms::WentRound(const DieDesItems& items) {
    // A weld without the item counts as one that did not go round.
    const auto* item = items.Item<DIEDES_GENERIC_int>(closed_path);
    return item && item->size() > 0 && item->Ask(0);
}
void FilletWeldParms::KeepWentRound(DieDesItems& items, bool closed) {
    // Writes only a change, so a weld that never went round gets no item at all.
    if (closed != WentRound(items)) items.NeedItem<DIEDES_GENERIC_int>(closed_path).Set({closed});
}
FilletWeldParms::Joint FilletWeldParms::JointAsDefined(const DieDesItems& items) {
    const auto* item = items.Item<DIEDES_GENERIC_double_len>(joint_as_defined);
    // The third value may be absent, and then the plates count as sunk, as in a default Joint.
    // Stored 120 and 0 give a path of 120 and sunk plates; with a third value of 0 they are not
    // sunk. Fewer than two values give the default, where both lengths are 0 for not known.
    return item && item->size() > 1 ? Joint{item->Ask(0), item->Ask(1), item->size() < 3 || item->Ask(2) != 0}
                                    : Joint{};
}
void FilletWeldParms::KeepJointAsDefined(DieDesItems& items, const Joint& joint) {
    // The flag is stored as 1 or 0 because the item holds doubles; JointAsDefined compares it with
    // 0.
    items.NeedItem<DIEDES_GENERIC_double_len>(joint_as_defined)
        .Set({joint.path, joint.elsewhere, joint.is_sunk ? 1. : 0.});
}
std::vector<Fillet::OtherLine> FilletWeldParms::OtherLines(DieDesItems& items) {
    std::vector<double> lengths;
    std::vector<std::array<Point3, 4>> places;
    ItemIO io(items, false);
    io.list<ItemKind::DoubleLen>(lengths_of_others, lengths);
    io.list<ItemKind::DoubleLen>(places_on_others, places);
    std::vector<Fillet::OtherLine> lines;
    // Length i belongs to the four places at i. Lines are made only as far as both lists reach.
    for (std::size_t i = 0; i < std::min(lengths.size(), places.size()); ++i) lines.push_back({lengths[i], places[i]});
    return lines;
}
void FilletWeldParms::KeepOtherLines(DieDesItems& items, std::span<const Fillet::OtherLine> lines) {
    std::vector<double> lengths;
    std::vector<std::array<Point3, 4>> places;
    for (const Fillet::OtherLine& line : lines) {
        lengths.push_back(line.length);
        places.push_back(line.places);
    }
    // Both lists have one entry for each line, so they are written together; one without the other
    // would pair lengths with the wrong places.
    keep_list<ItemKind::DoubleLen>(items, lengths_of_others, lengths);
    keep_list<ItemKind::DoubleLen>(items, places_on_others, places);
}
void FilletWeldParms::KeepNeighbours(DieDesItems& items, const SC_collector* solids, Fillet::Stretch left,
                                     Fillet::BayEnds ends, std::span<const Fillet::Stretch> stretches) {
    ItemIO io(items, true);
    // Null is written only over an item that exists, which takes back solids from an earlier
    // construction without making an item for none.
    if (solids || items.Item<DIEDES_GENERIC_tag>(ends_at)) io.owned(ends_at, 0, solids);
    // Packs two flags into two signed numbers. Start alone gives 1 and 0, end alone 0 - 1 = -1 and
    // 0, both 1 and -1, neither 0 and 0. Rows decodes them by sign, so the two must be changed
    // together.
    double first = ends.start - (!ends.start && ends.end), second = -(ends.start && ends.end);
    if (solids) io.row<ItemKind::DoubleLen>(bay, 0, left.from, left.to, first, second);
    std::vector<std::array<double, 2>> lengths;
    for (const Fillet::Stretch& s : stretches) lengths.push_back({s.from, s.to});
    keep_list<ItemKind::DoubleLen>(items, filled, lengths);
}
std::vector<tag_t> FilletWeldParms::Earlier(const DieDesItems& items) {
    std::vector<tag_t> bodies;
    // Each rule stands for one body, its first seed. That is taken unchecked, so a collector given
    // to KeepEarlier must have a seed in each rule.
    if (const auto* c = OM::find_as<SC_collector>(items.GetSingleDieDesItems<ItemKind::Tag>(earlier, 0)))
        for (const SC_rule& rule : c->AskRules()) bodies.push_back(rule.seeds[0]);
    return bodies;
}
void FilletWeldParms::KeepEarlier(DieDesItems& items, const SC_collector* welds) {
    ItemIO(items, true).owned(earlier, 0, welds);
}
std::vector<Point3> FilletWeldParms::BarePlaces(DieDesItems& items) {
    std::vector<Point3> places;
    ItemIO(items, false).list<ItemKind::DoubleLen>(bare_places, places);
    return places;
}
// Takes a copy because keep_list wants a vector that it could change, as the list function under
// it serves reading too.
void FilletWeldParms::KeepBarePlaces(DieDesItems& items, std::vector<Point3> places) {
    keep_list<ItemKind::DoubleLen>(items, bare_places, places);
}
FILLWELD_appl_data_s ReadFillet(FEATURE_RECORD& f) {
    auto* parms = parms_of<FilletWeldParms>(&f);
    if (!parms) ERROR_raise(Fault::wrong_parameters, FREC_ask_displayed_name(f) + " is no fillet weld");
    FILLWELD_appl_data_s d(&f);
    parms->read_parms(true, d);
    // Comes after reading, since the points follow from the stored picks.
    FILLWELD_update_seed_points(d);
    return d;
}
double SizeOf(const FILLWELD_appl_data_s& d) {
    const double first = d.face_set1.leg.value;
    // With legs of 6 and 8 this gives 6 under a standard that names one value, else (6 + 8) / 2 =
    // 7.
    return NamesOneValue(d.weld_standard) ? first : (first + d.face_set2.leg.value) / 2;
}

FEATURE_RECORD& MakeFillet(FILLWELD_appl_data_s& d, tag_t design_feature) {
    // The record may come from an existing feature, as one from ReadFillet does. It is detached
    // first, and if the creation raises an error it stays so.
    d.frec = nullptr;
    d.frec = &FREC_create(FilletWeldParms::ThisClass(), d);
    CpdUpdateDesignFeatureOfWeldFeature(*d.frec, design_feature);
    return *d.frec;
}

FilletWeldParms::Exps FilletWeldParms::appl_ask_exps(FEATURE_RECORD& f) {
    FILLWELD_appl_data_s d(&f);
    read_parms(true, d);
    Exps out;
    const auto list = [&](const Formula& v, const char* name) {
        // A size without an expression has nothing to show and is left out.
        if (v.exp) out.list.emplace_back(v.exp, name);
    };
    // With the throat toggle on, the first leg field holds the throat. It is listed under that
    // title, and the second leg is not listed.
    list(d.face_set1.leg, d.throat_toggle ? Title::throat_thickness : Title::first_leg);
    if (!d.throat_toggle && !NamesOneValue(d.weld_standard)) list(d.face_set2.leg, Title::second_leg);
    if (d.contour_type == Contour::convex || d.contour_type == Contour::concave) list(d.contour, Title::contour_height);
    list(d.start, "Distance from start");
    list(d.end, "Distance from end");
    return out;
}
FEATURE_PARMS::Edit FilletWeldParms::DoEditDialog(FEATURE_RECORD& f) {
    // When this check answers with a code, the user gets a warning instead of the dialog, and
    // nothing is edited.
    if (const int code = CheckInterpart()) {
        mtWarningDialog("Weld Defaults", {ERROR_decode(code)}, {"OK"});
        return {0, 0};
    }
    // Emptied before the dialog so that nothing from an earlier command is left, and again after
    // it. The callback has to run in between, and only when the dialog ended with code 0.
    ModuleRoot::EmptyWorkingFeatures();
    const Edit answer = FilletBase::DoEditDialog(f);
    if (!answer.code)
        WeldJA::WeldObjectBuilder::InvokeWorkingFeaturesCallback(WeldJA::WeldObjectBuilder::CommandName::Fillet, true);
    ModuleRoot::EmptyWorkingFeatures();
    return answer;
}

// ---- building -----------------------------------------------------------------------------------------------------

BodyResult FilletWeldParms::appl_create_body(ApplData& data) {
    const BodyResult result = FILLWELD_create_fillet_weld_body(static_cast<FILLWELD_appl_data_s&>(data));
    // Follows each construction, so that the volume belongs to the body just made.
    SetWeldVolume(OM_ask_object_tag(Feature()), result.body);
    return result;
}
int FilletWeldParms::WriteAttributes(FEATURE_RECORD& f) {
    FILLWELD_appl_data_s d(&f);
    read_parms(true, d);
    SetConnectedPartTitles(f, Family::weld, 2, false);
    PN_notify_object_updated(f.ask_tag());
    // A feature without a body gets its titles, but there is nothing to hatch or to copy to.
    if (const tag_t body = FREC_ask_body_eid(f)) {
        HatchWeld(body, SizeOf(d));
        // Stands after the titles are set, so that the body receives the feature's attributes as
        // they are now.
        CopyAttributes(f.ask_tag(), {&body, 1});
    }
    return 0;
}
void FilletWeldParms::Publish(FEATURE_RECORD& f) {
    const tag_t weld = f.ask_tag();
    FilletBase::Publish(f);
    ShowWeldState(GetDesignFeature(weld), f, 0); // it has one, too, in a subset that is shown alone
    if (CpdIsEnableStandaloneDfInWeld()) RaiseExit(WeldExit::WeldUpdated, {&weld, 1});
}

// The upper bound is excluded: 12 and 17 fill the holes whatever was asked, 11 and 18 only on
// request. The range must stay, or welds of those versions would change their shape when built
// again.
static bool fills_unasked(int version) { return version >= 12 && version < 18; }
bool FilletWeldParms::FillFaceSet1(int version, FILLWELD_FillFaceHoles_e fill) {
    return FILLWELD_fills_holes(fill, 0) || fills_unasked(version);
}
bool FilletWeldParms::FillFaceSet2(int version, FILLWELD_FillFaceHoles_e fill) {
    return FILLWELD_fills_holes(fill, 1) || fills_unasked(version);
}

// ---- answers to the finder of connected parts ---------------------------------------------------------------------

bool FilletWeldParms::HasBothPlates() const {
    const auto faces = Inputs().faces;
    return faces[0] && faces[1];
}
bool FilletWeldParms::LinksBroken() {
    // A weld that lacks one of its collectors is not reported as broken. The source files are
    // looked for only if the inputs themselves are in order.
    return HasBothPlates() && (AreInputsBroken(Inputs()) || AreSourceFilesMissing(Inputs()));
}
FaceSets FilletWeldParms::AskParentFaces() {
    FaceSets sets = FilletBase::AskParentFaces();
    // Callers get the faces of both plates or none, never those of one alone.
    return sets.faces.size() == 2 ? sets : FaceSets{};
}
// What was picked, be it still there or not.
static std::vector<tag_t> faces_ever_picked(const SC_collector& c) {
    // The collector yields what it finds now, the rules also the seeds that may be gone. A face
    // can occur twice, which does not matter where it is only looked up.
    std::vector<tag_t> out = each(c.AskEntities(), &SC_entity::entity);
    for (const SC_rule& r : c.AskRules()) out.insert(out.end(), r.seeds.begin(), r.seeds.end());
    return out;
}
// The faces of the weld that lie on each plate: their labels stand for one face of it.
std::vector<std::vector<tag_t>> FilletWeldParms::AskBaseFaces(tag_t body) {
    // Answers with two lists, first plate and second plate, or with none at all.
    if (!body || !HasBothPlates()) return {};
    const auto inputs = Inputs();
    const std::array plates{faces_ever_picked(*inputs.faces[0]), faces_ever_picked(*inputs.faces[1])};
    std::vector<std::vector<tag_t>> out(2);
    const std::vector<LabelEntry> labels = GetLabelTable();
    for (const tag_t face : ES_solid_ask_faces(body)) {
        const auto label = FREF_ask_face_label_of_fref(face);
        // A face without a label is looked up under number 0.
        const auto entry = std::ranges::find(labels, label ? label->number : 0, &LabelEntry::number);
        // A face with several origins cannot be assigned to one plate, so only those with exactly
        // one count.
        if (entry == labels.end() || entry->origins.size() != 1) continue;
        const bool first = std::ranges::count(plates[0], entry->origins[0]),
                   second = std::ranges::count(plates[1], entry->origins[0]);
        // The flag second serves as index: 0 for the first plate, 1 for the second. A face that
        // was picked for both plates does not settle it, so there side_of decides from the kernel
        // face.
        if (first || second)
            out[first && second ? Fillet::side_of(PX_ask_ptag_of_ky_eid(face)) : second].push_back(face);
    }
    // If one plate has no face here, the other is not reported either.
    return out[0].empty() || out[1].empty() ? std::vector<std::vector<tag_t>>{} : out;
}
std::vector<FEATURE_RECORD*> FilletWeldParms::AskConnectionFinderSiblingMembers() {
    FEATURE_RECORD* f = Feature();
    return f ? SetMembers<FilletWeldParms>(*f) : std::vector<FEATURE_RECORD*>{};
}
// The place is the refreshed pick on the first plate. The feature must exist, as it is not checked
// here.
Point3 FilletWeldParms::AskPlaceAtEnd() const { return ReadFillet(*Feature()).face_set1.seed_point; }
std::vector<tag_t> FilletWeldParms::AskConnectionFinderBodies() {
    // A suppressed weld offers no bodies, nor do parameters without a feature.
    const FEATURE_RECORD* f = Feature();
    return f && !SUP_ask_suppress_frec(*f) ? GetWeldBodiesInFeatureSet() : std::vector<tag_t>{};
}
} // namespace KYR::Weld

bool FILLWELD_is_a_fillweld_frec(const FEATURE_RECORD* f) { return KYR::Weld::FilletWeldParms::IsFilletWeld(f); }
int FILLWELD_create_fillet_weld_feature(FILLWELD_appl_data_s& record, tag_t design_feature) {
    // Turns an error raised on the way into a code. The new feature is found in the record.
    return ERROR_as_code([&] { KYR::Weld::MakeFillet(record, design_feature); });
}

const char* WeldFillet_contour_str(KYR::Weld::Contour c) {
    // The names are matched to the values of Contour by position, so they must follow the order of
    // that enumeration.
    return KYR::Weld::NameOf(c, {"None", "Convex", "Flush", "Concave"});
}
const char* WeldFillet_method_str(bool skip_weld) { return skip_weld ? "Skip" : "Continuous"; }
const char* WeldFillet_type_str(FILLWELD_joint j) {
    // Also matched by position, here to the values of FILLWELD_joint.
    return KYR::Weld::NameOf(j, {"Fillet T-Joint", "Fillet Lap Joint", "Fillet Corner Joint"});
}
