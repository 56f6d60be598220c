// Where the edges of two plates lead along each other: corners for fillets, seams and flares for grooves. In metres.
#pragma once
#include "weld/kinds/needed/contacts.h"
#include "weld/kinds/needed/runs.h"

namespace KYR::Weld::Needed {
// The border of a side hangs so far over a rounding that a fillet there is no longer due, but a flared groove. A usual
// gap is closed; beyond that the face of the fillet has to meet the rounding from outside.
bool IsOverFlare(const Plate& ground, const Point3& border, const Vector3& up, const Vector3& out, const Fit&);
struct Border { // of the places where two plates touch
    std::vector<Run> corners{}, seams{}, flares{};
    Contacts contacts{};
};
Border BorderBetween(PlateSearch&, const Plates&);
} // namespace KYR::Weld::Needed
