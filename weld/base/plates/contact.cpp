// The tests that a pair of faces has to pass, the cheap ones first.
#include "weld/base/plates/contact.h"
#include "host/kernel/measure.h"
#include <algorithm>

namespace KYR::Weld {
static bool normals_agree(const Vector3& a, const Vector3& b, const ContactTest& test) {
    const double alike = dot(a, b);
    const double agreement = test.facing == Facing::alike     ? alike
                             : test.facing == Facing::against ? -alike
                                                              : std::abs(alike);
    return 1 - agreement <= std::sin(test.angle * degrees) / 3;
}

// Faces that lie side by side are nearest along themselves, not across a gap.
static bool lie_across(const BV_range_r& r, const Vector3& a, const Vector3& b, const ContactTest& test) {
    Vector3 way = r.b.point - r.a.point;
    if (VEC3_unitize(way) <= BV_SESSION_ask_precision()) return true;
    return 1 - std::max(std::abs(dot(way, a)), std::abs(dot(way, b))) <= std::sin(test.angle * degrees);
}

// Whether the faces share an area at this place of the first one: a small circle round it, laid on that face, has a
// stretch that lies above the other one. Where they share a border only, the circle has single points there.
static bool overlap_at(const ShownFace& searched, const PointNormal& at, const ShownFace& other) {
    constexpr double radius = 0.001;
    constexpr int places = 72, stride = 19; // about a quarter turn at a time, and so to each place once
    const Matrix3 axes = MTX3_init_z(at.normal);
    const auto above_both = [&](int i) {
        const double angle = 360 * degrees * i / places;
        const Point3 p = at.point + (axes.x * std::cos(angle) + axes.y * std::sin(angle)) * radius;
        const auto foot = searched.Nearest(p, above_face);
        return foot && other.Pierce(foot->point, at.normal);
    };
    for (int i = 0; i < places; ++i)
        if (above_both(i * stride) && above_both(i * stride + 1)) return true;
    return false;
}

std::optional<Contact> ContactBetween(const ShownFace& searched, const ShownFace& candidate, const ContactTest& test) {
    const bool flat = searched.FlatNormal() && candidate.FlatNormal();
    if (flat && !normals_agree(*searched.FlatNormal(), *candidate.FlatNormal(), test)) return std::nullopt;
    if (searched.IsCylindrical() && !candidate.IsCylindrical()) return std::nullopt;
    const BV_range_r r = searched.GapTo(candidate, test.reach);
    if (!r) return std::nullopt;

    const Vector3 own = BVP_FACE_evaluate_normal(searched.Entity(), r.a.point),
                  theirs = BVP_FACE_evaluate_normal(candidate.Entity(), r.b.point);
    if (!normals_agree(own, theirs, test)) return std::nullopt;

    const Contact contact{r.distance, std::abs(dot(own, theirs)) >= std::cos(5 * degrees)};
    const bool on_border = BV_ENTITY_ask_class(r.b.sub) != BV_CLASS::face;
    const auto below_weld = [&](const Point3& p) { return candidate.Pierce(p, theirs).has_value(); };
    if (lie_across(r, own, theirs, test) && (!on_border || overlap_at(searched, {r.a.point, own}, candidate)) &&
        (test.course.empty() || std::ranges::any_of(test.course, below_weld)))
        return contact;
    // Bent faces can be nearest at a border and lie on each other elsewhere.
    if (!flat && on_border && overlap_at(searched, searched.Inside(), candidate)) return contact;
    return std::nullopt;
}
} // namespace KYR::Weld
