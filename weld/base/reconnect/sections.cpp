// Replaces what a section picked on features that a weld gives up.
#include "weld/base/reconnect/sections.h"
#include "host/feature/smart.h"
#include "host/part/entity_form.h"
#include "host/part/entity_type.h"
#include "host/part/xform.h"
#include "weld/base/feature/dependents.h"
#include "weld/base/geometry/selections.h"
#include "weld/base/plates/utilities.h"
#include "weld/base/sheet/placing.h"
#include <algorithm>

namespace KYR::Weld::Utils {
std::optional<Point3> EvaluateCurveMidPoint(tag_t t) {
    if (const int type = t ? es0017(t) : -1; type != EntityForm::curve && type != EntityForm::edge) return std::nullopt;
    try {
        const CurveEvaluator course(t);
        return course.at((course.first() + course.last()) / 2).point;
    } catch (...) {
        ERROR_acknowledge();
        return std::nullopt;
    }
}

// Through the transforms as they were last seen: the component may be gone.
std::vector<Point3> GetSectionCurveMidPoints(const SC_section* section) {
    std::vector<Point3> points;
    if (section)
        for (const auto& [curve, xform] : section->AskEntities())
            if (const auto p = EvaluateCurveMidPoint(curve))
                points.push_back(xform ? Math::apply(XFORM_ask_xform(xform), *p) : *p);
    return points;
}

void ConnectionFinderRebuildSection(SC_section& section, tag_span entities) {
    tag_list edges, others;
    for (const tag_t t : entities) {
        tag_list& list = RM_ask_entity_type_and_subtype(t) == EntityType::edge ? edges : others;
        if (!std::ranges::count(list, t)) list.push_back(t);
    }
    std::vector<SC_rule> rules = each(GroupByPart(edges), SC_edge_rule);
    for (const tag_t t : others) rules.push_back(SC_curve_rule({&t, 1}));
    section.ReplaceRules(rules);
}

static tag_t nearest_edge(const Point3& p, tag_span faces) {
    return first_of(WELDPT_ask_edges_nearest_points({&p, 1}, faces).edges);
}
static std::vector<Vector3> start_directions(const SC_section& section) {
    std::vector<Vector3> out;
    for (const SC_loop& loop : section.AskLoops().all)
        out.push_back(loop.IsPoint() ? Vector3{} : loop.AskStartAndEndDirections().start);
    return out;
}

void ConnectionFinderUpdateSectionFromFeatures(DIEDES_GENERIC_BODY_PARMS& weld, std::span<FEATURE_RECORD* const> now,
                                               std::span<FEATURE_RECORD* const> old, SC_section& section) {
    const auto is_old = [old](tag_t t) { return t && std::ranges::count(old, MOD_UI_ask_frec_of_disp_entity(t)); };
    const tag_t part = section.ask_part();
    const tag_list new_faces = WELDPT_ask_faces_of_features(now);
    tag_list parent_faces = in_one(weld.AskParentFaces().faces);

    tag_list entities, replacements;
    bool changed = false;
    for (const tag_t t : FILLWELD_get_edge_tags_from_collector(&section)) {
        const bool on_face = is_old(POINT_ask_surface_parms(t).face), on_curve = is_old(POINT_on_curve_ask_curve(t));
        if (is_old(t)) {
            const auto middle = EvaluateCurveMidPoint(t);
            if (const tag_t edge = middle ? nearest_edge(*middle, new_faces) : 0) replacements.push_back(edge);
        } else if (on_face || on_curve) {
            const Point3 p = ES_ask_coordinates_of_point(t);
            const tag_t edge = on_curve ? nearest_edge(p, new_faces) : 0;
            const tag_t point = edge      ? POINT_create_on_curve(part, edge, POINT_ask_on_curve(t))
                                : on_face ? WELDPT_create_point_on_face(p, parent_faces)
                                          : 0;
            ES__geom_set_condemned(entities.emplace_back(point ? point : ES_create_point_in_part(part, p)));
            changed = true;
        } else {
            entities.push_back(t);
        }
    }
    if (!changed && replacements.empty()) return;

    const std::vector<Vector3> before = start_directions(section);
    entities.insert(entities.end(), replacements.begin(), replacements.end());
    ConnectionFinderRebuildSection(section, entities);
    const std::vector<Vector3> after = start_directions(section);
    for (std::size_t i = 0; i < after.size() && before.size() == after.size(); ++i)
        if (dot(before[i], after[i]) < 0) section.ReverseLoop(i);
}
} // namespace KYR::Weld::Utils
