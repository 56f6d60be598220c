// Searches along an interval: where a function is zero, or lowest. Each ends when the place is known within `least`.
#pragma once
#include <algorithm>
#include <cmath>
#include <vector>

namespace KYR::Math {
// The function has other signs at the two ends; its values there are known. Takes chords, and every third time the
// middle, which also ends where a chord hardly moves.
template <class F> double root_between(double a, double b, double at_a, double at_b, double least, const F& f) {
    for (int k = 0; k < 100 && a < b; ++k) {
        const double x = k % 3 == 2 ? (a + b) / 2 : a + (b - a) * at_a / (at_a - at_b), at_x = f(x);
        if (at_x == 0 || std::min(x - a, b - x) <= least) return x;
        (at_x * at_a > 0 ? a : b) = x;
        (at_x * at_a > 0 ? at_a : at_b) = at_x;
    }
    return (a + b) / 2;
}

struct ValueAndSlope {
    double value, slope;
};
// The function rises from below zero at `a` to above it at `b`, and knows its slope: Newton's method from `x`, held
// within the ends.
template <class F> double rising_root_between(double a, double b, double x, double least, const F& f) {
    for (int k = 0; k < 60; ++k) {
        const ValueAndSlope at = f(x);
        (at.value > 0 ? b : a) = x;
        double next = at.slope > 0 ? x - at.value / at.slope : a - 1;
        if (next <= a || next >= b) next = (a + b) / 2;
        const double step = std::abs(next - x);
        x = next;
        if (step < least) break;
    }
    return x;
}

// The function first falls and then rises: golden sections.
template <class F> double lowest_between(double a, double b, double least, const F& f) {
    constexpr double golden = 0.3819660112501051;
    double x = a + golden * (b - a), y = b - golden * (b - a), at_x = f(x), at_y = f(y);
    while (b - a > least) {
        if (at_x < at_y) {
            b = y;
            y = x;
            at_y = at_x;
            at_x = f(x = a + golden * (b - a));
        } else {
            a = x;
            x = y;
            at_x = at_y;
            at_y = f(y = b - golden * (b - a));
        }
    }
    return (a + b) / 2;
}

// Where a condition ends that holds at `a` and no more at `b`: the first place found behind it.
template <class F> double end_between(double a, double b, const F& holds) {
    for (int i = 0; i < 50; ++i) (holds((a + b) / 2) ? a : b) = (a + b) / 2;
    return b;
}
// The most below `limit` for which a condition holds that also holds for all that is less. 0: it never holds.
template <class F> double most_below(double limit, double least, const F& holds) {
    double most = 0;
    for (double step = limit / 2; step > least; step /= 2)
        if (holds(most + step)) most += step;
    return most;
}
// One level for all places along a line: what lies below it, at the places that are as high, is the most there can be.
inline double fullest_level(std::vector<double> heights) {
    std::ranges::sort(heights);
    double level = 0, most = 0;
    for (std::size_t i = 0; i < heights.size(); ++i)
        if (const double below = heights[i] * static_cast<double>(heights.size() - i); below > most)
            most = below, level = heights[i];
    return level;
}
} // namespace KYR::Math
