// Smart objects: points, directions, axes, planes, coordinate systems and transforms that follow a definition.
//
// The object owns its definition. Whatever the definition refers to are the parents; when one of them changes, the
// object is evaluated again, after them and before the features that use it.
#pragma once
#include "host/geometry/objects.h"
#include "host/system/error.h"

namespace KYR {
class SO_parms : public OM::SubObject {
    OM_BEGIN(SO_parms, SubObject)
    OM_PUBLIC
    virtual int Evaluate(ENTITY& object) = 0; // 0, or a code: the object stays as it is
    virtual void Transform(const Matrix4&) {} // of the values that it holds itself

    int rebuild() override;
    std::uint64_t time_stamp() const override; // behind the features and smart objects that it follows

  protected:
    template <class T> static T& as(ENTITY& object) { // an altered part may have a face where a point belongs
        if (auto* t = dynamic_cast<T*>(&object)) return *t;
        ERROR_raise(Fault::wrong_argument, "A " + object.ask_class().name + " can't follow this definition");
    }
};
} // namespace KYR

bool SO_is_so(tag_t);
KYR::SO_parms* SO_ask_parms(tag_t object);       // null: a plain object
std::vector<tag_t> SO_ask_parents(tag_t object); // what the definition refers to
void SO_set_parms(tag_t object, KYR::SO_parms&); // the old definition goes; raises when the new one cannot be evaluated
void SO_delete_parms(tag_t object);              // the object keeps its place and becomes a plain one
void SO_replace_parms(tag_t object, tag_t donor); // takes over the definition of another object, which becomes plain
int SO_evaluate(tag_t object);
void SO_transform(tag_t object, const Matrix4&); // in units of the part; also of plain objects

// ---- definitions --------------------------------------------------------------------------------------------------
// Part 0: the work part. All raise when the object cannot be evaluated.

tag_t POINT_create_three_scalars(tag_t part, const Point3&); // stands for itself; is moved by giving it new scalars
void POINT_set_three_scalars(tag_t point, const Point3&);    // whatever it has followed so far
struct SurfaceParms {
    tag_t face = 0;
    double u = 0, v = 0; // 0 to 1 across the face
};
SurfaceParms POINT_normalize_surf_parms(tag_t face, const Point3&); // of the place on the face nearest to the point
tag_t POINT_create_on_surface(tag_t part, const SurfaceParms&);
SurfaceParms POINT_ask_surface_parms(tag_t point);                             // face 0: it lies on none
tag_t POINT_create_on_curve(tag_t part, tag_t curve_or_edge, double fraction); // of the length
tag_t POINT_on_curve_ask_curve(tag_t point);                                   // 0: it lies on none
double POINT_ask_on_curve(tag_t point);                                        // its fraction; 0 when it lies on none
tag_t POINT_create_extract(tag_t part, tag_t source,
                           tag_t xform); // where the assembly transform shows the source; 0: the same part
bool POINT_is_extracted_point(tag_t point);
tag_t POINT_extract_ask_source(tag_t point); // also one that is not loaded; 0: deleted, or it is no extracted point
tag_t DIRR_create_on_curve(tag_t part, tag_t curve_or_edge, double fraction, bool reverse);
tag_t DIRR_create_normal(tag_t part, tag_t face_or_plane);      // of a face in its middle
tag_t DIRR_create_cross(tag_t part, tag_t first, tag_t second); // square to two directions
tag_t CSYS_create_point_xy_dirs(tag_t part, tag_t point, tag_t x_direction, tag_t y_direction);
