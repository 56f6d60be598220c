// Features, bodies, faces and edges as the weld queries need them: each question checks what it is given, and raises
// 875027 for a tag without object.
#pragma once
#include "host/feature/record.h"
#include "host/geometry/objects.h"

FEATURE_RECORD& WELD__need_feature(tag_t); // raises 875033 for anything else
int WELD__need_kind(tag_t);                // of a weld or weld set; raises 875033 for anything else
// In their order. A feature that is no set is its own only member.
std::vector<FEATURE_RECORD*> WELD__ask_fset_members(FEATURE_RECORD&);

// The features that make or change a body, in their order. 875032: no body; 875253: it has none.
std::vector<FEATURE_RECORD*> WELD__ask_body_features(tag_t body);
FEATURE_RECORD& weld_modl_ask_body_root_feat(tag_t body); // the first of them
// 875028: no face; 875288: it does not exist at present; 875023: no feature made it.
std::vector<FEATURE_RECORD*> WELD__ask_face_features(tag_t face);
// The links and promotions that made the bodies among the objects.
std::vector<FEATURE_RECORD*> WELD__ask_source_features_of_bodies(tag_span objects);

bool WELD__is_body(tag_t);                       // of a part that is loaded
tag_t WELD__ask_body_of_face(tag_t);             // 875028: no face
tag_t WELD__ask_body_of_edge(tag_t);             // 875031: no edge
tag_list weld_modl_ask_face_edges(tag_t);        // of an occurrence: occurrences
bool WELD__edges_share_end_points(tag_t, tag_t); // in either direction; closed edges: they are the same curve

// Of a weld point its point; of a feature of points those that stand for welds. 875004 for other features.
tag_list WELD_ask_points_in_feat(const FEATURE_RECORD*);
