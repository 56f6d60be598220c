// What was picked is found again when the body under it is rebuilt, and when it lies in a component.
#include "host/geometry/faces.h"
#include "tests/host/part/assembly.h"
#include "toy.h"

using namespace test;

// Twice the area that it runs round, seen from above: positive when it runs counter-clockwise.
static double turning(const SC_loop& l) {
    const auto points = l.AskCourse().equal_points(50);
    double sum = 0;
    // Adds up the triangles that each pair of neighbouring points forms with the first point. The
    // index wraps round, so an open loop is closed by a straight line. A rectangle of 200 by 100
    // gives about 40000, negative when it runs clockwise.
    for (std::size_t i = 0; i < points.size(); ++i)
        sum += cross(points[i] - points[0], points[(i + 1) % points.size()] - points[0]).z;
    return sum;
}

// A weld on the plate with a hole and a slot that exist from the beginning but are suppressed.
// Tests switch them on and off and compare the weld's input with what SetUp recorded.
struct Rebuilt : Plate {
    void SetUp() override {
        Plate::SetUp();
        // They come before the weld, which sees the plate as they leave it.
        hole = toy::make<toy::Drill>({{"150", "50", "10"}, {top}});
        // From x 90 to 110, 1 mm past both sides and down to half the thickness of 10, so it parts
        // the top into two faces.
        slot = toy::make<toy::Cut>({{"90", "-1", "5", "110", "101", "11"}, {top}});
        SUP_suppress_feature_list(std::array{hole, slot}, true);
        UPDATE_do_update();

        SeamBuilder* b = builder();
        b->GetFaces()->AddRule(SC_face_rule({&top, 1}));
        // The edges are given out of order, so the section has to chain them into a loop itself.
        b->GetEdges()->AddRule(SC_edge_rule(std::array{border[2], border[0], border[3], border[1]}));
        // Measured before the loop is reversed, so the loops of the weld must later turn with the
        // opposite sign.
        sense = turning(b->GetEdges()->AskLoops().all.at(0));
        b->GetEdges()->ReverseLoop(0);
        EXP_edit_exp(*b->GetLeg(), "5");
        b->Commit();
        weld = b->get_frec();
        b->Destroy();
        // The reference for later: which objects the curves come from, in their order, and the
        // direction in which the loop starts.
        course = objects();
        start = section().AskLoops().all[0].AskStartAndEndDirections().start;
    }
    SC_section& section() const { return *parms_of<SeamParms>(weld)->GetEdges().get(); }
    std::vector<SC_entity> faces() const { return parms_of<SeamParms>(weld)->GetFaces()->AskEntities(); }
    tag_list objects() const {
        tag_list out;
        for (const auto& c : section().AskOutputCurves()) out.push_back(c.object);
        return out;
    }
    // Expects one closed loop over the same objects in the same order. The argument along is the
    // cosine between the present start direction and the recorded one: 1 for unchanged, -1 for
    // turned by half.
    void expect_as_picked(double along, double length) const {
        EXPECT_EQ(faces(), (std::vector<SC_entity>{{top, 0}}));
        const auto loops = section().AskLoops();
        ASSERT_EQ(loops.closed.size(), 1u);
        EXPECT_EQ(objects(), course);
        EXPECT_NEAR(dot(loops.all[0].AskStartAndEndDirections().start, start), along, 1e-9);
        EXPECT_NEAR(toy::volume(*weld), length * 12.5, 1e-6);
    }

    FEATURE_RECORD *hole{}, *slot{}, *weld{};
    tag_list course;
    Vector3 start;
    double sense{};
};

TEST_F(Rebuilt, FacesAndEdgesFollowThePlate) {
    const UNDO_mark_t mark = UNDO_KY_set_mark();
    EXP_edit_exp(toy::formula(*plate, 0), "300");
    SUP_suppress_feature_list({&hole, 1}, false);
    EXPECT_EQ(UPDATE_do_update().code, 0);
    // 2 · (300 + 100) = 800; the edge of the hole also bounds the top face but was not picked, so
    // it does not count.
    expect_as_picked(1, 800);

    SUP_suppress_feature_list({&slot, 1}, false);
    EXPECT_EQ(UPDATE_do_update().code, 0);
    EXPECT_EQ(faces().size(), 2u);
    const SC_loops loops = section().AskLoops();
    // The edges along the slot were not picked either, so each piece keeps three sides and stays
    // open.
    ASSERT_EQ(loops.open.size(), 2u);
    EXPECT_EQ(loops.closed.size(), 0u);
    for (const SC_loop& l : loops.all) EXPECT_LT(turning(l) * sense, 0); // reversed like the loop that they were
    // The left piece has 90 + 100 + 90 = 280 and the right one 190 + 100 + 190 = 480, together
    // 760.
    EXPECT_NEAR(toy::volume(*weld), 760 * 12.5, 1e-6);
    // The split is made on a copy, as the weld still uses its own section.
    const auto parts =
        static_cast<SC_section*>(section().Copy())->SplitByLoop(); // both loops have pieces of the same edges
    ASSERT_EQ(parts.size(), 2u);
    for (std::size_t i = 0; i < 2; ++i) EXPECT_EQ(parts[i]->AskOutputCurves(), loops.all[i].AskCurves());

    SUP_suppress_feature_list({&slot, 1}, true);
    EXPECT_EQ(UPDATE_do_update().code, 0);
    expect_as_picked(1, 800);
    EXP_edit_exp(toy::formula(*plate, 3), "180");
    EXPECT_EQ(UPDATE_do_update().code, 0);
    // After half a turn the loop starts in the opposite direction, but its objects, their order
    // and its length are the same.
    expect_as_picked(-1, 800);

    // Goes back over all the updates since the mark, and the weld has to fit without another one:
    // 2 · (200 + 100) = 600.
    UNDO_KY_undo_to_mark(mark);
    expect_as_picked(1, 600);
}

TEST_F(Rebuilt, OneOfSeveralPiecesIsPickedAlone) {
    SUP_suppress_feature_list({&slot, 1}, false);
    UPDATE_do_update();
    // The left piece keeps the tag of the undivided face; the right one has a new tag.
    const tag_t left = top, right = faces()[1].entity;
    ASSERT_EQ(faces()[0].entity, left);
    const auto pick = [&](tag_t t) { return SC_collectorFactory::from_rules(part, {SC_face_rule({&t, 1})}); };
    const SC_collector *l = pick(left), *r = pick(right);
    EXPECT_EQ(l->AskKyEids(), tag_list{left});
    EXPECT_EQ(r->AskKyEids(), tag_list{right});

    toy::make<toy::Cut>({{"150", "-1", "5", "160", "101", "11"}, {top}}); // across the right piece
    UPDATE_do_update();
    EXPECT_EQ(l->AskKyEids(), tag_list{left});
    // The second slot, from 150 to 160, lies within the right piece, from 110 to 200. That pick
    // now yields both of its parts, and the left one is unaffected.
    EXPECT_EQ(r->AskKyEids().size(), 2u);
    SUP_suppress_feature_list({&slot, 1}, true);
    UPDATE_do_update();
    // Without the first slot the left piece reaches further to the right, but it is still found
    // under the same tag.
    EXPECT_EQ(l->AskKyEids()[0], left);
}

struct Picked : Assembly {
    // The collector is made in the top part, whatever component the occurrence belongs to.
    SC_collector* pick(tag_t occurrence) const {
        return SC_collectorFactory::from_rules(top, {SC_face_rule({&occurrence, 1})});
    }
};

TEST_F(Picked, AFaceOfAComponentMovesWithIt) {
    const tag_t shown = OCC_find_occurrence(OCC_ask_part_occs_in_part(top, plate)[1], face);
    SC_collector* c = pick(shown);
    // The entity is the face in the plate's own part, while the tag belongs to the occurrence that
    // was picked.
    EXPECT_EQ(c->AskEntities()[0].entity, face);
    EXPECT_EQ(c->AskKyEids(), tag_list{shown});
    EXPECT_EQ(c->AskSourceParts(), tag_list{plate});
    // Taken before the move, as the same tag is measured again afterwards; only the height may
    // differ, by 7.
    const Point3 before = PX_face_ask_centroid(c->AskKyEids()[0]);
    OCC_move_component(frame2, turned(180, {1000, 0, 7}));
    EXPECT_LT(distance(PX_face_ask_centroid(c->AskKyEids()[0]), before + Vector3{0, 0, 7}), 1e-9);

    const tag_t own = first_face(add_block(top));
    // One rule cannot mix a face of a component with a face of the part itself.
    EXPECT_EQ(code_of([&] { SC_face_rule(std::array{shown, own}); }), Fault::wrong_argument);
    EXPECT_TRUE(SC_are_identical(c->ask_tag(), pick(shown)->ask_tag())); // though each has a transform of its own
}

TEST_F(Picked, AFaceOfTheComponentsOwnPartIsMeantWhereThatIsShown) {
    CONTEXT_set_root_part_quiet(frame); // which holds the plate once
    const SC_collector* c = SC_collectorFactory::from_rules(frame, {SC_face_rule({&face, 1})});
    // The rule names the face in the plate's part, but with the frame as root it is found as the
    // occurrence shown there.
    EXPECT_EQ(c->AskKyEids(), tag_list{OCC_find_occurrence(OCC_ask_part_occs_in_part(frame, plate)[0], face)});
}

TEST_F(Picked, ACopyInAnotherPartPicksTheSameFace) {
    const tag_t shown = OCC_find_occurrence(OCC_ask_part_occs_in_part(top, plate)[1], face);
    SC_collector* c = pick(shown);
    // The copy goes into the frame, so the second frame in the top part becomes the work
    // occurrence. The copy still resolves to the same occurrence but does not count as identical.
    CONTEXT_set_work_occ_quiet(OCC_ask_part_occs_in_part(top, frame)[1]);
    const SC_base* copy = c->Copy(frame);
    EXPECT_EQ(copy->ask_part(), frame);
    EXPECT_EQ(copy->AskKyEids(), tag_list{shown});
    EXPECT_FALSE(SC_are_identical(c->ask_tag(), copy->ask_tag()));
}

TEST_F(Picked, AComponentThatIsNotLoadedIsMissedQuietly) {
    // The returned pointer is not needed: the collector stays in the top part and is saved with
    // it.
    pick(OCC_find_occurrence(OCC_ask_part_occs_in_part(top, plate)[0], face));
    for (const tag_t t : {top, frame, rib, plate}) PART_save(t);
    for (const tag_t t : {top, frame, rib, plate}) PART_close(t);
    // With its file gone the plate cannot be loaded along with the top part.
    std::filesystem::remove(dir / "plate.prt");
    const tag_t again = PART_load(dir / "top.prt");
    CONTEXT_set_root_part_quiet(again);
    auto* c = static_cast<SC_collector*>(OM::objects_of(again, SC_collector::ThisClass()).at(0));
    EXPECT_TRUE(c->IsAnyParentNotLoaded());
    EXPECT_FALSE(c->IsAnyParentDeleted());
    // The rule is still there, so the collector is not empty, although it finds no face at
    // present.
    EXPECT_FALSE(c->IsEmpty());
    EXPECT_TRUE(c->AskKyEids().empty());
}
