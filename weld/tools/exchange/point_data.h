// What an imported row says beside its place, type, axes and parts: the options of a datum, or of a mark.
#pragma once
#include "host/math/math.h"
#include "weld/base/terms/enumerations.h"
#include "weld/kinds/datum/terms.h"

// Other libraries call the accessors, so each is a symbol whether or not the module uses it.
#define IMPORT_FIELD(TYPE, NAME, ...)                                                                                  \
  public:                                                                                                              \
    [[gnu::used]] TYPE Get##NAME() const { return m_##NAME; }                                                          \
    [[gnu::used]] void Set##NAME(TYPE value) { m_##NAME = std::move(value); }                                          \
                                                                                                                       \
  private:                                                                                                             \
    TYPE m_##NAME{__VA_ARGS__};

namespace KYR::Weld {
class ImportPointFeatureData {
    using Axis = WeldJA::WeldDatumControlDirection;
    IMPORT_FIELD(Axis, DatumMajorDir)
    IMPORT_FIELD(Axis, DatumRefDir1, Axis::Invalid) // the first two of the principal axes that it holds
    IMPORT_FIELD(Axis, DatumRefDir2, Axis::Invalid)
    IMPORT_FIELD(bool, DatumSnapPointToGrid)
    IMPORT_FIELD(bool, DatumProjectAlongDirection)
    IMPORT_FIELD(double, DatumGridSnapTolerance) // lengths in units of the part; 0: not given
    IMPORT_FIELD(double, DatumPlaneHeight)
    IMPORT_FIELD(double, DatumPlaneWidth)
    IMPORT_FIELD(double, DatumDirectionLength)
    IMPORT_FIELD(DatumSolidType, DatumSolidType)
    IMPORT_FIELD(DatumControlMethod, DatumControlMethod)
    IMPORT_FIELD(DatumCustomType, DatumCustomType)
    IMPORT_FIELD(DatumCreationDirection, DatumCreationDirection)
    IMPORT_FIELD(bool, DatumCreatePlane)
    IMPORT_FIELD(bool, DatumCreateDirectionVector)
    IMPORT_FIELD(bool, DatumCreatePointWithSolid)
    IMPORT_FIELD(bool, DatumPrincipalAxisX)
    IMPORT_FIELD(bool, DatumPrincipalAxisY)
    IMPORT_FIELD(bool, DatumPrincipalAxisZ)
    IMPORT_FIELD(bool, DatumDerived)
    IMPORT_FIELD(bool, Associativity)
    IMPORT_FIELD(Vector3, DatumAxisDirection)
    IMPORT_FIELD(Vector3, DatumPlaneNormal)
    IMPORT_FIELD(int, JointMarkMatrixIsLocked)
    IMPORT_FIELD(std::string, JointMarkSymbolID)

  public:
    ImportPointFeatureData();
    ImportPointFeatureData(const ImportPointFeatureData&);
    ImportPointFeatureData& operator=(const ImportPointFeatureData&);
    virtual ~ImportPointFeatureData();
    void copy(const ImportPointFeatureData& from);

    // The record remembers which of the next three values were given.
    [[gnu::used]] int GetJointMarkTimeStamp() const { return m_timeStamp; }
    [[gnu::used]] double GetJointMarkRotateAngle() const { return m_rotateAngle; } // DEGREES
    [[gnu::used]] bool IsJointMarkReverseZDirection() const { return m_reverse; }
    void SetJointMarkTimeStamp(int); // a negative one does not count as given
    void SetJointMarkRotateAngle(double);
    void SetJointMarkReverseZDirection(bool);
    [[gnu::used]] unsigned char GetJointMarkStatus() const { return m_status; }
    bool IsPointMarkAvailable() const;
    bool IsJointMarkAvailable() const;

  private:
    enum Given : unsigned char { time_stamp = 1, rotate_angle = 2, reverse = 4 };
    int m_timeStamp = -1;
    double m_rotateAngle = 0;
    bool m_reverse = false;
    unsigned char m_status = 0;
};
} // namespace KYR::Weld
#undef IMPORT_FIELD
