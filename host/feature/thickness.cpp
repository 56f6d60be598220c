// Reads the thickness of a plate from its attributes, or looks straight through it from beside an edge.
#include "host/feature/thickness.h"
#include "host/feature/bref.h"
#include "host/geometry/curve.h"
#include "host/geometry/faces.h"
#include "host/kernel/measure.h"
#include "host/kernel/measured.h"
#include "host/kernel/topology.h"
#include "host/part/measure.h"
#include "host/part/occurrence.h"
#include "host/part/unit.h"
#include "host/system/defaults.h"
#include "host/system/text.h"
#include <algorithm>
#include <fmt/format.h>
#include <numbers>

namespace {
using Places = std::array<Point3, 3>; // along the edge or curve

Places places_on(const CurveEvaluator& line) {
    Places places;
    for (std::size_t i = 0; i < places.size(); ++i)
        places[i] = line.at(line.parameter_at(line.length() * (0.25 + 0.25 * double(i)))).point;
    return places;
}

bool is_cut_by_weld(BV_ENTITY_t face) { // such as the walls and ledges of a groove
    const auto label = FREF_ask_face_label_of_face(face);
    const auto* maker = label ? KYR::OM::find_as<FEATURE_RECORD>(label->frec) : nullptr;
    return maker && !FREC__ask_modify_brefs(*maker).empty();
}

class MeasuredPlate {
  public:
    explicit MeasuredPlate(BV_ENTITY_t body) : m_faces(BV_BODY_ask_faces(body)), m_finder(m_faces) {}

    // A face that is deeper than broad is an end of the plate, or breaks its edge: the sides lie beyond. So does what a
    // weld has cut. Behind a sharp inner corner something else begins, such as the spigot of a cap.
    double thickness(BV_list faces, const Places& places) const {
        constexpr int farthest = 3; // from the foot over a rounding to the side
        BV_list seen = faces;
        double least = 0;
        const auto take = [&least](double depth) { least = least > 0 ? std::min(least, depth) : depth; };
        for (int step = 0; step < farthest; ++step) {
            BV_list beyond;
            double side = 0, flattest = 1 + 1e-6; // beside a pocket the end of a plate may be less deep than high, too
            for (const BV_ENTITY_t face : faces) {
                const BV_list along = BVP_FACE_ask_long_edges(face);
                const Depth depth = is_cut_by_weld(face) ? Depth() : through(face, places);
                const double breadth = BVP_FACE_ask_breadth(face);
                if (depth.least > 0) take(depth.least);
                if (depth.least > 0 && depth.here < breadth * flattest)
                    side = depth.least, flattest = depth.here / breadth;
                for (const BV_ENTITY_t edge : along)
                    for (const BV_ENTITY_t next : runs_beside(edge, places) ? BV_EDGE_ask_faces(edge) : BV_list{})
                        if (!std::ranges::count(seen, next) && !rises_from(face, next, edge))
                            seen.push_back(next), beyond.push_back(next);
            }
            if (side > 0) return side;
            faces = beyond;
        }
        return least;
    }

    BV_ENTITY_t far_side(BV_ENTITY_t side, const Places& places) const { return through(side, places).far; }
    // Behind one of the two sides lies the other one, nearer than the face is broad. Behind an end there is more metal,
    // or no face across it, as where the plate leans. A rounding belongs to the wall that it leads into.
    bool is_end(BV_ENTITY_t face) const {
        if (const BV_ENTITY_t wall = wall_beside(face); wall != BV_ENTITY_null) return is_end(wall);
        const BV_list along = BVP_FACE_ask_long_edges(face);
        if (along.empty()) return false;
        const BV_mass size = BV_TOPOL_eval_mass_props(face);
        const double broad =
            (4 + 1e-6) * size.amount / size.periphery * (1 + rounded_beside(face) / BVP_FACE_ask_breadth(face));
        const auto is_hole = [&](BV_ENTITY_t far) { // behind the end of a perforated plate
            return BVP_FACE_is_planar(face) && !BVP_FACE_is_planar(far) && wall_beside(far) == BV_ENTITY_null;
        };
        const auto is_cut_off_by = [&](BV_ENTITY_t far) { // at a slant, which ends in a sharp edge there
            return BVP_FACE_ask_breadth(face) < 0.99 * BVP_FACE_ask_breadth(far) &&
                   !BVP_FACE_ask_common_edges(face, far).empty();
        };
        const auto is_side_at = [&](const Point3& p) {
            const auto [depth, _, far] = through(face, p);
            if (far == BV_ENTITY_null) return depth > 0 && 2 * depth < broad; // of a round bar, which is half as thick
            return depth > 0 && depth < broad && !is_hole(far) && !is_cut_off_by(far);
        };
        const auto [before, amid, behind] = places_on(CurveEvaluator(along[0]));
        const bool is_side = is_side_at(before);
        return !(is_side == is_side_at(behind) ? is_side : is_side_at(amid));
    }

  private:
    struct Depth { // where the far side slopes along the edge: at a place, and at the end where it comes nearest
        double here, least;
        BV_ENTITY_t far;
        explicit Depth(double everywhere = 0, BV_ENTITY_t face = BV_ENTITY_null)
            : here(everywhere), least(everywhere), far(face) {}
    };
    static constexpr double usual_bevel = 30 * degrees; // what leans more is none of the sides
    static double
    rounded_beside(BV_ENTITY_t face) { // the radii of quarter circles: by so much it ends before its corners
        double radii = 0;
        for (const BV_ENTITY_t edge : BVP_FACE_ask_long_edges(face))
            for (const BV_ENTITY_t next : BV_EDGE_ask_faces(edge))
                if (next != face && !BVP_FACE_is_planar(next) && BV_EDGE_is_smooth(edge, degrees))
                    radii += BVP_FACE_ask_breadth(next) * 2 / std::numbers::pi;
        return radii;
    }
    static bool rises_from(BV_ENTITY_t face, BV_ENTITY_t next, BV_ENTITY_t edge) {
        constexpr double hair = 1e-5;
        const Point3 on = BVP_EDGE_get_mid_point(edge);
        return BV_range(next, on + BVP_FACE_evaluate_normal(face, on) * hair).distance < 0.9 * hair;
    }
    // The end of a beam also borders on its web, which is none of the sides of a flange.
    static bool runs_beside(BV_ENTITY_t edge, const Places& places) {
        const auto beside = [&](const Point3& p) { return BV_range(edge, p).a.point; };
        return 2 * distance(beside(places.front()), beside(places.back())) > distance(places.front(), places.back());
    }
    // That of most places: one of them may lie over the web of a beam. A rounding counts as the wall that it leads
    // into: the corner of a hollow section may be thinner or thicker than that.
    Depth through(BV_ENTITY_t side, const Places& places) const {
        if (const BV_ENTITY_t wall = wall_beside(side); wall != BV_ENTITY_null) {
            const BV_point_on middle = BVP_FACE_GetMidFaceNormal(wall);
            const auto exit = exit_below(middle.point, -middle.normal);
            return exit ? Depth(exit->distance, face_of(*exit)) : Depth();
        }
        std::vector<Depth> depths;
        for (const Point3& p : places) {
            if (const Depth depth = through(side, p); depth.least > 0) depths.push_back(depth);
            if (depths.size() == 2 && std::abs(depths[0].here - depths[1].here) < 1e-9) break;
        }
        std::ranges::sort(depths, {}, &Depth::here);
        return depths.empty() ? Depth() : depths[(depths.size() - 1) / 2];
    }
    std::optional<FaceHit> exit_below(const Point3& p, const Vector3& down) const {
        const std::vector<FaceHit> hits = m_finder.ray(p, down);
        const auto exit = std::ranges::find_if(hits, [&](const FaceHit& h) { return dot(h.normal, down) > 1e-9; });
        return exit == hits.end() ? std::nullopt : std::optional(*exit);
    }
    BV_ENTITY_t face_of(const FaceHit& hit) const { return m_faces[static_cast<std::size_t>(hit.index)]; }
    static BV_ENTITY_t wall_beside(BV_ENTITY_t rounding) { // the broadest flat one
        BV_ENTITY_t wall = BV_ENTITY_null;
        if (BVP_FACE_is_planar(rounding)) return wall;
        for (const BV_ENTITY_t edge : BVP_FACE_ask_long_edges(rounding))
            for (const BV_ENTITY_t next : BV_EDGE_ask_faces(edge))
                if (BVP_FACE_is_planar(next) && BV_EDGE_is_smooth(edge, degrees) &&
                    (wall == BV_ENTITY_null || BVP_FACE_ask_breadth(next) > BVP_FACE_ask_breadth(wall)))
                    wall = next;
        return wall;
    }
    // To the first face that looks away. Where a broken edge, a bevel or a cut lies below, the look is taken from
    // farther in, and the sides are carried on to the edge.
    Depth through(BV_ENTITY_t side, const Point3& near) const {
        constexpr double hair = 1e-6;
        const BV_list edges = BV_FACE_ask_edges(side);
        const BV_range_r nearest = BV_range(edges, near);
        const BV_ENTITY_t edge = edges[static_cast<std::size_t>(nearest.a.index)];
        const Point3 rim = nearest.a.point;
        const FaceFinder own(BV_list{side});
        Vector3 inwards = cross(own.nearest(rim)->normal, BVP_EDGE_EvalTangentAtPoint(edge, rim));
        if (own.nearest(rim + inwards * hair)->distance > own.nearest(rim - inwards * hair)->distance)
            inwards = -inwards;
        const auto is_end = [&](BV_ENTITY_t f) { return f != side && std::ranges::count(BV_EDGE_ask_faces(edge), f); };

        Depth over_broken_edge; // where nothing else lies below
        for (double beside = hair; beside < 10; beside *= 2) {
            const FaceHit here = *own.nearest(rim + inwards * beside);
            if (distance(here.point, rim) < 0.7 * beside) break; // the face ends
            const Vector3 down = -here.normal;
            const auto exit = exit_below(here.point, down);
            if (!exit) break;
            const BV_ENTITY_t far = face_of(*exit);
            const double cosine = dot(exit->normal, down);
            if (closes(side, far)) // a bar is as thick as deep, and at a shoulder as that is broad
                return Depth(std::min(exit->distance * cosine / (1 + cosine), breadth_of_shoulder(edge, side, rim)));
            if (is_end(far) || cosine < std::cos(usual_bevel) || is_cut_by_weld(far)) continue;

            Vector3 in = inwards - here.normal * dot(inwards, here.normal);
            VEC3_unitize(in);
            const double grows = -dot(in, exit->normal) / cosine,
                         share = stands_on(exit->normal, here.normal, edge, side, rim) ? cosine : 1;
            Depth depth(share * (exit->distance - dot(here.point - rim, in) * grows), far);
            depth.least -= share * rise_along(edge, far, rim, down);
            if (depth.least < fine) return Depth(); // a web that ends in a point has its slope there, and no other side
            const bool is_side = BVP_FACE_ask_breadth(far) > exit->distance * (1 - 1e-6);
            if (is_side || over_broken_edge.least == 0) {
                const double amid = std::min(depth.least / 4, BVP_FACE_ask_breadth(side) / 2);
                const Depth wall = wall_below(own.nearest(rim + inwards * amid)->point, down, depth);
                if (is_side || wall.least < depth.least) return wall;
            }
            if (cosine > 1 - fine && BVP_FACE_ask_breadth(far) > exit->distance * std::tan(usual_bevel))
                return depth; // by a slot
            if (over_broken_edge.least == 0 || BVP_FACE_ask_breadth(far) > BVP_FACE_ask_breadth(over_broken_edge.far))
                over_broken_edge = depth;
        }
        return over_broken_edge;
    }
    // From the sharp corner of a tube one looks down its next wall. A little farther in there is the hollow.
    Depth wall_below(const Point3& p, const Vector3& down, const Depth& at_edge) const {
        const auto exit = exit_below(p, down);
        const bool is_wall = exit && exit->distance < at_edge.least / 2 && dot(exit->normal, down) > 0.999 &&
                             BVP_FACE_ask_breadth(face_of(*exit)) > exit->distance;
        return is_wall ? Depth(exit->distance, face_of(*exit)) : at_edge;
    }
    static double breadth_of_shoulder(BV_ENTITY_t edge, BV_ENTITY_t side, const Point3& rim) { // infinite: it is none
        double least = HUGE_VAL;
        for (const BV_ENTITY_t end : BV_EDGE_ask_faces(edge))
            for (const BV_ENTITY_t other : end == side ? BV_list{} : BV_FACE_ask_edges(end))
                if (BV_range(edge, BV_list{other}).distance > fine)
                    least = std::min(least, BV_range(other, rim).distance);
        return least;
    }
    // By how much the far side comes nearer along the edge: a flange that slopes is as thick as its tip.
    static double rise_along(BV_ENTITY_t edge, BV_ENTITY_t far, const Point3& rim, const Vector3& down) {
        const CurveEnds ends = CurveEvaluator(edge).ends();
        const Vector3 along = ends.end - ends.start;
        if (!BVP_FACE_is_planar(far) ||
            std::abs(dot(along, BVP_FACE_GetMidFaceNormal(far).normal)) < 1e-3 * length(along))
            return 0;
        const FaceFinder back(BV_list{far});
        const auto depth_below = [&](const Point3& p) {
            double depth = 0;
            for (int i = 0; i < 8; ++i) depth = dot(back.nearest(p + down * depth)->point - p, down);
            return depth;
        };
        return std::max(0., depth_below(rim) - std::min(depth_below(ends.start), depth_below(ends.end)));
    }
    // Of a tapered plate the end is as high as the plate is thick. It stands square on one of the sides only.
    static bool stands_on(const Vector3& far, const Vector3& near, BV_ENTITY_t edge, BV_ENTITY_t side,
                          const Point3& rim) {
        for (const BV_ENTITY_t end : BV_EDGE_ask_faces(edge)) {
            if (end == side) continue;
            const Vector3 out = BVP_FACE_evaluate_normal(end, rim);
            return std::abs(dot(out, far)) < std::abs(dot(out, near));
        }
        return false;
    }
    // A round bar may have its surface in two halves.
    static bool closes(BV_ENTITY_t side, BV_ENTITY_t far) {
        if (BVP_FACE_is_planar(side) || BVP_FACE_is_planar(far)) return false;
        return side == far || std::ranges::any_of(BVP_FACE_ask_common_edges(side, far),
                                                  [](BV_ENTITY_t edge) { return BV_EDGE_is_smooth(edge, degrees); });
    }

    BV_list m_faces;
    FaceFinder m_finder;
};

// In millimetres. A number without a unit, and a formula, count in the units of the plate's own part.
std::optional<double> length_on(tag_t object, const std::string& title, tag_t part) {
    const auto a = KYR::Attr::GetUserAttribute(object, title);
    if (!a) return std::nullopt;
    const double unit = PART_millimetres_per_unit(PART_ask_part_of_object(object));
    if (const auto* real = std::get_if<double>(&a->value)) return a->desc.unit ? *real : *real * unit;
    if (const auto* whole = std::get_if<int>(&a->value)) return *whole * unit;
    const auto* formula = std::get_if<std::string>(&a->value);
    if (const auto length = formula ? PART_read_length(*formula, PART_ask_part_of_object(object)) : std::nullopt)
        return *length * unit; // "1-1/4" is no difference here
    return formula ? std::optional(EXP_ask_value_of_exp_str(*formula, part) * unit) : std::nullopt;
}
bool runs_along_flange(tag_t face) {
    const auto line = KYR::Attr::GetText(face, "MK_TYPE");
    return line && (!STR_compare_i(*line, "TOPLINE") || !STR_compare_i(*line, "BASELINE"));
}
double told_in_mm(tag_span faces, tag_t part) {
    bool on_flange = false;
    for (auto face = faces.begin(); face != faces.end() && !on_flange; ++face) {
        if (const auto own = length_on(*face, PMAN_ask_string("Weld_JointFaceThickness"), part)) return *own;
        on_flange = runs_along_flange(*face);
    }
    const tag_t body =
        faces.empty() || PX_ask_ptag_of_ky_eid(faces[0]) == BV_ENTITY_null ? 0 : ES_solid_ask_body(faces[0]);
    if (!body) return 0;
    const double flange = on_flange ? length_on(body, "SAW_FLANGE_THICKNESS", part).value_or(0) : 0;
    if (std::abs(flange) > fine * 1000) return flange;
    return length_on(body, PMAN_ask_string("Weld_JointBodyThickness"), part).value_or(0);
}

BV_list faces_at(BV_ENTITY_t entity) { // none at a ball, which has no edge, and at a body
    if (BV_ENTITY_ask_class(entity) == BV_CLASS::edge) return BV_EDGE_ask_faces(entity);
    const bool has_sides = BV_ENTITY_ask_class(entity) == BV_CLASS::face && !BV_FACE_ask_edges(entity).empty();
    return has_sides ? BV_list{entity} : BV_list{};
}
// The curve lies where the work part sees it, and an occurrence elsewhere than its plate.
Places places_at(tag_t plate, tag_t curve) {
    const double scale = scale_of(DIEDES_UTILS_OCC_ask_prototype_of_tag(plate)).to_kernel;
    Places places = places_on(CurveEvaluator(curve));
    for (Point3& p : places) p = (OCC_is_occurrence(plate) ? OCC_untransform_point(plate, p) : p) * scale;
    return places;
}
} // namespace

BV_list BVP_FACE_ask_long_edges(BV_ENTITY_t face) {
    std::vector<std::pair<double, BV_ENTITY_t>> edges;
    for (const BV_ENTITY_t e : BV_FACE_ask_edges(face)) edges.emplace_back(BVP_EDGE_GetLength(e), e);
    std::ranges::stable_sort(edges, std::greater{}, [](const auto& e) { return e.first; });
    std::erase_if(edges,
                  [longest = edges.empty() ? 0 : edges[0].first](const auto& e) { return e.first < longest / 2; });
    return each(edges, [](const auto& e) { return e.second; });
}

double BVP_FACE_ask_breadth(BV_ENTITY_t face) {
    return BV_FACE_ask_once(face, [](BV_ENTITY_t f) {
        const BV_list along = BVP_FACE_ask_long_edges(f);
        return along.empty() ? 0 : BV_TOPOL_eval_mass_props(f).amount / BVP_EDGE_GetLength(along[0]);
    });
}
BV_ENTITY_t BVP_FACE_ask_far_side(BV_ENTITY_t side, BV_ENTITY_t edge) {
    return MeasuredPlate(BV_FACE_ask_body(side)).far_side(side, places_on(CurveEvaluator(edge)));
}
bool BVP_FACE_is_end_of_plate(BV_ENTITY_t face) {
    return BV_FACE_ask_once(face, [](BV_ENTITY_t f) { return double(MeasuredPlate(BV_FACE_ask_body(f)).is_end(f)); });
}

double PLATE_told_thickness(tag_span faces, tag_t part) {
    return told_in_mm(faces, part) / PART_millimetres_per_unit(part);
}
double PLATE_measure_thickness(tag_t plate, tag_t curve) {
    const BV_ENTITY_t entity = PX_ask_ptag_of_ky_eid(plate);
    if (entity == BV_ENTITY_null) return 0;
    const BV_list faces = faces_at(entity);
    if (faces.empty()) return 0;
    const bool is_edge = faces[0] != entity;
    const Places places = curve ? places_at(plate, curve)
                                : places_on(CurveEvaluator(is_edge ? entity : BVP_FACE_ask_long_edges(entity)[0]));
    return MeasuredPlate(BV_FACE_ask_body(faces[0])).thickness(faces, places) * scale_of(plate).to_part;
}
double PLATE_ask_thickness(tag_t plate, tag_t curve) {
    const BV_ENTITY_t entity = PX_ask_ptag_of_ky_eid(plate);
    if (entity == BV_ENTITY_null) return 0;
    tag_list faces = each(faces_at(entity), pxlook);
    const double told = PLATE_told_thickness(faces, PART_ask_part_of_object(plate));
    return told > 0 ? told : PLATE_measure_thickness(plate, curve);
}
double BVP_EDGE_measure_thickness(BV_ENTITY_t edge) {
    const BV_list faces = BV_EDGE_ask_faces(edge);
    return MeasuredPlate(BV_FACE_ask_body(faces[0])).thickness(faces, places_on(CurveEvaluator(edge)));
}
double BVP_BODY_measure_thickness(BV_ENTITY_t body, const Point3& near) {
    const BV_list edges = BV_BODY_ask_edges(body);
    const BV_range_r nearest = BV_range(edges, near);
    if (!nearest) return 0;
    const BV_ENTITY_t edge = edges[static_cast<std::size_t>(nearest.a.index)];
    Places places = places_on(CurveEvaluator(edge));
    places[1] = near;
    return MeasuredPlate(body).thickness(BV_EDGE_ask_faces(edge), places);
}

// ---- what is told of it -------------------------------------------------------------------------------------------

static double at_widest_side(tag_t body) {
    return PLATE_measure_thickness(std::ranges::max(ES_solid_ask_faces(body), {}, ES_ask_area));
}
static bool is_true(const PLATE_teller& t) {
    const tag_t part = PART_ask_part_of_object(t.body);
    try {
        const auto told = length_on(t.bearer, PMAN_ask_string("Weld_JointBodyThickness"), part);
        const double measured = at_widest_side(t.body) * PART_millimetres_per_unit(part);
        return told && std::abs(*told - measured) < 0.005 * measured;
    } catch (const KYR::Error::Exception&) { // it is no number
        ERROR_acknowledge();
        return false;
    }
}
std::vector<PLATE_teller> PLATE_ask_true_tellers(tag_span bodies) {
    std::vector<PLATE_teller> tellers;
    for (const tag_t body : bodies) tellers.push_back({body, body});
    if (bodies.size() == 1) tellers.push_back({PART_ask_part_of_object(bodies[0]), bodies[0]});
    std::erase_if(tellers, std::not_fn(is_true));
    return tellers;
}
double PLATE_tell_again(std::span<const PLATE_teller> tellers) {
    double now = 0;
    for (const PLATE_teller& t : tellers) {
        if (is_true(t)) continue;
        const std::string title = PMAN_ask_string("Weld_JointBodyThickness");
        const std::string text = fmt::format("{:.6g}", at_widest_side(t.body));
        now = std::stod(text);
        if (KYR::Attr::HasUserAttribute(t.bearer, title, KYR::Attr::Type::string))
            KYR::Attr::SetUserAttribute(t.bearer, title, text);
        else
            KYR::Attr::SetUserAttribute(t.bearer, title, now);
    }
    return now;
}
