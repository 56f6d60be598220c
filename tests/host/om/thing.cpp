// Registers the classes of thing.h.
#include "thing.h"
OM_REGISTER(test::Part, 0, 0, "test", 1)
OM_REGISTER(test::Thing, 0, 0, "test", 1)
