// Points, curves, directions, planes and coordinate systems as objects of a part. Positions are in units of their part.
#pragma once
#include "host/part/entity.h"
#include <span>

namespace KYR {
class POINT : public ENTITY {
    OM_BEGIN(POINT, ENTITY)
    OM_JOURNAL_CLASS("QVOpen.Point")
    OM_ATTRIBUTE(1, Point3, Position, m_position)
    OM_ATTRIBUTE(2, int, Marker, m_marker, 0) // the symbol that shows it
    OM_PUBLIC
    ES_type entity_type() const override { return {2, 0}; }
};

// A place and a direction. What it stands for is a matter of the class.
class POINT_AND_DIRECTION : public ENTITY {
    OM_BEGIN(POINT_AND_DIRECTION, ENTITY)
    OM_ATTRIBUTE(1, Point3, Origin, m_origin)
    OM_ATTRIBUTE(2, Vector3, Direction, m_direction, 0, 0, 1) // unit length
    OM_PUBLIC
};
class DIRECTION : public POINT_AND_DIRECTION {
    OM_BEGIN(DIRECTION, POINT_AND_DIRECTION)
    OM_JOURNAL_CLASS("QVOpen.Direction")
    OM_PUBLIC
    ES_type entity_type() const override { return {217, 0}; }
};
class PLANE : public POINT_AND_DIRECTION {
    OM_BEGIN(PLANE, POINT_AND_DIRECTION)
    OM_JOURNAL_CLASS("QVOpen.Plane")
    OM_PUBLIC
    ES_type entity_type() const override { return {46, 0}; }
};
class DATUM_PLANE : public POINT_AND_DIRECTION {
    OM_BEGIN(DATUM_PLANE, POINT_AND_DIRECTION)
    OM_JOURNAL_CLASS("QVOpen.DatumPlane")
    OM_PUBLIC
    ES_type entity_type() const override { return {197, 0}; }
};
class DATUM_AXIS : public POINT_AND_DIRECTION {
    OM_BEGIN(DATUM_AXIS, POINT_AND_DIRECTION)
    OM_JOURNAL_CLASS("QVOpen.Axis")
    OM_PUBLIC
    ES_type entity_type() const override { return {196, 0}; }
};

class CSYS : public ENTITY {
    OM_BEGIN(CSYS, ENTITY)
    OM_JOURNAL_CLASS("QVOpen.CoordinateSystem")
    OM_ATTRIBUTE(1, Point3, Origin, m_origin)
    OM_ATTRIBUTE(2, Matrix3, Axes, m_axes)
    OM_PUBLIC
    ES_type entity_type() const override { return {303, 0}; }
    std::optional<Matrix4> ask_frame() const override;
};

// A bounded curve: a line, a part of a conic, or a spline. It holds numbers only, so that undo, copies and part files
// need nothing of their own. Everything about its course is asked with CurveEvaluator.
class CURVE : public ENTITY {
  public:
    enum class Form { line, circle, ellipse, hyperbola, parabola, spline };

  private:
    OM_BEGIN(CURVE, ENTITY)
    OM_JOURNAL_CLASS("QVOpen.Curve")
    OM_MEMBER(1, Form, m_form)
    OM_MEMBER(2, std::vector<double>, m_numbers) // metres; what they mean lies with curve_form.cpp
    OM_MEMBER(3, double, m_first, 0)             // the stretch of it that counts
    OM_MEMBER(4, double, m_last, 0)
    OM_PUBLIC
    struct Shape {
        Form form{};
        std::vector<double> numbers;
        double first{}, last{};
    };
    ES_type entity_type() const override; // 3 line, 5 arc, 6 conic, 9 spline
    Shape shape() const { return {m_form, m_numbers, m_first, m_last}; }
    void set_shape(Shape);
};
} // namespace KYR

// ---- points -----------------------------------------------------------------------------------------------------
// A condemned object goes with the next update when nothing refers to it. Part 0 is the work part.

tag_t ES_create_point(const Point3&);
tag_t ES_create_point_condemned(const Point3&);
tag_t ES_create_point_in_part(tag_t part, const Point3&);
tag_t ES_create_point_in_part_condemn(tag_t part, const Point3&);
Point3 ES_ask_coordinates_of_point(tag_t); // of an occurrence: as the assembly shows it
void POINT_set_coordinates(tag_t, const Point3&);

// ---- lines and arcs ---------------------------------------------------------------------------------------------

tag_t ES_create_line_in_part(tag_t part, const Point3& from, const Point3& to); // raises when they are one point
struct ArcData {
    Matrix3 axes; // the angles run from x to y
    Point3 centre;
    double radius, start, end; // radians
};
tag_t ES_create_arc(const ArcData&);
tag_t OPTCRV_create_arc_thru_3points(const Point3&, const Point3&, const Point3&); // raises when they are in line
ArcData ES_ask_data_of_arc(tag_t);

// ---- directions, planes, axes, coordinate systems ---------------------------------------------------------------

tag_t DIRR_create_doubles(tag_t part, const Point3&, const Vector3&);
Vector3 DIRR_ask_direction(tag_t); // of a direction, plane or axis, and of an occurrence of one
Point3 DIRR_ask_point(tag_t);
tag_t ES_create_csys(const Point3& origin, const Matrix3&);
Point3 ES_ask_csys_origin(tag_t);
Matrix3 ES_ask_matrix_values_of_entity(tag_t csys);
void es4520(tag_t csys, const Point3& origin); // moves it and leaves its axes
void ES_replace_matrix_of_entity(tag_t csys, const Matrix3&);
struct PlaneData {
    Point3 origin;
    Vector3 normal;
};
PlaneData ES_ask_plane_data(tag_t); // a plane, datum plane, or flat face
struct PointAndFrame {
    Point3 point;
    Matrix3 axes; // z is the direction
};
PointAndFrame DIEDES_UTILS__get_pt_and_dir(tag_t); // of a plane, axis, direction or coordinate system
