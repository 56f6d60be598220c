// Named records on bodies, faces, edges and vertices.
#include "host/kernel/find_faces.h"
#include "host/kernel/table.h"
#include <algorithm>
#include <deque>

using namespace KYR::Kernel;

// A deque, because adding to it leaves references to its entries valid, and BV_ATTDEF_ask hands
// those out. It is never freed, so it can still be used while other statics are destroyed.
static std::deque<BV_ATTDEF>& definitions() {
    static auto& d = *new std::deque<BV_ATTDEF>;
    return d;
}

int BV_ATTDEF_find(std::string_view name) {
    const auto& all = definitions();
    const auto i = std::find_if(all.begin(), all.end(), [&](const BV_ATTDEF& d) { return d.name == name; });
    // Definitions are numbered from 1 in the order of their making, which leaves 0 to mean that
    // there is none.
    return i == all.end() ? 0 : static_cast<int>(i - all.begin()) + 1;
}

int BV_ATTDEF_create(const BV_ATTDEF& d) {
    // Asking again for a known name gives the same number, so callers need not check first. Only a
    // different kind of field is an error.
    if (const int known = BV_ATTDEF_find(d.name)) {
        if (BV_ATTDEF_ask(known).field != d.field)
            occ_raise("BV_ATTDEF_create", BV_ERROR_bad_argument, "attribute " + d.name + " exists with other fields");
        return known;
    }
    definitions().push_back(d);
    return static_cast<int>(definitions().size());
}

const BV_ATTDEF& BV_ATTDEF_ask(int def) {
    if (def < 1 || static_cast<std::size_t>(def) > definitions().size())
        occ_raise("BV_ATTDEF_ask", BV_ERROR_bad_argument, "there is no such attribute definition");
    return definitions()[static_cast<std::size_t>(def) - 1];
}

static void set(const char* function, BV_ENTITY_t e, int def, BV_FIELD field, const Field& value) {
    find_topology(function, e);
    // The first alternative of the variant is the empty value, which fits a definition of any
    // kind. BV_ATTRIB_create_empty relies on this.
    if (BV_ATTDEF_ask(def).field != field && value.index() != 0)
        occ_raise(function, BV_ERROR_bad_argument, "attribute " + BV_ATTDEF_ask(def).name + " holds other values", e);
    Table::get().set_attribute(e, def, &value);
}
void BV_ATTRIB_create_empty(BV_ENTITY_t e, int def) { set("BV_ATTRIB_create_empty", e, def, BV_FIELD::none, {}); }
void BV_ATTRIB_set_ints(BV_ENTITY_t e, int def, std::span<const int> v) {
    set("BV_ATTRIB_set_ints", e, def, BV_FIELD::ints, std::vector<int>(v.begin(), v.end()));
}
void BV_ATTRIB_set_doubles(BV_ENTITY_t e, int def, std::span<const double> v) {
    set("BV_ATTRIB_set_doubles", e, def, BV_FIELD::doubles, std::vector<double>(v.begin(), v.end()));
}
void BV_ATTRIB_set_tags(BV_ENTITY_t e, int def, std::span<const tag_t> v) {
    set("BV_ATTRIB_set_tags", e, def, BV_FIELD::tags, TagList{{v.begin(), v.end()}});
}
void BV_ATTRIB_delete(BV_ENTITY_t e, int def) {
    // Without such an attribute the table is not touched. A null pointer in place of a value
    // stands for removal.
    if (BV_ENTITY_ask_first_attrib(e, def)) Table::get().set_attribute(e, def, nullptr);
}

// Gives null if the entity belongs to no body, has no record, or has none under this definition.
// Otherwise the pointer leads into the state of the body, so callers copy the value at once.
static const Field* find(BV_ENTITY_t e, int def) { // good until the next change
    const Place at = Table::get().place_of(e);
    if (at.body == BV_ENTITY_null) return nullptr;
    const AttributesP& all = Table::get().state_of(at.body)->attributes[static_cast<std::size_t>(at.place)];
    if (!all) return nullptr;
    const auto i = all->find(def);
    return i == all->end() ? nullptr : &i->second;
}
// An attribute without values counts as well, since only its presence is asked.
bool BV_ENTITY_ask_first_attrib(BV_ENTITY_t e, int def) { return find(e, def); }
std::vector<int> BV_ATTRIB_ask_ints(BV_ENTITY_t e, int def) {
    // std::get_if takes a null pointer and returns null, so a missing attribute and one with other
    // values both end in an empty list.
    const auto* v = std::get_if<std::vector<int>>(find(e, def));
    return v ? *v : std::vector<int>{};
}
std::vector<double> BV_ATTRIB_ask_doubles(BV_ENTITY_t e, int def) {
    const auto* v = std::get_if<std::vector<double>>(find(e, def));
    return v ? *v : std::vector<double>{};
}
std::vector<tag_t> BV_ATTRIB_ask_tags(BV_ENTITY_t e, int def) {
    const auto* v = std::get_if<TagList>(find(e, def));
    return v ? v->tags : std::vector<tag_t>{};
}

BV_list BV_BODY_find_faces(BV_ENTITY_t body, int def, const std::vector<int>& numbers) {
    const Found f = find_of_class("BV_BODY_find_faces", body, BV_CLASS::body);
    auto& index = f.state->index;
    // A state holds the index of one definition at a time. Asking for two in turn builds it anew
    // each time.
    if (!index || index->def != def) {
        auto made = std::make_shared<FaceIndex>(FaceIndex{def, {}});
        // Faces without whole numbers under this definition do not get into the index.
        for (int i = f.pieces().faces().first; i <= f.pieces().faces().last; ++i)
            if (const auto* v = std::get_if<std::vector<int>>(find(f.number(i), def))) made->places[*v].push_back(i);
        index = made;
    }
    BV_list out;
    // The whole list has to match: asking for {1, 2} does not find a face with {1, 2, 3}. Faces
    // come in the order of their places.
    if (const auto found = index->places.find(numbers); found != index->places.end())
        for (const int place : found->second) out.push_back(f.number(place));
    return out;
}

void BV_PART_delete_attribs(BV_ENTITY_t body, int def) {
    const Found f = find_of_class("BV_PART_delete_attribs", body, BV_CLASS::body);
    // Place 0 is the body, so its own attribute goes too.
    for (int i = 0; i <= f.pieces().size(); ++i) BV_ATTRIB_delete(f.number(i), def);
}
