// Fillet welds take the faces that were found, and are built on them.
#include "host/feature/links.h"
#include "host/feature/smart.h"
#include "host/part/xform.h"
#include "host/system/defaults.h"
#include "tests/weld/tools/finder/assembly.h"
#include "weld/base/feature/connected_parts.h"
#include "weld/base/feature/dependents.h"
#include "weld/base/reconnect/sections.h"
#include "weld/base/reconnect/take_faces.h"
#include <numbers>

using namespace assembly;
using Titles = std::vector<std::string>;
using Features = std::vector<FEATURE_RECORD*>;

namespace {
// Fixture with a floor whose top lies at z = 0. repair() runs the search and hands the faces to
// the weld, and expect() then checks the rebuilt weld. A fillet with legs of 5 has a section of 5
// * 5 / 2 = 12.5, so a length of 100 gives the volume 1250 used below.
class Reconnect : public Assembly {
  protected:
    void SetUp() override {
        Assembly::SetUp();
        floor = add("floor", block({0, 0, -10}, {200, 100, 0}));
    }
    tag_t top() const { return face(floor, {20, 50, 0}); }
    static Weld::FilletWeldParms& parms(const FEATURE_RECORD* weld) { return *parms_of<Weld::FilletWeldParms>(weld); }
    // Side 0 belongs to the first face given to fillet() and side 1 to the second. A face of the
    // work part itself needs no link, and the answer is then empty.
    static Features links(const FEATURE_RECORD* weld, std::size_t side) {
        return WELDPT_ask_links_of_collector(parms(weld).Inputs().faces[side]);
    }

    // Answers the links that were given up; they are deleted.
    static tag_list repair(FEATURE_RECORD* weld) {
        FaceSets sets;
        for (const Found& found : find(weld->ask_tag())) {
            // A side gets its set even if nothing was found there, so that the index of a set
            // stays that of its side. A missing face comes as tag 0 and is left out.
            tag_list& faces = sets.faces.emplace_back();
            for (const auto& [face, code] : found)
                if (face) faces.push_back(face);
        }
        // Links that are no longer needed are answered, not deleted. They are logged here and go
        // in the update, so the tags handed back are good for comparison alone.
        const tag_list unused = parms(weld).UpdateFromConnectedFaceFinder(sets, false);
        for (const tag_t link : unused) UPDATE_log_object_to_delete(link);
        EXPECT_EQ(UPDATE_do_update().code, 0);
        return unused;
    }
    static Titles notes(const FEATURE_RECORD* weld) {
        Titles texts;
        for (const FREC_diagnostic& d : weld->AskDiagnostics()) texts.push_back(d.text);
        return texts;
    }
    // The diagnostics must equal told, in the same order; left out, it demands that there are
    // none. The volume may be off by a thousandth of itself, which is 1.25 for 1250.
    static void expect(FEATURE_RECORD* weld, double volume, const Titles& titles, const Titles& told = {}) {
        EXPECT_EQ(weld->AskLastError(), 0);
        EXPECT_NEAR(toy::volume(*weld), volume, volume * 1e-3);
        EXPECT_EQ(Weld::AskConnectedPartTitles(weld->ask_tag()), titles);
        EXPECT_FALSE(parms(weld).AreLinksBroken());
        EXPECT_EQ(notes(weld), told);
    }
    static Point3 centre(const FEATURE_RECORD* weld) { return parms(weld).GetFeatureCenterLocation(); }
    tag_t floor{};
};
} // namespace

// The wall is replaced twice: by one of 80, which gives 80 * 12.5 = 1000, and then by two of 30
// each, which give 60 * 12.5 = 750.
TEST_F(Reconnect, LinksTheNewWallAndGivesUpTheLinkOfTheOldOne) {
    const tag_t wall = add("wall", block({100, 0, 0}, {110, 100, 50}));
    FEATURE_RECORD* weld = fillet(top(), face(wall, {110, 50, 20}))[0];
    remove(wall);
    const tag_t shorter = add("shorter", block({100, 0, 0}, {110, 80, 50}), 1); // drawn in inches
    repair(weld);
    expect(weld, 1000, {"floor", "shorter"});
    EXPECT_FALSE(parms(weld).GetChecksumInfo()->GetAlertFlag());
    const Features of_floor = links(weld, 0), of_wall = links(weld, 1);
    ASSERT_EQ(of_wall.size(), 1u);
    // The weld is built on the link, so the link has to stand before it in the order of features,
    // although it was made later.
    EXPECT_LT(of_wall[0]->time_stamp(), weld->time_stamp());
    EXPECT_EQ(ES_ask_entity_layer(FREC_ask_body_eid(*of_wall[0])), WELD_ask_pref_construction_layer());

    const tag_t old = of_wall[0]->ask_tag();
    remove(shorter);
    add("a", block({100, 0, 0}, {110, 30, 50}));
    add("b", block({100, 30, 0}, {110, 60, 50}));
    // Just the wall's link is given up. The floor is found again and keeps the very same link, as
    // the comparison with of_floor shows.
    EXPECT_EQ(repair(weld), tag_list{old});
    expect(weld, 750, {"floor", "b", "a"});
    EXPECT_EQ(links(weld, 0), of_floor);

    // Deleting the set takes its weld along. After that the part must be empty, without a link in
    // use or one left over from an earlier repair.
    UPDATE_log_object_to_delete(Weld::SetOf(*weld)->ask_tag());
    UPDATE_do_update();
    EXPECT_EQ(FREC_ask_all_frecs_of_part(part), Features{}) << "the links go with the weld";
}

TEST_F(Reconnect, KeepsALinkThatAnotherFeatureUses) {
    const tag_t wall = add("wall", block({100, 0, 0}, {110, 100, 50}));
    FEATURE_RECORD* weld = fillet(top(), face(wall, {110, 50, 20}))[0];
    // The weld picked the faces of the plates themselves. A repair with unchanged plates puts
    // links in their place, whose faces the bead can then take.
    repair(weld);
    toy::make<toy::Bead>({{"2"}, WELDPT_ask_faces_of_features(links(weld, 0))});
    // Hidden plates are passed over by the search, so the floor can stay for the bead and still be
    // lost to the weld.
    ES_write_blank_status(floor, 1);
    add("new", block({50, 0, -10}, {200, 100, 0}));
    // The floor's link has lost the weld but still feeds the bead. If it were answered here,
    // repair() would delete it and take the bead's faces away.
    EXPECT_EQ(repair(weld), tag_list{});
    expect(weld, 1250, {"new", "wall"});
}

// The weld has three segments of 10 * 12.5 = 125 each. Repairing the first has to carry the other
// two along, and none may shift from its place.
TEST_F(Reconnect, MovesAllSegmentsOfAnIntermittentWeld) {
    const tag_t wall = add("wall", block({100, 0, 0}, {110, 100, 50}));
    const Features welds = fillet(top(), face(wall, {110, 50, 20}), intermittent);
    ASSERT_EQ(welds.size(), 3u);
    std::vector<Point3> places;
    for (const FEATURE_RECORD* weld : welds) places.push_back(centre(weld));
    remove(wall);
    remove(floor);
    add("taller", block({100, 0, 0}, {110, 100, 90}));
    add("near", block({0, 0, -10}, {200, 50, 0}));
    add("far", block({0, 50, -10}, {200, 100, 0}));
    repair(welds[0]);
    for (std::size_t i = 0; i < 3; ++i) {
        EXPECT_NEAR(toy::volume(*welds[i]), 125, 1e-3);
        EXPECT_LT(distance(centre(welds[i]), places[i]), 1e-3);
        const Titles titles = Weld::AskConnectedPartTitles(welds[i]->ask_tag());
        // The floor is now split at y = 50, yet each segment has to name both halves. The order of
        // the titles is left open.
        EXPECT_TRUE(std::ranges::is_permutation(titles, Titles{"near", "far", "taller"}));
    }
}

TEST_F(Reconnect, TakesTheOutsideOfAnotherTube) {
    // The bore starts 5 below the tube and ends 5 above it, so the subtraction leaves no skin over
    // the ends. A radius of 25 outside goes with 24.2 inside.
    const auto tube = [](double r) {
        return combined(rod(r, 80, at(100, 50, 0)), rod(r - 0.8, 90, at(100, 50, -5)), BV_subtract);
    };
    const tag_t old = add("tube", tube(25));
    FEATURE_RECORD* weld = fillet(top(), face(old, {126, 50, 40}))[0];
    remove(old);
    // The new outside is 25.6 - 25 = 0.6 away from the old one, the new inside 25 - 24.8 = 0.2.
    // Distance alone would choose wrongly; what tells them apart is that the inside looks towards
    // the axis.
    const tag_t wider = add("wider", tube(25.6)); // its inside lies nearer to the old weld than its outside
    EXPECT_EQ(find(weld->ask_tag())[1], (Found{{face(wider, {126, 50, 40}), WELD_ADV_code::other_part}}));
    repair(weld);
    // The section of 12.5 travels round the circle of its centroid, which lies a third of the leg
    // outside the tube, at 25.6 + 5 / 3 = 27.27. That makes about 2141.5.
    expect(weld, 2 * std::numbers::pi * (25.6 + 5. / 3) * 12.5, {"floor", "wider"});
}

TEST_F(Reconnect, FollowsAFreeFormPanel) {
    remove(floor);
    const tag_t old = add("dome", dome()), rib = add("rib", block({140, -40, -20}, {150, 40, 80}));
    FEATURE_RECORD* weld = fillet(face(old, {}), face(rib, {150, 0, 50}))[0];
    remove(old);
    const tag_t higher = add("higher", panel(8.3, 25.3));
    repair(weld);
    // A weld made anew on the same two faces serves as the measure for volume, place and
    // diagnostics, as there is no simple formula for a curved panel.
    const FEATURE_RECORD* fresh = fillet(face(higher, {}), face(rib, {150, 0, 50}))[0];
    expect(weld, toy::volume(*fresh), {"higher", "rib"}, notes(fresh)); // its ends lean out beyond the rib
    EXPECT_LT(distance(centre(weld), centre(fresh)), 1e-2);
}

TEST_F(Reconnect, StaysOnItsSideOfASheetThatLooksTheOtherWay) {
    const tag_t wall = add("wall", sheet_towards(block({100, 0, 0}, {110, 100, 50}), X));
    FEATURE_RECORD* weld = fillet(top(), face(wall, {}))[0];
    remove(wall);
    // Both sheets lie at x = 110, but the first looks to +x and this one to -x. A weld that
    // followed the sheet's direction would change sides and have its centre at x = 107.5.
    add("turned", sheet_towards(block({110, 0, 0}, {120, 100, 50}), -X));
    repair(weld);
    expect(weld, 1250, {"floor", "turned"});
    EXPECT_NEAR(centre(weld).x, 112.5, 1e-3);
}

TEST_F(Reconnect, ClosesTheGapBelowEachNewWall) {
    tag_t wall = add("wall", block({100, 0, 0}, {110, 100, 50}));
    FEATURE_RECORD* weld = fillet(top(), face(wall, {110, 50, 20}))[0];
    for (const double height : {50, 400}) { // the edge is found anew; then it follows, though the wall's centre shifts
        remove(wall);
        // The wall hangs 1 above the floor and is 80 long, so the volume is 1000 if the weld
        // bridges the gap. Its middle lies at z = 25.5 in the first pass and at 200.5 in the
        // second.
        wall = add("raised", block({100, 10, 1}, {110, 90, height}));
        repair(weld);
        expect(weld, 1000, {"floor", "raised"});
    }
}

TEST_F(Reconnect, ReachesFacesThroughEachKindOfLink) {
    using namespace Weld::Utils;
    // Both faces belong to one component, so a single link serves them. A linked body has the
    // block's other four faces too, and the collector must still hold just these two.
    const tag_list faces{top(), face(floor, {0, 50, -5})};
    for (const LinkMethod method : {LinkMethod::none, LinkMethod::faces, LinkMethod::bodies, LinkMethod::promotions}) {
        SC_collector* c = SC_collectorFactory::object(part);
        ConnectionFinderUpdateCollectorFromFaces(faces, {method, 77}, c);
        const Features made = WELDPT_ask_links_of_collector(c);
        ASSERT_EQ(made.size(), method == LinkMethod::none ? 0u : 1u);
        ASSERT_EQ(c->AskEntities().size(), 2u);
        const auto is_side = [](tag_t f) { return distance(PX_face_ask_centroid(f), {0, 50, -5}) < 1e-6; };
        EXPECT_EQ(std::ranges::count_if(c->AskKyEids(), is_side), 1);
        if (made.empty()) continue;
        EXPECT_EQ(PROM_is_prom_frec(*made[0]), method == LinkMethod::promotions);
        EXPECT_EQ(ES_ask_entity_layer(FREC_ask_body_eid(*made[0])), 77);
        // The answer leads from the mean centre of the old faces to that of the new ones. (100,
        // 50, 0) and (0, 50, -5) average to (50, 50, -2.5); the top alone has (100, 50, 0), hence
        // (50, 0, 2.5).
        const Vector3 shift = ConnectionFinderUpdateCollectorFromFaceSets(std::array{tag_list{top()}}, {method}, c);
        EXPECT_LT(length(shift - Vector3{50, 0, 2.5}), 1e-6);
    }
}

TEST_F(Reconnect, MovesTheCurvesAndPointsOfASectionToTheNewLinks) {
    const tag_t wall = add("wall", block({100, 0, 0}, {110, 100, 50}));
    FEATURE_RECORD* weld = fillet(top(), face(wall, {110, 50, 20}))[0];
    repair(weld);
    const Features old = links(weld, 1);
    const tag_list old_faces = WELDPT_ask_faces_of_features(old);
    const auto edge_at = [&](const Point3& p) { return WELDPT_ask_edges_nearest_points({&p, 1}, old_faces).edges[0]; };
    const tag_t line = ES_create_line_in_part(part, {0, 0, 99}, {9, 0, 99});
    SC_section& section = *SC_sectionFactory::object(part);
    // The section gets an edge of the link, a line that comes from no link, a point halfway along
    // an edge and a point on a face.
    Weld::Utils::ConnectionFinderRebuildSection(
        section, tag_list{edge_at({110, 50, 50}), line, POINT_create_on_curve(part, edge_at({110, 0, 25}), 0.5),
                          POINT_create_on_surface(part, POINT_normalize_surf_parms(old_faces[0], {110, 30, 20}))});
    // A reversed loop shows whether its direction outlives the move: if it were rebuilt in the
    // edge's own direction, the start would turn round and fail the comparison below.
    section.ReverseLoop(0);
    const Vector3 direction = section.AskLoops().open[0].AskStartAndEndDirections().start;

    ES_write_blank_status(wall, 1);
    const tag_t other = face(add("other", block({100, 0, 0}, {110.5, 100, 60})), {111, 50, 20});
    // The answered links are not deleted here, because the section still rests on them and the
    // next call needs the old ones beside the new ones.
    parms(weld).UpdateFromConnectedFaceFinder({{{}, {other}}, {}}, false);
    Weld::Utils::ConnectionFinderUpdateSectionFromFeatures(parms(weld), links(weld, 1), old, section);

    const SC_loops loops = section.AskLoops();
    ASSERT_EQ(loops.all.size(), 4u);
    EXPECT_LT(distance(Weld::Utils::GetSectionCurveMidPoints(&section)[0], {110.5, 50, 60}), 1e-6);
    EXPECT_GT(dot(loops.open[0].AskStartAndEndDirections().start, direction), 0.99);
    EXPECT_EQ(loops.open[1].AskCurves()[0].object, line);
    // The point on the edge keeps its share of the length: 25 of 50 becomes 30 of 60. The point on
    // the face keeps its place in space instead, at height 20 and not 24.
    EXPECT_LT(distance(loops.all[2].AskPoint(), {110.5, 0, 30}), 1e-6);
    EXPECT_LT(distance(loops.all[3].AskPoint(), {110.5, 30, 20}), 1e-6);
}

TEST_F(Reconnect, TellsApartTwoUsesOfOnePlate) { // the same face of the same file is both floor and wall
    const tag_t own = OCC_ask_prototype_of_occ(floor);
    // Takes (x, y, z) to (z + 110, y, 200 - x). The floor's top at z = 0 thus stands upright at x
    // = 110, and the plate fills x from 100 to 110 and z from 0 to 200.
    const Matrix4 upright = concat_matrices({{0, 0, 1, 110, 0, 1, 0, 0, -1, 0, 0, 200, 0, 0, 0, 1}},
                                            OCC_ask_transform_of_occurrence(floor));
    OCC_add_component(part, PART_ask(own).ask_file(), upright, "wall");
    const tag_t wall = OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(part)).back();
    FEATURE_RECORD* weld = fillet(top(), face(wall, {110, 50, 20}))[0];
    OCC_remove_component(OCC_ask_instance(wall));
    UPDATE_do_update();
    add("shorter", block({100, 0, 0}, {110, 80, 50}));
    repair(weld);
    expect(weld, 1000, {"floor", "shorter"});
}

TEST_F(Reconnect, WorksInAComponentThatWasOpenedWithoutTheFileOfItsWall) {
    const tag_t wall = add("wall", block({100, 0, 0}, {110, 100, 50}));
    fillet(top(), face(wall, {110, 50, 20}));
    // Asked while the parts are open. Tags and pointers from before the closing are of no use
    // afterwards, which is why the weld is fetched anew below.
    const auto wall_file = PART_ask(OCC_ask_prototype_of_occ(wall)).ask_file();
    PART_save(part);
    for (const tag_t open : PART_ask_all_loaded()) PART_close(open);
    std::filesystem::remove(wall_file);

    CONTEXT_set_root_part_quiet(part = PART_load(dir / "part.prt"));
    FEATURE_RECORD* weld = Weld::SetMembers<Weld::FilletWeldParms>(*FREC_ask_all_frecs_of_part(part).back())[0];
    EXPECT_TRUE(parms(weld).AreLinksBroken());
    EXPECT_EQ(find(weld->ask_tag()).at(1), (Found{{0, WELD_ADV_code::no_face}}));

    add("shorter", block({100, 0, 0}, {110, 80, 50}));
    const tag_t above = PART_create(dir / "above.prt", 1);
    // Puts (x, y, z) at (x + 7, -z, y + 3). The centre is still expected in the coordinates of the
    // welded part; by this matrix it would be (119.5, -2.5, 43).
    OCC_add_component(above, dir / "part.prt", {{1, 0, 0, 7, 0, 0, -1, 0, 0, 1, 0, 3, 0, 0, 0, 1}}, "welded");
    CONTEXT_set_root_part_quiet(above);
    CONTEXT_set_work_part_quiet(part);
    repair(weld);
    expect(weld, 1000, {"floor", "shorter"});
    EXPECT_LT(distance(centre(weld), {112.5, 40, 2.5}), 1e-3);
}

// It picked the wall's face itself, not a link that would have kept a copy.
TEST_F(Reconnect, AWeldKeepsItsBodyWhileTheFileOfItsWallIsGone) {
    const tag_t wall = add("wall", block({100, 0, 0}, {110, 100, 50}));
    FEATURE_RECORD* weld = fillet(top(), face(wall, {110, 50, 20}))[0];
    remove(wall);
    // The second pass suppresses the weld first, so its body has to come back without the wall and
    // not merely be left standing. The lost plate is told as a diagnostic, while the update itself
    // succeeds.
    for (const bool suppressed : {false, true}) {
        if (suppressed) {
            SUP_suppress_feature_list({&weld, 1}, true);
            UPDATE_do_update();
            SUP_suppress_feature_list({&weld, 1}, false);
        }
        UPDATE_log_object_to_update(weld->ask_tag());
        ASSERT_EQ(UPDATE_do_update().code, 0);
        EXPECT_NEAR(toy::volume(*weld), 1250, 1e-3);
        ASSERT_EQ(weld->AskDiagnostics().size(), 1u);
        EXPECT_EQ(weld->AskDiagnostics()[0].code, Fault::connected_parts_missing);
    }
    Builder* edit = WeldJA::FilletBuilderFactory::Create(nullptr, weld);
    EXP_edit_exp(*edit->GetFirstLeg(), "4");
    EXPECT_THROW(edit->Commit(), Error::Exception) << "its body could not follow";
    edit->Destroy();
    add("shorter", block({100, 0, 0}, {110, 80, 50}));
    repair(weld);
    // The 1000 also shows that the refused edit left the leg at 5, since a leg of 4 would give 80
    // * 8 = 640.
    expect(weld, 1000, {"floor", "shorter"});
}

TEST_F(Reconnect, GoesRoundAnotherColumn) {
    // Drops the top and the bottom, whose normals run along z. Upright sides and rounded corners
    // have no z in their normals and stay.
    const auto sides = [](tag_t column) {
        tag_list faces = ES_solid_ask_faces(OCC_cycle_ents_in_part_occ(column, 70).at(0));
        std::erase_if(faces, [](tag_t f) { return std::abs(MODL_ask_face_parm(f, {}).normal.z) > 0.5; });
        return faces;
    };
    // The fillet starts from one side, and its second set is then replaced by all sides, so that
    // the weld closes round the column.
    const auto go_round = [&](tag_t column) {
        return fillet(top(), sides(column)[0], [&](Builder& b) {
            b.GetFaceSet2()->ReplaceRules({SC_face_rule(sides(column))});
            b.SetAssociative(false);
        })[0];
    };
    // The old column spans 80 to 120 by 30 to 70. The first new one moves each side out by 0.5.
    // The second shifts its x sides by 17.3 and 21.9 and keeps the y sides; the third shifts them
    // by 5.7 and 6.9 in x and 4.1 in y.
    const struct {
        const char* what;
        double radius;
        Point3 from, to;
    } columns[] = {
        {"wider", 0, {79.5, 29.5, 0}, {120.5, 70.5, 50}},
        {"one side out of reach", 0, {97.3, 30, 0}, {141.9, 70, 50}},
        {"roundings beside the old ones", 7.2, {85.7, 34.1, 0}, {126.9, 74.1, 50}},
    };
    for (const auto& c : columns) {
        SCOPED_TRACE(c.what);
        const tag_t old = add("column", rounded(block({80, 30, 0}, {120, 70, 50}), c.radius));
        FEATURE_RECORD* weld = go_round(old);
        remove(old);
        const tag_t other = add("other", rounded(block(c.from, c.to), c.radius));
        repair(weld);
        // Each rounding replaces two straight pieces of r by a quarter circle, which takes (8 - 2
        // pi) r off the outline for all four. At 7.2 that is 12.36 off 162.4.
        const double around = 2 * (c.to.x - c.from.x + c.to.y - c.from.y) - (8 - 2 * std::numbers::pi) * c.radius;
        // All corners together turn the section once. Its centre lies a third of the leg outside the column.
        const double corners = 2 * std::numbers::pi * 5 / 3 * 12.5;
        expect(weld, around * 12.5 + corners, {"floor", "other"});
        UPDATE_log_object_to_delete(weld->ask_tag());
        UPDATE_do_update();
        remove(other);
    }
}

TEST_F(Reconnect, MovesAWeldToAnotherBodyOfItsOwnPart) {
    remove(floor);
    // Makes a plate as a body of the work part, not as a component. That is why no link is
    // expected after the repair.
    const auto own = [&](BV_ENTITY_t body, const Vector3& towards) {
        BREF::create(part, body);
        CM_create_brep_frecs(part);
        return pxlook(face_towards(body, towards));
    };
    const tag_t wall = own(block({100, 0, 0}, {110, 100, 50}), X);
    FEATURE_RECORD* weld = fillet(own(block({0, 0, -10}, {200, 100, 0}), Z), wall)[0];
    ES_write_blank_status(ES_solid_ask_body(wall), 1);
    own(block({100, 0, 0}, {110, 80, 50}), X);
    repair(weld);
    EXPECT_NEAR(toy::volume(*weld), 1000, 1e-3);
    EXPECT_EQ(links(weld, 1), Features{});
}

TEST_F(Reconnect, StaysInPlaceWhereLinksAreToBeIndependentOfPosition) {
    PMAN_set("Weld_MakePositionIndependent", "yes");
    const tag_t wall = add("wall", block({100, 0, 0}, {110, 100, 50}));
    FEATURE_RECORD* weld = fillet(top(), face(wall, {110, 50, 20}))[0];
    remove(wall);
    // Drawn away from the joint, but 80 long, 10 thick and 50 high, so it gives 80 * 12.5 = 1000
    // once it is in place.
    const tag_t unmoved = add("unmoved", block({-50, 30, 5}, {30, 40, 55}));
    OCC_move_component(OCC_ask_instance(unmoved), {}); // which brings it to the weld
    repair(weld);
    expect(weld, 1000, {"floor", "unmoved"});
    EXPECT_FALSE(XFORM_is_pilo_xform(VEXIL_ask_link_xform(*links(weld, 0)[0])));
    EXPECT_TRUE(XFORM_is_pilo_xform(VEXIL_ask_link_xform(*links(weld, 1)[0])));
}

TEST_F(Reconnect, BuildsTheSameWeldOnNewFilesOfTheSamePlates) {
    using Make = std::function<BV_ENTITY_t()>;
    const Make flat = [] { return plate(); };
    const struct {
        const char* what;
        // Called once for the old plates and again for the new ones, so the shapes are equal while
        // the bodies and their faces are new.
        Make first, second;
        Point3 on_first, on_second;
    } joints[] = {
        {"lap",
         flat,
         [] {
             return block({50, -50, 0}, {250, 0, 5});
         },
         {20, 50, 0},
         {100, 0, 3}},
        {"leaning tube",
         flat,
         [] {
             // The axis has length 1 and leans 30 degrees from the upright.
             return rod(25, 120, at(140, 0, -20), {0.5, 0, std::sqrt(0.75)});
         },
         {20, 50, 0},
         {170, 30, 30}},
        {"tube on tube",
         [] { return rod(40, 200, at(50, 0, 0), X); },
         [] { return rod(20, 100); },
         {100, 0, 40},
         {170, 0, 70}},
        {"tube through tube, below",
         [] { return rod(40, 200, at(50, 0, 0), X); },
         [] { return rod(20, 200, at(150, 0, -100)); },
         {150, 0, -40},
         {170, 0, -70}},
        {"tube in its hole",
         [] { return combined(plate(), rod(25, 30, at(150, 0, -20)), BV_subtract); },
         [] { return rod(25, 90, at(150, 0, -10)); },
         {20, 50, 0},
         {175, 0, 40}},
        {"rib on a saddle",
         saddle,
         [] {
             return block({60, -5, -20}, {240, 5, 90});
         },
         {},
         {150, 5, 70}},
        {"tube on a dome", dome, [] { return rod(25, 100, at(150, 10, -10)); }, {}, {175, 10, 70}},
    };
    remove(floor);
    for (const auto& j : joints) {
        SCOPED_TRACE(j.what);
        tag_t a = add("a", j.first()), b = add("b", j.second());
        FEATURE_RECORD* weld = fillet(face(a, j.on_first), face(b, j.on_second), [&](Builder& builder) {
            // Where one tube passes through the other, the same two round faces meet above and
            // below. The faces cannot tell which crossing is meant; the point at z = -40 can.
            builder.CalculateSeedInformationFromPoint1(j.on_first);
        })[0];
        const double volume = toy::volume(*weld);
        const Point3 place = centre(weld);
        const Titles told = notes(weld);
        remove(a);
        remove(b);
        a = add("a", j.first());
        b = add("b", j.second());
        // The numbers match and the faces lie where the old ones lay, so both sides are found with
        // code 0.
        EXPECT_EQ(find(weld->ask_tag()), (std::vector<Found>{{{face(a, j.on_first), 0}}, {{face(b, j.on_second), 0}}}));
        repair(weld);
        expect(weld, volume, {"a", "b"}, told);
        EXPECT_LT(distance(centre(weld), place), 0.1);
        UPDATE_log_object_to_delete(Weld::SetOf(*weld)->ask_tag());
        remove(a);
        remove(b);
    }
}
