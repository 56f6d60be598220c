// What the operations on bodies share.
#include "host/kernel/operation.h"

occ_images occ_images_of(const Handle(BRepTools_History) & history) {
    return [history](const TopoDS_Shape& old, std::vector<TopoDS_Shape>& now) {
        if (history.IsNull() || !BRepTools_History::IsSupportedType(old)) return false;
        if (history->IsRemoved(old)) return true;
        for (const TopoDS_Shape& s : history->Modified(old)) now.push_back(s);
        return !now.empty();
    };
}

KYR::Shape::Faces occ_faces(BV_span faces) { return each(faces, occ_face); }
KYR::Shape::Edges occ_edges(BV_span edges) { return each(edges, occ_edge); }

BV_ENTITY_t occ_common_body(const char* function, BV_span pieces) {
    if (pieces.empty()) occ_raise(function, BV_ERROR_bad_argument, "no faces or edges given");
    BV_ENTITY_t body{};
    for (const BV_ENTITY_t p : pieces) {
        const BV_ENTITY_t of = BV_ENTITY_ask_class(p) == BV_CLASS::edge ? BV_EDGE_ask_body(p) : BV_FACE_ask_body(p);
        if (body != BV_ENTITY_null && of != body)
            occ_raise(function, BV_ERROR_bad_argument, "pieces of several bodies", p);
        body = of;
    }
    return body;
}
