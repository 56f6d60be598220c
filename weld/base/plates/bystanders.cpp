// All bodies that the displayed part shows, where the part at work sees them.
#include "weld/base/plates/bystanders.h"
#include "host/kernel/curve.h"
#include "host/kernel/measure.h"
#include "host/om/changes.h"
#include "host/part/context.h"
#include "host/part/xform.h"
#include "weld/base/feature/bodies.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/plates/candidates.h"
#include "weld/base/plates/inventory.h"
#include "weld/base/terms/work_place.h"
#include <algorithm>

namespace KYR::Weld {
std::optional<Neighbour> NeighbourAt(tag_t shown, tag_t body, const Matrix4& place) {
    const BV_ENTITY_t solid = PX_ask_ptag_of_ky_eid(body);
    if (solid == BV_ENTITY_null) return {};
    const Box3 box = BV_TOPOL_find_box(solid);
    const FEATURE_RECORD* maker = WeldOf(body);
    const bool is_weld = parms_of<WeldParms>(maker) && FREC_ask_body_eid(*maker) == body;
    return Neighbour{shown, body, place, place == Matrix4{} ? box : MovedBox(box, place),
                     is_weld ? maker->ask_tag() : 0};
}

std::optional<Neighbour> SeenFromWork(tag_t shown) {
    const Matrix4 place = OCC_is_occurrence(shown)
                              ? BV_TRANSF_ask(Owned(XFORM_create_kernel_transform(WayToWork(shown), PartAtWork())))
                              : Matrix4{};
    return NeighbourAt(shown, DIEDES_UTILS_OCC_ask_prototype_of_tag(shown), place);
}

namespace {
// Only what was made, changed or deleted since the last weld is looked at again, so that a weld costs the same among
// many.
class Bystanders {
  public:
    std::vector<Neighbour> Near(const Box3& box) {
        Refresh();
        std::vector<Neighbour> near;
        for (const auto& [shown, n] : m_all)
            if (squared_gap(n.box, box) == 0) near.push_back(n);
        return near;
    }

  private:
    void Refresh() {
        const std::array view{CONTEXT_ask_root_part(), PartAtWork()};
        const std::vector<tag_t> changed = m_changes.take();
        const auto is_elsewhere = [&](tag_t t) { // it may be shown in several places, or show others
            const OM::Object* top = OM::find(t) ? OM::find(t)->ask_top() : nullptr;
            return OM::find_as<OCC_instance>(t) || (dynamic_cast<const BREF*>(top) && top->ask_part() != view[0]);
        };
        if (std::exchange(m_view, view) != view || std::ranges::any_of(changed, is_elsewhere)) {
            m_all.clear();
            for (const tag_t shown : SolidsIn(view[0])) Look(shown);
            m_changes.take(); // to look makes occurrences
        } else
            for (const tag_t t : changed) {
                m_all.erase(t);
                if (OM::find_as<BREF>(t)) Look(t);
            }
    }
    void Look(tag_t shown) {
        if (const auto n = SeenFromWork(shown)) m_all.emplace(shown, *n);
    }
    OM::Changes m_changes;
    std::array<tag_t, 2> m_view{};
    std::map<tag_t, Neighbour> m_all;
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
