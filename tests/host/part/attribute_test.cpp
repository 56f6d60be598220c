// User attributes: types, units, order, and who hears of a change. Reference sets.
#include "assembly.h"
#include "host/part/refset.h"
#include "host/system/callback.h"

using namespace test;
using namespace KYR::Attr;

// Sets, replaces, copies and removes user attributes on faces and bodies of the frame assembly,
// and then limits what a component shows by means of reference sets. Titles of attributes
// distinguish upper and lower case, while names of reference sets do not. A change made through an
// occurrence lands on the body in its own part, and listeners are told which way it came.
TEST_F(Assembly, AnAttributeGoesOnlyWithItsOwnType) {
    SetUserAttribute(face, "ID", 3);
    SetUserAttribute(face, "CLASS", 1);
    SetUserAttribute(face, "ID", "W3"); // replaces the number at its place
    // The value is a string by now, so removal as an integer answers false and leaves it there.
    EXPECT_FALSE(RemoveUserAttribute(face, "ID", Type::integer));
    EXPECT_EQ(std::get<std::string>(GetUserAttribute(face, "ID")->value), "W3");
    EXPECT_FALSE(HasUserAttribute(face, "Id"));
    // "ID" still comes before "CLASS", since the string took over the place of the number.
    EXPECT_EQ(Iterator(face).GetNext()->desc.title, "ID");
    EXPECT_TRUE(RemoveUserAttribute(face, "ID", Type::string));
    EXPECT_FALSE(HasUserAttribute(face, "ID"));
}

TEST_F(Assembly, ALengthIsTheSameNumberAfterCopyingSavingAndLoading) {
    const tag_t from = ES_solid_ask_body(first_face(add_block(rib)));
    // The rib is an inch part and the length is kept in millimetres: 0.25 x 25.4 = 6.35. The copy
    // in the millimetre plate must hold the same 6.35, and not convert it again.
    SetUserAttribute(from, "Leg", 0.25, UNIT_get_default_unit_type(rib));
    SetUserAttribute(from, "Checked", true);
    const tag_t to = ES_solid_ask_body(face);
    CopyUserAttributes(from, to, true);
    SetUserAttribute(to, Attr("Since", Time{2024, 2, 29, 23, 59, 1}));
    // The first round checks the objects in memory, the second the same tags after saving, closing
    // and loading.
    for (int run = 0; run < 2; ++run) {
        for (const tag_t t : {from, to}) {
            const Attr leg = *GetUserAttribute(t, "Leg");
            EXPECT_DOUBLE_EQ(std::get<double>(leg.value), 6.35);
            EXPECT_DOUBLE_EQ(KYR::Part::Unit::ConvertFromBaseType(rib, leg.desc.unit, std::get<double>(leg.value)),
                             0.25);
            EXPECT_EQ(GetUserAttribute(t, "Checked")->value, Value(true));
        }
        EXPECT_EQ(GetUserAttribute(to, "Since")->value, Value(Time{2024, 2, 29, 23, 59, 1}));
        if (run) break;
        for (const tag_t p : {plate, rib}) PART_save(p);
        for (const tag_t p : {plate, rib}) PART_close(p);
        for (const char* f : {"plate.prt", "rib.prt"}) PART_load(dir / f);
    }
}

TEST_F(Assembly, AFunctionThatAnswersAChangeSeesEachChangeOnce) {
    // The occurrence is the body as seen in the top part; setting an attribute on it must change
    // the body itself.
    const tag_t body = ES_solid_ask_body(face), occurrence = OCC_ask_occurrences_of_entity(body).front();
    std::vector<std::string> heard;
    for (const int reason :
         {ADD_USER_ATTRIBUTE_REASON, PRE_REMOVE_USER_ATTRIBUTE_REASON, POST_REMOVE_USER_ATTRIBUTE_REASON})
        CALLBACK_add_function(reason, [&](int why, const CALLBACK_data_t& data) {
            const auto& change = *static_cast<const Change*>(data.record);
            EXPECT_EQ(change.object, body);
            // While the removal is being announced the attribute can still be read, which gives
            // "?"; afterwards it is gone, which gives "-".
            heard.push_back((why == ADD_USER_ATTRIBUTE_REASON            ? "+"
                             : HasUserAttribute(body, change.desc.title) ? "?"
                                                                         : "-") +
                            change.desc.title + (change.through_occurrence ? " seen in the assembly" : ""));
            // This changes the attribute from inside its own announcement. It must take effect
            // without a further call, or the function would go on calling itself.
            if (why == ADD_USER_ATTRIBUTE_REASON) SetUserAttribute(body, change.desc.title, "corrected");
        });
    SetUserAttribute(body, "ID", "W1");
    SetUserAttribute(occurrence, "ID", "W1");
    EXPECT_EQ(std::get<std::string>(GetUserAttribute(body, "ID")->value), "corrected");
    const UNDO_mark_t mark = UNDO_KY_set_mark();
    RemoveUserAttribute(body, "ID");
    UNDO_KY_undo_to_mark(mark);
    EXPECT_TRUE(HasUserAttribute(body, "ID"));
    // The undo put the attribute back but added no entry: four calls for two settings and one
    // removal.
    EXPECT_EQ(heard, (std::vector<std::string>{"+ID", "+ID seen in the assembly", "?ID", "-ID"}));
}

TEST_F(Assembly, AComponentShowsWhatItsReferenceSetHolds) {
    // The plate gets a second body that stays out of the set, to have something that the set
    // hides.
    const tag_t welded = ES_solid_ask_body(face), loose = ES_solid_ask_body(first_face(add_block(plate)));
    const tag_t set = OCC_create_reference_set(plate, "welds", std::vector{welded});
    EXPECT_EQ(OCC_find_ref_set_by_name(plate, "WELDS"), set);
    EXPECT_EQ(code_of([&] { OCC_create_reference_set(plate, "Welds", {}); }), Fault::reference_set_exists);
    // A set of the plate takes no body from the rib, which is another part.
    EXPECT_EQ(code_of([&] { OCC_add_to_reference_set(set, ES_solid_ask_body(first_face(add_block(rib)))); }),
              Fault::wrong_argument);
    // The face was not added itself; it counts as a member through its body.
    EXPECT_TRUE(OCC_ref_set_member(set, face));

    const tag_t occurrence = OCC_ask_part_occs_in_part(top, plate).front();
    EXPECT_EQ(OCC_cycle_ents_in_part_occ(occurrence, 70).size(), 4u); // two bodies, and the faces that were asked for
    OCC_use_reference_set(OCC_ask_instance(occurrence), set);
    EXPECT_NE(OCC_find_occurrence(occurrence, face), 0u);
    EXPECT_EQ(OCC_find_occurrence(occurrence, loose), 0u);
    // Asking to establish an occurrence gives one even for a body outside the set, where finding
    // gave 0.
    EXPECT_NE(OCC_establish_occurrence(occurrence, loose), 0u);
    OCC_use_reference_set(OCC_ask_instance(occurrence), REFSET_empty);
    // The empty set hides everything, also the occurrence that was just established.
    EXPECT_TRUE(OCC_cycle_ents_in_part_occ(occurrence).empty());
}
