// Enters new design parts, and brings the inputs of a weld along.
#include "weld/base/commit/design_creation.h"
#include "host/kernel/measure.h"
#include "host/kernel/topology.h"
#include "host/om/update.h"
#include "host/system/library.h"
#include "weld/base/commit/steps.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/base/terms/work_place.h"

namespace KYR::Weld {
CPD::ICPDUtils* GetCPDUtils() { return System::GetInterface<CPD::ICPDUtils>("libcollabutil"); }

CpdCreation::CpdCreation(std::span<const tag_t> inputs, int no_subset) {
    if (CpdIsEnableStandaloneDfInWeld()) Begin(inputs, no_subset);
}
void CpdCreation::Begin(std::span<const tag_t> inputs, int no_subset) {
    CPD::ICPDUtils* utils = IsCollaborativeDesign() ? GetCPDUtils() : nullptr;
    if (!utils) return;
    m_toRoot = WorkToRoot();
    m_context.emplace();
    CONTEXT_set_work_occ_quiet(0);
    m_bracket.emplace(*utils);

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
    CONTEXT_set_work_occ_quiet(0);
    return true;
}
void CpdCreation::Enter(tag_t part) {
    CpdSetWorkPart(part);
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
SC_collector* CpdCreation::Local(SC_collector* c) const {
    constexpr int as_faces = 6;
    return c && m_entered ? with_links_put_away(m_bracket->utils.CopyCollector(c, as_faces)) : c;
}
SC_section* CpdCreation::Local(SC_section* s) const {
    constexpr int as_curves = 3;
    return s && m_entered ? with_links_put_away(m_bracket->utils.CopySection(s, as_curves)) : s;
}
SC_section* CpdCreation::LocalEdges(SC_section* s, const SC_collector& local_faces) const {
    if (!s || !m_entered) return s;
    const tag_t part = PartAtWork();
    const double to_kernel = PART_ask_bv_scale_factors(part).to_kernel;
    const double near = Local(s->AskDistanceTolerance()) * to_kernel;
    OM::Set edges;
    for (const tag_t picked : s->AskKyEids()) {
        const Point3 shown = DFM_ask_start_mid_end_pts(DIEDES_UTILS_OCC_ask_occ_of_tag(picked))[1];
        const Point3 middle = apply(inverse(WorkToRoot()), shown) * to_kernel;
        for (const BV_ENTITY_t face : local_faces.AskKernelEntities())
            for (const BV_ENTITY_t edge : BV_FACE_ask_edges(face))
                if (BV_range(edge, middle).distance <= near) edges.insert(pxlook(edge));
    }
    SC_section* copy = SC_sectionFactory::object(part);
    if (!edges.empty()) copy->AddRule(SC_edge_rule(edges.tags()));
    return copy;
}
tag_t CpdCreation::LocalPoint(tag_t point) const {
    constexpr int hidden_layer = 258;
    if (!point || !m_entered) return point;
    const tag_t component = CpdGetPartOccurrenceOfEntity(point);
    const Point3 own = ES_ask_coordinates_of_point(DIEDES_UTILS_OCC_ask_prototype_of_tag(point));
    const Point3 shown = component ? OCC_transform_point(component, own) : own;
    const tag_t copy = ES_create_point_condemned(apply(inverse(WorkToRoot()), shown));
    ES_set_layer(copy, hidden_layer);
    return copy;
}
Point3 CpdCreation::Local(const Point3& p) const { return apply(m_toWork, p); }
double CpdCreation::Local(double size) const {
    return m_entered ? size * length(apply(m_toWork, Vector3{1, 0, 0})) : size;
}
} // namespace KYR::Weld
