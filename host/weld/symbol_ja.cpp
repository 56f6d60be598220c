// Weld symbols as scripts see them, with what they say now, and their builders.
#include "host/jam/describe.h"
#include "host/weld/symbol_builder.h"
#include "host/weld/weldsym.h"

namespace Annot = KYR::Annot;

namespace {
// Shows weld symbols, their content and their two builders to scripts. A script that reads the
// content gets a fresh copy: content_of asks the symbol and spreads its two arrays of six sizes
// over fields of their own, to which the JA_STRUCT table gives script names. The order of the
// fields matters, since content_of fills them by position. The builders come from one template
// that the collection calls with its part and a symbol.
struct ScriptContent {
    std::string type;
    Annot::Symbol arrow{}, other{};
    Annot::FinishMethod finish{};
    double throat, leg1, leg2, other_throat, other_leg1, other_leg2;
    int segments;
    double segment_length, segment_spacing, segment_pitch;
    double depth, angle, opening, other_depth, other_angle, other_opening;
    std::string standard;
};
ScriptContent content_of(Annot::Weld& symbol) {
    const Annot::SymbolContent c = symbol.AskContent();
    // Both are references into c, and are read before it goes out of scope.
    const auto &s = c.filletSizes, &g = c.grooveSizes;
    // Places 0 to 2 of each array belong to the arrow side and 3 to 5 to the other, so fillet
    // sizes {4, 5, 5, 0, 0, 0} give a throat of 4, two legs of 5 and nothing opposite. The pitch
    // is 0 for a weld that runs through; segments of 50 with a spacing of 100 give 150.
    return {c.weldType,
            c.arrowSide,
            c.otherSide,
            c.finish,
            s[0],
            s[1],
            s[2],
            s[3],
            s[4],
            s[5],
            c.segments,
            c.segmentLength,
            c.segmentSpacing,
            c.segments ? c.AskPitch() : 0,
            g[0],
            g[1],
            g[2],
            g[3],
            g[4],
            g[5],
            c.standard};
}
} // namespace

// Fields are paired with script names by name here, so this order is free. A new field needs its
// place in the struct, in content_of and in this table.
JA_STRUCT(ScriptContent, "QVOpen.Annotations.WeldContent", JA_FIELD("WeldType", type), JA_FIELD("ArrowSide", arrow),
          JA_FIELD("OtherSide", other), JA_FIELD("Finish", finish), JA_FIELD("ThroatThickness", throat),
          JA_FIELD("LegLength1", leg1), JA_FIELD("LegLength2", leg2), JA_FIELD("OppositeThroatThickness", other_throat),
          JA_FIELD("OppositeLegLength1", other_leg1), JA_FIELD("OppositeLegLength2", other_leg2),
          JA_FIELD("Segments", segments), JA_FIELD("SegmentLength", segment_length),
          JA_FIELD("SegmentSpacing", segment_spacing), JA_FIELD("SegmentPitch", segment_pitch),
          JA_FIELD("GrooveDepth", depth), JA_FIELD("GrooveAngle", angle), JA_FIELD("RootOpening", opening),
          JA_FIELD("OppositeGrooveDepth", other_depth), JA_FIELD("OppositeGrooveAngle", other_angle),
          JA_FIELD("OppositeRootOpening", other_opening), JA_FIELD("Standard", standard))

namespace symbol {
#define JA_PREFIX HOST_WELD_SYMBOL
CLASS(Annot::Weld, "QVOpen.Annotations.Label", 0, object)
GET(SpaceFactor, [](B& s) { return s.Ask().spaceFactor; })
GET(Content, content_of)
#undef JA_PREFIX
} // namespace symbol

namespace line_weld {
#define JA_PREFIX HOST_LINE_WELD_BUILDER
CLASS(Annot::LineWeldBuilder, "QVOpen.Builder", 0, object)
OWNED(WeldObject)
OWNED(Origin)
OWNED(Leader)
OWNED(Style)
VALUE(SpaceFactor)
#undef JA_PREFIX
} // namespace line_weld

namespace pmi_line_weld {
#define JA_PREFIX HOST_PMI_LINE_WELD_BUILDER
// The line weld builder is its base for scripts as well, so only the member that it adds is
// listed.
CLASS(Annot::PmiLineWeldBuilder, "QVOpen.Annotations.LineWeldBuilder", 0, object)
OWNED(AssociatedObjects)
#undef JA_PREFIX
} // namespace pmi_line_weld

// Hands the part, as a pointer, and the symbol to the factory: the same two arguments that
// InitCreate takes in both builders.
template <class Builder> static Builder* builder_for(tag_t part, tag_t symbol) {
    return KYR::OM::Factory<Builder>::Create(&PART_ask(part), symbol);
}
namespace welds {
#define JA_PREFIX HOST_WELD_COLLECTION
// The tag of the collection reaches builder_for as its part, which is why the methods declare only
// the symbol.
NAMED_CLASS(void, "QVOpen.Annotations.WeldCollection", "QVOpen.QVObject", 0, tag)
METHOD(CreateLineWeldBuilder, builder_for<Annot::LineWeldBuilder>, in("symbol", "QVOpen.Annotations.Weld"),
       result("builder"))
METHOD(CreatePmiLineWeldBuilder, builder_for<Annot::PmiLineWeldBuilder>, in("symbol", "QVOpen.Annotations.Weld"),
       result("builder"))
#undef JA_PREFIX
} // namespace welds
