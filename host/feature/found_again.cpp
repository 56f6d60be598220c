// Labels the faces of changed bodies, and gives host faces and edges their kernel entities back.
#include "host/feature/found_again.h"
#include "host/feature/face_pairing.h"
#include "host/feature/links.h"
#include "host/kernel/curve.h"
#include "host/kernel/topology.h"
#include "host/math/pairs.h"
#include "host/om/handles.h"
#include "host/om/looking.h"
#include "host/om/saving.h"
#include <algorithm>
#include <map>

OM_REGISTER(KYR::PIECE_LABEL, 0, 0, "host", 1)

namespace KYR {
namespace {
using Labels = std::vector<FaceLabel>;

PIECE_LABEL* memory_of(const BODY_PIECE& p) { return dynamic_cast<PIECE_LABEL*>(p.ask_definition()); }
bool is_in(const BODY_PIECE& p, BV_ENTITY_t body) {
    const BV_ENTITY_t e = p.ask_entity();
    if (!BV_ENTITY_is(e)) return false;
    return (dynamic_cast<const FREF*>(&p) ? BV_FACE_ask_body(e) : BV_EDGE_ask_body(e)) == body;
}
std::vector<BODY_PIECE*> pieces_of(const BREF& b) {
    std::vector<BODY_PIECE*> out;
    for (const tag_t t : ES_ask_pieces_of_body(b.ask_tag())) out.push_back(static_cast<BODY_PIECE*>(OM::find(t)));
    return out;
}

bool is_face(const BODY_PIECE& p) { return dynamic_cast<const FREF*>(&p) != nullptr; }
Point3 centre_now(bool face, BV_ENTITY_t e) { return face ? FaceLook(e).centre() : BVP_EDGE_get_mid_point(e); }

void remember(BODY_PIECE& p) {
    PIECE_LABEL* m = memory_of(p);
    const EdgeLabel labels = label_of_piece(p.ask_entity());
    const bool is_new = !m;
    if (is_new) {
        m = OM::create<PIECE_LABEL>(p.ask_part());
        p.set_definition(m);
    }
    if (is_new || !is_face(p)) m->set_centre(centre_now(is_face(p), p.ask_entity())); // that of a face takes long
    if (is_new || m->labels() != labels) m->set_labels(labels);
}

// ---- labels for faces that have none ------------------------------------------------------------------------------

// Faces or edges of a body, with what tells them apart.
struct Looks {
    explicit Looks(BV_ENTITY_t body) { // all faces
        if (body != BV_ENTITY_null) pieces = BV_BODY_ask_faces(body);
        std::map<BV_ENTITY_t, int> places;
        for (const BV_ENTITY_t f : pieces) places.emplace(f, static_cast<int>(places.size()));
        for (const BV_ENTITY_t f : pieces) {
            labels.push_back(label_of_piece(f));
            FaceLook& look = looks.emplace_back(f);
            for (const BV_ENTITY_t n : BVP_FACE_FindAllAdjacentFaces(f)) look.neighbours.push_back(places.at(n));
        }
    }
    Looks(BV_ENTITY_t body, const FaceLabel& label) { // all edges round its faces
        for (const BV_ENTITY_t f : body == BV_ENTITY_null ? BV_list{} : BV_BODY_ask_faces(body))
            if (label_of(f) == label)
                for (const BV_ENTITY_t e : BV_FACE_ask_edges(f))
                    if (std::ranges::find(pieces, e) == pieces.end()) pieces.push_back(e), looks.emplace_back(e, f);
        std::map<BV_ENTITY_t, std::vector<int>> ends;
        for (int i = 0; i < static_cast<int>(pieces.size()); ++i) {
            labels.push_back(label_of_piece(pieces[i]));
            for (const BV_ENTITY_t v : BV_EDGE_ask_vertices(pieces[i])) ends[v].push_back(i);
        }
        for (const auto& [vertex, there] : ends)
            for (const int i : there)
                for (const int k : there)
                    if (i != k) looks[i].neighbours.push_back(k);
    }
    BV_list pieces;
    std::vector<EdgeLabel> labels;
    std::vector<FaceLook> looks;
};
// Those that have their labels for themselves are known by them, and the others by their places beside these.
Pairing pair_looks(Looks& before, Looks& now) {
    std::map<EdgeLabel, std::array<std::vector<FaceLook*>, 2>> by_label;
    for (Looks* b : {&before, &now})
        for (std::size_t i = 0; i < b->pieces.size(); ++i) by_label[b->labels[i]][b == &now].push_back(&b->looks[i]);
    by_label.erase(EdgeLabel{}); // new ones
    int number = 0;
    for (auto& [label, those] : by_label) {
        if (those[0].size() == 1 && those[1].size() == 1) those[0][0]->known = those[1][0]->known = number;
        for (const auto& side : those)
            for (FaceLook* look : side) look->divided = number;
        ++number;
    }
    return pair_faces(before.looks, now.looks);
}

// Host faces whose label no face carries any more, with the look that they had.
std::vector<std::pair<FaceLook, PIECE_LABEL*>> lost_faces(const BREF& host) {
    std::vector<std::pair<FaceLook, PIECE_LABEL*>> out;
    for (const BODY_PIECE* p : pieces_of(host))
        if (PIECE_LABEL* m = memory_of(*p); m && is_face(*p) && m->lost() != Lost::no && m->look().size() == 5) {
            const auto& l = m->look();
            out.emplace_back(FaceLook(static_cast<int>(l[0]), {l[1], l[2], l[3]}, m->centre(), l[4]), m);
        }
    return out;
}

int next_number(const BREF& host, const BV_list& faces) { // for a body that no feature made
    int last = 0;
    for (const BV_ENTITY_t f : faces)
        if (const auto l = label_of(f); l && !l->frec) last = std::max(last, l->number);
    for (const BODY_PIECE* p : pieces_of(host))
        if (const PIECE_LABEL* m = memory_of(*p))
            for (const FaceLabel& l : m->labels())
                if (!l.frec) last = std::max(last, l.number);
    return last + 1;
}

void label_by_birth(const BV_list& faces, const BV_list& old_faces) {
    const auto mark = [](BV_ENTITY_t f) { return BV_ATTRIB_ask_ints(f, BV_birth_scope::ask_attdef()); };
    std::map<std::vector<int>, FaceLabel> labels;
    for (const BV_ENTITY_t f : old_faces)
        if (const auto l = label_of(f)) labels.emplace(mark(f), *l);
    for (const BV_ENTITY_t f : faces)
        if (const auto l = labels.find(mark(f)); !label_of(f) && l != labels.end() && !l->first.empty())
            FREF_set_face_label_of_face(f, l->second);
}

// Faces that were there before get the labels that they had, the others new ones. Answers the labels that could belong
// to several faces.
Labels label_new_faces(const BREF& host, BV_ENTITY_t body, Maker maker, BV_ENTITY_t old_body) {
    const BV_list faces = BV_BODY_ask_faces(body);
    const auto is_labelled = [](BV_ENTITY_t f) { return label_of(f).has_value(); };
    if (std::all_of(faces.begin(), faces.end(), is_labelled)) return {};
    Labels unclear;
    if (old_body != BV_ENTITY_null && maker.same_steps)
        label_by_birth(faces, BV_BODY_ask_faces(old_body));
    else if (old_body != BV_ENTITY_null) {
        Looks before(old_body), now(body);
        const Pairing pairs = pair_looks(before, now);
        const auto label_before = [&](std::size_t i) { return label_of(before.pieces[i]); };
        for (std::size_t i = 0; i < faces.size(); ++i)
            if (pairs.before[i] >= 0 && !is_labelled(faces[i]))
                if (const auto l = label_before(pairs.before[i])) FREF_set_face_label_of_face(faces[i], *l);
        for (std::size_t i = 0; i < before.pieces.size(); ++i)
            if (pairs.unclear[i])
                if (const auto l = label_before(i)) unclear.push_back(*l);
    }
    const auto lost = lost_faces(host);
    int next = maker.feature ? 0 : next_number(host, faces);
    for (const BV_ENTITY_t f : faces) {
        if (is_labelled(f)) continue;
        const auto returns =
            std::find_if(lost.begin(), lost.end(), [&](const auto& l) { return looks_the_same(l.first, FaceLook(f)); });
        if (returns != lost.end())
            FREF_set_face_label_of_face(f, returns->second->labels()[0]);
        else if (!maker.feature)
            FREF_set_face_label_of_face(f, {0, next++});
        else {
            FREF_set_face_label_of_face(f, {maker.feature->ask_tag(), maker.feature->AskNextLabel()});
            maker.feature->SetNextLabel(maker.feature->AskNextLabel() + 1);
        }
    }
    return unclear;
}

// ---- host pieces for kernel pieces --------------------------------------------------------------------------------

void take(BODY_PIECE& host, BV_ENTITY_t piece) {
    host.set_entity(piece);
    memory_of(host)->set_lost(Lost::no);
}

struct Paired {
    Paired(Looks old, Looks fresh) : before(std::move(old)), now(std::move(fresh)), pairs(pair_looks(before, now)) {}
    Looks before, now;
    Pairing pairs;
};
// Pieces of one label, such as the edges round a sheet, or a face in two halves: each goes to the host that had it, and
// what nobody is known to have had to the nearest. Of two that are one again the first host had it before the cut.
void find_among_equals(std::vector<BODY_PIECE*>& hosts, BV_list& pieces, const Paired& all) {
    const auto& [before, now, pairs] = all;
    for (const bool is_told : {true, false})
        std::erase_if(hosts, [&](BODY_PIECE* host) {
            const PIECE_LABEL& memory = *memory_of(*host);
            const auto nearest = [&](const Looks& among, const auto& may_be) {
                int best = -1;
                double least = HUGE_VAL;
                for (int i = 0; i < std::ssize(among.pieces); ++i) {
                    if (among.labels[i] != memory.labels() || !may_be(i)) continue;
                    const double way = distance(memory.centre(), centre_now(is_face(*host), among.pieces[i]));
                    if (way < least) best = i, least = way;
                }
                return best;
            };
            const int own = nearest(before, [](int) { return true; });
            const int found = nearest(now, [&](int i) {
                const bool is_own = own >= 0 && (pairs.before[i] == own || pairs.now[own] == i);
                return std::ranges::count(pieces, now.pieces[i]) && (is_told ? is_own : pairs.before[i] < 0);
            });
            if (found < 0) return false;
            take(*host, now.pieces[found]);
            memory_of(*host)->set_centre(centre_now(is_face(*host), now.pieces[found]));
            std::erase(pieces, now.pieces[found]);
            return true;
        });
}

void connect(const BREF& host, bool faces, const Labels& unclear, BV_ENTITY_t old) {
    const BV_ENTITY_t body = host.ask_body();
    std::map<EdgeLabel, std::vector<BODY_PIECE*>> waiting;
    std::map<EdgeLabel, BV_list> free;
    std::vector<BV_ENTITY_t> taken;
    for (BODY_PIECE* p : pieces_of(host)) {
        if (is_face(*p) != faces) continue;
        if (is_in(*p, body))
            taken.push_back(p->ask_entity());
        else if (const PIECE_LABEL* m = memory_of(*p))
            waiting[m->labels()].push_back(p);
    }
    if (waiting.empty()) return;
    std::sort(taken.begin(), taken.end());
    for (const BV_ENTITY_t e : faces ? BV_BODY_ask_faces(body) : BV_BODY_ask_edges(body)) {
        const EdgeLabel l = label_of_piece(e);
        if (waiting.contains(l) && !std::binary_search(taken.begin(), taken.end(), e)) free[l].push_back(e);
    }
    std::optional<Paired> all; // faces of the body, or edges round the faces of a label
    for (auto& [labels, hosts] : waiting) {
        BV_list& pieces = free[labels];
        if (hosts.size() == 1 && pieces.size() == 1) {
            take(*hosts[0], pieces[0]);
            continue;
        }
        if (!pieces.empty()) {
            if (!faces)
                all.emplace(Looks(old, labels[0]), Looks(body, labels[0]));
            else if (!all)
                all.emplace(Looks(old), Looks(body));
            find_among_equals(hosts, pieces, *all);
        }
        for (const BODY_PIECE* host : hosts) {
            const bool open = std::any_of(labels.begin(), labels.end(), [&](auto& l) {
                return std::find(unclear.begin(), unclear.end(), l) != unclear.end();
            });
            PIECE_LABEL& m = *memory_of(*host);
            if (open)
                m.set_lost(Lost::unclear);
            else if (m.lost() == Lost::no)
                m.set_lost(Lost::gone);
        }
    }
}
// When the body is put elsewhere, its pieces are looked for where they went with it.
void carry_along(std::span<BODY_PIECE* const> pieces, BV_ENTITY_t old, BV_ENTITY_t body) {
    const auto then = LINK_ask_placement(old), now = LINK_ask_placement(body);
    if (!then || !now || then->m == now->m) return;
    const Matrix4 move = concat_matrices(*now, inverse(*then));
    for (const BODY_PIECE* p : pieces)
        if (PIECE_LABEL* m = memory_of(*p)) m->set_centre(apply(move, m->centre()));
    const BV_ENTITY_t way = BV_TRANSF_create(move);
    BV_BODY_transform(old, way);
    BV_ENTITY_delete(way);
}
void connect(const BREF& host, const Labels& unclear, BV_ENTITY_t old) {
    connect(host, true, unclear, old);
    connect(host, false, unclear, old);
}
} // namespace

EdgeLabel edge_label(const FaceLabel& a, const FaceLabel& b) {
    const bool turned = b.number && (!a.number || b < a);
    return turned ? EdgeLabel{b, a} : EdgeLabel{a, b};
}
EdgeLabel label_of_piece(BV_ENTITY_t piece) {
    std::vector<FaceLabel> beside;
    const bool is_face = BV_ENTITY_ask_class(piece) == BV_CLASS::face;
    for (const BV_ENTITY_t f : is_face ? BV_list{piece} : BV_EDGE_ask_faces(piece))
        beside.push_back(label_of(f).value_or(FaceLabel{}));
    beside.resize(2);
    return edge_label(beside[0], beside[1]);
}

void label_faces(BREF& host) {
    // Looking at a face for the first time changes nothing: it gets the same label every time.
    const UNDO_looking_scope looking;
    label_new_faces(host, host.ask_body(), {FREC_ask_root_frec_of_body(&host)}, BV_ENTITY_null);
}

EdgeLabel PIECE_LABEL::labels() const {
    EdgeLabel out;
    for (std::size_t i = 0; i < m_numbers.size(); ++i) out[i] = {m_features[i], m_numbers[i]};
    return out;
}
void PIECE_LABEL::set_labels(const EdgeLabel& l) {
    set(m_features, std::vector<OM::Tag>{l[0].frec, l[1].frec});
    set(m_numbers, std::vector<int>{l[0].number, l[1].number});
}

// What another part has picked may have no object here, as in a file that could not be written. It is found by where it
// lies, so that has to be told before it changes.
void name_pieces(const BREF& host) {
    if (!OM::is_from_file(host.ask_tag())) return;
    for (const BV_list& pieces : {BV_BODY_ask_faces(host.ask_body()), BV_BODY_ask_edges(host.ask_body())})
        for (const BV_ENTITY_t piece : pieces) OM::name_handle(*OM::find(pxlook(piece)));
}

void remember_pieces(BREF& host) {
    const auto pieces = pieces_of(host);
    if (pieces.empty() || !BV_ENTITY_is(host.ask_body())) return;
    label_faces(host);
    for (BODY_PIECE* p : pieces)
        if (is_in(*p, host.ask_body())) remember(*p);
}

void find_pieces_again(BREF& host, Maker maker, BV_ENTITY_t before) {
    if (pieces_of(host).empty()) return; // labels are for those who picked something
    const BV_ENTITY_t old = BV_ENTITY_is(before) ? BV_BODY_create_from_state(before) : BV_ENTITY_null;
    connect(host, label_new_faces(host, host.ask_body(), maker, old), old);
    BV_ENTITY_delete(old);
}

static void follow_to(BREF& host, BV_ENTITY_t body, BV_ENTITY_t before, bool same_steps) {
    const BV_ENTITY_t last = host.ask_body();
    const auto pieces = pieces_of(host);
    remember_pieces(host);
    const BV_ENTITY_t old = BV_ENTITY_is(last)     ? last
                            : BV_ENTITY_is(before) ? BV_BODY_create_from_state(before)
                                                   : BV_ENTITY_null;
    carry_along(pieces, old, body);
    const Labels unclear = label_new_faces(host, body, {FREC_ask_root_frec_of_body(&host), same_steps}, old);
    host.set_body(body);
    connect(host, unclear, old);
    for (const BODY_PIECE* p : pieces) // for when the same face comes back one day
        if (is_face(*p) && BV_ENTITY_is(last) && is_in(*p, last)) {
            const FaceLook look(p->ask_entity());
            memory_of(*p)->set_centre(look.centre());
            memory_of(*p)->set_look({double(look.kind), look.normal.x, look.normal.y, look.normal.z, look.area()});
        }
    BV_ENTITY_delete({last, old});
}
void replace_body(BREF& host, BV_ENTITY_t body, BV_ENTITY_t before, bool same_steps) {
    if (!pieces_of(host).empty()) return follow_to(host, body, before, same_steps);
    const BV_ENTITY_t last = host.ask_body();
    host.set_body(body);
    BV_ENTITY_delete(last);
}
void exchange_body(BREF& host, BV_ENTITY_t body) {
    label_faces(host);
    name_pieces(host);
    follow_to(host, body, BV_ENTITY_null, false);
}

std::vector<double> look_of(std::span<BODY_PIECE* const> pieces) {
    std::vector<double> out;
    const auto add = [&](const Point3& p) { out.insert(out.end(), {p.x, p.y, p.z}); };
    for (const BODY_PIECE* p : pieces)
        for (const BV_ENTITY_t e : FREF_ask_top_targets_of_fref(p->ask_tag())) {
            out.push_back(is_face(*p) ? 1 : 2);
            if (!is_face(*p)) {
                for (const BV_ENTITY_t v : BV_EDGE_ask_vertices(e)) add(BVP_VERTEX_ask_coords(v));
                add(BVP_EDGE_get_mid_point(e));
                continue;
            }
            const BV_point_on middle =
                BVP_FACE_GetMidFaceNormal(e); // with its edges it tells a face much faster than its area
            add(middle.point);
            add(Point3{} + middle.normal);
            for (const BV_ENTITY_t edge : BV_FACE_ask_edges(e)) add(BVP_EDGE_get_mid_point(edge));
        }
    return out;
}

void warn_of_unclear_faces(FEATURE_RECORD& f, std::span<BODY_PIECE* const> used) {
    const auto unclear = [](const BODY_PIECE* p) { return FREF_ask_lost(p->ask_tag()) == Lost::unclear; };
    if (std::any_of(used.begin(), used.end(), unclear)) FREC_log_diagnostic(f, Fault::unclear_face);
}
} // namespace KYR
