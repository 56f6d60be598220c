// Which object that a feature has made comes from which of its inputs. With it the feature gives its outputs the same
// tags in each build.
#pragma once
#include "host/om/object.h"

namespace KYR {
class TRACK_label_table : public OM::SubObject {
    OM_BEGIN(TRACK_label_table, SubObject)
    OM_MEMBER(1, std::vector<OM::Tag>, m_sources) // in pairs
    OM_MEMBER(2, std::vector<OM::Tag>, m_targets)
    OM_PUBLIC
    struct Entry {
        tag_t source, target;
    };
    void Set(std::span<const Entry>);
    std::vector<tag_t> AskTargets(tag_t source) const; // the living ones, in their order
    void on_loaded() override {
        if (m_sources.size() != m_targets.size()) OM::raise_damaged_value();
    }
};
} // namespace KYR
