// What the finder found becomes what a weld picks: faces of other components, mostly through links in the weld's part.
#pragma once
#include "weld/base/reconnect/link_faces.h"

namespace KYR::Weld::Utils {
// One or two rules for each group, whose faces lie in one part: one for the links that the collector has already, one
// for the rest. Without any rule it stays as it is. Answers how far the centre of its faces has moved.
Vector3 ConnectionFinderUpdateCollectorFromFaceSets(std::span<const tag_list> groups, const LinkOptions&,
                                                    SC_collector*);
// Forgets all that it picked, its links too.
void ConnectionFinderUpdateCollectorFromFaces(tag_span faces, const LinkOptions&, SC_collector*);
} // namespace KYR::Weld::Utils
