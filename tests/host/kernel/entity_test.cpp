// Numbers, attributes and undo of bodies that an operation changes.
#include "host/kernel/measure.h"
#include "host/kernel/measured.h"
#include "host/kernel/modify.h"
#include "host/kernel/occ.h"
#include "host/kernel/primitives.h"
#include "host/kernel/topology.h"
#include "tests/shapes.h"
#include <algorithm>
#include <gtest/gtest.h>
#include <numbers>

namespace {
const int face_label = BV_ATTDEF_create({"test/label", BV_CLASS::face, BV_FIELD::ints});

// Numbers the faces upwards from first in the order in which the body lists them: a slab with
// first = 1 gets 1 to 6.
void label_faces(BV_ENTITY_t body, int first) {
    for (const BV_ENTITY_t f : BV_BODY_ask_faces(body)) BV_ATTRIB_set_ints(f, face_label, std::array{first++});
}
// Sorted, so that comparisons don't depend on the order of faces and front() is the smallest
// label. A face without a label adds nothing, which lets the size show how many labels there are.
std::vector<int> face_labels(BV_ENTITY_t body) {
    std::vector<int> out;
    for (const BV_ENTITY_t f : BV_BODY_ask_faces(body))
        for (const int l : BV_ATTRIB_ask_ints(f, face_label)) out.push_back(l);
    std::sort(out.begin(), out.end());
    return out;
}
// With nothing in keep the tool is used up, so its handle is dead after the call.
std::vector<BV_track> cut(BV_ENTITY_t body, BV_ENTITY_t tool) {
    return BV_BODY_boolean_2(body, tool, {.function = BV_subtract, .keep = {}}).track;
}
bool alive(const BV_list& l) { return std::all_of(l.begin(), l.end(), BV_ENTITY_is); }
} // namespace

TEST(Entity, keeps_what_was_found_out_of_its_faces_until_it_changes) {
    // Static, because the function given to BV_FACE_ask_once captures nothing and still has to
    // count its calls. It is set to 0 apart from its definition so that a repeated run in one
    // process starts afresh.
    static int asked;
    asked = 0;
    const BV_ENTITY_t body = shapes::slab(0.317, 0.209, 0.011);
    const double whole = 2 * (0.317 * 0.209 + 0.317 * 0.011 + 0.209 * 0.011), mouth = std::numbers::pi * 0.013 * 0.013;
    const auto area = [&] {
        double sum = 0;
        for (const BV_ENTITY_t face : BV_BODY_ask_faces(body))
            sum += BV_FACE_ask_once(face, [](BV_ENTITY_t f) { return ++asked, BV_TOPOL_eval_mass_props(f).amount; });
        return sum;
    };
    for (int i = 0; i < 2; ++i) EXPECT_NEAR(area(), whole, 1e-9);
    // Two rounds over six faces, but six calls: the second round lives on the answers of the
    // first.
    EXPECT_EQ(asked, 6);
    const BV_MARK_t mark = BV_MARK_create();
    cut(body, BV_BODY_create_solid_cyl({0.021, 0, -0.1}, {0, 0, 1}, {1, 0, 0}, 0.013, 0.2));
    // The hole takes its mouth from the top and the bottom and adds its wall, 2 * pi * r * h. That
    // is written as 2 * mouth / r * h, with r = 0.013 and the plate's thickness h = 0.011.
    EXPECT_NEAR(area(), whole - 2 * mouth + 2 * mouth / 0.013 * 0.011, 1e-9);
    BV_MARK_goto(mark);
    EXPECT_NEAR(area(), whole, 1e-9);
    asked = 0;
    label_faces(body, 1); // by which an answer may go, too
    area();
    // Setting a label drops the kept answers of all six faces, though their shape is the same.
    EXPECT_EQ(asked, 6);
}

TEST(Entity, keeps_numbers_and_labels_through_a_cut_and_its_undo) {
    const BV_ENTITY_t body = shapes::slab(0.3, 0.2, 0.01);
    label_faces(body, 1);
    // Kept as handles, since the undo must bring back the same numbers in the same order and not
    // just equal shapes.
    const BV_list faces = BV_BODY_ask_faces(body), edges = BV_BODY_ask_edges(body);
    const BV_MARK_t mark = BV_MARK_create();

    // A groove along the top divides the top face and notches two sides.
    const BV_ENTITY_t tool = BV_BODY_create_solid_block({0, 0, -0.002}, {0, 0, 1}, {1, 0, 0}, 0.02, 0.4, 0.01);
    // Labels from 100 on tell faces that come from the tool from those of the slab, which has 1 to
    // 6.
    label_faces(tool, 100);
    const std::vector<BV_track> track = cut(body, tool);
    EXPECT_FALSE(BV_ENTITY_is(tool));
    EXPECT_TRUE(alive(faces));
    EXPECT_TRUE(alive(edges));
    const BV_list after = BV_BODY_ask_faces(body);
    // Six faces, one more because the top is now two, and three from the groove: its floor and two
    // walls. The notched sides stay one face each.
    EXPECT_EQ(after.size(), 10u);
    const std::vector<int> found = face_labels(body);
    EXPECT_EQ(found.size(), 10u) << "every face has a label, also the groove's walls";
    EXPECT_EQ(std::count_if(found.begin(), found.end(), [](int l) { return l >= 100; }), 3);
    // Edges of the top are divided as well, so the class is asked to make sure that the entry
    // found is about a face.
    const auto split = std::find_if(track.begin(), track.end(), [&](const BV_track& t) {
        return t.kind == BV_TRACK::split && BV_ENTITY_ask_class(t.from[0]) == BV_CLASS::face;
    });
    ASSERT_NE(split, track.end());
    ASSERT_EQ(split->to.size(), 2u);
    EXPECT_EQ(BV_ATTRIB_ask_ints(split->to[0], face_label), BV_ATTRIB_ask_ints(split->to[1], face_label));

    BV_MARK_goto(mark);
    EXPECT_EQ(BV_BODY_ask_faces(body), faces);
    EXPECT_EQ(BV_BODY_ask_edges(body), edges);
    EXPECT_EQ(face_labels(body), (std::vector{1, 2, 3, 4, 5, 6}));
    // The tool was made after the mark, so going back leads to a time when it did not exist yet,
    // and not to one before the cut in which it still lived.
    EXPECT_FALSE(BV_ENTITY_is(tool));
    cut(body, shapes::slab(0.1, 0.1, 0.1)); // the undone state can be changed and undone again
    // This tool has no labels, so only the six of the slab are found, however many faces the cut
    // adds.
    EXPECT_EQ(face_labels(body).size(), 6u);
    BV_MARK_goto(mark);
    EXPECT_EQ(BV_BODY_ask_faces(body), faces);
}

TEST(Entity, undoes_a_change_after_a_label_was_set_under_the_same_mark) {
    const BV_ENTITY_t body = shapes::slab(0.1, 0.1, 0.01);
    const BV_MARK_t outer = BV_MARK_create();
    label_faces(body, 1);
    const BV_ENTITY_t copy = BV_ENTITY_copy(body);
    const BV_MARK_t inner = BV_MARK_create();
    label_faces(body, 50);
    EXPECT_EQ(face_labels(copy).front(), 1) << "a copy does not see later labels";
    // Null and a handle that is named twice are allowed in the list.
    BV_ENTITY_delete({body, BV_ENTITY_null, copy, copy});
    EXPECT_FALSE(BV_ENTITY_is(body));
    BV_MARK_goto(inner);
    // Two things are undone at once: the deletion of both bodies and the labels from 50 on, which
    // had replaced those from 1 on.
    EXPECT_EQ(face_labels(body).front(), 1);
    EXPECT_EQ(face_labels(copy).front(), 1);
    BV_MARK_goto(outer);
    // The outer mark is older than the labels and the copy, so neither is left.
    EXPECT_TRUE(face_labels(body).empty());
    EXPECT_FALSE(BV_ENTITY_is(copy));
}

TEST(Entity, a_copy_does_not_feel_what_happens_to_the_original) {
    const BV_ENTITY_t body = shapes::slab(0.1, 0.1, 0.01), copy = BV_ENTITY_copy(body);
    const auto roughest_vertex = [](BV_ENTITY_t b) {
        double worst = 0;
        for (const BV_ENTITY_t v : BV_BODY_ask_vertices(b)) worst = std::max(worst, BV_VERTEX_ask_precision(v));
        return worst;
    };
    const double before = roughest_vertex(copy);
    // A block at the plate's corner, with a gap that the union closes by making the corner rough.
    const BV_ENTITY_t block =
        BV_BODY_create_solid_block({0.025, 0.025, 1.5e-5}, {0, 0, 1}, {1, 0, 0}, 0.05, 0.05, 0.05);
    BV_BODY_boolean_2(body, block, {.function = BV_unite, .tolerance = 2.54e-5, .keep = {}});
    EXPECT_GT(roughest_vertex(body), 5e-6);
    // Compared exactly: if the copy shared its vertices with the body, the coarser precision from
    // the union would show up here.
    EXPECT_EQ(roughest_vertex(copy), before);
    EXPECT_EQ(BV_BODY_ask_faces(copy).size(), 6u);
}

TEST(Entity, a_kept_state_brings_back_faces_and_labels) {
    const BV_ENTITY_t body = shapes::slab(0.3, 0.2, 0.01);
    label_faces(body, 1);
    const BV_list faces = BV_BODY_ask_faces(body);
    const BV_ENTITY_t state = BV_BODY_ask_state(body);
    cut(body, shapes::slab(0.01, 0.3, 0.1));
    ASSERT_NE(BV_BODY_ask_faces(body), faces);
    // The mark comes after the cut, so that going back to it shows that setting a state is itself
    // a change that can be undone.
    const BV_MARK_t mark = BV_MARK_create();
    BV_BODY_set_state(body, state);
    EXPECT_EQ(BV_BODY_ask_faces(body), faces);
    EXPECT_EQ(face_labels(body), (std::vector{1, 2, 3, 4, 5, 6}));
    BV_MARK_goto(mark);
    EXPECT_NE(BV_BODY_ask_faces(body), faces);

    // Two bodies from one state: no number may stand for two faces.
    const BV_ENTITY_t second = BV_BODY_create_from_state(state);
    BV_ENTITY_delete(body);
    // Second and third take on the same state, whose face numbers can belong to only one of them.
    // Asking each face for its body shows whether the other got numbers of its own.
    BV_BODY_set_state(second, state);
    const BV_ENTITY_t third = BV_BODY_create_solid_block({0, 0, 0}, {0, 0, 1}, {1, 0, 0}, 1, 1, 1);
    BV_BODY_set_state(third, state);
    for (const BV_ENTITY_t f : BV_BODY_ask_faces(third)) EXPECT_EQ(BV_FACE_ask_body(f), third);
    for (const BV_ENTITY_t f : BV_BODY_ask_faces(second)) EXPECT_EQ(BV_FACE_ask_body(f), second);
}

TEST(Entity, errors_of_the_kernel_are_told_from_others) {
    // Tells three outcomes apart: -1 when nothing was thrown, 0 when the exception did not come
    // from the kernel, and otherwise the kernel's code.
    const auto last_error = [](auto&& f) -> int {
        try {
            f();
        } catch (const KYR::Error::Exception&) {
            const auto e = BV_ERROR_ask_last();
            return e ? e->code : 0;
        }
        return -1;
    };
    const BV_ENTITY_t body = shapes::slab(1, 1, 1);
    EXPECT_EQ(last_error([&] { BV_BODY_ask_faces(BV_ENTITY_t{4000000000u}); }), BV_ERROR_dead_entity);
    EXPECT_EQ(last_error([&] { BV_FACE_ask_edges(body); }), BV_ERROR_wrong_class);
    EXPECT_EQ(last_error([&] { shapes::slab(0, 1, 1); }), BV_ERROR_bad_argument);
    // A Standard_Failure of Open CASCADE thrown inside occ_call has to come out as an error of the
    // kernel.
    EXPECT_EQ(last_error([&] { occ_call("f", []() -> int { throw Standard_Failure("no"); }); }), BV_ERROR_failed);
    // Comes straight after a failure of the kernel, whose code must not be reported again for an
    // error raised elsewhere.
    EXPECT_EQ(last_error([&] { ERROR_raise(200); }), 0);
    EXPECT_FALSE(BV_ERROR_ask_last());
}
