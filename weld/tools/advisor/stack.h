// How the sheets lie on each other at a weld: the far side of each, the two outsides, and the sealers between them.
#pragma once
#include "weld/tools/advisor/results.h"
#include "weld/tools/advisor/scene.h"

namespace KYR::Weld::Advisor {
struct StackedSheet {
    std::size_t set;           // its place among the face sets
    Hit named;                 // the face that the weld names
    std::optional<Hit> behind; // the other side; a sheet body has none
    Vector3 Through() const { return behind ? behind->point - named.point : Vector3{}; }
    Point3 Middle() const { return named.point + Through() / 2; }
    tag_list Faces() const { return behind ? tag_list{named.face, behind->face} : tag_list{named.face}; }
};
// Those whose face is known, as they lie on each other, whatever the order in which the weld names them.
std::vector<StackedSheet> SheetsOfStack(Scene&, const CheckedWeld&);
std::vector<std::size_t> FaceSetsOf(const std::vector<StackedSheet>&,
                                    std::size_t all); // as named where one has no face
// The two sides that lie farthest apart, each with its normal away from the stack.
std::vector<Hit> WELD_ADV__ask_stack_outer_faces(Scene&, const std::vector<StackedSheet>&);

class Sealers { // the beads and fills of the displayed assembly
  public:
    explicit Sealers(Scene&);
    std::map<std::size_t, tag_t> Of(const CheckedWeld&); // by face set: the body of the first that follows it

  private:
    struct Body {
        tag_t tag;
        std::vector<PointNormal> path; // a fill has none
    };
    std::optional<std::size_t> SheetBefore(const PointNormal&, const std::vector<StackedSheet>&);
    std::optional<std::size_t> SheetBeforeBead(const Body&, const CheckedWeld&, const std::vector<StackedSheet>&);
    std::optional<std::size_t> SheetBeforeFill(const Body&, const std::vector<StackedSheet>&);

    Scene& m_scene;
    std::vector<Body> m_bodies;
};
} // namespace KYR::Weld::Advisor
