// Structures that every class file may use: points, vectors, matrices.
#pragma once
#include "host/jam/types.h"
#include "host/math/math.h"

// Pairs the automation field names of points, vectors and matrices with their C++ members; a
// matrix becomes nine fields, taken from its x, y and z in turn.
JA_STRUCT(Point3, "QVOpen.Point3d", JA_FIELD("X", x), JA_FIELD("Y", y), JA_FIELD("Z", z))
JA_STRUCT(Vector3, "QVOpen.Vector3d", JA_FIELD("X", x), JA_FIELD("Y", y), JA_FIELD("Z", z))
JA_STRUCT(Matrix3, "QVOpen.Matrix3x3", JA_FIELD("Xx", x.x), JA_FIELD("Xy", x.y), JA_FIELD("Xz", x.z),
          JA_FIELD("Yx", y.x), JA_FIELD("Yy", y.y), JA_FIELD("Yz", y.z), JA_FIELD("Zx", z.x), JA_FIELD("Zy", z.y),
          JA_FIELD("Zz", z.z))
