// Welds touch their plates with some corner. That is soon found: plates keep what was worked out for their faces, while
// a distance between two bodies goes through the faces of both anew.
#include "host/geometry/within.h"
#include "host/geometry/faces.h"
#include "host/geometry/shapes.h"
#include "host/kernel/measure.h"
#include "host/part/body.h"
#include <BRep_Tool.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>

using namespace KYR;

bool MIN_is_within(tag_t small, tag_t large, double metres) {
    const BV_ENTITY_t plate = PX_ask_ptag_of_ky_eid(large);
    if (!BV_ENTITY_is(plate) || !BV_ENTITY_is(PX_ask_ptag_of_ky_eid(small))) return false;
    const gp_Trsf to_plate = placement_of(large).Inverted();
    for (TopExp_Explorer corner(shape_of(small), TopAbs_VERTEX); corner.More(); corner.Next()) {
        const gp_Pnt p = BRep_Tool::Pnt(TopoDS::Vertex(corner.Current())).Transformed(to_plate);
        if (BV_range(plate, occ_point(p), {metres})) return true;
    }
    const auto way = s392(small, large);
    return way && way->distance * scale_of(small).to_kernel <= metres;
}
