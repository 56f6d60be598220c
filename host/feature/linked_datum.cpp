// Copies datum planes and axes.
#include "host/feature/linked_datum.h"
#include "host/geometry/objects.h"
#include "host/math/unit.h"

OM_REGISTER(KYR::EXTRACT_datum_parms, 0, KYR::OM::parameters, "host", 1)

namespace KYR {
OM::Object* EXTRACT_datum_parms::CopyObject(const OM::Object& source, const Matrix4& way, tag_t part) const {
    const auto* datum = dynamic_cast<const POINT_AND_DIRECTION*>(&source);
    if (!datum) return nullptr;
    auto* copy = static_cast<POINT_AND_DIRECTION*>(OM::create(source.ask_class(), part));
    const Vector3 direction = unit(Math::apply(way, datum->GetDirection()));
    copy->SetOrigin(Math::apply(way, datum->GetOrigin()));
    copy->SetDirection(direction);
    return copy;
}
} // namespace KYR

std::string KYR::EXTRACT_datum_parms::GetName() {
    const std::vector<tag_t> made = AskResults();
    return !made.empty() && OM::find_as<DATUM_AXIS>(made[0]) ? "LINKED_DATUM_AXIS" : "LINKED_DATUM_PLANE";
}
