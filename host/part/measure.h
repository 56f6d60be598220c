// How large bodies and faces are and where they lie: in the units of their part, and an occurrence as its assembly
// shows it. All raise for an object without geometry, such as the body of a suppressed feature.
#pragma once
#include "host/math/math.h"
#include "host/system/tag.h"

double ES_ask_volume(tag_t body); // 0 for a sheet
double ES_ask_area(tag_t body_or_face);
double ES_ask_common_volume(tag_t solid, tag_t other); // 0 where they only touch
double ES_ask_gap(tag_t solid, tag_t other);
// Whether the plate stands in a bar as thick as that. One that the bar ends at reaches into it where it stands aslant.
bool ES_is_crossed(tag_t bar, tag_t plate, double thickness);
Point3 ES_ask_centroid(tag_t body_or_face);
Box3 ES_ask_box(tag_t body_or_face); // along the axes of the part

enum class FaceKind { plane, cylinder, cone, sphere, torus, free_form };
FaceKind ES_ask_kind_of_face(tag_t face);
struct FaceMiddle {
    Point3 point;   // may lie in a hole
    Vector3 normal; // away from the body
};
FaceMiddle ES_ask_middle_of_face(tag_t face);
double ES_ask_radius_of_face(tag_t face); // of a cylinder; 0 for other faces
double ES_ask_distance_to_face(tag_t face, const Point3&);
