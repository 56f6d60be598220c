// A bead of 200 mm, from its builder to its attributes, beside the bare body that it needs and its volume.
#include "bench/weld/few_to_many.h"
#include "host/om/update.h"
#include "tests/toys/features.h"
#include "weld/kinds/bead/builder.h"
#include "weld/kinds/bead/feature.h"
#include "weld/kinds/bead/profile.h"

using namespace KYR;

namespace {
struct Plate { // with room for beads side by side
    const tag_t part =
        PART_create(std::filesystem::temp_directory_path() / ("bead_bench_" + std::to_string(getpid()) + ".prt"), 0);
    tag_t top;
    tag_list lines;

    explicit Plate(std::int64_t beads = 1) {
        CONTEXT_set_root_part_quiet(part);
        top = toy::face_towards(*toy::make<toy::Plate>({{"300", std::to_string(60 * beads), "10"}}), {0, 0, 1});
        const Point3 middle = PX_face_ask_centroid(top);
        for (std::int64_t i = 0; i < beads; ++i) {
            const Point3 at = middle + Vector3{0, 60. * i - 30. * (beads - 1), 0};
            lines.push_back(ES_create_line_in_part(part, at - Vector3{100, 0, 0}, at + Vector3{100, 0, 0}));
        }
        UPDATE_do_update();
    }
    ~Plate() { PART_close(part); }

    Weld::WeldBeadParms& bead(std::size_t i = 0) const {
        WeldJA::BeadBuilder* b = WeldJA::BeadBuilderFactory::Create(nullptr, nullptr);
        b->SetBeadLocation(Weld::Bead::Location::PrimaryParts);
        b->SetType(Weld::Bead::Shape::Rectangle);
        b->GetSelectTopParts()->AddRule(SC_face_rule({&top, 1}));
        WeldJA::BeadPathBuilder* path = b->NewPath();
        path->GetPathSection()->AddRule(SC_curve_rule({&lines[i], 1}));
        b->GetPathList()->Add(path->ask_tag());
        b->GetSizeList()->Add(b->NewSize()->ask_tag());
        const tag_t made = b->Commit();
        b->Destroy();
        return *parms_of<Weld::WeldBeadParms>(OM::find_as<FEATURE_RECORD>(made));
    }
};

void bead_committed(benchmark::State& state) {
    const Plate plate;
    for (auto _ : state) plate.bead();
}
void bead_body_alone(benchmark::State& state) {
    const Plate plate;
    const Weld::WeldBeadParms& bead = plate.bead();
    const Weld::Bead::Record r = bead.Read();
    const Weld::ScratchCurves profile = Weld::Bead::StandardProfile(r.shape, r.sizes[0], r.tol);
    const Weld::PathBodyInput in{.tol = r.tol,
                                 .profiles = {{TagsOf(profile), 0}},
                                 .path = bead.GetPreviewPath(),
                                 .stations = bead.GetPointsTangentsNormals()};
    for (auto _ : state) {
        const Weld::PathBody made = FILLWELD_create_path_body(in);
        benchmark::DoNotOptimize(BV_TOPOL_eval_mass_props(made.body.get()));
    }
}
void many_beads(benchmark::State& state) {
    const Plate plate(state.range(0));
    for (auto _ : state)
        for (std::size_t i = 0; i < plate.lines.size(); ++i) plate.bead(i);
}
BENCHMARK(bead_body_alone)->Name("bead/kernel")->Unit(benchmark::kMillisecond);
BENCHMARK(bead_committed)->Name("bead/builder")->Unit(benchmark::kMillisecond);
BENCHMARK(many_beads)->Name("bead")->Apply(few_to_many);
} // namespace
