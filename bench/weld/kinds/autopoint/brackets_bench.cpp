// What one flange costs among few and among many brackets on one floor panel: found, and welded.
#include "bench/weld/few_to_many.h"
#include "tests/weld/kinds/point/spots.h"
#include "weld/kinds/autopoint/builder.h"

using namespace KYR::Weld;

static void add_brackets(const spots::Stack& shop, int brackets) {
    const auto part_of = [&](const char* name, const Point3& base, double x, double y) {
        const tag_t part = PART_create(shop.folder / name, 0);
        KYR::BREF::create(part, BV_BODY_create_solid_block(base, {0, 0, 1}, {1, 0, 0}, x, y, 0.002));
        CM_create_brep_frecs(part);
    };
    part_of("floor.prt", {2, 1, -0.002}, 4.4, 2.4);
    part_of("bracket.prt", {}, 0.08, 0.02);
    OCC_add_component(shop.part, shop.folder / "floor.prt", {}, "floor");
    for (int i = 0; i < brackets; ++i)
        OCC_add_component(shop.part, shop.folder / "bracket.prt", get_translation_matrix(i % 32 * 120, i / 32 * 60, 0),
                          "bracket");
    Preferences p = AskPreferencesOf(shop.part);
    p[Preference::id_num_upper_range] = 99999;
    StorePreferences(shop.part, p);
}

static void brackets(benchmark::State& state, bool commit) { // else the search is timed
    const spots::Stack shop(0);
    add_brackets(shop, static_cast<int>(state.range(0)));
    AutoPointBuilder& b = *AutoPointBuilderFactory::Create(nullptr);
    KYR::JAM::initialise(b.ask_tag(), true);
    b.GetComponentsToJoin()->Set(OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(shop.part)));
    if (commit) b.FindInterferenceRegions();
    for (auto _ : state) commit ? static_cast<int>(b.Commit()) : b.FindInterferenceRegions();
    state.counters["welds"] = static_cast<double>(b.GetCommittedObjects().size());
    b.Destroy();
}
BENCHMARK_CAPTURE(brackets, found, false)->Name("flange found")->Apply(few_to_many);
BENCHMARK_CAPTURE(brackets, welded, true)->Name("flange welded")->Apply(few_to_many);
