// What scripts find of the module's names.
#include "host/jam/script.h"
#include "host/system/library.h"
#include <gtest/gtest.h>

static std::string printed(const std::string& script) {
    const LDR_Module module(KYR::System::LocateLibrary("libseam"));
    std::string out;
    const KYR::JAM::ScriptOptions options{.print = [&](std::string_view line) { out += line; }};
    KYR::JAM::run_script(script, "names.js", options);
    return out;
}

TEST(WeldNames, SharedEnumerationsKeepTheirNumbers) {
    EXPECT_EQ(printed(R"(
        var w = QVOpen.Weld, names = [];
        for (var n in w) if (typeof w[n] === "object" && typeof w[n][Object.keys(w[n])[0]] === "number") names.push(n);
        print(names.length, w.WeldOverlapStatus.Invalid, w.WeldOverlapStatus.NonCreation, JSON.stringify(w.WeldAttribType),
              w.WeldFeatureSetType.BiwMeasurementCustomer3, w.WeldAdvisorCheckerType.Number, w.WeldFacesetIndex.Forth);)"),
              R"(31 -1 1 {"Integer":1,"Real":2,"Null":4,"String":5} 26 14 3)");
}

// These come from the table of kinds, and journals have them by their names.
TEST(WeldNames, KindsKeepTheirNumbers) {
    EXPECT_EQ(printed(R"(
        ("FilletWeld GrooveWeld ResistanceSpot ArcSpot Clinch Dollop WeldNut WeldStud Custom1Point Custom2Point " +
         "Custom3Point Custom4Point Custom5Point BiwDatumSurface BiwDatumPin BiwDatumCustomer1 BiwDatumCustomer2 " +
         "BiwDatumCustomer3 BiwMeasurementSurface BiwMeasurementHole BiwMeasurementSlot BiwMeasurementStud " +
         "BiwMeasurementTrim BiwMeasurementHem BiwMeasurementCustomer1 BiwMeasurementCustomer2 BiwMeasurementCustomer3")
            .split(" ").forEach(function (name, i) {
                if (QVOpen.Weld.WeldFeatureSetType[name] !== i) print(name, QVOpen.Weld.WeldFeatureSetType[name]);
            });)"),
              "");
}
