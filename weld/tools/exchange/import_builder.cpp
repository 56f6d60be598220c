// The import from top to bottom: template, file, checks, the features of each family, their names and groups.
#include "weld/tools/exchange/import_builder.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/kinds/mark/point_mark.h"
#include "weld/tools/exchange/import_features.h"
#include "weld/tools/queries/groups.h"

// Runs an import as one command: commit clears the last result, Import reads, checks and builds,
// and a failure is stored as code and text before it is thrown on. Reading and checking share one
// list of errors, and no feature is made while it holds anything. The tags of what was made stay
// in m_made for GetCommittedObjects.
OM_REGISTER_BUILDER(KYR::WeldJA::ImportBuilder, 9)

namespace KYR::WeldJA {
using namespace Weld;
using namespace Weld::Exchange;

void ImportBuilder::Import() {
    WELD_pref_populate_udo_data();
    SiteNames names{m_standard, m_user};
    names.AddTemplate(m_templateFile);
    SetStandard(names.standard);
    SetUser(names.user);
    ImportErrors errors;
    Entries entries = ReadImportFile(m_inputFile, names, m_confirmWarningMessages, errors);
    CheckEntries(entries, errors);
    if (!errors.empty()) throw ImportError(errors);

    ImportedList all;
    for (const auto step : {ImportWeldPoints, ImportDatums, ImportJointmarks, ImportPointMarks})
        std::ranges::copy(step(entries), std::back_inserter(all));
    // The steps return their features family by family. Comparing the addresses of the entries,
    // which all lie in one list, brings back the order of the file.
    std::ranges::sort(all, {}, &Imported::entry);
    NameImported(all);

    tag_list point_marks;
    for (const Imported& i : all) {
        m_made.push_back(i.feature->ask_tag());
        if (PointMarkPoint::IsPointMarkPoint(i.feature)) point_marks.push_back(m_made.back());
    }
    if (m_createFeatureGroups && !point_marks.empty())
        if (const int code = Utils::CreateFeatureGroupsForCommonConnectedParts(point_marks)) ERROR_raise(code);
}

tag_t ImportBuilder::commit() {
    m_made.clear();
    SetError(0);
    SetErrorMessage({});
    try {
        Import();
    } catch (const Error::Exception& e) {
        SetError(e.askCode());
        if (const auto* own = dynamic_cast<const ImportError*>(&e)) SetErrorMessage(own->message);
        throw;
    }
    return 0;
}
std::function<void()> ImportBuilder::KeepResults() {
    // Code and message are copied now, so the function can set them again after the members have
    // changed.
    return [this, code = m_error, message = m_errorMessage] {
        SetError(code);
        SetErrorMessage(message);
    };
}

tag_list ImportBuilder::GetCommittedObjects() {
    tag_list made = m_made;
    std::erase_if(made, [](tag_t t) { return !OM::find(t); }); // undone since
    return made;
}
} // namespace KYR::WeldJA
