// A mirror through its builder, beside the copy, the move and the volume that it needs; the time for each copy must not
// grow with their number in one commit.
#include "bench/weld/few_to_many.h"
#include "host/kernel/measure.h"
#include "host/system/defaults.h"
#include "tests/weld/kinds/fillet/commit.h"
#include "weld/base/geometry/owned.h"
#include "weld/kinds/derived/transform_builder.h"

using namespace joint;

namespace {
struct Shop { // a tee with one fillet
    tag_t part;
    tag_list welds;

    Shop() {
        const auto name = "mirror_bench_" + std::to_string(getpid()) + ".prt";
        CONTEXT_set_root_part_quiet(part = PART_create(std::filesystem::temp_directory_path() / name, 0));
        PMAN_set("Weld_IdNumUpperRange", "1000000");
        welds = {commit(tee()).front()->ask_tag()};
    }
    ~Shop() { PART_close(part); }
    tag_list mirror(tag_span picked) const {
        auto* plane = KYR::OM::create<KYR::PLANE>(part);
        plane->SetDirection(Y);
        auto* b = KYR::WeldJA::TransformBuilderFactory::Create(nullptr, nullptr);
        b->GetFeatures()->Set(picked);
        b->SetMirrorPlane(plane->ask_tag());
        b->Commit();
        const tag_list copies = b->GetCommittedObjects();
        b->Destroy();
        return copies;
    }
};

void bare(benchmark::State& state) {
    const Shop shop;
    const BV_ENTITY_t body = body_of(KYR::OM::find_as<FEATURE_RECORD>(shop.welds[0])),
                      mirror = BV_TRANSF_create_reflection({}, Y);
    for (auto _ : state) {
        const KYR::Weld::Owned copy(BV_ENTITY_copy(body));
        BV_BODY_transform(copy, mirror);
        benchmark::DoNotOptimize(BV_TOPOL_eval_mass_props(copy.get()).amount);
    }
}

void in_one_commit(benchmark::State& state) {
    Shop shop;
    const auto n = static_cast<std::size_t>(state.range(0));
    while (shop.welds.size() < n) {
        const tag_list more =
            shop.mirror(std::span(shop.welds).first(std::min(shop.welds.size(), n - shop.welds.size())));
        shop.welds.insert(shop.welds.end(), more.begin(), more.end());
    }
    for (auto _ : state) shop.mirror(shop.welds);
}
BENCHMARK(bare)->Name("mirrored weld/kernel")->Unit(benchmark::kMillisecond);
BENCHMARK(in_one_commit)->Name("mirrored weld")->Apply(few_to_many);
} // namespace
