// Builds the trees of occurrences from the components of the open parts.
#include "host/part/tree.h"
#include "host/om/undo.h"
#include <algorithm>

namespace KYR {
OccurrenceTrees& OccurrenceTrees::get() {
    static OccurrenceTrees& t = *new OccurrenceTrees;
    return t;
}
OccurrenceTrees::OccurrenceTrees() {
    OM::set_derived_names(this);
    UNDO_follow([] { get().refresh_all(); });
}

void OccurrenceTrees::changed() {
    m_stale = true;
    if (UNDO_must_log(m_recorded))
        UNDO_log(m_recorded, [was = m_recorded] {
            get().m_recorded = was;
            get().m_stale = true;
        });
}

// ---- building ---------------------------------------------------------------------------------------------------

void OccurrenceTrees::refresh_all() {
    if (m_stale) refresh();
}
void OccurrenceTrees::refresh() {
    m_stale = false;
    m_users.clear();
    for (const tag_t t : PART_ask_all_loaded())
        for (const OCC_instance* i : PART_ask(t).instances())
            if (i) m_users[i->ask_child()].push_back(t);
    for (const auto& tree : m_trees) build(*tree);
}

OccurrenceTrees::Tree& OccurrenceTrees::tree_of(tag_t part) {
    refresh_all();
    for (const auto& t : m_trees)
        if (t->part == part) return *t;
    m_trees.push_back(std::make_unique<Tree>(Tree{part, {}, {}}));
    build(*m_trees.back());
    return *m_trees.back();
}

void OccurrenceTrees::build(Tree& tree) {
    const std::vector<PartOccurrence*> before = std::exchange(tree.nodes, {});
    tree.uses.clear();
    for (PartOccurrence* o : before) o->m_children.clear();
    std::vector<tag_t> parts_above;
    if (OM::find_as<PART_part>(tree.part)) add_node(tree, nullptr, tree.part, tree.part, {}, parts_above);

    std::vector<PartOccurrence*> now = tree.nodes;
    std::sort(now.begin(), now.end());
    for (PartOccurrence* o : before)
        if (!std::binary_search(now.begin(), now.end(), o)) hide(*o);
}

void OccurrenceTrees::add_node(Tree& tree, PartOccurrence* above, tag_t object, tag_t part, const Matrix4& to_root,
                               std::vector<tag_t>& parts_above) {
    auto& node = object_at<PartOccurrence>({above ? above->ask_tag() : 0, object, false});
    node.m_parent = above;
    node.m_instance = above ? object : 0;
    node.m_part = part;
    node.m_toRoot = to_root;
    tree.nodes.push_back(&node);
    tree.uses[part].push_back(&node);
    if (above) above->m_children.push_back(&node);
    show_entities(node);

    const PART_part* prototype = OM::find_as<PART_part>(part);
    if (!prototype) return;
    parts_above.push_back(part);
    for (const OCC_instance* i : prototype->instances()) {
        // Files that were exchanged on disk may contain each other.
        if (!i || std::find(parts_above.begin(), parts_above.end(), i->ask_child()) != parts_above.end()) continue;
        Matrix4 m = concat_matrices(to_root, i->ask_placement());
        if (const auto* child = OM::find_as<PART_part>(i->ask_child()); child && child->ask_units() != prototype->ask_units()) {
            const double scale = PART_millimetres_per_unit(i->ask_child()) / PART_millimetres_per_unit(part);
            for (const int row : {0, 4, 8})
                for (int column = 0; column < 3; ++column) m.m[static_cast<std::size_t>(row + column)] *= scale;
        }
        add_node(tree, &node, i->ask_tag(), i->ask_child(), m, parts_above);
    }
    parts_above.pop_back();
}

void OccurrenceTrees::hide(PartOccurrence& o) {
    OM::show_derived(m_objects.at(o.ask_tag()), false);
    for (const tag_t e : m_entities[o.ask_tag()])
        if (const auto made = m_objects.find(e); made != m_objects.end()) OM::show_derived(made->second, false);
}
void OccurrenceTrees::show_entities(PartOccurrence& above) {
    const auto known = m_entities.find(above.ask_tag());
    if (known == m_entities.end()) return;
    for (const tag_t e : known->second) {
        const Place& place = m_places.at(e);
        if (!OM::find_as<ENTITY>(place.object)) continue; // its part is not open
        auto& o = object_at<EntityOccurrence>(place);
        o.m_partOccurrence = &above;
        o.m_prototype = place.object;
    }
}

tag_t OccurrenceTrees::tag_of(const Place& p) {
    tag_t& t = m_tags[p];
    if (!t) {
        t = OM::reserve_tag();
        m_places.emplace(t, p);
        if (p.entity) m_entities[p.above].push_back(t);
    }
    return t;
}
template <class T> T& OccurrenceTrees::object_at(const Place& p) {
    const tag_t t = tag_of(p);
    auto& o = m_objects[t];
    if (!o) o = OM::create_derived(T::ThisClass(), t);
    else if (!OM::find(t)) OM::show_derived(o, true);
    return static_cast<T&>(*o);
}

// ---- questions --------------------------------------------------------------------------------------------------

PartOccurrence* OccurrenceTrees::root_of(tag_t part) {
    if (!OM::find_as<PART_part>(part)) return nullptr;
    return tree_of(part).nodes.front();
}
PartOccurrence* OccurrenceTrees::child(const PartOccurrence& above, tag_t component) {
    const auto t = m_tags.find({above.ask_tag(), component, false});
    return t == m_tags.end() ? nullptr : OM::find_as<PartOccurrence>(t->second);
}
std::vector<PartOccurrence*> OccurrenceTrees::uses(tag_t root, tag_t part) {
    if (!root) return {};
    const Tree& tree = tree_of(root);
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
    const auto u = m_users.find(part);
    return u == m_users.end() ? std::vector<tag_t>{} : u->second;
}

tag_t OccurrenceTrees::entity_occurrence(PartOccurrence& above, tag_t entity) {
    if (!above.ask_parent()) return entity;
    auto& o = object_at<EntityOccurrence>({above.ask_tag(), entity, true});
    o.m_partOccurrence = &above;
    o.m_prototype = entity;
    return o.ask_tag();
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
    const std::string start = handle_of(above);
    return start.empty() ? "" : start + (entity ? "|" : start.ends_with('/') ? "" : "/") + end;
}

tag_t OccurrenceTrees::of_handle(std::string_view h) {
    const auto slash = h.find('/');
    if (slash == h.npos) return 0;
    const tag_t part = OM::of_handle(h.substr(0, slash));
    if (!part) return 0;
    tag_t t = tag_of({0, part, false});
    const auto bar = h.find('|');
    std::string_view way = h.substr(slash + 1, bar == h.npos ? bar : bar - slash - 1);
    while (!way.empty()) {
        const auto end = std::min(way.find('/'), way.size());
        const tag_t component = OM::of_handle(way.substr(0, end));
        if (!component) return 0;
        t = tag_of({t, component, false});
        way.remove_prefix(std::min(end + 1, way.size()));
    }
    if (bar != h.npos) {
        const tag_t entity = OM::of_handle(h.substr(bar + 1));
        if (!entity) return 0;
        t = tag_of({t, entity, true});
    }
    if (std::none_of(m_trees.begin(), m_trees.end(), [&](const auto& tree) { return tree->part == part; })) {
        m_trees.push_back(std::make_unique<Tree>(Tree{part, {}, {}})); // somebody refers to it: built when its part is open
        m_stale = true;
    }
    return t;
}
} // namespace KYR
