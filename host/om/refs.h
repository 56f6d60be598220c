// Lists of references, and the tags that they hold, also of objects that are gone.
#pragma once
#include "host/om/value.h"
#include <algorithm>
#include <span>

namespace KYR::OM {
template <class T = Object> std::vector<Ref<T>> refs_to(std::span<const tag_t> tags) {
    std::vector<Ref<T>> refs;
    for (const tag_t t : tags) refs.push_back(Ref<T>::of(t));
    return refs;
}
template <class R> std::vector<tag_t> tags_of(const std::vector<R>& refs) {
    std::vector<tag_t> tags;
    for (const TagHolder& r : refs) tags.push_back(r.tag);
    return tags;
}
template <class R> bool refer_to(const std::vector<R>& refs, tag_t t) {
    return std::ranges::find(refs, t, &TagHolder::tag) != refs.end();
}
} // namespace KYR::OM
