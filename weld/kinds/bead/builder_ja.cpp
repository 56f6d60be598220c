// The bead builder, its paths and its sizes as scripts see them.
#include "host/jam/describe.h"
#include "weld/kinds/bead/builder.h"

// Describes the bead builder, its path builder and its size builder to scripts. The enumerations
// come first, then one namespace per builder whose rows tie a script name to an accessor or method
// of the C++ class. A script starts from the bead builder, gets paths and sizes from NewPath and
// NewSize, fills them in and puts them into PathList and SizeList itself. Little is computed here:
// only update_path reshapes a result before it goes out.
JA_ENUM(JA_WELD_BEAD_BUILDER_types, "QVOpen.Weld.WeldBeadBuilder.Types", "Ellipse,Tube,Sketch,Triangle,Rectangle")
JA_ENUM(JA_WELD_BEAD_BUILDER_BeadLocationMethod, "QVOpen.Weld.WeldBeadBuilder.BeadLocationMethod",
        "SecondaryParts,PrimaryParts,InSpace")
JA_ENUM(JA_WELD_BEAD_BUILDER_FaceInferMethodType, "QVOpen.Weld.WeldBeadBuilder.FaceInferMethodType",
        "TangentFaces,None")
JA_ENUM(JA_WELD_BEAD_BUILDER_OutputTypes, "QVOpen.Weld.WeldBeadBuilder.OutputTypes", "Fixed,Associative")
JA_ENUM(JA_WELD_BEAD_PATH_BUILDER_OffsetMethodType, "QVOpen.Weld.WeldBeadPathBuilder.OffsetMethodType",
        "InFace,Centerline")
JA_ENUM(JA_WELD_BEAD_SIZE_BUILDER_Size, "QVOpen.Weld.WeldBeadSizeBuilder.Size",
        "Default1,Default2,Default3,Default4,Default5,Custom")
JA_ENUM(JA_WELD_BEAD_SIZE_BUILDER_TriangleMethodType, "QVOpen.Weld.WeldBeadSizeBuilder.TriangleMethodType",
        "LegLength,ThroatThickness")
JA_ENUM(JA_WELD_BEAD_SIZE_BUILDER_TriangleTypes, "QVOpen.Weld.WeldBeadSizeBuilder.TriangleTypes", "OneSided,TwoSided")

static constexpr char component_builder[] = "QVOpen.GeometricUtilities.IComponentBuilder";

namespace bead {
// Defined anew for each builder and undefined at the end of its namespace, since a second
// definition with another value would not compile.
#define JA_PREFIX WELD_BEAD_BUILDER
// PathReturnCode has no row, so scripts cannot read it through this table. The defaults for
// FaceInferMethod and TangentAngle repeat the initial values in the class, None and 45.0; change
// both places together.
CLASS(KYR::WeldJA::BeadBuilder, "QVOpen.Builder", 0x2340600B, object)
OWNED(SelectTopParts, unprinted)
VALUE(BeadLocation)
VALUE(FaceInferMethod)
VALUE(OutputType, named("type"))
VALUE(ExtendToBoundary)
VALUE(TransformSketchToBeadCenterline)
OWNED(SelectBottomParts, unprinted)
OWNED(PathList, as("QVOpen.Weld.WeldBeadPathBuilderList", "QVOpen.ObjectList", "QVOpen.Weld.WeldBeadPathBuilder"),
      unprinted)
OWNED(SizeList, as("QVOpen.Weld.WeldBeadSizeBuilderList", "QVOpen.ObjectList", "QVOpen.Weld.WeldBeadSizeBuilder"),
      unprinted)
OWNED(Characteristics, no_subobject)
VALUE(DistanceTolerance)
VALUE(TangentAngle)
VALUE_AS(type, Type)
METHOD(NewPath, &B::NewPath, result("newpathbuilder"))
METHOD(NewSize, &B::NewSize, result("newsizebuilder"))
METHOD(GetPreviewPath, &B::GetPreviewPath, result("previewpathcurve", "QVOpen.Spline"))
METHOD(CreatePreviewPath, &B::CreatePreviewPath, result("previewpathcurve", "QVOpen.Spline"))
DEFAULTS({"BeadLocation", "SecondaryParts"}, {"FaceInferMethod", "None"}, {"TangentAngle", "45.0"},
         {"TransformSketchToBeadCenterline", "0"})
#undef JA_PREFIX
} // namespace bead

namespace path {
#define JA_PREFIX WELD_BEAD_PATH_BUILDER
CLASS(KYR::WeldJA::BeadPathBuilder, "QVOpen.TaggedObject", 0x0A2751C9, object)
static std::tuple<Code, bool, Point3, Vector3, Vector3, Vector3> update_path(B& b) {
    // A path that misses its faces also gives code 0, so a script has to look at pointfound before
    // it uses the point and the vectors.
    const auto [code, at] = b.UpdatePath();
    // The order must match the out names of the UpdatePath row. The last three are all vectors, so
    // a swap would still compile. The evaluation holds a single normal, which fills both normal
    // outputs.
    return {{code}, at.found, at.point, at.tangent, at.normal, at.normal};
}
OWNED(PathSection, unprinted)
OWNED(StartPath, unprinted)
OWNED(EndPath, unprinted)
VALUE(CreateEndToStart)
VALUE(OffsetMethod)
OWNED(OffsetInFace)
VALUE(ReverseOffsetDirection)
OWNED(OffsetAlongNormal)
METHOD_AS(update_path, UpdatePath, update_path, out("pointfound"), out("evaluationpoint"), out("pathtangent"),
          out("facenormalwithfin"), out("facenormaloppositefin"))
METHOD(GetSweepPath, &B::GetSweepPath, result("sweeppathcurve", "QVOpen.Spline"))
IMPLEMENTS(component_builder)
DEFAULTS_ONLY({"CreateEndToStart", "0"}, {"OffsetAlongNormal.Value", "0"}, {"OffsetInFace.Value", "0"},
              {"OffsetMethod", "InFace"})
#undef JA_PREFIX
} // namespace path

namespace size {
#define JA_PREFIX WELD_BEAD_SIZE_BUILDER
// TriangleType needs separate GET and SET rows because its argument is called "method" on reading
// but "type" on writing. By default the ellipse is as large as the tube: two half axes of 5 make a
// circle of diameter 10, and 0.2 likewise goes with 0.4.
CLASS(KYR::WeldJA::BeadSizeBuilder, "QVOpen.TaggedObject", 0xF7504238, object)
VALUE(SizeString)
VALUE(TriangleMethod, named("method"))
GET(TriangleType, &B::GetTriangleType, named("method"))
SET(TriangleType, &B::SetTriangleType, named("type"))
OWNED(CustomSection, unprinted)
OWNED(PathLocation, unprinted)
VALUE(RectangleHeight, named("height"))
VALUE(RectangleBase, named("length"))
VALUE(TriangleBase, named("length"))
VALUE(TriangleHeight, named("length"))
VALUE(ThroatThickness)
VALUE(SemiMinor)
VALUE(SemiMajor)
VALUE(TubeDiameter)
IMPLEMENTS(component_builder)
DEFAULTS_ONLY({"SemiMajor", "5", "0.2"}, {"SemiMinor", "5", "0.2"}, {"SizeString", "Default3"},
              {"TubeDiameter", "10", "0.4"})
#undef JA_PREFIX
} // namespace size
