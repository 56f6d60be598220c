// The enumerations of the automation that belong to no single class: "QVOpen.Weld.WeldArcMethod" and its like.
#pragma once
#include "host/jam/types.h"

// Its members stand in the table of kinds; WELD_get_ja_feature_set_type_from_qd gives the value of a kind.
namespace KYR::WeldJA {
// Declares enumerations and ties each to a public name that begins with "QVOpen.Weld.". Most go
// through WELD_ENUM, which makes that name from the type's own, so renaming such a type changes
// its public name as well. The type here takes JA_ENUM instead, because its members come from a
// function; it has no enumerators, and its values are made by casts from int. Members without a
// number count on from the one before: after Invalid = -1, X is 0 and Y is 1, so one inserted in
// the middle shifts those behind it.
enum class WeldFeatureSetType : int {};
// Supplies the members as text, since the enum itself lists none. It must be declared ahead of the
// JA_ENUM line, which calls it.
std::string MembersOfFeatureSetType();
} // namespace KYR::WeldJA
// Stands outside the namespace, so type and function are named in full. The public name is spelled
// out too, as nothing derives it from the type here: a renamed type keeps its public name unless
// the string is changed with it.
JA_ENUM(KYR::WeldJA::WeldFeatureSetType, "QVOpen.Weld.WeldFeatureSetType", KYR::WeldJA::MembersOfFeatureSetType())

#define WELD_ENUM(E, ...) JA_NEW_ENUM(KYR::WeldJA, E, "QVOpen.Weld." #E, __VA_ARGS__)

WELD_ENUM(OutputType, Associative, Fixed)
WELD_ENUM(WeldArcMethod, Continuous, Skip)
WELD_ENUM(WeldPrepareEdges, None, EntireEdge, WeldLimits, Complex)
WELD_ENUM(WeldTaperMethod, FromEndFace, FromSideFace)
WELD_ENUM(WeldPointMethod, Multiple, Single, Mirror, Translate, FromPoints)
WELD_ENUM(WeldPointReferenceSheetType, Overlap, Top, None)
WELD_ENUM(WeldPointLocation, AlongGuideCurve, AlongGuideEdge, AlongCenterLine, SectionPlane)
WELD_ENUM(WeldPointExtendMethod, None, Boundary)
WELD_ENUM(WeldPointSpacingMethod, Distance, NumPoints)
WELD_ENUM(WeldPointDirection, StartToEnd, EndToStart)
WELD_ENUM(WeldGrooveShape, SquareButt, VGroove, Bevel, UGroove, JGroove, FlaredV, FlaredBevel, FillinFlaredV,
          FillinFlaredBevel)
WELD_ENUM(WeldGrooveType, EdgesNotPrepared, EdgesPrepared)
WELD_ENUM(WeldGrooveExtension, Tangent, Project, ReverseProject)
WELD_ENUM(WeldContourShape, None, Convex, Flush, Concave)
WELD_ENUM(WeldRootUpdate, Automatic, None)
WELD_ENUM(WeldFeatureOutput, Curves, Solid, Both)
WELD_ENUM(WeldCustom, SolidNone, SolidSphere, SolidCylinder, SolidCone, SolidDefault)
WELD_ENUM(WeldProjectionMethod, None, FaceNormal, AlongVector)
WELD_ENUM(WeldSpacingCalcMethod, Arclength, ParallelXPlane, ParallelYPlane, ParallelZPlane, MiddleOfCurve, NormalToBody)
WELD_ENUM(WeldAdvisorCustomerDefault, ResistanceSpot, ArcSpot, Clinch, Dollop, WeldNut, WeldStud, Custom1Point,
          Custom2Point, Custom3Point, Custom4Point, Custom5Point, Datum, Measurement, Num)
WELD_ENUM(WeldGroupIdColor, None, First, Second, Third, Fourth, Fifth, Sixth, Seventh, Eighth, Ninth, Tenth, Eleventh,
          Twelfth, Thirteenth, Fourteenth)
WELD_ENUM(WeldDatumControlDirection, Invalid = -1, X, Y, Z)
WELD_ENUM(WeldMeasurementSizeMethod, Invalid = -1, Auto, Manual)
WELD_ENUM(WeldOverlapStatus, Invalid = -1, Creation, NonCreation)
WELD_ENUM(WeldFacesetIndex, First, Second, Third, Forth)
WELD_ENUM(WeldParasetLocation, Length, Percent, ThroughPoint)
WELD_ENUM(WeldAttribType, Integer = 1, Real = 2, Null = 4, String = 5)
WELD_ENUM(WeldSelectionType, General, Surface, Curve)
WELD_ENUM(WeldCreationDirection, Default, Opposite)
WELD_ENUM(WeldAdvisorCheckerType, CoincidentPoint, MinimumPointDistance, MinimumEdgeDistance, StackUpGap, FacePlanarity,
          FaceParallelism, PointFaceDistance, CsysFaceNormalAngle, MetalStackUp, MetalMinimumPointDatumDistance,
          MetalMinimumPointMeasurementDistance, SpacingPerPanelCombination, WeldFlange, Bead, Number)
