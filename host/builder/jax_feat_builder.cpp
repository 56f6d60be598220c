// Builders of features: what they make, and the inputs that an edited feature lends them.
#include "host/builder/jax_builder.h"
#include "host/feature/fset.h"
#include "host/om/looking.h"
#include "host/om/unfinished.h"
#include <algorithm>
#include <ranges>

using namespace KYR;

// Lends the expressions and selections of an edited feature to an open builder and remembers what
// was last committed for them. m_lentValues and m_formulas share their indices, as do m_lentPicks
// and m_picks. Edits go straight into the lent objects, so put_back restores the committed state
// and collects functions that redo the edits. Updates reach it through set_aside, and give_back
// uses it to drop the edits. commit redoes waiting edits, ends the loans, builds the feature and
// lends anew.
OM_REGISTER(KYR::JAX_FEAT_BUILDER, 0, KYR::OM::builder | KYR::OM::abstract_class, "host", 0)

void JAX_FEAT_BUILDER::init_object(CM_part* part, FEATURE_RECORD* feature) {
    JAX_BUILDER::init_object(part);
    set_frec(feature);
    m_editing = feature != nullptr;
}
// A feature without a group gives null here, which is skipped. The edits taken out stay in
// m_waiting of their builder until its own commit redoes them.
void JAX_FEAT_BUILDER::set_others_aside(const FEATURE_RECORD& edited) {
    for (const FEATURE_RECORD* f : {&edited, static_cast<const FEATURE_RECORD*>(FSET_frec_ask_group_of_member(edited))})
        for (OM::Object* o : f ? OM::referencing(f->ask_tag(), ThisClass()) : std::vector<OM::Object*>{})
            if (auto* b = static_cast<JAX_FEAT_BUILDER*>(o); b->get_frec() == f) b->put_back(b->m_waiting);
}
void JAX_FEAT_BUILDER::bring_edits() {
    Edits later;
    // Newer edits must be collected before the waiting ones are redone, which would overwrite
    // them. With 10 committed, 20 waiting and 30 typed since, the formula goes back to 10, then to
    // 20, and ends at 30.
    put_back(later);
    for (const Edits* edits : {&m_waiting, &later})
        for (const auto& bring : *edits) bring();
}
tag_t JAX_FEAT_BUILDER::commit() {
    if (!m_waiting.empty()) bring_edits();
    // What this commit builds is not taken back any more, neither by updates on its way nor by other builders that are
    // open on the same feature. When it fails, the undo brings back what was before.
    const auto each_open = [this](void (JAX_FEAT_BUILDER::*step)()) {
        for (OM::Object* o : OM::referencing(AskObject(), ThisClass()))
            if (auto* b = static_cast<JAX_FEAT_BUILDER*>(o); b->AskObject() == AskObject()) (b->*step)();
    };
    each_open(&JAX_FEAT_BUILDER::end_loans);
    FEATURE_RECORD* f = get_frec();
    if (const int code = commit_feature(f)) ERROR_raise(code);
    // The new feature is stored before renew_loans runs, because each_open finds the builders by
    // AskObject().
    if (f && !AskObject()) set_frec(f);
    m_waiting.clear();
    each_open(&JAX_FEAT_BUILDER::renew_loans);
    for (const auto& made : std::vector(m_made)) { // what the feature has taken over is only lent from now on
        if (!made || made->may_be_deleted({})) continue;
        if (auto* e = OM::find_as<EXP_expression>(made.tag)) Lend(*e);
        if (auto* s = OM::find_as<SC_base>(made.tag)) Lend(*s);
    }
    return AskObject();
}
void JAX_FEAT_BUILDER::end_loans() { // there is nothing to put back
    // The blank entries that replace the old ones keep the indices in step with the lent inputs;
    // put_back and Lend pass over an empty formula or a null pick.
    for (SC_base* before : std::vector(m_picks)) OM::destroy(before);
    set(m_formulas, decltype(m_formulas)(m_lentValues.size()));
    set(m_picks, decltype(m_picks)(m_lentPicks.size()));
}
// end_loans has blanked the open builders before the commit, so the first one to lend again takes
// what was just committed, and the next ones take it over from there.
void JAX_FEAT_BUILDER::renew_loans() {
    end_loans();
    const auto values = m_lentValues;
    const auto picks = m_lentPicks;
    set(m_lentValues, decltype(m_lentValues){});
    set(m_formulas, decltype(m_formulas){});
    set(m_lentPicks, decltype(m_lentPicks){});
    set(m_picks, decltype(m_picks){});
    for (EXP_expression* e : values)
        if (e) Lend(*e);
    for (SC_base* s : picks)
        if (s) Lend(*s);
}
// What a builder keeps of a lent input as it was committed. Another one may have borrowed and edited that since.
template <class Lent, class Before>
static const Before* kept_of(const std::vector<OM::Ref<Lent>>& lent, const std::vector<Before>& before, tag_t input) {
    // The position in the lent list is also the position in the other one, so both must grow and
    // shrink together.
    const auto i = std::ranges::find(lent, input, &OM::Ref<Lent>::tag) - lent.begin();
    return i < std::ssize(lent) ? &before[i] : nullptr;
}
void JAX_FEAT_BUILDER::Lend(EXP_expression& e) {
    std::string committed = e.ask_rhs();
    // The present formula may be an uncommitted edit of another builder. If that one borrowed 10
    // and made it 20, this one must remember 10 as well.
    for (const auto* b : OM::referencing<JAX_FEAT_BUILDER>(e.ask_tag()))
        if (const auto* kept = kept_of(b->m_lentValues, b->m_formulas, e.ask_tag()); kept && !kept->empty())
            committed = *kept;
    set_at(m_lentValues, m_lentValues.size(), OM::Ref<EXP_expression>(&e));
    set_at(m_formulas, m_formulas.size(), committed);
}
void JAX_FEAT_BUILDER::Lend(SC_base& s) {
    const UNDO_looking_scope until_it_commits;
    SC_base* committed = &s;
    for (const auto* b : OM::referencing<JAX_FEAT_BUILDER>(s.ask_tag()))
        if (const auto* kept = kept_of(b->m_lentPicks, b->m_picks, s.ask_tag()); kept && *kept) committed = *kept;
    set_at(m_lentPicks, m_lentPicks.size(), OM::Ref<SC_base>(&s));
    // It gets a copy of its own even when another builder has one, since each destroys its copies
    // in end_loans.
    set_at(m_picks, m_picks.size(), OM::Owned<SC_base>(committed->Copy()));
}
void JAX_FEAT_BUILDER::put_back(Edits& edits) {
    for (std::size_t i = 0; i < m_lentValues.size(); ++i) {
        EXP_expression* e = m_lentValues[i];
        const std::string& before = m_formulas[i];
        if (!e || before.empty() || e->ask_rhs() == before) continue;
        // The edit is read before the committed formula overwrites it. The function holds a
        // reference and not a pointer, so that an input deleted in the meantime is passed over.
        edits.emplace_back([lent = m_lentValues[i], edited = e->ask_rhs()] {
            if (lent) EXP_edit_exp(*lent, edited);
        });
        EXP_edit_exp(*e, before);
    }
    for (std::size_t i = 0; i < m_lentPicks.size(); ++i) {
        SC_base *s = m_lentPicks[i], *before = m_picks[i];
        if (!s || !before || SC_are_identical(s->ask_tag(), before->ask_tag())) continue;
        edits.emplace_back([lent = m_lentPicks[i], edited = s->AskRules()] {
            if (lent) lent->ReplaceRules(edited);
        });
        s->ReplaceRules(before->AskRules());
    }
}

// An update that runs while a builder is open builds its feature as it was last committed.
const bool JAX_FEAT_BUILDER::updates_without_edits = (UPDATE_set_aside_unfinished(set_aside), true);
std::function<void()> JAX_FEAT_BUILDER::set_aside(const std::vector<tag_t>& waiting) {
    OM::Set editing;
    for (const tag_t t : waiting)
        if (OM::find_as<EXP_expression>(t) || OM::find_as<SC_base>(t))
            for (const OM::Object* b : OM::referencing(t, ThisClass())) editing.insert(b->ask_tag());
    std::vector<tag_t> latest_first(editing.begin(), editing.end()); // the first one knows what was committed
    std::ranges::sort(latest_first, std::greater());
    Edits edits;
    // Going back and redoing run in opposite orders. If a later builder goes from 30 to 20 and an
    // earlier one from 20 to 10, redoing gives 20 and then 30 again.
    for (const tag_t t : latest_first) OM::find_as<JAX_FEAT_BUILDER>(t)->put_back(edits);
    if (edits.empty()) return {};
    return [edits] {
        for (const auto& bring : std::views::reverse(edits)) bring();
    };
}

void JAX_FEAT_BUILDER::give_back() {
    {
        const UNDO_looking_scope is_no_change;
        // This comes before put_back, whose ReplaceRules would otherwise notify the builder that
        // is being given up.
        for (SC_base* s : m_lentPicks)
            if (s) s->SetNotify(0);
    }
    Edits given_up;
    put_back(given_up);
}
std::vector<tag_t> JAX_FEAT_BUILDER::GetCommittedObjects() {
    std::vector<tag_t> out;
    const FEATURE_RECORD* f = get_frec();
    if (f && FSET_frec_is_a_group(f))
        for (const FEATURE_RECORD* member : FSET_GetAllMembersOfFeatureSet(*f)) out.push_back(member->ask_tag());
    if (const tag_t t = AskObject()) out.push_back(t);
    return out;
}
