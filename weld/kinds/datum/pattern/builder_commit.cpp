// The commit of a pattern builder: each location is cut, and its points become measurement features in a set.
#include "host/feature/smart.h"
#include "host/part/occurrence.h"
#include "host/ui/messages.h"
#include "host/ui/part_navigator.h"
#include "weld/base/characteristics/attributes.h"
#include "weld/base/commit/make_each.h"
#include "weld/base/commit/steps.h"
#include "weld/base/feature/linked_geometry.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/base/terms/kind_titles.h"
#include "weld/base/terms/place_text.h"
#include "weld/kinds/datum/faults.h"
#include "weld/kinds/datum/pattern/builder.h"
#include "weld/kinds/datum/pattern/faces.h"
#include "weld/kinds/datum/pattern/members.h"
#include "weld/kinds/point/command/attributes.h"
#include <fmt/format.h>

namespace KYR::WeldJA {
using namespace Weld;
using B = EasyPatternBuilder;
using Record = WELDPT_appl_data_s;
using Features = std::vector<FEATURE_RECORD*>;

// Turns each location of the builder into measurement features. commit_feature checks the
// settings, makes the locations if there are none, and builds one Work whose path, linked faces,
// panel and identifiers serve them all. For a new pattern Create stores the points of each
// location as new features and groups them in a set; for an existing set Edit cuts its single
// location and writes the points onto the old members. Both go through CutAt, which gives the
// points and a shared record, and then through Store once per point.
static FEATURE_RECORD* link_behind(tag_t face) {
    FEATURE_RECORD* maker = MOD_UI_ask_frec_of_disp_entity(ES_solid_ask_body(face));
    return parms_of<LinkedGeometryParms>(maker) ? maker : nullptr;
}
// Lists a link once, however many of the faces it made. Of three faces, two from one link and one
// native, the set gets three faces and one feature.
static WELDPT_face_set_s face_set_of(const tag_list& faces) {
    WELDPT_face_set_s set{.faces = faces};
    for (const tag_t face : faces)
        if (FEATURE_RECORD* link = link_behind(face); link && !std::ranges::count(set.features, link))
            set.features.push_back(link);
    return set;
}
// A linked face reports the part number of the link's source. Without a link, or when the link has
// no source, the face's own body is asked.
static std::string part_number_of(tag_t face) {
    const FEATURE_RECORD* link = link_behind(face);
    const tag_t source = link ? VEXIL_ask_link_source(*link) : 0;
    return WELD_ask_conn_string(std::array{source ? source : ES_solid_ask_body(face)}, Family::measurement);
}
static WELDPT_face_set_s in_work_part(const tag_list& faces) {
    try {
        tag_list shown = each(faces, DIEDES_UTILS_OCC_ask_occ_of_tag);
        return WELDPT_link_faces_to_work_part(shown);
    } catch (const Error::Exception& e) { ERROR_raise(e.askCode(), "Failed to create vexil linked geometry."); }
}

// The members are initialised in this order, and each needs the ones above it: the faces are found
// along the path, and the panel is built from the linked faces. Building a Work already links
// faces into the work part, so the checks of the settings come first. It refers to the builder and
// must not outlive it.
struct B::Work {
    const B& builder;
    PatternPath path{*builder.m_patternPath};
    WELDPT_face_set_s faces =
        in_work_part(FindFlangeFaces(*builder.m_surfaceVectorFace, path, builder.m_distanceTolerance));
    Panel panel{faces.faces, scale_of(builder.ask_part()), builder.m_distanceTolerance};
    Identifiers identifiers{};

    struct Cut {
        std::vector<MeasuredPoint> points;
        Record shared; // by its points
    };
    Cut CutAt(MeasurementPatternLocation&) const;
    FEATURE_RECORD* Store(const Cut&, std::size_t point, FEATURE_RECORD* old); // null: a new feature
    void WriteOn(const Record&);
};

B::Work::Cut B::Work::CutAt(MeasurementPatternLocation& location) const {
    const PatternPlane plane = location.AskPlane();
    const FlangeSection section(panel, path, plane, builder.IsHem());
    Cut cut{section.PlacePoints(builder.AskPointRules()), {}};
    location.TakePoints(section.Faces(), cut.points);

    // The plane is made after the points are placed, so a cut that throws leaves no plane behind.
    auto* stored_plane = OM::create<PLANE>(builder.ask_part());
    stored_plane->SetOrigin(plane.base);
    stored_plane->SetDirection(plane.normal);
    stored_plane->set_condemned(true); // goes with the last of its points
    Record& r = cut.shared;
    r.section_plane = stored_plane->ask_tag();
    // Edit reads the old links from the first face set of a member, so there has to be one here.
    r.face_set_info.face_sets = {face_set_of(section.Faces())};
    r.distance_tolerance = builder.m_distanceTolerance;
    r.angle_tolerance = builder.m_angleTolerance;
    // Only a hem writes this field. Reading a set back takes any value other than Arclength for a
    // hem.
    if (builder.IsHem())
        r.spacing_calc_method = builder.m_hemMethod == HemMethodTypes::NormalToBody
                                    ? Record::SpacingCalc::NormalToBody
                                    : Record::SpacingCalc::MiddleOfCurve;
    r.output_type = Record::Output::Fixed;
    r.ref_sheet_type = Record::SheetType::Top;
    r.location = Record::Location::SectionPlane;
    r.sequence_number = -1;
    r.connecting_only_one_part = true;
    r.display_type = Record::Display::SolidDefault;
    r.default_width = builder.m_lengthAndWidth;
    r.default_height = builder.m_height;
    return cut;
}

// Works on a copy of the shared record, so that no point sees the feature, position or axes of the
// one before. WriteOn has to come after the build, because for a new point r.frec is null until
// then.
FEATURE_RECORD* B::Work::Store(const Cut& cut, std::size_t i, FEATURE_RECORD* old) {
    const MeasuredPoint& p = cut.points[i];
    Record r = cut.shared;
    r.frec = old;
    r.weld_type = p.kind;
    r.point = POINT_create_three_scalars(builder.ask_part(), p.point);
    // Rebuilds x from y and z, so the axes are at right angles even if p.x leans towards z. With z
    // = (0,0,1) and x = (1,0,0.1), y becomes (0,1,0) and x becomes (1,0,0); z itself is kept.
    const Vector3 y = cross(p.z, p.x);
    WELDPT_create_blanked_csys(r, {cross(y, p.z), y, p.z});
    WELDPT_build(r);
    WriteOn(r);
    return r.frec;
}

void B::Work::WriteOn(const Record& r) {
    const tag_t t = r.frec->ask_tag(), body = FREC_ask_body_eid(*r.frec);
    SetLocked(t, Title::measurement_type, AskKind(r.weld_type).typeText);
    WELD_assign_int_attribute(t, Title::sheets, 1);
    WELD_assign_str_attribute(t, Title::output_type, "Fixed");
    WriteAxes(r);
    WriteRequiredCharacteristics(t, WELDUI_SPOT_ask_weldpt_feat_charx(r.frec, r.weld_type),
                                 ReadCharacteristics(r.weld_type).list);
    if (const int colour = WELD_ask_pref_measurement_object_color(); body && IsColour(colour))
        ES_write_color(body, colour);
    WELD_put_points_in_weld_layer(WELD_ask_pref_measurement_object_layer(), r.frec, r.weld_type);
    // An edited feature keeps the identifier it has; only one without takes the next, so an edit
    // uses up no numbers.
    if (!HasId(t)) WriteId(t, identifiers.Next(r.weld_type, Fault::spot_identifiers_used_up), {&body, 1});
    WriteConnectedPartTitles(t, std::array{part_number_of(r.face_set_info.AllFaces().at(0))});
}

// A bad tolerance comes back as a return code, while the other failures are raised.
int B::commit_feature(FEATURE_RECORD*& set) {
    if (const int code = CheckTolerance(m_distanceTolerance)) return code;
    // The limit matters only when there is a second surface point. The negated comparison also
    // refuses a value that is not a number.
    if (m_numberSurfaceVectors > 1 && !(m_maximumSpacing > m_distanceTolerance))
        ERROR_raise(Fault::wrong_argument, "The MaximumSpacing of two surface points must be above zero");
    // Locations that a dialog has already made are used as they are. The setters that decide about
    // the planes drop them, so an empty list means they must be made anew.
    if (m_patternItems.empty() && !CreateMeasurementPatterns()) {
        if (m_patternPath->AskLoops().closed.size() > 1)
            ERROR_raise(Fault::no_patterns, "The path of a pattern has at most one closed loop; give each its own");
        ERROR_raise(Fault::no_patterns);
    }
    Work work{*this};
    if (set)
        Edit(work, *set);
    else
        Create(work);
    // This has to follow Create or Edit: until the points are stored, nothing refers to a new link
    // and it would look unused.
    for (FEATURE_RECORD* link : work.faces.features) // of faces that no plane has cut
        if (OM::referencing<FEATURE_RECORD>(link->ask_tag()).empty()) UPDATE_log_object_to_delete(link->ask_tag());
    PN_refresh_part_navigator_on_update();
    return 0;
}

// A location that fails keeps no other from its points, as long as one of them gets any.
void B::Create(Work& work) {
    // Becomes true only once a set exists. A location whose cut gives no points returns code 0, so
    // it counts neither as a failure nor as a success.
    bool any = false;
    const std::vector<int> codes = WELD_make_each("Features", GetNumberPatternItems(), true, [&](int i) {
        MeasurementPatternLocation& location = *GetPatternItems(i);
        const Work::Cut cut = work.CutAt(location);
        Features made;
        for (std::size_t k = 0; k < cut.points.size(); ++k) made.push_back(work.Store(cut, k, nullptr));
        location.SetFeatureSetTag(made.empty() ? 0 : WELDPT_create_fset(made, Kind::measurement_surface).ask_tag());
        any = any || !made.empty();
        return 0;
    });
    // Half an edge is no pattern. This raises it with the setting that allows more.
    if (std::ranges::count(codes, Fault::spot_identifiers_used_up))
        work.identifiers.Next(Kind::measurement_surface, Fault::spot_identifiers_used_up);
    std::string failed;
    // With codes 0, 5, 0, 7 and at least one set made, the texts for 5 and 7 are joined and shown
    // in the status area. With no set made, the first nonzero code is raised at once with its
    // place.
    for (std::size_t i = 0; i < codes.size(); ++i) {
        m_patternItems[i]->SetReturnCode(codes[i]);
        if (!codes[i]) continue;
        const Point3 p = m_patternItems[i]->GetPlaneBasePoint();
        const std::string text =
            fmt::format("No measurement points at {}: {}", Weld::TextOf(p), ERROR_decode(codes[i]));
        if (!any) ERROR_raise(codes[i], text);
        failed += (failed.empty() ? "" : "\n") + text;
    }
    // Reached when no location failed, yet none gave a point.
    if (!any) ERROR_raise(Fault::no_patterns, "No plane along the path cuts the faces of the pattern");
    if (!failed.empty()) mtStatusAreaImmediate(failed);
}

// Members and cut points are paired by index: first the surface points, sorted by distance from
// the plane's origin, then the others. A change to either order would move features onto each
// other's points.
void B::Edit(Work& work, FEATURE_RECORD& set) {
    const PatternMembers old(&set);
    Features members = old.surfaces;
    members.insert(members.end(), old.others.begin(), old.others.end());
    if (members.empty() || m_patternItems.size() != 1) ERROR_raise(Fault::pattern_does_not_match);
    std::optional<Work::Cut> cut;
    try {
        cut = work.CutAt(*m_patternItems[0]);
    } catch (const Error::Exception& e) { ERROR_raise(Fault::pattern_does_not_match, e.what()); }
    // Checked before anything is stored. A cut of three points against a set of two members would
    // leave one point without a feature, and the reverse would read past the end of the points.
    if (cut->points.size() != members.size()) ERROR_raise(Fault::pattern_does_not_match);

    // Read before the loop, because Store overwrites the members' face sets and the old links
    // could no longer be found.
    const Features links_before = WELDPT_read_parms(members[0]).face_set_info.face_sets.at(0).features;
    // The member with the smallest time stamp is the one to order against: what comes before it
    // comes before the other members too.
    OrderLinks(work.faces.features, **std::ranges::min_element(members, {}, &FEATURE_RECORD::time_stamp));
    for (std::size_t i = 0; i < members.size(); ++i) work.Store(*cut, i, members[i]);
    m_patternItems[0]->SetFeatureSetTag(set.ask_tag());
    for (FEATURE_RECORD* link : links_before)
        if (parms_of<WeldExtractFaceParms>(link)) DropUnusedLinks({&link, 1}, {}, nullptr);
}
} // namespace KYR::WeldJA
