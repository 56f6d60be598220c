// Sheets folded one inside the other: each flange that lies on another gets a row of its own.
#include "host/kernel/curve.h"
#include "tests/jobs/point/sheets.h"
#include <fmt/format.h>

namespace {
BV_ENTITY_t angle(const Point3& lo, const Point3& hi, double t) { // open towards higher x and y
    return without(box(lo, hi), box({lo.x + t, lo.y + t, lo.z - 1}, {hi.x + 1, hi.y + 1, hi.z + 1}));
}
BV_ENTITY_t pan(const Point3& lo, const Point3& hi, double t) { // open at the top, and closed in its corners
    return without(box(lo, hi), box({lo.x + t, lo.y + t, lo.z + t}, {hi.x - t, hi.y - t, hi.z + 1}));
}
BV_ENTITY_t lid(const Point3& lo, const Point3& hi, double t) {
    return without(box(lo, hi), box({lo.x + t, lo.y + t, lo.z - 1}, {hi.x - t, hi.y - t, hi.z - t}));
}
BV_ENTITY_t channel(const Point3& lo, const Point3& hi, double t, bool open_above) { // along y
    const double below = open_above ? lo.z + t : lo.z - 1, above = open_above ? hi.z + 1 : hi.z - t;
    return without(box(lo, hi), box({lo.x + t, lo.y - 1, below}, {hi.x - t, hi.y + 1, above}));
}
BV_ENTITY_t bent(double radius, double t) { // round x = y = 30, with flanges of 22 behind that
    const BV_ENTITY_t bend = without(rod({30, 30, 0}, radius + t, 203), rod({30, 30, -1}, radius, 205));
    const double low = 30 - radius - t, high = 30 - radius;
    const BV_ENTITY_t corner =
        without(without(bend, box({30, -1, -1}, {61, 61, 204})), box({-1, 30, -1}, {61, 61, 204}));
    BV_BODY_boolean_2(corner, {box({30, low, 0}, {52, high, 203}), box({low, 30, 0}, {high, 52, 203})},
                      {.function = BV_unite});
    return corner;
}
BV_ENTITY_t hemmed(bool is_folded_up) { // its fold reaches 9.3 over another sheet of 1.2, between y = 1 and 2.2
    const BV_ENTITY_t both = without(box({0, 0, 0}, {60, 3.2, 203}), box({1, 1, -1}, {61, 2.2, 204}));
    return without(both, is_folded_up ? box({9.3, 2, -1}, {61, 4, 204}) : box({9.3, -1, -1}, {61, 1.1, 204}));
}
BV_ENTITY_t cabinet_side() { // with flanges in front and behind
    return without(box({0, 0, 0}, {18.5, 287.5, 403}), box({1.5, 1.5, -1}, {19, 286, 404}));
}

class Folded : public Sheets {
  protected:
    // In a place where no length or direction is a round number.
    Outcome weld_leaning(const BV_list& sheets) const {
        const Matrix3 axes = MTX3_init_z({0.31, -0.52, 0.67});
        for (const BV_ENTITY_t sheet : sheets)
            BV_BODY_transform(sheet, BV_TRANSF_create(MTX4_csys_to_csys({}, {1, 0, 0}, {0, 1, 0}, {0.31, -0.27, 0.13},
                                                                        axes.x, axes.y)));
        assemble(sheets);
        const Outcome o = seam("run " + in_tree("app/scripts/spots.js") + " lap.prt -o lap.prt");
        EXPECT_EQ(o.status, 0) << o.err;
        EXPECT_EQ(o.out.find("less than"), o.out.npos) << o.out;
        return o;
    }
    std::string spots_on_each_flange() const { // which all look in other directions
        return weld(R"(
            var flanges = {};
            welds().forEach(function (f) {
                var z = axis(f), way = [z.X, z.Y, z.Z].map(function (x) { return Math.round(9 * x); }).join();
                flanges[way] = (flanges[way] || 0) + 1;
            });
            print(Object.keys(flanges).map(function (way) { return flanges[way]; }).sort().join(" "));)");
    }
};
} // namespace

// Rows start and end 15 from the ends of a flange, and need a spot every 54.
TEST_F(Folded, EachFlangeGetsItsRow) {
    const struct {
        const char* what;
        std::function<BV_list()> sheets;
        const char* spots;
    } nests[] = {
        {"angles",
         [] {
             return BV_list{angle({}, {60, 60, 237.3}, 1.5), angle({1.5, 1.5, 0}, {41.5, 41.5, 237.3}, 1.5)};
         },
         "5 5"},
        {"sheets bent round a radius of 20",
         [] {
             return BV_list{bent(20, 1.5), bent(18.8, 1.2)};
         },
         "5 5"},
        {"a pan behind a narrow flange",
         [] {
             return BV_list{angle({}, {15.1, 287.5, 503}, 1.5), pan({1.5, 1.5, 0}, {610, 284.5, 14.4}, 1.5)};
         },
         "1 6"},
        {"a lid on a box",
         [] {
             return BV_list{pan({}, {384.9, 172.9, 54.3}, 0.8), lid({-1.5, -1.5, 41.9}, {386.4, 174.4, 55.8}, 1.5)};
         },
         "4 4 8 8"},
        {"a channel in another, and one over both",
         [] {
             return BV_list{channel({}, {60, 121.7, 40}, 1.5, true),
                            channel({1.5, 0, 1.5}, {58.5, 121.7, 40}, 1.2, true),
                            channel({-1, 0, 3}, {61, 121.7, 60}, 1, false)};
         },
         "3 3 3"},
        {"a plate whose edge laps the wall by 0.2, above the bend",
         [] {
             return BV_list{bent(1, 1.5), box({29.4, 29, 0}, {52, 30.2, 203})};
         },
         "5"},
        {"a sheet beside a hem, which it touches with both sides",
         [] {
             return BV_list{hemmed(true), box({1.1, 1, 0}, {40, 2.2, 203})};
         },
         "5"},
        {"the same with the hem on its other side",
         [] {
             return BV_list{hemmed(false), box({1.1, 1, 0}, {40, 2.2, 203})};
         },
         "5"},
    };
    for (const auto& [what, sheets, spots] : nests) {
        weld_leaning(sheets());
        EXPECT_EQ(spots_on_each_flange(), spots + std::string("\n")) << what;
    }
}

// The site allows 0.5 between sheets. The lap needs 5 spots between its ends at 15.
TEST_F(Folded, SheetsThatLieApartGetNoSpotsAndAreNamedHoweverTheyLean) {
    for (const auto& [gap, is_apart] : {std::pair{0., false}, {0.43, false}, {0.52, true}, {1.1, true}}) {
        const Outcome laid =
            weld_leaning({box({0, 0, 0}, {203.3, 61.7, 1.2}), box({0, 21.9, 1.2 + gap}, {203.3, 97.1, 2.3 + gap})});
        EXPECT_HOLDS(laid.out, is_apart ? "no new welds\n" : ", 5: SPW1-SPW5\n");
        EXPECT_EQ(laid.err.find(fmt::format(" ({} mm): Weld_Advisor_ResSpotMaxFaceDistance_MU ", gap)) != laid.err.npos,
                  is_apart)
            << laid.err;
        if (is_apart) continue;
        const std::string told = seam("run " + in_tree("app/scripts/advisor.js") + " lap.prt report.xml").out;
        EXPECT_EQ(told.find("StackUpGap"), told.npos) << told;
    }
}

// The flanges of side and pan lie behind each other on the back. The other flange of the side looks at the back, too.
TEST_F(Folded, InACornerOneSpotJoinsAllThreeSheets) {
    weld_leaning({cabinet_side(), box({0, 287.5, 0}, {613, 288.7, 403}), pan({1.5, 1.5, 0}, {611.5, 286, 21.5}, 1.5)});
    EXPECT_EQ(weld("print(welds().filter(function (f) { return f.GetUserAttribute('Connected Part 3'); }).length);"),
              "1\n");
    const std::string told = seam("run " + in_tree("app/scripts/reconnect.js") + " lap.prt").out;
    EXPECT_EQ(told.find("do not join"), told.npos) << told;
}

// About 11 from the corner on either side of it, where the site wants 25: the 4 of one row stand between the 5 of the
// other, 51.8 apart.
TEST_F(Folded, SpotsRoundACornerStandBetweenEachOther) {
    assemble({angle({}, {22.3, 22.3, 237.3}, 1.5), angle({1.5, 1.5, 0}, {22.3, 22.3, 237.3}, 1.5)});
    const std::string scripts = "run " + in_tree("app/scripts/"), again = scripts + "spots.js lap.prt";
    const Outcome o = seam(again + " -o lap.prt");
    EXPECT_HOLDS(o.out, ", 9: ");
    EXPECT_EQ(o.out.find("less than"), o.out.npos) << o.out;
    seam(scripts + "delete.js lap.prt SPW2 SPW5 SPW8 -o lap.prt");
    EXPECT_HOLDS(seam(again).out, "room for 3 more");
    const Outcome filled = seam(again + " fill");
    EXPECT_HOLDS(filled.out, ", 3: SPW");
    EXPECT_EQ(filled.out.find("less than"), filled.out.npos) << filled.out;
}

// The rows on two walls of 40 stand 28 from each other. The least distance of the site, 25, allows that; for the 50 of
// a table they need 41 along the corner, too, and flanges of 43 have 30.5.
TEST_F(Folded, TheLimitThatRefusesSpotsRoundACornerIsNamed) {
    const std::string scripts = "run " + in_tree("app/scripts/"), table = "ResSpotTblSpacingPerPanelCombination";
    write("site.txt", "Weld_Advisor_" + table + " = spacings.csv\n");
    const std::string sites = " --defaults site.txt -o lap.prt",
                      check = scripts + "advisor.js lap.prt report.xml" + sites;
    for (const double length : {237.3, 43.}) {
        assemble({angle({}, {41.5, 41.5, length}, 1.5), angle({1.5, 1.5, 0}, {41.5, 41.5, length}, 1.5)});
        for (const std::string sheet : {"S1.prt", "S2.prt"})
            seam(scripts + "attribute.js " + sheet + " part THICKNESS 1.5 -o " + sheet);
        write("spacings.csv", "From,To,Spacing\n0.5,3,50\n");
        const std::string laid = seam(scripts + "spots.js lap.prt 60" + sites).out, checked = seam(check).out;
        for (const auto& [told, limit] : {std::pair{laid, "the limit is that of Weld_Advisor_" + table},
                                          {checked, "SpacingPerPanelCombination, less than 50 mm: "}}) {
            EXPECT_EQ(told.find("less than") == told.npos, length > 50) << told;
            EXPECT_EQ(told.find(limit) == told.npos, length > 50) << told;
            EXPECT_EQ(told.find("MinimumSpacing_MU"), told.npos) << told;
        }
    }
    write("spacings.csv", "From,To,Spacing\n0.5,3,27\n");
    const std::string lowered = seam(check).out;
    EXPECT_EQ(lowered.find("less than"), lowered.npos) << lowered;
}

// Only the metal of the walls leads from one flange to the next. Flanges of 366.7 take 8 spots, and those of 250.9 six.
TEST_F(Folded, FlangesBetweenReliefsGetARowEach) {
    const double x = 403.1, y = 287.3, flange = 18.2;
    BV_ENTITY_t pan = box({flange, flange, 0}, {x - flange, y - flange, 31});
    BV_BODY_boolean_2(pan, box({0, 0, 0}, {x, y, 1.2}), {});
    pan = without(pan, box({flange + 1.2, flange + 1.2, -1}, {x - flange - 1.2, y - flange - 1.2, 29.8}));
    for (const double right : {-1., x - flange})
        for (const double behind : {-1., y - flange})
            pan = without(pan, box({right, behind, -1}, {right + flange + 1, behind + flange + 1, 2}));
    assemble({pan, box({-1, -1, -0.8}, {x + 1, y + 1, 0})});
    ASSERT_EQ(seam("run " + in_tree("app/scripts/spots.js") + " lap.prt -o lap.prt").status, 0);
    EXPECT_EQ(weld(R"(
        function row(along, test) {
            var at = welds().map(place).filter(test).map(function (p) { return p[along]; }).sort(function (a, b) { return a - b; });
            return [at.length, at[0].toFixed(0), at[at.length - 1].toFixed(0)].join(" ");
        }
        print([row("X", function (p) { return p.Y < 18.2; }), row("X", function (p) { return p.Y > 269.1; }),
               row("Y", function (p) { return p.X < 18.2; }), row("Y", function (p) { return p.X > 384.9; })].join(", "));)"),
              "8 33 370, 8 33 370, 6 33 254, 6 33 254\n");
}
