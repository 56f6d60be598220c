// The bodies that show weld points, datums and measurements.
#include "checks.h"
#include "weld/kinds/point/faults.h"
#include <numbers>

using namespace spots;
using std::numbers::pi, std::numbers::sqrt3;
using Display = Record::Display;
using Axis = Record::Axis;

namespace {
Record shown(Display display, int kind = Kind::resistance_spot, const std::function<void(Record&)>& change = {}) {
    Record d;
    d.display_type = display;
    d.weld_type = kind;
    d.radius = 3, d.height_above = 1, d.total_height = 5, d.default_width = 0.5, d.default_height = 7;
    if (change) change(d);
    return d;
}
void turn_over(Record& d) { d.creation_direction = Record::Side::Opposite; }
auto holding(Axis first, Axis second = Axis::Invalid) {
    return [=](Record& d) {
        d.datum_major_direction = Axis::Z, d.datum_first_ref_direction = first, d.datum_second_ref_direction = second;
    };
}
} // namespace

TEST(DisplayBody, HasTheFormOfItsTypeAndKind) {
    Stack stack(3, assembly);
    const double flat_pin = 5 * 9 * (pi / 3 + sqrt3 / 2);
    const struct {
        const char* what;
        Record like;
        double volume;
        Vector3 low, high; // from the point
        double name;       // how far above it
    } cases[] = {
        {"sphere", shown(Display::SolidSphere), 36 * pi, {-3, -3, -3}, {3, 3, 3}, 3},
        {"cylinder", shown(Display::SolidCylinder), 45 * pi, {-3, -3, -4}, {3, 3, 1}, 1},
        {"turned", shown(Display::SolidCylinder, Kind::clinch, turn_over), 45 * pi, {-3, -3, -1}, {3, 3, 4}, -1},
        {"cone to the next sheet", shown(Display::SolidCone), 6 * pi, {-3, -3, -2}, {3, 3, 0}, 0},
        {"cone into the air", shown(Display::SolidCone, Kind::dollop, turn_over), 18 * pi, {-3, -3, 0}, {3, 3, 6}, 0},
        {"datum surface", shown(Display::SolidDefault, Kind::datum_surface), 36 * pi, {-3, -3, -3}, {3, 3, 3}, 3},
        {"round pin",
         shown(Display::SolidDefault, Kind::datum_pin, holding(Axis::X, Axis::Y)),
         45 * pi,
         {-3, -3, -4},
         {3, 3, 1},
         1},
        {"pin for x",
         shown(Display::SolidDefault, Kind::datum_pin, holding(Axis::X)),
         flat_pin,
         {-3, -1.5, -4},
         {3, 1.5, 1},
         1},
        {"pin for y",
         shown(Display::SolidDefault, Kind::datum_pin, holding(Axis::Y)),
         flat_pin,
         {-1.5, -3, -4},
         {1.5, 3, 1},
         1},
        {"arrow",
         shown(Display::SolidDefault, Kind::measurement_trim),
         1.75 + 4 * sqrt3 / 3,
         {-1, -1, 0},
         {1, 1, 7 + sqrt3},
         9},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        Record d = stack.record({20, 30}, c.like);
        WELDPT_create_blanked_csys(d, {});
        FEATURE_RECORD& f = Stack::make(d);
        UPDATE_do_update();
        EXPECT_TRUE(shapes::sound(solid(f)));
        EXPECT_NEAR(shapes::volume(solid(f)), c.volume, 1e-6);
        const Box3 box = BV_TOPOL_find_box(solid(f));
        EXPECT_TRUE(is_at(box.lo * 1e3 - position(f), c.low, 1e-3));
        EXPECT_TRUE(is_at(box.hi * 1e3 - position(f), c.high, 1e-3));
        EXPECT_TRUE(is_at(ES_ask_att_display_location(FREC_ask_body_eid(f)).value(), {20, 30, c.name}));
        int label = 100;
        for (const BV_ENTITY_t face : BV_BODY_ask_faces(solid(f)))
            EXPECT_EQ(FREF_ask_face_label_of_face(face), (FaceLabel{f.ask_tag(), label++}));
    }
}

TEST(DisplayBody, WithoutSizeIsRefusedAndChangesNothing) {
    Stack stack;
    const std::pair<Record, int> cases[] = {
        {shown(Display::SolidSphere, Kind::clinch, [](Record& d) { d.radius = 0; }), Fault::bad_sphere},
        {shown(Display::SolidCylinder, Kind::clinch, [](Record& d) { d.total_height = -1; }), Fault::bad_cylinder},
        {shown(Display::SolidCone, Kind::clinch, [](Record& d) { d.radius = 0; }), Fault::bad_cone},
        {shown(Display::SolidDefault, Kind::datum_pin, [](Record& d) { d.height_above = 0; }), Fault::bad_cylinder},
        {shown(Display::SolidDefault, Kind::measurement_hem, [](Record& d) { d.default_width = 0; }),
         Fault::measurement_shape_failed},
    };
    FEATURE_RECORD& f = stack.spot({20, 30}, with_sphere());
    for (const auto& [like, code] : cases) {
        Record d = stack.record({50, 30}, like);
        d.frec = &f;
        EXPECT_EQ(WELDPT_create_or_update_frec(d), code);
        UPDATE_do_update();
        expect_spot_at(f, {20, 30, 0});
        EXPECT_NEAR(shapes::volume(solid(f)), 36 * pi, 1e-6);
    }
}
