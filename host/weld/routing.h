// Routing ports: the ends at which pipes and fittings are connected, and what the routing library tells about them.
#pragma once
#include "host/part/entity.h"

namespace KYR::Routing {
class Port : public ENTITY {
    OM_BEGIN(Port, ENTITY)
    OM_JOURNAL_CLASS("QVOpen.Routing.Port")
    OM_ATTRIBUTE(1, Point3, Position, m_position)
    OM_ATTRIBUTE(2, Vector3, Direction, m_direction, 0, 0, 1) // unit length, out of the pipe
    OM_ATTRIBUTE(3, double, Diameter, m_diameter)
    OM_ATTRIBUTE(4, double, Engagement, m_engagement)               // how far the mating pipe goes in
    OM_ATTRIBUTE(5, std::vector<OM::Ref<ENTITY>>, Curves, m_curves) // curves and edges that a weld could follow
    // An extracted port has nothing of its own but these: it shows a port of a component in another part.
    OM_ATTRIBUTE(6, OM::Ref<Port>, Source, m_source)
    OM_ATTRIBUTE(7, OM::Ref<ENTITY>, Xform, m_xform)
    OM_PUBLIC
    static constexpr int type = 221;
    bool is_extracted() const { return m_source.tag != 0; }
    ES_type entity_type() const override { return {type, 0}; }
    bool is_displayable() const override { return !is_extracted(); }
    bool is_auxiliary() const override { return is_extracted(); }
};

// An occurrence is told as the work part sees it, every other port as its own part does.
struct PortWeldData {
    int code = 0;
    Point3 point{};
    Vector3 direction{};
    double diameter = 0, engagement = 0;
    std::vector<tag_t> curves{}; // in the part of the port itself,
    Matrix4 place{};             // from which this leads to the part that sees it
};

// Ask for it by KYR::System::GetInterface<LibPathnetInterface>("libpathnet").
struct LibPathnetInterface {
    virtual ~LibPathnetInterface() = default;
    virtual PortWeldData
    AskWeldData(tag_t port) = 0; // Fault::no_port_data for one without a diameter, or without its source
    virtual std::vector<tag_t> FindPortsAt(const Point3& in_work_part) = 0; // as the displayed assembly shows them
    virtual bool IsInWorkPart(tag_t port) = 0;
    virtual tag_t ExtractPort(tag_t port) = 0;    // into the work part, where it follows the port and its component
    virtual tag_t AskShownSource(tag_t port) = 0; // the occurrence that an extracted one stands for; else the port
};
} // namespace KYR::Routing

tag_t ROUTE_create_port(tag_t part, const KYR::Routing::PortWeldData&);
