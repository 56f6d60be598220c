// The plane in which the commands for labels and PMI symbols lay what they make.
#pragma once
#include "host/annotation/objects.h"
#include "host/jam/types.h"

JA_NEW_ENUM(KYR::WeldJA, JA_WELD_LABEL_BUILDER_OrientationPlaneType,
            "QVOpen.Weld.WeldLabelBuilder.OrientationPlaneType", XYPlane, XZPlane, YZPlane, ModelView, LastUserDefined,
            UserDefined)
JA_NEW_ENUM(KYR::WeldJA, JA_WELD_PMI_BUILDER_OrientationPlaneType, "QVOpen.Weld.WeldPmiBuilder.OrientationPlaneType",
            XYPlane, XZPlane, YZPlane, ModelView, LastUserDefined, UserDefined)

namespace KYR::WeldJA {
using PlaneType = JA_WELD_LABEL_BUILDER_OrientationPlaneType;
// For an annotation of the part. A user-defined one, which needs the coordinate system, becomes the part's last.
Annot::Plane ChoosePlane(PlaneType, tag_t csys, tag_t part);
} // namespace KYR::WeldJA
