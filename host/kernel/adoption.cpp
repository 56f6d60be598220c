// Which faces, edges and vertices of a new shape are the old ones, by the history of the operation that made it.
#include "host/kernel/shape/sheet.h"
#include "host/kernel/table.h"
#include <BRep_Tool.hxx>
#include <TopoDS.hxx>
#include <algorithm>

using namespace KYR::Kernel;

namespace {
double extent_of(const TopoDS_Shape& s) { // area or length: only compared with pieces of the same kind
    if (s.ShapeType() == TopAbs_FACE) return std::abs(KYR::Shape::area_of(s));
    const bool has_length = s.ShapeType() == TopAbs_EDGE && !BRep_Tool::Degenerated(TopoDS::Edge(s));
    // A vertex or a degenerated edge counts as 0, which still beats the -1 that inherit starts
    // from, so such a piece can be an heir too.
    return has_length ? KYR::Shape::length_of(TopoDS::Edge(s)) : 0;
}

// Decides for a new shape which piece carries on which old one. The order of calls matters: take
// for each old body, then finish, which draws the missing numbers, then write_track, which reads
// them. The vectors that go by place have one slot more than there are pieces, because place 0
// stands for the body itself.
class Adoption {
  public:
    Adoption(const TopoDS_Shape& shape, bool keep_numbers)
        : m_now(std::make_shared<Pieces>(shape)), m_keep_numbers(keep_numbers),
          m_numbers(static_cast<std::size_t>(m_now->size()) + 1), m_attributes(m_numbers.size()),
          m_from(m_numbers.size()) {}

    // The first to arrive at a piece has it: what comes later neither gives it a number nor replaces its attributes.
    void take(const State& old, const occ_images& images) {
        // Place 0 is left out: the attributes of a body are not handed on here but set by the
        // callers that want them.
        for (int i = 1; i <= old.pieces->size(); ++i) {
            std::vector<TopoDS_Shape> found;
            // An answer of false means that the history has nothing on this piece, so it is looked
            // for unchanged. True with an empty list means that it is gone.
            if (!images(old.pieces->at(i), found)) found = {old.pieces->at(i)};
            // Shapes that are not in the new body are dropped, and so are repeats: places 5 and 5
            // would otherwise pass for a split in two.
            std::vector<std::size_t> places;
            for (const TopoDS_Shape& s : found)
                if (const auto p = static_cast<std::size_t>(m_now->find(s));
                    p && std::find(places.begin(), places.end(), p) == places.end())
                    places.push_back(p);
            inherit(old, static_cast<std::size_t>(i), places);
        }
    }

    StateP finish() {
        mark_new_faces();
        auto state = std::make_shared<State>();
        for (std::size_t i = 1; i < m_numbers.size(); ++i)
            if (m_numbers[i] == BV_ENTITY_null) m_numbers[i] = Table::get().draw_number();
        state->pieces = m_now;
        // These are copies, so write_track can still read the numbers afterwards.
        state->numbers = m_numbers;
        state->attributes = m_attributes;
        return state;
    }

    void write_track(std::vector<BV_track>& out) const {
        const auto numbers = [&](const std::vector<std::size_t>& places) {
            BV_list l;
            for (const std::size_t p : places) l.push_back(m_numbers[p]);
            return l;
        };
        // Old face 7 cut in two gives one split line from 7 to both parts. Faces 7 and 9 that
        // become one give no kept line, but one merged line below. An old piece without images
        // never got into m_lines, so places[0] exists.
        for (const auto& [old, places] : m_lines) {
            if (places.size() > 1)
                out.push_back({BV_TRACK::split, {old}, numbers(places)});
            else if (m_from[places[0]].size() == 1)
                out.push_back({BV_TRACK::kept, {old}, numbers(places)});
        }
        for (std::size_t i = 1; i < m_numbers.size(); ++i)
            if (m_from[i].size() != 1)
                out.push_back({m_from[i].empty() ? BV_TRACK::created : BV_TRACK::merged, m_from[i], {m_numbers[i]}});
    }

    // To be set before finish, which copies the attributes into the state.
    AttributesP& body_attributes() { return m_attributes[0]; }

  private:
    void mark_new_faces() {
        BV_birth_scope* births = BV_birth_scope::innermost();
        if (!births) return;
        int count = 0;
        // A piece without a source has no attributes yet, so the mark overwrites nothing. The
        // count goes up only for new faces, so their marks follow the order of places.
        for (std::size_t i = 1; i < m_from.size(); ++i) {
            if (!m_from[i].empty() || m_now->at(static_cast<int>(i)).ShapeType() != TopAbs_FACE) continue;
            const auto mark = births->next_mark(count++);
            m_attributes[i] = std::make_shared<const Attributes>(
                Attributes{{BV_birth_scope::ask_attdef(), std::vector<int>(mark.begin(), mark.end())}});
        }
        // Counted even if the operation made no new face.
        births->count_operation();
    }
    void inherit(const State& old, std::size_t place, const std::vector<std::size_t>& images) {
        if (images.empty()) return;
        // The heir is the largest image that no earlier old piece has claimed. Of parts with areas
        // 2 and 5 the second keeps the number. If all are claimed, heir stays 0 and the old number
        // is not passed on.
        std::size_t heir = 0;
        double largest = -1;
        for (const std::size_t p : images) {
            if (!m_from[p].empty()) continue;
            // A single image has no rival, so the costly measuring is skipped.
            const double extent = images.size() == 1 ? 0 : extent_of(m_now->at(static_cast<int>(p)));
            // The margin keeps rounding from deciding between equal halves: after 2.0, an extent
            // of 2.000000001 is not enough, and the first one stays the heir.
            if (extent <= largest * (1 + 1e-9)) continue;
            largest = extent;
            heir = p;
        }
        if (heir && m_keep_numbers) m_numbers[heir] = old.numbers[place];
        // Only after the search for the heir, since an entry in m_from marks a piece as claimed.
        // Each part of a split gets the attributes, not just the heir.
        for (const std::size_t p : images) {
            m_from[p].push_back(old.numbers[place]);
            if (!m_attributes[p]) m_attributes[p] = old.attributes[place];
        }
        m_lines.emplace_back(old.numbers[place], images);
    }

    std::shared_ptr<const Pieces> m_now;
    bool m_keep_numbers;
    std::vector<BV_ENTITY_t> m_numbers; // by place in the new shape, as all below
    std::vector<AttributesP> m_attributes;
    std::vector<BV_list> m_from;
    std::vector<std::pair<BV_ENTITY_t, std::vector<std::size_t>>> m_lines; // each old piece with its images
};

Adoption adopted(const char* function, const TopoDS_Shape& now, BV_span sources, const occ_images& images,
                 bool keep_numbers) {
    if (now.IsNull()) occ_raise(function, BV_ERROR_failed, "the operation gave no shape");
    Adoption a(now, keep_numbers);
    for (const BV_ENTITY_t source : sources) a.take(*find_of_class(function, source, BV_CLASS::body).state, images);
    return a;
}

BV_birth_scope* s_innermost = nullptr;
} // namespace

// Scopes form a stack: each remembers the one around it and puts it back at its end, so they must
// end in the reverse order of their start.
BV_birth_scope::BV_birth_scope(int owner) : m_owner(owner), m_outer(std::exchange(s_innermost, this)) {}
BV_birth_scope::~BV_birth_scope() { s_innermost = m_outer; }
BV_birth_scope* BV_birth_scope::innermost() { return s_innermost; }
int BV_birth_scope::ask_attdef() {
    static const int def = BV_ATTDEF_create({"KYR/BIRTH", BV_CLASS::face, BV_FIELD::ints});
    return def;
}

void occ_adopt(BV_ENTITY_t body, const TopoDS_Shape& now, BV_span consumed, const occ_images& images,
               std::vector<BV_track>* track) {
    // The body comes first, so its pieces claim theirs before those of the consumed ones. Repeats
    // are dropped, or a body would be taken twice and its pieces would look merged with
    // themselves.
    BV_list sources{body};
    for (const BV_ENTITY_t c : consumed)
        if (std::find(sources.begin(), sources.end(), c) == sources.end()) sources.push_back(c);
    Adoption a = adopted("occ_adopt", now, sources, images, true);
    a.body_attributes() = Table::get().state_of(body)->attributes[0];
    const StateP state = a.finish();
    if (track) a.write_track(*track);
    // Only now, as the adoption has read the states of the consumed bodies. The first entry is the
    // body itself, which lives on.
    BV_ENTITY_delete(BV_span(sources).subspan(1));
    Table::get().set(body, state);
}

BV_ENTITY_t occ_new_body(const TopoDS_Shape& shape, BV_span sources, const occ_images& images,
                         std::vector<BV_track>* track) {
    // The sources are not deleted here and keep their numbers, so each piece of the new body draws
    // a fresh one.
    Adoption a = adopted("occ_new_body", shape, sources, images, false);
    const StateP state = a.finish();
    if (track) a.write_track(*track);
    return Table::get().add(state);
}

BV_ENTITY_t occ_new_body(const TopoDS_Shape& shape) { return occ_new_body(shape, {}, {}); }

BV_list occ_divide(BV_ENTITY_t body, std::span<const TopoDS_Shape> lumps) {
    const occ_images untouched = [](const TopoDS_Shape&, std::vector<TopoDS_Shape>&) { return false; };
    // All states are made before the first is stored, because each lump reads the old state of the
    // body, which set replaces.
    std::vector<StateP> states;
    for (const TopoDS_Shape& lump : lumps) {
        Adoption a = adopted("occ_divide", lump, body, untouched, true);
        a.body_attributes() = Table::get().state_of(body)->attributes[0];
        states.push_back(a.finish());
    }
    BV_list out;
    for (const StateP& s : states) {
        // The first lump stays under the number of the body, the others become new bodies. The
        // push has to come after this test, which relies on out still being empty.
        if (out.empty()) Table::get().set(body, s);
        out.push_back(out.empty() ? body : Table::get().add(s));
    }
    return out;
}
