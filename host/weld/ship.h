// What ship design tells the welding: the axes of the ship, and marking lines, which say where a plate stands on
// another.
#pragma once
#include "host/builder/sc_collector.h"
#include "host/weld/generic.h"

namespace KYR::Ship {
namespace CoreUtils {
Matrix3 AskShipCoordinateSystemDirection(tag_t part); // the absolute axes unless others were set
void SetShipCoordinateSystemDirection(tag_t part, const Vector3& x, const Vector3& y);
} // namespace CoreUtils

class MarkingLine : public DIEDES_GENERIC_CURVE_PARMS {
    OM_BEGIN(MarkingLine, DIEDES_GENERIC_CURVE_PARMS)
    OM_ATTRIBUTE(1, OM::Ref<SC_collector>, Standing, m_standing) // faces of the plate that stands
    OM_ATTRIBUTE(2, OM::Ref<SC_collector>, Marked, m_marked)     // on these
    OM_PUBLIC
    std::string GetName() override { return "MARKING_LINE"; }
    std::string ask_name_prefix() override { return "Marking Line"; }
    bool IsWithoutBody() override { return true; }
};
FEATURE_RECORD& CreateMarkingLine(tag_span standing, tag_span marked); // in the work part
std::vector<MarkingLine*> AskMarkingLines(tag_t part);                 // but for suppressed ones
} // namespace KYR::Ship
