// Linked geometry: faces, curves, points and bodies that a feature copies from elsewhere, often from another part, and
// that follow their source.
#pragma once
#include "host/feature/bref.h"
#include <filesystem>

namespace KYR {
class LinkedGeometryParms : public FEATURE_PARMS {
    OM_BEGIN(LinkedGeometryParms, FEATURE_PARMS)
    OM_MEMBER(1, std::vector<OM::Ref<OM::Object>>, m_sources)
    OM_MEMBER(2, std::vector<OM::Made<OM::Object>>, m_results) // curves and points, of the same place in the list
    OM_ATTRIBUTE(3, OM::Ref<ENTITY>, Xform, m_xform) // assembly transform from the source's part; null: the same part
    OM_ATTRIBUTE(4, bool, Associative, m_associative, true) // false: stays as it was made
    OM_MEMBER(5, std::string, m_sourceFile)                 // relative to the folder of this part
    // The label of each source face that was copied; its place in the list, from 1, is the number of the copy's label.
    OM_MEMBER(6, std::vector<OM::Tag>, m_faceFeatures)
    OM_MEMBER(7, std::vector<int>, m_faceNumbers)
    OM_PUBLIC
    void SetSources(std::span<const tag_t>, tag_t xform = 0); // of one part; occurrences count as their prototypes
    std::vector<tag_t> AskSources() const;
    std::vector<tag_t> AskResults() const;
    std::filesystem::path AskSourceFile() const; // empty: the same part
    bool IsBroken() const;                       // a source was deleted, or the component that it came through
    bool IsLoaded() const;                       // all sources are there
    tag_t MapToResult(const FEATURE_RECORD&, tag_t source) const;
    tag_t MapToSource(tag_t linked) const;

    BodyResult CreateBody(FEATURE_RECORD&, BuildMode) override;
    int ApplyFeature(FEATURE_RECORD&, BuildMode) override;
    bool is_extraction() override { return true; }
    bool is_extract_dumb() override { return !m_associative; }

  private:
    bool Follows(BuildMode) const;
    int NumberOf(const FaceLabel&) const; // 0: not copied
    void LabelCopy(const FEATURE_RECORD&, BV_ENTITY_t face);
};
class EXTRACT_surface_parms : public LinkedGeometryParms {
    OM_BEGIN(EXTRACT_surface_parms, LinkedGeometryParms)
    OM_PUBLIC
};
class EXTRACT_face_parms : public EXTRACT_surface_parms {
    OM_BEGIN(EXTRACT_face_parms, EXTRACT_surface_parms)
    OM_ATTRIBUTE(1, bool, Browseable, m_browseable) // for those of its classes that the part navigator hides else
    OM_PUBLIC
    std::string GetName() override { return "LINKED_FACE"; }
};
class EXTRBDY_feature_parms : public LinkedGeometryParms {
    OM_BEGIN(EXTRBDY_feature_parms, LinkedGeometryParms)
    OM_PUBLIC
    std::string GetName() override { return "EXTRACT_BODY"; }
};
class PROM_feature_parms : public EXTRBDY_feature_parms { // a component's body, to be changed in the assembly alone
    OM_BEGIN(PROM_feature_parms, EXTRBDY_feature_parms)
    OM_PUBLIC
    std::string GetName() override { return "PROMOTION"; }
};
class EXTRACT_curve_parms : public LinkedGeometryParms {
    OM_BEGIN(EXTRACT_curve_parms, LinkedGeometryParms)
    OM_PUBLIC
    std::string GetName() override { return "LINKED_CURVE"; }
};
class EXTRACT_point_parms : public LinkedGeometryParms {
    OM_BEGIN(EXTRACT_point_parms, LinkedGeometryParms)
    OM_PUBLIC
    std::string GetName() override { return "LINKED_POINT"; }
};
class EXTRACT_datum_parms : public LinkedGeometryParms {
    OM_BEGIN(EXTRACT_datum_parms, LinkedGeometryParms)
    OM_PUBLIC
    std::string GetName() override;
};
class EXTRACTED_face_parms : public EXTRACT_surface_parms {
    OM_BEGIN(EXTRACTED_face_parms, EXTRACT_surface_parms)
    OM_PUBLIC
    std::string GetName() override { return "EXTRACT_FACE"; }
};
class EXTRACTED_curve_parms : public EXTRACT_curve_parms {
    OM_BEGIN(EXTRACTED_curve_parms, EXTRACT_curve_parms)
    OM_PUBLIC
    std::string GetName() override { return "EXTRACTED_CURVE"; }
};
} // namespace KYR

// Where a body was put when it was made, in metres. Of one that has turned since, edges that look alike are told apart
// by that. One that is made from linked faces takes over theirs.
std::optional<KYR::Math::Matrix4> LINK_ask_placement(BV_ENTITY_t body);
void LINK_set_placement(BV_ENTITY_t body, const KYR::Math::Matrix4&);

tag_t VEXIL_ask_link_source(const FEATURE_RECORD&); // the first one; 0 when the feature is no link
tag_t VEXIL_ask_link_xform(const FEATURE_RECORD&);
struct Link {
    int code = 0;        // 875033: the tag is no feature
    bool broken = false; // a source or its component was deleted. One in a part that is merely not loaded is not broken
};
Link VEXIL_is_link_broken(tag_t feature);
tag_t VEXIL_map_source_to_link_geom(const FEATURE_RECORD&, tag_t source); // also a face of a linked body; 0: not linked
tag_t VEXIL_map_link_geom_to_source(const FEATURE_RECORD&, tag_t linked);
bool VEXIL_lacks_file(FEATURE_RECORD&); // of a part from which it takes geometry, itself or by links
bool VEXIL_refers_to_broken_link(tag_t collector_or_section); // a feature behind its objects is a broken link

bool PROM_is_prom_frec(const FEATURE_RECORD&);
bool PROM_is_object_a_promotion(tag_t);
tag_t PROM_FEAT_find_base_of_prom(tag_t promoted);     // 0: not a promotion
bool PROM_allow_promotions();                          // as the site's customer defaults say
tag_t PROM_ask_src_occ_part_of_object(tag_t promoted); // the component of a promoted body, face or edge; else 0
