// Assemblies of sheets, one component each, and what scripts that weld them have in common. Millimetres.
#pragma once
#include "host/kernel/exchange.h"
#include "host/kernel/modify.h"
#include "host/kernel/primitives.h"
#include "tests/jobs/results/scripted.h"
#include "tests/shapes/shapes.h"

using shapes::box;
inline BV_ENTITY_t rod(const Point3& base, double radius, double height) { // along Z
    return BV_BODY_create_solid_cyl(base * 1e-3, {0, 0, 1}, {1, 0, 0}, radius * 1e-3, height * 1e-3);
}
inline BV_ENTITY_t without(BV_ENTITY_t body, BV_ENTITY_t tool) {
    BV_BODY_boolean_2(body, tool, {.function = BV_subtract});
    return body;
}
// The lap: they overlap from y = 0 to 20.
inline BV_ENTITY_t upper() { return box({0, 0, 2}, {480, 80, 4}); }
inline BV_ENTITY_t lower() { return box({0, -60, 0}, {480, 20, 2}); }

class Sheets : public Scripted {
  protected:
    // As lap.prt; the parts are numbered S1, S2, ...
    void assemble(const BV_list& sheets, const std::string& options = "") const {
        BV_model model{{{"lap", {}, {}}}, {0}, 0.001};
        for (const BV_ENTITY_t sheet : sheets) {
            model.products[0].components.push_back({static_cast<int>(model.products.size()), {}, {}});
            model.products.push_back({'S' + std::to_string(model.products.size()), {sheet}, {}});
        }
        for (const auto& file : std::filesystem::directory_iterator(dir.string()))
            if (file.path().extension() == ".prt") std::filesystem::remove(file);
        BV_STEP_write(dir / "lap.step", model);
        BV_ENTITY_delete(sheets);
        const Outcome o = seam("new lap.step lap.prt " + options);
        ASSERT_EQ(o.status, 0) << o.err;
    }
    int do_as_told(const std::string& by_a_script) const { // gives the number of commands that it has printed
        const std::string program = "  " + in_build("seam") + ' ';
        std::istringstream lines(by_a_script);
        int commands = 0;
        for (std::string line; std::getline(lines, line);)
            if (line.starts_with(program)) {
                EXPECT_EQ(seam(line.substr(program.size())).status, 0) << line;
                ++commands;
            }
        return commands;
    }
    std::string weld(const std::string& script, const std::string& part = "lap.prt") const {
        return run(part, read(in_tree("tests/jobs/point/steps.js")) + script);
    }
    std::string go_on(const std::string& script) const { // with what the last script has left
        keep_as("before");
        return weld(script, "before.prt");
    }
};
