// The sheets that a weld joins: how many, how thick together and beside each other, and whether their parts say so.
#include "weld/base/feature/attributes.h"
#include "weld/tools/advisor/checks.h"
#include "weld/tools/advisor/welding_data.h"

namespace KYR::Weld::Advisor {
// Collects the sheets under a weld and judges their number, total thickness and thickness ratios.
// The check makes one Panel from the first face of each face set, adds sealers and, for resistance
// spots, material symbols and welding data, then stores the stack in the weld and lets judge fill
// in the measures there. A panel keeps the index of its face set throughout, and both the sealers
// and the stacking order refer to it by that index. The material lookup has to come before the
// welding data, which is worked out from the same panels.
static Panel panel_of(const CheckedWeld& weld, tag_t face) {
    Panel panel{face};
    if (!face) return panel;
    const tag_t part = PART_ask_part_of_object(DIEDES_UTILS_OCC_ask_prototype_of_tag(face));
    if (const auto material = Attr::GetText(part, MaterialTitle()))
        panel.material = *material;
    else
        panel.flags |= Panel::no_material;
    const Gauge gauge = AskGauge(part, weld.scale);
    panel.thickness = gauge.thickness;
    panel.gauge = gauge.text;
    panel.decimals = weld.Decimals();
    if (gauge.thickness <= 0) panel.flags |= Panel::no_thickness;
    panel.owner = PART_name_for_display(part);
    if (panel.owner.empty()) panel.flags |= Panel::no_owner;
    return panel;
}
std::vector<Panel> WELD_ADV__ask_panel_attributes(const CheckedWeld& weld) {
    std::vector<Panel> panels;
    for (const WELD_ADV_face_set& set : weld.face_sets) panels.push_back(panel_of(weld, set[0].object.tag));
    return panels;
}

static std::optional<double> ratio_of(const Panel& a, const Panel& b) {
    const auto [thin, thick] = std::minmax(a.thickness, b.thickness);
    return thin > epsilon ? std::optional(thick / thin) : std::nullopt;
}

// `order`: of the panels, as they lie on each other.
static Verdict judge(MetalStack& stack, const std::vector<std::size_t>& order, const AdvisorLimits& limits) {
    const std::vector<Panel>& panels = stack.panels;
    stack.count = {static_cast<double>(panels.size()), static_cast<double>(limits.maxLoosePanels)};
    stack.total.limit = limits.maxTotalMetalThickness;
    stack.ratio.limit = limits.thicknessRatio;
    Verdict verdict;
    for (std::size_t i = 0; i < panels.size(); ++i) {
        stack.total.value += panels[i].thickness;
        if (panels[i].flags) verdict.passed = false;
        // Compares every pair once, not just neighbours; three sheets give three pairs.
        for (std::size_t j = i + 1; j < panels.size(); ++j) {
            const auto ratio = ratio_of(panels[i], panels[j]);
            // A pair without a ratio fails too, and its finding then carries no value.
            if (!ratio || !Measure{*ratio, limits.thicknessRatio}.Passed())
                verdict.Fail({ratio, limits.thicknessRatio, {panels[i].face, panels[j].face}});
            stack.ratio.value = std::max(stack.ratio.value, ratio.value_or(0));
        }
    }
    const Panel &top = panels[order.front()], &bottom = panels[order.back()];
    // With two sheets the outer pair is the sole pair and was judged above, so the separate limit
    // starts at three.
    if (const auto outer = panels.size() > 2 ? ratio_of(top, bottom) : std::nullopt) {
        stack.outer_ratio = Measure{*outer, limits.thicknessOuterRatio};
        if (!stack.outer_ratio->Passed()) verdict.Fail({outer, limits.thicknessOuterRatio, {top.face, bottom.face}});
    }
    // Too many sheets or too great a total fail the verdict without a finding, as no single face
    // is to blame.
    for (const Measure& m : {stack.count, stack.total})
        if (!m.Passed()) verdict.passed = false;
    return verdict;
}

std::optional<Verdict> WELD_ADV_check_sw_metal_stack_up(Checking& run, CheckedWeld& weld) {
    if (weld.face_sets.empty()) return Verdict{};
    MetalStack stack{WELD_ADV__ask_panel_attributes(weld)};
    const std::vector<std::size_t> order = FaceSetsOf(SheetsOfStack(run.scene, weld), stack.panels.size());
    for (const auto& [set, body] : run.SealersOf(weld))
        stack.panels[set].sealer = Sealer{AskText(DIEDES_UTILS_OCC_ask_prototype_of_tag(body), MaterialTitle())};
    if (weld.is_resistance_spot) {
        LookUpMaterials(stack.panels, run.tables[AdvisorTable::material_symbols]);
        for (const Panel& panel : stack.panels)
            if (panel.flags & (Panel::not_in_table | Panel::no_material)) run.tables.TellMaterials(panel.material);
        const WELD_ADV_CSV_TABLE_s& resistances = run.tables[AdvisorTable::resistance_welds];
        stack.data = WeldingDataOf(stack.panels, order, run.tables[AdvisorTable::schedules], resistances);
        if (weld.is_own) WriteWeldingData(weld.AttributeHolder(), stack);
    }
    // The stack is moved into the weld first, so judge writes its measures into the copy that the
    // messages and the report read later.
    return judge(weld.stack.emplace(std::move(stack)), order, weld.limits);
}
} // namespace KYR::Weld::Advisor
