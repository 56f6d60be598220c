// A label that a feature keeps for some of its faces: the objects that they were drawn from.
// Other libraries hand such labels to features, which only store them.
#pragma once
#include "host/om/object.h"

namespace KYR {
class LABEL_tag_labels : public OM::SubObject {
    OM_BEGIN(LABEL_tag_labels, SubObject)
    OM_ATTRIBUTE(1, std::vector<OM::Tag>, Tags, m_tags)
    OM_PUBLIC
    tag_t FindMatch(std::span<const OM::Owned<LABEL_tag_labels>>) const; // its first tag that one of them has; 0: none
};
} // namespace KYR
