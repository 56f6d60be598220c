// What the tests of marks look at.
#pragma once
#include "host/system/defaults.h"
#include "marks.h"
#include "tests/weld/kinds/point/checks.h"
#include "weld/kinds/mark/queries.h"
#include <map>

namespace marks {
using spots::diagnostics;
using spots::is_at;
using spots::value;
using Features = std::vector<FEATURE_RECORD*>;

// The feature must carry WeldParms, because the pointer from parms_of is used without a test.
inline Point3 place(const FEATURE_RECORD& f) {
    return ES_ask_coordinates_of_point(parms_of<WeldParms>(&f)->AskPoint());
}
inline Matrix3 frame(const FEATURE_RECORD& f) { return ES_ask_matrix_values_of_entity(element(f).GetCsys()); }
// The modeller works in metres, so 1e9 turns cubic metres into cubic millimetres, whatever the
// units of the part.
inline double volume(const FEATURE_RECORD& f) { return BV_TOPOL_eval_mass_props(spots::solid(f)).amount * 1e9; }
inline Features points_of(FEATURE_RECORD& set) { return WELDPT_get_WeldFsetParms_children(&set).points; }
inline bool is_shown(tag_t t) { return RM_is_entity_displayable(t); }

template <class P> Features features_of(tag_t part) {
    Features all = FREC_ask_all_frecs_of_part(part);
    std::erase_if(all, [](const FEATURE_RECORD* f) { return !parms_of<P>(f); });
    return all;
}
// How many objects of each class the part holds, beside faces and edges that were merely looked at.
inline std::map<std::string, int> census(tag_t part) {
    std::map<std::string, int> count;
    // Owned, transient and body-piece objects are left out, so two counts compare equal only when
    // each remaining class has as many objects as before.
    for (const OM::Object* o : OM::objects_of(part, OM::Object::ThisClass()))
        if (!o->ask_class().is_transient() && !dynamic_cast<const BODY_PIECE*>(o) && !o->ask_owner())
            ++count[o->ask_class().name];
    return count;
}

// Point, coordinate system, position attributes and solid must all agree on one place. A failed
// ASSERT leaves only this function, and the calling test goes on.
inline void expect_mark_at(const FEATURE_RECORD& f, const Point3& where) {
    ASSERT_TRUE(JointmarkElementParms::IsJointmarkElement(&f));
    EXPECT_TRUE(is_at(place(f), where));
    EXPECT_TRUE(is_at(ES_ask_csys_origin(element(f).GetCsys()), where));
    const auto real = [&](const char* title) { return std::get<double>(value(f.ask_tag(), title)); };
    EXPECT_TRUE(is_at(Point3{real("X_Pos"), real("Y_Pos"), real("Z_Pos")}, where));
    if (FREC_ask_body_eid(f)) { EXPECT_TRUE(is_at(BV_TOPOL_eval_mass_props(spots::solid(f)).centre * 1e3, where)); }
}

// Moves a sheet of the stack, from where it was made.
inline void move_sheet(Stack& stack, std::size_t i, const Vector3& by) {
    // The shift counts from the original place, not from the last one: {5, 45, 7} followed by {55,
    // 45, 7} ends at 55, and {} puts the sheet back.
    const Point3 corner = Point3{0, 0, -spots::thickness * static_cast<double>(i)} + by;
    if (!stack.sheets[i].component) return spots::replace_body(stack.sheets[i].body, spots::sheet_solid(corner));
    OCC_move_component(stack.sheets[i].component, get_translation_matrix(corner.x, corner.y, corner.z));
    UPDATE_do_update();
}

class SiteDefault { // a customer default, for as long as this lives
  public:
    // The old value is read through m_key, since key has already been moved from. This needs m_key
    // to be declared before m_was.
    SiteDefault(std::string key, const std::string& now) : m_key(std::move(key)), m_was(PMAN_ask_string(m_key)) {
        PMAN_set(m_key, now);
    }
    ~SiteDefault() { PMAN_set(m_key, m_was); }

  private:
    std::string m_key, m_was;
};
} // namespace marks
