// Which faces are found for a weld whose plates changed behind its back, and which are not.
#include "tests/weld/tools/finder/assembly.h"
#include "weld/base/plates/search.h"
#include "weld/base/plates/utilities.h"
#include "weld/base/reconnect/take_faces.h"

using namespace assembly;
using namespace WELD_ADV_code;
using Weld::Utils::ConnectionFinderResult;

namespace {
// A wall 10 thick, given by the x of its face that looks to +x: wall_at(110) fills x from 100 to
// 110.
BV_ENTITY_t wall_at(double x) { return block({x - 10, 0, 0}, {x, 100, 50}); }

class Search : public Assembly { // the weld lies on the floor at z = 0, before the wall's face at x = 110
  protected:
    void SetUp() override {
        Assembly::SetUp();
        floor = add("floor", block({0, 0, -10}, {200, 100, 0}));
        wall = add("wall", wall_at(110));
        weld = fillet(face(floor, {20, 50, 0}), face(wall, {110, 50, 20}))[0];
    }
    // The weld was made with the floor first, so the wall is side 1. The answer pairs a face with
    // a code; 0 means that nothing is wrong with it, and a side without a face gives tag 0 and the
    // reason.
    Found wall_faces() const { return find(weld->ask_tag()).at(1); }
    std::vector<ConnectionFinderResult> run(const Weld::Utils::ConnectionFinderSearch& search) const {
        return ConnectionFinderFindConnectedFaces(search, Weld::Candidates());
    }
    tag_t floor{}, wall{};
    FEATURE_RECORD* weld{};
};
} // namespace

TEST_F(Search, JudgesWhatStandsWhereTheWallWas) {
    // The old face lay at x = 110. A face 1 off to either side still counts as in place, one 2 off
    // is found but marked too_far, and one 25 off is not found at all.
    const struct {
        const char* what;
        const char* number;
        std::function<BV_ENTITY_t()> body;
        double x; // of the face that is found
        int code;
    } cases[] = {
        {"the same part, shorter", "wall",
         [] {
             return block({100, 10, 0}, {110, 60, 50});
         },
         110, 0},
        {"another part", "other", [] { return wall_at(110); }, 110, other_part},
        {"a part without number", "", [] { return wall_at(110); }, 110, no_part_number},
        {"within the tolerance", "wall", [] { return wall_at(109.5); }, 109.5, 0},
        {"at its very end", "wall", [] { return wall_at(109); }, 109, 0},
        {"at its other end", "wall", [] { return wall_at(111); }, 111, 0},
        {"beyond it", "wall", [] { return wall_at(108); }, 108, too_far},
        {"out of reach", "wall", [] { return wall_at(85); }, 0, no_face},
        {"looks the other way", "wall",
         [] {
             // Its face lies in the right plane but looks to -x, as the block stands where the
             // weld is. The sheet further down looks the same way and is taken, since it has no
             // solid side.
             return block({110, 0, 0}, {150, 100, 50});
         },
         0, no_face},
        {"begins where the weld ends", "wall",
         [] {
             // The weld ends at y = 100, so it meets this wall at its end and has no length in
             // common with it.
             return block({100, 100, 0}, {110, 200, 50});
         },
         0, no_face},
        {"begins at its toe", "wall",
         [] {
             // The leg on the wall reaches up to z = 5, so weld and wall share a line and no area.
             // The next wall starts at 4.7, and that overlap of 0.3 is enough.
             return block({100, 0, 5}, {110, 100, 50});
         },
         0, no_face},
        {"overlaps its toe a little", "wall",
         [] {
             return block({100, 0, 4.7}, {110, 100, 50});
         },
         110, 0},
        {"a sheet, whichever way it looks", "wall", [] { return sheet_towards(wall_at(120), -X); }, 110, 0},
        {"a channel with a second wall behind", "wall",
         [] {
             // The cut from x = 95 to 106 leaves two walls, and both have a face that looks to +x,
             // at 109.5 and at 95. Just the nearer one may be answered.
             return combined(block({92, 0, 0}, {109.5, 100, 50}), block({95, -1, -1}, {106, 101, 45}), BV_subtract);
         },
         109.5, 0},
    };
    // The old wall has to go first, or it would be found itself beside the candidates.
    remove(wall);
    for (const auto& c : cases) {
        const tag_t other = add(c.number, c.body());
        EXPECT_EQ(wall_faces(), (Found{{c.code == no_face ? 0 : face(other, {c.x, 50, 20}), c.code}})) << c.what;
        remove(other);
    }
}

TEST_F(Search, ReportsAMissingWallThoughTheWeldOfItsOtherSideLiesOpposite) {
    // This weld touches the wall at x = 100, and its face there looks to +x as the lost face did,
    // just 10 away from it. It must not pass for the wall.
    fillet(face(floor, {20, 50, 0}), face(wall, {100, 50, 20}));
    remove(wall);
    const WELD_ADV_POINT_s record = Weld::WeldGathering().Gather(weld->ask_tag());
    EXPECT_EQ(record.feature_type, Weld::Kind::fillet);
    EXPECT_EQ(record.weld_object, Weld::SetOf(*weld)->ask_tag());
    // The middle of the leg on the floor, which runs from x = 110 to 115.
    EXPECT_LT(distance(record.projection_points.at(0), {112.5, 50, 0}), 1e-3);
    EXPECT_EQ(record.face_sets.at(0)[0].object.status, WELD_ADV_status::established);
    EXPECT_EQ(record.face_sets.at(1)[0].object.status, WELD_ADV_status::error);
    EXPECT_EQ(wall_faces(), (Found{{0, no_face}}));
}

TEST_F(Search, TakesTheNearestPartAndOneOfTwoThatLieInTheSamePlace) {
    add("behind", wall_at(100));
    // Its face coincides with the wall's, yet one face is answered and not two. The wall behind is
    // 10 farther off and does not appear either.
    add("twin", wall_at(110));
    EXPECT_EQ(wall_faces(), (Found{{face(wall, {110, 50, 20}), 0}}));
}

TEST_F(Search, FindsBothHalvesOfAWallAndSaysWhichNumberItExpected) {
    remove(wall);
    const tag_t a = add("a", block({100, 0, 0}, {110, 70, 50})), b = add("b", block({100, 70, 0}, {110, 100, 50}));
    EXPECT_EQ(wall_faces(), (Found{{face(a, {110, 30, 20}), other_part}, {face(b, {110, 80, 20}), other_part}}));
    const WELD_ADV_OBJECT_s first = Weld::WeldGathering().Gather(weld->ask_tag()).face_sets[1][0].object;
    EXPECT_EQ(Weld::Utils::BuildCustomErrorMessage(first), "Expected:wall Found:a");
    // A blank at the end does not make another number, so there is no message.
    EXPECT_FALSE(Weld::Utils::BuildCustomErrorMessage({.found_title = "5 ", .expected_title = "5"}));
    // The number is set on the part behind the component. Half a then matches and gets code 0,
    // while b keeps its code.
    Attr::SetUserAttribute(OCC_ask_prototype_of_occ(a), "NUMBER", "wall");
    EXPECT_EQ(wall_faces(), (Found{{face(a, {110, 30, 20}), 0}, {face(b, {110, 80, 20}), other_part}}));
}

TEST_F(Search, PassesOverWhatIsHidden) {
    const tag_t own = face(wall, {110, 50, 20});
    // Hiding the component, its body or the single face is each enough. Each is shown again before
    // the next, so that they are tested one by one.
    for (const tag_t hidden : {wall, ES_solid_ask_body(own), own}) {
        ES_write_blank_status(hidden, 1);
        EXPECT_EQ(wall_faces(), (Found{{0, no_face}}));
        ES_write_blank_status(hidden, 0);
    }
    // The bodies of links are put on this layer, so passing over it keeps the search from taking a
    // link's copy for a plate.
    ES_set_layer(ES_solid_ask_body(own), WELD_ask_pref_construction_layer());
    EXPECT_EQ(wall_faces(), (Found{{0, no_face}}));
}

TEST_F(Search, LooksWhereAMirroredWeldWouldLie) {
    const tag_t left = add("left", block({-110, 0, 0}, {-100, 40, 50}));
    const BV_ENTITY_t mirror = BV_TRANSF_create_reflection({}, X);
    // The mirror takes the wall's face from x = 110, looking to +x, to x = -110, looking to -x,
    // where the left wall has its face. The empty first set yields no result until
    // searchEmptyFaceSets is on.
    Weld::Utils::ConnectionFinderSearch search{.faceSets = {{}, {face(wall, {110, 50, 20})}}, .extraTransform = mirror};
    auto found = run(search);
    ASSERT_EQ(found.size(), 1u);
    EXPECT_EQ(found[0].faces, tag_list{face(left, {-110, 20, 20})});

    search.options.searchEmptyFaceSets = true;
    // The line is given where the mirrored weld lies and is not mirrored again. It starts at y =
    // 45 and the left wall ends at 40, so nothing joins; starting at 30 gives an overlap of 10.
    search.weldGeometry = {BVP_BCURVE_create_line_segment(at(-110, 45, 2), at(-110, 90, 2))}; // beside that wall
    found = run(search);
    ASSERT_EQ(found.size(), 2u);
    EXPECT_EQ(found[0].status, ConnectionFinderResult::none);
    EXPECT_EQ(found[1].status, ConnectionFinderResult::none);
    search.weldGeometry = {BVP_BCURVE_create_line_segment(at(-110, 30, 2), at(-110, 90, 2))};
    EXPECT_EQ(run(search)[1].status, ConnectionFinderResult::joined);
}

TEST_F(Search, KeepsOneFaceOfAComponentWhenAskedAndNoneOfTheWorkPart) {
    // The cut from y = 60 to 80 leaves two faces in the plane x = 310, one 60 wide and one 20
    // wide.
    const tag_t forked =
        add("fork", combined(block({300, 0, 0}, {310, 100, 50}), block({299, 60, -1}, {311, 80, 51}), BV_subtract));
    // Serves as the face to look for, in the same plane as the fork's two. It is hidden so that it
    // is not found itself.
    const tag_t probe = add("probe", sheet_towards(block({300, 0, 0}, {310, 100, 50}), X));
    ES_write_blank_status(probe, 1);
    Weld::Utils::ConnectionFinderSearch search{.faceSets = {{face(probe, {})}}};
    const tag_t wide = face(forked, {310, 30, 20}), narrow = face(forked, {310, 90, 20});
    EXPECT_EQ(run(search)[0].faces, (tag_list{wide, narrow}));
    search.options.nearestFaceOnly = true;
    EXPECT_EQ(run(search)[0].faces, tag_list{wide});
}

TEST_F(Search, GroupsFacesByComponentAndPicksTheNearestOfEachRule) {
    const tag_t top = face(floor, {20, 50, 0}), end = face(floor, {0, 50, -5}), front = face(wall, {110, 50, 20});
    EXPECT_EQ(Weld::Utils::GroupByPart(tag_list{end, front, top}), (std::vector<tag_list>{{end, top}, {front}}));
    const SC_collector* picked =
        SC_collectorFactory::from_rules(part, {SC_face_rule(tag_list{end, top}), SC_face_rule(tag_list{front})});
    // From a collector the groups come in another order than its rules, with front before the two
    // faces of the floor.
    EXPECT_EQ(Weld::Utils::GroupByPartFromCollector(picked), (std::vector<tag_list>{{front}, {end, top}}));
    const tag_t body = Weld::Utils::ConnectionFinderGetBodyOfWeldSolid(Weld::SetOf(*weld));
    // One face is answered for each rule, in the order of the rules. From the first it is the top,
    // on which the weld lies, and not the end at x = 0.
    EXPECT_EQ(Weld::Utils::ConnectionFinderNearestFacePerRule(PX_ask_ptag_of_ky_eid(body), *picked, 0.01),
              (tag_list{top, front}));
    EXPECT_LT(distance(Weld::Utils::AskBoundingBox(front)->centre, {110, 50, 25}), 1e-3);
}

TEST_F(Search, ExpectsTheRightNumberBehindAPlateOfSeveralParts) {
    remove(floor);
    const tag_t near = add("near", block({0, 0, -10}, {200, 30, 0})),
                far = add("far", block({0, 30, -10}, {200, 100, 0}));
    const tag_list halves{face(near, {20, 20, 0}), face(far, {20, 50, 0})};
    // The first side now rests on two parts, so the wall is the third part of the weld and not the
    // second. A number looked up by side would expect "far" here.
    weld = fillet(halves[0], face(wall, {100, 50, 20}), [&](Builder& b) {
        b.GetFaceSet1()->AddRule(SC_face_rule({&halves[1], 1}));
    })[0];
    EXPECT_EQ(find(weld->ask_tag()),
              (std::vector<Found>{{{halves[0], 0}, {halves[1], 0}}, {{face(wall, {100, 50, 20}), 0}}}));
    remove(wall);
    add("new", wall_at(110));
    const WELD_ADV_OBJECT_s found = Weld::WeldGathering().Gather(weld->ask_tag()).face_sets[1][0].object;
    EXPECT_EQ(Weld::Utils::BuildCustomErrorMessage(found), "Expected:wall Found:new");
}

TEST_F(Search, TakesNoPlateFartherOffForASegmentThatHasLostItsOwn) {
    weld = fillet(face(floor, {20, 50, 0}), face(wall, {100, 50, 20}), intermittent)[0];
    remove(wall);
    // Beyond y = 70 this is the only wall left. Its near face is at x = 115, 15 away from the old
    // one at 100, and must not be added for a segment there.
    add("wall", wall_at(125));
    const tag_t shorter = add("wall", block({100, 0, 0}, {110, 70, 50}));
    EXPECT_EQ(wall_faces(), (Found{{face(shorter, {100, 50, 20}), 0}}));
}

TEST_F(Search, TakesAWeldThatItLiesOnButNoneThatRunsIntoIt) {
    const tag_t top = face(floor, {20, 50, 0}), side = face(wall, {110, 50, 20});
    // The rib stands against the wall, so its two welds run into the first one at x = 110. The
    // search must still answer the plates and neither of these welds.
    const tag_t rib = add("rib", block({110, 40, 0}, {200, 50, 50}));
    fillet(top, face(rib, {150, 50, 20}));
    fillet(side, face(rib, {150, 50, 20}));
    EXPECT_EQ(find(weld->ask_tag()), (std::vector<Found>{{{top, 0}}, {{side, 0}}}));

    const tag_list faces = ES_solid_ask_faces(FREC_ask_body_eid(*weld));
    // The slope runs from (110, 5) to (115, 0) in x and z. The point lies 3.5 from it and 5 from
    // each leg, so the slope is the nearest face.
    const tag_t slope = faces[static_cast<std::size_t>(FaceFinder(faces).nearest({115, 20, 5})->index)];
    const FEATURE_RECORD* second_pass = fillet(top, slope)[0];
    EXPECT_EQ(find(second_pass->ask_tag()).at(1).at(0).first, DIEDES_UTILS_OCC_ask_occ_of_tag(slope));
}

TEST_F(Search, RefusesAPromotedCopyOfTheWeldItself) {
    using namespace Weld::Utils;
    const tag_t above = PART_create(dir / "above.prt", 0);
    PART_save(part);
    OCC_add_component(above, dir / "part.prt", {}, "welded");
    CONTEXT_set_root_part_quiet(above);
    // The faces are those of the weld's body as seen from the assembly above. Promoting them there
    // makes a copy in the very place of the weld, which is refused with a code of its own.
    const tag_list faces = ES_solid_ask_faces(OCC_ask_occs_of_entity_in_part(FREC_ask_body_eid(*weld), above).at(0));
    ConnectionFinderUpdateCollectorFromFaces(faces, {LinkMethod::promotions, 1}, SC_collectorFactory::object(above));
    CONTEXT_set_work_part_quiet(part);
    remove(wall);
    EXPECT_EQ(wall_faces(), (Found{{0, own_promotion}}));
}

TEST_F(Search, TakesASlopeOnlyWhereNothingLiesFlush) {
    // Builds a plate 2 thick and 30 long whose upper face starts at foot. The block is placed by
    // the middle of its underside, hence 15 along the slope and 2 down.
    const auto slope = [](const Point3& foot, double width, double angle) { // rises from there towards smaller x
        const Vector3 normal{std::sin(angle * degrees), 0, std::cos(angle * degrees)}, up{-normal.z, 0, normal.x};
        const Point3 below = foot + up * 15 - normal * 2;
        return BV_BODY_create_solid_block(at(below.x, below.y, below.z), normal, up, 30 * mm, width * mm, 2 * mm);
    };
    const tag_t top = face(floor, {20, 50, 0});
    // The ramp crosses the weld at 30 degrees, but the floor lies flush under the weld and is
    // answered alone.
    add("ramp", slope({113, 50, 0}, 10, 30));
    EXPECT_EQ(find(weld->ask_tag()).at(0), (Found{{top, 0}}));

    // At x = 52, 8 before the foot, the slope is 8 * tan 35 = 5.6 high, so the picked point lies
    // just above it.
    const tag_t flat = add("flat", slope({60, 50, 0}, 100, 35));
    weld = fillet(top, face(flat, {52, 50, 7}))[0];
    EXPECT_EQ(wall_faces(), (Found{{face(flat, {52, 50, 7}), 0}}));
    remove(flat);
    EXPECT_EQ(wall_faces(), (Found{{0, no_face}})) << "the floor is not both plates";
    // The new slope is 15 degrees steeper and starts at the same foot. With nothing flush in its
    // place it is taken, and without complaint.
    const tag_t steeper = add("flat", slope({60, 50, 0}, 100, 50));
    EXPECT_EQ(wall_faces(), (Found{{face(steeper, {52, 50, 12}), 0}}));
}
