// What scripts need to prepare a structure for its welding joints: routing ports, the axes of a ship, marking lines.
#include "host/jam/describe.h"
#include "host/part/occurrence.h"
#include "host/weld/routing.h"
#include "host/weld/ship.h"

namespace port {
// Describes routing ports, the route manager and the ship manager to scripts by thin functions
// that pass their arguments on to the host. A port may be given as an occurrence: its attributes
// are read from the prototype, and the position is then carried into the assembly. Each namespace
// sets JA_PREFIX for its own table and takes it back at the end, so that the next can set another.
#define JA_PREFIX HOST_ROUTING_PORT
CLASS(KYR::Routing::Port, "QVOpen.DisplayableObject", 0, tag)
static const B& own(tag_t t) {
    // The prototype is looked up first because the attributes are kept there; a tag of another
    // kind gives null and must not get past wrong_kind.
    const B* port = KYR::OM::find_as<B>(DIEDES_UTILS_OCC_ask_prototype_of_tag(t));
    if (!port) wrong_kind(B::journalClass);
    return *port;
}
static Point3 position(tag_t t) {
    return OCC_is_occurrence(t) ? OCC_transform_point(t, own(t).GetPosition()) : own(t).GetPosition();
}
GET(Position, position)
GET(Diameter, ([](tag_t t) { return own(t).GetDiameter(); }))
#undef JA_PREFIX
} // namespace port

namespace routes {
#define JA_PREFIX HOST_ROUTE_MANAGER
NAMED_CLASS(void, "QVOpen.Routing.RouteManager", "QVOpen.TaggedObjectCollection", 0, tag)
static tag_t create_port(tag_t part, Point3 point, Vector3 direction, double diameter, double engagement,
                         tag_list curves) {
    // The fields are filled by position, with 0 for the code; place is left at its default.
    return ROUTE_create_port(part, {0, point, direction, diameter, engagement, curves});
}
METHOD(CreatePort, create_port, in("position"), in("direction"), in("diameter"), in("engagement"), in("curves"),
       result("port", "QVOpen.Routing.Port"))
#undef JA_PREFIX
} // namespace routes

namespace ship {
#define JA_PREFIX HOST_SHIP_MANAGER
// This manager hands over no tag of its own, so the part is listed as an argument below, which
// CreatePort does not need.
NAMED_CLASS(void, "QVOpen.Ship.ShipManager", "QVOpen.TaggedObjectCollection", 0, none)
static void set_axes(tag_t part, Vector3 x, Vector3 y) {
    KYR::Ship::CoreUtils::SetShipCoordinateSystemDirection(part, x, y);
}
static FEATURE_RECORD* mark(tag_list standing, tag_list marked) {
    return &KYR::Ship::CreateMarkingLine(standing, marked);
}
METHOD(SetShipCoordinateSystem, set_axes, in("part", "QVOpen.Part"), in("xdirection"), in("ydirection"))
METHOD(CreateMarkingLine, mark, in("standingfaces", "QVOpen.Face"), in("markedfaces", "QVOpen.Face"), result("feature"))
#undef JA_PREFIX
} // namespace ship
