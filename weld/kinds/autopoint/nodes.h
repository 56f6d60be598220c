// The nodes of a tree of owned objects, read and written like plain records in plain lists. Whoever reaches a node
// through a list that is not const has it logged for undo on the way.
#pragma once
#include "host/om/object.h"
#include <iterator>

// As OM_MEMBER, but open to all.
#define NODE_MEMBER(NUMBER, TYPE, MEMBER, ...)                                                                         \
    TYPE MEMBER{__VA_ARGS__};                                                                                          \
    template <class S = Self> static KYR::OM::Attribute om_attribute(KYR::OM::Line<__LINE__>) {                        \
        return KYR::OM::attribute<&S::MEMBER>(NUMBER, #MEMBER);                                                        \
    }

namespace KYR::Weld {
template <class T> using Children = std::vector<OM::Owned<T>>;

template <class T> class Nodes {
    using List = Children<std::remove_const_t<T>>;

  public:
    struct iterator {
        using value_type = std::remove_const_t<T>;
        using difference_type = std::ptrdiff_t;
        typename List::const_iterator at{};

        T& operator*() const {
            if constexpr (!std::is_const_v<T>) (*at)->log();
            return *at->get();
        }
        iterator& operator++() { return ++at, *this; }
        iterator operator++(int) { return {at++}; }
        bool operator==(const iterator&) const = default;
    };
    Nodes(const List& list) : m_list(list) {}
    iterator begin() const { return {m_list.begin()}; }
    iterator end() const { return {m_list.end()}; }
    std::size_t size() const { return m_list.size(); }
    bool empty() const { return m_list.empty(); }
    T& operator[](std::ptrdiff_t i) const { return *iterator{m_list.begin() + i}; }

  private:
    const List& m_list;
};
} // namespace KYR::Weld
