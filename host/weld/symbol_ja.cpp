// "QVOpen.Annotations.Weld": a weld symbol as scripts see it, with what it says now.
#include "host/annotation/objects.h"
#include "host/jam/describe.h"
#include "host/weld/weldsym.h"

namespace Annot = KYR::Annot;

namespace {
struct ScriptContent {
    std::string type;
    Annot::Symbol arrow{}, other{};
    Annot::FinishMethod finish{};
    double throat, leg1, leg2, other_throat, other_leg1, other_leg2;
    int segments;
    double segment_length, segment_spacing;
};
ScriptContent content_of(Annot::Weld& symbol) {
    const Annot::SymbolContent c = symbol.AskContent();
    const auto& s = c.filletSizes;
    return {c.weldType, c.arrowSide, c.otherSide,     c.finish,        s[0], s[1], s[2], s[3], s[4],
            s[5],       c.segments,  c.segmentLength, c.segmentSpacing};
}
} // namespace

JA_STRUCT(ScriptContent, "QVOpen.Annotations.WeldContent", JA_FIELD("WeldType", type), JA_FIELD("ArrowSide", arrow),
          JA_FIELD("OtherSide", other), JA_FIELD("Finish", finish), JA_FIELD("ThroatThickness", throat),
          JA_FIELD("LegLength1", leg1), JA_FIELD("LegLength2", leg2), JA_FIELD("OppositeThroatThickness", other_throat),
          JA_FIELD("OppositeLegLength1", other_leg1), JA_FIELD("OppositeLegLength2", other_leg2),
          JA_FIELD("Segments", segments), JA_FIELD("SegmentLength", segment_length),
          JA_FIELD("SegmentSpacing", segment_spacing))

namespace symbol {
#define JA_PREFIX HOST_WELD_SYMBOL
CLASS(Annot::Weld, "QVOpen.Annotations.Label", 0, object)
GET(SpaceFactor, [](B& s) { return s.Ask().spaceFactor; })
GET(Content, content_of)
#undef JA_PREFIX
} // namespace symbol
