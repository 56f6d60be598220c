// The measures by which flanges are found and spot welds are spaced on them.
#pragma once
#include "host/geometry/tolerance.h"
#include <fmt/format.h>

namespace KYR::Weld {
struct PlacementRules {
    PART_scale scale{1e-3, 1e3}; // of the units that the lengths are in

    double face_gap = 0;         // faces that are no farther apart touch
    double thickness = 0;        // of the thickest sheet
    double bend_radius = 0;      // faces that are bent as tightly are no flanges
    double flange_width = 0;     // of the narrowest one that is welded
    double centreline_width = 0; // from this width on a flange is welded along both edges,
    double edge_offset = 0;      // so far from them
    double end_distance = 0;
    int least_points = 0; // on a flange; one that is too short for them gets up to three
    double least_spacing = 0, most_spacing = 0;
    double spacing_tolerance = 0; // by which the spacing may be wider before another weld is added
    double reuse_tolerance = 0;   // an old weld that is as near to its new place stays where it is

    // By which the advisor checks. No weld breaks them where the caller has left the least spacing to the site.
    struct SiteLimits {
        bool count = false, differ_by_sheets = false;
        double spacing = 0, to_bend = 0, to_border = 0, gap = 0; // the last one at most
        double to_bend_in_adhesive = 0, to_border_in_adhesive = 0;
    } site; // in units of the displayed part

    PlacementRules InUnitsOf(tag_t part) const {
        PlacementRules r = *this;
        r.scale = PART_ask_bv_scale_factors(part);
        for (double* length :
             {&r.face_gap, &r.thickness, &r.bend_radius, &r.flange_width, &r.centreline_width, &r.edge_offset,
              &r.end_distance, &r.least_spacing, &r.most_spacing, &r.spacing_tolerance, &r.reuse_tolerance})
            *length *= scale.to_kernel / r.scale.to_kernel;
        return r;
    }
    std::string Told(double length, int digits = 4) const { // "13.5 mm"
        return fmt::format("{:.{}g} {}", length, digits, scale.to_part > 500 ? "mm" : "in");
    }
    double Millimetres(double mm) const { return mm * 1e-3 * scale.to_part; }
    double Tolerance() const { return fine * scale.to_part; }
    double WidestGap() const { return most_spacing + spacing_tolerance; }
    double LeastSpacing() const { return site.count ? least_spacing : std::min(least_spacing, WidestGap() / 2); }
    double Depth(int sheets) const { return sheets * (thickness + face_gap); } // with a gap below each, at most
    double LeastToEdge() const { return 0.425 * flange_width; } // of the lap; nearer welds are taken away
    double AskBrevelBoundingBoxTol() const { return Depth(4) * scale.to_kernel; }
};
} // namespace KYR::Weld
