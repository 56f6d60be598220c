// Enters new design parts, and brings the inputs of a weld along.
#include "weld/base/commit/design_creation.h"
#include "host/kernel/measure.h"
#include "host/kernel/topology.h"
#include "host/system/library.h"
#include "weld/base/commit/steps.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/base/terms/work_place.h"

namespace KYR::Weld {
// Moves a weld command into a new part of a collaborative design and brings its inputs there.
// Begin notes where the command started, opens the bracket and gathers the subsets. An Enter
// method then makes the new part the work part, and only after that do the Local methods copy
// collectors, sections and points; before it they hand them back as they are. AddToFurtherSubsets
// needs an entered part, too. For edits, the BringHome functions reuse the same copying helpers
// without a CpdCreation.
CPD::ICPDUtils* GetCPDUtils() { return System::GetInterface<CPD::ICPDUtils>("libcollabutil"); }

CpdCreation::CpdCreation(std::span<const tag_t> inputs, int no_subset) {
    if (CpdIsEnableStandaloneDfInWeld()) Begin(inputs, no_subset);
}
void CpdCreation::Begin(std::span<const tag_t> inputs, int no_subset) {
    CPD::ICPDUtils* utils = IsCollaborativeDesign() ? GetCPDUtils() : nullptr;
    // Leaves the object false and without subsets, so the Enter methods answer 0 and the Local
    // methods copy nothing.
    if (!utils) return;
    // Has to be read before the work occurrence is reset below, or the matrix would describe the
    // root part instead of the part the command began in.
    m_toRoot = WorkToRoot();
    m_context.emplace();
    CONTEXT_set_work_occ_quiet(0);
    m_bracket.emplace(*utils);

    // A set, so that a subset shared by several inputs is listed once.
    OM::Set subsets;
    for (const tag_t input : inputs)
        for (const tag_t part : CpdGetOwningSubsetParts(input)) subsets.insert(part);
    if (subsets.empty() && no_subset) ERROR_raise(no_subset);
    m_subsets.assign(subsets.begin(), subsets.end());
    PART_ensure_parts_fully_loaded(m_subsets);
}

// ---- the new part -------------------------------------------------------------------------------------------------

bool CpdCreation::IsReady() {
    if (m_subsets.empty()) return false;
    // An earlier Enter may have left its new part as the work part; the next one starts from the
    // root again.
    CONTEXT_set_work_occ_quiet(0);
    return true;
}
void CpdCreation::Enter(tag_t part) {
    CpdSetWorkPart(part);
    // Goes from the starting part to the root, then into the new part, so the new part must
    // already be the work part. If they lie 100 and 30 along x in the root, a point at x = 5 goes
    // to 105 and comes out at 75.
    m_toWork = concat_matrices(inverse(WorkToRoot()), m_toRoot);
    m_entered = true;
    WELD_pref_populate_udo_data();
}
tag_t CpdCreation::EnterDesignFeature(int kind) { return EnterDesignFeature(AskKind(kind).design); }
tag_t CpdCreation::EnterDesignFeature(const DesignMetaData& design) {
    if (!IsReady()) return 0;
    const NewDesignFeature made = CpdCreateDesignFeatureInSubset(m_subsets.front(), design);
    Enter(made.part);
    return made.feature;
}
tag_t CpdCreation::EnterElement() {
    if (!IsReady()) return 0;
    const tag_t part = m_bracket->utils.CreateControlElementPart({}, m_subsets.front());
    Enter(part);
    return part;
}

void CpdCreation::AddToFurtherSubsets(std::span<FEATURE_RECORD* const> welds) const {
    if (!m_entered) return;
    // The first subset already holds the part, since it was made there. An entered part implies at
    // least one subset, so the list is long enough for this.
    const auto further = SubsetParts().subspan(1);
    CpdCopyDesignElementToSubsets(UseAtWork(), m_subsets.front(), further);
    for (FEATURE_RECORD* f : welds)
        if (auto* parms = parms_of<DIEDES_GENERIC_BODY_PARMS>(f))
            CpdAddDesignFeatureToSubsets(RefreshDesignFeature(CpdGetWeldFeatureObjects(*f),
                                                              parms->Get9KWFeatureSpecificMetaData(), WhenNone::create),
                                         further);
}

// ---- copies -------------------------------------------------------------------------------------------------------

template <class Selection> static Selection* with_links_put_away(Selection* copy) {
    PlaceLinks(AskLinks(*copy));
    UPDATE_unlog_object(copy->ask_tag()); // the weld is built from it as it is now
    return copy;
}
constexpr int as_faces = 6, as_curves = 3;
// The same edges, of the copied faces.
static SC_rule edges_of(const SC_collector& copies, const SC_section& s, double near) {
    const double to_kernel = PART_ask_bv_scale_factors(PartAtWork()).to_kernel;
    OM::Set edges;
    for (const tag_t picked : s.AskKyEids()) {
        // Element 1 is the middle of start, middle and end. It is given in the root part, hence
        // the inverse matrix before the scaling to kernel units.
        const Point3 shown = DFM_ask_start_mid_end_pts(DIEDES_UTILS_OCC_ask_occ_of_tag(picked))[1];
        const Point3 middle = apply(inverse(WorkToRoot()), shown) * to_kernel;
        for (const BV_ENTITY_t face : copies.AskKernelEntities())
            for (const BV_ENTITY_t edge : BV_FACE_ask_edges(face))
                if (BV_range(edge, middle).distance <= near * to_kernel) edges.insert(pxlook(edge));
    }
    return SC_edge_rule(edges.tags());
}
SC_collector* CpdCreation::Local(SC_collector* c) const {
    return c && m_entered ? with_links_put_away(m_bracket->utils.CopyCollector(c, as_faces)) : c;
}
SC_section* CpdCreation::Local(SC_section* s) const {
    return s && m_entered ? with_links_put_away(m_bracket->utils.CopySection(s, as_curves)) : s;
}
SC_section* CpdCreation::LocalEdges(SC_section* s, const SC_collector& local_faces) const {
    if (!s || !m_entered) return s;
    SC_section* copy = SC_sectionFactory::object(PartAtWork());
    // The tolerance is a length of the starting part and is converted first. When no edge matches,
    // the new section is answered without rules.
    if (const SC_rule edges = edges_of(local_faces, *s, Local(s->AskDistanceTolerance())); !edges.seeds.empty())
        copy->AddRule(edges);
    return copy;
}
static tag_t copy_point(tag_t point) {
    const tag_t component = CpdGetPartOccurrenceOfEntity(point);
    const Point3 own = ES_ask_coordinates_of_point(DIEDES_UTILS_OCC_ask_prototype_of_tag(point));
    // The prototype's coordinates are those of its own part. A point in a component is taken to
    // the root first, and from there into the work part.
    const Point3 shown = component ? OCC_transform_point(component, own) : own;
    const tag_t copy = ES_create_point_condemned(apply(inverse(WorkToRoot()), shown));
    ES_set_layer(copy, LAYER_construction);
    return copy;
}
tag_t CpdCreation::LocalPoint(tag_t point) const { return point && m_entered ? copy_point(point) : point; }
Point3 CpdCreation::Local(const Point3& p) const { return apply(m_toWork, p); }
double CpdCreation::Local(double size) const {
    // The scale is read from a transformed unit vector: if it comes out 25.4 long, a size of 2
    // becomes 50.8. This relies on the scale being the same in all directions.
    return m_entered ? size * length(apply(m_toWork, Vector3{1, 0, 0})) : size;
}

// ---- edits --------------------------------------------------------------------------------------------------------

static bool is_design_part(const PART_part& p) { return p.IsDesignFeature() || p.IsDesignControlElement(); }
static bool has_picks_elsewhere(const SC_base& s) {
    // A rule with a transform picks in another component; without one there is nothing to bring
    // home.
    return is_design_part(PART_ask(s.ask_part())) && GetCPDUtils() && !s.AskKyEids().empty() &&
           std::ranges::any_of(s.AskRules(), [](const SC_rule& r) { return r.xform != 0; });
}
template <class Selection> static void replace_picks(Selection& s, Selection* copy) {
    // The picks are replaced only when the copy names as many objects. If 4 faces were picked and
    // 3 arrive, the old rules stay.
    if (with_links_put_away(copy)->AskKyEids().size() == s.AskKyEids().size()) s.ReplaceRules(copy->AskRules());
    UPDATE_log_object_to_delete(copy->ask_tag());
}
void BringPicksHome(SC_collector& faces, SC_section* edges) {
    if (!has_picks_elsewhere(faces)) return;
    std::optional<SC_rule> copied_edges;
    SC_collector* copies = GetCPDUtils()->CopyCollector(&faces, as_faces);
    // Must happen before replace_picks, which puts the copied collector up for deletion and may
    // replace the rules of the faces.
    if (edges && !edges->IsEmpty()) copied_edges = edges_of(*copies, *edges, edges->AskDistanceTolerance());
    replace_picks(faces, copies);
    // Without a matching edge the section keeps its picks.
    if (copied_edges && !copied_edges->seeds.empty()) edges->ReplaceRules({*copied_edges});
}
void BringPicksHome(SC_section& curves) {
    if (has_picks_elsewhere(curves)) replace_picks(curves, GetCPDUtils()->CopySection(&curves, as_curves));
}
tag_t BringPointHome(tag_t point) {
    const tag_t part = PartAtWork();
    // A point that already lies in the work part keeps its tag, and so does any point when the
    // work part is no design part.
    return point && PART_ask_part_of_object(point) != part && is_design_part(PART_ask(part)) ? copy_point(point)
                                                                                             : point;
}
} // namespace KYR::Weld
