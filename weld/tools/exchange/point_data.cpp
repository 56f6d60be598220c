// The options of an imported row, and which of a mark's were given.
#include "weld/tools/exchange/point_data.h"

namespace KYR::Weld {
using D = ImportPointFeatureData;

// Stores the options of a row and marks in a status byte which of the three mark values were
// given, so that a given 0 or false differs from a default.
D::ImportPointFeatureData() = default;
D::ImportPointFeatureData(const D&) = default;
D& D::operator=(const D&) = default;
D::~ImportPointFeatureData() = default;
void D::copy(const D& from) { *this = from; }

void D::SetJointMarkTimeStamp(int stamp) {
    m_timeStamp = stamp;
    // A negative stamp is stored, but neither sets the bit nor clears one set earlier.
    if (stamp >= 0) m_status |= time_stamp;
}
void D::SetJointMarkRotateAngle(double angle) {
    m_rotateAngle = angle;
    m_status |= rotate_angle;
}
void D::SetJointMarkReverseZDirection(bool on) {
    m_reverse = on;
    m_status |= reverse;
}
bool D::IsPointMarkAvailable() const { return m_status & time_stamp; }
// All three bits are needed, 1 + 2 + 4 = 7.
bool D::IsJointMarkAvailable() const { return m_status == (time_stamp | rotate_angle | reverse); }
} // namespace KYR::Weld
