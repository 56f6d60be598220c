// Everything in a part that has an entity type: how it is displayed, what users wrote on it, whether it lives.
#pragma once
#include "host/math/math.h"
#include "host/om/object.h"
#include "host/part/attribute.h"
#include "host/part/layer.h"
#include <optional>
#include <span>
#include <string>
#include <vector>

struct ES_type {
    int type, subtype;
    bool operator==(const ES_type&) const = default;
};
// 2 point, 3 line, 5 arc, 6 conic, 9 spline, 15 group, 25/2 label, 38 design feature, 46 plane, 63/1 part occurrence,
// 64 reference set, 70/0 body, 70/2 face, 70/3 edge, 113 section, 139/3 facet body, 196 datum axis, 197 datum plane,
// 205/0 feature, 221 routing port. A class of another kind takes a free number above 300.

namespace KYR {
class ENTITY : public OM::TaggedObject {
    OM_BEGIN(ENTITY, TaggedObject)
    OM_JOURNAL_CLASS("QVOpen.DisplayableObject")
    OM_MEMBER(1, int, m_layer, base_Layer_AskWork())
    OM_MEMBER(2, int, m_colour, inherited)
    OM_MEMBER(3, int, m_font, inherited)
    OM_MEMBER(4, int, m_width, inherited)
    OM_MEMBER(5, int, m_blank, inherited)
    OM_MEMBER(6, bool, m_asleep)
    OM_MEMBER(7, bool, m_condemned)
    OM_MEMBER(8, std::vector<Attr::Attr>, m_userAttributes)
    OM_MEMBER(9, OM::Owned<OM::SubObject>, m_definition)          // what a smart object follows; null: a plain one
    OM_ATTRIBUTE(10, std::vector<Point3>, NamePlace, m_namePlace) // one, or none: where a window sees fit
    OM_MEMBER(11, bool, m_showsThrough)                           // seen through what lies before it
    OM_PUBLIC
    static constexpr int inherited = -1;

    virtual ES_type entity_type() const = 0;
    virtual bool is_displayable() const { return true; }
    // What it looks like where nothing was written on it itself: a face like its body, an occurrence like its
    // prototype.
    virtual const ENTITY* display_parent() const { return nullptr; }
    // Origin and axes, in the units of the part, of an entity that is a coordinate system.
    virtual std::optional<Matrix4> ask_frame() const { return std::nullopt; }
    // Takes the geometry of an entity of the same class, which dies; keeps tag, name, attributes and looks.
    virtual void take_geometry(ENTITY& donor);

    int ask_layer() const { return display<&ENTITY::m_layer>(1); }
    int ask_colour() const { return display<&ENTITY::m_colour>(1); }
    int ask_font() const { return display<&ENTITY::m_font>(1); }
    int ask_width() const { return display<&ENTITY::m_width>(0); }
    bool is_blanked() const { return display<&ENTITY::m_blank>(0) != 0; }
    bool is_asleep() const { return m_asleep; }
    bool shows_through() const { return m_showsThrough; }
    bool is_condemned() const override { return m_condemned; }
    void set_layer(int v) { change(m_layer, v); }
    void set_colour(int v) { change(m_colour, v); }
    void set_font(int v) { change(m_font, v); }
    void set_width(int v) { change(m_width, v); }
    void set_blanked(bool v) { change(m_blank, int{v}); }
    void set_asleep(bool v) { change(m_asleep, v); }
    void set_shows_through(bool v) { change(m_showsThrough, v); }
    void set_condemned(bool v) { change(m_condemned, v); }

    OM::SubObject* ask_definition() const { return m_definition; }
    void set_definition(OM::SubObject* d) { set(m_definition, OM::Owned<OM::SubObject>(d)); }
    int rebuild() override { return m_definition ? m_definition->rebuild() : 0; }
    std::uint64_t time_stamp() const override { return m_definition ? m_definition->time_stamp() : 0; }

    const std::vector<Attr::Attr>& user_attributes() const { return m_userAttributes; }
    std::vector<Attr::Attr>& edit_user_attributes() { // KYR::Attr::SetUserAttribute also tells everybody
        log();
        return m_userAttributes;
    }

  protected:
    void inherit_display() { m_layer = inherited; }

  private:
    template <auto M> int display(int otherwise) const {
        for (const ENTITY* e = this; e; e = e->display_parent())
            if (e->*M != inherited) return e->*M;
        return otherwise;
    }
    template <class T> void change(T& member, T v) {
        if (member != v) set(member, v);
    }
};
} // namespace KYR

ES_type RM_ask_entity_type_and_subtype(tag_t); // of an occurrence: that of its prototype; {0, 0} for no entity
int RM_ask_entity_type(tag_t);
int es0017(tag_t); // 0 point, 1 curve, 4 solid body, 5 edge, -1 else
inline constexpr int RM_alive = 3;
int RM_ask_entity_state(tag_t); // RM_alive, or 0
inline bool RM_ask_alive_state(tag_t t) { return RM_ask_entity_state(t) == RM_alive; }
// In the order of creation; subtype -1 takes all. Type 63 gives the components of all levels.
std::vector<tag_t> ES_cycle_entities_by_type(tag_t part, int type, int subtype = -1);
// Entities of the part, and behind them the occurrences of such entities in all its components.
std::vector<tag_t> ES_cycle_entities_by_subtype(tag_t part, int type, int subtype);

void ES_write_color(tag_t, int); // palette 1..216, else 201
int ES_ask_entity_color(tag_t);
void ES_write_font(tag_t, int);
int ES_ask_line_font(tag_t);
void ES_write_width(tag_t, int);
int ES_ask_line_width(tag_t);
void ES_set_layer(tag_t, int); // 1..258, else 201
inline void ES_layer_move_entity(tag_t t, int layer) { ES_set_layer(t, layer); }
int ES_ask_entity_layer(tag_t);
void ES_write_blank_status(tag_t, int blanked);
bool ES_is_blanked(tag_t);
void DSS_ATTR_set_show_through(std::span<const tag_t>, bool on); // they are seen through what lies before them
bool DSS_ATTR_ask_show_through(tag_t);
bool RM_is_entity_displayable(tag_t); // has a place on the screen, and is not blanked, asleep or on a hidden layer

void RM_set_sleep_state(tag_t, bool); // asleep: neither displayed nor selectable, but alive
bool RM_ask_sleep_state(tag_t);
void ES__geom_set_condemned(tag_t); // dies with the next update unless something refers to it
bool RM_ask_condemned_state(tag_t);
void RM_replace_object_data(tag_t keep, tag_t donor);

namespace KYR::Attr {
namespace UserName = OM::UserObjectName;
}
bool ES_is_entity_named(tag_t);
inline void ES_remove_entity_name(tag_t t) { KYR::OM::UserObjectName::Set(t, {}); }
void ES_edit_att_display_location(tag_t, const Point3&); // where its name is shown, in units of its part
std::optional<Point3> ES_ask_att_display_location(tag_t);
std::optional<std::string> NAME_validate_and_uppercase_name(const std::string&); // empty: not valid
