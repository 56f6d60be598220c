// Copying, replacing and deleting trees of objects, and the references between them.
#include "host/om/update.h"
#include "thing.h"
#include <gtest/gtest.h>

using namespace test;
using KYR::OM::find;

// The tree has a reference to its own top and a link to an object outside. In the copy the first
// must lead to the copied top, while the second still leads to the same outside object.
TEST(Object, ACopiedTreeRefersToItselfAndOwnsItsOwnParts) {
    const tag_t part = KYR::OM::Factory<Part>::Create()->ask_tag(), other = KYR::OM::Factory<Part>::Create()->ask_tag();
    Thing *top = make(part, 1), *child = make(part, 2), *outside = make(part, 3), *beside = make(other, 4);
    top->SetChild(0, child);
    child->SetOther(top);
    child->SetLink(outside->ask_tag());

    // The copy goes into the part of the object given second, here the other part.
    Thing* copy = dynamic_cast<Thing*>(KYR::OM::deep_copy(*top, beside));
    Thing* copied_child = copy->GetChildren().at(0);
    ASSERT_TRUE(copied_child);
    EXPECT_NE(copied_child, child);
    EXPECT_EQ(copied_child->GetNumber(), 2);
    EXPECT_EQ(copied_child->GetOther(), copy);
    EXPECT_EQ(copied_child->GetLink(), outside->ask_tag());
    EXPECT_EQ(copied_child->ask_part(), other);
    EXPECT_EQ(KYR::OM::of_number(other, KYR::OM::ask_number(copied_child->ask_tag())), copied_child->ask_tag());

    // The tag is noted first, because the pointer is dead after the destruction.
    const tag_t gone = copied_child->ask_tag();
    KYR::OM::destroy(copy);
    EXPECT_EQ(find(gone), nullptr);
    EXPECT_EQ(find(child->ask_tag()), child);
}

TEST(Object, ReplacedDataKeepTheTagAndTakeTheOldDataAway) {
    const tag_t part = KYR::OM::Factory<Part>::Create()->ask_tag();
    Thing *old = make(part, 1), *fresh = make(part, 2), *old_child = make(part, 3), *fresh_child = make(part, 4);
    old->SetChild(0, old_child);
    fresh->SetChild(0, fresh_child);
    // Both objects are gone after the replacement, so their tags are taken while they can still be
    // asked.
    const tag_t old_child_tag = old_child->ask_tag(), fresh_tag = fresh->ask_tag();
    const auto mark = UNDO_KY_set_mark();
    KYR::OM::replace_data(*old, *fresh);
    EXPECT_EQ(old->GetNumber(), 2);
    EXPECT_EQ(old->GetChildren().at(0), fresh_child);
    EXPECT_EQ(fresh_child->ask_owner(), old);
    EXPECT_EQ(find(old_child_tag), nullptr);
    EXPECT_EQ(find(fresh_tag), nullptr);
    UNDO_KY_undo_to_mark(mark);
    // The pointers from before are used again: the undo must bring back the very same objects,
    // with their former owners.
    EXPECT_EQ(old->GetChildren().at(0), old_child);
    EXPECT_EQ(old_child->ask_owner(), old);
    EXPECT_EQ(fresh_child->ask_owner(), fresh);
}

TEST(Object, WhatAnotherOwnerTookOverSurvives) {
    const tag_t part = KYR::OM::Factory<Part>::Create()->ask_tag();
    Thing *builder = make(part, 1), *feature = make(part, 2), *collector = make(part, 3);
    builder->SetChild(0, collector);
    // The later owner counts. Destroying the builder, which still lists the collector as its
    // child, must not take it along.
    feature->SetChild(0, collector);
    EXPECT_EQ(KYR::OM::referencing(collector->ask_tag(), Thing::ThisClass()),
              (std::vector<KYR::OM::Object*>{builder, feature}));
    KYR::OM::destroy(builder);
    EXPECT_EQ(feature->GetChildren().at(0), collector);
    // The collector and the feature now list each other as children. The search for the top must
    // end in spite of that, at the feature.
    collector->SetChild(0, feature); // nobody owns what it belongs to
    EXPECT_EQ(collector->ask_top(), feature);
}

TEST(Object, AnIndexBehindTheEndIsRefused) {
    Thing* t = make(KYR::OM::Factory<Part>::Create()->ask_tag(), 1);
    // The list is empty, so index 0 would append, while 1 would leave a gap. The refused call must
    // not change the list.
    EXPECT_THROW(t->SetChild(1, t), KYR::Error::Exception);
    EXPECT_TRUE(t->GetChildren().empty());
}

// One condemned object is kept by its user. The other two form a chain: the second becomes free
// only when the first is gone, and one sweep must take both.
TEST(Object, TheSweepTakesCondemnedObjectsThatNothingRefersTo) {
    const tag_t part = KYR::OM::Factory<Part>::Create()->ask_tag();
    Thing *user = make(part, 1), *used = make(part, Thing::condemned), *chain = make(part, Thing::condemned);
    user->SetOther(used);
    chain->SetOther(make(part, Thing::condemned));
    UPDATE_sweep_condemned();
    EXPECT_EQ(KYR::OM::objects_of(part, Thing::ThisClass()), (std::vector<KYR::OM::Object*>{user, used}));
}
