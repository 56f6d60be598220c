// What kind of face each face of a weld is, and which way the weld runs across it: for hatching and weld symbols.
#pragma once
#include "host/kernel/entity.h"

enum class FILLWELD_flow_t { none, u, v }; // the surface parameter along which the weld runs
enum class FILLWELD_face_type_t {
    none,
    weld,
    corner,
    start,
    end,
    start_at_path_end, // nothing of the path is kept free there
    end_at_path_end
};
void FILLWELD_set_display_info(BV_ENTITY_t face_or_body, FILLWELD_flow_t, FILLWELD_face_type_t);
struct FILLWELD_display_info {
    FILLWELD_flow_t flow{};
    FILLWELD_face_type_t type{};
    double length = 0; // of the face along the weld, in metres
};
std::optional<FILLWELD_display_info>
FILLWELD_ask_display_info(BV_ENTITY_t face); // nothing for a face of something else

// Where a weld symbol is attached to a host body: on the border of the weld's face, as near to the point as it goes.
struct FILLWELD_symbol_place {
    int code = 0;
    tag_t edge = 0; // 0: none, and the point stays where it was
    Point3 point;
    Vector3 normal1{}, normal2{}; // of the faces beside it, the weld's own face last; zero when there is none
};
FILLWELD_symbol_place FILLWELD_ask_symbol_edge_of_body(tag_t body, const Point3&);
