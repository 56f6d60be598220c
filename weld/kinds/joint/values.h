// The weld data of one segment of a joint: bevel steps of both plates, fillet sizes and root opening.
// Builders, exits and features all pass this one value around. Lengths are in units of the part, angles in DEGREES.
#pragma once
#include "weld/kinds/joint/terms.h"

namespace KYR::Weld::Joints {
struct Step {
    Position position{};
    double thickness = 0, angle = 0; // the thickness is how much of the plate's the step takes
    bool operator==(const Step&) const = default;
};
struct FilletLengths { // by its throat, or by its legs
    double throat = 0, leg1 = 0, leg2 = 0;
    bool IsGiven() const;
    double Area() const;
    bool operator==(const FilletLengths&) const = default;
};

// One plate's steps by their places; those that it lacks are zero.
struct Bevel {
    double root_opening = 0;
    std::array<Step, 5> steps{};
    const Step& operator[](Position p) const { return steps[static_cast<std::size_t>(p)]; }
    double Upper() const; // the depths above and below the root point
    double Lower() const;
    double Depth() const { return Upper() + Lower(); }
    bool IsPrepared() const;
};

struct SegmentValues {
    std::array<std::vector<Step>, 2> sides{}; // each in the order in which its steps were added
    FilletLengths mold{}, opposite{};
    double root_opening = 0, angle_between = 0;
    bool long_point = false; // the mold face is the upper one of a leaning plate
    bool edges_prepared = false;
    bool from_exit = true; // a site's handler computes them anew at each update; else they stay as they were entered

    std::vector<Step>& operator[](Side s) { return sides[s != Side::First]; }
    const std::vector<Step>& operator[](Side s) const { return sides[s != Side::First]; }
    Step AskStep(Side, Position) const;
    void SetStep(Side, const Step&);
    bool HasFillets() const;
    bool AreStepsValid() const;
    void RefuseInvalidSteps() const;
    // The second plate of a corner is not bevelled below its root point, and has no share in the root opening.
    Bevel AskBevel(Side, Type) const;

    bool operator==(const SegmentValues&) const = default;
    void pack(std::string&) const;
    void unpack(std::string_view&);
};

std::string SizeText(double length, bool inches);      // "4.5", "1 3/8"
std::string ParametersText(const Bevel&, bool inches); // "((RO,2),(T2,8),(A2,30))"
} // namespace KYR::Weld::Joints

JA_STRUCT(KYR::Weld::Joints::FilletLengths, "QVOpen.Weld.JointExitBuilder.FilletSizes",
          JA_FIELD("ThroatThickness", throat), JA_FIELD("LegLength1", leg1), JA_FIELD("LegLength2", leg2))
