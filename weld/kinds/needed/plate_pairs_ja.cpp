// The search for welds that plates need, as scripts see it.
#include "host/jam/describe.h"
#include "host/om/need.h"
#include "host/ui/ahead.h"
#include "host/ui/all_cores.h"
#include "weld/kinds/fillet/builder.h"
#include "weld/kinds/fillet/fit.h"
#include "weld/kinds/needed/plate_pairs.h"

// With some legs the kernel breaks down: then none fits.
template <class Answer>
static std::vector<Answer> ask_all(const tag_list& tags, Answer (*ask)(KYR::WeldJA::FilletBuilder&)) {
    std::vector<KYR::WeldJA::FilletBuilder*> builders;
    for (const tag_t t : tags) builders.push_back(&KYR::OM::need<KYR::WeldJA::FilletBuilder>(t, "FilletBuilder"));
    return AnswersOfCopies<Answer>(builders.size(), "corners", [&](std::size_t i) {
        KYR::Ahead::RememberInCopy();
        return ask(*builders[i]);
    });
}
// The first leg that fits where each of the builders would lay a weld, up to its own. 0: none does.
static std::vector<double> ask_fitting_legs(const tag_list& tags) {
    return ask_all<double>(tags, [](auto& builder) { return first_of(builder.AskFittingLegs()); });
}
static std::vector<std::string> ask_refusals(const tag_list& tags) {
    return ask_all<std::string>(tags, [](auto& builder) { return builder.AskRefusal(); });
}
static bool is_missed(double length, double leg) { // between welds
    return KYR::Weld::Fillet::is_missed(length, leg, KYR::Weld::Fillet::Bare::between_welds);
}

// It has no instances.
#define JA_PREFIX WELD_PLATE_PAIRS
NAMED_CLASS(void, "QVOpen.Weld.PlatePairs", "QVOpen.QVObject", 0, none)
METHOD(Find, KYR::Weld::Needed::FindPlatePairs, in("plates", "QVOpen.Body"), in("leg"), out("pairs"))
METHOD(FindWithoutJoint, KYR::Weld::Needed::FindPairsWithoutJoint, in("plates", "QVOpen.Body"), in("leg"), out("pairs"))
METHOD(FindOpenBeside, KYR::Weld::Needed::FindOpenBeside, in("welds", "QVOpen.Features.Feature"), in("pairs"),
       in("plates", "QVOpen.Body"), in("leg"), out("beside"))
METHOD(IsMissed, is_missed, in("length"), in("leg"), result("missed"))
METHOD(AskFittingLegs, ask_fitting_legs, in("builders", "QVOpen.Weld.FilletBuilder"), result("legs"))
METHOD(AskRefusals, ask_refusals, in("builders", "QVOpen.Weld.FilletBuilder"), result("reasons"))
