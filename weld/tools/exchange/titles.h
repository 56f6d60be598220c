// The columns that are no attributes of a weld: the export takes them from its feature, and the import puts them back.
#pragma once

namespace Title {
inline constexpr char tolerance[] = "Tol", welds_in_group[] = "Number of Welds in Group"; // of a group of weld points
inline constexpr char matrix_is_locked[] = "__PointmarkMatrixIsLocked";
inline constexpr char time_stamp[] = "__JointmarkTimeStamp", rotate_angle[] = "__JointmarkRotateAngle",
                      reverse_z[] = "__JointmarkReverseZDirection";

inline constexpr char datum_snap[] = "__DatumSnapPointToGrid", datum_project[] = "__DatumProjectAlongDirection",
                      datum_grid[] = "__DatumGridSnapTolerance", datum_plane_height[] = "__DatumPlaneHeight",
                      datum_plane_width[] = "__DatumPlaneWidth", datum_direction_length[] = "__DatumDirectionLength",
                      datum_solid_type[] = "__DatumSolidType", datum_creation_direction[] = "__DatumCreationDirection",
                      datum_radius[] = "__DatumRadius", datum_above_length[] = "__DatumAboveLength",
                      datum_total_length[] = "__DatumTotalLength", datum_create_plane[] = "__DatumCreatePlane",
                      datum_create_vector[] = "__DatumCreateDirectionVector",
                      datum_create_point[] = "__DatumCreatePointWithSolid", datum_custom_type[] = "__DatumCustomType";
} // namespace Title
