// The pattern builder as scripts see it.
#include "host/jam/describe.h"
#include "weld/kinds/datum/pattern/builder.h"
// Publishes the builder's settings to scripts as a class derived from the general builder. Owned
// objects and plain values are declared apart, and the table at the end gives the starting values
// as text, some of them as a pair of numbers. The prefix has to be defined before the class macro.
#define JA_PREFIX EASY_PATTERN_BUILDER
CLASS(KYR::WeldJA::EasyPatternBuilder, "QVOpen.Builder", 0x223F6066, object)

OWNED(SurfaceVectorFace)
VALUE(ReverseDirection)
OWNED(PatternPath)
VALUE(PlaneMethod)
VALUE(SpacingMethod)
VALUE(GridIncrement)
VALUE(PlaneLocation)
VALUE(NumberSurfaceVectors)
VALUE(TrimEdgeOffset)
VALUE(BackEdgeOffset)
VALUE(MaximumSpacing)
VALUE(HemMethod)
VALUE(DistanceTolerance, named("tolerance"))
VALUE(LengthAndWidth)
VALUE(Height)
VALUE(GridAngleTolerance)
VALUE(MinimumFlangeWidth)
VALUE_AS(type, Type)

DEFAULTS({"BackEdgeOffset", "2", "0.08"}, {"GridAngleTolerance", "15"}, {"GridIncrement", "25", "1.0"},
         {"Height", "25", "1.0"}, {"HemMethod", "MidPoint"}, {"LengthAndWidth", "5", "0.02"},
         {"MaximumSpacing", "20", "0.8"}, {"MinimumFlangeWidth", "6.0", "0.25"}, {"NumberSurfaceVectors", "1"},
         {"PlaneLocation", "0"}, {"PlaneMethod", "InferPlanes"}, {"SpacingMethod", "Grid"},
         {"TrimEdgeOffset", "2", "0.08"})
