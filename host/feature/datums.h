// Datum axes and planes as features. The absolute ones lie where they are told to, and follow nothing.
#pragma once
#include "host/feature/record.h"
#include "host/geometry/objects.h"

namespace KYR {
class DATUM_parms : public FEATURE_PARMS {
    OM_BEGIN(DATUM_parms, FEATURE_PARMS)
    OM_MEMBER(1, OM::Made<POINT_AND_DIRECTION>, m_datum)
    OM_PUBLIC
    tag_t AskDatum() const { return OM_ask_object_tag(m_datum); } // 0 before the first build
    bool IsWithoutBody() override { return true; }

  protected:
    int Show(const OM::Class&, const Point3&, Vector3);
};

class DAXIS_point_dir_parms : public DATUM_parms { // follows both
    OM_BEGIN(DAXIS_point_dir_parms, DATUM_parms)
    OM_ATTRIBUTE(1, OM::Ref<POINT>, Point, m_point)
    OM_ATTRIBUTE(2, OM::Ref<DIRECTION>, Direction, m_direction)
    OM_PUBLIC
    std::string GetName() override { return "DATUM_AXIS"; }
    int ApplyFeature(FEATURE_RECORD&, BuildMode) override;
};

class ABS_DAXIS_PARMS : public DATUM_parms {
    OM_BEGIN(ABS_DAXIS_PARMS, DATUM_parms)
    OM_ATTRIBUTE(1, Point3, Start, m_start)
    OM_ATTRIBUTE(2, Point3, End, m_end)
    OM_PUBLIC
    std::string GetName() override { return "ABSOLUTE_DATUM_AXIS"; }
    std::string ask_name_prefix() override { return "Datum Axis"; }
    int ApplyFeature(FEATURE_RECORD&, BuildMode) override;
    int TransformGeometry(FEATURE_RECORD&, const Matrix4&) override;
};

class ABS_DPLANE_PARMS : public DATUM_parms {
    OM_BEGIN(ABS_DPLANE_PARMS, DATUM_parms)
    OM_ATTRIBUTE(1, Point3, Origin, m_origin)
    OM_ATTRIBUTE(2, Matrix3, Axes, m_axes)                   // z is the normal
    OM_ATTRIBUTE(3, std::vector<Point3>, Corners, m_corners) // of the rectangle that shows it
    OM_PUBLIC
    std::string GetName() override { return "ABSOLUTE_DATUM_PLANE"; }
    std::string ask_name_prefix() override { return "Datum Plane"; }
    int ApplyFeature(FEATURE_RECORD&, BuildMode) override;
    int TransformGeometry(FEATURE_RECORD&, const Matrix4&) override;
};
} // namespace KYR

inline bool DATUM_is_an_absolute_daxis(const FEATURE_RECORD* f) { return KYR::parms_of<KYR::ABS_DAXIS_PARMS>(f); }
inline bool DATUM_is_an_absolute_dplane(const FEATURE_RECORD* f) { return KYR::parms_of<KYR::ABS_DPLANE_PARMS>(f); }
tag_t DATUM_ask_object(const FEATURE_RECORD*); // the axis or plane that it makes; 0 for any other feature

// All raise what goes wrong. What rests on a datum that has moved is built again with the next update.
FEATURE_RECORD& ABS_DAXIS_create_frec(tag_t part, const Point3& start, const Point3& end);
void DAXIS_set_end_points(FEATURE_RECORD&, const Point3& start, const Point3& end);

struct DPLANE_rectangle {
    Point3 centre;
    Matrix3 axes;
    double half_width, half_height; // along x and y
};
FEATURE_RECORD& ABS_DPLANE_create_frec(tag_t part, const DPLANE_rectangle&);
void DPLANE_set_rectangle(FEATURE_RECORD&, const DPLANE_rectangle&);
