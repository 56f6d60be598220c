// Goes from piece to piece, and places them.
#include "weld/kinds/joint/pieces.h"
#include "host/feature/thickness.h"
#include "host/geometry/border.h"
#include "host/geometry/make_curve.h"
#include "host/geometry/opposite_face.h"
#include "host/geometry/skin.h"
#include "host/kernel/topology.h"
#include "host/math/box_tree.h"
#include "host/part/body.h"
#include "host/part/xform.h"
#include "host/system/text.h"

namespace KYR::Weld::Joints {
// Treats a body, face or edge as an entity tag paired with the xform of its component. Neighbours
// are looked up on the unplaced entity and take over the xform of the piece they were asked from,
// so a walk from body to face to edge stays within one component. Positions need a Scene, which
// copies a moved body into place at the first question about it and answers later ones from its
// maps. Kernel entities that a Scene hands out for moved bodies and for curves belong to it, so
// they must not be used after it is gone.
bool ShareOne(const Pieces& a, const Pieces& b) { return std::ranges::find_first_of(a, b) != a.end(); }
// Pieces stay in the order in which they were first added. Because entity 0 is dropped here,
// lookups that found nothing can be added without a test.
void AddOnce(Pieces& list, const Piece& p) {
    if (p.entity && !Has(list, p)) list.push_back(p);
}
void AddOnce(Pieces& list, const Pieces& more) {
    for (const Piece& p : more) AddOnce(list, p);
}

// Borrows the split that a face rule makes of an occurrence: its seed becomes the entity, its
// xform the way to the component.
Piece PieceOf(tag_t shown) {
    const SC_rule rule = SC_face_rule({&shown, 1});
    return {rule.seeds[0], rule.xform};
}
// Falls back to the entity itself when there is no xform or no occurrence is found for it.
tag_t Shown(const Piece& p) {
    const tag_t shown = p.xform && p.entity ? XFORM_ask_occ_in_assembly(p.xform, p.entity) : 0;
    return shown ? shown : p.entity;
}
tag_list Shown(const Pieces& pieces) {
    tag_list out;
    for (const Piece& p : pieces) out.push_back(Shown(p));
    return out;
}
// A rule carries one xform, so a new one begins wherever the xform changes. Pieces are not
// regrouped: xforms A, A, B, A give three rules, and the order of the seeds stays that of the
// pieces.
std::vector<SC_rule> RulesOf(const Pieces& pieces, SC_rule_type type) {
    std::vector<SC_rule> rules;
    for (auto first = pieces.begin(); first != pieces.end();) {
        const tag_t xform = first->xform;
        tag_list seeds;
        for (; first != pieces.end() && first->xform == xform; ++first) seeds.push_back(first->entity);
        rules.push_back(SC_make_rule(type, seeds));
        rules.back().xform = xform;
    }
    return rules;
}

// ---- how they hang together -----------------------------------------------------------------------------------------

static BV_ENTITY_t unplaced(const Piece& p) { return PX_ask_ptag_of_ky_eid(p.entity); }
static Pieces beside(const Piece& p, BV_span entities) {
    Pieces out;
    for (const BV_ENTITY_t e : entities) out.push_back({pxlook(e), p.xform});
    return out;
}
// A piece without a kernel entity gives a body of entity 0, which AddOnce then keeps out of
// BodiesOf.
Piece BodyOf(const Piece& p) { return {unplaced(p) == BV_ENTITY_null ? 0 : ES_solid_ask_body(p.entity), p.xform}; }
Pieces BodiesOf(const Pieces& pieces) {
    Pieces bodies;
    for (const Piece& p : pieces) AddOnce(bodies, BodyOf(p));
    return bodies;
}
// A body gives its faces and an edge the faces on both its sides; for other kinds, a face
// included, the list is empty.
Pieces FacesOf(const Piece& p) {
    const BV_CLASS kind = BV_ENTITY_ask_class(unplaced(p));
    if (kind == BV_CLASS::body) return beside(p, BV_BODY_ask_faces(unplaced(p)));
    return kind == BV_CLASS::edge ? beside(p, BV_EDGE_ask_faces(unplaced(p))) : Pieces{};
}
Pieces EdgesOf(const Piece& face) {
    const bool is_face = BV_ENTITY_ask_class(unplaced(face)) == BV_CLASS::face;
    return is_face ? beside(face, BV_FACE_ask_edges(unplaced(face))) : Pieces{};
}
Pieces EdgesOf(const Pieces& faces) {
    Pieces edges;
    for (const Piece& face : faces) AddOnce(edges, EdgesOf(face));
    return edges;
}
// Holes are looked for in all the faces together and compared by unplaced entity, so an edge goes
// as soon as one of the lists found names it.
Pieces OutlineOf(const Pieces& faces) {
    BV_list own = each(faces, unplaced);
    const std::vector<BV_list> holes = Join::HolesAndFeetIn(own);
    return those(EdgesOf(faces), [&](const Piece& e) {
        return std::ranges::none_of(holes, [&](const BV_list& hole) { return std::ranges::count(hole, unplaced(e)); });
    });
}
// The groups follow the order in which the bodies first occur among the faces. A face without a
// body ends up in no group.
std::vector<Pieces> GroupFacesByBody(const Pieces& faces) {
    std::vector<Pieces> groups;
    for (const Piece& body : BodiesOf(faces))
        groups.push_back(those(faces, [&](const Piece& face) { return BodyOf(face) == body; }));
    return groups;
}
// An empty list counts as an end too, since no face in it says otherwise.
bool IsEnd(const Pieces& faces) {
    return std::ranges::all_of(faces, [](const Piece& f) { return BVP_FACE_is_end_of_plate(unplaced(f)); });
}
Piece OpposingFace(const Piece& face) {
    if (BV_ENTITY_ask_class(unplaced(face)) != BV_CLASS::face) return {};
    return {pxlook(SMD_ask_opposite_face(unplaced(face))), face.xform};
}
// An edge that touches none of the given faces is passed over, and one that lies between two of
// them adds nothing. For the bottom edge of a web with the bottom face given, the side of the web
// is what remains.
Pieces AdjacentFaces(const Pieces& edges, const Pieces& faces) {
    Pieces across;
    for (const Piece& edge : edges)
        if (const Pieces both = FacesOf(edge); ShareOne(both, faces))
            AddOnce(across, those(both, [&](const Piece& f) { return !Has(faces, f); }));
    return across;
}
// The list grows while it is walked, so faces found late are searched as well. That needs an
// index, as an iterator would be invalid after a push_back, and AddOnce ends the walk on faces
// that close into a ring.
Pieces WithTangentOnes(Pieces faces) {
    for (std::size_t i = 0; i < faces.size(); ++i)
        for (const Piece& edge : EdgesOf(faces[i]))
            if (IsSmooth(edge)) AddOnce(faces, FacesOf(edge));
    return faces;
}

std::string TextOf(tag_t object, const std::string& title) { return Attr::GetText(object, title).value_or(""); }
// TextOf gives an empty text for a missing attribute, so without the first test an object lacking
// the attribute would match an empty value.
bool HasAttributeValue(tag_t object, const std::string& title, const std::string& value) {
    return Attr::HasUserAttribute(object, title, Attr::Type::string) && !STR_compare_i(TextOf(object, title), value);
}

// An input without a collector stays empty, which AreComplete reports if the type requires it.
Picks Picks::Of(Type type, const PerInput<SC_collector*>& collectors) {
    Picks picks{{}, type};
    for (const Input i : all_inputs)
        if (collectors[i]) picks[i] = collectors[i]->AskEntities();
    return picks;
}
bool Picks::AreComplete() const {
    return std::ranges::none_of(RequiredInputs(type), [this](Input i) { return (*this)[i].empty(); });
}
// Vertices are compared as unplaced entities, without regard to the xform, so the answer has a
// meaning for edges within one component.
bool ShareCorner(const Piece& edge, const Pieces& others) {
    const auto corners = [](const Piece& e) { return BV_EDGE_ask_vertices(PX_ask_ptag_of_ky_eid(e.entity)); };
    return std::ranges::any_of(others, [&, own = corners(edge)](const Piece& other) {
        const auto its = corners(other);
        return std::ranges::find_first_of(own, its) != own.end();
    });
}
// A normal leans to another when they are less than 85 degrees apart, as the sine of 5 degrees is
// the cosine of 85. A 45 degree bevel leans to the end and to the side alike (0.71 each), while
// end and side, at right angles, do not lean to each other. A rounding is left across a smooth
// edge; a bevel only across an edge that shares no corner with the ends, which rules out its edge
// at the end and the short ones that run up from it. The first match is taken, else the face
// itself.
Piece SideBeyondBevel(const Piece& face, const Pieces& ends) {
    const auto normal = [](const Piece& f) { return BVP_FACE_GetMidFaceNormal(unplaced(f)).normal; };
    const auto is_side = [](const Piece& f) { return !IsEnd({f}); };
    const auto leans_to = [&](const Piece& f, const Piece& other) {
        return dot(normal(f), normal(other)) > std::sin(5 * degrees);
    };
    const auto is_flat = [](const Piece& f) { return BVP_FACE_is_planar(unplaced(f)); };
    const auto is_rounded_off = [&](const Piece& edge) { return IsSmooth(edge) && ShareOne(FacesOf(edge), ends); };
    const bool is_rounding = !is_flat(face) && std::ranges::any_of(EdgesOf(face), is_rounded_off);
    const bool is_bevel =
        is_flat(face) && !Has(ends, face) && !is_side(face) &&
        std::ranges::any_of(ends, [&](const Piece& end) { return is_flat(end) && leans_to(face, end); });
    for (const Piece& edge : is_rounding || is_bevel ? EdgesOf(face) : Pieces{})
        for (const Piece& next : FacesOf(edge))
            if (next != face && !Has(ends, next) && leans_to(face, next) && is_side(next) &&
                (is_bevel ? !ShareCorner(edge, EdgesOf(ends)) : IsSmooth(edge))) // and no further side of a bar
                return next;
    return face;
}
// For a plate that stands on a target the first side is not picked but derived: from the master
// edges across to the mold face, then past a bevel or rounding. The other types give back the
// picked faces as they are.
Pieces Picks::Faces(Side side) const {
    const Picks& p = *this;
    if (!StandsOnTarget(type)) return p[side == Side::First ? primary_face : secondary_face];
    if (side == Side::Second) return p[target_face];
    Pieces faces;
    for (const Piece& face : AdjacentFaces(p[master_edge], p[placement_face]))
        AddOnce(faces, SideBeyondBevel(face, p[placement_face]));
    return faces;
}

static std::array<Pieces, 2> touching_faces(const Picks& p) {
    if (StandsOnTarget(p.type)) return {p[placement_face], p[target_face]};
    return {AdjacentFaces(p[primary_edge], p[primary_face]), AdjacentFaces(p[secondary_edge], p[secondary_face])};
}
// Joints in other parts have other ways to the same faces.
static bool share_shown(const Pieces& a, const Pieces& b) {
    const tag_list shown = Shown(b);
    return std::ranges::any_of(a, [&](const Piece& p) { return std::ranges::count(shown, Shown(p)); });
}
// Both pairings are tried, because the other joint may name the same two plates in reverse order.
// A side without faces shares nothing, so incomplete picks are never one contact.
bool AreOneContact(const Picks& a, const Picks& b) {
    const auto first = touching_faces(a), second = touching_faces(b);
    return (share_shown(first[0], second[0]) && share_shown(first[1], second[1])) ||
           (share_shown(first[0], second[1]) && share_shown(first[1], second[0]));
}

// ---- where they lie -------------------------------------------------------------------------------------------------

const Scene::Copy& Scene::Placed(const Piece& body) {
    // The entry is made before it is known whether the body has to move. Left empty, it means that
    // the original already lies in place, and it also spares the next call the question.
    const auto [known, fresh] = m_copies.try_emplace(body);
    if (!fresh) return known->second;
    const Owned move(XFORM_ask_kernel_transform(body.xform));
    if (!move || MTX4_is_identity(BV_TRANSF_ask(move), 1e-10)) return known->second;
    auto [copy, pieces] = BV_BODY_copy_with_map(unplaced(body));
    // The copy is handed to m_made before it is moved, so it is freed even if the transform
    // throws.
    m_made.add(copy);
    BV_BODY_transform(copy, move);
    // The body itself is entered beside its parts, so that a piece that is a body is found by the
    // same lookup as its faces and edges.
    pieces[unplaced(body)] = copy;
    return known->second = std::move(pieces);
}
BV_ENTITY_t Scene::operator()(const Piece& p) {
    const BV_ENTITY_t own = unplaced(p);
    if (!p.xform || own == BV_ENTITY_null) return own;
    const Copy& copy = Placed(BodyOf(p));
    return copy.empty() ? own : copy.at(own);
}
// Pieces without a kernel entity are left out, so positions in the result need not match those in
// the argument.
BV_list Scene::operator()(const Pieces& pieces) {
    BV_list out;
    for (const Piece& p : pieces)
        if (const BV_ENTITY_t e = (*this)(p); e != BV_ENTITY_null) out.push_back(e);
    return out;
}
// Edges come back as the placed edges themselves, curves as new kernel geometry over their whole
// range. The new ones are the scene's own, so they are moved directly and need no further copy.
BV_list Scene::Curves(const Pieces& pieces) {
    BV_list out;
    for (const Piece& p : pieces) {
        if (BV_ENTITY_ask_class(unplaced(p)) == BV_CLASS::edge) out.push_back((*this)(p));
        if (!OM::find_as<CURVE>(p.entity)) continue;
        const CurveEvaluator course(p.entity);
        const BV_list curves = course.curves(course.first(), course.last());
        m_made.add(curves);
        if (p.xform) BV_GEOM_transform(curves, Owned(XFORM_ask_kernel_transform(p.xform)), false);
        out.insert(out.end(), curves.begin(), curves.end());
    }
    return out;
}
// References into a std::map stay valid when entries are added, which MayBeWithin relies on when
// it holds two boxes at once.
const Box3& Scene::Box(const Piece& p) {
    const auto known = m_boxes.find(p);
    return known != m_boxes.end() ? known->second : m_boxes[p] = BV_TOPOL_find_box((*this)(Pieces{p}));
}
bool Scene::MayBeWithin(const Piece& a, const Piece& b, double reach) {
    return squared_gap(Box(a), Box(b)) <= reach * reach;
}
BV_range_r Scene::Range(const Piece& a, const Piece& b, double reach) {
    return MayBeWithin(a, b, reach) ? BV_range((*this)(a), (*this)(b), {reach}) : BV_range_r{};
}

Vector3 Scene::Normal(const Piece& face) { return BVP_FACE_GetMidFaceNormal((*this)(face)).normal; }
Vector3 Scene::Normal(const Piece& face, const Point3& near) { return BVP_FACE_evaluate_normal((*this)(face), near); }
Point3 Scene::MidPoint(const Piece& edge) { return BVP_EDGE_get_mid_point((*this)(edge)); }
std::optional<FaceHit> Scene::Nearest(const Pieces& faces, const Point3& p) {
    const BV_list placed = (*this)(faces);
    return placed.empty() ? std::nullopt : FaceFinder(BV_span(placed)).nearest(p);
}
// The boxes are compared first because a clash test is far dearer. A clash test that fails counts
// as no contact.
bool Scene::Touch(const Piece& a, const Piece& b) {
    return MayBeWithin(a, b, fine) &&
           Guarded([&] { return !BV_TOPOL_clash((*this)(Pieces{a}), (*this)(Pieces{b})).empty(); });
}
// One pair of ends is stored per edge, in the order of the edges, so the index of a link leads
// straight back to its edge. A single edge is a chain by itself and is not evaluated.
std::vector<Pieces> Scene::Chains(const Pieces& edges, double tol) {
    if (edges.size() == 1) return {edges};
    std::vector<std::array<Point3, 2>> ends;
    for (const Piece& edge : edges) {
        const CurveEnds e = CurveEvaluator(BV_span(Curves({edge})), tol).ends();
        ends.push_back({e.start, e.end});
    }
    std::vector<Pieces> chains;
    for (const ChainOrder& order : order_chains(ends, tol)) {
        Pieces& chain = chains.emplace_back();
        for (const ChainLink& link : order) chain.push_back(edges[static_cast<std::size_t>(link.index)]);
    }
    return chains;
}

double AreaOf(const Pieces& faces) {
    double area = 0;
    for (const Piece& face : faces) area += BV_TOPOL_eval_mass_props(BV_list{unplaced(face)}, 1e-3).amount;
    return area;
}
double RoughVolumeOf(const Piece& body) { return Skin(unplaced(body)).volume(); }
double LengthOf(const Piece& edge) { return BVP_EDGE_GetLength(unplaced(edge)); }
bool IsSmooth(const Piece& edge) { return BV_EDGE_is_smooth(unplaced(edge), 0.01); }
// Two flat faces or two curved ones that meet smoothly make a seam. Where a flat face runs into a
// rounding the edge is smooth but no seam, and neither is an edge with one face.
bool IsSeam(const Piece& edge) {
    const Pieces sides = FacesOf(edge);
    return sides.size() == 2 && IsSmooth(edge) &&
           BVP_FACE_is_planar(unplaced(sides[0])) == BVP_FACE_is_planar(unplaced(sides[1]));
}
} // namespace KYR::Weld::Joints
