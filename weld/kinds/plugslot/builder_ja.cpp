// The builder of plug and slot welds as scripts see it.
#include "host/jam/describe.h"
#include "weld/kinds/plugslot/builder.h"

// Lists what scripts can reach of the builder: its picks, its settings with their defaults, and
// two of its questions. The struct for a hole is described ahead of the class, because GetHoles
// hands out a list of such holes.
JA_STRUCT(KYR::WeldJA::PlugSlotBuilder::Hole, "QVOpen.Weld.PlugSlotBuilder.Hole", JA_FIELD("Edges", edges))

#define JA_PREFIX PLUG_SLOT_BUILDER
CLASS(KYR::WeldJA::PlugSlotBuilder, "QVOpen.Features.FeatureBuilder", 0x392974C8, object)

OWNED(Face1)
OWNED(Face2)
OWNED(Edge1)
VALUE(ContourType)
OWNED(ContourHeight)
OWNED(ContourDepth)
OWNED(Characteristics)
VALUE(AssignWeldPMI)
VALUE(FieldWeld)
VALUE(SeedFace1, as("QVOpen.Face"))
VALUE(SeedFace2, as("QVOpen.Face"))
METHOD(GetHoles, &B::GetHoles, out("holes"))
METHOD(GetWeldInHole, &B::GetWeldInHole, result("weld"))

DEFAULTS({"AssignWeldPMI", "0"}, {"ContourDepth.Value", "2.54", ".1"}, {"ContourHeight.Value", "2.54", ".1"},
         {"ContourType", "None"}, {"FieldWeld", "0"})
