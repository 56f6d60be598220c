// Who refers to whom stays right through changes, deletions and undo.
#include "host/om/undo.h"
#include "thing.h"
#include <algorithm>
#include <gtest/gtest.h>
#include <random>

using namespace test;
using KYR::OM::Object;

// Compares the answers of referencing() with a plain search over the same objects, after each of
// 2000 random steps that create, delete, merge, re-point, mark, undo or redo. The list holds tags
// and not pointers, because a step may take an object away and a later undo may bring it back. The
// seed is fixed, so a step that fails comes again at the next run.
TEST(References, AreTheSameAsASearchThroughAllObjectsWhateverHappens) {
    const tag_t part = KYR::OM::Factory<Part>::Create()->ask_tag();
    std::vector<tag_t> all;
    for (int i = 0; i < 12; ++i) all.push_back(make(part, i)->ask_tag());
    std::mt19937 random(7);
    const auto any = [&] { return KYR::OM::find_as<Thing>(all[random() % all.size()]); };
    std::vector<UNDO_mark_t> marks{UNDO_KY_set_mark()};

    for (int step = 0; step < 2000; ++step) {
        Thing *a = any(), *b = any();
        switch (random() % 12) {
        case 0:
            marks.push_back(UNDO_KY_set_mark());
            break;
        case 1:
            UNDO_KY_undo_to_mark(marks.back());
            // The first mark stays, so that marks.back() exists in every later step.
            if (marks.size() > 1) marks.pop_back();
            break;
        case 5:
            if (!a) break;
            a->SetNumber(step);
            UNDO_KY_undo_to_mark(marks.back());
            KYR::OM::referencing(all[0], Thing::ThisClass()); // the answers of the undone state are remembered
            UNDO_KY_redo();
            break;
        case 2:
            KYR::OM::destroy(a);
            break;
        case 3:
            all.push_back(make(part, step)->ask_tag());
            break;
        case 4:
            if (a && b && a != b) KYR::OM::replace_data(*a, *b);
            break;
        default:
            // b may be null here, so references are also set to nothing.
            if (a) a->SetOther(b);
        }
        const tag_t target = all[random() % all.size()];
        std::vector<Object*> expected;
        for (const tag_t t : all)
            if (auto* o = KYR::OM::find_as<Thing>(t); o && o->GetOther().tag == target) expected.push_back(o);
        // The vectors are compared element by element, and replace_data and undo say nothing about
        // order, so the search result is put in order of tags.
        std::sort(expected.begin(), expected.end(), [](auto* x, auto* y) { return x->ask_tag() < y->ask_tag(); });
        ASSERT_EQ(KYR::OM::referencing(target, Thing::ThisClass()), expected) << "step " << step;
    }
}
