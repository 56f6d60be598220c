// Pipe joints, which run round a pipe at a routing port. All of it as the work part sees it.
#pragma once
#include "host/weld/routing.h"
#include "weld/kinds/joint/path.h"

namespace KYR::Weld::Joints {
Routing::LibPathnetInterface* Pathnet(); // null: there is no routing library
Routing::PortWeldData AskPortData(tag_t port);

// The longest curve of the port that lies in its plane, else a circle of its diameter.
std::optional<Path> CreatePipeJointCurve(tag_t port);
Pieces BodiesAtPort(tag_t port);                   // the solids that are joined there
tag_t CreateExtractionForRoutingPort(tag_t port);  // one that lies in the work part stays
void FindPortsInPart(tag_t part, tag_list& ports); // adds them as the displayed assembly shows them, each once
} // namespace KYR::Weld::Joints
