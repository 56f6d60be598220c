// The numbers under which features of welds are filed. Others have none of these.
#pragma once

namespace FeatureCategory {
enum : int { weld = 7, datum = 8, measurement = 9 };
}
