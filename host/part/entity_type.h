// The types of entities by their names; the whole list stands beside ES_type.
#pragma once
#include "host/part/entity.h"

namespace EntityType {
inline constexpr ES_type point{2, 0}, line{3, 0}, arc{5, 0}, conic{6, 0}, spline{9, 0}, label{25, 2}, component{63, 1},
    body{70, 0}, face{70, 2}, edge{70, 3}, facets{139, 3}, datum_axis{196, 0}, datum_plane{197, 0}, feature{205, 0};
inline constexpr ES_type curves[] = {line, arc, conic, spline};
}
inline std::vector<tag_t> ES_cycle_entities_by_type(tag_t part, const ES_type& t) {
    return ES_cycle_entities_by_type(part, t.type, t.subtype);
}
