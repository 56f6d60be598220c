// Stiffeners, profiles and bars as steel builders put them on plates: a fillet is as long as they meet.
#include "commit.h"
#include "host/feature/notes.h"
#include "host/math/unit.h"
#include "host/part/attribute.h"
#include "steel.h"

using namespace joint;

namespace {
// ---- stiffeners ---------------------------------------------------------------------------------------------------

struct Snipe {
    double along, up;
};
Outline stiffener(double length, const Snipe& s, double gap = 0) { // in the middle of the plate
    const double a = 150 - length / 2, b = 150 + length / 2;
    return {{a + s.along, gap}, {b - s.along, gap}, {b, gap + s.up}, {b, 97}, {a, 97}, {a, gap + s.up}};
}
Plates on(const Plates& p, unsigned turn) {
    scatter(p, turn);
    return p;
}
const auto extended_legs = [](double size) {
    return [=](Builder& b) { legs(size)(b), b.SetExtendEdges(Builder::EnumExtendEdges::Automatic); };
};

class FilletOnSteel : public InPart {
  protected:
    static double length(const KYR::FEATURE_RECORD& weld) {
        return std::get<double>(KYR::Attr::GetUserAttribute(weld.ask_tag(), "Segment Length")->value);
    }
    static void expect(const Plates& plates, const Setting& set, double long_, double section) {
        const KYR::FEATURE_RECORD* made = nullptr;
        ASSERT_NO_THROW(made = commit(alone(plates), set).at(0));
        const KYR::FEATURE_RECORD& weld = *made;
        EXPECT_NEAR(length(weld), long_, 1e-3 * long_);
        EXPECT_NEAR(volume(body_of(&weld)), long_ * section, 2e-3 * long_ * section);
    }
};

TEST_F(FilletOnSteel, EndsAtTheSnipesOfAStiffener) {
    unsigned turn = 0;
    for (const Snipe& snipe : {Snipe{15, 15}, {30, 30}, {29.3, 9.7}, {10, 30}, {21.5, 20.5}})
        for (const double size : {3.3, 4., 8.1}) {
            SCOPED_TRACE(testing::Message() << snipe.along << " x " << snipe.up << ", leg " << size);
            const auto side = [&](double gap) {
                return on(on_plate({face_towards(bracket(stiffener(101.7, snipe, gap)), Y)}), ++turn);
            };
            expect(side(0), legs(size), 101.7 - 2 * snipe.along, size * size / 2);
            expect(side(0), extended_legs(size), 101.7 - 2 * snipe.along, size * size / 2);
            expect(side(0.5), extended_legs(size), 101.7 - 2 * snipe.along, size * size / 2);
        }
}

// The lower edge meets the plate for 80 and then rises. A weld bridges a bad fit, as far as its leg reaches.
TEST_F(FilletOnSteel, BridgesAFootThatRisesGently) {
    for (const double gap : {0., 0.4})
        for (const auto& [rise, length] : {std::pair{0.7, 181.3}, {2.9, 181.3}, {7.7, 80.}}) {
            SCOPED_TRACE(testing::Message() << gap << " + " << rise);
            const Outline foot{{50, gap}, {130, gap}, {231.3, gap + rise}, {231.3, 60}, {50, 60}};
            expect(on(on_plate({face_towards(bracket(foot), Y)}), 8), extended_legs(5.3), length, 5.3 * 5.3 / 2);
        }
}

// Burnt by hand, or of plates that were joined: the weld runs on over the steps, as over a gap.
TEST_F(FilletOnSteel, RunsOnWhereAFootHasSteps) {
    unsigned turn = 0;
    for (const double step : {0.003, 0.021, 0.13, 0.47, 1.7}) {
        const Outline feet[] = {
            {{50, 0}, {127, 0}, {127, step}, {211.3, step}},                                     // higher from there on
            {{50, 0}, {89, 0}, {89, step}, {127, step}, {127, 0}, {211.3, 0}},                   // in the middle
            {{50, step}, {89, step}, {89, 0}, {127, 0}, {127, step}, {211.3, step}},             // but in the middle
            {{50, 0}, {89, 0}, {89, step}, {127, step}, {127, 1.3 * step}, {211.3, 1.3 * step}}, // twice
            {{50, 0.3}, {127, 0.3}, {127, 0.3 + step}, {211.3, 0.3 + step}},                     // above a gap
            {{50, 0}, {127, 0}, {127 + step, step}, {211.3, step}},                              // by a ramp
        };
        for (const Outline& foot : feet) {
            SCOPED_TRACE(testing::Message() << step << ", foot " << &foot - feet);
            Outline side = foot;
            side.insert(side.end(), {{211.3, 61}, {50, 61}});
            expect(on(on_plate({face_towards(bracket(side), Y)}), ++turn), extended_legs(4.7), 161.3, 4.7 * 4.7 / 2);
            // Of two plates that were joined there, the side has two faces.
            const BV_ENTITY_t joined = bracket(side),
                              seam = BVP_BCURVE_create_line_segment(at(127, 4, -1), at(127, 4, 62));
            BV_BODY_imprint_curves(joined, BV_list{seam}, {.tolerance = 1e-6});
            const BV_list halves = faces_where(joined, [](const Point3&, const Vector3& n) { return n.y > 0.9; });
            expect(on(on_plate(halves), turn), extended_legs(4.7), 161.3, 4.7 * 4.7 / 2);
        }
    }
}

// The toe lies on the next face then. Whoever picks one end of a plate that is divided across gets the weld there
// alone.
TEST_F(FilletOnSteel, GoesOnOverAFaceThatIsDividedBesideIt) {
    unsigned turn = 0;
    const auto divided = [](BV_ENTITY_t body, const Point3& from, const Point3& to) {
        BV_BODY_imprint_curves(body, BV_list{BVP_BCURVE_create_line_segment(from, to)}, {.tolerance = 1e-6});
        return body;
    };
    const auto nearest = [](BV_ENTITY_t body, const Point3& p) {
        return BV_range(BV_BODY_ask_faces(body), p).a.entity;
    };
    for (const double beside : {0.41, 2.03, 4.69}) {
        SCOPED_TRACE(beside);
        const auto floor = [&] {
            return divided(block(0, 300, -100, 100, -10, 0), at(-1, 4 + beside, 0), at(301, 4 + beside, 0));
        };
        const auto rib = [&] { return divided(block(50, 233, -4, 4, 0, 60), at(49, 4, beside), at(234, 4, beside)); };
        for (const BV_ENTITY_t wall : {block(50, 233, -4, 4, 0, 60), rib()})
            expect(on({{nearest(floor(), at(100, 4, 0))}, {nearest(wall, at(100, 4, 0.1))}}, ++turn), legs(4.7), 183,
                   4.7 * 4.7 / 2);
    }
    const BV_ENTITY_t across = divided(block(0, 300, -100, 100, -10, 0), at(97, -101, 0), at(97, 101, 0));
    expect(on({{nearest(across, at(60, 30, 0))}, {face_towards(block(50, 233, -4, 4, 0, 60), Y)}}, ++turn), legs(4.7),
           47, 4.7 * 4.7 / 2);

    const BV_ENTITY_t pipe = rod(107.3, 600, at(-300, 0, 0), X); // and its wall, divided 2.1 behind the rib
    const double y = 6.1, z = std::sqrt(107.3 * 107.3 - y * y);
    divided(pipe, at(-301, y, z), at(301, y, z));
    const BV_ENTITY_t fin = without(block(-80, 71.3, -4, 4, 50, 150), rod(107.3, 600, at(-300, 0, 0), X));
    EXPECT_NEAR(
        length(*commit(alone({{nearest(pipe, at(0, 5, std::sqrt(107.3 * 107.3 - 25)))}, {face_towards(fin, Y)}}),
                       legs(4.7))
                    .at(0)),
        151.3, 1e-3);
}

// Only the flat side of the post was picked. The toes, or the rail itself, reach the roundings beside that.
TEST_F(FilletOnSteel, GoesOnOverTheRoundingsOfAPost) {
    unsigned turn = 0;
    for (const auto& [wide, size] : {std::pair{30.3, 2.1}, {30.3, 5.3}, {30.3, 9.7}, {40.7, 2.9}}) {
        SCOPED_TRACE(testing::Message() << wide << " wide, leg " << size);
        const BV_ENTITY_t post = swept(flat(box(50.6, 50.6, 6.2), at(0, 0, -25.3), Y, Z), {300, 0, 0}),
                          rail = profile(box(wide, wide, 3.1));
        const auto made = commit(alone(on({{face_towards(post, Z)}, walls(rail)}, ++turn)), extended_legs(2.1));
        const double around = 4 * wide - 8 * 3.1 + 2 * pi * 3.1;
        EXPECT_NEAR(length(*made.at(0)), around, 1e-3 * around);
        EXPECT_TRUE(BV_BODY_check(body_of(made[0])).empty());
        Builder* other = KYR::WeldJA::FilletBuilderFactory::Create(nullptr, made[0]);
        legs(size)(*other);
        other->Commit();
        other->Destroy();
        EXPECT_NEAR(length(*made[0]), around, 1e-3 * around);
    }
}
// Its foot, which lay on the flat, then stops short of the rounding, and was not meant to reach for it.
TEST_F(FilletOnSteel, StaysAllRoundARailThatMovesOverARounding) {
    const BV_ENTITY_t post = swept(flat(box(50.6, 50.6, 6.2), at(0, 0, -25.3), Y, Z), {300, 0, 0}),
                      rail = profile(box(30.3, 30.3, 3.1));
    const auto made = commit(alone({{face_towards(post, Z)}, walls(rail)}), legs(2.3));
    const double around = 4 * 30.3 - 8 * 3.1 + 2 * pi * 3.1;
    for (const double aside : {3.1, 2.3, -5.4}) { // and back again
        BV_BODY_transform(rail, BV_TRANSF_create_translation({0, aside * mm, 0}));
        UPDATE_log_object_to_update(made.at(0)->ask_tag());
        EXPECT_EQ(UPDATE_do_update().code, 0);
        EXPECT_NEAR(length(*made[0]), around, 2e-3 * around) << aside;
    }
}

// Such as a gusset that touches its post at one corner only. The weld ends where the foot is a leg above the plate.
TEST_F(FilletOnSteel, EndsWhereAFootRisesOutOfReach) {
    const double length = 171.3;
    for (const double size : {3.8, 6.1})
        for (const double rise : {1.1, 3.1, 14., 27.}) {
            SCOPED_TRACE(testing::Message() << rise << ", leg " << size);
            const Outline foot{{50, 0}, {50 + length, rise}, {50 + length, 90}, {50, 90}};
            const KYR::FEATURE_RECORD& weld =
                *commit(alone(on(on_plate({face_towards(bracket(foot), Y)}), 8)), extended_legs(size)).at(0);
            const double slope = std::atan2(rise, length), reached = size / (std::sin(slope) * std::cos(slope));
            EXPECT_NEAR(FilletOnSteel::length(weld), std::min(length, reached), 0.06); // twice the tolerance
            EXPECT_NEAR(volume(body_of(&weld)), FilletOnSteel::length(weld) * size * size / 2, 0.1);

            const auto notes = weld.AskDiagnostics();
            ASSERT_EQ(notes.size(), rise < size / 2 ? 0u : 1u);
            if (rise > size) { EXPECT_NE(notes[0].text.find("apart along the rest"), std::string::npos); }
        }
}

TEST_F(FilletOnSteel, ReachesThePlateFromALeaningBraceAHairAboveIt) {
    const double size = 4, gap = 0.05, height = 60;
    for (const double angle : {30., 40., 61.7, 90., 125., 150.}) {
        SCOPED_TRACE(angle);
        const double lean = height / std::tan(angle * degrees), c = std::cos(angle * degrees);
        const Outline side{{0, gap}, {9, gap}, {9 + lean, gap + height}, {lean, gap + height}};
        const BV_ENTITY_t brace = swept(flat(side, at(50, 0, 0), Y, Z), {200, 0, 0});
        const Plates plates = on_plate({face_towards(brace, {0, -std::sqrt(1 - c * c), c})});
        expect(on(plates, 2), extended_legs(size), 200, size * size / 2 * std::sin(angle * degrees));
    }
}

TEST_F(FilletOnSteel, LiesOnThePickedSideOfAMouseHole) {
    for (const auto& [picked, from, to] : {std::tuple{80., 50., 125.3}, {240., 174.7, 250.}}) {
        const Plates plates = on_plate({face_towards(without(web(), rod(24.7, 40, at(150, -20, 0), Y)), Y)});
        const Matrix4 place = scatter(plates, 5);
        const auto set = [&](Builder& b) {
            legs(4.4)(b);
            b.CalculateSeedInformationFromPoint1(apply(place, at(picked, 20, 0)) * (1 / mm));
        };
        expect(plates, set, to - from, 4.4 * 4.4 / 2);
        // The plates meet on the other side, too.
        const std::vector<FEATURE_RECORD*> made{commit(alone(plates), set).at(0)};
        const std::vector<FREC_diagnostic> notes = FREC_ask_notes(made)[made[0]->ask_tag()];
        EXPECT_EQ(std::ranges::count(notes, Fault::several_root_lines, &FREC_diagnostic::code), 1);
    }
}

// A brace leans on a rail as wide as itself, and is cut along the flat of that. Beside it, its corners have to be
// extended_legs to those of the rail; both sides lie flush there. What fits into one corner fits into the one across
// from it.
TEST_F(FilletOnSteel, LiesAlikeInBothCornersOfABraceThatLeansOnARailOfItsWidth) {
    const double width = 40, radius = 4.5;
    unsigned turn = 0;
    for (const double lean : {45., 45., 45., 52.3})
        for (const double size : {3., 2.3}) {
            SCOPED_TRACE(testing::Message() << lean << " degrees, leg " << size << ", place " << turn);
            const Vector3 along{std::cos(lean * degrees), 0, std::sin(lean * degrees)}, up{-along.z, 0, along.x};
            const Outline section = box(width, width, radius);
            const auto corner = [&](double side) {
                const auto in_corner = [&](const Vector3& n, double z) { return n.y * side > 0.1 && n.z * z > 0.1; };
                const BV_ENTITY_t rail = swept(flat(section, at(0, 0, -width / 2), Y, Z), {400, 0, 0}),
                                  brace = without(swept(flat(section, at(150, 0, 0) - along * 0.1, Y, up), along * 300),
                                                  BV_BODY_create_solid_block(at(150, 0, -200), Z, X, 0.9, 0.2, 0.2));
                const auto pick = [&](BV_ENTITY_t body) {
                    return faces_where(body, [&](const Point3&, const Vector3& n) { return in_corner(n, 1); });
                };
                return on({pick(brace), pick(rail)}, turn);
            };
            double lengths[2];
            for (const int side : {0, 1}) {
                const KYR::FEATURE_RECORD& weld = *commit(alone(corner(side ? -1 : 1)), extended_legs(size)).at(0);
                lengths[side] = length(weld);
                for (const auto& note : weld.AskDiagnostics())
                    EXPECT_EQ(note.text.find("also meet"), std::string::npos) << note.text; // there is no other place
            }
            EXPECT_GT(lengths[0], radius);
            EXPECT_NEAR(lengths[1], lengths[0], 0.05);
            ++turn;
        }
}

// A clip on a pipe, at any angle to its axis. The root is a piece of an ellipse; square ends leave a little of it bare.
TEST_F(FilletOnSteel, LiesOnBothSidesOfAPlateThatStandsAslantOnAPipe) {
    const double r = 107.3, half = 83.7, thick = 9.1;
    for (const double turn : {0., 8.3, 33., 45., 71.7, 88., 90.}) {
        SCOPED_TRACE(turn);
        const double c = std::cos(turn * degrees), s = std::sin(turn * degrees);
        const BV_ENTITY_t clip =
            without(BV_BODY_create_solid_block(at(0, 0, 50), Z, {c, s, 0}, 2 * half * mm, thick * mm, 0.15),
                    rod(r, 600, at(-300, 0, 0), X));
        double lengths[2], whole = 0;
        for (int i = 0; i < 1000; ++i) { // along the side in steps
            const double along = half * (i - 499.5) / 500, y = along * s + thick / 2 * c;
            whole += half / 500 * std::hypot(1., y * s / std::sqrt(r * r - y * y));
        }
        for (const int side : {0, 1}) {
            const Vector3 out = Vector3{-s, c, 0} * (side ? -1. : 1.);
            const auto welded = [&](const Vector3& seam) { // of the pipe: beside the clip or below it
                const BV_ENTITY_t pipe = BV_BODY_create_solid_cyl(at(-300, 0, 0), X, seam, r * mm, 0.6);
                return length(*commit(alone({round_faces(pipe, r), {face_towards(clip, out)}}), legs(4.7)).at(0));
            };
            lengths[side] = welded(Y);
            EXPECT_NEAR(welded(Z), lengths[side], 0.01);
        }
        EXPECT_NEAR(lengths[0], lengths[1], 1e-3);
        EXPECT_LE(lengths[0], whole + 1e-3);
        const double y = half * s + thick / 2, slope = y * s / std::sqrt(r * r - y * y);
        EXPECT_GT(lengths[0], whole - 2 * 4.7 * slope - 0.5); // there a toe would lie beyond the end of the clip
    }
}

// A web stands along a pipe that lies aslant in space, and ends before it does.
TEST_F(FilletOnSteel, EndsWithAWebThatIsCutToAPipe) {
    const Vector3 along = KYR::Math::unit({0.7507, 0.2691, -0.6033}),
                  aside = KYR::Math::unit({-0.6604, 0.3286, -0.6752}), up = cross(along, aside);
    const auto pipe = [&] { return rod(92.27, 483, {}, along); };
    for (const Vector3& out : {aside, -aside}) {
        const BV_ENTITY_t web =
            without(BV_BODY_create_solid_block(Point3{} + along * 0.24, up, along, 0.169, 0.0097, 0.166), pipe());
        const Plates joint = alone({round_faces(pipe(), 92.27), {face_towards(web, out)}});
        EXPECT_NEAR(length(*commit(joint, legs(3.21)).at(0)), 169, 1e-6);
    }
}

// A lug on the back of a pipe elbow, or in its belly, at any angle to the bend: points of its root follow from the
// radii.
TEST_F(FilletOnSteel, LiesOnBothSidesOfALugOnAPipeElbow) {
    const double r = 61.3, bend = 302.9, half = 39.7, thick = 9.7;
    const auto elbow = [&] { // about y, with its back on z = r and its belly on z = -r
        const BV_interval quarter{0, pi / 2};
        const Vector3 out{-std::sqrt(0.5), 0, std::sqrt(0.5)}, along{std::sqrt(0.5), 0, std::sqrt(0.5)};
        const BV_ENTITY_t arc = BV_CIRCLE_create(at(0, 0, -bend), Y, out, bend * mm),
                          path = BV_CURVE_make_wire_body_2(arc, {&quarter, 1}, 1e-7),
                          section = BV_CIRCLE_create(at(0, 0, -bend) + out * (bend * mm), along, Y, r * mm);
        return BV_BODY_make_swept_body(FlatSheet(BV_list{section}), path).body;
    };
    for (const double turn : {0., 4.1, 13., 29.7, 45., 77.3, 90.})
        for (const bool on_back : {true, false}) {
            SCOPED_TRACE(testing::Message() << turn << (on_back ? ", back" : ", belly"));
            const double c = std::cos(turn * degrees), s = std::sin(turn * degrees);
            const auto root = [&](double along) {
                const double x = along * c - thick / 2 * s, y = along * s + thick / 2 * c,
                             away = bend + (on_back ? 1 : -1) * std::sqrt(r * r - y * y);
                return Point3{x, y, std::sqrt(away * away - x * x)};
            };
            double whole = 0;
            for (int i = 0; i < 1000; ++i)
                whole += distance(root(half * (i - 500) / 500.), root(half * (i - 499) / 500.));
            const BV_ENTITY_t lug = without(
                BV_BODY_create_solid_block(at(0, 0, on_back ? 30 : -130), Z, {c, s, 0}, 2 * half * mm, thick * mm, 0.1),
                elbow());
            BV_list pipe = BV_BODY_ask_faces(elbow());
            std::erase_if(pipe, BVP_FACE_is_planar);
            for (const double side : {1., -1.}) {
                const double long_ =
                    length(*commit(alone({pipe, {face_towards(lug, Vector3{-s, c, 0} * side)}}), legs(4.7)).at(0));
                EXPECT_LE(long_, whole + 0.01);
                EXPECT_GT(long_, whole - 2 * 4.7); // square ends leave a little of it bare
            }
        }
}

// ---- bars and webs near the border of a plate ---------------------------------------------------------------------

TEST_F(FilletOnSteel, LiesBesideAWebOnANarrowEdge) {
    const struct {
        double length, width, from, web, behind;
    } strips[] = {{246.535, 9.369, 106.504, 61.33, 3.3166},
                  {250, 8, 100, 50, 2},
                  {200, 6, 70, 60, 2},
                  {2000, 40, 982, 36, 18},
                  {200, 9.4, 60, 20, 3.3},
                  {200, 9.4, 60, 120, 3.5}};
    unsigned turn = 0;
    for (const auto& s : strips)
        for (const Vector3& first : {X, Y, -X, -Y})
            for (const bool mirrored : {false, true}) {
                SCOPED_TRACE(testing::Message() << s.width << " wide, web " << s.web << ", " << ++turn);
                const double face = mirrored ? s.width - s.behind : s.behind;
                const BV_ENTITY_t strip = block(0, s.length, 0, s.width, -30, 0, first),
                                  web = block(s.from, s.from + s.web, mirrored ? face : 0, mirrored ? s.width : face, 0,
                                              40);
                const Plates plates{{face_towards(strip, Z)}, {face_towards(web, mirrored ? -Y : Y)}};
                expect(on(plates, turn), legs(3), s.web, 4.5);
            }
}

TEST_F(FilletOnSteel, LiesBesideABarWherePlateEndsRightBehindIt) {
    const double size = 3, r = 9, x = -15.4713, axis = -7.7357;
    const double root = 9 - std::sqrt(r * r - (x - axis) * (x - axis)), start = std::atan2(root - 9, x - axis);
    const double turn = size / r, u = axis + r * std::cos(start + turn), w = 9 + r * std::sin(start + turn);
    const double section = size * (u - x) / 2 - r * r / 2 * (turn - std::sin(turn));
    EXPECT_GT(w, 0);
    for (const double top : {4.41, 4.45, 4.6, 4.8, 5., 7.}) {
        SCOPED_TRACE(top);
        const Plates plates{{face_towards(block(x - 90, x, 0, 40.5, -20, top), X)},
                            round_faces(rod(r, 40.5, at(axis, 0, 9), Y), r)};
        expect(on(plates, 3), legs(size), 40.5, section);
    }
}

// ---- bent and narrowing plates ------------------------------------------------------------------------------------

TEST_F(FilletOnSteel, FollowsAPlateRoundASharpBend) {
    const double size = 6;
    for (const double angle : {20., 40., 45., 60., 90., -20., -40.})
        for (const double flat : {2., 2.05, 2.12, 2.2, 3.13, 3.37}) {
            SCOPED_TRACE(testing::Message() << angle << " degrees after " << flat);
            const double rest = size - flat, u = flat + rest * std::cos(angle * degrees),
                         w = rest * std::sin(angle * degrees);
            const auto beyond = [&](double far) {
                return at(0, flat + far * std::cos(angle * degrees), far * std::sin(angle * degrees));
            };
            const BV_ENTITY_t floor = swept(wire({at(0, -50, 0), at(0, flat, 0), beyond(80)}), {200, 0, 0});
            if (BVP_FACE_GetMidFaceNormal(BV_BODY_ask_faces(floor)[0]).normal.z < 0) BV_BODY_reverse_orientation(floor);
            const Plates plates{BV_BODY_ask_faces(floor), {face_towards(block(0, 200, -8, 0, 0, 60), Y)}};
            expect(on(plates, 9), legs(size), 200, (flat * w + u * size) / 2); // corners 0, bend, toe, toe
        }
}

// The border of the floor comes nearer to a web of 100: there is room along a part of it.
TEST_F(FilletOnSteel, LiesWhereThereIsRoom) {
    const double size = 5;
    const auto weld = [&](const Outline& floor, double room) {
        const BV_ENTITY_t plate = swept(flat(floor, {}, X, Y), {0, 0, -10});
        const Plates plates{{face_towards(plate, Z)}, {face_towards(block(0, 100, -8, 0, 0, 60), Y)}};
        expect(on(plates, 4), legs(size), room, size * size / 2);
    };
    for (const double room : {11.3, 24.9, 25.2, 45., 71.7}) {
        SCOPED_TRACE(room);
        weld({{-10, -20}, {110, -20}, {110, 3}, {room, 3}, {room, 12}, {-10, 12}}, room);
        const double a = 50 - room / 2 + 2.5, b = a + room; // in the middle
        weld({{-10, -20}, {110, -20}, {110, 3}, {b, 3}, {b, 12}, {a, 12}, {a, 3}, {-10, 3}}, room);
    }
}

// A column of 60 x 47 beside the border of its plate: the weld goes round the other three sides.
TEST_F(FilletOnSteel, LeavesOutTheSideOfAColumnWithoutRoom) {
    const double length = 60 + 47 + 60, corners = 2 * pi * std::pow(5, 3) / 12;
    for (const double ledge : {0.4, 2.3, 4.6}) {
        SCOPED_TRACE(ledge);
        const Plates plates = on_plate(walls(block(ledge, ledge + 60, -20, 27, 0, 60)));
        expect(on(plates, 3), legs(5), length, 12.5 + corners / length);
    }
}

// Deburred edges make no difference to the weld, however far the bar leans, and over which of its edges.
TEST_F(FilletOnSteel, GoesRoundALeaningBarWithHardlyRoundedEdges) {
    const struct {
        double lean, turn, size = 5.6;
    } cases[] = {{2.7, 0}, {2.7, 0, 8.3}, {10, 0}, {31.3, 0}, {45, 0}, {10, 37}, {38, 52.3}, {51.7, 45}};
    for (const auto& [lean, turn, size] : cases) {
        const Vector3 up{120 * std::tan(lean * degrees), 0, 120},
            across{std::cos(lean * degrees), 0, -std::sin(lean * degrees)};
        const double c = std::cos(turn * degrees), s = std::sin(turn * degrees);
        const auto bar = [&](double radius) {
            const BV_ENTITY_t body = swept(
                flat(box(60, 51.3, radius), at(150, 0, 0) - up * (0.5 * mm), across * c + Y * s, Y * c - across * s),
                up * 1.5);
            without(body, BV_BODY_create_solid_block(at(150, 0, -200), Z, X, 1, 1, 0.2));
            return on_plate(walls(body));
        };
        const auto made = [&](double radius) { return volume(body_of(commit(alone(bar(radius)), legs(size)).at(0))); };
        const double sharp = made(0);
        for (const double radius : {0.05, 0.3, 0.5})
            EXPECT_NEAR(made(radius), sharp, 0.02 * sharp) << lean << " " << turn << " " << size << " " << radius;
    }
}

// As castings and deburred blocks have them. The legs count from where the sides would meet the plate if the edges
// below were sharp. The weld goes round the upright ones as they are.
TEST_F(FilletOnSteel, GoesRoundBlocksWhoseEdgesAreAllBroken) {
    constexpr double x = 47.3, y = 33.1, z = 41.7;
    const auto bare = [] { return block(100, 100 + x, -10, -10 + y, 0, z); };
    const auto chamfered = [&](double by) {
        const BV_ENTITY_t body = bare();
        const Point3 middle = at(100 + x / 2, -10 + y / 2, z / 2);
        const auto cut = [&](const Vector3& way) { // what lies beyond the strip or the triangle that looks that way
            const Vector3 corner{way.x * x / 2, way.y * y / 2, way.z * z / 2};
            const double sides = std::abs(way.x) + std::abs(way.y) + std::abs(way.z), size = std::sqrt(sides),
                         deep = (sides - 1) * by / size;
            const Vector3 aside = way.x != 0 && way.y != 0 ? Vector3{way.y, -way.x, 0} : way.x != 0 ? Y : X;
            without(body, BV_BODY_create_solid_block(middle + (corner - way * (deep / size)) * mm, way * (1 / size),
                                                     aside, 0.2, 0.2, 0.05));
        };
        for (const double a : {-1, 0, 1})
            for (const double b : {-1, 0, 1})
                for (const double c : {-1, 0, 1})
                    if (std::abs(a) + std::abs(b) + std::abs(c) > 1) cut({a, b, c});
        return body;
    };
    const auto rounded = [&](double by) {
        const BV_ENTITY_t body = bare();
        BV_BODY_fix_blends(BV_BODY_ask_edges(body), by * mm);
        return body;
    };
    const auto sides = [](BV_ENTITY_t body) { // all but the foot and what lies above
        return faces_where(body, [](const Point3& p, const Vector3& n) { return n.z > -0.999 && p.z < 0.9 * z; });
    };
    for (const double leg : {3.1, 6.3})
        for (const double by : {0.13, 0.3, 0.79, 1.03}) {
            SCOPED_TRACE(testing::Message() << "broken by " << by << ", leg " << leg);
            const double sharp = 2 * (x + y) - 8 * by, corners = pi * leg * leg * leg / 3;
            const double chamfer = leg * leg / 2 * (sharp + 4 * std::sqrt(2) * by) + corners,
                         rounding = leg * leg / 2 * (sharp + 2 * pi * by) + corners;
            EXPECT_NEAR(volume(body_of(commit(alone(on_plate(sides(chamfered(by)))), legs(leg)).at(0))), chamfer,
                        1e-4 * chamfer);
            EXPECT_NEAR(volume(body_of(commit(alone(on_plate(sides(rounded(by)))), legs(leg)).at(0))), rounding,
                        1e-4 * rounding);
        }
}

TEST_F(FilletOnSteel, MeasuresLegsFromTheSidesOfAWebWithBrokenEdgesBelow) {
    for (const double leg : {2.1, 3.1, 6.3})
        for (const double by : {0.3, 0.79, 1.03}) {
            SCOPED_TRACE(testing::Message() << "chamfered by " << by << ", leg " << leg);
            const BV_ENTITY_t web = bracket({{60, 0}, {221.3, 0}, {221.3, 57}, {60, 57}});
            for (const double side : {-1, 1})
                without(web,
                        BV_BODY_create_solid_block(at(140, side * (4 - by / 2), by / 2),
                                                   {0, side * std::sqrt(0.5), -std::sqrt(0.5)}, X, 0.3, 0.02, 0.01));
            const BV_list side = faces_where(web, [](const Point3&, const Vector3& n) { return n.y > 0.1; });
            ASSERT_EQ(side.size(), 2);
            const double wanted = leg * leg / 2 * 161.3;
            EXPECT_NEAR(volume(body_of(commit(alone(on_plate(side)), legs(leg)).at(0))), wanted, 1e-4 * wanted);
        }
}

// Turned chamfers take more off the corners of a nut than off its sides, or only the corners. The ring that is left
// below it lies between two of them when its thread has one, too.
TEST_F(FilletOnSteel, GoesRoundChamferedNutsAsIfTheyWereSharp) {
    const struct {
        double width, deep, leg, turn, thread = 0;
    } nuts[] = {{19, 1.1, 2, 0},           {19, 1.1, 4, 17.3},     {12.7, 0.9, 3.1, 41}, {45.7, 0.3, 1.7, 9.2},
                {13, 1.04, 3.1, 7.3, 6.6}, {16, 1.2, 4, 0, 8.4},   {16, 1.2, 3, 0, 8.4}, {24, 1.1, 5.3, 30, 13.8},
                {18, 0.4, 3, 7.3, 10.1},   {36, 1.7, 4.7, 0, 20.8}};
    for (const auto& [width, deep, leg, turn, thread] : nuts) {
        SCOPED_TRACE(testing::Message() << width << " wide, leg " << leg);
        const double corner = width / std::sqrt(3), wanted = leg * leg / 2 * 6 * corner + pi * leg * leg * leg / 3;
        Outline hexagon;
        for (int i = 0; i < 6; ++i) {
            const double angle = (60 * i + turn) * degrees;
            hexagon.push_back({corner * std::cos(angle), corner * std::sin(angle)});
        }
        const BV_ENTITY_t nut = swept(flat(hexagon, at(140, 0, 0), X, Y), {0, 0, 15}),
                          cone = BV_BODY_create_solid_cone(at(140, 0, 0), Z, X, (corner - deep * std::sqrt(3)) * mm,
                                                           0.05, 60 * degrees);
        BV_BODY_boolean_2(nut, cone, {BV_intersect});
        if (thread > 0) {
            without(nut, rod(thread / 2, 40, at(140, 0, -10), Z));
            const double sunk = 0.65 * thread * mm;
            without(nut, BV_BODY_create_solid_cone(at(140, 0, 0), Z, X, sunk, sunk, -45 * degrees));
        }
        const BV_list sides = faces_where(nut, [](const Point3& p, const Vector3& n) {
            return std::abs(n.z) < 0.999 && dot(n, p - Point3{140, 0, 0}) > 0;
        });
        EXPECT_NEAR(volume(body_of(commit(alone(on_plate(sides)), legs(leg)).at(0))), wanted, 1e-4 * wanted);
    }
}

// Below a floor that is let into a frame, flush with its top: the root lies on the rounding of the frame, 0.7 above its
// flat side, and the weld ends in the corners of the frame, where the mitres run aslant through its ends. The rounding
// recedes by 0.0617 there, which leaves 3.571 of the section.
TEST_F(FilletOnSteel, EndsSquareInTheCornersOfAMitredFrame) {
    for (unsigned turn = 1; turn <= 12; ++turn) {
        SCOPED_TRACE(turn);
        const BV_ENTITY_t rail = swept(flat(box(41, 41, 4), at(-50, -20.5, -20.5), Y, Z), {200, 0, 0});
        for (const double side : {-1, 1}) // the inner side is 100 long
            without(rail, BV_BODY_create_solid_block(at(50 + side * 150, 100, -50), Z, {side, 1, 0}, 0.2 * std::sqrt(2),
                                                     0.4, 0.1));
        const BV_list inside =
            faces_where(rail, [](const Point3& p, const Vector3& n) { return n.y > 0.1 && (n.z > -0.1 || p.z > -20); });
        expect(on({{face_towards(block(0, 100, 0, 60, -3.3, 0), -Z)}, inside}, turn), legs(2.7), 100, 3.571);
    }
}

TEST_F(FilletOnSteel, SaysThatItRunsOverAnOpening) {
    const struct {
        BV_ENTITY_t opening;
        bool is_below;
    } cases[] = {{block(55, 245, 6, 40, -20, 5), true},
                 {rod(6, 40, at(120, 11.7, -20), Z), true}, // its far side lies beyond the weld
                 {rod(1.1, 40, at(120, 7, -20), Z), true},
                 {rod(6, 40, at(120, 15.3, -20), Z), false}};
    for (const auto& [opening, is_below] : cases) {
        const Plates plates{{face_towards(without(plate(), opening), Z)}, {face_towards(web(), Y)}};
        const KYR::FEATURE_RECORD& weld = *commit(alone(plates), legs(5)).at(0);
        EXPECT_NEAR(volume(body_of(&weld)), 2500, 1e-2);
        ASSERT_EQ(weld.AskDiagnostics().size(), is_below ? 1u : 0u);
        if (is_below) { EXPECT_NE(weld.AskDiagnostics()[0].text.find("opening"), std::string::npos); }
    }
}

TEST_F(FilletOnSteel, BridgesTheGapRoundATubeThatFitsLoosely) {
    for (const double play : {0.43, 1.37}) {
        const BV_ENTITY_t hole = rod(20 + play, 60, at(120, 0, -30), Z);
        const Plates plates{{face_towards(without(plate(), hole), Z)}, walls(rod(20, 100, at(120, 0, -50), Z))};
        const KYR::FEATURE_RECORD& weld = *commit(alone(plates), legs(4)).at(0);
        EXPECT_TRUE(weld.AskDiagnostics().empty()) << weld.AskDiagnostics()[0].text;
    }
}
} // namespace
