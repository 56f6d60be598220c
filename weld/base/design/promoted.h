// A promoted body stands in an assembly for the body of a component. The data management knows only the component, so
// what a weld picks is led from the one to the other, and back. A transform of 0 means the object's own part.
#pragma once
#include "host/builder/sc_section.h"

namespace KYR::Weld {
// ---- ways
tag_t CpdGetPromotionXform(tag_t); // from the part of the promotion to its component; 0: not promoted
tag_t GetSourcePartOccFromPromotedObject(tag_t promoted, tag_t xform); // as the displayed root shows it; 0: none
tag_t CreateXformFromSourcePartOcc(tag_t promoted, tag_t xform);       // to that component; 0: there is none
// To the part that has promoted the source. 0 when that is the transform's own part, or `promoted` is 0 too.
tag_t CreateXformFromPromotePartOcc(tag_t source, tag_t xform, tag_t& promoted);

// ---- questions
bool IsPromotedObjectInCollectorRule(const SC_rule&, tag_t& found);
bool IsSourceOfPromoteObjectInCollectorRule(const SC_rule&, tag_t& found);
// The promoted faces and edges that the links behind a selection copy are appended.
bool IsPromotedObjectInCollectorVexilLink(const SC_collector&, tag_list& found);
bool IsPromotedBodyInSectionVexilLink(const SC_section&, tag_list& found);

// ---- replacing; what has no counterpart stays as it is
void ReplacePromoteToSourceInCollector(SC_collector&);
void ReplaceSourceToPromoteInCollector(SC_collector&);
// The links behind the selection copy the sources from the next update on; their copies stay the same objects.
void ReplacePromoteToSourceInVexillinkCollector(const SC_collector&);
void ReplacePromoteToSourceInVexillinkSection(const SC_section&);

// The ways of the section, or else those of the links behind it, become links between managed parts.
void CpdConvertSectionLinkUsage(const SC_section&);
} // namespace KYR::Weld
