// A part to work in, and short ways to curves and faces in it.
#pragma once
#include "host/geometry/make_curve.h"
#include "host/part/context.h"
#include "tests/folder.h"
#include "tests/host/axes.h"
#include <filesystem>
#include <gtest/gtest.h>

namespace test {
inline constexpr double pi = M_PI;

inline std::filesystem::path scratch(const std::string& name) {
    static const TemporaryFolder folder;
    return folder / name;
}
class InPart : public testing::Test {
  protected:
    explicit InPart(int units = 0) : part(PART_create(scratch("work.prt"), units)) {
        CONTEXT_set_root_part_quiet(part);
    }
    tag_t part;
};
inline tag_t line(const Point3& a, const Point3& b) { return ES_create_line_in_part(0, a, b); }
// About z, angles in degrees.
inline tag_t arc(const Point3& centre, double radius, double from, double to) {
    return ES_create_arc({{}, centre, radius, from * degrees, to * degrees});
}
inline void expect_at(const Point3& p, const Point3& where, double tol = 1e-9) {
    EXPECT_NEAR(distance(p, where), 0, tol) << "(" << p.x << " " << p.y << " " << p.z << ")";
}
} // namespace test
