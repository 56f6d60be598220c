// Faces and the shapes that they make up. Everything in this folder works on Open CASCADE shapes alone: it takes
// shapes, leaves them as they are, and answers new ones with their history.
#pragma once
#include <BRepTools_History.hxx>
#include <BRep_Builder.hxx>
#include <Geom_Surface.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>
#include <TopTools_ListOfShape.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Compound.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>
#include <TopoDS_Shape.hxx>
#include <gp_Pnt.hxx>
#include <gp_Vec.hxx>
#include <vector>

namespace KYR::Shape {
using Faces = std::vector<TopoDS_Face>;
using Edges = std::vector<TopoDS_Edge>;
using EdgeFaces = TopTools_IndexedDataMapOfShapeListOfShape; // a seam has its face twice

struct Changed {
    TopoDS_Shape shape;
    Handle(BRepTools_History) history; // from the faces, edges and vertices that were given
};

[[noreturn]] void fail(const char* why); // Standard_Failure

Faces faces_of(const TopoDS_Shape&); // turned as they are in the shape
Edges edges_of(const TopoDS_Shape&); // running as they do in the shape; without poles
EdgeFaces edge_faces(const Faces&);
bool is_open(const EdgeFaces&, const TopoDS_Shape& edge); // one face uses it, once

// Groups of faces that hang together, where the edges in `borders` do not connect.
std::vector<Faces> connected(const Faces&, const TopTools_MapOfShape& borders = {});

// One shell for each connected group, turned alike (the first face of a group wins). When all are closed they become
// solids. Several lie in a compound.
TopoDS_Shape body_of(const Faces&);
TopoDS_Shape sheet_of(const Faces&);                     // never a solid
std::vector<TopoDS_Shape> lumps_of(const TopoDS_Shape&); // what lies in its compounds

// The faces that the history made of these, turned as they were.
Faces images(const Handle(BRepTools_History) &, const Faces&);
template <class Map> void add_images(BRepTools_History& h, const TopoDS_Shape& old, Map& to) {
    if (h.IsRemoved(old)) return;
    const TopTools_ListOfShape& now = h.Modified(old);
    if (now.IsEmpty()) to.Add(old);
    for (const TopoDS_Shape& s : now) to.Add(s);
}
// A shape (solid, sheet, compound) with its faces as the history has them.
TopoDS_Shape rebuilt(const TopoDS_Shape&, const Handle(BRepTools_History) &);

template <class Shapes> TopoDS_Shape compound_of(const Shapes& shapes) {
    BRep_Builder build;
    TopoDS_Compound all;
    build.MakeCompound(all);
    for (const TopoDS_Shape& s : shapes) build.Add(all, s);
    return all;
}

double area_of(const TopoDS_Shape&);
double distance(const TopoDS_Shape&, const TopoDS_Shape&);
double length_of(const TopoDS_Edge&);
double size_of(const TopoDS_Shape&);                                         // diagonal of its box
gp_Vec normal_at(const TopoDS_Face&, const gp_Pnt2d& uv, gp_Pnt* = nullptr); // of the face, unit length; null at a pole
gp_Pnt2d uv_at(const TopoDS_Edge&, const TopoDS_Face&, double t);
// To test many points against one face: a flat face has no border in u and v, and works it out for each point anew.
TopoDS_Face with_border_in_uv(const TopoDS_Face&);
TopoDS_Shape outer_wire(const TopoDS_Face&);
gp_Pnt2d nearest_uv(const Handle(Geom_Surface) &, const gp_Pnt&);
gp_Pnt middle_of(const TopoDS_Edge&);
TopoDS_Face flat_face(const TopoDS_Shape& outline);          // fills a closed wire that lies in a plane
gp_Pnt inner_point(const TopoDS_Face&, gp_Pnt2d* = nullptr); // inside, off the border
} // namespace KYR::Shape
