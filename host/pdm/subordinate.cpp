// Makes subordinate revisions known to part files.
#include "host/pdm/subordinate.h"

OM_REGISTER(KYR::Assy::Core::DesignSubordinateRevision, 0, 0, "host", 1)
