// Expressions: named formulas of a part, such as "2*p0+5". Lengths are in the units of the part, angles in degrees.
#pragma once
#include "host/om/observable.h"
#include <functional>
#include <string>
#include <utility>
#include <vector>

namespace KYR {
struct Formulas;
enum class Unit : int { none = 0, length = 1, angle = 2 };

class EXP_expression : public Observable { // tells its observer when its value may be another
    OM_BEGIN(EXP_expression, Observable)
    OM_JOURNAL_CLASS("QVOpen.Expression")
    OM_MEMBER(1, std::string, m_name)
    OM_MEMBER(2, std::string, m_formula)
    OM_MEMBER(3, double, m_value)
    OM_MEMBER(4, Unit, m_unit)
    OM_MEMBER(5, std::vector<OM::Ref<EXP_expression>>, m_uses) // the expressions that the formula names
    OM_PUBLIC
    const std::string& ask_name() const { return m_name; }
    const std::string& ask_rhs() const { return m_formula; }
    double ask_value() const { return m_value; }
    Unit ask_unit() const { return m_unit; }
    const std::vector<OM::Ref<EXP_expression>>& ask_uses() const { return m_uses; }

    bool is_auxiliary() const override { return true; }
    void on_loaded() override;

  private:
    friend Formulas;
};
using ExpressionList = std::vector<std::pair<EXP_expression*, std::string>>; // with the text that users read
} // namespace KYR
using KYR::EXP_expression;

// A text without value, with several values, or with an unknown name raises 641000, and nothing has changed.
// Part 0: the work part.
EXP_expression* EXP_create_sys_exp_with_units_all_errors(const std::string& rhs, KYR::Unit, tag_t part = 0);
// Raises 641000 also for a formula that would depend on itself. What depends on the expression is out of date
// afterwards.
void EXP_edit_exp(EXP_expression&, const std::string& rhs);
inline double EXP_value_or_0(const EXP_expression* e) { return e ? e->ask_value() : 0; }
double EXP_ask_value_of_exp_str(const std::string& formula, tag_t part = 0);
std::string EXP_format_value(double);          // the shortest text that reads back as the same number: "12.5"
int EXP__ask_unit_type(const EXP_expression&); // 0: it has none

// Under names of the user's.
// Raises 641000 also for a name that is taken, or that no formula could use.
EXP_expression* EXP_create_named_exp(const std::string& name, const std::string& rhs, KYR::Unit, tag_t part = 0);
EXP_expression* EXP_find_exp(const std::string& name, tag_t part = 0); // null: the part has none of this name
void EXP_rename_exp(EXP_expression&, const std::string& name);         // also in the formulas that use it
// The formula with other names for the expressions in it.
std::string EXP_formula_with_names(const EXP_expression&, const std::function<std::string(const EXP_expression&)>&);
