// What the finder found becomes what a weld picks: faces of other components, mostly through links in the weld's part.
#pragma once
#include "host/builder/sc_collector.h"
#include "host/feature/record.h"

namespace KYR::Weld::Utils {
enum class LinkMethod { none = -1, faces, bodies, promotions }; // none: the collector picks in the components
struct LinkOptions {
    LinkMethod method = LinkMethod::none;
    int layer = -1;                   // of new links; below 1 they stay where they are made
    FEATURE_RECORD* before = nullptr; // new links come in front of this feature
};

// One or two rules for each group, whose faces lie in one part: one for the links that the collector has already, one
// for the rest. Without any rule it stays as it is. Answers how far the centre of its faces has moved.
Vector3 ConnectionFinderUpdateCollectorFromFaceSets(std::span<const tag_list> groups, const LinkOptions&,
                                                    SC_collector*);
// Forgets all that it picked, its links too.
void ConnectionFinderUpdateCollectorFromFaces(tag_span faces, const LinkOptions&, SC_collector*);
} // namespace KYR::Weld::Utils
