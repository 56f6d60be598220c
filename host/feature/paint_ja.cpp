// Painting features from scripts.
#include "host/feature/paint.h"
#include "host/jam/describe.h"

namespace painter {
#define JA_PREFIX HOST_FEATURE_PAINTER
NAMED_CLASS(void, "QVOpen.Features.Painter", "QVOpen.TaggedObjectCollection", 0, none)
static void paint(FEATURE_RECORD* source, FEATURE_RECORD* target) {
    // FREC_paint takes references, so a null from the script has to be caught before either
    // pointer is followed.
    if (!source || !target) ERROR_raise(Fault::null_object);
    FREC_paint(*source, *target);
}
METHOD(Paint, paint, in("source"), in("target"))
} // namespace painter
