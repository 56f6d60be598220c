// From the record of a weld point to the items of a point mark and of its guide.
#include "weld/kinds/mark/converted_point.h"
#include "host/math/angle.h"
#include "weld/base/feature/links.h"
#include "weld/kinds/mark/orientation.h"
#include "weld/kinds/point/queries.h"

namespace KYR::Weld {
using Record = WELDPT_appl_data_s;

// The tolerance follows the scale of the part, so a master and its marks in the same part get the
// same one. place_on_guide decides with it whether a mark still lies on its guide.
void MarkAsConverted(DIEDES_GENERIC_BODY_PARMS& parms) {
    parms.set_distance_tol(scale_of(parms.ask_part()).tol());
    parms.set_algorithm_version(4);
}

// The old parameters are destroyed only after the feature has let go of them. Every reference to
// them is invalid after this call, so callers must read what they need beforehand.
void ExchangeParms(FEATURE_RECORD& f, FEATURE_PARMS& now) {
    FEATURE_PARMS* const old = f.GetParms();
    f.ReplaceParms(now);
    OM::destroy(old);
    UPDATE_log_object_to_update(f.ask_tag());
}

// ---- faces --------------------------------------------------------------------------------------------------------

std::vector<tag_list> FacesOfSheets(const WELDPT_face_set_info_s& info, bool through_links) {
    std::vector<tag_list> out;
    for (const WELDPT_face_set_s& set : info.face_sets) {
        const tag_list sources = through_links ? GetSourceFacesOfLinkedFaceFeatures(set.features) : tag_list{};
        // A sheet takes its source faces only as a whole. Three links with two sources fall back
        // to the faces of the set itself, and so does any source that is not a face. The test for
        // emptiness is needed because a set without features would pass the other two.
        const bool all_there = !sources.empty() && sources.size() >= set.features.size() &&
                               std::ranges::all_of(sources, ES_solid_is_a_face);
        out.push_back(all_there ? sources : FacesOf(set));
    }
    return out;
}
tag_list NewCollectors(const std::vector<tag_list>& face_sets) {
    tag_list out;
    // A new collector is always passed in, because PopulateCachedFaceCollector returns 0 when it
    // gets neither faces nor a collector. The list thus has one entry for each set, at the same
    // position.
    for (const tag_list& faces : face_sets)
        out.push_back(PopulateCachedFaceCollector(faces, SC_collectorFactory::object(PartAtWork())->ask_tag()));
    return out;
}

// ---- settings -----------------------------------------------------------------------------------------------------

static MarkMethod method_of(const Record& d) {
    switch (d.point_method) {
    case Record::Method::Multiple:
        return MarkMethod::guide_curve;
    case Record::Method::Mirror:
        return MarkMethod::mirror;
    case Record::Method::Translate:
        return MarkMethod::translate;
    default:
        return MarkMethod::points;
    }
}
static GuideLocation guide_of(const Record& d) {
    return d.location == Record::Location::AlongCenterLine  ? GuideLocation::centre_line
           : d.location == Record::Location::AlongGuideEdge ? GuideLocation::offset_from_edge
                                                            : GuideLocation::existing_curve;
}
static int spacing_method_of(const Record& d) {
    // The number of the enumerator is carried over as it is, up to ParallelZPlane; anything beyond
    // becomes 0.
    return d.spacing_calc_method <= Record::SpacingCalc::ParallelZPlane ? static_cast<int>(d.spacing_calc_method) : 0;
}

static void take_settings(PointMarkPoint& mark, const Record& d) {
    // The record supplies how the point was made, while the name of a custom type and the output
    // display come from the customer defaults of the part.
    const PointMarkDefaults defaults = ReadWeldPointCustomerDefaults(PointTypeOfKind(d.weld_type), d.frec->ask_part());
    const bool associative = d.output_type == Record::Output::Associative;
    const int sheets = SheetsWelded(d.frec->ask_tag());
    MarkAsConverted(mark);
    mark.SetWeldType(PointTypeOfKind(d.weld_type));
    mark.SetCustomTypeName(IsCustom(mark.GetWeldType()) ? defaults.name : "");
    mark.SetOutputDisplay(defaults.output_display);
    mark.SetShowSolids(true);
    mark.SetReorganizeFlag(true);
    mark.SetOwnConstructionMethod(method_of(d));
    mark.SetAssociativity(associative);
    mark.SetOwnUIAssociativity(associative);
    // If SheetsWelded gives 0, the face sets are counted instead: 0 with three face sets makes 3.
    mark.SetNumberConnectedParts(sheets ? sheets : static_cast<int>(d.face_set_info.face_sets.size()));
    mark.SetConnectOnlyOnePart(ConnectPartType(d.connecting_only_one_part));
    mark.SetReferenceSheetType(static_cast<JA_WELD_point_reference_sheet_type>(d.ref_sheet_type));
    if (d.projection_method == Record::Projection::FaceNormal)
        mark.SetProjectionDirectionOption(MarkProjection::along_face_normal);
    mark.SetAngle(EXP_create_sys_exp_with_units_all_errors("0", Unit::angle));
}

static void take_row(PointMarkPoint& mark, const Record& d) {
    constexpr int off_the_guide = -2;
    // Negative sequence numbers are flags, not indices, and all give index 0. For example, -2
    // gives index 0 and moved_off_guide, -1 gives index 0 and moved_along_guide, and 4 gives index
    // 4 and no flag.
    mark.SetWeldIndex(std::max(d.sequence_number, 0));
    mark.SetPointPosition(d.sequence_number >= 0               ? PointPosition::none
                          : d.sequence_number == off_the_guide ? PointPosition::moved_off_guide
                                                               : PointPosition::moved_along_guide);
    // A distance of practically zero leaves the share unset. Otherwise the sign is turned, so 0.25
    // is stored as -0.25, until place_on_guide finds the mark on its guide and writes the real
    // share.
    if (std::abs(d.guide_distance) > 1e-10) mark.SetPercentArcLength(-d.guide_distance);
    mark.SaveGuideMidPts(0, d.first_section.points);
    mark.SaveGuideMidPts(1, d.second_section.points);
    // The remaining settings describe a row and are left out for every other method.
    if (d.point_method != Record::Method::Multiple) return;
    mark.SetLocationOption(guide_of(d));
    mark.SetExtendOffset(d.extend_method == Record::Extend::Boundary);
    mark.SetSpacingMethod(spacing_method_of(d));
    mark.SetSpacingOption(static_cast<int>(d.spacing_method));
    // The mark takes plain values where FillGuide takes the expressions themselves, so it does not
    // depend on what release_inputs logs for deletion.
    mark.SetOffsetDistance(d.offset_distance.value);
    mark.SetStartDistance(d.start_distance.value);
    mark.SetEndDistance(d.end_distance.value);
    mark.SetSpacingDistance(d.spacing_distance.value);
}

static void take_place(PointMarkPoint& mark, const Record& d, tag_t point) {
    const Point3 at = ES_ask_coordinates_of_point(point);
    // A record without a coordinate system gets one at the point. The input below is a copy, so
    // that input and output are never the same object.
    const tag_t csys = d.csys ? d.csys : ES_create_csys(at, {});
    mark.SetOutputTags({point, csys});
    mark.SetInputCsys(Join::CopyCsys(csys));
    // An image keeps the point of its record as reference; any other mark gets a new, condemned
    // one at the same place.
    mark.SetReference(d.IsImage() ? d.point : ES_create_point_condemned(at));
    if (d.point_method == Record::Method::Mirror) mark.SetOwnPlane(d.mirror_plane);
    if (d.point_method != Record::Method::Translate) return;
    mark.OwnTranslation().Set({d.translate_x.exp, d.translate_y.exp, d.translate_z.exp});
    // The three offsets are already set at this point; without a coordinate system in the record
    // they are all that the mark gets.
    if (!d.translate_csys) return;
    const tag_t along = Join::CopyCsys(d.translate_csys); // a mark takes its own along when it goes
    WELD_put_objs_in_const_layer2({&along, 1});
    mark.SetOwnTranslateCsys(along);
}

// A mark at a point takes its normal from its first sheet with each update, which a weld point never did: its Y axis
// has to be told, and axes that do not stand square on that sheet are kept as the user's.
static void keep_axes(PointMarkPoint& mark, const std::vector<tag_list>& sheets) {
    // The mark must already have its point and its input axes, so take_place has to run before
    // this.
    const Point3 at = ES_ask_coordinates_of_point(mark.GetPoint());
    const Matrix3 axes = mark.AskInputAxes();
    const auto below = sheets.empty() ? std::nullopt : NearestFace(at, sheets[0]);
    // The angle takes the sense into account: a Z axis pointing against the normal is 180 degrees
    // off and leads to the fixed matrix. Without sheets or a near face, only the Y direction is
    // set.
    if (below && VEC3_angle_with_sense(below->normal, axes.z) > TOLER_ask_angular_tol())
        return mark.SetFixedMatrix(axes);
    const tag_t y = DIRR_create_doubles(mark.ask_part(), at, axes.y);
    WELD_put_objs_in_const_layer2({&y, 1});
    mark.SetOwnYdir(y);
}

static void take_connections(PointMarkPoint& mark, const Record& d) {
    // The transforms are worked out from the faces in the set, whereas the collectors below look
    // through the links to the source faces.
    const std::vector<tag_list> sheets = FacesOfSheets(d.face_set_info, false);
    mark.SetXforms(XformsOfFaceSets(sheets));
    // XformsOfFaceSets can skip a sheet, and then it is unclear which transform belongs to which.
    // Two transforms for three sheets are therefore dropped altogether.
    if (mark.GetXforms().size() < sheets.size()) mark.SetXforms({});
    UpdateCachedFacesObject(mark.OwnCachedFaces(), NewCollectors(FacesOfSheets(d.face_set_info, true)));
    // Axes need keeping only where the mark is associative and made at a point.
    if (mark.GetConstructionMethod() == MarkMethod::points && mark.GetAssociativity()) keep_axes(mark, sheets);
}

static void release_inputs(const Record& d) { // what a guide or another point uses, stays
    for (const auto* s : {&d.first_section, &d.second_section, &d.ref_sheet_faces})
        UPDATE_log_object_to_delete(s->section);
    // The expressions of both single points and rows pass through here, which is why
    // convert_as_whole has FillGuide take them over first.
    for (const Formula* f :
         {&d.offset_distance, &d.start_distance, &d.end_distance, &d.spacing_distance, &d.number_of_points})
        UPDATE_log_object_to_delete(OM_ask_object_tag(f->exp));
}

PointMarkPoint& ConvertLegacyWeldPoint(const Record& d, bool stands_alone) {
    // Both errors are raised before anything is changed, so a feature that cannot be converted
    // keeps its parameters.
    if (!d.frec) ERROR_raise(Fault::not_a_feature, "There is no weld point to be converted");
    FEATURE_RECORD& f = *d.frec;
    // The point is found through the old parameters and must be fetched before ExchangeParms
    // destroys them.
    const tag_t point = WELDPT_get_final_point(WELDPT_get_weldpt_parms(&f));
    if (!point)
        ERROR_raise(Fault::no_point_given, FREC_ask_displayed_name(f) + " has no point and cannot become a point mark");
    PointMarkPoint& mark = *OM::Factory<PointMarkPoint>::Create();
    ExchangeParms(f, mark);
    take_settings(mark, d);
    take_row(mark, d);
    take_place(mark, d, point);
    if (stands_alone) take_connections(mark, d);
    // The inputs are logged only after all settings have been read from them.
    release_inputs(d);
    for (const char* title :
         {Title::weld_x_i, Title::weld_x_j, Title::weld_x_k, Title::weld_i, Title::weld_j, Title::weld_k})
        Attr::RemoveUserAttribute(f.ask_tag(), title, Attr::Type::string); // they come back as numbers
    return mark;
}

// ---- the guide ----------------------------------------------------------------------------------------------------

// A fixed point has let go of its edges. Its section stays empty until there is a sheet to find them on.
static SC_section* section_like(const WELDPT_section_points_s& s) {
    // A copy lets the guide outlive the section of the point, which release_inputs logs for
    // deletion.
    const auto* section = OM::find_as<SC_section>(s.section);
    return section ? static_cast<SC_section*>(section->Copy()) : SC_sectionFactory::object(PartAtWork());
}
static EXP_expression* expression_of(const Formula& f, const char* otherwise) {
    // An existing expression is handed on as it is, not copied, so a formula behind it stays in
    // force. Only a missing one is replaced, by a constant length.
    return f.exp ? f.exp : EXP_create_sys_exp_with_units_all_errors(otherwise, Unit::length);
}

void FillGuide(JointmarkChildGuideParms& guide, const Record& d) {
    // Two locations are enough here, as lies_along_edges lets only these two through. An offset
    // needs one section, a centre line the edges of both sides.
    const bool is_offset = d.location == Record::Location::AlongGuideEdge;
    std::vector<SC_section*> sections{section_like(d.first_section)};
    if (!is_offset) sections.push_back(section_like(d.second_section));
    guide.SetSections(is_offset ? GuideLocation::offset_from_edge : GuideLocation::centre_line, sections);
    guide.SetOffsetExtend(d.extend_method == Record::Extend::Boundary);
    guide.SetSpacingMethod(spacing_method_of(d));
    guide.SetSpacingOption(static_cast<int>(d.spacing_method));
    // The number comes from an expression as a floating-point value. Rounding turns 4.9999999 into
    // 5, where a bare cast would give 4.
    guide.SetSpacingNumber(static_cast<int>(std::lround(d.number_of_points.value)));
    guide.SetOffsetInFace(expression_of(d.offset_distance, "0"));
    guide.SetSpacingDistance(expression_of(d.spacing_distance, "1"));
    guide.SetPathData({expression_of(d.start_distance, "0"), 0}, {expression_of(d.end_distance, "0"), 0});
}
} // namespace KYR::Weld
