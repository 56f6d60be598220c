// Bodies and kept states in part files: the shape, and what the table knows of its pieces in the same order.
#include "host/kernel/codec.h"
#include "host/kernel/exchange.h"
#include "host/kernel/shape_bytes.h"
#include "host/kernel/table.h"
#include "host/system/checksum.h"
#include <BinTools.hxx>
#include <sstream>

using namespace KYR::Kernel;
using KYR::OM::pack;
using KYR::OM::unpack;

// Turns a body or a kept state into one string and back: checksum, format, kind, shape, the
// numbers of its pieces, then the attributes place by place. Reading takes the values in just the
// order in which writing packed them, so both sides have to change together. Numbers and attribute
// definitions hold for one session: reading draws new numbers and looks definitions up by name,
// while tags go through a function of the caller. The bytes of a shape also serve to compare
// bodies.
std::string KYR::Kernel::write_shape(const TopoDS_Shape& s) {
    std::ostringstream out;
    // Neither triangles nor normals go along, so the bytes don't depend on whether the shape was
    // meshed before.
    BinTools::Write(s, out, false, false, BinTools_FormatVersion_CURRENT);
    return std::move(out).str();
}
// Raises if the stream yields no shape. What the library throws itself passes through here;
// Codec::read turns it into the same damaged value.
TopoDS_Shape KYR::Kernel::read_shape(const std::string& data) {
    std::istringstream in(data);
    TopoDS_Shape s;
    BinTools::Read(s, in);
    if (s.IsNull()) KYR::OM::raise_damaged_value();
    return s;
}

std::uint64_t BV_BODY_ask_checksum(BV_ENTITY_t body) {
    return occ_call("BV_BODY_ask_checksum", body, [&] {
        const std::string shape = write_shape(occ_shape(body));
        return mix_checksum(checksum_start, shape.data(), shape.size());
    });
}
// Stricter than equal form: the written bytes must agree, so a moved body, or one whose faces come
// in another order, is no copy.
bool BV_BODY_is_copy(BV_ENTITY_t a, BV_ENTITY_t b) {
    return occ_call("BV_BODY_is_copy", [&] { return write_shape(occ_shape(a)) == write_shape(occ_shape(b)); });
}

namespace {
// check refuses any other number, so a changed layout needs a new one.
constexpr std::uint32_t format = 1;
// Stored in files as 0 and 1, so the order must stay.
enum class Stored : std::uint32_t { body, state };

// A field starts with its place in the variant.
void write_field(std::string& out, const Field& f, const std::function<void(tag_t)>& tag) {
    pack(out, static_cast<std::uint32_t>(f.index()));
    if (const auto* v = std::get_if<std::vector<int>>(&f)) pack(out, *v);
    if (const auto* v = std::get_if<std::vector<double>>(&f)) pack(out, *v);
    if (const auto* v = std::get_if<TagList>(&f)) {
        // The caller hears of each tag, but the list is packed with the old ones; read_field maps
        // them to the new.
        for (const tag_t t : v->tags) tag(t);
        pack(out, v->tags);
    }
}
// Moves the view past what it took: the order of calls is the layout.
template <class T> T take(std::string_view& in) {
    T v{};
    unpack(in, v);
    return v;
}
// The cases are the places of the types in Field. Changing their order there would make stored
// fields read as another type.
Field read_field(std::string_view& in, const std::function<tag_t(tag_t)>& tag) {
    switch (take<std::uint32_t>(in)) {
    case 0:
        return {};
    case 1:
        return take<std::vector<int>>(in);
    case 2:
        return take<std::vector<double>>(in);
    case 3: {
        TagList l{take<std::vector<tag_t>>(in)};
        for (tag_t& t : l.tags) t = tag(t);
        return l;
    }
    default:
        KYR::OM::raise_damaged_value();
    }
}

void write_attributes(std::string& out, const AttributesP& all, const std::function<void(tag_t)>& tag) {
    // Null and empty both become 0, and read_attributes makes null of either.
    pack(out, static_cast<std::uint32_t>(all ? all->size() : 0));
    if (!all) return;
    for (const auto& [def, field] : *all) {
        pack(out, BV_ATTDEF_ask(def).name);
        pack(out, BV_ATTDEF_ask(def).owner);
        pack(out, BV_ATTDEF_ask(def).field);
        write_field(out, field, tag);
    }
}
AttributesP read_attributes(std::string_view& in, const std::function<tag_t(tag_t)>& tag) {
    Attributes all;
    for (std::uint32_t n = take<std::uint32_t>(in); n > 0; --n) {
        BV_ATTDEF d;
        unpack(in, d.name);
        unpack(in, d.owner);
        unpack(in, d.field);
        // The name alone decides. A definition that exists already is used as it is, but the
        // stored owner and field had to be unpacked to reach the value behind them.
        const int known = BV_ATTDEF_find(d.name);
        all.emplace(known ? known : BV_ATTDEF_create(d), read_field(in, tag));
    }
    return all.empty() ? nullptr : std::make_shared<const Attributes>(std::move(all));
}

class Codec : public OM_body_codec {
  public:
    // A kept state stands for itself at place 0; other entities are told as a body and a place in
    // it, which at() turns back.
    Place place_of(BV_ENTITY_t e) override {
        const Table& t = Table::get();
        if (std::holds_alternative<Kept>(t.at(e))) return {e, 0};
        const auto at = t.kept_place_of(e);
        return {at.body, static_cast<std::uint32_t>(at.place)};
    }
    BV_ENTITY_t at(BV_ENTITY_t body, std::uint32_t place) override {
        if (place == 0) return body;
        const Content& c = Table::get().at(body);
        const auto* kept = std::get_if<Kept>(&c);
        const StateP s = kept ? kept->state : Table::get().state_of(body);
        if (!s || place >= s->numbers.size()) KYR::OM::raise_damaged_value();
        return s->numbers[place];
    }

    std::string write(BV_ENTITY_t e, const std::function<void(tag_t)>& tag) override {
        const Content c = Table::get().at(e);
        const auto* kept = std::get_if<Kept>(&c);
        const StateP state = kept ? kept->state : std::get<StateP>(c);
        std::string out;
        pack(out, format);
        pack(out, kept ? Stored::state : Stored::body);
        pack(out, occ_call("write body", [&] { return write_shape(state->pieces->at(0)); }));
        pack(out, state->numbers);
        for (const AttributesP& a : state->attributes) write_attributes(out, a, tag);
        std::string sum;
        // Computed last but put in front; it covers everything behind it, the format too.
        pack(sum, mix_checksum(checksum_start, out.data(), out.size()));
        return sum + out;
    }

    void check(std::string_view data) override {
        const auto sum = take<std::uint64_t>(data);
        if (sum != mix_checksum(checksum_start, data.data(), data.size()) || take<std::uint32_t>(data) != format)
            KYR::OM::raise_damaged_value();
    }

    // A body and the states that were kept of it share the numbers of their faces, in the new session as in the old
    // one.
    void start_part() override { m_numbers.clear(); }

    BV_ENTITY_t read(std::string_view data, const std::function<tag_t(tag_t)>& tag) override {
        check(data);
        // check read from its own copy of the view, so the checksum and the format, 8 + 4 bytes,
        // are still in front here.
        data.remove_prefix(sizeof(std::uint64_t) + sizeof(std::uint32_t));
        const auto stored = take<Stored>(data);
        auto state = std::make_shared<State>();
        try {
            state->pieces = std::make_shared<Pieces>(read_shape(take<std::string>(data)));
        } catch (const Standard_Failure&) { KYR::OM::raise_damaged_value(); }
        unpack(data, state->numbers);
        // One number for each piece and one for place 0: a shape of 26 pieces needs 27.
        if (state->numbers.size() != static_cast<std::size_t>(state->pieces->size()) + 1)
            KYR::OM::raise_damaged_value();
        for (std::size_t i = 1; i < state->numbers.size(); ++i) {
            // A stored number met before in this part gets the same new one, which keeps a body
            // and its states in agreement. Place 0 is left out, since at() answers it with the
            // body itself.
            BV_ENTITY_t& mapped = m_numbers[state->numbers[i]];
            if (mapped == BV_ENTITY_null) mapped = Table::get().draw_number();
            state->numbers[i] = mapped;
        }
        // From 0, unlike the loop above: place 0 has attributes as well.
        for (std::size_t i = 0; i < state->numbers.size(); ++i) state->attributes.push_back(read_attributes(data, tag));
        return Table::get().add(stored == Stored::state ? Content{Kept{state}} : Content{StateP(state)});
    }

    void discard(BV_ENTITY_t e) override {
        const UNDO_pause_scope closing_is_no_change;
        BV_ENTITY_delete(e);
    }

  private:
    std::unordered_map<BV_ENTITY_t, BV_ENTITY_t> m_numbers; // stored to new
};

// Nobody reads the value; it is there so that the codec is registered while the program starts.
[[maybe_unused]] const bool registered = (OM_set_body_codec(&body_codec()), true);
} // namespace

OM_body_codec& KYR::Kernel::body_codec() {
    // Made at the first call, so it is ready for the registration above whatever the order of
    // start-up, and never deleted.
    static auto& codec = *new Codec;
    return codec;
}
