// Drives an export builder for a dialog, by recorded calls.
#include "weld/tools/exchange/dialog_calls.h"
#include "host/system/files.h"

using namespace KYR;
using Builder = Weld::ExportWeldBuilder;
using Titles = EXPORTWELD_titles;

// Passes a dialog's wishes to the builder as journalled calls by member name, and reads the
// results back through its getters. A null builder or a thrown error becomes a code here, so what
// the builder's script methods raise comes back as a number. OpenFromFile and SaveToFile name the
// template before they act, because the builder takes the file from TemplateFileName. read_back
// appends, so a list that is to hold just the new titles must come in empty.
static int call(Builder* b, const char* member, JAM::Values arguments = {}) {
    if (!b) return Fault::wrong_argument;
    try {
        JAM::journalled(Builder::journalClass, JAM::Tag{b->ask_tag()}, member, std::move(arguments));
    } catch (const Error::Exception& e) { return e.askCode(); }
    return 0;
}
static void name_template(Builder* b, const std::string& file) { call(b, "SetTemplateFileName", {file}); }
static int read_back(const Builder* b, Titles& exported, Titles& connected) {
    if (!b) return Fault::wrong_argument;
    std::ranges::copy(b->GetExportedAttributes(), std::back_inserter(exported));
    std::ranges::copy(b->GetConnectedPartAttributes(), std::back_inserter(connected));
    return 0;
}

int Weld_ExportInternal_LoadDefaultTemplate(Builder* b) {
    if (!b) return Fault::wrong_argument;
    name_template(b, b->DefaultTemplate());
    return CFI_ask_file_exist(b->GetTemplateFileName()) ? 0 : Fault::file_unusable;
}
int Weld_ExportInternal_RestoreDefault(Builder* b, Titles& exported, Titles& connected) {
    if (const int code = Weld_ExportInternal_LoadDefaultTemplate(b)) return code;
    if (const int code = call(b, "RestoreDefault")) return code;
    return read_back(b, exported, connected);
}
int Weld_ExportInternal_OpenFromFile(Builder* b, const std::string& file, Titles& exported, Titles& connected) {
    name_template(b, file);
    call(b, "ReadAttributesFromWelds");
    if (const int code = call(b, "OpenFromFile")) return code;
    return read_back(b, exported, connected);
}

int Weld_ExportInternal_SaveAttributesToBuilder(Builder* b, const Titles& titles) {
    return call(b, "SetExportedAttributes", {JAM::Value(JAM::Values(titles.begin(), titles.end()))});
}
int Weld_ExportInternal_SaveAsDefault(Builder* b, const Titles& titles) {
    // The code is dropped because a default template that does not exist yet is no obstacle: its
    // name is set all the same, and the save writes the file.
    Weld_ExportInternal_LoadDefaultTemplate(b);
    Weld_ExportInternal_SaveAttributesToBuilder(b, titles);
    return call(b, "SaveAsDefault");
}
int Weld_ExportInternal_SaveToFile(Builder* b, const Titles& titles, const std::string& file) {
    Weld_ExportInternal_SaveAttributesToBuilder(b, titles);
    name_template(b, file);
    return call(b, "SaveToFile");
}

void Weld_ExportInternal_InsertAttributes(Builder* b, EXPORTWELD_template_type_e kind, Titles& exported,
                                          Titles& connected) {
    // Must come first: it chooses all titles, and a template then narrows the choice. When the
    // file cannot be read, RestoreDefault gives up before it narrows the lists, so read_back finds
    // the full choice.
    call(b, "ReadAttributesFromWelds");
    if (kind == EXPORTWELD_default_template) call(b, "RestoreDefault");
    if (kind == EXPORTWELD_template_file) call(b, "OpenFromFile");
    read_back(b, exported, connected);
}
void Weld_ExportInternal_SortAttributes(Builder* b, const Titles& titles, EXPORTWELD_attr_type_e kind, Titles& out) {
    if (!b) return;
    for (const std::string& title : titles) {
        // A title in neither list counts as one of the welds, since only the parts' list is asked.
        const bool is_of_parts = std::ranges::count(b->GetConnectedPartAttributes(), title);
        if (is_of_parts == (kind == EXPORTWELD_connected_part_attributes)) out.push_back(title);
    }
}
