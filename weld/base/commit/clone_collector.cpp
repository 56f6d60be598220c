// Finds the component behind each rule of a collector, and the way to it from the work part.
#include "weld/base/commit/clone_collector.h"
#include "host/om/update.h"
#include "host/part/xform.h"
#include "weld/base/terms/work_place.h"

namespace KYR::Weld {
// A rule without a transform picks in the part of its collector, or in the displayed one above it.
static tag_t component_of(const SC_rule& rule, tag_t collectors_part) {
    if (rule.xform) return XFORM_assy_context_ask_part_occ(rule.xform, 0);
    const tag_t root = CONTEXT_ask_root_part();
    const tag_t owner = rule.seeds.empty() ? collectors_part : PART_ask_part_of_object(rule.seeds.front());
    if (owner == root) return OCC_ask_root_of_occ_part(root);
    // The use of the part that the work part lies in, when there are several.
    for (auto* above = OM::find_as<PartOccurrence>(UseAtWork()); above; above = above->ask_parent())
        if (above->ask_part() == owner) return above->ask_tag();
    return first_of(OCC_ask_part_occs_in_part(root, owner));
}

template <class Selection> static Selection* picking_the_same(const Selection* source, Selection* copy) {
    const tag_t part = copy->ask_part();
    copy->SetMultiComponent(source->IsMultiComponent());
    if (source->IsEmpty() || PART_ensure_parts_fully_loaded(source->AskSourceParts()) != PART_load_status::loaded)
        return copy;

    std::vector<SC_rule> rules = source->AskRules();
    if (source->ask_part() != part)
        for (SC_rule& rule : rules) {
            const tag_t component = component_of(rule, source->ask_part()), work = UseAtWork();
            if (!component) ERROR_raise(Fault::wrong_argument, "The displayed assembly does not show a picked object");
            const bool at_home = component == (work ? work : OCC_ask_root_of_occ_part(part));
            rule.xform = at_home ? 0 : XFORM_assy_context_find_or_create(work, component);
        }
    copy->ReplaceRules(rules);
    UPDATE_unlog_object(copy->ask_tag()); // whoever takes it is built from it as it is now
    return copy;
}

SC_collector* CloneCollector(const SC_collector* source) {
    return source ? picking_the_same(source, SC_collectorFactory::object(PartAtWork())) : nullptr;
}
SC_section* CloneSection(const SC_section* source) {
    return source ? picking_the_same(source, SC_sectionFactory::object(PartAtWork())) : nullptr;
}
} // namespace KYR::Weld
