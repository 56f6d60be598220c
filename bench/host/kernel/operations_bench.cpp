// The cost of each common operation on bodies, at the size of welds.
#include "tests/shapes/shapes.h"
#include <benchmark/benchmark.h>
#include <numbers>

using namespace shapes;

// Works on fresh copies each time; a copy shares its shape and costs next to nothing.
template <class Run> static void on_copies(benchmark::State& state, const BV_list& bodies, Run&& run) {
    // Copying and deleting are timed along with the operation. The benchmark named copy runs
    // nothing in between, so its time can be taken off the others.
    for (auto _ : state) {
        BV_list copies;
        // Each pass works on new copies because an operation may change its bodies, and the next
        // pass has to start from the same ones.
        for (const BV_ENTITY_t b : bodies) copies.push_back(BV_ENTITY_copy(b));
        run(copies);
        BV_ENTITY_delete(copies);
    }
}
static void unite(const BV_list& b) { BV_FACE_boolean_2(BV_BODY_ask_faces(b[0]), BV_BODY_ask_faces(b[1]), {}); }
static void trim(const BV_list& b) {
    BV_FACE_boolean_2(BV_BODY_ask_faces(b[0]), BV_BODY_ask_faces(b[1]), {BV_subtract});
}

// The list of bodies is an argument of on_copies, so it is built once for each run of a benchmark,
// before the loop. The variadic end lets a lambda with commas of its own through as one function.
#define BENCH(name, bodies, ...)                                                                                       \
    static void name(benchmark::State& state) { on_copies(state, bodies, __VA_ARGS__); }                               \
    BENCHMARK(name)->Unit(benchmark::kMillisecond)

using L = BV_list;
BENCH(copy, L{plate()}, [](const L&) {});
// Braces do not shield commas from the preprocessor, so a list of two bodies needs parentheses
// around it.
BENCH(unite_sheets, (L{plate_top(), web_side(0, 300)}), unite);
BENCH(unite_sheets_with_short_web, (L{plate_top(), web_side()}), unite);
BENCH(unite_plate_and_tube, (L{plate_top(), tube_wall()}), unite);
BENCH(trim_sheet, (L{plate_top(), web_side(0, 300)}), trim);
BENCH(trim_panel, (L{dome(), web_side(-50, 400, -50)}), trim);
BENCH(unite_panel_with_short_web, (L{dome(), web_side(50, 200, -50)}), unite);
BENCH(unite_solids, (L{plate(), web()}), [](const L& b) { BV_BODY_boolean_2(b[0], b[1], {BV_unite}); });
BENCH(subtract_solid, (L{plate(), rod(25, 80, at(150, 0, -40))}),
      [](const L& b) { BV_BODY_boolean_2(b[0], b[1], {BV_subtract}); });
BENCH(sew, (L{plate_top(), sheet_towards(web(), -Z)}), [](const L& b) { BV_BODY_sew_bodies(b, 1e-6); });
BENCH(extend_plate, L{plate_top()}, [](const L& b) { BV_BODY_extend(BV_BODY_ask_edges(b[0])[0], 0.005); });
BENCH(extend_panel, L{dome()}, [](const L& b) { BV_BODY_extend(BV_BODY_ask_edges(b[0])[0], 0.005); });
BENCH(imprint_bodies, (L{plate(), tube_wall()}), [](const L& b) { BV_BODY_imprint_body(b[0], b[1], {}); });
BENCH(sweep, L{bent_sheet()}, [](const L& b) { BV_BODY_sweep(b[0], {0, 0.002, 0.002}, false); });
BENCH(thicken, L{bent_sheet()}, [](const L& b) { BV_BODY_thicken(b[0], 0.001, 0.001, 1e-6); });
BENCH(round_edge, L{plate()}, [](const L& b) { BV_BODY_fix_blends(BV_BODY_ask_edges(b[0])[0], 0.003); });
// The list is empty, so nothing is copied. The panel is built inside the timed loop and deleted by
// the lambda itself, since on_copies deletes just its own copies.
BENCH(loft_panel, L{}, [](const L&) { BV_ENTITY_delete(dome()); });
