// A fill takes the plates that the finder of connected faces found for it, and so do the other fills of its set.
#include "host/feature/smart.h"
#include "host/geometry/faces.h"
#include "host/part/occurrence.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/feature/sources.h"
#include "weld/base/plates/placed_faces.h"
#include "weld/base/plates/utilities.h"
#include "weld/base/preferences/preferences.h"
#include "weld/base/reconnect/follow_faces.h"
#include "weld/kinds/fill/feature.h"
#include <set>

namespace KYR::Weld {
// Corners that follow a face or an edge of the plates that it has now, or that went with them.
static tag_list corners_on_plates(const Weld_Fill_s& d) {
    OM::Set plates;
    // The plates are the bodies of the faces in the collector, read before the caller gives it new
    // ones. An occurrence is taken back to its prototype further down, so that both sides of the
    // comparison are prototypes.
    for (const SC_entity& face : d.placement->AskEntities()) plates.insert(ES_solid_ask_body(face.entity));
    tag_list corners{d.corner1, d.corner2};
    std::erase_if(corners, [&](tag_t corner) {
        // A corner on a surface yields its face; for another one the curve it lies on is asked.
        const tag_t face = POINT_ask_surface_parms(corner).face,
                    followed = face ? face : POINT_on_curve_ask_curve(corner);
        // What it followed is gone: the corner is kept only if it is a smart object and the
        // collector has lost its picks as well.
        if (!OM::find(followed)) return !(SO_is_so(corner) && HasLostItsPicks(d.placement));
        return !plates.contains(ES_solid_ask_body(DIEDES_UTILS_OCC_ask_prototype_of_tag(followed)));
    });
    return corners;
}

// The new plate may be of another size, or be described the other way round: the corner stays where it is on it.
static void ReparentCorner(tag_t corner, const Vector3& shift, tag_span faces) {
    // Without faces there is nothing to hang the corner on, and it keeps its old parents.
    if (faces.empty()) return;
    const FaceFinder finder(faces);
    Point3 p = ES_ask_coordinates_of_point(corner);
    // The shifted place must be nearer to the new faces by more than the tolerance; on a tie the
    // corner stays where it is.
    if (finder.nearest(p + shift)->distance < finder.nearest(p)->distance - scale_of(corner).tol()) p = p + shift;
    tag_t donor = 0;
    if (POINT_on_curve_ask_curve(corner)) {
        const tag_t edge = WELDPT_ask_edges_nearest_points({&p, 1}, faces).edges.at(0);
        // The place on the edge is handed over as a share of its arc length: 50 from the start of
        // an edge 200 long gives 0.25.
        const CurveEvaluator line(edge);
        donor = POINT_create_on_curve(0, edge, line.length(line.first(), line.closest(p).parameter) / line.length());
    } else
        donor = POINT_create_on_surface(
            0, POINT_normalize_surf_parms(faces[static_cast<std::size_t>(finder.nearest(p)->index)], p));
    // The corner takes over the parents of the donor and keeps its own tag, so the record needs no
    // new one. The donor is only a carrier and goes at once.
    SO_replace_parms(corner, donor);
    SO_evaluate(corner);
    OM::destroy(OM::find(donor));
}

static std::set<tag_t> plate_faces(const std::vector<tag_list>& sets) {
    // As a set of occurrences, so that neither the order of the faces, nor their grouping, nor
    // duplicates make a difference.
    std::set<tag_t> faces;
    for (const tag_list& set : sets)
        for (const tag_t face : WELD__resolve_source_faces(set, false))
            faces.insert(DIEDES_UTILS_OCC_ask_occ_of_tag(face));
    return faces;
}
std::vector<tag_t> Fill::UpdateFromConnectedFaceFinder(const FaceSets& found, bool) {
    FEATURE_RECORD* f = Feature();
    if (!f) return {};
    // A fill whose last update failed goes on even with the same faces.
    const bool has_them = plate_faces(found.faces) == plate_faces(AskParentFaces().faces);
    if (has_them && !f->AskLastError()) return {}; // nor is its shape approved
    const Weld_Fill_s d = Read();
    // This has to come before the collector is updated, since it compares the corners with the
    // plates in it.
    const tag_list corners = corners_on_plates(d);
    tag_list faces = in_one(found.faces);

    // The links before and after the update are kept as a pair, from which the sections below find
    // the faces to follow.
    FinderChange change{WELDPT_ask_links_of_collector(d.placement), {}};
    const Vector3 shift = Utils::ConnectionFinderUpdateCollectorFromFaceSets(
        Utils::GroupByPart(faces),
        {Utils::LinkMethod::faces, WELD_ask_pref_construction_layer(), FindEarliestFeature(f)}, d.placement);
    change.after = WELDPT_ask_links_of_collector(d.placement);
    tag_list own_faces;
    // Only faces without a transform can carry the corners; if there are none, the corners stay as
    // they are.
    for (const SC_entity& e : d.placement->AskEntities())
        if (!e.xform) own_faces.push_back(e.entity);
    for (const tag_t corner : corners) ReparentCorner(corner, shift, own_faces);

    for (FEATURE_RECORD* member : SetMembers<Fill>(*f)) {
        Fill& fill = *parms_of<Fill>(member);
        const WeldInputs inputs = fill.Inputs();
        fill.RecreateStrips(shift);
        // The collector of this fill has been updated already; the other members take over its
        // rules.
        if (member != f && inputs.faces.front()) inputs.faces.front()->ReplaceRules(d.placement->AskRules());
        for (SC_section* section : inputs.sections)
            if (section) FollowFaces(fill, change, *section);
        UPDATE_log_object_to_update(member->ask_tag());
    }
    return FinishFinderUpdate(*f, change, IsWeldFill);
}
} // namespace KYR::Weld
