// The names that scripts use for the planes of annotations.
#pragma once
#include "host/annotation/objects.h"
#include "host/jam/types.h"

JA_ENUM(KYR::Annot::PlaneMethod, "QVOpen.Annotations.PlaneBuilder.PlaneMethodType",
        "XyPlane, XzPlane, YzPlane, ModelView, UserDefined")
