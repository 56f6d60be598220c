// Colour, font and width of a surface weld's curves. Users may change them curve by curve.
#include "host/ui/display.h"
#include "weld/kinds/surface/feature.h"

namespace KYR::Weld {
void CurveLooks::ApplyTo(tag_t curve) const {
    ES_write_color(curve, colour);
    ES_write_font(curve, font);
    ES_write_width(curve, width);
}

// With the nearest font and width that there are.
static CurveLooks looks_of(tag_t curve) {
    CurveLooks l{ES_ask_entity_color(curve), ES_ask_line_font(curve), ES_ask_line_width(curve)};
    if (l.font < 11 || l.font > 14) l.font = std::clamp(l.font, 1, 7);
    if (l.width < 5 || l.width > 13) l.width = std::clamp(l.width, 0, 2);
    return l;
}

CurveLooks SurfaceWeld::GetCurveDisplayData() {
    const tag_list curves = GetOutputCurves();
    return curves.empty() ? Read().looks : looks_of(curves[0]);
}
void SurfaceWeld::GetCurveDisplayProperties(tag_span curves, CurveLooks& looks) {
    tag_list living(curves.begin(), curves.end());
    std::erase_if(living, [](tag_t t) { return !RM_ask_alive_state(t); });
    if (living.empty()) return;
    const CurveLooks first = looks_of(living[0]);
    const auto take_if_shared = [&](int CurveLooks::*property, int (*ask)(tag_t)) {
        if (std::all_of(living.begin() + 1, living.end(), [&](tag_t t) { return ask(t) == first.*property; }))
            looks.*property = first.*property;
    };
    take_if_shared(&CurveLooks::colour, ES_ask_entity_color);
    take_if_shared(&CurveLooks::font, ES_ask_line_font);
    take_if_shared(&CurveLooks::width, ES_ask_line_width);
}
void SurfaceWeld::UpdateDisplayPropsFromExisting() {
    SurfaceWeldRecord r = Read();
    GetCurveDisplayProperties(GetOutputCurves(), r.looks);
    ItemIO io(*this, true);
    exchange(io, r);
}
void SurfaceWeld::Highlight(bool on) const { DSS_HILT_highlight_list(GetOutputCurves(), on); }
} // namespace KYR::Weld
