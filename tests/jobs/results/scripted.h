// Runs a script on a part, then its journal on the same part, and expects the two to leave the same.
#pragma once
#include "tests/jobs/program.h"

class Scripted : public Program {
  protected:
    // Gives what the script printed; its result is out.prt.
    std::string run(const std::string& part, const std::string& script) const {
        write("script.js", basics() + script);
        const Outcome o = seam("run script.js " + part + " -o out.prt --journal journal.js");
        EXPECT_EQ(o.status, 0) << o.err;
        const Outcome again = seam("run journal.js " + part + " -o again.prt --journal again.js");
        EXPECT_EQ(again.status, 0) << again.err << read("journal.js");
        EXPECT_EQ(read("again.js"), read("journal.js"));
        EXPECT_EQ(listing("again.prt"), listing("out.prt"));
        return o.out;
    }
    void keep_as(const std::string& name) const { // what the last script has left
        std::filesystem::copy(dir / "out.prt", dir / (name + ".prt"),
                              std::filesystem::copy_options::overwrite_existing);
    }
    std::string listing(const std::string& part) const { // without the name of the file
        const std::string all = seam("show " + part).out;
        return all.substr(std::min(all.find('\n'), all.size()));
    }
    void weld_the_tee(const std::string& options = "", const std::string& leg = "5") const {
        seam("new " + tee + " tee.prt " + options);
        seam("run " + in_tree("app/scripts/fillet.js") + " tee.prt O2/F.6 O3/F.4 " + leg + " -o tee.prt");
    }
};
