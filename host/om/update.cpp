// The update: deletions, rebuilding in the order of the time stamps, post-updates.
#include "host/om/update.h"
#include "host/om/looking.h"
#include "host/om/store.h"
#include "host/om/undo.h"
#include "host/om/unfinished.h"
#include "host/system/lasting.h"
#include <algorithm>
#include <map>
#include <queue>
#include <unordered_set>

using namespace KYR::OM;

namespace {
// Brings objects up to date with what was logged for them. Tags are logged to be updated, to be
// deleted or as created; an update then alternates between deletions and a round of building until
// nothing waits or the rounds run out. A round builds in the order of the time stamps, logs the
// dependents of what it built, and runs the post-updates once its queue is empty. The pending
// lists in the shared `state()` take part in undo, and failures are gathered per object.
constexpr int most_rounds = 16;

// Tags in the order of logging. Each change is a step of its own in the undo log: copies of long lists would fill it.
class Pending {
  public:
    bool contains(tag_t t) const { return m_place.contains(t); }
    bool empty() const { return m_place.empty(); }
    bool insert(tag_t t) {
        if (!t || contains(t)) return false;
        put(t);
        record(t);
        return true;
    }
    bool erase(tag_t t) {
        if (!contains(t)) return false;
        take(t);
        record(t);
        return true;
    }
    std::vector<tag_t> tags(std::uint64_t behind = 0) const { // those that came after so many others
        std::vector<tag_t> out;
        for (auto i = m_tags.upper_bound(behind); i != m_tags.end(); ++i) out.push_back(i->second);
        return out;
    }
    std::uint64_t count_logged() const { return m_last; }

  private:
    // Called after the change, so `in` is the present state and each exchange flips it: after an
    // insert, undo takes the tag out and redo puts it back. With `always` at 0, no step is skipped
    // as already known to the newest mark. The closure keeps `this`, so a Pending must not move
    // while the log refers to it.
    void record(tag_t t) {
        std::uint64_t always = 0;
        UNDO_log(always, [this, t, in = contains(t)]() mutable { (in = !in) ? put(t) : take(t); });
    }
    // Numbers only grow, so a reader can ask for what came behind the last one it saw. The tag
    // must not be in yet, or its old number would stay in `m_tags`. What undo brings back goes to
    // the end.
    void put(tag_t t) {
        m_place[t] = ++m_last;
        m_tags[m_last] = t;
    }
    void take(tag_t t) {
        const auto i = m_place.find(t);
        if (i == m_place.end()) return;
        m_tags.erase(i->second);
        m_place.erase(i);
    }
    std::unordered_map<tag_t, std::uint64_t> m_place;
    std::map<std::uint64_t, tag_t> m_tags;
    std::uint64_t m_last = 0;
};

struct State {
    Pending update, remove, created;
    Pending unsure;                  // those to update that may be up to date
    std::unordered_set<tag_t> built; // in this round; their post-update is still to come
    std::uint64_t round = 0;
    bool updating = false, locked = false, order_changed = false;
    UPDATE_relations* relations = nullptr;
    UPDATE_set_aside_t set_aside = nullptr;
    bool setting_aside = false;
};
KYR::Lasting<State> state;

std::vector<UPDATE_relations::Dependent> dependents_of(const Object& o) {
    std::vector<UPDATE_relations::Dependent> out;
    if (state().relations) out = state().relations->ask_dependents(o);
    for (const Object* d : o.ask_dependents()) out.push_back({d->ask_tag(), true});
    return out;
}

void delete_logged() {
    State& s = state();
    while (!s.remove.empty()) {
        Set going;
        // They leave the list before anything is decided: a deletion that is refused below is
        // dropped, not put off.
        for (const tag_t t : s.remove.tags()) {
            s.remove.erase(t);
            if (find(t)) going.insert(t);
        }
        // An edit gives up what the weld may still use. Then all stays, and there is no need to ask every feature.
        if (std::ranges::none_of(going, [&](tag_t t) { return find(t)->may_be_deleted(going); })) continue;
        if (s.relations) s.relations->begin_round();
        if (s.relations) s.relations->complete_deletion(going);
        // Say C stays and uses B, B uses A, and A and B are auxiliary. If A is asked first, it may
        // go, as B is going too; then B is refused. The second pass finds A in use by B and keeps
        // it, and the third changes nothing.
        for (bool settled = false; !settled;) { // what stays may keep others
            settled = true;
            for (const tag_t t : Set(going))
                if (!find(t)->may_be_deleted(going)) {
                    going.erase(t);
                    settled = false;
                }
        }
        // Before the first destroy, since the dependents are asked of the living object. `surely`
        // makes no difference here: they are logged without being marked unsure.
        for (const tag_t t : going)
            for (const auto& [d, surely] : dependents_of(*find(t)))
                if (Object* o = find(d); o && !going.contains(d)) {
                    o->on_logged_as_dependent(*find(t));
                    UPDATE_log_object_to_update(d);
                }
        std::vector<std::pair<std::uint64_t, tag_t>> latest_first;
        for (const tag_t t : going) latest_first.emplace_back(find(t)->time_stamp(), t);
        std::stable_sort(latest_first.begin(), latest_first.end(), [](auto& a, auto& b) { return a.first > b.first; });
        for (const auto& [stamp, t] : latest_first) destroy(find(t));
    }
}

void log_dependents(tag_t t, const std::unordered_set<tag_t>& up_to_date = {}) {
    if (const Object* o = find(t))
        for (const auto& [d, surely] : dependents_of(*o)) {
            if (d == t || up_to_date.contains(d)) continue;
            // If it waits already and is only perhaps affected, nothing changes, so a sure one
            // stays sure. The entry in `unsure` has to come last, because logging clears it.
            const bool is_first = !state().update.contains(d);
            if (surely || is_first) UPDATE_log_object_to_update(d);
            if (!surely && is_first) state().unsure.insert(d);
        }
}

// What waits to be built, the earliest first.
class Queue {
  public:
    // Gives out each object at most once in a round. One that is logged again after its turn stays
    // in `update`, which leads to another round.
    Object* take_next() {
        State& s = state();
        // The entries carry old time stamps: starting from 0 enters all that still waits again,
        // with its present stamp.
        if (std::exchange(s.order_changed, false)) {
            m_entries = {};
            m_looked_at = 0;
        }
        for (const tag_t t : s.update.tags(std::exchange(m_looked_at, s.update.count_logged()))) enter(t);
        while (!m_entries.empty()) {
            const Entry e = m_entries.top();
            m_entries.pop();
            Object* o = find(e.tag);
            if (!o) s.update.erase(e.tag);
            if (!o || !s.update.contains(e.tag) || m_done.contains(e.tag)) continue;
            m_done.insert(e.tag);
            s.update.erase(e.tag);
            return o;
        }
        return nullptr;
    }

  private:
    struct Entry {
        std::uint64_t stamp, order;
        tag_t tag;
        // Reversed, because priority_queue gives out the greatest: {3, 1} comes before {5, 0}, and
        // equal stamps go by the order of entry.
        bool operator<(const Entry& e) const { return std::tie(stamp, order) > std::tie(e.stamp, e.order); }
    };
    void enter(tag_t t) {
        const Object* o = find(t);
        if (!o) state().update.erase(t); // deleted since it was logged, as with the builder that made it
        if (o && !m_done.contains(t)) m_entries.push({o->time_stamp(), m_entered++, t});
    }
    std::priority_queue<Entry> m_entries;
    std::unordered_set<tag_t> m_done;
    std::uint64_t m_entered = 0, m_looked_at = 0;
};

class Run {
  public:
    void round() {
        State& s = state();
        ++s.round;
        if (s.relations) s.relations->begin_round();
        const auto created = s.created.tags();
        // Newest first: if B was made after A and depends on it, B is in `built` by the time A's
        // dependents are logged, and is not logged for A's sake. Being in `built` also gets
        // created objects their post-update.
        for (auto t = created.rbegin(); t != created.rend(); ++t) { // what was built after it has seen it as it is
            s.created.erase(*t);
            log_dependents(*t, s.built);
            s.built.insert(*t);
        }
        Queue queue;
        while (Object* o = queue.take_next()) {
            const tag_t t = o->ask_tag();
            // Up to date after all: its own dependents are not logged either, so the rebuilding
            // spreads no further from here.
            if (s.unsure.erase(t) && o->is_up_to_date()) continue;
            if (!note(t, [o] { return o->rebuild(); })) continue;
            s.built.insert(t);
            log_dependents(t);
        }
        std::vector<std::pair<std::uint64_t, tag_t>> order;
        for (const tag_t t : s.built)
            if (const Object* o = find(t)) order.emplace_back(o->time_stamp(), t);
        std::sort(order.begin(), order.end());
        for (const auto& [stamp, t] : order) {
            // Looked up again, since an earlier post-update may have deleted it. What a
            // post-update logs waits for the next round.
            if (Object* o = find(t)) note(t, [o] { return o->post_update(); });
            s.built.erase(t);
        }
        s.built.clear();
    }
    UpdateResult result() const {
        UpdateResult r;
        for (const tag_t t : m_order) // what was deleted afterwards could not be built just because of that
            if (const int code = find(t) ? m_codes.at(t) : 0) {
                if (!r.code) r.code = code;
                r.failures.emplace_back(t, code);
            }
        return r;
    }

  private:
    // Rebuild and post-update share one code per object. Code 5 in one round and 0 in a later one
    // leave 0 in `m_codes`, which result() skips. An exception becomes a code, so the other
    // objects still get their turn.
    template <class F> bool note(tag_t t, F&& step) { // a later success makes good an earlier failure
        int code;
        try {
            code = step();
        } catch (...) { code = ERROR_acknowledge(); }
        if (code || m_codes.contains(t)) {
            if (!m_codes.contains(t)) m_order.push_back(t);
            m_codes[t] = code;
        }
        return code == 0;
    }
    std::unordered_map<tag_t, int> m_codes;
    std::vector<tag_t> m_order;
};

struct Updating {
    Updating() { state().updating = true; }
    ~Updating() {
        state().updating = false;
        state().built.clear();
    }
};

class WithoutUnfinished {
  public:
    WithoutUnfinished() {
        if (const auto f = state().set_aside; f && !state().update.empty())
            quietly([&] { m_bring_back = f(state().update.tags()); });
    }
    ~WithoutUnfinished() {
        if (m_bring_back) quietly(m_bring_back);
    }
    WithoutUnfinished(const WithoutUnfinished&) = delete;

  private:
    // Looking keeps these steps from discarding the redo. What they raise ends here, as the
    // destructor calls this too; if setting aside raises, `m_bring_back` stays empty and nothing
    // is brought back.
    static void quietly(const std::function<void()>& step) {
        const UNDO_looking_scope is_no_change;
        state().setting_aside = true;
        try {
            step();
        } catch (...) { ERROR_acknowledge(); }
        state().setting_aside = false;
    }
    std::function<void()> m_bring_back;
};

UpdateResult update() {
    State& s = state();
    // Called from within a rebuild or under a lock, this does nothing, and what is logged keeps
    // waiting.
    if (s.updating || s.locked) return {};
    // Declared before `scope` and so destroyed after it: the edits come back when `updating` is
    // false again.
    const WithoutUnfinished edits;
    const Updating scope;
    Run run;
    for (int rounds = 0;; ++rounds) {
        delete_logged();
        if (s.update.empty() && s.created.empty()) break;
        if (rounds == most_rounds) {
            ERROR_log("The update ends after " + std::to_string(rounds) +
                      " rounds; objects that log each other stay out of date");
            break;
        }
        run.round();
    }
    UPDATE_sweep_condemned();
    return run.result();
}
} // namespace

void UPDATE_raise_failure(tag_t object, int code) {
    UPDATE_relations* const known = state().relations;
    ERROR_raise(code, known ? known->describe_failure(object, code) : "");
}
void UpdateResult::raise() const {
    if (!failures.empty()) UPDATE_raise_failure(failures.front().first, code);
}

// A tag that waits already keeps its place. It is no longer unsure, so it is rebuilt without
// asking is_up_to_date().
void UPDATE_log_object_to_update(tag_t t) {
    state().update.insert(t);
    state().unsure.erase(t);
}
void UPDATE_log_object_to_delete(tag_t t) { state().remove.insert(t); }
void UPDATE_log_object_created(tag_t t) {
    state().created.erase(t); // now it is the latest
    state().created.insert(t);
}
bool UPDATE_unlog_object(tag_t t) {
    State& s = state();
    s.unsure.erase(t);
    // Three separate calls, as || between them would stop at the first list that held the tag.
    const bool update = s.update.erase(t), remove = s.remove.erase(t), created = s.created.erase(t);
    return update || remove || created;
}
bool UPDATE_is_object_logged(tag_t t) {
    const State& s = state();
    return s.update.contains(t) || s.remove.contains(t) || s.created.contains(t) || s.built.contains(t);
}
bool UPDATE_waits_to_be_built(tag_t t) { return state().update.contains(t); }
bool UPDATE_is_in_update() { return state().updating; }
bool UPDATE_is_locked() { return state().locked; }
std::uint64_t UPDATE_ask_round() { return state().updating ? state().round : 0; }

UpdateResult UPDATE_do_update() { return update(); }
void UPDATE_do_delete_no_update() {
    if (state().updating || state().locked) return;
    const Updating scope;
    delete_logged();
}

UPDATE_lock_scope::UPDATE_lock_scope(bool lock) : m_was(std::exchange(state().locked, lock)) {}
UPDATE_lock_scope::~UPDATE_lock_scope() { state().locked = m_was; }

void UPDATE_sweep_condemned() {
    const UNDO_looking_scope is_no_change; // nothing uses it any more
    static Changes& changes = *new Changes;
    for (bool swept = true; std::exchange(swept, false);) { // one that goes may have held others
        std::vector<tag_t> suspects = changes.take();
        // Faces and edges that such an undo left behind count as untouched, so the usual list of
        // changes would miss them.
        if (std::exchange(Store::get().bodies_went, false)) suspects = Changes().take();
        for (const tag_t t : suspects) {
            Object* o = find(t);
            if (!o || !o->is_condemned() || !referencing(t, Object::ThisClass()).empty()) continue;
            destroy(o);
            swept = true;
        }
    }
}

// Builders do not count as users, nor does the object itself or what goes along with it.
bool UPDATE_is_in_use(const Object& o, const Set& going) {
    return std::ranges::any_of(Store::get().stored_users(o.ask_tag()),
                               [&](const Object* user) { return user != &o && !going.contains(user->ask_tag()); });
}

// Only auxiliary objects are held back by their users; for others, delete_logged() logs the
// dependents to be rebuilt.
bool Object::may_be_deleted(const Set& going) const { return !is_auxiliary() || !UPDATE_is_in_use(*this, going); }

void UPDATE_set_relations(UPDATE_relations* r) { state().relations = r; }
void UPDATE_set_aside_unfinished(UPDATE_set_aside_t f) { state().set_aside = f; }
bool UPDATE_is_setting_aside() { return state().setting_aside; }
void UPDATE_order_changed() { state().order_changed = true; }
