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
        // Ends at plates, tubes and cones are exact. A weld is drawn in by more than that before it is cut with others,
        // such as dished heads, which would take seconds.
        const bool is_bent_twice = BV_ENTITY_ask_class(BV_FACE_ask_surf(face)) > BV_CLASS::cone;
        const double deviation = (is_bent_twice ? 2 : 0.8) * fine;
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
