// Takes the values of a record into the work part: lengths in its units, formulas as copies. Each row of the weld knows
// which of its values are lengths, so a new one goes along by itself. What the weld is made from stays, since that
// differs from kind to kind.
//
//     Carrying(ask_part()).Values<FilletWeldParms>(record);
#pragma once
#include "weld/base/feature/item_io.h"
#include <map>

namespace KYR::Weld {
class Carrying { // is asked like ItemIO
  public:
    explicit Carrying(tag_t from_part);
    template <class Weld, class Record> void Values(Record& r) {
        if (!m_isAtHome) Weld::Rows(*this, r);
        r.distance_tol *= m_scale;
    }
    // The number of segments stands among the lengths of its row, but has no unit.
    template <class Weld, class Record> void Values(Record& r, Formula Record::*number) {
        const Formula given = r.*number;
        Values<Weld>(r);
        r.*number = given;
    }

    static constexpr bool writing = false;
    template <ItemKind K, class... F> void row(int, std::size_t, F&&... fields) { (carry<K>(fields), ...); }
    template <ItemKind K, class T> void list(int, std::vector<T>& values) {
        for (T& v : values) carry<K>(v);
    }
    template <class... F> void owned(int, std::size_t, F&&...) {}

  private:
    template <ItemKind K, class F> void carry(F& field) {
        [[maybe_unused]] constexpr bool is_length = K == ItemKind::ExpressionLen || K == ItemKind::DoubleLen;
        if constexpr (
            requires { field.older; } || requires { field.sent; })
            return; // another row has it, or nobody reads it
        else if constexpr (std::is_same_v<F, Formula>) {
            if (field.exp) {
                field.exp = CopyOf(field.exp);
                field.value = field.exp->ask_value();
            } else if (is_length)
                field.value *= m_scale;
            field.text = EXP_format_value(field.value);
        } else if constexpr (std::is_same_v<F, EXP_expression*>)
            field = CopyOf(field);
        else if constexpr (requires { std::tuple_size<F>::value; })
            for (auto& f : field) carry<K>(f);
        else if constexpr (K == ItemKind::DoubleLen && std::is_floating_point_v<F>)
            field *= m_scale;
    }
    EXP_expression* CopyOf(EXP_expression*); // with the value that it has now; one for all uses of it

    const double m_scale;
    const bool m_isAtHome;
    std::map<EXP_expression*, EXP_expression*> m_copies;
};
} // namespace KYR::Weld
