// Rules, and what they give.
#include "host/builder/sc_collector.h"
#include "host/feature/links.h"
#include "host/kernel/measure.h"
#include "host/kernel/topology.h"
#include "host/om/refs.h"
#include "host/om/update.h"
#include "host/part/in_part.h"
#include "host/part/xform.h"
#include <algorithm>
#include <limits>

using namespace KYR;

// Turns picked objects into rules and rules into the entities that they give at present.
// SC_make_rule replaces the picks by their prototypes and notes the transform of their component.
// SC_base keeps the rules in four lists with one index for each rule, which ReplaceRules rewrites
// together. evaluate expands the seeds through living and drops negated pieces and repeats; the
// questions about entities run it anew, so they follow changes of the model.
OM_REGISTER(KYR::SC_base, 0, KYR::OM::abstract_class, "host", 1)
OM_REGISTER(KYR::SC_collector, 0, 0, "host", 1)

using Refs = std::vector<OM::Ref<OM::Object>>;
static tag_list to_list(const OM::Set& set) { return {set.begin(), set.end()}; }

static tag_list host_objects(BV_span entities) { return each(entities, pxlook); }

// ---- rules ------------------------------------------------------------------------------------------------------

// 0: the object belongs to the work part. One of a part that the assembly shows once is meant there.
static tag_t component_of(tag_t t) {
    if (OCC_is_occurrence(t))
        return OCC_ask_part_occurrence(t) == CONTEXT_ask_work_occ() ? 0 : OCC_ask_part_occurrence(t);
    const tag_t part = PART_ask_part_of_object(t), root = CONTEXT_ask_root_part();
    if (!part || !root || part == root || part == CONTEXT_ask_work_part()) return 0;
    // Where the assembly shows the part twice or not at all, no single component can be meant, and
    // the answer is 0.
    const std::vector<tag_t> uses = OCC_ask_part_occs_in_part(root, part);
    return uses.size() == 1 ? uses[0] : 0;
}

SC_rule SC_make_rule(SC_rule_type type, tag_span seeds) {
    SC_rule rule{type, {}, {}, 0};
    std::optional<tag_t> component; // 0: the part of the collector itself
    for (const tag_t t : seeds) {
        const tag_t of = component_of(t);
        // An empty component accepts the first seed, while 0 is already an answer: a seed of the
        // own part followed by one in a component is refused.
        if (component.value_or(of) != of)
            ERROR_raise(Fault::wrong_argument, "The objects of one selection rule lie in several components");
        component = of;
        rule.seeds.push_back(DIEDES_UTILS_OCC_ask_prototype_of_tag(t));
    }
    // A face that was cut before it was picked: the other pieces were not meant.
    for (const tag_t seed : rule.seeds)
        if (OM::find_as<BODY_PIECE>(seed))
            for (const tag_t piece : FREF_ask_pieces(seed))
                if (std::ranges::find(rule.seeds, piece) == rule.seeds.end()) rule.negated.push_back(piece);
    // A rule is a plain value that a script may keep, so its transform must stay: all picks in a component share one.
    if (component.value_or(0)) rule.xform = XFORM_assy_context_find_or_create(CONTEXT_ask_work_occ(), *component);
    return rule;
}

// Since a rule gets one object, the objects may lie in different components, which SC_make_rule
// would refuse in a common rule.
std::vector<SC_rule> SC_rule_for_each(SC_rule_type type, tag_span objects) {
    std::vector<SC_rule> rules;
    for (const tag_t& t : objects) rules.push_back(SC_make_rule(type, {&t, 1}));
    return rules;
}

// The other methods index the seeds, negated objects and transforms by the position in m_types, so
// lists of unequal length must not get through loading.
void SC_base::on_loaded() {
    for (const std::size_t entries : {m_seeds.size(), m_negated.size(), m_xforms.size()})
        if (entries != m_types.size()) OM::raise_damaged_value();
}
std::vector<SC_rule> SC_base::AskRules() const {
    std::vector<SC_rule> out;
    for (std::size_t i = 0; i < m_types.size(); ++i)
        out.push_back({m_types[i], OM::tags_of(m_seeds[i]), OM::tags_of(m_negated[i]), m_xforms[i].tag});
    return out;
}
// A script may pick in an assembly what a weld of a component shall lie on. The weld needs the way from its own part.
static tag_t way_from(tag_t part, const SC_rule& rule) {
    // A transform that lies in the part of the collector already, or none at all, is kept as it
    // is.
    if (!rule.xform || !part || PART_ask_part_of_object(rule.xform) == part) return rule.xform;
    tag_list shown;
    for (const tag_t t : rule.seeds) shown.push_back(XFORM_ask_occ_in_assembly(rule.xform, t));
    if (std::ranges::count(shown, 0u)) return rule.xform; // there is no way now
    // SC_make_rule judges components from the work part, so the part of the collector has to be
    // that while the rule is made. Its transform is taken, and its seeds are not.
    const InPartOf working(part);
    return SC_make_rule(rule.type, shown).xform;
}
void SC_base::ReplaceRules(const std::vector<SC_rule>& rules) {
    // The lists are changed in place, so the logging precedes the first change. The observer is
    // told at the end, when the four lists agree again.
    log();
    m_types.clear();
    m_seeds.clear();
    m_negated.clear();
    m_xforms.clear();
    for (const SC_rule& r : rules) {
        m_types.push_back(r.type);
        m_seeds.push_back(OM::refs_to(r.seeds));
        m_negated.push_back(OM::refs_to(r.negated));
        m_xforms.push_back(OM::Ref<OM::Object>::of(way_from(ask_part(), r)));
    }
    UPDATE_log_object_to_update(ask_tag());
    notify();
}
void SC_base::AddRule(SC_rule rule) {
    // The earlier rules go through ReplaceRules again too, so their transforms are also checked
    // against the part of the collector.
    auto rules = AskRules();
    rules.push_back(std::move(rule));
    ReplaceRules(rules);
}

// ---- what they give ---------------------------------------------------------------------------------------------

static tag_list living(SC_rule_type type, tag_t seed) {
    // A seed that no longer exists gives nothing, and the other seeds of its rule still count.
    OM::Object* o = OM::find(seed);
    // A picked piece stands for the present pieces of its face, including those that came later;
    // is_negated sorts out the ones not meant.
    if (dynamic_cast<BODY_PIECE*>(o)) return FREF_ask_pieces(seed);
    // Under another type of rule, a body is not opened up into its faces.
    if (const auto* body = dynamic_cast<BREF*>(o); body && type == SC_rule_type::Body)
        return body->ask_body() == BV_ENTITY_null ? tag_list{} : host_objects(BV_BODY_ask_faces(body->ask_body()));
    if (const auto* feature = dynamic_cast<FEATURE_RECORD*>(o)) {
        tag_list out = FREC_ask_rm_children(*feature);
        std::erase_if(out, [](tag_t t) { return es0017(t) != 0 && es0017(t) != 1; }); // points and curves stay
        return out;
    }
    return o ? tag_list{seed} : tag_list{};
}

// A piece that came after the picking goes with the nearest one that the rule knows.
static bool is_negated(tag_t t, const Refs& seeds, const Refs& negated) {
    if (OM::refer_to(negated, t)) return true;
    // Without negated pieces the whole face was meant, so new pieces belong to it without any
    // measuring.
    if (negated.empty() || OM::refer_to(seeds, t) || !OM::find_as<BODY_PIECE>(t)) return false;
    const auto centre = [](tag_t piece) { return BV_TOPOL_eval_mass_props(PX_ask_ptag_of_ky_eid(piece)).centre; };
    double nearest = std::numeric_limits<double>::max();
    bool result = false;
    for (const tag_t known : FREF_ask_pieces(t)) {
        const bool out = OM::refer_to(negated, known);
        if (!out && !OM::refer_to(seeds, known)) continue;
        const double d = distance(centre(known), centre(t));
        // If a new piece lies 3 from a seed and 5 from a negated piece, the seed sets nearest to
        // 3, the other is passed over, and the piece stays in. It also stays in when no known
        // piece is left.
        if (d >= nearest) continue;
        nearest = d;
        result = out;
    }
    return result;
}

std::vector<SC_picked> SC_base::evaluate() const {
    std::vector<SC_picked> out;
    for (std::size_t i = 0; i < m_types.size(); ++i) {
        // An entity counts once for each transform: a second rule with the same transform does not
        // repeat it, but the same face seen through another component is a different pick. The
        // first rule that gives it supplies the seed.
        OM::Set seen; // also by an earlier rule
        for (const SC_picked& p : out)
            if (p.xform == m_xforms[i].tag) seen.insert(p.entity);
        for (const auto& seed : m_seeds[i])
            for (const tag_t t : living(m_types[i], seed.tag))
                if (!is_negated(t, m_seeds[i], m_negated[i]) && seen.insert(t))
                    out.push_back({{t, m_xforms[i].tag}, seed.tag});
    }
    return out;
}
std::vector<SC_entity> SC_base::AskEntities() const {
    const auto picked = evaluate();
    return {picked.begin(), picked.end()};
}
tag_t SC_base::ask_displayed(const SC_entity& e) const {
    if (!e.xform) return e.entity;
    // The transform may have no occurrence in the assembly for this entity; then the search starts
    // from the root of the part of the collector.
    if (const tag_t t = XFORM_ask_occ_in_assembly(e.xform, e.entity)) return t;
    return XFORM_assy_context_ask_occ(e.xform, OCC_ask_root_of_occ_part(ask_part()),
                                      e.entity); // another part is displayed
}
tag_list SC_base::AskKyEids() const {
    tag_list out;
    // Entities that are not displayed are left out, so the list can be shorter than that of
    // AskEntities and its positions need not match.
    for (const SC_picked& p : evaluate())
        if (const tag_t t = ask_displayed(p)) out.push_back(t);
    return out;
}
std::vector<BV_ENTITY_t> SC_base::AskKernelEntities() const {
    std::vector<BV_ENTITY_t> out;
    // What has no kernel entity now is skipped, so positions need not match those of AskEntities
    // here either.
    for (const SC_picked& p : evaluate())
        if (const BV_ENTITY_t e = PX_ask_ptag_of_ky_eid(p.entity); e != BV_ENTITY_null) out.push_back(e);
    return out;
}
// This compares results in their order, so different rules can be the same chain, and the same
// faces in another order are not.
bool SC_base::AreChainsSame(const SC_base& other) const { return AskEntities() == other.AskEntities(); }

// ---- where it picks from ----------------------------------------------------------------------------------------

tag_list SC_base::AskParentFeatures() const {
    OM::Set out;
    for (const auto& seeds : m_seeds)
        for (const auto& seed : seeds) {
            if (!seed) continue;
            // A seed that belongs to a body brings in the features of that whole body, and any
            // other seed just its own feature.
            if (const BREF* body = BREF_ask_bref_of_eidbody(seed.tag))
                for (const FEATURE_RECORD* f : BREF_ask_all_frecs_of_bref(*body)) out.insert(f->ask_tag());
            else if (const FEATURE_RECORD* f = MOD_UI_ask_frec_of_disp_entity(seed.tag))
                out.insert(f->ask_tag());
        }
    return to_list(out);
}
tag_list SC_base::AskExtractSources() const {
    OM::Set out;
    for (std::size_t i = 0; i < m_types.size(); ++i)
        if (m_xforms[i].tag)
            for (const auto& seed : m_seeds[i]) out.insert(seed.tag);
    return to_list(out);
}
tag_list SC_base::AskSourceParts() const {
    // The set leaves one entry for a part from which several objects were picked.
    OM::Set out(each(AskExtractSources(), PART_ask_part_of_object));
    return to_list(out);
}
tag_list SC_base::AskAllXforms() const {
    OM::Set out;
    for (const auto& x : m_xforms) out.insert(x.tag);
    return to_list(out);
}
bool SC_base::any_seed(bool (*is)(tag_t)) const {
    return std::ranges::any_of(m_seeds, [&](const Refs& seeds) {
        return std::ranges::any_of(seeds, [&](const auto& seed) { return is(seed.tag); });
    });
}
bool SC_base::IsAnyParentNotLoaded() const { return any_seed(OM::is_stub); }
bool SC_base::IsAnyParentDeleted() const {
    // A stub is an object that is not loaded, so failing to find it does not yet mean that it was
    // deleted.
    return any_seed([](tag_t t) { return !OM::find(t) && !OM::is_stub(t); });
}
bool SC_base::RefersToBrokenLink() const {
    // A transform can be whole while the source of a single seed is lost, so the seeds are asked
    // first and the transforms after them.
    for (std::size_t i = 0; i < m_types.size(); ++i)
        for (const auto& seed : m_seeds[i])
            if (m_xforms[i].tag && XFORM_has_lost_source(m_xforms[i].tag, seed.tag)) return true;
    return std::ranges::any_of(AskAllXforms(), XFORM_is_broken) || VEXIL_refers_to_broken_link(ask_tag());
}

// ---- the collector as an object ---------------------------------------------------------------------------------

SC_base* SC_base::Copy(tag_t part) const {
    if (!part || part == ask_part()) return static_cast<SC_base*>(OM::deep_copy(*this, this));
    auto* copy = static_cast<SC_base*>(OM::deep_copy(*this, &PART_ask(part)));
    // Seeds and negated pieces stay the same prototypes in the copy. The seeds are turned into
    // what is displayed just to find the new transform, and ReplaceRules then fits that to the
    // part of the copy.
    std::vector<SC_rule> rules = AskRules();
    for (SC_rule& r : rules) { // the other part sees the same objects in another place
        tag_list shown;
        for (const tag_t t : r.seeds)
            shown.push_back(r.xform ? ask_displayed({t, r.xform}) : DIEDES_UTILS_OCC_ask_occ_of_tag(t));
        r.xform = SC_make_rule(r.type, shown).xform;
    }
    copy->ReplaceRules(rules);
    return copy;
}

void SC_collector::PickEach(tag_span faces) {
    // The faces may come from several components, and one rule cannot span them, hence a rule for
    // each face.
    SetMultiComponent(true);
    ReplaceRules(SC_rule_for_each(SC_rule_type::Faces, faces));
}
SC_collector* SC_collectorFactory::object(tag_t part) { return OM::create<SC_collector>(part); }
SC_collector* SC_collectorFactory::from_rules(tag_t part, const std::vector<SC_rule>& rules) {
    SC_collector* c = object(part);
    // The rules go in after the collector exists, because ReplaceRules needs its part to choose
    // the transforms.
    c->ReplaceRules(rules);
    return c;
}

// Two transforms that lead the same way are equal.
static bool same_way(tag_t a, tag_t b) {
    // The first test for a context keeps two different transforms that both have none from passing
    // as equal.
    return a == b || (XFORM_ask_assy_context_of_xform(a) &&
                      XFORM_ask_assy_context_of_xform(a) == XFORM_ask_assy_context_of_xform(b));
}
// This compares the rules and not what they give: two faces in one rule differ from the same faces
// in two rules, though both give the same entities. A tag that is no SC_base makes it false.
bool SC_are_identical(tag_t a, tag_t b) {
    const auto *first = OM::find_as<SC_base>(a), *second = OM::find_as<SC_base>(b);
    return first && second &&
           std::ranges::equal(first->AskRules(), second->AskRules(), [](const SC_rule& x, const SC_rule& y) {
               return x.type == y.type && x.seeds == y.seeds && x.negated == y.negated && same_way(x.xform, y.xform);
           });
}
