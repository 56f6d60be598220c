// Marks, nested roll-backs, and what comes back with them.
#include "host/om/update.h"
#include "thing.h"
#include <gtest/gtest.h>

using namespace test;
using KYR::OM::find;

// Drives marks, undo, redo and protected commands, and checks after them which objects exist,
// their values, their owners and what is logged for update. An undo returns to the state at its
// mark and keeps that mark, while the marks set after it leave the list. Redo goes forward again
// by one mark at a time, until a new change ends that way.
TEST(Undo, NestedMarksBringBackValuesOwnersAndPendingDeletions) {
    const tag_t part = KYR::OM::Factory<Part>::Create()->ask_tag();
    Thing* top = make(part, 1);
    Thing* child = make(part, 2);
    top->SetChild(0, child);
    const tag_t top_tag = top->ask_tag(), child_tag = child->ask_tag();

    const UNDO_mark_t outer = UNDO_KY_set_mark("outer");
    top->SetNumber(10);
    const UNDO_mark_t inner = UNDO_KY_set_mark("inner");
    top->SetNumber(11);
    UPDATE_log_object_to_delete(top_tag);
    KYR::OM::destroy(top);
    // The child was not destroyed by name: it goes because top owns it.
    EXPECT_EQ(find(child_tag), nullptr);

    UNDO_KY_undo_to_mark(inner);
    // The object comes back at its old address, so the pointer taken before the deletion can be
    // used again.
    EXPECT_EQ(find(top_tag), top);
    // The 10 was set before the inner mark and stays; the 11 and the deletion came after it and
    // are taken back.
    EXPECT_EQ(top->GetNumber(), 10);
    EXPECT_EQ(child->ask_owner(), top);
    EXPECT_FALSE(UPDATE_is_object_logged(top_tag));

    UNDO_KY_undo_to_mark(outer);
    EXPECT_EQ(top->GetNumber(), 1);
    EXPECT_EQ(UNDO_KY_ask_mark_list(), std::vector{outer});
}

TEST(Undo, RedoGoesForwardStepByStepUntilSomethingIsChanged) {
    const tag_t part = KYR::OM::Factory<Part>::Create()->ask_tag();
    Thing* old = make(part, 1);
    const tag_t old_tag = old->ask_tag();
    const UNDO_mark_t first = UNDO_KY_set_mark();
    Thing* made = make(part, 2);
    const tag_t made_tag = made->ask_tag();
    made->SetChild(0, old);
    // Creation and ownership lie between the two marks; the number 3, the log entry and the
    // deletion lie behind the second. Each redo below must bring back just one of these groups.
    const UNDO_mark_t second = UNDO_KY_set_mark();
    made->SetNumber(3);
    UPDATE_log_object_to_update(made_tag);
    KYR::OM::destroy(old);

    UNDO_KY_undo_to_mark(second);
    UNDO_KY_undo_to_mark(first);
    EXPECT_EQ(find(made_tag), nullptr);
    EXPECT_EQ(old->ask_owner(), nullptr);
    UNDO_KY_redo();
    ASSERT_EQ(find(made_tag), made);
    EXPECT_EQ(made->GetNumber(), 2);
    EXPECT_EQ(old->ask_owner(), made);
    EXPECT_FALSE(UPDATE_is_object_logged(made_tag));
    UNDO_KY_redo();
    EXPECT_EQ(made->GetNumber(), 3);
    EXPECT_EQ(find(old_tag), nullptr);
    EXPECT_TRUE(UPDATE_is_object_logged(made_tag));
    // The second redo reached the newest state, so there is nothing left to go forward to.
    EXPECT_THROW(UNDO_KY_redo(), KYR::Error::Exception);

    UNDO_KY_undo_to_mark(second); // came back with the first redo
    made->SetNumber(4);
    // Setting 4 after the undo drops the way forward; otherwise a redo would mix the old changes
    // with the new one.
    EXPECT_THROW(UNDO_KY_redo(), KYR::Error::Exception);
    EXPECT_EQ(find(old_tag), old);
}

TEST(Undo, ARedoLeadsAlsoPastAMarkWithNothingBehindIt) {
    Thing* made = make(KYR::OM::Factory<Part>::Create()->ask_tag(), 1);
    // Nothing happens between the marks, so one redo from the first must pass the second and reach
    // the number 2, not stop at an empty stretch.
    const UNDO_mark_t first = UNDO_KY_set_mark(), second = UNDO_KY_set_mark();
    made->SetNumber(2);
    UNDO_KY_undo_to_mark(second);
    UNDO_KY_undo_to_mark(first);
    UNDO_KY_redo();
    EXPECT_EQ(made->GetNumber(), 2);
    UNDO_KY_undo_to_mark(second); // came back too
    EXPECT_EQ(made->GetNumber(), 1);
}

TEST(Undo, AFailedCommandLeavesObjectsAndMarksAsTheyWere) {
    const tag_t part = KYR::OM::Factory<Part>::Create()->ask_tag();
    // Objects are counted against this number and not against zero, since the part may hold some
    // from the start.
    const auto count = KYR::OM::objects_of(part, KYR::OM::Object::ThisClass()).size();
    EXPECT_EQ(UNDO_protect("weld",
                           [&] {
                               make(part, 1);
                               // A code other than 0 counts as failure: it is handed back as it
                               // is, and the new Thing is taken away.
                               return 3630026;
                           }),
              3630026);
    EXPECT_EQ(UNDO_protect("weld",
                           [&]() -> int {
                               make(part, 1);
                               // An exception does not leave UNDO_protect but turns into the code
                               // 200.
                               throw std::runtime_error("no");
                           }),
              200);
    EXPECT_EQ(KYR::OM::objects_of(part, KYR::OM::Object::ThisClass()).size(), count);
    // UNDO_protect must leave no mark of its own behind.
    EXPECT_TRUE(UNDO_KY_ask_mark_list().empty());
    EXPECT_EQ(UNDO_protect("weld",
                           [&] {
                               make(part, 1);
                               // With 0 the object stays, hence count + 1.
                               return 0;
                           }),
              0);
    EXPECT_EQ(KYR::OM::objects_of(part, KYR::OM::Object::ThisClass()).size(), count + 1);
}
