// Who refers to whom: read from the attribute tables, and only of objects that changed since the last question.
#include "host/om/object.h"
#include "host/om/store.h"
#include <algorithm>

namespace KYR::OM {
void Store::settle() {
    for (const tag_t t : std::exchange(touched, {})) {
        Object* o = find(t);
        if (!o) continue; // deleted; an undo that brings it back touches it again
        o->m_touched = false;
        std::vector<tag_t> now;
        each_reference(*o, [&](std::uint32_t& r, Reference k) {
            if (r && (k == Reference::two_way || k == Reference::owned)) now.push_back(r);
        });
        std::sort(now.begin(), now.end());
        now.erase(std::unique(now.begin(), now.end()), now.end());
        std::vector<tag_t>& before = references[t];
        for (const tag_t r : before)
            if (!std::binary_search(now.begin(), now.end(), r)) std::erase(referrers[r], t);
        for (const tag_t r : now)
            if (!std::binary_search(before.begin(), before.end(), r)) referrers[r].push_back(t);
        before = std::move(now);
    }
}

std::vector<tag_t> ask_references(tag_t t) {
    Store& s = Store::get();
    s.settle();
    const auto i = s.references.find(t);
    return find(t) && i != s.references.end() ? i->second : std::vector<tag_t>{};
}

std::vector<Object*> referencing(tag_t target, const Class& c) {
    Store& s = Store::get();
    s.settle();
    const auto i = s.referrers.find(target);
    if (i == s.referrers.end()) return {};
    std::vector<tag_t> by = i->second;
    std::sort(by.begin(), by.end()); // in the order of creation
    std::vector<Object*> out;
    Set seen;
    for (const tag_t t : by) {
        Object* o = find(t);
        if (!o) continue;
        Object* top = o->ask_top();
        if (top->ask_class().is_a(c) && seen.insert(top->ask_tag())) out.push_back(top);
    }
    return out;
}
} // namespace KYR::OM
