// The design feature of a weld: found, made, and kept up to date. Outside a collaborative design nothing happens here.
#pragma once
#include "weld/base/design/implementation.h"
#include "weld/base/design/queries.h"

namespace KYR::Weld {
tag_t GetDesignFeature(tag_t object); // the one that tracks it; 0: none, or several
// Those that a design part stands for; of anything else the weld behind it, or null.
std::vector<FEATURE_RECORD*> CpdGetWelds(tag_t object);
std::vector<tag_t> CpdGetWeldFeatureObjects(const FEATURE_RECORD&); // what one tracks: the feature, then its body
// What goes with a weld: its design feature, and the components of a part that has no other weld.
void TakeDesignObjectsAlong(const FEATURE_RECORD& weld, OM::Set& deleting);

// The design feature tracks these objects from now on and takes their attributes; those without an identifier take its
// name.
void CpdUpdateDesignFeatureObjects(tag_t design_feature, std::span<const tag_t> objects);
void CpdNotifyDesignFeatureAlertUpdated(const FEATURE_RECORD*); // its diagnostics may be others

// For post-updates: the design feature of the first object that has one takes them all. Errors are logged and end here,
// since the weld itself is sound. Answers the design feature or 0, which a call from inside such a call does, too.
enum class WhenNone {
    create,          // one is made if the objects lie in a control element
    setUpOccurrence, // the one of the design-feature part that they lie in is named and takes them
    leave
};
tag_t RefreshDesignFeature(std::span<const tag_t> objects, const DesignMetaData&, WhenNone);
// The icon that tells of a transformed copy or of missing parts; else the given one.
void ShowWeldState(tag_t design_feature, FEATURE_RECORD& weld, int icon);

// ---- for commands; see also CpdCreation
struct NewDesignFeature {
    tag_t feature = 0, part = 0;
};
// Empty, in a part of its own. Raises 650004 for a part that is no subset.
NewDesignFeature CpdCreateDesignFeatureInSubset(tag_t subset_part, const DesignMetaData&);
// Hands a weld to the design feature that was made for it, which is named the first time.
void CpdUpdateDesignFeatureOfWeldFeature(FEATURE_RECORD& weld, tag_t design_feature);
// A weld between panels of several subsets belongs to each of them.
void CpdCopyDesignElementToSubsets(tag_t part_occ, tag_t source_subset, std::span<const tag_t> subset_parts);
void CpdAddDesignFeatureToSubsets(tag_t design_feature, std::span<const tag_t> subset_parts);
void FollowPanels(Part::PdmDesignFeature&); // an edit may have led its weld from one subset to another
void LeaveSubsetsWithoutPanels(Part::PdmDesignFeature&);
} // namespace KYR::Weld
