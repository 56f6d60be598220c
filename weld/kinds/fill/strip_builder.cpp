// Strips are moved, stretched and split in the frame of their fill builder.
#include "weld/kinds/fill/builder.h"

OM_REGISTER_BUILDER(KYR::WeldJA::FillStripBuilder, 10)

namespace KYR::WeldJA {
static constexpr double zero = EQ_ask_length_tolerance();

void FillStripBuilder::InitCreate(FillBuilder& parent, const Point3& center, double length) {
    init_object(parent.GetOwningPart());
    m_parentBuilder = &parent;
    m_center = center;
    m_length = length;
}

// Snaps the centre across the fill to whole widths from the origin of the frame; along the fill it
// stays at p. With a width of 20, 27 goes to 20, 33 to 40, -33 to -40, and 30 to 20. Without a
// width nothing is snapped.
void FillStripBuilder::MoveToPoint(const Point3& p) {
    const Weld::FillFrame frame = m_parentBuilder->GetFrame();
    const double width = m_parentBuilder->GetWidth();
    const double rest = width > 0 ? std::fmod(dot(p - frame.origin, frame.width), width) : 0;
    const bool onwards =
        width > 0 && std::abs(rest) > width / 2 + zero; // exactly between two it goes towards the origin
    SetCenter(p + frame.width * (onwards ? std::copysign(width, rest) - rest : -rest));
}
void FillStripBuilder::MoveDelta(double along, double across) {
    const Weld::FillFrame frame = m_parentBuilder->GetFrame();
    MoveToPoint(m_center + frame.length * along + frame.width * across);
}

void FillStripBuilder::ChangeLength(double by, Side side) {
    // A change by more than half the length, either way, is ignored. Written as a negation, the
    // test turns away NaN too.
    if (!(std::abs(by) - zero <= m_length / 2)) return;
    // Half of the change goes into the centre, so that the opposite end stays in place.
    SetCenter(m_center + m_parentBuilder->GetFrame().length * (static_cast<int>(side) * by / 2));
    SetLength(m_length + by);
}
double FillStripBuilder::Overhang(const FillStripBuilder& other, Side side) const {
    // How far the other strip's end lies beyond this one's on that side. With centres at 0 and 60
    // and lengths of 100 and 40, the positive ends are at 50 and 80: 60 - 30 = 30.
    return static_cast<int>(side) * dot(other.m_center - m_center, m_parentBuilder->GetFrame().length) +
           (other.m_length - m_length) / 2;
}
void FillStripBuilder::Align(const FillStripBuilder& other, Side side) { ChangeLength(Overhang(other, side), side); }
void FillStripBuilder::Join(const FillStripBuilder& other, Side side) {
    // A negative overhang becomes zero, so that joining doesn't shorten the strip.
    ChangeLength(std::max(Overhang(other, side), 0.), side);
}

FillStripBuilder* FillStripBuilder::Split() {
    ChangeLength(-m_length / 2, Side::positive);
    // Centre and length are the halved ones by now: 100 about 0 has become 50 about -25, and the
    // new strip lies about 25.
    return m_parentBuilder->NewFillStrip(m_center + m_parentBuilder->GetFrame().length * m_length, m_length);
}
} // namespace KYR::WeldJA
