// How far welds stand off the bends and the edges of each sheet that they join. In units of the displayed part.
#pragma once
#include "weld/kinds/autopoint/interference.h"
#include "weld/kinds/autopoint/rules.h"

namespace KYR::Weld {
class Clearance {
  public:
    Clearance(const ClearanceBrowserInterference&, const PlacementRules&); // without limits of the site all is clear
    // The place, or the nearest one across the flange that keeps the limits; the place itself where none does.
    Point3 Clear(const Point3&, const Vector3& across) const;
    bool IsClear(const Point3& p) const { return LacksAt(p).empty(); }

  private:
    struct Sheet {
        tag_t body;
        tag_list faces;
        BV_list bends{}, borders{}; // the edges where its flange leads into a bend, or ends
    };
    struct Lack {
        double way;
        Vector3 off; // the edge
    };
    std::vector<Lack> LacksAt(const Point3&) const;

    const PlacementRules& m_rules;
    std::vector<Sheet> m_sheets;
};
} // namespace KYR::Weld
