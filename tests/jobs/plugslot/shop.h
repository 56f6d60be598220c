// Plates and tubes in millimetres, written to STEP files, and scripts that find their faces by a point.
#pragma once
#include "host/kernel/modify.h"
#include "tests/jobs/results/scripted.h"

// Builds solids for tests and supplies script functions that inspect the parts made from them.
// block and bar take sizes in millimetres and scale them by mm, so 20 becomes 0.02, while
// direction vectors pass through unscaled. Their solids can go to without, as the body or as
// cutting tools. The script text in tools relies on part and features being defined wherever it
// runs.
class Shop : public Scripted {
  protected:
    static constexpr double mm = 1e-3;
    static BV_ENTITY_t block(double x, double y, double length, double width, double z, double height) {
        return BV_BODY_create_solid_block(Point3{x, y, z} * mm, {0, 0, 1}, {1, 0, 0}, length * mm, width * mm,
                                          height * mm);
    }
    static BV_ENTITY_t bar(const Point3& from, const Vector3& axis, const Vector3& seam, double radius, double length) {
        return BV_BODY_create_solid_cyl(from * mm, axis, seam, radius * mm, length * mm);
    }
    // Cuts the tools out one after another and returns the handle it was given; an empty list
    // leaves the body untouched.
    static BV_ENTITY_t without(BV_ENTITY_t body, const BV_list& tools) {
        for (const BV_ENTITY_t tool : tools) BV_BODY_boolean_2(body, tool, {.function = BV_subtract});
        return body;
    }

    // level wants both ends of a face's box within 1e-3 of z, which drops upright faces. largest
    // counts from zero: n = 1 is the second largest.
    static constexpr char tools[] = R"(
        var manager = QVOpen.Weld.WeldManager(part);
        function near(a, b) { return Math.abs(a - b) < 1e-3; }
        function level(body, z) { // its flat faces at this height
            return body.GetFaces().filter(function (f) { var b = f.GetBox(); return near(b.Min.Z, z) && near(b.Max.Z, z); });
        }
        function largest(body, n) { return body.GetFaces().sort(function (a, b) { return b.GetArea() - a.GetArea(); })[n || 0]; }
        function bodiesBelow(p) {
            return (p.GetChildren ? p.GetChildren() : p.GetComponents()).reduce(function (all, c) {
                return all.concat(c.GetBodies(), bodiesBelow(c));
            }, []);
        }
        function told(o) { return [].slice.call(arguments, 1).map(function (t) { return String(o.GetUserAttribute(t)); }).join(" "); }
        function count() { return [features().GetContents(), part.GetBodies(), part.GetCurves(), part.GetPoints()].map(function (l) { return l.length; }).join(); }
    )";
};
