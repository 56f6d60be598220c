// Builders of features: what they make, and the inputs that an edited feature lends them.
#include "host/builder/jax_builder.h"
#include "host/feature/fset.h"
#include "host/om/looking.h"

using namespace KYR;

OM_REGISTER(KYR::JAX_FEAT_BUILDER, 0, KYR::OM::builder | KYR::OM::abstract_class, "host", 0)

void JAX_FEAT_BUILDER::init_object(CM_part* part, FEATURE_RECORD* feature) {
    JAX_BUILDER::init_object(part);
    set_frec(feature);
    m_editing = feature != nullptr;
}
tag_t JAX_FEAT_BUILDER::commit() {
    FEATURE_RECORD* f = get_frec();
    if (const int code = commit_feature(f)) ERROR_raise(code);
    if (f && !AskObject()) set_frec(f);
    // Another builder that is open on the same feature must not take this commit back when it is given up.
    for (OM::Object* o : OM::referencing(AskObject(), ThisClass()))
        if (auto* other = static_cast<JAX_FEAT_BUILDER*>(o); other != this && other->AskObject() == AskObject())
            other->renew_loans();
    end_loans();
    return AskObject();
}
void JAX_FEAT_BUILDER::end_loans() {
    for (SC_base* copy : std::vector(m_picks)) OM::destroy(copy);
    set(m_lentValues, decltype(m_lentValues){});
    set(m_formulas, decltype(m_formulas){});
    set(m_lentPicks, decltype(m_lentPicks){});
    set(m_picks, decltype(m_picks){});
}
void JAX_FEAT_BUILDER::renew_loans() {
    const auto values = m_lentValues;
    const auto picks = m_lentPicks;
    end_loans();
    for (EXP_expression* e : values)
        if (e) Lend(*e);
    for (SC_base* s : picks)
        if (s) Lend(*s);
}
void JAX_FEAT_BUILDER::Lend(EXP_expression& e) {
    set_at(m_lentValues, m_lentValues.size(), OM::Ref<EXP_expression>(&e));
    set_at(m_formulas, m_formulas.size(), e.ask_rhs());
}
void JAX_FEAT_BUILDER::Lend(SC_base& s) {
    const UNDO_looking_scope until_it_commits;
    set_at(m_lentPicks, m_lentPicks.size(), OM::Ref<SC_base>(&s));
    set_at(m_picks, m_picks.size(), OM::Owned<SC_base>(s.Copy()));
}
void JAX_FEAT_BUILDER::give_back() {
    for (std::size_t i = 0; i < m_lentValues.size(); ++i)
        if (EXP_expression* e = m_lentValues[i]; e && e->ask_rhs() != m_formulas[i]) EXP_edit_exp(*e, m_formulas[i]);
    for (std::size_t i = 0; i < m_lentPicks.size(); ++i) {
        SC_base *s = m_lentPicks[i], *before = m_picks[i];
        if (!s || !before) continue;
        {
            const UNDO_looking_scope is_no_change;
            s->SetNotify(0);
        }
        if (!SC_are_identical(s->ask_tag(), before->ask_tag())) s->ReplaceRules(before->AskRules());
    }
}
std::vector<tag_t> JAX_FEAT_BUILDER::GetCommittedObjects() {
    std::vector<tag_t> out;
    const FEATURE_RECORD* f = get_frec();
    if (f && FSET_frec_is_a_group(f))
        for (const FEATURE_RECORD* member : FSET_GetAllMembersOfFeatureSet(*f)) out.push_back(member->ask_tag());
    if (const tag_t t = AskObject()) out.push_back(t);
    return out;
}
