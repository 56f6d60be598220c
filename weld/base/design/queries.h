// Where an object lies in a collaborative design: in which subsets, in what kind of part, behind which component.
// Outside of one every query answers what holds for an ordinary assembly.
#pragma once
#include "host/builder/sc_collector.h"
#include "host/feature/record.h"
#include "host/pdm/design_feature.h"
#include "weld/base/terms/design_mode.h"

namespace KYR::Weld {
// ---- design parts
enum class CheckPartType { any, design_feature, control_element };
struct DesignPart {
    std::vector<Part::PdmDesignFeature*> features;
    bool holds_welds = false; // one of them stands for a weld, or it is a control element that has none yet
};
// Of a part, a component or a design feature; not of what lies in them.
DesignPart CpdCheckDesignPart(CheckPartType, tag_t);
bool CpdIsWeldDesignElementOrFeaturePart(tag_t); // the same, of any type
// Tests the component that shows the entity.
bool IsEntityFromDesignFeatureOrDesignControlElementPart(CheckPartType, tag_t entity);

// ---- subsets
Assy::Subset::SubsetInstance* CpdGetSubsetInstance(tag_t); // of a component, a part, or itself; else null
// Of a part, a body, a face, or all that a collector or section picks; linked faces count where they come from.
std::vector<tag_t> CpdGetOwningSubsetParts(tag_t);
// Appends each subset that shows the entity and is not among the parts yet. Answers 3630167 when there is none at all.
int CpdGetSubsetPartsOfEntity(tag_t entity, tag_list& parts, std::vector<Assy::Subset::SubsetInstance*>& instances);
bool IsEntityFromSubsetOwnedPart(tag_t); // true of everything unless welds get design features of their own
bool CpdIsSameCD(tag_t, tag_t);          // both lie in subsets, and all of those are of one collaborative design

// ---- occurrences
tag_t CpdGetPartOccurrenceOfEntity(tag_t); // of a prototype the first one; 0: the assembly does not show it
tag_t CpdGetSourceBody(tag_t entity);      // as the assembly shows it; of a linked face that of its source; 0: none
tag_t GetPartOccOfWeldFeature(tag_t);      // the first use of the object's part under the displayed root; 0: none
void CpdGetCollectorPartOccurrences(const SC_collector&, tag_list& components); // appends those that are new
// The component that a link leads to. A link between managed parts finds its source also when the way to it is gone.
tag_t CpdGetPartOccFromXform(tag_t xform, tag_t context_occ = 0);

// ---- features
tag_t CpdGetFeatureForProto(tag_t); // in a collaborative design the feature of a weld's object; else the object
bool IsSupportPromotedBody(const FEATURE_RECORD*); // a welding joint that may rest on promoted bodies
enum class DesignWeldKind { groove, fillet, plug_slot, other, fill };
DesignWeldKind CpdGetDesignFeatureWeldKind(tag_t design_feature);
inline const char* CpdGetDesignElementIdAttributeName() { return "Zrk0DesignModelElement:zrk0design_element_id"; }
} // namespace KYR::Weld
