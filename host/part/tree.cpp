// Builds the trees of occurrences from the components of the open parts.
#include "host/part/tree.h"
#include "host/om/undo.h"
#include "host/part/unit.h"
#include <algorithm>

namespace KYR {
// Keeps one tree of part occurrences for each part that was asked for or named in a handle. An
// occurrence is known by its place, that is the occurrence above it and the component or entity
// there; the place keeps its tag and object, so occurrences are hidden and shown again rather than
// destroyed. Changes are only collected at first. Questions such as root_of go through
// refresh_all, which renews single leaves where extend can and otherwise has build enter the whole
// tree again. Handles become tags even while parts are closed, and show makes the awaited entity
// occurrences later.
OccurrenceTrees& OccurrenceTrees::get() {
    static OccurrenceTrees& t = *new OccurrenceTrees;
    return t;
}
// The callback goes through get(), whose static is still being initialised here, so it must not
// run before this constructor has returned.
OccurrenceTrees::OccurrenceTrees() {
    OM::set_derived_names(this);
    UNDO_follow([] { get().refresh_all(); });
}

void OccurrenceTrees::changed(tag_t part, tag_t component) {
    m_changed[part].insert(component);
    // The record does not put m_changed back but marks all trees stale, so an undo costs a full
    // rebuild. The swap leaves the other value of m_recorded in the record each time it runs.
    if (UNDO_must_log(m_recorded))
        UNDO_log(m_recorded, [other = m_recorded]() mutable {
            std::swap(get().m_recorded, other);
            get().m_stale = true;
        });
}

// ---- building ---------------------------------------------------------------------------------------------------

void OccurrenceTrees::refresh_all() {
    if (m_stale || !m_changed.empty()) refresh();
}
void OccurrenceTrees::refresh() {
    // Both are emptied before the work starts: a call back into refresh_all finds nothing to do,
    // and a change reported meanwhile is kept for the next refresh.
    const bool all = std::exchange(m_stale, false);
    const Changes changes = std::exchange(m_changed, {});
    m_users.reset();
    for (const auto& tree : m_trees)
        if (all || !extend(*tree, changes)) build(*tree);
}

std::vector<const PartOccurrence*> way_to(const PartOccurrence& o) {
    std::vector<const PartOccurrence*> way;
    // Each level adds itself after those above it: for c in b in the root r this gives r, b, c.
    if (o.ask_parent()) way = way_to(*o.ask_parent());
    way.push_back(&o);
    return way;
}
// In the order of the components, depth first. Neither may lie in the other.
static bool comes_before(const PartOccurrence* a, const PartOccurrence* b) {
    const auto to_a = way_to(*a), to_b = way_to(*b);
    // The first difference lies just below the last occurrence that both ways share, so the two
    // found there are siblings. For r, a, c and r, b it compares a with b among the children of r.
    // Both must be in one tree, as roots have no parent.
    const auto [in_a, in_b] = std::ranges::mismatch(to_a, to_b);
    if (in_a == to_a.end() || in_b == to_b.end()) return false; // one and the same
    const std::vector<PartOccurrence*>& both = (*in_a)->ask_parent()->children();
    return std::find(both.begin(), both.end(), *in_a) < std::find(both.begin(), both.end(), *in_b);
}

static Matrix4 place_of(const PartOccurrence& above, const OCC_instance& i) { // in the root
    Matrix4 m = concat_matrices(above.to_root(), i.ask_placement());
    const auto* part = OM::find_as<PART_part>(i.ask_child());
    if (part && part->ask_units() != i.ask_parent().ask_units()) {
        // Only the three by three part is scaled; the shifts at 3, 7 and 11 are lengths in the
        // root already. An inch part in a millimetre assembly gets 25.4, so its point at 2 lies
        // 50.8 from its origin there.
        const double scale = PART_convert_length(1, i.ask_child(), above.ask_part());
        for (const std::size_t row : {0, 4, 8})
            for (std::size_t column = 0; column < 3; ++column) m.m[row + column] *= scale;
    }
    return m;
}

// Where a part was only given one more component, or what changed holds no others, the rest stays as it is. False: the
// tree has to be built anew.
bool OccurrenceTrees::extend(Tree& tree, const Changes& changes) {
    Changes seen; // picked first: a part that is entered now is as it should be
    std::copy_if(changes.begin(), changes.end(), std::inserter(seen, seen.end()),
                 [&](const auto& change) { return change.first == tree.part || tree.uses.contains(change.first); });
    for (const auto& [part, components] : seen) {
        if (tree.uses[part].empty()) return false; // a closed root has no places yet
        // Change 0 is renewed through the component by which the part hangs in the assembly above;
        // the root hangs nowhere and needs a build. A false after some uses were renewed is no
        // loss, as refresh then enters the whole tree again.
        for (PartOccurrence* use : tree.uses[part])
            for (const tag_t component : components)
                if (component ? !renew_leaf(tree, *use, component)
                              : !use->ask_parent() || !renew_leaf(tree, *use->ask_parent(), use->m_instance))
                    return false;
    }
    return true;
}
// A component that was moved, whose part was opened or closed, or that is new behind the others.
bool OccurrenceTrees::renew_leaf(Tree& tree, PartOccurrence& above, tag_t component) {
    const auto* prototype = OM::find_as<PART_part>(above.ask_part());
    const auto* i = OM::find_as<OCC_instance>(component);
    const auto* own = i ? OM::find_as<PART_part>(i->ask_child()) : nullptr;
    // A deleted component is no longer among the instances, and a part with components of its own
    // would bring a whole branch: both are left to build. So a child let through here cannot
    // contain a part above it either.
    if (!prototype || !i || !std::ranges::count(prototype->instances(), component, &OM::Owned<OCC_instance>::tag) ||
        (own && !own->instances().empty()))
        return false;
    if (PartOccurrence* known = child(above, component)) {
        if (known->ask_part() != i->ask_child() || !known->children().empty()) return false;
        known->m_toRoot = place_of(above, *i);
        // The leaf itself is already there; this is for its entity occurrences, which come and go
        // as the part is opened and closed.
        show(*known, true);
        return true;
    }
    // enter_child adds at the end of the children, so a component at another position would get
    // out of order.
    if (prototype->instances().back().tag != component) return false;
    std::vector<tag_t> parts_above;
    enter_child(tree, above, object_at<PartOccurrence>({above.ask_tag(), component, false}), *i, parts_above);
    std::vector<PartOccurrence*>& uses = tree.uses[i->ask_child()]; // the new one stands last
    // The list is kept in tree order. With uses under a and c and a new one under b, the search
    // among the first two stops at c, and the rotation gives a, b, c.
    std::rotate(std::upper_bound(uses.begin(), uses.end() - 1, uses.back(), comes_before), uses.end() - 1, uses.end());
    return true;
}

OccurrenceTrees::Tree& OccurrenceTrees::tree_of(tag_t part) {
    refresh_all();
    for (const auto& t : m_trees)
        if (t->part == part) return *t;
    // Held by pointer, so that a reference to a Tree stays good while m_trees grows.
    m_trees.push_back(std::make_unique<Tree>(Tree{part, {}, {}}));
    build(*m_trees.back());
    return *m_trees.back();
}

void OccurrenceTrees::build(Tree& tree) {
    const std::vector<PartOccurrence*> before = std::exchange(tree.nodes, {});
    for (auto& [part, nodes] : tree.uses) nodes.clear(); // most come back in a moment
    // enter stamps each node with this number. What still bears an older one at the end was not
    // reached and is hidden; those that come back are not hidden in between.
    ++m_generation;
    std::vector<tag_t> parts_above;
    if (OM::find_as<PART_part>(tree.part))
        enter(tree, object_at<PartOccurrence>({0, tree.part, false}), tree.part, {}, parts_above);
    for (PartOccurrence* o : before)
        if (o->m_generation != m_generation) show(*o, false);
}

void OccurrenceTrees::enter(Tree& tree, PartOccurrence& node, tag_t part, const Matrix4& to_root,
                            std::vector<tag_t>& parts_above) {
    node.m_part = part;
    node.m_toRoot = to_root;
    node.m_generation = m_generation;
    tree.nodes.push_back(&node);
    tree.uses[part].push_back(&node);
    const auto* prototype = OM::find_as<PART_part>(part);
    // A child taken straight from the former list has not been through object_at, so this brings
    // it back if it was hidden.
    show(node, true);
    const std::vector<PartOccurrence*> before = std::exchange(node.m_children, {});
    if (!prototype) return;

    // Holds only the parts from the root down to this one: a part may occur many times side by
    // side, but not inside itself. If A holds B and B holds A, the tree of A ends at B.
    parts_above.push_back(part);
    std::size_t next = 0;
    for (const OCC_instance* i : prototype->instances()) {
        // Files that were exchanged on disk may contain each other.
        if (!i || std::find(parts_above.begin(), parts_above.end(), i->ask_child()) != parts_above.end()) continue;
        // Spares the search by place while the order is unchanged. With a, b before and a, x, b
        // now, only x is looked up; after a deletion the components behind it are looked up too,
        // with the same result.
        const bool is_next = next < before.size() && before[next]->m_instance == i->ask_tag();
        PartOccurrence& child =
            is_next ? *before[next] : object_at<PartOccurrence>({node.ask_tag(), i->ask_tag(), false});
        next += is_next;
        enter_child(tree, node, child, *i, parts_above);
    }
    parts_above.pop_back();
}
void OccurrenceTrees::enter_child(Tree& tree, PartOccurrence& above, PartOccurrence& child, const OCC_instance& i,
                                  std::vector<tag_t>& parts_above) {
    child.m_parent = &above;
    child.m_instance = i.ask_tag();
    above.m_children.push_back(&child);
    enter(tree, child, i.ask_child(), place_of(above, i), parts_above);
}

// An entity's occurrence is there when both the component and the entity are.
void OccurrenceTrees::show(PartOccurrence& o, bool there) {
    const auto set = [this](const OM::Object& x, bool shown) {
        if ((OM::find(x.ask_tag()) != nullptr) != shown) OM::show_derived(slot(m_places.at(x.ask_tag())).object, shown);
    };
    set(o, there);
    for (const auto& [entity, seen] : o.m_entities) set(*seen, there && OM::find(entity));
    if (!there || m_awaited.empty()) return;
    // An entity is struck off once its occurrence is made, as the address is true in any case.
    // Those whose entity is not there yet go on waiting.
    if (const auto awaited = m_awaited.find(o.ask_tag()); awaited != m_awaited.end())
        std::erase_if(awaited->second,
                      [&](tag_t entity) { return OM::find_as<ENTITY>(entity) && &make_entity(o, entity); });
}

OccurrenceTrees::Slot& OccurrenceTrees::slot(const Place& p) {
    Slot& s = m_slots[p];
    // Only a tag is reserved here, so that of_handle can name an occurrence that has no object
    // yet.
    if (!s.tag) {
        s.tag = OM::reserve_tag();
        m_places.emplace(s.tag, p);
    }
    return s;
}
template <class T> T& OccurrenceTrees::object_at(const Place& p) {
    Slot& s = slot(p);
    if (!s.object)
        s.object = OM::create_derived(T::ThisClass(), s.tag);
    else if (!OM::find(s.tag))
        OM::show_derived(s.object, true);
    // The cast holds because the flag in the place goes with the type: true for EntityOccurrence,
    // false for PartOccurrence.
    return static_cast<T&>(*s.object);
}
EntityOccurrence& OccurrenceTrees::make_entity(PartOccurrence& above, tag_t entity) {
    auto& o = object_at<EntityOccurrence>({above.ask_tag(), entity, true});
    o.m_partOccurrence = &above;
    o.m_prototype = entity;
    above.m_entities[entity] = &o;
    return o;
}

// ---- questions --------------------------------------------------------------------------------------------------

PartOccurrence* OccurrenceTrees::root_of(tag_t part) {
    if (!OM::find_as<PART_part>(part)) return nullptr;
    // build enters the root first and renew_leaf only appends, so the root stays in front. For a
    // closed part the list would be empty, hence the check above.
    return tree_of(part).nodes.front();
}
PartOccurrence* OccurrenceTrees::child(const PartOccurrence& above, tag_t component) {
    // Searches without slot(), so that a mere question reserves no tag. A place that is hidden or
    // only reserved gives null.
    const auto s = m_slots.find({above.ask_tag(), component, false});
    return s == m_slots.end() ? nullptr : OM::find_as<PartOccurrence>(s->second.tag);
}
std::vector<PartOccurrence*> OccurrenceTrees::uses(tag_t root, tag_t part) {
    if (!root) return {};
    const Tree& tree = tree_of(root);
    // Not by [], which would add the part to the tree's uses and make extend take it for one that
    // occurs there.
    const auto u = tree.uses.find(part);
    return u == tree.uses.end() ? std::vector<PartOccurrence*>{} : u->second;
}
std::vector<tag_t> OccurrenceTrees::roots() {
    refresh_all();
    std::vector<tag_t> out;
    for (const auto& t : m_trees)
        if (!t->nodes.empty()) out.push_back(t->part);
    return out;
}
std::vector<tag_t> OccurrenceTrees::users_of(tag_t part) {
    refresh_all();
    if (!m_users) {
        m_users.emplace();
        // A part that holds two components of the same child is listed twice for it.
        for (const tag_t t : PART_ask_all_loaded())
            for (const OCC_instance* i : PART_ask(t).instances())
                if (i) (*m_users)[i->ask_child()].push_back(t);
    }
    const auto u = m_users->find(part);
    return u == m_users->end() ? std::vector<tag_t>{} : u->second;
}

tag_t OccurrenceTrees::entity_occurrence(PartOccurrence& above, tag_t entity) {
    // In the root an entity stands for itself and gets no occurrence.
    if (!above.ask_parent()) return entity;
    const auto known = above.m_entities.find(entity);
    if (known == above.m_entities.end()) return make_entity(above, entity).ask_tag();
    if (!OM::find(known->second->ask_tag())) make_entity(above, entity); // its prototype came back
    return known->second->ask_tag();
}

// ---- names ------------------------------------------------------------------------------------------------------
// "root part/component/component" for a part occurrence, and "|entity" behind it for an entity in it.

std::string OccurrenceTrees::handle_of(tag_t t) {
    const auto place = m_places.find(t);
    if (place == m_places.end()) return {};
    const auto& [above, object, entity] = place->second;
    const std::string end = OM::ask_handle(object);
    if (end.empty()) return {};
    if (!above) return end + "/";
    if (!entity && !OM::find(object) && !OM::is_stub(object)) return {}; // a component that was deleted
    const std::string start = handle_of(above);
    // A root ends in a slash already, so none is added: P/ then gives P/c1, P/c1/c2 and, for an
    // entity, P/c1/c2|e. An empty name anywhere above makes the whole handle empty.
    return start.empty() ? "" : start + (entity ? "|" : start.ends_with('/') ? "" : "/") + end;
}

tag_t OccurrenceTrees::of_handle(std::string_view h) {
    const auto slash = h.find('/');
    if (slash == h.npos) return 0;
    const tag_t part = OM::of_handle(h.substr(0, slash));
    if (!part) return 0;
    tag_t t = slot({0, part, false}).tag;
    const auto bar = h.find('|');
    // For P/c1/c2|e the slash is at 1 and the bar at 7, so five characters from 2 on are taken:
    // c1/c2.
    std::string_view way = h.substr(slash + 1, bar == h.npos ? bar : bar - slash - 1);
    while (!way.empty()) {
        const auto end = std::min(way.find('/'), way.size());
        const tag_t component = OM::of_handle(way.substr(0, end));
        if (!component) return 0;
        t = slot({t, component, false}).tag;
        way.remove_prefix(std::min(end + 1, way.size()));
    }
    if (bar != h.npos) {
        const tag_t entity = OM::of_handle(h.substr(bar + 1));
        if (!entity) return 0;
        const Place place{t, entity, true};
        // Has to be asked before slot() makes the place. The stale mark brings about the refresh
        // in which show can make the occurrence.
        if (!m_slots.contains(place)) {
            m_awaited[t].push_back(entity);
            m_stale = true;
        }
        t = slot(place).tag;
    }
    if (std::none_of(m_trees.begin(), m_trees.end(), [&](const auto& tree) { return tree->part == part; })) {
        m_trees.push_back(
            std::make_unique<Tree>(Tree{part, {}, {}})); // somebody refers to it: built when its part is open
        m_stale = true;
    }
    return t;
}
} // namespace KYR
