// Finds the bodies of welds by their kind, and those behind collectors through links and components.
#include "weld/base/feature/bodies.h"
#include "host/feature/links.h"
#include "host/pdm/design_context.h"
#include "host/system/text.h"
#include "weld/base/feature/attributes.h"
#include "weld/base/feature/connected_parts.h"
#include "weld/base/feature/entities.h"
#include "weld/base/feature/faults.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/feature/links.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/base/terms/design_mode.h"
#include "weld/base/terms/titles.h"
#include "weld/base/terms/traits.h"
#include "weld/base/terms/work_place.h"

using namespace KYR;
using namespace KYR::Weld;

// ---- of a weld ----------------------------------------------------------------------------------------------------

// The type name of the members that are the welds of a set.
static std::string_view member_name(int kind) {
    if (!IsNamedSet(kind)) return WordsOf(kind).member;
    // A non-associative kind is its associative one plus NamedSet::non_associative, so the
    // remainder brings both to the same case. Where the two differ in their members, the full kind
    // is compared again, as for plug, slot and tape.
    switch (kind % NamedSet::non_associative) {
    case NamedSet::plug:
    case NamedSet::slot:
    case NamedSet::tape:
        return kind < NamedSet::non_associative ? "EXTRUDED" : "UNPARAMETERIZED_FEATURE";
    case NamedSet::arc_spot:
    case NamedSet::spot:
    case NamedSet::clinch:
        return "POINTS";
    case NamedSet::seam:
    case NamedSet::bead:
        return "EXTRACT_BODY";
    default:
        return "SWEPT";
    }
}

std::vector<FEATURE_RECORD*> KYR::Weld::WeldMembersOfSet(FEATURE_RECORD& set, int kind) {
    const std::vector<FEATURE_RECORD*> members = WELD__ask_feat_tag_from_fset(set, member_name(kind));
    // The members of a fillet set go by either of two type names. "SWEPT", the default of
    // member_name, is tried first, and "SWEEP" only if that finds none.
    return members.empty() && IsNamedSet(kind, NamedSet::fillet) ? WELD__ask_feat_tag_from_fset(set, "SWEEP") : members;
}

tag_list WELD_ask_body_id(tag_t weld) {
    const int kind = WELD__need_kind(weld);
    FEATURE_RECORD& f = WELD__need_feature(weld);
    // A single feature answers from its parameters. A set keeps no list here, so its members are
    // asked one by one.
    if (!FSET_frec_is_a_group(&f)) return parms_of<WeldParms>(&f)->AskBodyIds();
    // For these two member types the list holds the tags of points and not of bodies, so callers
    // must not take each entry for a solid.
    const bool of_points = member_name(kind) == "POINTS" || member_name(kind) == "WELD_PT";
    tag_list out;
    for (const FEATURE_RECORD* m : WeldMembersOfSet(f, kind)) {
        const tag_list own = of_points ? WELD_ask_points_in_feat(m) : tag_list{FREC_ask_body_eid(*m)};
        std::ranges::copy_if(own, std::back_inserter(out), std::identity{}); // a suppressed member has none
    }
    return out;
}

tag_list WELD_get_objects_from_feat_set(tag_t weld, bool features) {
    const int kind = WELD__ask_feat_type_of_set2(weld);
    // An object that is no weld gives an empty list here, before a feature is required of it.
    if (kind == Kind::none) return {};
    FEATURE_RECORD& f = WELD__need_feature(weld);
    // A mark is answered with its one point, whatever `features` says. If its feature isn't a
    // jointmark element, the list is empty.
    if (Is(kind, Trait::mark))
        return IsJointmarkElement(&f) ? tag_list{parms_of<WeldParms>(&f)->AskPoint()} : tag_list{};
    // Asking for features has an effect only on kinds with the trait listed_welds. Other kinds
    // give their bodies or points even then, so callers have to expect both sorts of tags.
    if (!features || !Is(kind, Trait::listed_welds)) return WELD_ask_body_id(weld);
    return each(WeldMembersOfSet(f, kind), &FEATURE_RECORD::ask_tag);
}

tag_list WELD_ask_solid_body_id(tag_t weld) {
    auto* f = OM::find_as<FEATURE_RECORD>(weld);
    // Of a group, only the members of type "WELD_PT" count. One without such members gives an
    // empty list, even where WELD_ask_body_id would find bodies.
    if (FSET_frec_is_a_group(f)) return BodiesOf(WELD__ask_feat_tag_from_fset(*f, "WELD_PT"));
    const int kind = WELD__ask_feat_type_of_set2(weld);
    const bool has_own = Is(kind, Trait::own_body) || AskFamily(kind) == Family::datum;
    return has_own ? WELD_ask_body_id(weld) : tag_list{};
}

tag_t WELD_modl_ask_feat_body(tag_t feature) {
    const auto* f = OM::find_as<FEATURE_RECORD>(feature);
    return f ? FREC_ask_body_eid(*f) : 0;
}
tag_t WELD_modl_ask_feat_top_body(tag_t feature) {
    const auto* f = OM::find_as<FEATURE_RECORD>(feature);
    // A tag that is no feature raises a fault here, while WELD_modl_ask_feat_body answers it with
    // 0.
    if (!f) ERROR_raise(Fault::no_source_feature);
    if (const tag_t own = FREC_ask_body_eid(*f)) return own;
    // A feature that has no body of its own, but changes others, is answered with the first body
    // that it modifies.
    return OM_ask_object_tag(first_of(FREC__ask_modify_brefs(*f)));
}

static Attr::Attr written_on_first_body(tag_t weld, std::string_view title) {
    const tag_list bodies = WELD_ask_body_id(weld);
    // Goes through the attributes of the body itself, so that nothing lent by the weld's feature
    // is found, as WELD__read_attribute would do. Titles are compared without regard to case.
    for (const Attr::Attr& a : WELD__cycle_attributes(first_of(bodies)))
        if (STR_compare_i(a.desc.title, title) == 0) return a;
    return {};
}
int WELD_ask_number_of_welds(tag_t weld) {
    const Attr::Value v = written_on_first_body(weld, Title::number_of_welds).value;
    // The number may have been written as a text or as a whole number. atoi reads the leading
    // digits, so "12 x" gives 12, and a text that starts with no number gives 0.
    if (const auto* text = std::get_if<std::string>(&v)) return std::atoi(text->c_str());
    return std::holds_alternative<int>(v) ? std::get<int>(v) : 0;
}
// A length with its unit, or a text as annotations show it, which may have a decimal comma.
static double length_on_first_body(tag_t weld, std::string_view title) {
    Attr::Attr a = written_on_first_body(weld, title);
    if (const auto* length = std::get_if<double>(&a.value))
        return Part::Unit::ConvertFromBaseType(PART_ask_part_of_object(weld), a.desc.unit, *length);
    auto* text = std::get_if<std::string>(&a.value);
    if (!text) return 0;
    // atof would stop at a decimal comma and read "12,5" as 12; with the point it gives 12.5.
    std::ranges::replace(*text, ',', '.');
    return std::atof(text->c_str());
}
double WELD_ask_segment_len_of_welds(tag_t weld) { return length_on_first_body(weld, Title::segment_length); }
double WELD_ask_spacing_of_welds(tag_t weld) { return length_on_first_body(weld, "Spacing"); }

// ---- behind collectors --------------------------------------------------------------------------------------------

namespace {
struct Source { // a body in its own part, and the way there; body 0: it is gone, or not loaded
    tag_t body, xform;
};
tag_t body_of(tag_t entity) { return OM_ask_object_tag(BREF_ask_bref_of_eidbody(entity)); }

// Asks what was picked, not what has become of it: a face that a cut has consumed still names its plate.
std::vector<Source> sources_of(const SC_rule& rule) {
    std::vector<Source> out;
    for (const tag_t seed : rule.seeds) {
        const BREF* own = BREF_ask_bref_of_eidbody(seed);
        const auto* link = parms_of<LinkedGeometryParms>(FREC_ask_root_frec_of_body(own));
        // A body that is picked directly, or whose rule already knows the way, is taken as it
        // stands. Only a linked body with an xform is traced to its sources, each with the xform
        // of the link. This goes back one step: a source that is itself a link isn't followed
        // further.
        if (rule.xform || !link || !link->GetXform())
            out.push_back({OM_ask_object_tag(own), rule.xform});
        else
            for (const tag_t source : link->AskSources()) out.push_back({body_of(source), link->GetXform().tag});
    }
    return out;
}

// A web that crosses a groove weld between its plates stands on that, too, which is no part.
void drop_welds_beside_plates(tag_list& bodies) {
    const auto is_of_weld = [](tag_t body) {
        return parms_of<WeldParms>(FREC_ask_root_frec_of_body(OM::find_as<BREF>(body)));
    };
    // Bodies of welds go only if something else remains. Of a plate and a weld the plate is kept;
    // of two welds both are, so a collector that names nothing but welds doesn't end up empty.
    if (!std::ranges::all_of(bodies, is_of_weld)) std::erase_if(bodies, is_of_weld);
}

void sort_by_part_number(tag_list& bodies, Family family) {
    const std::string title = AskPartNumberTitle(family);
    const auto number = [&](tag_t body) {
        const tag_t part = PartOrComponentOf(body);
        const auto values = WELD_read_conn_part_attributes(title, {&part, 1});
        // A body without a part number sorts as an empty text, ahead of those that have one. The
        // sort is stable, so bodies with equal numbers keep their order.
        return values.empty() ? "" : values[0];
    };
    std::ranges::stable_sort(bodies, STR_collating_less{}, number);
}

void append(CollectorBodies& all, tag_span found, bool placeholder) {
    all.bodies.insert(all.bodies.end(), found.begin(), found.end());
    // The 0 goes only into the common list and not into the one of its collector. Two bodies with
    // a placeholder add three entries to `bodies` but two to `per_collector`, so positions in one
    // cannot be counted from the sizes of the other.
    if (placeholder) all.bodies.push_back(0);
    all.per_collector.emplace_back(found.begin(), found.end());
}
} // namespace

bool KYR::Weld::IsInSeveralSubsets(tag_t part) { // of the displayed workset; others may be open as well
    if (!CpdIsEnableStandaloneDfInWeld()) return false;
    // Subsets are counted, not uses: a part used twice in one subset counts once, and a use
    // outside of any subset doesn't count.
    std::set<const Assy::Subset::SubsetInstance*> subsets;
    for (const tag_t use : OCC_ask_part_occs_in_part(CONTEXT_ask_root_part(), part))
        if (const auto* subset = GetOwningSubsetInstance(use)) subsets.insert(subset);
    if (subsets.size() < 2) return false;
    const tag_t work = UseAtWork(); // one inside of a subset tells which use is meant
    // A workset or a subset as the work occurrence is still too high up to settle which use is
    // meant, so the answer stays true.
    return !work || OCC_ask_occurrence_kind(work) == OCC_workset || OCC_ask_occurrence_kind(work) == OCC_subset;
}

tag_list KYR::Weld::BodiesBehind(const SC_base* picked) {
    // The set holds a body once, even if several rules or several of its faces lead to it.
    OM::Set bodies;
    for (const SC_rule& rule : picked ? picked->AskRules() : std::vector<SC_rule>{})
        for (const auto& [body, xform] : sources_of(rule)) bodies.insert(xform ? ShownThrough(xform, body) : body);
    return {bodies.begin(), bodies.end()};
}
CollectorBodies WELD_ask_bodies_from_collectors(std::span<SC_collector* const> collectors, const BodySearch& search) {
    CollectorBodies all;
    for (const SC_collector* collector : collectors) {
        // A collector that is null leaves no entry in `per_collector`, so later entries move up.
        // ComponentsOfRules differs: there it gets an empty one.
        if (!collector) continue;
        OM::Set found;
        bool lost = false;
        for (const SC_rule& rule : collector->AskRules())
            for (const auto& [body, xform] : sources_of(rule)) {
                const bool shown = body && xform && search.in_assembly;
                // Has to be asked before ShownThrough looks for the body in the assembly, as it
                // would be open which of the uses is meant.
                if (shown && IsInSeveralSubsets(collector->ask_part())) ERROR_raise(Fault::part_in_several_subsets);
                const tag_t t = shown ? ShownThrough(xform, body) : body;
                found.insert(t);
                // Lost is a body that lies behind an xform but has no tag, because it is gone, not
                // loaded or not found in the assembly.
                lost = lost || (xform && !t);
            }
        tag_list bodies(found.begin(), found.end());
        drop_welds_beside_plates(bodies);
        if (search.sort != Family::none) sort_by_part_number(bodies, search.sort);
        // The placeholder is decided after welds beside plates have been dropped, and only if the
        // caller wants it. It shows that the collector found nothing or lost at least one body.
        append(all, bodies, search.placeholder && (lost || bodies.empty()));
    }
    return all;
}

CollectorBodies KYR::Weld::ComponentsOfRules(std::span<SC_collector* const> collectors) {
    CollectorBodies all;
    for (const SC_collector* collector : collectors) {
        tag_list found;
        bool lost = false;
        for (const SC_rule& rule : collector ? collector->AskRules() : std::vector<SC_rule>{}) {
            // Each rule adds at most one entry: the first of its sources that can be found, others
            // being ignored. Entries are neither sorted nor made unique, so two rules on the same
            // component list it twice. A rule that finds none marks the collector as lost, which
            // adds a 0.
            tag_t first = 0;
            for (const auto& [body, xform] : sources_of(rule))
                if (!first) first = xform ? ComponentThrough(xform, body) : body;
            if (first) found.push_back(first);
            lost = lost || !first;
        }
        append(all, found, lost);
    }
    return all;
}

// ---- copies for edge preparation

static constexpr char manufacturing_title[] = "WELDINGJOINT", manufacturing[] = "MANUFACTURINGBODY";
bool Weld::IsManufacturingBody(tag_t body) {
    // Either of the two marks is enough, in upper or lower case. AskText also finds one on the
    // weld that lends its attributes to the body.
    return STR_compare_i(AskText(body, manufacturing_title), manufacturing) == 0 ||
           STR_compare_i(AskText(body, "MK_TYPE"), "ManufacturingBody") == 0;
}
// Writes the first of the two marks, directly on the body and without a lock.
void Weld::MarkManufacturingBody(tag_t body) { Attr::SetUserAttribute(body, manufacturing_title, manufacturing); }
