// Bodies and their features, labels of faces, and how faces and edges are found again when a body was rebuilt.
//
// Every face of a host body has a label: the feature that made it, and a number. Kernel operations carry it along, so a
// face that is cut in two leaves two faces of one label. A host face keeps its tag as long as its label can be found;
// while it cannot, it stays as an object without a kernel face, for those who picked it.
#pragma once
#include "host/feature/record.h"
#include "host/part/body.h"
#include <array>
#include <optional>

KYR::BREF* BREF_ask_bref_of_target(BV_ENTITY_t); // of a kernel body, face or edge; null when the kernel owns it alone
KYR::BREF* BREF_ask_bref_of_eidbody(tag_t);      // of a body, face, edge, or an occurrence of one
FEATURE_RECORD* FREC_ask_root_frec_of_body(const KYR::BREF*); // that made it; null: none did, or there is no body
std::vector<FEATURE_RECORD*> BREF_ask_all_frecs_of_bref(const KYR::BREF&); // the maker first, then those that change it
// The body becomes another one, such as a newer state of an imported part; that one dies as an object of its own. Faces
// are known again by their looks and surroundings.
void BREF_replace_body(KYR::BREF&, KYR::BREF& by);

// ---- labels -------------------------------------------------------------------------------------------------------

struct FaceLabel {
    tag_t frec = 0; // 0: a body that no feature made
    int number = 0;
    auto operator<=>(const FaceLabel&) const = default;
};
std::optional<FaceLabel>
    FREF_ask_face_label_of_face(BV_ENTITY_t);                // none: a face of the kernel's alone that nobody labelled
std::optional<FaceLabel> FREF_ask_face_label_of_fref(tag_t); // also when the face does not exist at present
void FREF_set_face_label_of_face(BV_ENTITY_t, const FaceLabel&);
void FREF_del_face_labels_of_face(BV_ENTITY_t);
// The label that stands for these origins in the feature's label table, which gets an entry when it has none. Answers
// its number.
int FREF_label_set_label_of_face(BV_ENTITY_t, FEATURE_RECORD&, std::span<const tag_t> origins);
std::vector<tag_t> FREF_label_find_refd_of_face(BV_ENTITY_t, const FEATURE_RECORD&);
std::vector<tag_t> FREF_label_find_refd_of_index(const FEATURE_RECORD&, int number);
std::array<FaceLabel, 2> EREF_ask_edge_label_of_eref(tag_t edge); // of the faces beside it, the smaller one first
tag_t FREF_find_face_of_index(const FEATURE_RECORD&, int number); // on the feature's own bodies; 0: none

// ---- found again --------------------------------------------------------------------------------------------------

// The living faces (edges) that a picked one stands for: itself, then the other pieces that it was cut into.
std::vector<BV_ENTITY_t> FREF_ask_top_targets_of_fref(tag_t face_or_edge);
std::vector<tag_t> FREF_ask_pieces(tag_t face_or_edge); // the same, as faces (edges) of the host
enum class Lost { no, gone, unclear }; // unclear: several faces could be the one that was picked, so none is taken
Lost FREF_ask_lost(tag_t face_or_edge);

bool EREF_runs_forward(
    tag_t edge); // the kernel edge runs as the boundary of the edge's first face does; a rebuild may turn it

// Names that are the same in every session, for journals: face "F.2", its second piece "F.2#1", edge "E(F.2|F.5)";
// a face that another feature than the body's own made has that feature's place in its name: "F4.1".
std::string FREF_ask_name(tag_t face_or_edge);
std::vector<tag_t> FREF_ask_makers(tag_t face_or_edge); // the features that made its faces: none for an imported body
tag_t FREF_ask_fref_of_name(tag_t body, std::string_view name); // 0: the body has none of that name
