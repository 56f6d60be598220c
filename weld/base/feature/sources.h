// Welds seldom own what they lie on. From links, extracts and promotions back to the geometry that they stand for, and
// from any object to the weld that it belongs to.
#pragma once
#include "host/builder/sc_collector.h"
#include "host/feature/record.h"

// Of linked faces and curves as the assembly shows it, of an extracted body in its own part. 0: the feature is no link,
// or the source is gone or not loaded.
tag_t WELD_ask_linked_feat_source(const FEATURE_RECORD&);
// The occurrence of the source that the link means; itself when it lies in the same part. 0: no open assembly shows it.
tag_t WELD__ask_occ_tag_frm_lnk_feat(const FEATURE_RECORD& link, tag_t source);
tag_t WELD_ask_linked_face_parent(tag_t face);        // the source of a linked face; 0 for any other
tag_list WELD__ask_source_faces_of_sheet(tag_t body); // of the linked faces that made it; none for anything else
// The component that the transform leads to from one use of its part; 0: none from there. Raises 1105004 for what is no
// assembly transform, 1105005 for what is no occurrence of its part.
tag_t WELD_get_assy_ctxt_part_occ(tag_t xform, tag_t part_occ);

// What each picked face comes from, each once: the body behind a link, the base of a promoted face, else the face.
tag_list WELD_ask_source_body_from_face_collector(bool in_assembly, const SC_collector*);
// Faces and link features become their sources, anything else stays. With `keep_occurrences` only occurrences behind
// the first entry are looked at.
tag_list WELD__resolve_source_faces(tag_span objects, bool keep_occurrences);

tag_t WELD__ask_parent_point(tag_t point);                // the point that a smart point follows; 0: none
FEATURE_RECORD* WELD__ask_feature_of_smart_object(tag_t); // that makes or uses it, else that of its parent point
tag_list WELD__ask_all_parts_in_assem(); // the top of the displayed part's assembly, then each component's part

// The weld set, jointmark, plug, slot or transformed weld of a point, curve, datum plane or axis, body or jointmark
// element; without `weld` the set of datum or measurement locations. 0: none. Raises 875032 for other objects.
tag_t WELD_is_object_weld_or_datum(bool weld, tag_t object);
