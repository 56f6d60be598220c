// Linked geometry: faces, curves, points and bodies that a feature copies from elsewhere, often from another part, and
// that follow their source.
#pragma once
#include "host/feature/generic.h"

namespace KYR {
class LinkedGeometryParms : public FEATURE_PARMS {
    OM_BEGIN(LinkedGeometryParms, FEATURE_PARMS)
    OM_ATTRIBUTE(1, std::vector<OM::Ref<OM::Object>>, Sources, m_sources)
    OM_ATTRIBUTE(2, std::vector<OM::Ref<OM::Object>>, Results, m_results) // of the same place in the list
    OM_ATTRIBUTE(3, OM::Ref<ENTITY>, Xform, m_xform) // from the source's place to this part; null: the same part
    OM_ATTRIBUTE(4, bool, Associative, m_associative, true)
    OM_ATTRIBUTE(5, std::string, SourceFile, m_sourceFile)
    OM_END
  public:
    void SetSourceObjects(std::span<const tag_t>); // with their part's file
    int GetParents(FEATURE_RECORD&, int flag, OM::Set&) override;
    int GetRMChildren(FEATURE_RECORD&, OM::Set&) override;
    int ApplyFeature(FEATURE_RECORD&, BuildMode) override;
    bool is_extraction() override { return true; }
    bool is_extract_dumb() override { return !m_associative; }

  protected:
    Matrix4 AskMatrix() const; // from the units and the place of the source to those of this part
};
class EXTRACT_surface_parms : public LinkedGeometryParms {
    OM_BEGIN(EXTRACT_surface_parms, LinkedGeometryParms)
    OM_END
  public:
    BodyResult CreateBody(FEATURE_RECORD&, BuildMode) override; // a sheet of the source faces
};
class EXTRACT_face_parms : public EXTRACT_surface_parms {
    OM_BEGIN(EXTRACT_face_parms, EXTRACT_surface_parms)
    OM_END
  public:
    std::string GetName() override { return "LINKED_FACE"; }
};
class EXTRBDY_feature_parms : public LinkedGeometryParms {
    OM_BEGIN(EXTRBDY_feature_parms, LinkedGeometryParms)
    OM_END
  public:
    std::string GetName() override { return "EXTRACT_BODY"; }
    BodyResult CreateBody(FEATURE_RECORD&, BuildMode) override; // a copy of the source body
};
class PROM_feature_parms : public EXTRBDY_feature_parms { // a component's body, to be changed in the assembly alone
    OM_BEGIN(PROM_feature_parms, EXTRBDY_feature_parms)
    OM_END
  public:
    std::string GetName() override { return "PROMOTION"; }
};
class EXTRACT_curve_parms : public LinkedGeometryParms {
    OM_BEGIN(EXTRACT_curve_parms, LinkedGeometryParms)
    OM_END
  public:
    std::string GetName() override { return "LINKED_CURVE"; }
};
class EXTRACT_point_parms : public LinkedGeometryParms {
    OM_BEGIN(EXTRACT_point_parms, LinkedGeometryParms)
    OM_END
  public:
    std::string GetName() override { return "LINKED_POINT"; }
};
} // namespace KYR

tag_t VEXIL_ask_link_source(const FEATURE_RECORD&); // the first one; 0 when the feature is no link
tag_t VEXIL_ask_link_xform(const FEATURE_RECORD&);
struct Link {
    int code = 0; // 875033: the tag is no feature
    bool broken = false; // a source was deleted. One in a part that is merely not loaded is not broken
};
Link VEXIL_is_link_broken(tag_t feature);
tag_t VEXIL_map_source_to_link_geom(const FEATURE_RECORD&, tag_t source); // also a face of a linked body; 0: not linked
tag_t VEXIL_map_link_geom_to_source(const FEATURE_RECORD&, tag_t linked);
bool VEXIL_refers_to_broken_link(tag_t collector_or_section); // a feature behind its objects is a broken link

bool PROM_is_prom_frec(const FEATURE_RECORD&);
bool PROM_is_object_a_promotion(tag_t);
tag_t PROM_FEAT_find_base_of_prom(tag_t promoted); // 0: not a promotion
