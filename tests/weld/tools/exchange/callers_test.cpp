// What dialogs and other libraries call: templates, the preview of joints, the exchange node, and the two records.
#include "host/pdm/design_context.h"
#include "host/pdm/managed.h"
#include "host/system/defaults.h"
#include "host/system/files.h"
#include "host/ui/display.h"
#include "host/ui/listing.h"
#include "tests/folder.h"
#include "tests/weld/kinds/joint/yard.h"
#include "weld/kinds/joint/attribute_group.h"
#include "weld/kinds/point/feature.h"
#include "weld/kinds/point/queries.h"
#include "weld/tools/exchange/dialog_calls.h"
#include "weld/tools/exchange/exchange_node.h"
#include "weld/tools/exchange/information_data.h"
#include "weld/tools/exchange/joint_builder.h"
#include "weld/tools/exchange/point_data.h"

using namespace structure;

namespace {
// Feeds welds to an export builder and compares what comes out: the table as text, a template
// file, an XML file or the arrows on the display. exporter makes a builder for the fixture's part
// and hands it the welds, which come from tee_joint as a real joint or from point_with as a bare
// point with attributes. A test then names the columns itself or lets the builder read them from
// the welds before it collects. Settings of the host and the time zone outlive a test, so a test
// that changes them also puts them back.
struct Callers : Yard {
    // The builder is initialised before it gets its welds. The result belongs to the host's object
    // store, so callers hold a reference and no owner.
    template <class Builder> Builder& exporter(const tag_list& objects) const {
        Builder& b = *OM::Factory<Builder>::Create(&PART_ask(part));
        JAM::initialise(b.ask_tag(), true);
        b.GetWeldPoints()->Set(objects);
        return b;
    }
    tag_t tee_joint() const {
        const Frame frame;
        return curves(commit(shown({frame.base, frame.web})).at(0)).at(0);
    }
    // The order of the attributes matters where columns are read from the welds, since they come
    // out in this order.
    static tag_t point_with(const std::vector<Attr::Attr>& attributes) {
        const tag_t point = ES_create_point({});
        for (const Attr::Attr& a : attributes) Attr::SetUserAttribute(point, a);
        return point;
    }
};
} // namespace

TEST_F(Callers, ADialogKeepsItsColumnsInTemplates) {
    const TemporaryFolder site;
    Attr::SetUserAttribute(part, "Material", "S355");
    auto* b = &exporter<Weld::ExportWeldBuilder>({tee_joint()});
    b->SetConnectedPartAttrToggle(true);
    Texts chosen, offered, sorted;
    // No default has been stored yet, so there is nothing to restore and the code is not 0.
    EXPECT_NE(Weld_ExportInternal_RestoreDefault(b, chosen, offered), 0);
    // An empty list of titles is refused with code 1, and no file is left behind.
    EXPECT_EQ(Weld_ExportInternal_SaveToFile(b, {}, site / "none"), 1);
    EXPECT_FALSE(CFI_ask_file_exist((site / "none").string()));

    // Material is an attribute of the part, not of the weld. It is offered here with the toggle
    // for connected parts set above.
    Weld_ExportInternal_InsertAttributes(b, EXPORTWELD_template_file, chosen, offered);
    EXPECT_TRUE(std::ranges::count(chosen, "Joint_Type") && std::ranges::count(offered, "Material"));
    // Sorting also filters by kind: ID is no attribute of a connected part and drops out, Material
    // stays.
    Weld_ExportInternal_SortAttributes(b, {"ID", "Material"}, EXPORTWELD_connected_part_attributes, sorted);
    EXPECT_EQ(sorted, Texts{"Material"});

    // The setting names the folder in which the default template is written. The same file is
    // opened by its name, weld_csv_template, further down.
    PMAN_set("PMAN_Joinara_Creation_Export_CSV", site.string());
    const Texts mine{"length;L", "Material", "ID"};
    EXPECT_EQ(Weld_ExportInternal_SaveAsDefault(b, mine), 0);
    // The builder's own list is overwritten with ID alone, so that the three lines found
    // afterwards can only come from the stored default.
    EXPECT_EQ(Weld_ExportInternal_SaveAttributesToBuilder(b, {"ID"}), 0);
    EXPECT_EQ(Weld_ExportInternal_LoadDefaultTemplate(b), 0);
    // Both lists are emptied within the call, which keeps results of the earlier calls from
    // passing for new ones.
    EXPECT_EQ(Weld_ExportInternal_RestoreDefault(b, chosen = {}, offered = {}), 0);
    EXPECT_EQ(chosen, mine);
    auto& fresh = exporter<Weld::ExportWeldBuilder>({tee_joint()});
    EXPECT_EQ(fresh.GetTemplateFileName(), "");
    EXPECT_EQ(fresh.RestoreDefault(), 0);
    // These are the titles offered by the restore through b. Material is among the chosen ones now
    // and is not offered a second time.
    EXPECT_FALSE(std::ranges::count(offered, "Material"));
    PMAN_set("PMAN_Joinara_Creation_Export_CSV", "");

    b->SetTemplateSeparator(" "); // lines are whole titles then
    EXPECT_EQ(Weld_ExportInternal_OpenFromFile(b, site / "weld_csv_template", chosen = {}, offered), 0);
    // The template held three lines. The one with a semicolon went to the value mappings, and the
    // other two became columns in their order.
    EXPECT_EQ(chosen, (Texts{"Material", "ID"}));
    EXPECT_EQ(b->GetValueMappings(), Texts{"length;L"});
}

TEST_F(Callers, EachTypeOfValueHasItsText) {
    // In this notation EAST-2 lies two hours ahead of UTC. The time 23:00:05 on the last day of
    // 2026 therefore becomes 01:00:05 on the first day of 2027, which carries through day, month
    // and year.
    setenv("TZ", "EAST-2", 1);
    auto& b = exporter<Weld::ExportWeldBuilder>({point_with(
        {{"Weld Type", std::string()}, {"b", true}, {"n", {}}, {"t", Attr::Time{2026, 12, 31, 23, 0, 5}}})});
    b.ReadAttributesFromWelds();
    // The mapping is for a type that this weld does not have, so its empty type stays an empty
    // field.
    b.SetValueMappings({"Clinch;C"});
    EXPECT_EQ(Weld::Exchange::CsvText(b.CollectAttributes()),
              "Weld Type,b,n,t\n,yes,Null Attribute,2027-01-01 01:00:05\n");
    // The time zone belongs to the whole process, and later tests would otherwise inherit it.
    unsetenv("TZ");
}

TEST_F(Callers, AWeldWithoutAnyValueHasNoLine) {
    auto& b = exporter<Weld::ExportWeldBuilder>(
        {point_with({{"Note", std::string()}}), point_with({{"Note", std::string("a")}})});
    b.SetExportedAttributes({"Note"});
    // With one column, the weld with the empty note would give an empty line, and it is left out.
    EXPECT_EQ(Weld::Exchange::CsvText(b.CollectAttributes()), "Note\na\n");
    b.SetExportedAttributes({"Note", "Note"});
    // With the same title twice, that weld gives a lone comma. The line is no longer empty, so it
    // is kept, and so is the doubled column.
    EXPECT_EQ(Weld::Exchange::CsvText(b.CollectAttributes()), "Note,Note\n,\na,a\n");
}

// A line for another type may hold the word, and the line for the very type may stand anywhere.
TEST_F(Callers, ATypeIsRenamedByItsOwnLine) {
    // In the first case no line fits and the type stays as it is. In the second the exact line
    // wins although Welding Joint comes before it. In the third, without an exact line, Welding
    // Joint is taken, but Fillet T-Joint is not. The last shows that a shorter type listed first
    // does not catch a longer one.
    const struct {
        const char* type;
        Texts lines;
        const char* told;
    } cases[] = {{"Joint", {"Fillet T-Joint;FT", "Jointmark;M"}, "Joint"},
                 {"Joint", {"Fillet T-Joint;FT", "Welding Joint;W", "Joint;J"}, "J"},
                 {"Joint", {"Fillet T-Joint;FT", "Welding Joint;W"}, "W"},
                 {"Jointmark", {"Joint;J", "Jointmark;M"}, "M"}};
    for (const auto& c : cases) {
        // Each case gets a new weld and builder, so no mapping is carried over from the case
        // before.
        auto& b = exporter<Weld::ExportWeldBuilder>({point_with({{"Weld_Type", std::string(c.type)}})});
        b.ReadAttributesFromWelds();
        b.SetValueMappings(c.lines);
        EXPECT_EQ(Weld::Exchange::CsvText(b.CollectAttributes()), std::string("Weld_Type\n") + c.told + '\n');
    }
}

TEST_F(Callers, AJointGivesItsBevelsAndShowsTheNormalsOfItsFillets) {
    // The handler has to be in place before tee_joint runs, because it sets the opening, the bevel
    // and the opposite fillet while the joint is being built.
    const Handler site = on_change([](JointExitBuilder& exit) {
        exit.SetRootOpening(2);
        exit.SetEdgePrepValues(Position::Upper, 8, 30);
        exit.SetOppositeFilletLengths({5, 0, 0});
    });
    auto& b = exporter<WeldJA::ExportWeldJointBuilder>({tee_joint()});
    b.SetExportedAttributes(
        {"RootOpening", "Side1_UpperAngle", "Side2_UpperAngle", "ThroatThickness", "OppositeThroatThickness"});
    // Five titles are asked for and three appear: the second side has no bevel and the near side
    // no fillet, so these columns are dropped. Numbers have ten decimals.
    EXPECT_EQ(Weld::Exchange::CsvText(b.CollectAttributes()),
              "RootOpening,Side1_UpperAngle,OppositeThroatThickness\n2.0000000000,30.0000000000,5.0000000000\n");

    const std::size_t before = leftovers();
    b.SetOutputFaceInfo(Weld::OutputFaceInfoTypes::ForFilletsOnly);
    // The preview is drawn twice on purpose. The second drawing replaces the first, otherwise
    // there would be eight arrows and not four.
    b.DisplayPreviewVectors(false);
    b.DisplayPreviewVectors(false);
    ASSERT_EQ(DSS_TEMP_ask_items().size(), 4u); // web and base, at both ends of the far side
    EXPECT_NEAR(DSS_TEMP_ask_items()[0].at.x, 100, 1e-6);
    EXPECT_NEAR(DSS_TEMP_ask_items()[0].direction.x, -1, 1e-9);
    // The preview lives on the display alone and adds no objects that remain in the part.
    EXPECT_EQ(leftovers(), before);
    b.DeletePreviewVectors();
    EXPECT_TRUE(DSS_TEMP_ask_items().empty());
}

TEST_F(Callers, AJointOfAWorksetIsWrittenWhereItIsShownAndWithItsAttributeGroup) {
    const TemporaryFolder folder;
    std::array<tag_t, 2> plates{};
    const std::array files{folder / "left.prt", folder / "right.prt"};
    for (const std::size_t i : {0, 1}) {
        // Each plate is modelled as root part of its own file, and only later placed in the
        // workset as an element.
        CONTEXT_set_root_part_quiet(PART_create(files[i], 0));
        plates[i] = plate({0, 0, -10}, {100, 200, 0}, Z);
        CM_create_brep_frecs(CONTEXT_ask_work_part());
    }
    part = PDM_create_workset(folder / "workset.prt", 0);
    const tag_t subset = PDM_add_subset(part, folder / "deck.prt", "HULL");
    // The second plate is moved by 100 in x, so the two meet at x = 100. The lift of 123456.789
    // puts their top there and their bottom, 10 lower, at 123446.789. Six significant digits would
    // not be enough to write these numbers.
    for (const std::size_t i : {0, 1})
        PDM_add_element(subset, files[i], get_translation_matrix(100. * double(i), 0, 123456.789));
    CONTEXT_set_root_part_quiet(part);
    JointBuilder& joints = builder();
    joints.SetDestination(Destination::NewComponent);
    // The plates are picked as occurrences, since the bodies themselves lie in other parts than
    // the workset that is shown.
    for (const tag_t body : plates) joints.GetShipComponent()->Add(OCC_ask_occurrences_of_entity(body).at(0));
    ASSERT_EQ(joints.ShowJoints(), 0);
    const tag_t curve = curves(commit(joints).at(0)).at(0);
    const Attr::AttributeGroup* group = AskJointManagedAttributeGroup(curve, true);
    // The attribute is put on the group, not on the curve. It is exported under the group's name,
    // two colons and its own title.
    Attr::SetUserAttribute(group->ask_tag(), "Yard", "north");

    // The host counts as managed only while the builder is made, because that is when the name of
    // the output file is settled.
    PDM_set_managed(folder);
    auto& b = exporter<WeldJA::ExportWeldJointBuilder>({OCC_ask_occurrences_of_entity(curve).at(0)});
    PDM_set_managed({});
    EXPECT_TRUE(b.GetCsvFileName().starts_with((folder / "workset_").string())) << b.GetCsvFileName();
    b.SetIncludeAttributesFromMAG(true);
    b.SetOutputFaceInfo(Weld::OutputFaceInfoTypes::All);
    b.SetExportedAttributes({group->GetUserName() + "::Yard"});
    b.Commit();
    // GetCsvFileName also names the file that a joint builder writes, although its content is XML.
    const std::string xml = ReadTextFile(b.GetCsvFileName());
    for (const char* piece : {"<AG_MAG name=", R"(<Yard type="String" value="north"/>)",
                              R"(<Point x="100" y="200" z="123456.789")", R"(<Point x="100" y="0" z="123446.789")"})
        EXPECT_NE(xml.find(piece), xml.npos) << piece << '\n' << xml;

    // Joints have a setting and a template name of their own, apart from those for welds.
    PMAN_set("Weld_JointExportDir", folder.string());
    EXPECT_EQ(Weld_ExportInternal_SaveAsDefault(&b, {"ID"}), 0);
    PMAN_set("Weld_JointExportDir", "");
    EXPECT_EQ(ReadTextFile(folder / "weld_joint_xml_template"), "ID\n");

    Weld::InformationData("Joint", {curve}).OutputEntities(true);
    EXPECT_NE(LISTUI_ask_text().find(" <" + group->GetUserName() + ">\n"), std::string::npos) << LISTUI_ask_text();
}

TEST_F(Callers, AnExchangeNodeBecomesASpotInASet) {
    PMAN_set("Weld_IdNumLowerRange", "1000");
    const Quorix_ANN3D_QV_SPW_DATA_s node{.weld_number = 3,
                                          .number_of_sheets = 3,
                                          .connected_parts = {"A", "B", "C"},
                                          .position = {1, 2, 3},
                                          .joint_id = "J7",
                                          .approach_direction = {0, 2, 0},
                                          .normal_direction = {1, 0, 0}};
    tag_t set = 0;
    WELD_MGR_create_spw_fset_from_node(&node, &set);
    // The setting can go back before the update, since the number was fixed by the call: 1000 as
    // the lowest, and weld number 3 gives 1000 + 3 - 1 = 1002.
    PMAN_set("Weld_IdNumLowerRange", "1");
    ASSERT_EQ(UPDATE_do_update().code, 0);
    const FEATURE_RECORD* spot = WELDPT_get_all_WeldPtParms(OM::find_as<FEATURE_RECORD>(set)).points.at(0);
    const tag_t t = spot->ask_tag();
    EXPECT_EQ(TextOf(t, "ID") + TextOf(t, "Connected Part 3") + TextOf(t, "VORTA_Joint_ID"), "1002CJ7");
    EXPECT_EQ(OM::find_as<POINT>(WELDPT_get_final_point(WELDPT_get_weldpt_parms(spot)))->GetMarker(), 39);
    // The x axis follows the approach direction and z the normal, so y is X cross Y, which is Z.
    // The approach vector is brought to length 1 for this.
    EXPECT_TRUE(MTX3_is_equal(ES_ask_matrix_values_of_entity(WELDPT_ask_frec_csys(spot)), {Y, Z, X}, 1e-9));
    // The attribute keeps the vector as it was given, with its length of 2.
    EXPECT_EQ(number(t, "VORTA_Approach_Direction_Y"), 2);
    // The node has no clamping direction, and nothing is written for it, not even zeros.
    EXPECT_FALSE(Attr::HasUserAttribute(t, "VORTA_Clamping_Direction_X"));
}

TEST_F(Callers, TotalsTakeTheFirstTitleThatIsANumberOrAText) {
    const tag_t comma = point_with({{"Weld Length", std::string("12,5")}}),
                word = point_with({{"Length", std::string("long")}, {"Segment Length", 9}}),
                flag = point_with({{"Length", true}, {"Segment Length", 7}, {"estimated volume", 1}});
    const Weld::InformationData data("", {comma, word, flag});
    // The comma reads as a decimal point and gives 12.5. The word is the first text found and
    // counts as 0, so the 9 behind it is not used. A flag is neither number nor text and is passed
    // over for the 7. Together this makes 19.5.
    EXPECT_EQ(data.AskTotalLength(), 19.5);
    EXPECT_TRUE(Weld::InformationData::HasVolume(flag) && Weld::InformationData::HasLength(word));
    EXPECT_FALSE(Weld::InformationData::HasVolume(comma));
}

TEST(ImportPointFeatureData, RemembersWhatWasGiven) {
    Weld::ImportPointFeatureData d, other;
    d.SetJointMarkTimeStamp(-5);
    // A time stamp alone does not make a point mark.
    EXPECT_FALSE(d.IsPointMarkAvailable());
    d.SetJointMarkTimeStamp(0);
    d.SetJointMarkRotateAngle(0);
    // Zero is a value like others: stamp and angle are both given now. A joint mark also needs to
    // be told its direction.
    EXPECT_TRUE(d.IsPointMarkAvailable() && !d.IsJointMarkAvailable());
    // Saying false counts as telling the direction, and copy carries over what has been given
    // along with the values.
    d.SetJointMarkReverseZDirection(false);
    other.copy(d);
    EXPECT_TRUE(other.IsJointMarkAvailable());
}
