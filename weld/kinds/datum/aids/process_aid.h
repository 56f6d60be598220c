// What other libraries ask about process aids: locations, points and vectors for fixtures and measurements, each a
// feature set of the host with plain features as its members.
//
// All answer 0 or a code and raise nothing. Arrays and texts are the caller's, to be freed with SM_free, and so are
// lists, to be freed with PROCESS_AID__delete_list, unless it says otherwise.
#pragma once
#include "weld/base/feature/tag_list.h"
#include "weld/base/terms/process_aid_kinds.h"

// ---- kinds and names. 875033: there is no such kind ---------------------------------------------------------------

int PROCESS_AID__ask_feat_set_string(QD_PROCESS_AID_types_e, char** name); // of the lowest bit; null without one
int PROCESS_AID__ask_weld_feat_set_string(QD_PROCESS_AID_WELD_types_e, char** name);
int PROCESS_AID__ask_feat_set_type(const char* name, QD_PROCESS_AID_types_e*);
int PROCESS_AID__ask_weld_feat_set_type(const char* name, QD_PROCESS_AID_WELD_types_e*);
int PROCESS_AID__ask_feat_type_of_set(tag_t set, QD_PROCESS_AID_types_e*);
int PROCESS_AID__ask_weld_feat_type_of_set(tag_t set, QD_PROCESS_AID_WELD_types_e*);
int PROCESS_AID__ask_feat_type_num_of_set(tag_t set, int* kind, bool* is_weld);
bool PROCESS_AID__is_feat_mlf_dlf_type(tag_t set); // false only for vectors
// With a text it finds the index, without one it gives the text of the index.
int PROCESS_AID__search_string(const char* const* table, int count, int* index, char** text);

// ---- lists --------------------------------------------------------------------------------------------------------

int PROCESS_AID__create_list(qd_list_s**);
int PROCESS_AID__create_list_and_put_objs(qd_list_s**, const tag_t*, int count);
int PROCESS_AID__delete_list(qd_list_s**);
int PROCESS_AID__put_list_item(qd_list_s*, tag_t);
int PROCESS_AID__remove_list_item(qd_list_s**, tag_t); // no list is left of the last one
int PROCESS_AID__is_in_list(const qd_list_s*, tag_t);  // 1 or 0
struct QD_string_list_s {                              // the curves of joins: how many each has, their senses, and they
    int num;
    int *string, *dir;
    tag_t* id;
};
void PROCESS_AID__free_string_list(QD_string_list_s*);

// A list of relations holds a type, the sets that are related in that way, the next type, and so on.
enum QD_PROCESS_AID_relation_type_e : int { QD_NO_RELATION, QD_RELATION_1, QD_RELATION_2, QD_RELATION_3 };
// Adds the sets under the type, which comes to the front; without a type it removes them.
int PROCESS_AID__update_relation_info(qd_list_s**, QD_PROCESS_AID_relation_type_e, const tag_t* sets, int count);

// ---- the manager: one record for each set in each use of its part, numbered from 101 ------------------------------
// A query that finds it uninitialised builds it for itself, and deletes it again. It does not follow changes.

int PROCESS_AID__mgr_initialise(QD_PROCESS_AID_types_e, QD_PROCESS_AID_WELD_types_e);
bool PROCESS_AID__mgr_is_initialised();
int PROCESS_AID__mgr_delete();
int PROCESS_AID__mgr_add_info(tag_t set, QD_PROCESS_AID_types_e, qd_list_s* points, qd_list_s* relations); // takes both
int PROCESS_AID__mgr_ask_datum_weld_objs(QD_PROCESS_AID_types_e, QD_PROCESS_AID_WELD_types_e, bool axes, bool work_only,
                                         qd_list_s**);
int PROCESS_AID__mgr_ask_feat_set_from_obj(tag_t point_or_axis, tag_t* set);
int PROCESS_AID__mgr_ask_dcs_id(tag_t point_or_axis, int* id);
// The next three functions give lists that stay the record's. Without `give` it lets go of its points, or takes the
// relations.
int PROCESS_AID__mgr_ask_point_dir_info(int id, qd_list_s**);
int PROCESS_AID__mgr_link_point_dir_info(tag_t set, bool give, qd_list_s**);
int PROCESS_AID__mgr_link_relation_info(tag_t set, bool give, qd_list_s**);
int PROCESS_AID__ask_dlf_daxis(tag_t set, tag_t* first_axis);
int PROCESS_AID__ask_all_parts_in_assem(tag_t** parts, int* count);

// ---- what was picked for a set ------------------------------------------------------------------------------------

union QD_PROCESS_AID_sel_data_u { // by its kind; all 0 for those that follow nothing
    struct {
        qd_list_s** lists; // one for each piece
        int count;
        tag_t section_plane;
    } location;
    struct {
        tag_t parent_axis;
        qd_list_s* geometry;
    } point;
    struct {
        tag_t parent_point;
        qd_list_s *faces, *curves;
    } certification;
    struct {
        tag_t face;
    } surface_vector;
    struct {
        qd_list_s* curves;
    } opening_vector; // holes, slots and studs
    struct {
        tag_t face, edge;
    } trim_vector;
    struct {
        tag_t face, section_plane;
    } hem_vector;
};
// After a code the record holds what was read until then.
int PROCESS_AID__ask_selected_geometry(tag_t set, tag_t part_occ, QD_PROCESS_AID_sel_data_u*);
void PROCESS_AID__free_selected_geometry(QD_PROCESS_AID_types_e, QD_PROCESS_AID_sel_data_u*);
int PROCESS_AID__ask_surfdlf_geom_r_feats(bool members_only, tag_t set, int* count, qd_list_s*** lists); // appends
int PROCESS_AID__check_if_jcrv_is_frm_scrv(tag_t set, tag_t curve, bool*); // its section or intersection made it
int PROCESS_AID__is_solid_body_edge(tag_t edge, bool*);
int PROCESS_AID__is_edge_hole_r_slot_edge(tag_t edge, int loop_kind, bool*); // 1 outer, 2 inner, 3 any other

// ---- queries ------------------------------------------------------------------------------------------------------

int PROCESS_AID_ask_datums_in_part(tag_t part, QD_PROCESS_AID_types_e, qd_list_s**); // no list without any
// `counts` has the length of each of the `n_lists` lists that follow each other in `geometry`.
int PROCESS_AID_ask_datum_objects(tag_t set, int* n_points, tag_t** points, int* n_axes, tag_t** axes, int* n_lists,
                                  int** counts, tag_t** geometry);
int PROCESS_AID_ask_children_features(tag_t set, int* count, tag_t** children); // of other kinds, built on its point
int PROCESS_AID_ask_parent_feature(tag_t set, tag_t* parent);
int PROCESS_AID_ask_link_objects(tag_t object, tag_t** objects, int* count); // all that follow what it follows
int PROCESS_AID_ask_section_of_datum(tag_t set, int* count, tag_t** planes); // of hem vectors and surface locations
// 1915001 with the name of a file that cannot be loaded.
int PROCESS_AID_ask_source_object(tag_t linked, bool follow, tag_t* source, char** file);
int PROCESS_AID_populate_attr_list(tag_t set, int* count, char*** titles);
int PROCESS_AID__ask_parent_datum_info(tag_t set, bool on_faces, tag_t part_occ, tag_t* parent_point,
                                       tag_t* parent_axis);
int PROCESS_AID__ask_cpt_parent_curve(tag_t point, bool* found, tag_t* curve);
int PROCESS_AID__ask_so_parent_face(tag_t object, bool* found, tag_t* face);
