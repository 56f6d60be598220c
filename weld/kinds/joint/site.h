// Where a site's own code has its say on joints: it computes their weld data, and the angles at which they are split.
#pragma once
#include "host/system/tag.h"
#include <vector>

namespace KYR::WeldJA {
class JointExitBuilder;
}
namespace KYR::Weld {
class Joint;
class JointSplit;
} // namespace KYR::Weld

namespace KYR::Weld::Joints {
// The segment gets what the handlers of "weld joint changed" set, whether or not they commit it. It keeps what it has
// when nobody listens, when its values were entered, and when a handler fails or sets steps that cannot be.
void AskSiteForValues(Joint&);
bool IsHandlerRunning(); // one of those
std::vector<double> AskSiteForBevelAngles(JointSplit&);

// The sample rules: from the tables "fillet_example.txt" and "groove_example.txt" in $KYWELD_DIR/samples. They commit.
void ApplyDefaultRules(WeldJA::JointExitBuilder&);
void ApplyDefaultRules(tag_t exit_builder);
// While the host checks itself, and nobody else listens, a plug-in makes the sample rules the site's handler.
void LoadTestPlugIn();
} // namespace KYR::Weld::Joints
