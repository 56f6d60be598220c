// The fill builder and its strips as scripts see them.
#include "host/jam/describe.h"
#include "weld/kinds/fill/builder.h"

// Binds two builder classes to their script names under QVOpen: one for a whole fill, one for a
// single strip of it. The two enumerations above the tables supply the boundary method and the
// width direction. The fill table creates strips through NewFillStrip and removes them through
// DeleteFillStrip, while the strip table moves, splits, stretches, aligns and joins them. Each
// table has its own namespace and its own JA_PREFIX, which is undefined again at the end so that
// the next table can set another.
JA_ENUM(JA_WELD_FILL_BUILDER_BoundaryMethodType, "QVOpen.Weld.WeldFillBuilder.BoundaryMethodType", "Rectangle,Curve")
JA_ENUM(JA_WELD_FILL_BUILDER_WidthAlongType, "QVOpen.Weld.WeldFillBuilder.WidthAlongType", "Xc,Yc")

namespace fill {
#define JA_PREFIX WELD_FILL_BUILDER
CLASS(KYR::WeldJA::FillBuilder, "QVOpen.Builder", 0xFC98AF14, object)
OWNED(PlacementFace, unprinted)
VALUE(Orientation, as("QVOpen.CoordinateSystem"), named("csys"))
VALUE(BoundaryMethod)
VALUE(SubdivideRegion)
VALUE(Corner1, as("QVOpen.Point"))
VALUE(Corner2, as("QVOpen.Point"))
OWNED(Boundary, unprinted)
OWNED(InnerBoundary, named("boundary"), unprinted)
VALUE(WidthAlong)
VALUE(Width)
VALUE(ExtrudeHeight)
VALUE(ExtendDistance, named("distance"))
OWNED(Characteristics, no_subobject)
VALUE(ChangeViewOrientation)
VALUE(UseSeedFace)
VALUE(DistanceTolerance)
METHOD(NewFillStrip, &B::NewFillStrip, in("center"), in("length"), result("newfillstrip"))
METHOD(DeleteFillStrip, &B::DeleteFillStrip, in("fillstrip"))
OWNED(FillStripList,
      as("QVOpen.Weld.WeldFillStripBuilderList", "QVOpen.ObjectList", "QVOpen.Weld.WeldFillStripBuilder"),
      named("fillStrips"), unprinted)
METHOD(RiseAlong, &B::RiseAlong, in("direction"))
METHOD(RiseFromFace, &B::RiseFromFace)
DEFAULTS({"BoundaryMethod", "Rectangle"}, {"ChangeViewOrientation", "0"}, {"ExtendDistance", "-15.0", "-0.5"},
         {"ExtrudeHeight", "1"}, {"SubdivideRegion", "0"}, {"Width", "5"}, {"WidthAlong", "Xc"})
#undef JA_PREFIX
} // namespace fill

namespace strip {
#define JA_PREFIX WELD_FILL_STRIP_BUILDER
CLASS(KYR::WeldJA::FillStripBuilder, "QVOpen.Builder", 0xF8C939CF, object)
using enum B::Side;
// The side is fixed at compile time, so a script method passes just the length and both ends share
// ChangeLength.
template <B::Side side> static void stretch(B& b, double by) { b.ChangeLength(by, side); }
// Adapts a member that takes a reference and a side to the single pointer a script hands over. The
// null check has to come before the pointer is dereferenced.
template <void (B::*meet)(const B&, B::Side), B::Side side> static void with(B& b, B* other) {
    if (!other) ERROR_raise(Fault::null_object, "The other strip is missing");
    (b.*meet)(*other, side);
}
METHOD(MoveToPoint, &B::MoveToPoint, in("newcenter"))
METHOD(MoveDelta, &B::MoveDelta, in("lengthdelta"), in("widthdelta"))
METHOD(Split, &B::Split, result("newfillstrip"))
METHOD(StretchPositive, stretch<positive>, in("lengthdelta"))
METHOD(StretchNegative, stretch<negative>, in("lengthdelta"))
METHOD(AlignPositive, (with<&B::Align, positive>), in("alignstrip"))
METHOD(AlignNegative, (with<&B::Align, negative>), in("alignstrip"))
GET(Center, &B::GetCenter)
VALUE(Length)
VALUE(ToBeDeleted, named("flag"))
METHOD(JoinPositive, (with<&B::Join, positive>), in("joinstrip"))
METHOD(JoinNegative, (with<&B::Join, negative>), in("joinstrip"))
INITIALISED
#undef JA_PREFIX
} // namespace strip
