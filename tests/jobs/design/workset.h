// A plate with a web standing on it, a cover lying on it and a strake beside it, in the subsets of a workset.
#pragma once
#include "tests/jobs/plugslot/shop.h"

class Workset : public Shop {
  protected:
    void panels() const {
        step("plate", {block(150, 50, 300, 100, 0, 10)});
        step("web", {block(50, 55, 100, 10, 10, 50)});
    }
    // Makes the parts of the panels and runs the example script on them, in one run of the program.
    void workset(const std::string& subsets, const std::string& units = "Millimeters") const {
        write("setup.js", R"(args.slice(1).join("+").split("+").forEach(function (name, i, all) {
            if (all.indexOf(name) < i) return;
            var panel = QVOpen.PartCollection.Create(name + ".prt", QVOpen.Part.Units.)" +
                              units + R"();
            QVOpen.PlateCollection(panel).Import(name + ".step");
            panel.GetBodies()[0].SetUserAttribute("Panel", name);
            panel.GetBodies()[0].GetFaces().forEach(function (f) {
                var c = f.GetCentroid();
                if (Math.abs(name == "web" ? c.Y - 50 : c.Z - 10) < 1e-6) f.SetUserAttribute("MOLD_FACE", "YES");
            });
            panel.Save();
        });)" + read(in_tree("app/scripts/workset.js")));
        const Outcome o = seam("run setup.js hull " + subsets);
        ASSERT_EQ(o.status, 0) << o.err;
    }
    void tee_in_two_subsets() const {
        panels();
        workset("plate web");
    }
    void all_panels(const std::string& subsets = "plate+cover+strake+web",
                    const std::string& units = "Millimeters") const {
        panels();
        step("cover", {without(block(225, 50, 150, 100, 10, 2), {bar({250, 50, 9}, {0, 0, 1}, {1, 0, 0}, 5, 4)})});
        step("strake", {block(150, 150, 300, 100, 0, 10)});
        workset(subsets, units);
    }
    // Gives what the script printed, and saves the part.
    std::string job(const std::string& script, const std::string& file = "hull.prt",
                    const std::string& options = "") const {
        write("job.js", basics() + read(in_tree("tests/jobs/design/steps.js")) + script);
        const Outcome o = seam("run job.js " + file + " -o " + file + ' ' + options);
        return o.status ? o.out + o.err : o.out;
    }
};
