// Strands of fillet welds.
#include "host/kernel/curve.h"
#include "weld/kinds/fillet/strand.h"
#include <gtest/gtest.h>

using namespace KYR::Weld::Fillet;

static Rail line(const Point3& a, const Point3& b) {
    return Rail(CurveEvaluator(BVP_BCURVE_create_line_segment(a, b)));
}

// Over the corner of a wall that leans, the toe ends a little farther on than the root does.
TEST(Strand, SectionsComeToTheEndOfAToeThatOutrunsTheRoot) {
    const Strand s(BV_ENTITY_null, 0, line({0, 0, 0}, {0.1, 0, 0}),
                   {line({0, -0.004, 0}, {0.1, -0.004, 0}), line({0, 0, 0.004}, {0.102, 0, 0.004})}, {});
    const auto toe = [&](double share) { return s.at_share(share).toe[1].x; };
    for (const double share : {0., 0.25, 0.5, 0.75, 0.999, 1.}) EXPECT_NEAR(toe(share), 0.102 * share, 1e-9) << share;
}
