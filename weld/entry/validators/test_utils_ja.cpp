// What a script uses in place of the host's test framework.
#include "host/jam/describe.h"
#include "host/part/in_part.h"
#include "host/pdm/contents.h"
#include "weld/base/terms/work_place.h"
#include "weld/entry/validators/finder_check.h"
#include "weld/entry/validators/validators.h"

static void print_welds_of(tag_t part, int kinds, double absolute, double relative, bool is_absolute) {
    const KYR::InPartOf working(part);
    // The validator is an OM object, so it is released through OM::destroy, also when one of the
    // steps below raises. It is declared after the working part and so is destroyed before that is
    // given up.
    const std::unique_ptr<KYR::Weld::WeldCollectionValidator, void (*)(KYR::OM::Object*)> validator(
        KYR::Weld::WeldCollectionValidatorFactory::FromObject(part), KYR::OM::destroy);
    // The tolerances and the mask must be in place before PopulateValidators, which copies the
    // tolerances into the validator that it creates and filters by the mask.
    validator->Initialize(part, absolute, relative, is_absolute);
    // Initialize of a collection leaves the version alone, and PrintTestData refuses to run
    // without one.
    validator->SetVersion(validator->GetCurrentVersion());
    validator->SetFeatMask(kinds);
    validator->PopulateValidators();
    validator->PrintTestData();
}

// In a collaborative design each weld has a part of its own.
static void print_welds(int kinds, double absolute, double relative, bool is_absolute) {
    const tag_t work = PART_ask(KYR::Weld::PartAtWork()).ask_tag();
    KYR::OM::Set parts;
    // The work part is entered first in case it holds welds itself. The set keeps a part with many
    // welds from being printed once for each.
    parts.insert(work);
    for (const auto* f : PDM_ask_features(work)) parts.insert(f->ask_part());
    for (const tag_t part : parts) print_welds_of(part, kinds, absolute, relative, is_absolute);
}

#define JA_PREFIX HOST_WELD_TESTS
NAMED_CLASS(void, "QVOpen.Test.Welds", "QVOpen.TaggedObject", 0, none)
METHOD(Print, print_welds, in("mask"), in("absolutetolerance"), in("relativetolerance"), in("isabsolute"))
METHOD(BlankByWeldId, Weld_BlankByWeldId, in("id"))
METHOD(CffPerformUnitTest, Weld_CffPerformUnitTest, in("expectedfailures"))
