// The older builder of groove welds. It knows nothing of grooves: it holds parameters of the module's class, whose
// items are read and written entry by entry, and has them make or change the feature.
#pragma once
#include "host/builder/jax_builder.h"
#include "host/weld/generic.h"

namespace KYR {
struct IFilledByItems { // for such parameters
    // Makes a feature with these values, or gives them to the one that is edited. Raises what goes wrong.
    virtual FEATURE_RECORD& CommitItems(FEATURE_RECORD* edited) = 0;

  protected:
    ~IFilledByItems() = default;
};

class WeldGrooveFeatBuilder : public JAX_FEAT_BUILDER {
    OM_BEGIN(WeldGrooveFeatBuilder, JAX_FEAT_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Weld.GrooveBuilder")
    OM_MEMBER(1, OM::Owned<DIEDES_GENERIC_BODY_PARMS>, m_parms)
    OM_PUBLIC
    void InitCreate(FEATURE_RECORD* weld); // null: a new one, in the work part
    int commit_feature(FEATURE_RECORD*&) override;

    DIEDES_GENERIC_BODY_PARMS& GetParms() const { return *m_parms.get(); }
    template <ItemKind K> typename ItemTypes<K>::Value set_ja_from_parms(int item, int entry) const {
        return m_parms->GetSingleDieDesItems<K>(item, entry);
    }
    template <ItemKind K> void set_parms_from_ja(int item, int entry, const typename ItemTypes<K>::Value& value) {
        m_parms->SetSingleDieDesItems<K>(item, entry, value);
    }
    void SetFormula(int item, int entry, const std::string&); // of an item of expressions

  private:
    std::vector<EXP_expression*> expressions_of(int item) const;
};
namespace WeldGrooveFeatBuilderFactory {
WeldGrooveFeatBuilder* object(FEATURE_RECORD* weld);
}
} // namespace KYR

// A builder for the feature, or for a new one, that is filled; nothing is left of it when that fails.
tag_t DIEDES_create_feature_builder(const std::function<tag_t(FEATURE_RECORD*)>& create,
                                    const std::function<void(tag_t)>& fill, FEATURE_RECORD*);
