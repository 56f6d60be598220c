// A plate with a web standing on it, a cover lying on it and a strake beside it, in the subsets of a workset.
#pragma once
#include "tests/jobs/plugslot/shop.h"

class Workset : public Shop {
  protected:
    void panels(const std::string& options = "") const {
        part("plate", {block(150, 50, 300, 100, 0, 10)}, options);
        part("web", {block(50, 55, 100, 10, 10, 50)}, options);
    }
    void workset(const std::string& subsets) const {
        const Outcome o = seam("run " + in_tree("app/scripts/workset.js") + " hull " + subsets);
        ASSERT_EQ(o.status, 0) << o.err;
    }
    void tee_in_two_subsets() const {
        panels();
        workset("plate web");
    }
    void all_panels() const {
        panels();
        part("cover", {without(block(225, 50, 150, 100, 10, 2), {bar({250, 50, 9}, {0, 0, 1}, {1, 0, 0}, 5, 4)})});
        part("strake", {block(150, 150, 300, 100, 0, 10)});
        workset("plate+cover+strake+web");
    }
    // Gives what the script printed, and saves the part.
    std::string job(const std::string& script, const std::string& file = "hull.prt",
                    const std::string& options = "") const {
        write("job.js", read(in_tree("tests/jobs/design/steps.js")) + script);
        const Outcome o = seam("run job.js " + file + " -o " + file + ' ' + options);
        return o.out + o.err;
    }
};
