// Tells joints that were there already, or that nothing needs.
#include "weld/kinds/joint/known_joints.h"
#include "host/math/box_tree.h"
#include "host/part/occurrence.h"
#include "host/part/xform.h"
#include "weld/base/feature/links.h"
#include "weld/kinds/joint/joint_split.h"
#include <map>
#include <set>

namespace KYR::WeldJA {
using namespace Joints;

namespace {
const FEATURE_RECORD* maker_of(tag_t curve) {
    return OM::find(curve) ? MOD_UI_ask_frec_of_disp_entity(curve) : nullptr;
}

// A copy that a weld has cut counts as its plate.
OM::Set plates_of(const Picks& picks) {
    OM::Set plates;
    for (const Input i : all_inputs)
        for (const tag_t body : Shown(BodiesOf(picks[i]))) {
            const tag_t plate = Weld::PlateBehindCopy(body);
            plates.insert(plate ? plate : body);
        }
    return plates;
}
Box3 box_of(const Path& path) {
    Box3 box = empty_box;
    for (const Weld::OwnedList curves(path.curves(path.first(), path.last())); const BV_ENTITY_t c : curves.get())
        grow(box, BV_CURVE_find_box(c));
    return box;
}
bool lies_on(const Path& a, const Path& b) {
    return std::ranges::all_of(std::array{a.ends().start, a.ends().end, Middle(a).point},
                               [&](const Point3& p) { return b.closest(p).distance <= fine; });
}
bool holds_all(const OM::Set& plates, const OM::Set& others) {
    return std::ranges::all_of(others, [&](tag_t plate) { return plates.contains(plate); });
}

class KnownJoints {
  public:
    KnownJoints(JointBuilder& builder, Scene& scene) : m_builder(builder), m_scene(scene) {
        for (const tag_t curve : builder.GetJointsInAssembly())
            if (OM::find(curve)) Add(curve, PathOfCurve(curve));
    }

    // Of two joints of the same plates along one line the longer stays, of equal ones the older. One that has lost a
    // plate is known by the other. Gives the edges that older ones don't run along.
    std::vector<LeftFree> DropThoseAlongOneLine() {
        std::vector<LeftFree> free;
        for (Item* item : m_builder.ActiveItems()) {
            const tag_t curve = item->GetJointCurve();
            if (!curve) continue; // a longer one has taken its place
            const Path path = PathOfCurve(curve);
            auto along = item->GetNewlyCreated() ? Along(path) : std::vector<const Known*>{};
            std::erase_if(along, [&](const Known* other) {
                const OM::Set &plates = PlatesAlong(curve), &others = PlatesAlong(other->curve);
                return !holds_all(plates, others) && !holds_all(others, plates);
            });
            if (!along.empty()) {
                const Known& known = *along[0];
                m_found_again.insert(maker_of(known.curve));
                Item* older = m_builder.GetJointFromCurve(known.curve);
                const bool replaces = older && known.path.length() < path.length() - 1e-9;
                if (IsOlder(known.curve))
                    m_builder.AddToList(JointBuilder::List::duplicated, replaces ? curve : known.curve);
                if (!older) free.push_back(Beside(*item, path, along));
                DropJoint(m_builder, replaces ? *older : *item);
            }
            if (item->GetJointCurve()) Add(curve, path);
        }
        std::erase_if(free, [](const LeftFree& f) { return f.picks[master_edge].empty(); });
        return free;
    }

    // Once its plate has other marks, a joint may be found again along the other side of the same contact.
    void DropOtherSides() {
        for (const tag_t curve : m_builder.GetJointsInAssembly()) {
            if (!m_found_again.insert(maker_of(curve)).second) continue;
            const Picks known = PicksAlong(curve);
            for (Item* item : m_builder.ActiveItems())
                if (item->GetNewlyCreated() && AreOneContact(item->AskPicks(), known)) {
                    m_builder.AddToList(JointBuilder::List::duplicated, curve);
                    DropJoint(m_builder, *item);
                    break;
                }
        }
    }

    // Where three plates meet in a line, two of them may touch along this line only. They need no joint of their own
    // when those with the others hold them together.
    void DropMereTouches() {
        for (Item* item : m_builder.ActiveItems()) {
            const Picks picks = item->AskPicks();
            const OM::Set& plates = PlatesAlong(item->GetJointCurve());
            const bool is_at_port = plates.empty();
            if (!item->GetNewlyCreated() || !StandsOnTarget(picks.type) || is_at_port) continue;
            const tag_list beside = JointsBeside(*item);
            OM::Set meeting = plates;
            for (const tag_t other : beside)
                for (const tag_t plate : PlatesAlong(other)) meeting.insert(plate);
            if (beside.empty() || DoesCornerOverlap(m_scene, picks) || !AreHeldTogether(plates, meeting, *item))
                continue;
            for (const tag_t other : beside)
                if (IsOlder(other)) m_builder.AddToList(JointBuilder::List::duplicated, other);
            DropJoint(m_builder, *item);
        }
    }

  private:
    using Item = JointItemBuilder;
    struct Known {
        tag_t curve;
        Path path;
        Box3 box;
    };

    void Add(tag_t curve, const Path& path) { m_known.push_back({curve, path, box_of(path)}); }
    // Those that lie on it, and those that it lies on.
    std::vector<const Known*> Along(const Path& path) const {
        const Box3 box = box_of(path);
        std::vector<const Known*> along;
        for (const Known& k : m_known)
            if (squared_gap(k.box, box) <= fine * fine && OM::find(k.curve) &&
                (lies_on(path, k.path) || lies_on(k.path, path)))
                along.push_back(&k);
        return along;
    }
    LeftFree Beside(const Item& item, const Path& path, const std::vector<const Known*>& joints) const {
        const BodiesBefore uncut = item.UncutPlates();
        LeftFree free{item.AskPicks(), OM::find_as<FEATURE_RECORD>(item.GetCutBy())};
        std::erase_if(free.picks[master_edge], [&](const Piece& edge) {
            const Path own(m_scene(edge));
            return std::ranges::any_of(std::array{0.05, 0.5, 0.95}, [&](double share) {
                const Point3 p = At(own, share * own.length()).point;
                const auto passes = [&](const Path& other) { return other.closest(p).distance <= fine; };
                return !passes(path) || std::ranges::any_of(joints, passes, &Known::path);
            });
        });
        return free;
    }
    tag_list Passing(const Point3& p) const {
        tag_list passing;
        for (const Known& k : m_known)
            if (squared_gap(k.box, {p, p}) <= fine * fine && OM::find(k.curve) && k.path.closest(p).distance <= fine)
                passing.push_back(k.curve);
        return passing;
    }
    // Whether other joints lead from one of the plates to all others, by way of these neighbours.
    bool AreHeldTogether(const OM::Set& plates, const OM::Set& neighbours, const Item& except) {
        tag_list joints = m_builder.GetJointsInAssembly();
        for (const Item* item : m_builder.ActiveItems())
            if (item != &except) joints.push_back(item->GetJointCurve());
        std::vector<OM::Set> joined;
        for (const tag_t curve : joints) joined.push_back(PlatesAlong(curve));
        OM::Set reached;
        reached.insert(*plates.begin());
        for (std::size_t before = 0; before < reached.size();) {
            before = reached.size();
            for (const OM::Set& pair : joined)
                if (holds_all(neighbours, pair) &&
                    std::ranges::any_of(pair, [&](tag_t t) { return reached.contains(t); }))
                    for (const tag_t plate : pair) reached.insert(plate);
        }
        return holds_all(reached, plates);
    }

    // The others that run along most of it, one after the other; none when a part of it is free.
    tag_list JointsBeside(const Item& item) const {
        const Path path = PathOfCurve(item.GetJointCurve());
        tag_list beside;
        for (const double share : {0.2, 0.4, 0.6, 0.8}) {
            tag_list here = Passing(At(path, share * path.length()).point);
            std::erase(here, item.GetJointCurve());
            if (here.empty()) return {};
            beside.insert(beside.end(), here.begin(), here.end());
        }
        return beside;
    }
    bool IsOlder(tag_t curve) const { // than those that are being made
        const Item* item = m_builder.GetJointFromCurve(curve);
        return !item || !item->GetNewlyCreated();
    }

    // Those of a joint in a component as the assembly shows them.
    Picks PicksAlong(tag_t curve) const {
        if (const Item* item = m_builder.GetJointFromCurve(curve)) return item->AskPicks();
        const auto* joint = parms_of<Weld::JointSplit>(maker_of(curve));
        if (!joint || !joint->GetMasterJoint()) return {};
        Picks picks = joint->GetMasterJoint()->AskPicks();
        const tag_t component = OCC_ask_part_occurrence(curve);
        const auto shown = [component](const Piece& p) {
            return !component ? Shown(p)
                   : p.xform  ? XFORM_assy_context_ask_occ(p.xform, component, p.entity)
                              : OCC_establish_occurrence(component, p.entity);
        };
        for (const Input i : all_inputs)
            for (Piece& p : picks[i]) p = PieceOf(shown(p)); // by the way to the component that new picks have
        return picks;
    }

    const OM::Set& PlatesAlong(tag_t curve) {
        const auto [known, fresh] = m_plates.try_emplace(curve);
        if (fresh) known->second = plates_of(PicksAlong(curve));
        return known->second;
    }

    JointBuilder& m_builder;
    Scene& m_scene;
    std::vector<Known> m_known;
    std::map<tag_t, OM::Set> m_plates;             // that the joint along a curve holds together
    std::set<const FEATURE_RECORD*> m_found_again; // joints of the part
};
} // namespace

void DropJoint(JointBuilder& builder, JointItemBuilder& item) {
    item.Retire();
    builder.SetNumJointCreated(std::max(builder.GetNumJointCreated(), 0) - 1);
}
std::vector<LeftFree> DropKnownJoints(JointBuilder& builder, Scene& scene) {
    KnownJoints known(builder, scene);
    const std::vector<LeftFree> free = known.DropThoseAlongOneLine();
    known.DropOtherSides();
    known.DropMereTouches();
    return free;
}
} // namespace KYR::WeldJA
