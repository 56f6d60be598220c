// Lays the cuts of both plates into one section across the joint, and measures what lies between them.
#include "weld/kinds/edgeprep/opening.h"
#include "host/geometry/curve.h"
#include "host/math/groups.h"
#include "host/math/unit.h"
#include "host/part/xform.h"
#include "weld/kinds/edgeprep/faults.h"
#include "weld/kinds/edgeprep/planned_bevel.h"
#include "weld/kinds/joint/joint_split.h"
#include "weld/kinds/joint/plates.h"
#include <fmt/format.h>

namespace KYR::Weld::Bevels {
using namespace Joints;

namespace {
constexpr double tiny = 1e-8, least_opening = 1e-7;

struct Face { // of a plate, on one of its sides
    Pieces pieces{};
    Vector3 place{}, out{};
};
// One plate in the section: x leads out of it to the other one, y through it from its upper side. Places are told from
// the joint, or from where the plate has its root on the floor.
struct Cut {
    Bevel bevel{};
    std::array<Vector3, 6> ends{}; // of its steps, from the top
    std::array<Face, 2> faces{};   // above and below, which need not be parallel
    Vector3 floor{};               // out of the plate that this one stands on
    double lean = 0;               // of two that are butted, and between one that stands and its floor; in DEGREES
    Frame frame{};                 // where the section is

    bool IsBevelled(Position at) const { return bevel[at].angle != 0; }
    double Land() const {
        double land = 0;
        for (const Step& step : bevel.steps) land += step.angle == 0 ? step.thickness : 0;
        return land;
    }
    const Vector3& Root(Position at) const { return ends[at == Position::Lower ? 3 : 2]; }
    const Vector3& Toe(Position at) const { return ends[at == Position::Lower ? 4 : 1]; }
    const Step& Chamfer(Position at) const {
        return bevel[at == Position::Lower ? Position::LowerChamfer : Position::UpperChamfer];
    }
};

Point3 place_on_face(const Frame& f, Type type) { return IsStanding(type) ? f.OnMoldFace() : f.origin; }
// Straight through the plate from the faces along which the joint runs: at its end, where a short taper begins, and
// behind a bevel that it has already. Over the web of a beam its flange has no such face.
Face face_behind(const Pieces& faces, const Course& course, double depth, const Frame& section, Type type) {
    struct Place {
        Face face;
        double through, aside;
    };
    std::vector<Place> places;
    for (const Piece& body : BodiesOf(faces)) {
        const BV_list all = BV_BODY_ask_faces(PX_ask_ptag_of_ky_eid(body.entity));
        const FaceFinder finder{BV_span(all)};
        const Matrix4 to_here = XFORM_ask_place(body.xform), from_here = inverse(to_here);
        const auto through = [&](const Frame& f, double behind_end) -> std::optional<FaceHit> {
            const Point3 inside = place_on_face(f, type) - f.x * behind_end + f.y * fine;
            for (const FaceHit& hit : finder.ray(apply(from_here, inside), apply(from_here, f.y)))
                if (dot(apply(to_here, hit.normal), f.y) > 0.5) return hit;
            return {};
        };
        for (const Leg& leg : course.legs)
            for (const Frame& f : std::span(leg).subspan(1, leg.size() - 2)) {
                auto hit = through(f, 4 * fine);
                if (!hit || std::abs(hit->distance - depth) > 0.02 * depth) hit = through(f, depth);
                if (!hit) continue;
                const auto in_section = [&](const Vector3& v) { return Vector3{dot(v, f.x), dot(v, f.y)}; };
                places.push_back({{{{pxlook(all[static_cast<std::size_t>(hit->index)]), body.xform}},
                                   in_section(apply(to_here, hit->point) - f.origin),
                                   unit(in_section(apply(to_here, hit->normal)))},
                                  hit->distance,
                                  distance(f.on_path, section.on_path)});
            }
    }
    // Behind the corner that it makes with another one a plate goes on.
    const double least = places.empty() ? 0 : std::ranges::min(places, {}, &Place::through).through;
    if (places.empty() || least > 1.5 * depth) return {};
    std::erase_if(places, [&](const Place& p) { return p.through > 1.5 * least; });
    Face far = std::ranges::min(places, {}, &Place::aside).face;
    for (const Place& p : places) AddOnce(far.pieces, p.face.pieces);
    return far;
}

// An open joint may end at a window that parts the faces of a plate, or run along one wall of a tube.
Pieces beside(const Path& path, const Pieces& faces) {
    if (faces.empty() || IsClosed(path)) return faces;
    Scene scene;
    const OwnedList curves(path.curves(path.first(), path.last()));
    const auto way = [&](const Piece& face) { return BV_range(scene(face), curves.get()).distance; };
    const double least = std::ranges::min(each(faces, way));
    return those(faces, [&](const Piece& face) { return way(face) < least + 2 * mm; });
}
// In the middle; round a tube that leans, where it stands most upright: on its heel the bevel may open nothing.
const Frame& section_of(const Course& course, const PlateEdge& edge, double angle) {
    const Leg& middle = course.legs[course.legs.size() / 2];
    const Frame* best = &middle[middle.size() / 2];
    if (!IsStanding(edge.type) || angle < 90) return *best;
    const auto lean = [&](const Frame& f) { return std::abs(dot(edge.target.Nearest(f.origin).normal, f.y)); };
    for (const Leg& leg : course.legs)
        for (const Frame& f : leg)
            if (lean(f) < lean(*best) - 1e-3) best = &f;
    return *best;
}
Cut cut_of(const Joint& joint, const Picks& picks, Side side, tag_t curve) {
    SidePicks own = PicksOfSide(picks, side);
    const PlateEdge edge(picks, own, curve, {});
    own.source = beside(edge.path, own.source);
    const PlannedBevel planned(joint, picks, side, edge, {});
    const Course course = planned.CourseAlong(edge);
    const bool stands = IsStanding(picks.type);
    const Frame& f = section_of(course, edge, planned.angle);

    Cut cut{planned.own};
    cut.frame = f;
    for (Step& step : cut.bevel.steps)
        if (step.thickness <= 0) step.angle = 0;
    const Vector3 offset = stands ? Vector3{} : f.origin - f.on_path, start{dot(offset, f.x), dot(offset, f.y)};
    std::ranges::transform(EndsOfSteps(picks.type, planned.own, planned.other, planned.angle, fine), cut.ends.begin(),
                           [&](const Point2& p) {
                               return start + Vector3{p.x, p.y};
                           });
    const Vector3 on_face = place_on_face(f, picks.type) - f.origin;
    cut.faces = {Face{own.source, {dot(on_face, f.x), dot(on_face, f.y)}, {0, -1}},
                 face_behind(own.source, course, planned.own.Depth(), f, picks.type)};
    Faces other;
    if (!stands) {
        other.Add(PicksOfSide(picks, Other(side)).source, {});
        for (const Leg& along : course.legs) // mitred tubes lie in one plane above and below their corner only
            for (const std::size_t quarter : {1, 2, 3}) {
                const Frame& at = along[quarter * (along.size() - 1) / 4];
                const Vector3 own_side = edge.source.Nearest(at.on_path).normal, its = other.Nearest(at.on_path).normal;
                cut.lean = std::max(cut.lean, AskFilletWeldAngle(at.onwards, own_side, its).angle);
            }
        return cut;
    }
    cut.lean = planned.angle;
    const Vector3 floor = edge.target.Nearest(f.origin).normal;
    cut.floor = unit(Vector3{dot(floor, f.x), dot(floor, f.y)});
    if (!course.mirror) return cut;
    std::swap(cut.faces[0], cut.faces[1]);
    for (Vector3* v : {&cut.faces[0].place, &cut.faces[0].out, &cut.faces[1].place, &cut.faces[1].out, &cut.floor})
        v->y = -v->y;
    return cut;
}

// ---- plates that lie beside each other ------------------------------------------------------------------------------

std::string misfit_of(const Cut& a, const Cut& b, Position at, Type type, double to_part) {
    if (a.lean > 1)
        return type == Type::Corner ? "the plates fold at this corner" : "the plates do not lie in one plane";
    if (a.IsBevelled(at) && b.IsBevelled(at)) {
        if (a.bevel[at].angle != b.bevel[at].angle) return "the plates have bevels of different angles";
        if (std::abs(a.Land() - b.Land()) > tiny) return "the plates have lands of different heights";
    }
    const Step &first = a.Chamfer(at), &second = b.Chamfer(at);
    if (first.angle != 0 && second.angle != 0) return "both plates are chamfered";
    const double step = std::abs(a.Toe(at).y - b.Toe(at).y);
    if ((first.angle != 0 || second.angle != 0) && step > 0.005 * std::max(first.thickness, second.thickness))
        return fmt::format("the chamfer ends {:.6g} above or below the other plate", step * to_part);
    return "";
}
Opening opening_between(const Cut& first, const Cut& second, Position at, Type type, double to_part) {
    std::array<const Cut*, 2> plates{&first, &second};
    if (first.IsBevelled(at) && !second.IsBevelled(at)) std::swap(plates[0], plates[1]);
    Opening open{at, misfit_of(first, second, at, type, to_part)};
    open.is_folded = first.lean > 1 && type == Type::Corner;
    open.root = -first.Root(at).x - second.Root(at).x;
    open.is_shared = std::min(-first.Root(at).x, -second.Root(at).x) > tiny;
    for (const int i : {0, 1}) {
        const Cut& plate = *plates[i];
        open.plates[i] = &plate == &first ? Side::First : Side::Second;
        open.faces[i] = Shown(plate.faces[at == Position::Lower].pieces);
        open.behind[i] = Shown(plate.faces[at != Position::Lower].pieces);
        open.chamfer = std::max(open.chamfer, plate.Chamfer(at).angle);
        open.depth[i] = at == Position::Middle ? plate.Land() : std::abs(plate.Root(at).y - plate.Toe(at).y);
        if (!plate.IsBevelled(at)) continue;
        ++open.bevelled;
        open.angle += plate.bevel[at].angle;
    }
    if (open.bevelled == 1) open.depth[0] = std::abs(plates[1]->Root(at).y - plates[0]->Toe(at).y);
    open.land = plates[1]->Land();
    if (type == Type::Corner && std::max(first.bevel.root_opening, second.bevel.root_opening) > tiny &&
        open.misfit.empty())
        open.misfit = "only one plate of a corner gives way for a root opening; make that 0";
    return open;
}

// How much wider the gap is below the weld than at the joint, where the plates fold a little.
double widened(const Cut& first, const Cut& second, Position at, bool fills_land) {
    if (distance(first.frame.on_path, second.frame.on_path) > fine) return 0;
    const bool from_above = at != Position::Lower;
    return dot(first.frame.y, second.frame.x) * first.ends[from_above == fills_land ? 3 : 2].y;
}

// ---- a plate that stands on the other -------------------------------------------------------------------------------

Opening opening_over_floor(const Cut& web, const Pieces& floor, Position at, double apart, double to_part) {
    const Face& face = web.faces[at == Position::Lower];
    const Vector3 up = face.out, down_web = up.y < 0 ? Vector3{-up.y, up.x} : Vector3{up.y, -up.x};
    const auto above_floor = [&](const Vector3& p) { return -dot(p, web.floor) / dot(down_web, web.floor); };
    const bool is_bevelled = web.IsBevelled(at);
    const Vector3 wall = is_bevelled ? unit(web.Toe(at) - web.Root(at), 0) : up;
    // Where the plates touch the land keeps the shape that it has, and a bevel goes on down to the floor.
    Vector3 root = web.Root(at);
    if (root.x > -tiny && is_bevelled) root = root - wall * (dot(root, web.floor) / dot(wall, web.floor));
    Opening open{.at = at, .bevelled = 1, .faces = {Shown(floor), Shown(face.pieces)}};
    open.behind = {open.faces[0], Shown(web.faces[at != Position::Lower].pieces)};
    const double depth = std::min(dot(face.place - root, up), web.bevel.Depth()),
                 top = dot(root + wall * (depth / dot(wall, up)), web.floor);
    open.depth = {depth, depth};
    open.angle = std::atan2(-dot(wall, down_web), dot(wall, up)) / degrees;
    open.root = above_floor(root);
    open.land = open.root > tiny ? web.Land() : 0;
    // Without any opening the weld would follow the gap that the bevel has closed, or the plate as that leans.
    if (apart > tiny || std::abs(web.floor.y) > tiny) open.root = std::max(open.root, least_opening);
    if (web.Chamfer(at).angle != 0) open.misfit = "the standing plate is chamfered";
    if (!is_bevelled && std::abs(web.floor.y) > std::sin(1 * degrees)) open.misfit = "a plate leans and has no bevel";
    if (web.lean < 1)
        open.misfit = "its side goes on from that of the other plate, and leaves no corner to fill";
    else if (top < tiny || (is_bevelled && dot(wall, web.floor) < -1e-6))
        open.misfit = "the plate leans farther than its bevel opens";
    else if (top < apart - tiny)
        open.misfit = fmt::format("it ends {:.6g} above the floor, and the plate begins only at {:.6g}", top * to_part,
                                  apart * to_part);
    return open;
}
std::vector<tag_list> connected(const tag_list& faces, bool smoothly) {
    return connected_groups(faces, [smoothly](tag_t a, tag_t b) {
        const Pieces shared = those(EdgesOf(PieceOf(a)), [&](const Piece& e) { return Has(EdgesOf(PieceOf(b)), e); });
        return smoothly ? std::ranges::any_of(shared, IsSmooth) : !shared.empty();
    });
}
// Behind the web of a beam the side of its flange lies in two halves, which get a weld each. None goes round corners
// that are sharp or clipped on one plate and rounded on the other.
std::vector<Opening> in_parts(Opening open, bool stands, const Path& path) {
    const std::array parts{connected(open.faces[0], false), connected(open.faces[1], false)};
    const std::array sides{connected(open.faces[0], true), connected(open.faces[1], true)};
    const std::size_t halves = std::max<std::size_t>({1, parts[0].size(), parts[1].size()});
    const bool is_cornered = halves > 1 ? GoesRound(path) : !stands && sides[0].size() != sides[1].size();
    if (open.misfit.empty() && is_cornered)
        open.misfit = "the corners are sharp or clipped on one plate and rounded on the other; without the joint "
                      "fillet.js names grooves beside them";
    std::vector<Opening> all(halves, open);
    for (std::size_t i = 0; i < halves; ++i)
        for (const int side : {0, 1})
            if (!parts[side].empty()) all[i].faces[side] = parts[side][std::min(i, parts[side].size() - 1)];
    if (halves == 1) return all;
    const int divided = parts[1].size() == halves;
    Scene scene;
    const auto place = [&](const Opening& part) { // as a share of the path
        const Box3& box = scene.Box(PieceOf(part.faces[divided][0]));
        return PlaceOf(path, middle(box.lo, box.hi)) / path.length();
    };
    std::ranges::sort(all, {}, place);
    for (std::size_t i = 1; i < halves; ++i)
        all[i - 1].along[1] = all[i].along[0] = (place(all[i - 1]) + place(all[i])) / 2;
    return all;
}
} // namespace

std::vector<Opening> OpeningsOf(const Joint& joint, tag_t curve) {
    const Picks picks = joint.AskPicks();
    if (picks.type == Type::Lap) return {};
    const bool stands = IsStanding(picks.type);
    std::vector<Cut> cuts{cut_of(joint, picks, Side::First, curve)};
    if (!stands) cuts.push_back(cut_of(joint, picks, Side::Second, curve));
    Scene scene;
    const double apart = stands ? GapOf(scene, picks) : 0, to_part = scale_of(joint.ask_part()).to_part;

    const auto is_misfit = [&](const JointSplit::Misfit& m) {
        return m.curve == curve && std::abs(m.made_for - m.plate) > 0.005 * m.plate;
    };
    const bool fits = std::ranges::none_of(joint.Split()->FindMisfits(), is_misfit);

    const Path path = PathOfCurve(curve);
    std::vector<Opening> all;
    for (const Position at : {Position::Upper, Position::Lower, Position::Middle}) {
        const bool is_bevelled = std::ranges::any_of(cuts, [at](const Cut& cut) { return cut.IsBevelled(at); });
        if (at == Position::Middle ? !all.empty() : !is_bevelled) continue;
        Opening open = stands ? opening_over_floor(cuts[0], picks[target_face], at, apart, to_part)
                              : opening_between(cuts[0], cuts[1], at, picks.type, to_part);
        if (at == Position::Middle && !open.is_folded && (open.root < tiny || cuts[0].Land() <= 0)) continue;
        if (!all.empty() || !is_bevelled || open.root < fine) open.land = 0; // the first side fills it
        if (!stands && open.root > tiny) open.root += widened(cuts[0], cuts[1], at, open.land > 0 || !is_bevelled);
        if (std::ranges::any_of(cuts, [](const Cut& cut) { return cut.bevel[Position::Middle].angle != 0; }))
            open.misfit = "a land is not square";
        if (open.faces[0].empty() || open.faces[1].empty()) open.misfit = "a plate has no even thickness there";
        if (!fits) open.misfit = "they are made for a plate of another thickness";
        std::ranges::move(in_parts(open, stands, path), std::back_inserter(all));
    }
    return all;
}
} // namespace KYR::Weld::Bevels
