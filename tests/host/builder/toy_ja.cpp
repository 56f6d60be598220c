// The weld's builder as scripts see it.
#include "host/jam/describe.h"
#include "toy.h"

namespace manager {
// Describes to scripts a manager that creates the weld's builder and the properties of that
// builder. CreateSeamBuilder passes its feature on to the factory, where null means a new weld.
#define JA_PREFIX TEST_SEAM_MANAGER
NAMED_CLASS(void, "QVOpen.Test.SeamManager", "QVOpen.TaggedObjectCollection", 1, none)
static test::SeamBuilder* create(FEATURE_RECORD* f) { return KYR::OM::Factory<test::SeamBuilder>::Create(nullptr, f); }
METHOD(CreateSeamBuilder, create, in("feature"), result("builder"))
#undef JA_PREFIX
} // namespace manager

namespace builder {
// The prefix belongs to one class at a time, so it is undefined and set anew for this one.
#define JA_PREFIX TEST_SEAM_BUILDER
CLASS(test::SeamBuilder, KYR::JAX_FEAT_BUILDER::journalClass, 2, object)
OWNED(Faces)
OWNED(Edges)
OWNED(Leg)
VALUE(ContourType)
DEFAULTS({"Leg.Value", "6.25", ".25"})
#undef JA_PREFIX
} // namespace builder
