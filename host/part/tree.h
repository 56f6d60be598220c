// Inside of host/part only: the trees of occurrences, kept in step with the components.
#pragma once
#include "host/part/occurrence.h"
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <unordered_map>

namespace KYR {
class OccurrenceTrees final : public OM::DerivedNames {
  public:
    static OccurrenceTrees& get();

    // The part was opened or closed, or this component of it came, went or moved. An undo is noticed.
    void changed(tag_t part, tag_t component = 0);
    void refresh_all(); // brings the trees that were ever asked for up to date

    PartOccurrence* root_of(tag_t part);                           // makes the tree; null for a part that is not open
    PartOccurrence* child(const PartOccurrence&, tag_t component); // null: it has none of this component
    std::vector<PartOccurrence*> uses(tag_t root, tag_t part);
    std::vector<tag_t> roots(); // of the trees there are, in the order of their making
    std::vector<tag_t> users_of(tag_t part);
    tag_t entity_occurrence(PartOccurrence&, tag_t entity); // made on first use

    std::string handle_of(tag_t) override;
    tag_t of_handle(std::string_view) override;

  private:
    // Where an occurrence hangs: the occurrence above it, and the component or entity there. Its tag stays the same for
    // the whole run of the program.
    struct Place {
        tag_t above, object;
        bool entity;
        bool operator==(const Place&) const = default;
    };
    struct Hash {
        std::size_t operator()(const Place& p) const {
            return std::hash<std::uint64_t>{}(std::uint64_t{p.above} << 32 ^ p.object ^ std::uint64_t{p.entity} << 63);
        }
    };
    struct Slot {
        tag_t tag = 0;
        std::shared_ptr<OM::Object> object; // null until it was there once
    };
    struct Tree {
        tag_t part;
        std::vector<PartOccurrence*> nodes; // depth first; empty while the part is not open
        std::unordered_map<tag_t, std::vector<PartOccurrence*>> uses;
    };
    using Changes = std::map<tag_t, std::set<tag_t>>; // the components of each part; 0: the part itself
    OccurrenceTrees();
    void refresh();
    bool extend(Tree&, const Changes&);
    bool renew_leaf(Tree&, PartOccurrence& above, tag_t component);
    Tree& tree_of(tag_t part);
    void build(Tree&);
    void enter(Tree&, PartOccurrence&, tag_t part, const Matrix4& to_root, std::vector<tag_t>& parts_above);
    void enter_child(Tree&, PartOccurrence& above, PartOccurrence&, const OCC_instance&,
                     std::vector<tag_t>& parts_above);
    void show(PartOccurrence&, bool);
    Slot& slot(const Place&);
    template <class T> T& object_at(const Place&);
    EntityOccurrence& make_entity(PartOccurrence&, tag_t entity);

    std::vector<std::unique_ptr<Tree>> m_trees;
    std::unordered_map<Place, Slot, Hash> m_slots;
    std::unordered_map<tag_t, Place> m_places;
    std::unordered_map<tag_t, std::vector<tag_t>> m_awaited; // entities that were named before their part was open
    std::optional<std::unordered_map<tag_t, std::vector<tag_t>>> m_users; // by part; read when somebody asks
    Changes m_changed;                                                    // since the last refresh
    std::uint64_t m_recorded = 0, m_generation = 0;
    bool m_stale = true; // all trees
};

std::vector<const PartOccurrence*> way_to(const PartOccurrence&); // from the root, with both ends
template <class T>
T* find_derived(tag_t t) { // asked all the time, mostly of what is no occurrence: a cast takes longer
    OccurrenceTrees::get().refresh_all();
    OM::Object* o = OM::find(t);
    return o && &o->ask_class() == &T::ThisClass() ? static_cast<T*>(o) : nullptr;
}
inline PartOccurrence* part_occurrence(tag_t t) { return find_derived<PartOccurrence>(t); }
} // namespace KYR
