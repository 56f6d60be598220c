// Runs the example scripts of the report, the export and the import on the tee of the example.
#pragma once
#include "tests/jobs/datum/panels.h"

class Desk : public OnPanels {
  protected:
    Outcome example(const std::string& script, const std::string& arguments) const {
        return seam("run " + in_tree("app/scripts/" + script + ".js") + " " + arguments);
    }
    std::string exported(const std::string& part, const std::string& file, const std::string& lines = "") const {
        write("template", lines);
        const Outcome o = example("export", part + " " + file + (lines.empty() ? "" : " template"));
        EXPECT_EQ(o.status, 0) << o.err;
        return file == "-" ? o.out : read(file);
    }
};
