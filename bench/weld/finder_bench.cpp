// What the finder takes for all fillet welds of an assembly with as many components as welds.
#include "host/part/occurrence.h"
#include "tests/toys/features.h"
#include "tests/weld/fillet/joint.h"
#include "weld/fillet/feature.h"
#include "weld/finder/connected_faces.h"
#include <benchmark/benchmark.h>

using namespace KYR;

namespace {
// Builds a row of separate floor and wall pairs as an assembly, with a fillet record on both sides
// of each wall, and times one finder going through all the welds. The plates are made in parts of
// their own and placed by file name, then the assembly becomes the root and the records are made
// on faces of its occurrences. For 100 there are 50 floors, 50 walls and 100 welds.
struct Joints { // walls on floors, in a row; each is welded on both sides
    std::filesystem::path dir = std::filesystem::temp_directory_path() / ("seam_finder_" + std::to_string(getpid()));
    std::vector<FEATURE_RECORD*> welds;

    explicit Joints(int n) {
        std::filesystem::create_directories(dir);
        // The folder is the same for each run in this process, so the number keeps the part names
        // apart.
        static int runs = 0;
        const std::string run = std::to_string(++runs);
        const auto plate = [&](const std::string& name, std::vector<std::string> size) {
            CONTEXT_set_root_part_quiet(PART_create(dir / name, 0));
            return toy::make<toy::Plate>(std::move(size)).frec;
        };
        FEATURE_RECORD *floor = plate("floor" + run, {"100", "50", "10"}),
                       *wall = plate("wall" + run, {"10", "50", "50"});
        const tag_t top = PART_create(dir / ("top" + run), 0);
        for (int i = 0; i < n / 2; ++i) {
            const double x = 200.0 * i;
            OCC_add_component(top, dir / ("floor" + run), {{1, 0, 0, x, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}}, "F");
            // The fourth number of each row is the shift. The third wall stands at x = 400 + 50
            // and 10 up, which is the thickness of the floor.
            OCC_add_component(top, dir / ("wall" + run), {{1, 0, 0, x + 50, 0, 1, 0, 0, 0, 0, 1, 10, 0, 0, 0, 1}}, "W");
        }
        CONTEXT_set_root_part_quiet(top);
        const auto uses = OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(top));
        const auto on = [&](tag_t use, const FEATURE_RECORD& f, const Vector3& towards) {
            // face_towards gives the face in the plate's own part; the weld needs that face as it
            // occurs in this component.
            const tag_t face = OCC_find_occurrence(use, toy::face_towards(f, towards));
            return SC_collectorFactory::from_rules(top, {SC_face_rule({&face, 1})})->ask_tag();
        };
        // Relies on the components being listed in the order they were added: a floor at each even
        // place and its wall right after it.
        for (std::size_t i = 0; i < uses.size(); i += 2)
            for (const Vector3 side : {Vector3{1, 0, 0}, Vector3{-1, 0, 0}}) {
                joint::Record r;
                r.face_set1.collector = on(uses[i], *floor, toy::up);
                r.face_set2.collector = on(uses[i + 1], *wall, side);
                r.face_set1.leg = r.face_set2.leg = joint::value(5);
                welds.push_back(DIEENG_create_frec_for_welds(Weld::FilletWeldParms::ThisClass(), r).frec);
            }
    }
    ~Joints() { std::filesystem::remove_all(dir); }
};

void find_all(benchmark::State& state) {
    const Joints joints(static_cast<int>(state.range(0)));
    std::size_t joined = 0;
    for (auto _ : state) {
        // A new finder for each pass, so that nothing it has gathered helps the next one.
        Weld::ConnectedFaceFinder finder;
        for (FEATURE_RECORD* weld : joints.welds)
            for (const auto& f : finder.Find(*weld)) joined += f.contact == Weld::Contact::joined;
    }
    // The sum runs over all passes, and the counter divides it by their number, so it shows the
    // joined faces of one pass.
    state.counters["joined"] = benchmark::Counter(static_cast<double>(joined), benchmark::Counter::kAvgIterations);
}
BENCHMARK(find_all)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond);
} // namespace
