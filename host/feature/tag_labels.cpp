// Labels of faces are alike when they name a common object.
#include "host/feature/tag_labels.h"

OM_REGISTER(KYR::LABEL_tag_labels, 0, 0, "host", 1)

tag_t KYR::LABEL_tag_labels::FindMatch(std::span<const OM::Owned<LABEL_tag_labels>> others) const {
    for (const tag_t own : m_tags)
        for (const LABEL_tag_labels* other : others)
            for (const tag_t theirs : other ? other->m_tags : std::vector<OM::Tag>{})
                if (theirs == own) return own;
    return 0;
}
