// A fillet weld takes the plates that the finder of connected faces found for it, and so do the other segments of it.
#include "host/feature/populate.h"
#include "host/geometry/faces.h"
#include "host/kernel/topology.h"
#include "weld/base/commit/skip_welds.h"
#include "weld/base/preferences/defaults.h"
#include "weld/base/preferences/preferences.h"
#include "weld/base/reconnect/finder_update.h"
#include "weld/kinds/fillet/builder.h"
#include "weld/kinds/fillet/feature.h"
#include "weld/kinds/fillet/reach.h"

namespace KYR::Weld {
using Record = FILLWELD_appl_data_s;
constexpr std::array sides{&Record::face_set1, &Record::face_set2};

// Where the weld's body lies on its plates; the normals point into the plates.
static std::vector<PointNormal> footing(FilletWeldParms& weld) {
    const double to_part = scale_of(weld.ask_part()).to_part;
    std::vector<PointNormal> out;
    for (const tag_list& side : weld.AskBaseFaces(FREC_ask_body_eid(*weld.Feature())))
        for (const tag_t face : side)
            if (const auto inside = GEN_BVTPAD_GetPointAndNormalOnFace(PX_ask_ptag_of_ky_eid(face)))
                out.push_back({inside->point * to_part, inside->normal});
    return out;
}

static bool is_of_sheet(tag_t face) {
    const BV_ENTITY_t body = PX_ask_ptag_of_ky_eid(ES_solid_ask_body(face));
    return body != BV_ENTITY_null && BV_BODY_ask_type(body) == BV_BODY_TYPE::sheet;
}

// Plates that cross twice have two places for a weld, and a sheet has two sides: the weld keeps those that it had.
static void pick_again(FILLWELD_face_set_s& plate, bool sheet, std::span<const PointNormal> footing) {
    const auto* collector = OM::find_as<SC_collector>(plate.collector);
    tag_list faces;
    for (const SC_entity& e : collector ? collector->AskEntities() : std::vector<SC_entity>{})
        if (!e.xform) faces.push_back(e.entity);
    const bool was_picked = std::exchange(plate.seed_face, 0);
    if (!sheet) plate.direction_flag = false;
    if (faces.empty() || footing.empty()) return;

    const FaceFinder finder(faces);
    const PointNormal& foot =
        *std::ranges::min_element(footing, {}, [&](const PointNormal& f) { return finder.nearest(f.point)->distance; });
    FaceHit hit = *finder.nearest(foot.point);
    if (sheet && hit.distance <= WELD_pref_ask_finding_face_tolerance())
        plate.direction_flag = dot(hit.normal, foot.normal) > 0;
    if (const auto same = was_picked ? finder.nearest(plate.seed_point, scale_of(faces[0]).tol()) : std::nullopt)
        hit = *same;
    plate.seed_face = faces[static_cast<std::size_t>(hit.index)];
    plate.seed_parameters = {hit.u, hit.v};
}

// The new plates may stop short of each other where the old ones met, or the old edges went with their file.
static void close_gap(Record& r) {
    const auto has_edges = [&](auto side) {
        const auto* section = OM::find_as<SC_section>((r.*side).section);
        return section && !section->IsEmpty();
    };
    if (std::ranges::any_of(sides, has_edges)) return;
    const auto edges = Fillet::EdgesThatReach(r);
    for (const std::size_t i : {0, 1}) {
        if (edges[i].empty()) continue;
        tag_t& section = (r.*sides[i]).section;
        if (!section) section = SC_sectionFactory::object(r.frec->ask_part())->ask_tag();
        OM::find_as<SC_section>(section)->ReplaceRules({SC_edge_rule(edges[i])});
    }
}

static void store(Record& r) {
    if (const int code = parms_of<FilletWeldParms>(r.frec)->populate_parms(r.frec, r, Populate::items_only))
        ERROR_raise(code);
    UPDATE_log_object_to_update(r.frec->ask_tag());
}

// Each segment has collectors and sections of its own.
static void share_plates(const Record& from, FEATURE_RECORD& segment) {
    for (const SC_base* old : parms_of<FilletWeldParms>(&segment)->Inputs().All())
        UPDATE_log_object_to_delete(old->ask_tag());
    Record r = ReadFillet(segment);
    for (const auto side : sides) {
        const Formula leg = (r.*side).leg;
        r.*side = from.*side;
        (r.*side).leg = leg;
        CopyInputs({&(r.*side).collector, &(r.*side).section});
    }
    store(r);
}

void FilletWeldParms::LayOutAnew() { EditUnchanged<WeldJA::FilletBuilder>(*Feature()); }

std::vector<tag_t> FilletWeldParms::UpdateFromConnectedFaceFinder(const FaceSets& found, bool) {
    FEATURE_RECORD* f = Feature();
    if (!f) return {};
    Record r = ReadFillet(*f);
    const std::vector<PointNormal> feet = footing(*this);
    const FinderChange change =
        RebuildFaceSets(*f, Inputs(), found, Utils::LinkMethod::faces, WELD_ask_pref_construction_layer());
    for (std::size_t i = 0; i < std::min(sides.size(), found.faces.size()); ++i)
        if (!found.faces[i].empty()) pick_again(r.*sides[i], is_of_sheet(found.faces[i][0]), feet);
    close_gap(r);
    store(r);
    for (FEATURE_RECORD* segment : AskConnectionFinderSiblingMembers())
        if (segment != f) share_plates(r, *segment);
    return FinishFinderUpdate(*f, change,
                              [](const FEATURE_RECORD* g) { return parms_of<FilletWeldParms>(g) != nullptr; });
}
} // namespace KYR::Weld
