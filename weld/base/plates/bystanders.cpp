// All bodies that the displayed part shows, where the part at work sees them.
#include "weld/base/plates/bystanders.h"
#include "host/kernel/curve.h"
#include "host/kernel/measure.h"
#include "host/math/box_tree.h"
#include "host/om/changes.h"
#include "host/part/context.h"
#include "host/part/xform.h"
#include "host/pdm/contents.h"
#include "weld/base/feature/bodies.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/plates/candidates.h"
#include "weld/base/plates/inventory.h"
#include "weld/base/terms/work_place.h"
#include <algorithm>

namespace KYR::Weld {
static Box3 box_at(BV_ENTITY_t solid, const Matrix4& place) {
    const Box3 box = BV_TOPOL_find_box(solid);
    return place == Matrix4{} ? box : MovedBox(box, place);
}
std::optional<Neighbour> NeighbourAt(tag_t shown, tag_t body, const Matrix4& place) {
    const BV_ENTITY_t solid = PX_ask_ptag_of_ky_eid(body);
    if (solid == BV_ENTITY_null) return {};
    const FEATURE_RECORD* maker = WeldOf(body);
    const bool is_weld = parms_of<WeldParms>(maker) && FREC_ask_body_eid(*maker) == body;
    return Neighbour{shown, body, place, box_at(solid, place), is_weld ? maker->ask_tag() : 0};
}

static Matrix4 in_metres(const Matrix4& way, tag_t to) {
    return BV_TRANSF_ask(Owned(XFORM_create_kernel_transform(way, to)));
}
std::optional<Neighbour> SeenFromWork(tag_t shown) {
    const Matrix4 place = OCC_is_occurrence(shown) ? in_metres(WayToWork(shown), PartAtWork()) : Matrix4{};
    return NeighbourAt(shown, DIEDES_UTILS_OCC_ask_prototype_of_tag(shown), place);
}

namespace {
// Only what was made, changed or deleted since the last weld is looked at again, so that a weld costs the same among
// many. All lie where the displayed part shows them: in a workset each weld has a part of its own to work in.
class Bystanders {
  public:
    std::vector<Neighbour> Near(const Box3& box) {
        Refresh();
        const Matrix4 work = in_metres(WorkToRoot(), m_root);
        const bool is_same_space = work == Matrix4{};
        const Matrix4 back = inverse(work);
        const Box3 there = is_same_space ? box : FACETOPS_increase_box_3d(MovedBox(box, work), fine);
        std::vector<Neighbour> near;
        for (const tag_t shown : BodiesAround(there)) {
            const auto known = m_all.find(shown);
            if (known == m_all.end() || IsGone(*known) || squared_gap(known->second.box, there) > 0) continue;
            const Neighbour& n = known->second;
            near.push_back(n);
            if (is_same_space) continue;
            near.back().place = concat_matrices(back, n.place);
            near.back().box = box_at(n.Solid(), near.back().place);
            if (squared_gap(near.back().box, box) > 0) near.pop_back();
        }
        return near;
    }

  private:
    static bool IsGone(const std::pair<const tag_t, Neighbour>& n) { return !OM::find(n.second.body); }
    // Also some that lie farther away, or have gone. The tree is built anew when many have come since.
    std::vector<tag_t> BodiesAround(const Box3& box) {
        if (m_later.size() > 100 + m_sorted.size() / 50) {
            std::vector<Box3> boxes;
            std::erase_if(m_all, IsGone);
            m_sorted.clear(), m_later.clear();
            for (const auto& [shown, n] : m_all) m_sorted.push_back(shown), boxes.push_back(n.box);
            m_boxes = BoxTree(std::move(boxes));
        }
        std::vector<tag_t> near = m_later;
        BoxTree::each_near_pair(
            BoxTree({box}), m_boxes, [] { return 0; }, [&](int, int i) { near.push_back(m_sorted[i]); });
        std::ranges::sort(near);
        near.erase(std::ranges::unique(near).begin(), near.end());
        return near;
    }
    void Refresh() {
        const std::vector<tag_t> changed = m_changes.take();
        if (const tag_t root = CONTEXT_ask_root_part(); std::exchange(m_root, root) != root) {
            m_all.clear(), m_uses.clear();
            for (const tag_t shown : SolidsIn(root)) Look(shown);
        } else {
            OM::Set bodies;
            for (const tag_t t : changed) {
                m_all.erase(t);
                const tag_t own = DIEDES_UTILS_OCC_ask_prototype_of_tag(t);
                if (OM::find_as<BREF>(own)) bodies.insert(own);
                const auto* component = OM::find_as<OCC_instance>(t);
                if (component && IsAnotherUse(*component)) AddBodies(component->ask_child(), bodies);
            }
            for (const tag_t body : bodies) LookWhereverShown(body);
        }
        m_changes.take(); // to look makes occurrences
    }
    bool IsAnotherUse(const OCC_instance& component) { // each new weld is also noted at the subset that shows it
        const Use now{component.ask_child(), component.ask_placement(), component.ask_reference_set(),
                      component.is_empty()};
        return std::exchange(m_uses[component.ask_tag()], now) != now;
    }
    static void AddBodies(tag_t part, OM::Set& bodies) { // with those of its components
        if (!OM::find(part)) return;
        for (const OM::Object* body : OM::objects_of(part, BREF::ThisClass())) bodies.insert(body->ask_tag());
        for (const OCC_instance* component : PART_ask(part).instances())
            if (component) AddBodies(component->ask_child(), bodies);
    }
    void LookWhereverShown(tag_t body) {
        if (PART_ask_part_of_object(body) == m_root) return Look(body);
        std::vector<tag_t> places = OCC_ask_occurrences_of_entity(body);
        PDM_drop_repeated_uses(places);
        for (const tag_t shown : places) Look(shown);
    }
    void Look(tag_t shown) {
        m_all.erase(shown); // a weld that is suppressed, or was undone, has no solid any more
        if (!ES_solid_is_a_solid_body(shown)) return;
        const Matrix4 place =
            OCC_is_occurrence(shown) ? in_metres(OCC_ask_transform_of_occurrence(shown), m_root) : Matrix4{};
        if (const auto n = NeighbourAt(shown, DIEDES_UTILS_OCC_ask_prototype_of_tag(shown), place))
            m_all.insert_or_assign(shown, *n), m_later.push_back(shown);
    }

    using Use = std::tuple<tag_t, Matrix4, const ReferenceSet*, bool>;
    OM::Changes m_changes;
    tag_t m_root = 0;
    std::map<tag_t, Use> m_uses;      // by the components that have changed
    std::map<tag_t, Neighbour> m_all; // by the bodies as they are shown
    BoxTree m_boxes;
    std::vector<tag_t> m_sorted, m_later; // those in the tree, and what was looked at since
};
} // namespace

std::vector<Neighbour> BodiesNear(const Box3& near) {
    static Bystanders& all = *new Bystanders;
    return all.Near(near);
}

OwnedList FurtherPlates(std::initializer_list<const SC_base*> picked, const Box3& near) {
    tag_list own;
    for (const SC_base* picks : picked)
        for (const tag_t body : BodiesBehind(picks)) own.push_back(DIEDES_UTILS_OCC_ask_occ_of_tag(body));
    OwnedList solids;
    for (const Neighbour& n : BodiesNear(near)) {
        if (std::ranges::count(own, n.shown) || !IsPlate(n.shown)) continue;
        solids.add(BV_ENTITY_copy(n.Solid()));
        BV_BODY_transform(solids.get().back(), Owned(BV_TRANSF_create(n.place)));
    }
    return solids;
}
} // namespace KYR::Weld
