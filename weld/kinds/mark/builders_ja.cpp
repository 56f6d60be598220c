// The builders of jointmarks and point marks as scripts see them, and the one thing that a point mark tells of itself.
#include "host/jam/describe.h"
#include "weld/base/plates/connected_part.h"
#include "weld/kinds/mark/point_mark_builder.h"

// Binds the builders and their enumerations to the classes that scripts use under QVOpen. Each
// namespace describes one class as a table of properties, methods and defaults, and the work
// itself stays in the builder's own methods. Small adapters stand between the two where a result
// needs another shape: several results become a tuple, features and sections pass as tags, and
// status numbers pass as Code. The last namespace describes a feature instead of a builder and
// reads the marker of its point.
JA_ENUM(KYR::Weld::MarkMethod, "QVOpen.Weld.JointmarkBuilder.Method",
        "GuideCurve, Mirror, Points, Translate, ExistingPoints")
JA_ENUM(KYR::Weld::ConnectPartType, "QVOpen.Weld.JointmarkBuilder.ConnectPartTypes",
        "AllUniqueParts, OnlyOnePart, IgnoreFiltering")
JA_ENUM(KYR::WeldJA::ReferenceSheetTypes, "QVOpen.Weld.JointmarkBuilder.ReferenceSheetTypes", "Overlap, Top")
JA_ENUM(KYR::WeldJA::ConnectedPanelTypes, "QVOpen.Weld.JointmarkBuilder.ConnectedPanelTypes", "Two, Three, Four")
JA_ENUM(KYR::WeldJA::ReuseMethod, "QVOpen.Weld.JointmarkBuilder.ReuseMethod", "SameConnectingParts, AnyConnectingParts")
JA_ENUM(KYR::Weld::MarkProjection, "QVOpen.Weld.JointmarkBuilder.ProjectionDirectionOptions",
        "None, AlongFaceNormal, PricipalAxis, X, Y, Z")
JA_ENUM(KYR::Weld::MarkOrientation, "QVOpen.Weld.JointmarkBuilder.OrientationMethodTypes",
        "SurfaceNormal, CoordinateSystem")
JA_ENUM(KYR::Weld::GuideLocation, "QVOpen.Weld.JointmarkGuideBuilder.Location",
        "CenterLine, OffsetFromEdge, ExistingCurve")
JA_ENUM(KYR::Join::SpacingMethod, "QVOpen.Weld.JointmarkGuideBuilder.SpaceMethod",
        "ArcLength, ParallelXPlane, ParallelYPlane, ParallelZPlane")
JA_ENUM(KYR::Join::SpaceOption, "QVOpen.Weld.JointmarkGuideBuilder.SpaceOption", "Distance, Number, MinimumDistance")
JA_ENUM(KYR::Weld::PointPosition, "QVOpen.Weld.JointmarkPointsBuilder.PointPosition",
        "None, MovedAlongGuide, MovedOffGuide")

#define MARK_DEFAULTS                                                                                                  \
    DEFAULTS({"Associativity", "1"}, {"ConnectPartType", "AllUniqueParts"}, {"ConstructionMethod", "GuideCurve"},      \
             {"CreateSingleFeatures", "0"}, {"OrientationMethod", "SurfaceNormal"}, {"ReferenceSheetType", "Overlap"}, \
             {"ReuseFeaturesMethod", "SameConnectingParts"}, {"ShowWorkCsys", "1"})

namespace jointmark {
// Defined anew in each namespace that needs it and undefined at its end, because a macro may not
// be redefined with another value while the old one stands.
#define JA_PREFIX JOINTMARK_BUILDER
CLASS(KYR::WeldJA::JointmarkBuilder, "QVOpen.Features.FeatureBuilder", 0xC2536FA8, object)
using KYR::Weld::ConnectPartType;
// Both helpers put the general list class in the middle, so that a table entry names only the
// special class and its contents: selection("QVOpen.SelectPointList", "QVOpen.Point") gives
// {"QVOpen.SelectPointList", "QVOpen.SelectObjectList", "QVOpen.Point"}.
static as selection(const char* name, const char* of) { return {name, "QVOpen.SelectObjectList", of}; }
static as list(const char* name, const char* of) { return {name, "QVOpen.ObjectList", of}; }

static auto update_sheet(B& b, bool faces_modified) {
    // The update has to run before the sheet is asked for, since it may put a new sheet in place
    // of the old one. The sheet is handed out along with the code even if that tells of a failure.
    const Code code{b.UpdateReferenceSheet(faces_modified)};
    return std::tuple{code, ByTag{b.GetSheetFrec().get()}};
}
static auto reuse(B& b) {
    const B::Reused r = b.FromReuseFeatures();
    // The order has to match the three out entries of FromReuseFeatures in the table: face sets,
    // guide curves, point selection. Swapping two would still compile, as all three are bool.
    return std::tuple{r.face_sets, r.guides, r.points};
}
static KYR::WeldJA::ConnectedPart* connected_faces(B& b) {
    const KYR::Weld::Panels panels = b.AskConnectedFaces();
    // No panels give a null result rather than an empty object, so a script has to test for it.
    return panels.empty() ? nullptr : KYR::WeldJA::ConnectedPart::Create(panels);
}

// Some entries do more than pass a value on. ConnectPart squeezes ConnectPartType into a bool:
// everything but all_unique_parts reads as true, and writing stores the value 0 or 1, so reading
// and writing back can change the type. RediscoverFaces passes false and so searches for the faces
// anew, while CreateReferenceData may use the cached faces of an edited element.
// DeleteReferenceData removes only a sheet that the builder owns. The defaults come from
// MARK_DEFAULTS, which the point mark builder uses as well, so a change there reaches both.
VALUE(ConstructionMethod, named("method"))
VALUE(ReuseFeaturesMethod, named("reuseMethod"))
VALUE(Associativity)
OWNED(SelectMirrorObject, selection("QVOpen.SelectTaggedObjectList", "QVOpen.TaggedObject"))
VALUE(Plane, as("QVOpen.Plane"))
OWNED(SelectTranslateObject, selection("QVOpen.SelectTaggedObjectList", "QVOpen.TaggedObject"),
      named("translateMirrorObject"))
VALUE(TranslateCsys, as("QVOpen.CoordinateSystem"), named("csys"))
OWNED(TranslateX)
OWNED(TranslateY)
OWNED(TranslateZ)
PROPERTY(ConnectPart, ([](B& b) { return b.GetConnectPartType() != ConnectPartType::all_unique_parts; }),
         ([](B& b, bool on) { b.SetConnectPartType(ConnectPartType(on)); }), old)
VALUE(ConnectPartType, named("connectPart"))
VALUE(ReferenceSheetType, named("refSheet"))
OWNED(FaceSetsList, list("QVOpen.Weld.JointmarkFaceSetsBuilderList", "QVOpen.Weld.JointmarkFaceSetsBuilder"))
OWNED(GuideCurvesList, list("QVOpen.Weld.JointmarkGuideBuilderList", "QVOpen.Weld.JointmarkGuideBuilder"))
OWNED(SelectPointsObject, selection("QVOpen.SelectPointList", "QVOpen.Point"))
VALUE(Vector, as("QVOpen.Direction"))
METHOD_BY_TAG(UpdateFeatures, UpdateFeatures, &B::UpdateFeatures)
METHOD(UpdatePoint, &B::UpdatePoint)
METHOD_BY_TAG(RediscoverFaces, RediscoverFaces, ([](B& b) { return Code{b.RediscoverFaces(false)}; }))
METHOD_BY_TAG(CreateReferenceData, CreateReferenceData, ([](B& b) { return Code{b.CreateReferenceData()}; }))
METHOD_BY_TAG(DeleteReferenceData, DeleteReferenceData, &B::DeleteSheetFrec)
OWNED(PointList, list("QVOpen.Weld.JointmarkPointsBuilderList", "QVOpen.Weld.JointmarkPointsBuilder"))
OWNED(Characteristics)
METHOD(SetDisplayCsys, &B::SetDisplayCsys, in("status"))
METHOD(SetShowThruState, &B::SetShowThruState, in("status"))
VALUE(DistanceTolerance)
METHOD(NewGuide, &B::NewGuide, result("newguidebuilder"))
METHOD(NewFaceSets, &B::NewFaceSets, result("newfacesetsbuilder"))
METHOD(NewPoints, &B::NewPoints, result("newpointsbuilder"))
METHOD(UpdateReferenceSheet, update_sheet, in("facesmodified"), result("sheet", "QVOpen.Features.Feature"))
METHOD(GetReferenceSheet, ([](B& b) { return ByTag{b.GetSheetFrec().get()}; }),
       result("sheet", "QVOpen.Features.Feature"))
METHOD(GetSheetEdges, &B::GetSheetEdges, out("edges", "QVOpen.Edge"))
METHOD(CreateSymbolCurve, &B::CreateSymbolCurve, in("path"), in("name"), result("curve", "QVOpen.Curve"))
METHOD(AppendPoints, &B::AppendPoints, in("mode"), in("curve", "QVOpen.Curve"))
VALUE(ProjectionDirectionOption, named("projectionOption"))
VALUE(ConnectedPanelType, named("method"))
METHOD_BY_TAG(MapFeaturesToPoints, MapFeaturesToPoints, &B::MapFeaturesToPoints)
METHOD(FromReuseFeatures, reuse, out("facesetsupdated"), out("guidecurvesupdated"), out("pointselectionupdated"))
OWNED(ReuseFeatures, selection("QVOpen.Features.SelectFeatureList", "QVOpen.Features.Feature"))
VALUE(OrientationMethod)
VALUE(ShowWorkCsys)
VALUE(FixedCsys, as("QVOpen.CoordinateSystem"))
VALUE(CreateSingleFeatures)
VALUE(NotifyIfParentPointMoved)
METHOD(GetSelectedReferences, &B::GetSelectedReferences, out("references", "QVOpen.QVObject", 1))
METHOD(GetCreateReferenceDataMessages, &B::GetCreateReferenceDataMessages, out("messages"))
METHOD(MoveReferenceSheet, &B::MoveReferenceSheet)
METHOD(AskConnectedFaces, connected_faces, result("data"))
METHOD(AddMiddleGuides, &B::AddMiddleGuides)
MARK_DEFAULTS
#undef JA_PREFIX
} // namespace jointmark

namespace guide {
#define JA_PREFIX JOINTMARK_GUIDE_BUILDER
// From here to the end of the namespace B is the guide builder, so the lambdas below work on one
// guide and not on the whole command.
CLASS(KYR::WeldJA::JointmarkGuideBuilder, "QVOpen.TaggedObject", 0x03B1C6EF, object)
IMPLEMENTS("QVOpen.GeometricUtilities.IComponentBuilder")
static auto curves(B& b) {
    tag_list prototypes;
    // Both lists get one entry in each round and so stay equally long: three guide curves give
    // three prototypes and three occurrences, and entry i of both belongs to the same curve. A
    // filter added to the loop must skip both or neither.
    OfSameLength<tag_t> shown;
    for (const tag_t curve : b.GetGuideCurves()) {
        prototypes.push_back(DIEDES_UTILS_OCC_ask_prototype_of_tag(curve));
        shown.push_back(DIEDES_UTILS_OCC_ask_occ_of_tag(curve));
    }
    return std::tuple{prototypes, shown};
}
// GuideCurve is exchanged as a section by its tag in both directions. CreateGuideCurves is wrapped
// so that nothing is returned to the script; the curves are fetched with GetGuideCurves. A fresh
// guide starts on the center line and is spaced by distance, and its NumberOfPoints of 3 is the
// value to begin with when the spacing option is changed to Number.
VALUE(LocationOption)
OWNED(OffsetDistance)
VALUE(ExtendOffset)
OWNED(Section1)
OWNED(Section2)
OWNED(Section3)
OWNED(Section4)
VALUE(SpacingMethod)
OWNED(StartDistance)
OWNED(EndDistance)
VALUE(SpacingOption)
OWNED(Spacing)
VALUE(NumberOfPoints, named("number"))
PROPERTY(GuideCurve, ([](B& b) { return ByTag{b.GetGuideCurve()}; }),
         ([](B& b, ByTag<SC_section> guide) { b.SetGuideCurve(guide); }), named("guide"))
METHOD(CreateGuideCurves, ([](B& b) { b.CreateGuideCurves(); }))
METHOD(GetGuideCurves, curves, out("guidecurves", "QVOpen.ICurve", 1), out("instanceguidecurves", "QVOpen.QVObject", 1))
VALUE(ReverseDirection, named("reverse"))
METHOD_BY_TAG(RediscoverGuideEnds, RediscoverGuideEnds, ([](B& b) { return Code{b.RediscoverGuideEnds()}; }))
VALUE(RespacePoints)
DEFAULTS_ONLY({"ExtendOffset", "0"}, {"LocationOption", "CenterLine"}, {"NumberOfPoints", "3"},
              {"OffsetDistance.Value", "6.25", ".25"}, {"RespacePoints", "1"}, {"Spacing.Value", "50", "2"},
              {"SpacingMethod", "ArcLength"}, {"SpacingOption", "Distance"})
#undef JA_PREFIX
} // namespace guide

namespace face_sets {
#define JA_PREFIX JOINTMARK_FACE_SETS_BUILDER
// FaceSelect is all that a script needs here: it is the collector that SetPanels fills and from
// which AskedSheet takes the faces of one panel. Left empty, it adds no panel to the sheet.
CLASS(KYR::WeldJA::JointmarkFaceSetsBuilder, "QVOpen.TaggedObject", 0xD04125E6, object)
IMPLEMENTS("QVOpen.GeometricUtilities.IComponentBuilder")
OWNED(FaceSelect)
#undef JA_PREFIX
} // namespace face_sets

namespace points {
#define JA_PREFIX JOINTMARK_POINTS_BUILDER
// One location of a mark. MappingFeature is the selection that MapFeaturesToPoints fills with the
// old mark matched to this location, so the pairing can be read here after that call.
CLASS(KYR::WeldJA::JointmarkPointsBuilder, "QVOpen.TaggedObject", 0xBD8AADAB, object)
IMPLEMENTS("QVOpen.GeometricUtilities.IComponentBuilder")
VALUE(Point, as("QVOpen.Point"))
OWNED(Angle)
VALUE(FlipDirection, named("flip"))
OWNED(MappingFeature, as("QVOpen.Features.SelectFeature", "QVOpen.SelectObject", "QVOpen.Features.Feature"))
METHOD(UpdateCsys, &B::UpdateCsys, in("matrix"))
DEFAULTS_ONLY({"Angle.Value", "0"})
#undef JA_PREFIX
} // namespace points

namespace point_mark {
#define JA_PREFIX POINTMARK_BUILDER
// Named as a kind of QVOpen.Weld.JointmarkBuilder, so the table lists only what a point mark adds.
// NewPointsOverride casts without a check and therefore relies on NewPoints of this builder making
// a PointMarkPointBuilder; a change to what it makes must keep to that. AppendPointsOverride takes
// no curve and passes 0 in its place.
CLASS(KYR::WeldJA::PointMarkBuilder, "QVOpen.Weld.JointmarkBuilder", 0x5AF397EA, object)
VALUE(WeldType)
METHOD(NewPointsOverride, ([](B& b) { return static_cast<KYR::WeldJA::PointMarkPointBuilder*>(b.NewPoints()); }),
       result("newpointbuilder"))
METHOD(AppendPointsOverride, ([](B& b, bool create) { b.AppendPoints(create, 0); }), in("create"))
VALUE(ShowSolids)
MARK_DEFAULTS
#undef JA_PREFIX
} // namespace point_mark

namespace point_mark_points {
// Adds no members to those of the points builder, but states the default angle again for its own
// class.
CLASS(KYR::WeldJA::PointMarkPointBuilder, "QVOpen.Weld.JointmarkPointsBuilder", 0, object)
DEFAULTS_ONLY({"Angle.Value", "0"})
} // namespace point_mark_points

namespace point_mark_point {
#define JA_PREFIX POINTMARK_POINT
// Here B is the feature record itself, known to scripts by its tag, so marker may be handed a
// feature that has no jointmark element parameters.
NAMED_CLASS(FEATURE_RECORD, "QVOpen.Weld.PointMarkPoint", "QVOpen.Features.BodyFeature", 0x35590F6D, tag)
IMPLEMENTS("QVOpen.Weld.IFeature")
static int marker(B& f) {
    const auto* element = KYR::parms_of<KYR::Weld::JointmarkElementParms>(&f);
    const auto* point = element ? KYR::OM::find_as<KYR::POINT>(element->GetPoint()) : nullptr;
    // A feature without element parameters, or one whose point is not found, answers 1 instead of
    // failing, so a script cannot tell this from a point whose marker is 1.
    return point ? point->GetMarker() : 1;
}
METHOD(GetPointMarker, marker, result("pointmark"), named("pointMark"))
#undef JA_PREFIX
} // namespace point_mark_point
