// Beads, laid by scripts: their profiles, their paths, and what becomes of them later.
#include "host/geometry/loft.h"
#include "host/geometry/make_curve.h"
#include "plates.h"
#include "tests/shapes.h"
#include <fmt/format.h>

namespace {
// The fixture lays beads on a lap of two plates. A bead is checked by its volume, centroid and
// length, so most wanted numbers below are a cross section times a length that can be worked out
// by hand, in millimetres.
class Beads : public Adhesive {
  protected:
    // The scripts that go through here share four names: top (the lower plate's face at z = 0),
    // underside (the upper plate's face at z = 3), straight (a line of 200 along y = 20) and along
    // (the path made of it). A script that declares one of them again replaces it from that line
    // on.
    void on_the_lap(const std::string& script) const {
        // The part has to exist before the job that works on it. The order of the bodies matters
        // too: plates[0] is the lower plate and plates[1] the upper one in the scripts.
        part("lap", {lower(), upper()});
        job("lap", R"(var top = face(plates[0], 100, 30, 0), underside = face(plates[1], 100, 70, 3);
                      var straight = line(0, 20, 200, 20), along = {along: [straight]};)" +
                       script);
    }
};
} // namespace

// The default rectangle is 8 wide and 3 high, so 24 over a length of 200 gives 4800. The tube is
// centred on the path and gives 9π * 200 = 5654.87. The triangle with legs has its right angle on
// the path, so its centroid lies a third of each leg away, at y = 22 and z = 1.
TEST_F(Beads, HaveTheVolumeOfTheirProfile) {
    // A throat of 4 belongs to a right triangle with two legs of 4 * √2 = 5.657: its area is 16,
    // its volume 3200 and its centroid 1.886 from either leg. Two sides double it to 6400. The
    // growing bead widens from 4 to 8 at half way and narrows again, which is 6 on average: 6 * 2
    // * 200 = 2400.
    on_the_lap(R"(
        var Size = QVOpen.Weld.WeldBeadSizeBuilder, throat = Size.TriangleMethodType.ThroatThickness;
        [["rectangle", {}, 4800, at(100, 20, 1.5)],
         ["tube", {type: "Tube", size: {set: {TubeDiameter: 6}}}, 5654.87, at(100, 20, 0)],
         ["arc", {type: "Ellipse", size: {set: {SemiMajor: 5, SemiMinor: 3}}}, 4274.72],
         ["legs", {type: "Triangle", size: {set: {TriangleBase: 6, TriangleHeight: 3}}}, 1800, at(100, 22, 1)],
         ["throat", {type: "Triangle", size: {set: {TriangleMethod: throat, ThroatThickness: 4}}}, 3200, at(100, 21.886, 1.886)],
         ["two-sided", {type: "Triangle", size: {set: {TriangleMethod: throat, ThroatThickness: 4,
                                                       TriangleType: Size.TriangleTypes.TwoSided}}}, 6400],
         ["growing", {sizes: [rectangle(4, 2), rectangle(8, 2, 100), rectangle(4, 2, 200)]}, 2400, at(100, 20, 1)]
        ].forEach(function (c) {
            c[1].on = [top], c[1].path = along;
            each(c[0], function (what) { holds(what, bead(c[1]), c[2], c[3]); });
        });)");
    // Seven profiles are laid one after the other, so the part that is written must know a seventh
    // identifier.
    EXPECT_HOLDS(listing("out.prt"), "SPW7");
}

// The trapezium is 8 wide below, 4 above and 3 high: an area of 18, a volume of 3600 over 200, and
// a centroid 4/3 above its base. It is symmetric, so its axes may be turned round without moving
// the centroid.
TEST_F(Beads, TakeTheirProfileFromASketchAndFollowIt) {
    // A sketch drawn far off is brought to the path at y = 20. One drawn on the path at y = 23
    // keeps its distance unless TransformSketchToBeadCenterline is set. The sketch made after its
    // bead has to move before it in the order of features, or the bead would depend on something
    // that comes later; its lift of 1 turns 4/3 into 7/3. The associative bead follows its sketch
    // from y = 23 to 25.
    on_the_lap(R"(
        function trapezium(origin, x, y, onPath, lift) {
            var sketch = QVOpen.SketchCollection(part).CreateSketch(origin, x, y, !!onPath);
            var corners = [[-4, 0], [4, 0], [2, 3], [-2, 3]].map(function (c) {
                var u = c[0], v = c[1] + (lift || 0);
                return at(origin.X + u * x.X + v * y.X, origin.Y + u * x.Y + v * y.Y, origin.Z + u * x.Z + v * y.Z);
            });
            sketch.AddGeometry(corners.map(function (c, i) { return curves().CreateLine(c, corners[(i + 1) % 4]); }));
            return sketch;
        }
        function sketched(sketch, ownFrame) {
            return bead({on: [top], path: along, type: "Sketch", size: {sketch: sketch},
                         set: {TransformSketchToBeadCenterline: !!ownFrame}});
        }
        holds("anywhere", sketched(trapezium(at(5, 7, 90), X, Y)), 3600, at(100, 20, 4 / 3));
        var across = trapezium(at(50, 23, 0), at(0, -1, 0), Z, true);
        var where_drawn = holds("on the path", sketched(across), 3600, at(100, 23, 4 / 3));
        holds("moved to the path", sketched(across, true), 3600, at(100, 20, 4 / 3));
        try {
            sketched(trapezium(at(50, 20, 0), at(0.02, 1, 0), Z, true));
            print("a tilted sketch was taken");
        } catch (e) {
            same("tilted", [e.code, /not parallel/.test(e.message)], "3630267,true");
        }

        var b = builders().CreateWeldBeadBuilder(where_drawn), later = trapezium(O, X, Y, false, 1);
        pickCurves(b.GetSizelist().GetContents()[0].GetCustomsection(), later.GetAllGeometry());
        holds("a later sketch", finish(b), 3600, at(100, 20, 7 / 3));
        same("order", features().GetContents().indexOf(later) < features().GetContents().indexOf(where_drawn), true);

        var follows = bead({on: [top], path: along, type: "Sketch", size: {sketch: across},
                            set: {OutputType: Bead.OutputTypes.Associative}});
        across.Reattach(at(60, 25, 0), Y, Z);
        holds("reattached", follows, 3600, at(100, 25, 4 / 3));)");
}

// Limits shorten the path and offsets move it: a start of 20 and an end of 30 leave 150 of 200,
// centred at x = 95, and 24 * 150 = 3600. A positive aside goes to the left of the path's
// direction, from y = 20 to 25, and ReverseOffsetDirection takes it to 15 instead.
TEST_F(Beads, KeepToTheirLimitsAndOffsets) {
    // At the corner both legs lose the offset on the inner side and gain it on the outer one: 140
    // - 2 * 9 = 122 and 140 + 2 * 5 = 150. An arc of radius 5 vanishes under an offset of 9, so
    // the bent path must give the same 122 as the sharp one. On the ring CreateEndToStart picks
    // the other piece, the 30 between its limits that runs across the closing point, instead of
    // the 40π - 30 that remain.
    on_the_lap(R"(
        var limited = {along: [straight], start: 20, end: 30, aside: 5, above: 1};
        near("length", holds("offset", bead({on: [top], path: limited}), 3600, at(95, 25, 2.5)).GetUserAttribute("Segment Length"), 150);
        limited.set = {ReverseOffsetDirection: true, CreateEndToStart: true};
        holds("reversed", bead({on: [top], path: limited}), 3600, at(95, 15, 2.5));
        holds("dropped", bead({on: [top], path: {along: [line(0, 20, 200, 20, 9)]}}), 4800, at(100, 20, 1.5));
        holds("in space", bead({on: [top], path: {along: [line(0, 20, 200, 20, 9)]},
                                set: {BeadLocation: Bead.BeadLocationMethod.InSpace}}), 4800, at(100, 20, 10.5));

        var corner = [line(20, 10, 120, 10), line(120, 10, 120, 50)];
        each("corner", function (what) { holds(what, bead({on: [top], path: {along: corner}}), 24 * 140); });
        each("inside", function (what) { holds(what, bead({on: [top], path: {along: corner, aside: 9}}), 24 * 122); });
        each("outside", function (what) { holds(what, bead({on: [top], path: {along: corner, aside: -5}}), 24 * 150); });
        each("a bend that the offset swallows", function (what) {
            var bent = [line(20, 10, 115, 10), curves().CreateArc(at(115, 15), X, Y, 5, -90, 0), line(120, 15, 120, 50)];
            holds(what, bead({on: [top], path: {along: bent, aside: 9}}), 24 * 122);
        });

        var ring = {along: [circle(100, 30, 20)], start: 10, end: 20};
        holds("ring", bead({on: [top], path: ring}), 24 * (40 * Math.PI - 30));
        ring.set = {CreateEndToStart: true};
        holds("across its closing point", bead({on: [top], path: ring}), 24 * 30);)");
}

// The lower plate is 200 by 60, and the line leaves it at its left side: sqrt(120² + 30²) = 123.693 becomes 103.078.
TEST_F(Beads, OnPrimaryFacesBeginAndEndAtTheirBorder) {
    // Extending takes the line from x = 31 to 100 out to both borders, hence 200 instead of 69.
    // The bent pair gets 100 along the plate and 43 up to y = 60, in whichever order its paths
    // come. Within the turn, which is 10 wide, an offset of 4.3 leaves two legs of 65.7 and a
    // piece of 1.4, while 5.7 is past the half and leaves nothing. The ring of radius 17 grows to
    // 32 around y = 30, more than the 30 the plate has on either side.
    on_the_lap(R"(
        function length(what, path, extend, wanted) {
            var laid = bead({on: [top], path: path, size: rectangle(1.3, 1.1), set: {ExtendToBoundary: extend}});
            near(what, laid.GetUserAttribute("Segment Length"), wanted);
        }
        length("begins beside the plate", {along: [line(-20, 10, 100, 40)]}, false, 103.078);
        length("ends beside the plate", {along: [line(100, 40, -20, 10)]}, false, 103.078);
        length("goes on", {along: [line(31, 17, 100, 17)]}, true, 200);
        length("does not go on", {along: [line(31, 17, 100, 17)]}, false, 69);
        var bent = [line(31, 17, 100, 17), line(100, 17, 100, 40)], straight = [line(31, 17, 100, 17), line(130, 17, 100, 17)];
        [["bent", bent, 100 + 43], ["straight", straight, 200]].forEach(function (c) {
            var paths = c[1].map(function (l) { return {along: [l]}; });
            [paths, paths.slice().reverse()].forEach(function (p) {
                var laid = bead({on: [top], paths: p, size: rectangle(1.3, 1.1), set: {ExtendToBoundary: true}});
                near("two paths, " + c[0], laid.GetUserAttribute("Segment Length"), c[2]);
            });
        });

        var turn = [line(20, 20, 90, 20), line(90, 20, 90, 30), line(90, 30, 20, 30)];
        length("within a turn", {along: turn, aside: 4.3}, false, 2 * (70 - 4.3) + 1.4);
        var none = beadBuilder({on: [top], path: {along: turn, aside: 5.7}});
        same("more than half of the turn", code(function () { none.Commit(); }), 3630114);
        [-15, -33].forEach(function (off) {
            var beside = beadBuilder({on: [top], path: {along: [circle(100, 30, 17)], aside: off}});
            same("a ring that leaves the plate", code(function () { beside.Commit(); }), 3630114);
        });
        [1e7, -1e7].forEach(function (far) {
            var lost = beadBuilder({on: [top], path: {along: [circle(100, 30, 17)], aside: far}});
            same("kilometres away", code(function () { lost.Commit(); }), 3630114);
        });)");
}

// A size may sit at the very ends of a path of 200, but one at -9 or 207 lies off it and earns a
// note. The beads are still laid, numbered in the order of the places, so the first and the fourth
// are the ones to be told of.
TEST_F(Beads, TellOfSizesOffTheirPath) {
    part("lap", {lower()});
    // The job is written and run by hand here, because the test needs what the run prints to its
    // error stream. The four lines lie 13 apart, at y = 10, 23, 36 and 49, so that no bead of
    // width 4 touches the next.
    write("job.js", basics() + prelude() + R"(
        [-9, 0, 200, 207].forEach(function (place, i) {
            bead({on: [face(part.GetBodies()[0], 100, 30, 0)], path: {along: [line(0, 10 + 13 * i, 200, 10 + 13 * i)]},
                  sizes: place < 100 ? [rectangle(4, 2, place), rectangle(4, 2, 100)] : [rectangle(4, 2), rectangle(4, 2, place)]});
        });)");
    const std::string told = seam("run job.js lap.prt").err;
    for (const char* weld : {"SPW1: note 3630290", "SPW4: note 3630290"}) EXPECT_HOLDS(told, weld);
    // The names must be missing altogether, not just the note: the stations at 0 and 200 are valid
    // and give no cause for any message.
    for (const char* weld : {"SPW2", "SPW3"}) EXPECT_EQ(told.find(weld), std::string::npos) << told;
}

// The cross section stays upright on a slope instead of tilting with it, so the volume goes by the
// horizontal run. The first line runs 100 and climbs 50: 24 * 100 = 2400, where its true length of
// 111.8 would give 2683.
TEST_F(Beads, KeepTheirWidthWhereTheyClimb) {
    // BeadLocation has to be InSpace, or the path would be dropped onto the plate and lose its
    // climb. The bent path has a level run of 63.7 and a steep one of 21.5, and it is laid from
    // both ends because the bend must not depend on the direction.
    on_the_lap(R"(
        var climbing = {along: [curves().CreateLine(at(0, 20, 10), at(100, 20, 60))]};
        holds("upright", bead({on: [top], path: climbing, set: {BeadLocation: Bead.BeadLocationMethod.InSpace}}), 2400);
        var level = [at(20, 20, 10), at(83.7, 20, 10)], top_end = at(83.7 + 21.5, 20, 10 + 47.3), bent = level.concat(top_end);
        [bent, bent.slice().reverse()].forEach(function (p) {
            var path = {along: [curves().CreateLine(p[0], p[1]), curves().CreateLine(p[1], p[2])]};
            holds("from " + p[0].X, bead({on: [top], path: path, set: {BeadLocation: Bead.BeadLocationMethod.InSpace}}), 24 * (63.7 + 21.5));
        });)");
}

// The upper plate begins at y = 40 and the lower one ends at 60, so the lap is 20 wide with its
// middle at y = 50. The gap is 3 high, which the default bead just fills, with its centroid at z =
// 1.5.
TEST_F(Beads, LieInALap) {
    // Centerline needs a curve that runs along the lap; one across it is refused. A line that
    // hangs over is cut at the end of the lap, from 42 to 60, which leaves 18. The offset of 4
    // goes to y = 46 and not 54, since the underside looks down and left and right change places.
    // Two paths with 40 between them become one bead over the full 200, whichever comes first.
    on_the_lap(R"(
        function in_lap(what, o, volume, centroid) {
            o.on = [underside], o.under = [top];
            each(what, function () { holds(what, bead(o), volume, centroid); });
        }
        var centre = {OffsetMethod: QVOpen.Weld.WeldBeadPathBuilder.OffsetMethodType.Centerline};
        in_lap("middle", {path: {along: [edge(plates[1], 100, 40, 3)], set: centre}}, 4800, at(100, 50, 1.5));
        var across = beadBuilder({on: [underside], under: [top], path: {along: [line(50, 41, 50, 59, 3)], set: centre}});
        same("the middle, by a curve across the lap", code(function () { across.Commit(); }), 3630114);
        across.Destroy();
        var short_one = {along: [line(50, 50, 150, 50, 3)]};
        in_lap("short", {path: short_one}, 2400, at(100, 50, 1.5));
        in_lap("extended", {path: short_one, set: {ExtendToBoundary: true}}, 4800, at(100, 50, 1.5));
        in_lap("hanging over", {path: {along: [line(100, 42, 100, 90, 3)]}}, 24 * 18, at(100, 51, 1.5));
        in_lap("aside, as seen on the upper plate", {path: {along: short_one.along, aside: 4}}, 2400, at(100, 46, 1.5));
        var first = {along: [line(0, 50, 80, 50, 3)]}, second = {along: [line(200, 50, 120, 50, 3)]};
        in_lap("bridged", {paths: [first, second]}, 4800, at(100, 50, 1.5));
        first.above = second.above = 1;
        in_lap("bridged above the face", {paths: [second, first]}, 4800, at(100, 50, 2.5));)");
    // The arguments are the face to lie on, the face opposite, the edge and then the diameters.
    // The edge is named by the two faces that meet in it, and its parentheses and bar would mean
    // something to a shell, hence the quotes.
    const std::string script = "run " + in_tree("app/scripts/bead.js") + " lap.prt O3/F.5 O2/F.6 'O3/E(F.3|F.5)' ";
    // Its middle lies on the lower plate, and the upper one 3 above that. The cross section of the second grows from 1
    // to 9 square millimetres times pi, and the radius evenly: a cone.
    const struct {
        // The size is the volume as printed, and lacks is the distance by which the bead misses
        // the upper plate, or nullptr if it touches. With a diameter of 3 it reaches 1.5 up, and 3
        // - 1.5 = 1.5 is missing. For the growing one the thin end counts: 3 - 1 = 2. A diameter
        // of 6 reaches all the way.
        const char *diameters, *size, *lacks;
    } beads[] = {
        {"3", "1413.72", "1.5"}, {"2@0 6@200", "2722.71", "2"}, {"1.7", "453.96", "2.15"}, {"6", "5654.87", nullptr}};
    for (const auto& [diameters, size, lacks] : beads) {
        // Each run writes to a file of its own and leaves lap.prt as it was, so every bead is SPW1
        // again.
        const Outcome o = seam(script + diameters + " -o bead.prt");
        EXPECT_EQ(o.out, fmt::format("laid SPW1  {} mm3, 200 mm long, from 0,50,0\n", size));
        // The whole error output is compared, so a bead that touches both sheets must not cause a
        // message of any kind.
        EXPECT_EQ(o.err,
                  lacks ? fmt::format("SPW1: note 3630235: The bead ends {} short of one of its sheets\n", lacks) : "");
    }
}

// The bead runs along y = 50.
TEST_F(Beads, SayWhereTheyRunOverAHoleOrThroughAPlate) {
    // Cuts a window out of a sheet, from x = 77.3 to 121 and between the two given values of y,
    // deep enough for either plate. The sheet is changed in place, so the tag that came in is the
    // one that goes back.
    const auto pierced = [](BV_ENTITY_t sheet, double from, double to) {
        BV_BODY_boolean_2(sheet, {block({77.3, from, -9}, {121, to, 9})}, {.function = BV_subtract});
        return sheet;
    };
    // Each case has its plates, the words wanted in the note (nullptr if there must be none) and
    // the end of the line that describes the lower face in the listing. The bead is 6 wide, from y
    // = 47 to 53: the first two windows lie under or over it, and the one from 71 to 83 is beyond
    // the lap. The last case picks the lower plate's bottom at z = -2, which looks away from the
    // upper plate.
    const struct {
        BV_list plates;
        const char* told;
        const char* on = " 0  normal 0 0 1";
    } laps[] = {{{pierced(lower(), 43, 55), upper()}, "over a hole, at "},
                {{lower(), pierced(upper(), 46, 56)}, "over a hole, at "},
                {{lower(), pierced(upper(), 71, 83)}, nullptr},
                {{lower(), upper(), block({61.3, 46, 0}, {63, 71, 3})}, "through another plate\n"},
                {{lower(), upper()}, "outside its lap", " -2  normal 0 0 -1"}};
    // The names of the faces are read from the listing for every case, because cutting a window or
    // adding a plate may change them.
    for (const auto& [plates, told, on] : laps) {
        part("told", plates);
        const std::string shown = seam("show told.prt").out;
        // Looks up a face by the centre and normal that the listing prints for it. The text must
        // occur in the listing, and the first face with it wins.
        const auto face_at = [&](const char* middle) { // as "O3/F.5"
            const std::string line = shown.substr(0, shown.find(middle));
            // Every face has a line indented by two spaces. The last such line start before the
            // match is the right one, and 3 skips the line break and the indent to get to the
            // name.
            const std::size_t start = line.rfind("\n  ") + 3;
            return line.substr(start, line.find(' ', start) - start);
        };
        // The upper plate reaches from z = 3 to 5, so the middle of its side at y = 40 lies at z =
        // 4. This side and the underside meet in the edge that the bead starts from.
        const std::string under = face_at(" 3  normal 0 0 -1"), top = face_at(on),
                          side = face_at(" 40 4  normal 0 -1 0");
        // Both names lose their first three characters, the body and the slash, because the edge
        // names the body just once. The upper plate is the second body in each case, and its name
        // here is O3.
        const Outcome o = seam(fmt::format("run {} told.prt {} {} 'O3/E({}|{})' 6", in_tree("app/scripts/bead.js"),
                                           under, top, side.substr(3), under.substr(3)));
        // A note does not stop the bead: it is laid in all the cases, and only the message
        // differs.
        EXPECT_HOLDS(o.out, "laid SPW1");
        if (told) {
            EXPECT_HOLDS(o.err, std::string("SPW1: note 3630301: The bead runs ") + told);
        } else {
            EXPECT_EQ(o.err.find("note"), o.err.npos) << o.err;
        }
    }
}

// The opening reaches from x = 80 to 120 and from y = 43 to 55, right where the middle of the lap
// runs. The bead neither bends round it nor breaks off there, so it keeps the full 4800 and its
// centroid at (100, 50).
TEST_F(Beads, GoStraightOverOpenings) {
    // The drill goes through the lower plate only, which is cut before the part is made. The edge
    // that is picked lies on the upper plate, at y = 40, and is whole.
    const BV_ENTITY_t drill = block({80, 43, -9}, {120, 55, 9}), pierced = lower();
    BV_BODY_boolean_2(pierced, drill, {.function = BV_subtract});
    part("pierced", {pierced, upper()});
    job("pierced", R"(holds("middle", bead({on: [face(plates[1], 100, 70, 3)], under: [face(plates[0], 100, 30, 0)],
                                  path: {along: [edge(plates[1], 100, 40, 3)], set: {OffsetMethod: 1}}}), 4800, at(100, 50, 1.5));)");
}

// The gap leaves 23 of the lap at one end.
TEST_F(Beads, StayOnBothSidesOfAGap) {
    // The cut goes down to z = -1 while the plate reaches to -2. What remains below holds it
    // together, so it is still one body, with two top faces on either side of a groove.
    const BV_ENTITY_t parted = lower();
    BV_BODY_boolean_2(parted, {block({23, -9, -1}, {51, 99, 9})}, {.function = BV_subtract});
    part("parted", {parted, upper()});
    // Both top faces are handed over as the opposite side. The bead must run the whole 200 across
    // the groove, and say so in exactly one diagnostic.
    job("parted", R"(var tops = [face(plates[0], 11, 30, 0), face(plates[0], 125, 30, 0)];
        var over = bead({on: [face(plates[1], 100, 70, 3)], under: tops, path: {along: [edge(plates[1], 100, 40, 3)], set: {OffsetMethod: 1}}});
        near("length", over.GetUserAttribute("Segment Length"), 200);
        same("told", over.GetDiagnostics().map(function (d) { return d.Code; }), 3630301);)");
}

// A bend of radius 12 counts along its middle: 50 + 6π + 50 = 118.85, times 24 is 2852.39. Lifting
// the path by 1 on a flat face changes nothing in that.
TEST_F(Beads, FollowBendsAndCurvedFaces) {
    // The plate lies at z = -200, well away from the pipe. The pipe is made by the kernel
    // directly, in metres, and so stands at x = 500 with a radius of 50 for the script.
    part("forms", {block({0, 0, -202}, {200, 200, -200}),
                   BV_BODY_create_solid_cyl({0.5, 0, 0}, {0, 0, 1}, {1, 0, 0}, 0.05, 0.1)});
    // The tight bend has a radius of 2 under a half width of 4, so the legs overlap inside by a
    // square of 2 by 2: 800 + 9π - 4 is the area. Where the path crosses itself the square of 8 by
    // 8 counts once, which takes 64 * 3 = 192 off. On the pipe the bead stands outwards: a quarter
    // ring from 50 to 52, 6 wide, is 961.33, more than the 942.48 of length times section.
    job("forms", R"(
        var top = face(plates[0], 100, 100, -200), pipe = face(plates[1], 500, 0, 50);
        var bent = [line(10, 10, 60, 10, -200), curves().CreateArc(at(60, 22, -200), X, Y, 12, -90, 0), line(72, 22, 72, 72, -200)];
        holds("bend", bead({on: [top], path: {along: bent}}), 2852.39);
        holds("lifted bend", bead({on: [top], path: {along: bent, above: 1}}), 2852.39);
        var tight = [line(10, 10, 60, 10, -200), curves().CreateArc(at(60, 12, -200), X, Y, 2, -90, 0), line(62, 12, 62, 62, -200)];
        holds("tight bend", bead({on: [top], path: {along: tight}}), 3 * (800 + Math.PI / 4 * 36 - 4));
        var across = [line(20, 100, 120, 100, -200), line(120, 100, 120, 160, -200), line(120, 160, 60, 160, -200), line(60, 160, 60, 80, -200)];
        holds("across itself", bead({on: [top], path: {along: across}}), 24 * 300 - 192);
        holds("ring", bead({on: [top], path: {along: [circle(100, 100, 40, -200)]}}), 6031.86);
        holds("pipe", bead({on: [pipe], path: {along: [curves().CreateArc(at(500, 0, 50), X, Y, 50, 10, 100)]},
                            size: rectangle(6, 2)}), 961.33);)");
}

// Points from above are first put on the panel, so that the curve through them starts out with
// places that lie on the face. What is checked is the stretch between them.
TEST_F(Beads, ThroughPointsLieOnAFreeFormPanel) {
    // These are in millimetres and float at z = 40, above the panel.
    const Point3 above[] = {{-70, -40, 40}, {-35, -10, 40}, {0, 0, 40}, {35, 20, 40}, {70, 10, 40}};
    const BV_ENTITY_t panel = shapes::free_form_panel(0.2, 0.02);
    std::string points;
    for (const Point3& p : above) {
        // The kernel works in metres, so the point is scaled down for the question and the answer
        // is scaled up again.
        const Point3 on = BVP_BODY_FindClosestFaceAndParameters(panel, p * 1e-3)->point * 1e3;
        points += "point(" + std::to_string(on.x) + "," + std::to_string(on.y) + "," + std::to_string(on.z) + "),";
    }
    part("panel", {panel});
    // With a section of 2 by 2 the volume has to be 4 times the length; the tolerance of 2 percent
    // leaves room for the curved face. Then 21 places along the centre line, both ends included,
    // are compared with the nearest point of the panel.
    job("panel", "var through = [" + points + R"(];
        var panel = plates[0].GetFaces()[0], made = bead({on: [panel], path: {along: through}, size: rectangle(2, 2)});
        near("volume", made.GetUserAttribute("Weld Volume"), 4 * made.GetUserAttribute("Segment Length"), 0.02);
        for (var i = 0; i <= 20; ++i) {
            var p = QVOpen.PointCollection(part).CreatePointOnCurve(made.GetCurves()[0], i / 20).GetCoordinates();
            same("on the panel", apart(p, QVOpen.PointCollection(part).CreatePointOnFace(panel, p).GetCoordinates()) < 0.0254, true);
        })");
}

// The second face falls by 60 over 80, which is an angle of 36.87 degrees and a length of 100. A
// TangentAngle of 45 counts it as going on, so the bead gets 200. With 30 it ends at the fold,
// although the path was drawn over both faces.
TEST_F(Beads, GoOnOverTangentFacesWhenAsked) {
    // The profile is in metres and the sheet is 60 wide, so the path at y = 30 runs along its
    // middle.
    part("roof", {shapes::folded_sheet({{0, 0, 0}, {0.1, 0, 0}, {0.18, 0, -0.06}}, {0, 0.06, 0})});
    job("roof", R"(
        var over = [curves().CreateLine(at(0, 30, 0), at(100, 30, 0)), curves().CreateLine(at(100, 30, 0), at(180, 30, -60))];
        function length(angle) {
            return bead({on: [face(plates[0], 50, 30, 0)], path: {along: over}, type: "Tube", size: {set: {TubeDiameter: 2}},
                         set: {FaceInferMethod: Bead.FaceInferMethodType.TangentFaces, TangentAngle: angle}}).GetUserAttribute("Segment Length");
        }
        near("over the fold of 37 degrees", length(45), 200);
        near("up to it", length(30), 100);)");
}

namespace {
// The upper side of a sheet that is folded across its way, in a frame that lies askew.
Point3 askew(double x, double y, double z) {
    // The three axes stand at right angles and have length 1, such as (2, 1, 2) / 3 for x, so this
    // is a pure turn and lengths stay as they are. The script in the test below has the same
    // formula, and the two must agree or its lines would miss the sheets.
    return {(2 * x - 2 * y - z) / 3, (x + 2 * y - 2 * z) / 3, (2 * x + y + 2 * z) / 3};
}
// The slope is measured against the frame's y axis and not against the stretch before, so a sheet
// that turns level again has 0.
struct Stretch {
    double length, slope; // DEGREES
};
struct Folded {
    std::vector<Stretch> way;
    double far = 0; // above the start of the sheet a line may lie so far
};
} // namespace

// Each bead has to cover its sheet from border to border, over all the folds, in both directions
// and without a note. The sheets turn up and down, by as much as 90 degrees.
TEST_F(Beads, LieOnFoldedSheetsFromEndToEnd) {
    const Folded sheets[] = {{{{50, 0}, {45, 55}}},
                             {{{47.3, 0}, {41.9, 90}}},
                             {{{38.1, 0}, {14.7, -90}, {52.6, 0}}},
                             {{{61.7, 0}, {23.4, -45}, {48.9, 0}, {23.4, 45}, {58.2, 0}}, 71.3},
                             {{{33.8, 12.6}, {29.4, 37}, {40.6, -68.1}, {69.1, 22}}}};
    BV_list plates;
    std::string cases;
    for (const Folded& sheet : sheets) {
        // Each sheet is 100 wide and they stand 150 apart, which leaves 50 between neighbours. The
        // count of plates gives the place, so it has to be read before the new one is added.
        const double x = 150. * static_cast<double>(plates.size());
        double y = 0, z = 0, length = 0, shorter = 0; // where it is lifted by 1
        std::vector<Point3> profile{askew(x, 0, 0) * 1e-3};
        // The way runs 37.7 in from one side of the sheet, off its middle, so that a shift to the
        // side can be told from none. There is room for the 8.3 either way.
        std::string way = fmt::format("[{}, 0, 0]", x + 37.7);
        for (std::size_t i = 0; i < sheet.way.size(); ++i) {
            const auto [along, slope] = sheet.way[i];
            // A line lifted by 1 loses the tangent of half the turn on both sides of a fold that
            // rises, and gains it at one that falls. From 0 to 90 degrees that is 2 * tan(45°) =
            // 2, so 47.3 + 41.9 = 89.2 becomes 87.2. The first stretch has no fold before it.
            if (i) shorter += 2 * std::tan((slope - sheet.way[i - 1].slope) / 2 * degrees);
            y += along * std::cos(slope * degrees), z += along * std::sin(slope * degrees), length += along;
            profile.push_back(askew(x, y, z) * 1e-3);
            way += fmt::format(",[{}, {}, {}]", x + 37.7, y, z);
        }
        // The width is a direction and not a place, so the origin is taken off to make a vector of
        // the turned point.
        plates.push_back(shapes::folded_sheet(profile, (askew(100, 0, 0) - Point3{}) * 1e-3));
        cases += fmt::format("{{way: [{}], length: {}, shorter: {}, far: {}}},", way, length, shorter, sheet.far);
    }
    part("folded", plates);
    // Going backwards turns round both the way and the list of faces. Going aside moves along the
    // folds and keeps the length, while going above changes it by what was summed up before. The
    // section is a circle of diameter 3, so the volume is 9π / 4 times the length.
    job("folded", "var sheets = [" + cases + R"(];
        function askew(p) { return at((2 * p[0] - 2 * p[1] - p[2]) / 3, (p[0] + 2 * p[1] - 2 * p[2]) / 3, (2 * p[0] + p[1] + 2 * p[2]) / 3); }
        function drawn(way) { return way.slice(1).map(function (to, i) { return curves().CreateLine(askew(way[i]), askew(to)); }); }
        sheets.forEach(function (s, i) {
            [1, -1].forEach(function (sense) {
                var way = s.way.slice(), faces = plates[i].GetFaces();
                if (sense < 0) way.reverse(), faces.reverse();
                function lies(what, path, length) {
                    each("sheet " + i + what + (sense < 0 ? " from its end" : ""), function (what) {
                        var laid = bead({on: faces, path: path, type: "Tube", size: {set: {TubeDiameter: 3}}});
                        holds(what, laid, Math.PI / 4 * 9 * length);
                        same(what + ", notes", laid.GetDiagnostics().length, 0);
                    });
                }
                lies("", {along: drawn(way)}, s.length);
                lies(" aside", {along: drawn(way), aside: 8.3}, s.length);
                lies(" above", {along: drawn(way), above: 1}, s.length - s.shorter);
                if (s.far) lies(" from far above", {along: drawn([way[0], way[way.length - 1]].map(function (p) { return [p[0], p[1], s.far]; }))}, s.length);
            });
        });)");
}

// One builder goes through all the refusals. After each failed commit the part must be as before,
// and the next step mends the fault, so that just one cause is left for the code that is wanted
// next.
TEST_F(Beads, AreRefusedWithoutATraceAndTheBuilderCommitsOnceMended) {
    // The third plate lies over the lower one from y = 2 to 12, which makes a second overlap
    // beside the usual one. That is what the refusal for two overlaps needs.
    part("lap", {lower(), upper(), block({0, 2, 3}, {200, 12, 5})});
    // The ring of radius 3 is too tight for a bead whose half width is 4. A start of 200 uses up
    // the whole line, and that is refused only as long as it is the sole path: with a second one
    // added the builder commits, and 200 * 24 = 4800 comes from that path alone. One new curve at
    // the end shows that the failed attempts left none behind.
    job("lap", R"(
        var top = face(plates[0], 100, 30, 0), straight = line(0, 20, 200, 20), lone = point(5, 5), beside = line(0, -9, 200, -9);
        var overlapping = line(180, 20, 195, 20), tight = circle(50, 20, 3);
        var undersides = [face(plates[1], 100, 70, 3), face(plates[2], 100, 7, 3)], before = built(), drawn = part.GetCurves().length;
        var b = beadBuilder({on: [top], paths: []}), size = b.GetSizelist().GetContents()[0];
        function refused(what, wanted) {
            same(what, code(function () { b.Commit(); }), wanted);
            same(what + " leaves", built(), before);
        }
        refused("no path", 3630114);
        var path = addPath(b, {along: [lone]});
        refused("one point", 3630119);
        pickCurves(path.GetPathsection(), [beside]);
        refused("beside the plate", 3630114);
        pickCurves(path.GetPathsection(), [straight]);
        var again = addPath(b, {along: [straight]});
        refused("there and back", 3630114);
        pickCurves(again.GetPathsection(), [overlapping]);
        refused("paths that overlap", 3630114);
        b.GetPathlist().Erase(again);
        pickCurves(path.GetPathsection(), [tight]);
        refused("a ring without room for its width", 3630147);
        pickCurves(path.GetPathsection(), [straight]);
        var other = addSize(b, rectangle(4, 4));
        refused("equal stations", 3630117);
        b.GetSizelist().Erase(other);
        size.SetRectanglebase(0);
        refused("no size", 3630147);
        size.SetRectanglebase(8);
        pickFaces(b.GetSelectbottomparts(), undersides);
        set(path, {OffsetMethod: 1});
        refused("two overlaps", 3630004);
        set(path, {OffsetMethod: 0});
        var tolerance = b.GetDistancetolerance();
        [0, -1].forEach(function (none) {
            b.SetDistancetolerance(none);
            refused("a tolerance of " + none, 674028);
        });
        b.SetDistancetolerance(tolerance);
        path.GetStartpath().GetExpression().SetFormula("200");
        refused("used up", 3630114);
        addPath(b, {along: [straight]});
        near("preview", b.CreatePreviewPath().GetLength(), 200);
        holds("without the path that is used up", finish(b), 4800);
        same("curves", part.GetCurves().length, drawn + 1);)");
}

// Both components move by 10 in y. The associative bead goes along, from y = 50 to 60, and the
// fixed one stays where it was laid.
TEST_F(Beads, FollowTheirComponentsUnlessFixedAndCanBeEdited) {
    lap_assembly();
    // The moves take effect on the beads with the update, so it has to run before they are
    // measured.
    job("frame", R"(
        var components = part.GetComponents(), bodies = components.map(function (c) { return c.GetBodies()[0]; });
        function lay(output) {
            return bead({on: [face(bodies[1], 100, 70, 3)], under: [face(bodies[0], 100, 30, 0)], set: {OutputType: output},
                         path: {along: [edge(bodies[1], 100, 40, 3)], set: {OffsetMethod: 1}}});
        }
        var follows = lay(Bead.OutputTypes.Associative), fixed = lay(Bead.OutputTypes.Fixed);
        same("identifiers", [follows.GetUserAttribute("ID"), fixed.GetUserAttribute("ID")], "SPW1,SPW2");
        same("type", fixed.GetUserAttribute("Weld_Type"), "Bead");
        components.forEach(function (c) { QVOpen.Assemblies.ComponentAssembly(part).MoveComponent(c, at(0, 10, 0)); });
        QVOpen.Update.Run();
        holds("follows", follows, 4800, at(100, 60, 1.5));
        holds("fixed", fixed, 4800, at(100, 50, 1.5));)");
    EXPECT_HOLDS(listing("out.prt"), "upper, lower");

    // The second job goes on with the beads of the first and finds the fixed one by its name.
    keep_as("welded");
    // The builder that is destroyed without a commit must leave nothing: had its start of 100
    // stayed, the edited bead would have half the volume. A base of 4 gives 4 * 3 * 200 = 2400.
    // The commit also lays the fixed bead anew, on the plates as they are now, so it comes to y =
    // 60, and undoing the edit brings back both the old size and the old place.
    job("welded", R"(
        var fixed = named("SPW2"), b = builders().CreateWeldBeadBuilder(fixed);
        b.GetPathlist().GetContents()[0].GetStartpath().GetExpression().SetFormula("100");
        b.Destroy();
        session.SetUndoMark(true, "edit");
        b = builders().CreateWeldBeadBuilder(fixed);
        var size = b.GetSizelist().GetContents()[0];
        same("preset", size.GetSizestring(), QVOpen.Weld.WeldBeadSizeBuilder.Size.Custom);
        size.SetRectanglebase(4);
        holds("edited", finish(b), 2400, at(100, 60, 1.5));
        same("no new alert", fixed.GetDiagnostics().length, 0);
        session.UndoToMark("edit");
        holds("undone", fixed, 4800, at(100, 50, 1.5));
        session.Redo();
        holds("redone", fixed, 2400);)");
}

// The script works in inches here, while block still takes millimetres: 254 is 10 inches. The tube
// gets no size, and 1.00531 cubic inches over a line of 8 come from a default diameter of 0.4: π /
// 4 * 0.16 * 8.
TEST_F(Beads, HaveInchDefaultsInAnInchPart) {
    part("inch", {block({0, 0, -2}, {254, 60, 0})}, "--inch");
    job("inch",
        R"(holds("tube", bead({on: [face(plates[0], 5, 1.18, 0)], path: {along: [line(1, 1, 9, 1)]}, type: "Tube", size: {}}), 1.00531);)");
}

// The path can be worked out and read before there is a bead. The offset of 5 takes its end to y =
// 25.
TEST_F(Beads, ShowTheirPathBeforeTheCommitAndTakePointsAsPlaces) {
    // The start point at x = 40 and the second size at 140 give a stretch of 100 that widens from
    // 4 to 8, on average 12 in section, and 60 more with the full 16. Moving the start to 90
    // shortens only the first stretch. Once its points are deleted the bead keeps its last shape.
    // When the bead itself goes, its centre line goes too, and the one curve left is the line that
    // was drawn.
    on_the_lap(R"(
        var b = beadBuilder({on: [top], path: {along: [straight], aside: 5}, sizes: [rectangle(4, 2), rectangle(8, 2)],
                             set: {OutputType: Bead.OutputTypes.Associative}});
        var path = b.GetPathlist().GetContents()[0], found = path.UpdatePath();
        same("evaluation", JSON.stringify(found).indexOf("true") >= 0, true);
        same("laid", xyz(path.GetSweepPath().GetEndPoint()), "200 25 0");
        var start = point(40, 0), full = point(140, 0);
        path.GetStartpath().SetPoint(start);
        b.GetSizelist().GetContents()[1].GetPathlocation().SetPoint(full);
        var made = holds("by points", finish(b), 100 * 12 + 60 * 16);
        same("parents", made.GetNamedParents().length, 2);
        start.SetCoordinates(at(90, 0));
        QVOpen.Update.Run();
        holds("follows its point", made, 50 * 12 + 60 * 16);
        made.Suppress(), made.Unsuppress();
        QVOpen.Update.Run();
        holds("is back", made, 50 * 12 + 60 * 16);
        QVOpen.Update.LogForDeletion([start, full]);
        QVOpen.Update.Run();
        holds("stays without its points", made, 50 * 12 + 60 * 16);
        QVOpen.Update.LogForDeletion([made]);
        QVOpen.Update.Run();
        same("goes with its set and its curve", [built(), part.GetCurves().length], "2,2,1");)");
}

// The opening is off centre, so the frame has a different width on each side: 17, 26, 21 and 27.
// Half of each, counted from the outer border, gives the wanted centroids, for example 104 + 13 =
// 117 and 173 + 13.5 = 186.5.
TEST_F(Beads, BelowALidLieOnTheFrameBesideTheirEdge) {
    const BV_ENTITY_t frame = block({0, 0, -2}, {200, 130, 0}), opening = block({21, 17, -9}, {173, 104, 9});
    BV_BODY_boolean_2(frame, opening, {.function = BV_subtract});
    // The lid is as large as the frame and has no opening, so the strip to be halved can be learnt
    // only from the frame below.
    part("frame", {frame, block({0, 0, 3}, {200, 130, 5})});
    // The bead runs the full length of the edge that is picked, to the outer border at both ends,
    // and not just along the opening.
    job("frame", R"(
        function along(x, y, length, centroid) {
            holds("at " + x + " " + y, bead({on: [face(plates[1], 100, 65, 3)], under: [face(plates[0], 100, 65, 0)],
                                             path: {along: [edge(plates[1], x, y, 3)], set: {OffsetMethod: 1}}}), 24 * length, centroid);
        }
        along(100, 0, 200, at(100, 8.5, 1.5));
        along(100, 130, 200, at(100, 117, 1.5));
        along(0, 65, 130, at(10.5, 65, 1.5));
        along(200, 65, 130, at(186.5, 65, 1.5));)");
}

// The flange reaches from a radius of 30 to 50. The circle that is picked has 45, but the bead has
// to go round at 40: 80π * 24 = 6031.86.
TEST_F(Beads, GoRoundTheMiddleOfAFlangeAndRoundClosedCorners) {
    // Radius and height are in metres here, unlike the numbers given to block.
    const auto disc = [](double radius, double z) {
        return BV_BODY_create_solid_cyl({0, 0, z}, {0, 0, 1}, {1, 0, 0}, radius, 0.002);
    };
    part("flange", {block({-80, -80, -2}, {80, 80, 0}),
                    BV_BODY_boolean_2(disc(0.05, 0.003), disc(0.03, 0.003), {.function = BV_subtract}).bodies.at(0)});
    // The square is drawn with its inside on the left, so a positive offset shrinks it: 80 - 2 *
    // 10 = 60. Four sides times 24 make the 96 for each unit of the side. The corner where the
    // path closes must be filled like the other three, or the volume would fall short.
    job("flange", R"(
        var top = face(plates[0], 0, 0, 0), under = face(plates[1], 0, 0, 3);
        each("flange", function (what) {
            holds(what, bead({on: [under], under: [top], path: {along: [circle(0, 0, 45, 3)], set: {OffsetMethod: 1}}}), 6031.86, at(0, 0, 1.5));
        });
        var square = [line(-40, -40, 40, -40), line(40, -40, 40, 40), line(40, 40, -40, 40), line(-40, 40, -40, -40)];
        [[0, 80], [10, 60], [-10, 100]].forEach(function (c) {
            each("square " + c[1], function (what) { holds(what, bead({on: [top], path: {along: square, aside: c[0]}}), 96 * c[1], at(0, 0, 1.5)); });
        });)");
}

// Halfway between the opening and the border, whichever of them is picked.
TEST_F(Beads, GoRoundALargeOpeningInANarrowLap) {
    // The drill reaches from z = -10 to 10 and so goes through either plate. Its radius of 25
    // leaves just 5 of the plate on the two long sides, but 75 at the ends.
    const auto pierced = [](double z) {
        const BV_ENTITY_t drill = BV_BODY_create_solid_cyl({0.1, 0.03, -0.01}, {0, 0, 1}, {1, 0, 0}, 0.025, 0.02);
        return BV_BODY_boolean_2(block({0, 0, z}, {200, 60, z + 2}), drill, {.function = BV_subtract}).bodies.at(0);
    };
    part("narrow", {pierced(-2), pierced(3)});
    // Half way is 2.5 from the long border and 37.5 from the short one. The bead is 2 wide and
    // reaches 1 further out, hence 1.5 and 36.5, and the same from the other side. The first
    // border is the edge of the opening, the second the four outer sides.
    job("narrow", R"(
        var sides = [[100, 0], [200, 30], [100, 60], [0, 30]];
        [[edge(plates[1], 125, 30, 3)], sides.map(function (p) { return edge(plates[1], p[0], p[1], 3); })].forEach(function (border) {
            each("border of " + border.length, function (what) {
                var ring = bead({on: [level(plates[1], 3)], under: [level(plates[0], 0)], path: {along: border, set: {OffsetMethod: 1}},
                                 size: rectangle(2, 1)}), box = ring.GetBodies()[0].GetBox();
                [[box.Min.X, 36.5], [box.Max.X, 163.5], [box.Min.Y, 1.5], [box.Max.Y, 58.5]].forEach(function (c) {
                    if (Math.abs(c[0] - c[1]) > 0.2) print(what + " reaches to " + c[0] + ", not " + c[1]);
                });
            });
        });)");
}

namespace {
// The outline goes round the strip in order, in millimetres and in coordinates of its own, and the
// curves that are picked must come first. The name ends up between single quotes in the script and
// must not contain one.
struct Strip {
    const char* name;
    std::vector<std::vector<Point3>> outline; // points on each of its curves; straight lines join them
    double length;                            // of its middle, which lies between these points; 0: it has none
    Point3 start{}, end{};
    std::size_t picked = 1; // so many curves of the outline
    double rounding = 5e-4; // of the length, at corners
};
// Gives nine points evenly spread over the angle, the first and the last exactly at its ends. With
// from greater than to it runs clockwise, which an outline needs for its inner side.
std::vector<Point3> arc(double radius, double from, double to, Vector3 centre = {}) { // DEGREES
    std::vector<Point3> points;
    for (int i = 0; i <= 8; ++i) {
        const double a = (from + (to - from) * i / 8) * degrees;
        points.push_back(Point3{radius * std::cos(a), radius * std::sin(a), 0} + centre);
    }
    return points;
}
// Turning the list round puts the wanted side first, where the test picks from. The stem is 22
// wide and centred at x = 120, and the bar is 24 high with its middle at y = 12.
std::vector<std::vector<Point3>> t_shape(std::size_t first) { // from that side on
    const std::vector<Point3> corners{{0, 0, 0},     {231, 0, 0},   {231, 24, 0}, {131, 24, 0},
                                      {131, 142, 0}, {109, 142, 0}, {109, 24, 0}, {0, 24, 0}};
    std::vector<std::vector<Point3>> sides;
    for (std::size_t i = first; i < first + 8; ++i) sides.push_back({corners[i % 8], corners[(i + 1) % 8]});
    return sides;
}
// The outer arc goes forth and the inner one back, and the straight ends between them are added
// when the plate is built. The middle has the mean radius: 260 for the wheel arch, over 90 degrees
// a length of 408.4.
Strip arch(const char* name, double inner, double outer, double angle) {
    const auto middle = arc((inner + outer) / 2, 0, angle);
    return {name,
            {arc(outer, 0, angle), arc(inner, angle, 0)},
            (inner + outer) / 2 * angle * degrees,
            middle[0],
            middle[8]};
}
} // namespace

// What counts as the middle depends on the curves that are picked, so the T appears four times
// with different sides first. If an end of a strip is picked there is no middle to follow, and the
// commit is refused.
TEST_F(Beads, KeepToTheMiddleOfAStripUpToItsEnds) {
    // With a corner the middle turns 13.8 inside both outer sides: 246.8 - 13.8 = 233 and 151 -
    // 13.8 = 137.2. Round a T it is 231 - 120 = 111 and then 142 - 12 = 130. Round ends belong to
    // the strip, so 9.1 is added on both sides.
    const Strip strips[] = {
        arch("wheel arch", 250, 270, 90),
        arch("short arch", 251.3, 270.1, 20.7),
        arch("long arch", 250, 270, 120),
        arch("half a ring", 31.7, 52.3, 178),
        arch("more than that", 191.9, 228.1, 222.9),
        {"aslant",
         {{{0, 0, 0}, {173.1, 0, 0}}, {{190.4, 17.3, 0}, {17.3, 17.3, 0}}},
         173.1,
         {8.65, 8.65, 0},
         {181.75, 8.65, 0}},
        {"wider than long",
         {{{0, 0, 0}, {91.3, 0, 0}}, {{91.3, 137.9, 0}, {0, 137.9, 0}}},
         91.3,
         {0, 68.95, 0},
         {91.3, 68.95, 0}},
        {"the end of a strip", {{{0, 0, 0}, {23.4, 0, 0}}, {{23.4, 171.3, 0}, {0, 171.3, 0}}}, 0},
        {"between reliefs", // beside which only 1.5 of the corners are left
         {{{0, 0, 0}, {301.3, 0, 0}},
          {{301.3, 1.5, 0}, {294.1, 1.5, 0}},
          {{294.1, 20.6, 0}, {7.2, 20.6, 0}},
          {{7.2, 1.5, 0}, {0, 1.5, 0}}},
         286.9,
         {7.2, 10.3, 0},
         {294.1, 10.3, 0}},
        {"much tapered", // by 11.31 degrees: what is equally far from both sides lies at 0.4951 of their distance
         {{{0, 0, 0}, {200, 0, 0}}, {{200, 20, 0}, {0, 60, 0}}},
         200.98,
         {0, 29.71, 0},
         {200, 9.9, 0}},
        {"tapered",
         {{{0, 0, 0}, {211.3, 0, 0}}, {{211.3, 14, 0}, {0, 26, 0}}},
         std::hypot(211.3, 6),
         {0, 13, 0},
         {211.3, 7, 0}},
        {"with a bend",
         {{{58, -181.7, 0}, {58, 0, 0}},
          arc(58, 0, 90),
          {{0, 58, 0}, {-95.3, 58, 0}},
          {{-95.3, 40, 0}, {0, 40, 0}},
          arc(40, 90, 0),
          {{40, 0, 0}, {40, -181.7, 0}}},
         181.7 + 95.3 + 49 * 90 * degrees,
         {49, -181.7, 0},
         {-95.3, 49, 0},
         3},
        {"with a corner",
         {{{0, 0, 0}, {246.8, 0, 0}},
          {{246.8, 0, 0}, {246.8, 151, 0}},
          {{219.2, 151, 0}, {219.2, 27.6, 0}},
          {{219.2, 27.6, 0}, {0, 27.6, 0}}},
         233 + 137.2,
         {0, 13.8, 0},
         {233, 151, 0},
         2},
        {"up to an inner corner",
         {{{150.9, 213.7, 0}, {150.9, 48.3, 0}},
          {{150.9, 48.3, 0}, {0, 48.3, 0}},
          {{0, 0, 0}, {200, 0, 0}},
          {{200, 0, 0}, {200, 213.7, 0}}},
         213.7,
         {175.45, 213.7, 0},
         {175.45, 0, 0}},
        {"along a T", t_shape(0), 231, {0, 12, 0}, {231, 12, 0}},
        {"up a T", t_shape(3), 142, {120, 0, 0}, {120, 142, 0}},
        {"round a T", t_shape(2), 111 + 130, {231, 12, 0}, {120, 142, 0}, 2},
        {"the end of a T", t_shape(4), 0},
        {"a short L",
         {{{0, 0, 0}, {71, 0, 0}},
          {{71, 0, 0}, {71, 26, 0}},
          {{71, 26, 0}, {26, 26, 0}},
          {{26, 26, 0}, {26, 53, 0}},
          {{26, 53, 0}, {0, 53, 0}}},
         71,
         {0, 13, 0},
         {71, 13, 0}},
        {"with round ends",
         {{{0, 0, 0}, {155.5, 0, 0}},
          arc(9.1, -90, 90, {155.5, 9.1, 0}),
          {{155.5, 18.2, 0}, {0, 18.2, 0}},
          arc(9.1, 90, 270, {0, 9.1, 0})},
         155.5 + 18.2,
         {-9.1, 9.1, 0},
         {164.6, 9.1, 0}},
        {"with one round corner", // opposite the side that is picked
         {{{0, 0, 0}, {220.3, 0, 0}},
          {{220.3, 0, 0}, {220.3, 10, 0}},
          arc(12, 0, 90, {208.3, 10, 0}),
          {{208.3, 22, 0}, {0, 22, 0}}},
         220.3,
         {0, 11, 0},
         {220.3, 11, 0}},
        {"with round corners",
         {{{0, 0, 0}, {155.5, 0, 0}},
          arc(5, -90, 0, {155.5, 5, 0}),
          arc(5, 0, 90, {155.5, 13.2, 0}),
          {{155.5, 18.2, 0}, {0, 18.2, 0}},
          arc(5, 90, 180, {0, 13.2, 0}),
          arc(5, 180, 270, {0, 5, 0})},
         155.5 + 10,
         {-5, 9.1, 0},
         {160.5, 9.1, 0}},
    };
    // The base lies under all the strips. They stand 600 apart, the last of the 22 at y = 12600,
    // so a longer table may need a longer base.
    BV_list plates{block({-400, -400, -2}, {400, 13600, 0})};
    std::string cases;
    for (const Strip& s : strips) {
        // The base is in the list already and is taken off the count, so the first strip stands at
        // 0. The height of 3 leaves the usual gap above the base.
        const Vector3 place{0, 600. * static_cast<double>(plates.size() - 1), 3};
        BV_list curves;
        std::optional<Point3> last;
        // Joins the end of the last curve to the next start by a straight line. If the two already
        // meet there is nothing to add, as a line without length would be no use in an outline.
        // Both points are in metres by now.
        const auto go_on = [&](const Point3& to) {
            if (last && distance(*last, to) > 1e-6) curves.push_back(BVP_BCURVE_create_line_segment(*last, to));
        };
        std::vector<Point3> points;
        for (const auto& curve : s.outline) {
            points.clear();
            for (const Point3& p : curve) points.push_back(Point3{} + (p + place - Point3{}) * 1e-3);
            go_on(points.front());
            curves.push_back(CurveThrough(points));
            last = points.back();
        }
        // Closes the outline, from the last curve back to where the first began.
        go_on(Point3{} + (s.outline[0][0] + place - Point3{}) * 1e-3);
        const BV_ENTITY_t plate = FlatSheet(curves);
        // The flat sheet lies at z = 3 and is drawn 2 upwards, so its underside stays at 3, where
        // the script looks for it.
        BV_BODY_sweep(plate, {0, 0, 0.002}, false);
        plates.push_back(plate);
        std::string side;
        for (std::size_t i = 0; i < s.picked; ++i) {
            // The points of the outline are still in the strip's own coordinates, so its place has
            // to be added before the script can look for the edge.
            const Point3 p = middle(s.outline[i].front(), s.outline[i].back()) + place;
            side += fmt::format("edge(plates[{}], {}, {}, 3),", plates.size() - 1, p.x, p.y);
        }
        // The order of the values is what the script relies on: s[0] is the name, s[1] the length,
        // s[2] the edges, s[3] the tolerance, and from s[4] on come the two ends.
        cases += fmt::format("['{}', {}, [{}], {}, at({}, {}), at({}, {})],", s.name, s.length, side, s.rounding,
                             s.start.x, s.start.y + place.y, s.end.x, s.end.y + place.y);
    }
    part("strips", plates);
    // The strips are counted from plates[1], since plates[0] is the base. A length of 0 means that
    // the commit must fail. The bead may run either way, so each wanted end is compared with the
    // nearer end of the centre line, at that line's own height, and may be 0.1 off.
    job("strips", "var strips = [" + cases + R"(], top = face(plates[0], 0, 4200, 0);
        strips.forEach(function (s, i) {
            each(s[0], function (what) {
                var builder = beadBuilder({on: [level(plates[i + 1], 3)], under: [top], type: "Tube",
                                           path: {along: s[2], set: {OffsetMethod: 1}}, size: {set: {TubeDiameter: 3}}});
                if (!s[1]) {
                    same(what, code(function () { builder.Commit(); }), 3630114);
                    return builder.Destroy();
                }
                var made = finish(builder);
                near(what, made.GetUserAttribute("Segment Length"), s[1], s[3]);
                var line = made.GetCurves()[0], ends = [line.GetStartPoint(), line.GetEndPoint()];
                s.slice(4).forEach(function (p) {
                    p.Z = ends[0].Z;
                    var off = Math.min(apart(p, ends[0]), apart(p, ends[1]));
                    if (off > 0.1) print(what + " ends " + off + " beside its middle");
                });
            });
        });)");
}
