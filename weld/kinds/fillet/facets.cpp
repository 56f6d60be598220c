// Keeps the triangles of faces.
#include "weld/kinds/fillet/facets.h"
#include "host/math/box_tree.h"
#include "host/om/changes.h"
#include "host/part/part.h"
#include <map>

namespace KYR::Weld::Fillet {
namespace {
class Kept {
  public:
    const std::vector<BV_triangle>& Of(tag_t body, BV_ENTITY_t face) {
        constexpr double deviation = 0.8 * fine; // a weld is drawn in by more before it is cut with them
        for (const tag_t changed : m_changes.take()) m_bodies.erase(changed);
        Facets& facets = m_bodies[body][face];
        const Box3 box = BV_TOPOL_find_box(face); // the kernel may have moved it
        if (facets.box != box) facets = {box, BV_TOPOL_facet(face, deviation)};
        return facets.triangles;
    }

  private:
    struct Facets {
        Box3 box = empty_box;
        std::vector<BV_triangle> triangles{};
    };
    OM::Changes m_changes;
    std::map<tag_t, std::map<BV_ENTITY_t, Facets>> m_bodies;
};
} // namespace

const std::vector<BV_triangle>& FacetsOf(const Neighbour& n, BV_ENTITY_t face) {
    static Kept& kept = *new Kept;
    return kept.Of(n.body, face);
}
} // namespace KYR::Weld::Fillet
