// Parts for beads and fills, and jobs on them. Lengths in millimetres.
#pragma once
#include "host/kernel/exchange.h"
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

    void part(const std::string& name, const BV_list& bodies, const std::string& options = "") const {
        BV_STEP_write(dir / "plates.step", {{{name, bodies, {}, name}}, {0}, 0.001});
        BV_ENTITY_delete(bodies);
        std::filesystem::remove(dir / (name + ".prt"));
        const Outcome o = seam("new plates.step " + name + ".prt " + options);
        ASSERT_EQ(o.status, 0) << o.err;
    }
    void lap_assembly() const {
        part("lower", {lower()});
        part("upper", {upper()});
        write("frame.js", R"(
            var frame = QVOpen.PartCollection.Create("frame.prt", QVOpen.Part.Units.Millimeters);
            ["lower", "upper"].forEach(function (name) {
                QVOpen.Assemblies.ComponentAssembly(frame).AddComponent(
                    name + ".prt", name, {X: 0, Y: 0, Z: 0}, {X: 1, Y: 0, Z: 0}, {X: 0, Y: 1, Z: 0});
            });
            frame.Save();)");
        ASSERT_EQ(seam("run frame.js").err, "");
    }
    std::string prelude() const { return read(in_tree("tests/jobs/adhesive/prelude.js")); }
    // The script prints what is wrong. Its result is out.prt, and its journal must give the same.
    void job(const std::string& name, const std::string& script) const {
        EXPECT_EQ(run(name + ".prt", prelude() + "var plates = part.GetBodies();\n" + script), "");
    }
};
