// What datums can be, as part files and scripts number it.
#pragma once
#include "host/jam/types.h"

namespace KYR::Weld {
enum class DatumType { pin, surface };
inline constexpr char derived_title[] = "DERIVED"; // of the mark on a datum that was made from another one
inline constexpr int between_managed_parts = 1;    // the usage of a way from a design feature to a panel
} // namespace KYR::Weld

JA_NEW_ENUM(KYR::Weld, DatumCustomType, "QVOpen.Weld.DatumCommonBuilder.CustomTypes", Default, Custom1, Custom2,
            Custom3, Custom4, Custom5, Custom6, Custom7)
JA_NEW_ENUM(KYR::Weld, DatumControlMethod, "QVOpen.Weld.DatumCommonBuilder.ControlMethodTypes", PrincipalAxis,
            UseSectionPlane)
JA_NEW_ENUM(KYR::Weld, DatumSolidType, "QVOpen.Weld.DatumCommonBuilder.SolidTypes", Sphere, Cylinder, Cone)
JA_NEW_ENUM(KYR::Weld, DatumCreationDirection, "QVOpen.Weld.DatumCommonBuilder.CreationDirectionMethods", Default,
            Opposite)
JA_NEW_ENUM(KYR::Weld, DatumSurfaceType, "QVOpen.Weld.DatumSurfaceBuilder.Types", Direct, Mirror)
