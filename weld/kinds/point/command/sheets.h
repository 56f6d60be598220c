// The first steps of the weld point command: face sets are picked, linked into the work part, and give the reference
// sheets on which points are laid out.
#pragma once
#include "weld/kinds/point/command/data.h"

struct WELDUI_SPOT_pick_context { // what a dialog knows beside the data
    tag_list chosen{};            // for this face set, so far
    std::vector<tag_list> forbidden{};
    tag_list bodies{};    // a face must not lie on one of them; when one part is joined it must
    tag_list same_part{}; // an occurrence must lie in their component
};
bool WELDUI_SPOT_validate_face_set(tag_t object, const WELDUI_SPOT_ui_data_s&, int face_set,
                                   const WELDUI_SPOT_pick_context& = {});
tag_list WELDUI_SPOT_get_selected_face_bodies(const WELDUI_SPOT_ui_data_s&, int skipped_face_set);

namespace KYR::Weld::PointCommand {
// Later face sets are dropped. False when the index is negative or an object is refused: then all are.
bool EnterFaceSet(WELDUI_SPOT_ui_data_s&, int index, tag_span objects);
void LinkFaceSets(WELDUI_SPOT_ui_data_s&);
// The object as the work part has it: one of another component gets a link, or one that the command knows already.
tag_t Linked(WELDUI_SPOT_ui_data_s&, tag_t object);
void ClearFaceSets(WELDUI_SPOT_ui_data_s&);

// A row for each body of the reference sheet, which is made anew first if that is asked for. Raises when the faces do
// not overlap.
void MakeRows(WELDUI_SPOT_ui_data_s&, bool new_sheet);
WELDUI_SPOT_refsheet_set_s NewRow(const WELDUI_SPOT_ui_data_s&, tag_list faces); // with the default distances
// Finds the edges of each sheet again along which the edited points were laid out.
void RebuildSectionsFromPoints(WELDUI_SPOT_ui_data_s&);
} // namespace KYR::Weld::PointCommand
