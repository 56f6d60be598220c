// Evaluates formulas and keeps the values of expressions that depend on each other.
#include "host/feature/expression.h"
#include "host/om/undo.h"
#include "host/om/update.h"
#include "host/part/context.h"
#include "host/system/error.h"
#include "host/system/lasting.h"
#include "host/system/numbers.h"
#include <algorithm>
#include <charconv>
#include <cmath>
#include <deque>
#include <muParser.h>
#include <set>
#include <unordered_map>

using namespace KYR;

// Turns formulas into numbers and keeps them current when the expressions they name change. The
// EXP_ functions lead to Formulas, where muParser evaluates the text and has names looked up by
// find_expression. An evaluation also yields the expressions used, which are stored as references;
// followed backwards, they tell what to evaluate again after an edit. The table of names for each
// part speeds up the lookup and supplies the numbers of system names.
OM_REGISTER(KYR::EXP_expression, 0, 0, "host", 1)

namespace {

// Names of the system expressions, and the expressions behind names. An entry may be stale after an undo: whoever finds
// none that fits looks through the part.
struct Names {
    std::unordered_map<std::string, tag_t> expressions;
    int next = 0;
};
Lasting<std::unordered_map<tag_t, Names>> names;
// Also moves the count past names that look like system ones: p7 makes next at least 8. So does
// p7x, as from_chars stops at the x, which merely skips a number.
void enter(const EXP_expression& e) {
    Names& n = names()[e.ask_part()];
    n.expressions[e.ask_name()] = e.ask_tag();
    int number = 0;
    constexpr int most = 1'000'000'000; // no part has so many; a user may have called one so
    const std::string& name = e.ask_name();
    if (name.size() > 1 && name[0] == 'p' &&
        std::from_chars(name.data() + 1, name.data() + name.size(), number).ec == std::errc{} && number < most)
        n.next = std::max(n.next, number + 1);
}
EXP_expression* find_expression(tag_t part, const std::string& name) {
    // An entry counts only if its tag still leads to an expression of this name, for a rename
    // leaves the old entry behind.
    const auto known = [&]() -> EXP_expression* {
        const Names& n = names()[part];
        const auto i = n.expressions.find(name);
        auto* e = i == n.expressions.end() ? nullptr : OM::find_as<EXP_expression>(i->second);
        return e && e->ask_name() == name ? e : nullptr;
    };
    if (EXP_expression* e = known()) return e;
    for (auto* e : OM::objects_of<EXP_expression>(part)) enter(*e);
    return known();
}

// Replaces the parser's own functions, which work in radians: sin(30) is 0.5 and atan(1) is 45.
void define_angles_in_degrees(mu::Parser& p) {
    using Function = double (*)(double);
    for (const auto& [name, f] :
         {std::pair<const char*, Function>{"sin", [](double a) { return std::sin(a * degrees); }},
          {"cos", [](double a) { return std::cos(a * degrees); }},
          {"tan", [](double a) { return std::tan(a * degrees); }},
          {"asin", [](double x) { return std::asin(x) / degrees; }},
          {"acos", [](double x) { return std::acos(x) / degrees; }},
          {"atan", [](double x) { return std::atan(x) / degrees; }}})
        p.DefineFun(name, f);
}
} // namespace

struct KYR::Formulas {
    struct Result {
        double value;
        std::vector<OM::Ref<EXP_expression>> uses;
    };
    // For "2*p0+5" with p0 at 10, find() notes p0 in uses and hands its value to the parser, which
    // gives 25. A plain number needs neither parser nor part.
    static Result evaluate(tag_t part, const std::string& formula) {
        if (const auto v = PlainNumber(formula)) return {*v, {}};
        struct Variables {
            tag_t part;
            std::vector<OM::Ref<EXP_expression>> uses;
            // A vector would move its values as it grows and leave the parser with dead addresses;
            // a deque does not when it grows at the end.
            std::deque<double> values; // the parser holds their addresses
            static double* find(const char* name, void* self) {
                auto& v = *static_cast<Variables*>(self);
                const EXP_expression* e = find_expression(v.part, name);
                if (!e) throw mu::ParserError("there is no expression \"" + std::string(name) + "\"");
                v.uses.emplace_back(e);
                return &v.values.emplace_back(e->m_value);
            }
        } variables{part, {}, {}};
        try {
            mu::Parser p;
            define_angles_in_degrees(p);
            p.SetVarFactory(&Variables::find, &variables);
            p.SetExpr(formula);
            int n = 0;
            const double* v = p.Eval(n);
            // The parser accepts lists: "1,2" makes n 2.
            if (n != 1) refuse(formula, "it has several values");
            if (!std::isfinite(v[0])) refuse(formula, "it has no finite value");
            return {v[0], std::move(variables.uses)};
        } catch (const mu::ParserError& e) { refuse(formula, e.GetMsg()); }
    }
    [[noreturn]] static void refuse(const std::string& formula, const std::string& why) {
        ERROR_raise(Fault::bad_formula, "The formula \"" + formula + "\" cannot be used: " + why);
    }

    // On lengths beyond these the kernel errs in silence.
    static bool is_beyond_models(double value, Unit unit) { return unit == Unit::length && std::abs(value) >= 1e11; }
    static Result evaluate(tag_t part, const std::string& formula, Unit unit) {
        Result r = evaluate(part, formula);
        if (is_beyond_models(r.value, unit)) refuse(formula, "it is longer than any model");
        return r;
    }

    static EXP_expression* create(tag_t part, const std::string& rhs, Unit unit) {
        const Result r = evaluate(part, rhs, unit);
        // The search is made for its side effect, entering what the part has. With p0 to p4 there,
        // next becomes 5.
        if (names()[part].next == 0) find_expression(part, ""); // a part that was loaded has some
        const int number = names()[part].next;
        std::uint64_t always = 0;
        // The count goes back with an undo, so that the same steps give the same names.
        UNDO_log(always, [part, other = number]() mutable { std::swap(names()[part].next, other); });
        auto* e = OM::create<EXP_expression>(part);
        e->m_name = "p" + std::to_string(number);
        e->m_unit = unit;
        e->set(e->m_formula, rhs);
        e->m_value = r.value;
        e->m_uses = r.uses;
        enter(*e);
        return e;
    }

    // Made under a system name first and renamed in the same undo scope, so that a refused name
    // leaves no expression behind. A success uses up the number: if p3 became "width", p4 is next.
    static EXP_expression* create_named(tag_t part, const std::string& name, const std::string& rhs, Unit unit) {
        if (find_expression(part, name)) ERROR_raise(Fault::bad_formula, "The name \"" + name + "\" is taken");
        UNDO_scope undo("expression");
        EXP_expression* e = create(part, rhs, unit);
        give_name(*e, name);
        undo.keep();
        return e;
    }
    // Tries the name as a formula, which must use exactly this expression; the lookup can find it
    // only once the name is set and entered. "5" uses nothing and "a+b" names others, so both are
    // refused. Callers hold an undo scope, as the name is already changed by then.
    static void give_name(EXP_expression& e, const std::string& name) {
        e.set(e.m_name, name);
        enter(e);
        if (evaluate(e.ask_part(), name).uses != std::vector{OM::Ref(&e)}) refuse(name, "it is no name");
    }
    static void rename(EXP_expression& e, const std::string& name) {
        // Otherwise the search below would find the expression itself and call its name taken.
        if (name == e.m_name) return;
        if (find_expression(e.ask_part(), name)) ERROR_raise(Fault::bad_formula, "The name \"" + name + "\" is taken");
        UNDO_scope undo("expression");
        // Must come before give_name, because words are matched against the old name. Renaming p0
        // to width turns "2*p0+5" into "2*width+5"; the references in m_uses stay as they are.
        for (EXP_expression* d : dependents(e))
            d->set(d->m_formula, EXP_formula_with_names(
                                     *d, [&](const EXP_expression& used) { return &used == &e ? name : used.m_name; }));
        give_name(e, name);
        undo.keep();
    }

    static std::vector<EXP_expression*> dependents(const EXP_expression& e) {
        return OM::referencing<EXP_expression>(e.ask_tag());
    }
    static bool depends_on(const EXP_expression& e, const EXP_expression& on) {
        std::set<const EXP_expression*> seen{&e};
        std::vector<const EXP_expression*> open{&e};
        while (!open.empty()) {
            const EXP_expression* x = open.back();
            open.pop_back();
            if (x == &on) return true;
            for (const EXP_expression* u : x->m_uses)
                if (u && seen.insert(u).second) open.push_back(u);
        }
        return false;
    }

    static void edit(EXP_expression& e, const std::string& rhs) {
        Result r = evaluate(e.ask_part(), rhs, e.m_unit);
        // Comes before any change, and covers direct use as well. If p1 is "p0+1", p0 cannot
        // become "p1*2": the walk from p1 reaches p0.
        for (const EXP_expression* u : r.uses)
            if (depends_on(*u, e)) refuse(rhs, "\"" + e.m_name + "\" would depend on itself");
        const auto waiting = dependents(e);
        std::optional<UNDO_scope> undo; // one of them may have no value any more
        if (!waiting.empty()) undo.emplace("expression");
        // Value and uses must be in place before the loop below, where the dependents read them.
        e.set(e.m_formula, rhs);
        e.m_value = r.value;
        e.m_uses = std::move(r.uses);
        UPDATE_log_object_to_update(e.ask_tag());
        const auto changed = in_order(e);
        for (EXP_expression* d : changed) {
            // The formula stays, and with it the uses. Thanks to the order, whatever d names has
            // its new value already.
            d->set(d->m_value, evaluate(d->ask_part(), d->m_formula, d->m_unit).value);
            UPDATE_log_object_to_update(d->ask_tag());
        }
        if (undo) undo->keep();
        // Observers are told last, when all values fit together again.
        e.notify();
        for (EXP_expression* d : changed) d->notify();
    }
    // Everything that depends on it, each behind all that it depends on.
    static std::vector<EXP_expression*> in_order(const EXP_expression& e) {
        std::vector<EXP_expression*> out;
        std::set<const EXP_expression*> seen{&e};
        // Notes an expression after all that depends on it; the reversal then puts it before them.
        // With p1 = p0+1 and p2 = p0*p1, an edit of p0 notes p2, p1 and returns p1, p2, whichever
        // is visited first.
        const auto visit = [&](const auto& self, const EXP_expression& x) -> void {
            for (EXP_expression* d : dependents(x))
                if (seen.insert(d).second) {
                    self(self, *d);
                    out.push_back(d);
                }
        };
        visit(visit, e);
        std::reverse(out.begin(), out.end());
        return out;
    }
};

// The stored value is not worked out again, so it has to pass the limits that evaluate() sets.
void EXP_expression::on_loaded() {
    if (!std::isfinite(m_value) || Formulas::is_beyond_models(m_value, m_unit))
        ERROR_raise(Fault::damaged_part_file, "The value of " + m_name + " = " + m_formula + " was altered");
    enter(*this);
}

static tag_t need_part(tag_t part) {
    if (!part) part = CONTEXT_ask_work_part();
    if (!part) ERROR_raise(Fault::no_part);
    return part;
}

EXP_expression* EXP_create_sys_exp_with_units_all_errors(const std::string& rhs, Unit unit, tag_t part) {
    return Formulas::create(need_part(part), rhs, unit);
}
EXP_expression* EXP_create_named_exp(const std::string& name, const std::string& rhs, Unit unit, tag_t part) {
    return Formulas::create_named(need_part(part), name, rhs, unit);
}
void EXP_rename_exp(EXP_expression& e, const std::string& name) { Formulas::rename(e, name); }
std::string EXP_formula_with_names(const EXP_expression& e,
                                   const std::function<std::string(const EXP_expression&)>& name_of) {
    std::string out;
    const std::string& formula = e.ask_rhs();
    // Cuts the formula into whole words and single other characters, so that p1 is not replaced
    // inside p10. Function names and numbers match none of the uses and are copied.
    for (std::size_t at = 0, end; at < formula.size(); at = end) {
        const auto is_in_word = [](unsigned char c) { return std::isalnum(c) || c == '_'; };
        for (end = at + 1; end < formula.size() && is_in_word(formula[at]) && is_in_word(formula[end]);) ++end;
        const std::string word = formula.substr(at, end - at);
        const auto used = std::ranges::find_if(e.ask_uses(), [&](auto& u) { return u && u->ask_name() == word; });
        out += used == e.ask_uses().end() ? word : name_of(*used->get());
    }
    return out;
}
EXP_expression* EXP_find_exp(const std::string& name, tag_t part) { return find_expression(need_part(part), name); }
void EXP_edit_exp(EXP_expression& e, const std::string& rhs) {
    if (e.ask_rhs() != rhs) Formulas::edit(e, rhs);
}
double EXP_ask_value_of_exp_str(const std::string& formula, tag_t part) {
    // Lets a plain number be read even when there is no work part.
    if (const auto v = PlainNumber(formula)) return *v;
    return Formulas::evaluate(need_part(part), formula).value;
}
std::string EXP_format_value(double v) {
    std::array<char, 64> text;
    const double size = std::abs(v);
    // Outside this range fixed notation would grow long: 12.5 stays "12.5", but 1e20 becomes
    // "1e+20".
    const bool plain = size == 0 || (size >= 1e-9 && size < 1e15);
    const auto end = std::to_chars(text.data(), text.data() + text.size(), v,
                                   plain ? std::chars_format::fixed : std::chars_format::scientific)
                         .ptr;
    return {text.data(), end};
}
int EXP__ask_unit_type(const EXP_expression& e) { return static_cast<int>(e.ask_unit()); }
