// Fills the builder's own parameters from the feature, or with the defaults of their record.
#include "host/weld/groove_feat_builder.h"

// Loads weld parameters owned by the builder, lets callers edit them item by item, and at commit
// has those parameters make or change the feature. InitCreate has to run first, since item access
// and commit both go through m_parms. The function at the end pairs creating a builder with
// filling it.
OM_REGISTER(KYR::WeldGrooveFeatBuilder, 0, KYR::OM::builder, "host", 0)

namespace KYR {
void WeldGrooveFeatBuilder::InitCreate(FEATURE_RECORD* weld) {
    const OM::Class* groove = OM::Class::of_name("KYR::WeldGrooveBCParms");
    auto* stored = parms_of<DIEDES_GENERIC_BODY_PARMS>(weld);
    if (!groove || (weld && (!stored || !stored->ask_class().is_a(*groove))))
        ERROR_raise(Fault::wrong_parameters, "Only a groove weld can be edited with this builder");
    init_object(weld ? &PART_ask(weld->ask_part()) : nullptr, weld);
    set(m_parms, static_cast<DIEDES_GENERIC_BODY_PARMS*>(OM::create(*groove, ask_part())));
    // The record carries the values across: it starts with its defaults, a stored weld overwrites
    // them, and populate_parms then moves the result into m_parms.
    const auto record = m_parms->alloc_appl_data(nullptr);
    if (stored) stored->read_parms(true, *record);
    m_parms->populate_parms(nullptr, *record, 0);
    for (int item = 0; item < m_parms->GetNumDiedesItems(); ++item)
        for (EXP_expression* e : expressions_of(item))
            if (e && stored)
                Lend(*e);
            else
                Keep(e);
}
// An item that holds no expressions gives an empty list, so InitCreate can ask this of every item,
// while SetFormula then throws from at().
std::vector<EXP_expression*> WeldGrooveFeatBuilder::expressions_of(int item) const {
    if (const auto* lengths = m_parms->Item<DIEDES_GENERIC_exp_len>(item)) return lengths->Ask();
    const auto* others = m_parms->Item<DIEDES_GENERIC_exp>(item);
    return others ? others->Ask() : std::vector<EXP_expression*>{};
}
void WeldGrooveFeatBuilder::SetFormula(int item, int entry, const std::string& formula) {
    EXP_edit_exp(*expressions_of(item).at(static_cast<std::size_t>(entry)), formula);
}
int WeldGrooveFeatBuilder::commit_feature(FEATURE_RECORD*& weld) {
    // A null weld asks for a new feature. Failures arrive as exceptions, bad_cast among them if
    // the parameters lack this interface, so the code returned is 0.
    weld = &dynamic_cast<IFilledByItems&>(GetParms()).CommitItems(weld);
    return 0;
}
WeldGrooveFeatBuilder* WeldGrooveFeatBuilderFactory::object(FEATURE_RECORD* weld) {
    return OM::Factory<WeldGrooveFeatBuilder>::Create(weld);
}
} // namespace KYR

tag_t DIEDES_create_feature_builder(const std::function<tag_t(FEATURE_RECORD*)>& create,
                                    const std::function<void(tag_t)>& fill, FEATURE_RECORD* feature) {
    const tag_t builder = create(feature);
    try {
        fill(builder);
    } catch (...) {
        KYR::OM::find_as<KYR::JAX_BASE_BUILDER>(builder)->Destroy();
        throw;
    }
    return builder;
}
