// Looks, layers and life of entities, and the queries over those of a part.
#include "host/part/entity.h"
#include "host/part/context.h"
#include "host/part/display.h"
#include "host/part/entity_form.h"
#include "host/part/entity_type.h"
#include "host/part/occurrence.h"
#include "host/system/error.h"
#include "host/system/text.h"
#include <algorithm>
#include <map>

using namespace KYR;

// Reads and changes the looks, layer and life of entities by their tags, and lists the entities of
// a part and of its components. Most of the functions go through ask and write, which look up the
// entity and call one of its methods. Values with a limited range are checked before the lookup,
// so a bad one raises even when the tag is no entity. Layer states come from the work part, so
// whether an entity is displayable depends on the context as well as on the entity.
OM_REGISTER(KYR::ENTITY, 0, KYR::OM::abstract_class, "host", 1)

namespace {
ENTITY* entity(tag_t t) { return OM::find_as<ENTITY>(t); }
// What is no entity answers 0 or false, and takes nothing.
template <class T> T ask(tag_t t, T (ENTITY::*what)() const) {
    const ENTITY* e = entity(t);
    return e ? (e->*what)() : T{};
}
template <class T> void write(tag_t t, void (ENTITY::*what)(T), T value) {
    if (ENTITY* e = entity(t)) (e->*what)(value);
}
// Both ends belong to the range. Colour 217 raises with "Colour 217 is not one of 1 to 216".
void check(int value, int low, int high, const char* what) {
    if (value < low || value > high)
        ERROR_raise(Fault::index_out_of_range, std::string(what) + " " + std::to_string(value) + " is not one of " +
                                                   std::to_string(low) + " to " + std::to_string(high));
}
} // namespace

void ENTITY::take_geometry(ENTITY& donor) {
    if (&donor == this) return;
    donor.log(); // it gets all that is to stay, and then gives everything
    // These fields are to outlast the change of geometry. If this object has colour 5 and the
    // donor colour 1, the donor is given 5 first, so that replace_data brings 5 back along with
    // the new geometry. A new field that should survive in the same way has to be copied here too.
    donor.m_userName = m_userName;
    donor.m_layer = m_layer;
    donor.m_colour = m_colour;
    donor.m_font = m_font;
    donor.m_width = m_width;
    donor.m_blank = m_blank;
    donor.m_asleep = m_asleep;
    donor.m_showsThrough = m_showsThrough;
    donor.m_condemned = m_condemned;
    donor.m_userAttributes = m_userAttributes;
    OM::replace_data(*this, donor);
}

// ---- kinds ------------------------------------------------------------------------------------------------------

ES_type RM_ask_entity_type_and_subtype(tag_t t) { return ask(t, &ENTITY::entity_type); }
int RM_ask_entity_type(tag_t t) { return RM_ask_entity_type_and_subtype(t).type; }
int es0017(tag_t t) {
    const ES_type type = RM_ask_entity_type_and_subtype(t);
    // Bodies and edges are compared with their subtype because they share one type with faces; for
    // points and curves the type is enough. Whatever matches none of these answers -1.
    if (type == EntityType::body) return EntityForm::solid_body;
    if (type == EntityType::edge) return EntityForm::edge;
    if (type.type == EntityType::point.type) return EntityForm::point;
    for (const ES_type& curve : EntityType::curves)
        if (type.type == curve.type) return EntityForm::curve;
    return -1;
}
// A condemned entity answers 0, the same as a tag that is no entity.
int RM_ask_entity_state(tag_t t) {
    const ENTITY* e = entity(t);
    return e && !e->is_condemned() ? RM_alive : 0;
}
std::vector<tag_t> ES_cycle_entities_by_type(tag_t part, int type, int subtype) {
    std::vector<tag_t> out;
    // Components come from the occurrence tree at all its levels, and the subtype is not looked
    // at. A part without a root occurrence gives an empty list.
    if (type == EntityType::component.type) {
        if (const tag_t root = OCC_ask_root_of_occ_part(part)) out = OCC_ask_all_children_of_part_occ(root);
        return out;
    }
    for (auto* o : OM::objects_of<ENTITY>(part)) {
        const ES_type t = o->entity_type();
        // A negative subtype accepts all subtypes.
        if (t.type == type && (subtype < 0 || t.subtype == subtype)) out.push_back(o->ask_tag());
    }
    return out;
}

std::vector<tag_t> ES_cycle_entities_by_subtype(tag_t part, int type, int subtype) {
    std::vector<tag_t> out = ES_cycle_entities_by_type(part, type, subtype);
    // The first search has already gone through the whole tree for components; going on would list
    // them again.
    if (type == EntityType::component.type) return out;
    std::map<tag_t, std::vector<tag_t>> of_part; // each is searched once, however often it is used
    for (const tag_t component : OCC_ask_all_children_of_part_occ(OCC_ask_root_of_occ_part(part))) {
        const tag_t prototype = OCC_ask_prototype_of_occ(component);
        if (!prototype) continue;
        // try_emplace tells whether the prototype is new. If three components use a part with two
        // matching entities, the part is searched once and gives up to six occurrences.
        const auto [known, is_new] = of_part.try_emplace(prototype);
        if (is_new) known->second = ES_cycle_entities_by_type(prototype, type, subtype);
        for (const tag_t e : known->second)
            if (const tag_t seen = OCC_find_occurrence(component, e)) out.push_back(seen);
    }
    return out;
}

// ---- looks ------------------------------------------------------------------------------------------------------

void NeedColour(int colour) { check(colour, 1, 216, "Colour"); }
void NeedLayer(int layer) { check(layer, 1, LAYER_discarded - 1, "Layer"); }

void ES_write_color(tag_t t, int colour) {
    NeedColour(colour);
    write(t, &ENTITY::set_colour, colour);
}
int ES_ask_entity_color(tag_t t) { return ask(t, &ENTITY::ask_colour); }
void ES_write_font(tag_t t, int font) { write(t, &ENTITY::set_font, font); }
int ES_ask_line_font(tag_t t) { return ask(t, &ENTITY::ask_font); }
void ES_write_width(tag_t t, int width) { write(t, &ENTITY::set_width, width); }
int ES_ask_line_width(tag_t t) { return ask(t, &ENTITY::ask_width); }
void ES_set_layer(tag_t t, int layer) {
    // The upper bound is not the one of NeedLayer. LAYER_ask_state answers hidden from
    // LAYER_discarded on, so an entity put on such a layer is not displayable.
    check(layer, 1, LAYER_construction, "Layer");
    write(t, &ENTITY::set_layer, layer);
}
int ES_ask_entity_layer(tag_t t) { return ask(t, &ENTITY::ask_layer); }
// The comparison also makes a bool of the int: write deduces T from the setter and from the value,
// and the two must agree.
void ES_write_blank_status(tag_t t, int blanked) { write(t, &ENTITY::set_blanked, blanked != 0); }
bool ES_is_blanked(tag_t t) { return ask(t, &ENTITY::is_blanked); }
void DSS_ATTR_set_show_through(std::span<const tag_t> tags, bool on) {
    for (const tag_t t : tags) write(t, &ENTITY::set_shows_through, on);
}
bool DSS_ATTR_ask_show_through(tag_t t) { return ask(t, &ENTITY::shows_through); }
bool RM_is_entity_displayable(tag_t t) {
    const ENTITY* e = entity(t);
    // One reason is enough to hide an entity: its kind, being blanked, asleep or condemned, or its
    // layer.
    return e && e->is_displayable() && !e->is_blanked() && !e->is_asleep() && !e->is_condemned() &&
           LAYER_is_visible_in_work_view(e->ask_layer());
}

// ---- layers -----------------------------------------------------------------------------------------------------

static PART_part* work_part() { return OM::find_as<PART_part>(CONTEXT_ask_work_part()); }

int base_Layer_AskWork() {
    // Without a work part the answer is layer 1.
    const PART_part* p = work_part();
    return p ? p->ask_work_layer() : 1;
}
void LAYER_set_state(int layer, int state) {
    NeedLayer(layer);
    check(state, LAYER_WORK, LAYER_HIDDEN, "Layer state");
    // Without a work part the values are still checked, but nothing is stored.
    if (PART_part* p = work_part()) p->set_layer_state(layer, state);
}
int LAYER_ask_state(int layer) {
    const PART_part* p = work_part();
    // A layer outside the user's range is hidden, whatever the part. Inside it the work part
    // decides, and without one the layer is selectable.
    return layer < 1 || layer >= LAYER_discarded ? LAYER_HIDDEN : p ? p->ask_layer_state(layer) : LAYER_SELECTABLE;
}
bool LAYER_is_visible_in_work_view(int layer) { return LAYER_ask_state(layer) != LAYER_HIDDEN; }

// ---- life -------------------------------------------------------------------------------------------------------

void RM_set_sleep_state(tag_t t, bool asleep) { write(t, &ENTITY::set_asleep, asleep); }
bool RM_ask_sleep_state(tag_t t) { return ask(t, &ENTITY::is_asleep); }
void ES__geom_set_condemned(tag_t t) { write(t, &ENTITY::set_condemned, true); }
// The call is virtual: a BODY_PIECE answers by whether its body can still be found, not by the
// flag set above.
bool RM_ask_condemned_state(tag_t t) { return ask(t, &ENTITY::is_condemned); }
void RM_replace_object_data(tag_t keep, tag_t donor) {
    ENTITY *k = entity(keep), *d = entity(donor);
    if (!k || !d)
        ERROR_raise(Fault::wrong_argument,
                    "There is no object " + std::to_string(k ? donor : keep) + " to replace or to take data from");
    // Virtual, so that a BREF can also enter its new kernel body in the index.
    k->take_geometry(*d);
}

// ---- names ------------------------------------------------------------------------------------------------------

bool ES_is_entity_named(tag_t t) { return !OM::UserObjectName::Get(t).empty(); }
void ES_edit_att_display_location(tag_t t, const Point3& place) {
    // Writes nothing when the place is already the one given.
    if (ENTITY* e = entity(t); e && ES_ask_att_display_location(t) != place) e->SetNamePlace({place});
}
std::optional<Point3> ES_ask_att_display_location(tag_t t) {
    const ENTITY* e = entity(t);
    // The place is kept as a list, where empty means that none was set.
    return e && !e->GetNamePlace().empty() ? std::optional(e->GetNamePlace()[0]) : std::nullopt;
}
std::optional<std::string> NAME_validate_and_uppercase_name(const std::string& name) {
    // An empty name counts as blank too, since nothing but spaces is found in it.
    const bool blank = name.find_first_not_of(' ') == name.npos;
    // Read as unsigned, because where char is signed the bytes above 127 of UTF-8 text would be
    // negative and pass for control characters.
    const bool control = std::any_of(name.begin(), name.end(), [](unsigned char c) { return c < ' ' || c == 127; });
    if (blank || control || STR_exceeds_limits(name, 512, 128)) return std::nullopt;
    return STR_make_uc(name);
}
