// When two places or two directions count as one, and the units of lengths.
#pragma once
#include "host/part/part.h"

struct Tolerances {
    double distance; // in the units of the caller: the part's for tags, metres for kernel entities
    double angle;    // DEGREES
};

double TOLER_ask_distance_tol();                             // in units of the work part
constexpr double TOLER_ask_angular_tol() { return 0.5; }     // DEGREES; VEC3_is_parallel wants its sine
constexpr double EQ_ask_length_tolerance() { return 1e-10; } // below it a length is zero

PART_scale pxsfac(); // of the work part
inline double OPTCRV_convert_mm_to_part_units(double mm) { return pxsfac().mm(mm); }
