// "QVOpen.ScRuleFactory", "QVOpen.ScCollector" and "QVOpen.Section": how scripts pick geometry.
//
//     var rule = QVOpen.ScRuleFactory.CreateFaceRule([face]);
//     builder.GetFaceset1().ReplaceRules([rule]);
#include "host/builder/sc_section.h"
#include "host/jam/describe.h"
#include "host/jam/identifier.h"
#include "host/part/faults.h"
#include "host/part/occurrence.h"

// Offers rules, collectors and sections to scripts. A script gets a rule from the factory, makes
// an empty collector or section through a collection of its part, and hands the rule over with
// ReplaceRules or AddRule. Both refuse a seed whose place in the displayed assembly is unclear
// before they touch the collector. GetObjects, GetLoopCount and GetLoop then evaluate what the
// rules give at that moment.
JA_ENUM(KYR::SC_rule_type, "QVOpen.SelectionIntentRule.RuleType",
        "Edges = 0, Faces = 15, Curves = 30, FeatureCurves = 31, Body = 40")
JA_STRUCT(KYR::SC_rule, "QVOpen.SelectionIntentRule", JA_FIELD("Type", type), JA_FIELD("Seeds", seeds),
          JA_FIELD("Negated", negated), JA_FIELD("Transform", xform))

namespace factory {
#define JA_PREFIX HOST_SC_RULE_FACTORY
NAMED_CLASS(void, "QVOpen.ScRuleFactory", "QVOpen.QVObject", 0, none)
template <KYR::SC_rule_type T> static KYR::SC_rule make(tag_list seeds) { return SC_make_rule(T, seeds); }
METHOD(CreateFaceRule, make<KYR::SC_rule_type::Faces>, in("faces", "QVOpen.Face"), result("rule"))
METHOD(CreateEdgeRule, make<KYR::SC_rule_type::Edges>, in("edges", "QVOpen.Edge"), result("rule"))
METHOD(CreateCurveRule, make<KYR::SC_rule_type::Curves>, in("curves"), result("rule"))
METHOD(CreateFeatureCurvesRule, make<KYR::SC_rule_type::FeatureCurves>, in("features"), result("rule"))
METHOD(CreateBodyRule, make<KYR::SC_rule_type::Body>, in("bodies", "QVOpen.Body"), result("rule"))
#undef JA_PREFIX
} // namespace factory

namespace collection {
#define JA_PREFIX HOST_SC_COLLECTOR_COLLECTION
NAMED_CLASS(void, "QVOpen.ScCollectorCollection", "QVOpen.TaggedObjectCollection", 0, tag)
METHOD(CreateCollector, KYR::SC_collectorFactory::object, result("collector"))
#undef JA_PREFIX
} // namespace collection

namespace sections {
#define JA_PREFIX HOST_SECTION_COLLECTION
NAMED_CLASS(void, "QVOpen.SectionCollection", "QVOpen.TaggedObjectCollection", 0, tag)
static SC_section* create(tag_t part) { return KYR::SC_sectionFactory::object(PART_ask(part).ask_tag()); }
// Goes through create because SC_sectionFactory::object has two overloads and its bare name would
// not say which. A section made here takes its tolerances from the part.
METHOD(CreateSection, create, result("section"))
#undef JA_PREFIX
} // namespace sections

namespace collector { // and what sections have in common with them
#define JA_PREFIX HOST_SC_COLLECTOR
// Bound to SC_base but under the collector's name, so that the section below can name it as its
// parent and share these methods.
NAMED_CLASS(KYR::SC_base, KYR::SC_collector::journalClass, "QVOpen.TaggedObject", 0, object)
// What lies in a part that the displayed assembly shows several times has no place of its own there.
static void refuse_unclear_places(const B& picks, const KYR::SC_rule& rule) {
    // A rule with a transform already says which component is meant, so its seeds are not looked
    // at.
    for (const tag_t seed : rule.xform ? tag_list{} : rule.seeds) {
        const tag_list uses =
            picks.ask_part() == PART_ask_part_of_object(seed) ? tag_list{} : OCC_ask_occurrences_of_entity(seed);
        // One use is clear, and none has nothing to choose from. With two, the message names both,
        // so that the script can pick one of them.
        if (uses.size() < 2) continue;
        std::string places;
        for (const tag_t shown : uses) places += (places.empty() ? "" : " or ") + KYR::JAM::ask_identifier(shown);
        ERROR_raise(Fault::several_occurrences,
                    "The assembly shows " + KYR::JAM::ask_identifier(seed) + " several times; pick " + places);
    }
}
static void replace(B& picks, const std::vector<KYR::SC_rule>& rules) {
    // All rules are checked before the first change: when the third of three is refused, the
    // collector still has its old rules.
    for (const KYR::SC_rule& rule : rules) refuse_unclear_places(picks, rule);
    picks.ReplaceRules(rules);
}
static void add(B& picks, const KYR::SC_rule& rule) {
    refuse_unclear_places(picks, rule);
    picks.AddRule(rule);
}
METHOD(ReplaceRules, replace, in("rules"))
METHOD(AddRule, add, in("rule"))
METHOD(Clear, &B::Clear)
METHOD(GetObjects, &B::AskKyEids, out("objects"))
#undef JA_PREFIX
} // namespace collector

namespace section {
#define JA_PREFIX HOST_SECTION
CLASS(KYR::SC_section, KYR::SC_collector::journalClass, 0, object)
METHOD(GetLoopCount, ([](B& s) { return static_cast<int>(s.AskLoops().all.size()); }), result("count"))
static tag_list curves_of_loop(const B& section, int index) {
    const auto loops = section.AskLoops().all;
    // Tested while the index is still signed; -1 cast to size_t would become a huge number.
    if (index < 0 || index >= std::ssize(loops)) ERROR_raise(Fault::index_out_of_range);
    tag_list curves;
    for (const auto& curve : loops[static_cast<std::size_t>(index)].AskCurves()) curves.push_back(curve.object);
    return curves;
}
METHOD(GetLoop, curves_of_loop, in("index"), out("curves", "QVOpen.ICurve"))
METHOD(ReverseLoop, ([](B& s, int index) { s.ReverseLoop(static_cast<std::size_t>(index)); }), in("index"))
#undef JA_PREFIX
} // namespace section
