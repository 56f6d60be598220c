// From weld locations to point marks, each of which stands alone and stays where it is put.
#pragma once
#include "weld/base/characteristics/builder.h"
#include "weld/kinds/autopoint/interference.h"
#include "weld/kinds/mark/offered_types.h"

namespace KYR::Weld {
class PointMarkPoint;

struct MarkChoices {
    PointType type = PointType::ResistanceSpot; // of new ones
    bool turned_over = false;                   // Z points into the stack
    std::optional<Vector3> y_axis{};            // as the assembly shows it; nothing: along the flange
    bool show_solids = false;
    MarkDisplay display{};
};

class MarkMaker { // for one command, in its part
  public:
    MarkMaker(const MarkChoices&, const PlacementRules&, const WeldJA::OfferedTypes&);
    ~MarkMaker();
    MarkMaker(const MarkMaker&) = delete;

    // For each checked location that has no weld yet. Raises what goes wrong; the caller rolls back.
    void CreateWeldPointFeatures(ClearanceBrowserInterference&);

  private:
    FEATURE_RECORD& CreateOneFeature(const ClearanceBrowserInterference&, const OverlapSheet&, int point);
    void Place(PointMarkPoint&, const EasySpotPoint&) const;
    void Describe(PointMarkPoint&, const OverlapSheet&, int point, int sheets) const;
    void AssignCharxAttributes(FEATURE_RECORD&, PointMarkPoint&);

    const MarkChoices m_choices;
    const PlacementRules m_rules;
    const WeldJA::OfferedTypes m_types;
    const Characteristics m_definitions;
    WeldJA::CharacteristicsBuilder& m_characteristics;
    Identifiers m_identifiers;
};
} // namespace KYR::Weld
