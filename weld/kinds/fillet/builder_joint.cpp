// While plates are picked: where they were picked, which of their edges reach out for the other plate, and the path.
#include "host/geometry/make_curve.h"
#include "host/kernel/measure.h"
#include "host/kernel/topology.h"
#include "host/math/box_tree.h"
#include "host/om/undo.h"
#include "host/ui/messages.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/feature/links.h"
#include "weld/base/geometry/display_info.h"
#include "weld/base/geometry/section.h"
#include "weld/base/plates/candidates.h"
#include "weld/kinds/fillet/builder_plates.h"
#include "weld/kinds/fillet/create.h"
#include "weld/kinds/fillet/faults.h"
#include "weld/kinds/fillet/neighbours.h"
#include "weld/kinds/fillet/reach.h"
#include <algorithm>

namespace KYR::WeldJA {
using B = FilletBuilder;
SC_collector& B::Faces(int side) const { return *(this->*plates[side].faces).get(); }
SC_section& B::Edges(int side) const { return *(this->*plates[side].edges).get(); }

void B::Notify(OM::TaggedObject* changed) try {
    set(m_pathIsOld, true);
    if (changed != &Faces(0) && changed != &Faces(1)) return;
    const bool complete = !Faces(0).IsEmpty() && !Faces(1).IsEmpty();
    for (const int side : {0, 1}) {
        if (complete || Faces(side).IsEmpty()) KeepPick(side);
        if (!complete && !Edges(side).IsEmpty()) Edges(side).Clear();
    }
    if (!complete) return;
    DropForeignEdges(changed == &Faces(0) ? 0 : 1);
    set(m_edgesAreOld, true);
} catch (...) { ERROR_acknowledge(); } // picking goes on; the commit says what is wrong

// ---- where the plates were picked ---------------------------------------------------------------------------------

void B::SetPick(int side, const Weld::Seed& seed) {
    const Plate& p = plates[side];
    set(this->*p.seed_face, OM::Ref<OM::Object>::of(seed.face));
    set(this->*p.seed_parameter, seed.parameters);
    ChangePath(this->*p.seed_point, seed.point); // of several lines in which the plates meet, the nearest is welded
}
// The pick moves to another face only when the old place does not lie on the plate any more.
void B::Pick(int side, const Point3& point) {
    const Plate& p = plates[side];
    const tag_t collector = Faces(side).ask_tag(), before = (this->*p.seed_face).tag;
    auto seed = Weld::NearestSeed(collector, point);
    if (seed && before && seed->face != before)
        if (const auto old = Weld::NearestSeed(collector, this->*p.seed_point);
            old && distance(old->point, this->*p.seed_point) <= m_distTolerance)
            seed = old;
    SetPick(side, seed.value_or(Weld::Seed{0, {0.5, 0.5}, point}));
}
void B::PickPlace(const Point3& point) {
    for (const int side : {0, 1})
        if (const auto seed = Weld::NearestSeed(Faces(side).ask_tag(), point)) SetPick(side, *seed);
}
void B::KeepPick(int side) {
    if (!ShownSeedFace(side)) SetPick(side, Weld::FirstSeed(Faces(side).ask_tag()).value_or(Weld::Seed{}));
}
tag_t B::ShownSeedFace(int side) const {
    for (const SC_entity& e : Faces(side).AskEntities())
        if (e.entity == (this->*plates[side].seed_face).tag) return Weld::ShownThrough(e.xform, e.entity);
    return 0;
}

// ---- edges that are extended --------------------------------------------------------------------------------------

void B::DropForeignEdges(int side) {
    SC_section& section = Edges(side);
    if (m_extendEdges == EnumExtendEdges::Automatic || section.IsEmpty()) return;
    OM::Set bodies;
    for (const SC_entity& f : Faces(side).AskEntities()) bodies.insert(ES_solid_ask_body(f.entity));
    std::vector<SC_rule> rules = section.AskRules();
    std::size_t dropped = 0;
    for (SC_rule& r : rules)
        dropped += std::erase_if(r.seeds, [&](tag_t e) { return !bodies.contains(ES_solid_ask_body(e)); });
    std::erase_if(rules, [](const SC_rule& r) { return r.seeds.empty(); });
    if (dropped) section.ReplaceRules(rules);
}

// Each is picked in the component in which its face was.
static std::vector<SC_rule> rules_for(const tag_list& edges, const SC_collector& faces) {
    std::vector<SC_rule> rules;
    const std::vector<SC_entity> picked = faces.AskEntities();
    for (const tag_t edge : edges) {
        const auto face = std::ranges::find(picked, ES_solid_ask_body(edge),
                                            [](const SC_entity& f) { return ES_solid_ask_body(f.entity); });
        const tag_t xform = face == picked.end() ? 0 : face->xform;
        if (rules.empty() || rules.back().xform != xform) rules.push_back({SC_rule_type::Edges, {}, {}, xform});
        rules.back().seeds.push_back(edge);
    }
    return rules;
}
void B::ExtendEdges() {
    set(m_edgesAreOld, false);
    if (m_extendEdges != EnumExtendEdges::Automatic) return;
    std::array<tag_list, 2> found;
    try {
        found = Weld::Fillet::EdgesThatReach(ToRecord());
    } catch (...) { ERROR_acknowledge(); } // none is extended then
    for (const int side : {0, 1})
        if (!found[side].empty() || !Edges(side).IsEmpty())
            Edges(side).ReplaceRules(rules_for(found[side], Faces(side)));
}

SC_section& B::FreshEdges(int side) {
    if (m_edgesAreOld) ExtendEdges();
    return Edges(side);
}
B::Record B::FreshRecord() {
    if (m_edgesAreOld) ExtendEdges();
    return ToRecord();
}

// ---- welds that lie flush -----------------------------------------------------------------------------------------

// Between plates that were butted before, the cap of their groove weld goes on where their faces end.
static tag_list caps_beside(const tag_list& plate, const tag_list& other, double reach) {
    Box3 box = empty_box, own = empty_box; // what touches both lies where these meet
    for (const tag_t face : other) grow(box, Weld::ShownFace(face).Box());
    for (const tag_t face : plate) grow(own, Weld::ShownFace(face).Box());
    std::vector<Weld::Neighbour> grooves = Weld::BodiesNear(
        common_box(FACETOPS_increase_box_3d(box, reach), FACETOPS_increase_box_3d(own, Weld::Fillet::touching)));
    std::erase_if(grooves, std::not_fn(Weld::Fillet::IsGrooveWeld));
    if (grooves.empty()) return {};
    std::vector<Weld::ShownFace> flat;
    for (const tag_t face : plate)
        if (Weld::ShownFace f(face); f.FlatNormal()) flat.push_back(std::move(f));
    // A plate of a sub-assembly is whole there: its weld has cut a copy.
    const auto lies_on = [](const Weld::ShownFace& f, const Weld::ShownFace& cap) {
        const BV_list border = BV_FACE_ask_edges(f.Entity());
        return std::ranges::any_of(BV_FACE_ask_edges(cap.Entity()), [&](BV_ENTITY_t e) {
            const Point3 p = BVP_EDGE_get_mid_point(e);
            return BV_range(f.Entity(), p, {Weld::Fillet::touching}) && !BV_range(border, p, {Weld::Fillet::touching});
        });
    };
    const auto goes_on = [&lies_on](const Weld::ShownFace& f, const Weld::ShownFace& cap) {
        return dot(*f.FlatNormal(), *cap.FlatNormal()) > 1 - 1e-9 &&
               std::abs(dot(cap.Inside().point - f.Inside().point, *f.FlatNormal())) < Weld::Fillet::touching &&
               BV_range(f.Entity(), cap.Entity(), {Weld::Fillet::touching}) && !lies_on(f, cap);
    };
    const auto is_top = [](const Weld::ShownFace& f) {
        const auto info = FILLWELD_ask_display_info(f.Entity());
        return info && info->type == FILLWELD_face_type_t::weld;
    };
    const auto lies_between = [&](const Weld::Neighbour& weld) { // these plates, and ends where they do
        const tag_list joined = Weld::Fillet::PlatesJoinedBy(weld);
        return std::ranges::count(joined, ES_solid_ask_body(plate[0])) > 0 &&
               std::ranges::count(joined, ES_solid_ask_body(other[0])) > 0;
    };
    tag_list caps;
    for (const Weld::Neighbour& weld : grooves) {
        const bool is_between = lies_between(weld);
        for (const tag_t face : ES_solid_ask_faces(weld.shown)) {
            const Weld::ShownFace cap(face);
            if (cap.FlatNormal() && (!is_between || is_top(cap)) && lie_near(cap.Box(), box, reach) &&
                !std::ranges::count(plate, face) &&
                std::ranges::any_of(flat, [&](const Weld::ShownFace& f) { return goes_on(f, cap); }))
                caps.push_back(face);
        }
    }
    return caps;
}
void B::TakeCaps() {
    if (!m_onlyWhereOpen) return;
    const double leg = m_firstLeg->ask_value() * scale_of(ask_part()).to_kernel;
    const std::array picked{Faces(0).AskKyEids(), Faces(1).AskKyEids()};
    for (const int side : {0, 1})
        for (const tag_t face : caps_beside(picked[side], picked[1 - side], leg))
            Faces(side).AddRule(SC_face_rule({&face, 1}));
}

// ---- the path -----------------------------------------------------------------------------------------------------

OnPathDimBuilder* B::GetStartDist() {
    FindPath();
    return m_startDist;
}
OnPathDimBuilder* B::GetEndDist() {
    FindPath();
    return m_endDist;
}

std::vector<Weld::Fillet::Place> B::AskOtherPlaces() {
    std::vector<Weld::Fillet::Place> places;
    if (!get_frec()) return places;
    for (FEATURE_RECORD* weld : Weld::SetMembers<Weld::FilletWeldParms>(*get_frec()))
        for (const auto& line : Weld::FilletWeldParms::OtherLines(*parms_of<Weld::FilletWeldParms>(weld))) {
            const auto is_there = [&](const Weld::Fillet::Place& told) { // by another segment
                return distance(told.middle, line.places[0]) <= UsableTolerance();
            };
            if (std::ranges::none_of(places, is_there)) places.push_back({line.places[0], line.length});
        }
    return places;
}
std::string B::AskRefusal() {
    const UNDO_scope only_looking("refusal");
    TakeCaps();
    return FILLWELD_ask_refusal(FreshRecord());
}
std::vector<double> B::AskFittingLegs() {
    const UNDO_scope only_looking("legs");
    TakeCaps();
    return FILLWELD_ask_fitting_legs(FreshRecord());
}

// The code tells why there is none; the limits are then plain distances.
int B::FindPath() {
    if (!m_pathIsOld) return m_intersectionErrorCode;
    Record record = FreshRecord();
    const bool complete = !Faces(0).IsEmpty() && !Faces(1).IsEmpty();
    const auto [code, found] =
        complete ? FILLWELD_create_fillet_weld_under_mark(record) : FILLWELD_path{Fault::plate_without_faces, {}};
    Joined path{code, 0};
    if (!code)
        path = GEN_BVTPAD_combine_curves(found.curves, found.closed ? join_closed : join_open, record.distance_tol);
    for (const tag_t t : found.curves) OM::destroy(OM::find(t));
    for (const tag_t t : found.section_legs) OM::destroy(OM::find(t));
    if (path.curve) RM_set_sleep_state(path.curve, true);

    OM::Object* const before = m_startPathCurve;
    m_startDist->SetPath(path.curve);
    m_endDist->SetPath(path.curve);
    set(m_startPathCurve, OM::Owned<OM::Object>::of(path.curve));
    OM::destroy(before);
    set(m_periodicFlag, found.closed);
    set(m_intersectionLength, found.path_length);
    set(m_intersectionErrorCode, path.code);
    set(m_pathIsOld, false);
    return path.code;
}

int B::CreateSectionForPreview() {
    OM::destroy(m_sectionTagForPreview);
    if (Faces(0).IsEmpty() || Faces(1).IsEmpty()) return 0;
    Record record = FreshRecord();
    auto [code, path] = FILLWELD_create_fillet_weld_under_mark(record);
    tag_list outline(path.section_legs.begin(), path.section_legs.end());
    if (!code && path.path_length <= record.distance_tol) code = Fault::faces_do_not_meet;
    if (!code && !(outline[0] && outline[1]))
        mtStatusAreaImmediate(ERROR_decode(Fault::contour_does_not_fit));
    else if (!code)
        try {
            const double to_kernel = record.scale.to_kernel;
            const auto first = DFM_ask_start_mid_end_pts(outline[0]), second = DFM_ask_start_mid_end_pts(outline[1]);
            const Weld::Owned contour =
                Weld::ContourCurve(record.contour_type, record.contour.value * to_kernel, first[2] * to_kernel,
                                   second[2] * to_kernel, first[0] * to_kernel);
            outline.push_back(kfp_bv_edge(contour));
            const Joined section = GEN_BVTPAD_combine_curves(outline, join_closed, record.distance_tol);
            set(m_sectionTagForPreview, OM::Owned<OM::Object>::of(section.curve));
            code = section.code;
        } catch (...) { code = ERROR_acknowledge(); }
    outline.insert(outline.end(), path.curves.begin(), path.curves.end());
    for (const tag_t t : outline) OM::destroy(OM::find(t));
    return code;
}
} // namespace KYR::WeldJA
