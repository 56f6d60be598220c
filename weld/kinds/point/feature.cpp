// What a weld point stores, what it rests on, and what goes with it.
#include "weld/kinds/point/feature.h"
#include "host/feature/links.h"
#include "host/feature/smart.h"
#include "host/system/text.h"
#include "host/ui/part_navigator.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/feature/links.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/sheet/placing.h"
#include "weld/base/terms/kind_titles.h"
#include "weld/base/terms/measured.h"
#include "weld/base/terms/traits.h"
#include "weld/kinds/point/faces.h"
#include "weld/kinds/point/images.h"

// Stores the record of a weld point in numbered rows of the feature and answers questions from
// them. WELDPT_build creates or edits the feature; populate_parms then takes the record in,
// samples section edges, logs replaced objects for deletion and writes the rows. AskRecord reads
// them back through the same exchange function, so both directions share one layout, and single
// values are read by their position in it. The free functions go through WELDPT_get_weldpt_parms
// and thus serve the class with a body as well.
OM_REGISTER(KYR::WeldPtParms, 1000, KYR::OM::parameters, "KYR::WELD", 5, "WeldPtParms")

using namespace KYR;
using namespace KYR::Weld;
using Record = WELDPT_appl_data_s;

namespace {
// Counts on from 6, so tags is 7 and reals is 9. The WELD_ITEM lines of the class name 6 and 7 as
// plain numbers and would have to change along with these.
enum Slot { integers = 6, tags, formulas, reals, first_points, second_points, face_points }; // behind the face sets
constexpr int default_csys_entry = 19;

// Serves for reading and writing, so the order of the arguments is the storage layout. Entries are
// also reached by number, such as 3 for the sheet type, 9 for the display and 10 for the weld
// type; inserting a value before them would shift them all.
void exchange(ItemIO io, Record& d, WeldPtParms::UpdateState state) {
    io.row<ItemKind::Integer>(integers, 11, out(state), d.output_type, d.point_method, d.ref_sheet_type, d.location,
                              d.extend_method, d.spacing_method, d.reserved, d.sequence_number, d.display_type,
                              d.weld_type, d.projection_method, d.connecting_only_one_part, d.spacing_calc_method,
                              d.datum_major_direction, d.datum_first_ref_direction, d.datum_second_ref_direction,
                              d.size_method, d.creation_direction, out(false), out(false));
    // The given point is entry 0 and the coordinate system entry 4, where InputPoint and Csys look
    // for them.
    io.row<ItemKind::Tag>(tags, 6, d.point, d.first_section.section, d.second_section.section,
                          d.ref_sheet_faces.section, d.csys, d.mirror_plane, d.translate_csys, d.projection_direction,
                          d.section_plane);
    // These ten values fill entries 0 to 9. The matrix of the surroundings begins at 10, so
    // another value here means moving surroundings_entry.
    io.row<ItemKind::Double>(reals, 4, d.guide_distance, d.radius, d.height_above, d.total_height, d.default_width,
                             d.default_height, d.hole_size, d.slot_width, d.slot_length, d.stud_size);
    io.list<ItemKind::DoubleLen>(first_points, d.first_section.points);
    io.list<ItemKind::DoubleLen>(second_points, d.second_section.points);
    io.list<ItemKind::DoubleLen>(face_points, d.ref_sheet_faces.points);
}

// Only those that place the point become expressions of the part.
void store_formulas(DIEDES_GENERIC_exp_len& item, const Record& d) {
    // The formula is taken by value, since dropping its measurement must not alter the caller's
    // record. The numbers follow the order in which AskRecord reads the row.
    const auto store = [&](int i, Formula f) {
        constexpr int spacing_distance = 3;
        if (i <= spacing_distance) DropMeasurement(f);
        if (f.exp)
            item.Set(i, f.exp);
        else
            item.SetText(i, f.text);
    };
    if (d.point_method == Record::Method::Multiple) {
        if (d.location == Record::Location::AlongGuideEdge) store(0, d.offset_distance);
        store(1, d.start_distance);
        store(2, d.end_distance);
        // Only one of the two is stored, so with a given number of points AskGuideCurveExpressions
        // has no spacing to return.
        d.spacing_method == Record::Spacing::Distance ? store(3, d.spacing_distance) : store(4, d.number_of_points);
    } else if (d.point_method == Record::Method::Translate) {
        store(5, d.translate_x);
        store(6, d.translate_y);
        store(7, d.translate_z);
    }
}

// A fixed point keeps where the edges were, and lets go of the section.
void sample_edges(WELDPT_section_points_s& s, Record::Output output) {
    // Points that are already there win over the section, so a record that was sampled before is
    // not sampled again.
    if (!s.section || !s.points.empty()) return;
    const auto* section = OM::find_as<SC_base>(s.section);
    if (!section) ERROR_raise(Fault::unusable_input, "Object not allowed for Section input");
    s.points = EdgeMiddles(section);
    // Clears the tag in the record while logging the old one. This has to follow the sampling,
    // which still reads the section.
    if (output == Record::Output::Fixed) UPDATE_log_object_to_delete(std::exchange(s.section, 0));
}
} // namespace

const WeldTraits& WeldPtParms::Traits() const {
    static constexpr WeldTraits traits{.className = "KYR::WeldPtParms",
                                       .journalName = "",
                                       .genericName = "WELD_POINT",
                                       .namePrefix = "Retained",
                                       .icon = "point",
                                       .kind = Kind::resistance_spot,
                                       .flags = no_copy | no_rollback | point_attributes | point_locks,
                                       .typeName = "WELD_PT"};
    return traits;
}

// ---- the record ---------------------------------------------------------------------------------------------------

std::unique_ptr<ApplData> WeldPtParms::alloc_appl_data(FEATURE_RECORD* f) { return std::make_unique<Record>(f); }

Record WeldPtParms::AskRecord() const {
    Record d(AskFrec());
    // Before the first store there are no rows, and the record carries just its feature.
    if (GetNumDiedesItems() == 0) return d;
    d.distance_tolerance = GetDistanceTol();
    d.angle_tolerance = GetAngleTol();
    d.base_value = GetParmType();
    // The same class reads and writes and so wants an object that it may change; false makes it
    // read.
    ItemIO io(const_cast<WeldPtParms&>(*this), false);
    exchange(io, d, {});
    io.row<ItemKind::ExpressionLen>(formulas, 0, d.offset_distance, d.start_distance, d.end_distance,
                                    d.spacing_distance, d.number_of_points, d.translate_x, d.translate_y,
                                    d.translate_z);
    // The rows may still hold a direction or plane from an earlier method. Cleared here, they
    // cannot mislead code that takes a section plane as the sign of a pattern, as
    // move_onto_own_faces does.
    if (d.projection_method != Record::Projection::AlongVector) d.projection_direction = 0;
    if (d.location != Record::Location::SectionPlane) d.section_plane = 0;
    d.face_set_info = WELDPT_read_item_facesets(*this);
    return d;
}
int WeldPtParms::read_parms(bool, ApplData& data) {
    auto& d = static_cast<Record&>(data);
    Record stored = AskRecord();
    // The stored record replaces everything but the two feature pointers, which stay the caller's.
    stored.frec = d.frec;
    stored.ref_sheet_frec = d.ref_sheet_frec;
    d = std::move(stored);
    return 0;
}

int WeldPtParms::populate_parms(FEATURE_RECORD* f, ApplData& data, int mode) {
    constexpr int edit = 2;
    Record d = static_cast<Record&>(data); // the caller's serves for the next point of the row as it is
    if (d.IsImage() && f) TakeControlDirections(d);
    for (WELDPT_section_points_s* guide : {&d.first_section, &d.second_section})
        if (d.point_method == Record::Method::Multiple) sample_edges(*guide, d.output_type);
    sample_edges(d.ref_sheet_faces, d.output_type);

    // Sections stay as long as any point uses them.
    const Record before = AskRecord();
    // Logged even if the new record names the same section. The lookup skips tags behind which
    // there is no section any more.
    for (const tag_t t : {before.first_section.section, before.second_section.section, before.ref_sheet_faces.section})
        if (OM::find_as<SC_base>(t)) UPDATE_log_object_to_delete(t);
    // A record without a coordinate system keeps the stored one. Only a system that is really
    // replaced is logged for deletion.
    if (!d.csys) d.csys = before.csys;
    if (d.csys != before.csys) UPDATE_log_object_to_delete(before.csys);

    SetParmType(d.base_value);
    // A tolerance of 0 stands for that of the part.
    SetDistanceTol(d.distance_tolerance ? d.distance_tolerance : scale_of(ask_part()).tol());
    SetAngleTol(d.angle_tolerance);
    WELDPT_write_item_facesets(*this, d.face_set_info);
    // Has to be read before exchange, which writes false to entry 20; afterwards it is set again
    // if it was on. The flag for default axes at entry 19 is reset likewise and not restored.
    const bool lay_on_sheets = GetLaidOnSheets();
    exchange(ItemIO(*this, true), d, mode == edit ? UpdateState::edited : UpdateState::stored);
    if (lay_on_sheets) SetLaidOnSheets(true);
    store_formulas(NeedItem<DIEDES_GENERIC_exp_len>(formulas), d);
    return 0;
}

// ---- single values ------------------------------------------------------------------------------------------------

int WeldPtParms::Kind() const {
    // A stored 0 counts as no choice and gives the kind of the traits, a resistance spot.
    const int stored = GetSingleDieDesItems<ItemKind::Integer>(integers, 10);
    return stored ? stored : Traits().kind;
}
tag_t WeldPtParms::AskPoint() const {
    const tag_list made = get_output_tags();
    return !made.empty() && OM::find_as<POINT>(made[0]) ? made[0] : 0; // an altered part may have something else there
}
bool WeldPtParms::IsMirrored() const { return AskRecord().point_method == Record::Method::Mirror; }
bool WeldPtParms::IsReservedTitle(std::string_view title) const {
    const auto is = [title](std::string_view reserved) { return STR_compare_i(title, reserved) == 0; };
    return GetDisplayType() == Record::Display::SolidNone &&
           (is(Title::diameter) || is(Title::above_length) || is(Title::total_length));
}
constexpr int surroundings_entry = 10; // behind those of the record
std::optional<Matrix3> WeldPtParms::GetSurroundings() const {
    const auto* item = Item<DIEDES_GENERIC_double>(reals);
    // Nine values are needed behind the ten of the record, so a row of fewer than 19 has no
    // matrix. Its second row starts at 10 + 3 = 13.
    if (!item || item->size() < surroundings_entry + 9) return {};
    const auto row = [&](int i) {
        const int at = surroundings_entry + 3 * i;
        return Vector3{item->Ask(at), item->Ask(at + 1), item->Ask(at + 2)};
    };
    return Matrix3{row(0), row(1), row(2)};
}
void WeldPtParms::SetSurroundings(const std::optional<Matrix3>& m) {
    auto& item = NeedItem<DIEDES_GENERIC_double>(reals);
    // Forgetting cuts the row back to the ten values of the record; the minimum keeps a shorter
    // row from growing.
    if (!m) return item.resize(std::min(item.size(), surroundings_entry));
    for (int at = surroundings_entry; const Vector3& v : {m->x, m->y, m->z})
        for (const double value : {v.x, v.y, v.z}) item.Set(at++, value);
}
std::array<EXP_expression*, 4> WeldPtParms::AskGuideCurveExpressions() const {
    const Record d = AskRecord();
    return {d.offset_distance.exp, d.start_distance.exp, d.end_distance.exp, d.spacing_distance.exp};
}
std::array<EXP_expression*, 3> WeldPtParms::AskTranslateExpressions() const {
    const Record d = AskRecord();
    return {d.translate_x.exp, d.translate_y.exp, d.translate_z.exp};
}

bool WeldPtParms::GetWeldCsysDefault() const {
    const auto* item = Item<DIEDES_GENERIC_int>(integers);
    // A row too short to have a sheet type counts as default.
    if (!item || item->size() <= 3) return true;
    const bool on_overlap = Record::SheetType{item->Ask(3)} == Record::SheetType::Overlap;
    // On an overlap sheet the answer is no, whatever the flag says. A row of 19 entries ends at
    // 18, has no flag and counts as default; from 20 entries on the flag decides.
    return !on_overlap && (item->size() <= default_csys_entry || item->Ask(default_csys_entry));
}
void WeldPtParms::SetWeldCsysDefault(bool is_default) {
    // Without a row nothing happens, and the next stored record writes false again, so call this
    // after the record is stored.
    if (auto* item = Item<DIEDES_GENERIC_int>(integers)) item->Set(default_csys_entry, is_default);
}
bool WeldPtParms::IsWeldCsysDefault() const {
    if (!GetWeldCsysDefault()) return false;
    // A fastener needs no look at its axes; for other kinds a missing system counts like the
    // identity matrix.
    return Is(Kind(), Trait::fastener) || !GetCsys() ||
           MTX3_is_identity(ES_ask_matrix_values_of_entity(GetCsys()), 1e-10);
}

// ---- relations ----------------------------------------------------------------------------------------------------

ConnectedParts WeldPtParms::AskConnectedParts() const {
    ConnectedParts parts;
    for (const tag_list& faces : WELD_SPOT_ask_face_set_info(WELDPT_read_item_facesets(*this)).faces) {
        tag_list& bodies = parts.emplace_back();
        for (const tag_t face : faces)
            if (const tag_t body = ES_solid_is_a_face(face) ? ES_solid_ask_body(face) : 0;
                !std::ranges::count(bodies, body))
                bodies.push_back(body);
        // An empty set still gets one entry, 0, so that the result has one list for each sheet.
        // Two faces of one body count once, and a tag that is no face counts as 0.
        if (bodies.empty()) bodies.push_back(0);
    }
    return parts;
}

// A given point has become the output, and brought its face along.
int WeldPtParms::ask_parents(int flag, OM::Set& objects) {
    for (const tag_t t : SO_ask_parents(AskPoint())) objects.insert(t);
    return Super::ask_parents(flag, objects);
}

int WeldPtParms::TransformGeometry(FEATURE_RECORD&, const Matrix4& m) {
    for (const Slot slot : {first_points, second_points}) {
        std::vector<Point3> points;
        ItemIO(*this, false).list<ItemKind::DoubleLen>(slot, points);
        for (Point3& p : points) p = Math::apply(m, p);
        // Empty lists are not written back.
        if (!points.empty()) ItemIO(*this, true).list<ItemKind::DoubleLen>(slot, points);
    }
    return 0;
}

// A point that loses the face that it lies on stands for itself from then on.
void WeldPtParms::on_logged_as_dependent(OM::Object& deleted) {
    const tag_t body = ES_solid_ask_body(POINT_ask_surface_parms(AskPoint()).face);
    // What goes may be the body or the feature that shows it. Writing the present coordinates as
    // plain numbers keeps the point in place; without a face the body is 0 and nothing is done.
    if (body && (deleted.ask_tag() == body || &deleted == MOD_UI_ask_frec_of_disp_entity(body)))
        POINT_set_three_scalars(AskPoint(), ES_ask_coordinates_of_point(AskPoint()));
}

int WeldPtParms::DeleteParms(FEATURE_RECORD& f) {
    const Record d = AskRecord();
    UPDATE_log_object_to_delete(d.csys);
    // Only a point made by an extracting link is considered; any other input point is left alone.
    if (FEATURE_RECORD* link = MOD_UI_ask_frec_of_disp_entity(d.point); parms_of<EXTRACT_point_parms>(link)) {
        OM::Set going;
        // This feature is named as going, so its own use of the link does not keep the link alive.
        going.insert(f.ask_tag());
        if (IsLinkUnused(*link, SetOf(*link), going)) UPDATE_log_object_to_delete(link->ask_tag());
    }
    if (d.IsImage()) PN_refresh_part_navigator_on_update(); // its source may be no parent any more
    return Super::DeleteParms(f);
}

// ---- for both classes ---------------------------------------------------------------------------------------------

WeldPtParms* WELDPT_get_weldpt_parms(const FEATURE_RECORD* f) {
    // The class with a body answers with the weld point that it owns, which is null until a record
    // was stored.
    const auto* with_body = parms_of<WeldPtBCParms>(f);
    return with_body ? with_body->ask_weldptparms() : parms_of<WeldPtParms>(f);
}
Record WELDPT_read_parms(FEATURE_RECORD* f) {
    const WeldPtParms* parms = WELDPT_get_weldpt_parms(f);
    return parms ? parms->AskRecord() : Record(f);
}

int WELDPT_create_or_update_frec(Record& d) {
    // Refused before anything is built. Past this point, what the construction raises comes back
    // as a code.
    if (!Is(d.weld_type, Trait::point | Trait::aid)) return Fault::not_a_feature;
    return ERROR_as_code([&] { WELDPT_build(d); });
}
void WELDPT_build(Record& d) {
    if (d.frec)
        FREC_edit(*d.frec, d);
    else {
        // The display type chooses the class only on creation; an edit keeps the class that the
        // feature has.
        const bool with_body = d.display_type != Record::Display::SolidNone;
        d.frec = &FREC_create(with_body ? WeldPtBCParms::ThisClass() : WeldPtParms::ThisClass(), d);
    }
    UPDATE_log_object_to_update(d.frec->ask_tag());
}
void WELDPT_create_blanked_csys(Record& d, Matrix3 axes) {
    // Works on its own copy of the axes, so the caller's need not be exactly square. The record
    // must already have its point, which becomes the origin.
    MTX3_ortho_normalize(axes);
    d.csys = ES_create_csys(ES_ask_coordinates_of_point(d.point), axes);
    WELDPT_blank_csys(d.csys, true);
}
void WELDPT_write_face_set_to_feature(tag_t object, const WELDPT_face_set_info_s& info) {
    WeldPtParms* parms = WELDPT_get_weldpt_parms(WeldOf(object));
    if (!parms) return;
    WELDPT_write_item_facesets(*parms, info);
    // The matrix belonged to the old sheets; without it GetSurroundings answers nothing until it
    // is set again.
    parms->SetSurroundings({});
}

bool WELDPT_is_weldpt_type(const FEATURE_RECORD* f) {
    // Also true for a feature with a body that has no record yet, for which
    // WELDPT_get_weldpt_parms gives null. Test that pointer before using it.
    return KYR::parms_of<KYR::WeldPtParms>(f) || KYR::parms_of<KYR::WeldPtBCParms>(f);
}
tag_t WELDPT_get_final_point(const KYR::WeldPtParms* p) { return p ? p->AskPoint() : 0; }
tag_t WELDPT_get_csys(const KYR::WeldPtParms* p) { return p ? p->GetCsys() : 0; }
tag_t WELDPT_ask_frec_csys(const FEATURE_RECORD* f) { return WELDPT_get_csys(WELDPT_get_weldpt_parms(f)); }
void WELDPT_set_csys(KYR::WeldPtParms& p, tag_t csys) { p.SetCsys(csys); }
int WELDPT_get_fset_type(const KYR::WeldPtParms& p) { return p.Kind(); }
void WELDPT_blank_csys(tag_t csys, bool blank) { ES_write_blank_status(csys, blank); }
// Null counts as not broken.
bool WELDPT_are_links_broken(const KYR::WeldPtParms* p) { return p && WELDPT_ask_links(*p).broken; }
