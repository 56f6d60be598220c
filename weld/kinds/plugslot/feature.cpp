// What a plug or slot weld stores, how it is built, and what it tells users.
#include "weld/kinds/plugslot/feature.h"
#include "host/feature/bref.h"
#include "host/kernel/topology.h"
#include "weld/base/exits/dialog_library.h"
#include "weld/base/feature/attributes.h"
#include "weld/base/feature/carrying.h"
#include "weld/base/feature/links.h"
#include "weld/base/feature/member_io.h"
#include "weld/base/feature/sources.h"
#include "weld/base/geometry/loose.h"
#include "weld/base/geometry/section.h"
#include "weld/base/plates/placed_faces.h"
#include "weld/base/plates/utilities.h"
#include "weld/base/preferences/defaults.h"
#include "weld/base/terms/design_mode.h"
#include "weld/base/terms/kind_titles.h"
#include "weld/kinds/plugslot/body.h"
#include "weld/kinds/plugslot/faults.h"
#include <fmt/format.h>

// Keeps the parameters of a plug or slot weld, builds its body from them and writes what users
// read about it. Rows moves values between the members and a record; populate_parms stores a
// record, and read_parms gives one back. The build finds the outline, the axis and the floor,
// fills the hole, and cuts away what the plates occupy. It then stores the sizes that it measured,
// on which the titles and facts rely: a length of 0 means a plug, any other a slot.
OM_REGISTER(KYR::Weld::PlugSlot, 1000, KYR::OM::parameters, "KYR::Weld::PlugSlot", 3)

using Record = PLUGSLOT_appl_data_s;
// The places of the stored outputs: the centre curve, and the depth at which the weld last filled
// its hole. Writing and reading must use the same numbers.
constexpr int centre_item = 0, filled_item = 1;

// Gives 0 for a feature of another kind, and for a weld that does not have exactly one centre
// curve.
tag_t PLUGSLOT_ask_centerline_curve(const FEATURE_RECORD* f) {
    const auto* weld = KYR::parms_of<KYR::Weld::PlugSlot>(f);
    const auto* item = weld ? weld->Item<KYR::DiedesGenericOutputTag>(centre_item) : nullptr;
    return item && item->size() == 1 ? item->Ask(0) : 0;
}

namespace KYR::Weld {
bool PlugSlot::IsWeldPlugSlot(const FEATURE_RECORD* f) { return parms_of<PlugSlot>(f); }

const WeldTraits& PlugSlot::Traits() const {
    static constexpr WeldTraits traits{.className = "KYR::Weld::PlugSlot",
                                       .journalName = "QVOpen.Weld.PlugSlot",
                                       .genericName = "WELD_PLUGSLOT",
                                       .namePrefix = "PlugSlot",
                                       .icon = "weld_plug_spot_sc",
                                       .kind = Kind::plug_slot,
                                       .flags = no_copy | no_cut | no_rollback | shows_parent};
    return traits;
}
// Adds the transforms of the links to those of the base class, except in collaborative design.
void PlugSlot::AskExtractXformsCascade(std::vector<tag_t>& xforms) {
    PlugSlotBase::AskExtractXformsCascade(xforms);
    if (!IsCollaborativeDesign()) std::ranges::copy(AskLinkXforms(Inputs()), std::back_inserter(xforms));
}

// ---- the record ---------------------------------------------------------------------------------------------------

std::unique_ptr<ApplData> PlugSlot::alloc_appl_data(FEATURE_RECORD* f) {
    // The record knows its feature, so that the build can log diagnostics on it.
    auto record = std::make_unique<Record>();
    record->frec = f;
    return record;
}
// One list of rows serves each kind of IO, which decides whether a value goes into the member or
// into the record. The direction is missing here because the weld keeps it as an object, which
// populate_parms and read_parms handle themselves. Length, width and radius are results of the
// build.
template <class IO> void PlugSlot::Rows(IO& io, Record& r) {
    using enum ItemKind;
    io.template member<Tag>(&PlugSlot::m_face1, r.face1);
    io.template member<Tag>(&PlugSlot::m_face2, r.face2);
    io.template member<Tag>(&PlugSlot::m_edge, r.edge);
    io.template member<Integer>(&PlugSlot::m_contour, r.contour);
    io.template member<ExpressionLen>(&PlugSlot::m_contourHeightExp, r.contour_height);
    io.template member<ExpressionLen>(&PlugSlot::m_depthExp, r.depth);
    io.template member<DoubleLen>(&PlugSlot::m_length, r.length);
    io.template member<DoubleLen>(&PlugSlot::m_width, r.width);
    io.template member<DoubleLen>(&PlugSlot::m_radius, r.radius);
    io.template member<Integer>(&PlugSlot::m_fieldWeld, r.field_weld);
    io.template member<Integer>(&PlugSlot::m_assignWeldPMI, r.assign_weld_pmi);
}
// The builder and the carried copy use Rows with Carrying from other files, while its body stands
// only here; without this line they would not link.
template void PlugSlot::Rows(Carrying&, Record&);

int PlugSlot::populate_parms(FEATURE_RECORD*, ApplData& data, int) {
    auto& r = static_cast<Record&>(data);
    const double size = length(r.direction);
    // Stands before the first change to the weld, so a refused record leaves it as it was. The
    // test for a finite size also stops a direction that holds NaN, which the comparison alone
    // would let through.
    if (!std::isfinite(size) || size <= 1e-8) ERROR_raise(Fault::direction_without_length);

    MemberIO io(*this, true);
    Rows(io, r);
    NeedItem<DiedesGenericOutputTag>(centre_item);
    // Stored with length 1: a direction of (0, 0, 2) has size 2 and becomes (0, 0, 1).
    const tag_t direction = DIRR_create_doubles(ask_part(), {}, r.direction / size);
    ES__geom_set_condemned(direction); // it goes with the weld, or with the next one
    SetDirection(OM::find_as<DIRECTION>(direction));
    if (ChecksumInfo* info = GetChecksumInfo()) info->Reset(); // an edit approves what it makes
    return 0;
}
int PlugSlot::read_parms(bool, ApplData& data) {
    auto& r = static_cast<Record&>(data);
    r.frec = Feature();
    MemberIO io(*this, false);
    Rows(io, r);
    // A weld without a direction gives the zero vector. The build can still do without it when the
    // wall of the hole gives an axis.
    r.direction = m_direction ? m_direction->GetDirection() : Vector3{};
    return 0;
}
// Raises for a feature of another kind, so callers need not test the record that they get.
Record ReadPlugSlot(FEATURE_RECORD& f) {
    auto* weld = parms_of<PlugSlot>(&f);
    if (!weld) ERROR_raise(Fault::wrong_parameters, FREC_ask_displayed_name(f) + " is no plug or slot weld");
    Record r;
    weld->read_parms(true, r);
    return r;
}
// Brings welds from older files up to date. From version 52 on nothing is done; at 51 only missing
// expressions are made; at 50 and below the weld type title is also removed from the centre curve.
int PlugSlot::PartConvert(FEATURE_RECORD* f, int file_version) {
    constexpr int last_with_plain_numbers = 51;
    if (!f || file_version > last_with_plain_numbers) return 0;
    if (const tag_t centre = PLUGSLOT_ask_centerline_curve(f); centre && file_version < last_with_plain_numbers)
        Attr::RemoveUserAttribute(centre, Title::weld_type, Attr::Type::string);
    const auto expression = [&](double value) {
        return EXP_create_sys_exp_with_units_all_errors(EXP_format_value(value), Unit::length, ask_part());
    };
    // The plain number becomes an expression only where there is none yet, so converting twice
    // changes nothing.
    if (!m_contourHeightExp) SetContourHeight(expression(m_contourHeight));
    if (!m_depthExp) SetDepth(expression(m_depth));
    return 0;
}

// ---- building -----------------------------------------------------------------------------------------------------

static double size_of(const EXP_expression* e) { return std::abs(EXP_value_or_0(e)); }

// Numbers follow the order in which the body lists its faces: three faces get 10000, 10001 and
// 10002. Together with the tag of the feature they tell the faces apart.
static void label_faces(BV_ENTITY_t body, tag_t feature) {
    int number = 10000;
    for (const BV_ENTITY_t face : BV_BODY_ask_faces(body)) FREF_set_face_label_of_face(face, {feature, number++});
}
// A plug gets a point and a slot a line between the two ends of its centre. Ends closer than fine
// count as one, since a line between them would have no length. No points give no curve.
static tag_list draw_centre(const std::vector<Point3>& at, tag_t part) {
    const double to_part = PART_ask_bv_scale_factors(part).to_part;
    if (at.empty()) return {};
    if (distance(at.front(), at.back()) < fine) return {ES_create_point_in_part(part, at[0] * to_part)};
    return {ES_create_line_in_part(part, at[0] * to_part, at[1] * to_part)};
}

// As after its plate was exchanged for a thinner one.
static void tell_if_above_plate(FEATURE_RECORD& f, double depth, double top, double to_part) {
    // A top of 0 means that the height of the plate is unknown, so nothing can be said. The misfit
    // lets a weld pass that is only a trace too deep.
    if (top > 0 && depth > top + misfit)
        FREC_log_diagnostic(
            f, Fault::plug_above_plate,
            fmt::format("The weld is {:.6g} deep, and its plate ends {:.6g} above the other one; make it "
                        "shallower",
                        depth * to_part, top * to_part));
}

// As after its plate was exchanged for a thicker one. A weld that never filled its hole may stay so.
void PlugSlot::TellIfBelowPlate(double depth, double top) {
    // The stored depth is in part units, while depth and top are in metres.
    const double to_part = scale_of(ask_part()).to_part;
    const auto* item = Item<DIEDES_GENERIC_double_len>(filled_item);
    const double before = item && item->size() == 1 ? item->Ask(0) / to_part : 0; // its depth when it filled its hole
    const bool has_filled = std::abs(before - depth) < fine;                      // else it was given another depth
    // Say a weld 0.005 deep fills a hole of 0.005: that depth is noted. If the plate grows to
    // 0.008, the note still equals the depth, so it stays and the user is told. If the weld is
    // then made 0.006 deep, the note no longer matches and becomes 0, and the message ends. At
    // 0.008 it fills the hole again and is noted anew.
    const double now = depth > top - FindingTolerance() ? depth : has_filled ? before : 0;
    // Written only when it differs, so that a build without a change leaves the stored item alone.
    if (now != before) NeedItem<DIEDES_GENERIC_double_len>(filled_item).Set({now * to_part});
    if (now > 0 && depth <= top - FindingTolerance())
        FREC_log_diagnostic(*Feature(), Fault::plug_below_plate,
                            fmt::format("The weld is {:.6g} deep and filled its hole, which is {:.6g} deep now; make "
                                        "it deeper",
                                        depth * to_part, top * to_part));
}

// Works in metres from the outline to the finished body; the units of the part return only in
// messages, the centre curve and the stored sizes.
BodyResult PlugSlot::appl_create_body(ApplData& data) {
    const auto& r = static_cast<const Record&>(data);
    const auto inputs = Inputs().All();
    if (std::ranges::any_of(inputs, HasLostItsPicks)) // it keeps its body until the finder gives it other plates
        if (const BV_list last = FREC_ask_last_bodies(*r.frec); !last.empty()) return {0, last.front()};
    // Checked before the outline is taken, as a hole with an edge gone would give a wrong shape or
    // none.
    if (m_edge && Plug::HasLostAnEdge(*m_edge))
        ERROR_raise(Fault::no_hole_over_plate, "The hole that the weld fills has another shape now, or is gone");
    const PART_scale scale = scale_of(ask_part());
    const Plug::Outline outline = Plug::OutlineOf(m_edge);
    // The wall of the hole decides the axis as it is now. The stored direction stands in only when
    // no wall is found, and if that is zero too, the build ends with a fault.
    const Vector3 axis = Plug::WallOf(*m_edge, outline).value_or(Plug::Wall{r.direction}).axis;
    if (axis == Vector3{}) return {Fault::direction_without_length};
    const Plug::Sizes sizes = Plug::SizesOf(outline, axis);
    const Plug::Floor floor = Plug::FloorOf(outline, axis, m_face1, m_face2);
    // The size is taken without its sign, so a depth of -5 builds the same weld as 5.
    const double depth = size_of(r.depth) * scale.to_kernel;
    Owned body = Plug::Fill(floor, {depth, r.contour, size_of(r.contour_height) * scale.to_kernel, sizes.radius});
    Plug::KeepOutOfPlates(body, outline, floor, depth, m_face1, m_face2);
    if (r.frec) {
        tell_if_above_plate(*r.frec, depth, floor.top, scale.to_part);
        if (floor.hangs_over) FREC_log_diagnostic(*r.frec, Fault::plug_beside_plate);
        // Needs a known height: with a top of 0 any depth would count as filling the hole.
        if (floor.top > 0) TellIfBelowPlate(depth, floor.top);
    }

    label_faces(body, r.frec->ask_tag());
    KeepOutputs(*this, centre_item, draw_centre(sizes.centre, ask_part()));
    // Writing the direction back keeps it in step with the hole, for the view direction and for a
    // later build that finds no wall.
    if (m_direction) m_direction->SetDirection(floor.up);
    SetLength(sizes.length * scale.to_part);
    SetWidth(sizes.width * scale.to_part);
    SetRadius(sizes.radius * scale.to_part);
    // Until here the body is owned locally and goes away if a step raises; now the caller takes it
    // over.
    return {0, body.release()};
}

// ---- what users read ----------------------------------------------------------------------------------------------

// The plate with the hole, whose faces may all be farther away than its wall.
static tag_list bodies_behind(const SC_collector* picked) {
    // A body appears once for each of its faces that was picked. Without a collector the list is
    // empty.
    tag_list bodies;
    for (const tag_t face : WELD__resolve_source_faces(picked ? picked->AskKyEids() : tag_list{}, false))
        if (const tag_t body = ES_solid_ask_body(face)) bodies.push_back(body);
    return bodies;
}
// Where the plates have parted by more than its depth. It touches its hole, however near to that it may lie.
static bool ends_below(tag_t weld, const tag_list& plate) {
    constexpr double misfit = 1e-5;
    // Without a plate to compare with there is nothing to report.
    return !plate.empty() && Utils::HasLeftAPlate(weld, {plate}, misfit - FindingTolerance());
}
int PlugSlot::WriteAttributes(FEATURE_RECORD& f) {
    const tag_t weld = f.ask_tag(), body = FREC_ask_body_eid(f);
    // Without a body there is no volume to measure, and the titles stay as they were.
    if (!body) return 0;
    SetWeldVolume(weld, body);
    Attr::SetUserAttribute(body, *Attr::GetUserAttribute(weld, Title::weld_volume));

    constexpr std::array contours{"None", "Convex", "Flush", "Concave"};
    // A negative contour becomes a very large number in the cast, so this one comparison covers
    // both ends of the range.
    if (const auto i = static_cast<std::size_t>(m_contour); i < contours.size())
        Attr::SetUserAttribute(weld, Title::contour_shape, contours[i]);
    Attr::RemoveUserAttribute(weld, "Process");
    for (const tag_t t : {weld, body}) SetMark(t, Title::field_weld, m_fieldWeld);
    // A straight contour has no height, whatever its expression still says.
    SetFormattedNumber(weld, "Height", IsStraight(m_contour) ? 0 : size_of(m_contourHeightExp));
    SetFormattedNumber(weld, "Depth", size_of(m_depthExp));
    // Writes a title that applies and removes one that does not, so a slot that becomes a plug
    // loses its slot sizes. A plug of radius 5 shows a diameter of 10 and neither length nor
    // width.
    const auto size = [weld](const char* title, double value, bool applies) {
        if (applies)
            SetFormattedNumber(weld, title, value);
        else
            Attr::RemoveUserAttribute(weld, title);
    };
    size("Plug Diameter", 2 * m_radius, m_length == 0);
    size("Slot Length", m_length, m_length != 0);
    size("Slot Width", m_width, m_length != 0);
    SetConnectedPartTitles(f, Family::weld, 1, true);
    // The top plate is judged by its whole bodies, the bottom one by the faces that were picked.
    const tag_list top = bodies_behind(m_face1);
    Utils::NoteWhenOffPlates(f, {top, m_face2 ? m_face2->AskKyEids() : tag_list{}});
    Utils::NoteOffPlates(f, ends_below(body, top), "The weld ends below the plate whose hole it fills");

    constexpr tag_t was_built = 10;
    // Told last, when the titles are already written.
    NotifyWeldDialogLibrary(body, was_built);
    return 0;
}
// The same test on the length as for the titles. A plug whose radius is 0 has no arcs to measure,
// so no diameter is given.
void PlugSlot::AddFacts(Facts& facts) {
    facts.Text("type", m_length ? "slot" : "plug");
    if (m_length) {
        facts.Length("length", m_length);
        facts.Length("width", m_width);
    } else if (m_radius)
        facts.Length("diameter", 2 * m_radius);
    facts.Length("depth", size_of(m_depthExp));
}
// Read through the record, so a weld without a direction gives the zero vector here too.
Vector3 PlugSlot::AskViewDirection() const { return ReadPlugSlot(*Feature()).direction; }
// The height is offered only where it shapes the weld; with a straight contour a change to it
// would do nothing.
PlugSlot::Exps PlugSlot::appl_ask_exps(FEATURE_RECORD&) {
    Exps out;
    if (m_depthExp) out.list.emplace_back(m_depthExp, "Depth");
    if (m_contourHeightExp && !IsStraight(m_contour)) out.list.emplace_back(m_contourHeightExp, "Height");
    return out;
}
} // namespace KYR::Weld
