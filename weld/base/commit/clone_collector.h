// Collectors for a weld that is made in another part than the one in which its faces were picked.
// Unlike linked copies they go on naming the faces themselves, through assembly transforms.
#pragma once
#include "host/builder/sc_section.h"

namespace KYR::Weld {
// A new collector of the work part that picks the same objects in the same components. It tells nobody of changes.
// Null for null; an empty one when the part of a picked object cannot be loaded.
SC_collector* CloneCollector(const SC_collector*);
SC_section* CloneSection(const SC_section*); // the same for curves and edges
} // namespace KYR::Weld
