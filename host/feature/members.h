// Further plain features, of which sets for fixtures and measurements are put together. As with those of modelling.h
// all inputs lie in the feature's own part.
#pragma once
#include "host/feature/datums.h"
#include "host/feature/links.h"
#include "host/feature/modelling.h"

namespace KYR {
class DAXIS_point_dir_parms : public DATUM_parms { // follows both
    OM_BEGIN(DAXIS_point_dir_parms, DATUM_parms)
    OM_ATTRIBUTE(1, OM::Ref<POINT>, Point, m_point)
    OM_ATTRIBUTE(2, OM::Ref<DIRECTION>, Direction, m_direction)
    OM_END
  public:
    std::string GetName() override { return "DATUM_AXIS"; }
    int ApplyFeature(FEATURE_RECORD&, BuildMode) override;
};

class EXTRACTED_face_parms : public EXTRACT_surface_parms {
    OM_BEGIN(EXTRACTED_face_parms, EXTRACT_surface_parms)
    OM_END
  public:
    std::string GetName() override { return "EXTRACT_FACE"; }
};
class EXTRACTED_curve_parms : public EXTRACT_curve_parms {
    OM_BEGIN(EXTRACTED_curve_parms, EXTRACT_curve_parms)
    OM_END
  public:
    std::string GetName() override { return "EXTRACTED_CURVE"; }
};

class SEW_parms : public FEATURE_PARMS { // one new sheet; those that it is made of stay
    OM_BEGIN(SEW_parms, FEATURE_PARMS)
    OM_ATTRIBUTE(1, ObjectRefs, Sheets, m_sheets) // the target first
    OM_END
  public:
    std::string GetName() override { return "SEW"; }
    BodyResult CreateBody(FEATURE_RECORD&, BuildMode) override;
};

class INTSEC_parms : public DCRV_parms { // where planes cut faces or bodies
    OM_BEGIN(INTSEC_parms, DCRV_parms)
    OM_ATTRIBUTE(1, ObjectRefs, Planes, m_planes)
    OM_ATTRIBUTE(2, ObjectRefs, Objects, m_objects)
    OM_END
  public:
    std::string GetName() override { return "SECTION_CURVES"; }
    tag_list MakeCurves() const override;
};

class DATUM_CSYS_parms : public FEATURE_PARMS { // it goes with the feature; a smart one follows its own definition
    OM_BEGIN(DATUM_CSYS_parms, FEATURE_PARMS)
    OM_ATTRIBUTE(1, OM::Ref<CSYS>, Csys, m_csys)
    OM_END
  public:
    std::string GetName() override { return "DATUM_CSYS"; }
    bool IsWithoutBody() override { return true; }
    int GetRMChildren(FEATURE_RECORD&, OM::Set&) override;
};

class HOLE_SLOT_UDO_parms : public FEATURE_PARMS { // keeps a user-defined object that describes an opening
    OM_BEGIN(HOLE_SLOT_UDO_parms, FEATURE_PARMS)
    OM_ATTRIBUTE(1, OM::Ref<OM::Object>, Udo, m_udo)
    OM_END
  public:
    std::string GetName() override { return "HOLE_SLOT_UDO"; }
    bool IsWithoutBody() override { return true; }
    int GetRMChildren(FEATURE_RECORD&, OM::Set&) override;
};
} // namespace KYR

std::string MODL_ask_feat_type(const FEATURE_RECORD*); // of a set its name, if it has one; empty for null
tag_list INTSEC_create_curves(tag_span planes, tag_span faces_or_bodies); // in the work part

// Smart directions. Both raise when they cannot be evaluated.
tag_t DIRR_create_normal(tag_t part, tag_t face_or_plane);      // of a face in its middle
tag_t DIRR_create_cross(tag_t part, tag_t first, tag_t second); // square to two directions
