// What one weld point costs in a short and in a long row: made by the command, and following its sheet.
#include "tests/weld/kinds/point/spots.h"
#include "weld/base/feature/entities.h"
#include "weld/kinds/point/chains.h"
#include "weld/kinds/point/command/builder.h"
#include "weld/kinds/point/command/guides.h"
#include "weld/kinds/point/command/points.h"
#include "weld/kinds/point/command/sheets.h"
#include <benchmark/benchmark.h>

using namespace KYR::Weld;
using spots::Record;

static void lay_row(const spots::Stack& stack, std::int64_t points) {
    Preferences p = AskPreferencesOf(stack.part);
    p[Preference::id_num_upper_range] = 99999;
    StorePreferences(stack.part, p);
    WeldPointBuilder& b = *WeldPointBuilderFactory::Create(nullptr, nullptr);
    for (int i : {0, 1}) b.SetUIFaceData(i, {&stack.sheets[i].top, 1});
    b.Step([&](WELDUI_SPOT_ui_data_s& d) {
        d.output_type = Record::Output::Associative;
        PointCommand::MakeRows(d, true);
        auto& row = d.refsheet_sets[0];
        row.first_section = WELDPT_create_section(std::array{weld_modl_ask_face_edges(row.faces[0])[0]});
        row.spacing_method = Record::Spacing::NumPoints;
        row.spacing_or_number = std::to_string(points);
        row.path = PointCommand::MakeGuide(d, row, row.location);
        WELDUI_SPOT_get_ui_point_data(d);
    });
    b.Commit();
    b.Destroy();
}
static void per_point(benchmark::State& state) {
    state.counters["per point"] = benchmark::Counter(static_cast<double>(state.range(0)),
                                                     benchmark::Counter::kIsRate | benchmark::Counter::kInvert);
}

static void Make(benchmark::State& state) {
    const spots::Stack stack(2, spots::assembly);
    for (auto _ : state) lay_row(stack, state.range(0));
    per_point(state);
}
BENCHMARK(Make)->Arg(10)->Arg(100)->Arg(1000)->Iterations(1)->Unit(benchmark::kMillisecond);

static void Follow(benchmark::State& state) {
    const spots::Stack stack(2, spots::assembly);
    lay_row(stack, state.range(0));
    for (auto _ : state) {
        OCC_move_component(stack.sheets[0].component, get_translation_matrix(3, 3, 0));
        UPDATE_do_update();
    }
    per_point(state);
}
BENCHMARK(Follow)->Arg(10)->Arg(100)->Arg(1000)->Iterations(1)->Unit(benchmark::kMillisecond);
