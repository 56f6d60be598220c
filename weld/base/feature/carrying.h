// Takes the values of a record into the work part: lengths in its units, formulas as copies. Each row of the weld knows
// which of its values are lengths, so a new one goes along by itself. What the weld is made from stays, since that
// differs from kind to kind.
//
//     Carrying(ask_part()).Values<FilletWeldParms>(record);
#pragma once
#include "host/part/part.h"
#include "weld/base/feature/item_io.h"
#include <map>

namespace KYR::Weld {
// Marks a value that stands among the lengths of a row, but has no unit: count(d.number_of_welds).
template <class F> struct CountEntry { // for ItemIO a list of one value
    F& counted;
    F* begin() const { return &counted; }
    F* end() const { return &counted + 1; }
};
template <class F> CountEntry<F> count(F& field) { return {field}; }
} // namespace KYR::Weld
template <class F> struct std::tuple_size<KYR::Weld::CountEntry<F>> : std::integral_constant<std::size_t, 1> {};

namespace KYR::Weld {
class Carrying { // is asked like ItemIO and MemberIO
  public:
    explicit Carrying(tag_t from_part);
    template <class Weld, class Record> void Values(Record& r) {
        if (!m_isAtHome) Copies<Weld>(r);
    }
    template <class Weld, class Record> void Copies(Record& r) { // also at home, for a second weld of the same sizes
        Weld::Rows(*this, r);
        if constexpr (requires { r.UseUnits(m_to); }) r.UseUnits(m_to);
    }
    static constexpr bool writing = false;
    template <ItemKind K, class... F> void row(int, std::size_t, F&&... fields) { (carry<K>(fields), ...); }
    template <ItemKind K, class T> void list(int, std::vector<T>& values) {
        for (T& v : values) carry<K>(v);
    }
    template <ItemKind K, class Weld, class Member, class F> void member(Member Weld::*, F& field) { carry<K>(field); }
    template <class... F> void owned(int, std::size_t, F&&...) {}

  private:
    template <ItemKind K, class F> void carry(F& field) {
        constexpr bool is_length = K == ItemKind::ExpressionLen || K == ItemKind::DoubleLen;
        if constexpr (
            requires { field.older; } || requires { field.sent; })
            return; // another row has it, or nobody reads it
        else if constexpr (requires { field.counted; })
            carry<K == ItemKind::DoubleLen ? ItemKind::Double : ItemKind::Expression>(field.counted);
        else if constexpr (std::is_same_v<F, Formula>) {
            if (field.exp) {
                field.exp = CopyOf(field.exp, is_length);
                field.value = field.exp->ask_value();
            } else if (is_length)
                field.value *= m_scale;
            field.text = EXP_format_value(field.value);
        } else if constexpr (std::is_same_v<F, EXP_expression*>)
            field = CopyOf(field, is_length);
        else if constexpr (requires { std::tuple_size<F>::value; })
            for (auto& f : field) carry<K>(f);
        else if constexpr (is_length && std::is_floating_point_v<F>)
            field *= m_scale;
    }
    // One for all uses of it. It has the formula, or where that means nothing the value that it gives now.
    EXP_expression* CopyOf(const EXP_expression*, bool is_length);

    const PART_scale m_to;
    const double m_scale;
    const bool m_isAtHome;
    std::map<const EXP_expression*, EXP_expression*> m_copies;
};
} // namespace KYR::Weld
