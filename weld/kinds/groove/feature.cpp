// What a groove weld stores, and what it answers.
#include "weld/kinds/groove/feature.h"
#include "host/feature/earlier.h"
#include "host/ui/part_navigator.h"
#include "weld/base/commit/steps.h"
#include "weld/base/design/design_feature.h"
#include "weld/base/exits/exits.h"
#include "weld/base/feature/contents.h"
#include "weld/base/feature/hatching.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/geometry/section.h"
#include "weld/base/terms/kind_titles.h"
#include "weld/base/terms/work_place.h"
#include "weld/kinds/groove/body.h"
#include "weld/kinds/groove/create.h"
#include "weld/kinds/groove/faults.h"

// Registers two parameter classes with the object model and implements the current one, which maps
// its numbered slots to GWELD_appl_data_s and back. Rows fixes the layout, exchange completes it
// on reading, and ReadGroove gives the other functions a fresh copy of the data by value. A build
// first looks for the earliest weld that cuts the same plates, creates the body with those plates
// uncut, and then applies the cut. Segments of an intermittent weld share one preparation setting,
// which passes to another segment when its holder is suppressed, fails or is deleted.
OM_REGISTER(KYR::WeldGrooveBCParms, 7000, KYR::OM::parameters, "KYR::WELD", 5, "WeldGrooveBCParms")
OM_REGISTER(KYR::WeldGrooveParms, 6000, KYR::OM::parameters, "KYR::WELD", 5, "WeldGrooveParms")

using namespace KYR;
using namespace KYR::Weld;
using P = WeldGrooveBCParms;

// The prefix is a fallback: ask_name_prefix uses it when the stored shape has no entry in the
// table of looks, and also while there is a missing-parts alert.
const WeldTraits& P::Traits() const {
    static constexpr WeldTraits traits{.className = "KYR::WeldGrooveBCParms",
                                       .journalName = "QVOpen.Weld.Groove",
                                       .genericName = "WELD_GROOVE",
                                       .namePrefix = "Retained Weld", // of one that has none of the shapes
                                       .icon = "exclamationred",
                                       .kind = Kind::groove,
                                       .flags = no_copy | no_rollback | multi_body | shows_parent | shows_retained |
                                                alerts_links | lends_attributes};
    return traits;
}
// The indices follow the owned row in Rows: 0 to 2 are faces, top edges and bottom edges of the
// first plate, 3 to 5 the same of the second. The sections are therefore handed out as both bottom
// edges (2, 5), then both top edges (1, 4). A change to the order in Rows has to be repeated here.
WeldInputs P::Inputs() const {
    const auto at = [this](int i) { return GetSingleDieDesItems<ItemKind::Tag>(inputs, i); };
    const auto section = [&](int i) { return OM::find_as<SC_section>(at(i)); };
    return {.faces = {OM::find_as<SC_collector>(at(0)), OM::find_as<SC_collector>(at(3))},
            .sections = {section(2), section(5), section(1), section(4)}};
}
// ---- the record ---------------------------------------------------------------------------------------------------

template <class IO> void P::Rows(IO& io, GWELD_appl_data_s& d) {
    using enum ItemKind;
    // One list of fields serves the three kinds of IO instantiated below, so reading, writing and
    // the other passes cannot drift apart. Values are found again by their position, as option()
    // does, so a new one belongs at the end of its row; inserting one in the middle would shift
    // what stored parts mean.
    auto &a = d.first_set, &b = d.second_set;
    GWELD_section_parms_s& s = d.section;
    io.owned(inputs, 6, a.faces, a.top_edges, a.bottom_edges, b.faces, b.top_edges, b.bottom_edges);
    io.template row<FaceRef>(seed_faces, 0, a.seed_face, b.seed_face);
    io.template list<FaceRef>(first_start_faces, a.start_faces);
    io.template list<FaceRef>(first_end_faces, a.end_faces);
    io.template list<FaceRef>(second_start_faces, b.start_faces);
    io.template list<FaceRef>(second_end_faces, b.end_faces);
    io.template row<Integer>(options, 18, s.groove_type, d.output_type, d.root_update, d.field_weld, d.top_extension,
                             d.bottom_extension, d.number_of_face_sets, d.skip_method, d.is_spacing,
                             d.is_number_of_welds, d.is_segment_length, d.sequence_number, d.output_geometry,
                             d.prepare_edges, s.contour_shape, s.groove_shape, a.normal_reversed, b.normal_reversed,
                             d.taper_method, d.wanted_preparation, s.shares_opening, d.joint);
    // Fourteen values, the number that appl_ask_exps demands. The tapers and the groove angle keep
    // their places here although they also stand in the row of angles; dropping them would move
    // the values behind them.
    io.template row<ExpressionLen>(lengths, 0, d.start_distance, d.end_distance, old(d.taper_start), old(d.taper_end),
                                   d.spacing, count(d.number_of_welds), d.segment_length, s.contour_height,
                                   s.root_opening, s.root_penetration, s.penetration_depth, s.second_penetration_depth,
                                   old(s.groove_angle), s.groove_radius);
    io.template row<DoubleLen>(help_places, 0, a.help_u, a.help_v, b.help_u, b.help_v, count(s.chamfer_angle));
    io.template row<Expression>(angles, 0, s.groove_angle, d.taper_start, d.taper_end);
}
template void P::Rows(ItemIO&, GWELD_appl_data_s&);
template void P::Rows(Carrying&, GWELD_appl_data_s&);
template void P::Rows(Contents&, GWELD_appl_data_s&);

// Writing ends after making sure that the items for the results exist, because set_limit_point
// does nothing without its item. The flags that follow are derived on reading only and have no
// place in Rows.
void P::exchange(ItemIO& io, GWELD_appl_data_s& d) {
    GWELD_section_parms_s& s = d.section;
    Rows(io, d);
    if (io.writing) {
        NeedItem<DIEDES_GENERIC_latent_body>(latent_body);
        NeedItem<DiedesGenericOutputTag>(centre_line);
        NeedItem<DIEDES_GENERIC_double_len>(limit_points);
        return;
    }
    // A stored zero is read as two face sets, one for each plate.
    if (!d.number_of_face_sets) d.number_of_face_sets = 2;
    // The number of welds is stored among lengths, as a real number; 3.7 becomes 3 segments, not
    // 4.
    d.number_of_welds.value = std::trunc(d.number_of_welds.value);
    // Openings up to 1e-10 count as none. The penetration is tested by its absolute value, so a
    // negative one still counts as present, whereas a second depth that is negative counts as
    // absent.
    s.has_root_opening = s.root_opening.value > 1e-10;
    s.has_root_penetration = std::abs(s.root_penetration.value) > 1e-10;
    s.no_second_penetration = s.second_penetration_depth.value <= 1e-10;
}
int P::populate_parms(FEATURE_RECORD* f, ApplData& data, int mode) {
    set_parm_type(groove_parm_type);
    const auto& r = static_cast<const GWELD_appl_data_s&>(data);
    // The old places are fetched before the base class takes over the new data. Only the first
    // four values are compared, since the fifth in that slot is the chamfer angle. A new weld has
    // nothing stored yet, so nothing is remembered for it here.
    const std::vector<double> picks{r.first_set.help_u, r.first_set.help_v, r.second_set.help_u, r.second_set.help_v},
        before = Remembered(help_places);
    if (Remembered(own_shares).empty() && before.size() >= 4 && !std::ranges::equal(picks, std::span(before).first(4)))
        Remember(own_shares, picks); // of an older part, and picked anew
    return GrooveBase::populate_parms(f, data, mode);
}
// Answers -1 when the row is missing or too short for the entry, as in a record stored with fewer
// options. Callers therefore test for values above zero.
int P::option(Option entry) const {
    const auto* item = Item<DIEDES_GENERIC_int>(options);
    return item && entry < item->size() ? item->Ask(entry) : -1;
}
// Six numbers hold both points: end 0 reads 0 to 2, end 1 reads 3 to 5. Until six are stored the
// answer is the origin, which cannot be told from a real point there.
Point3 P::limit_point(int end) const {
    const auto* item = Item<DIEDES_GENERIC_double_len>(limit_points);
    return item && item->size() == 6 ? Point3{item->Ask(3 * end), item->Ask(3 * end + 1), item->Ask(3 * end + 2)}
                                     : Point3{};
}
// Both points are written together, so the other one is read back first. When the first of the two
// is set, the other is stored as the origin until its own call comes.
void P::set_limit_point(int end, const Point3& p) {
    auto* item = Item<DIEDES_GENERIC_double_len>(limit_points);
    if (!item) return;
    const Point3 first = end ? limit_point(0) : p, last = end ? p : limit_point(1);
    item->Set({first.x, first.y, first.z, last.x, last.y, last.z});
}
std::vector<double> P::Remembered(Slot slot) const {
    const auto* item = Item<DIEDES_GENERIC_double_len>(slot);
    return item ? item->Ask() : std::vector<double>{};
}
// Writes only on a change, so equal values leave the item untouched, and an empty list does not
// create an item that is missing.
void P::Remember(Slot slot, const std::vector<double>& values) {
    if (values != Remembered(slot)) NeedItem<DIEDES_GENERIC_double_len>(slot).Set(values);
}
// The stored seeds are compared with the prototypes of the welds, so another occurrence of the
// same body is no change. The comparison goes by order too: the same welds in another order are
// stored again. An empty list clears the slot.
void P::KeepEarlier(const tag_list& welds) {
    tag_list known, now;
    if (const auto* kept = OM::find_as<SC_collector>(GetSingleDieDesItems<ItemKind::Tag>(earlier, 0)))
        for (const SC_rule& rule : kept->AskRules()) known.push_back(rule.seeds[0]);
    for (const tag_t shown : welds) now.push_back(DIEDES_UTILS_OCC_ask_prototype_of_tag(shown));
    if (now == known) return;
    const auto rules = SC_rule_for_each(SC_rule_type::Body, welds);
    ItemIO(*this, true).owned(earlier, 0, now.empty() ? nullptr : SC_collectorFactory::from_rules(PartAtWork(), rules));
}
// Zero leaves the centre line that is already kept.
void P::KeepCentreLine(tag_t curve) {
    if (curve) KeepOutputs(*this, centre_line, {curve});
}

// Raises for a record that is no groove weld, so callers that may meet others test with parms_of
// first, or go through GWELD_read_parms for a code. The data carries its record along.
GWELD_appl_data_s Weld::ReadGroove(FEATURE_RECORD& f) {
    auto* parms = parms_of<P>(&f);
    if (!parms) ERROR_raise(Fault::groove_not_read);
    GWELD_appl_data_s d;
    d.frec = &f;
    parms->read_parms(true, d);
    return d;
}

// Lists the expressions that matter for the present shape; a value without an expression is left
// out. The code is set when the row of lengths is missing or has fewer than fourteen values.
P::Exps P::appl_ask_exps(FEATURE_RECORD& f) {
    using enum GWELD_shape;
    const GWELD_appl_data_s d = ReadGroove(f);
    const GWELD_section_parms_s& s = d.section;
    constexpr int first_version = 14; // values; later ones stand behind them
    const auto* stored = Item<DIEDES_GENERIC_exp_len>(lengths);
    Exps out{stored && stored->size() >= first_version ? 0 : int{Fault::wrong_parameters}, {}};
    const auto list = [&](const Formula& value, const char* name, bool used = true) {
        if (value.exp && used) out.list.emplace_back(value.exp, name);
    };
    if (!out.code) {
        list(d.start_distance, "Distance from start");
        list(d.end_distance, "Distance from end");
        list(s.contour_height, "Contour Height", !IsStraight(s.contour_shape));
        list(s.root_opening, "Root Opening", !IsFlared(s.groove_shape));
        list(s.penetration_depth, "Penetration Depth");
        list(s.groove_radius, "Groove Radius", s.groove_shape == u || s.groove_shape == j);
    }
    // These stand outside the test because they come from the row of angles and do not depend on
    // the number of lengths.
    list(d.taper_start, "Taper Start");
    list(d.taper_end, "Taper End");
    // The range relies on the order of the enumerators: the shapes from v to j have an angle.
    list(s.groove_angle, "Groove Angle", s.groove_shape >= v && s.groove_shape <= j);
    return out;
}

// ---- names and icons ----------------------------------------------------------------------------------------------

namespace {
// Negative, so that they cannot collide with a shape, which is an index from 0 up.
constexpr int parent_icon = -2, retained_icon = -1;
struct Look {
    const char *name, *icon;
};
// The shape is the index, so the order has to match GWELD_shape. Both flared looks appear twice: 5
// and 7 give Flared V, 6 and 8 Flared Bevel. Anything outside 0 to 8, such as the -1 of a missing
// option, gives null.
const Look* look_of(int shape) {
    static constexpr Look flared_v{"Flared V", "qv_weldpt_flared_v_groove"},
        flared_bevel{"Flared Bevel", "qv_weldpt_flared_bevel_groove"};
    static constexpr Look looks[] = {{"Square Butt", "qv_weldpt_square_butt"},
                                     {"V Weld", "qv_weldpt_v_groove"},
                                     {"Bevel Weld", "qv_weldpt_bevel_groove"},
                                     {"U Weld", "qv_weldpt_u_groove"},
                                     {"J Weld", "qv_weldpt_j_groove"},
                                     flared_v,
                                     flared_bevel,
                                     flared_v,
                                     flared_bevel};
    return shape >= 0 && shape < std::ssize(looks) ? &looks[shape] : nullptr;
}
} // namespace

std::string P::ask_icon() {
    const Look* look = look_of(GetShape());
    return look && !IsParentOfTransform() && !AskMissingPartsAlert(Feature()) ? look->icon : Icon();
}
std::string P::ask_name_prefix() {
    const Look* look = look_of(GetShape());
    return look && !AskMissingPartsAlert(Feature()) ? look->name : Traits().namePrefix;
}
// A caller passes a shape, or one of the two negative values. For parent_icon the record decides:
// unless it is the parent of a transform, its own shape or the retained icon takes over, and the
// state shown on its design feature is refreshed as well. A number without a look falls back to
// that of shape 0.
const char* Weld_GetGrooveIcon(FEATURE_RECORD* f, int icon) {
    if (auto* parms = parms_of<DIEDES_GENERIC_BODY_PARMS>(f);
        icon == parent_icon && parms && !parms->IsParentOfTransform()) {
        const int shape = parms_of<P>(f) ? parms_of<P>(f)->GetShape() : 0;
        icon = AskMissingPartsAlert(f) ? retained_icon : shape;
        ShowWeldState(GetDesignFeature(f->ask_tag()), *f, shape);
    }
    if (icon == parent_icon) return "qv_weldpt_parent";
    return icon == retained_icon ? "exclamationred" : (look_of(icon) ? look_of(icon) : look_of(0))->icon;
}

// ---- building -----------------------------------------------------------------------------------------------------

std::vector<BREF*> P::ask_modifying_brefs(FEATURE_RECORD& f) {
    // A body that appears on both sides of the joint is listed once. The test sees the list as it
    // grows, so repeats within the second group are dropped too.
    auto [plates, second] = Groove::PlatesToPrepare(ReadGroove(f));
    std::ranges::copy_if(second, std::back_inserter(plates),
                         [&plates = plates](BREF* b) { return !std::ranges::count(plates, b); });
    return plates;
}
// The plates are put back to their state before the first cut for as long as uncut lives, so it
// has to stay in scope until the body is made. With segments stamped 10 and 12, the one at 12 is
// built on plates from before 10; the one at 10 is itself the first and gets null.
BodyResult P::appl_create_body(ApplData& data) {
    if (ask_parm_type() != groove_parm_type) return {};
    const FEATURE_RECORD* first = FirstToCut(); // this one needs the plates whole
    const BodiesBefore uncut(first->time_stamp() < Feature()->time_stamp() ? first : nullptr);
    return GWELD_create_feature_body(static_cast<GWELD_appl_data_s&>(data));
}
int P::ApplyFeature(FEATURE_RECORD& f, BuildMode mode) {
    GrooveBase::ApplyFeature(f, mode);
    return GWELD_apply_feature(&f);
}

// Starts from the segment that cuts for this weld's own set, then looks through the groove welds
// of the part for an earlier one with the same joint number. Zero, or the -1 of an older record,
// means no shared joint and skips the search.
const FEATURE_RECORD* P::FirstToCut() const {
    const FEATURE_RECORD* first = CuttingSegment(Feature());
    if (const int own = option(joint); own > 0) // a double bevel has a weld on each side of the plate
        for (const P* other : OM::objects_of<P>(ask_part()))
            if (const FEATURE_RECORD* f = other->Feature();
                f && other->option(joint) == own && f->time_stamp() < first->time_stamp())
                first = f;
    return first;
}

// ---- segments -----------------------------------------------------------------------------------------------------

FEATURE_RECORD* Weld::CuttingSegment(FEATURE_RECORD* f) {
    constexpr auto cuts = [](FEATURE_RECORD* segment) {
        return ReadGroove(*segment).prepare_edges != GWELD_preparation::none;
    };
    if (!parms_of<P>(f) || ReadGroove(*f).skip_method != GWELD_method::skip) return f;
    const std::vector<FEATURE_RECORD*> all = SetMembers<P>(*f);
    const auto cutting = std::ranges::find_if(all, cuts);
    return cutting == all.end() ? f : *cutting;
}
// Keeps the option and the title on the feature in step; each setting other than zero reads "Yes".
void P::SetPreparation(int how) {
    SetSingleDieDesItems<ItemKind::Integer>(options, preparation, how);
    WELD_assign_str_attribute(Feature()->ask_tag(), Title::prepared_edges, how ? "Yes" : "No");
}
// Hands the setting to the last member of the set that is still alive: not this one, not
// suppressed, without an error and not about to be deleted. That member is logged for update,
// since it now has the cut to make. The own setting stays as it is; callers clear it when the
// answer is true. Without an heir nothing changes, so the weld still prepares its edges once it is
// back.
bool P::LeavePreparation(const OM::Set& deleting) {
    const int how = option(preparation);
    if (how <= 0) return false;
    std::vector<FEATURE_RECORD*> others = SetMembers<P>(*Feature());
    std::erase_if(others, [&](const FEATURE_RECORD* m) {
        return m == Feature() || m->IsSuppressed() || m->AskLastError() || deleting.contains(m->ask_tag());
    });
    if (others.empty()) return false;
    parms_of<P>(others.back())->SetPreparation(how);
    UPDATE_log_object_to_update(others.back()->ask_tag());
    return true;
}
int P::DeleteLinks(FEATURE_RECORD& f, bool unlink, OM::Set& deleting) {
    if (!unlink && deleting.contains(f.ask_tag())) LeavePreparation(deleting); // while it is still in its set
    return GrooveBase::DeleteLinks(f, unlink, deleting);
}
// Cleared only after another segment has taken over, so that the set neither loses its preparation
// nor has it twice.
void P::UpdateSuppressed(FEATURE_RECORD&) {
    if (LeavePreparation({})) SetPreparation(0);
}
// The same handover as on suppression: the remaining segments need their groove even if this one
// has no body.
void P::BuildFailed(FEATURE_RECORD&) {
    if (LeavePreparation({})) SetPreparation(0);
}

// The body may be missing, and then only the feature gets its titles. Attributes are copied to the
// body last, after the titles are set.
int P::WriteAttributes(FEATURE_RECORD& f) {
    SetConnectedPartTitles(f, Family::weld, 2, false);
    PN_notify_object_updated(f.ask_tag());
    if (const tag_t body = FREC_ask_body_eid(f)) {
        HatchWeld(body, ReadGroove(f).section.penetration_depth.value);
        CopyAttributes(f.ask_tag(), {&body, 1});
    }
    return 0;
}
// Gives 0 for anything but a groove weld, and outside collaborative design.
tag_t P::CreateUpdateDesignFeature(tag_t weld) {
    auto* f = OM::find_as<FEATURE_RECORD>(weld);
    auto* parms = parms_of<P>(f);
    if (!parms || !IsCollaborativeDesign()) return 0;
    const tag_t design_feature =
        RefreshDesignFeature(CpdGetWeldFeatureObjects(*f), parms->Get9KWFeatureSpecificMetaData(), WhenNone::create);
    ShowWeldState(design_feature, *f, parms->GetShape());
    return design_feature;
}
// Without standalone design features only the state of an existing one is refreshed, and the exit
// is not raised. Otherwise the design feature is brought up to date before the links are converted
// and the exit tells others of the weld.
void P::Publish(FEATURE_RECORD& f) {
    const tag_t weld = f.ask_tag();
    if (!CpdIsEnableStandaloneDfInWeld()) // it has one, too, in a subset that is shown alone
        return ShowWeldState(GetDesignFeature(weld), f, GetShape());
    CreateUpdateDesignFeature(weld);
    ConvertXformsToConnectedToUsageLink();
    RaiseExit(WeldExit::WeldUpdated, {&weld, 1});
}

// ---- in other parts -----------------------------------------------------------------------------------------------

tag_list P::AskShownObjects() const { return KeptBody() ? tag_list{KeptBody()} : tag_list{}; }
tag_t P::AskOwningBody() { return GWELD_ask_feat_body(OM_ask_object_tag(Feature())); }
Point3 P::AskPlaceAtEnd() const { return Weld::ReadGroove(*Feature()).first_set.help_point; }
void P::fixup_on_import() {
    if (const FEATURE_RECORD* f = Feature()) CheckPastedId(*f);
}
// The set that the weld belongs to has to travel with it, because its segments find each other
// through that set.
void P::prepare_for_xfer(OM::Set& transferred) {
    if (const FEATURE_RECORD* set = Feature() ? FSET_frec_ask_group_of_member(*Feature()) : nullptr)
        transferred.insert(set->ask_tag());
    GrooveBase::prepare_for_xfer(transferred);
}

// ---- for other libraries ------------------------------------------------------------------------------------------

bool GWELD_is_a_GrooveWeld_frec(const FEATURE_RECORD* f) { return parms_of<P>(f); }
// Without a record the data stays as the caller filled it, and that is no error. Otherwise it is
// replaced as a whole, and changes not yet stored are lost; the help points are then worked out
// from the stored places on the faces.
int GWELD_read_parms(GWELD_appl_data_s& d) {
    if (!d.frec) return 0;
    if (!parms_of<P>(d.frec)) return Fault::groove_not_read;
    d = ReadGroove(*d.frec);
    GWELD_evaluate_help_points(d);
    return 0;
}
tag_t GWELD_ask_feat_body(tag_t feature) {
    const auto* f = OM::find_as<FEATURE_RECORD>(feature);
    return parms_of<P>(f) ? FREC_ask_body_eid(*f) : 0;
}
// Gives 0 both for a record that is no groove weld and for one whose centre line has not been
// kept.
tag_t GWELD_ask_centerline_curve(const FEATURE_RECORD* f) {
    const auto* parms = parms_of<P>(f);
    return parms ? parms->GetSingleDieDesItems<ItemKind::OutputTag>(P::centre_line, 0) : 0;
}
// Null and parameters of another kind count as not broken.
bool GWELD_are_links_broken(FEATURE_PARMS* parms) {
    auto* groove = dynamic_cast<P*>(parms);
    return groove && groove->LinksBroken();
}
