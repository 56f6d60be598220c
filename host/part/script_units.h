// The units of a part as scripts name them.
#pragma once
#include "host/jam/types.h"

JA_NEW_ENUM(KYR, PartUnits, "QVOpen.Part.Units", Millimeters, Inches)
