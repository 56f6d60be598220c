// The numbers that the features of each part have. A script that makes thousands of welds asks for them once for each,
// so only features that changed since are read again.
#pragma once
#include "host/feature/record.h"
#include "host/om/changes.h"
#include <map>
#include <optional>
#include <unordered_map>

namespace KYR::Weld {
class UsedNumbers {
  public:
    struct Entry {
        int among; // the category, or whatever else has numbers of its own
        int number;
        std::vector<tag_t> holders; // objects beside the feature that hold the number
    };
    explicit UsedNumbers(std::optional<Entry> (*read)(FEATURE_RECORD&)) : m_read(read) {}
    const std::vector<int>& Of(tag_t part, int among); // ascending
    std::vector<int> ShownIn(tag_t part, int among);   // also those of its components; ascending

  private:
    void Refresh();
    void Read(tag_t feature);
    struct Known {
        std::vector<int>* numbers;
        Entry entry;
    };
    std::optional<Entry> (*m_read)(FEATURE_RECORD&);
    OM::Changes m_changes;
    std::map<std::pair<int, tag_t>, std::vector<int>> m_numbers; // by category and part
    std::unordered_map<tag_t, Known> m_known;                    // by feature
    std::unordered_map<tag_t, tag_t> m_features;                 // by holder
};
} // namespace KYR::Weld
