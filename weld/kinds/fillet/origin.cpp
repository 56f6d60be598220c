// Origins of the faces of a weld.
#include "weld/kinds/fillet/origin.h"
#include "host/feature/bref.h"
#include "host/kernel/topology.h"
#include "host/weld/generic.h"
#include <algorithm>
#include <set>

namespace KYR::Weld::Fillet {
namespace {
// Keeps two marks on a face: the plate it comes from, as an integer, and the host faces it stands
// for, as tags. Both are kernel attributes whose definitions are made at first use and shared from
// then on. While a weld is being built, the marks tell the plates apart. In the end label_faces
// turns the origins into labels of the feature and deletes them, so they must all be written
// before it runs.
int side_attribute() {
    static const int def = BV_ATTDEF_create({"KYR/FILLWELD_plate", BV_CLASS::face, BV_FIELD::ints});
    return def;
}
int origin_attribute() {
    static const int def = BV_ATTDEF_create({"KYR/FILLWELD_orig_face", BV_CLASS::face, BV_FIELD::tags});
    return def;
}

// Labels of former shapes of the weld are of no use any more.
void prune_labels(BV_ENTITY_t body, FEATURE_RECORD& f) {
    auto* parms = dynamic_cast<DIEDES_BODY_PARMS*>(f.GetParms());
    if (!parms) return;
    std::set<int> used;
    for (const BV_ENTITY_t face : BV_BODY_ask_faces(body))
        if (const auto label = FREF_ask_face_label_of_face(face)) used.insert(label->number);
    auto table = parms->GetLabelTable();
    if (std::erase_if(table, [&](const LabelEntry& e) { return !used.contains(e.number); }) == 0) return;
    parms->SetLabelTable(table);
    // New labels go on from the highest number still in use: with 1, 2 and 5 in the table and no
    // face left for 5, the next one is 3.
    int last = 0;
    for (const LabelEntry& e : table) last = std::max(last, e.number);
    f.SetNextLabel(last + 1);
}
} // namespace

void write_side(BV_ENTITY_t face, int side) { BV_ATTRIB_set_ints(face, side_attribute(), {&side, 1}); }
std::optional<int> plate_below(BV_ENTITY_t face) {
    const std::vector<int> side = BV_ATTRIB_ask_ints(face, side_attribute());
    return side.empty() ? std::nullopt : std::optional(side[0]);
}
// A face without a mark counts as plate 0 here; plate_below tells the two cases apart.
int side_of(BV_ENTITY_t face) { return plate_below(face).value_or(0); }
BV_list edges_between_plates(BV_ENTITY_t joint) {
    BV_list edges = BV_BODY_ask_edges(joint);
    // What stays has exactly two faces, one of each plate. Rims with a single face drop out.
    std::erase_if(edges, [](BV_ENTITY_t e) {
        const BV_list faces = BV_EDGE_ask_faces(e);
        return faces.size() != 2 || side_of(faces[0]) == side_of(faces[1]);
    });
    return edges;
}
void write_origins(BV_ENTITY_t face, std::span<const tag_t> tags) {
    BV_ATTRIB_set_tags(face, origin_attribute(), tags);
}
std::vector<tag_t> origins_of(BV_span faces) {
    std::vector<tag_t> all;
    for (const BV_ENTITY_t f : faces)
        std::ranges::copy(BV_ATTRIB_ask_tags(f, origin_attribute()), std::back_inserter(all));
    return all;
}

void label_faces(BV_ENTITY_t body, FEATURE_RECORD* frec) {
    // Without a feature the faces just lose their labels and origins.
    for (const BV_ENTITY_t f : BV_BODY_ask_faces(body)) {
        FREF_del_face_labels_of_face(f); // those of the plates
        if (frec) FREF_label_set_label_of_face(f, *frec, origins_of(f));
    }
    BV_PART_delete_attribs(body, origin_attribute()); // the side stays: both plates may be the same face of one file
    if (frec) prune_labels(body, *frec);
}
void forget_origins(BV_ENTITY_t weld) {
    for (const BV_ENTITY_t f : BV_BODY_ask_faces(weld)) FREF_del_face_labels_of_face(f);
    BV_PART_delete_attribs(weld, side_attribute());
}
void label_cut(BV_ENTITY_t body, FEATURE_RECORD* frec) {
    if (!frec) return;
    const std::vector<tag_t> origins(3, frec->ask_tag()); // one and two stand for its ends
    // A face that has a label keeps it, so this can follow label_faces without undoing its work.
    for (const BV_ENTITY_t f : BV_BODY_ask_faces(body))
        if (!FREF_ask_face_label_of_face(f)) FREF_label_set_label_of_face(f, *frec, origins);
}
} // namespace KYR::Weld::Fillet
