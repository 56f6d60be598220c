// A fillet weld takes the plates that the finder of connected faces found for it: an edit like any other.
#include "weld/fillet/builder.h"
#include "weld/finder/take_faces.h"
#include <memory>

namespace KYR::Weld {
std::vector<tag_t> FilletWeldParms::UpdateFromConnectedFaceFinder(const FaceSets& found, bool) {
    FEATURE_RECORD* f = Feature();
    if (!f) return {};
    const auto destroy = [](WeldJA::FilletBuilder* b) { b->Destroy(); };
    const std::unique_ptr<WeldJA::FilletBuilder, decltype(destroy)> builder(
        WeldJA::FilletBuilderFactory::Create(OM::find_as<PART_part>(f->ask_part()), f), destroy);
    SC_collector* const plates[] = {builder->GetFaceSet1(), builder->GetFaceSet2()};
    for (std::size_t i = 0; i < std::min(found.faces.size(), std::size(plates)); ++i)
        if (!found.faces[i].empty()) TakeFaces(*plates[i], found.faces[i]);
    builder->Commit();
    return {}; // links that no weld uses any more went with the edit
}
} // namespace KYR::Weld
