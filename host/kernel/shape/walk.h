// Straight ahead on a surface.
#pragma once
#include <Adaptor3d_Surface.hxx>
#include <gp_Pnt2d.hxx>
#include <gp_Vec.hxx>
#include <gp_Vec2d.hxx>

namespace KYR::Shape {
// On from `uv` by the length of w, the shortest way; w becomes the direction of arrival, with its length.
gp_Pnt2d walk(const Adaptor3d_Surface&, const gp_Pnt2d& uv, gp_Vec& w, int steps = 16);
bool runs_straight_in_uv(const Adaptor3d_Surface&); // planes and cylinders
} // namespace KYR::Shape
