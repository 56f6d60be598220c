// "QVOpen.GeometricUtilities.OnPathDimensionBuilder": a place on a path.
#include "host/builder/on_path_dim.h"
#include "host/jam/describe.h"
// Shows scripts the expression of the place to read, and its point to read and to set.
#define JA_PREFIX HOST_ON_PATH_DIMENSION
CLASS(KYR::OnPathDimBuilder, "QVOpen.TaggedObject", 0, object)
GET(Expression, &B::GetExpression)
PROPERTY(Point, &B::AskPoint, &B::SetPoint, as("QVOpen.Point"))
