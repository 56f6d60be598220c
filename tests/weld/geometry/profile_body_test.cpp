// Beads along straight, bent and closed paths.
#include "host/geometry/objects.h"
#include "host/part/context.h"
#include "host/system/error.h"
#include "tests/shapes/shapes.h"
#include "weld/geometry/profile_body.h"
#include <algorithm>
#include <gtest/gtest.h>

using namespace KYR::Weld;

namespace {
// Creates solid beads from profiles and a path and checks their volume and soundness. square() and
// circle() make the curves for profiles and paths, and along() samples a path into the stations
// that CreatePathBody needs beside the path itself. The fixture sets a root part first, because
// the curves are created as objects of a part.
tag_list square(double a) {
    const double h = a / 2;
    const Point3 c[] = {{-h, -h, 0}, {h, -h, 0}, {h, h, 0}, {-h, h, 0}};
    tag_list sides;
    for (int i = 0; i < 4; ++i) sides.push_back(ES_create_line_in_part(0, c[i], c[(i + 1) % 4]));
    return sides;
}
tag_t circle(double radius, double angle = 2 * M_PI) { return ES_create_arc({{}, {}, radius, 0, angle}); }

// The stations are evenly spaced by length and include both ends, so n must be at least 2. The
// first takes the tangent after its point and the others the one before, so that the last station
// does not look past the end of the path.
std::vector<PathStation> along(tag_t path, int n) { // upright on the plane z = 0
    const CurveEvaluator e(path);
    std::vector<PathStation> all;
    for (int i = 0; i < n; ++i) {
        const double t = e.parameter_at(e.length() * i / (n - 1));
        all.push_back({e.at(t).point, i ? e.tangent_before(t) : e.tangent(t), {0, 0, 1}});
    }
    return all;
}

class PathBody : public testing::Test {
  protected:
    PathBody() { CONTEXT_set_root_part_quiet(PART_create("path_body.prt", 0)); }
};
} // namespace

// Square beads hold 16 * 100 = 1600. Widening from 4 to 6 gives 100 / 3 * (16 + 4 * 6 + 36) = 7600
// / 3. A round bead has 9π times the path of its centre, 50π for the quarter bend and 200π for the
// ring.
TEST_F(PathBody, HasTheVolumeOfItsProfileTimesTheWay) {
    const tag_t line = ES_create_line_in_part(0, {0, 0, 0}, {100, 0, 0});
    const tag_t bend = circle(100, M_PI / 2), ring = circle(100);
    tag_list backwards = square(6); // another start, another sense
    std::ranges::reverse(backwards);
    const struct {
        const char* name;
        PathBodyInput in;
        double volume, accuracy;
    } cases[] = {
        {"square", {PathBodyInput::loft, 0.01, false, {{square(4), {}}}, line, along(line, 5)}, 1600, 1e-3},
        {"widening",
         {PathBodyInput::loft, 0.01, false, {{square(4), 0}, {backwards, 100}}, line, along(line, 5)},
         7600 / 3.,
         1e-3},
        {"round, bent", {PathBodyInput::loft, 0.01, true, {{{circle(3)}, {}}}, bend, along(bend, 19)}, 4441.32, 0.05},
        {"ring", {PathBodyInput::loft, 0.01, false, {{{circle(3)}, {}}}, ring, along(ring, 73)}, 17765.29, 0.05},
        {"swept", {PathBodyInput::sweep, 0.01, false, {{{circle(3)}, {}}}, bend, along(bend, 19)}, 4441.32, 0.05},
        {"swept straight", {PathBodyInput::sweep, 0.01, false, {{square(4), {}}}, line, along(line, 5)}, 1600, 1e-3},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        Owned body;
        EXPECT_NO_THROW(body = CreatePathBody(c.in));
        // A case that threw has already failed, and skipping its other checks lets the next cases
        // run.
        if (!body) continue;
        EXPECT_EQ(BV_BODY_ask_type(body), BV_BODY_TYPE::solid);
        EXPECT_NEAR(shapes::volume(body), c.volume, c.accuracy);
        EXPECT_TRUE(shapes::sound(body));
    }
}

// Inside the bend the profiles would stand on top of each other: only the ends stay, and a third where it has room.
TEST_F(PathBody, TakesTightBendsInFewSteps) {
    // The profile reaches 3 to either side, so radius 3.2 puts its borders at 0.2 and 6.2. With
    // the two ends alone the bead is a flat wedge, 6 / 2 * (6.2² - 0.2²). At 4.5 a station halfway
    // makes two wedges of 45 degrees, which brings in the sine √0.5.
    const struct {
        double radius, volume;
    } cases[] = {{3.2, 3 * (6.2 * 6.2 - 0.2 * 0.2)}, {4.5, 6 * std::sqrt(0.5) * (7.5 * 7.5 - 1.5 * 1.5)}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.radius);
        const tag_t bend = circle(c.radius, M_PI / 2);
        const Owned body = CreatePathBody({PathBodyInput::loft, 0.01, false, {{square(6), {}}}, bend, along(bend, 33)});
        EXPECT_NEAR(shapes::volume(body), c.volume, 1e-3);
        EXPECT_TRUE(shapes::sound(body));
    }
}

TEST_F(PathBody, RefusesAProfileWithoutCurves) {
    const tag_t line = ES_create_line_in_part(0, {0, 0, 0}, {100, 0, 0});
    try {
        CreatePathBody({PathBodyInput::loft, 0.01, false, {{}}, line, along(line, 2)});
        // Reached only when nothing was thrown. Catching by hand, not with EXPECT_THROW, lets the
        // code be compared too.
        FAIL();
    } catch (const KYR::Error::Exception& e) { EXPECT_EQ(e.askCode(), 3630147); }
}
