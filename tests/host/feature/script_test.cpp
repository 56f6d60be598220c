// Features as scripts see them.
#include "host/jam/identifier.h"
#include "host/jam/script.h"
#include "tests/toys/features.h"

using namespace toy;

// Runs scripts against a plate with a bead on it and checks that they reach the same objects as
// the C++ side. The script finds the top face by an identifier taken beforehand and suppresses the
// bead. The same identifier must then find the face after the plate is rebuilt and after the part
// is saved, closed and loaded.
TEST_F(PartTest, ScriptsWalkFromFeaturesToFacesWhoseNamesOutliveRebuildingAndSaving) {
    FEATURE_RECORD* plate = make<Plate>({{"100", "50", "10"}});
    const tag_t top = face_towards(*plate, up);
    FEATURE_RECORD* bead = make<Bead>({{"5"}, {top}});
    const std::string name = KYR::JAM::ask_identifier(top);
    // Hands the identifier to the script as args[0] and returns what it prints, joined without
    // line breaks.
    const auto run = [&](const std::string& source) {
        std::string out;
        KYR::JAM::run_script(source, "walk.js", {.args = {name}, .print = [&](std::string_view line) { out += line; }});
        return out;
    };
    EXPECT_EQ(run(R"(
        var features = QVOpen.Features.FeatureCollection(QVOpen.find("")).GetContents(), plate = features[0];
        var faces = QVOpen.Features.BodyFeature(plate).GetBodies()[0].GetFaces(), top = QVOpen.find(args[0]);
        features[1].Suppress();
        print(features.length, faces.indexOf(top) >= 0, plate.GetChildren()[0] === features[1]);)"),
              "2 true true");
    EXPECT_TRUE(SUP_ask_suppress_frec(*bead));

    EXP_edit_exp(formula(*plate, 0), "120");
    UPDATE_do_update();
    EXPECT_EQ(KYR::JAM::find_identifier(name), top);
    PART_save(part);
    PART_close(part);
    // The loaded part has to be the root again before the script looks for the face in it.
    CONTEXT_set_root_part_quiet(PART_load(dir / "part.prt"));
    EXPECT_EQ(run("print(QVOpen.find(args[0]).GetJournalidentifier() === args[0])"), "true");
}
