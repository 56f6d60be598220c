// The record of a weld and the members of its feature that are no items. Each is named once, for reading and writing.
//
//     io.template member<ItemKind::DoubleLen>(&Fill::m_width, d.width);
#pragma once
#include "weld/base/feature/item_io.h"

namespace KYR::Weld {
template <class Weld> class MemberIO {
  public:
    MemberIO(Weld& weld, bool write) : writing(write), m_weld(weld) {}
    const bool writing;

    template <ItemKind, class Member, class F> void member(Member Weld::*place, F& field) {
        if (writing) {
            m_weld.log();
            m_weld.*place = converted<Member>(field);
        } else
            field = converted<F>(m_weld.*place);
    }

  private:
    template <class To, class From> static To converted(const From& from) { // a tag here is a reference there
        if constexpr (std::is_same_v<To, From>)
            return from;
        else if constexpr (std::is_same_v<From, tag_t>)
            return To::of(from);
        else if constexpr (std::is_same_v<To, tag_t>)
            return OM_ask_object_tag(from);
        else
            return static_cast<To>(from);
    }

    Weld& m_weld;
};
} // namespace KYR::Weld
