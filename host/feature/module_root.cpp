// The working features of a command, and the search for source files of linked geometry.
#include "host/feature/module_root.h"
#include "host/feature/links.h"
#include "host/system/lasting.h"
#include <algorithm>
#include <filesystem>
#include <map>

namespace KYR {
namespace {
struct Memory {
    std::vector<ModuleRoot::FeatureInfo> working;
    std::optional<std::map<std::filesystem::path, bool>> files; // there or not; kept while somebody asks for that
};
Lasting<Memory> memory;
ModuleRoot::FeatureInfo& entry(tag_t feature, ModuleRoot::Status status) {
    auto& all = memory().working;
    const auto i = std::find_if(all.begin(), all.end(), [&](const auto& w) { return w.feature == feature; });
    return i != all.end() ? *i : all.emplace_back(ModuleRoot::FeatureInfo{feature, status});
}
bool is_there(const std::filesystem::path& file) {
    auto& known = memory().files;
    if (!known) return std::filesystem::exists(file);
    const auto [i, first] = known->try_emplace(file);
    if (first) i->second = std::filesystem::exists(file);
    return i->second;
}
} // namespace

void ModuleRoot::AddWorkingFeatures(std::span<FEATURE_RECORD* const> features, Status status) {
    for (const FEATURE_RECORD* f : features) {
        FeatureInfo& w = entry(f->ask_tag(), status);
        if (w.status != Status::newly_created) w.status = status;
    }
}
void ModuleRoot::AddWorkingFeatureReference(tag_t feature, int method, tag_t parent) {
    FeatureInfo& w = entry(feature, Status::modified);
    w.method = method;
    w.parent = parent;
}
void ModuleRoot::EmptyWorkingFeatures() { memory().working.clear(); }
std::vector<ModuleRoot::FeatureInfo> ModuleRoot::AskWorkingFeatures() {
    return those(memory().working, [](const FeatureInfo& w) { return OM::find(w.feature); });
}

bool ModuleRoot::HasSourcePartFileMissing(const std::set<FEATURE_RECORD*>& features) {
    return std::any_of(features.begin(), features.end(), [](const FEATURE_RECORD* f) {
        const auto* link = parms_of<LinkedGeometryParms>(f);
        return link && !link->IsLoaded() && !link->AskSourceFile().empty() && !is_there(link->AskSourceFile());
    });
}
void ModuleRoot::ManageLinkedSourcePartInformation(bool keep) {
    if (keep && !memory().files) memory().files.emplace();
    if (!keep) memory().files.reset();
}
} // namespace KYR
