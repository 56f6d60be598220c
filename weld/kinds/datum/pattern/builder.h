// Lays measurement points along a flange: in each section plane one or two on its surface, and one on its trim edge or
// its hem. Each plane gives a feature set. An edit takes one such set, and reads its settings from where its points
// lie.
#pragma once
#include "host/builder/jax_builder.h"
#include "weld/kinds/datum/pattern/location.h"

namespace KYR::WeldJA {
class EasyPatternBuilder : public JAX_FEAT_BUILDER {
  public:
    enum class Types { TrimAndSurface, HemAndSurface };
    enum class PlaneMethodTypes { InferPlanes, ParallelXCPlanes, ParallelYCPlanes, ParallelZCPlanes };
    enum class SpacingMethodTypes { Grid, SinglePlane };
    enum class HemMethodTypes { MidPoint, NormalToBody };

  private:
    OM_BEGIN(EasyPatternBuilder, JAX_FEAT_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Weld.EasyPatternBuilder")
    OM_ATTRIBUTE(13, OM::Owned<SC_collector>, SurfaceVectorFace, m_surfaceVectorFace)
    OM_ATTRIBUTE(14, bool, ReverseDirection, m_reverseDirection) // z points into the faces
    OM_ATTRIBUTE(15, OM::Owned<SC_section>, PatternPath, m_patternPath)
    OM_MEMBER(16, PlaneMethodTypes, m_planeMethod)
    OM_MEMBER(17, SpacingMethodTypes, m_spacingMethod)
    OM_MEMBER(18, double, m_gridIncrement)
    OM_MEMBER(19, double, m_planeLocation)
    OM_ATTRIBUTE(20, int, NumberSurfaceVectors, m_numberSurfaceVectors)
    OM_ATTRIBUTE(21, double, TrimEdgeOffset, m_trimEdgeOffset) // from the path to the first point,
    OM_ATTRIBUTE(22, double, BackEdgeOffset, m_backEdgeOffset) // from the back edge to the second,
    OM_ATTRIBUTE(23, double, MaximumSpacing, m_maximumSpacing) // unless the flange has room for this between them
    OM_ATTRIBUTE(24, HemMethodTypes, HemMethod, m_hemMethod)
    OM_ATTRIBUTE(25, double, DistanceTolerance, m_distanceTolerance)
    OM_ATTRIBUTE(26, double, AngleTolerance, m_angleTolerance)
    OM_ATTRIBUTE(27, double, LengthAndWidth, m_lengthAndWidth) // of the arrows that show the points
    OM_ATTRIBUTE(28, double, Height, m_height)
    OM_MEMBER(29, double, m_gridAngleTolerance)
    OM_ATTRIBUTE(30, double, MinimumFlangeWidth, m_minimumFlangeWidth) // a narrower one gets one point, in its middle
    OM_ATTRIBUTE(31, Types, Type, m_type)
    OM_MEMBER(34, std::vector<OM::Owned<MeasurementPatternLocation>>, m_patternItems)
    OM_PUBLIC
    int commit_feature(FEATURE_RECORD*& set) override;
    void ConvertFrecToBuilderData(FEATURE_RECORD* set) override;
    bool CanHaveMultipleCommittedObjects() const override { return true; }
    void Notify(OM::TaggedObject* changed) override;

    // ---- what decides about the planes
    PlaneMethodTypes GetPlaneMethod() const { return m_planeMethod; }
    SpacingMethodTypes GetSpacingMethod() const { return m_spacingMethod; }
    double GetGridIncrement() const { return m_gridIncrement; }
    double GetPlaneLocation() const { return m_planeLocation; }
    double GetGridAngleTolerance() const { return m_gridAngleTolerance; }
    void SetPlaneMethod(PlaneMethodTypes v) { change_planes(m_planeMethod, v); }
    void SetSpacingMethod(SpacingMethodTypes v) { change_planes(m_spacingMethod, v); }
    void SetGridIncrement(double v) { change_planes(m_gridIncrement, v); }
    void SetPlaneLocation(double v) { change_planes(m_planeLocation, v); }
    void SetGridAngleTolerance(double v) { change_planes(m_gridAngleTolerance, v); }

    // ---- the locations, for dialogs that show them before the commit
    int CreateMeasurementPatterns(); // anew; answers how many there are
    int GetNumberPatternItems() const;
    MeasurementPatternLocation* GetPatternItems(int index) const;

  private:
    void set_up(FEATURE_RECORD* set_or_point) override;
    template <class T> void change_planes(T& member, T value) {
        set(member, value);
        DropLocations();
    }
    void DropLocations();
    bool IsHem() const { return m_type == Types::HemAndSurface; }
    Weld::PointRules AskPointRules() const;
    void ReadOffsets(const Weld::FlangeSection&, const Weld::PatternPath&, std::span<const Point3> surface_points);

    struct Work; // what all locations of one commit share
    void Create(Work&);
    void Edit(Work&, FEATURE_RECORD& set);
};
using EasyPatternBuilderFactory = OM::Factory<EasyPatternBuilder>;
} // namespace KYR::WeldJA

JA_ENUM(KYR::WeldJA::EasyPatternBuilder::Types, "QVOpen.Weld.EasyPatternBuilder.Types", "TrimAndSurface,HemAndSurface")
JA_ENUM(KYR::WeldJA::EasyPatternBuilder::PlaneMethodTypes, "QVOpen.Weld.EasyPatternBuilder.PlaneMethodTypes",
        "InferPlanes,ParallelXCPlanes,ParallelYCPlanes,ParallelZCPlanes")
JA_ENUM(KYR::WeldJA::EasyPatternBuilder::SpacingMethodTypes, "QVOpen.Weld.EasyPatternBuilder.SpacingMethodTypes",
        "Grid,SinglePlane")
JA_ENUM(KYR::WeldJA::EasyPatternBuilder::HemMethodTypes, "QVOpen.Weld.EasyPatternBuilder.HemMethodTypes",
        "MidPoint,NormalToBody")
