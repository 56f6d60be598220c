// A plug-in that gives welding joints their weld data by the two tables beside it. The joint builder loads it from
// $KYWELD_DIR/samples while the host checks itself; a site's own plug-in starts the same way.
#include "host/system/callback.h"
#include "weld/base/exits/exits.h"
#include "weld/kinds/joint/site.h"

extern "C" int qdsta() {
    using namespace KYR::Weld;
    CALLBACK_add_function(CALLBACK_add_reason(ReasonOf(WeldExit::Joint)),
                          [](int, const CALLBACK_data_t& data) { Joints::ApplyDefaultRules(data.tags[0]); });
    return 0;
}
