// V bevels on butt joints: the time for each plate beside the bare copy, prism and subtraction, and as plates get many.
#include "bench/weld/few_to_many.h"
#include "host/geometry/loft.h"
#include "host/kernel/modify.h"
#include "tests/weld/kinds/edgeprep/shop.h"

using namespace structure;

namespace {
struct Deck {
    const TemporaryFolder dir;
    const tag_t part = PART_create(dir / "deck.prt", 0);
    tag_list plates;

    explicit Deck(std::int64_t count) {
        CONTEXT_set_root_part_quiet(part);
        for (int i = 0; i < count; ++i) {
            const double x = 100. * (i % 2), y = 300. * (i / 2);
            plates.push_back(plate({x, y, -10}, {x + 100, y + 200, 0}, Z));
        }
        CM_create_brep_frecs(part);
        UPDATE_do_update();
    }
    ~Deck() { PART_close(part); }
};
void bare_cut(benchmark::State& state) {
    const Deck deck(2);
    const std::array<Point3, 5> corners{
        {{93.8, -15, 1}, {99, -15, -8}, {99, -15, -12}, {101, -15, -12}, {101, -15, 1}}};
    for (auto _ : state) {
        Weld::OwnedList lines;
        for (std::size_t k = 0; k < corners.size(); ++k)
            lines.add(BVP_BCURVE_create_line_segment(corners[k] * mm, corners[(k + 1) % corners.size()] * mm));
        const Weld::Owned copy(BV_ENTITY_copy(PX_ask_ptag_of_ky_eid(deck.plates[0]))), outline(FlatSheet(lines));
        BV_BODY_boolean_2(copy, BV_BODY_extrude(outline, Y, 0, 230 * mm), {.function = BV_subtract});
    }
}

void through_the_builder(benchmark::State& state) {
    const Deck deck(state.range(0));
    tag_list joints;
    for (const FEATURE_RECORD* f : Shop::commit(Shop::shown(deck.plates))) joints.push_back(f->ask_tag());
    EdgePrepValuesBuilder& values = Shop::values_of(joints);
    for (const Side side : {Side::First, Side::Second}) set_steps(*values.GetJointExitBuilder(), side, v_bevel);
    values.SetRootOpening(2);
    values.Commit();
    values.Destroy();
    for (auto _ : state)
        if (Shop::cut(joints).features.size() != deck.plates.size()) state.SkipWithError("plates were not cut");
}
BENCHMARK(bare_cut)->Name("bevelled plate/kernel")->Unit(benchmark::kMillisecond);
BENCHMARK(through_the_builder)->Name("bevelled plate")->Apply(few_to_many);
} // namespace
