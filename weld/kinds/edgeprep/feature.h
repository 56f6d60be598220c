// The feature that bevels one plate along one segment of a joint. It has no body of its own: it cuts the manufacturing
// copy of the plate in place. It keeps the curve, the side and that copy; all else is read from the joint at each
// build. While the assembly with the joint is not loaded, it cuts as it did last, as long as the plate is the same
// there.
#pragma once
#include "host/feature/categories.h"
#include "host/feature/facts.h"
#include "host/feature/optional_answers.h"
#include "weld/base/feature/lookup.h"
#include "weld/kinds/edgeprep/cutter.h"
#include "weld/kinds/edgeprep/joint_curves.h"
#include "weld/kinds/joint/plate_cut.h"

namespace KYR::Weld {
class EdgePrep : public DIEDES_GENERIC_BODY_PARMS,
                 public Describable,
                 public CountedKind,
                 public AlongSegment,
                 public FollowsAnotherPart,
                 public Joints::CutsPlate {
    OM_BEGIN(EdgePrep, DIEDES_GENERIC_BODY_PARMS)
    OM_JOURNAL_CLASS("QVOpen.Weld.EdgePrep")
    OM_ATTRIBUTE(1001, Joints::Side, TargetSide, m_targetSide)
    OM_ATTRIBUTE(1002, bool, MultiBody, m_multiBody) // the side has several plates, each with a feature of its own
    OM_PUBLIC
    static bool IsWeldEdgePrep(const FEATURE_RECORD* f) { return parms_of<EdgePrep>(f); }

    tag_t AskCurve() const; // that of the joint, or a linked copy of it; 0: gone, or not loaded
    bool IsJointUnloaded() const override;
    tag_t AskTargetBody() const { return GetSingleDieDesItems<ItemKind::Tag>(0, body_place); }
    void SetInputs(tag_t curve, tag_t body);
    double AskVolumeTaken(
        const FEATURE_RECORD& own) const; // off that body, as the cuts before it had left it; in cubic metres
    int GetJointParms(Joint*& master) const;
    bool ContainsJoint(tag_t curve_or_feature) const;

    static bool HaveOutgrown(const FEATURE_RECORD& groove_weld); // they have got other sizes since it was made

    void RepeatAlong(tag_t segment_curve) const override;

    int ApplyFeature(FEATURE_RECORD&, BuildMode) override;
    BodyResult CreateBody(FEATURE_RECORD&, BuildMode) override { return {}; }
    std::vector<BREF*> ask_modifying_brefs(FEATURE_RECORD&) override;
    // A copy of the joint's assembly knows the bevel as well, which stays with the original.
    bool IsOf(const FEATURE_RECORD& joint) const override { return ContainsJoint(joint.ask_tag()); }
    bool HasLostItsReason() const override;
    std::optional<std::vector<double>> AskValuesThere() const override;
    tag_t AskPlate() const override;
    std::vector<double> AskShape() const override;
    OwnedList AskCutters() const override;
    bool IsCutFor(const Joint&, Joints::Side) const override;
    int suppress(bool) override;
    int DeleteParms(FEATURE_RECORD&) override;
    int DeleteLinks(FEATURE_RECORD&, bool unlink, OM::Set& deleting) override; // it goes with its segment
    int populate_parms(FEATURE_RECORD*, ApplData&, int) override;
    Edit DoEditDialog(FEATURE_RECORD&) override;
    int CountsAs() const override { return Kind::edge_preparation; }
    void Describe(Facts&) override;
    tag_t AskCoordinateSystem() const override { return 0; }
    std::string ask_icon() override { return "corner_chamfered"; }
    std::string ask_name_prefix() override { return "Weld Preparation"; }
    std::string GetName() override { return "WELD_PREPARATION"; }
    int ask_category() override { return FeatureCategory::weld; }
    bool CanBeCopied() override { return false; }
    bool CanBeInstanced() override { return false; }
    bool IsMultiBodied() override { return true; }

  private:
    static constexpr int curve_place = 0, body_place = 1;
    enum Slot {
        inputs,
        kept_cutters,
        grown_faces,
        kept_numbers,
        kept_values,
        kept_place,
        last_values,
        filled_values,
        outgrown_welds
    };
    struct Cut {
        std::vector<int> grown; // labels of faces that were offset first, so that the plate reaches its root
        double by = 0;
        Bevels::Cutters cutters;
    };
    static std::vector<int> LabelsOf(const BREF&, const Joints::Pieces& faces_of_plate);
    static void Grow(const BREF&, const Cut&);
    void KeepCut(const BREF&, const Cut&, const Bevels::HeldCurve&);
    std::vector<double> ValuesOf(const Bevels::HeldCurve&) const; // none of a joint in its own part
    int RepeatCut(const BREF&) const;                             // 3630135 where it cannot
    SC_collector* Collector() const;
    int FindJoint(Bevels::HeldCurve&) const;
    int FindOpenJoint(Bevels::HeldCurve&) const; // where that is closed, the one in an open copy of its assembly
    static bool IsFirstAlong(const Joints::Pieces& placement_faces, const FEATURE_RECORD& own, const BREF& body);
    bool RunsAlong(const Joints::Pieces& placement_faces, const BREF& body) const;
    void RememberWelds(const Bevels::HeldCurve&); // which fill the bevel, once the joint has other values
    void DropOwnLink() const;
    void DropCopy(const FEATURE_RECORD& own) const;
    void SaveWithAssembly() const;
};
} // namespace KYR::Weld
