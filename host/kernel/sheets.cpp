// Sheets made of faces, and sheets sewn together.
#include "host/kernel/operation.h"
#include "host/kernel/shape/sew.h"
#include "host/kernel/volume.h"
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeSolid.hxx>
#include <algorithm>

using namespace KYR::Shape;

// Makes sheet bodies from faces or from a piece of a surface, and sews bodies into one. Faces are
// first grouped by how they hang together, and each group becomes a body of its own; the version
// for a single body builds on that and refuses any other number. Sewing keeps the first body,
// takes in those that hang on it and reports the others.
BV_list BV_FACE_make_sheet_bodies(BV_span faces, std::vector<BV_track>* track) {
    return occ_call("BV_FACE_make_sheet_bodies", [&] {
        Faces all;
        BV_list sources;
        for (const BV_ENTITY_t f : faces) {
            all.push_back(occ_face(f));
            if (const BV_ENTITY_t b = BV_FACE_ask_body(f);
                std::find(sources.begin(), sources.end(), b) == sources.end())
                sources.push_back(b);
        }
        BV_list bodies;
        for (const Faces& group : connected(all))
            bodies.push_back(occ_new_body(sheet_of(group), sources, occ_images_of(Handle(BRepTools_History)()), track));
        return bodies;
    });
}

BV_ENTITY_t BV_FACE_make_sheet_body(BV_span faces) {
    const BV_list bodies = BV_FACE_make_sheet_bodies(faces);
    if (bodies.size() == 1) return bodies.front();
    // The bodies exist by now, so they are deleted before the error is raised. No faces at all end
    // here too.
    BV_ENTITY_delete(bodies);
    occ_raise("BV_FACE_make_sheet_body", BV_ERROR_bad_argument, "the faces do not hang together");
}

BV_ENTITY_t BV_SURF_make_sheet_body(BV_ENTITY_t surf, const BV_interval_uv& box) {
    return occ_call("BV_SURF_make_sheet_body", [&] {
        const BRepBuilderAPI_MakeFace face(occ_surface(surf), box.u.low, box.u.high, box.v.low, box.v.high, 1e-7);
        if (!face.IsDone()) fail("the surface does not reach that far");
        return occ_new_body(sheet_of({face.Face()}));
    });
}

// Of a slender ring the kernel may take the outside for the inside.
static TopoDS_Shape solid_of(const Faces& closed) {
    const TopoDS_Shape solid = body_of(closed);
    // Faces that do not close give something other than a solid, which is passed on as it is.
    if (solid.ShapeType() != TopAbs_SOLID) return solid;
    // The volume is signed, and a shell turned inside out gives a negative one. Then a new solid
    // is made from the reversed shell.
    return KYR::Kernel::volume_of(solid, 1e-3).amount > 0
               ? solid
               : BRepBuilderAPI_MakeSolid(TopoDS::Shell(TopoDS_Iterator(solid).Value().Reversed()));
}

BV_sew_r BV_BODY_sew_bodies(BV_span bodies, double tolerance, int option) {
    constexpr auto me = "BV_BODY_sew_bodies";
    if (bodies.empty()) occ_raise(me, BV_ERROR_bad_argument, "no bodies given");
    return occ_call(me, [&] {
        std::vector<Faces> sheets = each(bodies, occ_faces_of);
        const Sewn sewn = sew(sheets, tolerance);
        const std::vector<int> joined = hanging_on_first(sewn.sheets);
        BV_sew_r r{bodies[0], {}};
        BV_list consumed;
        Faces faces;
        // Indices run alike through bodies and sewn sheets. With three bodies and `joined` holding
        // 0 and 2, the second is reported as unsewn and the third is consumed.
        for (int i = 0; i < int(bodies.size()); ++i) {
            if (std::find(joined.begin(), joined.end(), i) == joined.end())
                r.unsewn.push_back(bodies[i]);
            else {
                if (i) consumed.push_back(bodies[i]);
                faces.insert(faces.end(), sewn.sheets[i].begin(), sewn.sheets[i].end());
            }
        }
        // The first body keeps its entity and gets the new shape, so it is not among the consumed.
        occ_adopt(r.body, option == BV_sew_to_solid ? solid_of(faces) : sheet_of(faces), consumed,
                  occ_images_of(sewn.history));
        return r;
    });
}
