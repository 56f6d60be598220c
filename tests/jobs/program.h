// Runs the program as a user does, in an empty folder of the test's own.
#pragma once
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

struct Outcome {
    int status = -1;
    std::string out, err;
};

class Program : public testing::Test {
  protected:
    const TemporaryFolder dir;
    const std::string tee = in_tree("app/example/tee.step"); // two plates, standing on each other

    Outcome seam(const std::string& arguments) const {
        Outcome o;
        const std::string command = "cd " + dir.string() + " && " + in_build("seam") + " " + arguments + " 2>err";
        std::FILE* pipe = popen(command.c_str(), "r");
        std::array<char, 4096> block;
        for (std::size_t n; (n = std::fread(block.data(), 1, block.size(), pipe)) > 0;) o.out.append(block.data(), n);
        const int status = pclose(pipe);
        o.status = WIFEXITED(status) ? WEXITSTATUS(status) : -1;
        o.err = read("err");
        return o;
    }
    std::string read(const std::string& name) const {
        std::ostringstream text;
        text << std::ifstream(dir / name).rdbuf();
        return text.str();
    }
    std::string basics() const { return read(in_tree("tests/jobs/steps.js")); } // what the scripts of all jobs share
    void write(const std::string& name, const std::string& text) const { std::ofstream(dir / name) << text; }
};
