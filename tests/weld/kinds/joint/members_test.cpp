// Joints of bars, tubes and profiles, whose faces nobody has marked, worked out by hand.
#include "host/kernel/modify.h"
#include "host/math/unit.h"
#include "tests/shapes/shapes.h"
#include "yard.h"
#include <functional>
#include <numbers>

using namespace structure;

namespace {
// Takes opposite corners in millimetres. The kernel wants the centre of the base and three sizes
// instead, so x and y are averaged while z stays at the lower corner. Each coordinate of hi has to
// exceed that of lo, because the differences become the sizes.
BV_ENTITY_t block(const Point3& lo, const Point3& hi) {
    const Vector3 size = (hi - lo) * mm;
    return BV_BODY_create_solid_block(Point3{(lo.x + hi.x) / 2, (lo.y + hi.y) / 2, lo.z} * mm, Z, X, size.x, size.y,
                                      size.z);
}
// The foot is the centre of the lower circle, and the axis runs up along Z from there.
BV_ENTITY_t rod(const Point3& foot, double radius, double height) {
    return BV_BODY_create_solid_cyl(foot * mm, Z, X, radius * mm, height * mm);
}
// Changes the solid in place and hands back the tag it was given. So calls can be nested, and
// callers such as i_profile may drop the result. A solid that is needed again in its uncut form
// has to be built anew or copied first.
BV_ENTITY_t without(BV_ENTITY_t solid, BV_ENTITY_t tool) {
    BV_BODY_boolean_2(solid, {tool}, {.function = BV_subtract});
    return solid;
}
BV_ENTITY_t rounded(BV_ENTITY_t solid, const Vector3& along, double radius) {
    return shapes::rounded(solid, radius, along);
}
// A post centred on the Z axis that reaches from 40 below the origin up to the given top. Plates
// in these tests often have their upper face at z = 0, so the post goes through them unless its
// lower part is cut off.
BV_ENTITY_t rounded(double x, double y, double radius, double top = 50) {
    return rounded(block({-x / 2, -y / 2, -40}, {x / 2, y / 2, top}), Z, radius);
}
// The same on edge: its corners are rounded that lie on the plate.
BV_ENTITY_t rounded_foot(double length, double height, double radius, double thickness) {
    // The thickness is first built along Z. The mirror then swaps y with z and lifts the result by
    // half the height, so y from -height / 2 to height / 2 becomes z from 0 to height. With a
    // length of 200 and a radius of 15.3, 200 - 2 * 15.3 = 169.4 of the foot stays flat on the
    // plate.
    const BV_ENTITY_t solid = rounded(length, height, radius, thickness - 40);
    BV_BODY_transform(solid, BV_TRANSF_create_reflection(Point3{0, 0, height / 2} * mm, {0, 1, -1}));
    return solid;
}
BV_ENTITY_t i_profile(double height, double width, double web, double flange) {
    // The web stands in the plane x = 0 and the flanges lie at both ends of y. The profile is 300
    // long and starts at z = 0, which the tests that set two of them end to end rely on.
    const BV_ENTITY_t solid = block({-width / 2, -height / 2, 0}, {width / 2, height / 2, 300});
    for (const double side : {-1, 1}) {
        // The pocket starts at the face of the web and runs to the full width, twice as far as the
        // block goes, and it also overshoots both ends by 1. That way no face of the tool
        // coincides with an outer face of the block. On the negative side b is less than a, hence
        // the min and max below.
        const double a = side * web / 2, b = side * width;
        without(solid, block({std::min(a, b), flange - height / 2, -1}, {std::max(a, b), height / 2 - flange, 301}));
    }
    return solid;
}

// Their faces stay apart where they lie in one plane.
BV_ENTITY_t united(BV_ENTITY_t solid, const BV_list& others) {
    BV_BODY_boolean_2(solid, others, {.function = BV_unite});
    return solid;
}

BV_ENTITY_t turned(BV_ENTITY_t solid, const Vector3& from, const Vector3& to, double angle) { // two mirrors do it
    // Two mirrors whose normals are half the angle apart add up to a turn by the whole angle about
    // the origin, leading from the first direction towards the second. Both directions must be
    // perpendicular unit vectors. For 90 degrees from X to Y, the point (1, 0) goes to (-1, 0) in
    // the first mirror and to (0, 1) in the second.
    const double half = angle / 2 * std::numbers::pi / 180;
    for (const Vector3& normal : {from, from * std::cos(half) + to * std::sin(half)})
        BV_BODY_transform(solid, BV_TRANSF_create_reflection({}, normal));
    return solid;
}
// Turned about its own axis, then leaning, then cut off level.
BV_ENTITY_t leaning(BV_ENTITY_t solid, double spin, double lean, double sunk = 0) {
    // The order matters: the spin is about the member's own axis only while that still lies along
    // Z. The lean then tips it about X by that many degrees from upright.
    turned(turned(solid, X, Y, spin), Y, Z, lean);
    // Sinking happens before the cut, so a larger value moves the level cut farther up the member.
    // The cutting block reaches 500 from the origin, which limits how large a leaning member may
    // be.
    BV_BODY_transform(solid, BV_TRANSF_create_translation(Vector3{0, 0, -sunk} * mm));
    return without(solid, block({-500, -500, -500}, {500, 500, 0}));
}

BV_ENTITY_t relieved(BV_ENTITY_t plate, double x, double y, double radius) {
    // Bores a hole round each corner of an x by y opening, which takes the radius off both ends of
    // each side. An opening of 50.3 by 40 with radius 4 leaves straight sides of 42.3 and 32.
    for (const double side : {-1, 1})
        for (const double end : {-1, 1}) without(plate, rod({side * x / 2, end * y / 2, -40}, radius, 90));
    return plate;
}

struct Members : Yard {
    // Puts the solids into the part, lets the builder propose joints of any type and turns each
    // into a text such as "T 43.70". Most tests compare only these texts, so they check type,
    // number and length but not the place of a joint.
    Texts found(const std::vector<BV_ENTITY_t>& solids, double gap = 0) {
        tag_list bodies;
        for (const BV_ENTITY_t solid : solids) bodies.push_back(BREF::create(part, solid).ask_tag());
        JointBuilder& b = shown(bodies, Type::Any, gap);
        Texts out;
        for (const auto* item : b.ActiveItems()) {
            // Whatever is neither corner, lap nor groove reads "T", so an unexpected further type
            // would show up under that name too.
            const char* type = item->GetWeldType() == Type::Corner   ? "Corner"
                               : item->GetWeldType() == Type::Lap    ? "Lap"
                               : item->GetWeldType() == Type::Groove ? "Butt"
                                                                     : "T";
            // Two decimals are the tolerance of each comparison made with these texts.
            out.push_back(fmt::format("{} {:.2f}", type, DIE_ADD_ask_arc_length(item->GetJointCurve())));
        }
        // The items are reached through the builder, so their types and lengths have to be read
        // before it goes.
        b.Destroy();
        // The order in which the builder lists its joints is no part of the result. Sorting is by
        // text and not by number: "T 141.40" comes before "T 82.00", and expected lists have to be
        // written in that order.
        std::ranges::sort(out);
        return out;
    }
};
} // namespace

TEST_F(Members, EachWallThatTouchesGetsOneJoint) {
    const Point3 a{-200, -200, -12.4}, b{200, 200, 0};
    // A function and not a value, because cutting an opening changes the plate itself. Each case
    // needs a plate of its own.
    const auto plate = [&] { return block(a, b); };
    const auto bar = [](double x, double y) { return block({-x / 2, -y / 2, -40}, {x / 2, y / 2, 50}); };
    const auto ring = [](double radius) { return fmt::format("T {:.2f}", 2 * std::numbers::pi * radius); };
    // A tube along X of 41.3 by 36.9 with walls of 3.1. Its inner rounding is 4.7 - 3.1 = 1.6, so
    // the wall keeps its thickness round the corners. Placed at y = -41.3 and y = 0, two of them
    // share the plane y = 0.
    const auto pipe = [](double y) {
        return without(rounded(block({-200, y, 0}, {200, y + 41.3, 36.9}), X, 4.7),
                       rounded(block({-200, y + 3.1, 3.1}, {200, y + 38.2, 33.8}), X, 1.6));
    };
    // The solids are made along with the table, which works because each is used in one call only.
    // Expected lengths are those of the straight walls: roundings of 6.1 leave 60 - 12.2 = 47.8
    // and 50 - 12.2 = 37.8. Where the joint goes on round the corners, a full circle of the
    // rounding is added, as in 2 * (33.1 + 25.6) + 2 * pi * 5.3.
    const struct {
        const char* name;
        std::vector<BV_ENTITY_t> solids;
        Texts joints;
    } cases[] = {
        {"a flat through its slot",
         {bar(43.7, 8.3), without(plate(), bar(43.7, 8.3))},
         {"T 43.70", "T 43.70", "T 8.30", "T 8.30"}},
        {"a bar as wide as the plate is thick",
         {without(plate(), bar(40, 12.4)), bar(40, 12.4)},
         {"T 12.40", "T 12.40", "T 40.00", "T 40.00"}},
        {"a tube through its opening",
         {without(rod({0, 0, -40}, 33, 90), rod({0, 0, -40}, 29, 90)), without(plate(), rod({0, 0, -40}, 33, 90))},
         {ring(33)}},
        {"a tube with rounded corners through a sharp opening",
         {without(rounded(60, 50, 6.1), rounded(52, 42, 2.1)), without(plate(), bar(60, 50))},
         {"T 37.80", "T 37.80", "T 47.80", "T 47.80"}},
        {"a bar through an opening with relieved corners",
         {bar(50.3, 40), relieved(without(plate(), bar(50.3, 40)), 50.3, 40, 4)},
         {"T 32.00", "T 32.00", "T 42.30", "T 42.30"}},
        {"a post with rounded corners",
         {without(rounded(43.7, 36.2, 5.3), block({-50, -50, -50}, {50, 50, 0})), plate()},
         {fmt::format("T {:.2f}", 2 * (33.1 + 25.6) + 2 * std::numbers::pi * 5.3)}},
        {"a web with a rounded foot, which leaves the plate gently",
         {rounded_foot(200, 90, 15.3, 7.9), plate()},
         {"T 169.40"}},
        {"a thick one", {rounded_foot(200, 90, 15.3, 31), plate()}, {"T 169.40"}},
        {"a flat bar on edge, rounded along its foot", {rounded_foot(20, 60, 5.1, 90), plate()}, {"T 90.00"}},
        {"a post as wide as the flat wall of the tube below it",
         {without(rounded(43.7, 36, 5.3), block({-50, -50, -50}, {50, 50, 0})),
          rounded(block({-200, -25, -50}, {200, 25, 0}), X, 7)},
         {fmt::format("T {:.2f}", 2 * (33.1 + 25.4) + 2 * std::numbers::pi * 5.3)}},
        {"a stiffener between the flanges of an I-profile",
         {i_profile(160, 82, 5, 8), block({2.5, -72, 100}, {39, 72, 109})},
         {"T 144.00", "T 36.50", "T 36.50"}},
        {"two tubes side by side, which part at their roundings", {pipe(-41.3), pipe(0)}, {"T 400.00", "T 400.00"}},
        {"a standing flat", {block({-20, -5, 0}, {20, 5, 100}), plate()}, {"T 40.00"}},
        {"a standing post", {block({-20, -19, 0}, {20, 19, 100}), plate()}, {"T 156.00"}},
        {"a square tube",
         {without(block({-30, -30, 0}, {30, 30, 90}), block({-26, -26, 0}, {26, 26, 90})), plate()},
         {"T 60.00", "T 60.00", "T 60.00", "T 60.00"}},
        {"a tube on a ring with its own bore, where no torch gets to",
         {without(rod({0, 0, 0}, 33, 90), rod({0, 0, 0}, 29, 90)),
          without(rod({0, 0, -12}, 71, 12), rod({0, 0, -12}, 29, 12))},
         {ring(33)}},
        {"a sleeve",
         {rod({0, 0, -40}, 33, 90), without(rod({0, 0, -20}, 38.7, 50), rod({0, 0, -20}, 33, 50))},
         {ring(33), ring(33)}},
        {"a sleeve with an end cut off at 30 degrees: an ellipse of 33 by 33 / cos(30)",
         {rod({0, 0, -40}, 33, 90),
          without(without(rod({0, 0, -30}, 38.7, 70), rod({0, 0, -30}, 33, 70)),
                  BV_BODY_create_solid_block(Point3{0, 0, 10} * mm, {0.5, 0, std::sqrt(0.75)}, Y, 0.2, 0.2, 0.1))},
         {ring(33), "T 223.67"}},
        {"a square sleeve",
         {bar(60.3, 50), without(block({-35, -30, -20}, {35, 30, 31.7}), bar(60.3, 50))},
         {"T 50.00", "T 50.00", "T 50.00", "T 50.00", "T 60.30", "T 60.30", "T 60.30", "T 60.30"}},
        {"a round tube", {without(rod({0, 0, 0}, 33, 90), rod({0, 0, 0}, 29, 90)), plate()}, {ring(33)}},
        {"an I-profile", {i_profile(160, 82, 5, 7.4), plate()}, {"T 145.20", "T 82.00", "T 82.00"}},
        {"an I-profile of three flats, whose outer faces are in three pieces",
         {united(block({-41, 70.7, 0}, {41, 80, 300}),
                 {block({-41, -80, 0}, {41, -70.7, 300}), block({-3.05, -80, 0}, {3.05, 80, 300})}),
          plate()},
         {"T 141.40", "T 82.00", "T 82.00"}},
        {"an angle of two flats",
         {united(block({0, 0, 0}, {70.3, 7.1, 90}), {block({0, 0, 0}, {7.1, 50.9, 90})}), plate()},
         {"T 50.90", "T 70.30"}},
        {"a flat of two pieces that lies on a plate",
         {united(block({0, 0, 0}, {60.1, 90, 8.3}), {block({60.1, 0, 0}, {131.9, 90, 8.3})}), plate()},
         {"T 131.90"}},
        {"an I-profile with a thick web", {i_profile(160, 82, 9, 9), plate()}, {"T 142.00", "T 82.00", "T 82.00"}},
        {"a web over a step of 6.1 in its flange",
         {block({-203.7, -75, 0}, {0, 75, 12.3}), block({0, -75, 0}, {191.3, 75, 18.4}),
          without(block({-203.7, -4, 12.3}, {191.3, 4, 150}), block({0, -5, 0}, {192, 5, 18.4}))},
         {"Butt 150.00", "T 191.30", "T 203.70", "T 6.10"}},
        {"a flange on the shoulder of a short shaft, which ends flush in it and is no disc",
         {united(rod({0, 0, -40}, 60, 40), {rod({0, 0, 0}, 35.7, 9.3)}),
          without(rod({0, 0, 0}, 101, 9.3), rod({0, 0, -1}, 35.7, 12))},
         {"Corner 224.31", "T 376.99"}},
        {"the nose of a thick plate",
         {united(block({0, 0, 0}, {36.3, 19.1, 60}), {block({-80, 0, 60}, {120, 19.1, 150})}), plate()},
         {"T 36.30"}},
        {"a frame with broken edges and a screw hole in the middle of a side",
         {without(rounded(without(block({0, 0, 0}, {199.3, 109.1, 39}), block({15.2, 15.2, -1}, {184.1, 93.9, 40})), X,
                          0.5),
                  rod({99.7, 7.5, -1}, 2.1, 41)),
          plate()},
         {"T 108.10", "T 108.10", "T 199.30", "T 199.30"}},
        {"a flat that lies on its broad side", {block({-90, -30, 0}, {90, 30, 8}), plate()}, {"T 180.00"}},
        {"a post at the rim",
         {block({-20, -200, 0}, {20, -160, 100}), plate()},
         {"Corner 40.00", "T 40.00", "T 40.00", "T 40.00"}},
    };
    for (const auto& c : cases) EXPECT_EQ(found(c.solids), c.joints) << c.name;
}

// Each course of a shell is one rolled plate, whose ends lie 41 apart. A narrow slit ends no joint.
TEST_F(Members, CoursesOfAShellAreButtedAsFarAsBothGo) {
    constexpr double outside = 200;
    // A ring 11 thick and 90 high with a slit cut through one side only. The slit lies towards X,
    // or towards Y when turned, so those of two courses are a quarter turn apart. Each tool
    // overshoots the ring by 1 or more at both ends.
    const auto course = [&](double low, double slit, bool turned) {
        const BV_ENTITY_t shell = without(rod({0, 0, low}, outside, 90), rod({0, 0, low - 1}, outside - 11, 92));
        return without(shell, turned ? block({-slit / 2, 0, low - 1}, {slit / 2, 300, low + 91})
                                     : block({0, -slit / 2, low - 1}, {300, slit / 2, low + 91}));
    };
    // This is half the angle that the slit of 41 takes up on the outside: asin(20.5 / 200) is
    // about 0.103.
    const double half = std::asin(41 / 2. / outside), quarter = std::numbers::pi / 2;
    // The wide slits part the seam in two. Between their centres lie a quarter and three quarters
    // of the circle, and each piece loses half a slit at both ends, which leaves about 273.1 and
    // 901.4. With slits of 3.3 one joint goes nearly all the way round and loses the width of a
    // single slit.
    const std::pair<double, std::vector<double>> rows[] = {
        {41, {outside * (quarter - 2 * half), outside * (3 * quarter - 2 * half)}},
        {3.3, {outside * 4 * quarter - 3.3}}};
    for (double z = 0; const auto& [slit, lengths] : rows) {
        // Solids of the row before stay in the part. Two courses are 180 high together, so steps
        // of 500 keep the rows well apart.
        z += 500;
        const tag_t low = BREF::create(part, course(z, slit, false)).ask_tag(),
                    high = BREF::create(part, course(z + 90, slit, true)).ask_tag();
        CM_create_brep_frecs(part);
        std::vector<double> found;
        for (const FEATURE_RECORD* joint : commit(shown({low, high})))
            found.push_back(DIE_ADD_ask_arc_length(curves(joint).at(0)));
        std::ranges::sort(found);
        // This has to stop the test on a mismatch, since the loop below indexes both lists by the
        // expected size.
        ASSERT_EQ(found.size(), lengths.size());
        for (std::size_t i = 0; i < lengths.size(); ++i) EXPECT_NEAR(found[i], lengths[i], 0.1) << slit;
    }
}

TEST_F(Members, WallsOfAMemberThatLeansHaveTheJointsOfAnUprightOne) {
    const auto plate = [] { return block({-300, -300, -9.3}, {300, 300, 0}); };
    for (const auto& [spin, lean] : {std::pair(0., 57.), {23., 57.}, {30., 30.}, {45., 45.}, {70., 60.}}) {
        SCOPED_TRACE(fmt::format("turned by {}, leaning by {}", spin, lean));
        const double sine = std::sin(lean * std::numbers::pi / 180), cosine = std::cos(lean * std::numbers::pi / 180);
        // A level cut stretches each wall by how steeply the wall's own direction rises once the
        // member leans. That gives hypot(1, tan(lean) * sin(spin)) for walls along x and the same
        // with cos(spin) for those along y. Without spin and at 57 degrees, broad is 1 and narrow
        // is 1 / cos(57), about 1.84.
        const double slope = sine / cosine, turn = spin * std::numbers::pi / 180;
        const double broad = std::hypot(1, slope * std::sin(turn)), narrow = std::hypot(1, slope * std::cos(turn));
        // The bar reaches 300 to both sides of the origin, so the level cut goes through its
        // middle and not through an end.
        const auto bar = [&](double x, double y) {
            return leaning(block({-x / 2, -y / 2, -300}, {x / 2, y / 2, 300}), spin, lean);
        };
        const auto told = [](double length) { return fmt::format("T {:.2f}", length); };
        // This bar is only 8.7 thick and gets a single joint along its broad wall. The thicker one
        // below is joined all the way round, so its four stretched walls make one length.
        EXPECT_EQ(found({bar(103.3, 8.7), plate()}), Texts{told(103.3 * broad)});
        EXPECT_EQ(found({bar(40.1, 37.7), plate()}), Texts{told(2 * (40.1 * broad + 37.7 * narrow))});
        // The four roundings of 4.5 make up an ellipse.
        const auto round = [](double size, double radius) {
            return rounded(block({-size / 2, -size / 2, -300}, {size / 2, size / 2, 300}), Z, radius);
        };
        // A cylinder of radius 4.5 cut at this angle gives half axes of 4.5 and 4.5 / cosine. Its
        // eccentricity is the sine of the lean, and the perimeter is four times the longer half
        // axis times the complete elliptic integral.
        const double ellipse = 4 * 4.5 / cosine * std::comp_ellint_2(sine);
        // The flat part of each wall is 60 - 2 * 4.5 = 51 wide. Inside, 54 and 1.5 follow from a
        // wall of 3, which keeps the roundings concentric.
        EXPECT_EQ(found({leaning(without(round(60, 4.5), round(54, 1.5)), spin, lean), plate()}),
                  Texts{told(2 * 51 * (broad + narrow) + ellipse)});
    }
    // Of the end of this tube only three walls rest on the plate, the fourth hangs above it.
    const double cosine = std::sqrt(0.75);
    // Leaning by 30 degrees puts the square end between z = -15 and 15, and sinking by 13 leaves
    // its highest edge at 2. The level cut meets that end at y = 26, just short of the fourth
    // wall, which starts at 27. What rests is one wall of 51, two of 51 / cosine and the two
    // roundings between them, which are half an ellipse.
    EXPECT_EQ(found({leaning(without(rounded(block({-30, -30, 0}, {30, 30, 50}), Z, 4.5),
                                     rounded(block({-27, -27, 0}, {27, 27, 50}), Z, 3)),
                             0, 30, 13),
                     plate()}),
              Texts{fmt::format("T {:.2f}", 51 + 2 * 51 / cosine + 2 * 4.5 / cosine * std::comp_ellint_2(0.5))});
}

TEST_F(Members, AWiderGapThanThePlatesHaveChangesNothing) {
    // Functions build the solids here, because each case is tried with four gaps and needs fresh
    // solids each time. The field apart is the distance at which the two plates lie, or just above
    // it: in the open corner, hypot(1.9, 0.5) = 1.965 against 1.97.
    const struct {
        const char* name;
        std::function<std::vector<BV_ENTITY_t>()> solids;
        double apart;
        Texts joints;
    } cases[] = {
        {"a web that covers little of its plate",
         [] {
             return std::vector{block({145.1, 0, 0}, {242.2, 211.3, 8.7}), block({140, 0, 9.2}, {147.9, 211.3, 72.2})};
         },
         0.5,
         {"T 211.30"}},
        {"the same farther away",
         [] {
             return std::vector{block({145.1, 0, 0}, {242.2, 211.3, 8.7}), block({140, 0, 10.4}, {147.9, 211.3, 72.2})};
         },
         1.7,
         {"T 211.30"}},
        {"a web over the border",
         [] {
             return std::vector{block({0, 0, 0}, {136.3, 192.4, 9.4}), block({-5.1, 0, 10.3}, {4.3, 183.4, 58.1})};
         },
         0.9,
         {"T 183.40"}},
        {"an open corner of plates of unequal length",
         [] {
             return std::vector{block({0, 0, 0}, {285.6, 109.4, 19.5}), block({287.5, 0, 20}, {296.6, 292.4, 71.4})};
         },
         1.97,
         {"Corner 109.40"}},
    };
    // The first gap just suffices to bridge the distance and the others are larger than needed.
    // Types and lengths must stay the same throughout.
    for (const auto& c : cases)
        for (const double gap : {c.apart, 2., 3.5, 6.})
            EXPECT_EQ(found(c.solids(), gap), c.joints) << c.name << ' ' << gap;
}

TEST_F(Members, PlatesThatMeetEndToEndHaveOneJointWhateverTheirEndsAreLike) {
    const auto plate = [](double from, double to) { return block({from, 0, 0}, {to, 93.1, 13}); };
    // The tool is a square bar of 2 by 2 set on its corner at x = 0 and z = 13. It takes about
    // 1.41 off along both faces, and as both plates end at x = 0, it suits either of them.
    const auto broken = [&](double from, double to) { // its upper edge
        const BV_ENTITY_t tool = turned(block({-1, -1, -1}, {1, 95, 1}), X, Z, 45);
        BV_BODY_transform(tool, BV_TRANSF_create_translation(Vector3{0, 0, 13} * mm));
        return without(plate(from, to), tool);
    };
    EXPECT_EQ(found({broken(-150, 0), broken(0, 170)}), Texts{"Butt 93.10"});
    // The end is cut through the lower edge at 7 degrees. At the upper face, 13 higher, it stands
    // 13 * tan(7) = 1.6 back from the other plate.
    const auto off_square = [&] {
        return without(plate(0, 170), turned(block({-90, -1, -50}, {0, 95, 50}), X, Z, -7));
    };
    EXPECT_EQ(found({plate(-150, 0), off_square()}), Texts{"Butt 93.10"}); // they touch below
    EXPECT_EQ(found({off_square(), plate(-150, 0)}), Texts{"Butt 93.10"});
}

// Its flanges are 82.3 wide between their roundings.
TEST_F(Members, ProfilesThatGoOnFromEachOtherAreButtedAlongEachMarkedFlange) {
    // Both profiles are 300 long, so the second starts at 300 + gap and leaves exactly the gap
    // that is later handed to the builder.
    for (const double gap : {0., 2.3})
        for (const std::vector<Vector3>& marked : {std::vector{Y}, {Y, -Y}}) {
            tag_list beams;
            for (const double foot : {0., 300 + gap}) {
                const BV_ENTITY_t solid = rounded(i_profile(159.7, 86.1, 5, 7.4), Z, 1.9);
                BV_BODY_transform(solid, BV_TRANSF_create_translation(Vector3{0, 0, foot} * mm));
                beams.push_back(BREF::create(part, solid).ask_tag());
                for (const Vector3& side : marked) { // the outermost face there
                    // The midpoint of a face measured along the side wanted. The greatest value
                    // belongs to the outer face of the flange, since the inner faces of that
                    // flange lie 7.4 nearer to the middle.
                    const auto how_far = [&](tag_t f) {
                        return dot(PX_face_ask_normal_at_midpoint(f).point - Point3{}, side);
                    };
                    Attr::SetUserAttribute(std::ranges::max(ES_solid_ask_faces(beams.back()), {}, how_far), "MOLD_FACE",
                                           "YES");
                }
            }
            // One joint for each marked side: with only Y marked, the flange at -Y must stay
            // without one. The width is 86.1 - 2 * 1.9 = 82.3.
            EXPECT_EQ(lengths(previews(shown(beams, Type::Groove, gap))), Numbers(marked.size(), 82.3)) << gap;
        }
}

// One round the outside of a tube, and else one for each wall, however their edges are. Where walls are equally thick
// the joint goes on round their corner.
TEST_F(Members, ThoseInLineAreButtedAndMitredOnesMakeCorners) {
    // With inner left at 0, the inside gets the rounding that keeps the wall equally thick. For a
    // sharp tube radius - wall is below zero, and the test for r > 0 then leaves the inside sharp
    // as well.
    const auto tube = [](double x, double y, double wall, double radius, double inner = 0) {
        const auto solid = [](double a, double b, double r) {
            const BV_ENTITY_t bar = block({-a / 2, -b / 2, 0}, {a / 2, b / 2, 300});
            return r > 0 ? rounded(bar, Z, r) : bar;
        };
        return without(solid(x, y, radius), solid(x - 2 * wall, y - 2 * wall, inner > 0 ? inner : radius - wall));
    };
    const auto pipe = [](double radius, double wall) {
        return without(rod({0, 0, 0}, radius, 300), rod({0, 0, 0}, radius - wall, 300));
    };
    // The notch ends short of the far side by other, which leaves a second flange. With -1 it runs
    // out beyond y instead, and only an angle remains.
    const auto angle = [](double x, double y, double wall, double other) { // with two flanges it is a channel
        return without(block({0, 0, 0}, {x, y, 300}), block({wall, wall, -1}, {x + 1, y - other, 301}));
    };
    const double round = 2 * std::numbers::pi;
    const auto butts = [](const std::vector<double>& lengths) {
        Texts all;
        for (const double length : lengths) all.push_back(fmt::format("Butt {:.2f}", length));
        std::ranges::sort(all);
        return all;
    };
    // An empty second means that the first is continued by its own mirror image, and corners of 0
    // skips the mitred part. Unequal walls part the joint: the channel with a web of 5.1 and
    // flanges of 7.3 has joints of 60, 60 and 120, while the folded one of 5.1 throughout has a
    // single one of 240. Where outer roundings differ, the larger counts: 288 - 8 * 9.3 = 213.6 is
    // the straight part.
    const struct {
        const char* name;
        std::function<BV_ENTITY_t()> first, second; // the latter hangs below
        std::vector<double> lengths;
        std::size_t corners;
    } cases[] = {
        {"a pipe", [&] { return pipe(30.3, 4.1); }, {}, {round * 30.3}, 1},
        {"a sharp tube", [&] { return tube(83, 61, 4.1, 0); }, {}, {288}, 4},
        {"roundings as narrow as the wall", [&] { return tube(83, 61, 4.1, 4.9); }, {}, {248.8 + round * 4.9}, 1},
        {"wide ones", [&] { return tube(71.3, 71.3, 5.3, 12.7); }, {}, {183.6 + round * 12.7}, 1},
        {"a rolled one, thicker at its corners", [&] { return tube(100, 50, 3, 4.5, 3); }, {}, {264 + round * 4.5}, 1},
        {"a beam", [] { return i_profile(200, 100, 5.1, 8.3); }, {}, {100, 100, 183.4}, 3},
        {"a thick one", [] { return i_profile(160, 152, 8, 13); }, {}, {152, 152, 134}, 3},
        {"a channel",
         [&] {
             return without(angle(60, 120, 7.3, 7.3), block({5.1, 7.3, -1}, {8, 112.7, 301}));
         },
         {},
         {60, 60, 120},
         3},
        {"a folded one", [&] { return angle(60, 120, 5.1, 5.1); }, {}, {240}, 3},
        {"an angle", [&] { return angle(60, 80, 6.1, -1); }, {}, {140}, 2},
        {"a flat",
         [] {
             return block({0, 0, 0}, {73, 8.3, 300});
         },
         {},
         {73},
         1},
        {"flush inside", [&] { return tube(83, 61, 4.1, 0); }, [&] { return tube(86.6, 64.6, 5.9, 0); }, {288}, 0},
        {"flush outside, with other roundings",
         [&] { return tube(83, 61, 4.1, 7.3); },
         [&] { return tube(83, 61, 5.9, 9.3); },
         {213.6 + round * 9.3},
         0},
        {"flush nowhere", [&] { return pipe(69.85, 8.1); }, [&] { return pipe(70.9, 10.2); }, {round * 69.85}, 0},
        {"beams of two thicknesses",
         [] { return i_profile(200, 100, 5.1, 8.3); },
         [] { return i_profile(200, 100, 6.9, 11.1); },
         {100, 100, 177.8},
         0}};
    for (const auto& [name, first, second, lengths, corners] : cases) {
        SCOPED_TRACE(name);
        // Moves the solids themselves, to a position where none of their walls is parallel to a
        // main plane. The results must not depend on the axes.
        const auto placed = [](std::vector<BV_ENTITY_t> solids) {
            for (const BV_ENTITY_t solid : solids) {
                turned(turned(solid, X, Y, 37), Y, Z, 23);
                BV_BODY_transform(solid, BV_TRANSF_create_translation(Vector3{211.3, -87.7, 431.9} * mm));
            }
            return solids;
        };
        // Works on a copy, so that the solid handed in remains usable as the other half of the
        // pair.
        const auto mirrored = [](BV_ENTITY_t solid, const Vector3& normal) {
            const BV_ENTITY_t copy = BV_ENTITY_copy(solid);
            BV_BODY_transform(copy, BV_TRANSF_create_reflection({}, normal));
            return copy;
        };
        // Members start at z = 0 and go up, so the mirror image in that plane hangs below and
        // meets the first end to end.
        const BV_ENTITY_t own = first(), next = mirrored(second ? second() : own, Z);
        // Copies go in here because own and next are needed once more on the next line, turned and
        // in the opposite order.
        EXPECT_EQ(found({BV_ENTITY_copy(own), BV_ENTITY_copy(next)}), butts(lengths));
        EXPECT_EQ(found(placed({next, own})), butts(lengths));
        for (const double half : corners ? std::vector{45., 15.} : std::vector<double>{}) {
            const double slant = half * std::numbers::pi / 180;
            // The slanting cut through the origin reaches above and below z = 0 by up to 120 at 45
            // degrees. With 150 of the member on either side, it passes through the walls and
            // misses the square ends.
            BV_ENTITY_t member = first(); // it begins 150 below the corner
            BV_BODY_transform(member, BV_TRANSF_create_translation(Vector3{0, 0, -150} * mm));
            without(member, turned(block({-500, -500, -900}, {500, 500, 0}), Y, Z, half));
            // The second member is the mirror image in the plane of the cut itself, so the cut
            // faces coincide. A half of 45 degrees makes a right angle and one of 15 a slight bend
            // of 30. Lengths are not checked here, only that there are as many joints as listed
            // and that all are corners.
            const Texts joints = found(placed({member, mirrored(member, {0, -std::sin(slant), std::cos(slant)})}));
            EXPECT_EQ(joints.size(), corners) << half;
            for (const std::string& joint : joints) EXPECT_TRUE(joint.starts_with("Corner")) << joint << ' ' << half;
        }
    }
}

// Level rims and a mitre at each corner: only the long sides of the mitre count, however the walls lean.
TEST_F(Members, WallsOfAHopperMeetInOneCorner) {
    for (const double lean : {0., 5., 33., 60.}) {
        // A slab 4.1 thick that leans outwards with height. It is made far too large, and the
        // three blocks below trim it level at 0 and 200 and along the upright plane x = y.
        const BV_ENTITY_t wall = turned(block({60, -900, -900}, {64.1, 900, 900}), Z, X, lean);
        for (const BV_ENTITY_t beyond :
             {block({-2000, -2000, -2000}, {2000, 2000, 0}), block({-2000, -2000, 200}, {2000, 2000, 2000}),
              turned(block({-3000, 0, -1}, {3000, 3000, 201}), X, Y, 45)})
            without(wall, beyond);
        // The copy has to follow the trimming. Mirroring swaps x with y, so both walls end in the
        // same plane x = y and their mitres coincide.
        const BV_ENTITY_t next = BV_ENTITY_copy(wall);
        BV_BODY_transform(next, BV_TRANSF_create_reflection({}, unit(Vector3{1, -1, 0})));
        // Over the height of 200 each wall moves outwards by this much, and the corner they share
        // moves by it in x and in y alike. Upright walls give 200, and at 60 degrees it is
        // hypot(200, 346.41, 346.41) = 529.15.
        const double aside = 200 * std::tan(lean * std::numbers::pi / 180);
        EXPECT_EQ(found({wall, next}), Texts{fmt::format("Corner {:.2f}", std::hypot(200, aside, aside))}) << lean;
    }
}

// Its edges lie 40.3 - sqrt(40.3^2 - 5.1^2) = 0.324 off. Between them it touches along a line.
TEST_F(Members, AFlatEndBesideARoundHubIsJoinedAlongItsEdgeAndNeverAcross) {
    const auto hub = [] { return std::vector{block({40.3, -5.1, 0}, {130, 5.1, 80.7}), rod({0, 0, -20}, 40.3, 140)}; };
    // Without a gap the edges are too far off, and the line where the bar touches the hub makes no
    // joint of its own. A gap of 0.4 takes in the 0.324 at the edges.
    EXPECT_EQ(found(hub()), Texts{});
    EXPECT_EQ(found(hub(), 0.4), Texts{"T 80.70"});
}

// Many of their faces and edges are equally large, which neither rounding nor their order must decide.
TEST_F(Members, EqualJointsHaveEqualTypesWhereverTheyLie) {
    const auto tube = [] { return without(rounded(60, 50, 6.1, 300), rounded(52, 42, 2.1, 300)); };
    // One half of a block 20 wide is cut away along a plane through the origin, 20 degrees off
    // upright. Either sign leaves a foot 10 wide, with the slanting side on the right or on the
    // left. The flat below is 20 wide, which gives the joint its length.
    const auto slanting_block = [](double side) { // on a flat that is narrower than it is long
        const double from = side > 0 ? 0 : -50;
        return std::vector{without(block({-10, -20, 0}, {10, 20, 10}),
                                   turned(block({from, -50, -50}, {from + 50, 50, 50}), X, Z, side * 20)),
                           block({-50, -10, -20}, {50, 10, 0})};
    };
    const struct {
        const char* name;
        std::function<std::vector<BV_ENTITY_t>()> solids;
        Texts joints;
    } cases[] = {
        {"a plate over a tube",
         [&] {
             return std::vector{tube(), block({30, -90, 20}, {39.1, 110, 133.7})};
         },
         {"Lap 113.70"}},
        {"square bars that cross",
         [] {
             return std::vector{block({0, 0, 0}, {300, 20, 20}), block({120, -100, 20}, {140, 200, 40})};
         },
         {"Lap 20.00"}},
        {"a cube on a plate",
         [] {
             return std::vector{block({0, 0, 0}, {300, 200, 9.1}), block({100, 60, 9.1}, {140, 100, 49.1})};
         },
         {"T 160.00"}},
        {"a block with a slanting side", [&] { return slanting_block(1); }, {"T 20.00"}},
        {"the same with its other side", [&] { return slanting_block(-1); }, {"T 20.00"}},
        {"a flat under a block, where both faces are of one size",
         [] {
             return std::vector{block({0, 0, 0}, {100, 40, 20}), block({60, 0, 20}, {100, 100, 45})};
         },
         {"Lap 40.00"}},
        {"the same under a high block, which stands on its end",
         [] {
             return std::vector{block({0, 0, 0}, {100, 40, 20}), block({60, 0, 20}, {100, 100, 80})};
         },
         {"Corner 40.00"}},
        {"a square pad on a border",
         [] {
             return std::vector{block({0, 0, 0}, {60, 40, 40}), block({20, 20, 40}, {40, 40, 50})};
         },
         {"Corner 20.00"}},
        {"the same on the next border",
         [] {
             return std::vector{block({0, 0, 0}, {40, 60, 40}), block({20, 20, 40}, {40, 40, 50})};
         },
         {"Corner 20.00"}},
    };
    // The places bring in coordinates with different rounding errors. The slanted mirror normal is
    // a unit vector and turns faces away from the main planes, while X keeps them there.
    const Vector3 places[] = {{0, 0, 0}, {631.75, 643.7, 100}, {-2713.3, 411.9, 87.31}, {17.03, -1263.5, 2004.9}};
    for (const auto& c : cases)
        for (const Vector3& by : places)
            for (const Vector3& normal : {X, Vector3{0.48, 0.6, 0.64}}) {
                std::vector<BV_ENTITY_t> solids = c.solids();
                for (const BV_ENTITY_t solid : solids) {
                    BV_BODY_transform(solid, BV_TRANSF_create_reflection({}, normal));
                    BV_BODY_transform(solid, BV_TRANSF_create_translation(by * mm));
                }
                // This turns the order round at the second and fourth place, so the order of
                // selection varies along with the position.
                if (by.x > 0) std::ranges::reverse(solids);
                EXPECT_EQ(found(solids), c.joints) << c.name << " at " << by.x << ", mirrored along " << normal.x;
            }
}

// The corner of the plate lies beside the web, which is 5.3 thick and has the same length on both of its sides.
TEST_F(Members, AProfileOverACornerIsJoinedWhereThereIsMoreRoom) {
    for (const double turn : {0, 180}) {
        // Half a turn maps the profile onto itself, but its faces change places. The answer must
        // therefore come from the plate and not from which face is which.
        const BV_ENTITY_t profile = turned(i_profile(161, 83, 5.3, 7.6), X, Y, turn);
        JointBuilder& b = shown({BREF::create(part, profile).ask_tag(),
                                 BREF::create(part, block({-103, -97, -12}, {11.7, 31, 0})).ask_tag()},
                                Type::Any, 0);
        ASSERT_EQ(b.ActiveItems().size(), 2u); // the other one lies below a flange
        std::vector<double> x;
        for (const auto* item : b.ActiveItems()) x.push_back(CurveEvaluator(item->GetJointCurve()).ends().start.x);
        // The plate reaches 103 to the left of the middle and only 11.7 to the right. So the joint
        // belongs on the left face of the web, at -5.3 / 2 = -2.65. The web is expected to be the
        // first item.
        EXPECT_NEAR(x[0], -2.65, 1e-6) << turn;
        b.Destroy();
    }
}

// They may be uses of one file, which would get a bevel on either side.
TEST_F(Members, EqualRibsAreJoinedOnTheSameSideWhereverTheyStand) {
    const tag_t deck = BREF::create(part, block({0, 0, -11.3}, {303.7, 200, 0})).ask_tag();
    // The first rib runs over the whole depth of the deck and the second ends inside it at both
    // ends.
    for (const auto& [y, length] : {std::pair(0., 200.), {20.1, 150.3}}) {
        std::vector<double> sides;
        for (const double x : {33.1, 147.9, 261.7}) {
            JointBuilder& b =
                shown({deck, BREF::create(part, block({x, y, 0}, {x + 7.9, y + length, 90})).ask_tag()}, Type::Any, 0);
            ASSERT_EQ(b.ActiveItems().size(), 1u);
            // Measured from the rib's own left face, so that ribs at different places can be
            // compared. The three positions have more room now on one side and now on the other,
            // which must not decide the side.
            sides.push_back(CurveEvaluator(b.ActiveItems()[0]->GetJointCurve()).ends().start.x - x);
            b.Destroy();
        }
        EXPECT_NEAR(sides[0], sides[1], 1e-6) << y;
        EXPECT_NEAR(sides[0], sides[2], 1e-6) << y;
    }
}

TEST_F(Members, AJointIsFoundHoweverLittleOfItsEdgeTouches) {
    const auto plate = [] { return block({0, 0, -10}, {300, 200, 0}); };
    const auto across_slot = [&](double from, double to) { // below a web from x = 50 to 250
        return std::vector{block({50, 96, 0}, {250, 104, 100}), without(plate(), block({from, 80, -11}, {to, 120, 1}))};
    };
    // The slot is 20 long, so of the 200 of the web 180 rest on the plate, parted by the slot. For
    // 5.1 the web rests from 50 to 224.9 and from 244.9 to 250. Only the longer stretch of 174.9
    // gets a joint, whichever end the slot is near.
    for (const double rest : {5.1, 4.9, 1.7}) { // behind the slot, and shorter than the web is thick
        const Texts before{fmt::format("T {:.2f}", 180 - rest)};
        EXPECT_EQ(found(across_slot(250 - rest - 20, 250 - rest)), before) << rest;
        EXPECT_EQ(found(across_slot(50 + rest, 50 + rest + 20)), before) << rest;
        EXPECT_EQ(found({block({0, 0, 0}, {90, rest, rest}), block({40, -50, rest}, {40 + rest, 50, 2 * rest})}),
                  Texts{fmt::format("Lap {:.2f}", rest)});
    }
    // A rod over the corner of the plate is free on both sides of the tip, and has no joint there. When much of it
    // rests on the tip it loses the longest of its free stretches.
    for (const auto& [x, y] : {std::pair(15., 15.), {13.3, 17.1}, {16.2, 16.2}, {18.8, 14.7}}) {
        // Half the angle under which the rod hangs over each border, seen from its axis. The tip
        // is what rests between the two overhangs, a quarter turn less both halves.
        const double right = std::numbers::pi / 2, past_x = std::acos(x / 20), past_y = std::acos(y / 20);
        // While the tip is the shorter one, the joint covers the other resting arc: for (15, 15)
        // that is about 65.3. Only (18.8, 14.7) has a tip larger than its smaller overhang. There
        // the joint runs on across both, and the whole circle loses just the larger overhang,
        // which leaves about 95.9.
        const bool is_tip = right - past_x - past_y < std::min(past_x, past_y);
        const double length = 20 * (is_tip ? 3 * right - past_x - past_y : 4 * right - 2 * std::max(past_x, past_y));
        EXPECT_EQ(found({rod({x, y, 0}, 20, 60), plate()}), Texts{fmt::format("T {:.2f}", length)}) << x << ' ' << y;
    }
}

TEST_F(Members, AJointEndsAtTheBorderOfItsPlateHoweverLittleTheOtherOverhangs) {
    // The web starts this much before the border at 0 and ends either as far beyond the other
    // border or inside at 60. The expected joint begins at the border, so its length is 90.3 or 60
    // for each overhang.
    for (const double over : {0.02, 0.24, 0.3, 0.5, 0.7})
        for (const double to : {90.3 + over, 60.})
            EXPECT_EQ(found({block({-over, 40, 0}, {to, 47.3, 51}), block({0, 0, -9.1}, {90.3, 87.1, 0})}),
                      Texts{fmt::format("T {:.2f}", std::min(to, 90.3))})
                << over;
}

TEST_F(Members, ASolidEndMakesACornerWithItsTubeHoweverLongItIs) {
    // The lengths go from a thin disc to a bar longer than the tube of 170. The type must not
    // change with them, and the length is the outer circle, 2 * pi * 80.
    for (const double length : {9.7, 31., 270.}) {
        const auto tube = [] { return without(rod({0, 0, 0}, 80, 170), rod({0, 0, -1}, 71.3, 172)); };
        EXPECT_EQ(found({tube(), rod({0, 0, -length}, 80, length)}), Texts{"Corner 502.65"}) << length;
    }
}
TEST_F(Members, PlatesOfUnequalThicknessMeetAlongTheirWidth) {
    // The thick plate is 4 thicker, so above it stands out by 4 - step. At 0.2 and 3.8 the plates
    // are almost flush on one side, but on neither side quite. The width they share is 170 - 30 =
    // 140.
    for (const double step : {0.2, 2., 3.8}) { // by which the thick one stands out below
        const auto thin = [] { return block({0, 0, 0}, {200, 100, 10}); };
        const auto thick = [&] { return block({30, 100, -step}, {170, 200, 14 - step}); };
        EXPECT_EQ(found({thin(), thick()}), Texts{"Butt 140.00"}) << step;
        EXPECT_EQ(found({thick(), thin()}), Texts{"Butt 140.00"}) << step;
    }
}

// A plate of 300 x 203.3 x 7.9 ends at x = 300, in places where no notch is: 88.3 and 111.3, or 81.3 behind a wide one.
TEST_F(Members, NotchesPartAJointAndTheirWallsHaveNone) {
    // The notch is cut from the end at x = 300 inwards and lies between y = 88.3 and 88.3 +
    // length. Even a depth of 0.1 has to part the joint.
    const auto notched = [](double depth, double length) {
        return without(block({0, 0, 0}, {300, 203.3, 7.9}), block({300 - depth, 88.3, -1}, {301, 88.3 + length, 9}));
    };
    for (const auto& [depth, length] : {std::pair(0.1, 3.7), {3., 3.7}, {20., 33.7}}) {
        const std::string rest = fmt::format("{:.2f}", 203.3 - 88.3 - length);
        const auto joints = [&](const std::string& type) {
            Texts both{type + " " + rest, type + " 88.30"};
            std::ranges::sort(both);
            return both;
        };
        // An upright plate set against the notched end. Flush with it or rising on one side only
        // it makes corners, but standing out both above and below it makes a T.
        const auto next = [](double low, double high) { return block({300, 0, low}, {307, 203.3, high}); };
        EXPECT_EQ(found({notched(depth, length), next(0, 7.9)}), joints("Corner")) << depth;
        EXPECT_EQ(found({notched(depth, length), next(0, 100)}), joints("Corner")) << depth;
        EXPECT_EQ(found({notched(depth, length), next(-20, 100)}), joints("T")) << depth;
    }
    // The upper edge falls from 80 to the height of the nose over a run of 100. The block above is
    // turned by that slope and moved to the upper corner at x = 50. Noses of 2.9 and 7.1 are lower
    // than the gusset is thick and one of 15 is higher, yet the foot stays 100 long in each case.
    const auto gusset = [](double nose) { // 100 along its foot
        const BV_ENTITY_t solid = block({50, 40, 0}, {150, 47.9, 80}), above = block({0, 0, 0}, {200, 90, 200});
        const double slope = std::atan2(80 - nose, 100) * 180 / std::numbers::pi;
        turned(above, Z, X, slope);
        BV_BODY_transform(above, BV_TRANSF_create_translation(Vector3{50, 0, 80} * mm));
        return without(solid, above);
    };
    for (const double nose : {2.9, 7.1, 15.})
        EXPECT_EQ(found({gusset(nose), block({0, 0, -12.7}, {300, 200, 0})}), Texts{"T 100.00"}) << nose;
}
// Its flanges are 7 thick.
TEST_F(Members, APlateAcrossAChannelIsJoinedToBothFlanges) {
    const auto channel = [] { return without(block({0, 0, -50}, {300, 60, 0}), block({-1, 7, -43}, {301, 53, 1})); };
    // The plate stands across the open side and touches only the tops of the flanges, so each
    // joint is 7 long whether the plate ends flush or overhangs by 13.7. Laid flat it gets corners
    // along the 100 that it covers.
    for (const double over : {0., 13.7})
        EXPECT_EQ(found({channel(), block({50, -over, 0}, {57.9, 60 + over, 80})}), (Texts{"T 7.00", "T 7.00"}));
    EXPECT_EQ(found({channel(), block({50, 0, 0}, {150, 60, 7.9})}), (Texts{"Corner 100.00", "Corner 100.00"}));
}

// A quarter of a shell, wherever on the ring that is: 2 * pi * 240.5 / 4.
TEST_F(Members, ARingInARolledPlateIsJoinedWhereverItStarts) {
    const auto ring = [](double inside, double outside, double low, double high) {
        return without(rod({0, 0, low}, outside, high - low), rod({0, 0, low - 1}, inside, high - low + 2));
    };
    for (const double turn : {0., 33., 90., 135., 180., 315.}) {
        // Two cuts leave the quarter with positive x and y, which is then turned about the axis.
        // The ring stays put, so the quarter covers a different part of its circle each time, and
        // the joint must come out in one piece.
        const BV_ENTITY_t shell = without(ring(240.5, 250, 0, 300), block({-300, -300, -1}, {0, 300, 301}));
        const BV_ENTITY_t quarter = turned(without(shell, block({-1, -300, -1}, {300, 0, 301})), X, Y, turn);
        EXPECT_EQ(found({quarter, ring(180, 240.5, 140, 147.9)}), Texts{"T 377.78"}) << turn;
    }
}

// The outside of a half may be in two pieces, of which the seam touches one. The seam is pi * 250.7 long on each half.
TEST_F(Members, TheSeamOfARingOnTwoHalvesLiesOutsideOnBoth) {
    const auto ring = [](double low, double high) {
        return without(rod({0, 0, low}, 250.7, high - low), rod({0, 0, low - 1}, 239.4, high - low + 2));
    };
    // The sign of way picks which half of the ring is removed, positive x or negative. The min and
    // max keep the corners of the block in order for both.
    const auto half = [&](double way, double turn) {
        return turned(without(ring(0, 180.3), block({std::min(0., way), -300, -1}, {std::max(0., way), 300, 301})), X,
                      Y, turn);
    };
    // The halves meet along two straight seams of 180.3, and the ring on top meets each half along
    // its own half circle.
    const Texts seams{"Butt 180.30", "Butt 180.30", "Butt 787.60", "Butt 787.60"};
    for (const double turn : {0., 33., 90.}) {
        EXPECT_EQ(found({half(300, turn), half(-300, turn), ring(180.3, 311.9)}), seams) << turn;
        EXPECT_EQ(found({ring(180.3, 311.9), half(-300, turn), half(300, turn)}), seams) << turn;
    }
}

TEST_F(Members, APostThatOverhangsABorderAndNearlyReachesAnotherHasThreeJoints) {
    // The post hangs 10.7 over the border at x = 0, so its walls along x count only from there:
    // 45.6 each. The wall near y = 0 stays 0.1 or more inside, and even so little makes it a T and
    // not a corner.
    for (const double inside : {0.1, 0.3, 1.2})
        EXPECT_EQ(found({block({-10.7, inside, 0}, {45.6, inside + 56.7, 90}), block({0, 0, -11}, {200, 180, 0})}),
                  (Texts{"T 45.60", "T 45.60", "T 56.70"}))
            << inside;
}

TEST_F(Members, APlateThatMissesABorderByHundredthsMakesACorner) {
    // The plate enters the wall by 0.01, and its upper face lies 97 - 96.976 = 0.024 below the
    // top. Neither may turn the corner into another type.
    EXPECT_EQ(found({block({-10.9, 0, 0}, {0, 246.2, 97}), block({-0.01, 0, 86.076}, {120, 246.2, 96.976})}),
              Texts{"Corner 246.20"});
}

// The flat of the rail is 60.3 - 2 * 9.1 wide. Beside it, the foot hangs over the roundings.
TEST_F(Members, APostWiderThanTheFlatOfItsRailIsJoinedAcrossIt) {
    // All three posts are wider than the flat of 42.1, and the last is wider than the whole rail
    // of 60.3. The joints are on the two faces that cross the rail and end where the flat ends.
    for (const double width : {49.9, 51.7, 71.3})
        EXPECT_EQ(found({rounded(block({-200, -30.15, -60.3}, {200, 30.15, 0}), X, 9.1),
                         block({-12, -width / 2, 0}, {39.3, width / 2, 211})}),
                  (Texts{"T 42.10", "T 42.10"}))
            << width;
}

// Its sides reach down over the rounded corners of the other tube, where they end in a sharp edge.
TEST_F(Members, ATubeCutToFitOneAsWideIsJoinedAlongAllFourWalls) {
    const struct { double width, wall, rounding, below; } cases[] = {{60, 4, 6, 8.1}, {71.3, 5.2, 9.1, 10.6}};
    for (const auto& [width, wall, rounding, below] : cases) {
        const double half = width / 2, inside = width - 2 * wall;
        // The rounding of the chord is larger than that of the tube. Subtracting the chord from
        // the tube leaves walls that follow its shape down the sides.
        const auto chord = [&] { return rounded(block({-200, -half, -width}, {200, half, 0}), X, below); };
        const Texts walls = found(
            {chord(),
             without(without(rounded(width, width, rounding), rounded(inside, inside, rounding - wall, 51)), chord())});
        EXPECT_EQ(walls.size(), 4u) << width;
        // Two of the walls have their plain flat width, 60 - 2 * 6 = 48 and 71.3 - 2 * 9.1 = 53.1.
        // The other two are only counted.
        EXPECT_EQ(std::ranges::count(walls, fmt::format("T {:.2f}", width - 2 * rounding)), 2) << width;
    }
}

TEST_F(Members, AGirderOverAnOpeningIsNoCorner) {
    // The hatch is 200 by 200 and starts at the corner given. With y = 500 it runs out through the
    // border at 600 and becomes a notch.
    const auto deck = [](double x, double y) {
        return without(block({0, 0, -10}, {1000, 600, 0}), block({x, y, -11}, {x + 200, y + 200, 1}));
    };
    const auto girder = [](double y) { return block({0, y, 0}, {1000, y + 8, 100}); };
    // The hatch takes 200 out of the middle of the girder's 1000, which leaves 400 at either end.
    EXPECT_EQ(found({deck(400, 200), girder(296)}), (Texts{"T 400.00", "T 400.00"}));
    EXPECT_EQ(found({deck(400, 200), girder(192)}), Texts{"T 1000.00"}); // it stands on the rim of the hatch
    EXPECT_EQ(found({deck(400, 500), girder(592)}), (Texts{"Corner 400.00", "Corner 400.00"})); // in its border
}

TEST_F(Members, AJointThatMarksMoveToTheOtherSideIsThereAlready) {
    const tag_t deck =
        BREF::create(part, without(block({0, 0, -10}, {300, 200, 0}), rod({90, 90, -20}, 30, 90))).ask_tag();
    const tag_t pipe = BREF::create(part, rod({90, 90, -20}, 30, 90)).ask_tag();
    EXPECT_EQ(commit(shown({deck, pipe})).size(), 1u);
    for (const Vector3& side : {Z, -Z}) {
        // The mark asks for the joint on this face of the deck. As the pipe is already joined
        // there, on whichever side, the builder must offer nothing new and list the one joint as a
        // duplicate.
        mark(deck, side);
        JointBuilder& again = builder();
        again.SetDuplicateCheck(true);
        again.GetShipComponent()->Set(tag_list{deck, pipe});
        again.ShowJoints();
        EXPECT_TRUE(previews(again).empty());
        EXPECT_EQ(again.AskList(List::duplicated).size(), 1u);
        again.Destroy();
        // Without this the second round would find both faces marked and no longer test the other
        // side alone.
        Attr::RemoveUserAttribute(face(deck, side), "MOLD_FACE");
    }
}

// As once a post has become narrower than the flat on which it stands.
TEST_F(Members, WhatOlderJointsLeaveFreeOfATubeIsJoined) {
    const tag_t deck = BREF::create(part, block({-90, -90, -50}, {90, 90, -40})).ask_tag();
    const tag_t post = BREF::create(part, rounded(60.4, 41.7, 7.3)).ask_tag();
    // The older joints are set by hand along the straight edges at both ends of x, and committed
    // so that the duplicate check below can find them.
    for (const Vector3& side : {X, -X}) {
        JointBuilder& one = builder();
        one.SetCreateMethod(Method::CreateManual);
        one.SetWeldType(Type::Fillet);
        pick(one.Collector(master_edge), {edge(post, side, -Z)});
        pick(one.Collector(placement_face), {face(post, -Z)});
        pick(one.Collector(target_face), {face(deck, Z)});
        one.ShowJoints();
        commit(one);
    }
    JointBuilder& rest = builder();
    rest.SetDuplicateCheck(true);
    rest.GetShipComponent()->Set(tag_list{deck, post});
    rest.ShowJoints();
    // Each remaining wall is 60.4 - 14.6 = 45.8 wide, and two quarter circles of 7.3 add 22.93.
    // That gives about 68.73 on both sides.
    const double round = rounded(60.4 - 2 * 7.3 + std::numbers::pi * 7.3); // a wall with the corners beside it
    EXPECT_EQ(lengths(previews(rest)), (Numbers{round, round}));
}

TEST_F(Members, WallsThatHangOverARoundingAreTold) {
    for (const auto& [width, hangs] :
         {std::pair{60., true}, {51.3, true}, {40.9, false}}) { // the chord is flat for 41.8
        const tag_t chord = BREF::create(part, rounded(block({-200, -30, -100}, {200, 30, -40}), X, 9.1)).ask_tag();
        const double inside = width - 2 * 4.2;
        const tag_t post =
            BREF::create(part, without(rounded(width, width, 6.3), rounded(inside, inside, 2.1, 51))).ask_tag();
        JointBuilder& b = shown({chord, post});
        // The post is to be named when its walls reach past the flat of the chord. At 51.3 they
        // already hang over the roundings by 4.75 on each side, while 40.9 fits within the 41.8.
        EXPECT_EQ(b.AskHangingPlates(), hangs ? tag_list{post} : tag_list{}) << width;
        b.Destroy();
    }
}
