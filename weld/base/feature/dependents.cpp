// Sorts the users of a feature, and finds links, faces and edges behind a collector.
#include "weld/base/feature/dependents.h"
#include "host/feature/links.h"
#include "host/kernel/measure.h"
#include "host/kernel/topology.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/feature/links.h"
#include <set>

using namespace KYR;

// Works out what hangs on a feature, and which links, edges and faces lie behind given geometry.
// One query sorts the users of a feature into three lists: a weld set goes to its own list before
// the filter is asked, and a user without parameters is dropped. The sharing test rests on that
// sorting and follows users of users too. The other functions go from a collector, from faces or
// from features to what belongs to them, and keep no state between calls.
WELD_dependents WELD_ask_feature_dependents(FEATURE_RECORD& feature, WELD_feature_filter accepts, bool recurse) {
    if (!accepts) accepts = WELD_IsAWeldFeature;
    WELD_dependents out;
    for (FEATURE_RECORD* f : MODL_ask_feature_dependents(feature, recurse))
        if (f->GetParms())
            (parms_of<WeldFsetParms>(f) ? out.weld_sets : accepts(f) ? out.accepted : out.others).push_back(f);
    return out;
}
bool WELDPT_is_feature_shared(FEATURE_RECORD& feature, const FEATURE_RECORD* set, WELD_feature_filter accepts) {
    const WELD_dependents users = WELD_ask_feature_dependents(feature, accepts, true);
    // With a set, accepted users do not count, but one other weld set is enough. Without one, set
    // is null and differs from each listed weld set, so a single user in one of the three lists
    // makes the feature shared.
    return !users.others.empty() || (!set && !users.accepted.empty()) ||
           std::ranges::any_of(users.weld_sets, [set](const FEATURE_RECORD* s) { return s != set; });
}

std::vector<FEATURE_RECORD*> WELDPT_ask_links_of_collector(const SC_collector* collector) {
    if (!collector) return {};
    std::vector<FEATURE_RECORD*> links = Weld::AskLinks(*collector);
    std::erase_if(links, [](const FEATURE_RECORD* f) {
        return !parms_of<EXTRACT_face_parms>(f) && !parms_of<EXTRBDY_feature_parms>(f);
    });
    FREC_sort_frecs(links);
    return links;
}

WELD_nearest_edges WELDPT_ask_edges_nearest_points(std::span<const Point3> points, tag_span faces) {
    std::set<BV_ENTITY_t> all, nearest;
    for (const tag_t face : faces)
        if (const BV_ENTITY_t f = PX_ask_ptag_of_ky_eid(face); f != BV_ENTITY_null)
            for (const BV_ENTITY_t e : BV_FACE_ask_edges(f)) all.insert(e);
    // This return also protects faces[0] below: edges can only have been found if there was a
    // face. The scale of that first face then serves for all of them.
    if (all.empty()) return {};
    const BV_list edges(all.begin(), all.end());
    const PART_scale scale = scale_of(faces[0]);
    WELD_nearest_edges out;
    for (const Point3& p : points)
        if (const BV_range_r r = BV_range(edges, p * scale.to_kernel)) {
            // Two points next to the same edge enter it once, yet both add their distance.
            nearest.insert(r.a.entity);
            out.distance += r.distance * scale.to_part;
        }
    for (const BV_ENTITY_t e : nearest) out.edges.push_back(pxlook(e));
    return out;
}

tag_list WELDPT_ask_faces_of_features(std::span<FEATURE_RECORD* const> features) {
    tag_list faces;
    for (const FEATURE_RECORD* f : features)
        for (const tag_t body : f ? FREC_ask_body_eids(*f) : tag_list{})
            std::ranges::copy(ES_solid_ask_faces(body), std::back_inserter(faces));
    return faces;
}
