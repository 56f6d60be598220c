// Looks at the flange from above: each piece of an edge bars a stretch of the line across it.
#include "weld/kinds/autopoint/clearance.h"
#include "host/kernel/topology.h"
#include "host/part/measure.h"
#include "host/part/occurrence.h"
#include "weld/kinds/autopoint/flanges.h"
#include <algorithm>
#include <cmath>

namespace KYR::Weld {
namespace {
// Collects the edges near a flange as straight pieces, each with the distance that a weld has to
// keep from it, and then answers for one place at a time. The constructor gathers the edges of
// both sides of each sheet and the borders of neighbours, and drops what is too far off to matter.
// Aside and WidthAt see the place through a View, with x across the flange and y along it, and
// skip pieces at other heights. Aside turns pieces into barred stretches of the line y = 0 and
// takes the free x nearest to 0; WidthAt measures between the pieces on either side.
bool is_beside_bend(BV_ENTITY_t edge, const tag_list& flange, const std::map<BV_ENTITY_t, tag_t>& faces,
                    const PlacementRules& rules) {
    return std::ranges::any_of(BV_EDGE_ask_faces(edge), [&](BV_ENTITY_t beside) {
        const tag_t face = faces.at(beside);
        return !std::ranges::count(flange, face) && IsBend(face, rules);
    });
}

// With the other side of the sheet, which ends sooner where that is folded sharply.
tag_list both_sides(const tag_list& flange, const tag_list& all, const PlacementRules& rules) {
    // Built from the same list that hit.index is later looked up in, so the order of `all` must
    // not change between.
    const FaceFinder body{tag_span(all)};
    tag_list sides = flange;
    for (const tag_t face : flange) {
        const FaceMiddle middle = ES_ask_middle_of_face(face);
        for (const FaceHit& hit : body.ray(middle.point, -middle.normal))
            if (const tag_t behind = all[hit.index]; behind != face) {
                // The first hit on another face decides, near or far: one beyond the sheet's
                // thickness belongs to something else, and the search for this face ends there.
                if (hit.distance <= rules.thickness + rules.Tolerance()) sides.push_back(behind);
                break;
            }
    }
    return sides;
}

struct Seen { // from above: x across the flange, y along it
    double x, y;
};
struct Stretch {
    double from, to;
};
// The first call sets the stretch, later ones only let it grow.
void widen(std::optional<Stretch>& stretch, double from, double to) {
    stretch = stretch ? Stretch{std::min(stretch->from, from), std::max(stretch->to, to)} : Stretch{from, to};
}
// Of the line y = 0 what is nearer to the piece than `least`.
std::optional<Stretch> barred_by(const Seen& a, const Seen& b, double least) {
    std::optional<Stretch> stretch;
    // Round each end lies a disc of radius `least`. With an end at (0, 3) and `least` 5 it bars x
    // from -4 to 4.
    for (const Seen& end : {a, b})
        if (std::abs(end.y) < least) {
            const double half = std::sqrt(least * least - end.y * end.y);
            widen(stretch, end.x - half, end.x + half);
        }
    const double length = std::hypot(b.x - a.x, b.y - a.y);
    // Two equal points have no direction to offset, so the disc is the whole answer.
    if (length == 0) return stretch;
    const double x = (b.y - a.y) / length * least, y = (a.x - b.x) / length * least;
    // The piece moved by `least` to either side. From (5, -10) to (5, 10) with `least` 3 the ends
    // bar nothing, but these lines cross y = 0 at x = 8 and x = 2. The barred shape is convex, so
    // one stretch from 2 to 8 describes it fully.
    const Seen sides[][2] = {{{a.x + x, a.y + y}, {b.x + x, b.y + y}}, {{a.x - x, a.y - y}, {b.x - x, b.y - y}}};
    for (const auto& [from, to] : sides)
        if (from.y * to.y < 0) {
            const double at = from.x + (to.x - from.x) * from.y / (from.y - to.y);
            widen(stretch, at, at);
        }
    return stretch;
}
} // namespace

Clearance::Clearance(std::span<const tag_list> flanges, const Box3& metres, const Neighbours* neighbours,
                     const PlacementRules& rules)
    : m_rules(rules) {
    // No pieces are stored then, so Aside bars nothing and WidthAt finds no sides.
    if (!rules.site.count) return;
    const bool has_adhesive = neighbours && neighbours->HasAdhesive();
    const double to_border = has_adhesive ? rules.site.to_border_in_adhesive : rules.site.to_border,
                 to_bend = has_adhesive ? rules.site.to_bend_in_adhesive : rules.site.to_bend;
    for (const tag_list& flange : flanges) {
        if (flange.empty()) continue;
        const tag_t body = ES_solid_ask_body(flange[0]), part_body = DIEDES_UTILS_OCC_ask_prototype_of_tag(body);
        std::map<BV_ENTITY_t, tag_t> faces;
        const tag_list all = ES_solid_ask_faces(body);
        // Holds every face of the body, so the lookup with at() in is_beside_bend finds the faces
        // on both sides of an edge.
        for (const tag_t face : all) faces[PX_ask_ptag_of_ky_eid(face)] = face;
        for (const tag_t face : both_sides(flange, all, rules))
            for (const BV_ENTITY_t edge : BV_FACE_ask_edges(PX_ask_ptag_of_ky_eid(face))) {
                // A sharp edge is a border. A smooth one counts only where it leads from the
                // flange into a bend, and then with the limit for bends.
                const bool is_border = !BV_EDGE_is_smooth(edge, 45 * degrees);
                if (!is_border && !is_beside_bend(edge, flange, faces, rules)) continue;
                std::vector<Point3> points = PolylineOf(edge, scale_of(part_body).to_part);
                // The points come in the space of the part's own body; an occurrence has to be
                // moved to where it is displayed.
                if (body != part_body)
                    for (Point3& p : points) p = OCC_transform_point(body, p);
                Add(points, is_border ? to_border : to_bend, !is_border);
            }
    }
    if (neighbours)
        for (const Polyline& border : neighbours->Borders()) Add(border, to_border, false);
    // The box is in kernel units and the limits are in those of the part, hence the factor. The
    // larger limit is used so that no piece is dropped that could still matter inside the box.
    const Box3 near = FACETOPS_increase_box_3d(metres, std::max(to_border, to_bend) * rules.scale.to_kernel);
    std::erase_if(m_pieces, [&](const Piece& piece) {
        const auto [a, b] = std::pair(piece.from * rules.scale.to_kernel, piece.to * rules.scale.to_kernel);
        const Box3 box{{std::min(a.x, b.x), std::min(a.y, b.y), std::min(a.z, b.z)},
                       {std::max(a.x, b.x), std::max(a.y, b.y), std::max(a.z, b.z)}};
        return FACETOPS_ask_are_boxes_disjoint_3d(box, near);
    });
}
void Clearance::Add(const std::vector<Point3>& points, double least, bool is_bend) {
    // More than two points stand for a curve, which may run nearer than its chords; two points are
    // taken as a straight edge without error.
    const double error = points.size() > 2 ? 3 * polyline_rise * m_rules.scale.to_part : 0;
    for (std::size_t i = 1; i < points.size(); ++i)
        m_pieces.push_back({points[i - 1], points[i], least, is_bend, error});
}

namespace {
class View { // from above the place
  public:
    View(const Line::Place& place)
        : m_at(place.at), m_across(place.behind.across()), m_up(cross(m_across, place.direction)) {
        // The direction of the row need not be square to m_across, so the product may be shorter
        // than 1. Made so, the three axes are at right angles.
        VEC3_unitize(m_up);
        m_along = cross(m_up, m_across);
    }
    double height(const Point3& p) const { return dot(p - m_at, m_up); }
    Seen operator()(const Point3& p) const { return {dot(p - m_at, m_across), dot(p - m_at, m_along)}; }

  private:
    Point3 m_at;
    // m_across stays before m_up, whose initializer reads it: members are set in the order of
    // their declaration.
    Vector3 m_across, m_up, m_along;
};
} // namespace

std::optional<double> Clearance::Aside(const Line::Place& place, const std::function<bool(const Point3&)>& fits) const {
    const View seen(place);
    const double tol = m_rules.Millimetres(1e-4), depth = m_rules.Depth(4),
                 reach = place.behind.width() / (place.is_one_of_two ? 4 : 2); // each of two stays on its side
    std::vector<Stretch> barred;
    const auto find_barred = [&](bool with_error) {
        barred.clear();
        for (const auto& [from, to, least, is_bend, error] : m_pieces)
            if (std::min(std::abs(seen.height(from)), std::abs(seen.height(to))) < depth)
                if (const auto stretch = barred_by(seen(from), seen(to), least + (with_error ? error : 0)))
                    barred.push_back(*stretch);
    };
    // The ends of stretches are themselves offered as places. Without `tol`, rounding could let a
    // stretch bar its own end.
    const auto is_free = [&](double x) {
        return std::ranges::none_of(barred, [&](const Stretch& s) { return s.from + tol < x && x < s.to - tol; });
    };
    const Vector3 across = place.behind.across();
    std::optional<double> nearest;
    // Cheap tests come first and `fits` last, so it is asked only about places that would be
    // better than the one found.
    const auto offer = [&](double x) {
        if (std::abs(x) < (nearest ? std::abs(*nearest) : reach) && is_free(x) && fits(place.at + across * x))
            nearest = x;
    };
    for (const bool with_error : {true, false}) { // a place that just fits is one, too
        if (nearest) break;
        find_barred(with_error);
        offer(0);
        if (nearest) break;
        // If 0 is barred, the nearest unbarred x is an end of some stretch. With -1 to 3 and -4 to
        // -0.5, both -1 and -0.5 lie inside the other stretch, 3 is free, and -4 is farther: the
        // answer is 3.
        for (const Stretch& s : barred) {
            offer(s.from);
            offer(s.to);
        }
    }
    return nearest;
}

std::string Clearance::Width::Told(const PlacementRules& rules) const {
    constexpr const char* sides[] = {"two edges", "a bend and an edge", "two bends"};
    return fmt::format("{} wide between {}, and spots need {}", rules.Told(free), sides[bends], rules.Told(needed));
}
std::optional<Clearance::Width> Clearance::WidthAt(const Line::Place& place) const {
    struct Side {
        double away = 0, least = 0;
        bool is_bend = false;
    } sides[2];
    const View seen(place);
    for (const auto& [from, to, least, is_bend, error] : m_pieces) {
        const Seen a = seen(from), b = seen(to);
        // Those that meet in a corner are no sides: a line aslant over the corner is longer than any flange is wide.
        const bool is_side = std::abs(b.x - a.x) < std::tan(30 * degrees) * std::abs(b.y - a.y);
        if (std::min(std::abs(seen.height(from)), std::abs(seen.height(to))) > m_rules.Depth(4) || a.y * b.y > 0 ||
            !is_side)
            continue;
        // is_side demands a difference in y, so the divisor is not 0.
        const double x = a.x + (b.x - a.x) * a.y / (a.y - b.y);
        Side& side = sides[x > 0];
        // What lacks most wins, not what is nearest: an edge 5 away that needs 4 gives way to a
        // bend 6 away that needs 8.
        if (side.least == 0 || least - std::abs(x) > side.least - side.away) side = {std::abs(x), least, is_bend};
    }
    // A `least` of 0 marks a side on which nothing was found; a width needs both.
    if (sides[0].least == 0 || sides[1].least == 0) return {};
    return Width{sides[0].away + sides[1].away, sides[0].least + sides[1].least, sides[0].is_bend + sides[1].is_bend};
}
} // namespace KYR::Weld
