// A surface weld builder with its boundary and panel picked, 2 thick and 10 wide.
#pragma once
#include "tests/weld/kinds/plugslot/lap.h"
#include "weld/kinds/surface/builder.h"

inline tag_list polyline(tag_t part, const std::vector<Point3>& points) {
    tag_list lines;
    for (std::size_t i = 1; i < points.size(); ++i)
        lines.push_back(ES_create_line_in_part(part, points[i - 1], points[i]));
    return lines;
}
inline KYR::WeldJA::SurfaceWeldBuilder& surface_builder(tag_t part, const tag_list& boundary, tag_t face) {
    auto& b = *KYR::WeldJA::SurfaceWeldBuilderFactory::Create(&PART_ask(part), nullptr);
    b.GetBoundary()->ReplaceRules({SC_curve_rule(boundary)});
    b.GetPanel()->ReplaceRules({SC_face_rule({&face, 1})});
    EXP_edit_exp(*b.GetThickness(), "2");
    EXP_edit_exp(*b.GetWidth(), "10");
    return b;
}
