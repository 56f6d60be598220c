// Inside of this folder: the fourteen checks, and what they share while a run lasts. A check answers with its verdict
// on one weld, or with nothing where it has nothing to compare.
#pragma once
#include "weld/tools/advisor/stack.h"
#include <algorithm>

namespace KYR::Weld::Advisor {
inline bool IsDatum(int kind) { return AskFamily(kind) == Family::datum; }
inline bool IsMeasurement(int kind) { return AskFamily(kind) == Family::measurement; }
constexpr double rounding = 0.01; // more than a value can gain or lose by it

struct PanelCombination {
    std::set<std::string> parts{};
    bool names_missing = false;
    StackSpacing stack{};
};

class Checking {
  public:
    Checking(const std::vector<CheckedWeld>&, const WELD_ADV_settings&, bool include_sealer);

    const std::vector<CheckedWeld>& welds;
    const WELD_ADV_settings& settings;
    Scene scene;
    Tables tables;

    bool Holds(bool (*kinds)(int)) const { return std::ranges::any_of(m_kinds, kinds); }
    std::vector<const CheckedWeld*> Neighbours(const CheckedWeld&, double reach) const; // in the order of the run
    double WidestSpacing() const { return m_widestSpacing; }
    const std::map<std::size_t, tag_t>& SealersOf(const CheckedWeld&); // by face set; none unless they are included
    const PanelCombination& CombinationOf(const CheckedWeld&);

  private:
    bool m_includeSealer;
    std::set<int> m_kinds;
    BoxTree m_places;
    double m_widestSpacing = 0;
    std::optional<Sealers> m_sealers;
    std::map<const CheckedWeld*, std::map<std::size_t, tag_t>> m_sealed;
    std::map<const CheckedWeld*, PanelCombination> m_combinations;
};

// For checks whose values must not exceed a limit. Where one could not be measured, the weld has no value.
Verdict VerdictOfLargest(const std::vector<Finding>& measured, double limit, int decimals = 2);
std::vector<Panel> WELD_ADV__ask_panel_attributes(const CheckedWeld&);
PanelCombination WELD_ADV__ask_spacing_for_panels(const CheckedWeld&, const WELD_ADV_CSV_TABLE_s&);

using WeldCheck = std::optional<Verdict>(Checking&, CheckedWeld&);
// Against other welds.
WeldCheck WELD_ADV_check_sw_point_coincidence, WELD_ADV_check_sw_min_point_dist, WELD_ADV_check_sw_min_point_datum_dist,
    WELD_ADV_check_sw_min_point_measurement_dist, WELD_ADV_check_sw_spacing_per_panel_combination;
// Distances to its faces.
WeldCheck WELD_ADV_check_sw_min_edge_dist, WELD_ADV_check_sw_max_face_dist, WELD_ADV_ckeck_sw_point_face_dist;
// Angles of its faces.
WeldCheck WELD_ADV_check_sw_face_planarity, WELD_ADV_check_sw_face_parallelism, WELD_ADV_ckeck_sw_csys_face_nml_angle;
WeldCheck WELD_ADV_check_sw_weld_flange;
WeldCheck WELD_ADV_check_sw_metal_stack_up; // also leaves its stack with the weld, and writes its welding data
Verdict WELD_ADV_check_sw_bead_compare(Checking&, const CheckedBead&);
} // namespace KYR::Weld::Advisor
