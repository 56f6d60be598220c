// Fillet welds made and saved in a workset, each in a part of its own, beside the same in an ordinary assembly. A weld
// among 1,000 is to cost at most twice one among 100.
#include "bench/weld/few_to_many.h"
#include "host/pdm/design_context.h"
#include "host/system/library.h"
#include "tests/folder.h"
#include "tests/toys/features.h"
#include "weld/kinds/fillet/builder.h"

using namespace KYR;

namespace {
// Times fillet welds between one floor and a row of walls, made one by one and saved together, in
// a workset or an ordinary assembly. side_of_panel makes and saves a part for each panel and
// returns one of its faces; made_and_saved places the panels by file name and calls weld for each
// wall. The root part is set after the panels are placed and before the first weld.
tag_t side_of_panel(const std::filesystem::path& file, std::vector<std::string> size, const Vector3& side) {
    CONTEXT_set_root_part_quiet(PART_create(file, 0));
    FEATURE_RECORD& f = *toy::make<toy::Plate>(std::move(size));
    UPDATE_do_update();
    PART_save(f.ask_part());
    return toy::face_towards(f, side);
}
void weld(tag_t floor, tag_t wall) {
    auto* b = WeldJA::FilletBuilderFactory::Create(nullptr, nullptr);
    b->SetThroatThickToggle(false);
    b->SetAssociative(true);
    // The floor comes in as the face in its own part, the wall already as an occurrence. Both go
    // through the same call.
    b->GetFaceSet1()->ReplaceRules({SC_face_rule(tag_list{DIEDES_UTILS_OCC_ask_occ_of_tag(floor)})});
    b->GetFaceSet2()->ReplaceRules({SC_face_rule(tag_list{DIEDES_UTILS_OCC_ask_occ_of_tag(wall)})});
    EXP_edit_exp(*b->GetFirstLeg(), "5");
    b->Commit();
    b->Destroy();
}

void made_and_saved(benchmark::State& state, bool collaborative) {
    System::InitializeLibraries();
    const TemporaryFolder dir;
    // The floor grows with the number of walls. For 10 it is 600 long, and the walls stand at 25,
    // 85 and so on up to 565.
    const tag_t floor = side_of_panel(dir / "floor.prt", {std::to_string(60 * state.range(0)), "100", "10"}, toy::up),
                wall = side_of_panel(dir / "wall.prt", {"10", "100", "50"}, toy::far);
    const tag_t root = collaborative ? PDM_create_workset(dir / "root.prt", 0) : PART_create(dir / "root.prt", 0);
    const tag_t frame = collaborative ? PDM_add_subset(root, dir / "frame.prt", "FRAME") : 0;
    const auto add = [&](const std::string& name, const Matrix4& at) {
        collaborative ? PDM_add_element(frame, dir / name, at) : OCC_add_component(root, dir / name, at, name);
    };
    add("floor.prt", {});
    for (int i = 0; i < state.range(0); ++i) add("wall.prt", get_translation_matrix(60 * i + 25, 0, 10));
    CONTEXT_set_root_part_quiet(root);
    for (auto _ : state) {
        // The occurrences are asked for once, before the first weld, and each wall gets one weld.
        for (const tag_t side : OCC_ask_occurrences_of_entity(wall)) weld(floor, side);
        PART_save(root);
    }
    // Parts are closed here, before the folder is removed at the end of the function.
    for (const tag_t part : PART_ask_all_loaded()) PART_close(part);
}
BENCHMARK_CAPTURE(made_and_saved, assembly, false)->Name("fillet in an assembly")->Apply(few_to_many);
BENCHMARK_CAPTURE(made_and_saved, workset, true)->Name("fillet in a workset")->Apply(few_to_many);
} // namespace
