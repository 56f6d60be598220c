// Finds the path and the bodies of a pipe joint.
#include "weld/kinds/joint/pipe.h"
#include "host/part/body.h"
#include "host/part/context.h"
#include "host/part/entity_type.h"
#include "host/part/xform.h"
#include "host/system/library.h"
#include "weld/base/terms/work_place.h"
#include "weld/kinds/joint/faults.h"
#include <numbers>

namespace KYR::Weld::Joints {
// Turns a routing port into the course of its weld and into the solids that meet there. Both start
// from AskPortData, and an error code in its answer ends them with an empty result. Curves of the
// port have precedence; a circle is built when none of them lies in the port's plane, and for a
// pipe with engagement the bodies around the port then decide where its centre lies. Port data
// come in units of the part and are scaled to metres before they meet kernel geometry.
Routing::LibPathnetInterface* Pathnet() { return System::GetInterface<Routing::LibPathnetInterface>("libpathnet"); }
Routing::PortWeldData AskPortData(tag_t port) {
    return port && Pathnet() ? Pathnet()->AskWeldData(port) : Routing::PortWeldData{Fault::no_port_data};
}
tag_t CreateExtractionForRoutingPort(tag_t port) { return port && Pathnet() ? Pathnet()->ExtractPort(port) : port; }

// The root part has no occurrence of itself, so its ports are taken by their own tags. Ports
// already in the list stay, so it can be filled from several parts in turn.
void FindPortsInPart(tag_t part, tag_list& ports) {
    if (!OM::find_as<PART_part>(part)) return;
    for (const tag_t port : ES_cycle_entities_by_type(part, Routing::Port::type)) {
        if (OM::find_as<Routing::Port>(port)->is_extracted()) continue;
        for (const tag_t shown : part == CONTEXT_ask_root_part() ? tag_list{port} : OCC_ask_occurrences_of_entity(port))
            if (!std::ranges::count(ports, shown)) ports.push_back(shown);
    }
}

// The box is tested and not the material: the centre of a pipe lies in its bore, where a test
// against the solid would miss it.
static bool is_in_box(Scene& scene, const Piece& body, const Point3& p, double margin) {
    return FACETOPS_ask_is_pt_in_box_3d(p, FACETOPS_increase_box_3d(scene.Box(body), margin));
}
Pieces BodiesAtPort(tag_t port) {
    constexpr double reach = 0.0254;
    const Routing::PortWeldData data = AskPortData(port);
    // Without the routing library AskPortData answers with a fault, so past this line Pathnet() is
    // there.
    if (data.code) return {};
    Scene scene;
    Pieces bodies;
    for (const tag_t other : Pathnet()->FindPortsAt(data.point)) {
        Piece at = PieceOf(other);
        const tag_t part = PART_ask_part_of_object(at.entity);
        if (!at.xform && part != PartAtWork()) // the displayed part, seen from one of its components
            at.xform = XFORM_assy_context_find_or_create(UseAtWork(), 0);
        for (const tag_t body : ES_cycle_entities_by_type(part, EntityType::body))
            if (ES_solid_is_a_solid_body(body) &&
                is_in_box(scene, {body, at.xform}, data.point * scale_of(PartAtWork()).to_kernel, reach))
                AddOnce(bodies, Piece{body, at.xform});
    }
    return bodies;
}

// A curve counts when its plane is parallel to that of the port and its centroid lies in it. Of
// the two circles at a pipe end the outer one wins: diameters of 100 and 90 mm give lengths of
// about 314 and 283 mm.
static std::optional<Path> curve_in_plane(const Routing::PortWeldData& data, const Point3& origin) {
    std::optional<Path> longest;
    for (const tag_t curve : data.curves) {
        const PlacedCurve placed{curve, false, data.place};
        const CurveEvaluator seen({&placed, 1}, PartAtWork());
        const Path path(OwnedList(seen.curves(seen.first(), seen.last())), fine);
        const auto normal = path.plane_normal(fine);
        if (normal && VEC3_is_parallel(*normal, data.direction, std::sin(TOLER_ask_angular_tol() * degrees)) &&
            std::abs(dot(path.centroid() - origin, data.direction)) <= fine &&
            (!longest || path.length() > longest->length()))
            longest = path;
    }
    return longest;
}
// A pipe that is pushed into a socket is welded at the mouth of the socket, where both of them are.
static Point3 centre_of_joint(tag_t port, const Point3& origin, const Vector3& direction, double engagement) {
    if (engagement <= fine) return origin;
    Scene scene;
    const Pieces bodies = BodiesAtPort(port);
    const auto in_all = [&](const Point3& p) {
        return std::ranges::all_of(bodies, [&](const Piece& body) { return is_in_box(scene, body, p, fine); });
    };
    // With the origin at 0, the direction along +x and an engagement of 0.02, this point is -0.02.
    // If one box reaches from -0.08 to -0.02 and the other from -0.04 to 1, only this point lies
    // in both and is taken. Without bodies the origin stays.
    const Point3 back = origin - direction * engagement;
    return !in_all(origin) && in_all(back) ? back : origin;
}
std::optional<Path> CreatePipeJointCurve(tag_t port) {
    const Routing::PortWeldData data = AskPortData(port);
    if (data.code) return std::nullopt;
    const double to_kernel = scale_of(PartAtWork()).to_kernel;
    if (auto own = curve_in_plane(data, data.point * to_kernel)) return own;
    const Point3 centre = centre_of_joint(port, data.point * to_kernel, data.direction, data.engagement * to_kernel);
    const Owned circle(
        BV_CIRCLE_create(centre, data.direction, MTX3_init_z(data.direction).x, data.diameter * to_kernel / 2));
    return Path(Owned(BV_CURVE_trim(circle, {0, 2 * std::numbers::pi})).get());
}
} // namespace KYR::Weld::Joints
