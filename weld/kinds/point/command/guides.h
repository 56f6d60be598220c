// The sections that are picked on a reference sheet, and the guide that follows from them.
#pragma once
#include "weld/kinds/point/command/data.h"

// New sections; 0 for one that would be empty.
tag_t WELDUI_SPOT_ask_same_section(tag_t a, tag_t b); // the curves of a that b has too
tag_t WELDUI_SPOT_remove_section(tag_t a, tag_t b);   // those that it has not
tag_t WELDUI_SPOT_unite_sections(tag_t a, tag_t b);

// Where the section plane cuts the sheet: the first section and the guide of the row from now on.
tag_t WELDUI_SPOT_create_section_plane_curves(WELDUI_SPOT_ui_data_s&, WELDUI_SPOT_refsheet_set_s&);

namespace KYR::Weld::PointCommand {
// The row as its points store it, with its formulas evaluated.
void DescribeRow(const WELDUI_SPOT_ui_data_s&, const WELDUI_SPOT_refsheet_set_s&, WELDPT_appl_data_s&);
// A section of hidden curves, which the caller may make the path of the row; 0 when there is no such guide.
tag_t MakeGuide(WELDUI_SPOT_ui_data_s&, WELDUI_SPOT_refsheet_set_s&, WELDPT_appl_data_s::Location);
// Of all curves that are picked now, those that `kept` has stay there, and `other` gets the rest.
void DivideSection(WELDUI_SPOT_ui_data_s&, tag_t total, tag_t& kept, tag_t& other);
} // namespace KYR::Weld::PointCommand
