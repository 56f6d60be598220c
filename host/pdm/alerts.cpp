// Tells the navigator of the design features that stand for a feature.
#include "host/pdm/alerts.h"
#include "host/pdm/design_feature.h"
#include "host/ui/part_navigator.h"

void KYR::Automotive::Utils::NotifyDesignFeatureAlertUpdated(tag_t feature) {
    const auto* part = OM::find_as<PART_part>(PART_ask_part_of_object(feature));
    if (!part || !(part->IsDesignFeature() || part->IsDesignControlElement())) return;
    for (const OM::Object* o : OM::referencing(feature, Part::PdmDesignFeature::ThisClass()))
        PN_notify_object_updated(o->ask_tag());
}
