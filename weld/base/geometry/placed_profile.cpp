// Profiles as kernel curves, and their copies along a path.
#include "weld/base/geometry/placed_profile.h"
#include "host/kernel/modify.h"
#include "host/math/box_tree.h"
#include "host/math/unit.h"
#include "weld/base/geometry/attempt.h"
#include "weld/base/terms/faults.h"

namespace KYR::Weld {
namespace {
// Five points at equal steps of the parameter, not of length. take_profile reads the first and
// last as the ends of the curve, and run_like compares curves point by point.
std::vector<Point3> points_of(BV_ENTITY_t curve) {
    const BV_interval i = BV_CURVE_ask_interval(curve);
    std::vector<Point3> points;
    for (const double s : {0., 0.25, 0.5, 0.75, 1.})
        points.push_back(BV_CURVE_eval_with_tangent(curve, i.low + s * (i.high - i.low)).point);
    return points;
}

[[noreturn]] void no_profile() {
    ERROR_raise(Fault::bad_profile, "Could not process a profile. Possible self-intersection.");
}

// A curve no longer than the session precision is not released into the list, as its two ends
// would fall together in the chaining. The list can come out empty.
OwnedList kernel_curves(tag_span curves) {
    OwnedList found;
    for (const tag_t c : curves)
        if (Owned curve(pxcutc(c));
            BV_CURVE_find_length(curve, BV_CURVE_ask_interval(curve)) > BV_SESSION_ask_precision())
            found.add(curve.release());
    return found;
}

Profile take_profile(const tag_list& curves, double tol) {
    const OwnedList found = kernel_curves(curves);
    std::vector<std::array<Point3, 2>> ends;
    for (const BV_ENTITY_t c : found.get()) ends.push_back({points_of(c).front(), points_of(c).back()});
    // The curves may come in any order and direction, but must form exactly one chain within the
    // tolerance. Two separate loops raise.
    const std::vector<ChainOrder> chains = order_chains(ends, tol);
    if (chains.size() != 1) no_profile();
    Profile profile{{}, false, empty_box};
    for (const ChainLink& link : chains[0]) {
        const BV_ENTITY_t c = found.get()[link.index];
        profile.curves.add(link.reversed ? BV_CURVE_make_curve_reversed(c) : BV_ENTITY_copy(c));
        grow(profile.box, BV_CURVE_find_box(c));
    }
    const BV_list& c = profile.curves.get();
    // A single circle counts as closed too, since its own start and end are compared.
    profile.closed = distance(points_of(c.front()).front(), points_of(c.back()).back()) <= tol;
    return profile;
}

// Without this the body between two profiles would be twisted.
void run_like(const Profile& model, Profile& p) {
    const std::size_t n = p.curves.get().size();
    // Without a partner for each curve nothing can be matched. The profile stays as it is, and
    // alike() later tells the loft.
    if (model.curves.get().size() != n) return;
    std::vector<std::vector<Point3>> wanted, given;
    for (const BV_ENTITY_t c : model.curves.get()) wanted.push_back(points_of(c));
    for (const BV_ENTITY_t c : p.curves.get()) given.push_back(points_of(c));
    // Which given curve stands against the k-th wanted one. With four curves and a shift of 1, k =
    // 0 to 3 gives 1, 2, 3, 0 forwards and 0, 3, 2, 1 backwards.
    const auto partner = [&](std::size_t k, std::size_t shift, bool back) {
        return back ? (n - 1 - k + shift) % n : (k + shift) % n;
    };
    double least = 1e300;
    std::pair<std::size_t, bool> best;
    // A closed profile may begin with any of its curves, so four sides give eight candidates. An
    // open one has fixed ends and can only be turned round.
    for (std::size_t shift = 0; shift < (p.closed ? n : 1); ++shift)
        for (const bool back : {false, true}) {
            double sum = 0;
            for (std::size_t k = 0; k < n; ++k) {
                const std::vector<Point3>& q = given[partner(k, shift, back)];
                for (std::size_t i = 0; i < q.size(); ++i)
                    sum += distance(wanted[k][i], q[back ? q.size() - 1 - i : i]);
            }
            // The margin settles ties: of several equal fits the first one tried stays, and
            // rounding cannot tip the choice.
            if (sum < least - 1e-9) least = sum, best = {shift, back};
        }
    OwnedList ordered;
    for (std::size_t k = 0; k < n; ++k) {
        const BV_ENTITY_t c = p.curves.get()[partner(k, best.first, best.second)];
        ordered.add(best.second ? BV_CURVE_make_curve_reversed(c) : BV_ENTITY_copy(c));
    }
    p.curves = std::move(ordered);
}

// A loft joins the poles of its profiles. An arc that is stretched has others than one that is not; a spline keeps
// them.
void make_splines(Profile& p) {
    OwnedList splines;
    for (const BV_ENTITY_t c : p.curves.get()) splines.add(BV_CURVE_make_bcurve(c, BV_CURVE_ask_interval(c), 1e-9));
    p.curves = std::move(splines);
}

// Slides each point along the way until it lies in the plane of the mitre.
Matrix4 slant(const Vector3& mitre) { // in the frame of the profile
    // A point (x, y, 0) gets the z that makes it square to the mitre, while x and y stay. For a
    // mitre of (1, 0, 1), x = 2 goes to z = -2. The mitre must not have z = 0.
    return {{1, 0, 0, 0, 0, 1, 0, 0, -mitre.x / mitre.z, -mitre.y / mitre.z, 1, 0, 0, 0, 0, 1}};
}
} // namespace

ProfilePlacer::ProfilePlacer(const PathBodyInput& in, const CurveEvaluator& path)
    : m_flip(in.flip), m_tol(in.tol * scale_of(in.path).to_kernel) {
    if (in.profiles.empty()) no_profile();
    for (const PathProfile& p : in.profiles) {
        m_profiles.push_back(take_profile(p.curves, m_tol));
        if (m_profiles.size() > 1) run_like(first(), m_profiles.back());
        if (in.method != PathBodyInput::sweep) make_splines(m_profiles.back());
    }
    // One profile alone, or a single missing arc length, leaves the places empty; size_at then
    // gives the first profile everywhere, at its own size.
    if (in.profiles.size() > 1 &&
        std::ranges::all_of(in.profiles, [](const auto& p) { return p.arc_length.has_value(); }))
        for (const PathProfile& p : in.profiles)
            m_places.push_back(path.parameter_at(*p.arc_length * scale_of(in.path).to_kernel));
}

bool ProfilePlacer::alike() const {
    return std::ranges::all_of(m_profiles,
                               [&](const Profile& p) { return p.curves.get().size() == first().curves.get().size(); });
}

// Take one pair with places 0 and 10 and widths 4 and 6. At t = 5 the first profile comes back
// with x = (6 / 4 - 1) * 0.5 + 1 = 1.25, so 5 wide. From t = 10 on the second stands at its own
// size.
ProfilePlacer::Size ProfilePlacer::size_at(double t) const {
    std::size_t own = 0;
    double x = 1, y = 1;
    for (std::size_t k = 0; k + 1 < m_places.size(); k += 2) {
        const double from = m_places[k], to = m_places[k + 1];
        if (from >= to) continue;
        if (t >= to)
            own = k + 1;
        else if (t > from) {
            const double share = (t - from) / (to - from);
            // A profile without extent in one direction, such as a straight line, keeps the factor
            // 1 there instead of dividing by nothing.
            const auto grown = [&](double a, double b) { return a > m_tol ? (b / a - 1) * share + 1 : 1; };
            x = grown(m_profiles[own].width(), m_profiles[k + 1].width());
            y = grown(m_profiles[own].height(), m_profiles[k + 1].height());
        }
    }
    return {m_profiles[own], x, y};
}

ProfileReach ProfilePlacer::reach(const PlacedStation& at) const {
    const auto [profile, x, y] = size_at(at.t);
    const auto& [lo, hi] = profile.box;
    const Vector3 side =
        unit(m_flip ? cross(at.tangent, at.up) : cross(at.up, at.tangent)); // a path that climbs is not square to `up`
    ProfileReach reach{side, lo.x * x, hi.x * x, lo.y * y, hi.y * y};
    if (at.axis.x != 0) (at.axis.x > 0 ? reach.right : reach.left) = at.axis.x;
    if (at.axis.y != 0) (at.axis.y > 0 ? reach.high : reach.low) = at.axis.y;
    return reach;
}

PlacedProfile ProfilePlacer::place(const PlacedStation& at) const {
    auto [profile, x, y] = size_at(at.t);
    const ProfileReach r = reach(at);
    const Matrix4 frame = MTX4_csys_to_csys({}, {1, 0, 0}, {0, 1, 0}, at.point, r.side, at.up);
    const Matrix4 stand = at.mitre ? concat_matrices(frame, slant(apply(inverse(frame), *at.mitre))) : frame;
    // The factor is taken anew so that the box fills the shortened reach. A box from -2 to 3 that
    // is to end at 2.5 gives 4.5 / 5 = 0.9, and `aside` = -0.2 puts the left end back at -2.
    // Without an axis both shifts are 0.
    if (at.axis.x != 0) x = (r.right - r.left) / profile.width();
    if (at.axis.y != 0) y = (r.high - r.low) / profile.height();
    const double aside = r.left - profile.box.lo.x * x, above = r.low - profile.box.lo.y * y;
    // The profile is flat: z may grow as x does, so that arcs stay arcs where both grow alike.
    const Matrix4 size{{x, 0, 0, aside, 0, y, 0, above, 0, 0, x, 0, 0, 0, 0, 1}};
    // Size comes first, then slant, then frame: the slant reckons z from an x and y that already
    // have their final size.
    const Owned move(BV_TRANSF_create(concat_matrices(stand, size)));
    return {at, OwnedList(BV_GEOM_transform(profile.curves, move, true))};
}
} // namespace KYR::Weld

KYR::Weld::Owned FILLWELD_make_profile_wire(tag_span curves) {
    using namespace KYR::Weld;
    const OwnedList found = kernel_curves(curves);
    return found.get().empty() ? Owned() : Owned(Attempt([&] { return BV_CURVE_make_wire_body(found, fine); }));
}
