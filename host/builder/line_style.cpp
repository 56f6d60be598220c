// The looks of new curves.
#include "host/builder/line_style.h"
#include "host/part/entity.h"
#include "host/system/error.h"

// Keeps a colour, a font and a width, and writes them to an object in ApplyTo; a colour or font
// out of range is refused before it replaces the old one.
OM_REGISTER(KYR::Part::LineColorFontWidthBuilder, 0, KYR::OM::builder, "host", 0)

namespace KYR::Part {
LineColorFontWidthBuilder* LineColorFontWidthBuilderFactory::Create(tag_t part) {
    return OM::create<LineColorFontWidthBuilder>(part);
}
void LineColorFontWidthBuilder::SetColor(int colour) {
    NeedColour(colour);
    set(m_color, colour);
}
void LineColorFontWidthBuilder::SetFont(ObjectFont font) {
    using enum ObjectFont;
    // The valid numbers have a gap: what lies between DottedDashed and LineFont8 is refused, just
    // like anything below Solid or above LineFont11.
    if (font < Solid || (font > DottedDashed && font < LineFont8) || font > LineFont11)
        ERROR_raise(Fault::index_out_of_range, "There is no line font " + std::to_string(static_cast<int>(font)));
    set(m_font, font);
}
void LineColorFontWidthBuilder::ApplyTo(tag_t object) const {
    ES_write_color(object, m_color);
    ES_write_font(object, static_cast<int>(m_font));
    ES_write_width(object, static_cast<int>(m_width));
}
} // namespace KYR::Part
