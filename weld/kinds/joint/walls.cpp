// Looks through the member from each edge of its foot to the side across, and so tells walls from their ends.
#include "weld/kinds/joint/walls.h"
#include "host/geometry/curve.h"
#include "host/kernel/topology.h"
#include "host/math/unit.h"
#include "weld/kinds/joint/contacts.h"
#include <numbers>

namespace KYR::Weld::Joints {
namespace {
constexpr double parallel = 0.01; // sine of the angle

struct Flank { // an edge of the foot with the side above it; both may be in pieces that go on flush
    Pieces edges, sides;
    std::size_t loop = 0;                                // one of the runs of edges round the foot
    double length = 0, height = 0, thickness = HUGE_VAL; // as seen along the member, which may lean
    double breadth = 0;                                  // as if the corners beside it were sharp
    double widest = 0;                                   // beside the bolt holes of a pad it is less thick
    bool is_bent = false;                                // with its side, as below a rounded corner
    bool is_cut = false; // with its side across the member, as the end of a tube that only half rests on a plate
    Piece across{};
    bool goes_on = false;               // its wall does, beside the foot, as all round an opening and over a step
    std::vector<const Flank*> beside{}; // it
};

class Member {
  public:
    Member(Scene& scene, const Pieces& feet, const Pieces& edges, const Pieces& inner)
        : m_scene(scene), m_feet(feet), m_held(ShareOne(EdgesOf(feet), inner)) {
        const Pieces outline = those(EdgesOf(feet), [&](const Piece& edge) {
            return !Has(inner, edge) && !AdjacentFaces({edge}, feet).empty();
        });
        if (outline.empty()) return;
        m_sides = SidesBeside(outline);
        m_axis = AxisOf(outline);
        for (const Piece& edge : outline) {
            const Point3 p = scene.MidPoint(edge);
            const Vector3 way = scene.Nearest(SidesBeside({edge}), p)->point - p;
            m_aboveBevels = std::max(m_aboveBevels, -dot(way, scene.Normal(FeetAt({edge})[0], p)));
        }
        const FaceFinder finder{BV_span(scene(m_sides))};
        const std::vector<Pieces> loops = OuterFirst(scene.Chains(outline, fine));
        for (std::size_t i = 0; i < loops.size(); ++i) {
            const Pieces own = those(edges, [&](const Piece& edge) { return Has(loops[i], edge); });
            Pieces done;
            for (const Piece& edge : own) {
                if (Has(done, edge)) continue;
                const Pieces run = WholeEdge(scene, edge, own);
                AddOnce(done, run);
                m_flanks.push_back(Measured({run, SidesBeside(run), i}, finder));
                m_flanks.back().goes_on = std::ranges::any_of(inner, [&](const Piece& corner) {
                    return AreBeside({corner}, run) && IsHollow(corner, scene.MidPoint(edge));
                });
            }
        }
        for (Flank& f : m_flanks)
            for (const Flank& other : m_flanks)
                if (&other != &f && AreBeside(other.edges, f.edges)) f.beside.push_back(&other);
        for (Flank& f : m_flanks) {
            f.breadth = f.length + (f.is_bent ? 0 : RoundedBeside(f));
            m_highest = std::max(m_highest, f.height);
        }
    }
    bool IsLying() const {
        double thinnest = HUGE_VAL;
        for (const Flank& f : m_flanks)
            if (f.widest > 0) thinnest = std::min(thinnest, f.widest);
        return !m_held && IsLess(m_highest, thinnest);
    }
    Pieces OneSideOfEachWall() const {
        Pieces kept;
        while (const Flank* next = Next(kept)) {
            AddOnce(kept, next->edges);
            AddCorners(kept);
        }
        return kept;
    }

  private:
    Pieces SidesBeside(const Pieces& edges) const {
        Pieces sides;
        for (const Piece& face : AdjacentFaces(edges, m_feet)) AddOnce(sides, SideBeyondBevel(face, m_feet));
        return sides;
    }
    Pieces FeetAt(const Pieces& edges) const {
        return those(m_feet, [&](const Piece& foot) { return ShareOne(EdgesOf(foot), edges); });
    }
    bool AreBeside(const Pieces& edges, const Pieces& others) const {
        return std::ranges::any_of(edges, [&](const Piece& a) {
            return std::ranges::any_of(others, [&](const Piece& b) { return bool(m_scene.Range(a, b, fine)); });
        });
    }
    // A corner within the contact, with the metal round it.
    bool IsHollow(const Piece& corner, const Point3& on_foot) const {
        const Pieces next = AdjacentFaces({corner}, m_feet);
        const Point3 p = m_scene.MidPoint(corner);
        return !next.empty() && dot(on_foot - p, m_scene.Normal(next[0], p)) > fine;
    }
    static bool IsKept(const Flank& f, const Pieces& kept) { return Has(kept, f.edges[0]); }
    bool IsFlat(const Flank& f) const { return BVP_FACE_is_planar(m_scene(f.sides[0])); }
    // Most of its sides are parallel to the direction in which a bar or profile runs. Nothing: it stands upright, or
    // has no such direction.
    std::optional<Vector3> AxisOf(const Pieces& outline) {
        constexpr double steepest = 0.2, upright = 1 - 1e-9;
        struct Wall {
            Vector3 normal;
            double length;
        };
        std::vector<Wall> walls;
        for (const Piece& edge : outline) {
            const Piece side = SidesBeside({edge})[0];
            const CurveEvaluator curve(m_scene(edge));
            const bool is_flat = BVP_FACE_is_planar(m_scene(side));
            for (const double share : is_flat ? std::vector{0.5} : std::vector{0.3, 0.7})
                walls.push_back(
                    {m_scene.Normal(side, curve.at_share(share).point), curve.length() * (is_flat ? 1 : 0.5)});
        }
        const auto rise_from_feet = [&](const Vector3& axis) { // which may lie round a corner of the other body
            double least = 1;
            for (const Piece& foot : m_feet) least = std::min(least, std::abs(dot(axis, m_scene.Normal(foot))));
            return least;
        };
        const double longest = std::ranges::max(walls, {}, &Wall::length).length;
        std::optional<Vector3> best;
        double most = 0;
        for (const Wall& first : walls)
            for (const Wall& wall : IsLess(first.length, longest) ? std::vector<Wall>{} : walls) {
                Vector3 axis = cross(first.normal, wall.normal);
                if (length(axis) < steepest) continue;
                VEC3_unitize(axis);
                const double rise = rise_from_feet(axis);
                double along = rise * fine; // of equal ones the most upright
                for (const Wall& other : walls)
                    if (std::abs(dot(axis, other.normal)) < parallel) along += other.length;
                if (rise < steepest || along <= most) continue;
                most = along;
                best = rise > upright ? std::nullopt : std::optional(axis);
            }
        return best;
    }
    void AddCorners(Pieces& kept) const { // a rounded one goes with the two sides that it joins
        const auto is_kept = [&](const Flank* side) { return !side->is_bent && IsKept(*side, kept); };
        for (const Flank& f : m_flanks)
            if (f.is_bent && f.beside.size() > 1 && std::ranges::all_of(f.beside, is_kept)) AddOnce(kept, f.edges);
    }
    double RoundedBeside(const Flank& f) const { // the radii of quarter circles
        double more = 0;
        for (const Flank* other : f.beside)
            if (other->is_bent) more += other->length * 2 / std::numbers::pi;
        return more;
    }
    // A cylinder may consist of several faces, and a rounded foot goes on above.
    double HeightOf(const Flank& f) const {
        Pieces whole = f.sides;
        for (const Piece& edge : IsFlat(f) ? Pieces{} : EdgesOf(f.sides))
            if (IsSmooth(edge))
                AddOnce(whole, those(FacesOf(edge), [&](const Piece& face) {
                            return !BVP_FACE_is_planar(m_scene(face)) || !AreBeside({edge}, f.edges);
                        }));
        return AreaOf(whole) / f.length;
    }
    // Through the wall of a vessel both rims of an opening are about equally long.
    std::vector<Pieces> OuterFirst(std::vector<Pieces> loops) {
        if (loops.size() < 2) return loops;
        const Point3 middle = BV_TOPOL_eval_mass_props(m_scene(Pieces{BodyOf(m_feet[0])})).centre;
        std::ranges::stable_partition(loops, [&](const Pieces& loop) {
            double outwards = 0;
            for (const Piece& edge : loop)
                for (const Piece& side : SidesBeside({edge})) {
                    const Point3 p = m_scene.MidPoint(edge);
                    outwards += LengthOf(edge) * (dot(m_scene.Normal(side, p), p - middle) > 0 ? 1 : -1);
                }
            return outwards > 0;
        });
        return loops;
    }
    double LengthAcross(const CurveEvaluator& curve) const {
        constexpr int steps = 16;
        const auto place = [&](int i) {
            const Point3 p = curve.at(curve.parameter_at(i * curve.length() / steps)).point;
            return p - *m_axis * dot(*m_axis, p - Point3{});
        };
        double sum = 0;
        for (int i = 0; i < steps; ++i) sum += distance(place(i), place(i + 1));
        return sum;
    }
    // The upper rim of a plate that leans is cut off aslant: behind it the metal goes on along the sides.
    std::optional<Vector3> WayAlongSidesBeside(const Pieces& edges, const CurveEvaluator& rim) const {
        std::vector<Vector3> ways;
        for (const Piece& edge : EdgesOf(m_feet)) {
            const CurveEvaluator side(m_scene(edge));
            const auto [start, start_way, end, end_way] = side.ends();
            const bool is_straight = distance(start, end) > side.length() - fine;
            if (Has(edges, edge) || !is_straight || side.length() < rim.length()) continue;
            for (const Point3& corner : {rim.ends().start, rim.ends().end}) {
                if (distance(start, corner) < fine) ways.push_back(start_way);
                if (distance(end, corner) < fine) ways.push_back(-end_way);
            }
        }
        return ways.size() == 2 && dot(ways[0], ways[1]) > 1 - 1e-6 ? std::optional(ways[0]) : std::nullopt;
    }
    // Looks across from a few places, since the middle of a flange lies over the web. At the ends of a rounding one
    // sees what its neighbours see.
    Flank Measured(Flank f, const FaceFinder& sides) {
        constexpr double inside = 1e-4;
        const CurveEvaluator curve(BV_span(m_scene(f.edges)), fine);
        f.length = m_axis ? LengthAcross(curve) : curve.length();
        f.height = AreaOf(f.sides) / f.length;
        f.is_bent = !IsFlat(f) && distance(curve.ends().start, curve.ends().end) < curve.length() - fine;
        f.is_cut = m_axis && std::abs(dot(*m_axis, m_scene.Normal(f.sides[0]))) > 1 - parallel;
        const FaceFinder feet{BV_span(m_scene(FeetAt(f.edges)))};
        const std::vector<double> flat{0.5, 0.15, 0.85, 0.3, 0.7}, round{0.5};
        const std::optional<Vector3> along_sides = WayAlongSidesBeside(f.edges, curve);
        for (const double share : IsFlat(f) ? flat : round) {
            const double t = curve.parameter_at(share * curve.length());
            const Point3 p = curve.at(t).point;
            const Vector3 down = feet.nearest(p)->normal;
            Vector3 inwards = along_sides.value_or(cross(down, curve.tangent(t)));
            double askew = 1;
            if (m_axis && std::abs(dot(*m_axis, down)) < parallel) continue; // a rolled foot looks past the member here
            if (m_axis && along_sides)
                askew = 1 / length(inwards - *m_axis * dot(*m_axis, inwards));
            else if (m_axis) { // straight across the member, not across its foot
                const Vector3 across = unit(cross(*m_axis, curve.tangent(t)));
                inwards = across - *m_axis * (dot(across, down) / dot(*m_axis, down));
                askew = VEC3_unitize(inwards);
            }
            if (!feet.nearest(p + inwards * inside, inside / 2)) inwards = -inwards;
            const Vector3 up = m_axis ? *m_axis * (-1 / dot(*m_axis, down)) : -down; // along the member
            const auto hits = sides.ray(p + up * (m_aboveBevels + inside), inwards);
            const auto exit = std::ranges::find_if(
                hits, [&](const FaceHit& hit) { return hit.distance > inside && dot(hit.normal, inwards) > 0; });
            if (exit == hits.end()) continue;
            f.widest = std::max(f.widest, exit->distance / askew);
            if (exit->distance / askew > f.thickness - 1e-9) continue;
            f.thickness = exit->distance / askew;
            f.across = m_sides[static_cast<std::size_t>(exit->index)];
        }
        return f;
    }
    // What goes on from a side that is kept, along the same bent sheet; else the longest of the outermost that are
    // left.
    const Flank* Next(const Pieces& kept) const {
        const Flank* longest = nullptr;
        for (const Flank& f : m_flanks) {
            if (IsKept(f, kept) || IsEnd(f) || IsBackOf(f, kept)) continue;
            if (std::ranges::any_of(m_flanks, [&](const Flank& k) { return IsKept(k, kept) && GoesOn(k, f); }))
                return &f;
            if (!longest || (f.loop == longest->loop && f.length > longest->length + 1e-9)) longest = &f;
        }
        return longest;
    }
    bool IsEnd(const Flank& f) const { // the nose of a gusset is low, and so is the wall of a notch
        if (f.is_cut) return true;
        return !f.goes_on && !IsLess(f.thickness, 2 * f.breadth) &&
               (!IsLess(m_highest, f.length) || !IsLess(HeightOf(f), f.length));
    }
    // A plate that fills the bay of a beam has one run of edges on each side. Else the wall has to be thin. A rounding
    // lies behind, too, where a wall goes on in it.
    bool IsBackOf(const Flank& f, const Pieces& kept) const {
        const auto is_behind = [&](const Flank& back) {
            return std::ranges::any_of(m_flanks, [&](const Flank& front) {
                return Has(front.sides, back.across) && !ShareOne(back.sides, front.sides) && IsKept(front, kept) &&
                       (back.goes_on || back.loop != front.loop || !IsLess(front.breadth, 2 * back.thickness));
            });
        };
        const auto goes_on_behind = [&](const Flank* wall) {
            return !wall->is_bent && is_behind(*wall) && std::ranges::any_of(EdgesOf(f.sides), [&](const Piece& edge) {
                return Has(EdgesOf(wall->sides), edge) && IsSmooth(edge);
            });
        };
        return is_behind(f) || (f.is_bent && std::ranges::any_of(f.beside, goes_on_behind));
    }
    // Where a web meets a flange, the flange goes on behind it, and its inner sides are shorter by half.
    bool GoesOn(const Flank& last, const Flank& f) const {
        return IsLess(std::abs(f.thickness - last.thickness), 0.3 * last.thickness) &&
               std::ranges::count(f.beside, &last) && std::ranges::none_of(m_flanks, [&](const Flank& back) {
                   return Has(back.sides, f.across) && IsLess(2 * f.length, back.length) && IsFlat(f);
               });
    }

    Scene& m_scene;
    const Pieces& m_feet;
    const bool m_held; // between walls of the other body
    Pieces m_sides;
    std::optional<Vector3> m_axis; // of a member that leans
    double m_aboveBevels = 0;      // so far from the foot all of its sides have begun
    std::vector<Flank> m_flanks;
    double m_highest = 0;
};
} // namespace

Pieces OneSideOfEachWall(Scene& scene, const Pieces& feet, const Pieces& edges, const Pieces& inner) {
    const Member member(scene, feet, edges, inner);
    return member.IsLying() ? Pieces{} : member.OneSideOfEachWall();
}
} // namespace KYR::Weld::Joints
