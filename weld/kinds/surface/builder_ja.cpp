// The builder of surface welds as scripts see it.
#include "host/jam/describe.h"
#include "weld/kinds/surface/builder.h"
// Describes to scripts the inputs of the builder and its one open method, with starting values for
// thickness and width. The preview and the update after a new boundary are not offered here.
#define JA_PREFIX SURFACE_WELD_BUILDER
CLASS(KYR::WeldJA::SurfaceWeldBuilder, "QVOpen.Weld.StructureWeldBuilder", 0x78A96D2B, object)

OWNED(Boundary)
OWNED(Panel)
OWNED(ProjectionDirection, no_subobject)
OWNED(Thickness)
OWNED(Width)
OWNED(Characteristics)
OWNED(LineColorFontWidth)
VALUE(Destination)
VALUE(NamePrefix, named("prefix"))
VALUE(DistanceTolerance)
METHOD(ProjectStraight, &KYR::WeldJA::SurfaceWeldBuilder::ProjectStraight)

DEFAULTS({"Thickness.Value", "12.2", "0.5"}, {"Width.Value", "12.2", "0.5"})
