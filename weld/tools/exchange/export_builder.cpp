// Chooses the columns of an export from the welds and a template, and writes the table.
#include "weld/tools/exchange/export_builder.h"
#include "host/system/defaults.h"
#include "host/system/files.h"
#include "host/system/text.h"
#include "weld/base/feature/connected_parts.h"
#include "weld/base/preferences/defaults.h"

// Works in stages that share the builder's lists of titles. ReadAttributesFromWelds fills them
// from the picked welds, RestoreDefault then reduces and orders them by the lines of a template,
// and SaveAsDefault writes the chosen entries as such a file. commit turns the choice into a table
// for the information window or a CSV file. Because reading replaces both lists, an earlier choice
// is lost unless it has been saved.
OM_REGISTER_BUILDER(KYR::Weld::ExportWeldBuilder, 10)

namespace KYR::Weld {
using namespace Exchange;
using B = ExportWeldBuilder;
constexpr int no_template = 1;

void B::InitCreate(PART_part* part) {
    init_object(part);
    m_weldPoints = NewSelectionList();
    m_csvFileName = NameOfPartWith(".csv");
    m_templateSeparator = PMAN_ask_string("Weld_TemplateSeparator");
}
std::string B::NameOfPartWith(const char* extension) const {
    constexpr std::string_view own = ".prt";
    std::string name = PART_ask_filename_of_part(ask_part());
    // weld.prt gives weld.csv; the test is exact, so weld.PRT becomes weld.PRT.csv.
    if (name.ends_with(own)) name.resize(name.size() - own.size());
    return name + extension;
}
Source B::AttributeSource() const {
    return m_attributeOrigin == ExportOrigin::Df ? Source::design_feature : Source::object;
}

int B::ReadAttributesFromWelds() {
    const tag_list objects = Objects();
    SetExportedAttributes(CollectWeldAttributes(objects, AttributeSource()).titles);
    Texts of_parts = m_connectedPartAttrToggle ? WELD_populate_detail_conn_parts_attribs(objects) : Texts{};
    std::ranges::sort(of_parts, STR_collating_less{});
    SetConnectedPartAttributes(of_parts);
    return 0;
}

// ---- templates ----------------------------------------------------------------------------------------------------

std::string B::TemplateIn(const std::string& folder, const char* name) {
    // With an error code to fill, is_directory answers false for a folder it cannot read, where
    // the other overload would throw.
    std::error_code unreadable;
    return std::filesystem::is_directory(folder, unreadable) ? CFI_merge_filespec(folder, name, CFI_template) : "";
}
std::string B::DefaultTemplate() const { return TemplateIn(WELD_ask_export_csv_template_dir(), "weld_csv_template"); }

int B::SaveAsDefault() {
    // Leaves an existing template untouched when nothing is chosen.
    if (m_exportedAttributes.empty()) return no_template;
    std::string text;
    for (const std::string& entry : m_exportedAttributes) text += entry + '\n';
    try {
        WriteTextFile(m_templateFileName, text);
    } catch (const Error::Exception&) { return no_template; }
    return 0;
}

int B::RestoreDefault() {
    // Has to come before on_offer is filled, which takes its keys from both lists. It also means
    // that a failure below leaves all titles of the welds chosen.
    ReadAttributesFromWelds();
    const Separator separator(m_templateSeparator);
    // A multiset, as welds and parts can offer the same title; a count of 2 then gives two equal
    // columns.
    std::multiset<std::string> on_offer;
    for (const Texts* titles : {&m_exportedAttributes, &m_connectedPartAttributes})
        for (const std::string& title : *titles) on_offer.insert(separator.Key(title));
    const std::optional<Texts> lines =
        ReadTemplateLines(m_templateFileName.empty() ? DefaultTemplate() : m_templateFileName);
    if (on_offer.empty() || !lines) return no_template;

    Texts columns, mappings, left = m_connectedPartAttributes;
    std::set<std::string> chosen;
    // Say the welds offer A, the parts offer B, and the keys of the template's lines are B, C, A,
    // A: the columns become B, A in the template's order, C goes to the mappings and the second A
    // is dropped.
    for (const std::string& line : *lines)
        if (const std::string key = separator.Key(line); key.empty() || !on_offer.contains(key))
            mappings.push_back(line);
        else if (chosen.insert(key).second)
            columns.insert(columns.end(), on_offer.count(key), line);
    std::erase_if(left, [&](const std::string& title) { return chosen.contains(separator.Key(title)); });
    SetExportedAttributes(columns);
    SetConnectedPartAttributes(left);
    SetValueMappings(mappings);
    return 0;
}

// ---- the export ---------------------------------------------------------------------------------------------------

Table B::CollectAttributes() const {
    return MakeTable({Objects(), AttributeSource(), Separator(m_templateSeparator), m_exportedAttributes,
                      m_valueMappings, m_connectedPartAttrToggle});
}
// A file that cannot be written ends in an exception, as nothing here catches it. The tag is 0
// because no object is made.
tag_t B::commit() {
    if (m_output == ExportOutput::InformationWindow)
        ListAttributeTable(CollectAttributes());
    else
        WriteTextFile(m_csvFileName, CsvText(CollectAttributes()));
    return 0;
}
} // namespace KYR::Weld
