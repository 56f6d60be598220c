// The signs of weld symbols, and the methods by which a weld is finished.
#pragma once
#include "host/jam/types.h"

JA_NEW_ENUM(KYR::Annot, FinishMethod, "QVOpen.Annotations.FinishMethod", None, Chipping, Grinding, Hammering, Machining,
            Rolling, Peening, Last)
JA_NEW_ENUM(KYR::Annot, Symbol, "QVOpen.Annotations.Symbol", None, ButtWithRaisedEdges, SingleFlange, SquareButt, VButt,
            VButtBroadRootFace, BevelButt, BevelButtBroadRootFace, UButt, JButt, FlareV, FlareBevel, KGroove, Fillet,
            Stake, PlugSlot, Edge, Edge2, Spot, Spot2, Seam, Seam2, SteepFlankedV, SteepFlankedBevel, Backing,
            SurfaceJoint, SolderedJoint, InclinedJoint, FoldJoint, Stud, Surfacing, Intermittent, BackingPlate,
            NotSpecified, Last)
