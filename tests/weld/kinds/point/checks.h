// What the tests of weld points look at.
#pragma once
#include "host/feature/bref.h"
#include "host/feature/smart.h"
#include "host/om/undo.h"
#include "spots.h"
#include "tests/shapes/shapes.h"
#include <gtest/gtest.h>

namespace spots {
using namespace KYR;
using namespace KYR::Weld;

inline WeldPtParms& parms(const FEATURE_RECORD& f) { return *WELDPT_get_weldpt_parms(&f); }
inline Point3 position(const FEATURE_RECORD& f) { return ES_ask_coordinates_of_point(parms(f).AskPoint()); }
inline Matrix3 axes(const FEATURE_RECORD& f) { return ES_ask_matrix_values_of_entity(parms(f).GetCsys()); }
inline BV_ENTITY_t solid(const FEATURE_RECORD& f) { return PX_ask_ptag_of_ky_eid(FREC_ask_body_eid(f)); }
inline Attr::Value value(tag_t t, const char* title) {
    const auto a = Attr::GetUserAttribute(t, title);
    return a ? a->value : Attr::Value{};
}
inline std::vector<int> diagnostics(const FEATURE_RECORD& f) {
    std::vector<int> codes;
    for (const FREC_diagnostic& d : f.AskDiagnostics()) codes.push_back(d.code);
    return codes;
}
inline Record with_sphere(double radius = 3) {
    Record d;
    d.display_type = Record::Display::SolidSphere;
    d.radius = radius;
    return d;
}
inline Formula formula(double v) { return {nullptr, EXP_format_value(v), v}; }

template <class P> testing::AssertionResult is_at(const P& p, const P& where, double tol = 1e-6) {
    if (length(p - where) <= tol) return testing::AssertionSuccess();
    return testing::AssertionFailure() << "it is (" << p.x << ", " << p.y << ", " << p.z << ")";
}
// Its point, its coordinate system, its attributes and, as far as it has one, its body.
inline void expect_spot_at(const FEATURE_RECORD& f, const Point3& where) {
    EXPECT_TRUE(is_at(position(f), where));
    EXPECT_TRUE(is_at(ES_ask_csys_origin(parms(f).GetCsys()), where));
    const auto real = [&](const char* title) { return std::get<double>(value(f.ask_tag(), title)); };
    EXPECT_TRUE(is_at(Point3{real("X_Pos"), real("Y_Pos"), real("Z_Pos")}, where));
    if (FREC_ask_body_eid(f)) { EXPECT_TRUE(is_at(BV_TOPOL_eval_mass_props(solid(f)).centre * 1e3, where)); }
}
inline void replace_body(tag_t body, BV_ENTITY_t by) {
    auto& old = *OM::find_as<BREF>(DIEDES_UTILS_OCC_ask_prototype_of_tag(body));
    BREF_replace_body(old, BREF::create(old.ask_part(), by));
    UPDATE_do_update();
}
inline void remove(tag_t object) {
    UPDATE_log_object_to_delete(object);
    UPDATE_do_update();
}
} // namespace spots
