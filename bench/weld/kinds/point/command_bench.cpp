// What one weld point costs in a short and in a long row: made by the command, and following its sheet.
#include "bench/weld/few_to_many.h"
#include "tests/weld/kinds/point/spots.h"
#include "weld/base/feature/entities.h"
#include "weld/kinds/point/chains.h"
#include "weld/kinds/point/command/builder.h"
#include "weld/kinds/point/command/guides.h"
#include "weld/kinds/point/command/points.h"
#include "weld/kinds/point/command/sheets.h"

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
static void Make(benchmark::State& state) {
    const spots::Stack stack(2, spots::assembly);
    for (auto _ : state) lay_row(stack, state.range(0));
}
BENCHMARK(Make)->Name("spot")->Apply(few_to_many)->Arg(10000);

static void Follow(benchmark::State& state) {
    const spots::Stack stack(2, spots::assembly);
    lay_row(stack, state.range(0));
    for (auto _ : state) {
        OCC_move_component(stack.sheets[0].component, get_translation_matrix(3, 3, 0));
        UPDATE_do_update();
    }
}
BENCHMARK(Follow)->Name("spot updated")->Apply(few_to_many);
