// Inside of host/kernel: how bodies and kept states are written into part files.
#pragma once
#include "host/om/part_file.h"

namespace KYR::Kernel {
OM_body_codec& body_codec(); // the object manager has it from the start
}
