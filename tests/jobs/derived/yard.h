// Parts and assemblies for derived welds. Lengths in millimetres.
#pragma once
#include "tests/jobs/adhesive/plates.h"

class Derived : public Adhesive {
  protected:
    std::string steps() const { return read(in_tree("tests/jobs/derived/steps.js")); }
    void job(const std::string& name, const std::string& script) const { Adhesive::job(name, steps() + script); }
    void on_the_tee(const std::string& script) const { // the fillet lies at y = 44
        weld_the_tee();
        job("tee", "var weld = named('SPW1'), base = plates[0], web = plates[1];" + script);
    }
    static BV_ENTITY_t bar(const Point3& foot, double diameter, double height) {
        return BV_BODY_create_solid_cyl(foot * 1e-3, {0, 0, 1}, {1, 0, 0}, diameter / 2e3, height * 1e-3);
    }
    // Legs along y and z from the corner, and the length along x.
    static BV_ENTITY_t prism(const Point3& corner, double leg, double length) {
        const BV_ENTITY_t body = block(corner, corner + Vector3{length, leg, leg});
        const double side = 4e-3 * std::max(leg, length);
        const Point3 on_slope = (corner + Vector3{length / 2, leg / 2, leg / 2}) * 1e-3;
        BV_BODY_boolean_2(body,
                          BV_BODY_create_solid_block(on_slope, {0, M_SQRT1_2, M_SQRT1_2}, {1, 0, 0}, side, side, side),
                          {.function = BV_subtract});
        return body;
    }
};
