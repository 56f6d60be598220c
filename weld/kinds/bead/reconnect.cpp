// What a bead answers to the finder of connected faces, and how it takes the plates that were found for it.
#include "host/geometry/faces.h"
#include "host/kernel/topology.h"
#include "weld/base/commit/steps.h"
#include "weld/base/feature/in_part.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/plates/utilities.h"
#include "weld/base/preferences/preferences.h"
#include "weld/base/reconnect/finder_update.h"
#include "weld/base/reconnect/follow_faces.h"
#include "weld/kinds/bead/feature.h"

namespace KYR::Weld {
FaceSets WeldBeadParms::AskParentFaces(ReduceFacesOption option) {
    constexpr std::size_t many = 6;
    const BV_ENTITY_t body = Feature() ? PX_ask_ptag_of_ky_eid(FREC_ask_body_eid(*Feature())) : BV_ENTITY_null;
    FaceSets sets;
    for (const SC_collector* picked : Inputs().faces) {
        tag_list faces = picked ? picked->AskKyEids() : tag_list{};
        if (option == ReduceFacesOption::touched && body != BV_ENTITY_null && faces.size() >= many &&
            picked->AskRules().front().type != SC_rule_type::Faces)
            if (tag_list near = Utils::ConnectionFinderNearestFacePerRule(body, *picked, ask_distance_tol());
                !near.empty())
                faces = std::move(near);
        if (!faces.empty()) sets.faces.push_back(std::move(faces));
    }
    sets.edges.resize(sets.faces.size());
    return sets;
}

// Those of its faces that are nearest to a station and lie flat on the plate there.
std::vector<std::vector<tag_t>> WeldBeadParms::AskBaseFaces(tag_t body) {
    const BV_ENTITY_t own = body && Feature() ? PX_ask_ptag_of_ky_eid(FREC_ask_body_eid(*Feature())) : BV_ENTITY_null;
    if (own == BV_ENTITY_null) return {};
    const BV_list faces = BV_BODY_ask_faces(own);
    const FaceFinder finder(faces);
    const double to_kernel = PART_ask_bv_scale_factors(ask_part()).to_kernel;
    OM::Set base;
    for (const PathStation& s : GetPointsTangentsNormals())
        if (const auto hit = finder.nearest(s.point * to_kernel);
            hit && VEC3_is_parallel(hit->normal, s.up, std::sin(5 * degrees)))
            base.insert(pxlook(faces[static_cast<std::size_t>(hit->index)]));
    const tag_list found = FacesByLabel(body, base.tags());
    return found.empty() ? std::vector<tag_list>{} : std::vector<tag_list>{found};
}

std::vector<tag_t> WeldBeadParms::UpdateFromConnectedFaceFinder(const FaceSets& found, bool) {
    FEATURE_RECORD* f = Feature();
    if (!f) return {};
    const InPartOf working(*this);
    const WeldInputs inputs = Inputs();
    FinderChange change = RebuildFaceSets(*f, {.faces = inputs.faces}, found, Utils::LinkMethod::faces,
                                          WELD_ask_pref_construction_layer());
    if (inputs.faces.size() > 1 && found.faces.size() < 2) { // it joins one plate now, and lies on that
        inputs.faces[1]->Clear();
        change.after = WELDPT_ask_links_of_collector(inputs.faces[0]);
    }
    for (SC_section* path : inputs.sections) FollowFaces(*this, change, *path);

    Bead::Record r = Read();
    if (r.location == Bead::Location::SecondaryParts && r.secondary->IsEmpty())
        r.location = Bead::Location::PrimaryParts;
    Write(std::move(r));
    return FinishFinderUpdate(*f, change, IsWeldBead);
}
} // namespace KYR::Weld
