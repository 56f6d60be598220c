// What asking, changing and storing bodies costs, on sheets and plates of the size that welds deal with.
#include "host/kernel/codec.h"
#include "host/kernel/measure.h"
#include "host/kernel/modify.h"
#include "host/kernel/topology.h"
#include "tests/shapes.h"
#include <benchmark/benchmark.h>

namespace {
// 196 holes: 202 faces, 600 edges, 400 vertices.
BV_ENTITY_t perforated_plate() {
    // Built on the first call and shared by the benchmarks after that. Whoever changes the plate
    // must therefore work on a copy, as move_body does, or undo the change, as adopt_and_undo
    // does.
    static const BV_ENTITY_t made = [] {
        const BV_ENTITY_t plate = shapes::slab(0.3, 0.3, 0.01);
        BV_list holes;
        // Centres run from -0.13 to -0.13 + 13 * 0.02 = 0.13. With a radius of 0.004, 0.012 of
        // material stays between neighbours, so no two holes merge. Each hole adds one face, three
        // edges (two rims and a seam) and two vertices, hence 6 + 196 = 202 faces and 12 + 3 * 196
        // = 600 edges.
        for (int i = 0; i < 14; ++i)
            for (int j = 0; j < 14; ++j)
                holes.push_back(BV_BODY_create_solid_cyl({-0.13 + i * 0.02, -0.13 + j * 0.02, -0.02}, {0, 0, 1},
                                                         {1, 0, 0}, 0.004, 0.05));
        // All holes are cut in one operation, with the whole list as tools.
        BV_BODY_boolean_2(plate, holes, {.function = BV_subtract, .keep = {}});
        return plate;
    }();
    return made;
}
// Leaves the list alone and returns false for any shape, so the callback adds next to nothing to
// the time of adopt_and_undo.
bool untouched(const TopoDS_Shape&, std::vector<TopoDS_Shape>&) { return false; }

void adopt_and_undo(benchmark::State& s) {
    const BV_ENTITY_t body = perforated_plate();
    for (auto _ : s) {
        // Going back to the mark gives each pass the same body to start from and leaves the shared
        // plate as it was. The mark is then deleted, or one more would stay behind from each pass.
        const BV_MARK_t mark = BV_MARK_create();
        // The body adopts the shape it already has, so the geometry stays the same and what is
        // timed is the taking over.
        occ_adopt(body, occ_shape(body), {}, untouched);
        BV_MARK_goto(mark);
        BV_MARK_delete(mark);
    }
}
void copy_body(benchmark::State& s) {
    for (auto _ : s) BV_ENTITY_delete(BV_ENTITY_copy(perforated_plate()));
}
void move_body(benchmark::State& s) {
    // The copy keeps the shared plate in place. The moves add up: after 1,000 passes the copy is 1
    // further along x.
    const BV_ENTITY_t body = BV_ENTITY_copy(perforated_plate()), t = BV_TRANSF_create_translation({0.001, 0, 0});
    for (auto _ : s) BV_BODY_transform(body, t);
}
void label_all_faces(benchmark::State& s) {
    const int def = BV_ATTDEF_create({"bench/label", BV_CLASS::face, BV_FIELD::ints});
    const BV_ENTITY_t body = BV_ENTITY_copy(perforated_plate());
    const BV_list faces = BV_BODY_ask_faces(body);
    // The first pass adds the labels; later ones set the same value on faces that have it already.
    // One pass covers all 202 faces.
    for (auto _ : s)
        for (const BV_ENTITY_t f : faces) BV_ATTRIB_set_ints(f, def, std::array{1});
}
void store_and_read(benchmark::State& s) {
    auto& codec = KYR::Kernel::body_codec();
    for (auto _ : s) {
        codec.start_part();
        // Nothing is done with the tags met while writing, and reading maps each tag to itself.
        // What read returns goes straight to discard, so no pass keeps its result.
        codec.discard(codec.read(codec.write(perforated_plate(), [](tag_t) {}), [](tag_t t) { return t; }));
    }
}
void neighbours_of_all_faces(benchmark::State& s) {
    // The list is made once, outside the loop. The time of a pass is that of 202 questions, not of
    // one.
    const BV_list faces = BV_BODY_ask_faces(perforated_plate());
    for (auto _ : s)
        for (const BV_ENTITY_t f : faces) benchmark::DoNotOptimize(BVP_FACE_FindAllAdjacentFaces(f));
}
void loops_of_a_perforated_face(benchmark::State& s) {
    const BV_ENTITY_t body = BV_ENTITY_copy(perforated_plate()), t = BV_TRANSF_create({});
    for (auto _ : s) {
        // Moving the body and finding the face again are needed in each pass but are not part of
        // the question, so the clock stands still for them.
        s.PauseTiming();
        BV_BODY_transform(body, t); // forgets the loops
        // The point lies above the middle of the plate. The nearest hole centres are at x and y of
        // 0.01 either way, 0.014 off, so the closest face is the perforated one and not the wall
        // of a hole.
        const BV_ENTITY_t top = BVP_BODY_FindClosestFace(body, {0, 0, 1});
        s.ResumeTiming();
        benchmark::DoNotOptimize(BV_FACE_ask_loops(top));
    }
}

void range_point_to_face(benchmark::State& s) {
    const BV_ENTITY_t face = BV_BODY_ask_faces(shapes::slab(0.3, 0.2, 0.01))[0];
    for (auto _ : s) benchmark::DoNotOptimize(BV_range(face, Point3{0.1, 0.3, 0.2}));
}
void range_point_to_free_form(benchmark::State& s) {
    const BV_ENTITY_t face = BV_BODY_ask_faces(shapes::free_form_panel(0.3, 0.03))[0];
    for (auto _ : s) benchmark::DoNotOptimize(BV_range(face, Point3{0.1, 0.05, 0.1}));
}
void range_point_to_many_faces(benchmark::State& s) {
    for (auto _ : s) benchmark::DoNotOptimize(BV_range(perforated_plate(), Point3{0.1, 0.05, 0.1}));
}
void range_tube_to_plate(benchmark::State& s) {
    const BV_ENTITY_t plate = shapes::slab(0.3, 0.2, 0.01);
    // The axis leans at 45 degrees, so the cylinder is neither parallel nor square to the plate.
    const BV_ENTITY_t tube = BV_BODY_create_solid_cyl({0, 0, 0.01}, {1, 0, 1}, {0, 1, 0}, 0.025, 0.2);
    for (auto _ : s) benchmark::DoNotOptimize(BV_range(plate, tube));
}
void range_free_form_to_tube(benchmark::State& s) {
    const BV_ENTITY_t panel = shapes::free_form_panel(0.3, 0.03), tube = shapes::tube(0.025, 0.1);
    BV_BODY_transform(tube, BV_TRANSF_create_translation({0, 0, 0.04}));
    for (auto _ : s) benchmark::DoNotOptimize(BV_range(panel, tube));
}
void pick_through_many_faces(benchmark::State& s) {
    // The line at x = y = 0.001 passes between the holes: the nearest centre, at 0.01 and 0.01, is
    // 0.0127 away, more than the radius of 0.004.
    for (auto _ : s) benchmark::DoNotOptimize(BV_BODY_pick_topols(perforated_plate(), {0.001, 0.001, 0.1}, {0, 0, 1}));
}
void clash_of_two_faces(benchmark::State& s) {
    // Both sheets are placed at the origin, one with its normal along z and the other along y, so
    // they cross along the x axis and there is a clash to find.
    const BV_ENTITY_t a = BV_BODY_create_sheet_rectangle({}, {0, 0, 1}, {1, 0, 0}, 0.3, 0.2);
    const BV_ENTITY_t b = BV_BODY_create_sheet_rectangle({}, {0, 1, 0}, {1, 0, 0}, 0.2, 0.1);
    for (auto _ : s) benchmark::DoNotOptimize(BV_TOPOL_clash(a, b, s.range(0)));
}
void check_plate(benchmark::State& s) {
    const BV_ENTITY_t plate = shapes::slab(0.3, 0.2, 0.01);
    for (auto _ : s) benchmark::DoNotOptimize(BV_BODY_check(plate));
}
void volume_of_many_faces(benchmark::State& s) {
    for (auto _ : s) benchmark::DoNotOptimize(BV_TOPOL_eval_mass_props(perforated_plate()));
}
void box_of_free_form(benchmark::State& s) {
    const BV_ENTITY_t panel = shapes::free_form_panel(0.3, 0.03);
    for (auto _ : s) benchmark::DoNotOptimize(BV_TOPOL_find_box(panel));
}
} // namespace

BENCHMARK(adopt_and_undo)->Unit(benchmark::kMicrosecond);
BENCHMARK(copy_body)->Unit(benchmark::kMicrosecond);
BENCHMARK(move_body)->Unit(benchmark::kMicrosecond);
BENCHMARK(label_all_faces)->Unit(benchmark::kMicrosecond);
BENCHMARK(store_and_read)->Unit(benchmark::kMicrosecond);
BENCHMARK(neighbours_of_all_faces)->Unit(benchmark::kMicrosecond);
BENCHMARK(loops_of_a_perforated_face)->Unit(benchmark::kMicrosecond);
BENCHMARK(range_point_to_face)->Unit(benchmark::kMicrosecond);
BENCHMARK(range_point_to_free_form)->Unit(benchmark::kMicrosecond);
BENCHMARK(range_point_to_many_faces)->Unit(benchmark::kMicrosecond);
BENCHMARK(range_tube_to_plate)->Unit(benchmark::kMicrosecond);
BENCHMARK(range_free_form_to_tube)->Unit(benchmark::kMicrosecond);
BENCHMARK(pick_through_many_faces)->Unit(benchmark::kMicrosecond);
// The argument is handed on as the third parameter of BV_TOPOL_clash, so the same pair is timed
// with 0 and with 1.
BENCHMARK(clash_of_two_faces)->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);
BENCHMARK(check_plate)->Unit(benchmark::kMicrosecond);
BENCHMARK(volume_of_many_faces)->Unit(benchmark::kMicrosecond);
BENCHMARK(box_of_free_form)->Unit(benchmark::kMicrosecond);
