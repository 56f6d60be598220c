// The weld point with a body: a sphere, a cylinder, a cone down to the next sheet, a datum's pin or a measurement's
// arrow.
#include "host/feature/bref.h"
#include "host/kernel/measure.h"
#include "host/kernel/modify.h"
#include "host/kernel/outlined_solid.h"
#include "host/ui/display.h"
#include "weld/base/feature/attributes.h"
#include "weld/base/geometry/display_solid.h"
#include "weld/kinds/point/faults.h"
#include "weld/kinds/point/feature.h"
#include "weld/kinds/point/queries.h"
#include <numbers>

// Builds the solid shown at a weld point and keeps its attributes and name in step with the
// feature. appl_create_body first passes the record to the inner weld point parameters, then gives
// the record and the point to Solid, which picks a form from the display type and kind and returns
// a kernel body or null. appl_post_update works on the finished body, replacing its user
// attributes and moving its name. Creation needs weldptparms, which populate_parms supplies when
// it is missing. Sizes in the record are in units of the part; kernel calls made directly here
// take them multiplied by scale.
OM_REGISTER(KYR::WeldPtBCParms, 8000, KYR::OM::parameters, "KYR::WELD", 5, "WeldPtBCParms")

using namespace KYR;
using namespace KYR::Weld;
using Record = WELDPT_appl_data_s;

namespace {
enum class Form { none, sphere, cylinder, cone, pin, arrow };
// An explicit display type decides alone; the kind counts for SolidDefault only. Display types not
// listed give none, for which make() returns a null body without raising a fault.
Form form_of(const Record& d) {
    switch (d.display_type) {
    case Record::Display::SolidSphere:
        return Form::sphere;
    case Record::Display::SolidCylinder:
        return Form::cylinder;
    case Record::Display::SolidCone:
        return Form::cone;
    case Record::Display::SolidDefault:
        return AskFamily(d.weld_type) == Family::measurement ? Form::arrow
               : d.weld_type == Kind::datum_pin              ? Form::pin
                                                             : Form::sphere;
    default:
        return Form::none;
    }
}

constexpr double arrow_head = 4; // times the width of the shaft

class Solid {
  public:
    // Without a coordinate system a default Matrix3 stands in for the frame. Opposite turns the
    // axis alone and leaves the frame as it is, so code that needs a right-handed set has to build
    // it from axis and not from frame.z.
    Solid(const Record& record, const Point3& at)
        : d(record), scale(scale_of(d.frec->ask_part()).to_kernel), point(at),
          frame(d.csys ? ES_ask_matrix_values_of_entity(d.csys) : Matrix3{}),
          axis(d.creation_direction == Record::Side::Opposite ? -frame.z : frame.z) {}

    BV_ENTITY_t make() const {
        switch (form_of(d)) {
        case Form::sphere:
            demand({d.radius}, Fault::bad_sphere);
            return CreateDisplaySolid(*d.frec, {SolidShape::sphere, d.radius}, point, axis);
        case Form::cylinder:
            return cylinder();
        case Form::cone:
            demand({d.radius}, Fault::bad_cone);
            // The 0 is the height above the point, so the whole cone lies below it, on the far
            // side from axis.
            return CreateDisplaySolid(*d.frec, {SolidShape::cone, d.radius, 0, depth_of_next_sheet()}, point, axis);
        case Form::pin:
            return pin();
        case Form::arrow:
            return arrow();
        default:
            return BV_ENTITY_null;
        }
    }
    Point3 place_of_name() const { // on its top
        // Works in units of the part, unscaled, because the result goes to a display call and not
        // to the kernel. An arrow with width 2 and height 10 gives 4 * 2 + 10 = 18 along the axis.
        // A cone keeps its name at the point itself.
        const Form form = form_of(d);
        return point + axis * (form == Form::sphere                          ? d.radius
                               : form == Form::cylinder || form == Form::pin ? d.height_above
                               : form == Form::arrow ? arrow_head * d.default_width + d.default_height
                                                     : 0);
    }

  private:
    void demand(std::initializer_list<double> sizes, int code) const {
        // Sizes are compared in kernel units. The test is written as "not greater", so NaN is
        // refused along with zero, negative and tiny values.
        for (const double size : sizes)
            if (!(size * scale > EQ_ask_length_tolerance())) ERROR_raise(code);
    }
    BV_ENTITY_t cylinder() const {
        demand({d.radius, d.total_height}, Fault::bad_cylinder);
        const double below = d.total_height - d.height_above;
        return CreateDisplaySolid(*d.frec, {SolidShape::cylinder, d.radius, d.height_above, below}, point, axis);
    }

    // Without one below the point the cone is as high as wide.
    double depth_of_next_sheet() const {
        // With two or more face sets the second one is searched, otherwise the only one. Several
        // faces can belong to one body, so each body is collected once.
        const auto& sets = d.face_set_info.face_sets;
        BV_list bodies;
        if (!sets.empty())
            for (const tag_t face : sets[sets.size() > 1 ? 1 : 0].faces)
                if (const BV_ENTITY_t body = BV_FACE_ask_body(PX_ask_ptag_of_ky_eid(face));
                    !std::ranges::count(bodies, body))
                    bodies.push_back(body);
        // The ray runs in kernel units against the axis. Hits within the length tolerance are
        // skipped, because they belong to a sheet that the point itself lies on. The distance is
        // divided by scale on return, as the caller expects units of the part.
        if (!bodies.empty())
            for (const BV_pick& hit : BV_BODY_pick_faces(bodies, point * scale, -axis))
                if (hit.t > EQ_ask_length_tolerance())
                    return hit.t < BV_SESSION_ask_precision() ? 2 * d.radius : hit.t / scale;
        return 2 * d.radius;
    }

    // A pin that holds one direction only is flat on the two other sides.
    BV_ENTITY_t pin() const {
        using Axis = Record::Axis;
        // cylinder() checks the radius and total height but not the part above the point, which a
        // pin needs as well.
        demand({d.height_above}, Fault::bad_cylinder);
        const BV_ENTITY_t round = cylinder();
        const Axis held = d.datum_first_ref_direction;
        // The pin stays round when it has no major direction, no coordinate system to orient the
        // flats, or when both reference directions are set and it therefore holds two ways.
        if (d.datum_major_direction == Axis::Invalid || !d.csys ||
            (held != Axis::Invalid && d.datum_second_ref_direction != Axis::Invalid))
            return round;
        const auto along_held = [held](const Vector3& v) {
            return std::abs(held == Axis::X ? v.x : held == Axis::Y ? v.y : held == Axis::Z ? v.z : 0);
        };
        // Picks the frame direction that is less aligned with the held one, since the flats belong
        // on the sides that do not hold. If X is held and frame.x points along X, across becomes
        // frame.y. A tie also goes to frame.y.
        const Vector3 across =
            along_held(frame.y) > along_held(frame.x) + EQ_ask_length_tolerance() ? frame.x : frame.y;
        const double r = d.radius * scale;
        // The lower end of the pin: with a total height of 10 and 4 above the point, it lies 6
        // below.
        const Point3 base = (point - axis * (d.total_height - d.height_above)) * scale;
        BV_list flats;
        // Each block is r thick and centred on the rim, so it reaches from r/2 to 3r/2 and leaves
        // a flat at r/2. The chord there is √3 r wide, and the block twice that. At 1.5 times the
        // total height it also runs past the top, which avoids coincident end faces.
        for (const double side : {r, -r})
            flats.push_back(BV_BODY_create_solid_block(base + across * side, axis, cross(across, axis),
                                                       2 * std::numbers::sqrt3 * r, r, 1.5 * d.total_height * scale));
        return combined(round, flats, BV_subtract, Fault::bad_cylinder);
    }

    // A square shaft with a pyramid on top, whose sides lean by 30°.
    BV_ENTITY_t arrow() const {
        demand({d.default_width, d.default_height}, Fault::measurement_shape_failed);
        const double w = d.default_width * scale, head = arrow_head * w;
        const Point3 foot = point * scale, neck = foot + axis * (d.default_height * scale);
        // y comes from the turned axis and not from frame.y. With the opposite direction frame.y
        // would mirror the corners, and every face loop below would then run the wrong way round.
        const Vector3 x = frame.x, y = cross(axis, x);
        std::vector<Point3> corners;
        const auto add_square = [&](const Point3& middle, double side) {
            for (const auto& [along, across] : {std::pair{-0.5, -0.5}, {0.5, -0.5}, {0.5, 0.5}, {-0.5, 0.5}})
                corners.push_back(middle + x * (along * side) + y * (across * side));
        };
        add_square(foot, w);    // 0 to 3
        add_square(neck, w);    // 4 to 7
        add_square(neck, head); // 8 to 11
        // For a shaft of width 1 the head is 4 wide and 3.46 high. Half the width over the height
        // is 2 / 3.46, the tangent of 30°.
        corners.push_back(neck + axis * (head * std::numbers::sqrt3 / 2));
        // Loops run anticlockwise seen from outside, so neighbouring faces pass a shared edge in
        // opposite directions. The face with two loops is the underside of the head, and its
        // second loop is the hole where the shaft enters. Corner 12 is the tip.
        return BV_BODY_create_solid_polyhedron(corners, {{{0, 4, 7, 3}},
                                                         {{0, 1, 5, 4}},
                                                         {{8, 11, 10, 9}, {4, 5, 6, 7}},
                                                         {{2, 3, 7, 6}},
                                                         {{0, 3, 2, 1}},
                                                         {{1, 2, 6, 5}},
                                                         {{11, 8, 12}},
                                                         {{8, 9, 12}},
                                                         {{10, 11, 12}},
                                                         {{9, 10, 12}}});
    }

    static BV_ENTITY_t combined(BV_ENTITY_t target, BV_span tools, int function, int failure) {
        // An empty result raises the caller's fault; otherwise the first body alone is handed on.
        const BV_list bodies = BV_BODY_boolean_2(target, tools, {function}).bodies;
        if (bodies.empty()) ERROR_raise(failure);
        return bodies[0];
    }

    // A reference, so the record has to outlive the Solid.
    const Record& d;
    const double scale;
    const Point3 point;
    // Has to stay declared before axis: members are initialised in order of declaration, and axis
    // is computed from frame.
    const Matrix3 frame;
    const Vector3 axis;
};
} // namespace

const WeldTraits& WeldPtBCParms::Traits() const {
    static constexpr WeldTraits traits{.className = "KYR::WeldPtBCParms",
                                       .journalName = "",
                                       .genericName = "WELD_CUSTOM",
                                       .namePrefix = "Retained",
                                       .icon = "point",
                                       .kind = Kind::resistance_spot,
                                       .flags =
                                           no_copy | no_rollback | point_attributes | point_locks | lends_attributes,
                                       .typeName = "WELD_PT"};
    return traits;
}

BodyResult WeldPtBCParms::appl_create_body(ApplData& data) {
    if (!weldptparms) return {Fault::wrong_parameters};
    auto& d = static_cast<Record&>(data);
    // Runs before the record and the point are read below, so whatever it changes in them shapes
    // the solid.
    weldptparms->apply_feature(d);
    WELD_put_objs_in_const_layer2(std::array{AskPoint()});
    const BV_ENTITY_t body = Solid(d, ES_ask_coordinates_of_point(AskPoint())).make();
    if (body == BV_ENTITY_null) return {};
    // Faces are numbered upwards from display_solid_label in the order the kernel lists them, and
    // the feature's tag goes with each number.
    int label = display_solid_label;
    for (const BV_ENTITY_t face : BV_BODY_ask_faces(body))
        FREF_set_face_label_of_face(face, {d.frec->ask_tag(), label++});
    return {0, body};
}

int WeldPtBCParms::appl_post_update(FEATURE_RECORD& f) {
    const tag_t body = FREC_ask_body_eid(f);
    if (!body) return 0;
    // Clearing first keeps attributes that the feature has lost from lingering on the body.
    Attr::RemoveUserAttributes(body);
    CopyAttributes(f.ask_tag(), {&body, 1});
    // The record is a local copy that lives through the whole block, as Solid refers to it. The
    // name is placed from the origin of the coordinate system, so without one it stays where it
    // is.
    if (const Record d = WELDPT_read_parms(&f); d.csys && ES_is_entity_named(body)) {
        ES_edit_att_display_location(body, Solid(d, ES_ask_csys_origin(d.csys)).place_of_name());
        DSS_REGEN_regen_object(body);
    }
    return 0;
}

// ---- left to the weld point ---------------------------------------------------------------------------------------

std::unique_ptr<ApplData> WeldPtBCParms::alloc_appl_data(FEATURE_RECORD* f) { return std::make_unique<Record>(f); }
int WeldPtBCParms::populate_parms(FEATURE_RECORD* f, ApplData& d, int mode) {
    // Creates the inner parameters on first use, in the part of this object. appl_create_body
    // returns a fault without them.
    if (!weldptparms) set(weldptparms, OM::Owned<WeldPtParms>(OM::create<WeldPtParms>(ask_part())));
    return weldptparms->populate_parms(f, d, mode);
}
