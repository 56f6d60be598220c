// Colour, font and width of a surface weld's curves. Users may change them curve by curve.
#include "host/ui/display.h"
#include "weld/kinds/surface/feature.h"

namespace KYR::Weld {
// Writes colour, font and width to a curve, and reads them back from the curves of a weld so that
// new curves can look like the present ones.
void CurveLooks::ApplyTo(tag_t curve) const {
    ES_write_color(curve, colour);
    ES_write_font(curve, font);
    ES_write_width(curve, width);
}

// With the nearest font and width that there are.
static CurveLooks looks_of(tag_t curve) {
    CurveLooks l{ES_ask_entity_color(curve), ES_ask_line_font(curve), ES_ask_line_width(curve)};
    // Font 9 becomes 7 while 12 stays; width 4 becomes 2 while 13 stays.
    if (l.font < 11 || l.font > 14) l.font = std::clamp(l.font, 1, 7);
    if (l.width < 5 || l.width > 13) l.width = std::clamp(l.width, 0, 2);
    return l;
}

CurveLooks SurfaceWeld::GetCurveDisplayData() {
    const tag_list curves = GetOutputCurves();
    return curves.empty() ? Read().looks : looks_of(curves[0]);
}
void SurfaceWeld::GetCurveDisplayProperties(tag_span curves, CurveLooks& looks) {
    if (curves.empty()) return;
    const bool has_first = RM_ask_alive_state(curves[0]);
    const CurveLooks first = has_first ? looks_of(curves[0]) : CurveLooks{.colour = 1};
    const auto take_if_shared = [&](int CurveLooks::*property, int (*ask)(tag_t)) {
        // Deleted curves have no say in whether the rest agree. A property on which living curves
        // differ keeps the value that the caller passed in.
        const auto has_other = [&](tag_t t) { return RM_ask_alive_state(t) && ask(t) != first.*property; };
        if (std::ranges::none_of(curves.subspan(1), has_other)) looks.*property = first.*property;
    };
    take_if_shared(&CurveLooks::colour, ES_ask_entity_color);
    if (!has_first) return;
    take_if_shared(&CurveLooks::font, ES_ask_line_font);
    take_if_shared(&CurveLooks::width, ES_ask_line_width);
}
void SurfaceWeld::UpdateDisplayPropsFromExisting() {
    // The whole record is read first because exchange() writes all of its rows. That also empties
    // the stored reach, so the next build sets it anew without a cut-off report.
    SurfaceWeldRecord r = Read();
    GetCurveDisplayProperties(GetOutputCurves(), r.looks);
    ItemIO io(*this, true);
    exchange(io, r);
}
void SurfaceWeld::Highlight(bool on) const { DSS_HILT_highlight_list(GetOutputCurves(), on); }
} // namespace KYR::Weld
