// Customer exits: callback lists of the host through which a site's own code hears of what the module does.
#pragma once
#include "host/system/cause.h"
#include "host/system/tag.h"
#include <span>

namespace KYR::Weld {
enum class WeldExit {
    Joint,
    VariableBevel, // raised with the curve of the joint, then the joint builder
    ModifyFeatures,
    WeldPoint,
    DatumIcon,
    PipeJoint,
    WeldUpdated,
    JointUpdated
};
const char* ReasonOf(WeldExit); // the name of its callback list: "KYWELD: weld updated"
bool IsExitRegistered(WeldExit);
bool RaiseExit(WeldExit, std::span<const tag_t>); // false: nobody listens. Errors of the handlers reach the caller

// For handlers that fill in a builder: who asks them goes on without what a failed one was to set, and tells of it.
struct SiteAnswer {
    bool heard = false; // somebody listens
    Error::Cause fault{};
};
SiteAnswer AskSite(WeldExit, tag_t builder);
} // namespace KYR::Weld
