// The host's guard under the name that welds use.
#pragma once
#include "host/part/in_part.h"

namespace KYR::Weld {
using KYR::InPartOf;
}
