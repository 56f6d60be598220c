// Faces of components come into the work part through links: by themselves, or with their whole bodies.
#pragma once
#include "host/builder/sc_collector.h"
#include "host/feature/record.h"

namespace KYR::Weld::Utils {
enum class LinkMethod { none = -1, faces, bodies, promotions }; // none: the collector picks in the components
struct LinkOptions {
    LinkMethod method = LinkMethod::none;
    int layer = -1;                   // of new links; below 1 they stay where they are made
    FEATURE_RECORD* before = nullptr; // the links come in front of this feature
    // Links of faces that the part has already are used again. Those of bodies always are: two welds cut one plate.
    bool reuse = false;
    const FEATURE_RECORD* latest = nullptr; // but none that is later than this
};
struct LinkedFaces {
    tag_list faces; // one for each that was given: itself in the work part, 0 when it cannot be linked
    std::vector<FEATURE_RECORD*> links; // behind them, each once
};
// One link for each body that the faces come from. Raises 1750007 and 3630062 for promotions that cannot be made.
LinkedFaces LinkFaces(tag_span faces, const LinkOptions&);
} // namespace KYR::Weld::Utils
