// Finds out which features rest on which, and what goes with what is deleted.
#include "host/feature/relations.h"
#include "host/feature/build.h"
#include "host/feature/fset.h"
#include "host/feature/smart.h"
#include "host/part/in_part.h"
#include "host/part/xform.h"
#include <algorithm>
#include <map>
#include <set>
#include <unordered_set>

namespace KYR {
std::vector<tag_t> references_of(const OM::Object& o) {
    std::vector<tag_t> out;
    for (const tag_t t : OM::ask_references(o.ask_tag())) {
        const OM::Object* r = OM::find(t);
        if (r && r->ask_owner() == &o) {
            const auto inner = references_of(*r);
            out.insert(out.end(), inner.begin(), inner.end());
        } else
            out.push_back(t);
    }
    return out;
}
std::vector<tag_t> inputs_of(FEATURE_RECORD& f) {
    if (!f.GetParms()) return {};
    std::vector<tag_t> out = references_of(*f.GetParms());
    OM::Set made;
    f.GetParms()->GetRMChildren(f, made);
    std::erase_if(out, [&](tag_t t) { return made.contains(t); });
    return out;
}

Ground ground_of(std::span<const tag_t> references, const FEATURE_RECORD* user) {
    Ground ground;
    std::unordered_set<tag_t> seen;
    std::vector<tag_t> open(references.rbegin(), references.rend());
    const auto add_body = [&](BREF* b) {
        if (!b || !seen.insert(b->ask_tag()).second) return;
        ground.bodies.push_back(b);
        ground.features.insert(b->GetMaker().tag);
        for (const auto& c : b->GetChangers())
            if (c && (!user || c->time_stamp() < user->time_stamp())) ground.features.insert(c.tag);
    };
    while (!open.empty()) {
        tag_t t = open.back();
        open.pop_back();
        if (OCC_is_occurrence(t)) {
            ground.occurrences.push_back(t);
            t = OCC_ask_prototype_of_occ(t);
        }
        OM::Object* o = OM::find(t);
        if (OM::is_stub(t)) ground.complete = false;
        if (!o) continue;
        if (auto* b = dynamic_cast<BREF*>(o)) {
            ground.direct.insert(b->GetMaker().tag);
            for (const auto& c : b->GetChangers()) ground.direct.insert(c.tag);
            add_body(b);
            continue;
        }
        if (!seen.insert(t).second) continue;
        if (auto* p = dynamic_cast<BODY_PIECE*>(o)) {
            ground.pieces.push_back(p);
            add_body(p->ask_body());
        } else if (const FEATURE_RECORD* f =
                       dynamic_cast<FEATURE_RECORD*>(o) ? static_cast<FEATURE_RECORD*>(o) : maker_of_output(t)) {
            ground.features.insert(f->ask_tag());
            ground.direct.insert(f->ask_tag());
        } else if (dynamic_cast<const XFORM*>(o))
            ground.ways.push_back(t);
        else if (o->is_auxiliary() || SO_is_so(t))
            for (const tag_t r : references_of(*o)) open.push_back(r);
    }
    if (user) ground.features.erase(user->ask_tag());
    return ground;
}

static bool makes(FEATURE_RECORD& f, tag_t t) {
    OM::Set made;
    if (f.GetParms()) f.GetParms()->GetRMChildren(f, made);
    return made.contains(t);
}
FEATURE_RECORD* maker_of_output(tag_t t) { return Relations::get().find_maker(t); }
FEATURE_RECORD* Relations::find_maker(tag_t t) {
    if (UPDATE_is_in_update() && m_known && !m_quiet) {
        const auto i = m_makers.find(t);
        return i == m_makers.end() ? nullptr : OM::find_as<FEATURE_RECORD>(i->second);
    }
    // Features make nothing but geometry. What else they refer to, such as a section, a whole row may share.
    if (!OM::find_as<ENTITY>(t) || OM::find_as<XFORM>(t)) return nullptr;
    for (OM::Object* o : OM::referencing(t, FEATURE_RECORD::ThisClass()))
        if (auto& f = static_cast<FEATURE_RECORD&>(*o); makes(f, t)) return &f;
    return nullptr;
}

std::vector<tag_t> users_of(const OM::Object& object) {
    OM::Set out;
    std::unordered_set<tag_t> seen;
    std::vector<tag_t> open{object.ask_tag()};
    if (dynamic_cast<const BREF*>(&object))
        for (const tag_t t : ES_ask_pieces_of_body(object.ask_tag())) open.push_back(t);
    while (!open.empty()) {
        const tag_t t = open.back();
        open.pop_back();
        if (!seen.insert(t).second) continue;
        for (const OM::Object* o : OM::referencing(t, OM::Object::ThisClass())) {
            if (o == &object) continue;
            const tag_t user = o->ask_tag();
            const auto* f = dynamic_cast<const FEATURE_RECORD*>(o);
            const auto* body = dynamic_cast<const BREF*>(OM::find(t));
            if (f && body && body->GetMaker().tag == user) continue;
            if (f ? !makes(const_cast<FEATURE_RECORD&>(*f), t) : SO_is_so(user))
                out.insert(user);
            else if (o->is_auxiliary())
                open.push_back(user);
        }
    }
    return {out.begin(), out.end()};
}

// ---- the map of one round -----------------------------------------------------------------------------------------

Relations& Relations::get() {
    static Relations& r = *new Relations;
    return r;
}
[[maybe_unused]] static const bool s_relations_are_known = [] {
    UPDATE_set_relations(&Relations::get());
    return true;
}();

void Relations::enter(tag_t user, const OM::Set& parents) {
    std::vector<tag_t>& before = m_parents[user];
    for (const tag_t p : before)
        if (!parents.contains(p)) std::erase(m_dependents[p], user);
    for (const tag_t p : parents)
        if (std::find(before.begin(), before.end(), p) == before.end()) m_dependents[p].push_back(user);
    before.assign(parents.begin(), parents.end());
}
void Relations::learn(FEATURE_RECORD& f) {
    if (!m_known || !f.GetParms()) return;
    OM::Set made, parents;
    f.GetParms()->GetRMChildren(f, made);
    for (const tag_t t : made) m_makers[t] = f.ask_tag();
    f.GetParms()->GetParents(f, 0, parents);
    enter(f.ask_tag(), parents);
}
void Relations::begin_round() {
    m_parents.clear();
    m_dependents.clear();
    m_makers.clear();
    m_known = true;
    m_quiet = false;
    const auto features = OM::objects_of(0, FEATURE_RECORD::ThisClass());
    for (OM::Object* o : features) {
        auto& f = static_cast<FEATURE_RECORD&>(*o);
        OM::Set made;
        if (f.GetParms()) f.GetParms()->GetRMChildren(f, made);
        for (const tag_t t : made) m_makers[t] = f.ask_tag();
    }
    for (OM::Object* o : features) learn(static_cast<FEATURE_RECORD&>(*o));
    for (const OM::Object* o : OM::objects_of(0, SO_parms::ThisClass()))
        if (const OM::Object* smart = o->ask_owner())
            enter(smart->ask_tag(), ground_of(references_of(*o), nullptr).features);

    // Each part comes behind those that it takes geometry from. A circle of parts settles in further rounds.
    m_ranks.clear();
    std::map<tag_t, std::set<tag_t>> sources;
    for (const auto& [user, parents] : m_parents) {
        const tag_t part = OM::find(user)->ask_part();
        for (const tag_t p : parents)
            if (const tag_t source = OM::find(p)->ask_part(); source != part) sources[part].insert(source);
    }
    const auto rank = [&](const auto& self, tag_t part) -> int {
        const auto [i, first] = m_ranks.try_emplace(part, 0);
        if (!first) return i->second;
        int r = 0;
        for (const tag_t s : sources[part]) r = std::max(r, self(self, s) + 1);
        return m_ranks[part] = r;
    };
    for (const auto& entry : std::map(sources)) rank(rank, entry.first);
    UPDATE_order_changed();
}
void Relations::begin_quiet_round() {
    if (m_known)
        m_quiet = true;
    else
        begin_round();
}
// The sets that hold the feature and the features that are new with it, when nothing else refers to it, to what it
// makes, or to bodies as it has changed them.
static std::optional<OM::Set> only_sets_use(FEATURE_RECORD& f) {
    if (!f.GetParms()) return {};
    OM::Set made, sets;
    made.insert(f.ask_tag());
    f.GetParms()->GetRMChildren(f, made);
    for (const auto& body : f.AskBodies()) made.insert(body.tag);
    for (const tag_t t : made)
        for (const tag_t user : OM::find(t) ? users_of(*OM::find(t)) : std::vector<tag_t>{}) {
            if (user == f.ask_tag()) continue;
            const auto* feature = OM::find_as<FEATURE_RECORD>(user);
            const bool holds = t == f.ask_tag() && parms_of<FSET_parms>(feature);
            if (!holds && !(feature && UPDATE_is_object_logged(user))) return {};
            sets.insert(user);
        }
    for (const BREF* body : Build::changed_bodies(f)) {
        if (body->GetChangers().empty() || body->GetChangers().back().tag != f.ask_tag()) return {};
        for (const tag_t t : users_of(*body))
            if (const auto* user = OM::find_as<FEATURE_RECORD>(t);
                !user || user->ask_part() != f.ask_part() || user->time_stamp() > f.time_stamp())
                return {};
    }
    return sets;
}
int Relations::part_rank(tag_t part) const {
    const auto i = m_ranks.find(part);
    return i == m_ranks.end() ? 0 : i->second;
}

static bool is_seen_through(tag_t object, tag_t component) {
    if (!OCC_is_occurrence(object)) return false;
    for (const auto* o = OM::find_as<PartOccurrence>(OCC_ask_part_occurrence(object)); o; o = o->ask_parent())
        if (OM_ask_object_tag(o->ask_instance()) == component) return true;
    return false;
}
// Whatever takes geometry along a way through the component.
static std::vector<tag_t> users_of_moved(const OCC_instance& component) {
    OM::Set out;
    for (const OM::Object* o : OM::objects_of(0, XFORM::ThisClass())) {
        const auto* way = static_cast<const XFORM*>(o)->ask_context();
        if (way && way->may_lead_through(component))
            for (const tag_t t : users_of(*o)) out.insert(t);
    }
    for (const OM::Object* o : OM::objects_of(0, SO_parms::ThisClass()))
        if (std::ranges::any_of(references_of(*o), [&](tag_t t) { return is_seen_through(t, component.ask_tag()); }))
            out.insert(OM_ask_object_tag(o->ask_owner()));
    return {out.begin(), out.end()};
}
std::string Relations::describe_failure(tag_t t, int code) {
    const auto* f = OM::find_as<FEATURE_RECORD>(t);
    if (!f) return {};
    std::string text = ERROR_decode(code);
    for (const FREC_diagnostic& d : f->AskDiagnostics())
        if (d.code == code) text = d.text;
    return FREC_ask_displayed_name(*f) + ": " + text;
}

std::vector<UPDATE_relations::Dependent> Relations::ask_dependents(const OM::Object& o) {
    std::vector<Dependent> out;
    auto* f = dynamic_cast<FEATURE_RECORD*>(const_cast<OM::Object*>(&o));
    if (!f) {
        const auto* moved = dynamic_cast<const OCC_instance*>(&o);
        for (const tag_t t : moved ? users_of_moved(*moved) : users_of(o)) out.push_back({t, true});
        return out;
    }
    constexpr unsigned all_changes = ~0u;
    if (FEATURE_PARMS* parms = f->GetParms())
        parms->ask_more_dependents(all_changes, [&](FEATURE_RECORD& more) { out.push_back({more.ask_tag(), true}); });
    if (m_quiet) {
        if (const auto sets = only_sets_use(*f)) {
            for (const tag_t t : *sets) out.push_back({t, true});
            return out;
        }
        begin_round();
    }
    learn(*f);
    for (const tag_t t : m_dependents[f->ask_tag()]) {
        auto* user = OM::find_as<FEATURE_RECORD>(t);
        const bool looks = user && user->GetParms() && !user->GetParms()->DependsOnWholeBodies(*user);
        out.push_back({t, !looks || ground_of(inputs_of(*user), user).direct.contains(f->ask_tag())});
    }
    return out;
}

// ---- deletion -----------------------------------------------------------------------------------------------------

void Relations::complete_deletion(OM::Set& going) {
    std::vector<FEATURE_RECORD*> features;
    for (OM::Object* o : OM::objects_of(0, FEATURE_RECORD::ThisClass()))
        features.push_back(static_cast<FEATURE_RECORD*>(o));
    const auto goes = [&](tag_t t) { return going.contains(t); };
    const auto ask_all = [&](bool unlink) {
        const std::size_t before = going.size();
        for (FEATURE_RECORD* f : features) {
            if (!f->GetParms()) continue;
            const InPartOf own(*f);
            f->GetParms()->DeleteLinks(*f, unlink, going);
            if (unlink || goes(f->ask_tag())) continue;
            const auto& parents = m_parents[f->ask_tag()];
            if (!parents.empty() && std::all_of(parents.begin(), parents.end(), goes) &&
                f->GetParms()->DeleteWithParent(*f))
                going.insert(f->ask_tag());
        }
        for (FEATURE_RECORD* f : features)
            if (goes(f->ask_tag()))
                for (const FEATURE_RECORD* attached : f->AskAttached()) going.insert(attached->ask_tag());
        return going.size() == before;
    };
    do {
        while (!ask_all(false)) {}
    } while (!ask_all(true));
    // An output that one feature dropped and another one took over stays.
    for (const tag_t t : OM::Set(going))
        if (const FEATURE_RECORD* maker = find_maker(t);
            maker && !goes(maker->ask_tag()) && makes(const_cast<FEATURE_RECORD&>(*maker), t))
            going.erase(t);
}
} // namespace KYR
