// The older groove builder as scripts see it: each member is one entry of the items that a groove weld stores.
#include "host/jam/describe.h"
#include "weld/base/terms/enumerations.h"
#include "weld/kinds/groove/create.h"
#include "weld/kinds/groove/feature.h"

namespace older_groove {
using KYR::ItemKind;
using P = KYR::WeldGrooveBCParms;
using namespace KYR::WeldJA;

static KYR::WeldGrooveFeatBuilder& builder(tag_t t) {
    auto* b = KYR::OM::find_as<KYR::WeldGrooveFeatBuilder>(t);
    if (!b) KYR::JAM::wrong_kind(KYR::WeldGrooveFeatBuilder::journalClass);
    return *b;
}

template <ItemKind K, class T, int item, int entry> static T get(tag_t b) {
    return KYR::Weld::from_item<T>(builder(b).set_ja_from_parms<K>(item, entry));
}
template <ItemKind K, class T, int item, int entry> static void put(tag_t b, T value) {
    builder(b).set_parms_from_ja<K>(item, entry, KYR::Weld::to_item<K>(value));
}
template <int item, int entry> static tag_t expression(tag_t b) {
    constexpr ItemKind K = item == P::angles ? ItemKind::Expression : ItemKind::ExpressionLen;
    return OM_ask_object_tag(builder(b).set_ja_from_parms<K>(item, entry));
}
template <int item, int entry> static void put_text(tag_t b, const std::string& formula) {
    builder(b).SetFormula(item, entry, formula);
}
template <int item> static std::vector<tag_t> faces(tag_t b) {
    return builder(b).GetParms().NeedItem<KYR::DIEDES_GENERIC_fref>(item).Ask();
}
template <int item> static void put_faces(tag_t b, const std::vector<tag_t>& objects) {
    builder(b).GetParms().NeedItem<KYR::DIEDES_GENERIC_fref>(item).Set(objects);
}

// A help point is kept as a place on the nearest face of the set.
template <int side> static Point3 help_point(tag_t b) {
    GWELD_appl_data_s r;
    builder(b).GetParms().read_parms(true, r);
    const GWELD_data_set_s& set = side ? r.second_set : r.first_set;
    if (!set.seed_face) return {};
    GWELD_evaluate_help_points(r);
    return set.help_point;
}
template <int side> static void put_help_point(tag_t b, const Point3& point) {
    GWELD_data_set_s set;
    set.faces = get<ItemKind::Tag, tag_t, P::inputs, 3 * side>(b);
    GWELD_set_help_point(set, point);
    if (!set.seed_face) return;
    put<ItemKind::FaceRef, tag_t, P::seed_faces, side>(b, set.seed_face);
    put<ItemKind::DoubleLen, double, P::help_places, 2 * side>(b, set.help_u);
    put<ItemKind::DoubleLen, double, P::help_places, 2 * side + 1>(b, set.help_v);
}

// clang-format off
#define OPTION(SUFFIX, NAME, TYPE, ENTRY, ARGUMENT) \
    PROPERTY_AS(SUFFIX, NAME, (get<ItemKind::Integer, TYPE, P::options, ENTRY>), \
                (put<ItemKind::Integer, TYPE, P::options, ENTRY>), named(ARGUMENT), old)
#define PICKED(SUFFIX, NAME, ENTRY, ARGUMENT, TYPE) \
    PROPERTY_AS(SUFFIX, NAME, (get<ItemKind::Tag, tag_t, P::inputs, ENTRY>), (put<ItemKind::Tag, tag_t, P::inputs, ENTRY>), \
                named(ARGUMENT), as(TYPE), old)
#define ADJACENT(SUFFIX, NAME, ITEM) \
    METHOD_AS(set_##SUFFIX, Set##NAME, put_faces<P::ITEM>, in("objects", "QVOpen.Face"), old) \
    METHOD_AS(get_##SUFFIX, Get##NAME, faces<P::ITEM>, result("objects", "QVOpen.Face", 1), old)
#define SIZE(SUFFIX, NAME, ITEM, ENTRY, ARGUMENT) \
    METHOD_AS(get_##SUFFIX, Get##NAME, (expression<P::ITEM, ENTRY>), result(ARGUMENT, "QVOpen.Expression"), old) \
    METHOD_AS(set_##SUFFIX, Set##NAME, (put_text<P::ITEM, ENTRY>), in(ARGUMENT), old)
#define FORMULA(SUFFIX, NAME, ITEM, ENTRY, PRINTED, ARGUMENT) \
    GET_AS(SUFFIX, NAME, (expression<P::ITEM, ENTRY>), named(PRINTED), as("QVOpen.Expression"), old) \
    METHOD_AS(set_##SUFFIX, Set##NAME, (put_text<P::ITEM, ENTRY>), in(ARGUMENT), substitutes("QVOpen.Expression"), old)

#define JA_PREFIX GROOVE
CLASS(KYR::WeldGrooveFeatBuilder, "QVOpen.Features.FeatureBuilder", 0x695ABD70, tag)
OPTION(output_type, OutputType, OutputType, 1, "output_type")
PICKED(first_faceset, FirstFaceset, 0, "face_collector", "QVOpen.ScCollector")
PICKED(first_faceset_top_edges, FirstFacesetTopEdges, 1, "section", "QVOpen.Section")
PICKED(first_faceset_bottom_edges, FirstFacesetBottomEdges, 2, "section", "QVOpen.Section")
PROPERTY_AS(first_faceset_help_point, FirstFacesetHelpPoint, help_point<0>, put_help_point<0>, named("help_point"), old)
GET_AS(is_first_faceset_normal_reversed, IsFirstFacesetNormalReversed, (get<ItemKind::Integer, bool, P::options, 16>),
       named("reversedd"), old)
SET_AS(is_first_faceset_normal_reversed, IsFirstFacesetNormalReversed, (put<ItemKind::Integer, bool, P::options, 16>),
       named("reversed"), old)
PICKED(second_faceset, SecondFaceset, 3, "face_collector", "QVOpen.ScCollector")
PICKED(second_faceset_top_edges, SecondFacesetTopEdges, 4, "edge_collector", "QVOpen.Section")
PICKED(second_faceset_bottom_edges, SecondFacesetBottomEdges, 5, "edge_collector", "QVOpen.Section")
PROPERTY_AS(second_faceset_help_point, SecondFacesetHelpPoint, help_point<1>, put_help_point<1>, named("help_point"), old)
OPTION(is_second_faceset_normal_reversed, IsSecondFacesetNormalReversed, bool, 17, "reversed")
ADJACENT(first_faceset_start_adjacent_faces, FirstFacesetStartAdjacentFaces, first_start_faces)
ADJACENT(first_faceset_end_adjacent_faces, FirstFacesetEndAdjacentFaces, first_end_faces)
ADJACENT(second_faceset_start_adjacent_faces, SecondFacesetStartAdjacentFaces, second_start_faces)
ADJACENT(second_faceset_end_adjacent_faces, SecondFacesetEndAdjacentFaces, second_end_faces)
OPTION(contour_shape, ContourShape, WeldContourShape, 14, "contour_shape")
OPTION(groove_shape, GrooveShape, WeldGrooveShape, 15, "groove_shape")
SIZE(contour_height, ContourHeight, lengths, 7, "contourHeight")
SIZE(root_opening, RootOpening, lengths, 8, "rootOpening")
SIZE(root_penetration, RootPenetration, lengths, 9, "rootPenetration")
SIZE(groove_angle, GrooveAngle, angles, 0, "grooveAngle")
SIZE(groove_radius, GrooveRadius, lengths, 13, "grooveAngle")
SIZE(penetration_depth, PenetrationDepth, lengths, 10, "penetrationDepth")
SIZE(second_penetration_depth, SecondPenetrationDepth, lengths, 11, "secondPenetrationDepth")
OPTION(groove_type, GrooveType, WeldGrooveType, 0, "groove_type")
OPTION(root_update, RootUpdate, WeldRootUpdate, 2, "root_update")
OPTION(is_field_weld, IsFieldWeld, bool, 3, "field_weld")
OPTION(top_extension, TopExtension, WeldGrooveExtension, 4, "extension_type")
OPTION(bottom_extension, BottomExtension, WeldGrooveExtension, 5, "extension_type")
OPTION(number_required_face_sets, NumberRequiredFaceSets, int, 6, "number_required_face_sets")
FORMULA(distance_from_start, DistanceFromStart, lengths, 0, "start_distance", "startDistance")
FORMULA(distance_from_end, DistanceFromEnd, lengths, 1, "end_distance", "endDistance")
FORMULA(taper_at_start, TaperAtStart, angles, 1, "start_taper", "startTaper")
FORMULA(taper_at_end, TaperAtEnd, angles, 2, "end_taper", "endTaper")
OPTION(method, Method, WeldArcMethod, 7, "method")
OPTION(is_spacing, IsSpacing, bool, 8, "is_spacing")
OPTION(is_number_of_segments, IsNumberOfSegments, bool, 9, "is_number_of_segments")
OPTION(is_segment_length, IsSegmentLength, bool, 10, "is_segment_length")
FORMULA(spacing_distance, SpacingDistance, lengths, 4, "spacing_distance", "spacingDistance")
FORMULA(number_of_segments, NumberOfSegments, lengths, 5, "num_segments", "numSegments")
FORMULA(segment_length, SegmentLength, lengths, 6, "segment_length", "segmentLength")
OPTION(sequence_number, SequenceNumber, int, 11, "sequence_number")
OPTION(output_geometry_type, OutputGeometryType, WeldFeatureOutput, 12, "output_geometry_type")
OPTION(prepare_edges, PrepareEdges, WeldPrepareEdges, 13, "prepare_edges")
OPTION(taper_method, TaperMethod, WeldTaperMethod, 18, "taper_method")
INITIALISED
} // namespace older_groove
