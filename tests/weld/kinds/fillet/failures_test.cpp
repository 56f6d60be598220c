// What cannot be welded, and what is left behind then: nothing.
#include "host/kernel/occ.h"
#include "steel.h"
#include "weld/base/terms/faults.h"
#include "weld/kinds/fillet/faults.h"
#include "weld/kinds/needed/plate_pairs.h"
#include <Standard_NullObject.hxx>

using namespace joint;
using KYR::Weld::Contour;

namespace {
// The plates come from a function, not as a value, so they are made inside the running test and
// not when the table is set up. The change is applied last, to a record that already has its
// plates and legs, and does nothing unless a case gives one.
struct Failure {
    const char* name;
    Plates (*plates)();
    double leg1, leg2;
    int code;
    void (*change)(Record&) = [](Record&) {};
};
class FailingFillet : public InPart, public testing::WithParamInterface<Failure> {};

// Several cases differ in one respect only from a weld that can be made: the tee with legs of 6
// serves as the base, and the change spoils a single thing. The names become parts of test names,
// so they have to be unique and keep to letters, digits and underscores.
const Failure failures[] = {
    {"leg_larger_than_the_upper_plate", lap, 5, 5.1, Fault::plate_too_narrow},
    {"leg_larger_than_the_lower_plate", lap, 200, 5, Fault::plate_too_narrow},
    {"slot_narrower_than_the_leg",
     [] {
         // Three walls round a gap that is 10 wide, from 50 to 60 in x. Legs of 6 from the two
         // facing walls would need 12.
         return on_plate(
             BV_BODY_ask_faces(swept(wire({at(50, 60, 0), at(50, 0, 0), at(60, 0, 0), at(60, 60, 0)}), Z * 50)));
     },
     6, 6, Fault::plate_too_narrow},
    {"no_leg", tee, 6, 0, Fault::plate_too_narrow},
    {"no_throat", tee, 0, 0, Fault::throat_gives_no_legs, [](Record& r) { r.throat_toggle = true; }},
    {"throat_larger_than_the_upper_plate", lap, 6, 6, Fault::throat_gives_no_legs,
     [](Record& r) { r.throat_toggle = true; }},
    {"legs_twice_as_wide_as_a_leaning_tube", [] { return leaning_tube(65); }, 50, 50, Fault::weld_face_failed},
    {"flush_plates",
     [] {
         // Both blocks are 10 thick and stand at height 0, so their top faces lie in one plane and
         // there is no angle between them to fill.
         const auto top = [](double y) {
             return face_towards(BV_BODY_create_solid_block(at(0, y, 0), Z, X, 0.1, 0.1, 0.01), Z);
         };
         return Plates{{top(50)}, {top(-50)}};
     },
     6, 6, Fault::weld_face_failed},
    {"a_rod_that_lies_on_the_plate", [] { return on_plate(round_faces(rod(20, 100, at(50, 0, 20), X), 20)); }, 6, 6,
     Fault::toe_cut_failed},
    {"walls_too_near_the_border", [] { return on_plate(walls(profile(box(294, 194)))); }, 6, 6,
     Fault::plate_too_narrow},
    {"two_roots_and_no_pick",
     [] { return on_plate({face_towards(without(web(), rod(25, 40, at(120, -20, 0), Y)), Y)}); }, 6, 6,
     Fault::several_root_lines},
    {"plates_apart", [] { return on_plate({face_towards(web(50, 200, 150, 3), Y)}); }, 6, 6,
     Fault::extended_faces_do_not_meet},
    {"no_plate", tee, 6, 6, Fault::plate_without_faces, [](Record& r) { r.face_set2.collector = 0; }},
    {"limits_longer_than_the_path", tee, 6, 6, Fault::path_too_short,
     [](Record& r) { r.start.value = 150, r.end.value = 50; }},
    {"flat_arc", tee, 6, 6, Fault::contour_does_not_fit, [](Record& r) { r.contour_type = Contour::convex; }},
    {"hollow_down_to_the_root", tee, 6, 6, Fault::contour_does_not_fit,
     [](Record& r) { r.contour_type = Contour::concave, r.contour.value = 4.3; }},
    {"bulge_into_the_plates", tee, 6, 6, Fault::contour_does_not_fit,
     [](Record& r) { r.contour_type = Contour::convex, r.contour.value = 50; }},
    {"loose_faces",
     [] {
         return on_plate({face_towards(web(10, 50), Y), face_towards(web(100, 50), Y)});
     },
     6, 6, Fault::faces_not_connected},
    {"segment_that_is_gone", tee, 6, 6, Fault::no_room_for_segment,
     [](Record& r) {
         // Three segments of 20 would fit, so it is the index that fails: it counts from 0, and 3
         // asks for a fourth segment.
         r.skip_weld = r.number_given = r.length_given = true;
         r.number.value = 3, r.length.value = 20, r.segment_index = 3;
     }},
};
INSTANTIATE_TEST_SUITE_P(Cannot, FailingFillet, testing::ValuesIn(failures),
                         [](const auto& i) { return i.param.name; });

// Bodies, curves and surfaces that the kernel holds.
int entities() {
    // Works by the kernel's numbering: a new body gets a tag above those in use, so the loop can
    // stop there. The little sphere serves for nothing else and is deleted before the count.
    int n = 0;
    const BV_ENTITY_t newest = BV_BODY_create_solid_sphere({}, Z, X, 1);
    BV_ENTITY_delete(newest);
    for (unsigned i = 1; i < static_cast<unsigned>(newest); ++i) {
        const BV_CLASS c = BV_ENTITY_ask_class(BV_ENTITY_t{i});
        // A tag whose entity has been deleted answers with the class none and is passed over. The
        // comparison adds 1 or 0.
        n += c != BV_CLASS::none && c != BV_CLASS::face && c != BV_CLASS::edge && c != BV_CLASS::vertex;
    }
    return n;
}

TEST_P(FailingFillet, FailsWithItsCodeAndLeavesNothing) {
    Record r = weld(GetParam().plates(), GetParam().leg1, GetParam().leg2);
    GetParam().change(r);
    // Counted after the plates are made and the record is changed, so that the input is part of
    // both counts and just what the failed build leaves makes a difference.
    const int before = entities();
    try {
        FILLWELD_create_fillet_weld_body(r);
        // Without this a build that succeeds would not be told apart from one that fails with the
        // right code.
        ADD_FAILURE() << "made a weld";
    } catch (const KYR::Error::Exception& e) { EXPECT_EQ(e.askCode(), GetParam().code) << e.what(); }
    EXPECT_EQ(entities(), before);
}

class TwoPlates : public InPart {};

// They lie 12 apart. What the kernel can't judge is told of these two, and ends no search.
TEST_F(TwoPlates, AreNamedWhereTheKernelCannotMeasureBetweenThem) {
    tag_list plates;
    for (const double z : {0, 20}) {
        // The sizes are in metres, the position in millimetres: the lower plate ends at 8, the
        // upper one starts at 20, which leaves the 12.
        const BV_ENTITY_t plate = BV_BODY_create_solid_block(at(0, 0, z), Z, X, 0.1, 0.08, 0.008);
        plates.push_back(ES_solid_ask_body(host_faces({face_towards(plate, Z)})[0]));
    }
    // Called with the name of each kernel function; one function fails and the rest go on as
    // usual. Comparing with a std::string compares the text and not the pointers.
    occ_on_call = [](const char* function) {
        if (function == std::string("BV_range")) throw Standard_NullObject("made to fail");
    };
    const auto pairs = KYR::Weld::Needed::FindPlatePairs(plates, 5);
    // Taken off before the checks: an ASSERT that fails leaves the test at once, and the hook
    // would then stay on for the tests that follow.
    occ_on_call = nullptr;
    // The pair is reported although it could not be measured, with the name of the failed function
    // in its text.
    ASSERT_EQ(pairs.size(), 1u);
    EXPECT_NE(pairs[0].fault.find("BV_range"), std::string::npos) << pairs[0].fault;
}
} // namespace
