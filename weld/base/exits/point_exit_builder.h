// What the handlers of the exit "KYWELD: Weld Point create exit" are given: the command, its points and how each was
// made.
#pragma once
#include "host/builder/jax_builder.h"
#include "host/jam/types.h"

JA_NEW_ENUM(KYR::WeldJA, PointCommand, "QVOpen.Weld.WeldPointExitBuilder.CommandName", None, WeldPoint, DatumLocator,
            MeasurementLocator, Jointmark, WeldPointWizard, EasySpot, EasySpotSelected, EasySpotApply, EasySpotEnded)
JA_NEW_ENUM(KYR::WeldJA, PointMethodUsed, "QVOpen.Weld.WeldPointExitBuilder.MethodUsed", None, Mirror, Translate,
            GuideCurve, Points, GuideCurveMovedOff)
JA_NEW_ENUM(KYR::WeldJA, PointFeatureStatus, "QVOpen.Weld.WeldPointExitBuilder.FeatureStatus", Modified, NewlyCreated,
            NotUsed)

namespace KYR::WeldJA {
class WeldPointExitBuilder : public JAX_BASE_BUILDER {
    OM_BEGIN(WeldPointExitBuilder, JAX_BASE_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Weld.WeldPointExitBuilder")
    OM_ATTRIBUTE(0, PointCommand, CommandUsed, m_commandUsed)
    OM_PUBLIC
    struct FeatureDetails {
        FEATURE_RECORD* feature;
        PointMethodUsed methodUsed;
        FEATURE_RECORD* parent; // that it was mirrored or translated from
        PointFeatureStatus status;
    };
    struct FeatureInfo {
        FEATURE_RECORD* feature;
        PointMethodUsed methodUsed;
        FEATURE_RECORD* parent;
        bool isNewlyCreated;
    };
    void InitCreate(PART_part* part) { init_object(part); }
    std::vector<FeatureDetails> GetFeatureDetails() const;
    std::vector<FeatureInfo> GetFeatureInformation() const;

    // Raises the exit when the command has left working features. Without any, "EasySpot" tells that it has ended.
    static void InvokeWeldPointCallback(PointCommand, bool lock_update);
};
} // namespace KYR::WeldJA

JA_STRUCT(KYR::WeldJA::WeldPointExitBuilder::FeatureDetails, "QVOpen.Weld.WeldPointExitBuilder.FeatureDetails",
          JA_FIELD("Feature", feature), JA_FIELD("MethodUsed", methodUsed), JA_FIELD("Parent", parent),
          JA_FIELD("IsNewlyCreated", status))
JA_STRUCT(KYR::WeldJA::WeldPointExitBuilder::FeatureInfo, "QVOpen.Weld.WeldPointExitBuilder.FeatureInfo",
          JA_FIELD("Feature", feature), JA_FIELD("MethodUsed", methodUsed), JA_FIELD("Parent", parent),
          JA_FIELD("IsNewlyCreated", isNewlyCreated))
