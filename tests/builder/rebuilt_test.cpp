// What was picked is found again when the body under it is rebuilt, and when it lies in a component.
#include "host/geometry/faces.h"
#include "toy.h"
#include "tests/part/assembly.h"

using namespace test;

// Twice the area that it runs round, seen from above: positive when it runs counter-clockwise.
static double turning(const SC_loop& l) {
    // Adds up triangles that fan out from the first point; the modulo closes the ring. The four
    // corners of a unit square give 0 + 1 + 1 + 0 = 2.
    const auto points = l.AskCourse().equal_points(50);
    double sum = 0;
    for (std::size_t i = 0; i < points.size(); ++i) sum += cross(points[i] - points[0], points[(i + 1) % points.size()] - points[0]).z;
    return sum;
}

// Makes one seam on the top face along four border edges, reverses its loop and records how it
// then runs. The tests rebuild the plate in other shapes and compare the loop with that record.
class Rebuilt : public Plate {
  protected:
    Rebuilt() {
        SeamBuilder* b = builder();
        b->GetFaces()->AddRule(SC_face_rule({&top, 1}));
        // The edges are given out of their index order, so the section has to chain them into a
        // loop itself.
        b->GetEdges()->AddRule(SC_edge_rule(std::array{border[2], border[0], border[3], border[1]}));
        EXP_edit_exp(*b->GetLeg(), "5");
        b->Commit();
        // The record is taken while the builder still exists; the section is reached through it
        // from here on.
        weld = b->get_frec();
        b->Destroy();
        // Measured before the loop is reversed, whereas course and start are taken after it. A
        // loop that is still reversed therefore turns against this sense.
        sense = turning(section().AskLoops().all[0]);
        section().ReverseLoop(0);
        course = section().AskOutputCurves();
        start = section().AskLoops().all[0].AskStartAndEndDirections().start;
    }
    SC_section& section() const { return *parms_of<SeamParms>(weld)->GetEdges().get(); }
    std::vector<SC_entity> faces() const { return parms_of<SeamParms>(weld)->GetFaces()->AskEntities(); }
    // The parameter hides the member of the same name: 1 expects the recorded start direction, -1
    // the opposite one.
    void expect_as_picked(double sense) const {
        EXPECT_EQ(faces(), (std::vector<SC_entity>{{top, 0}}));
        const auto loops = section().AskLoops();
        ASSERT_EQ(loops.all.size(), 1u);
        ASSERT_EQ(loops.closed.size(), 1u);
        tag_list objects, before;
        for (const auto& c : loops.all[0].AskCurves()) objects.push_back(c.object);
        for (const auto& c : course) before.push_back(c.object);
        // Compares the order as well as the edges, so a loop that began at another edge would
        // fail.
        EXPECT_EQ(objects, before);
        EXPECT_NEAR(dot(loops.all[0].AskStartAndEndDirections().start, start), sense, 1e-9);
    }

    FEATURE_RECORD* weld{};
    std::vector<SC_loop::Curve> course;
    Vector3 start;
    double sense;
};

TEST_F(Rebuilt, FacesAndEdgesFollowThePlate) {
    // Set before the first change, so that the undo at the end goes back over all the rebuilds at
    // once.
    const UNDO_mark_t mark = UNDO_KY_set_mark();
    parms().SetLength(0.3);
    rebuild();
    expect_as_picked(1);
    // The section of a fillet with two legs of 5 is 5 * 5 / 2 = 12.5, and 800 is the length it
    // runs; before the change that was 600.
    EXPECT_NEAR(volume(weld), 800 * 12.5, 1e-6);
    parms().SetDrilled(true);
    rebuild();
    expect_as_picked(1);

    // The slot divides the picked face in two and breaks the closed loop into two open ones, which
    // together are 40 shorter.
    parms().SetSlotted(true);
    rebuild();
    EXPECT_EQ(faces().size(), 2u);
    const SC_loops loops = section().AskLoops();
    ASSERT_EQ(loops.open.size(), 2u);
    EXPECT_EQ(loops.closed.size(), 0u);
    for (const SC_loop& l : loops.all) EXPECT_LT(turning(l) * sense, 0); // reversed like the loop that they were
    EXPECT_NEAR(volume(weld), 760 * 12.5, 1e-6);

    // The loop has to close again with the same edges in the same order, although it was in two
    // pieces before.
    parms().SetSlotted(false);
    rebuild();
    expect_as_picked(1);
    // The same edges are expected in the same order, but the start now points the other way in
    // space.
    parms().SetTurned(true);
    rebuild();
    expect_as_picked(-1);

    UNDO_KY_undo_to_mark(mark);
    expect_as_picked(1);
    EXPECT_NEAR(volume(weld), 600 * 12.5, 1e-6);
}

struct Picked : Assembly {
    SC_collector* pick(tag_t occurrence) const { return SC_collectorFactory::from_rules(top, {SC_face_rule({&occurrence, 1})}); }
};

TEST_F(Picked, AFaceOfAComponentMovesWithIt) {
    const tag_t shown = OCC_find_occurrence(OCC_ask_part_occs_in_part(top, plate)[1], face);
    SC_collector* c = pick(shown);
    // The entity is the face in its own part, while the id beside it is the occurrence that was
    // picked.
    EXPECT_EQ(c->AskEntities()[0].entity, face);
    EXPECT_EQ(c->AskKyEids(), tag_list{shown});
    EXPECT_EQ(c->AskSourceParts(), tag_list{plate});
    const Point3 before = PX_face_ask_centroid(c->AskKyEids()[0]);
    // The half turn and the shift are expected to cancel out in x and y, so the centroid only
    // rises by 7.
    OCC_move_component(frame2, turned(180, {1000, 0, 7}));
    EXPECT_LT(distance(PX_face_ask_centroid(c->AskKyEids()[0]), before + Vector3{0, 0, 7}), 1e-9);

    const tag_t own = first_face(add_block(top));
    // One rule does not take a face of a component together with a face of the part itself.
    EXPECT_EQ(code_of([&] { SC_face_rule(std::array{shown, own}); }), 670156);
    EXPECT_TRUE(SC_are_identical(c->ask_tag(), pick(shown)->ask_tag())); // though each has a transform of its own
}

TEST_F(Picked, AComponentThatIsNotLoadedIsMissedQuietly) {
    pick(OCC_find_occurrence(OCC_ask_part_occs_in_part(top, plate)[0], face));
    // Everything is saved before anything is closed, and the file of the plate goes only after
    // that, so the loaded assembly refers to a part that cannot be found.
    for (const tag_t t : {top, frame, rib, plate}) PART_save(t);
    for (const tag_t t : {top, frame, rib, plate}) PART_close(t);
    std::filesystem::remove(dir / "plate.prt");
    const tag_t again = PART_load(dir / "top.prt");
    CONTEXT_set_root_part_quiet(again);
    auto* c = static_cast<SC_collector*>(OM::objects_of(again, SC_collector::ThisClass()).at(0));
    // A parent that is not loaded must not count as deleted: the collector keeps its rule and so
    // is not empty, though it yields no faces.
    EXPECT_TRUE(c->IsAnyParentNotLoaded());
    EXPECT_FALSE(c->IsAnyParentDeleted());
    EXPECT_FALSE(c->IsEmpty());
    EXPECT_TRUE(c->AskKyEids().empty());
}
