// What the tables of a site make of the sheets at a resistance spot, and the attributes that say it.
#pragma once
#include "weld/tools/advisor/results.h"

namespace KYR::Weld::Advisor {
void LookUpMaterials(std::vector<Panel>&, const WELD_ADV_CSV_TABLE_s& materials); // of panels and sealers
// `order`: of the panels, as they lie on each other.
WeldingData WeldingDataOf(const std::vector<Panel>&, const std::vector<std::size_t>& order,
                          const WELD_ADV_CSV_TABLE_s& schedules, const WELD_ADV_CSV_TABLE_s& resistances);
void WriteWeldingData(tag_t weld, const MetalStack&); // in place of all that an earlier run wrote
} // namespace KYR::Weld::Advisor
