// "QVOpen.Builder" and "QVOpen.Features.FeatureBuilder": what scripts can do with every builder.
#include "host/builder/command.h"
#include "host/jam/describe.h"

namespace builder {
#define JA_PREFIX HOST_BUILDER
// Commit is bound to the same function as CommitAsCommand, so a site's exits can hear of what a
// script commits. JAX_BUILDER::Commit by itself tells them nothing.
CLASS(KYR::JAX_BUILDER, "QVOpen.TaggedObject", 0, object)
METHOD(Validate, ([](B& b) { return b.validate_nothrow() == 0; }), result("isvalid"))
METHOD(Commit, KYR::CommitAsCommand, result("object"))
METHOD(CommitAsCommand, KYR::CommitAsCommand, result("object")) // as older scripts and journals call it
METHOD(GetObject, &B::AskObject, result("object"))
METHOD(GetCommittedObjects, &B::GetCommittedObjects, out("objects"))
static void destroy(B& b) {
    if (b.ask_owner())
        ERROR_raise(Fault::wrong_argument, "This builder belongs to another one, and is destroyed with it");
    // Runs give_back first and then deletes the object, so b must not be touched after this.
    b.Destroy();
}
METHOD(Destroy, destroy)
#undef JA_PREFIX
} // namespace builder

namespace feature_builder {
#define JA_PREFIX HOST_FEATURE_BUILDER
CLASS(KYR::JAX_FEAT_BUILDER, KYR::JAX_BUILDER::journalClass, 0, object)
static FEATURE_RECORD* commit(B& b) {
    // The tag is dropped because get_frec looks the feature up afresh; it gives null when there is
    // none.
    KYR::CommitAsCommand(b);
    return b.get_frec();
}
METHOD(CommitFeature, commit, result("feature", "QVOpen.Features.Feature"))
METHOD(GetFeature, &B::get_frec, result("feature", "QVOpen.Features.Feature"))
#undef JA_PREFIX
} // namespace feature_builder
