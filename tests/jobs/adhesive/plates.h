// Parts for beads and fills, and jobs on them. Lengths in millimetres.
#pragma once
#include "host/kernel/modify.h"
#include "tests/jobs/results/scripted.h"

class Adhesive : public Scripted {
  protected:
    static BV_ENTITY_t block(Point3 lo, Point3 hi) {
        lo = lo * 1e-3, hi = hi * 1e-3;
        return BV_BODY_create_solid_block({(lo.x + hi.x) / 2, (lo.y + hi.y) / 2, lo.z}, {0, 0, 1}, {1, 0, 0},
                                          hi.x - lo.x, hi.y - lo.y, hi.z - lo.z);
    }
    // The two plates of a lap: they overlap for y from 40 to 60, between z = 0 and z = 3.
    static BV_ENTITY_t lower() { return block({0, 0, -2}, {200, 60, 0}); }
    static BV_ENTITY_t upper() { return block({0, 40, 3}, {200, 100, 5}); }

    void lap_assembly() const {
        part("lower", {lower()});
        part("upper", {upper()});
        assembly("frame", {"lower", "upper"});
    }
    std::string prelude() const { return read(in_tree("tests/jobs/adhesive/prelude.js")); }
    // The script prints what is wrong. Its result is out.prt, and its journal must give the same.
    void job(const std::string& name, const std::string& script) const {
        EXPECT_EQ(run(name + ".prt", prelude() + "var plates = part.GetBodies();\n" + script), "");
    }
};
