// Sections: picked curves, edges and points, put in order as loops.
#pragma once
#include "host/builder/sc_collector.h"
#include "host/geometry/curve.h"

namespace KYR {
class SC_loop {
  public:
    struct Curve {
        tag_t object;  // curve, edge or point; of another part as the displayed assembly shows it
        bool reversed; // the loop runs against its direction
        bool operator==(const Curve&) const = default;
    };
    const std::vector<Curve>& AskCurves() const { return m_curves; } // in running order
    bool IsClosed() const { return m_closed; }
    bool IsPoint() const { return !m_course; }
    Point3 AskPoint() const; // where it lies, as the section's part sees it
    // The loop as one curve in its running direction, in the units and the space of the section's part. Raises 670156
    // for a point.
    const CurveEvaluator& AskCourse() const;
    struct Directions {
        Vector3 start, end;
    };
    Directions AskStartAndEndDirections() const; // unit vectors along the course

  private:
    friend class SC_section;
    std::vector<Curve> m_curves;
    std::vector<SC_picked> m_picked; // of the same places
    std::optional<CurveEvaluator> m_course;
    bool m_closed = false;
};
struct SC_loops {
    std::vector<SC_loop> all, open, closed; // a point is a loop of its own, in neither of the latter two
};

// Curves hang together in whatever order they were picked. A loop starts with the first of them that was picked, when
// it is closed, and runs as that one does. An edge runs with the boundary of its first face, however its body is
// rebuilt.
class SC_section : public SC_base {
    OM_BEGIN(SC_section, SC_base)
    OM_JOURNAL_CLASS("QVOpen.Section")
    OM_MEMBER(1, double, m_chainingTolerance)
    OM_MEMBER(2, double, m_distanceTolerance)
    OM_MEMBER(3, double, m_angleTolerance)
    OM_MEMBER(4, std::vector<OM::Ref<OM::Object>>, m_against) // the loop of each runs against it, since it was reversed
    OM_PUBLIC
    SC_loops AskLoops() const;                           // none when it holds faces
    std::vector<SC_loop::Curve> AskOutputCurves() const; // loop after loop
    void ReverseLoop(std::size_t i);                     // of `all`; kept over updates
    // One section for each loop, in their order; the first is this one.
    std::vector<SC_section*> SplitByLoop();

    double AskChainingTolerance() const { return m_chainingTolerance; }
    double AskDistanceTolerance() const { return m_distanceTolerance; }
    double AskAngleTolerance() const { return m_angleTolerance; } // DEGREES
    void SetTolerances(double chaining, double distance, double angle);
};

namespace SC_sectionFactory {
SC_section* object(tag_t part); // curves chain within 0.95 of the part's distance tolerance
SC_section* object(tag_t part, double chaining, double distance, double angle);
} // namespace SC_sectionFactory
} // namespace KYR
using KYR::SC_loop;
using KYR::SC_loops;
using KYR::SC_section;

bool OCF_section_is_closed(const SC_section&);                          // one closed loop, or several
Point3 OCF_section_curve_close_to_pt(const SC_section&, const Point3&); // the nearest point of the section
