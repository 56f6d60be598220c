// Lists of references, and the tags that they hold, also of objects that are gone.
#pragma once
#include "host/om/value.h"
#include <algorithm>
#include <span>

namespace KYR::OM {
struct TagsAsReferences { // of whatever kind a member holds
    std::span<const tag_t> tags;
    template <class R> operator std::vector<R>() const { return each(tags, R::of); }
};
inline TagsAsReferences refs_to(std::span<const tag_t> tags) { return {tags}; }
template <class R> std::vector<tag_t> tags_of(const std::vector<R>& refs) { return each(refs, &TagHolder::tag); }
template <class T, Reference K> std::vector<T*> living(const std::vector<ReferenceTo<T, K>>& refs) {
    std::vector<T*> objects;
    for (T* o : refs)
        if (o) objects.push_back(o);
    return objects;
}
template <class R> std::vector<tag_t> living_tags(const std::vector<R>& refs) {
    std::vector<tag_t> tags;
    for (const R& r : refs)
        if (r) tags.push_back(r.tag);
    return tags;
}
template <class R> bool refer_to(const std::vector<R>& refs, tag_t t) {
    return std::ranges::find(refs, t, &TagHolder::tag) != refs.end();
}
// One of that class that refers to the object itself, not by what it owns; null: there is none.
Object* referrer_of(tag_t, const Class&);
} // namespace KYR::OM
