// Whether the values of a groove weld fit together.
#include "host/ui/messages.h"
#include "weld/base/geometry/section.h"
#include "weld/kinds/groove/faults.h"
#include "weld/kinds/groove/terms.h"
#include <fmt/format.h>

using namespace KYR;
using namespace KYR::Weld;
using enum GWELD_shape;

double GWELD_ask_max_contour_height(const GWELD_appl_data_s& groove) {
    const GWELD_section_parms_s& s = groove.section;
    const double depth = s.penetration_depth.value, opening = s.root_opening.value;
    const bool concave = s.contour_shape == Contour::concave;
    if (s.groove_shape == square_butt)
        return concave && opening / 2 + groove.scale.tol() > depth ? 0.9 * depth : opening / 2;
    if (IsFlared(s.groove_shape) || IsStraight(s.contour_shape)) return 0;

    const int walls = IsOneSided(s.groove_shape) ? 1 : 2;
    const double lean = s.groove_angle.value * degrees / walls;
    const double radius = s.groove_shape == u || s.groove_shape == j ? s.groove_radius.value : 0;
    // Without a lean the tangent drops out and each wall adds just its radius: an opening of 2 and
    // a radius of 3 make a U 2 + 2 * 3 = 8 wide.
    const double width =
        opening + walls * ((depth - (1 - std::sin(lean)) * radius) * std::tan(lean) + radius * std::cos(lean));
    return width / 2 * (concave ? std::tan((90 * degrees - lean) / 2) : 1);
}

namespace {
// Only a text with has_limit reaches the message of GWELD_check_data; the others show in the
// status area alone. An empty text leaves nothing but the code.
struct Finding {
    int code;
    std::string text;
    bool has_limit = false;
};
using Findings = std::vector<Finding>;
Finding plain(int code) { return {code, ERROR_decode(code)}; }
Finding limited(int code, double limit) { return {code, fmt::format("{} {:g}", ERROR_decode(code), limit), true}; }

// Flared shapes need only a height of at least the tolerance, because their maximum comes back as
// zero and cannot serve as a limit.
std::optional<Finding> check_contour(const GWELD_appl_data_s& groove, double tol) {
    const GWELD_section_parms_s& s = groove.section;
    const double height = s.contour_height.value, most = GWELD_ask_max_contour_height(groove);
    if (IsStraight(s.contour_shape) || (height >= tol && (IsFlared(s.groove_shape) || height <= most + tol))) return {};
    if (IsFlared(s.groove_shape))
        return Finding{Fault::groove_contour, "Contour Height value is out of valid range", true};
    if (!s.has_root_opening) return Finding{Fault::groove_contour, ERROR_decode(Fault::groove_without_width), true};
    return most < tol ? std::nullopt : std::optional(limited(Fault::groove_contour, most));
}

// Findings are collected rather than raised, and both callers take the code of the last one. The
// order therefore ranks them: a depth of zero, checked at the end, outweighs whatever it has upset
// before.
Findings check_section(const GWELD_appl_data_s& groove, double tol) {
    const GWELD_section_parms_s& s = groove.section;
    const double opening = s.root_opening.value, depth = s.penetration_depth.value, angle = s.groove_angle.value;
    Findings found;
    const double gap = s.measured_root_opening + s.root_offset_first + s.root_offset_second;
    // Plates that are not prepared cannot be nearer than they lie: with a gap of 3 between them,
    // an opening of 2 is refused.
    if (s.has_root_opening && ((s.groove_type == GWELD_edges::not_prepared && gap - tol > opening) ||
                               (s.groove_shape == square_butt && opening < tol)))
        found.push_back(plain(Fault::groove_without_width));
    if (s.has_root_penetration && s.root_penetration.value < -tol) found.push_back(plain(Fault::root_penetration));
    if (s.has_root_penetration && s.root_penetration.value > tol && opening < tol)
        found.push_back({Fault::penetration_without_opening, ""});
    if (const auto contour = check_contour(groove, tol)) found.push_back(*contour);
    // The comparison of shapes relies on the order of the enumerators from v to j. The range is
    // tested in the negative, so that a value that is not a number fails too. An angle of 0
    // passes, one of 90 for a bevel does not.
    if (const double widest = IsOneSided(s.groove_shape) ? 90 : 180;
        s.groove_shape >= v && s.groove_shape <= j && !(angle > -1e-10 && angle < widest - 1e-10))
        found.push_back(limited(Fault::groove_angle, widest));
    if ((s.groove_shape == u || s.groove_shape == j) &&
        !(s.groove_radius.value > 1e-10 && s.groove_radius.value < depth - 1e-10))
        found.push_back(limited(Fault::groove_radius, depth));
    if (!(depth > tol)) found.push_back(plain(Fault::groove_depth));
    return found;
}

// Stops at the first bad end, and lets a distance pass that is negative by no more than the
// tolerance.
Findings check_limits(const GWELD_appl_data_s& groove, double tol) {
    if (groove.start_distance.value < -tol)
        return {{Fault::negative_limit, "Start distance value cannot be less than zero"}};
    if (groove.end_distance.value < -tol)
        return {{Fault::negative_limit, "End distance value cannot be less than zero"}};
    return {};
}

Findings check_row(const GWELD_appl_data_s& groove, double tol) {
    Findings found;
    if (groove.skip_method != GWELD_method::skip) return found;
    const auto unless = [&](bool sound, const char* text) {
        if (!sound) found.push_back({Fault::groove_segments, text});
    };
    unless(!groove.is_spacing || groove.spacing.value >= -tol, "Segment spacing value cannot be less than zero");
    if (groove.is_number_of_welds) {
        // A number of 2.5 leaves 0.5 and is refused. A negative one leaves nothing above zero and
        // passes here, but not the test for two that follows.
        const double number = EXP_ask_value_of_exp_str(groove.number_of_welds.text);
        unless(number - std::trunc(number) <= tol, "Number of segment value should be integer");
        unless(groove.number_of_welds.value >= 2, "Number of segment should be greater than one");
    }
    unless(!groove.is_segment_length || groove.segment_length.value >= -tol, "Segment value cannot be less than zero");
    return found;
}
} // namespace

// Each stage runs only when the one before found nothing. All texts go to the status area, while
// the result keeps the last code and the last text with a limit, which need not belong together.
GWELD_finding GWELD_check_data(const GWELD_appl_data_s& groove) {
    const double tol = groove.scale.tol();
    Findings found = check_section(groove, tol);
    if (found.empty()) found = check_limits(groove, tol);
    if (found.empty()) found = check_row(groove, tol);
    if (found.empty()) mtClearStatusArea();
    GWELD_finding result;
    for (const Finding& f : found) {
        if (!f.text.empty()) mtStatusAreaImmediate(f.text);
        result.code = f.code;
        if (f.has_limit) result.message = f.text;
    }
    return result;
}

// Runs before the joint is built, which CheckSizes cannot do, as it needs the gap measured there.
void Groove::CheckDepths(const GWELD_appl_data_s& groove) {
    const GWELD_section_parms_s& s = groove.section;
    const double tol = groove.scale.tol();
    if (s.groove_shape < square_butt || s.groove_shape > fill_in_flared_bevel)
        ERROR_raise(Fault::weld_not_made, "There is no such shape of groove");
    if (!(s.penetration_depth.value > tol)) ERROR_raise(Fault::groove_depth);
    if (!s.no_second_penetration && !(s.second_penetration_depth.value > tol))
        ERROR_raise(Fault::groove_depth, "The second penetration depth has to be above zero");
}

// Only what the shape uses counts, and the opening that prepared plates leave is not the record's.
void Groove::CheckSizes(const GWELD_appl_data_s& given) {
    // The changes below serve the checks alone and must not reach the caller's record.
    GWELD_appl_data_s groove = given;
    GWELD_section_parms_s& s = groove.section;
    const double tol = groove.scale.tol();
    // Otherwise check_section would pass over the opening.
    s.has_root_opening = true;
    s.has_root_penetration = s.has_root_penetration && s.groove_shape >= v && s.groove_shape <= j;
    if (IsFlared(s.groove_shape)) s.root_opening.value = s.measured_root_opening;
    if (s.root_opening.value < -tol) ERROR_raise(Fault::groove_without_width);
    if (!(s.chamfer_angle >= 0 && s.chamfer_angle < 89))
        ERROR_raise(Fault::groove_angle, "The angle of the chamfer has to lie between 0 and 89 degrees");
    if ((s.groove_shape == v || s.groove_shape == bevel) && s.groove_angle.value < 1e-10 && s.root_opening.value < tol)
        ERROR_raise(Fault::groove_angle, limited(Fault::groove_angle, s.groove_shape == v ? 180 : 90).text);
    // From here on the radius, the contour and the depth of a J are checked against its second
    // depth. A U has both depths, so the second is compared here and the first in check_section.
    if (s.groove_shape == j && !s.no_second_penetration) s.penetration_depth = s.second_penetration_depth;
    if (s.groove_shape == u && !s.no_second_penetration && s.groove_radius.value >= s.second_penetration_depth.value)
        ERROR_raise(Fault::groove_radius, limited(Fault::groove_radius, s.second_penetration_depth.value).text);
    Findings found = check_section(groove, tol);
    if (found.empty()) found = check_limits(groove, tol);
    if (!found.empty()) ERROR_raise(found.back().code, found.back().text);
}
