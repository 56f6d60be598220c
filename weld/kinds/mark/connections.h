// What a mark remembers of the panels that it joins: a transform to each of their components, and a collector for each
// face set. A master keeps them for its elements; an element that stands alone has its own.
#pragma once
#include "host/builder/sc_collector.h"
#include "host/part/xform.h"
#include "host/weld/generic.h"

namespace KYR::Weld {
using XformList = std::vector<OM::Ref<XFORM>>;
tag_list TagsOf(const XformList&);                            // 0: missing
XformList ReplacedXforms(const XformList& old, tag_span now); // old ones go, unless others use them
// Of the work part, one for each set whose first face lies in a component or is linked from one.
tag_list XformsOfFaceSets(const std::vector<tag_list>& face_sets);
int CheckXforms(const FEATURE_RECORD&, const XformList&); // 0, or 5 and a line in the log

// The collector that picks these faces now: the one given, else a new one of the work part. 0 for neither.
tag_t PopulateCachedFaceCollector(tag_span faces, tag_t collector);
void UpdateCachedFacesObject(DIEDES_GENERIC_tag& cache, const tag_list& collectors); // the old ones go
void CacheFaceSets(DIEDES_GENERIC_tag& cache, const std::vector<tag_list>& face_sets);
bool AreAllFound(const FaceSets&); // there are some, and none is empty
} // namespace KYR::Weld
