// All bodies that the displayed part shows, where the part at work sees them.
#include "weld/base/plates/bystanders.h"
#include "host/feature/bref.h"
#include "host/kernel/curve.h"
#include "host/kernel/measure.h"
#include "host/math/box_tree.h"
#include "host/om/changes.h"
#include "host/part/context.h"
#include "host/part/refset.h"
#include "host/part/xform.h"
#include "host/pdm/contents.h"
#include "host/system/lasting.h"
#include "weld/base/feature/bodies.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/plates/candidates.h"
#include "weld/base/plates/inventory.h"
#include "weld/base/terms/work_place.h"
#include <algorithm>

namespace KYR::Weld {
// Answers which bodies stand near a box, from an index that lasts between questions. Each question
// to the index first takes in the changes noted since the last one, looks again at the bodies they
// touch, and then searches a box tree and a short list of late arrivals. The index works in the
// space of the displayed part; BodiesNear carries boxes and results over to the part at work, and
// FurtherPlates makes copies from these.
static Box3 box_at(BV_ENTITY_t solid, const Matrix4& place) {
    const Box3 box = BV_TOPOL_find_box(solid);
    return place == Matrix4{} ? box : MovedBox(box, place);
}
bool Neighbour::Holds(const Point3& p) const {
    // The box is compared first, as that is cheap and rules out distant points before the solid is
    // asked.
    return squared_gap(box, {p, p}) == 0 && BV_BODY_contains_vector(Solid(), There(p));
}
Owned Neighbour::Copy() const {
    Owned copy(BV_ENTITY_copy(Solid()));
    BV_BODY_transform(copy, Owned(BV_TRANSF_create(place)));
    return copy;
}
bool Neighbour::IsWeldBefore(const FEATURE_RECORD* own) const {
    // A feature without a body counts as new, so that any weld comes before it. Otherwise the time
    // stamps decide, and a weld is not before itself.
    const bool is_new = !own || !FREC_ask_body_eid(*own);
    return weld && (is_new || OM::find(weld)->time_stamp() < own->time_stamp());
}
std::optional<Neighbour> NeighbourAt(tag_t shown, tag_t body, const Matrix4& place) {
    const BV_ENTITY_t solid = PX_ask_ptag_of_ky_eid(body);
    if (solid == BV_ENTITY_null) return {};
    const FEATURE_RECORD* maker = WeldOf(body);
    // The feature must have made this very body.
    const bool is_weld = parms_of<WeldParms>(maker) && FREC_ask_body_eid(*maker) == body;
    return Neighbour{shown, body, place, box_at(solid, place), is_weld ? maker->ask_tag() : 0};
}

// Climbs to the root and puts each position in front of those found so far: the second child of
// the root's first child gives {0, 1}. The root gives an empty list and so sorts first, and a
// parent sorts before its children.
std::vector<std::size_t> OrderOfComponent(tag_t component) {
    std::vector<std::size_t> order;
    const auto* o = OM::find_as<PartOccurrence>(component);
    for (; o && o->ask_parent(); o = o->ask_parent()) {
        const auto& beside = o->ask_parent()->children();
        order.insert(order.begin(), static_cast<std::size_t>(std::ranges::find(beside, o) - beside.begin()));
    }
    return order;
}

std::optional<Neighbour> SeenFromWork(tag_t shown) {
    // A body that is no occurrence keeps its own place.
    const Matrix4 place = OCC_is_occurrence(shown) ? XFORM_in_metres(WayToWork(shown), PartAtWork()) : Matrix4{};
    return NeighbourAt(shown, DIEDES_UTILS_OCC_ask_prototype_of_tag(shown), place);
}

namespace {
// Only what was made, changed or deleted since the last question is looked at again, so that a weld costs the same
// among many. All lie where the displayed part shows them: in a workset each weld has a part of its own to work in.
class Bystanders {
  public:
    struct Known : Neighbour {
        tag_t component;  // 0: the displayed part itself
        bool is_repeated; // another subset shows it in this place
        bool is_solid;
        std::vector<std::size_t> order; // of the component
        // The tag settles the order among bodies of one component.
        auto Order() const { return std::pair(order, shown); }
    };
    // In the order of the assembly.
    std::vector<const Known*> Near(const Box3& box, double reach) {
        // May erase entries, so pointers from an earlier answer must not be kept beyond this call.
        Refresh();
        std::vector<const Known*> near;
        const auto add = [&](tag_t shown) {
            // The tree may still hold a body that has since gone or moved. So the entry in the map
            // decides, with its present box.
            const auto known = m_all.find(shown);
            if (known != m_all.end() && !IsGone(*known) && squared_gap(known->second.box, box) <= reach * reach)
                near.push_back(&known->second);
        };
        // These are not in the tree yet, and are tried one by one.
        for (const tag_t shown : m_later) add(shown);
        m_boxes.each_near(
            box, [reach] { return reach; }, [&](int i) { add(m_sorted[i]); });
        std::ranges::sort(near, {}, &Known::Order);
        // A body that was looked at again after the last sorting can be both in the tree and among
        // the later ones. Sorting has put such equal pointers side by side.
        near.erase(std::ranges::unique(near).begin(), near.end());
        return near;
    }
    Box3 BoxOf(tag_t component) {
        Refresh();
        // Stays empty for a component without known bodies.
        Box3 box = empty_box;
        for (const auto& [shown, known] : m_all)
            if (known.component == component) grow(box, known.box);
        return box;
    }

  private:
    static bool IsGone(const std::pair<const tag_t, Known>& k) {
        return !OM::find(k.first) || !OM::find(k.second.body);
    }
    template <class T> static bool is(const OM::Object* o) { return o && o->ask_class().is_a(T::ThisClass()); }
    void Refresh() {
        const std::vector<tag_t> changed = m_changes.take();
        OM::Set bodies;
        if (const tag_t root = CONTEXT_ask_root_part(); std::exchange(m_root, root) != root) {
            // Tags of the former part may stay in the tree and the lists; Near passes over them,
            // as the map no longer has them.
            m_all.clear(), m_uses.clear();
            AddBodies(root, bodies);
        } else
            for (const tag_t t : changed) {
                m_all.erase(t);
                const OM::Object* o = OM::find(t);
                // Otherwise the use that comes back would equal the one noted here, and its bodies
                // would not be gathered.
                if (!o) m_uses.erase(t); // an undo brings it back in the same place
                // A change to one occurrence leads to its own body, which is then looked at in all
                // its places.
                if (const OM::Object* own = OM::find(DIEDES_UTILS_OCC_ask_prototype_of_tag(t)); is<BREF>(own))
                    bodies.insert(own->ask_tag());
                if (is<OCC_instance>(o) && IsAnotherUse(static_cast<const OCC_instance&>(*o)))
                    AddBodies(static_cast<const OCC_instance&>(*o).ask_child(), bodies);
                if (is<ReferenceSet>(o) && o->ask_part() != root) AddBodies(o->ask_part(), bodies);
            }
        // The set holds a body once, however many changes led to it.
        for (const tag_t body : bodies) Look(body);
        // Left in place, these would count as changes at the next question, and the same bodies
        // would be looked at again.
        m_changes.take(); // to look makes occurrences
        // Keeps the list that is searched one by one short against the tree: with 5000 bodies
        // sorted, the 201st later one brings a new sorting.
        if (m_later.size() > 100 + m_sorted.size() / 50) Sort();
    }
    void Sort() { // anew, as many have come since
        std::vector<Box3> boxes;
        std::erase_if(m_all, IsGone);
        m_sorted.clear(), m_later.clear();
        // Both lists grow in step, as the tree answers with positions that are used in m_sorted.
        for (const auto& [shown, known] : m_all) m_sorted.push_back(shown), boxes.push_back(known.box);
        m_boxes = BoxTree(std::move(boxes));
    }
    bool IsAnotherUse(const OCC_instance& component) { // each new weld is also noted at the subset that shows it
        const Use now{component.ask_child(), component.ask_placement(), component.ask_reference_set(),
                      component.is_empty()};
        // Notes the present use while it compares, so a second call for the same state answers no.
        return std::exchange(m_uses[component.ask_tag()], now) != now;
    }
    static void AddBodies(tag_t part, OM::Set& bodies) { // with those of its components
        if (!OM::find(part)) return;
        // A part used several times is walked through each time, but the set keeps its bodies
        // once.
        for (const auto* body : OM::objects_of<BREF>(part)) bodies.insert(body->ask_tag());
        for (const OCC_instance* component : PART_ask(part).instances())
            if (component) AddBodies(component->ask_child(), bodies);
    }
    void Look(tag_t body) { // wherever it is shown; a weld that is suppressed, or was undone, has no solid any more
        tag_list all;
        for (const tag_t component : OCC_ask_part_occs_in_part(m_root, PART_ask_part_of_object(body))) {
            const tag_t shown = OCC_establish_occurrence(component, body);
            // The old entry has to go first, as emplace below would leave it unchanged.
            m_all.erase(shown);
            if (OCC_find_occurrence(component, body)) all.push_back(shown);
        }
        tag_list once = all;
        // Thins out the copy only; what is missing from it afterwards is marked as repeated.
        PDM_drop_repeated_uses(once);
        for (const tag_t shown : all) {
            const auto n = NeighbourAt(shown, body, OCC_ask_place(shown));
            // Without a solid the body stays out of the index until a change leads here again.
            if (!n) continue;
            const tag_t component = OCC_ask_part_occurrence(shown);
            m_all.emplace(shown, Known{*n, component, !std::ranges::count(once, shown), ES_solid_is_a_solid_body(body),
                                       OrderOfComponent(component)});
            m_later.push_back(shown);
        }
    }

    using Use = std::tuple<tag_t, Matrix4, const ReferenceSet*, bool>;
    OM::Changes m_changes;
    tag_t m_root = 0;
    std::map<tag_t, Use> m_uses;  // by the components that have changed
    std::map<tag_t, Known> m_all; // by the bodies as they are shown
    BoxTree m_boxes;
    std::vector<tag_t> m_sorted, m_later; // those in the tree, and what was looked at since
};
Lasting<Bystanders> bystanders;
} // namespace

tag_list BodiesShownNear(const Box3& box, double reach) {
    tag_list near;
    for (const auto* known : bystanders().Near(box, reach)) near.push_back(known->shown);
    return near;
}
Box3 BoxOfComponent(tag_t component) { return bystanders().BoxOf(component); }

std::vector<Neighbour> BodiesNear(const Box3& box) {
    const Matrix4 work = OCC_ask_place(UseAtWork());
    const bool is_same_space = work == Matrix4{};
    const Matrix4 back = inverse(work);
    std::vector<Neighbour> near;
    // The moved box is widened by a little, so that rounding loses no body at its border. What
    // comes too much is sorted out below.
    for (const auto* known :
         bystanders().Near(is_same_space ? box : FACETOPS_increase_box_3d(MovedBox(box, work), fine), 0)) {
        if (known->is_repeated || !known->is_solid) continue;
        Neighbour& n = near.emplace_back(*known);
        if (is_same_space) continue;
        // From the body to the displayed part first, then back into the part at work.
        n.place = concat_matrices(back, n.place);
        // Measured anew from the solid, since moving the known box once more would widen it again.
        n.box = box_at(n.Solid(), n.place);
        // A turned box covers more than the one asked for: a unit square turned by 45 degrees
        // needs a box 1.41 wide. So the test is repeated in the space of the question.
        if (squared_gap(n.box, box) > 0) near.pop_back();
    }
    return near;
}

OwnedList FurtherPlates(std::initializer_list<const SC_base*> picked, const Box3& near) {
    tag_list own;
    for (const SC_base* picks : picked) {
        // Both sides are reduced to their first use, so that a plate picked in one subset is also
        // known when another one shows it.
        for (const tag_t body : BodiesBehind(picks)) own.push_back(InFirstUse(DIEDES_UTILS_OCC_ask_occ_of_tag(body)));
        for (const SC_rule& rule : picks ? picks->AskRules() : std::vector<SC_rule>{}) // or linked copies of them
            for (const tag_t seed : rule.seeds)
                own.push_back(InFirstUse(OM_ask_object_tag(BREF_ask_bref_of_eidbody(seed))));
    }
    OwnedList solids;
    for (const Neighbour& n : BodiesNear(near)) {
        if (std::ranges::count(own, InFirstUse(n.shown)) || !IsPlate(n.shown)) continue;
        // The list takes over the copy.
        solids.add(n.Copy().release());
    }
    return solids;
}
} // namespace KYR::Weld
