// Answers that copies of the process have worked out for a row of commands.
#include "host/kernel/measure.h"
#include "host/kernel/modify.h"
#include "host/kernel/topology.h"
#include "host/system/abort/faults.h"
#include "host/system/files.h"
#include "host/ui/ahead.h"
#include "tests/code_of.h"
#include "tests/folder.h"
#include "tests/shapes.h"
#include <gtest/gtest.h>

using namespace KYR;

namespace {
// Offers the commands one after another as a row. They run in copies of the process, so what they
// change in memory, such as a counter, does not change here.
void try_all(std::size_t count, const std::function<void(std::size_t)>& command) {
    for (std::size_t i = 0; i < count; ++i) Ahead::Try(i, count, "commands", command);
    Ahead::Stop();
}
class Row : public testing::Test {
  protected:
    const BV_ENTITY_t bodies[3] = {shapes::slab(2, 3, 0.5), shapes::slab(2, 3, 0.5), shapes::slab(2, 3, 0.5)};
    int asked = 0; // here

    // The index is the key, so an answer that a copy worked out under it is found here. The
    // function runs only where no valid answer exists, and asked counts that.
    double volume(std::size_t i) {
        return Ahead::Answer(std::to_string(i), [&] {
            ++asked;
            // An error is an answer too: it has to come back from the copy and be raised here.
            if (i == 2) ERROR_raise(Fault::user_abort, "not this one");
            return BV_TOPOL_eval_mass_props(BV_list{bodies[i]}).amount;
        });
    }
    void SetUp() override {
        try_all(3, [&](std::size_t i) { volume(i); });
        // Trying does no work in this process, not even where there are no copies.
        EXPECT_EQ(asked, 0);
    }
    // The next test uses the same keys and must not find these answers.
    void TearDown() override { Ahead::Forget(); }
};
} // namespace

TEST_F(Row, TakesWhatStillHolds) {
    EXPECT_DOUBLE_EQ(volume(0), 3);
    EXPECT_EQ(code_of([&] { volume(2); }), Fault::user_abort);
    // Two, because volume(0) and volume(2) have been asked by then.
    const int others = Ahead::IsOn() ? 0 : 2; // with a single core there are no copies
    EXPECT_EQ(asked, others);
    // Cuts a hole of 1 by 1 through the plate, 0.5 thick: 3 - 0.5 = 2.5. The answer worked out
    // before no longer holds.
    BV_BODY_boolean_2(bodies[1], BV_BODY_create_solid_block({0, 0, -1}, {0, 0, 1}, {1, 0, 0}, 1, 1, 2), {BV_subtract});
    EXPECT_DOUBLE_EQ(volume(1), 2.5);
    EXPECT_EQ(asked, others + 1) << "the body has changed since";
    Ahead::Forget();
    // This body has not changed, but its answer was forgotten, so it is worked out once more.
    EXPECT_DOUBLE_EQ(volume(0), 3);
    EXPECT_EQ(asked, others + 2);
}

TEST(Ahead, ACopyLeavesAllFilesAsTheyAre) {
    const TemporaryFolder dir;
    const std::string old = dir / "old";
    WriteFile(old, "as it was");
    // Four ways to change the disk: write, delete, create and copy. Not one may show in the
    // folder.
    try_all(4, [&](std::size_t i) {
        if (i == 0) WriteFile(old, "new");
        if (i == 1) CFI_delete_file(old);
        if (i == 2) CFI_create_unique_filename(dir.string(), CFI_plain);
        if (i == 3) CFI_copy_file(old, dir / "copy");
    });
    EXPECT_EQ(CFI_list_files(dir.string()), std::vector<std::string>{"old"});
    EXPECT_EQ(ReadFile(old), "as it was");
}

TEST(Ahead, ACopyAsksTheSameQuestionOnce) {
    int asked = 0;
    try_all(2, [&](std::size_t i) {
        // The first time runs the function and makes asked 1; the other two must take that answer.
        for (int time = 0; time < 3; ++time) Ahead::Answer("the same", [&] { return ++asked; });
        // Carries the copy's count out to this process. It would be 3 if the question had been
        // worked out each time.
        Ahead::Answer(std::to_string(i), [&] { return asked; });
    });
    const bool has_copies = Ahead::IsOn();
    EXPECT_EQ(Ahead::Answer("1", [] { return 0; }), has_copies ? 1 : 0);
    Ahead::Forget();
}

TEST(Ahead, ARowAsksAgainOnlyWhatHasChanged) {
    const BV_ENTITY_t body = shapes::slab(2, 3, 0.5);
    int asked = 0;
    const auto volume = [&] {
        return Ahead::Answer("volume", [&] {
            ++asked;
            return BV_TOPOL_eval_mass_props(BV_list{body}).amount;
        });
    };
    // From here on, answers given in this process are kept as well, without any copies.
    Ahead::Remember();
    EXPECT_DOUBLE_EQ(volume() + volume(), 6);
    EXPECT_EQ(asked, 1);
    BV_BODY_boolean_2(body, BV_BODY_create_solid_block({0, 0, -1}, {0, 0, 1}, {1, 0, 0}, 1, 1, 2), {BV_subtract});
    EXPECT_DOUBLE_EQ(volume(), 2.5);
    Ahead::Forget();
    // Forgetting also ends the remembering, so both calls do the work: 2 + 2 = 4.
    volume(), volume();
    EXPECT_EQ(asked, 4);
}

TEST(Ahead, ABodyComesWithItsSizes) {
    const auto block = [](std::size_t i) { // 2 by 3 by 0.5
        // A tag means nothing in another process. So the copy writes the body out as text, and
        // this process reads it back into a body of its own.
        return Ahead::Answer(
            std::to_string(i), [] { return shapes::slab(2, 3, 0.5); },
            [](BV_ENTITY_t body) { return Ahead::WriteBody(body, {}); },
            [](std::string_view in) { return Ahead::ReadBody(in, {}); });
    };
    try_all(2, block);
    const BV_ENTITY_t body = block(1);
    Ahead::Forget();
    EXPECT_DOUBLE_EQ(BV_TOPOL_eval_mass_props(body).amount, 3);
    // The whole surface: 2 * (2 * 3 + 2 * 0.5 + 3 * 0.5) = 17.
    EXPECT_DOUBLE_EQ(BV_TOPOL_eval_mass_props(body).periphery, 17);
    for (const BV_ENTITY_t face : BV_BODY_ask_faces(body)) {
        const Box3 box = BV_TOPOL_find_box(face);
        const Vector3 size = box.hi - box.lo;
        // The direction in which a face's box is flat tells which face it is: across x 3 * 0.5,
        // across y 2 * 0.5, otherwise 2 * 3.
        const double area = size.x < 0.1 ? 1.5 : size.y < 0.1 ? 1 : 6;
        EXPECT_NEAR(BV_TOPOL_eval_mass_props(face).amount, area, 1e-12);
        EXPECT_LT(distance(BV_TOPOL_eval_mass_props(face).centre, middle(box.lo, box.hi)), 1e-6);
    }
}
