// Profiles from numbers and from sketches, and their body.
#include "weld/kinds/bead/profile.h"
#include "host/feature/sketch.h"
#include "host/kernel/measure.h"
#include "host/part/xform.h"
#include "weld/base/geometry/curve_queries.h"
#include "weld/kinds/bead/faults.h"
#include <fmt/format.h>
#include <numbers>

namespace KYR::Weld::Bead {
namespace {
// Makes the cross-sections of a bead and draws them into a body. StandardProfile builds a shape
// from numbers around the origin. SketchedProfile takes the curves of a picked sketch into the
// same plane, by the frame from FrameOfSketch or, if a station of the path is given, by the one
// that across_path sets up there. FILLWELD_create_bead_body takes finished profiles and lofts them
// along the path, and sweeps them if the loft raises.
ScratchCurves polygon(const std::vector<Point3>& corners) {
    ScratchCurves sides;
    for (std::size_t i = 0; i < corners.size(); ++i)
        sides.push_back(ScratchLine(corners[i], corners[(i + 1) % corners.size()]));
    return sides;
}

struct PickedSketch {
    FEATURE_RECORD* feature = nullptr;
    tag_t xform = 0;
};
// The first picked curve that belongs to a sketch decides, and its xform comes along, because it
// tells where that sketch is placed. A null feature means that there is none.
PickedSketch sketch_of(const SC_section* section) {
    if (section)
        for (const auto& [curve, xform] : section->AskEntities())
            if (FEATURE_RECORD* f = MOD_UI_ask_frec_of_disp_entity(curve); SKET_is_a_sketch_frec(f)) return {f, xform};
    return {};
}

// The frame that the profile will have at this place of the path.
PointAndFrame across_path(const PointAndFrame& sketch, const PathStation& at, bool reverse, const PART_scale& scale) {
    constexpr double tilt = 0.5, shift = 0.035; // DEGREES and millimetres
    // With up along y and the tangent along z, x comes out as (1, 0, 0) and the z below as the
    // tangent. Reversed, both point the other way. A tangent parallel to up gives no x, which
    // raises.
    Vector3 x = reverse ? cross(at.tangent, at.up) : cross(at.up, at.tangent);
    if (VEC3_unitize(x) <= EQ_ask_length_tolerance())
        ERROR_raise(Fault::sketch_off_the_path, "Derived x or y reference axis is zero vector.");
    const Vector3 z = cross(x, at.up);
    if (DFM_abs_angle_between_vecs(z, sketch.axes.z) > tilt)
        ERROR_raise(Fault::sketch_off_the_path, "Sketch on path plane is not parallel to bead centerline path.");
    // Only the distance along the path counts. An origin that lies aside within the plane passes,
    // and the frame is set on the point of the path instead.
    if (std::abs(dot(sketch.point - at.point, z)) > scale.mm(shift))
        ERROR_raise(Fault::sketch_off_the_path, "Sketch on path is does not project to the bead centerline.");
    return {at.point, {x, at.up, z}};
}
} // namespace

ScratchCurves StandardProfile(Shape shape, const Size& size, double tol) {
    const auto checked = [tol](double value, const char* name) {
        // Written as a negated comparison so that a value that is not a number fails as well;
        // infinity is left to isfinite.
        if (!(value > tol) || !std::isfinite(value))
            ERROR_raise(Fault::bad_profile, fmt::format("A bead cannot have a {} of {:g}", name, value));
        return value;
    };
    ScratchCurves curves;
    switch (shape) {
    case Shape::Ellipse: {
        const double a = checked(size.semi_major, "semi-major axis"), b = checked(size.semi_minor, "semi-minor axis");
        curves.push_back(ScratchLine({-a, 0, 0}, {a, 0, 0}));
        // The outline is a chord and an arc over it: axes of 5 and 3 put the arc through (5, 0),
        // (0, 3) and (-5, 0).
        curves.emplace_back(OPTCRV_create_arc_thru_3points({a, 0, 0}, {0, b, 0}, {-a, 0, 0}));
        break;
    }
    case Shape::Tube:
        // A full circle around the path, so half of it lies below the origin.
        curves.emplace_back(
            ES_create_arc({{}, {}, checked(size.tube_diameter, "diameter") / 2, 0, 2 * std::numbers::pi}));
        break;
    case Shape::Triangle: {
        const bool by_throat = size.triangle_method == TriangleMethod::ThroatThickness;
        // The throat is the height of the right-angled triangle over its longest side, so a throat
        // of 10 needs legs of 14.14. Base and height are then equal, and the numbers given for
        // them are not read.
        const double base =
            by_throat ? checked(size.throat, "throat") * std::numbers::sqrt2 : checked(size.triangle_base, "base");
        const double height = by_throat ? base : checked(size.triangle_height, "height");
        return polygon(
            {{size.triangle_type == TriangleType::TwoSided ? -base : 0, 0, 0}, {base, 0, 0}, {0, height, 0}});
    }
    case Shape::Rectangle: {
        // Only the base is halved: the rectangle is centred on the path but stands on y = 0.
        const double w = checked(size.rectangle_base, "base") / 2, h = checked(size.rectangle_height, "height");
        return polygon({{-w, 0, 0}, {w, 0, 0}, {w, h, 0}, {-w, h, 0}});
    }
    case Shape::Sketch:
        break;
    }
    return curves;
}

std::optional<PointAndFrame> FrameOfSketch(const SC_section* section) {
    const auto [sketch, xform] = sketch_of(section);
    if (!sketch) return {};
    const auto [origin, axes] = SKET_ask_sketch_matrix(*sketch);
    const Matrix4 place = XFORM_ask_xform(xform);
    PointAndFrame frame{apply(place, origin), {apply(place, axes.x), apply(place, axes.y), apply(place, axes.z)}};
    // The axes went through the xform one by one; this makes them unit vectors at right angles
    // again, whatever scale it holds.
    MTX3_ortho_normalize(frame.axes);
    return frame;
}

ScratchCurves SketchedProfile(const SC_section* section, const std::optional<PathStation>& on_path, bool reverse) {
    std::optional<PointAndFrame> frame = FrameOfSketch(section);
    if (!frame) return {};
    if (on_path) frame = across_path(*frame, *on_path, reverse, scale_of(section->ask_part()));
    const Matrix4 into_plane = MTX4_csys_to_csys(frame->point, frame->axes.x, frame->axes.y, {}, {1, 0, 0}, {0, 1, 0});
    ScratchCurves curves;
    for (const auto& [curve, xform] : section->AskEntities()) {
        // The xform of the curve is applied first and puts it where the section sees it;
        // into_plane then moves it to the origin.
        const PlacedCurve placed{curve, false, concat_matrices(into_plane, XFORM_ask_xform(xform))};
        const CurveEvaluator course({&placed, 1}, section->ask_part());
        const OwnedList pieces(course.curves(course.first(), course.last()));
        for (const BV_ENTITY_t piece : pieces.get()) curves.emplace_back(kfp_bv_edge(piece));
    }
    return curves;
}
} // namespace KYR::Weld::Bead

FEATURE_RECORD* FILLWELD_ask_section_sketch_frec(const SC_section* section) {
    return KYR::Weld::Bead::sketch_of(section).feature;
}

KYR::Weld::Owned FILLWELD_create_bead_body(KYR::Weld::PathBodyInput in) {
    using KYR::Weld::PathBodyInput;
    if (const auto sizes = in.profiles; sizes.size() > 2) { // the body takes them in pairs
        in.profiles.clear();
        // Sizes A, B, C become A, B, B, C, so that each piece starts with the profile on which the
        // one before it ended. `sizes` is a copy and outlives the clear.
        for (std::size_t i = 1; i < sizes.size(); ++i) in.profiles.insert(in.profiles.end(), {sizes[i - 1], sizes[i]});
    }
    try {
        in.method = PathBodyInput::loft;
        return FILLWELD_create_path_body(in).body;
    } catch (const KYR::Error::Exception&) {
        // Tried only after the loft has raised. If the sweep raises too, that fault goes on to the
        // caller.
        in.method = PathBodyInput::sweep;
        KYR::Weld::Owned body = FILLWELD_create_path_body(in).body;
        if (!BV_BODY_check(body, 1).empty()) // a sweep takes any bend, however tight
            ERROR_raise(Fault::bad_profile, "The bead runs into itself: its path bends too tightly for its size");
        return body;
    }
}
