// The surface of a face without its holes and beyond its border.
#pragma once
#include "host/kernel/entity.h"

// A new sheet with the normal of the face. Where the surface has no end it is twice as wide as the face, elsewhere it
// reaches the surface's own. One that comes back to itself is cut open on the side away from `near`, so that no seam
// runs there.
BV_ENTITY_t BV_FACE_make_surface_sheet(BV_ENTITY_t face, const Point3& near);
