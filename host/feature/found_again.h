// Inside of host/feature: host faces and edges follow their labels through every change of their body.
#pragma once
#include "host/feature/bref.h"

namespace KYR {
using EdgeLabel = std::array<FaceLabel, 2>; // of the faces beside it, the smaller first; a missing one comes last

// Kept by a host face or edge, for when its kernel entity is gone.
class PIECE_LABEL : public OM::SubObject {
    OM_BEGIN(PIECE_LABEL, SubObject)
    OM_MEMBER(1, std::vector<OM::Tag>, m_features)
    OM_MEMBER(2, std::vector<int>, m_numbers)
    OM_MEMBER(3, Point3, m_centre)
    OM_MEMBER(4, std::vector<double>, m_look) // kind, normal, area: of a face that the body has lost
    OM_MEMBER(5, Lost, m_lost)
    OM_PUBLIC
    EdgeLabel labels() const;
    void set_labels(const EdgeLabel&);
    const Point3& centre() const { return m_centre; }
    void set_centre(const Point3& p) { set(m_centre, p); }
    const std::vector<double>& look() const { return m_look; }
    void set_look(std::vector<double> l) { set(m_look, std::move(l)); }
    Lost lost() const { return m_lost; }
    void set_lost(Lost l) {
        if (m_lost != l) set(m_lost, l);
    }
    void on_loaded() override {
        if (m_features.size() != m_numbers.size() || m_numbers.empty() || m_numbers.size() > 2)
            OM::raise_damaged_value();
    }
};

std::optional<FaceLabel> label_of(BV_ENTITY_t face); // as it stands on the kernel face
EdgeLabel edge_label(const FaceLabel&, const FaceLabel&);
EdgeLabel label_of_piece(BV_ENTITY_t face_or_edge); // a face counts as an edge beside nothing else
void label_faces(BREF&);                            // those that have no label yet
void name_pieces(const BREF&);                      // all, before they change
void remember_pieces(BREF&);                        // before kernel faces may die
// How sure it is that faces with equal marks of birth are the same: only when the feature took the same steps as last
// time.
struct Maker {
    FEATURE_RECORD* feature = nullptr; // null: nobody built the body
    bool same_steps = false;
};
// After a change in place, or for a new body. `before`: a state of the body as the same feature left it last time, or
// null.
void find_pieces_again(BREF&, Maker, BV_ENTITY_t before);
// The body is another one now, and the old kernel body goes. `before`: what it looked like, when it is gone already.
void replace_body(BREF&, BV_ENTITY_t body, BV_ENTITY_t before, bool same_steps);
// The same for a shape that a user has chosen. Assemblies may know the faces of the last one by their labels, even if
// nobody picked any in the part itself.
void exchange_body(BREF&, BV_ENTITY_t body);
// Numbers that differ when any of them lies, ends or is divided differently; a missing one counts as such.
std::vector<double> look_of(std::span<BODY_PIECE* const>);
void warn_of_unclear_faces(FEATURE_RECORD&, std::span<BODY_PIECE* const> used);
} // namespace KYR
