// From remembered middles of edges to the boundary of a sheet.
#include "weld/kinds/mark/mapped_sections.h"
#include "weld/base/terms/traits.h"
#include "weld/kinds/mark/element.h"

namespace KYR::Weld {
namespace {
using Points = std::vector<Point3>;

// Marks on the same edge remember the same middle, so a point closer than the tolerance to one
// already listed is dropped. The order of first appearance is kept.
Points remembered_middles(double tolerance, int section, std::span<FEATURE_RECORD* const> elements) {
    Points out;
    for (const FEATURE_RECORD* f : elements)
        if (const auto* element = parms_of<JointmarkElementParms>(f))
            for (const Point3& p : element->GetGuideMidPts(section))
                if (std::ranges::none_of(out, [&](const Point3& q) { return distance(p, q) < tolerance; }))
                    out.push_back(p);
    return out;
}

// Takes the nearest candidate for each middle, if it is closer than the reach. A middle with
// nothing near it adds nothing, and two that meet the same edge give it once.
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
            // The absolute value lets an edge run either way. The small allowance keeps one that
            // runs at exactly 30 degrees.
            if (std::abs(dot(CurveEvaluator(edge).closest(p).tangent, direction)) < std::cos(30 * degrees) - 1e-10)
                continue;
            best = edge;
            // The reach shrinks to the best distance so far: with 20 to begin with, an edge at 12
            // is taken, then one at 7 replaces it, and one at 9 is passed over.
            reach = d;
        }
    return best;
}

bool runs_against(const SC_section& section, const JointmarkElementParms& element) { // its Y axis, beside that
    if (!element.GetInputCsys()) return false;
    const CurveHit beside =
        section.AskLoops().all.at(0).AskCourse().closest(ES_ask_csys_origin(element.GetInputCsys()));
    // A guide that runs square to the Y axis counts as running against it too.
    return dot(beside.tangent, element.AskUserAxes().value_or(element.AskInputAxes()).y) <= 0;
}

struct FoundEdges {
    std::vector<tag_list> of_sections{};
    bool by_direction = false;
};
std::optional<FoundEdges> find_edges(const std::vector<Points>& middles, tag_list candidates, double millimetre,
                                     const std::optional<Vector3>& direction) {
    FoundEdges out;
    for (const Points& own : middles) {
        tag_list& edges = out.of_sections.emplace_back(edges_at(own, candidates, millimetre));
        // The wider search by direction is tried only for a section with no edge within a
        // millimetre.
        if (edges.empty() && direction)
            if (const tag_t edge = edge_along(*direction, own, candidates, 20 * millimetre)) {
                edges = {edge};
                out.by_direction = true;
            }
        if (edges.empty()) return {};
        // An edge serves one section only, so the sections that come first have the first choice.
        for (const tag_t taken : edges) std::erase(candidates, taken);
    }
    return out;
}
// The foot of a nut is where its hole has moved to.
std::optional<FoundEdges> find_moved_edges(const std::vector<Points>& middles, const tag_list& candidates,
                                           double millimetre) {
    const Points all = in_one(middles);
    // A single middle would fit every edge, since it is moved right onto it; only a second one can
    // confirm the move.
    if (all.size() < 2) return {};
    for (const tag_t edge : candidates) {
        // Supposes that the first middle has moved to this edge, and moves the others by the same
        // way. With middles at x = 0 and x = 10 and an edge at x = 50, there must be another edge
        // at x = 60.
        const Vector3 way = CurveEvaluator(edge).at_share(0.5).point - all[0];
        std::vector<Points> moved = middles;
        for (Points& own : moved)
            for (Point3& p : own) p = p + way;
        if (std::ranges::all_of(in_one(moved),
                                [&](const Point3& p) { return !edges_at({p}, candidates, millimetre).empty(); }))
            return find_edges(moved, candidates, millimetre, {});
    }
    return {};
}
} // namespace

std::optional<MappedSections> CreateMappedSections(double tolerance, const SheetNewParms& sheet,
                                                   std::span<FEATURE_RECORD* const> elements,
                                                   std::span<SC_section* const> sections) {
    // One millimetre in units of the part: 1 in a metric part, about 0.039 in one in inches.
    const double millimetre = 1 / PART_millimetres_per_unit(sheet.ask_part());
    const auto* first = elements.empty() ? nullptr : parms_of<JointmarkElementParms>(elements[0]);
    if (!first) return {};
    std::vector<Points> middles;
    for (int i = 0; i < std::ssize(sections); ++i) middles.push_back(remembered_middles(tolerance, i, elements));
    std::optional<Vector3> direction;
    if (first->GetInputCsys()) direction = first->AskUserAxes().value_or(first->AskInputAxes()).y;
    const tag_list candidates = sheet.GetSheetEdges();
    auto found = find_edges(middles, candidates, millimetre, direction);
    if (!found && Is(first->Kind(), Trait::over_hole)) found = find_moved_edges(middles, candidates, millimetre);
    if (!found) return {};
    // The sections are changed only once there are edges for all of them, so a failed search
    // leaves their rules alone. The direction is asked afterwards, since it is read from the new
    // course; there must be at least one section.
    for (std::size_t i = 0; i < sections.size(); ++i) sections[i]->ReplaceRules({SC_edge_rule(found->of_sections[i])});
    return MappedSections{found->by_direction, runs_against(*sections[0], *first)};
}
} // namespace KYR::Weld
