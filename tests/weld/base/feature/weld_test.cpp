// What every weld answers from its traits, its inputs and its record.
#include "host/feature/links.h"
#include "host/part/refset.h"
#include "host/part/xform.h"
#include "host/system/defaults.h"
#include "toy_weld.h"
#include "weld/base/feature/search.h"
#include "weld/base/plates/inventory.h"

using namespace test;

// For attributes that must be there as a number: a missing one is dereferenced unchecked, and
// another type makes std::get throw.
static double number(tag_t t, const char* title) { return std::get<double>(WELD__read_attribute(t, title)->value); }
// A missing attribute gives an empty string, so tests can also ask for its absence.
static std::string word(tag_t t, const char* title) {
    const auto a = WELD__read_attribute(t, title);
    return a ? std::get<std::string>(a->value) : "";
}

TEST_F(Welds, AnyObjectOfAWeldLeadsToItAndItsKind) {
    FEATURE_RECORD& f = bar();
    const tag_t body = FREC_ask_body_eid(f), face = ES_solid_ask_faces(body)[0];
    for (const tag_t t : {f.ask_tag(), body, face}) {
        EXPECT_EQ(WeldOf(t), &f);
        EXPECT_EQ(KindOf(t), Kind::fillet);
    }
    // A plate has a feature, but one without weld parameters. Its kind still reads as resistance
    // spot, so the kind alone does not tell that an object is a weld.
    EXPECT_FALSE(parms_of<WeldParms>(WeldOf(lower)));
    EXPECT_EQ(KindOf(lower), Kind::resistance_spot);
    EXPECT_TRUE(AskConnectedParts(lower).empty());
    EXPECT_EQ(WeldOf(0), nullptr);

    // Being made by a weld feature is not enough: the object counts only once it has its ID and
    // type.
    EXPECT_FALSE(IsWeldObject(f.ask_tag()));
    WriteId(f.ask_tag(), "W1", {&body, 1}, true);
    for (const tag_t t : {f.ask_tag(), body}) Attr::SetUserAttribute(t, "Weld_Type", "fillet");
    EXPECT_TRUE(IsWeldObject(f.ask_tag()) && IsWeldObject(body));
    EXPECT_EQ(GetWeldObjectFormType(body), 106);
    EXPECT_EQ(GetWeldObjectFormType(lower), -1);
}

TEST_F(Welds, AnObjectHasTheFormThatItsTypeNames) {
    // Capitals and further words do not matter, but the title does: "Datum Pin" is a form under
    // "Datum Type" and gives -1 under "Weld_Type".
    const std::tuple<const char*, const char*, int> forms[] = {
        {"Weld_Type", "GROOVE-FLARED V", 105},
        {"Weld_Type", "Fillet T-Joint", 106},
        {"Weld_Type", "User Defined", 107},
        {"Weld_Type", "Fill", 108},
        {"Weld_Type", "Bead", 109},
        {"Weld_Type", "Joint Split", 110},
        {"Weld_Type", "PlugSlot", 113},
        {"Weld_Type", "Surface", 114},
        {"Weld_Type", "Jointmark", 115},
        {"Weld_Type", "Compound", 117},
        {"Weld_Type", "Weld Stud", 99},
        {"Weld_Type", "Custom3 \"GUN\"", 102},
        {"Weld_Type", "Datum Pin", -1},
        {"Datum Type", "Datum Pin", 119},
        {"Datum Type", "Datum Custom2", 121},
        {"Measurement Type", "Measurement Stud", 125},
        {"Measurement Type", "Measurement Slot", 126},
        {"Measurement Type", "Measurement Custom3", 131},
    };
    for (const auto& [title, type, form] : forms) {
        Attr::SetUserAttribute(lower, title, type);
        EXPECT_EQ(GetWeldObjectFormType(lower), form) << type;
        // Each row cleans up after itself, or a type left under one title could answer for the
        // next.
        Attr::RemoveUserAttribute(lower, title, Attr::Type::string);
    }
}

TEST_F(Welds, AFeatureIsNamedAndDescribedByItsTraits) {
    FEATURE_RECORD& f = bar();
    EXPECT_EQ(f.ask_journal_class_name(), "QVOpen.Test.Bar");
    EXPECT_EQ(FREC_ask_displayed_name(f).substr(0, 4), "Bar(");
    EXPECT_EQ(f.GetParms()->ask_category(), 7);
    EXPECT_FALSE(f.GetParms()->CanBeCopied());
    EXPECT_EQ(f.GetParms()->DoEditDialog(f).code, Fault::no_edit_dialog);
    // The bar is 4 wide, 4 high and 100 long, which makes 1600 cubic millimetres. The body has the
    // same value as a copy.
    EXPECT_DOUBLE_EQ(number(f.ask_tag(), "Weld Volume"), 4 * 4 * 100);
    EXPECT_DOUBLE_EQ(number(FREC_ask_body_eid(f), "Weld Volume"), 1600);
}

TEST_F(Welds, ConnectedPartsAreFoundThroughComponentsAndLinks) {
    // Two uses of one plate part: the weld picks a face of the first directly, one of the second through a link.
    const tag_t plate = PART_create(scratch("plate.prt"), 0), body = block(plate, {0, 0, 0}, 100, 100, 10);
    CM_create_brep_frecs(plate);
    // The plate is added to the assembly by its file name, so it is saved first, with its body and
    // feature in it.
    PART_save(plate);
    const tag_t face = face_at(body, {50, 50, 10});
    OCC_add_component(part, scratch("plate.prt"), {}, "A");
    // The fourth number shifts the second use by 100 in x, the length of the plate, so the two lie
    // side by side.
    OCC_add_component(part, scratch("plate.prt"), {{1, 0, 0, 100, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}}, "B");
    const auto uses = OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(part));
    // The plate and its first use are P1 and only the second use is P2, so the titles tell which
    // use was found.
    for (const tag_t t : {plate, uses[0], uses[1]}) Attr::SetUserAttribute(t, "NUMBER", t == uses[1] ? "P2" : "P1");
    prefer(Preference::conn_part_num_title, "NUMBER");

    auto* link = OM::create<EXTRACT_face_parms>(part);
    // The face is the one in the plate's own part; the context is what ties the link to the second
    // use.
    link->SetSources({&face, 1}, XFORM_assy_context_parms_create(0, uses[1]));
    FEATURE_RECORD& linked = FREC_create(*link);
    BarRecord d;
    d.first = on(OCC_find_occurrence(uses[0], face));
    d.second = on(ES_solid_ask_faces(FREC_ask_body_eid(linked))[0]);
    FEATURE_RECORD& f = bar(d);

    // Both sides end at the same body of the plate, but as occurrences in different uses. The
    // linked side must not stop at the link's own body.
    const ConnectedParts expected{{OCC_find_occurrence(uses[0], body)}, {OCC_find_occurrence(uses[1], body)}};
    EXPECT_EQ(AskConnectedParts(FREC_ask_body_eid(f)), expected);
    EXPECT_EQ(AskConnectedPartTitles(f.ask_tag()), (std::vector<std::string>{"P1", "P2"}));
    EXPECT_EQ(AskLinks(*d.second), std::vector{&linked});
    EXPECT_FALSE(HasMissingConnectedParts(f.ask_tag(), true));
    // Of the two bodies given, the title of the first is the answer.
    EXPECT_EQ(WELD_ask_conn_string(std::vector{expected[0][0], expected[1][0]}), "P1");

    // The source goes: the weld says so, and keeps the numbers of the parts that it joined.
    UPDATE_log_object_to_delete(body);
    UPDATE_do_update();
    // The weld is logged itself, after the source has gone, so that it surely runs again and
    // notices the loss.
    UPDATE_log_object_to_update(f.ask_tag());
    UPDATE_do_update();
    EXPECT_TRUE(HasMissingConnectedParts(f.ask_tag(), true));
    EXPECT_EQ(FREC_ask_displayed_name(f).substr(0, 8), "Retained");
    EXPECT_EQ(f.GetParms()->ask_icon(), "exclamationred");
    EXPECT_EQ(AskConnectedPartTitles(f.ask_tag()), (std::vector<std::string>{"P1", "P2"}));
}

TEST_F(Welds, TheWeldsOfComponentsAreFoundFromTheAssembly) {
    FEATURE_RECORD& f = bar();
    const tag_t body = FREC_ask_body_eid(f);
    PART_save(part);
    // This is the assembly and hides the fixture's face of the same name.
    const tag_t top = PART_create(scratch("top.prt"), 0);
    OCC_add_component(top, scratch("work.prt"), {}, "SHOWN");
    OCC_add_component(top, scratch("work.prt"), {}, "HIDDEN");
    CONTEXT_set_root_part_quiet(top);
    const auto uses = OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(top));
    const tag_t seen = OCC_find_occurrence(uses[0], body);
    // An occurrence of the body leads to the feature in the component's own part.
    EXPECT_EQ(WeldOf(seen), &f);
    EXPECT_EQ(KindOf(seen), Kind::fillet);

    AssemblySearch search{.entire_assembly = true, .solids = true};
    // The body is listed once for each use, and as the body in its own part, not as an occurrence.
    EXPECT_EQ(GetWeldsInAssembly(search), (std::vector{body, body}));
    search.visible_only = true;
    // Blanking the second use leaves one of the two entries.
    ES_write_blank_status(uses[1], true);
    EXPECT_EQ(GetWeldsInAssembly(search), std::vector{body});
    search.entire_assembly = false;
    EXPECT_TRUE(GetWeldsInAssembly(search).empty()) << "the work part is the assembly";
}

TEST_F(Welds, AWeldAsksToBeLookedAtWhenItsOwnValuesChanged) {
    FEATURE_RECORD& f = bar();
    const auto alerts = [&] {
        std::vector<int> codes;
        for (const auto& d : f.AskDiagnostics()) codes.push_back(d.code);
        return codes;
    };
    EXPECT_TRUE(alerts().empty());
    // Place 1 of item 2 is the gap, the one value that the bar has checked. It is changed past the
    // record, so no edit approves it.
    parms_of<Bar>(&f)->Item<DIEDES_GENERIC_exp_len>(2)->SetText(1, "3");
    UPDATE_do_update();
    EXPECT_EQ(alerts(), std::vector{gap_alert});
    BarRecord d;
    // The record goes back just as it was read, so it is the edit itself that clears the alert and
    // not another value.
    parms_of<Bar>(&f)->read_parms(true, d);
    FREC_edit(f, d);
    UPDATE_do_update();
    EXPECT_TRUE(alerts().empty()) << "an edit approves the values";
}

TEST_F(Welds, TextsWrittenOnAWeldPointBelongToItsFeature) {
    auto* parms = OM::create<Spot>(part);
    const tag_t point = ES_create_point_in_part(part, {1, 2, 3});
    // The spot makes no point of its own, so it is put into the output item before the feature is
    // created.
    parms->NeedItem<DiedesGenericOutputTag>(0).Set({point});
    FEATURE_RECORD& spot = CM_create_frec(*parms);
    FEATURE_RECORD& weld = bar();
    const tag_t body = FREC_ask_body_eid(weld);

    for (const tag_t t : {point, body}) WELD_assign_str_attribute(t, "NOTE", "here");
    // The same call ends in different places: a text on the point goes to its feature, one on the
    // body stays there.
    EXPECT_TRUE(Attr::HasUserAttribute(spot.ask_tag(), "NOTE") && !Attr::HasUserAttribute(point, "NOTE"));
    EXPECT_TRUE(Attr::HasUserAttribute(body, "NOTE") && !Attr::HasUserAttribute(weld.ask_tag(), "NOTE"));
    // Reading by the point follows the same way to the feature, so the caller need not know where
    // the text is.
    EXPECT_EQ(word(point, "NOTE"), "here");
    WELD_delete_attribute(point, "NOTE");
    EXPECT_EQ(word(point, "NOTE"), "");
    Attr::SetUserAttribute(weld.ask_tag(), "HEAT", "7");
    EXPECT_EQ(word(body, "HEAT"), "7") << "what the body does not have is asked of its weld";
    EXPECT_EQ(word(lower, "HEAT"), "");

    // The position is kept as three attributes. NOTE was deleted above and the plate adds nothing,
    // so these are the only titles listed.
    SetPosition(point, {1.5, 2, 3});
    EXPECT_EQ(WELD_populate_attr_list(std::vector{point, lower}),
              (std::vector<std::string>{"X_Pos", "Y_Pos", "Z_Pos"}));
}

TEST_F(Welds, OnlyTitlesOfUsersAreCharacteristics) {
    PMAN_set("Weld_ConnectedPartTitle", "Part Title");
    // The position titles are reserved for resistance spots but free for a fillet, and capitals
    // make no difference.
    EXPECT_FALSE(WELD_is_charx_attribute(Kind::resistance_spot, "x_pos"));
    EXPECT_TRUE(WELD_is_charx_attribute(Kind::fillet, "X_POS"));
    // The title set above is reserved with a number after it as well.
    EXPECT_FALSE(WELD_is_charx_attribute(Kind::fillet, "PART TITLE 3"));
    EXPECT_FALSE(WELD_is_charx_attribute(Kind::bead, "Id"));
}

TEST_F(Welds, WeldsArePlacedAsThePreferencesOfTheirFamilySay) {
    // Two names are given here, parted by a colon. The first finds the existing set "Welds" in
    // spite of its capitals; the test does not create the second itself.
    PMAN_set("Weld_ReferenceSet", "welds:ALL_WELDS");
    PMAN_set("Weld_DatumReferenceSet", "DATUMS");
    prefer(Preference::weld_object_layer, 40);
    prefer(Preference::datum_object_layer, 41);
    // The layer starts hidden so that the test can see it made selectable when a weld is put on
    // it.
    LAYER_set_state(40, LAYER_HIDDEN);
    const tag_t set = OCC_create_reference_set(part, "Welds", {});
    Place(Kind::fillet, {&lower, 1}, 217);
    // A datum takes the layer of its own family, and it stays out of the reference set for welds.
    Place(Kind::datum_pin, {&upper, 1}, 5);
    EXPECT_EQ(ES_ask_entity_layer(lower), 40);
    EXPECT_EQ(LAYER_ask_state(40), LAYER_SELECTABLE);
    EXPECT_EQ(ES_ask_entity_layer(upper), 41);
    EXPECT_EQ(ES_ask_entity_color(upper), 5);
    EXPECT_TRUE(OCC_ref_set_member(set, lower) && !OCC_ref_set_member(set, upper));
    EXPECT_TRUE(OCC_ref_set_member(OCC_find_ref_set_by_name(part, "ALL_WELDS"), lower));
    Place(Kind::plug_slot, {&upper, 1});
    EXPECT_FALSE(OCC_ref_set_member(set, upper)) << "plug and slot welds are in no reference set";
    // This layer number is not a place to go to: the object stays where it was, on 40.
    MoveToLayer({&lower, 1}, LAYER_discarded);
    EXPECT_EQ(ES_ask_entity_layer(lower), 40);
}
