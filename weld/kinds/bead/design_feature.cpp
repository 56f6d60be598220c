// In a collaborative design the part of a bead is made first; the bead is then laid in it as in any other work part.
#include "weld/base/design/design_feature.h"
#include "weld/base/design/joins.h"
#include "weld/base/terms/titles.h"
#include "weld/base/terms/work_place.h"
#include "weld/kinds/bead/builder.h"
#include "weld/kinds/bead/faults.h"

namespace KYR::Weld {
// Ties a bead to its design feature in a collaborative design. CreateBeadDesignFeature makes an
// empty one in the subset at work and moves the work part into it; FindDesignFeature later looks
// there and knows it by this implementation class. Hence the first must have run, or such a part
// be at work already, before the second is called.
class PdmAdhesiveBeadDesignFeatureImplementation : public PdmContinuousJoinWeldDesignFeatureImplementation {
    OM_BEGIN(PdmAdhesiveBeadDesignFeatureImplementation, PdmContinuousJoinWeldDesignFeatureImplementation)
    OM_PUBLIC
    Names AskNames() const override { return {"Zrk0AdhesiveBead", "PdmAdhesiveBeadWeld"}; }
    AttributeNameMap GetQvPqAttributeNameMap() override {
        return {{Title::segment_length, "zrk0length"}, {Title::weld_volume, "zrk0volume"}};
    }
};
} // namespace KYR::Weld
OM_REGISTER(KYR::Weld::PdmAdhesiveBeadDesignFeatureImplementation, 100, KYR::OM::parameters,
            "KYR::Weld::PdmAdhesiveBeadDesignFeatureImplementation", 1)

namespace KYR::WeldJA {
int BeadBuilder::CreateBeadDesignFeature() {
    if (!Weld::IsCollaborativeDesign()) return 0;
    const tag_t use = Weld::UseAtWork();
    if (!use || OCC_ask_occurrence_kind(use) != OCC_subset) return Fault::no_bead_design_feature;
    // Every return before keep() takes back what was made, so a failure leaves no half-made part
    // behind.
    UNDO_scope undo("JA_FEATURE_WELD_create_bead_design_feature");
    const Weld::NewDesignFeature made =
        Weld::CpdCreateDesignFeatureInSubset(Weld::PartAtWork(), Weld::AskKind(Weld::Kind::bead).design);
    auto* component =
        OM::find_as<Assy::Core::DesignFeatureInstance>(OCC_ask_instance(Weld::GetPartOccOfWeldFeature(made.part)));
    if (!made.feature || !component) return Fault::no_bead_design_feature;
    component->SetChosenByUser(true);
    // FindDesignFeature starts from the use at work, so without this switch it would meet the
    // subset and raise.
    Weld::CpdSetWorkPart(made.part);
    undo.keep();
    return 0;
}

void BeadBuilder::FindDesignFeature() {
    // Without a use at work this quietly does nothing, whereas CreateBeadDesignFeature answers
    // with the fault.
    const tag_t use = Weld::IsCollaborativeDesign() ? Weld::UseAtWork() : 0;
    if (!use) return;
    // Features of other kinds fail the cast and are passed over; if several match, the last one
    // stays.
    if (OCC_ask_occurrence_kind(use) == OCC_design_feature)
        for (const auto* feature : Weld::CpdCheckDesignPart(Weld::CheckPartType::design_feature, use).features)
            if (dynamic_cast<Weld::PdmAdhesiveBeadDesignFeatureImplementation*>(
                    Weld::ImplementationOf(feature->ask_tag())))
                m_designFeatureTag = feature->ask_tag();
    if (!m_designFeatureTag) ERROR_raise(Fault::no_bead_design_feature);
    if (const auto* subset = Weld::CpdGetSubsetInstance(use)) m_subsetPartTag = subset->ask_child();
}
} // namespace KYR::WeldJA
