// "QVOpen.Point": its coordinates, as the assembly shows them.
#include "host/geometry/objects.h"
#include "host/jam/describe.h"
#define JA_PREFIX HOST_POINT
CLASS(KYR::POINT, "QVOpen.DisplayableObject", 0, object)
PROPERTY(Coordinates, ES_ask_coordinates_of_point, POINT_set_coordinates)
