// Rows of welds along a path.
#include "host/system/error.h"
#include "weld/base/geometry/path.h"
#include "weld/base/terms/faults.h"
#include <cmath>
#include <gtest/gtest.h>

using namespace KYR::Weld;

// Each row names spacing, length or number as the unknown, gives LayOutSkipWelds the other two
// with the path's length, and checks the completed layout. A row's input starts with the stretches
// kept free at both ends, then spacing, length and number. In the first row 100 - 10 - 5 leaves
// 85, four welds of 15 take 60, and the remaining 25 is shared by three gaps of 25 / 3.
TEST(SkipWelds, ThirdValueFollowsFromTheOthers) {
    const struct {
        SkipInput in;
        double path, spacing, length;
        int number;
        // Start counts from the beginning of the path and end from its far end, so {10, 75} on a
        // path of 100 is a weld from 10 to 25. With across set, {15, 5} runs from 5 before the
        // closing point to 15 behind it, 20 in all.
        std::vector<SkipSegment> segments;
    } cases[] = {
        {{10, 5, 0, 15, 4, SkipInput::Spacing},
         100,
         25 / 3.,
         15,
         4,
         {{10, 75}, {100 / 3., 155 / 3.}, {170 / 3., 85 / 3.}, {80, 5}}},
        {{0, 0, 10, 0, 3, SkipInput::Length}, 80, 10, 20, 3, {{0, 60}, {30, 30}, {60, 0}}},
        {{0, 0, 10, 0, 4, SkipInput::Length, 0.01, true}, 80, 10, 10, 4, {{0, 70}, {20, 50}, {40, 30}, {60, 10}}},
        // Half a weld more is left out, a larger part of one is made and ends with the path.
        {{0, 0, 10, 20, 0, SkipInput::Number}, 95, 10, 20, 3, {{0, 75}, {30, 45}, {60, 15}}},
        {{0, 0, 10, 20, 0, SkipInput::Number}, 100, 10, 20, 4, {{0, 80}, {30, 50}, {60, 20}, {90, 0}}},
        {{0, 0, 10, 20, 0, SkipInput::Number, 0.01, true}, 118, 10, 20, 3, {{0, 98}, {30, 68}, {60, 38}}},
        // The last one ends at the limit.
        {{5, 12, 10, 15, 0, SkipInput::Number}, 100, 10, 15, 4, {{5, 80}, {30, 55}, {55, 30}, {80, 12}}},
        {{0, 25, 10, 20, 0, SkipInput::Number}, 100, 10, 20, 3, {{0, 80}, {30, 50}, {60, 25}}},
        // From 25 before the closing point to 15 behind it.
        {{15, 25, 0, 20, 2, SkipInput::Spacing, 0.01, true, true}, 100, 0, 20, 2, {{75, 5}, {15, 5, true}}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        const SkipLayout l = LayOutSkipWelds(c.in, c.path);
        EXPECT_NEAR(l.spacing, c.spacing, 1e-9);
        EXPECT_NEAR(l.length, c.length, 1e-9);
        EXPECT_EQ(l.number, c.number);
        // A different count ends the test here, because the loop below uses one index for both
        // lists.
        ASSERT_EQ(l.segments.size(), c.segments.size());
        for (std::size_t i = 0; i < l.segments.size(); ++i) {
            EXPECT_NEAR(l.segments[i].start, c.segments[i].start, 1e-9) << i;
            EXPECT_NEAR(l.segments[i].end, c.segments[i].end, 1e-9) << i;
            EXPECT_EQ(l.segments[i].across, c.segments[i].across) << i;
        }
    }
}

TEST(SkipWelds, WithoutRoomThereAreNone) {
    // In the first row 100 - 60 - 50 is negative; in the second two welds of 60 need 120 of the
    // 100 there are.
    const std::pair<SkipInput, int> cases[] = {
        {{60, 50, 10, 0, 2, SkipInput::Length}, Fault::path_too_short}, // the limits overlap
        {{0, 0, 0, 60, 2, SkipInput::Spacing}, Fault::path_too_short},  // so would the welds
        {{0, 0, 10, 0, 0, SkipInput::Length}, Fault::no_segments},      // none asked for
        {{0, 0, 0, 0, 0, SkipInput::Number}, Fault::no_segments},       // endless many
        {{0, 0, 10, 0, 2, SkipInput::Length, 0.01, true, true}, Fault::ends_coincide},
    };
    for (const auto& [in, code] : cases) {
        try {
            LayOutSkipWelds(in, 100);
            // Reached only if the layout came back without an exception.
            ADD_FAILURE() << code;
        } catch (const KYR::Error::Exception& e) { EXPECT_EQ(e.askCode(), code); }
    }
}
