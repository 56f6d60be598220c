// Weld preferences: kept by parts of both units, refused when they are wrong, completed when an older part lacks some.
#include "host/jam/script.h"
#include "host/om/update.h"
#include "host/part/occurrence.h"
#include "host/part/udobj.h"
#include "host/system/defaults.h"
#include "tests/host/geometry/fixture.h"
#include "weld/base/preferences/defaults.h"
#include "weld/base/preferences/faults.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/base/preferences/presence.h"
#include "weld/base/preferences/spot_points.h"

using namespace KYR;
using namespace KYR::Weld;
using test::InPart;

static std::string run(const std::string& source, std::vector<std::string> args = {}) {
    std::string out;
    JAM::run_script(source, "preferences.js",
                    {.args = std::move(args), .print = [&](std::string_view line) { out += line; }});
    return out;
}
static int script_code(const std::string& source) {
    try {
        run(source);
    } catch (const JAM::ScriptError& e) { return e.code; }
    return 0;
}

struct PartPreferences : InPart {
    PartPreferences() { WELD_initialize(); }
};

TEST_F(PartPreferences, OfAMetricAndAnInchPartOutliveSavingAndEachOther) {
    EXPECT_EQ(run(R"(
        var parts = QVOpen.PartCollection, Units = QVOpen.Part.Units;
        function builder(part) {
            parts.SetDisplay(part);
            return QVOpen.Weld.WeldManager(part).CreatePreferenceBuilder();
        }
        function set(part, prefix, layer, disp, chosen) {
            var b = builder(part);
            b.SetWeldnameprefix(prefix);
            b.SetWeldobjectlayer(layer);
            b.SetWeldarcgridlinetopdisp(disp);
            b.SetDatumSelectedPrefix(chosen);
            b.SetCurrentgroupidcolorindex(QVOpen.Weld.WeldGroupIdColor.Third);
            b.Commit();
            b.Destroy();
            part.Save();
            part.Close();
        }
        function shown(file) {
            var b = builder(parts.Open(file));
            return [b.GetWeldnameprefix(), b.GetWeldobjectlayer(), b.GetWeldarcgridlinetopdisp(),
                    b.GetDatumSelectedPrefix(), b.GetCurrentgroupidcolorindex(), b.GetDatumobjectlayer()].join(" ");
        }
        set(parts.Create(args[0], Units.Millimeters), "MM-", 10, 1.25, ["left", "right"]);
        set(parts.Create(args[1], Units.Inches), "IN-", 20, 0.05, ["top"]);
        print(shown(args[0]), "|", shown(args[1]));)",
                  {test::scratch("metric.prt"), test::scratch("inch.prt")}),
              "MM- 10 1.25 left,right 3 255 | IN- 20 0.05 top 3 255");
}

TEST_F(PartPreferences, LengthsPassInUnitsOfTheWorkPart) {
    const tag_t inch = PART_create(test::scratch("inch.prt"), 1);
    WELD_set_pref_tape_maximum_gap(25.4);
    EXPECT_DOUBLE_EQ(WELD_ask_pref_arcspot_maximum_gap(), 12.5);
    CONTEXT_set_root_part_quiet(inch);
    EXPECT_DOUBLE_EQ(WELD_ask_pref_tape_maximum_gap(), 1);
    EXPECT_DOUBLE_EQ(WELD_ask_pref_arcspot_maximum_gap(), 0.4921259842519685);
    EXPECT_DOUBLE_EQ(WELD_ask_pref_bead_maximum_gap(), 0.25);
    EXPECT_DOUBLE_EQ(WELD_ask_pref_arc_weld_grid_top_disp(), 0.66); // no length
}

TEST_F(PartPreferences, WrongOnesAreRefusedWithoutAnyChange) {
    WELD_pref_populate_udo_data();
    const tag_t object = PreferenceObject(part);
    const auto texts = UDOBJ_ask_udo_data(object).strings;
    const auto now = CurrentPreferences();
    const std::pair<const char*, int> cases[] = {
        {"b.SetWeldidupperrange(1)", Fault::range_reversed},
        {"b.SetDatumidupperrange(-1); b.SetWeldnameprefix('W1')", Fault::range_reversed},
        {"b.SetMeasurementidlowerrange(-5)", Fault::range_negative},
        {"b.SetMeasurementnameprefix('M1')", Fault::prefix_ends_in_number},
        {"b.SetDatumobjectlayer(257)", Fault::index_out_of_range}, // it would hide them
        {"b.SetWeldretainedcolor(217)", Fault::index_out_of_range},
    };
    for (const auto& [change, code] : cases) {
        EXPECT_EQ(script_code("var b = QVOpen.Weld.WeldManager(QVOpen.find('')).CreatePreferenceBuilder();"
                              "b.SetWeldobjectlayer(7);" +
                              std::string(change) + "; b.Commit()"),
                  code)
            << change;
        EXPECT_EQ(UDOBJ_ask_udo_data(object).strings, texts);
        EXPECT_EQ(WELD_ask_pref_weld_object_layer(), now[Preference::weld_object_layer]);
    }
    CONTEXT_set_root_part_quiet(0);
    EXPECT_THROW(WELD_pref_populate_udo_data(), Error::Exception);
}

TEST_F(PartPreferences, AMissingDefaultIsNamedAndThePartStaysWithout) {
    PMAN_set("Weld_DatumIdNumUpperRange", "");
    try {
        WELD_pref_populate_udo_data();
        FAIL();
    } catch (const Error::Exception& e) {
        EXPECT_EQ(e.askCode(), Fault::default_without_value);
        EXPECT_NE(std::string(e.what()).find("Weld_DatumIdNumUpperRange"), std::string::npos);
    }
    EXPECT_FALSE(HasPreferences(part));

    PMAN_set("Weld_AssociativeColor", "green");
    PMAN_set("Weld_GroupIdLowerRange", "ABCDE");
    WELD_prf_initialize(); // goes on without those that cannot be used
    EXPECT_EQ(WELD_ask_pref_assoc_color(), 0);
    EXPECT_EQ(WELD_ask_pref_group_id_lower_range(), "");
    EXPECT_EQ(WELD_ask_pref_construction_layer(), 231);
}

TEST_F(PartPreferences, OfOlderPartsAreCompleted) {
    const tag_t object = UDOBJ_create_udo(part, UDOBJ_create_class("Weld Preference"));
    UDOBJ_data_t old;
    for (int i = 0; i < 24; ++i) old.integers.push_back(100 + i);
    old.integers[3] = 500; // weld numbers end here
    old.integers[14] = 0;  // no datum layer yet
    old.doubles.assign(36, 2.5);
    old.strings.assign(10, "OLD");
    UDOBJ_edit_data(object, old);

    WELD_pref_populate_udo_data();
    EXPECT_EQ(WELD_ask_pref_construction_layer(), 101);
    EXPECT_EQ(WELD_ask_pref_datum_object_layer(), 255);
    EXPECT_EQ(WELD_ask_pref_groove_min_edge_dist(), 2.5);
    EXPECT_EQ(WELD_ask_pref_arc_weld_grid_top_disp(), 0.66);
    EXPECT_EQ(WELD_ask_pref_ref_set_name(), "OLD");
    const UDOBJ_data_t now = UDOBJ_ask_udo_data(object);
    EXPECT_EQ(now.integers.size(), 28u);
    EXPECT_EQ(now.doubles.size(), 38u);
    EXPECT_EQ((std::array{now.integers[4], now.integers[6], now.integers[7]}), (std::array{2, 38, 39})); // no choice
    EXPECT_EQ(PreferenceObject(part), object);
}

TEST_F(PartPreferences, ChosenPrefixesBelongToTheirPart) {
    WELD_pref_populate_udo_data();
    UDOBJ_data_t d = UDOBJ_ask_udo_data(PreferenceObject(part));
    std::copy_n(std::array{1, 0, 0, 2}.begin(), 4, d.integers.end() - 4);
    d.strings.insert(d.strings.end(), {"front", "low", "high"});
    UDOBJ_edit_data(PreferenceObject(part), d);
    WELD_pref_populate_udo_data();
    using Texts = std::vector<std::string>;
    EXPECT_EQ(WELD_ask_pref_datum_prefix(), (Texts{"front"}));
    EXPECT_EQ(WELD_ask_pref_measurement_suffix(), (Texts{"low", "high"}));

    CONTEXT_set_root_part_quiet(PART_create(test::scratch("other.prt"), 0));
    WELD_pref_populate_udo_data();
    EXPECT_EQ(WELD_ask_pref_datum_prefix(), Texts{});
}

TEST_F(PartPreferences, EachFamilyCountsOnItsOwnFromItsFirstNumber) {
    EXPECT_EQ(WELD_ask_current_weld_id_from_udo(Kind::fillet), 0); // no preferences yet
    WELD_pref_populate_udo_data();
    WELD_set_current_weld_id_into_udo(Kind::resistance_spot, 5);
    WELD_set_current_weld_id_into_udo(Kind::datum_pin, 7);
    WELD_set_current_weld_id_into_udo(0, 9);
    EXPECT_EQ(WELD_ask_current_weld_id_from_udo(Kind::fillet), 5);
    EXPECT_EQ(WELD_ask_current_weld_id_from_udo(Kind::datum_surface), 7);
    EXPECT_EQ(WELD_ask_current_weld_id_from_udo(Kind::measurement_hole), 0);

    run(R"(var b = QVOpen.Weld.WeldManager(QVOpen.find("")).CreatePreferenceBuilder();
           b.SetWeldidlowerrange(100);
           b.Commit();)");
    EXPECT_EQ(WELD_ask_current_weld_id_from_udo(Kind::fillet), 99);
    EXPECT_EQ(WELD_ask_current_weld_id_from_udo(Kind::datum_pin), 7);
}

TEST_F(PartPreferences, TheLastColourIsKeptUntilTheyAreDeleted) {
    WELD_pref_populate_udo_data();
    WELD_set_current_color_index_into_udo(3);
    EXPECT_EQ(WELD_ask_current_color_index_from_udo(), 3);
    DeleteWeldPreferenceObject(part);
    UPDATE_do_update();
    EXPECT_EQ(PreferenceObject(part), 0u);
    EXPECT_EQ(WELD_ask_current_color_index_from_udo(), 0);
}

TEST_F(PartPreferences, LookingAtThemChangesNothing) {
    WELD_pref_populate_udo_data();
    PART_save(part);
    WELD_pref_populate_udo_data();
    run("QVOpen.Weld.WeldManager(QVOpen.find('')).CreatePreferenceBuilder().Destroy()");
    EXPECT_FALSE(PART_ask(part).is_modified());
}

// A key that is missing in the shipped table raises.
TEST_F(PartPreferences, EveryKindOfWeldObjectHasDefaultsInBothUnits) {
    for (const tag_t p : {part, PART_create(test::scratch("inch.prt"), 1)}) {
        CONTEXT_set_root_part_quiet(p);
        const double millimetre = 1 / PART_millimetres_per_unit(p);
        for (int kind = Kind::resistance_spot; kind <= Kind::measurement_custom3; ++kind) {
            SCOPED_TRACE(kind);
            EXPECT_NEAR(AskAdvisorLimits(kind).minSpacing / millimetre, kind < Kind::datum_surface ? 25 : 10, 0.1);
            AskWeldPointOptions(kind);
            EXPECT_EQ(AskDisplaySolid(kind).diameter > 0,
                      kind > Kind::arc_spot && kind != Kind::weld_nut && kind != Kind::weld_stud);
        }
        WELD_ask_def_groove_data_link_method();
        EXPECT_NEAR(WELD_pref_ask_finding_face_tolerance() / millimetre, 1, 0.01);
        for (int i = 0; i < 4; ++i) EXPECT_TRUE(AskAdvisorAttribute(SpotAttribute(i)).written);
    }
}

TEST_F(PartPreferences, StacksMayMissSheets) {
    const std::pair<int, int> built_in[] = {{1, -1}, {2, 1}, {10, 5}, {11, 6}, {20, 10}, {23, 12}};
    for (const auto& [sheets, tolerance] : built_in)
        EXPECT_EQ(AskSheetTolerance(SpotKind::arcspot, sheets), tolerance) << sheets;
    test::scratch("site.txt");
    std::FILE* site = std::fopen(test::scratch("site.txt").c_str(), "w");
    std::fputs("Weld_ResSpotTolerance += 2:1\nWeld_ResSpotTolerance += 3:2\nWeld_ResSpotTolerance += 4:2\n", site);
    std::fclose(site);
    PMAN_load_file(test::scratch("site.txt"));
    const std::pair<int, int> of_site[] = {{1, -1}, {3, 2}, {5, 3}};
    for (const auto& [sheets, tolerance] : of_site)
        EXPECT_EQ(WELD_ask_tolerance_from_dpx(Kind::resistance_spot, sheets), tolerance) << sheets;
    EXPECT_EQ(WELD_ask_def_group_id_color(13), WELD_ask_def_group_id_color(1));
}

TEST_F(PartPreferences, TellAWeldPartFromOthersAndItsWeldsAreFoundOnTheWay) {
    const tag_t weld = ES_create_point({});
    for (int i = 0; i < 10; ++i) ES_create_point({});
    Attr::SetUserAttribute(weld, "Weld_Type", "Clinch");
    EXPECT_FALSE(Weld_HasWeldObjects(part, 100).found); // no weld builder was ever open in it
    WELD_pref_populate_udo_data();
    EXPECT_TRUE(WELD_are_there_welds_in_part(part));
    EXPECT_TRUE(Weld_HasWeldObjects(part, 100).found);
    Attr::RemoveUserAttribute(weld, "Weld_Type");
    EXPECT_FALSE(Weld_HasWeldObjects(part, 100).found);
    EXPECT_TRUE(Weld_HasWeldObjects(part, 5).limit_reached);

    const tag_t assembly = PART_create(test::scratch("assembly.prt"), 0);
    OCC_add_component(assembly, test::scratch("work.prt"), {}, "plates");
    CONTEXT_set_root_part_quiet(assembly);
    EXPECT_FALSE(WELD_are_there_welds_in_part(assembly));
    const tag_t component = OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(assembly)).at(0);
    EXPECT_TRUE(WELD_are_there_welds_in_part(component));
    EXPECT_TRUE(Weld_HasWeldObjects(component, 5).limit_reached);
}
