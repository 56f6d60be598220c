// Clearance analysis: near pairs from a tree of boxes, then each pair for itself.
#include "host/geometry/clearance.h"
#include "host/geometry/touch.h"
#include "host/om/need.h"
#include "host/om/refs.h"
#include "host/part/occurrence.h"
#include <algorithm>

namespace KYR {
// One found pair, held by tag. First comes before Second in the data set's list of bodies, because
// the analysis keeps pairs with i < j.
class INTERFERENCE : public OM::SubObject {
    OM_BEGIN(INTERFERENCE, SubObject)
    OM_ATTRIBUTE(1, OM::Tag, First, m_first)
    OM_ATTRIBUTE(2, OM::Tag, Second, m_second)
    OM_PUBLIC
};
// Input and result of an analysis together. The setters below store input and leave Interferences
// alone, so after a new gap or body list the pairs still show the last analysis until the next one
// runs. Gap stays in units of the part and is scaled when the analysis reads it.
class CLEARANCE_DATASET : public OM::TaggedObject {
    OM_BEGIN(CLEARANCE_DATASET, TaggedObject)
    OM_ATTRIBUTE(1, double, Gap, m_gap, 0)
    OM_ATTRIBUTE(2, std::vector<OM::Tag>, Bodies, m_bodies)
    OM_ATTRIBUTE(3, std::vector<OM::Tag>, Unit, m_unit)
    OM_ATTRIBUTE(4, std::vector<OM::Owned<INTERFERENCE>>, Interferences, m_interferences)
    OM_PUBLIC
};
} // namespace KYR
OM_REGISTER(KYR::INTERFERENCE, 0, KYR::OM::builder_part, "geometry", 1)
OM_REGISTER(KYR::CLEARANCE_DATASET, 0, KYR::OM::builder, "geometry", 1)

using namespace KYR;

static CLEARANCE_DATASET& dataset(tag_t t) { return OM::need<CLEARANCE_DATASET>(t, "clearance data set"); }
tag_t CLEAR_create_dataset(tag_t part, const std::string& name) {
    auto* d = OM::create<CLEARANCE_DATASET>(part);
    d->SetUserName(name);
    return d->ask_tag();
}
void CLEAR_delete_dataset(tag_t t) { OM::destroy(OM::find_as<CLEARANCE_DATASET>(t)); }
void CLEAR_set_default_clear_zone(tag_t t, double gap) { dataset(t).SetGap(gap); }
void CLEAR_set_obj_list(tag_t t, tag_span bodies) { dataset(t).SetBodies({bodies.begin(), bodies.end()}); }
void CLEAR_set_unit_set(tag_t t, tag_span members) { dataset(t).SetUnit({members.begin(), members.end()}); }
std::vector<tag_t> CLEAR_ask_interferences(tag_t t) { return OM::tags_of(dataset(t).GetInterferences()); }
std::pair<tag_t, tag_t> CLEAR_ask_interf_pair(tag_t t) {
    const auto& i = OM::need<INTERFERENCE>(t, "interference");
    return {i.GetFirst(), i.GetSecond()};
}

// Itself, or a component above it.
static bool is_in_unit(tag_t body, const std::vector<tag_t>& unit) {
    // The binary search needs unit in ascending order; the analysis sorts its copy before it asks.
    const auto named = [&](tag_t t) { return std::binary_search(unit.begin(), unit.end(), t); };
    // With no unit there is nothing to find, and the climb through the occurrences is spared.
    if (unit.empty()) return false;
    if (named(body)) return true;
    for (auto* o = OM::find_as<PartOccurrence>(OCC_ask_part_occurrence(body)); o; o = o->ask_parent())
        if (named(o->ask_tag())) return true;
    return false;
}

// All pairs are worked out before the data set is touched, so an error that leaves the function on
// the way keeps the old interferences in place.
void CLEAR_do_clearance_analysis(tag_t t) {
    CLEARANCE_DATASET& d = dataset(t);
    const double gap = d.GetGap() * scale_of(d.ask_part()).to_kernel;
    const std::vector<OM::Tag>& bodies = d.GetBodies();
    std::vector<tag_t> unit(d.GetUnit().begin(), d.GetUnit().end());
    std::sort(unit.begin(), unit.end());

    const auto pairs = occ_call("CLEAR_do_clearance_analysis", [&] {
        // These three lists run in step with bodies: index i means the same body in each of them,
        // in the tree and in the pairs that come out.
        std::vector<PlacedBody> placed;
        std::vector<Box3> boxes;
        std::vector<bool> in_unit;
        for (tag_t b : bodies) {
            placed.push_back(placed_body(b));
            // The box is taken from the body and then moved by its placement, so two occurrences
            // of one body are compared where each of them stands.
            boxes.push_back(Placement(placed.back().place)(occ_box(placed.back().body->box_of(0))));
            in_unit.push_back(is_in_unit(b, unit));
        }
        const BoxTree tree(std::move(boxes));
        std::vector<std::pair<int, int>> near;
        BoxTree::each_near_pair(
            tree, tree, [&] { return gap; },
            [&](int i, int j) {
                // The tree is searched against itself, so a body meets itself and a pair can come
                // both ways round; i < j leaves (0, 1), (0, 2) and (1, 2) of three near bodies. A
                // pair is left out if both lie in the unit; one member against an outsider is
                // still compared.
                if (i < j && !(in_unit[i] && in_unit[j])) near.push_back({i, j});
            });
        // The search visits nearer regions first. Sorting by index restores the order of the
        // bodies, which CLEAR_ask_interferences promises.
        std::sort(near.begin(), near.end());
        // Near boxes do not prove near bodies, so the dearer test on the bodies themselves
        // decides, and it runs just on what the boxes let through.
        std::erase_if(near, [&](const auto& p) { return !are_touching(placed[p.first], placed[p.second], gap); });
        return near;
    });

    // The loop runs over a copy, so it holds even if destroying an interference changes the data
    // set's own list.
    for (const auto& old : std::vector(d.GetInterferences())) OM::destroy(old.get());
    std::vector<OM::Owned<INTERFERENCE>> found;
    for (const auto& [i, j] : pairs) {
        auto* interference = OM::create<INTERFERENCE>(d.ask_part());
        interference->SetFirst(bodies[i]);
        interference->SetSecond(bodies[j]);
        found.push_back(interference);
    }
    d.SetInterferences(std::move(found));
}
