// Fillet welds between plates, by the volume of their bodies.
#include "joint.h"

using namespace joint;
using KYR::Weld::Contour;
using std::numbers::pi;

namespace {
struct Case {
    const char* name;
    Plates (*plates)();
    double leg1, leg2, volume;
    std::function<void(Record&)> change = [](Record&) {};
    double error = 1e-6; // as a share
};
std::ostream& operator<<(std::ostream& o, const Case& c) { return o << c.name; }

class FilletBody : public InPart, public testing::WithParamInterface<Case> {};

const Case cases[] = {
    {"tee", tee, 6, 6, 3600},
    {"kept_free_at_its_ends", tee, 6, 6, 3060, [](Record& r) { r.start.value = 10, r.end.value = 20; }},
    {"convex", tee, 6, 6, 4743.8437, [](Record& r) { r.contour_type = Contour::convex, r.contour.value = 1; }},
    {"concave", tee, 6, 6, 2456.1563, [](Record& r) { r.contour_type = Contour::concave, r.contour.value = 1; }},
    {"by_its_throat", tee, 5, 0, 5000, [](Record& r) { r.throat_toggle = true; }},
    {"oblique_plates", [] { return corner(120); }, 6, 4, 50 * 24 * std::sin(2 * pi / 3)},
    {"toe_on_the_border", lap, 5, 5, 2500},
    {"round_a_tube", [] { return on_plate(BV_BODY_ask_faces(tube_wall())); }, 6, 6, 2 * pi * 27 * 18, {}, 1e-4},
    {"round_a_column", column, 6, 6, 400 * 18 + pi * 72},
    {"inside_a_corner", inner_corner, 6, 6, 180 * 18 - 72},
};
INSTANTIATE_TEST_SUITE_P(Joints, FilletBody, testing::ValuesIn(cases), [](const auto& i) { return i.param.name; });

TEST_P(FilletBody, HasTheVolumeOfItsOutline) {
    const Case& c = GetParam();
    Record r = weld(c.plates(), c.leg1, c.leg2);
    if (c.change) c.change(r);
    const auto [code, body] = FILLWELD_create_fillet_weld_body(r);
    ASSERT_EQ(code, 0);
    ASSERT_EQ(BV_BODY_ask_type(body), BV_BODY_TYPE::solid);
    EXPECT_TRUE(sound(body));
    EXPECT_NEAR(volume(body), c.volume, c.error * c.volume);
}
} // namespace
