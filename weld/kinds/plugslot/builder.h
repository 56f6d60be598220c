// Makes and edits plug and slot welds: a top plate, the outlines of holes in it, and the plate beneath.
//
// A commit makes one feature for each outline. Each has inputs of its own, so that it is edited alone.
#pragma once
#include "weld/base/characteristics/builder.h"
#include "weld/base/plates/inventory.h"
#include "weld/kinds/plugslot/feature.h"

namespace KYR::Weld {
class CpdCreation;
class Identifiers;
} // namespace KYR::Weld

namespace KYR::WeldJA {
class PlugSlotBuilder : public JAX_FEAT_BUILDER {
  public:
    enum class EnumContour { None, Convex, Flush, Concave };

  private:
    OM_BEGIN(PlugSlotBuilder, JAX_FEAT_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Weld.PlugSlotBuilder")
    OM_ATTRIBUTE(0, OM::Owned<SC_collector>, Face1, m_face1) // of the plate with the holes
    OM_ATTRIBUTE(1, OM::Owned<SC_collector>, Face2, m_face2)
    OM_ATTRIBUTE(2, OM::Owned<SC_section>, Edge1, m_edge1)
    OM_ATTRIBUTE(3, EnumContour, ContourType, m_contourType)
    OM_ATTRIBUTE(4, OM::Owned<EXP_expression>, ContourHeight, m_contourHeight)
    OM_ATTRIBUTE(5, OM::Owned<EXP_expression>, ContourDepth, m_contourDepth) // of the weld, without its contour
    OM_ATTRIBUTE(6, OM::Owned<CharacteristicsBuilder>, Characteristics, m_characteristics)
    OM_ATTRIBUTE(7, bool, AssignWeldPMI, m_assignWeldPMI)
    OM_ATTRIBUTE(8, bool, FieldWeld, m_fieldWeld)
    // The next four members are a dialog's own notes.
    OM_ATTRIBUTE(9, OM::Ref<OM::Object>, SeedFace1, m_seedFace1)
    OM_ATTRIBUTE(10, OM::Ref<OM::Object>, SeedFace2, m_seedFace2)
    OM_ATTRIBUTE(11, OM::Ref<OM::Object>, TopFace, m_topFace)
    OM_ATTRIBUTE(12, OM::Ref<OM::Object>, BottomFace, m_bottomFace)
    OM_MEMBER(13, std::vector<OM::Ref<FEATURE_RECORD>>, m_featureList) // of the last commit
    OM_PUBLIC
    void ConvertFrecToBuilderData(FEATURE_RECORD*) override;
    int validate_nothrow() override;
    std::string WhatIsWrong(int code) const override;
    int commit_feature(FEATURE_RECORD*&) override;
    std::vector<tag_t> GetCommittedObjects() override;
    bool CanHaveMultipleCommittedObjects() const override { return true; }

    tag_list GetFace1Faces() const { return m_face1->AskKyEids(); }
    tag_list GetFace2Faces() const { return m_face2->AskKyEids(); }
    struct Holes {
        double depth; // that fills the first closed one, else the first open one; 0: unknown
        int closed, open;
    };
    Holes GetDepthOfPlugSlot() const;
    struct Hole {
        tag_list edges;
    };
    std::vector<Hole> GetHoles() const; // of the top faces together
    Weld::ShownWeld
    GetWeldInHole() const; // that stands in the first one already; raises 3630151 for one beside the plate

  private:
    void set_up(FEATURE_RECORD*) override;
    static constexpr auto Settings(); // which the record has, too
    std::vector<SC_section*> SectionsOfLoops() const;
    PLUGSLOT_appl_data_s ToRecord(const SC_collector& top, const SC_collector& bottom, const SC_section& hole) const;
    void FeaturesFromLoops();
    FEATURE_RECORD& CreateFeature(SC_section& hole, Weld::CpdCreation&);
    void EditFeature(FEATURE_RECORD&);
    void Finish(FEATURE_RECORD&, Weld::Identifiers&) const;
};
using PlugSlotBuilderFactory = OM::Factory<PlugSlotBuilder>;
} // namespace KYR::WeldJA

JA_ENUM(KYR::WeldJA::PlugSlotBuilder::EnumContour, "QVOpen.Weld.PlugSlotBuilder.EnumContour",
        "None,Convex,Flush,Concave")
JA_ENUM(KYR::Weld::PlugSlot::ArcProcess, "QVOpen.Weld.PlugSlotBuilder.ArcProcessEnum", "Gmaw,Gtaw,Gtac,Smaw,Paw")
