// Inside of host/kernel: the table of all entities.
//
// What an entity number stands for is a value that others may share and nobody edits: undo, copies and kept states are
// all a matter of holding on to it.
#pragma once
#include "host/kernel/pieces.h"
#include "host/kernel/topology.h"
#include <memory>
#include <unordered_map>
#include <variant>

namespace KYR::Kernel {
struct TagList {
    std::vector<tag_t> tags;
};
using Field = std::variant<std::monostate, std::vector<int>, std::vector<double>, TagList>;
using Attributes = std::map<int, Field>;               // by definition
using AttributesP = std::shared_ptr<const Attributes>; // null: none

struct FaceIndex { // places of faces by the numbers that one attribute holds
    int def;
    std::map<std::vector<int>, std::vector<int>> places;
};
struct State {
    std::shared_ptr<const Pieces> pieces;
    std::vector<BV_ENTITY_t> numbers;               // by place; that of the body itself is left out
    std::vector<AttributesP> attributes;            // by place
    mutable std::shared_ptr<const FaceIndex> index; // kept once it was asked for
    mutable std::map<std::pair<int, double (*)(BV_ENTITY_t)>, double> found_out; // by places of faces, and the question
};
using StateP = std::shared_ptr<const State>;

struct Kept { // a state aside, which belongs to no body
    StateP state;
};
struct Surface {
    Handle(Geom_Surface) surface;
};
using Content = std::variant<std::monostate, StateP, Kept, BoundedCurve, Surface, Matrix4>;

struct Loop {
    int face;
    BV_LOOP_TYPE type;
    std::vector<BV_ENTITY_t> fins;
};
struct Fin {
    BV_ENTITY_t loop;
    int edge;
    bool positive;
};
struct Region {
    bool solid;
};
using OnDemandPart = std::variant<Loop, Fin, Region, Surface>;
// Loops, fins, regions and surfaces of faces that somebody asked for; gone when the body changes.
struct OnDemand {
    std::unordered_map<BV_ENTITY_t, OnDemandPart> parts;
    std::unordered_map<int, BV_list> loops;        // by place of the face
    std::unordered_map<int, BV_ENTITY_t> surfaces; // by place of the face
    BV_list regions;
};

struct Place {
    BV_ENTITY_t body = BV_ENTITY_null;
    int place = 0;
};

class Table {
  public:
    static Table& get();

    BV_ENTITY_t draw_number() { return BV_ENTITY_t{m_next++}; }
    BV_ENTITY_t add(Content);
    void set(BV_ENTITY_t, Content); // nothing: the entity dies
    const Content& at(BV_ENTITY_t) const;
    Content geometry_at(BV_ENTITY_t) const;  // the same, and the surfaces of faces
    StateP state_of(BV_ENTITY_t body) const; // null when it is no body
    Place place_of(BV_ENTITY_t) const;       // of a body, face, edge or vertex
    Place kept_place_of(BV_ENTITY_t) const;  // the same, or the place in a kept state of what its body has lost since
    OnDemand& on_demand(BV_ENTITY_t body) { return m_on_demand[body]; }
    BV_ENTITY_t add_on_demand(BV_ENTITY_t body, OnDemandPart);
    BV_ENTITY_t body_on_demand(BV_ENTITY_t loop_fin_or_region) const; // null when there is none
    const OnDemandPart* on_demand_part(BV_ENTITY_t) const;            // null when there is none
    void set_attribute(BV_ENTITY_t, int def, const Field*);           // null: takes it away
    std::uint64_t edition_of(BV_ENTITY_t) const;                      // 0: neither a body nor a state
    class Reading* reading = nullptr;                                 // notes which bodies are looked at
    BV_ENTITY_t next() const { return BV_ENTITY_t{m_next}; }

  private:
    struct Entry {
        Content content;
        std::uint64_t recorded = 0;
    };
    void log(BV_ENTITY_t, Entry&);
    void place(BV_ENTITY_t, Entry&, Content);

    std::uint32_t m_next = 1;
    std::unordered_map<BV_ENTITY_t, Entry> m_entries;
    std::unordered_map<BV_ENTITY_t, Place> m_places;                             // of faces, edges and vertices
    mutable std::optional<std::unordered_map<BV_ENTITY_t, Place>> m_kept_places; // none: not asked for yet
    std::unordered_map<BV_ENTITY_t, OnDemand> m_on_demand;
    std::unordered_map<BV_ENTITY_t, BV_ENTITY_t> m_bodies_on_demand;
};

// A body, face, edge or vertex as the calls need it; raises for anything else.
struct Found {
    BV_ENTITY_t body;
    int place;
    StateP state;
    const Pieces& pieces() const { return *state->pieces; }
    const TopoDS_Shape& shape() const { return state->pieces->at(place); }
    BV_ENTITY_t number(int p) const { return p ? state->numbers[static_cast<std::size_t>(p)] : body; }
};
Found find_topology(const char* function, BV_ENTITY_t);
Found find_of_class(const char* function, BV_ENTITY_t, BV_CLASS);
} // namespace KYR::Kernel
