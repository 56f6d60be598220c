// The update: deletions, rebuilding in the order of the time stamps, post-updates.
#include "host/om/update.h"
#include "host/om/object.h"
#include "host/om/undo.h"
#include <algorithm>

using namespace KYR::OM;

namespace {
struct Pending {
    std::vector<tag_t> update, remove;
};
struct State {
    Pending pending;
    std::uint64_t recorded = 0;
    bool updating = false, locked = false;
};
State& state() {
    static State& s = *new State;
    return s;
}

Pending& change_pending() {
    State& s = state();
    if (UNDO_must_log(s.recorded))
        UNDO_log(s.recorded, [old = s.pending, was = s.recorded] {
            state().pending = old;
            state().recorded = was;
        });
    return s.pending;
}
bool holds(const std::vector<tag_t>& v, tag_t t) { return std::find(v.begin(), v.end(), t) != v.end(); }

void delete_logged() {
    while (!state().pending.remove.empty()) {
        Set going;
        for (tag_t t : std::exchange(change_pending().remove, {})) going.insert(t);
        for (tag_t t : going) {
            Object* o = find(t);
            if (!o || !o->may_be_deleted(going)) continue;
            for (Object* d : o->ask_dependents()) {
                if (going.contains(d->ask_tag())) continue;
                d->on_logged_as_dependent(*o);
                UPDATE_log_object_to_update(d->ask_tag());
            }
            destroy(o);
        }
    }
}

Object* take_earliest() {
    auto& logged = change_pending().update;
    std::erase_if(logged, [](tag_t t) { return !find(t); });
    if (logged.empty()) return nullptr;
    const auto first = std::min_element(logged.begin(), logged.end(),
                                        [](tag_t a, tag_t b) { return find(a)->time_stamp() < find(b)->time_stamp(); });
    Object* o = find(*first);
    logged.erase(first);
    return o;
}

UpdateResult update(bool deleting) {
    State& s = state();
    UpdateResult result;
    if (s.updating || s.locked) return result;
    s.updating = true;
    struct End {
        ~End() { state().updating = false; }
    } end;
    const auto note = [&](Object& o, int code) {
        if (!code) return;
        if (!result.code) result.code = code;
        result.failures.emplace_back(o.ask_tag(), code);
    };
    if (deleting) delete_logged();
    Set built;
    while (Object* o = take_earliest()) {
        note(*o, o->rebuild());
        built.insert(o->ask_tag());
        for (Object* d : o->ask_dependents()) UPDATE_log_object_to_update(d->ask_tag());
        if (!s.pending.update.empty()) continue;
        for (tag_t t : std::exchange(built, {}))
            if (Object* b = find(t)) note(*b, b->post_update());
        if (deleting) delete_logged();
    }
    return result;
}
} // namespace

void UPDATE_log_object_to_update(tag_t t) {
    if (t && !holds(state().pending.update, t)) change_pending().update.push_back(t);
}
void UPDATE_log_object_to_delete(tag_t t) {
    if (t && !holds(state().pending.remove, t)) change_pending().remove.push_back(t);
}
bool UPDATE_unlog_object(tag_t t) {
    if (!UPDATE_is_object_logged(t)) return false;
    Pending& p = change_pending();
    std::erase(p.update, t);
    std::erase(p.remove, t);
    return true;
}
bool UPDATE_is_object_logged(tag_t t) {
    const Pending& p = state().pending;
    return holds(p.update, t) || holds(p.remove, t);
}
bool UPDATE_is_in_update() { return state().updating; }

UpdateResult UPDATE_do_update() { return update(true); }
UpdateResult UPDATE_do_update_no_delete() { return update(false); }
void UPDATE_do_delete_no_update() {
    if (!state().updating && !state().locked) delete_logged();
}

UPDATE_lock_scope::UPDATE_lock_scope(bool lock) : m_was(std::exchange(state().locked, lock)) {}
UPDATE_lock_scope::~UPDATE_lock_scope() { state().locked = m_was; }
