// Characteristics: from the customer defaults to the attributes of welds, and back.
#include "host/jam/identifier.h"
#include "host/jam/script.h"
#include "host/system/defaults.h"
#include "host/system/files.h"
#include "tests/host/geometry/fixture.h"
#include "weld/base/characteristics/attributes.h"
#include "weld/base/characteristics/builder.h"
#include "weld/base/characteristics/markers.h"
#include "weld/base/terms/kinds.h"
#include "weld/entry/exports/characteristics.h"
#include <fmt/format.h>

using namespace KYR;
using namespace KYR::Weld;
using WeldJA::CharacteristicsBuilder, WeldJA::CharacteristicsBuilderFactory;

// Follows characteristics from lines of definition to attributes on an object and back. The
// fixture writes a defaults file, loads it and makes one point; scripts or direct calls then
// create builders, whose entries are switched, changed and applied to that point, and attributes()
// shows the outcome as one line of text. The later tests need no defaults of the fixture: they
// parse definitions directly and check markers, dialog lines, writing to a weld point and
// comparison. Titles come out in capitals whatever case the definition uses.
struct CharacteristicsTest : test::InPart {
    CharacteristicsTest() {
        // After the type come a name, the title and, for LIST alone, the options; then the value,
        // markers, colours and the words such as Required. Hence the empty fields between colons:
        // they hold the place of markers and colours.
        WriteTextFile(test::scratch("site.txt").string(), R"(
            Weld_FilletCharacteristics += LIST:Process:process:MIG,MAG:MAG:::Required
            Weld_FilletCharacteristics += INTEGER:Class:class:7::::Locked
            Weld_FilletCharacteristics += REAL:Preheat:preheat:20.5
            Weld_FilletCharacteristics += STRING:Note:note
            Weld_JointCharacteristics += STRING:Inspector:inspector:Ann:::Required:Inherited
            Weld_JointCharacteristics += NONE:Critical:critical)");
        PMAN_load_file(test::scratch("site.txt"));
    }
    tag_t object = OM::create<POINT>(part)->ask_tag();

    // The order is part of what the tests compare, so an attribute that is removed and written
    // anew can show up at another place. A value that is no int, double or string leaves nothing
    // after the equals sign.
    std::string attributes() const { // "PROCESS=MAG CLASS=7!", in their order; ! locked
        std::string out;
        Attr::Iterator all(object);
        while (const auto a = all.GetNext()) {
            out += (out.empty() ? "" : " ") + a->desc.title + "=";
            if (const auto* i = std::get_if<int>(&a->value)) out += std::to_string(*i);
            if (const auto* d = std::get_if<double>(&a->value)) out += fmt::format("{:g}", *d);
            if (const auto* s = std::get_if<std::string>(&a->value)) out += *s;
            if (a->desc.locked) out += "!";
        }
        return out;
    }
    // Puts a prelude before the source, so that each script finds manager, Type, point and
    // entries() ready. Printed lines are joined without a break; scripts that check things
    // themselves throw.
    std::string run(const std::string& source) {
        std::string out;
        JAM::run_script(
            "var manager = QVOpen.Weld.WeldManager(QVOpen.find('')), Type = QVOpen.Weld.CharacteristicsBuilder.Type,"
            "    point = QVOpen.find(args[0]);"
            "function entries(b) { return b.GetSelectionlist().GetContents()[0].GetAttributelist().GetContents(); }" +
                source,
            "characteristics.js",
            {.args = {JAM::ask_identifier(object)}, .print = [&](std::string_view line) { out += line; }});
        return out;
    }
};

TEST_F(CharacteristicsTest, AScriptWritesThoseThatAreRequiredOrChanged) {
    // All four entries are offered in the order of their definitions, but only PROCESS is
    // required, so it alone is written. A list also gains the option "User Defined" at its end.
    EXPECT_EQ(run(R"(
        var b = manager.CreateCharacteristicsBuilderEnum(null, Type.FilletFeature), e = entries(b);
        print(e.map(function(x) { return x.GetTitle() + x.GetRequired() }), e[0].GetOptionStrings());
        b.ApplyAttributes([point]);)"),
              "PROCESStrue,CLASSfalse,PREHEATfalse,NOTEfalse MIG,MAG,User Defined");
    EXPECT_EQ(attributes(), "PROCESS=MAG");

    // 24 is the number behind Type.FilletFeature: the same four entries come back. "Hand" is none
    // of the listed options and is still accepted. PREHEAT stays away because a new value does not
    // make an entry active.
    run(R"(var b = manager.CreateCharacteristicsBuilder(point, 24), e = entries(b);
           e[0].SetValuestring("Hand");
           e[1].SetActive(true);
           e[2].SetValuedouble(99);  // changed, but not active
           var mine = b.GetSelectionlist().GetContents()[0].CreateStringAttributeListEntry(false, true, false, "", 0, 0, "Mine", "");
           mine.SetValuestring("own");
           b.ApplyAttributes([point]);)");
    EXPECT_EQ(attributes(), "PROCESS=Hand MINE=own CLASS=7!");

    // A builder made on an object takes its values and active states from there. Switching CLASS
    // off removes the attribute, while MINE stays although no definition names it.
    run(R"(var b = manager.CreateCharacteristicsBuilder(point, 24), e = entries(b);
           if (e[0].GetValuestring() !== "Hand" || !e[1].GetActive() || e[3].GetActive()) throw "the object's own";
           e[1].SetActive(false);
           b.ApplyAttributes([point]);
           b.ChangefeaturetypeEnum(Type.JointFeature);
           if (entries(b).length !== 2) throw "those of joints";
           b.ApplyAttributes([point]);)");
    // Changing to joints leaves the attributes of the fillet alone. INSPECTOR is locked although
    // its definition says only Inherited.
    EXPECT_EQ(attributes(), "PROCESS=Hand MINE=own INSPECTOR=Ann!");
}

TEST_F(CharacteristicsTest, AnAttributeOfAnotherTypeIsReplacedWhenTheEntryIsUsed) {
    Attr::SetUserAttribute(object, "CLASS", 3);
    WriteTextFile(test::scratch("site.txt").string(), "Weld_FilletCharacteristics += REAL:Class:class:1.5");
    // Loading again replaces the earlier definitions instead of adding to them: entry 0 is now
    // CLASS, and PROCESS is no longer required of the object.
    PMAN_load_file(test::scratch("site.txt"));
    run("var b = manager.CreateCharacteristicsBuilder(point, 24); b.ApplyAttributes([point]);");
    // The entry is neither required nor active, so the whole number 3 remains; once active, the
    // real 1.5 takes its place.
    EXPECT_EQ(attributes(), "CLASS=3");
    run("var b = manager.CreateCharacteristicsBuilder(point, 24); entries(b)[0].SetActive(true); "
        "b.ApplyAttributes([point]);");
    EXPECT_EQ(attributes(), "CLASS=1.5");
}

TEST_F(CharacteristicsTest, OfSeveralTextsWithOneTitleAnObjectHasOne) {
    WriteTextFile(test::scratch("site.txt").string(), "Weld_GrooveCharacteristics += STRING:Steel:material:S235\n"
                                                      "Weld_GrooveCharacteristics += STRING:Alloy:material:AlMg3\n");
    PMAN_load_file(test::scratch("site.txt"));
    Attr::SetUserAttribute(object, "MATERIAL", "AlMg3");
    // Both entries have the title MATERIAL. The one whose value equals that of the object becomes
    // active, and the other keeps its own default, S235.
    run(R"(var e = entries(manager.CreateCharacteristicsBuilder(point, 25));
           if (e[0].GetActive() || !e[1].GetActive() || e[0].GetValuestring() !== "S235") throw "the second one";)");
}

TEST_F(CharacteristicsTest, ARequiredOneThatTheUserDoesWithoutStaysOff) {
    auto* b = CharacteristicsBuilderFactory::Create(nullptr, 24);
    auto* process = b->CreateSelectionSet(24, 0)->Entries().at(0);
    // Copying from an object without attributes must leave the choice as it was, on or off, even
    // though PROCESS is required.
    for (const bool active : {true, false}) {
        process->SetActive(active);
        b->CopyAttributesFromObjectForPaint(object); // which has none
        EXPECT_EQ(process->GetActive(), active);
    }
}

TEST_F(CharacteristicsTest, ThoseOfOneBuilderGiveWayToAnother) {
    // Each call makes a builder of its own, so the sets share no entries.
    const auto new_set = [](int type) {
        return CharacteristicsBuilderFactory::Create(nullptr, type)->CreateSelectionSet(type, 0);
    };
    Attr::SetUserAttribute(object, "CLASS", 3);
    const auto *old = new_set(24), *heir = new_set(24);
    old->RemoveAllAttributesAndSetValueChanged({object}, *new_set(54)); // which has no such entries
    EXPECT_EQ(attributes(), "CLASS=3");
    // The heir has an entry for CLASS, unlike the set for joints above, and so the old attribute
    // goes.
    old->RemoveAllAttributesAndSetValueChanged({object}, *heir);
    EXPECT_EQ(attributes(), "");
    heir->Entries()[1]->SetActive(true);
    heir->Entries()[3]->SetActive(true); // the object had no note, so there is none to be written anew
    heir->ApplyAttributes({object});
    // CLASS has the heir's default 7 and not the former 3. PROCESS is written without being
    // switched on, since it is required.
    EXPECT_EQ(attributes(), "CLASS=7! PROCESS=MAG");
}

TEST_F(CharacteristicsTest, JointsHandOnWhatTheyAreAskedTo) {
    auto* joint = CharacteristicsBuilderFactory::Create(nullptr, 54, nullptr, true);
    // Without the last argument, true above, a builder makes no inheritance object.
    EXPECT_EQ(CharacteristicsBuilderFactory::Create(nullptr, 54)->CreateInheritanceObject(0, "J"), nullptr);
    auto* own = joint->CreateInheritanceObject(CharacteristicsInherit::lists_own, "J1");
    EXPECT_TRUE(own->DoesExist("INSPECTOR"));
    EXPECT_FALSE(own->IsInherited("INSPECTOR"));
    EXPECT_TRUE(own->IsInherited("CRITICAL"));

    // What a joint has of its own is not overwritten by the weld that its values are copied from.
    Attr::SetUserAttribute(object, "INSPECTOR", "Bob");
    auto* weld = CharacteristicsBuilderFactory::Create(nullptr, 54, nullptr, true);
    // Must come before the copy: with this object in place the weld keeps Ann from the definition,
    // and applying it overwrites Bob. Once it is deleted below, the same copy takes Bob over.
    weld->SetOwningFeatureInheritance(weld->CreateInheritanceObject(CharacteristicsInherit::lists_own, ""));
    weld->CopyAttributesFromObject(object);
    weld->ApplyAttributes({object});
    EXPECT_EQ(attributes(), "INSPECTOR=Ann!");
    weld->DeleteCharacteristicsInheritSubobject();
    Attr::SetUserAttribute(object, "INSPECTOR", "Bob");
    weld->CopyAttributesFromObject(object);
    EXPECT_EQ(attributes(), "INSPECTOR=Bob");
    int changed = 0;
    // Ann on the joint against Bob on the weld makes one difference. The joint still has its
    // defaults, the weld no longer.
    EXPECT_TRUE(joint->IsAttrChanged(*weld, changed));
    EXPECT_EQ(changed, 1);
    EXPECT_TRUE(joint->AreAttributesDefault(54));
    EXPECT_FALSE(weld->AreAttributesDefault(54));
}

TEST(Characteristics, AreReadFromTheirDefinitions) {
    // Ten lines give eight entries: the empty line and the one without a colon are dropped, while
    // a line with a type but no title is kept with an empty title.
    const auto list = ParseCharacteristics(
        {"", "Thickness", "REAL:Thickness", "INTEGER:Class:cls:7", "NONE:None:none::POINT_x_marker",
         "LIST:Material:mat:A,B:b:2,3,4:20,30,40:Required:Inherited", "LIST:Other:MAT::B", "COLOUR:Odd:odd:1",
         "REAL:Heat:heat:1.5 kJ/mm", "INTEGER:Passes:passes:3 at most"});
    ASSERT_EQ(list.size(), 8u);
    EXPECT_EQ(list[0].title(), "");
    EXPECT_EQ(list[1].attribute.value, Attr::Value(7));
    EXPECT_EQ(list[2].type(), Attr::Type::null);
    EXPECT_EQ(list[2].markers, "POINT_x_marker");
    EXPECT_EQ(list[3].options, "A,B,User Defined");
    // The default b matches option B regardless of case. It is the second option, so the second
    // marker and the second colour are chosen, 3 and 30.
    EXPECT_EQ((std::pair{list[3].marker, list[3].colour}), (std::pair{3, 30}));
    // The line says Required and Inherited but not Locked: being inherited locks it as well.
    EXPECT_TRUE(list[3].required && list[3].locked && list[3].inherited);
    EXPECT_EQ(list[4].options, list[3].options); // the same title and value: the rest is taken over
    EXPECT_FALSE(list[4].required);
    // An unknown type word does not drop the line; the entry stays, with the type none.
    EXPECT_EQ(list[5].type(), Attr::Type::none);
    // A number is read as far as it goes, and the text behind it is ignored.
    EXPECT_EQ(list[6].attribute.value, Attr::Value(1.5));
    EXPECT_EQ(list[7].attribute.value, Attr::Value(3));
    EXPECT_EQ(ReadCharacteristics(26).prefix, "SPOT_");
    EXPECT_FALSE(ReadCharacteristics(85).list.size());
}

TEST(Characteristics, ChooseMarkersAndColours) {
    // A plain number counts as a marker up to 145; beyond that, below zero or with no text the
    // answer is 0.
    const std::pair<const char*, int> names[] = {
        {"point_X_marker", 6}, {"38", 38}, {"145", 145}, {"146", 0}, {"-3", 0}, {"", 0}};
    for (const auto& [name, marker] : names) EXPECT_EQ(MarkerOfName(name), marker) << name;

    const auto definitions =
        ParseCharacteristics({"STRING:Grade:grade:A:11,12,13:1,2,3:Required", "STRING:P:My PROCESS:x::5"});
    // The three markers and colours stand for 2, 3 and 4 sheets, so 4 sheets take the last of each
    // and 3 sheets, below, the middle one.
    EXPECT_EQ(AskDefaultMarker(definitions, 4), (MarkerAndColour{13, 3}));
    const auto point = ParseCharacteristics({"STRING:Grade:grade:a"}),
               other = ParseCharacteristics({"STRING::My Process:X"});
    EXPECT_EQ(AskDisplayMarker(definitions, point, 3), (MarkerAndColour{12, 2}));
    // The second definition matches by title and value, ignoring case. It gives the colour 5 but
    // no marker, and 49 comes out.
    EXPECT_EQ(AskDisplayMarker(definitions, other, 7), (MarkerAndColour{49, 5})); // as for 4 sheets
    EXPECT_EQ(AskDisplayMarker({}, point, 2), MarkerAndColour{});

    // Here the option decides and not the number of sheets: A, B and C take the first, second and
    // third marker and colour, whichever count is asked for. A point without characteristics gets
    // those of the default B.
    const auto list = ParseCharacteristics({"LIST:Grade:GRADE:A,B,C:B:11,12,13:30,70,110:Required"});
    for (const int sheets : {2, 3, 4}) {
        for (const auto& [option, looks] : {std::pair{"A", MarkerAndColour{11, 30}}, {"B", {12, 70}}, {"c", {13, 110}}})
            EXPECT_EQ(AskDisplayMarker(list, ParseCharacteristics({std::string("STRING::GRADE:") + option}), sheets),
                      looks);
        EXPECT_EQ(AskDisplayMarker(list, {}, sheets), (MarkerAndColour{12, 70}));
    }
}

TEST(Characteristics, AreLinesOfADialog) {
    const auto lines = WELD_charx_ask_attrib_list_for_dlg(
        ParseCharacteristics({"INTEGER:Class:class:3", "NONE:Critical:critical"}), Characteristic::available);
    EXPECT_EQ(lines, (std::vector<std::string>{"CLASS -> 3(Integer)", "CRITICAL -> (None)"}));
    // Only a type word in the last brackets is split off, so "(C)" stays in the title and "(80 %)"
    // in the value. Without a type the text counts as String, and without an arrow there is no
    // value at all, which differs from an empty one.
    const std::tuple<const char*, const char*, const char*, std::optional<std::string>> cases[] = {
        {"CLASS -> 3(Integer)", "CLASS", "Integer", "3"},
        {"CLASS(Integer)", "CLASS", "Integer", std::nullopt},
        {"NOTE -> by hand", "NOTE", "String", "by hand"},
        {"PRE-HEAT (C) -> 20(Real)", "PRE-HEAT (C)", "Real", "20"},
        {"GAS -> Ar (80 %)(String)", "GAS", "String", "Ar (80 %)"},
    };
    for (const auto& [text, title, type, value] : cases) {
        const auto parsed = WELD_charx_split_attrib_string_of_dlg(text);
        EXPECT_EQ(std::tie(parsed.title, parsed.type, parsed.value),
                  std::tuple(std::string(title), std::string(type), value));
    }
}

TEST_F(CharacteristicsTest, OfAWeldPointTakeThePlaceOfItsOldOnes) {
    const auto definitions = ParseCharacteristics({"STRING:Grade:grade:A:::Required", "INTEGER:Class:class:1"});
    for (const char* title : {"ID", "CLASS", "OLD"}) Attr::SetUserAttribute(object, title, "before");
    auto list = ParseCharacteristics({"INTEGER:Class:class:3", "STRING:Group:group id:G1"});
    WriteCharacteristics(object, list, definitions, Kind::resistance_spot, false);
    // ID survives and OLD is removed, though neither is in the list. CLASS takes the value of the
    // list, 3, over the 1 of the definitions, and the required GRADE is added. GROUP ID is not
    // written yet.
    EXPECT_EQ(attributes(), "ID=before CLASS=3 GRADE=A");

    WELD_charx_edit_attribute(list, 0, Attr::Attr("CLASS", "high")); // was a number
    // One more than the two entries that the list was made with.
    ASSERT_EQ(list.size(), 3u);
    WELD_charx_edit_attribute(list, 1, Attr::Attr("GROUP ID", "G2"));
    WELD_charx_assign_applied_charx(object, list, "");
    EXPECT_EQ(attributes(), "ID=before CLASS=high GRADE=A GROUP ID=G2");
    WELD_charx_reset_attributes(list);
    ASSERT_EQ(list.size(), 1u);
    EXPECT_EQ(list[0].state, Characteristic::applied);
}

// Class stands at index 1 in the second list and at 0 in the first, which are the results when
// each is passed second. With 7 against 8 the title alone is not enough, and the result is -1.
TEST(CommonCharacteristics, HaveTheSameTitleAndValue) {
    const auto one = ParseCharacteristics({"INTEGER:Class:cls:7"});
    const auto two = ParseCharacteristics({"STRING:Grade:grade:A", "INTEGER:Class:cls:7"});
    EXPECT_EQ(CompareCharacteristics(one, two).result, 1);
    EXPECT_EQ(CompareCharacteristics(two, one).result, 0);
    EXPECT_EQ(CompareCharacteristics(one, ParseCharacteristics({"INTEGER:Class:cls:8"})).result, -1);
}
