// Lists of handles, and lists that follow from other lists.
#pragma once
#include "host/system/tag.h"
#include <functional>
#include <span>
#include <vector>

using tag_list = std::vector<tag_t>;
using tag_span = std::span<const tag_t>;

// What a function, or a member, answers for each item.
template <class List, class Ask> auto each(const List& list, const Ask& ask) {
    std::vector<std::decay_t<decltype(std::invoke(ask, *std::begin(list)))>> answers;
    for (const auto& item : list) answers.push_back(std::invoke(ask, item));
    return answers;
}
template <class List, class Ask> auto total(const List& list, const Ask& ask) {
    std::decay_t<decltype(std::invoke(ask, *std::begin(list)))> sum{};
    for (const auto& item : list) sum += std::invoke(ask, item);
    return sum;
}
// The items of all lists, one list behind the other.
template <class Lists> auto in_one(const Lists& lists) {
    std::vector<typename std::decay_t<decltype(*std::begin(lists))>::value_type> all;
    for (const auto& list : lists) all.insert(all.end(), list.begin(), list.end());
    return all;
}
template <class List, class Wanted> List those(List list, const Wanted& wanted) {
    std::erase_if(list, std::not_fn(wanted));
    return list;
}
// Null, or 0, for none.
template <class List> auto first_of(const List& list) {
    return list.empty() ? typename List::value_type{} : list.front();
}
