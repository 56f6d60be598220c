// What the welding module remembers while the program runs: the features of the command at work, for customer exits,
// and which source files of linked geometry are there.
#pragma once
#include "host/feature/record.h"
#include <set>

namespace KYR {
class ModuleRoot {
  public:
    enum class Status { modified = 0, newly_created = 1, not_used = 2 };
    struct FeatureInfo {
        tag_t feature;
        Status status;
        int method = 0;   // how a weld point was made
        tag_t parent = 0; // the feature that it was made from
    };

    static void AddWorkingFeatures(std::span<FEATURE_RECORD* const>, Status); // a new one stays new when it is edited
    static void AddWorkingFeatureReference(tag_t feature, int method, tag_t parent);
    static void EmptyWorkingFeatures();
    static int AskSizeWorkingFeatures() { return static_cast<int>(AskWorkingFeatures().size()); }
    static std::vector<FeatureInfo> AskWorkingFeatures(); // those still alive, in the order of adding

    // One of the features links geometry from a part whose file does not exist. A part that is merely not loaded does
    // not count.
    static bool HasSourcePartFileMissing(const std::set<FEATURE_RECORD*>&);
    static void ManageLinkedSourcePartInformation(bool keep); // while on, each file is looked for once
};
} // namespace KYR
