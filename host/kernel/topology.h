// How bodies hang together: faces, edges and vertices, their loops and fins.
//
// Seams and poles of closed surfaces are no edges here: a tube wall has two loops of one closed edge each. A closed
// edge has one vertex. Lists come in the order of the shape, which stays the same from run to run.
#pragma once
#include "host/kernel/entity.h"
#include <array>

enum class BV_BODY_TYPE : int { solid = 5601, sheet = 5602, wire = 5603 };
enum class BV_LOOP_TYPE : int { outer = 5412, inner = 5413, winding = 5414 }; // winding: round a closed surface
enum class BV_EDGE_TYPE : int { open = 3650, closed = 3651 };

BV_BODY_TYPE BV_BODY_ask_type(BV_ENTITY_t body);
BV_list BV_BODY_ask_faces(BV_ENTITY_t body);
BV_list BV_BODY_ask_edges(BV_ENTITY_t body);
BV_list BV_BODY_ask_vertices(BV_ENTITY_t body);
BV_list BV_FACE_ask_edges(BV_ENTITY_t face);
BV_list BV_EDGE_ask_faces(BV_ENTITY_t edge);
BV_list BV_VERTEX_ask_faces(BV_ENTITY_t vertex);
BV_list BVP_VERTEX_ask_edges(BV_ENTITY_t vertex);
BV_ENTITY_t BV_FACE_ask_body(BV_ENTITY_t face);
BV_ENTITY_t BV_EDGE_ask_body(BV_ENTITY_t edge);

// Edges with one face, one list for each boundary loop, in walking order.
std::vector<BV_list> BV_BODY_find_laminar_edges(BV_ENTITY_t body);
struct BV_oriented_edge {
    BV_ENTITY_t edge;
    bool forward; // the edge starts at the vertex
};
std::vector<BV_oriented_edge> BV_VERTEX_ask_oriented_edges(BV_ENTITY_t vertex); // a closed edge counts twice
std::array<BV_ENTITY_t, 2> BV_EDGE_ask_vertices(BV_ENTITY_t edge);              // start and end
BV_ENTITY_t BVP_VERTEX_findOppositeVertexOfEdge(BV_ENTITY_t vertex, BV_ENTITY_t edge);
BV_EDGE_TYPE BV_EDGE_ask_type(BV_ENTITY_t edge);

// Loops, fins and regions are made on demand and die when their body changes. A fin is the use of an edge by a loop.
BV_list BV_FACE_ask_loops(BV_ENTITY_t face); // the outer one first
BV_LOOP_TYPE BV_LOOP_ask_type(BV_ENTITY_t loop);
BV_list BV_LOOP_ask_edges(BV_ENTITY_t loop); // in walking order, the face on the left
BV_list BV_EDGE_ask_fins(BV_ENTITY_t edge);
BV_ENTITY_t BV_EDGE_ask_first_fin(BV_ENTITY_t edge); // null for an edge of a wire
BV_ENTITY_t BV_FIN_ask_loop(BV_ENTITY_t fin);
bool BV_FIN_is_positive(BV_ENTITY_t fin);      // runs as its edge does
BV_list BV_BODY_ask_regions(BV_ENTITY_t body); // the outer void first, then the insides of a solid's lumps
bool BV_REGION_is_solid(BV_ENTITY_t region);

BV_list BVP_FACE_ask_common_edges(BV_ENTITY_t a, BV_ENTITY_t b);
BV_list BVP_FACE_FindAllAdjacentFaces(BV_ENTITY_t face);                  // ascending numbers
BV_ENTITY_t BVP_FACE_GetAdjacentFace(BV_ENTITY_t face, BV_ENTITY_t edge); // across the edge; null at the border
bool BVP_EDGE_IsEdgeOnFace(BV_ENTITY_t edge, BV_ENTITY_t face);
bool BV_EDGE_is_smooth(BV_ENTITY_t edge, double angle); // radians; false without two faces
