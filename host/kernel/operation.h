// What the operations on bodies share: shapes of bodies in, their new shapes back under the old numbers.
#pragma once
#include "host/kernel/modify.h"
#include "host/kernel/occ.h"
#include "host/kernel/shape/sheet.h"

occ_images occ_images_of(const Handle(BRepTools_History) &); // good for as long as the history is
inline KYR::Shape::Faces occ_faces_of(BV_ENTITY_t body) { return KYR::Shape::faces_of(occ_shape(body)); }
KYR::Shape::Faces occ_faces(BV_span);
KYR::Shape::Edges occ_edges(BV_span);
BV_ENTITY_t occ_common_body(const char* function, BV_span pieces); // raises when they belong to several

template <class Shapes> BV_list occ_find_all(BV_ENTITY_t body, const Shapes& pieces) {
    BV_list found;
    for (const TopoDS_Shape& s : pieces) found.push_back(occ_find(body, s));
    return found;
}

// Gives the body the shape that `make` answers; when that fails, the body stays as it is.
template <class Make>
void occ_change(const char* function, BV_ENTITY_t body, Make&& make, std::vector<BV_track>* track = nullptr) {
    occ_call(function, body, [&] {
        const KYR::Shape::Changed c = make();
        occ_adopt(body, c.shape, {}, occ_images_of(c.history), track);
    });
}
