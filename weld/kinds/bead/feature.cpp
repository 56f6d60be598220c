// A bead builds its body, and tells users what it is.
#include "weld/kinds/bead/feature.h"
#include "host/feature/notes.h"
#include "host/feature/sketch.h"
#include "host/geometry/border.h"
#include "host/kernel/measure.h"
#include "host/kernel/topology.h"
#include "host/part/xform.h"
#include "host/system/text.h"
#include "weld/base/commit/steps.h"
#include "weld/base/geometry/seeds.h"
#include "weld/base/plates/bystanders.h"
#include "weld/base/plates/utilities.h"
#include "weld/base/terms/place_text.h"
#include "weld/base/terms/titles.h"
#include "weld/kinds/bead/data.h"
#include "weld/kinds/bead/faults.h"
#include "weld/kinds/bead/profile.h"
#include <fmt/format.h>

namespace KYR::Weld {
using namespace Bead;

// Turns the stored record of a bead into a body and reports on the result. appl_create_body first
// lets CreatePreviewPath lay the paths on the faces, if the bead follows its inputs or has no way
// yet. That stores the curve, the stations and the places of sketches on the path, and Sweep and
// ProfileOf read them back from there. So CreatePreviewPath must have run at least once before
// Sweep, and a fixed bead can be built again without it. Notes on holes and other plates come
// after the body, and WriteAttributes measures what was built.
const WeldTraits& WeldBeadParms::Traits() const {
    static constexpr WeldTraits traits{.className = "KYR::Weld::WeldBeadParms",
                                       .journalName = "QVOpen.Weld.WeldBead",
                                       .genericName = "WELD_BEAD",
                                       .namePrefix = "Bead",
                                       .icon = "qv_weldpt_fixed",
                                       .kind = Kind::bead,
                                       .flags = no_copy | no_instance | multi_body | shows_parent,
                                       .recordless = "Weld Bead"};
    return traits;
}
bool WeldBeadParms::IsWeldBead(const FEATURE_RECORD* f) { return parms_of<WeldBeadParms>(f); }

// Most beads lie on one plate alone: a second set of faces that is empty is none.
WeldInputs WeldBeadParms::Inputs() const {
    const Collectors picked = GetCollectors();
    WeldInputs inputs{.faces = {picked.top}, .sections = GetInputPathCollectors()};
    if (picked.bottom && !picked.bottom->IsEmpty()) inputs.faces.push_back(picked.bottom);
    return inputs;
}
// Only faces count here; a lost curve or point does not break the links by itself.
bool WeldBeadParms::LinksBroken() { return AreInputsBroken({.faces = Inputs().faces}); }

std::vector<ParentSelect> WeldBeadParms::GetUIParents(FEATURE_RECORD&) {
    constexpr int faces = 55, curves_or_points = 71, sketches = 64;
    constexpr char menu[] = "Modeling:Insert->Joinara->Bead";
    const Record r = Read();
    std::vector<ParentSelect> parents;
    if (r.primary && !r.primary->IsEmpty())
        parents.push_back({System::L10N::Localize("selectPrimaryFaceLabel", "Select Primary Face", menu),
                           r.primary->ask_tag(), faces});
    if (r.secondary && !r.secondary->IsEmpty())
        parents.push_back({System::L10N::Localize("selectSecondaryFaceLabel", "Select Secondary Face", menu),
                           r.secondary->ask_tag(), faces});
    for (const Path& p : r.paths)
        parents.push_back({"Select Curve or Point", OM_ask_object_tag(p.section), curves_or_points});
    // A size can hold a section for a sketch under other shapes too, so the shape decides whether
    // it is a parent.
    if (r.shape == Shape::Sketch)
        for (const Size& s : r.sizes) parents.push_back({"Select Sketch", OM_ask_object_tag(s.sketch), sketches});
    return parents;
}

// ---- building -----------------------------------------------------------------------------------------------------

static bool stays_where_drawn(const Record& r, const Size& size) {
    // Only for such a sketch does ProfileOf hand on a place on the path.
    return r.shape == Shape::Sketch && !r.sketch_in_own_frame &&
           SKET_is_sop(FILLWELD_ask_section_sketch_frec(size.sketch));
}

void WeldBeadParms::CreatePreviewPath(const Record& r) {
    const BeadData data(r);
    // These curves must outlive the loop below, which projects onto them by their tags.
    const ScratchCurves laid = each(r.paths, [&](const Path& path) { return data.UpdatePath(path); });
    ScratchCurve preview = data.CombinePreviewPath(TagsOf(laid)).curve;
    // Raised before anything is stored, so the former path and stations remain.
    if (!preview) ERROR_raise(Fault::no_bead_path);
    // The stations are taken while the curve is still held here, as release() gives it up.
    SetStations(data.Stations(preview));
    SetPreviewPath(preview.release());

    const std::vector<WeldBeadChildSizeParms*> children = GetSizeChildrenParms();
    for (std::size_t i = 0; i < r.sizes.size(); ++i) {
        // Sizes and their children run in the same order, so one index serves both.
        if (!stays_where_drawn(r, r.sizes[i])) continue;
        // The sketch's origin is projected onto the laid paths themselves, not onto the combined
        // preview curve.
        const auto hit = OPTCRV_ask_min_data_pt_to_curve(FrameOfSketch(r.sizes[i].sketch)->point, TagsOf(laid));
        if (!hit) ERROR_raise(Fault::sketch_off_the_path, "Cannot project point to centerline curve.");
        children[i]->SetSketchOnPathDerivedOrigin(hit->point);
        children[i]->SetSketchOnPathDerivedTangent(hit->tangent);
        children[i]->SetSketchOnPathDerivedNormal(data.Ground().foot_of(hit->point).normal);
    }
}

ScratchCurves WeldBeadParms::ProfileOf(const Record& r, std::size_t i) const {
    const Size& size = r.sizes[i];
    const WeldBeadChildSizeParms& stored = *GetSizeChildrenParms()[i];
    // The first path decides for the whole bead; without paths nothing is reversed.
    const bool reverse = !r.paths.empty() && r.paths.front().reverse_offset;
    if (r.shape != Shape::Sketch) return StandardProfile(r.shape, size, r.tol);
    // Read from what CreatePreviewPath stored, so that a bead that is not laid anew still finds
    // where its sketch stood.
    const PathStation on_path{stored.GetSketchOnPathDerivedOrigin(), stored.GetSketchOnPathDerivedTangent(),
                              stored.GetSketchOnPathDerivedNormal()};
    return SketchedProfile(size.sketch, stays_where_drawn(r, size) ? std::optional(on_path) : std::nullopt, reverse);
}

// The bead stays where a point held it that goes.
void WeldBeadParms::on_logged_as_dependent(OM::Object& deleted) try {
    BeadBase::on_logged_as_dependent(deleted);
    const Record r = Read();
    const auto goes = [point = deleted.ask_tag()](const Bead::Place& place) { return place.point == point; };
    for (const Path& path : r.paths) {
        if (!goes(path.start) && !goes(path.end)) continue;
        // The path is laid while its point can still be read, and the point's place is then
        // written as a distance along it. The last argument is true for the end of a path alone.
        const ScratchCurve laid = BeadData(r).UpdatePath(path);
        if (goes(path.start)) WriteDistanceOfPoint(path.start, laid, false);
        if (goes(path.end)) WriteDistanceOfPoint(path.end, laid, true);
    }
    // Sizes are measured along the stored preview curve, into which all paths are combined, unlike
    // the limits of a single path above.
    for (const Size& size : r.sizes)
        if (goes(size.place)) WriteDistanceOfPoint(size.place, GetPreviewPath(), false);
} catch (...) { ERROR_acknowledge(); } // without its plates there is no path either

Owned WeldBeadParms::Sweep(const Record& r) {
    constexpr double along_normal = 1; // DEGREES
    PathBodyInput in{.tol = r.tol,
                     .flip = AskReverseNormalCrossTangent(),
                     .profiles = {},
                     .path = GetPreviewPath(),
                     .stations = GetPointsTangentsNormals()};
    // An empty row would also pass the check below, as there would be nothing to test.
    if (in.stations.empty()) ERROR_raise(Fault::bead_path_without_samples);
    // Where tangent and normal coincide, no direction is left across the path in which to set up a
    // profile. One such station stops the build.
    for (const PathStation& s : in.stations)
        if (DFM_abs_angle_between_vecs(s.tangent, s.up) < along_normal) ERROR_raise(Fault::bead_path_along_normal);

    const std::vector<WeldBeadChildSizeParms*> children = GetSizeChildrenParms();
    const double length = DIE_ADD_ask_arc_length(in.path);
    std::vector<ScratchCurves> profiles;
    for (std::size_t i = 0; i < r.sizes.size(); ++i) {
        const double position = DistanceOf(r.sizes[i].place, in.path, false);
        // Kept for readers of the child after the build.
        children[i]->SetPosition(position);
        // Within the tolerance an overshoot is silent. On a path of 100 with a tolerance of 0.01,
        // a size at 100.005 passes and one at 103 is logged; the build goes on in both cases.
        if (position < -r.tol || position > length + r.tol)
            FREC_log_diagnostic(
                *Feature(), Fault::bead_size_off_path,
                fmt::format("A size of the bead lies at {:.6g}, off its path, which is {:.6g} long; the "
                            "bead has it at that end",
                            position, length));
        // `profiles` owns the curves until the body is made, as the input holds only their tags.
        // If the third and fourth sizes have no sketch, both end up with the curves of the second,
        // while an empty first or second size is passed on empty.
        const tag_list curves = TagsOf(profiles.emplace_back(ProfileOf(r, i)));
        // From the third size on, one without a sketch is as the one before it.
        in.profiles.push_back({curves.empty() && i >= 2 ? in.profiles.back().curves : curves, position});
    }
    return FILLWELD_create_bead_body(std::move(in));
}

static BV_list rims_in(tag_t face) { // of the holes in it
    BV_list rims;
    if (const BV_ENTITY_t own = PX_ask_ptag_of_ky_eid(face); own != BV_ENTITY_null)
        for (const BV_list& hole : Join::HolesIn({own})) std::ranges::copy(hole, std::back_inserter(rims));
    // The holes are poured into one list, as the caller only asks whether a place lies on some
    // rim.
    return rims;
}
// Over a hole, or over an opening right through the flange, behind which that goes on.
static std::optional<Point3> place_over_hole(const std::vector<PathStation>& stations, const SC_collector& sheet,
                                             const Record& bead) {
    // Keyed by prototype, so that occurrences of one face share their rims. The points are brought
    // into that prototype's frame further down.
    std::map<tag_t, BV_list> rims;
    for (const tag_t face : sheet.AskKyEids())
        if (BV_list found = rims_in(face); !found.empty())
            rims.emplace(DIEDES_UTILS_OCC_ask_prototype_of_tag(face), std::move(found));
    const Faces faces(&sheet, bead);
    bool has_begun = false;
    std::optional<Point3> left;
    // foot_of needs faces, so without them no station is looked at.
    for (const PathStation& s : faces.empty() ? std::vector<PathStation>{} : stations) {
        const Faces::Foot foot = faces.foot_of(s.point, s.tangent);
        // Only the part across the normal counts. A foot that lies 3 to the side and 4 below is 3
        // aside, not 5, so a bead that merely stands high is not taken for one beside its sheet.
        const double aside = foot.IsOffTheFaces() ? length(cross(foot.point - s.point, s.up)) : 0;
        if (aside <= 10 * bead.scale.tol()) {
            // The path has left the faces and come back, so there was an opening between. One that
            // runs off and stays off gets no report from this test.
            if (left) return left;
            has_begun = true;
            continue;
        }
        // A place counts as left only after the path has been on the faces, and only from 1 mm on.
        if (has_begun && !left && aside > bead.scale.mm(1)) left = s.point;
        const auto nearest = NearestSeed(sheet.ask_tag(), s.point);
        if (!nearest) continue;
        // Over a hole, the nearest place on the sheet lies on the hole's rim. This finds it at
        // once, even where the bead begins or ends over the hole.
        const auto rim = rims.find(DIEDES_UTILS_OCC_ask_prototype_of_tag(nearest->face));
        if (rim == rims.end()) continue;
        // From the occurrence back into the prototype's own frame, where the rims are, and after
        // that into kernel units.
        const Point3 there = Math::apply(inverse(XFORM_ask_xform(nearest->xform)), nearest->point);
        if (BV_range(rim->second, there * scale_of(nearest->face).to_kernel, {fine})) return s.point;
    }
    return {};
}
// Such as the outer sides of both sheets, whose both sides are alike in lists.
static bool look_the_same_way(const SC_collector& top, const SC_collector& bottom, const Point3& p) {
    const auto one = NearestSeed(top.ask_tag(), p), other = NearestSeed(bottom.ask_tag(), p);
    const auto is_solid = [](const auto& seed) {
        return seed && ES_solid_is_a_solid_body(ES_solid_ask_body(seed->face));
    };
    // Sheets that face each other have normals with a dot product near -1. Above 0.87, which is
    // less than 30 degrees apart, they look the same way.
    return is_solid(one) && is_solid(other) && dot(one->normal, other->normal) > std::cos(30 * degrees);
}
// Adhesive runs out of a hole, and a plate that stands between the sheets takes its place.
void WeldBeadParms::NameWhatInterrupts(const Record& bead, BV_ENTITY_t body) const {
    const Collectors picked = GetCollectors();
    const auto tell = [&](const std::string& what) {
        FREC_log_diagnostic(*Feature(), Fault::bead_interrupted, "The bead runs " + what, FREC_level::information);
    };
    const std::vector<PathStation> stations = GetPointsTangentsNormals();
    // The station in the middle of the row speaks for the whole bead. Each finding returns, so
    // users are told one thing at most, and this comes first.
    if (picked.top && picked.bottom && !stations.empty() &&
        look_the_same_way(*picked.top, *picked.bottom, stations[stations.size() / 2].point))
        return tell("outside its lap, as its faces do not look at each other");
    for (const SC_collector* sheet : {picked.top, picked.bottom})
        if (const auto p = sheet ? place_over_hole(stations, *sheet, bead) : std::nullopt)
            return tell("over a hole, at " + TextOf(*p));
    // Only plates that reach into the box of the bead are asked for, and without any the clash is
    // not computed.
    const OwnedList plates = FurtherPlates({picked.top, picked.bottom}, BV_TOPOL_find_box(body));
    for (const BV_clash& clash :
         plates.get().empty() ? std::vector<BV_clash>{} : BV_TOPOL_clash(BV_list{body}, plates.get(), true))
        if (clash.kind == BV_CLASH::crossing) return tell("through another plate");
}

BodyResult WeldBeadParms::appl_create_body(ApplData&) {
    const Record r = Read();
    const bool has_way = GetPreviewPath() && !GetPointsTangentsNormals().empty();
    // Once a pick is lost, laying the path anew could fail or give another course, so a way that
    // is already stored is used as it is.
    const bool follows = r.output == Output::Associative && !std::ranges::any_of(Inputs().All(), HasLostItsPicks) &&
                         !std::ranges::any_of(Inputs().sections, IsCourseDeleted);
    if (follows || !has_way) CreatePreviewPath(r);
    Owned body = Sweep(r);
    // Needs the finished body, for the clash with other plates.
    if (r.location != Location::InSpace) NameWhatInterrupts(r, body);
    return {0, body.release()};
}

void WeldBeadParms::AddVolumeSeglenAttributes(FEATURE_RECORD& f, tag_t centre_line) {
    if (const tag_t body = FREC_ask_body_eid(f)) SetWeldVolume(f.ask_tag(), body);
    // Without a centre line an earlier length must not stay behind, so the attribute is deleted.
    if (centre_line)
        SetSegmentLength(f.ask_tag(), DIE_ADD_ask_arc_length(centre_line));
    else
        WELD_delete_attribute(f.ask_tag(), Title::segment_length);
}
int WeldBeadParms::WriteAttributes(FEATURE_RECORD& f) {
    AddVolumeSeglenAttributes(f, GetPreviewPath());
    SetConnectedPartTitles(f, Family::weld, 1, false);
    const auto has_lost = [](const SC_collector* picked) { return picked && picked->IsAnyParentDeleted(); };
    // A bead in space has no sheets to leave, so the notes below do not concern it.
    if (Read().location == Location::InSpace) return 0;
    // A lost plate is named first, since no gap to it can be measured any more.
    if (std::ranges::any_of(Inputs().faces, has_lost) || HasLostAPlate())
        Utils::NoteOffPlates(f, true);
    else if (GetConnectionFinderUseFaces()) { // a sheet has moved away, or the bead was too thin for the gap from the
                                              // start
        const double way =
            std::max(WidestGap(), Utils::WayToFarthestPlate(FREC_ask_body_eid(f), AskParentFaces().faces));
        Utils::NoteOffPlates(
            f, true,
            fmt::format("The bead ends {:.3g} short of one of its sheets", way * scale_of(f.ask_tag()).to_part));
    }
    // Called with either answer, not just when the bead has slid.
    Utils::NoteOnSlope(f, HasSlidIntoABend());
    return 0;
}
} // namespace KYR::Weld
