// Parts of builders that several commands share: limits on a path, the looks of curves, the way of a projection.
#include "host/builder/die_limits.h"
#include "host/builder/line_style.h"
#include "host/builder/projection_options.h"
#include "host/jam/describe.h"

namespace limits {
#define JA_PREFIX HOST_DIE_LIMITS_BUILDER
CLASS(KYR::DieDes::DieLimitsBuilder, "QVOpen.TaggedObject", 0, object)
GET(StartDistance, [](B& b) { return b.GetStart()->GetExpression(); })
GET(EndDistance, [](B& b) { return b.GetEnd()->GetExpression(); })
PROPERTY(StartPoint, ([](B& b) { return b.GetStart()->AskPoint(); }),
         ([](B& b, tag_t t) { b.GetStart()->SetPoint(t); }), as("QVOpen.Point"))
PROPERTY(EndPoint, ([](B& b) { return b.GetEnd()->AskPoint(); }), ([](B& b, tag_t t) { b.GetEnd()->SetPoint(t); }),
         as("QVOpen.Point"))
VALUE(Reverse)
#undef JA_PREFIX
} // namespace limits

namespace line_style {
#define JA_PREFIX HOST_LINE_COLOR_FONT_WIDTH_BUILDER
CLASS(KYR::Part::LineColorFontWidthBuilder, "QVOpen.TaggedObject", 0, object)
VALUE(Color)
VALUE(Font)
VALUE(Width)
#undef JA_PREFIX
} // namespace line_style

namespace projection {
#define JA_PREFIX HOST_PROJECTION_OPTIONS
CLASS(KYR::PROJDIR_DATA, "QVOpen.TaggedObject", 0, object)
VALUE(Type)
static void set_direction(B& b, tag_t direction) { // who gives one wants it to count
    b.SetDirection(direction);
    if (direction) b.SetType(KYR::ProjectionType::Vector);
}
PROPERTY(Direction, &B::AskDirection, set_direction, as("QVOpen.Direction"))
#undef JA_PREFIX
} // namespace projection
