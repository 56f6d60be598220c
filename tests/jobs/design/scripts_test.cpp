// What a script says and leaves in a workset is what it says and leaves in an ordinary assembly of the same panels.
#include "tests/jobs/design/workset.h"
#include <algorithm>
#include <map>
#include <regex>

namespace {
// Builds the same four panels into an ordinary assembly, frame.prt, and into a workset, hull.prt,
// runs the same scripts on both, and compares what they print. A test calls design() first, which
// makes the files, and then expect_the_same() with lists of calls. Each call names faces by panel
// and direction; faces() finds their identifiers in either file, script() puts them into the
// command and saves the result, and comparable() removes what may differ. The files keep the welds
// from call to call, so the order of the calls counts.
class Scripts : public Workset {
  protected:
    const std::vector<std::string> names{"plate", "web", "cover", "strake"};

    // The panels have no round sizes. Those that are named are made in inches.
    void make(const std::string& in_inches) const {
        step("plate", {block(146.85, 48.65, 293.7, 97.3, 0, 9.1)});
        step("web", {block(50.65, 53.35, 101.3, 6.7, 9.1, 52.2)});
        // The bar starts at z = 8, below the underside of the cover at 9.1, so that it cuts a hole
        // right through for the plug weld.
        step("cover",
             {without(block(223.4, 48.65, 140.6, 97.3, 9.1, 1.8), {bar({250, 50, 8}, {0, 0, 1}, {1, 0, 0}, 5.3, 4)})});
        step("strake", {block(146.85, 149.2, 293.7, 103.8, 0, 9.1)});
        // The name is looked for anywhere in the text, so an empty text makes no panel in inches,
        // and a new panel should not have a name that is part of another's.
        for (const std::string& name : names)
            seam("new " + name + ".step " + name + ".prt" + (in_inches.find(name) == in_inches.npos ? "" : " --inch"));
    }
    using Faces = std::map<std::string, std::string>;
    // Faces that look along x or aslant are left out, and asking for one with at() throws. A panel
    // that lies in two subsets keeps the occurrence that is listed last.
    Faces faces(const std::string& file) const { // "web/-y" is the one that looks there: "C2/C3/O2/F.1"
        const std::string shown = seam("show " + file).out;
        const std::regex component("component (\\S+) +\\S*/(\\w+)\\.prt"),
            face("(\\S+)(/O2/F\\.\\d+) +plane .* normal 0 (0 1|0 -1|1 0|-1 0)");
        const std::map<std::string, std::string> sides{{"0 1", "/z"}, {"0 -1", "/-z"}, {"1 0", "/y"}, {"-1 0", "/-y"}};
        Faces panels, out;
        // Components come first, since a face is kept only if its path is known here. The name
        // alone leads to the path of the body, "C2/C3/O2/", on which the names of edges are built.
        for (std::sregex_iterator i(shown.begin(), shown.end(), component), end; i != end; ++i)
            out[panels[(*i)[1]] = (*i)[2]] = (*i)[1].str() + "/O2/";
        for (std::sregex_iterator i(shown.begin(), shown.end(), face), end; i != end; ++i)
            if (panels.contains((*i)[1])) out[panels[(*i)[1]] + sides.at((*i)[3])] = (*i)[1].str() + (*i)[2].str();
        return out;
    }
    // An edge is written "cover:E(F.1|F.2)".
    std::string script(const std::string& call, const std::string& file, const Faces& faces) const {
        std::istringstream words(call);
        std::string name, command;
        words >> name;
        for (std::string word; words >> word;) {
            const std::size_t colon = word.find(':');
            // "cover:E(F.4|F.5)" becomes the path of the cover's body followed by "E(F.4|F.5)".
            // Other words stay as they are unless they name a face, as "plate/z" does.
            if (colon != word.npos) word = faces.at(word.substr(0, colon)) + word.substr(colon + 1);
            command += " '" + (faces.contains(word) ? faces.at(word) : word) + "'";
        }
        const Outcome o = seam("run " + in_tree("app/scripts/" + name) + ' ' + file + command + " -o " + file);
        EXPECT_EQ(o.status, 0) << call << ": " << o.err;
        return o.out;
    }
    // Welds have other names there, which may not count on, and may come in another order.
    static std::string comparable(std::string text) {
        // The replacements build on each other. "SPW1 SPW2" becomes "ID ID" and then "ID", so the
        // number of names in a row does not count; "C2/C3/O2/F.6" and "C3/O2/F.6" both become
        // "FACE/F.6". Spaces are joined before the one at the end of a line is removed.
        for (const auto& [pattern, instead] : {std::pair{R"((SPW|LOC|DAT)\d+|(Surface )?\w+_\d+)", "ID"},
                                               {"ID([ -]ID)+", "ID"},
                                               {R"((C\d+/)+O2)", "FACE"},
                                               {R"(\w+\.prt)", "PART"},
                                               {R"([ \t]+)", " "},
                                               {" \n", "\n"}})
            text = std::regex_replace(text, std::regex(pattern), instead);
        std::vector<std::string> lines;
        std::istringstream in(text);
        for (std::string line; std::getline(in, line);)
            if (line.find("Owning Part") == line.npos) lines.push_back(line + '\n');
        std::ranges::sort(lines);
        std::string out;
        for (const std::string& line : lines) out += line;
        return out;
    }
    // In subsets, a plus joins panels into one subset and a space begins the next: "plate+web
    // cover" makes two.
    void design(const std::string& in_inches, const std::string& subsets) const {
        make(in_inches);
        assembly("frame", names);
        seam("run " + in_tree("app/scripts/workset.js") + " hull " + subsets);
    }
    void expect_the_same(const std::vector<const char*>& calls, const std::string& file) const {
        // The identifiers are read once, before the first call, so a call must not change the
        // paths of the panels.
        const Faces here = faces(file), there = faces("frame.prt");
        for (const char* call : calls)
            EXPECT_EQ(comparable(script(call, file, here)), comparable(script(call, "frame.prt", there)))
                << call << " in " << file;
    }
    // The first fillet names its faces; the later one names none, and takes the T-joints that are
    // still without a weld. The fill lies on the free strip of the plate between the end of the
    // web at x = 101.3 and the cover, which begins at 223.4 - 140.6 / 2 = 153.1.
    const std::vector<const char*> make_welds{"fillet.js plate/z web/-y 6.1",
                                              "plug.js cover/z plate/z 1.1",
                                              "joints.js",
                                              "fillet.js 4.3",
                                              "spots.js 37.3",
                                              "bead.js cover/-z plate/z cover:E(F.4|F.5) 1.3",
                                              "surface.js plate/z 2.2 5.1 3.7,5,9.1 97.1,5,9.1",
                                              "fill.js plate/z 1.7 110,10,9.1 145,31.3,9.1",
                                              "groove.js plate/z strake/z v 5.1 60",
                                              "datum.js cover/z",
                                              "datum.js plate/z 121.7,80,9.1 XY"},
        tell{"information.js table", "information.js brief", "export.js -",     "label.js [ID]",
             "symbols.js",           "reconnect.js",         "advisor.js a.xml"},
        mirror{"mirror.js 0 53.35 0 0 1 0", "information.js"};
};
} // namespace

TEST_F(Scripts, SayTheSameInOneSubsetAndInThatAlone) {
    design("", "plate+web+cover+strake");
    expect_the_same(make_welds, "hull.prt");
    expect_the_same(tell, "hull.prt");
    // With one subset that holds the four panels, the subset alone has to tell as much as the
    // workset. The frame goes through these calls twice, once for each file.
    expect_the_same(tell, "hull_subset1.prt");
    expect_the_same(mirror, "hull.prt");
}
TEST_F(Scripts, SayTheSameOfWeldsThatWereMadeInASubsetAlone) {
    design("cover", "plate+web+cover+strake");
    // The first welds are made in the workset and the others in its subset, while the frame gets
    // them all in the same order.
    expect_the_same({"fillet.js plate/z web/-y 6.1", "groove.js plate/z strake/z v 5.1 60"}, "hull.prt");
    expect_the_same({"fillet.js plate/z web/y 5.3", "plug.js cover/z plate/z 1.1", "spots.js 37.3", "joints.js"},
                    "hull_subset1.prt");
    expect_the_same(tell, "hull.prt");
    expect_the_same(tell, "hull_subset1.prt");
    seam("run " + in_tree("app/scripts/export.js") + " hull.prt spots.csv spots");
    // The spots of the table are still in the workset, so their identifiers must be refused.
    const Outcome again = seam("run " + in_tree("app/scripts/import.js") + " hull.prt spots.csv --yes");
    EXPECT_NE(again.err.find("has identifiers of the file already"), std::string::npos) << again.err;
}
TEST_F(Scripts, SayTheSameInSeveralSubsetsThatShareAPanel) {
    // The plate is in the first two subsets but once in the frame, and must not be counted twice.
    // No subset has the four panels, so none is compared alone.
    design("", "plate+web plate+cover strake");
    expect_the_same(make_welds, "hull.prt");
    expect_the_same(tell, "hull.prt");
    expect_the_same(mirror, "hull.prt");
}
TEST_F(Scripts, SayTheSameWithPanelsInInches) {
    design("web cover", "plate+web cover strake");
    expect_the_same(make_welds, "hull.prt");
    expect_the_same(tell, "hull.prt");
    expect_the_same(mirror, "hull.prt");
}
TEST_F(Scripts, WeldABevelledJointOfTwoSubsets) {
    design("", "plate web");
    for (const std::string file : {"hull.prt", "frame.prt"}) {
        script("joints.js", file, {});
        // The matches point into this string, so it has to outlive them. The frame has joints of
        // the other panels too, and the pattern picks the one of plate and web.
        const std::string shown = seam("show " + file).out;
        std::smatch joint;
        ASSERT_TRUE(
            std::regex_search(shown, joint, std::regex("ID (\\S+)  connected: (web, plate|plate, web)  curves")));
        script("bevel.js " + joint[1].str() + " 45 2.1 0", file, {});
        const std::string welded = script("groove.js " + joint[1].str(), file, {});
        EXPECT_TRUE(welded.starts_with("welded ")) << file << welded;
        // This goes past script(), which expects success: a joint that is welded must not be
        // bevelled again, and the message should name the script that removes the weld.
        const Outcome again =
            seam("run " + in_tree("app/scripts/bevel.js") + " " + file + " " + joint[1].str() + " 40 1.7 0");
        EXPECT_NE(again.err.find("/delete.js " + file), std::string::npos) << again.err << "it is welded";
        EXPECT_TRUE(script("delete.js " + joint[1].str(), file, {}).find("deleted") != std::string::npos) << file;
    }
}
