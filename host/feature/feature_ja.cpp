// "QVOpen.Features.Feature" and its kinds.
#include "host/jam/class.h"

static const KYR::JAM::Class features[] = {
    {"QVOpen.Features.Feature", "QVOpen.DisplayableObject", 0, __FILE__},
    {"QVOpen.Features.BodyFeature", "QVOpen.Features.Feature", 0, __FILE__},
    {"QVOpen.Features.CurveFeature", "QVOpen.Features.Feature", 0, __FILE__},
};
