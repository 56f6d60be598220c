// A part with a plate in it, and the toy module loaded.
#pragma once
#include "host/jam/identifier.h"
#include "host/jam/manager.h"
#include "host/jam/script.h"
#include "host/kernel/primitives.h"
#include "host/kernel/topology.h"
#include "host/part/body.h"
#include "host/part/context.h"
#include "host/part/part.h"
#include "host/system/library.h"
#include "tests/folder.h"
#include "tests/places.h"
#include <filesystem>
#include <gtest/gtest.h>
#include <sstream>
#include <sys/wait.h>

namespace test {
using namespace KYR;
using JAM::ScriptError;

// Gives each test a part with a plate in it, made in a temporary folder, and the toy module loaded
// from the build tree. The module is a member and so is loaded before SetUp makes the part. The
// static helpers run a script and hand back its printed lines, its error text or its journal.
struct Automation : testing::Test {
    const TemporaryFolder dir;
    // Held by pointer so that a test can unload the module and load it again.
    std::unique_ptr<LDR_Module> module = std::make_unique<LDR_Module>(in_build("libhost_jam_tests_module.so"));
    tag_t part = 0, body = 0;

    void SetUp() override { make_part("plate.prt", 0); }

    // Replaces part and body, so a test that still needs the earlier tags must keep them first.
    void make_part(const char* file, int units) {
        part = PART_create(dir / file, units);
        CONTEXT_set_root_part_quiet(part);
        body = BREF::create(part, BV_BODY_create_solid_block({}, {0, 0, 1}, {1, 0, 0}, 0.1, 0.05, 0.01)).ask_tag();
    }

    // What the script prints, a line each.
    static std::string run(const std::string& source, JAM::ScriptOptions options = {}) {
        std::string out;
        options.print = [&](std::string_view line) { (out += line) += '\n'; };
        JAM::run_script(source, "weld.js", options);
        return out;
    }
    // An empty result means that the script ran through; only ScriptError is caught.
    static std::string failure(const std::string& source, const JAM::ScriptOptions& options = {}) {
        try {
            run(source, options);
        } catch (const ScriptError& e) { return e.what(); }
        return "";
    }
    static std::string journal(const std::string& source) {
        std::ostringstream out;
        JAM::journal_start(out);
        run(source);
        JAM::journal_stop();
        return out.str();
    }
    // The caller must give the function's exact C type, as the cast checks nothing.
    template <class F> F* exported(const char* name) const { return reinterpret_cast<F*>(module->symbol(name)); }
};
} // namespace test
