// Reads, checks and words the weld data of a segment.
#include "weld/kinds/joint/values.h"
#include "weld/kinds/joint/faults.h"
#include <algorithm>
#include <cmath>
#include <fmt/format.h>
#include <numeric>

namespace KYR::Weld::Joints {
static bool is_zero(double v) { return std::abs(v) <= 1e-10; }

bool FilletLengths::IsGiven() const { return !is_zero(throat) || !is_zero(leg1) || !is_zero(leg2); }
// A throat goes before the legs if both are given. Legs of 6 and 8 give 24; a throat of 5 gives
// 25, the area of a right-angled fillet with equal legs.
double FilletLengths::Area() const { return is_zero(throat) ? leg1 * leg2 / 2 : throat * throat; }

double Bevel::Upper() const { return (*this)[Position::UpperChamfer].thickness + (*this)[Position::Upper].thickness; }
double Bevel::Lower() const {
    // The middle step counts as below the root point, so that Depth() takes in each of the five
    // once.
    return (*this)[Position::Middle].thickness + (*this)[Position::Lower].thickness +
           (*this)[Position::LowerChamfer].thickness;
}
bool Bevel::IsPrepared() const { return !is_zero(Depth()); }

Step SegmentValues::AskStep(Side side, Position p) const {
    const auto found = std::ranges::find((*this)[side], p, &Step::position);
    // A step that is lacking comes back with its position and zeros, so callers need no test for
    // it.
    return found == (*this)[side].end() ? Step{p} : *found;
}
void SegmentValues::SetStep(Side side, const Step& step) {
    std::vector<Step>& steps = (*this)[side];
    // A step at a known position is replaced where it stands, which keeps the order of the others.
    if (const auto found = std::ranges::find(steps, step.position, &Step::position); found != steps.end())
        *found = step;
    else
        steps.push_back(step);
}
bool SegmentValues::HasFillets() const {
    return mold.throat + mold.leg1 + mold.leg2 + opposite.throat + opposite.leg1 + opposite.leg2 > 1e-10;
}
bool SegmentValues::AreStepsValid() const {
    // The angle may lean either way. A NaN fails these comparisons, so it is invalid too.
    const auto valid = [](const Step& s) { return std::abs(s.angle) <= 89 && s.thickness >= 0; };
    return std::ranges::all_of(sides[0], valid) && std::ranges::all_of(sides[1], valid);
}
void SegmentValues::RefuseInvalidSteps() const {
    if (!AreStepsValid()) ERROR_raise(Fault::bad_bevel_step);
}
Bevel SegmentValues::AskBevel(Side side, Type type) const {
    const bool square_below = type == Type::Corner && side != Side::First;
    Bevel bevel;
    // A copy, so that the angle set to zero below does not reach the stored step. If two steps
    // share a position the later one wins here, while AskStep finds the earlier.
    for (Step step : (*this)[side]) {
        // The position becomes an index into five steps, so others must not get through.
        if (step.position < Position::UpperChamfer || step.position > Position::LowerChamfer) continue;
        // The step keeps its thickness and loses its angle, so the depth of the bevel stays the
        // same.
        if (square_below && step.position >= Position::Lower) step.angle = 0;
        bevel.steps[static_cast<std::size_t>(step.position)] = step;
    }
    // A plate without steps gets no root opening either.
    if (!square_below && !(*this)[side].empty()) bevel.root_opening = root_opening;
    return bevel;
}

// Steps go field by field, since the bytes between their fields hold anything.
void SegmentValues::pack(std::string& out) const {
    for (const std::vector<Step>& steps : sides) {
        // The count goes ahead of the steps, since unpack needs it to know where they end. The
        // order of what follows is the stored format: a change here needs the same change in
        // unpack.
        OM::pack(out, static_cast<std::uint32_t>(steps.size()));
        for (const Step& s : steps) OM::pack(out, s.position), OM::pack(out, s.thickness), OM::pack(out, s.angle);
    }
    OM::pack(out, std::array{mold, opposite});
    OM::pack(out, std::array{root_opening, angle_between});
    OM::pack(out, std::array<char, 3>{long_point, edges_prepared, from_exit});
}
template <class T> static T next(std::string_view& in) {
    T value{};
    OM::unpack(in, value);
    return value;
}
void SegmentValues::unpack(std::string_view& in) {
    for (std::vector<Step>& steps : sides) {
        // The value may have been in use before, and its old steps must not stay ahead of those
        // read.
        steps.clear();
        for (auto n = next<std::uint32_t>(in); n > 0; --n)
            steps.push_back({next<Position>(in), next<double>(in), next<double>(in)});
    }
    for (FilletLengths* fillet : {&mold, &opposite}) *fillet = next<FilletLengths>(in);
    for (double* value : {&root_opening, &angle_between}) *value = next<double>(in);
    for (bool* flag : {&long_point, &edges_prepared, &from_exit}) *flag = next<char>(in) != 0;
}

std::string SizeText(double size, bool inches) {
    std::string text = inches ? fmt::format("{:.4f}", size) : fmt::format("{:.1f}", size);
    // In metric a whole size loses its decimal, so 8.0 becomes "8" and 4.5 stays. An infinity or
    // NaN in inches leaves here as well, since its text has no digits for stoi below.
    if (!inches || !std::isfinite(size)) return text.ends_with(".0") ? text.substr(0, text.size() - 2) : text;

    constexpr int sixteenth = 625; // in units of the last decimal
    // The last five characters are the point and four decimals, and the rest is the whole number.
    const std::string whole = text.substr(0, text.size() - 5);
    const int decimals = std::stoi(text.substr(text.size() - 4));
    // Tested on the rounded decimals: 1.3750 leaves 3750, which is 6 sixteenths, or "1 3/8".
    // 0.3000 is no multiple of 625 and stays decimal.
    if (decimals % sixteenth) return text;
    const int n = decimals / sixteenth, common = std::gcd(n, 16);
    const std::string fraction = n ? fmt::format("{}/{}", n / common, 16 / common) : "";
    return whole == "0" ? fraction : whole + ' ' + fraction;
}
std::string ParametersText(const Bevel& bevel, bool inches) {
    // A root opening of zero is still written, unlike a step without thickness, which is left out
    // below.
    std::string text = "((RO," + (is_zero(bevel.root_opening) ? "0.0" : SizeText(bevel.root_opening, inches)) + ')';
    // The number after T and A is the place of the step, not a running count: a lone middle step
    // of 3 at 0 degrees gives "(T3,3),(A3,0)". Angles are rounded to whole degrees.
    for (std::size_t i = 0; i < bevel.steps.size(); ++i)
        if (const Step& s = bevel.steps[i]; !is_zero(s.thickness))
            text += fmt::format(",(T{0},{1}),(A{0},{2:.0f})", i + 1, SizeText(s.thickness, inches), s.angle);
    return text + ')';
}
} // namespace KYR::Weld::Joints
