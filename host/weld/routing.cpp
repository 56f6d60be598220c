// The routing library: ports as other parts see them.
#include "host/weld/routing.h"
#include "host/om/refs.h"
#include "host/part/context.h"
#include "host/part/faults.h"
#include "host/part/xform.h"
#include "host/system/error.h"
#include "host/system/library.h"

// Creates ports and answers questions about them through one static object, published as
// "libpathnet". A port made by ROUTE_create_port stores its own geometry, whereas an extracted one
// holds just a source and a transform and is read through them. Weld data passes through placed(),
// which applies the matrix that leads to the coordinates wanted.
OM_REGISTER(KYR::Routing::Port, 0, 0, "host", 1)

using namespace KYR;
using Routing::Port;
using Routing::PortWeldData;

tag_t ROUTE_create_port(tag_t part, const PortWeldData& d) {
    Vector3 direction = d.direction;
    // One sum tests all the numbers, as a NaN or an infinity in any of them carries through. The
    // comparisons below would let a NaN diameter pass.
    const bool finite = std::isfinite(length(d.point - Point3{}) + length(direction) + d.diameter + d.engagement);
    if (!finite || VEC3_unitize(direction) <= 1e-10 || d.diameter < 0 || d.engagement < 0)
        ERROR_raise(Fault::wrong_argument, "A port needs a place, a direction, and sizes that are not negative");
    std::vector<OM::Ref<ENTITY>> curves;
    for (const tag_t t : d.curves) curves.push_back(OM::Ref<ENTITY>::of(DIEDES_UTILS_OCC_ask_prototype_of_tag(t)));
    Port* port = OM::create<Port>(PART_ask(part).ask_tag());
    port->SetPosition(d.point);
    port->SetDirection(direction);
    port->SetDiameter(d.diameter);
    port->SetEngagement(d.engagement);
    port->SetCurves(curves);
    return port->ask_tag();
}

namespace {
Port* prototype(tag_t t) { return OM::find_as<Port>(DIEDES_UTILS_OCC_ask_prototype_of_tag(t)); }
// Undoes the placement of the work occurrence; without one there is nothing to undo.
Matrix4 root_to_work() {
    return CONTEXT_ask_work_occ() ? inverse(OCC_ask_transform_of_occurrence(CONTEXT_ask_work_occ())) : Matrix4{};
}
PortWeldData placed(const Port* port, const Matrix4& place) {
    if (!port) return {Fault::no_port_data};
    Vector3 direction = apply(place, port->GetDirection());
    // The stored direction has unit length, so its length after the transform is the scale of the
    // matrix. With a scale of 25.4, a diameter of 2 becomes 50.8.
    const double scale = VEC3_unitize(direction);
    // A diameter of 0 can be stored, but is reported here as no port data, with the other fields
    // still filled.
    return {port->GetDiameter() > 0 ? 0 : Fault::no_port_data,
            apply(place, port->GetPosition()),
            direction,
            port->GetDiameter() * scale,
            port->GetEngagement() * scale,
            OM::living_tags(port->GetCurves()),
            place};
}

struct Pathnet final : Routing::LibPathnetInterface {
    PortWeldData AskWeldData(tag_t t) override {
        const Port* port = prototype(t);
        // A broken transform is caught before its matrix is asked for; a lost source reaches
        // placed() as null and gives the same fault.
        if (port && port->is_extracted())
            return XFORM_is_broken(port->GetXform().tag)
                       ? PortWeldData{Fault::no_port_data}
                       : placed(port->GetSource(), XFORM_ask_xform(port->GetXform().tag));
        return placed(port, OCC_is_occurrence(t) ? concat_matrices(root_to_work(), OCC_ask_transform_of_occurrence(t))
                                                 : Matrix4{});
    }
    std::vector<tag_t> FindPortsAt(const Point3& p) override {
        constexpr double near = 0.0254; // millimetres
        std::vector<tag_t> ports = ES_cycle_entities_by_subtype(CONTEXT_ask_root_part(), Port::type, 0);
        std::erase_if(ports, [&](tag_t t) {
            // Both points are compared in work part coordinates, and the distance is then turned
            // into millimetres: 0.0005 inch is 0.0127 and stays, 0.002 inch is 0.0508 and goes.
            // Extracted ports are dropped, so that a place does not yield both a source and its
            // copy.
            const Point3 own = prototype(t)->GetPosition();
            const Point3 seen = apply(root_to_work(), OCC_is_occurrence(t) ? OCC_transform_point(t, own) : own);
            return prototype(t)->is_extracted() ||
                   distance(seen, p) * PART_millimetres_per_unit(CONTEXT_ask_work_part()) > near;
        });
        return ports;
    }
    bool IsInWorkPart(tag_t t) override {
        return OCC_is_occurrence(t) ? OCC_ask_part_occurrence(t) == CONTEXT_ask_work_occ()
                                    : PART_ask_part_of_object(t) == CONTEXT_ask_work_part();
    }
    tag_t ExtractPort(tag_t t) override {
        if (IsInWorkPart(t)) return DIEDES_UTILS_OCC_ask_prototype_of_tag(t);
        // Going back to the shown source first links the new port to the original, not to another
        // extracted port.
        const tag_t shown = DIEDES_UTILS_OCC_ask_occ_of_tag(AskShownSource(t));
        if (!prototype(shown)) return 0;
        const tag_t component = OCC_ask_part_occurrence(shown);
        Port* port = OM::create<Port>(CONTEXT_ask_work_part());
        port->SetSource(prototype(shown));
        port->SetXform(OM::Ref<ENTITY>::of(XFORM_assy_context_find_or_create(CONTEXT_ask_work_occ(), component)));
        return port->ask_tag();
    }
    tag_t AskShownSource(tag_t t) override {
        const Port* port = prototype(t);
        // Falls back to the given tag when the port is not extracted, its source is gone, or no
        // occurrence of it is found.
        const tag_t shown = port && port->is_extracted() && port->GetSource()
                                ? XFORM_ask_occ_in_assembly(port->GetXform().tag, port->GetSource().tag)
                                : 0;
        return shown ? shown : t;
    }
} pathnet;
// Stands after pathnet because objects in one file are constructed in order, so the interface
// exists before it is published.
const System::LibraryCallbackRegistrant published(static_cast<Routing::LibPathnetInterface*>(&pathnet), {},
                                                  "libpathnet");
} // namespace
