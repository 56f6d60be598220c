// What lies behind a selection: prototypes and occurrences, and the faces, edges and bodies that collectors stand for.
#pragma once
#include "host/builder/sc_section.h"

struct FILLWELD_proto {
    tag_t prototype = 0;
    tag_t part_occurrence = 0; // 0 for an object that is no occurrence
};
FILLWELD_proto FILLWELD_ask_face_proto(tag_t object);
// As seen in the component of `context`, when that is an occurrence and the object is none.
tag_t FILLWELD_ask_occurrence_in_context(tag_t object, tag_t context);

struct FILLWELD_collected_faces {
    int code = 0; // 1: there is no collector, or it holds something else beside these faces
    tag_list faces;
};
FILLWELD_collected_faces FILLWELD_ask_collector_faces(tag_t collector);
tag_list FILLWELD_get_edge_tags_from_collector(const SC_section*); // its curves, edges and points, loop after loop
tag_list FILLWELD_ask_section_eref_edges(const SC_section*);       // the edges among them
// Whether it lies on an earlier one, as when a ring is drawn or picked twice.
bool FILLWELD_is_loop_picked_before(std::span<const SC_loop> loops, std::size_t i, double tolerance);

// Each body once, as the assembly shows it. A linked face stands for the body that it was copied from.
tag_list FILLWELD_ask_source_bodies_of_faces(tag_span);
tag_list FILLWELD_ask_source_bodies_of_objects(tag_t collector);
tag_list FILLWELD_ask_bodies_in_parts(tag_span parts_or_part_occurrences); // those of their components too
