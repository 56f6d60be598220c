// The face sets of a weld with a solid body: the finder searches them, and their parts are held against its titles.
#include "host/feature/links.h"
#include "host/part/context.h"
#include "host/part/occurrence.h"
#include "weld/advisor/face_sets.h"
#include "weld/common/lookup.h"
#include "weld/finder/search.h"
#include "weld/finder/utilities.h"

namespace KYR::Weld {
using Utils::ConnectionFinderResult;
using Utils::ConnectionFinderSearch;
using Geometry = Utils::ConnectionFinderOptions::Geometry;

// The weld's own faces tell where the plates were, also when those are gone. Those of all its segments count.
static std::vector<tag_list> base_faces(tag_span bodies) {
    std::vector<tag_list> sets;
    for (const tag_t body : bodies) {
        auto* maker = parms_of<DIEDES_GENERIC_BODY_PARMS>(WeldOf(body));
        const auto more = maker ? maker->AskBaseFaces(body) : std::vector<tag_list>{};
        if (sets.empty()) sets.resize(more.size());
        if (more.size() != sets.size()) continue;
        for (std::size_t i = 0; i < sets.size(); ++i) sets[i].insert(sets[i].end(), more[i].begin(), more[i].end());
    }
    return sets;
}

static ConnectionFinderSearch search_for(const FEATURE_RECORD& weld, DIEDES_GENERIC_BODY_PARMS& parms) {
    const int kind = parms_of<WeldParms>(&weld)->Kind();
    ConnectionFinderSearch search{{.nearestFaceOnly = kind == Kind::user_defined,
                                   .includeWeldFaces = true,
                                   .searchEmptyFaceSets = kind == Kind::user_defined || kind == Kind::transform,
                                   .weldGeometryKind = Geometry::bodies}};
    if (parms.GetConnectionFinderUseFaces() == 1) search.faceSets = base_faces(parms.AskConnectionFinderBodies());
    if (search.faceSets.empty()) {
        search.faceSets = parms.AskParentFaces().faces;
        if (!search.faceSets.empty() || kind != Kind::user_defined) {
            // Plates are larger than the weld: its body says where to look. Bodies lie in the space of their own part.
            const BV_ENTITY_t body = PX_ask_ptag_of_ky_eid(FREC_ask_body_eid(weld));
            if (body != BV_ENTITY_null && weld.ask_part() == CONTEXT_ask_work_part()) search.weldGeometry = {body};
            return search;
        }
        search.faceSets = parms.AskBaseFaces(0);
    }
    search.options.searchFacesOnParts = false;
    return search;
}

static WELD_ADV_face_set judge(const ConnectionFinderResult& found, const std::string& expected,
                               const FEATURE_RECORD& weld, PartNumbers& numbers) {
    if (found.faces.empty()) return {MissingFace()};
    WELD_ADV_face_set set;
    int code = found.status; // "joined" is also the code for a part without number, and stays until one has it
    std::string number;
    for (const tag_t face : found.faces) {
        if (code == ConnectionFinderResult::joined) {
            number = numbers.Of(PartOrComponentOf(face)).value_or("");
            if (!number.empty()) code = 0;
        }
        const tag_t promoted = PROM_FEAT_find_base_of_prom(face);
        if (promoted && WeldOf(promoted) == &weld)
            set.push_back(MissingFace(WELD_ADV_code::own_promotion));
        else if (code)
            set.push_back({{face, WELD_ADV_status::warning, code}});
        else if (number != expected)
            set.push_back({{.tag = face,
                            .status = WELD_ADV_status::warning,
                            .code = WELD_ADV_code::other_part,
                            .found_title = number,
                            .expected_title = expected}});
        else
            set.push_back({{face}});
    }
    return set;
}

void FindFacesOfSolidWeld(WELD_ADV_POINT_s& point, const Candidates& assembly, PartNumbers& numbers) {
    const auto* weld = OM::find_as<FEATURE_RECORD>(point.object.tag);
    auto* parms = parms_of<DIEDES_GENERIC_BODY_PARMS>(weld);
    if (!parms) return;
    const ConnectionFinderSearch search = search_for(*weld, *parms);
    if (search.faceSets.empty()) return point.face_sets.push_back({MissingFace()});

    const auto titles = WELD_read_all_conn_parts_attrib(point.object.tag);
    for (const ConnectionFinderResult& found : Utils::ConnectionFinderFindConnectedFaces(search, assembly)) {
        const std::size_t k = point.face_sets.size();
        point.face_sets.push_back(judge(found, k < titles.size() ? titles[k].value_or("") : "", *weld, numbers));
    }
}
} // namespace KYR::Weld
