// From the user's choice to a plane.
#include "weld/tools/annotation/plane.h"
#include "host/system/error.h"

namespace KYR::WeldJA {
// Looks up the stored plane, casts a fixed type, or builds one from the system and stores it. The
// cast needs PlaneType and PlaneMethod to number the fixed planes alike.
Annot::Plane ChoosePlane(PlaneType type, tag_t csys, tag_t part) {
    if (type == PlaneType::LastUserDefined) return Annot::AskLastUserPlane(part);
    if (type != PlaneType::UserDefined) return Annot::PlaneOf(static_cast<Annot::PlaneMethod>(type));
    if (!csys) ERROR_raise(Fault::wrong_argument, "A user-defined plane needs a coordinate system");
    const Annot::Plane plane = Annot::PlaneOf(csys, part);
    Annot::SetLastUserPlane(part, plane);
    return plane;
}
} // namespace KYR::WeldJA
