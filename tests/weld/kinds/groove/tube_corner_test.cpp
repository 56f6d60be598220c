// Flared grooves between a plate or profile and the rounded corner of a tube: alike wherever that lies along the tube.
#include "plates.h"
#include "tests/weld/kinds/fillet/steel.h"

using namespace groove;
using enum B::Types;
using joint::without;

namespace {
constexpr double radius = 10.3, flange = 8.2, wall = 4;

struct Rounding {
    double radius;
    // Between it and a plate that touches it where it begins, from one height above that place to another.
    double section(double from, double to) const {
        const auto below = [&](double h) { // a part of a quarter circle
            h = std::min(h, radius);
            return (h * std::sqrt((radius - h) * (radius + h)) + radius * radius * std::asin(h / radius)) / 2;
        };
        return radius * (to - from) - below(to) + below(from);
    }
    // Beside a plate that is thinner than the rounding is high, the groove begins with the shortest way from its edge.
    double section_beside(double thickness, double depth) const {
        const double h = radius - thickness, gap = radius - std::sqrt(radius * radius - h * h);
        return section(h, h + depth) +
               (gap * h - radius * radius * (std::asin(h / radius) - std::atan(h / radius))) / 2;
    }
};

// The upper corner of the tube lies at y = 0, z = 0, and all that it is welded to goes on to higher y.
Plate tube(double round = radius) {
    const joint::Outline outline{{-80, -120, round}, {0, -120, round}, {0, 0, round}, {-80, 0, round}};
    return imported(swept(joint::flat(outline, at(-643.5, 0, 0), Y, Z), X * 1287), {{0, -0.29 * round, -0.29 * round}});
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
Plate hollow(double x, double width, double thickness, double round) {
    const auto box = [&](double inset, double r) {
        return bar(
            x,
            {{inset, -inset, r}, {inset, inset - 60, r}, {width - inset, inset - 60, r}, {width - inset, -inset, r}});
    };
    return imported(without(box(0, round), box(thickness, round - thickness)), {{x + thickness / 2, 0, -30}});
}
Plate hollow(double x, double length) { return hollow(x, length, wall, 6); }

// Others come to their place, and a weld leaves out what stands in its way.
void put_away(const std::array<Plate, 2>& plates) {
    for (const Plate& p : plates)
        BV_BODY_transform(PX_ask_ptag_of_ky_eid(p.body), BV_TRANSF_create(get_translation_matrix(0, 0, 5)));
}

struct TubeCorner : toy::PartTest {};

TEST_F(TubeCorner, HoldsTheSameGrooveEverywhere) {
    const Rounding corner{radius};
    const struct {
        const char* name;
        Plate (*plate)(double x, double length);
        double depth, section, shorter = 0;
    } cases[] = {{"lying", lying, 4.1, corner.section(0, 4.1)},
                 {"thick", thick, 7.3, corner.section(0, 7.3)},
                 {"thin", thin, flange, corner.section_beside(flange, flange)},
                 {"channel", channel, flange, corner.section_beside(flange, flange)},
                 {"rolled beam", rolled_beam, flange, corner.section_beside(flange, flange)},
                 {"hollow", hollow, wall, corner.section_beside(wall, wall), 12},
                 {"hollow, not through its wall", hollow, 2.6, corner.section_beside(wall, 2.6), 4.296}};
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

// Below a plate that lies on the tube stands a rib of 7.3, whose edge follows the rounding.
TEST_F(TubeCorner, HoldsNothingOfARibThatStandsInTheFlare) {
    const BV_ENTITY_t rib = block({171, -60, -90}, {178.3, 190, 0});
    without(rib, BV_ENTITY_copy(PX_ask_ptag_of_ky_eid(tube().body)));
    imported(rib, {{174, 100, -90}});
    for (const bool tube_first : {true, false}) {
        std::array plates{tube(), lying(100, 211.3)};
        if (!tube_first) std::swap(plates[0], plates[1]);
        const double expected = Rounding{radius}.section(0, 4.1) * (211.3 - 7.3);
        const Features made = weld(plates, [&](B& b) { shape(b, FlaredBevelGroove, 4.1); });
        EXPECT_NEAR(volume_of(made.at(0)), expected, 1e-3 * expected) << tube_first;
    }
}

// Two members of a frame end flush with each other. In this place the walk along the groove meets the middle of an edge
// right after it set out, which it took for the end: the weld was 3 mm³.
TEST_F(TubeCorner, HoldsTheSameGrooveInAFrameThatLiesAslant) {
    constexpr double depth = 3.3, round = 6;
    const joint::Outline rail{{-50, -100, round}, {0, -100, round}, {0, 0, round}, {-50, 0, round}};
    const auto box = [&](double inset) {
        const double low = inset - 100, far = 50 - inset, r = round - inset;
        return bar(0, {{inset, -inset, r}, {inset, low, r}, {far, low, r}, {far, -inset, r}});
    };
    const std::array plates{imported(swept(joint::flat(rail, at(0, 0, 0), Y, Z), X * 2987), {{1000, -1.74, -1.74}}),
                            imported(without(box(0), box(wall)), {{2, 0, -50}})};
    Matrix3 axes{{0.8327, -0.1065, -0.5433}, {0.2555, 0.9445, 0.2065}, {0.4912, -0.3108, 0.8137}};
    MTX3_ortho_normalize(axes);
    const Matrix4 place = MTX4_csys_to_csys({}, X, Y, Point3{0.13766, -0.0732, 0.0726}, axes.x, axes.y);
    for (const Plate& plate : plates) BV_BODY_transform(PX_ask_ptag_of_ky_eid(plate.body), BV_TRANSF_create(place));
    const double level =
                     round - wall + depth, // of the toe, above the middle of the rounding of the tube that ends there
        length = 50 - 2 * (round - std::sqrt(round * round - level * level));
    const Features made = weld(plates, [&](B& b) { shape(b, FlaredBevelGroove, depth); });
    EXPECT_NEAR(volume_of(made.at(0)), Rounding{round}.section_beside(wall, depth) * length, 0.1);
}

// Its root goes through a bolt hole, 3 to either side of its middle, and leaves a scrap between that and the end.
TEST_F(TubeCorner, HoldsAGrooveAllTheWayBeyondABoltHoleNearTheEnd) {
    for (const double hole : {8., 203.3}) {
        for (const bool tube_first : {true, false}) {
            SCOPED_TRACE(testing::Message() << hole << ", tube first: " << tube_first);
            const BV_ENTITY_t plate = block({0, -60, 0}, {211.3, 200, 12});
            without(plate, BV_BODY_create_solid_cyl(at(hole, 4 - radius, -20), Z, X, 0.005, 0.05));
            std::array plates{tube(), imported(plate, {{105, 100, 0}})};
            if (!tube_first) std::swap(plates[0], plates[1]);
            const Features made = weld(plates, [&](B& b) { shape(b, FlaredBevelGroove, 4.1); });
            const double expected = Rounding{radius}.section(0, 4.1) * (211.3 - 11);
            EXPECT_NEAR(volume_of(made.at(0)), expected, 0.01 * expected);
        }
    }
}

// A plate ends with the corner of a frame. The bottom of the groove, which the mitre cuts off before that, is the same
// all along: a hair farther up it would be longer, and far too wide.
TEST_F(TubeCorner, HoldsTheSameGrooveUpToAMitre) {
    constexpr double length = 87.3, depth = 9.3, end = 200;
    int turned = 0;
    for (const double slope : {1., 0.6, 1.7})
        for (const bool tube_first : {true, false}) {
            SCOPED_TRACE(testing::Message() << slope << ", tube first: " << tube_first);
            std::array plates{tube(),
                              imported(block({end - length, -60, 0}, {end, 0, 12}), {{end - length / 2, -30, 0}})};
            without(PX_ask_ptag_of_ky_eid(plates[0].body),
                    swept(joint::flat({{end, 0}, {end + 600, 0}, {end + 600, -90}, {end - 90 * slope, -90}},
                                      at(0, 0, 10), X, Y),
                          Z * -200));
            joint::scatter({BV_BODY_ask_faces(PX_ask_ptag_of_ky_eid(plates[0].body)),
                            BV_BODY_ask_faces(PX_ask_ptag_of_ky_eid(plates[1].body))},
                           ++turned);
            if (!tube_first) std::swap(plates[0], plates[1]);
            const double expected = Rounding{radius}.section(0, depth) * (length - radius * slope);
            const Features made = weld(plates, [&](B& b) { shape(b, FlaredBevelGroove, depth); });
            EXPECT_NEAR(volume_of(made.at(0)), expected, 1e-3 * expected);
        }
}

// A plate lies on the tube and on the one that ends beside it: both grooves fill the same hollow, up to the corner in
// which the plates meet.
TEST_F(TubeCorner, HoldsNoWeldTwice) {
    constexpr double depth = 9, covered = 70; // of 200
    const Rounding corner{radius};
    const double low = std::sqrt(radius * radius - depth * depth), // of the rounding, where each groove ends
        shared = corner.section(low, depth) - (radius - depth) * (depth - low);
    const Plate round = tube(), beside = thick(-100, 200), over = lying(30, 130);
    const Setting flare = [](B& b) { shape(b, FlaredBevelGroove, depth); };
    FEATURE_RECORD *first = weld({round, beside}, flare).at(0), *second = weld({round, over}, flare).at(0);
    const double alone = corner.section(0, depth) * 130;
    EXPECT_VOLUME(volume_of(first), corner.section(0, depth) * 200);
    EXPECT_VOLUME(volume_of(second), alone - shared * covered);

    change(first, [](B& b) { edit(b.GetPenetrationDepth(), 4); }); // ends below the other one
    EXPECT_VOLUME(volume_of(second), alone);

    FEATURE_RECORD* third = weld({round, thick(-100, 200)}, flare).at(0);
    EXPECT_LT(volume_of(third), 0.9 * corner.section(0, depth) * 200);
    for (FEATURE_RECORD* f : {first, second}) UPDATE_log_object_to_delete(f->ask_tag());
    UPDATE_do_update();
    EXPECT_VOLUME(volume_of(third), corner.section(0, depth) * 200);
}

// Square tubes that are mitred at a right angle, welded round three sides and the four roundings, or along one side and
// the rounding before or behind it. The groove begins on the second one, as far from the mitre as that is deep, which a
// face that lies flat meets farther along the tube.
TEST_F(TubeCorner, OfAMitreIsWeldedThoughATubeIsOffByHundredths) {
    const struct {
        double width, round, wall;
        Vector3 move{}, axis = X;
        double turn = 0; // in degrees
    } cases[] = {{60.3, 5.5, 3.1},
                 {60.3, 5.5, 3.1, {0, 0, 0.03}},
                 {83.7, 4, 3.3, {-0.036, -0.02, 0.053}},
                 {36.8, 6, 3.1, {0.029, 0.042, -0.015}},
                 {110.7, 9.8, 6.4, {}, {-1, -1, 1}, -0.018},
                 {65.5, 8.6, 7.2, {-0.011, 0.035, 0.014}, {0, -1, 1}, -0.012}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.width);
        const double a = c.width, r = c.round, w = c.wall, q = 0.29 * r;
        using Tops = std::vector<std::pair<double, double>>;
        const auto tube = [&](const Tops& tops, const Vector3& along, const Vector3& aside, const Vector3& off,
                              const Matrix3& turned) {
            const auto bar = [&](double in, double round) {
                const joint::Outline outline{
                    {in, in, round}, {a - in, in, round}, {a - in, a - in, round}, {in, a - in, round}};
                return swept(joint::flat(outline, Point3{} - along * (250 * mm), aside, Z), along * 500);
            };
            const BV_ENTITY_t solid = without(bar(0, r), bar(w, r - w));
            without(solid, BV_BODY_create_solid_block({}, along + aside, Z, 1, 1, 1));
            BV_BODY_transform(solid, BV_TRANSF_create(MTX4_csys_to_csys({}, X, Y, Point3{} + off * mm, turn(turned, X),
                                                                        turn(turned, Y))));
            Plate plate = imported(solid, {});
            for (const auto& [y, z] : tops)
                plate.top.push_back(
                    pxlook(GEN_BVTPAD_find_closest_face(solid, Point3{} + (aside * y + Z * z - along * 200) * mm)));
            return plate;
        };
        const double flat = (a - 2 * r) * w * w / 2,
                     rounding = 1.9101 * (r * w * w / 2 - w * w * w / 6); // 1.9101: the integral of sqrt(1 + cos^2)
        const std::pair<Tops, double> welded[] = {
            {{{0, a / 2}, {a / 2, 0}, {a / 2, a}, {q, q}, {q, a - q}, {a - q, q}, {a - q, a - q}},
             (1 + 2 * std::sqrt(2)) * flat + 4 * rounding},
            {{{a / 2, 0}, {q, q}}, std::sqrt(2) * flat + rounding},
            {{{a / 2, a}, {q, a - q}}, std::sqrt(2) * flat + rounding}};
        for (const auto& [tops, due] : welded) {
            next_part(dir);
            const std::array tubes{tube(tops, X, Y, {}, {}),
                                   tube(tops, -Y, -X, c.move, MTX3_rot_about_axis(c.axis, c.turn * degrees))};
            const Features made = weld(tubes, [&](B& b) { shape(b, BevelGroove, w, 45); });
            EXPECT_NEAR(volume_of(made.at(0)), due, 0.02 * due); // it fills the gap, too
            EXPECT_NEAR(tubes[1].lost(), due, 0.03 * due);
        }
    }
}

// Of profiles and plates as thick as the tube's wall. What is lower at one end is welded where it is thick enough.
TEST_F(TubeCorner, IsFilledToAnyDepthThatItsPartnerHas) {
    constexpr double length = 61.3, x = -300;
    using Outline = joint::Outline;
    const struct {
        const char* name;
        Outline (*end)(double t);
        double (*welded)(double t, double depth) = [](double, double) { return length; };
    } partners[] = {
        {"flat bar",
         [](double t) {
             return Outline{{0, 0}, {0, -t}, {length, -t}, {length, 0}};
         }},
        {"angle",
         [](double t) {
             return Outline{{0, 0}, {0, -70}, {t, -70}, {t, -t}, {length, -t}, {length, 0}};
         }},
        {"channel",
         [](double t) {
             return Outline{{0, 0},      {0, -70}, {length, -70}, {length, t - 70},
                            {t, t - 70}, {t, -t},  {length, -t},  {length, 0}};
         }},
        {"channel with tapered flanges",
         [](double t) {
             const double root = t + 0.08 * (length - t);
             return Outline{{0, 0},         {0, -70},   {length, -70}, {length, t - 70},
                            {t, root - 70}, {t, -root}, {length, -t},  {length, 0}};
         }},
        {"rolled channel", // its flanges are rounded at their tips
         [](double t) {
             const double root = t + 0.08 * (length - t);
             return Outline{{0, 0},
                            {0, -70},
                            {length, -70},
                            {length, t - 70, t / 3},
                            {t, root - 70, t / 2},
                            {t, -root, t / 2},
                            {length, -t, t / 3},
                            {length, 0}};
         },
         [](double t, double depth) {
             const double round = t / 3, centre = t + 0.08 * round - round * std::hypot(1, 0.08), down = depth - centre;
             return length - round + std::sqrt(round * round - down * down);
         }},
        {"sniped bar",
         [](double t) {
             return Outline{{0, 0}, {0, -t}, {40, -t}, {length, -t / 4}, {length, 0}};
         },
         [](double t, double depth) { return 40 + (length - 40) * (t - depth) / (0.75 * t); }},
    };
    const struct {
        double wall, radius, depth;
    } tubes[] = {{3, 4.5, 3}, {4, 8, 4}, {4, 9, 3.6}, {6.3, 15.75, 6.3}, {10, 20, 9}};
    bool tube_first = false;
    const auto check = [&](const Rounding& corner, const Plate& partner, double t, double depth, double bottom,
                           double welded) {
        std::array plates{tube(corner.radius), partner};
        if ((tube_first = !tube_first)) std::swap(plates[0], plates[1]);
        const double expected = corner.section_beside(bottom, depth) * welded;
        SCOPED_TRACE(testing::Message() << "wall " << t << ", radius " << corner.radius << ", depth " << depth);
        EXPECT_NO_THROW({
            const Features made = weld(plates, [&](B& b) { shape(b, FlaredBevelGroove, depth); });
            EXPECT_NEAR(volume_of(made.at(0)), expected, 2e-3 * expected);
        });
        put_away(plates);
    };
    for (const auto& [t, r, depth] : tubes) {
        for (const auto& p : partners) {
            SCOPED_TRACE(p.name);
            const double welded = p.welded(t, depth);
            check({r}, imported(bar(x, p.end(t)), {{x + t / 2, 0, -t / 2}}), t, depth, welded < length ? depth : t,
                  welded);
        }
        SCOPED_TRACE("tube of the same size");
        const double up = std::min(r, r - t + depth); // its face is as long as the tube is wide there
        check({r}, hollow(x, 60, t, r), t, depth, t, 60 - 2 * r + 2 * std::sqrt((r - up) * (r + up)));
    }
}

// The plane across the tube meets such a bar far away, too, where there is no joint any more.
TEST_F(TubeCorner, IsFilledBelowABarThatLeansAsFarAsThatLiesOnIt) {
    constexpr double width = 51.3, depth = 6.1;
    for (const double lean : {-48.7, 0., 21.4, 48.7}) {
        SCOPED_TRACE(lean);
        const double slope = std::tan(lean * degrees), over = width / std::cos(lean * degrees);
        const auto x = [&](double y) { return y * slope; };
        const joint::Outline outline{{x(-60), -60}, {x(-60) + over, -60}, {x(450) + over, 450}, {x(450), 450}};
        const std::array plates{
            tube(), imported(swept(joint::flat(outline, at(0, 0, 0), X, Y), Z * 12), {{x(400) + over / 2, 400, 0}})};
        const double expected = Rounding{radius}.section(0, depth) * (over - depth * std::abs(slope));
        const Features made = weld(plates, [](B& b) { shape(b, FlaredBevelGroove, depth); });
        EXPECT_NEAR(volume_of(made.at(0)), expected, 2e-3 * expected);
    }
}

// Such as a coupling plate, which covers one end of the tube, or a stretch of it far from where that was picked. It may
// reach over the rounding with one corner only.
TEST_F(TubeCorner, IsFilledBelowAWidePlateThatLiesAskew) {
    const struct {
        double askew, x, length, width, aside, depth;
    } cases[] = {{16, -656.5, 197, 166, 0, 6.1},          {-16, -656.5, 197, 166, 0, 6.1},
                 {16, -656.5, 197, 246, 47, 2.3},         {-16, -656.5, 197, 246, -47, 8.4},
                 {-16, 446.3, 231, 246, 47, 4},           {16, 446.3, 231, 166, -13, 6.1},
                 {-33.7, -120.4, 163.2, 310, 21, 6.1},    {33.7, 201.7, 163.2, 310, 21, 3.7},
                 {-12.7, 2.6, 158.8, 253.8, -106.2, 7.4}, {29.8, 38.6, 188.7, 202.2, 49.8, 7.2},
                 {32, 17.8, 204.1, 105.7, 28.6, 8.1},     {-17.6, 51.2, 215.7, 224.3, -106.4, 5.6}};
    bool tube_first = false;
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.askew << " degrees, at " << c.x << ", depth " << c.depth);
        const double cosine = std::cos(c.askew * degrees), sine = std::sin(c.askew * degrees);
        const double low = c.aside - c.width / 2, high = c.aside + c.width / 2;
        joint::Outline outline;
        for (const auto& [u, v] : {std::pair{0., low}, {c.length, low}, {c.length, high}, {0., high}})
            outline.push_back({c.x + u * cosine - v * sine, u * sine + v * cosine});
        double from = -643.5, to = 643.5; // where both the bottom and the toe lie below the plate
        for (const double y : {-radius, c.depth - radius}) {
            const std::array ends{c.x - y * sine / cosine, c.x + (c.length - y * sine) / cosine,
                                  c.x + (y * cosine - high) / sine, c.x + (y * cosine - low) / sine};
            from = std::max({from, ends[0], std::min(ends[2], ends[3])});
            to = std::min({to, ends[1], std::max(ends[2], ends[3])});
        }
        const Point3 centre{c.x + c.length / 2 * cosine - c.aside * sine, c.length / 2 * sine + c.aside * cosine, 0};
        std::array plates{tube(), imported(swept(joint::flat(outline, at(0, 0, 0), X, Y), Z * 12), {centre})};
        if ((tube_first = !tube_first)) std::swap(plates[0], plates[1]);
        const double expected = Rounding{radius}.section(0, c.depth) * (to - from);
        EXPECT_NO_THROW({
            const Features made = weld(plates, [&](B& b) { shape(b, FlaredBevelGroove, c.depth); });
            EXPECT_NEAR(volume_of(made.at(0)), expected, 3e-3 * expected);
        });
    }
}

// As in real models, whose members miss each other or run into each other by hundredths, and lie a little askew.
TEST_F(TubeCorner, HoldsTheSameGrooveWhereItsPartnerSitsOffByHundredths) {
    constexpr double width = 79.6;
    const struct {
        double wall, round, tube, depth;
    } sections[] = {{3.9, 7.2, 7.2, 3.1}, {3, 6, 6, 2.7}, {5, 10, 10, 4.3}, {3, 4.5, 4.5, 3}, {4, 6, 10.3, 2.6}};
    const struct {
        Vector3 axis;
        double angle;
    } turns[] = {{X, 0}, {X, 0.01}, {Y, -0.01}, {Z, -0.02}, {{1, 2, -1}, 0.013}};
    std::size_t next = 0;
    for (const auto& s : sections)
        for (const double gap : {0., 0.01, -0.01, 0.03, -0.03, 0.06, 0.15}) {
            const auto& turn = turns[next++ % std::size(turns)];
            SCOPED_TRACE(testing::Message()
                         << "wall " << s.wall << ", tube " << s.tube << ", gap " << gap << ", turned " << turn.angle
                         << " about " << turn.axis.x << ' ' << turn.axis.y << ' ' << turn.axis.z);
            const double x = next % 3 ? -97.3 : 643.5 - width - 14.8; // near the end of the tube
            std::array plates{tube(s.tube), hollow(x, width, s.wall, s.round)};
            const Matrix3 askew = MTX3_rot_about_axis(turn.axis, turn.angle * degrees);
            const Point3 middle = at(x + width / 2, 0, -30);
            BV_BODY_transform(PX_ask_ptag_of_ky_eid(plates[1].body),
                              BV_TRANSF_create(MTX4_csys_to_csys(middle, X, Y, middle + Y * (gap * mm),
                                                                 Math::turn(askew, X), Math::turn(askew, Y))));
            if (next % 2) std::swap(plates[0], plates[1]);
            const double up = std::min(s.round, s.round - s.wall + s.depth),
                         length = width - 2 * s.round + 2 * std::sqrt((s.round - up) * (s.round + up)),
                         expected = (Rounding{s.tube}.section_beside(s.wall, s.depth) + gap * s.depth) * length;
            EXPECT_NO_THROW({
                const Features made = weld(plates, [&](B& b) { shape(b, FlaredBevelGroove, s.depth); });
                EXPECT_NEAR(volume_of(made.at(0)), expected, 0.02 * expected);
            });
            put_away(plates);
        }
}

TEST_F(TubeCorner, IsRefusedWhereItsPartnerIsThinner) {
    for (const bool tube_first : {true, false}) {
        std::array plates{tube(), channel(23.5, 61.3)};
        if (!tube_first) std::swap(plates[0], plates[1]);
        const auto groove =
            prepare(plates[0].top, plates[1].top, [](B& b) { shape(b, FlaredBevelGroove, flange + 0.4); });
        EXPECT_THROW(groove->Commit(), Error::Exception);
        EXPECT_NEAR(groove->AskDeepest(), flange, 0.02);
    }
}
} // namespace
