// Mirrors or translates welds: one transform weld for each that is picked. It also edits one such copy.
#pragma once
#include "weld/base/characteristics/builder.h"
#include "weld/kinds/derived/transform.h"

namespace KYR::Weld {
class CpdCreation;
class Identifiers;
} // namespace KYR::Weld

namespace KYR::WeldJA {
class TransformBuilder : public JAX_FEAT_BUILDER {
  public:
    using Types = JA_WELD_TRANSFORM_BUILDER_TransformationTypes;

  private:
    OM_BEGIN(TransformBuilder, JAX_FEAT_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Weld.TransformBuilder")
    OM_ATTRIBUTE(0, OM::Owned<SELECT_OBJECT_list>, Features, m_features) // welds, or their bodies
    OM_ATTRIBUTE(1, OM::Owned<EXP_expression>, TranslateX, m_translateX)
    OM_ATTRIBUTE(2, OM::Owned<EXP_expression>, TranslateY, m_translateY)
    OM_ATTRIBUTE(3, OM::Owned<EXP_expression>, TranslateZ, m_translateZ)
    OM_ATTRIBUTE(4, OM::Owned<CharacteristicsBuilder>, Characteristics, m_characteristics)
    OM_ATTRIBUTE(5, OM::Owned<EXP_expression>, ConnectedPartTolerance, m_connectedPartTolerance)
    OM_MEMBER(6, std::vector<OM::Ref<FEATURE_RECORD>>, m_committedFeatures)
    OM_ATTRIBUTE(7, Types, Type, m_type)
    OM_MEMBER(8, OM::Ref<OM::Object>, m_mirrorPlane)
    OM_MEMBER(9, OM::Ref<OM::Object>, m_translateCsys)
    OM_ATTRIBUTE(10, OM::Ref<OM::Object>, DeleteCsys,
                 m_deleteCsys) // the one that it began with; goes if it is not used
    OM_ATTRIBUTE(11, int, WeldFeatureType, m_weldFeatureType)
    OM_ATTRIBUTE(12, Weld::ConnectedPartMethods, ConnectedPartMethod, m_connectedPartMethod)
    OM_ATTRIBUTE(13, bool, Associative, m_associative) // the colour of such welds, whatever the parent is
    OM_PUBLIC
    tag_t GetMirrorPlane() const { return OM_ask_object_tag(m_mirrorPlane); }
    void SetMirrorPlane(tag_t t) { set(m_mirrorPlane, OM::Ref<OM::Object>::of(t)); }
    tag_t GetTranslateCsys() const { return OM_ask_object_tag(m_translateCsys); }
    void SetTranslateCsys(tag_t t) { set(m_translateCsys, OM::Ref<OM::Object>::of(t)); }

    void ConvertFrecToBuilderData(FEATURE_RECORD*) override;
    int validate_nothrow() override { return FindFault().first; }
    std::string WhatIsWrong(int) const override { return FindFault().second; }
    int commit_feature(FEATURE_RECORD*&) override;
    bool CanHaveMultipleCommittedObjects() const override { return true; }
    std::vector<tag_t> GetCommittedObjects() override; // of all its commits, in feature order

  private:
    void set_up(FEATURE_RECORD*) override;
    std::pair<int, std::string> FindFault() const;
    // Expressions of `before` take the builder's formulas; where it has none they are new.
    Weld::TransformData ToRecord(tag_t weld, Weld::TransformData before, double scale) const;
    std::array<EXP_expression*, 4> Lengths() const;
    FEATURE_RECORD& Create(tag_t weld, bool is_first, const PointAndFrame& plane_or_csys, Weld::CpdCreation&,
                           const Weld::Candidates&, Weld::Identifiers&);
    void Edit(FEATURE_RECORD&);
};
using TransformBuilderFactory = OM::Factory<TransformBuilder>;
} // namespace KYR::WeldJA
