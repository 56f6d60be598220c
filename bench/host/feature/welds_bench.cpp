// 1,000 welds on one plate: how long an update takes when all of them change, and when one edge of the plate moves.
#include "tests/toys/features.h"
#include <benchmark/benchmark.h>

using namespace toy;

namespace {
// Builds a part with a comb-shaped plate of 40 ribs and as many beads as asked for, then times how
// long an update takes after some of the plate's formulas change. Each benchmark makes its own
// Welded and, apart from Create, hands update() the indexes of the formulas to edit. The
// constructor ends with an update, so the timed loop starts from a finished model, and the
// destructor closes the part.
struct Welded {
    const std::filesystem::path file =
        std::filesystem::temp_directory_path() / ("seam_bench_" + std::to_string(getpid()) + ".prt");
    FEATURE_RECORD* plate = nullptr;
    explicit Welded(int welds) {
        const tag_t part = PART_create(file, 0);
        CONTEXT_set_root_part_quiet(part);
        Data ribs({});
        // Rib i owns the formulas 3i to 3i+2. Its last one, "10", is what the benchmarks edit.
        for (int i = 0; i < 40; ++i) ribs.formulas.insert(ribs.formulas.end(), {std::to_string(i * 5), "2", "10"});
        plate = make<Comb>(ribs);
        std::vector<tag_t> tops;
        for (const BV_ENTITY_t f : BV_BODY_ask_faces(PX_ask_ptag_of_ky_eid(FREC_ask_body_eid(*plate))))
            if (const auto at = BVP_FACE_GetMidFaceNormal(f); at.normal.z > 0.9 && at.point.z > 15 * mm)
                tops.push_back(pxlook(f));
        // Beads go round the faces in turn, so tops must not be empty once welds are asked for.
        // With 40 faces, 1,000 beads put 25 on each.
        for (int i = 0; i < welds; ++i) make<Bead>({{"1"}, {tops[static_cast<std::size_t>(i) % tops.size()]}});
        UPDATE_do_update();
    }
    ~Welded() { PART_close(PART_ask_part_of_file(file)); }
};
void update(benchmark::State& state, Welded& part, const std::vector<int>& formulas) {
    bool out = false;
    for (auto _ : state) {
        // The plate is built with "10", so the first pass writes "11" and the next "10" again.
        // Without the switch, later passes would change nothing.
        out = !out;
        for (const int i : formulas) EXP_edit_exp(formula(*part.plate, i), out ? "11" : "10");
        if (UPDATE_do_update().code) state.SkipWithError("a weld failed");
    }
}

void AllWelds(benchmark::State& state) {
    Welded part(static_cast<int>(state.range(0)));
    std::vector<int> heights;
    for (int i = 0; i < 40; ++i) heights.push_back(3 * i + 2);
    update(state, part, heights);
}
void OneEdgeMoved(benchmark::State& state) {
    Welded part(static_cast<int>(state.range(0)));
    update(state, part, {2});
}
void Create(benchmark::State& state) {
    for (auto _ : state) Welded part(static_cast<int>(state.range(0)));
}
// Holes in one plate, which all have to be drilled again.
void AllHoles(benchmark::State& state) {
    Welded part(0);
    const tag_t bottom = face_towards(*part.plate, -up);
    // Rows of 40, with a pitch of 5 both ways: hole 41 gets 3.5 + 5 = 8.5 and 1 + 5 = 6.
    for (int i = 0; i < state.range(0); ++i)
        make<Drill>({{std::to_string(3.5 + i % 40 * 5), std::to_string(1 + i / 40 * 5), "0.5"}, {bottom}});
    UPDATE_do_update();
    update(state, part, {2});
}
} // namespace
BENCHMARK(AllHoles)->Arg(50)->Arg(100)->Arg(200)->Unit(benchmark::kMillisecond);
BENCHMARK(AllWelds)->Arg(0)->Arg(250)->Arg(1000)->Arg(4000)->Unit(benchmark::kMillisecond);
BENCHMARK(OneEdgeMoved)->Arg(0)->Arg(250)->Arg(1000)->Arg(4000)->Unit(benchmark::kMillisecond);
BENCHMARK(Create)->Arg(250)->Arg(1000)->Arg(4000)->Unit(benchmark::kMillisecond);
