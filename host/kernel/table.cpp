// The table of all entities, and what holds for every kind of them: life, copies, states.
#include "host/kernel/table.h"
#include "host/kernel/reading.h"
#include "host/om/looking.h"
#include <Geom_BSplineCurve.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_Circle.hxx>
#include <Geom_ConicalSurface.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_Ellipse.hxx>
#include <Geom_Line.hxx>
#include <Geom_Plane.hxx>
#include <Geom_SphericalSurface.hxx>
#include <Geom_ToroidalSurface.hxx>
#include <algorithm>

namespace KYR::Kernel {
// Never destroyed: shapes must not be freed while the program ends.
Table& Table::get() {
    static Table& t = *new Table;
    return t;
}

const Content& Table::at(BV_ENTITY_t e) const {
    // A dead or unknown number answers with this shared empty content, so callers need only look
    // at the kind of content and not ask first whether the entity lives.
    static const Content nothing;
    const auto i = m_entries.find(e);
    if (reading && i != m_entries.end()) reading->note(e);
    return i == m_entries.end() ? nothing : i->second.content;
}
std::uint64_t Table::edition_of(BV_ENTITY_t e) const {
    // This looks in m_entries directly and not through at(), so asking for an edition is not noted
    // as a reading. Geometry and dead entities give 0.
    const auto i = m_entries.find(e);
    if (i == m_entries.end()) return 0;
    const auto* body = std::get_if<StateP>(&i->second.content);
    const auto* kept = std::get_if<Kept>(&i->second.content);
    return body ? (*body)->pieces->edition : kept ? kept->state->pieces->edition : 0;
}

Content Table::geometry_at(BV_ENTITY_t e) const {
    // Surfaces made on demand have no entry in m_entries, so at() alone would answer with nothing
    // for them.
    const auto* s = std::get_if<Surface>(on_demand_part(e));
    return s ? Content{*s} : at(e);
}

StateP Table::state_of(BV_ENTITY_t body) const {
    const auto* s = std::get_if<StateP>(&at(body));
    return s ? *s : nullptr;
}

Place Table::place_of(BV_ENTITY_t e) const {
    if (const auto i = m_places.find(e); i != m_places.end()) return i->second;
    // Place 0 is the body itself; its pieces count from 1.
    return state_of(e) ? Place{e, 0} : Place{};
}

static void note_places(std::unordered_map<BV_ENTITY_t, Place>& places, BV_ENTITY_t of, const State& s) {
    // try_emplace keeps what is there, so a number held by several states leads to the one noted
    // first.
    for (std::size_t i = 1; i < s.numbers.size(); ++i) places.try_emplace(s.numbers[i], of, static_cast<int>(i));
}
Place Table::kept_place_of(BV_ENTITY_t e) const {
    if (const Place at = place_of(e); at.body != BV_ENTITY_null) return at;
    // The index over kept states is built at the first question that the living bodies cannot
    // answer. After that place() extends it or drops it.
    if (!m_kept_places) {
        m_kept_places.emplace();
        for (const auto& [state, entry] : m_entries)
            if (const auto* kept = std::get_if<Kept>(&entry.content)) note_places(*m_kept_places, state, *kept->state);
    }
    const auto i = m_kept_places->find(e);
    return i == m_kept_places->end() ? Place{} : i->second;
}

// Undo brings back what the number stood for. A dead entity has no entry that could remember `recorded`, which is
// right: its number is never used again, so its next change can only be an undo or a redo.
void Table::log(BV_ENTITY_t e, Entry& entry) {
    if (!UNDO_must_log(entry.recorded)) return;
    // The one closure serves undo and redo, since each run swaps what it holds with what is there.
    // After a change from A to B it holds A; undo puts A back and keeps B, and redo does the
    // reverse.
    UNDO_log(entry.recorded, [e, other = entry]() mutable {
        Table& t = get();
        Entry& entry = t.m_entries[e];
        Entry restored = std::exchange(other, entry);
        // Set before place(), which erases the entry when the restored content is empty and leaves
        // this reference dangling.
        entry.recorded = restored.recorded;
        t.place(e, entry, std::move(restored.content));
    });
}

void Table::place(BV_ENTITY_t e, Entry& entry, Content now) {
    const auto* was = std::get_if<StateP>(&entry.content);
    const auto* is = std::get_if<StateP>(&now);
    if (was) // a piece may have moved on to another body meanwhile
        for (const BV_ENTITY_t n : (*was)->numbers)
            if (const auto i = m_places.find(n); i != m_places.end() && i->second.body == e) m_places.erase(i);
    // New claims overwrite old ones: a piece that is still listed under another body belongs to
    // `e` from here on.
    if (is)
        for (std::size_t i = 1; i < (*is)->numbers.size(); ++i) m_places[(*is)->numbers[i]] = {e, static_cast<int>(i)};
    // When a kept state goes, the whole index is dropped, because its entries may have hidden the
    // same numbers in other states. A newly kept state can simply be added.
    if (std::holds_alternative<Kept>(entry.content))
        m_kept_places.reset();
    else if (const auto* kept = std::get_if<Kept>(&now); kept && m_kept_places)
        note_places(*m_kept_places, e, *kept->state);
    // Parts made on demand outlive a change only if the body still has the very same pieces, as
    // when an attribute is set. Otherwise they go from both maps, and their numbers are dead.
    if (const auto d = m_on_demand.find(e); d != m_on_demand.end() && !(is && was && (*is)->pieces == (*was)->pieces)) {
        for (const auto& [part, what] : d->second.parts) m_bodies_on_demand.erase(part);
        m_on_demand.erase(d);
    }
    if (now.index() == 0)
        m_entries.erase(e);
    else
        entry.content = std::move(now);
}

BV_ENTITY_t Table::add(Content c) {
    const BV_ENTITY_t e = draw_number();
    Entry& entry = m_entries[e];
    const UNDO_looking_scope belongs_to_no_part_yet;
    // Logged while the entry is still empty, so that undoing an addition brings back the empty
    // content and thereby removes the entity.
    log(e, entry);
    place(e, entry, std::move(c));
    return e;
}

void Table::set(BV_ENTITY_t e, Content c) {
    const auto i = m_entries.find(e);
    // Setting a dead entity does nothing, so a list for BV_ENTITY_delete may name the same entity
    // twice.
    if (i == m_entries.end()) return;
    log(e, i->second);
    place(e, i->second, std::move(c));
}

void Table::set_attribute(BV_ENTITY_t e, int def, const Field* value) {
    const Place at = place_of(e);
    const auto i = m_entries.find(at.body);
    if (i == m_entries.end()) return;
    log(at.body, i->second);
    auto& state = std::get<StateP>(i->second.content);
    // The undo log or a kept state may share this state. It is then copied before the change, so
    // that they keep the old attributes; this is also why log() has to come first.
    if (state.use_count() > 1) state = std::make_shared<State>(*state);
    state->index = nullptr;
    state->found_out.clear();
    // Nobody else holds this state, so labelling all faces of a body need not copy it for each.
    AttributesP& mine = const_cast<State&>(*state).attributes[static_cast<std::size_t>(at.place)];
    // Attribute maps are shared between copies of a state, so a changed copy replaces the old map
    // and nothing is altered in place. A map that becomes empty is stored as null.
    Attributes now = mine ? *mine : Attributes{};
    if (value)
        now[def] = *value;
    else
        now.erase(def);
    mine = now.empty() ? nullptr : std::make_shared<const Attributes>(std::move(now));
}

BV_ENTITY_t Table::add_on_demand(BV_ENTITY_t body, OnDemandPart what) {
    const BV_ENTITY_t e = draw_number();
    // The two maps are filled together here and emptied together in place(); on_demand_part relies
    // on it when it uses at(), which throws on a missing key.
    m_on_demand[body].parts.emplace(e, std::move(what));
    m_bodies_on_demand[e] = body;
    return e;
}
BV_ENTITY_t Table::body_on_demand(BV_ENTITY_t e) const {
    const auto i = m_bodies_on_demand.find(e);
    return i == m_bodies_on_demand.end() ? BV_ENTITY_null : i->second;
}
const OnDemandPart* Table::on_demand_part(BV_ENTITY_t e) const {
    const BV_ENTITY_t body = body_on_demand(e);
    return body == BV_ENTITY_null ? nullptr : &m_on_demand.at(body).parts.at(e);
}

Found find_topology(const char* function, BV_ENTITY_t e) {
    const Table& t = Table::get();
    const Place at = t.place_of(e);
    // An entity that lives but has no place in a body, such as a transform or a loop, is of the
    // wrong class; one without any class is dead.
    if (at.body == BV_ENTITY_null)
        occ_raise(function, BV_ENTITY_is(e) ? BV_ERROR_wrong_class : BV_ERROR_dead_entity, {}, e);
    return {at.body, at.place, t.state_of(at.body)};
}
Found find_of_class(const char* function, BV_ENTITY_t e, BV_CLASS c) {
    // Asked first, so that a dead entity is reported as dead and not as one of the wrong class.
    Found f = find_topology(function, e);
    if (BV_ENTITY_ask_class(e) != c) occ_raise(function, BV_ERROR_wrong_class, {}, e);
    return f;
}
} // namespace KYR::Kernel

using namespace KYR::Kernel;

static BV_CLASS class_of(const Handle(Geom_Curve) & c) {
    if (c->IsKind(STANDARD_TYPE(Geom_Line))) return BV_CLASS::line;
    if (c->IsKind(STANDARD_TYPE(Geom_Circle))) return BV_CLASS::circle;
    if (c->IsKind(STANDARD_TYPE(Geom_Ellipse))) return BV_CLASS::ellipse;
    if (c->IsKind(STANDARD_TYPE(Geom_BSplineCurve))) return BV_CLASS::bcurve;
    return BV_CLASS::other_curve;
}
static BV_CLASS class_of(const Handle(Geom_Surface) & s) {
    if (s->IsKind(STANDARD_TYPE(Geom_Plane))) return BV_CLASS::plane;
    if (s->IsKind(STANDARD_TYPE(Geom_CylindricalSurface))) return BV_CLASS::cylinder;
    if (s->IsKind(STANDARD_TYPE(Geom_ConicalSurface))) return BV_CLASS::cone;
    if (s->IsKind(STANDARD_TYPE(Geom_SphericalSurface))) return BV_CLASS::sphere;
    if (s->IsKind(STANDARD_TYPE(Geom_ToroidalSurface))) return BV_CLASS::torus;
    if (s->IsKind(STANDARD_TYPE(Geom_BSplineSurface))) return BV_CLASS::bsurface;
    return BV_CLASS::other_surface;
}

BV_CLASS BV_ENTITY_ask_class(BV_ENTITY_t e) {
    const Table& t = Table::get();
    // A place of 0 stands for a body as well as for no place at all; both go on to the checks
    // below.
    if (const Place at = t.place_of(e); at.place) {
        const Pieces& pieces = *t.state_of(at.body)->pieces;
        return pieces.faces().contains(at.place)   ? BV_CLASS::face
               : pieces.edges().contains(at.place) ? BV_CLASS::edge
                                                   : BV_CLASS::vertex;
    }
    struct {
        BV_CLASS operator()(const StateP&) const { return BV_CLASS::body; }
        BV_CLASS operator()(const Kept&) const { return BV_CLASS::state; }
        BV_CLASS operator()(const BoundedCurve& c) const { return class_of(c.curve); }
        BV_CLASS operator()(const Surface& s) const { return class_of(s.surface); }
        BV_CLASS operator()(const Matrix4&) const { return BV_CLASS::transform; }
        BV_CLASS operator()(std::monostate) const { return BV_CLASS::none; }
    } constexpr class_of_content;
    if (const OnDemandPart* part = t.on_demand_part(e)) {
        if (const auto* s = std::get_if<Surface>(part))
            return class_of(s->surface);
        else
            return std::array{BV_CLASS::loop, BV_CLASS::fin, BV_CLASS::region}[part->index()];
    }
    return std::visit(class_of_content, t.at(e));
}

bool BV_ENTITY_is(BV_ENTITY_t e) { return BV_ENTITY_ask_class(e) != BV_CLASS::none; }

void BV_ENTITY_delete(BV_span entities) {
    // Empty content makes place() erase the entry, and set() logs it beforehand for undo.
    for (const BV_ENTITY_t e : entities) Table::get().set(e, {});
}

static StateP renumbered(const State& s) {
    auto copy = std::make_shared<State>(s);
    // The copy shares its pieces with the original and gets fresh numbers for them. With the old
    // numbers, place() would take the pieces away from the original body.
    for (std::size_t i = 1; i < copy->numbers.size(); ++i) copy->numbers[i] = Table::get().draw_number();
    return copy;
}

BV_ENTITY_t BV_ENTITY_copy(BV_ENTITY_t e) {
    Table& t = Table::get();
    // geometry_at lets a surface made on demand be copied into an entity of its own. Faces, loops
    // and the like live but have no content here, hence the two errors below.
    const Content c = t.geometry_at(e);
    if (c.index() == 0)
        occ_raise("BV_ENTITY_copy", BV_ENTITY_is(e) ? BV_ERROR_wrong_class : BV_ERROR_dead_entity, {}, e);
    if (const auto* body = std::get_if<StateP>(&c)) return t.add(renumbered(**body));
    return t.add(c);
}

std::pair<BV_ENTITY_t, std::map<BV_ENTITY_t, BV_ENTITY_t>> BV_BODY_copy_with_map(BV_ENTITY_t body) {
    const auto old = find_of_class("BV_BODY_copy_with_map", body, BV_CLASS::body).state;
    const BV_ENTITY_t copy = BV_ENTITY_copy(body);
    const auto fresh = Table::get().state_of(copy);
    std::map<BV_ENTITY_t, BV_ENTITY_t> map{{body, copy}};
    // renumbered() keeps the order, so the same position in both lists is the same piece.
    for (std::size_t i = 1; i < old->numbers.size(); ++i) map.emplace(old->numbers[i], fresh->numbers[i]);
    return {copy, std::move(map)};
}

double BV_SESSION_ask_precision() { return 1e-7; }

// ---- states -----------------------------------------------------------------------------------------------------

BV_ENTITY_t BV_BODY_ask_state(BV_ENTITY_t body) {
    // Keeping a state copies no geometry: it shares the state, and set_attribute copies a shared
    // one before it changes it.
    return Table::get().add(Kept{find_of_class("BV_BODY_ask_state", body, BV_CLASS::body).state});
}

static StateP kept_state(const char* function, BV_ENTITY_t state) {
    const auto* kept = std::get_if<Kept>(&Table::get().at(state));
    if (!kept) occ_raise(function, BV_ENTITY_is(state) ? BV_ERROR_wrong_class : BV_ERROR_dead_entity, {}, state);
    return kept->state;
}

void BV_BODY_set_state(BV_ENTITY_t body, BV_ENTITY_t state) {
    Table& t = Table::get();
    find_of_class("BV_BODY_set_state", body, BV_CLASS::body);
    StateP now = kept_state("BV_BODY_set_state", state);
    // Pieces that live on in another body meanwhile keep their numbers there.
    const auto is_elsewhere = [&](BV_ENTITY_t n) {
        const BV_ENTITY_t at = t.place_of(n).body;
        return at != BV_ENTITY_null && at != body;
    };
    // If the state lists 11, 12 and 13, and 12 now lives in another body, then 12 gets a new
    // number here while 11 and 13 come back as they were. The renumbering is done on a copy, so
    // the kept state stays as it was.
    if (std::any_of(now->numbers.begin(), now->numbers.end(), is_elsewhere)) {
        auto own = std::make_shared<State>(*now);
        for (BV_ENTITY_t& n : own->numbers)
            if (is_elsewhere(n)) n = t.draw_number();
        now = own;
    }
    t.set(body, now);
}

BV_ENTITY_t BV_BODY_create_from_state(BV_ENTITY_t state) {
    // All pieces get fresh numbers, so one state can give several bodies beside the one it was
    // taken from.
    return Table::get().add(renumbered(*kept_state("BV_BODY_create_from_state", state)));
}
