// Bodies and their features, and the labels of faces as everybody else asks for them.
#include "host/feature/bref.h"
#include "host/feature/body_parms.h"
#include "host/feature/build.h"
#include "host/feature/found_again.h"
#include "host/kernel/curve.h"
#include "host/kernel/find_faces.h"
#include "host/kernel/topology.h"
#include "host/om/update.h"
#include "host/part/occurrence.h"
#include <algorithm>
#include <map>

using namespace KYR;

// Links kernel bodies, faces and edges to their host objects and gives them labels that outlast a
// rebuild. A face carries a feature and a number as kernel attributes; an edge is known by the
// labels of its faces. The feature's parameters keep the table that says what each number stands
// for. From these labels come the pieces of a cut face or edge, the names that scripts use and the
// way back from a name to an object. Faces without a label get one when they are asked for, so
// some questions here write to the body.
BREF* BREF_ask_bref_of_target(BV_ENTITY_t e) {
    const BV_CLASS c = BV_ENTITY_ask_class(e);
    if (c == BV_CLASS::face)
        e = BV_FACE_ask_body(e);
    else if (c == BV_CLASS::edge)
        e = BV_EDGE_ask_body(e);
    return OM::find_as<BREF>(pxlook(e));
}
BREF* BREF_ask_bref_of_eidbody(tag_t t) {
    return OM::find_as<BREF>(ES_solid_ask_body(DIEDES_UTILS_OCC_ask_prototype_of_tag(t)));
}

FEATURE_RECORD* FREC_ask_root_frec_of_body(const BREF* b) {
    return b ? OM::find_as<FEATURE_RECORD>(b->GetMaker().tag) : nullptr;
}
std::vector<FEATURE_RECORD*> BREF_ask_all_frecs_of_bref(const BREF& b) {
    std::vector<FEATURE_RECORD*> changers;
    for (const auto& c : b.GetChangers())
        if (auto* f = OM::find_as<FEATURE_RECORD>(c.tag)) changers.push_back(f);
    FREC_sort_frecs(changers);
    // Put in front after the sorting, so the maker leads the list whatever the order of the
    // changers.
    if (auto* maker = FREC_ask_root_frec_of_body(&b)) changers.insert(changers.begin(), maker);
    return changers;
}
void BREF_replace_body(BREF& b, BREF& by) {
    // Without this the body would be destroyed right after it was exchanged with itself.
    if (&b == &by) return;
    Build::forget_changes(b);
    // A copy goes in, because `by` is destroyed next. The object `b` itself stays, and so do
    // references to it.
    exchange_body(b, BV_ENTITY_copy(by.ask_body()));
    OM::destroy(&by);
    UPDATE_log_object_to_update(b.ask_tag());
}

// ---- labels -----------------------------------------------------------------------------------------------------

static int feature_of_label() {
    static const int def = BV_ATTDEF_create({"KYR/FACE_LABEL_FEATURE", BV_CLASS::face, BV_FIELD::tags});
    return def;
}
static int number_of_label() {
    static const int def = BV_ATTDEF_create({"KYR/FACE_LABEL", BV_CLASS::face, BV_FIELD::ints});
    return def;
}
std::optional<FaceLabel> KYR::label_of(BV_ENTITY_t face) {
    const auto number = BV_ATTRIB_ask_ints(face, number_of_label());
    // Without exactly one number the face counts as unlabelled.
    if (number.size() != 1) return std::nullopt;
    const auto feature = BV_ATTRIB_ask_tags(face, feature_of_label());
    return FaceLabel{first_of(feature), number[0]};
}
std::optional<FaceLabel> FREF_ask_face_label_of_face(BV_ENTITY_t face) {
    if (const auto l = label_of(face)) return l;
    // One face without a label has its whole body labelled; then the label is read again. It stays
    // empty if the face belongs to no known body.
    if (BREF* host = BREF_ask_bref_of_target(face)) label_faces(*host);
    return label_of(face);
}
static BV_list faces_of_number(BV_ENTITY_t body, int number) {
    return BV_BODY_find_faces(body, number_of_label(), {number});
}
static BV_list faces_of_label(BV_ENTITY_t body, const FaceLabel& label) {
    BV_list faces = faces_of_number(body, label.number);
    // The search goes by number alone, and two features may both have used number 3.
    std::erase_if(faces, [&](BV_ENTITY_t f) { return label_of(f) != label; }); // another feature counts as well
    return faces;
}
template <class Piece = BODY_PIECE> static const PIECE_LABEL* memory_of(tag_t piece) {
    const auto* p = OM::find_as<Piece>(DIEDES_UTILS_OCC_ask_prototype_of_tag(piece));
    return p ? dynamic_cast<const PIECE_LABEL*>(p->ask_definition()) : nullptr;
}
std::optional<FaceLabel> FREF_ask_face_label_of_fref(tag_t t) {
    const BV_ENTITY_t face = PX_ask_ptag_of_ky_eid(t);
    if (face != BV_ENTITY_null) return FREF_ask_face_label_of_face(face);
    // The face is no longer in the kernel; the label may still be remembered in the definition of
    // its object.
    const PIECE_LABEL* m = memory_of<FREF>(t);
    return m ? std::optional(m->labels()[0]) : std::nullopt;
}
void FREF_set_face_label_of_face(BV_ENTITY_t face, const FaceLabel& l) {
    BV_ATTRIB_set_tags(face, feature_of_label(), {&l.frec, 1});
    BV_ATTRIB_set_ints(face, number_of_label(), {&l.number, 1});
}
void FREF_del_face_labels_of_face(BV_ENTITY_t face) {
    BV_ATTRIB_delete(face, feature_of_label());
    BV_ATTRIB_delete(face, number_of_label());
}

int FREF_label_set_label_of_face(BV_ENTITY_t face, FEATURE_RECORD& f, std::span<const tag_t> origins) {
    auto* parms = parms_of<DIEDES_BODY_PARMS>(&f);
    if (!parms) ERROR_raise(Fault::wrong_parameters);
    auto table = parms->GetLabelTable();
    // Origins have to agree in order as well: {a, b} and {b, a} are two entries.
    auto entry = std::find_if(table.begin(), table.end(), [&](const LabelEntry& e) {
        return std::equal(e.origins.begin(), e.origins.end(), origins.begin(), origins.end());
    });
    if (entry == table.end()) {
        // If the next label is 4, the entry gets 4 and the feature goes on with 5. A second face
        // with the same origins finds this entry, gets 4 too and leaves the table as it is.
        entry = table.insert(entry, {f.AskNextLabel(), {origins.begin(), origins.end()}});
        f.SetNextLabel(entry->number + 1);
        parms->SetLabelTable(table);
    }
    FREF_set_face_label_of_face(face, {f.ask_tag(), entry->number});
    return entry->number;
}
std::vector<tag_t> FREF_label_find_refd_of_index(const FEATURE_RECORD& f, int number) {
    if (const auto* parms = parms_of<DIEDES_BODY_PARMS>(&f))
        for (LabelEntry& e : parms->GetLabelTable())
            if (e.number == number) return std::move(e.origins);
    return {};
}
std::vector<tag_t> FREF_label_find_refd_of_face(BV_ENTITY_t face, const FEATURE_RECORD& f) {
    const auto l = label_of(face);
    // Numbers count within one feature, so a label of another feature gives nothing here rather
    // than a wrong entry.
    return l && l->frec == f.ask_tag() ? FREF_label_find_refd_of_index(f, l->number) : std::vector<tag_t>{};
}
std::array<FaceLabel, 2> EREF_ask_edge_label_of_eref(tag_t t) {
    const BV_ENTITY_t edge = PX_ask_ptag_of_ky_eid(t);
    if (edge != BV_ENTITY_null) {
        // label_of_piece reads what is there, so the faces on both sides need their labels first.
        for (const BV_ENTITY_t face : BV_EDGE_ask_faces(edge)) FREF_ask_face_label_of_face(face); // labels a new one
        return label_of_piece(edge);
    }
    const PIECE_LABEL* m = memory_of<EREF>(t);
    return m ? m->labels() : EdgeLabel{};
}
tag_t FREF_find_face_of_index(const FEATURE_RECORD& f, int number) {
    for (const BREF* b : FREC_ask_brefs(f)) {
        if (!BV_ENTITY_is(b->ask_body())) continue;
        for (const BV_ENTITY_t face : BV_BODY_ask_faces(b->ask_body()))
            if (FREF_ask_face_label_of_face(face) == FaceLabel{f.ask_tag(), number}) return pxlook(face);
    }
    return 0;
}

// ---- pieces -----------------------------------------------------------------------------------------------------

Lost FREF_ask_lost(tag_t t) {
    // What the kernel still has is not lost. Otherwise the remembered reason counts, and gone if
    // there is none.
    if (PX_ask_ptag_of_ky_eid(t) != BV_ENTITY_null) return Lost::no;
    const PIECE_LABEL* m = memory_of(t);
    return m && m->lost() != Lost::no ? m->lost() : Lost::gone;
}

namespace {
// The line or circle that an edge lies on.
struct Carrier {
    bool straight, round;
    Point3 point; // on the line, or the centre
    Vector3 axis; // unit length
    double radius;
};
Carrier carrier_of(BV_ENTITY_t edge) {
    const BV_ENTITY_t curve = BVP_EDGE_ask_curve(edge);
    const BV_CLASS c = BV_ENTITY_ask_class(curve);
    const BV_interval range = BV_CURVE_ask_interval(curve);
    const auto at = BV_CURVE_eval(curve, (range.low + range.high) / 2, 2);
    // The curve was made for this question and has to be deleted, but only after its class, range
    // and derivatives have been read.
    BV_ENTITY_delete(curve);
    const Point3 p{at[0].x, at[0].y, at[0].z};
    // A curve that is neither line nor circle leaves both flags false, and is_same then matches it
    // with nothing.
    if (c != BV_CLASS::circle) return {c == BV_CLASS::line, false, p, at[1] / length(at[1]), 0};
    const Vector3 binormal = cross(at[1], at[2]);
    // The binormal crossed with the tangent points from the curve to the centre.
    const Vector3 inward = cross(binormal, at[1]);
    // Radius of curvature, |p'|³ / |p' x p''|, which does not depend on the parameter. For a
    // circle of radius 5 that runs by angle, both derivatives have length 5, and 125 / 25 gives 5.
    const double radius = std::pow(length(at[1]), 3) / length(binormal);
    return {false, true, p + inward * (radius / length(inward)), binormal / length(binormal), radius};
}
bool is_same(const Carrier& a, const Carrier& b) {
    constexpr double tolerance = 1e-6;
    // The cross product of unit vectors also vanishes for opposite ones, so edges that run against
    // each other can still share a line or circle.
    if (a.straight != b.straight || a.round != b.round || length(cross(a.axis, b.axis)) > tolerance) return false;
    // As the axis has unit length, this is the distance of the other point from the line.
    if (a.straight) return length(cross(b.point - a.point, a.axis)) <= tolerance;
    return a.round && distance(a.point, b.point) <= tolerance && std::abs(a.radius - b.radius) <= tolerance;
}
} // namespace

std::vector<BV_ENTITY_t> FREF_ask_top_targets_of_fref(tag_t t) {
    const auto* piece = OM::find_as<BODY_PIECE>(DIEDES_UTILS_OCC_ask_prototype_of_tag(t));
    const BREF* body = piece ? piece->ask_body() : nullptr;
    if (!body || !BV_ENTITY_is(body->ask_body())) return {};
    const BV_ENTITY_t own = PX_ask_ptag_of_ky_eid(t);
    BV_list out;
    // The entity itself comes first, ahead of its other pieces.
    if (own != BV_ENTITY_null) out.push_back(own);
    if (dynamic_cast<const FREF*>(piece)) {
        // This works for a face that is gone as well, by its remembered label. An edge must still
        // be there, because its line or circle is needed below.
        if (const auto label = FREF_ask_face_label_of_fref(t))
            for (const BV_ENTITY_t f : faces_of_label(body->ask_body(), *label))
                if (f != own) out.push_back(f);
    } else if (own != BV_ENTITY_null) {
        const auto labels = EREF_ask_edge_label_of_eref(t);
        std::array<BV_list, 2> beside; // the edges of the faces on either side
        for (int side = 0; side < 2; ++side)
            for (const BV_ENTITY_t f : faces_of_label(body->ask_body(), labels[side]))
                for (const BV_ENTITY_t e : BV_FACE_ask_edges(f)) beside[side].push_back(e);
        // An edge with both labels turns up in either list, so the shorter one is enough: with 12
        // edges on one side and 4 on the other, the 4 are searched.
        const bool second =
            !beside[1].empty() && beside[1].size() < beside[0].size(); // it lies in both lists, if there are two
        BV_list others;
        for (const BV_ENTITY_t e : beside[second]) {
            // An edge between two faces of the same label comes up twice in the list, hence the
            // search in `others`.
            if (e != own && label_of_piece(e) == labels && std::find(others.begin(), others.end(), e) == others.end())
                others.push_back(e);
        }
        if (!others.empty()) {
            // Equal labels are not enough. A plane cuts a cylinder along its axis in two parallel
            // lines with the same two faces; only edges on the same line or circle are pieces of
            // one.
            const Carrier carrier = carrier_of(own);
            std::copy_if(others.begin(), others.end(), std::back_inserter(out),
                         [&](BV_ENTITY_t e) { return is_same(carrier, carrier_of(e)); });
        }
    }
    return out;
}

bool EREF_runs_forward(tag_t t) {
    const BV_ENTITY_t edge = PX_ask_ptag_of_ky_eid(t);
    const auto first = EREF_ask_edge_label_of_eref(t)[0];
    for (const BV_ENTITY_t f : BV_EDGE_ask_faces(edge)) {
        // The first label picks the face whose boundary gives the sense, so it does not depend on
        // the order in which the kernel lists the faces.
        if (label_of(f) != first) continue;
        const BV_ENTITY_t boundary = BV_EDGE_curve_on_face(edge, f);
        const BV_interval range = BV_CURVE_ask_interval(boundary);
        const auto at = BV_CURVE_eval(boundary, (range.low + range.high) / 2, 1);
        BV_ENTITY_delete(boundary);
        // Both tangents are taken at the same point, the middle of the boundary curve; a positive
        // product means they point the same way.
        return dot(at[1], BVP_EDGE_EvalTangentAtPoint(edge, {at[0].x, at[0].y, at[0].z})) > 0;
    }
    return true;
}

std::vector<tag_t> FREF_ask_pieces(tag_t t) { return each(FREF_ask_top_targets_of_fref(t), pxlook); }

// ---- names ------------------------------------------------------------------------------------------------------

static std::string name_of_label(const FaceLabel& l, const BREF& body) {
    const auto* f = OM::find_as<FEATURE_RECORD>(l.frec);
    // Labels of the body's maker are written without a time stamp, as F.3, others with it, as
    // F12.3. A feature that cannot be found any more is treated like the maker.
    const bool own = !f || f == FREC_ask_root_frec_of_body(&body);
    return "F" + (own ? "" : std::to_string(FREC_ask_time_stamp(*f))) + "." + std::to_string(l.number);
}
static std::string name_of_entity(const EdgeLabel& label, bool is_face, const BREF& body) {
    if (is_face) return name_of_label(label[0], body);
    std::string name;
    // A side without a number is left out. Faces F.1 and F12.3 give E(F.1|F12.3).
    for (const FaceLabel& l : label)
        if (l.number) name += (name.empty() ? "E(" : "|") + name_of_label(l, body);
    return name + ")";
}
std::string FREF_ask_name(tag_t t) {
    const BV_ENTITY_t own = PX_ask_ptag_of_ky_eid(t);
    const BREF* body = BREF_ask_bref_of_eidbody(t);
    if (own == BV_ENTITY_null || !body) return {};
    const bool is_face = BV_ENTITY_ask_class(own) == BV_CLASS::face;
    const EdgeLabel label = is_face ? EdgeLabel{*FREF_ask_face_label_of_face(own)} : EREF_ask_edge_label_of_eref(t);
    std::string name = name_of_entity(label, is_face, *body);
    int before = 0; // with the same name; scripts ask too often to write them all
    for (const BV_ENTITY_t e :
         is_face ? faces_of_number(body->ask_body(), label[0].number) : BV_BODY_ask_edges(body->ask_body())) {
        // Counting stops at the entity itself, so the first of a name goes without a suffix and
        // the second gets #1.
        if (e == own) return before ? name + "#" + std::to_string(before) : name;
        const EdgeLabel other = label_of_piece(e);
        // Comparing numbers is cheap and rules out most candidates before a name has to be
        // written.
        const bool may_be_same = other[0].number == label[0].number && other[1].number == label[1].number;
        // Different labels can still read the same, for instance when their features can no longer
        // be found, so the names decide in the end.
        before += may_be_same && (other == label || name_of_entity(other, is_face, *body) == name);
    }
    return {};
}
std::vector<tag_t> FREF_ask_makers(tag_t t) {
    std::vector<tag_t> out;
    const auto add = [&](const FaceLabel& l) {
        if (l.frec) out.push_back(l.frec);
    };
    // A face has one maker at most. An edge gives the feature of each side, so the same one may
    // appear twice.
    if (!OM::find_as<FREF>(t))
        std::ranges::for_each(EREF_ask_edge_label_of_eref(t), add);
    else if (const auto label = FREF_ask_face_label_of_fref(t))
        add(*label);
    return out;
}
tag_t FREF_ask_fref_of_name(tag_t t, std::string_view wanted) {
    BREF* body = BREF_ask_bref_of_eidbody(t);
    if (!body || !BV_ENTITY_is(body->ask_body())) return 0;
    // Names are read from labels below, and a face without one would not be found by its name.
    label_faces(*body);
    const bool is_face = !wanted.starts_with('E');
    std::map<std::string, int> seen;
    for (const BV_ENTITY_t e : is_face ? BV_BODY_ask_faces(body->ask_body()) : BV_BODY_ask_edges(body->ask_body())) {
        std::string name = name_of_entity(label_of_piece(e), is_face, *body);
        // Counts as FREF_ask_name does: the third entity called F.2 is F.2#2. The count has to
        // include every entity passed, not only those that match.
        if (const int n = seen[name]++) name += "#" + std::to_string(n);
        if (name == wanted) return pxlook(e);
    }
    return 0;
}
