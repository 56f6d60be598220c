// The command that exports chosen attributes of welds as a table. A template keeps the choice of columns.
#pragma once
#include "host/builder/jax_builder.h"
#include "weld/tools/exchange/table.h"

JA_NEW_ENUM(KYR::Weld, ExportOrigin, "QVOpen.Weld.ExportWeldBuilder.AttributeOriginType", Object, Df)
JA_NEW_ENUM(KYR::Weld, ExportOutput, "QVOpen.Weld.ExportWeldBuilder.OutputType", IntermediateFile, InformationWindow)

namespace KYR::Weld {
class ExportWeldBuilder : public JAX_BUILDER {
    OM_BEGIN(ExportWeldBuilder, JAX_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Weld.ExportWeldBuilder")
    OM_ATTRIBUTE(0, OM::Owned<SELECT_OBJECT_list>, WeldPoints, m_weldPoints)   // welds of any kind
    OM_ATTRIBUTE(1, Exchange::Texts, ExportedAttributes, m_exportedAttributes) // each a title, or a line of a template
    OM_ATTRIBUTE(2, Exchange::Texts, ValueMappings, m_valueMappings)
    OM_ATTRIBUTE(3, Exchange::Texts, ConnectedPartAttributes, m_connectedPartAttributes) // on offer, not chosen
    OM_ATTRIBUTE(4, std::string, CsvFileName, m_csvFileName)
    OM_ATTRIBUTE(5, std::string, TemplateFileName, m_templateFileName)
    OM_ATTRIBUTE(6, std::string, TemplateSeparator, m_templateSeparator)
    OM_ATTRIBUTE(7, ExportOrigin, AttributeOrigin, m_attributeOrigin)
    OM_ATTRIBUTE(8, ExportOutput, Output, m_output)
    OM_ATTRIBUTE(9, bool, ConnectedPartAttrToggle, m_connectedPartAttrToggle)
    OM_PUBLIC
    void InitCreate(PART_part*);
    virtual int ReadAttributesFromWelds(); // all that they have are chosen

    // All four work on the file of TemplateFileName. 1: there are no titles, or the file cannot be used.
    virtual int SaveAsDefault();
    virtual int RestoreDefault();
    virtual int SaveToFile() { return SaveAsDefault(); }
    virtual int OpenFromFile() { return RestoreDefault(); }
    virtual std::string DefaultTemplate() const; // empty: the site has no folder for it

    Exchange::Table CollectAttributes() const;

  protected:
    tag_t commit() override;
    virtual tag_list Objects() const { return m_weldPoints->AskObjects(); }
    virtual Exchange::Source AttributeSource() const;
    std::string NameOfPartWith(const char* extension) const;
    static std::string TemplateIn(const std::string& folder, const char* name);
};
using ExportWeldBuilderFactory = OM::Factory<ExportWeldBuilder>;
} // namespace KYR::Weld
