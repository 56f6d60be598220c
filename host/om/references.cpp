// Tells who refers to whom: read from the attribute tables, and only of objects that changed since the last question.
#include "host/om/refs.h"
#include "host/om/store.h"
#include <algorithm>

namespace KYR::OM {
// Keeps two tables that mirror each other: what an object refers to, and who refers to it. Changed
// objects merely wait in a list; a question settles that list first, and read_references then
// compares the old references with the new ones and corrects both tables. Changed builders wait in
// a second list until a question may concern them. The same reading enters objects in the lists of
// their parts and tells the listeners.
void Store::read_references(tag_t t) {
    Object* o = find(t);
    announce(t);
    std::vector<tag_t> now; // none of a deleted one; an undo that brings it back touches it again
    if (o) {
        o->m_touched = false;
        enlist(*o);
        each_reference(*o, [&](std::uint32_t& r, Reference k) {
            if (r && k != Reference::one_way && k != Reference::kernel) now.push_back(r);
        });
    }
    // Sorted and without duplicates for the searches below. If before is 3, 5 and now is 5, 8,
    // then 3 loses this referrer and is announced, 8 gains it and 5 stays as it was.
    std::sort(now.begin(), now.end());
    now.erase(std::unique(now.begin(), now.end()), now.end());
    std::vector<tag_t>& before = references[t];
    for (const tag_t r : before)
        if (!std::binary_search(now.begin(), now.end(), r)) {
            if (std::erase(referrers[r], t); referrers[r].empty()) referrers.erase(r);
            announce(r);
        }
    for (const tag_t r : now)
        if (!std::binary_search(before.begin(), before.end(), r)) referrers[r].push_back(t);
    before = std::move(now);
    if (before.empty()) references.erase(t);
}
void Store::settle_stored() {
    // The list is emptied before the loop, so what is touched during it waits for the next time. A
    // deleted builder is not put off: its references are removed at once.
    for (const tag_t t : std::exchange(touched, {}))
        if (const Object* o = find(t); o && (o->ask_class().kind & builder))
            touched_builders.push_back(t);
        else
            read_references(t);
}
void Store::settle() {
    settle_stored();
    for (const tag_t t : std::exchange(touched_builders, {})) read_references(t);
}

void Store::announce(tag_t t) {
    for (Changes* c : listeners) c->m_tags.push_back(t);
}
Changes::Changes() {
    Store& s = Store::get();
    // All present objects count as changed at first, so the first take gives them all.
    for (const Store::Slot& slot : s.slots)
        if (slot.object) m_tags.push_back(slot.object->ask_tag());
    s.listeners.push_back(this);
}
Changes::~Changes() { std::erase(Store::get().listeners, this); }
std::vector<tag_t> Changes::take() {
    // Settling is what announces the changes, so it comes before the tags are taken. Tags of
    // deleted objects are among them.
    Store::get().settle();
    std::vector<tag_t> tags = std::exchange(m_tags, {});
    std::sort(tags.begin(), tags.end());
    tags.erase(std::unique(tags.begin(), tags.end()), tags.end());
    return tags;
}

void Store::enlist(Object& o) {
    const tag_t part = o.ask_part(), t = o.m_tag;
    if (slots[t].listed == part) return;
    // Set before the recursion, so that a way back to this object ends at the test above.
    slots[t].listed = part;
    if (part) members[part].push_back(t);
    each_reference(o, [&](std::uint32_t& r, Reference k) { // what it owns came along
        if (Object* owned = k == Reference::owned ? find(r) : nullptr; owned && owned->m_owner == t) enlist(*owned);
    });
}

std::vector<Object*> Store::in_part(tag_t part) {
    settle();
    std::vector<tag_t>& tags = members[part];
    std::sort(tags.begin(), tags.end());
    tags.erase(std::unique(tags.begin(), tags.end()), tags.end());
    std::vector<Object*> out;
    // Objects that moved or were deleted stay in the list until this sweep; enlist only adds.
    std::erase_if(tags, [&](tag_t t) {
        Object* o = find(t);
        if (o && o->ask_part() == part) {
            out.push_back(o);
            return false;
        }
        if (slots[t].listed == part) slots[t].listed = 0; // an undo that brings it back enters it again
        return true;
    });
    return out;
}

std::vector<Object*> objects_of(tag_t part, const Class& c) {
    Store& s = Store::get();
    std::vector<Object*> out;
    // The part 0 means all parts: then the lists by exact class are joined, and tags without an
    // object are passed over.
    if (part) {
        out = s.in_part(part);
        std::erase_if(out, [&](const Object* o) { return !is_a(*o, c); });
        return out;
    }
    std::vector<tag_t> tags; // a part that is loaded again has its tags again
    for (auto& [exact, those] : s.by_class) {
        if (!exact->is_a(c)) continue;
        std::ranges::sort(those);
        those.erase(std::unique(those.begin(), those.end()), those.end());
        tags.insert(tags.end(), those.begin(), those.end());
    }
    std::ranges::sort(tags); // in the order of creation
    for (const tag_t t : tags)
        if (Object* o = find(t); o && is_a(*o, c)) out.push_back(o);
    return out;
}

std::vector<tag_t> ask_references(tag_t t) {
    Store& s = Store::get();
    s.settle();
    const auto i = s.references.find(t);
    return find(t) && i != s.references.end() ? i->second : std::vector<tag_t>{};
}

// What a builder holds for a while stands for itself: it serves others, or will be theirs.
static Object* top_of(Object* o) {
    const bool transient = o->ask_class().is_transient();
    while (Object* owner = o->ask_owner()) {
        // With a transient builder B that owns A, which owns C, the way up from C ends at A. From
        // something transient it goes on to the last owner.
        if (!transient && owner->ask_class().is_transient()) break;
        o = owner;
    }
    return o;
}
static std::vector<Object*> tops_of_referrers(tag_t target, const Class& c, tag_t part) {
    const Store& s = Store::get();
    const auto i = s.referrers.find(target);
    if (i == s.referrers.end()) return {};
    std::vector<tag_t> by;
    std::ranges::copy_if(i->second, std::back_inserter(by), [&](tag_t t) {
        const Object* o = find(t);
        return o && (!part || o->ask_part() == part);
    });
    std::sort(by.begin(), by.end()); // in the order of creation
    std::vector<Object*> out;
    Set seen;
    for (const tag_t t : by) {
        Object* top = top_of(find(t));
        // Several referrers below the same top give it once.
        if (top->ask_class().is_a(c) && seen.insert(top->ask_tag())) out.push_back(top);
    }
    return out;
}
std::vector<Object*> referencing(tag_t target, const Class& c, tag_t part) {
    Store& s = Store::get();
    // Builders that wait are read only if the class asked for may be one; otherwise they go on
    // waiting.
    Store::may_be_builder(c) ? s.settle() : s.settle_stored();
    return tops_of_referrers(target, c, part);
}
Object* referrer_of(tag_t target, const Class& c) {
    Store& s = Store::get();
    s.settle();
    const auto known = s.referrers.find(target);
    if (known == s.referrers.end()) return nullptr;
    // Gives the referrer itself and not its top. With several, it is the first in the list, which
    // is not sorted by creation.
    const auto by = std::ranges::find_if(known->second, [&](tag_t t) { return find(t) && is_a(*find(t), c); });
    return by == known->second.end() ? nullptr : find(*by);
}
std::vector<Object*> Store::stored_users(tag_t target) {
    settle_stored();
    // top_of stops below a transient owner, so what a builder holds must be sorted out here by its
    // topmost owner.
    return those(tops_of_referrers(target, Object::ThisClass(), 0),
                 [](Object* user) { return !user->ask_top()->ask_class().is_transient(); });
}
} // namespace KYR::OM
