// Flared grooves between a plate and the rounded corner of a tube, which are alike wherever the plate lies along it.
#include "plates.h"
#include "tests/weld/kinds/fillet/steel.h"

using namespace groove;
using enum B::Types;
using joint::without;

namespace {
constexpr double radius = 10.3;

// Between the rounding and a plate that touches it where it begins, from one height above that place to another.
double section(double from, double to) {
    const auto below = [](double h) { // the rounding, a part of a quarter circle
        return (h * std::sqrt(radius * radius - h * h) + radius * radius * std::asin(h / radius)) / 2;
    };
    return radius * (to - from) - below(to) + below(from);
}

// The upper corner of the tube lies at y = 0, z = 0, and all plates go on to higher y.
Plate tube() {
    const joint::Outline outline{{-80, -120, radius}, {0, -120, radius}, {0, 0, radius}, {-80, 0, radius}};
    return imported(swept(joint::flat(outline, at(-643.5, 0, 0), Y, Z), X * 1287), {{0, -3, -3}});
}
Plate lying(double x, double length) { // on the tube
    return imported(block({x, -60, 0}, {x + length, 200, 12}), {{x + length / 2, 100, 0}});
}
Plate flush(double x, double length) { // thicker than the rounding
    return imported(block({x, 0, -12.7}, {x + length, 200, 0}), {{x + length / 2, 0, -6}});
}
Plate thin(double x, double length) {
    return imported(block({x, 0, -8.2}, {x + length, 200, 0}), {{x + length / 2, 0, -4}});
}
Plate profile(double x, double length, double web) { // its web is 6 thick, its flanges as `thin`
    const BV_ENTITY_t bar = block({x, 0, -80}, {x + length, 200, 0});
    without(bar, block({x + web + 6, -1, -71.8}, {x + length + 1, 201, -8.2}));
    if (web > 0) without(bar, block({x - 1, -1, -71.8}, {x + web, 201, -8.2}));
    return imported(bar, {{x + web + 3, 0, -20}});
}
Plate channel(double x, double length) { return profile(x, length, 0); }
Plate turned_channel(double x, double length) { return profile(x, length, length - 6); }
Plate beam(double x, double length) { return profile(x, length, length / 2 - 3); }

struct TubeCorner : toy::PartTest {};

TEST_F(TubeCorner, HoldsTheSameGrooveEverywhere) {
    const struct {
        const char* name;
        Plate (*plate)(double x, double length);
        double depth, section;
    } cases[] = {{"lying", lying, 4.1, section(0, 4.1)},
                 {"flush", flush, 7.3, section(0, 7.3)},
                 {"thin", thin, 8.2, section(2.1, 10.3)},
                 {"channel", channel, 8.2, section(2.1, 10.3)},
                 {"turned_channel", turned_channel, 8.2, section(2.1, 10.3)},
                 {"beam", beam, 8.2, section(2.1, 10.3)}};
    const std::pair<double, double> places[] = {{-643.5, 164}, {-300, 211.3}, {23.5, 45}, {100, 211.3}, {402.7, 240.8}};
    for (const auto& c : cases)
        for (const auto& [x, length] : places)
            for (const bool tube_first : {true, false}) {
                SCOPED_TRACE(testing::Message() << c.name << " " << x << " " << length << " " << tube_first);
                std::array plates{tube(), c.plate(x, length)};
                if (!tube_first) std::swap(plates[0], plates[1]);
                const FEATURE_RECORD* made = weld(plates, [&](B& b) { shape(b, FlaredBevelGroove, c.depth); }).at(0);
                EXPECT_VOLUME(volume_of(made), c.section * length);
            }
}
} // namespace
