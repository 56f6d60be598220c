// The weld advisor as scripts see it.
#include "host/jam/describe.h"
#include "weld/tools/advisor/builder.h"
#include "weld/tools/advisor/run.h"

using namespace KYR::Weld::Advisor;
using KYR::Weld::AdvisorLimits;
using WeldType = WELD_ADV_settings::Type;

// Binds the advisor's builder to scripts: the structs that carry results, a path argument that may
// be none, and the methods with their argument names. Limits pass through templates that take the
// field as a parameter, so a LIMIT line is enough for the setter and getter of one field.
// Failures, references and findings come from the last run and not from the builder that is asked,
// so a later run by another builder changes the answers. The sealer switch is likewise shared and
// not held in the builder.
JA_STRUCT(LogInfo, "QVOpen.Weld.LogInfo", JA_FIELD("Entity", entity), JA_FIELD("LogMessage", message))
JA_STRUCT(FailedWeld, "QVOpen.Weld.WeldAdvisorBuilder.Finding", JA_FIELD("Weld", picked), JA_FIELD("ID", id),
          JA_FIELD("OtherID", other), JA_FIELD("Value", value), JA_FIELD("Limit", limit), JA_FIELD("Cause", cause),
          JA_FIELD("Setting", setting))

namespace {
struct PathOrNone {
    std::optional<std::string> path;
};
} // namespace
// Has to stand before the method table, since a specialization must be declared before its first
// use would instantiate the general template.
template <> struct KYR::JAM::As<PathOrNone> : As<std::string> {
    static Type type() { return cell<char*>(Kind::String, "path or none"); }
    // Index 0, the first alternative of the value, counts as none and gives an empty optional; the
    // others go through the plain string conversion.
    static PathOrNone from(const Value& v) { return v.index() ? PathOrNone{As<std::string>::from(v)} : PathOrNone{}; }
};

#define JA_PREFIX WELD_ADVISOR_BUILDER
CLASS(KYR::Weld::WeldAdvisorBuilder, "QVOpen.Builder", 0xE60A8D8B, tag)

template <auto field> using Limit = std::remove_cvref_t<decltype(AdvisorLimits{}.*field)>;
// The type comes from the field itself, without const or reference, so the getter returns a copy
// and follows a change of the field's type in AdvisorLimits.
template <auto field> static Limit<field> get_limit(B& b, WeldType type) { return b.GetSettings()[type].*field; }
template <auto field> static void set_limit(B& b, WeldType type, Limit<field> value) {
    // GetSettings gives a const reference, so one limit is changed in a copy of the whole settings
    // and put back. The other limits, and those of other weld types, keep their values.
    WELD_ADV_settings settings = b.GetSettings();
    settings[type].*field = value;
    b.SetSettings(settings);
}
// NeedRadius runs before the settings are touched, and its return value is what gets stored. The
// radii of both check zones and of the flange check are set this way.
template <auto field> static void set_radius(B& b, WeldType type, double r) {
    set_limit<field>(b, type, NeedRadius(r));
}
// SETTER is the bare name of a template, set_limit or set_radius, which the macro completes with
// the field. ARGUMENT names both the setter's input and the getter's result: the thickness_ratio
// line gives SetThicknessRatio and GetThicknessRatio, both with "thicknessRatio".
#define LIMIT(SUFFIX, NAME, ARGUMENT, FIELD, SETTER)                                                                   \
    METHOD_AS(set_##SUFFIX, Set##NAME, SETTER<&AdvisorLimits::FIELD>, in("type"), in(ARGUMENT))                        \
    METHOD_AS(get_##SUFFIX, Get##NAME, get_limit<&AdvisorLimits::FIELD>, in("type"), result(ARGUMENT))

// With none as the path, the call returns without writing a report.
static void report(B& b, const PathOrNone& to) {
    if (to.path) b.ReportResult(*to.path);
}
// Ids and welds are parallel lists: entry i of one belongs to entry i of the other, so both must
// have the same length.
static std::tuple<std::vector<std::string>, OfSameLength<LogInfo>> failed(B&, Check check) {
    const Failures f = FailedObjects(WELD_ADV_last_run(), check);
    return {f.ids, {f.welds.begin(), f.welds.end()}};
}
static std::vector<LogInfo> references(B&, tag_t weld, Check check) {
    return ReferenceObjects(WELD_ADV_last_run(), weld, check);
}
static std::vector<FailedWeld> findings(B&, Check check) { return FindingsOf(WELD_ADV_last_run(), check); }
static std::vector<FailedWeld> without_data(B&) { return WithoutWeldingData(WELD_ADV_last_run()); }

// Entries bind the builder's member directly where its signature fits, and a wrapper from above
// where it does not. The in parts follow the order of the C++ parameters: in
// get_reference_objects, "weldObject" goes to weld and "checker" to check.
METHOD_AS(set_objects, SetObjects, &B::SetObjects, in("objects", "QVOpen.TaggedObject"))
METHOD_AS(get_objects, GetObjects, &B::GetObjects, out("objects", "QVOpen.TaggedObject"))
METHOD_AS(set_checkers, SetCheckers, &B::SetCheckers, in("checkers"))
METHOD_AS(get_checkers, GetCheckers, &B::GetCheckers, out("checkers"))
METHOD_AS(report_result, ReportResult, report, in("filePath"))
METHOD_AS(save_result, SaveResult, &B::SaveResult)
METHOD_AS(get_failed_objects, GetFailedObjects, failed, in("checker"), out("weldId"), out("weldObjects"), any_value)
METHOD_AS(get_reference_objects, GetReferenceObjects, references, in("weldObject", "QVOpen.TaggedObject"),
          in("checker"), out("weldObjects"), any_value)
LIMIT(minimum_edge_distance, MinimumEdgeDistance, "minEdgeDist", minEdgeDistance, set_limit)
LIMIT(minimum_edge_distance_with_sealer, MinimumEdgeDistanceWithSealer, "minEdgeDistWithSealer",
      minEdgeDistanceWithSealer, set_limit)
LIMIT(minimum_point_distance, MinimumPointDistance, "minPointDist", minSpacing, set_limit)
LIMIT(maximum_stack_up_gap, MaximumStackUpGap, "maxFaceDist", maxFaceDistance, set_limit)
LIMIT(maximum_point_face_distance, MaximumPointFaceDistance, "pointFaceDist", maxPointFaceDistance, set_limit)
LIMIT(maximum_csys_face_normal_angle, MaximumCsysFaceNormalAngle, "csysFaceNmlAngle", maxCsysFaceNormalAngle, set_limit)
LIMIT(check_zone_radius, CheckZoneRadius, "faceRadius", faceRadius, set_radius)
LIMIT(sealer_check_zone_radius, SealerCheckZoneRadius, "faceRadiusWithSealer", faceRadiusWithSealer, set_radius)
LIMIT(planarity_tolerance, PlanarityTolerance, "facePlanarityTolerance", facePlanarityTolerance, set_limit)
LIMIT(parallelism_tolerance, ParallelismTolerance, "faceParallelismTolerance", faceParallelismTolerance, set_limit)
LIMIT(flange_check_radius, FlangeCheckRadius, "flangeRadius", flangeRadius, set_radius)
LIMIT(flange_check_height, FlangeCheckHeight, "flangeHeight", flangeHeight, set_limit)
LIMIT(minimum_closed_angle, MinimumClosedAngle, "minClosedAngle", minClosedAngle, set_limit)
LIMIT(maximum_total_metal_thickness, MaximumTotalMetalThickness, "totalMetalThickness", maxTotalMetalThickness,
      set_limit)
LIMIT(thickness_ratio, ThicknessRatio, "thicknessRatio", thicknessRatio, set_limit)
LIMIT(thickness_outer_ratio, ThicknessOuterRatio, "thicknessOuterRatio", thicknessOuterRatio, set_limit)
LIMIT(maximum_number_loose_panels, MaximumNumberLoosePanels, "maxNumOfLoosePanels", maxLoosePanels, set_limit)
METHOD_AS(initialize_settings, InitializeSettings, &B::InitializeSettings)
METHOD_AS(set_include_sealer, SetIncludeSealer, ([](B&, bool on) { WELD_ADV_set_include_sealer(on); }),
          in("includeSealer"))
METHOD_AS(get_include_sealer, GetIncludeSealer, ([](B&) { return WELD_ADV_get_include_sealer(); }),
          result("includeSealer"))
METHOD_AS(delete_features_from_result, DeleteFeaturesFromResult, &B::DeleteFeaturesFromResult,
          in("objects", "QVOpen.TaggedObject"))
METHOD(AskFindings, findings, in("checker"), result("findings"))
METHOD(AskSpotsWithoutWeldingData, without_data, result("findings"))
INITIALISED
