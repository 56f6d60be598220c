// Which bodies lie near a place, while components are moved, hidden, exchanged and taken away.
#include "host/om/undo.h"
#include "host/part/refset.h"
#include "tests/weld/tools/finder/assembly.h"

using namespace assembly;

// Asks the same two places after each change to the assembly, and again after each change is taken
// back. An answer remembered from an earlier state would show up as a wrong list.
TEST_F(Assembly, KnowsWhatLiesNearAPlaceNow) {
    // Makes a new Candidates at each call and searches 2 around a single point. At x = 90.5 the
    // point is 0.5 from both blocks, which end at 90 and begin at 91.
    const auto near = [](double x) {
        const Point3 p{x * mm, 50 * mm, 5 * mm};
        Weld::Candidates bodies;
        tag_list components;
        for (const auto* body : bodies.BodiesNear({p, p}, 2 * mm)) components.push_back(body->component);
        return components;
    };
    const tag_t first = add("first", block({0, 0, 0}, {90, 100, 10})),
                second = add("second", block({91, 0, 0}, {180, 100, 10})), instance = OCC_ask_instance(second);
    const tag_list both{first, second}, one{first}, other{second}, none;
    EXPECT_EQ(near(90.5), both);
    EXPECT_EQ(near(300), none);
    {
        UNDO_scope moved;
        Matrix4 place = OCC_ask_transform_of_occurrence(second);
        // Moves the second block to x = 228 to 317, away from 90.5 and over 300.
        place.m[3] += 137;
        OCC_move_component(instance, place);
        EXPECT_EQ(near(90.5), one);
        EXPECT_EQ(near(300), other);
    } // undone
    EXPECT_EQ(near(300), none);
    EXPECT_EQ(near(90.5), both);

    ES_write_blank_status(second, 1);
    EXPECT_EQ(near(90.5), one);
    ES_write_blank_status(second, 0);
    EXPECT_EQ(near(90.5), both);

    const tag_t part_of_second = OCC_ask_prototype_of_occ(second),
                body = OCC_ask_prototype_of_occ(OCC_cycle_ents_in_part_occ(second, 70).at(0)),
                set = OCC_create_reference_set(part_of_second, "some", {});
    OCC_use_reference_set(instance, set);
    EXPECT_EQ(near(90.5), one);
    OCC_add_to_reference_set(set, body);
    EXPECT_EQ(near(90.5), both);
    OCC_delete_from_ref_set(set, body);
    EXPECT_EQ(near(90.5), one);
    // 0 goes back to showing the whole part.
    OCC_use_reference_set(instance, 0);
    EXPECT_EQ(near(90.5), both);

    {
        UNDO_scope removed;
        OCC_remove_component(instance); // its part stays open
        UPDATE_do_update();
        EXPECT_EQ(near(90.5), one);
    }
    EXPECT_EQ(near(90.5), both);
}
