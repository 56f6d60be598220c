// "QVOpen.MeasureManager": names a distance for the formulas of a part.
//
//     QVOpen.MeasureManager(part).CreateDistance("gap", face, point);
//     builder.GetFirstleg().SetFormula("gap");
#include "host/feature/measurement.h"
#include "host/jam/describe.h"
namespace measurement {
#define JA_PREFIX HOST_MEASURE_MANAGER
NAMED_CLASS(void, "QVOpen.MeasureManager", "QVOpen.TaggedObjectCollection", 0, tag)
METHOD(CreateDistance, MEASURE_create_distance, in("name"), in("first"), in("second"),
       result("feature", "QVOpen.Features.Feature"))
} // namespace measurement
