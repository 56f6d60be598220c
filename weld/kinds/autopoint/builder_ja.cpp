// The automatic placement as scripts see it.
#include "host/jam/describe.h"
#include "weld/kinds/autopoint/builder.h"

// Binds the builder to the names that scripts use, row by row. Many rows lead straight to its own
// getters, setters and methods. The limits of placement lie together in a PlacementRules member
// instead, so the RULE rows reach them through one pair of templates. The search, the welding of
// one region and the question for its status pass through small adapters, which give codes and
// counts the shape that a script gets. A script searches first and then asks about single regions,
// or welds them, by number.
JA_ENUM(KYR::Weld::AutoPointBuilder::Types, "QVOpen.Weld.AutoPointBuilder.Types", "New,Move")
JA_ENUM(KYR::Weld::AutoPointBuilder::ZDirection, "QVOpen.Weld.AutoPointBuilder.ZDirection", "FaceNormal,Opposite")
JA_ENUM(KYR::Weld::AutoPointBuilder::OrientationMethodTypes, "QVOpen.Weld.AutoPointBuilder.OrientationMethodTypes",
        "SurfaceNormal,CoordinateSystem")
JA_ENUM(KYR::Weld::InterferenceDetails, "QVOpen.Weld.AutoPointBuilder.InterferenceDetails",
        "NoWeldsNearBodies,Same,Replaced,Added,Deleted")

JA_STRUCT(KYR::Weld::SpotPlace, "QVOpen.Weld.AutoPointBuilder.Place", JA_FIELD("Sheets", sheets),
          JA_FIELD("Point", point), JA_FIELD("Weld", weld))

#define JA_PREFIX AUTO_POINT_BUILDER
CLASS(KYR::Weld::AutoPointBuilder, "QVOpen.Builder", 0x0FBCA9EF, object)

namespace {
using Rules = KYR::Weld::PlacementRules;
// The plain auto return type drops the reference, so a script gets a copy of the limit. Rules()
// calls log() on this path too, though nothing is changed.
template <auto M> auto rule(B& b) { return b.Rules().*M; }
// The type of the value follows from the member pointer, so one template serves counts and lengths
// alike. Rules() calls log() before it hands out the reference, thus before the new value is
// written.
template <auto M> void set_rule(B& b, typename KYR::OM::member_of<M>::type value) { b.Rules().*M = value; }

std::tuple<Code, int> search(B& b) {
    // This has to run before the regions are counted, as it is what fills them.
    const int code = b.FindInterferenceRegions();
    // With a code, such as 641059 for a changed file, nothing was searched, so the count is given
    // as 0 and the list is not looked at.
    return {Code{code}, code ? 0 : static_cast<int>(b.GetRegions().Items().size())};
}
// They form no set.
std::tuple<Code, tag_t> weld_region(B& b, int region) { return {Code{b.CreateFeatureSet(region)}, 0}; }
// Unlike the two adapters above it hands back no code, and it starts no search itself.
KYR::Weld::InterferenceDetails details(B& b, int region) { return b.GetRegions().ReturnInterferenceStatus(region); }
// Shared by the two lists that hold components; the list of features to reuse spells out its own
// three class names.
constexpr as components{"QVOpen.Assemblies.SelectComponentList", "QVOpen.SelectObjectList",
                        "QVOpen.Assemblies.Component"};
} // namespace
// Getter and setter come from the same MEMBER, so they can't drift apart: the row for face_gap
// yields rule<&Rules::face_gap> and set_rule<&Rules::face_gap>. Each NAME used with it also has an
// entry in DEFAULTS, spelled alike, so a new row needs both.
#define RULE(SUFFIX, NAME, MEMBER) PROPERTY_AS(SUFFIX, NAME, rule<&Rules::MEMBER>, set_rule<&Rules::MEMBER>)

// clang-format off
VALUE_AS(type, Type)
OWNED_AS(components_to_join, ComponentsToJoin, components)
OWNED_AS(components_treat_as_unit, ComponentsTreatAsUnit, components)
OWNED_AS(reuse_features, ReuseFeatures, as("QVOpen.Features.SelectFeatureList", "QVOpen.SelectObjectList", "QVOpen.Features.Feature"))
METHOD_AS(find_number_of_interference_regions, FindNumberOfInterferenceRegions, search, result("numinterferences"))
METHOD_AS(create_feature_set, CreateFeatureSet, weld_region, in("interferenceindex"), result("featuresettag"))
METHOD_AS(get_interference_details, GetInterferenceDetails, details, in("interferenceindex"), result("interferencedetails"))
RULE(face_gap_distance, FaceGapDistance, face_gap)
RULE(mimimum_number_points_on_overlap, MimimumNumberPointsOnOverlap, least_points)
RULE(minimum_spacing_between_points, MinimumSpacingBetweenPoints, least_spacing)
RULE(maximum_spacing_between_points, MaximumSpacingBetweenPoints, most_spacing)
RULE(uniform_spacing_tolerance, UniformSpacingTolerance, spacing_tolerance)
RULE(offset_distance_from_edge, OffsetDistanceFromEdge, edge_offset)
RULE(maximum_centerline_width, MaximumCenterlineWidth, centreline_width)
RULE(maximum_single_thickness, MaximumSingleThickness, thickness)
RULE(maximum_bend_radius, MaximumBendRadius, bend_radius)
RULE(minimum_flange_width, MinimumFlangeWidth, flange_width)
RULE(reuse_match_tolerance, ReuseMatchTolerance, reuse_tolerance)
RULE(distance_from_ends, DistanceFromEnds, end_distance)
GET_N(32, weld_type, WeldType, &B::GetWeldTypeManualJournal, named("weldPointType"), old)
SET_N(33, weld_type, WeldType, &B::SetWeldTypeManualJournal, named("weldPointType"), old)
METHOD_N(34, GetWeldType_enum, GetWeldType, &B::GetWeldType, result("weldtype"))
METHOD_N(35, SetWeldType_enum, SetWeldType, &B::SetWeldType, in("weldtype"))
VALUE_AS(default_z_direction, DefaultZDirection)
VALUE(OrientationMethod)
VALUE_AS(manipulator_matrix, ManipulatorMatrix)
METHOD(SetDisplayCsys, &B::SetDisplayCsys, in("showcsys"))
METHOD(SetShowThruState, &B::SetShowThruState, in("showthrustate"))
METHOD(SetShowSolids, &B::SetShowSolids, in("showsolids"))
METHOD(ChooseFlanges, &B::ChooseFlanges, in("sheets", "QVOpen.Body"), in("places"))
METHOD(AskFreePlaces, &B::AskFreePlaces, result("places"))
METHOD(AskWeldedPlaces, &B::AskWeldedPlaces, result("places"))
// clang-format on

DEFAULTS({"DistanceFromEnds", "15.0", "0.5"}, {"FaceGapDistance", "1.5", "0.05"}, {"MaximumBendRadius", "16", "0.75"},
         {"MaximumCenterlineWidth", "100", "4"}, {"MaximumSingleThickness", "2", "0.08"},
         {"MaximumSpacingBetweenPoints", "50", "2.0"}, {"MimimumNumberPointsOnOverlap", "3"},
         {"MinimumFlangeWidth", "6.0", "0.25"}, {"MinimumSpacingBetweenPoints", "25", "1.0"},
         {"OffsetDistanceFromEdge", "6.25", "0.25"}, {"ReuseMatchTolerance", "1.0", "0.04"},
         {"UniformSpacingTolerance", "4", "0.16"})
