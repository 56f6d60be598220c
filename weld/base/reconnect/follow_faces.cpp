// Edges of plates that are gone give way to those of the new plates.
#include "weld/base/reconnect/follow_faces.h"
#include "host/part/xform.h"
#include "weld/base/reconnect/sections.h"

namespace KYR::Weld {
static void replace_lost_edges(SC_section& section, tag_span new_faces) {
    // Only edges picked through an xform can be lost; those without one keep their rules.
    const auto is_lost = [](tag_t xform) { return xform && XFORM_is_broken(xform); };
    std::vector<Point3> middles;
    for (const auto& [edge, xform] : section.AskEntities())
        if (const auto middle = is_lost(xform) ? Utils::EvaluateCurveMidPoint(edge) : std::nullopt)
            middles.push_back(apply(XFORM_ask_xform(xform), *middle));
    const tag_list edges = WELDPT_ask_edges_nearest_points(middles, new_faces).edges;
    // Without a replacement the section keeps even its lost rules, rather than becoming empty.
    if (edges.empty()) return;
    // Only a single loop that is no point has a direction to compare. The zero vector for other
    // sections makes the product below 0, so nothing is reversed.
    const auto start_direction = [&]() -> Vector3 {
        const std::vector<SC_loop> loops = section.AskLoops().all;
        return loops.size() == 1 && !loops[0].IsPoint() ? loops[0].AskStartAndEndDirections().start : Vector3{};
    };
    // This must be asked before the rules change, since the new edges may make the loop run the
    // other way.
    const Vector3 sense = start_direction();
    std::vector<SC_rule> rules = section.AskRules();
    std::erase_if(rules, [&](const SC_rule& rule) { return is_lost(rule.xform); });
    rules.push_back(SC_edge_rule(edges));
    section.ReplaceRules(rules);
    if (dot(sense, start_direction()) < 0) section.ReverseLoop(0);
}

void FollowFaces(DIEDES_GENERIC_BODY_PARMS& weld, const FinderChange& change, SC_section& section) {
    std::vector<FEATURE_RECORD*> given_up = change.before;
    // Links that serve before and after are not given up.
    std::erase_if(given_up, [&](const FEATURE_RECORD* link) { return std::ranges::count(change.after, link); });
    replace_lost_edges(section, WELDPT_ask_faces_of_features(change.after));
    Utils::ConnectionFinderUpdateSectionFromFeatures(weld, change.after, given_up, section);
}
} // namespace KYR::Weld
