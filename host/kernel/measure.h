// Distances, clashes, picks, boxes, areas and volumes, and the check of a body.
#pragma once
#include "host/kernel/curve.h"

// ---- distances --------------------------------------------------------------------------------------------------

struct BV_range_o {
    double bound = -1; // below 0: none; else found means distance <= bound
};
struct BV_range_end {
    int index = -1;                      // place in the list given
    BV_ENTITY_t entity = BV_ENTITY_null; // and that entry
    BV_ENTITY_t sub = BV_ENTITY_null;    // face, edge or vertex on which the point lies
    Point3 point;
    double t = 0, u = 0, v = 0; // on an edge or curve t, on a face or surface u and v
};
enum class BV_RANGE : int { found = 18270, not_found = 18273 };
struct BV_range_r {
    BV_RANGE result = BV_RANGE::not_found;
    double distance = 0;
    BV_range_end a, b;
    explicit operator bool() const { return result == BV_RANGE::found; }
};

// One side of a range: bodies, faces, edges, vertices, curves and surfaces, or a point. A solid counts as its faces, so
// a point inside has a distance. Of entries equally near the first is named.
struct BV_range_side {
    BV_span entities;
    std::optional<Point3> point;
    std::optional<BV_interval> interval; // of the curves among them
    BV_range_side(BV_span e, std::optional<BV_interval> i = {}) : entities(e), interval(i) {}
    BV_range_side(const BV_ENTITY_t& e, std::optional<BV_interval> i = {}) : entities(e), interval(i) {}
    BV_range_side(const BV_list& l) : entities(l) {}
    BV_range_side(const Point3& p) : point(p) {}
};
BV_range_r BV_range(const BV_range_side& a, const BV_range_side& b, BV_range_o = {});

// All places where a curve meets a surface, or where it comes as near as nowhere around.
std::vector<BV_range_r> BV_GEOM_range_local(BV_ENTITY_t curve, BV_ENTITY_t surf);

// ---- clashes and picks ------------------------------------------------------------------------------------------

enum class BV_CLASH : int {
    any = 0,      // they meet; the kind was not asked for
    crossing = 1, // one goes through the other
    inside = 2,   // one lies in the other, which is a solid
    touching = 7
};
struct BV_clash {
    BV_ENTITY_t target, tool;
    BV_CLASH kind;
};
// Finding the kind costs about ten times as much as finding that they meet.
std::vector<BV_clash> BV_TOPOL_clash(BV_span targets, BV_span tools, bool find_kind = false);

struct BV_pick {
    BV_ENTITY_t entity;
    int body; // place in the list given
    Point3 point;
    double t; // along the direction, from the start point; negative behind it
};
struct BV_picks {
    std::vector<BV_pick> faces, edges;
};
// Where the whole line through p meets the bodies, in order along the direction. A hit on the edge between two faces
// counts once. At most `limit` of them when it is given.
BV_picks BV_BODY_pick_topols(BV_span bodies, const Point3& p, const Vector3& direction, int limit = 0);
// Without edges, which take many times as long.
std::vector<BV_pick> BV_BODY_pick_faces(BV_span bodies, const Point3& p, const Vector3& direction);
bool BV_FACE_contains_vectors(BV_ENTITY_t face, const Point3& on_surface); // the border counts as inside
bool BV_BODY_contains_vector(BV_ENTITY_t solid, const Point3&);            // the faces count as inside

// ---- boxes and amounts ------------------------------------------------------------------------------------------

using BV_BOX_s = Box3;
struct BV_oriented_box {
    Point3 origin; // of the frame: the axes run through it
    Matrix3 axes;
    Point3 low, high; // corners in that frame
};
Box3 BV_TOPOL_find_box(BV_span);
// Small, not smallest. With transforms, each entity is measured in its moved place.
BV_oriented_box BV_TOPOL_find_nabox(BV_span, std::span<const BV_ENTITY_t> transfs = {});

struct BV_mass {
    double amount;    // volume of solids, area of faces, length of edges
    double periphery; // area of solids, boundary length of faces
    Point3 centre;
};
BV_mass BV_TOPOL_eval_mass_props(BV_span, double accuracy = 1e-6);

// ---- body check -------------------------------------------------------------------------------------------------

enum class BV_FAULT : int {
    invalid = 18103,
    self_crossing = 13804, // geometry that crosses itself within one face or edge
    faces_cross = 13816
};
struct BV_fault {
    BV_FAULT state;
    BV_ENTITY_t a, b;
};
// Empty: the body is sound. Whether faces cross each other takes a hundred times as long as all the rest.
std::vector<BV_fault> BV_BODY_check(BV_ENTITY_t body, int max = 10, bool find_crossings = true);
