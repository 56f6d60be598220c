// What a user chooses for a bead, as part files and scripts number it.
#pragma once

// Numbers the choices of a bead by the order of their enumerators: SecondaryParts is 0,
// PrimaryParts 1, InSpace 2. Existing ones must keep their places, or stored numbers would come to
// mean another choice. The aliases below name the same types for the code of the bead.
enum class JA_WELD_BEAD_BUILDER_BeadLocationMethod { SecondaryParts, PrimaryParts, InSpace };
enum class JA_WELD_BEAD_BUILDER_FaceInferMethodType { TangentFaces, None };
enum class JA_WELD_BEAD_BUILDER_OutputTypes { Fixed, Associative };
enum class JA_WELD_BEAD_BUILDER_types { Ellipse, Tube, Sketch, Triangle, Rectangle };
enum class JA_WELD_BEAD_PATH_BUILDER_OffsetMethodType { InFace, Centerline };
// Default1 to Default5 are 0 to 4, the range of index that read_preset accepts; Custom is 5 and
// lies outside it.
enum class JA_WELD_BEAD_SIZE_BUILDER_Size { Default1, Default2, Default3, Default4, Default5, Custom };
enum class JA_WELD_BEAD_SIZE_BUILDER_TriangleMethodType { LegLength, ThroatThickness };
enum class JA_WELD_BEAD_SIZE_BUILDER_TriangleTypes { OneSided, TwoSided };

namespace KYR::Weld::Bead {
using Location = JA_WELD_BEAD_BUILDER_BeadLocationMethod;
using FaceInference = JA_WELD_BEAD_BUILDER_FaceInferMethodType;
using Output = JA_WELD_BEAD_BUILDER_OutputTypes;
using Shape = JA_WELD_BEAD_BUILDER_types;
using OffsetMethod = JA_WELD_BEAD_PATH_BUILDER_OffsetMethodType;
using Preset = JA_WELD_BEAD_SIZE_BUILDER_Size;
using TriangleMethod = JA_WELD_BEAD_SIZE_BUILDER_TriangleMethodType;
using TriangleType = JA_WELD_BEAD_SIZE_BUILDER_TriangleTypes;
} // namespace KYR::Weld::Bead
