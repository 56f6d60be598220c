// A datum plane or datum axis of another part, copied into this one, that follows its source.
#pragma once
#include "host/feature/links.h"

namespace KYR {
class EXTRACT_datum_parms : public LinkedGeometryParms {
    OM_BEGIN(EXTRACT_datum_parms, LinkedGeometryParms)
    OM_END
  public:
    std::string GetName() override;

  protected:
    OM::Object* CopyObject(const OM::Object&, const Matrix4&, tag_t) const override;
};
} // namespace KYR
