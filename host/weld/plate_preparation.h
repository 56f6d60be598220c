// The least of a plate-preparation design, as the application for ship structures leaves it in a part: the plate as it
// is going to be cut, with a curve for each weld, and texts on faces and edges that tell which is which.
#pragma once
#include "host/feature/links.h"

namespace KYR::Ship {
inline constexpr char plate_preparation[] = "Plate Preparation", manufacturing_body[] = "ManufacturingBody";
inline constexpr char face_label[] = "QVSHIP/FACELABEL";    // the same on one face of each of these bodies
inline constexpr char weld_topology[] = "QVSHIP/WELDTOPOL"; // the name of the joint that a face or an edge belongs to

class PlatePreparationParms : public EXTRBDY_feature_parms {
    OM_BEGIN(PlatePreparationParms, EXTRBDY_feature_parms)
    OM_ATTRIBUTE(1, std::vector<OM::Made<OM::Object>>, Curves, m_curves)
    OM_PUBLIC
};
// A feature of that name in the part of the body, with a copy of it that follows it. It takes the curves over.
FEATURE_RECORD& CreatePlateFeature(const std::string& name, tag_t body, std::span<const tag_t> curves = {});

// Texts that follow a face or an edge through copies and files. Empty: it has none.
void SetEntityStringAttribute(tag_t face_or_edge, const char* definition, const std::string&);
std::string AskEntityStringAttribute(tag_t face_or_edge, const char* definition);
} // namespace KYR::Ship
