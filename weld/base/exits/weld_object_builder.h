// What the handlers of the exit "KYWELD: modify features" are given: which command has ended, and its features.
#pragma once
#include "host/builder/jax_builder.h"
#include "host/jam/types.h"
#include "weld/base/exits/exits.h"

namespace KYR::WeldJA {
class WeldObjectBuilder : public JAX_BASE_BUILDER {
  public:
    // clang-format off
    enum class CommandName {
        None, Groove, Fillet, UserDefined, WeldPoint, Bead, Fill, ImportCsv, EasySpot, DatumLocator, MeasurementLocator,
        EasyMeasurementPattern, PlugSlot, Joint, DatumSurface, DatumPin, SurfaceWeld, Compound, WeldAttribute,
        JointDefinition, Jointmark, WeldPointWizard, Transform
    };
    // clang-format on
    struct FeatureInfo {
        FEATURE_RECORD* feature;
        bool isNewlyCreated;
    };

  private:
    OM_BEGIN(WeldObjectBuilder, JAX_BASE_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Weld.WeldObjectBuilder")
    OM_ATTRIBUTE(0, CommandName, CommandUsed, m_commandUsed)
    OM_PUBLIC
    void InitCreate(PART_part* part) { init_object(part); }
    std::vector<FeatureInfo> GetFeatureInformation() const;

    // Raises the exit when the command has left working features. Undo marks that the handlers set go, so that one undo
    // takes back the command with all that they did.
    static void InvokeWorkingFeaturesCallback(CommandName, bool lock_update);
    // The raise itself, for this exit object and that of weld points, which is gone afterwards.
    static void InvokeWorkingFeaturesCallbackInternal(Weld::WeldExit, tag_t builder, bool lock_update);
    static bool AskUserExitRegistered(); // either of the two
};
} // namespace KYR::WeldJA

JA_ENUM(KYR::WeldJA::WeldObjectBuilder::CommandName, "QVOpen.Weld.WeldObjectBuilder.CommandName",
        "None,Groove,Fillet,UserDefined,WeldPoint,Bead,Fill,ImportCsv,EasySpot,DatumLocator,MeasurementLocator,"
        "EasyMeasurementPattern,PlugSlot,Joint,DatumSurface,DatumPin,SurfaceWeld,Compound,WeldAttribute,"
        "JointDefinition,Jointmark,WeldPointWizard,Transform")
JA_STRUCT(KYR::WeldJA::WeldObjectBuilder::FeatureInfo, "QVOpen.Weld.WeldObjectBuilder.FeatureInfo",
          JA_FIELD("Feature", feature), JA_FIELD("IsNewlyCreated", isNewlyCreated))
