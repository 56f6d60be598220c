// Finds out which features rest on which, and what goes with what is deleted.
#include "host/feature/relations.h"
#include "host/feature/build.h"
#include "host/feature/items.h"
#include "host/feature/smart.h"
#include "host/om/changes.h"
#include "host/om/refs.h"
#include "host/om/update.h"
#include "host/part/in_part.h"
#include "host/part/xform.h"
#include "host/system/lasting.h"
#include <algorithm>
#include <map>
#include <set>
#include <unordered_map>
#include <unordered_set>

namespace KYR {
// Works out from the references between objects what a feature rests on and what rests on it.
// inputs_of and ground_of go down from a feature to its bodies and parent features; users_of goes
// up, and dependents_of checks the features it finds against their parents. Relations gives these
// answers to the update and to deletion, and ranks the parts so that each comes behind those it
// takes geometry from. references_of, where the way down begins, puts the references of an owned
// object in place of that object, so owned objects do not appear in its result.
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
    const std::vector<tag_t> made = FREC_ask_rm_children(f);
    // Parameters also refer to what the feature makes. Left in, its own outputs would look like
    // inputs and the feature would seem to rest on itself.
    std::erase_if(out, [&](tag_t t) { return std::ranges::count(made, t) != 0; });
    return out;
}

Ground ground_of(std::span<const tag_t> references, const FEATURE_RECORD* user) {
    Ground ground;
    std::unordered_set<tag_t> seen;
    // The list is turned round because the loop takes from the back. References A, B, C are stored
    // as C, B, A, so A is handled first and the results keep the given order.
    std::vector<tag_t> open(references.rbegin(), references.rend());
    const auto add_body = [&](BREF* b) {
        if (!b || !seen.insert(b->ask_tag()).second) return;
        ground.bodies.push_back(b);
        ground.features.insert(OM_ask_object_tag(b->GetMaker()));
        // With a user, only changes made before it count: for a user at stamp 30, a changer at 10
        // is part of its ground and one at 40 is not. Without a user all changers count.
        for (const auto& c : b->GetChangers())
            if (c && (!user || c->time_stamp() < user->time_stamp())) ground.features.insert(c.tag);
    };
    while (!open.empty()) {
        tag_t t = open.back();
        open.pop_back();
        if (OCC_is_occurrence(t)) {
            // The occurrence is noted, and then the walk goes on with its prototype, which is what
            // the features have made.
            ground.occurrences.push_back(t);
            t = OCC_ask_prototype_of_occ(t);
        }
        OM::Object* o = OM::find(t);
        // The object is known but not loaded, so what lies behind it can't be followed. The caller
        // learns that the answer has gaps.
        if (OM::is_stub(t)) ground.complete = false;
        if (!o) continue;
        if (auto* b = dynamic_cast<BREF*>(o)) {
            // This stands before any test for repeats. A body first reached through one of its
            // faces must still count as directly used when it is also referred to as a whole.
            ground.direct.insert(OM_ask_object_tag(b->GetMaker()));
            for (const auto& c : b->GetChangers()) ground.direct.insert(OM_ask_object_tag(c));
            add_body(b);
            continue;
        }
        // Bodies don't come this far because add_body marks them itself. If they were marked here,
        // add_body would take them for known and drop them.
        if (!seen.insert(t).second) continue;
        if (auto* p = dynamic_cast<BODY_PIECE*>(o)) {
            // A face or edge brings in the features of its body, but not as direct ones.
            // ask_dependents relies on that difference.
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
    // A feature that changes a body in place may meet itself as its maker or changer; it is never
    // its own ground.
    if (user) ground.features.erase(user->ask_tag());
    return ground;
}

static bool makes(const FEATURE_RECORD& f, tag_t t) { // it may be one of thousands
    // Asking for the output object that refers to the tag is quick. The full list of what the
    // feature makes is gathered only when that gives no answer.
    OM::Object* output = OM::referrer_of(t, DiedesGenericOutputTag::ThisClass());
    return (output && output->ask_top() == &f) || std::ranges::count(FREC_ask_rm_children(f), t) != 0;
}
FEATURE_RECORD* maker_of_output(tag_t t) {
    // Features make nothing but geometry. What else they refer to, such as a section, a whole row may share.
    if (!OM::find_as<ENTITY>(t) || OM::find_as<XFORM>(t)) return nullptr;
    for (auto* f : OM::referencing<FEATURE_RECORD>(t))
        if (makes(*f, t)) return f;
    return nullptr;
}

std::vector<tag_t> users_of(const OM::Object& object) {
    OM::Set out;
    std::unordered_set<tag_t> seen;
    std::vector<tag_t> open{object.ask_tag()};
    // A body is used as well when only one of its faces or edges is referred to, so the search
    // starts from those too.
    if (dynamic_cast<const BREF*>(&object))
        for (const tag_t t : ES_ask_pieces_of_body(object.ask_tag())) open.push_back(t);
    while (!open.empty()) {
        const tag_t t = open.back();
        open.pop_back();
        if (!seen.insert(t).second) continue;
        for (const auto* o : OM::referencing<OM::Object>(t)) {
            if (o == &object) continue;
            const tag_t user = o->ask_tag();
            const auto* f = dynamic_cast<const FEATURE_RECORD*>(o);
            const auto* body = dynamic_cast<const BREF*>(OM::find(t));
            // The maker refers to its body because it owns it, which does not make it a user.
            if (f && body && body->GetMaker().tag == user) continue;
            // Features and smart objects are users, except a feature that makes the object itself.
            if (f ? !makes(*f, t) : SO_is_so(user)) out.insert(user);
            // The search goes on through auxiliary and smart objects but stops at features. So the
            // result holds the nearest features, not those that rest on them in turn.
            if (!f && (o->is_auxiliary() || SO_is_so(user))) open.push_back(user);
        }
    }
    return {out.begin(), out.end()};
}

static OM::Set parents_of(FEATURE_RECORD& f) {
    OM::Set parents;
    if (f.GetParms()) f.GetParms()->GetParents(f, 0, parents);
    return parents;
}
// A row of marks has thousands of parents, each of which asks for them.
static const OM::Set& known_parents_of(FEATURE_RECORD& f) {
    static OM::Changes& changes = *new OM::Changes;
    static auto& known = *new std::unordered_map<tag_t, OM::Set>;
    // Any change at all empties the whole store, since one changed reference can alter the parents
    // of many features. A returned set is therefore good only until a later call finds a change.
    if (!changes.take().empty()) known.clear();
    const auto [place, is_new] = known.try_emplace(f.ask_tag());
    if (is_new) place->second = parents_of(f);
    return place->second;
}
// Features that have it as a parent, and smart objects that follow it: they refer to it, to what it makes, or to a body
// that it has changed before them.
static OM::Set dependents_of(FEATURE_RECORD& f) {
    OM::Set out, seen;
    const auto add = [&](tag_t user) {
        auto* feature = OM::find_as<FEATURE_RECORD>(user);
        // A reference alone doesn't make a feature dependent: its own parameters must name this
        // one as a parent. Smart objects have no such list and count at once.
        if (feature != &f && seen.insert(user) && (!feature || known_parents_of(*feature).contains(f.ask_tag())))
            out.insert(user);
    };
    const auto add_users = [&](tag_t t, std::uint64_t after) {
        for (const tag_t user : OM::find(t) ? users_of(*OM::find(t)) : std::vector<tag_t>{}) {
            if (OM::find(user)->time_stamp() < after) continue;
            add(user);
            if (SO_is_so(user)) add(OM_ask_object_tag(maker_of_output(user))); // such as a weld point on a face
        }
    };
    add_users(f.ask_tag(), 0);
    for (const tag_t t : FREC_ask_rm_children(f)) add_users(t, 0);
    for (const BREF* b : FREC_ask_brefs(f)) add_users(b->ask_tag(), 0);
    // For a body changed in place, users with a lower stamp are left out, because they saw it
    // before this feature changed it.
    for (const BREF* b : Build::changed_bodies(f)) add_users(b->ask_tag(), f.time_stamp());
    return out;
}

// ---- the order of parts -------------------------------------------------------------------------------------------

namespace {
struct Ranks {
    std::map<tag_t, std::set<tag_t>> sources; // of each part: those that it has ever taken geometry from
    std::map<tag_t, int> known;
};
Lasting<Ranks> ranks;
// Each part comes behind its sources. A circle of parts settles in further rounds.
int find_rank(tag_t part) {
    // The rank is entered as 0 before the sources are visited, which ends the recursion in a
    // circle. In a chain where C takes from B and B from A, they get 2, 1 and 0. If A and B take
    // from each other and A is asked first, B sees A as 0 and gets 1, and A then gets 2.
    const auto [rank, is_new] = ranks().known.try_emplace(part, 0);
    if (is_new)
        for (const tag_t source : ranks().sources[part]) rank->second = std::max(rank->second, find_rank(source) + 1);
    return rank->second;
}
} // namespace
int part_rank(tag_t part) {
    // Nothing is worked out here, as time stamps are asked for constantly. A part that has not
    // been ranked counts as 0.
    const auto rank = ranks().known.find(part);
    return rank == ranks().known.end() ? 0 : rank->second;
}

static bool is_seen_through(tag_t object, tag_t component) {
    if (!OCC_is_occurrence(object)) return false;
    // The component may be at any level above the object, so each part occurrence up to the top is
    // compared by its instance.
    for (const auto* o = OM::find_as<PartOccurrence>(OCC_ask_part_occurrence(object)); o; o = o->ask_parent())
        if (OM_ask_object_tag(o->ask_instance()) == component) return true;
    return false;
}
// Whatever takes geometry along a way through the component.
static std::vector<tag_t> users_of_moved(const OCC_instance& component) {
    OM::Set out;
    // Geometry can be taken in two ways: along a transform whose context leads through the
    // component, or by a smart object that refers to an occurrence below it. The second loop finds
    // the latter and reports the owner of the parameters.
    for (const auto* o : OM::objects_of<XFORM>(0)) {
        const auto* way = o->ask_context();
        if (way && way->may_lead_through(component))
            for (const tag_t t : users_of(*o)) out.insert(t);
    }
    for (const auto* o : OM::objects_of<SO_parms>(0))
        if (std::ranges::any_of(references_of(*o), [&](tag_t t) { return is_seen_through(t, component.ask_tag()); }))
            out.insert(OM_ask_object_tag(o->ask_owner()));
    return {out.begin(), out.end()};
}

// ---- what the update asks -----------------------------------------------------------------------------------------

namespace {
class Relations final : public UPDATE_relations {
  public:
    void begin_round() override {
        static OM::Changes& changes = *new OM::Changes;
        OM::Set users;
        // A change may be logged on a nested object, such as parameters. The topmost owner is the
        // feature or smart object whose sources may have changed.
        for (const tag_t t : changes.take())
            if (OM::Object* o = OM::find(t)) users.insert(o->ask_top()->ask_tag());
        bool is_new = false;
        for (const tag_t t : users) {
            auto* f = OM::find_as<FEATURE_RECORD>(t);
            const SO_parms* followed = SO_ask_parms(t);
            if (!f && !followed) continue;
            const tag_t part = OM::find(t)->ask_part();
            for (const tag_t p : f ? parents_of(*f) : ground_of(references_of(*followed), nullptr).features)
                if (const tag_t source = OM::find(p)->ask_part(); source != part)
                    is_new |= ranks().sources[part].insert(source).second;
        }
        // What was kept for a deletion serves one round only. It is cleared before the early
        // return, so that old dependents never reach the next round.
        m_rested.clear();
        if (!is_new) return;
        ranks().known.clear();
        // The loop runs over a copy because find_rank adds an empty entry to the sources of a part
        // that had none.
        for (const auto& [part, sources] : std::map(ranks().sources)) find_rank(part);
        // Ranks are the upper bits of the time stamps, so new ranks can change the order of
        // features across parts. The update is told once all of them are known.
        UPDATE_order_changed();
    }

    std::string describe_failure(tag_t t, int code) override {
        const auto* f = OM::find_as<FEATURE_RECORD>(t);
        if (!f) return {};
        std::string text = ERROR_decode(code);
        for (const FREC_diagnostic& d : f->AskDiagnostics())
            if (d.code == code) text = d.text;
        return FREC_ask_displayed_name(*f) + ": " + text;
    }

    std::vector<Dependent> ask_dependents(const OM::Object& o) override {
        std::vector<Dependent> out;
        auto* f = dynamic_cast<FEATURE_RECORD*>(const_cast<OM::Object*>(&o));
        if (!f) {
            const auto* moved = dynamic_cast<const OCC_instance*>(&o);
            // A moved component affects whatever takes geometry through it, which its plain
            // references would not show.
            for (const tag_t t : moved ? users_of_moved(*moved) : users_of(o)) out.push_back({t, true});
            return out;
        }
        constexpr unsigned all_changes = ~0u;
        if (FEATURE_PARMS* parms = f->GetParms())
            parms->ask_more_dependents(all_changes, [&](FEATURE_RECORD& more) {
                out.push_back({more.ask_tag(), true});
            });
        const auto known = m_rested.find(f->ask_tag());
        // When the feature is being deleted, the links to it may already have been ended. Its
        // dependents then come from what complete_deletion kept.
        for (const tag_t t : known == m_rested.end() ? dependents_of(*f) : known->second) {
            auto* user = OM::find_as<FEATURE_RECORD>(t);
            // A feature listed here has parameters, since its parents were read from them. The
            // flag stays false only for a feature that does not depend on whole bodies and whose
            // inputs reach this one merely through faces or edges.
            const bool looks = user && !user->GetParms()->DependsOnWholeBodies(*user);
            out.push_back({t, !looks || ground_of(inputs_of(*user), user).direct.contains(f->ask_tag())});
        }
        return out;
    }

    void complete_deletion(OM::Set& going) override {
        std::vector<FEATURE_RECORD*> features = OM::objects_of<FEATURE_RECORD>(0);
        const auto goes = [&](tag_t t) { return going.contains(t); };
        const auto lose_all = [&](const OM::Set& parents) {
            // A feature without parents has lost none. The test for empty is needed because all_of
            // is true for an empty set.
            return !parents.empty() && std::ranges::all_of(parents, goes);
        };
        const auto ask_all = [&](bool unlink) {
            // The size before the pass shows whether anything was added. Each addition can doom
            // further features, so passes repeat until the set stops growing.
            const std::size_t before = going.size();
            for (FEATURE_RECORD* f : features) {
                if (!f->GetParms()) continue;
                const InPartOf own(*f);
                f->GetParms()->DeleteLinks(*f, unlink, going);
                if (!unlink && !goes(f->ask_tag()) && f->GetParms()->DeleteWithParent(*f) && lose_all(parents_of(*f)))
                    going.insert(f->ask_tag());
            }
            // Attached features go with the one they follow, whatever their own parents are.
            for (FEATURE_RECORD* f : features)
                if (goes(f->ask_tag()))
                    for (const FEATURE_RECORD* attached : f->AskAttached()) going.insert(attached->ask_tag());
            return going.size() == before;
        };
        do {
            while (!ask_all(false)) {}
            // This must come between the two kinds of pass: the set has settled, and the links
            // that dependents_of needs are still there. A feature noted in an earlier turn keeps
            // its first entry.
            for (FEATURE_RECORD* f : features)
                if (goes(f->ask_tag()) && !m_rested.contains(f->ask_tag())) m_rested[f->ask_tag()] = dependents_of(*f);
        } while (!ask_all(true));
        // An output that one feature dropped and another one took over stays.
        for (const tag_t t : OM::Set(going))
            if (const FEATURE_RECORD* maker = maker_of_output(t); maker && !goes(maker->ask_tag())) going.erase(t);
    }

  private:
    std::map<tag_t, OM::Set> m_rested; // on what is being deleted, before the links to it were ended
};
[[maybe_unused]] const bool s_relations_are_known = (UPDATE_set_relations(new Relations), true);
} // namespace
} // namespace KYR

std::vector<FEATURE_RECORD*> MODL_ask_feature_dependents(FEATURE_RECORD& f, bool recurse) {
    std::vector<FEATURE_RECORD*> found, open{&f};
    while (!open.empty()) {
        FEATURE_RECORD& parent = *open.back();
        open.pop_back();
        for (const tag_t t : KYR::dependents_of(parent))
            if (auto* user = KYR::OM::find_as<FEATURE_RECORD>(t);
                user && user != &f && !std::ranges::count(found, user)) {
                found.push_back(user);
                if (recurse) open.push_back(user);
            }
    }
    // The search takes the newest entry first, so its order means nothing; sorting gives the
    // feature order that callers are promised.
    FREC_sort_frecs(found);
    return found;
}
