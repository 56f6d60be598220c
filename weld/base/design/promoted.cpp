// One step leads from a promoted object to its source, one leads back; rules and links are walked with either.
#include "weld/base/design/promoted.h"
#include "host/feature/links.h"
#include "host/om/update.h"
#include "host/part/context.h"
#include "host/part/entity_type.h"
#include "host/part/xform.h"
#include "weld/base/feature/links.h"
#include <algorithm>

namespace KYR::Weld {
namespace {
// Leads selection rules from promoted objects to their sources or back, and copied geometry to the
// sources. to_source and to_promoted take one object and answer a Counterpart: the object at the
// other end, the component that shows it and the one that it is seen from. led_over and
// replace_rules walk a collector with either step, while relink works on link features. An object
// without a counterpart is kept as it is. New ways come from NewXform, and old ones are given up
// after the rules or sources have been replaced.
struct Counterpart {
    tag_t object = 0;    // 0: there is none
    tag_t component = 0; // that shows it
    tag_t owner = 0;     // the component that looks at it

    // 0 means that there is no counterpart, or that no way is needed because both ends are the
    // same component. Otherwise a call creates a new xform, so led_over asks once per rule.
    tag_t NewXform() const {
        return object && component != owner ? XFORM_assy_context_parms_create(owner, component) : 0;
    }
};
using Step = Counterpart (*)(tag_t object, tag_t xform);

std::vector<FEATURE_RECORD*> promotions_of(tag_t source) {
    const tag_t body = RM_ask_entity_type(source) == EntityType::body.type ? ES_solid_ask_body(source) : 0;
    if (!body) return {};
    return those(OM::referencing<FEATURE_RECORD>(body),
                 [](const FEATURE_RECORD* f) { return PROM_is_prom_frec(*f) && !f->IsSuppressed(); });
}
tag_list uses_of(tag_t part) {
    const tag_t root = CONTEXT_ask_root_part();
    return part == root ? tag_list{OCC_ask_root_of_occ_part(root)} : OCC_ask_part_occs_in_part(root, part);
}

Counterpart to_source(tag_t promoted, tag_t xform) {
    const tag_t component = GetSourcePartOccFromPromotedObject(promoted, xform);
    if (!component) return {};
    return {PROM_FEAT_find_base_of_prom(DIEDES_UTILS_OCC_ask_prototype_of_tag(promoted)), component,
            Join::AskPartOccFromXform(xform ? xform : CpdGetPromotionXform(promoted))};
}
// A part may be used several times, and be promoted in only one of its places.
Counterpart to_promoted(tag_t source, tag_t xform) {
    // The way of the rule gives the component that shows the source. A promotion fits only if its
    // own link, seen from a use of its part, leads to that same component. If a part stands in P1
    // and P2 and is promoted from P1 alone, a source picked in P2 finds nothing. Where several
    // fit, the last one counts.
    const tag_t owner = Join::AskPartOccFromXform(xform), target = XFORM_assy_context_ask_part_occ(xform, owner);
    Counterpart last;
    if (!target) return last;
    for (const FEATURE_RECORD* promotion : promotions_of(DIEDES_UTILS_OCC_ask_prototype_of_tag(source)))
        for (const tag_t use : uses_of(promotion->ask_part()))
            if (XFORM_assy_context_ask_part_occ(VEXIL_ask_link_xform(*promotion), use) == target)
                if (const tag_t promoted = VEXIL_map_source_to_link_geom(*promotion, source))
                    last = {promoted, use, owner};
    return last;
}

// Other rules may go the same way.
void give_up(tag_t xform) {
    if (xform) ES__geom_set_condemned(xform);
}

// A rule picks in one component, so it becomes one for each that its objects lead to.
std::vector<SC_rule> led_over(const SC_rule& rule, Step step) {
    std::vector<SC_rule> rules;
    tag_list components; // 0: as before
    // rules[i] belongs to components[i]. A component met for the first time opens a rule with a
    // way of its own; 0 gathers what stays, on the old way. Seeds a and b that lead to C1, and c
    // without a counterpart, give two rules: one with both counterparts, one with c. The reference
    // holds only until the next call, as the vector may grow.
    const auto rule_of = [&](const Counterpart& to) -> SC_rule& {
        const tag_t component = to.object ? to.component : 0;
        const auto i = static_cast<std::size_t>(std::ranges::find(components, component) - components.begin());
        if (i == rules.size()) {
            components.push_back(component);
            rules.push_back({rule.type, {}, {}, to.object ? to.NewXform() : rule.xform});
        }
        return rules[i];
    };
    for (const tag_t seed : rule.seeds) {
        const Counterpart to = step(seed, rule.xform);
        rule_of(to).seeds.push_back(to.object ? to.object : seed);
    }
    // Nothing was led anywhere, or there are no seeds: the rule goes back whole, and replace_rules
    // recognises it by its equal seeds.
    if (std::ranges::none_of(components, std::identity{})) return {rule};
    // An exclusion goes only into a rule that the seeds have opened. One that leads to another
    // component is dropped, since it would open a rule without seeds.
    for (const tag_t left_out : rule.negated) {
        const Counterpart to = step(left_out, rule.xform);
        if (std::ranges::count(components, to.object ? to.component : 0))
            rule_of(to).negated.push_back(to.object ? to.object : left_out);
    }
    return rules;
}
void replace_rules(SC_collector& collector, Step step) {
    std::vector<SC_rule> rules;
    tag_list old_ways;
    for (const SC_rule& rule : collector.AskRules()) {
        const std::vector<SC_rule> led = led_over(rule, step);
        if (led.size() > 1 || led[0].seeds != rule.seeds) old_ways.push_back(rule.xform);
        rules.insert(rules.end(), led.begin(), led.end());
    }
    if (old_ways.empty()) return;
    collector.ReplaceRules(rules);
    std::ranges::for_each(old_ways, give_up);
}

using EntityType::edge, EntityType::face;
bool is_promoted(tag_t t, ES_type type) {
    return RM_ask_entity_type_and_subtype(t) == type && PROM_is_object_a_promotion(t);
}
bool append_promoted_sources(const SC_base& selection, ES_type type, tag_list& found) {
    const std::size_t before = found.size();
    for (const FEATURE_RECORD* link : AskLinks(selection))
        for (const tag_t source : parms_of<LinkedGeometryParms>(link)->AskSources())
            if (is_promoted(source, type)) found.push_back(source);
    return found.size() > before;
}
// A link has one way: all that it copies must have its source in one component.
void relink(FEATURE_RECORD& link, ES_type type) {
    auto& parms = *parms_of<LinkedGeometryParms>(&link);
    const tag_t old_way = VEXIL_ask_link_xform(link);
    Counterpart last;
    tag_list sources;
    for (const tag_t promoted : parms.AskSources()) {
        const Counterpart to = is_promoted(promoted, type) ? to_source(promoted, old_way) : Counterpart{};
        // One source that is not promoted, has no counterpart or lies in another component leaves
        // the whole link as it was, since nothing has been written yet. Two sources in C1 are
        // relinked; one in C1 and one in C2 are not.
        if (!to.object || (last.object && last.component != to.component)) return;
        sources.push_back((last = to).object);
    }
    if (sources.empty()) return;
    parms.SetSources(sources, last.NewXform());
    UPDATE_log_object_to_update(link.ask_tag());
    give_up(old_way);
}

bool find_in(const SC_rule& rule, bool (*test)(tag_t), tag_t& found) {
    const auto first = std::ranges::find_if(rule.seeds, test);
    found = first == rule.seeds.end() ? 0 : *first;
    return found;
}
} // namespace

tag_t CpdGetPromotionXform(tag_t t) {
    if (!PROM_is_object_a_promotion(DIEDES_UTILS_OCC_ask_prototype_of_tag(t))) return 0;
    return VEXIL_ask_link_xform(*FREC_ask_root_frec_of_body(BREF_ask_bref_of_eidbody(t)));
}
tag_t GetSourcePartOccFromPromotedObject(tag_t promoted, tag_t xform) {
    // A given xform leads to the component that holds the promotion, and the promotion's own way
    // goes on from there to the source. If the given xform leads to no component, the answer is 0.
    const tag_t holder = XFORM_assy_context_ask_part_occ(xform, 0);
    return holder || !xform ? XFORM_assy_context_ask_part_occ(CpdGetPromotionXform(promoted), holder) : 0;
}
tag_t CreateXformFromSourcePartOcc(tag_t promoted, tag_t xform) { return to_source(promoted, xform).NewXform(); }
// A result of 0 can mean that there is no counterpart or that no way is needed; the value left in
// promoted tells the two apart.
tag_t CreateXformFromPromotePartOcc(tag_t source, tag_t xform, tag_t& promoted) {
    const Counterpart to = to_promoted(source, xform);
    promoted = to.object;
    return to.NewXform();
}

bool IsPromotedObjectInCollectorRule(const SC_rule& rule, tag_t& found) {
    return find_in(rule, PROM_is_object_a_promotion, found);
}
bool IsSourceOfPromoteObjectInCollectorRule(const SC_rule& rule, tag_t& found) {
    return find_in(
        rule, [](tag_t t) { return !PROM_is_object_a_promotion(t) && !promotions_of(t).empty(); }, found);
}
bool IsPromotedObjectInCollectorVexilLink(const SC_collector& c, tag_list& found) {
    return append_promoted_sources(c, face, found);
}
bool IsPromotedBodyInSectionVexilLink(const SC_section& s, tag_list& found) {
    return append_promoted_sources(s, edge, found);
}

void ReplacePromoteToSourceInCollector(SC_collector& c) { replace_rules(c, to_source); }
void ReplaceSourceToPromoteInCollector(SC_collector& c) { replace_rules(c, to_promoted); }
void ReplacePromoteToSourceInVexillinkCollector(const SC_collector& c) {
    for (FEATURE_RECORD* link : AskLinks(c)) relink(*link, face);
}
void ReplacePromoteToSourceInVexillinkSection(const SC_section& s) {
    for (FEATURE_RECORD* link : AskLinks(s)) relink(*link, edge);
}

void CpdConvertSectionLinkUsage(const SC_section& s) {
    constexpr int between_managed_parts = 1;
    // The links are asked for their ways only when the section has none of its own.
    tag_list ways = s.AskAllXforms();
    if (ways.empty())
        for (const FEATURE_RECORD* link : AskLinks(s)) ways.push_back(VEXIL_ask_link_xform(*link));
    for (const tag_t way : ways) XFORM_convert_link_usage_type_for_xform(way, between_managed_parts);
}
} // namespace KYR::Weld
