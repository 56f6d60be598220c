// What an export dialog asks of its builder. Every change goes through the journal; titles are added to the given
// lists.
#pragma once
#include "weld/tools/exchange/export_builder.h"

enum EXPORTWELD_template_type_e { EXPORTWELD_no_template, EXPORTWELD_default_template, EXPORTWELD_template_file };
enum EXPORTWELD_attr_type_e { EXPORTWELD_weld_attributes, EXPORTWELD_connected_part_attributes };
using EXPORTWELD_titles = std::vector<std::string>;

// Each answers 0 or a code.
int Weld_ExportInternal_LoadDefaultTemplate(KYR::Weld::ExportWeldBuilder*); // only names it; 0: it exists
int Weld_ExportInternal_RestoreDefault(KYR::Weld::ExportWeldBuilder*, EXPORTWELD_titles& exported,
                                       EXPORTWELD_titles& connected);
int Weld_ExportInternal_SaveAsDefault(KYR::Weld::ExportWeldBuilder*, const EXPORTWELD_titles&);
int Weld_ExportInternal_OpenFromFile(KYR::Weld::ExportWeldBuilder*, const std::string& file,
                                     EXPORTWELD_titles& exported, EXPORTWELD_titles& connected);
int Weld_ExportInternal_SaveToFile(KYR::Weld::ExportWeldBuilder*, const EXPORTWELD_titles&, const std::string& file);
int Weld_ExportInternal_SaveAttributesToBuilder(KYR::Weld::ExportWeldBuilder*, const EXPORTWELD_titles&);

// When the template cannot be read, all titles of the welds are chosen.
void Weld_ExportInternal_InsertAttributes(KYR::Weld::ExportWeldBuilder*, EXPORTWELD_template_type_e,
                                          EXPORTWELD_titles& exported, EXPORTWELD_titles& connected);
// Gives the titles that belong to the welds, or those that belong to their parts.
void Weld_ExportInternal_SortAttributes(KYR::Weld::ExportWeldBuilder*, const EXPORTWELD_titles&, EXPORTWELD_attr_type_e,
                                        EXPORTWELD_titles& out);
