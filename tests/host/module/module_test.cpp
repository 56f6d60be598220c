// Modules are loaded, used and unloaded without a trace, and loaded again.
#include "host/geometry/objects.h"
#include "host/om/object.h"
#include "host/om/undo.h"
#include "host/part/attribute.h"
#include "host/part/part.h"
#include "host/system/error.h"
#include "host/system/library.h"
#include "module/probe.h"
#include "tests/code_of.h"
#include "tests/places.h"
#include <gtest/gtest.h>
#include <set>
#include <unistd.h>

using KYR::OM::Class;
using KYR::System::GetInterface;
namespace fs = std::filesystem;

// The names are copied, so a set can still be compared after the module and its classes are gone.
static std::set<std::string> class_names() {
    std::set<std::string> names;
    for (const Class* c : Class::all()) names.insert(c->name);
    return names;
}

TEST(Module, LeavesNothingBehindAndFindsItsObjectsWhenLoadedAgain) {
    // The process number keeps runs at the same time out of each other's file.
    const fs::path file = fs::temp_directory_path() / ("seam_module_" + std::to_string(getpid()) + ".prt");
    const std::string library = fs::path(in_build("libhost_module_tests_module.so")).stem();
    const auto before = class_names();
    std::string log;
    ERROR_set_observer([&](std::string_view text) { log += text; });
    for (const bool first : {true, false}) {
        {
            // The module lives until the inner block ends, so the checks after the block see the
            // host without it.
            const LDR_Module module(in_build("libhost_module_tests_module.so"));
            Probe* const probe = GetInterface<Probe>(library);
            ASSERT_TRUE(probe);
            // The counter starts at 0 with each loading, and the initializer that throws must not
            // keep the counting one from running.
            EXPECT_EQ(probe->ask_initializations(), 1);
            EXPECT_EQ(code_of([&] { probe->fail(); }), 3630026);
            // The second round makes no object: the one it finds must come from the file that the
            // first round saved.
            const tag_t part = first ? PART_create(file, 0) : PART_load(file);
            const Class& weld = *Class::of_name("probe::Weld");
            UNDO_KY_set_mark();
            if (first) KYR::OM::create(weld, part);
            EXPECT_EQ(KYR::OM::objects_of(part, weld).size(), 1u);
            PART_save(part);
            PART_close(part);
        }
        EXPECT_EQ(class_names(), before);
        EXPECT_FALSE(GetInterface<Probe>(library));
        // With the class gone, the part is refused rather than opened without its object.
        EXPECT_EQ(code_of([&] { PART_load(file); }), 203);
    }
    EXPECT_NE(log.find("no preferences"), std::string::npos) << log; // and the module worked in spite of it
    ERROR_set_observer({});                                          // the log ends with this test
    fs::remove(file);
}

TEST(Module, TheHostGoesOnWhenSeamIsUnloadedAndLoadsItAgain) {
    const auto before = class_names();
    for (int i = 0; i < 2; ++i) {
        { const LDR_Module seam(KYR::System::LocateLibrary("libseam")); }
        EXPECT_EQ(class_names(), before);
        // Parts, points and attributes must work after the unloading, and the second round shows
        // that this holds again after another load.
        const tag_t part = PART_create(fs::temp_directory_path() / "seam_unloaded.prt", 0),
                    point = ES_create_point_in_part(part, {1, 2, 3});
        KYR::Attr::SetUserAttribute(point, "ID", "P1");
        KYR::Attr::RemoveUserAttribute(point, "ID", KYR::Attr::Type::string);
        PART_close(part);
    }
    // A library that cannot be found is reported by an exception with a code of its own.
    EXPECT_EQ(code_of([] { LDR_Module("libnone.so"); }), 3065080);
}
