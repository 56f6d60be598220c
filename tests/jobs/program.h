// Runs the program as a user does, in an empty folder of the test's own.
#pragma once
#include "host/kernel/exchange.h"
#include "tests/folder.h"
#include "tests/places.h"
#include <array>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <sstream>
#include <string>
#include <sys/wait.h>

// Runs shell commands in a test's temporary folder and hands back their exit status, standard
// output and standard error. A test puts its input there with write, step, part or assembly, calls
// seam, which goes through in_shell, and looks at the text or at the files left behind. One call
// hands on to the next only through those files, and err is overwritten by each command.
struct Outcome {
    int status = -1;
    std::string out, err;
};

class Program : public testing::Test {
  protected:
    const TemporaryFolder dir;
    const std::string tee = in_tree("app/example/tee.step"); // two plates, standing on each other

    Outcome seam(const std::string& arguments) const { return in_shell(in_build("seam") + " " + arguments); }
    Outcome in_shell(const std::string& command) const {
        Outcome o;
        // popen gives one stream, so standard error goes to a file in the same folder. The
        // redirection stands last: a command that ends in # turns it into a comment and can send
        // both streams to out.
        std::FILE* pipe = popen(("cd " + dir.string() + " && " + command + " 2>err").c_str(), "r");
        std::array<char, 4096> block;
        for (std::size_t n; (n = std::fread(block.data(), 1, block.size(), pipe)) > 0;) o.out.append(block.data(), n);
        const int status = pclose(pipe);
        // A shell that a signal ended has no exit status; -1 lies outside 0 to 255 and so matches
        // no expected one.
        o.status = WIFEXITED(status) ? WEXITSTATUS(status) : -1;
        o.err = read("err");
        return o;
    }
    // A file that is missing reads as an empty string, the same as an empty one.
    std::string read(const std::string& name) const {
        std::ostringstream text;
        text << std::ifstream(dir / name).rdbuf();
        return text.str();
    }
    std::string basics() const { return read(in_tree("tests/jobs/steps.js")); } // what the scripts of all jobs share
    // Runs the commands that a script has named. Answers which: "fillet.js O2/F.6 O3/F.4 5".
    std::vector<std::string> follow_commands(const std::string& told) const {
        std::vector<std::string> out;
        std::istringstream lines(told);
        const std::string program = "  " + in_build("seam") + ' ', scripts = "run " + in_tree("app/scripts/");
        for (std::string line; std::getline(lines, line);) {
            if (!line.starts_with(program + scripts)) continue;
            const std::string command = line.substr(program.size());
            const Outcome o = seam(command);
            const std::string script = command.substr(scripts.size());
            EXPECT_TRUE(o.out.starts_with(script.starts_with("delete.js") ? "deleted " : "welded "))
                << command << o.err;
            // From "fillet.js a.prt O2/F.6 5 -o b.prt", file is 9 and words is 15, the blanks on
            // both sides of the part's name. What is kept is "fillet.js" and " O2/F.6 5"; without
            // " -o " the rest of the line is kept.
            const auto file = script.find(' '), words = script.find(' ', file + 1);
            out.push_back(script.substr(0, file) + script.substr(words, script.find(" -o ") - words));
        }
        return out;
    }
    static std::string example_script(const std::string& name) { // as the end of another one
        return "\nQVOpen.include('" + in_tree("app/scripts/" + name) + "');\n";
    }
    void write(const std::string& name, const std::string& text) const { std::ofstream(dir / name) << text; }

    void step(const std::string& name, const BV_list& bodies) const { // NAME.step
        BV_STEP_write(dir / (name + ".step"), {{{name, bodies, {}}}, {0}, 0.001});
    }
    void part(const std::string& name, const BV_list& bodies, const std::string& options = "") const { // NAME.prt
        step(name, bodies);
        // The command new refuses to replace a part, so one of an earlier call has to go first.
        std::filesystem::remove(dir / (name + ".prt"));
        const Outcome o = seam("new " + name + ".step " + name + ".prt " + options);
        ASSERT_EQ(o.status, 0) << o.err;
    }
    // Of parts in millimetres, each of which lies where its own coordinates say.
    void assembly(const std::string& name, const std::vector<std::string>& components) const {
        std::string script = "var p = QVOpen.PartCollection.Create('" + name + ".prt', QVOpen.Part.Units.Millimeters);";
        for (const std::string& c : components)
            script += "QVOpen.Assemblies.ComponentAssembly(p).AddComponent('" + c + ".prt', '" + c +
                      "', {X: 0, Y: 0, Z: 0}, {X: 1, Y: 0, Z: 0}, {X: 0, Y: 1, Z: 0});";
        write("assemble.js", script + "p.Save();");
        const Outcome o = seam("run assemble.js");
        ASSERT_EQ(o.status, 0) << o.err;
    }
};
// A failure evaluates text a second time for the message, so pass a string and not a call that
// runs the program.
#define EXPECT_HOLDS(text, piece) EXPECT_NE(std::string(text).find(piece), std::string::npos) << (text)
