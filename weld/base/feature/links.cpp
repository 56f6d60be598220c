// Finds the links behind the inputs of a weld.
#include "weld/base/feature/links.h"
#include "host/feature/bref.h"
#include "host/feature/links.h"
#include "host/feature/module_root.h"
#include "host/om/update.h"
#include "host/part/context.h"
#include "host/part/xform.h"
#include "weld/base/feature/services.h"

namespace KYR::Weld {
// Follows the inputs of a weld back to the links and components they come from, and looks after
// those links. AskLinks collects the link features of one selection or of all inputs, and the
// checks for missing files and the loading of parts build on it. Transforms are turned into part
// occurrences, through which source entities are shown in the assembly. DropUnusedLinks compares
// the links before and after a change, and OrderLinks deals with those that are not older than the
// weld.
std::vector<FEATURE_RECORD*> AskLinks(const SC_base& selection) {
    std::vector<FEATURE_RECORD*> out;
    for (const tag_t t : selection.AskParentFeatures())
        if (auto* f = OM::find_as<FEATURE_RECORD>(t);
            parms_of<LinkedGeometryParms>(f) && f->ask_part() == selection.ask_part())
            out.push_back(f);
    return out;
}
std::vector<FEATURE_RECORD*> AskLinks(const WeldInputs& inputs) {
    std::vector<FEATURE_RECORD*> out;
    for (const SC_base* s : inputs.All())
        for (FEATURE_RECORD* f : AskLinks(*s))
            if (std::find(out.begin(), out.end(), f) == out.end()) out.push_back(f);
    // A link behind two inputs is listed once, at the place of its first use.
    return out;
}

bool AreInputsBroken(const WeldInputs& inputs) {
    const auto all = inputs.All();
    return std::ranges::any_of(all, &SC_base::RefersToBrokenLink);
}
bool IsCourseDeleted(const SC_section* s) {
    // A section that is null or was never filled does not count as deleted; one that still holds
    // something but yields neither transforms nor entities does.
    return s && !s->IsEmpty() && s->AskAllXforms().empty() && s->AskEntities().empty();
}
bool AreSourceFilesMissing(const WeldInputs& inputs) {
    const auto links = AskLinks(inputs);
    const auto lost_its_file = [](tag_t xform) { // of what was picked in a component, without a link
        const auto* use = OM::find_as<OCC_instance>(OCC_ask_instance(XFORM_assy_context_ask_part_occ(xform, 0)));
        std::error_code unreadable;
        // Only a part that is not loaded is looked for on disk, relative to the folder of its
        // parent; an absolute path replaces that folder. With the error code exists() does not
        // throw, and a path that cannot be read counts as missing.
        return use && !OM::find(use->ask_child()) &&
               !std::filesystem::exists(use->ask_parent().ask_file().parent_path() / use->ask_file(), unreadable);
    };
    return ModuleRoot::HasSourcePartFileMissing({links.begin(), links.end()}) ||
           std::ranges::any_of(inputs.All(),
                               [&](const SC_base* s) { return std::ranges::any_of(s->AskAllXforms(), lost_its_file); });
}
std::vector<tag_t> AskLinkXforms(const WeldInputs& inputs) {
    // The set keeps a transform that several links share from being returned more than once.
    OM::Set out;
    for (const FEATURE_RECORD* f : AskLinks(inputs)) out.insert(VEXIL_ask_link_xform(*f));
    return {out.begin(), out.end()};
}
tag_t ComponentThrough(tag_t xform, tag_t entity) {
    if (XFORM_is_pilo_xform(xform)) { // knows no way: any use of the part will do
        return first_of(OCC_ask_part_occs_in_part(CONTEXT_ask_root_part(), PART_ask_part_of_object(entity)));
    }
    if (const tag_t t = XFORM_assy_context_ask_part_occ(xform, 0)) return t;
    // Without an occurrence in the context of 0, the transform is asked again from the root
    // occurrence of the part that it lies in.
    return XFORM_assy_context_ask_part_occ(xform, OCC_ask_root_of_occ_part(PART_ask_part_of_object(xform)));
}
tag_t ShownThrough(tag_t xform, tag_t entity) {
    return xform ? OCC_establish_occurrence(ComponentThrough(xform, entity), entity) : entity;
}
std::vector<tag_t> GetSourceFacesOfLinkedFaceFeatures(std::span<FEATURE_RECORD* const> features) {
    std::vector<tag_t> out;
    for (const FEATURE_RECORD* f : features)
        if (const auto* link = parms_of<EXTRACT_face_parms>(f))
            for (const tag_t source : link->AskSources())
                if (const tag_t t = ShownThrough(link->GetXform().tag, source)) out.push_back(t);
    return out;
}
tag_t PlateBehindCopy(tag_t body) {
    const FEATURE_RECORD* maker = MOD_UI_ask_frec_of_disp_entity(body);
    // Promotions share the class of linked bodies but are no copies of a plate, so they give 0
    // like any other body.
    if (!parms_of<EXTRBDY_feature_parms>(maker) || PROM_is_prom_frec(*maker)) return 0;
    const tag_t component = OCC_ask_part_occurrence(body);
    return XFORM_assy_context_ask_occ(VEXIL_ask_link_xform(*maker), component, VEXIL_ask_link_source(*maker));
}
PartOccurrences AskPartOccurrences(std::span<const tag_t> xforms) {
    OM::Set found;
    // An empty list counts as missing from the start; otherwise one transform without an
    // occurrence is enough.
    PartOccurrences out{{}, xforms.empty()};
    for (const tag_t x : xforms) {
        const tag_t occ = XFORM_assy_context_ask_part_occ(x, 0);
        found.insert(occ);
        out.missing = out.missing || !occ;
    }
    out.occurrences.assign(found.begin(), found.end());
    return out;
}
void LoadConnectedParts(const WeldInputs& inputs) {
    std::vector<tag_t> xforms = AskLinkXforms(inputs);
    // Inputs picked directly in a component have no link, so their transforms are added to those
    // of the links.
    for (const SC_base* s : inputs.All()) std::ranges::copy(s->AskAllXforms(), std::back_inserter(xforms));
    for (const tag_t component : AskPartOccurrences(xforms).occurrences) WELD_ensure_part_fully_loaded(component);
}

// A linked face belongs to the part that it comes from.
static tag_t part_behind(tag_t entity) {
    const auto* maker = FREC_ask_root_frec_of_body(BREF_ask_bref_of_eidbody(entity));
    const tag_t source = maker ? VEXIL_ask_link_source(*maker) : 0;
    // An entity that was not made by a link has no source and belongs to its own part.
    return PART_ask_part_of_object(source ? source : entity);
}
void RemoveStaleNegatedEntities(SC_collector& collector) {
    std::vector<SC_rule> rules = collector.AskRules();
    bool changed = false;
    for (SC_rule& rule : rules) {
        if (rule.negated.empty()) continue;
        // Each rule is evaluated alone in a temporary collector, so that its negated entities are
        // measured against the parts this rule reaches, not those of its neighbours. The collector
        // is destroyed before the next rule.
        SC_collector* alone = SC_collectorFactory::from_rules(collector.ask_part(), {rule});
        OM::Set parts;
        for (const SC_entity& e : alone->AskEntities()) parts.insert(part_behind(e.entity));
        OM::destroy(alone);
        // The comparison is by part, not by entity: if the rule reaches parts A and B, a negated
        // face from C is dropped and one from A stays. The |= evaluates its right side also when
        // an earlier rule has already changed.
        changed |= std::erase_if(rule.negated, [&](tag_t t) { return !parts.contains(part_behind(t)); }) != 0;
    }
    // Without a change the collector is not touched.
    if (changed) collector.ReplaceRules(rules);
}

bool IsLinkUnused(FEATURE_RECORD& link, const FEATURE_RECORD* set, const OM::Set& deleting) {
    const auto users = MODL_ask_feature_dependents(link, false);
    // True also for a link without users. The set itself does not count as a user, since it is the
    // one letting go of the link.
    return std::all_of(users.begin(), users.end(),
                       [&](const FEATURE_RECORD* f) { return f == set || deleting.contains(f->ask_tag()); });
}
void DropUnusedLinks(std::span<FEATURE_RECORD* const> before, std::span<FEATURE_RECORD* const> now,
                     const FEATURE_RECORD* set) {
    // A link that is still among the inputs is kept, and so is one that another feature uses which
    // is not the set.
    for (FEATURE_RECORD* link : before)
        if (std::find(now.begin(), now.end(), link) == now.end() && IsLinkUnused(*link, set))
            UPDATE_log_object_to_delete(link->ask_tag());
}
void OrderLinks(std::span<FEATURE_RECORD* const> links, FEATURE_RECORD& weld) {
    std::vector<FEATURE_RECORD*> later(links.begin(), links.end());
    // Older links are already in order. With the weld at 10 and links at 7 and 12, only the one at
    // 12 remains in the list.
    std::erase_if(later, [&](const FEATURE_RECORD* f) { return f->time_stamp() < weld.time_stamp(); });
    // Sorted before the insertion, because the links may arrive in the order of the inputs rather
    // than that of the features.
    FREC_sort_frecs(later);
    if (!later.empty()) FREC_insert_feature_no_checking(weld, later);
}
} // namespace KYR::Weld
