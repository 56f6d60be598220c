// Flared grooves between a plate or profile and the rounded corner of a tube: alike wherever that lies along the tube.
#include "plates.h"
#include "tests/weld/kinds/fillet/steel.h"

using namespace groove;
using enum B::Types;
using joint::without;

namespace {
constexpr double radius = 10.3, flange = 8.2, wall = 4;

// Between the rounding and a plate that touches it where it begins, from one height above that place to another.
double section(double from, double to) {
    const auto below = [](double h) { // the rounding, a part of a quarter circle
        return (h * std::sqrt(radius * radius - h * h) + radius * radius * std::asin(h / radius)) / 2;
    };
    return radius * (to - from) - below(to) + below(from);
}
// Beside a plate that is thinner than the rounding is high, the groove begins with the shortest way from its edge.
double section_beside(double thickness) {
    const double h = radius - thickness, gap = radius - std::sqrt(radius * radius - h * h);
    return section(h, radius) + (gap * h - radius * radius * (std::asin(h / radius) - std::atan(h / radius))) / 2;
}

// The upper corner of the tube lies at y = 0, z = 0, and all that it is welded to goes on to higher y.
Plate tube() {
    const joint::Outline outline{{-80, -120, radius}, {0, -120, radius}, {0, 0, radius}, {-80, 0, radius}};
    return imported(swept(joint::flat(outline, at(-643.5, 0, 0), Y, Z), X * 1287), {{0, -3, -3}});
}
Plate lying(double x, double length) { // on the tube
    return imported(block({x, -60, 0}, {x + length, 200, 12}), {{x + length / 2, 100, 0}});
}
Plate thick(double x, double length) {
    return imported(block({x, 0, -12.7}, {x + length, 200, 0}), {{x + length / 2, 0, -6}});
}
Plate thin(double x, double length) {
    return imported(block({x, 0, -flange}, {x + length, 200, 0}), {{x + length / 2, 0, -4}});
}
BV_ENTITY_t bar(double x, const joint::Outline& xz) { return swept(joint::flat(xz, at(x, 0, 0), X, Z), Y * 200); }
Plate channel(double x, double length) {
    const double top = -flange, low = flange - 100;
    return imported(
        bar(x, {{0, 0}, {0, -100}, {length, -100}, {length, low}, {6, low}, {6, top}, {length, top}, {length, 0}}),
        {{x + 3, 0, -50}});
}
Plate rolled_beam(double x, double length) {
    const double top = -flange, low = flange - 100, web = length / 2 - 3;
    const BV_ENTITY_t beam = bar(x, {{0, 0}, {0, -100}, {length, -100}, {length, 0}});
    without(beam, bar(x, {{-1, top}, {-1, low}, {web, low, 12}, {web, top, 12}}));
    without(beam, bar(x, {{web + 6, top, 12}, {web + 6, low, 12}, {length + 1, low}, {length + 1, top}}));
    return imported(beam, {{x + web + 3, 0, -50}});
}
Plate hollow(double x, double length) { // its outer roundings are 6
    const auto box = [&](double inset, double round) {
        return bar(x, {{inset, -inset, round},
                       {inset, inset - 60, round},
                       {length - inset, inset - 60, round},
                       {length - inset, -inset, round}});
    };
    return imported(without(box(0, 6), box(wall, 2)), {{x + 3, 0, -30}});
}

struct TubeCorner : toy::PartTest {};

TEST_F(TubeCorner, HoldsTheSameGrooveEverywhere) {
    const struct {
        const char* name;
        Plate (*plate)(double x, double length);
        double depth, section, shorter = 0;
    } cases[] = {{"lying", lying, 4.1, section(0, 4.1)},
                 {"thick", thick, 7.3, section(0, 7.3)},
                 {"thin", thin, flange, section_beside(flange)},
                 {"channel", channel, flange, section_beside(flange)},
                 {"rolled beam", rolled_beam, flange, section_beside(flange)},
                 {"hollow", hollow, wall, section_beside(wall), 12}};
    const struct {
        double x, length;
        bool turned;
    } places[] = {
        {-643.5, 164, false}, {-300, 211.3, false}, {23.5, 60, false}, {100, 211.3, true}, {402.7, 240.8, true}};
    for (const auto& c : cases)
        for (const auto& place : places)
            for (const bool tube_first : {true, false}) {
                SCOPED_TRACE(testing::Message() << c.name << " at " << place.x << ", tube first: " << tube_first);
                std::array plates{tube(), c.plate(place.x, place.length)};
                if (place.turned)
                    joint::scatter({BV_BODY_ask_faces(PX_ask_ptag_of_ky_eid(plates[0].body)),
                                    BV_BODY_ask_faces(PX_ask_ptag_of_ky_eid(plates[1].body))},
                                   7);
                if (!tube_first) std::swap(plates[0], plates[1]);
                const double expected = c.section * (place.length - c.shorter), close = c.shorter > 0 ? 2e-3 : 2e-4;
                EXPECT_NO_THROW({
                    const Features made = weld(plates, [&](B& b) { shape(b, FlaredBevelGroove, c.depth); });
                    EXPECT_NEAR(volume_of(made.at(0)), expected, close * expected);
                });
            }
}
} // namespace
