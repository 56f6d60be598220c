// Line fonts and widths as scripts and test output name them, and which colours and layers users may choose.
#pragma once
#include "host/jam/types.h"

JA_NEW_ENUM(KYR, ObjectFont, "QVOpen.DisplayableObject.ObjectFont", Solid = 1, Dashed, Phantom, Centerline, Dotted,
            LongDashed, DottedDashed, LineFont8 = 11, LineFont9, LineFont10, LineFont11)
JA_NEW_ENUM(KYR, ObjectWidth, "QVOpen.DisplayableObject.ObjectWidth", Normal, Thick, Thin, One = 5, Two, Three, Four,
            Five, Six, Seven, Eight, Nine)

void NeedColour(int); // 201 unless it is one of the palette, 1 to 216
void NeedLayer(int);  // 201 unless it is one of the user's, 1 to 256
