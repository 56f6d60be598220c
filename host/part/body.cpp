// Finds the host object of a kernel entity, and the other way round.
#include "host/part/body.h"
#include "host/kernel/codec.h"
#include "host/kernel/curve.h"
#include "host/kernel/topology.h"
#include "host/om/handles.h"
#include "host/om/undo.h"
#include "host/part/context.h"
#include "host/part/entity_type.h"
#include "host/part/occurrence.h"
#include "host/system/checksum.h"
#include "host/system/lasting.h"
#include <cmath>

using namespace KYR;

// Ties host objects to kernel entities through two indexes, one from entity to object and one from
// body to pieces. Setting, loading or taking over an entity adds an entry, and a lookup checks
// each candidate against the object's own fields, since old entries stay behind. Faces and edges
// get a host object when pxlook is asked for them, or when another session awaits one with the
// same fingerprint. The questions at the end build on both directions, going from an occurrence to
// its prototype where needed.
OM_REGISTER(KYR::BREF, 0, 0, "host", 1)
OM_REGISTER(KYR::BODY_PIECE, 0, KYR::OM::abstract_class, "host", 1)
OM_REGISTER(KYR::FREF, 0, KYR::OM::handle, "host", 1)
OM_REGISTER(KYR::EREF, 0, KYR::OM::handle, "host", 1)

// An undo may give a kernel entity back to an object that it belonged to before, so no entry is ever removed: the
// objects themselves say whose the entity is now.
namespace {
using Index = std::unordered_multimap<std::uint32_t, tag_t>;
Lasting<Index> objects_of_entities;
Lasting<Index> pieces_of_bodies;
void enter(Index& index, std::uint32_t key, tag_t value) {
    // Key 0 gets no entry, so looking it up finds nothing.
    if (!key) return;
    // A multimap takes equal pairs, so without this search setting the same entity twice would
    // leave two entries for one object.
    for (auto [i, end] = index.equal_range(key); i != end; ++i)
        if (i->second == value) return;
    index.emplace(key, value);
}
void enter(BV_ENTITY_t e, tag_t t) { enter(objects_of_entities(), static_cast<std::uint32_t>(e), t); }

BV_ENTITY_t entity_of(const OM::Object* o) {
    if (const auto* b = dynamic_cast<const BREF*>(o)) return b->ask_body();
    if (const auto* p = dynamic_cast<const BODY_PIECE*>(o)) return p->ask_entity();
    return BV_ENTITY_null;
}
// Entries may be stale, so the object is asked what it holds now. If object 10 moves from entity 5
// to entity 6, both entries stay, but a lookup of 5 passes over 10 because entity_of answers 6.
tag_t known_object(BV_ENTITY_t e) {
    for (auto [i, end] = objects_of_entities().equal_range(static_cast<std::uint32_t>(e)); i != end; ++i)
        if (entity_of(OM::find(i->second)) == e) return i->second;
    return 0;
}
} // namespace

// ---- bodies -----------------------------------------------------------------------------------------------------

BREF& BREF::create(tag_t part, BV_ENTITY_t body) {
    BREF* b = OM::create<BREF>(part ? part : CONTEXT_ask_work_part());
    b->set_body(body);
    return *b;
}
void BREF::set_body(BV_ENTITY_t body) {
    set(m_body, body);
    enter(body, ask_tag());
}
void BREF::on_loaded() { enter(m_body, ask_tag()); }
void BREF::take_geometry(ENTITY& donor) {
    ENTITY::take_geometry(donor); // the old kernel body went with the donor
    // The base call brings m_body in without set_body, so its entry is made here; else pxlook
    // would not find this object from its new kernel body.
    enter(m_body, ask_tag());
}
void BREF::cascade_destroy() {
    // The pieces go while this body can still be found: the list keeps a piece only if its
    // ask_body leads here. It is a copy, so destroying pieces does not disturb the loop.
    for (const tag_t t : ES_ask_pieces_of_body(ask_tag())) OM::destroy(OM::find(t));
    BV_ENTITY_delete(m_body);
    ENTITY::cascade_destroy();
}

void BODY_PIECE::set_entity(BV_ENTITY_t e) {
    set(m_entity, e);
    enter(e, ask_tag());
}
void BODY_PIECE::set_place(BREF& body, BV_ENTITY_t e) {
    set(m_body, OM::Tag(body.ask_tag()));
    enter(pieces_of_bodies(), body.ask_tag(), ask_tag());
    set_entity(e);
}
// Makes the same two entries as set_place, from fields that are already filled.
void BODY_PIECE::on_loaded() {
    enter(m_entity, ask_tag());
    enter(pieces_of_bodies(), m_body, ask_tag());
}
std::vector<tag_t> ES_ask_pieces_of_body(tag_t body) {
    std::vector<tag_t> out;
    for (auto [i, end] = pieces_of_bodies().equal_range(body); i != end; ++i)
        if (const auto* p = OM::find_as<BODY_PIECE>(i->second); p && OM_ask_object_tag(p->ask_body()) == body)
            out.push_back(i->second);
    // Equal keys of an unordered multimap come in no order to rely on; sorting by tag gives
    // callers a steady one.
    std::sort(out.begin(), out.end());
    return out;
}

// ---- both ways --------------------------------------------------------------------------------------------------

// Looking at a body changes nothing: an undo must not take away the tags that somebody has seen.
static tag_t make_piece(BREF& body, BV_ENTITY_t e, tag_t awaited = 0) {
    const UNDO_pause_scope no_change;
    // Whatever is not a face becomes an EREF, so callers must pass nothing but faces and edges.
    // Both classes derive from BODY_PIECE, which the cast below needs.
    const OM::Class& handle = BV_ENTITY_ask_class(e) == BV_CLASS::face ? FREF::ThisClass() : EREF::ThisClass();
    auto* piece = static_cast<BODY_PIECE*>(OM::create_awaited(handle, body.ask_part(), awaited));
    piece->set_place(body, e);
    return piece->ask_tag();
}

// Bodies are looked up but not made here. A face or edge without an object gets one if its kernel
// body has a BREF, and otherwise the answer is 0.
tag_t pxlook(BV_ENTITY_t e) {
    if (const tag_t t = known_object(e)) return t;
    const BV_CLASS c = BV_ENTITY_ask_class(e);
    if (c != BV_CLASS::face && c != BV_CLASS::edge) return 0;
    auto* body = OM::find_as<BREF>(known_object(c == BV_CLASS::face ? BV_FACE_ask_body(e) : BV_EDGE_ask_body(e)));
    return body ? make_piece(*body, e) : 0;
}

BV_ENTITY_t PX_ask_ptag_of_ky_eid(tag_t t) {
    if (OCC_is_occurrence(t)) t = OCC_ask_prototype_of_occ(t);
    const BV_ENTITY_t e = entity_of(OM::find(t));
    // A piece keeps its entity value after the kernel entity is gone, so the value is tested
    // before it is handed out.
    return BV_ENTITY_is(e) ? e : BV_ENTITY_null;
}

// ---- the same piece in another session --------------------------------------------------------------------------

namespace {
// Of the body, the place in it, and where the edges lie to a micrometre.
std::uint64_t fingerprint_of(BREF& body, BV_ENTITY_t e) {
    constexpr double off_round_numbers = 0.382; // which the last digit could else put on either side of a step
    std::vector<std::uint64_t> words{OM::ask_lasting_identity(body), Kernel::body_codec().place_of(e).place};
    for (const BV_ENTITY_t edge : BV_ENTITY_ask_class(e) == BV_CLASS::face ? BV_FACE_ask_edges(e) : BV_list{e}) {
        const Point3 p = BVP_EDGE_get_mid_point(edge);
        // For example, 0.0000005 scales to 0.5, where noise in the last digit could round to 0 or
        // 1. With the offset it is 0.882 and gives 1 either way.
        for (const double x : {p.x, p.y, p.z})
            words.push_back(static_cast<std::uint64_t>(std::llround(x * 1e6 + off_round_numbers)));
    }
    return mix_checksum(checksum_start, words.data(), words.size() * sizeof words[0]);
}

struct FacesAndEdges : OM::Handles {
    std::uint64_t fingerprint(const OM::Object& o) override {
        const auto* p = dynamic_cast<const BODY_PIECE*>(&o);
        if (p && p->ask_body() && BV_ENTITY_is(p->ask_entity())) return fingerprint_of(*p->ask_body(), p->ask_entity());
        // Without a body or a living entity there is no geometry to describe, so the part's handle
        // and the tag identify the object instead.
        const std::string nothing_else = OM::ask_handle(o.ask_part()) + std::to_string(o.ask_tag());
        return mix_checksum(checksum_start, nothing_else.data(), nothing_else.size());
    }
    // Goes through the faces and edges of each body that has a living kernel body. One whose
    // object has no number yet is offered by its fingerprint, and a tag in answer makes a piece
    // under that body.
    void make_awaited(tag_t part, const Awaited& awaited) override {
        for (auto* body : OM::objects_of<BREF>(part)) {
            if (!BV_ENTITY_is(body->ask_body())) continue;
            for (const BV_list& pieces : {BV_BODY_ask_faces(body->ask_body()), BV_BODY_ask_edges(body->ask_body())})
                for (const BV_ENTITY_t e : pieces)
                    if (const tag_t known = known_object(e); !OM::has_number(known))
                        if (const tag_t t = awaited(fingerprint_of(*body, e), known)) make_piece(*body, e, t);
        }
    }
};
// The variable exists for its initialiser: the comma expression installs the handler during static
// initialisation and then yields true.
[[maybe_unused]] const bool registered = (OM::set_handles(new FacesAndEdges), true);
} // namespace

// ---- questions --------------------------------------------------------------------------------------------------

tag_t ES_solid_ask_body(tag_t t) {
    const tag_t prototype = OCC_is_occurrence(t) ? OCC_ask_prototype_of_occ(t) : t;
    const auto* piece = OM::find_as<BODY_PIECE>(prototype);
    // A piece answers with its body, a body with itself, and anything else with 0.
    const tag_t body = piece ? OM_ask_object_tag(piece->ask_body()) : OM::find_as<BREF>(prototype) ? prototype : 0;
    return body ? OCC_establish_beside(t, body) : 0;
}
// Asking for the faces makes host objects for those that had none, through pxlook.
std::vector<tag_t> ES_solid_ask_faces(tag_t t) {
    std::vector<tag_t> out;
    const BV_ENTITY_t body = PX_ask_ptag_of_ky_eid(t);
    const tag_t seen_in = OCC_ask_part_occurrence(t);
    if (body != BV_ENTITY_null)
        for (const BV_ENTITY_t f : BV_BODY_ask_faces(body))
            out.push_back(seen_in ? OCC_establish_occurrence(seen_in, pxlook(f)) : pxlook(f));
    return out;
}
bool ES_solid_is_a_face(tag_t t) { return RM_ask_entity_type_and_subtype(t) == EntityType::face; }
bool ES_solid_is_a_solid_body(tag_t t) {
    // The type is asked first because faces and edges have kernel entities too, and
    // BV_BODY_ask_type is meant for a body.
    const BV_ENTITY_t body =
        RM_ask_entity_type_and_subtype(t) == EntityType::body ? PX_ask_ptag_of_ky_eid(t) : BV_ENTITY_null;
    return body != BV_ENTITY_null && BV_BODY_ask_type(body) == BV_BODY_TYPE::solid;
}

// The face's prototype takes the hatching, not the occurrence; a tag that leads to no FREF is
// ignored. Kind 2 with spacings 1, 2, 3, 4 is stored as 2, 1, 2, 3, 4.
void ES_write_hatching(tag_t face, int kind, const std::array<double, 4>& s) {
    if (auto* f = OM::find_as<FREF>(DIEDES_UTILS_OCC_ask_prototype_of_tag(face)))
        f->SetHatching({static_cast<double>(kind), s[0], s[1], s[2], s[3]});
}
void ES_remove_hatching(tag_t face) {
    if (auto* f = OM::find_as<FREF>(DIEDES_UTILS_OCC_ask_prototype_of_tag(face))) f->SetHatching({});
}
