// Collects the design features under a part.
#include "host/pdm/contents.h"

using KYR::Assy::Subset::SubsetInstance;
using KYR::Part::PdmDesignFeature;

std::vector<PdmDesignFeature*> PDM_ask_design_features(tag_t part) {
    KYR::OM::Set found;
    const auto look_in = [&](tag_t p) {
        if (!p) return; // not loaded
        for (const KYR::OM::Object* o : KYR::OM::objects_of(p, PdmDesignFeature::ThisClass()))
            found.insert(o->ask_tag());
    };
    look_in(PART_ask(part).ask_tag());
    for (const tag_t c : OCC_ask_all_children_of_part_occ(OCC_ask_root_of_occ_part(part)))
        look_in(OCC_ask_prototype_of_occ(c));
    if (const SubsetInstance* i = PART_ask(part).IsSubset() ? KYR::OCC::GetSubsetInstanceForPart(part) : nullptr)
        for (const PdmDesignFeature* f : i->GetDesignFeatureComponentPaths()) found.insert(f->ask_tag());
    std::vector<PdmDesignFeature*> out;
    for (const tag_t t : found) out.push_back(KYR::OM::find_as<PdmDesignFeature>(t));
    return out;
}
