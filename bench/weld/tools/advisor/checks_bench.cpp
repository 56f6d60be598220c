// What all checks cost for one spot, with few and with many of them on two panels of 500 faces each.
#include "bench/weld/few_to_many.h"
#include "host/kernel/modify.h"
#include "tests/weld/kinds/point/spots.h"
#include "weld/tools/advisor/run.h"

using namespace KYR::Weld;

// Times one run of all checkers over a growing number of spot welds in a stack of two large
// panels. The grid constants place both the spots and the holes beside them, so a change moves the
// two together. Panels, welds, settings and the list of checks are ready before the timed loop.
constexpr int columns = 50;
constexpr double pitch = 40;

// A hole lies beside every other spot, within the reach of its flange check.
static spots::Stack::Sheet add_panel(const spots::Stack& stack, const std::string& name, double z) {
    const BV_ENTITY_t solid = BV_BODY_create_solid_block({1, 0.4, -0.002}, {0, 0, 1}, {1, 0, 0}, 2, 0.8, 0.002);
    BV_list holes;
    // 494 holes and the six sides of the block make 500 faces. Holes share the numbering of the
    // spots: hole 52 lies at x 110, y 60, which is 10 mm from spot 52.
    for (int i = 0; i < 2 * 494; i += 2)
        holes.push_back(
            BV_BODY_create_solid_cyl(Point3{30 + pitch * (i % columns), 20 + pitch * (i / columns), -5} * 1e-3,
                                     {0, 0, 1}, {1, 0, 0}, 0.003, 0.01));
    BV_BODY_boolean_2(solid, holes, {.function = BV_subtract});
    const tag_t own = PART_create(stack.folder / (name + ".prt"), 0), body = KYR::BREF::create(own, solid).ask_tag();
    CM_create_brep_frecs(own);
    KYR::Attr::SetUserAttribute(own, AskPartNumberTitle(Family::weld), name);
    OCC_add_component(stack.part, stack.folder / (name + ".prt"), get_translation_matrix(0, 0, z), name);
    const tag_t shown = OCC_ask_occs_of_entity_in_part(body, stack.part).at(0);
    return {shown, spots::face_near(shown, {10, 10, z}), 0, own};
}

static void AllChecks(benchmark::State& state) {
    spots::Stack stack(0, spots::assembly);
    Preferences p = AskPreferencesOf(stack.part);
    p[Preference::id_num_upper_range] = 99999;
    StorePreferences(stack.part, p);
    // Each panel is 2 thick with its top at z, so the second one touches the first from below.
    stack.sheets = {add_panel(stack, "S1", 0), add_panel(stack, "S2", -2)};
    std::vector<Point2> places;
    for (int i = 0; i < state.range(0); ++i) places.push_back({20 + pitch * (i % columns), 20 + pitch * (i / columns)});
    tag_list welds;
    for (const FEATURE_RECORD* f : WELDPT_get_all_WeldPtParms(&stack.weld(places)).points)
        welds.push_back(f->ask_tag());

    WELD_ADV_settings settings;
    WELD_ADV_init_settings(settings);
    std::vector<Advisor::Check> checks;
    for (const auto& row : WELD_ADV_get_checkers()) checks.push_back(row.id);
    for (auto _ : state)
        if (WELD_ADV__execute_checkers(welds, checks, settings)) state.SkipWithError("a check raised");
}
BENCHMARK(AllChecks)->Name("spot checked")->Apply(few_to_many);
