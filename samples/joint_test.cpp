// A plug-in that gives welding joints their weld data by the two tables beside it. The joint builder loads it from
// $KYWELD_DIR/samples while the host checks itself; a site's own plug-in starts the same way.
#include "weld/base/exits/handlers.h"
#include "weld/kinds/joint/site.h"

namespace {
struct SampleRules final : QVOpen::BaseCallback {
    std::unique_ptr<BaseCallback> clone() const override { return std::make_unique<SampleRules>(); }
    void invoke(std::span<const tag_t> tags) const override { KYR::Weld::Joints::ApplyDefaultRules(tags[0]); }
};
} // namespace

extern "C" int qdsta() {
    const SampleRules rules;
    KYR::Weld::AddExitHandler(KYR::Weld::WeldExit::Joint, &rules);
    return 0;
}
