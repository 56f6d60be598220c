// Names, the root opening, and the row of an intermittent weld.
#include "weld/kinds/groove/terms.h"
#include "weld/base/terms/name_of.h"
#include "weld/kinds/groove/faults.h"

using namespace KYR;
using namespace KYR::Weld;

const char* GWELD_find_weldtype_str(GWELD_shape shape) {
    return NameOf(shape, {"GROOVE-SQUARE BUTT", "GROOVE-V", "GROOVE-BEVEL", "GROOVE-U", "GROOVE-J", "GROOVE-FLARED V",
                          "GROOVE-FLARED BEVEL", "GROOVE-FILLIN FLARED V", "GROOVE-FILLIN FLARED BEVEL"});
}
const char* GWELD_find_output_type_str(GWELD_output o) { return NameOf(o, {"ASSOCIATED OUTPUT", "FIXED OUTPUT"}); }
const char* GWELD_find_contour_shape_str(Contour c) { return NameOf(c, {"None", "Convex", "Flush", "Concave"}); }

bool GWELD_is_flared_shape(const GWELD_section_parms_s& s) { return IsFlared(s.groove_shape); }
bool GWELD_has_root_opening(const GWELD_appl_data_s& groove) {
    const GWELD_shape shape = groove.section.groove_shape;
    return groove.section.has_root_opening && (!IsFlared(shape) || IsFilledIn(shape));
}
bool GWELD_are_faces_perpendicular(const GWELD_appl_data_s& groove, double angle) {
    return angle > (groove.section.groove_shape == GWELD_shape::square_butt ? 80 : 20) + 1e-10;
}
void GWELD_get_root_offset_distance(GWELD_section_parms_s& s, const PART_scale& scale) {
    if (IsFlared(s.groove_shape)) return;
    double more = s.root_opening.value - s.measured_root_opening;
    if (std::abs(more) <= scale.tol() || s.groove_type == GWELD_edges::prepared) more = 0;
    s.root_offset_first = KeepsFirstPlate(s) ? 0 : more / 2;
    s.root_offset_second = more - s.root_offset_first;
}

// A square groove between plates that touch would vanish, and prepared plates have their edges at the top of the
// groove, not at its root.
void Groove::TakeGap(GWELD_appl_data_s& groove, double gap) {
    GWELD_section_parms_s& s = groove.section;
    s.measured_root_opening = gap;
    const bool follows = s.groove_shape == GWELD_shape::square_butt ? gap > 0 : s.groove_type != GWELD_edges::prepared;
    if (follows && groove.root_update == GWELD_root_update::automatic)
        s.root_opening = {s.root_opening.exp, std::to_string(std::max(gap, 0.)), std::max(gap, 0.)};
    GWELD_get_root_offset_distance(s, groove.scale);
}

// ---- intermittent welds -------------------------------------------------------------------------------------------

std::vector<SkipSegment> Groove::LayOutSegments(GWELD_appl_data_s& groove, double path_length, bool closed) {
    const SkipInput in{.start = groove.start_distance.value,
                       .end = groove.end_distance.value,
                       .spacing = groove.spacing.value,
                       .length = groove.segment_length.value,
                       .number = static_cast<int>(groove.number_of_welds.value),
                       .derived = !groove.is_segment_length ? SkipInput::Length
                                  : !groove.is_spacing      ? SkipInput::Spacing
                                                            : SkipInput::Number,
                       .tol = groove.distance_tol,
                       .closed = closed};
    if ((in.derived != SkipInput::Number && in.number < 1) || (in.derived != SkipInput::Length && in.length < 1e-10) ||
        in.spacing < -1e-10)
        ERROR_raise(Fault::no_segments, "Invalid skip parameters: Should be greater than zero!");
    const SkipLayout row = [&] {
        try {
            return LayOutSkipWelds(in, path_length);
        } catch (const Error::Exception& e) { RefuseSkipWelds(e.askCode(), path_length, in.start, in.end); }
    }();
    const auto write = [](Formula& f, double value) { f = {f.exp, EXP_format_value(value), value}; };
    if (in.derived == SkipInput::Length) write(groove.segment_length, row.length);
    if (in.derived == SkipInput::Spacing) write(groove.spacing, row.spacing);
    if (in.derived == SkipInput::Number) write(groove.number_of_welds, row.number);
    return row.length < groove.distance_tol ? std::vector<SkipSegment>{} : row.segments;
}

std::vector<SkipSegment> GWELD_compute_skip_weld_trim_locations(GWELD_appl_data_s& groove, double path_length,
                                                                bool closed) {
    const std::vector<SkipSegment> row = Groove::LayOutSegments(groove, path_length, closed);
    if (!groove.is_segment_length || groove.is_spacing) return row;
    Formula& spacing = groove.spacing;
    if (!spacing.exp)
        spacing.exp = EXP_create_sys_exp_with_units_all_errors(spacing.text, Unit::length);
    else if (std::abs(spacing.exp->ask_value() - spacing.value) > groove.distance_tol)
        EXP_edit_exp(*spacing.exp, spacing.text);
    return row;
}
