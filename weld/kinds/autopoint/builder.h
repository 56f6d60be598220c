// Spot-welds all flanges of the components that it is given, through up to four sheets. Each weld is a point mark.
//
// A search finds the regions and their locations, and changes nothing in any part. The commit runs it if nobody has.
#pragma once
#include "weld/base/terms/enumerations.h"
#include "weld/kinds/autopoint/marks.h"
#include "weld/kinds/autopoint/regions.h"

namespace KYR::Weld {
struct SpotPlace {
    std::string sheets; // "hat + pan": in one order, as the same stack may be seen from both sides
    Point3 point;       // in the displayed part
    tag_t weld;         // 0: it is free
};

class AutoPointBuilder : public JAX_FEAT_BUILDER {
    using Texts = OM::Unstored<std::set<std::string>>;
    struct Flanges { // those between two of the sheets that are nearest to the places
        std::vector<tag_t> sheets;
        std::vector<Point3> places; // in the displayed part
    };
    using Chosen = OM::Unstored<std::vector<Flanges>>;

  public:
    // Move: flanges get welds although they have some, which are to be reused. Those of which none is stay where they
    // are, and others are made only where their rows lack some.
    enum class Types { New, Move };
    enum class ZDirection { FaceNormal, Opposite };
    enum class OrientationMethodTypes { SurfaceNormal, CoordinateSystem };

  private:
    OM_BEGIN(AutoPointBuilder, JAX_FEAT_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Weld.AutoPointBuilder")
    OM_ATTRIBUTE(34, Types, Type, m_type)
    OM_ATTRIBUTE(37, int, ClearanceReturnCode, m_clearanceReturnCode) // of the last search
    OM_MEMBER(38, OM::Owned<Regions>, m_regions)
    OM_ATTRIBUTE(39, OM::Owned<SELECT_OBJECT_list>, ComponentsToJoin, m_componentsToJoin)
    OM_ATTRIBUTE(40, OM::Owned<SELECT_OBJECT_list>, ComponentsTreatAsUnit, m_componentsTreatAsUnit)
    OM_ATTRIBUTE(41, OM::Owned<SELECT_OBJECT_list>, ReuseFeatures, m_reuseFeatures)
    OM_ATTRIBUTE(42, OM::Owned<SELECT_OBJECT_list>, OverlapRegionSelection, m_overlapRegionSelection) // the dialog's
    // For old journals; nothing follows from it.
    OM_ATTRIBUTE(43, WeldJA::WeldFeatureSetType, WeldTypeManualJournal, m_weldTypeManualJournal)
    OM_MEMBER(44, PlacementRules, m_rules)
    OM_ATTRIBUTE(56, ZDirection, DefaultZDirection, m_defaultZDirection)
    OM_ATTRIBUTE(57, OrientationMethodTypes, OrientationMethod, m_orientationMethod)
    OM_ATTRIBUTE(58, Matrix3, ManipulatorMatrix, m_manipulatorMatrix) // its Y axis is that of the welds
    OM_ATTRIBUTE(59, bool, DisplayCsys, m_displayCsys)
    OM_ATTRIBUTE(60, bool, ShowThruState, m_showThruState)
    OM_ATTRIBUTE(61, bool, ShowSolids, m_showSolids)
    OM_ATTRIBUTE(62, PointType, WeldType, m_weldType)
    OM_MEMBER(63, WeldJA::OfferedTypes, m_customItems)
    OM_MEMBER(64, Texts, m_told) // each line once
    OM_MEMBER(65, Chosen, m_chosen)
    OM_PUBLIC
    int validate_nothrow() override;
    int commit_feature(FEATURE_RECORD*&) override; // a region that fails gets no welds, and a message says why
    std::vector<tag_t> GetCommittedObjects() override;
    bool CanHaveMultipleCommittedObjects() const override { return true; }

    PlacementRules& Rules() { return log(), m_rules; } // in units of the builder's part
    Regions& GetRegions() { return m_regions->log(), *m_regions.get(); }
    std::vector<std::string> GetCustomNames() const; // of the types that the site offers
    int GetDefaultIndex(PointType type) const { return WeldJA::DefaultIndex(m_customItems, type); }

    // From the first call on only the flanges get welds that are named so.
    void ChooseFlanges(const std::vector<tag_t>& sheets, const std::vector<Point3>& places);
    int FindInterferenceRegions(); // 0, or 641059 when the file of a component has changed: then nothing is searched
    std::vector<SpotPlace> AskFreePlaces(); // where welded flanges have room for more, which a commit of Move would lay
    std::vector<SpotPlace> AskWeldedPlaces() const { return Places(true); } // of the committed objects
    int CreateFeatureSet(int region); // the welds of this one alone; 0, or a code and no weld

  protected:
    void set_up(FEATURE_RECORD*) override;
    void give_back() override {
        if (m_regions.get()) GetRegions().Clear(); // a copy was never set up
    }

  private:
    void FillRows();
    std::vector<SpotPlace> Places(bool are_welded) const;
    MarkChoices Choices() const;
    void Tell(const std::vector<std::string>& lines);
    std::vector<int> MakeWelds(int first, int count); // the code of each of these regions that was tried
};
using AutoPointBuilderFactory = OM::Factory<AutoPointBuilder>;
} // namespace KYR::Weld
