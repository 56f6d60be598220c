// While plates are picked: where they were picked, which of their edges reach out for the other plate, and the path.
#include "host/geometry/faces.h"
#include "host/geometry/make_curve.h"
#include "weld/fillet/builder_plates.h"
#include "weld/fillet/create.h"
#include "weld/fillet/reach.h"
#include "weld/geometry/section.h"
#include <algorithm>

namespace KYR::WeldJA {
using B = FilletBuilder;
// Keeps the picked places, the edge sections and the path curve in step with the faces of the two
// plates. Notify() renews picks and edges at once but only marks the path as old; FindPath()
// rebuilds the curve when GetStartDist() or GetEndDist() next asks for it. Both plates go through
// the same code: side, 0 or 1, chooses the member pointers in plates.
SC_collector& B::faces(int side) const { return *(this->*plates[side].faces).get(); }
SC_section& B::edges(int side) const { return *(this->*plates[side].edges).get(); }

void B::Notify(OM::TaggedObject* changed) {
    set(m_pathIsOld, true);
    const bool complete = !faces(0).IsEmpty() && !faces(1).IsEmpty();
    for (const int side : {0, 1}) {
        if (faces(side).IsEmpty()) keep_pick(side);
        if (!complete && !edges(side).IsEmpty()) edges(side).Clear();
    }
    // Edges are looked for only with faces on both sides. A change that comes from anything but
    // the two face collectors stops here, so that rewriting the sections below cannot start
    // another round.
    if (!complete || (changed != &faces(0) && changed != &faces(1))) return;
    for (const int side : {0, 1}) {
        keep_pick(side);
        if (changed == &faces(side)) drop_foreign_edges(side);
    }
    extend_edges();
}

// ---- where the plates were picked ---------------------------------------------------------------------------------

static tag_list kernel_faces(const SC_collector& c) { // without datum planes
    tag_list out = c.AskKyEids();
    std::erase_if(out, [](tag_t t) { return PX_ask_ptag_of_ky_eid(t) == BV_ENTITY_null; });
    return out;
}

// The pick moves to another face only when the old place does not lie on the plate any more.
void B::pick(int side, const Point3& point) {
    const Plate& p = plates[side];
    const tag_list picked = kernel_faces(faces(side));
    std::optional<FaceHit> hit;
    if (!picked.empty()) {
        const FaceFinder finder(picked);
        hit = finder.nearest(point);
        // A pick on the same face moves freely. For one on another face the old point is tried
        // first: if it is still within the tolerance of the plate, its hit replaces the new one.
        if (const tag_t before = (this->*p.seed_face).tag; hit && before && picked[hit->index] != before)
            if (const auto old = finder.nearest(this->*p.seed_point); old && old->distance <= m_distTolerance)
                hit = old;
    }
    set(this->*p.seed_face, OM::Ref<OM::Object>::of(hit ? picked[hit->index] : 0));
    set(this->*p.seed_point, hit ? hit->point : point);
    set(this->*p.seed_parameter, hit ? Parameters{hit->u, hit->v} : Parameters{0.5, 0.5});
}
void B::keep_pick(int side) {
    const Plate& p = plates[side];
    const tag_list picked = kernel_faces(faces(side));
    const tag_t before = (this->*p.seed_face).tag;
    if (before && std::ranges::count(picked, before)) return;
    set(this->*p.seed_face, OM::Ref<OM::Object>{});
    set(this->*p.seed_point, Point3{});
    set(this->*p.seed_parameter, Parameters{0, 0});
    // With the face cleared above, pick() skips its test of the old place, so nothing of the
    // earlier pick can win over this midpoint.
    if (!picked.empty()) pick(side, PX_face_ask_normal_at_midpoint(picked[0]).point);
}

// ---- edges that are extended --------------------------------------------------------------------------------------

void B::drop_foreign_edges(int side) {
    SC_section& section = edges(side);
    if (m_extendEdges == EnumExtendEdges::Automatic || section.IsEmpty()) return;
    OM::Set bodies;
    for (const tag_t f : faces(side).AskKyEids()) bodies.insert(ES_solid_ask_body(f));
    std::vector<SC_rule> rules = section.AskRules();
    const auto is_foreign = [&](const SC_rule& r) {
        // One seed on a body of this side keeps the whole rule; a rule without seeds counts as
        // foreign.
        return std::ranges::none_of(r.seeds, [&](tag_t e) { return bodies.contains(ES_solid_ask_body(e)); });
    };
    if (std::erase_if(rules, is_foreign)) section.ReplaceRules(rules);
}
void B::extend_edges() {
    if (m_extendEdges != EnumExtendEdges::Automatic) return;
    // Both sides are searched from one record before either section changes, so the new edges of
    // side 0 have no say in those of side 1.
    const auto found = Weld::Fillet::EdgesThatReach(ToRecord());
    for (const int side : {0, 1}) {
        std::vector<SC_rule> rules;
        if (!found[side].empty()) rules.push_back(SC_edge_rule(found[side]));
        // An empty list still goes to a section that has edges, to remove those of an earlier
        // search.
        if (!rules.empty() || !edges(side).IsEmpty()) edges(side).ReplaceRules(rules);
    }
}

// ---- the path -----------------------------------------------------------------------------------------------------

void B::SetStartVector(bool v) {
    set(m_startVector, v);
    set(m_pathIsOld, true);
}
OnPathDimBuilder* B::GetStartDist() {
    FindPath();
    return m_startDist;
}
OnPathDimBuilder* B::GetEndDist() {
    FindPath();
    return m_endDist;
}

// The code tells why there is none; the limits are then plain distances.
int B::FindPath() {
    // A failure is kept as well: its code is returned again until something marks the path as old.
    if (!m_pathIsOld) return m_intersectionErrorCode;
    FILLWELD_appl_data_s record = ToRecord();
    const auto [code, found] = FILLWELD_create_fillet_weld_under_mark(record);
    Joined path{code, 0};
    if (!code) path = GEN_BVTPAD_combine_curves(found.curves, found.closed ? join_closed : join_open, m_distTolerance);
    // The pieces go whether or not the joining worked, as only the joined curve is kept.
    for (const tag_t t : found.curves) OM::destroy(OM::find(t));
    for (const tag_t t : found.section_legs) OM::destroy(OM::find(t));
    if (path.curve) RM_set_sleep_state(path.curve, true);

    OM::Object* const before = m_startPathCurve;
    // The dimensions move to the new curve, or to none after a failure, before the old curve is
    // destroyed; otherwise they would refer to a deleted object for a while.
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

tag_t B::PreviewSection() {
    OM::destroy(m_sectionTagForPreview);
    FILLWELD_appl_data_s record = ToRecord();
    const FILLWELD_path_result_s path = FILLWELD_create_fillet_weld_under_mark(record).result;
    tag_list outline(path.section_legs.begin(), path.section_legs.end());
    Joined section{};
    if (outline[0] && outline[1]) {
        const double to_kernel = pxsfac().to_kernel;
        const auto first = DFM_ask_start_mid_end_pts(outline[0]), second = DFM_ask_start_mid_end_pts(outline[1]);
        // The contour gets the ends of both legs and the start of the first, scaled to kernel
        // units like its size.
        const Weld::Owned contour =
            Weld::ContourCurve(record.contour_type, record.contour.value * to_kernel, first[2] * to_kernel,
                               second[2] * to_kernel, first[0] * to_kernel);
        outline.push_back(kfp_bv_edge(contour));
        section = GEN_BVTPAD_combine_curves(outline, join_closed, m_distTolerance);
    }
    // Added only after the joining, so that the path curves are destroyed with the pieces but do
    // not become part of the section.
    outline.insert(outline.end(), path.curves.begin(), path.curves.end());
    for (const tag_t t : outline) OM::destroy(OM::find(t));
    set(m_sectionTagForPreview, OM::Owned<OM::Object>::of(section.curve));
    return section.curve;
}
} // namespace KYR::WeldJA
