// Named distances, and the formulas that use them.
#include "host/feature/measurement.h"
#include "host/feature/modelling.h"
#include "host/om/undo.h"
#include "host/part/part.h"
#include <algorithm>

using namespace KYR;

tag_t MEASURE_create_distance(tag_t part, const std::string& name, tag_t first, tag_t second) {
    for (const tag_t t : {first, second}) {
        if (!OM::find_as<POINT>(t) && !OM::find_as<CURVE>(t) && !OM::find_as<BREF>(t) && !OM::find_as<BODY_PIECE>(t))
            ERROR_raise(Fault::wrong_argument,
                        "A distance lies between points, curves, edges, faces or bodies of the part itself");
        if (PART_ask_part_of_object(t) != part)
            ERROR_raise(Fault::wrong_argument, "A distance cannot be measured to an object of another part");
    }
    UNDO_scope undo("Measure");
    auto* parms = OM::create<GEXP_parms>(part);
    parms->SetFirst(OM::Ref<OM::Object>::of(first));
    parms->SetSecond(OM::Ref<OM::Object>::of(second));
    parms->SetExpression(EXP_create_named_exp(name, "0", Unit::length, part));
    FEATURE_RECORD& f = CM_create_frec(*parms, part);
    f.SetUserName(name);
    FREC_first_build(f);
    undo.keep();
    return f.ask_tag();
}

tag_t MEASURE_get_so_of_name(const std::string& name, tag_t part) {
    if (name.empty() || std::isdigit(static_cast<unsigned char>(name[0]))) return 0; // most formulas are numbers
    const EXP_expression* e = EXP_find_exp(name, part);
    if (!e) return 0;
    for (const auto* f : OM::referencing<FEATURE_RECORD>(e->ask_tag()))
        if (parms_of<GEXP_parms>(f)) return f->ask_tag();
    return 0;
}

bool MEASURE_ask_so_in_formula(const std::string& formula, tag_t part) {
    const auto in_word = [](unsigned char c) { return std::isalnum(c) || c == '_'; };
    for (auto from = formula.begin(); (from = std::find_if(from, formula.end(), in_word)) != formula.end();) {
        const auto to = std::find_if_not(from, formula.end(), in_word);
        if (MEASURE_get_so_of_name({from, to}, part)) return true;
        from = to;
    }
    return false;
}

bool EXP_kf_is_measure_exp(const EXP_expression& e) { return MEASURE_ask_so_in_formula(e.ask_rhs(), e.ask_part()); }
void EXP_release_measurement(EXP_expression& e) {
    if (EXP_kf_is_measure_exp(e)) EXP_edit_exp(e, EXP_format_value(e.ask_value()));
}
