// One joint, or one segment of a joint, while a joint builder works on it. It commits nothing itself.
#pragma once
#include "host/builder/die_limits.h"
#include "host/feature/earlier.h"
#include "weld/base/characteristics/builder.h"
#include "weld/kinds/joint/path.h"
#include "weld/kinds/joint/values.h"

namespace KYR::WeldJA {
class JointBuilder;
namespace Joints = Weld::Joints;
using DieDes::DieLimitsBuilder;
using JointRules = Joints::PerInput<std::vector<SC_rule>>;

class JointItemBuilder : public JAX_BUILDER {
    OM_BEGIN(JointItemBuilder, JAX_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Weld.JointItemBuilder")
    OM_ATTRIBUTE(0, OM::Ref<CharacteristicsBuilder>, WeldingCharacteristics, m_weldingCharacteristics)
    OM_MEMBER(1, std::vector<OM::Ref<SC_collector>>, m_collectors)          // one for each Joints::Input
    OM_ATTRIBUTE(2, OM::Ref<SELECT_OBJECT>, RoutingObject, m_routingObject) // only a pipe joint has one
    OM_ATTRIBUTE(3, Joints::Type, WeldType, m_weldType)
    OM_ATTRIBUTE(4, bool, Changed, m_changed)
    OM_ATTRIBUTE(5, bool, KeepJoint, m_keepJoint)
    OM_MEMBER(6, OM::Owned<CURVE>, m_jointCurve)                 // the preview; without one the item is retired
    OM_ATTRIBUTE(7, OM::Ref<DieLimitsBuilder>, Limits, m_limits) // shared by the segments of a joint
    OM_ATTRIBUTE(8, OM::Tag, FrecJointCurve, m_frecJointCurve)   // of the feature that it was read from
    OM_ATTRIBUTE(9, OM::Tag, FrecTag, m_frecTag)                 // the feature that it has become
    OM_ATTRIBUTE(10, bool, NewlyCreated, m_newlyCreated)
    OM_MEMBER(11, OM::Tag, m_parentBuilder)
    OM_ATTRIBUTE(12, Joints::SegmentValues, Values, m_values)
    OM_ATTRIBUTE(13, OM::Tag, SplitGroup, m_splitGroup) // the items of one group become one feature
    OM_ATTRIBUTE(14, Joints::SplitRule, SplitRule, m_splitRule)
    OM_ATTRIBUTE(15, int, SplitIndex, m_splitIndex, -1)
    OM_ATTRIBUTE(16, bool, MarkForDelete, m_markForDelete)
    OM_ATTRIBUTE(17, std::string, CallbackMessage, m_callbackMessage)
    OM_ATTRIBUTE(18, int, SplitError, m_splitError)
    OM_ATTRIBUTE(19, OM::Tag, CutBy, m_cutBy) // the groove weld before which it was found: that has parted its plates
    OM_PUBLIC
    void InitCreate(JointBuilder& parent, Joints::Type = Joints::Type::Any, const JointRules& = {}, tag_t port = 0);
    JointBuilder& Parent() const;
    BodiesBefore UncutPlates() const { return BodiesBefore(OM::find_as<FEATURE_RECORD>(m_cutBy.tag)); }

    SC_collector* Collector(Joints::Input i) const { return m_collectors[i]; }
    Joints::PerInput<SC_collector*> Collectors() const;
    JointRules AskRules() const;
    Joints::Picks AskPicks() const;
    void TakeRules(Joints::Input, const SC_collector& from); // without telling anybody
    tag_t AskPort() const { return m_routingObject ? m_routingObject->AskObject() : 0; }
    std::optional<Joints::Path> CreatePath(Joints::Scene&) const; // without its limits

    tag_t GetJointCurve() const { return OM_ask_object_tag(m_jointCurve); }
    void SetJointCurve(tag_t curve) { set(m_jointCurve, OM::Owned<CURVE>::of(curve)); }
    void Retire();      // it stays in the list of its parent, without a curve and a group
    void DeleteCurve(); // the same, and the other segments of its joint are marked for deletion

    bool GetUseCallbackValues() const { return m_values.from_exit; }
    void SetUseCallbackValues(bool);
    void CopyJointParameters(JointItemBuilder& target) const;
    double GetPrimaryThickness() const;
    double GetSecondaryThickness() const;
    double GetPortEngagement() const;
    bool FilterPlacementFace(tag_t face_body_or_feature) const;
    void CheckSelection() const; // files its curve in the parent's lists of what is picked wrongly

    int validate_nothrow() override;
    void Notify(OM::TaggedObject* changed) override;

  protected:
    tag_t commit() override { return 0; }
};
using JointItemBuilderFactory = OM::Factory<JointItemBuilder>;

// Whether a face, or one of a body or a feature, touches one of the targets; anything does while there are none.
bool TouchesTarget(tag_t candidate, const Joints::Pieces& targets);
} // namespace KYR::WeldJA
