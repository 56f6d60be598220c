// Hollows that plates close around a weld, such as a tube with a plate in either end: no torch gets in there.
#pragma once
#include "host/geometry/objects.h"

// Those of the weld bodies that have neither a way out nor room enough for a welder beside them.
tag_list PLATE_ask_closed_in(tag_list welds, tag_span plates);
