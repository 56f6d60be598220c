// From remembered middles of edges to the boundary of a sheet.
#include "weld/kinds/mark/mapped_sections.h"
#include "weld/kinds/mark/element.h"

namespace KYR::Weld {
namespace {
using Points = std::vector<Point3>;

Points remembered_middles(double tolerance, int section, std::span<FEATURE_RECORD* const> elements) {
    Points out;
    for (const FEATURE_RECORD* f : elements)
        if (const auto* element = parms_of<JointmarkElementParms>(f))
            for (const Point3& p : element->GetGuideMidPts(section))
                if (std::ranges::none_of(out, [&](const Point3& q) { return distance(p, q) < tolerance; }))
                    out.push_back(p);
    return out;
}

tag_list edges_at(const Points& middles, const tag_list& candidates, double reach) {
    OM::Set found;
    for (const Point3& p : middles)
        if (const auto near = Join::CalculateMinDistOfCenterPoints(p, candidates); near.distance < reach)
            found.insert(candidates[std::size_t(near.index)]);
    return {found.begin(), found.end()};
}

// The one edge that is nearest, of those that run within 30 degrees of the direction.
tag_t edge_along(const Vector3& direction, const Points& middles, const tag_list& candidates, double reach) {
    tag_t best = 0;
    for (const Point3& p : middles)
        for (const tag_t edge : candidates) {
            const double d = Join::CalculateMinDistOfCenterPoints(p, {&edge, 1}).distance;
            if (d >= reach) continue;
            if (std::abs(dot(CurveEvaluator(edge).closest(p).tangent, direction)) < std::cos(30 * degrees) - 1e-10)
                continue;
            best = edge;
            reach = d;
        }
    return best;
}

bool runs_against(const SC_section& section, const JointmarkElementParms& element) { // its Y axis, beside that
    if (!element.GetInputCsys()) return false;
    const CurveHit beside =
        section.AskLoops().all.at(0).AskCourse().closest(ES_ask_csys_origin(element.GetInputCsys()));
    return dot(beside.tangent, element.AskUserAxes().value_or(element.AskInputAxes()).y) <= 0;
}
} // namespace

std::optional<MappedSections> CreateMappedSections(double tolerance, const SheetNewParms& sheet,
                                                   std::span<FEATURE_RECORD* const> elements,
                                                   std::span<SC_section* const> sections) {
    const double millimetre = 1 / PART_millimetres_per_unit(sheet.ask_part());
    const auto* first = elements.empty() ? nullptr : parms_of<JointmarkElementParms>(elements[0]);
    if (!first) return {};
    tag_list candidates = sheet.GetSheetEdges();
    MappedSections out;
    std::vector<tag_list> found;
    for (std::size_t i = 0; i < sections.size(); ++i) {
        const Points middles = remembered_middles(tolerance, static_cast<int>(i), elements);
        tag_list& edges = found.emplace_back(edges_at(middles, candidates, millimetre));
        if (edges.empty() && first->GetInputCsys())
            if (const tag_t edge = edge_along(first->AskUserAxes().value_or(first->AskInputAxes()).y, middles,
                                              candidates, 20 * millimetre)) {
                edges = {edge};
                out.by_direction = true;
            }
        if (edges.empty()) return {};
        for (const tag_t taken : edges) std::erase(candidates, taken);
    }
    for (std::size_t i = 0; i < sections.size(); ++i) sections[i]->ReplaceRules({SC_edge_rule(found[i])});
    out.reversed = runs_against(*sections[0], *first);
    return out;
}
} // namespace KYR::Weld
