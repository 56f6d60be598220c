// What scripts find of the module's names.
#include "host/jam/script.h"
#include "host/system/library.h"
#include <gtest/gtest.h>

TEST(WeldNames, SharedEnumerationsKeepTheirNumbers) {
    const LDR_Module module(KYR::System::LocateLibrary("libseam"));
    std::string out;
    const KYR::JAM::ScriptOptions options{.print = [&](std::string_view line) { out += line; }};
    KYR::JAM::run_script(R"(
        var w = QVOpen.Weld, names = [];
        for (var n in w) if (typeof w[n] === "object") names.push(n);
        print(names.length, w.WeldOverlapStatus.Invalid, w.WeldOverlapStatus.NonCreation, JSON.stringify(w.WeldAttribType),
              w.WeldFeatureSetType.BiwMeasurementCustomer3, w.WeldAdvisorCheckerType.Number, w.WeldFacesetIndex.Forth);)",
                         "names.js", options);
    EXPECT_EQ(out, R"(31 -1 1 {"Integer":1,"Real":2,"Null":4,"String":5} 26 14 3)");
}
