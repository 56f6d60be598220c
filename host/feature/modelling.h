// Plain modelling features: curves derived from other geometry, points, sweeps and measured distances. Named feature
// sets put welds together from them. All inputs lie in the feature's own part, and lengths are in its units.
#pragma once
#include "host/feature/record.h"
#include "host/geometry/objects.h"
#include "host/om/refs.h"

namespace KYR {
using ObjectRefs = std::vector<OM::Ref<OM::Object>>;
using MadeObjects = std::vector<OM::Made<OM::Object>>;
template <class R> tag_list TagsOf(const std::vector<R>& references) { return OM::living_tags(references); }

// ---- curves and points: they keep their tags from build to build --------------------------------------------------

class DCRV_parms : public FEATURE_PARMS {
    OM_BEGIN(DCRV_parms, FEATURE_PARMS)
    OM_MEMBER(1, MadeObjects, m_curves)
    OM_PUBLIC
    bool IsWithoutBody() override { return true; }
    int ApplyFeature(FEATURE_RECORD&, BuildMode) override;

  protected:
    virtual tag_list MakeCurves() const = 0; // in the work part
};
class CRV_JOIN_feature_parms : public DCRV_parms {
    OM_BEGIN(CRV_JOIN_feature_parms, DCRV_parms)
    OM_ATTRIBUTE(1, ObjectRefs, Chain, m_chain)
    OM_PUBLIC
    std::string GetName() override { return "JOIN_CURVE"; }
    tag_list MakeCurves() const override;
};
class TRCRV_parms : public DCRV_parms { // of each curve or edge what lies between the places nearest to two points
    OM_BEGIN(TRCRV_parms, DCRV_parms)
    OM_ATTRIBUTE(1, ObjectRefs, StringToTrim, m_stringToTrim)
    OM_ATTRIBUTE(2, Point3, From, m_from)
    OM_ATTRIBUTE(3, Point3, To, m_to)
    OM_PUBLIC
    std::string GetName() override { return "TRIM_CURVE"; }
    tag_list MakeCurves() const override;
};
class ICURVES_parms : public DCRV_parms { // where two sets of faces or bodies meet
    OM_BEGIN(ICURVES_parms, DCRV_parms)
    OM_ATTRIBUTE(1, ObjectRefs, First, m_first)
    OM_ATTRIBUTE(2, ObjectRefs, Second, m_second)
    OM_PUBLIC
    std::string GetName() override { return "INTERSECTION_CURVES"; }
    tag_list MakeCurves() const override;
};
class INTSEC_parms : public DCRV_parms { // where planes cut faces or bodies
    OM_BEGIN(INTSEC_parms, DCRV_parms)
    OM_ATTRIBUTE(1, ObjectRefs, Planes, m_planes)
    OM_ATTRIBUTE(2, ObjectRefs, Objects, m_objects)
    OM_PUBLIC
    std::string GetName() override { return "SECTION_CURVES"; }
    tag_list MakeCurves() const override;
};
class CPROJ_normal_feature_parms : public DCRV_parms {
    OM_BEGIN(CPROJ_normal_feature_parms, DCRV_parms)
    OM_ATTRIBUTE(1, OM::Ref<OM::Object>, Curve, m_curve)
    OM_ATTRIBUTE(2, OM::Ref<OM::Object>, Face, m_face)
    OM_PUBLIC
    std::string GetName() override { return "CPROJ"; }
    tag_list MakeCurves() const override;
};
class OFFCRV_feature_parms : public DCRV_parms { // within the face that it lies on
    OM_BEGIN(OFFCRV_feature_parms, DCRV_parms)
    OM_ATTRIBUTE(1, OM::Ref<OM::Object>, Curve, m_curve)
    OM_ATTRIBUTE(2, OM::Ref<OM::Object>, Face, m_face)
    OM_ATTRIBUTE(3, double, Distance, m_distance)
    OM_PUBLIC
    std::string GetName() override { return "OFFSET_CURVE"; }
    tag_list MakeCurves() const override;
};

class POINT_feature_parms : public FEATURE_PARMS { // they go with it; smart ones follow their own definitions
    OM_BEGIN(POINT_feature_parms, FEATURE_PARMS)
    OM_ATTRIBUTE(1, MadeObjects, Points, m_points)
    OM_PUBLIC
    std::string GetName() override { return "POINTS"; }
    bool IsWithoutBody() override { return true; }
};

class DATUM_CSYS_parms : public FEATURE_PARMS { // it goes with the feature; a smart one follows its own definition
    OM_BEGIN(DATUM_CSYS_parms, FEATURE_PARMS)
    OM_ATTRIBUTE(1, OM::Made<CSYS>, Csys, m_csys)
    OM_PUBLIC
    std::string GetName() override { return "DATUM_CSYS"; }
    bool IsWithoutBody() override { return true; }
};

class HOLE_SLOT_UDO_parms : public FEATURE_PARMS { // keeps a user-defined object that describes an opening
    OM_BEGIN(HOLE_SLOT_UDO_parms, FEATURE_PARMS)
    OM_ATTRIBUTE(1, OM::Made<OM::Object>, Udo, m_udo)
    OM_PUBLIC
    std::string GetName() override { return "HOLE_SLOT_UDO"; }
    bool IsWithoutBody() override { return true; }
};

class GEXP_parms : public FEATURE_PARMS { // the least distance between two objects
    OM_BEGIN(GEXP_parms, FEATURE_PARMS)
    OM_ATTRIBUTE(1, OM::Ref<OM::Object>, First, m_first)
    OM_ATTRIBUTE(2, OM::Ref<OM::Object>, Second, m_second)
    OM_MEMBER(3, double, m_distance)
    OM_ATTRIBUTE(4, OM::Made<EXP_expression>, Expression, m_expression) // gives it to formulas; may be null
    OM_PUBLIC
    std::string GetName() override { return "DISTANCE_EXP"; }
    bool IsWithoutBody() override { return true; }
    int ApplyFeature(FEATURE_RECORD&, BuildMode) override;
};

// ---- bodies: closed profiles give solids, open ones sheets --------------------------------------------------------

class SWEEP_parms : public FEATURE_PARMS {
    OM_BEGIN(SWEEP_parms, FEATURE_PARMS)
    OM_ATTRIBUTE(1, ObjectRefs, Profile, m_profile)
    OM_ATTRIBUTE(2, ObjectRefs, Guide, m_guide) // an extrusion has none
    OM_PUBLIC
};
class SWEEP_extruded_parms : public SWEEP_parms {
    OM_BEGIN(SWEEP_extruded_parms, SWEEP_parms)
    OM_ATTRIBUTE(1, Vector3, Way, m_way)
    OM_PUBLIC
    std::string GetName() override { return "EXTRUDED"; }
    BodyResult CreateBody(FEATURE_RECORD&, BuildMode) override;
};
class SWEEP_swept_parms : public SWEEP_parms {
    OM_BEGIN(SWEEP_swept_parms, SWEEP_parms)
    OM_PUBLIC
    std::string GetName() override { return "SWEEP"; }
    BodyResult CreateBody(FEATURE_RECORD&, BuildMode) override;
};
// A section between several guides. It keeps its size, so the build fails unless it stays on all of them.
class FF_SWEPT_PARMS : public FEATURE_PARMS {
    OM_BEGIN(FF_SWEPT_PARMS, FEATURE_PARMS)
    OM_ATTRIBUTE(1, ObjectRefs, Section, m_section)
    OM_ATTRIBUTE(2, std::vector<ObjectRefs>, Guides, m_guides)
    OM_PUBLIC
    std::string GetName() override { return "SWEPT"; }
    BodyResult CreateBody(FEATURE_RECORD&, BuildMode) override;
};

class SEW_parms : public FEATURE_PARMS { // one new sheet; those that it is made of stay
    OM_BEGIN(SEW_parms, FEATURE_PARMS)
    OM_ATTRIBUTE(1, ObjectRefs, Sheets, m_sheets) // the target first
    OM_PUBLIC
    std::string GetName() override { return "SEW"; }
    BodyResult CreateBody(FEATURE_RECORD&, BuildMode) override;
};
class META_PARMS : public FEATURE_PARMS { // both bodies stay as they are
    OM_BEGIN(META_PARMS, FEATURE_PARMS)
    OM_ATTRIBUTE(1, OM::Ref<OM::Object>, Target, m_target)
    OM_ATTRIBUTE(2, OM::Ref<OM::Object>, Tool, m_tool)
    OM_PUBLIC
    std::string GetName() override { return "INTERSECT("; }
    BodyResult CreateBody(FEATURE_RECORD&, BuildMode) override;
};
} // namespace KYR
