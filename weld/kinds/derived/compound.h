// The compound weld: fillet and groove welds on the two sides of a joint, grouped as one. It has no geometry; each
// update checks that its members still fit together.
#pragma once
#include "weld/base/feature/weld_parms.h"
#include <set>

namespace KYR::Weld {
using CompoundBase = WeldIdentity<DiedesGenericBCNewParms>;
class CompoundWeld : public CompoundBase {
    OM_BEGIN(CompoundWeld, CompoundBase)
    OM_ATTRIBUTE(101, bool, Staggered, m_bStaggered)
    OM_PUBLIC
    using Sides = std::array<tag_list, 2>;
    Sides GetSides() const; // without welds that are gone
    tag_list GetSide1Welds() const { return GetSides()[0]; }
    tag_list GetSide2Welds() const { return GetSides()[1]; }
    void SetSides(const Sides&);
    static FEATURE_RECORD& Create(const Sides&, bool staggered); // in the work part

    // ---- the rules
    enum class Member { none = -1, fillet, groove };
    static Member IsFilletOrGrooveWeld(tag_t feature);
    static int ValidConfiguration(const Sides&, bool allow_empty);      // 0, or 3630181 to 3630185
    static std::set<std::string> GetSharedConnectedParts(const Sides&); // by their numbers
    static int IsMatchingExistingFeatures(tag_t part, const FEATURE_RECORD* own, const Sides&); // 0, 3630186 to 3630189

    // ---- those that are neither suppressed nor failed
    static bool IsCompoundWeldFeature(tag_t);
    static std::vector<FEATURE_RECORD*> FindOwningCompoundWelds(tag_t weld);
    struct SideInfo {
        FEATURE_RECORD* owner;
        Sides sides;
        bool staggered;
    };
    static std::optional<SideInfo> FindOwningCompoundWeldAndSideInfo(tag_t weld_or_set);

    // ---- those of older releases, which are user-defined objects of the work part
    static tag_list GetUdoCompoundWelds();
    static bool HasUdoCompoundWelds(tag_t part);
    static Sides GetUdoSideWelds(tag_t);
    static int IsMatchingExistingUdoObjects(const Sides&);
    static int ConvertUdoCompoundWeld(tag_t); // one that fails stays, and the listing says why
    static void ConvertUdoCompoundWelds(tag_t part);

    // ---- what it answers
    const WeldTraits& Traits() const override;
    std::string appl_generic_name() override { return Traits().genericName; }
    int populate_parms(FEATURE_RECORD*, ApplData&, int) override { return RefuseRecord(); }
    void AddFacts(Facts&) override;
    int ApplyFeature(FEATURE_RECORD&, BuildMode) override;
    int Checker(FEATURE_RECORD&) override;
    int suppress(bool) override;
    int DeleteParms(FEATURE_RECORD&) override;
    void ask_more_dependents(unsigned changes, const std::function<void(FEATURE_RECORD&)>&) override;
    std::vector<ParentSelect> GetUIParents(FEATURE_RECORD&) override;
    int Highlight(FEATURE_RECORD&, bool on); // its welds, with all their segments

  private:
    static int Compare(const Sides& own, const Sides& other);
    static int Gravest(int code, int other);
    void LogSideWeldsToUpdate() const;
};
} // namespace KYR::Weld
