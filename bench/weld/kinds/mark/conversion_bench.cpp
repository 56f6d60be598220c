// What it takes to turn the weld points of an assembly into point marks, and to move those with their sheets.
#include "bench/weld/few_to_many.h"
#include "tests/weld/kinds/mark/marks.h"

using namespace marks;

static FEATURE_RECORD& long_row(Stack& stack, int points) {
    Record d;
    d.face_set_info = stack.face_sets();
    std::vector<FEATURE_RECORD*> members{&overlap_for(d)};
    d.first_section.section = edge_section(*members[0], {{50, 0, 0}});
    d.spacing_method = Record::Spacing::NumPoints;
    d.number_of_points = {nullptr, std::to_string(points), static_cast<double>(points)};
    for (d.sequence_number = 0; d.sequence_number < points; ++d.sequence_number) members.push_back(&Stack::make(d));
    std::ranges::rotate(members, members.begin() + 1);
    return stack.group(members);
}

static void Convert(benchmark::State& state) { // points, and whether each is to stand alone
    Stack stack(2, spots::assembly);
    FEATURE_RECORD& set = long_row(stack, static_cast<int>(state.range(0)));
    for (auto _ : state) convert(set, state.range(1));
}
BENCHMARK(Convert)->ArgsProduct({{100, 1000}, {0, 1}})->Iterations(1)->Unit(benchmark::kMillisecond);

static void Follow(benchmark::State& state) {
    Stack stack(2, spots::assembly);
    convert(long_row(stack, static_cast<int>(state.range(0))), false);
    for (auto _ : state) {
        OCC_move_component(stack.sheets[0].component, get_translation_matrix(0, 5, 0));
        UPDATE_do_update();
    }
}
BENCHMARK(Follow)->Name("mark updated")->Apply(few_to_many);
