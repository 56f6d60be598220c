// Places, expressions and points as the work part has them.
#include "weld/kinds/mark/in_part.h"
#include "host/feature/links.h"
#include "host/feature/smart.h"
#include "weld/base/commit/placement.h"
#include "weld/base/feature/links.h"
#include "weld/base/terms/design_mode.h"
#include "weld/kinds/mark/location.h"
#include "weld/kinds/point/queries.h"

namespace KYR::Weld {
// Carries places, formulas and geometry into the work part. Coordinates are read from the
// prototype of a point and then moved by its way to the work part, so a place is comparable
// whichever part the point comes from. LocalPoint copies only what lies outside the work context,
// while the plane and symbol functions make a copy each time; those copies go through Hidden.
Point3 PlaceOf(tag_t point) {
    return Math::apply(WayToWork(point), ES_ask_coordinates_of_point(DIEDES_UTILS_OCC_ask_prototype_of_tag(point)));
}
std::vector<Point3> PlacesOf(std::span<FEATURE_RECORD* const> marks) {
    std::vector<Point3> places;
    for (const FEATURE_RECORD* f : marks) {
        const tag_t point = parms_of<JointmarkElementParms>(f)->GetPoint();
        // A mark without a point still gets an entry, the origin, so that places and marks keep
        // the same index.
        places.push_back(point ? PlaceOf(point) : Point3{});
    }
    return places;
}

EXP_expression* ExpressionLike(const EXP_expression& e, EXP_expression* old, double scale) {
    // The scale counts only where the value alone is taken: 10 at a scale of 2 becomes 20. A
    // formula that is copied stays as it is written.
    const bool value_only = !IsAtHome(e.ask_tag());
    const std::string formula = value_only ? EXP_format_value(e.ask_value() * scale) : e.ask_rhs();
    if (old && old->ask_unit() == e.ask_unit()) {
        if (old->ask_rhs() != formula) EXP_edit_exp(*old, formula);
        return old;
    }
    UPDATE_log_object_to_delete(OM_ask_object_tag(old));
    return EXP_create_sys_exp_with_units_all_errors(formula, e.ask_unit());
}

tag_t Hidden(tag_t made) {
    WELD_put_objs_in_const_layer2({&made, 1});
    ES__geom_set_condemned(made);
    return made;
}
tag_t LocalPoint(tag_t point, FEATURE_RECORD* user) {
    const tag_t prototype = DIEDES_UTILS_OCC_ask_prototype_of_tag(point);
    const std::optional<tag_t> component = IP_is_object_not_in_work_context(point);
    if (!component) return prototype;
    const tag_t way = WayFrom(*component);
    if (!CpdIsEnableStandaloneDfInWeld() || !MOD_UI_ask_frec_of_disp_entity(prototype))
        return Hidden(POINT_create_extract(0, prototype, way));

    // Between the parts of a collaborative design it takes a link feature.
    auto* link = OM::create<EXTRACT_point_parms>(PartAtWork());
    link->SetSources({&prototype, 1}, way);
    // The link is made first, then ordered before its user and placed; its result is blanked last.
    FEATURE_RECORD* const made = &FREC_create(*link);
    if (user) OrderLinks({&made, 1}, *user);
    PlaceLinks({&made, 1});
    ES_write_blank_status(link->AskResults().at(0), true);
    return link->AskResults().at(0);
}
tag_t CopyOfPlane(tag_t plane, const Matrix4& way) {
    if (!OM::find(plane)) return 0;
    const PlaneData data = ES_ask_plane_data(plane);
    auto* copy = OM::create<PLANE>(PartAtWork());
    copy->SetOrigin(Math::apply(way, data.origin));
    copy->SetDirection(MTX3_init_z(Math::apply(way, data.normal)).z);
    return Hidden(copy->ask_tag());
}
// Default place and axes leave the copy where the definition lies, about the origin.
tag_t CopyOfSymbol(tag_t curve) { return OM::find_as<CURVE>(curve) ? Hidden(PlacedSymbol(curve, {}, {})) : 0; }
SC_section* SectionOf(tag_span curves) {
    if (curves.empty()) return nullptr;
    SC_section* section = SC_sectionFactory::object(PartAtWork());
    section->AddRule(SC_curve_rule(curves));
    return section;
}
} // namespace KYR::Weld
