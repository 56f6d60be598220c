// Host bodies, and the faces and edges of them that somebody has asked for.
#pragma once
#include "host/part/entity.h"
#include <array>

namespace KYR {
class BREF : public ENTITY {
    OM_BEGIN(BREF, ENTITY)
    OM_JOURNAL_CLASS("QVOpen.Body")
    OM_MEMBER(1, BV_ENTITY_t, m_body)
    OM_ATTRIBUTE(2, OM::Ref<ENTITY>, Maker, m_maker) // the feature that made it; null for an imported body
    OM_ATTRIBUTE(3, std::vector<OM::Ref<ENTITY>>, Changers, m_changers) // features that change it in place, in order
    OM_PUBLIC
    static BREF& create(tag_t part,
                        BV_ENTITY_t body); // part 0: the work part; the kernel body belongs to it from now on

    BV_ENTITY_t ask_body() const { return m_body; } // null: a feature that is suppressed keeps its host body
    void set_body(BV_ENTITY_t);                     // leaves the old kernel body to the caller

    ES_type entity_type() const override { return {70, 0}; }
    void take_geometry(ENTITY& donor) override;
    void cascade_destroy() override; // with its kernel body, faces and edges
    void on_loaded() override;
};

// A face or an edge. It stays when its kernel entity is gone, so that it can be found again when the body is rebuilt.
class BODY_PIECE : public ENTITY {
    OM_BEGIN(BODY_PIECE, ENTITY)
    OM_MEMBER(1, BV_ENTITY_t, m_entity)
    OM_MEMBER(2, OM::Tag, m_body)
    OM_PUBLIC
    BODY_PIECE() { inherit_display(); }
    BREF* ask_body() const { return OM::find_as<BREF>(m_body); }
    BV_ENTITY_t ask_entity() const { return m_entity; } // may be dead; PX_ask_ptag_of_ky_eid answers null then
    void set_entity(BV_ENTITY_t);
    void set_place(BREF&, BV_ENTITY_t);

    const ENTITY* display_parent() const override { return ask_body(); }
    bool is_condemned() const override { return !ask_body(); }
    void on_loaded() override;
};
class FREF : public BODY_PIECE {
    OM_BEGIN(FREF, BODY_PIECE)
    OM_JOURNAL_CLASS("QVOpen.Face")
    OM_ATTRIBUTE(1, std::vector<double>, Hatching, m_hatching) // kind and four spacings; empty: none
    OM_PUBLIC
    ES_type entity_type() const override { return {70, 2}; }
};
class EREF : public BODY_PIECE {
    OM_BEGIN(EREF, BODY_PIECE)
    OM_JOURNAL_CLASS("QVOpen.Edge")
    OM_PUBLIC
    ES_type entity_type() const override { return {70, 3}; }
};
} // namespace KYR

tag_t pxlook(
    BV_ENTITY_t); // the host object of a body, face or edge, made on first use; 0 when the body is the kernel's alone
BV_ENTITY_t PX_ask_ptag_of_ky_eid(tag_t);             // also of an occurrence; null when it has no live kernel entity
std::vector<tag_t> ES_ask_pieces_of_body(tag_t body); // the faces and edges that were asked for, living or not

tag_t ES_solid_ask_body(tag_t);                    // body of a face, edge or body; for an occurrence an occurrence
std::vector<tag_t> ES_solid_ask_faces(tag_t body); // all of them; for an occurrence occurrences
bool ES_solid_is_a_face(tag_t);
bool ES_solid_is_a_solid_body(tag_t);

void ES_write_hatching(tag_t face, int kind, const std::array<double, 4>& spacings); // lines along its parameters
void ES_remove_hatching(tag_t face);
