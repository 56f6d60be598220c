// Many stiffeners on one deck, and one joint of many segments: the time for each must not grow with their number.
#include "bench/weld/few_to_many.h"
#include "tests/weld/kinds/joint/yard.h"

using namespace structure;

namespace {
struct Deck {
    const TemporaryFolder dir;
    const tag_t part = PART_create(dir / "deck.prt", 0);
    tag_list bodies;

    Deck(int stiffeners, double length) {
        CONTEXT_set_root_part_quiet(part);
        bodies = {plate({0, 0, 0}, {100. * (stiffeners + 1), length + 40, 10}, Z)};
        for (int i = 1; i <= stiffeners; ++i)
            bodies.push_back(plate({100. * i, 20, 10}, {100. * i + 12, length + 20, 110}, X));
        CM_create_brep_frecs(part);
        UPDATE_do_update();
    }
    ~Deck() { PART_close(part); }
};

void found_and_committed(benchmark::State& state) {
    const Deck deck(static_cast<int>(state.range(0)), 1000);
    for (auto _ : state) {
        JointBuilder& b = Yard::builder();
        b.SetDuplicateCheck(true);
        b.GetShipComponent()->Set(deck.bodies);
        b.ShowJoints();
        if (std::ssize(Yard::commit(b)) != state.range(0)) state.SkipWithError("joints are missing");
    }
}

void segments_updated(benchmark::State& state) {
    const Deck deck(1, 50. * static_cast<double>(state.range(0)));
    const Handler site = on_change([](JointExitBuilder& exit) { exit.SetBothFilletLengths({4}); });
    JointBuilder& b = Yard::shown(deck.bodies);
    b.SetSplitLength(30);
    b.SetSpacingLength(20);
    Yard::split(b, SplitType::Skip);
    const FEATURE_RECORD* joint = Yard::commit(b).at(0);
    for (auto _ : state) {
        UPDATE_log_object_to_update(joint->ask_tag());
        if (UPDATE_do_update().code) state.SkipWithError("the update failed");
    }
}
BENCHMARK(found_and_committed)->Name("joint")->Apply(few_to_many);
BENCHMARK(segments_updated)->Name("segment of a joint updated")->Apply(few_to_many);
} // namespace
