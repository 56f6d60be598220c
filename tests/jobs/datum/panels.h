// The panels that datums and patterns are tried on, as part files. Sizes in millimetres.
#pragma once
#include "host/kernel/exchange.h"
#include "host/kernel/occ.h"
#include "tests/jobs/results/scripted.h"
#include <BRepAlgoAPI_Cut.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepPrimAPI_MakeBox.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <GC_MakeArcOfCircle.hxx>
#include <TopoDS_Wire.hxx>

namespace panels {
// Shapes are built in metres: mm(200, 100, 2) is (0.2, 0.1, 0.002).
inline gp_Pnt mm(double x, double y, double z) { return {x * 1e-3, y * 1e-3, z * 1e-3}; }
inline TopoDS_Edge line(const gp_Pnt& a, const gp_Pnt& b) { return BRepBuilderAPI_MakeEdge(a, b); }
// The point between the ends decides which way the arc bulges. The three must not lie on one line,
// or there is no circle and Value() throws.
inline TopoDS_Edge arc(const gp_Pnt& a, const gp_Pnt& on, const gp_Pnt& b) {
    return BRepBuilderAPI_MakeEdge(GC_MakeArcOfCircle(a, on, b).Value());
}
inline TopoDS_Shape box(const gp_Pnt& low, const gp_Pnt& high) { return BRepPrimAPI_MakeBox(low, high); }
// The base is a point already in metres, while radius and height are still millimetres. The
// cylinder rises from the base along +z.
inline TopoDS_Shape disc(const gp_Pnt& base, double radius, double height) {
    return BRepPrimAPI_MakeCylinder(gp_Ax2(base, gp::DZ()), radius * 1e-3, height * 1e-3);
}

// 200 x 100, z from 0 to 2. At y = 50 it has a hole at x = 40, a square hole at 100 and a slot round 145 and 155.
inline TopoDS_Shape plate(double hole = 5) {
    const TopoDS_Wire slot = BRepBuilderAPI_MakeWire(
        line(mm(145, 45, -1), mm(155, 45, -1)), arc(mm(155, 45, -1), mm(160, 50, -1), mm(155, 55, -1)),
        line(mm(155, 55, -1), mm(145, 55, -1)), arc(mm(145, 55, -1), mm(140, 50, -1), mm(145, 45, -1)));
    TopoDS_Shape shape = box(mm(0, 0, 0), mm(200, 100, 2));
    // Each tool reaches from z = -1 to 3, beyond both faces of the plate.
    for (const TopoDS_Shape& tool :
         {disc(mm(40, 50, -1), hole, 4), box(mm(96, 46, -1), mm(104, 54, 3)),
          TopoDS_Shape(BRepPrimAPI_MakePrism(BRepBuilderAPI_MakeFace(slot), gp_Vec(0, 0, 0.004)))})
        shape = BRepAlgoAPI_Cut(shape, tool).Shape();
    return shape;
}
} // namespace panels

class OnPanels : public Scripted {
  protected:
    // The part has the name as its number.
    void panel(const std::string& name, const TopoDS_Shape& shape, const std::string& options = "") const {
        part(name, {occ_new_body(shape)}, options);
    }
    // One product of an assembly, with a single body and the place it takes there.
    struct Component {
        std::string name;
        TopoDS_Shape shape;
        Matrix4 placement{}; // in metres
    };
    void assembly(const std::string& name, const std::vector<Component>& components) const {
        BV_model model{{{name, {}, {}}}, {0}, 0.001};
        for (const Component& c : components) {
            // The index is taken before the product is added, so the first component points to
            // product 1. Product 0 is the assembly itself and has no bodies.
            model.products[0].components.push_back({static_cast<int>(model.products.size()), c.placement, {}});
            model.products.push_back({c.name, {occ_new_body(c.shape)}, {}});
        }
        BV_STEP_write(dir / (name + ".step"), model);
        // The bodies are deleted once the STEP file is written, and ahead of the ASSERT, which
        // would return early on failure.
        for (const BV_product& p : model.products) BV_ENTITY_delete(p.bodies);
        ASSERT_EQ(seam("new " + name + ".step " + name + ".prt").status, 0);
    }
    std::string steps() const { return read(in_tree("tests/jobs/datum/steps.js")); }
    // The helpers in steps.js go in front of every script, so scripts can call them without
    // defining them.
    std::string job(const std::string& part, const std::string& script) const { return run(part, steps() + script); }
    // Goes on with what the last job left.
    std::string next(const std::string& script) const {
        // The output has to get its new name before job opens last.prt.
        keep_as("last");
        return job("last.prt", script);
    }
};
