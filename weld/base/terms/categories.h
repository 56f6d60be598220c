// The numbers under which the host files the features of the module.
#pragma once

namespace FeatureCategory {
enum : int { weld = 7, datum = 8, measurement = 9 };
}
