// Colour, font and width that a command gives to the curves it makes.
#pragma once
#include "host/part/display.h"

namespace KYR::Part {
// Fonts and widths have the numbers that displayed objects keep.
class LineColorFontWidthBuilder : public OM::TaggedObject {
    OM_BEGIN(LineColorFontWidthBuilder, TaggedObject)
    OM_JOURNAL_CLASS("QVOpen.LineColorFontWidthBuilder")
    OM_MEMBER(1, int, m_color, 1)
    OM_MEMBER(2, ObjectFont, m_font, ObjectFont::Solid)
    OM_ATTRIBUTE(3, ObjectWidth, Width, m_width)
    OM_PUBLIC
    int GetColor() const { return m_color; }
    void SetColor(int); // of the palette, 1 to 216, else 201
    ObjectFont GetFont() const { return m_font; }
    void SetFont(ObjectFont); // 201 for a number that is none
    void ApplyTo(tag_t object) const;
};

namespace LineColorFontWidthBuilderFactory {
LineColorFontWidthBuilder* Create(tag_t part);
}
} // namespace KYR::Part
