// The command that makes features from the rows of a CSV file. It takes all rows or none.
#pragma once
#include "host/builder/jax_builder.h"

namespace KYR::WeldJA {
class ImportBuilder : public JAX_BUILDER {
    OM_BEGIN(ImportBuilder, JAX_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Weld.WeldImportBuilder")
    OM_ATTRIBUTE(0, std::string, InputFile, m_inputFile)
    OM_ATTRIBUTE(1, std::string, TemplateFile, m_templateFile)
    OM_ATTRIBUTE(2, std::string, ErrorMessage, m_errorMessage)           // what exactly was wrong with the last file
    OM_ATTRIBUTE(3, std::string, TemplateSeparator, m_templateSeparator) // for a dialog; the site's own one counts
    OM_ATTRIBUTE(4, std::vector<std::string>, Standard, m_standard)      // the pairs of the templates read so far
    OM_ATTRIBUTE(5, std::vector<std::string>, User, m_user)
    OM_ATTRIBUTE(6, int, Error, m_error)
    OM_ATTRIBUTE(7, bool, ConfirmWarningMessages, m_confirmWarningMessages)
    OM_ATTRIBUTE(8, bool, CreateFeatureGroups, m_createFeatureGroups) // of point marks that join the same parts
    OM_PUBLIC
    void InitCreate(PART_part* part) { init_object(part); }
    tag_list GetCommittedObjects() override; // one feature for each row, in the order of the file
    bool CanHaveMultipleCommittedObjects() const override { return true; }

  protected:
    tag_t commit() override;
    std::function<void()> KeepResults() override;

  private:
    void Import();
    tag_list m_made;
};
using ImportBuilderFactory = OM::Factory<ImportBuilder>;
} // namespace KYR::WeldJA
