// What all welds share, asked of weld points on stacked components.
#include "host/jam/identifier.h"
#include "host/jam/script.h"
#include "host/part/refset.h"
#include "host/system/defaults.h"
#include "host/ui/observer.h"
#include "tests/weld/kinds/mark/marks.h"
#include "toy_weld.h"
#include "weld/base/feature/bodies.h"
#include "weld/base/feature/measures.h"
#include "weld/base/feature/named_sets.h"
#include "weld/base/feature/search.h"
#include "weld/base/feature/services.h"
#include "weld/base/feature/sources.h"
#include "weld/base/plates/inventory.h"
#include "weld/tools/queries/groups.h"

using namespace KYR;
using namespace KYR::Weld;

namespace {
// The stack has to be declared before the expected parts, which read the bodies of its three
// sheets: one group for each sheet, with one body in it.
class Spots : public testing::Test {
  protected:
    // Without this display a weld has a point but no solid, so tests choose between the two by
    // passing this record or none.
    static spots::Record with_body() {
        spots::Record d;
        d.display_type = spots::Record::Display::SolidSphere;
        d.radius = 2;
        return d;
    }
    static std::vector<FEATURE_RECORD*> members(FEATURE_RECORD& set) { return WELDPT_get_all_WeldPtParms(&set).points; }
    // The feature must be a weld, since its parameters are used without a check.
    static tag_t point(const FEATURE_RECORD* f) { return parms_of<WeldParms>(f)->AskPoint(); }

    spots::Stack stack{3, spots::assembly};
    const ConnectedParts joined{{stack.sheets[0].body}, {stack.sheets[1].body}, {stack.sheets[2].body}};
};
} // namespace

TEST_F(Spots, PointsAndBodiesLeadToTheirWeldItsSetAndItsSheets) {
    spots::Record stud = with_body();
    stud.weld_type = Kind::weld_stud;
    // The first set has two welds with points only, the second a single stud with a sphere. Both
    // the point and the sphere of the stud have to lead to the same weld.
    FEATURE_RECORD &plain = stack.weld({{20, 30}, {60, 30}}), &studs = stack.weld({{20, 10}}, stud);
    FEATURE_RECORD *second = members(plain)[1], *solid = members(studs)[0];
    const tag_t body = FREC_ask_body_eid(*solid);
    const struct {
        tag_t object;
        FEATURE_RECORD *weld, *set;
        int kind;
    } cases[] = {{point(second), second, &plain, Kind::resistance_spot},
                 {point(solid), solid, &studs, Kind::weld_stud},
                 {body, solid, &studs, Kind::weld_stud}};
    for (const auto& c : cases) {
        EXPECT_EQ(WeldOf(c.object), c.weld);
        EXPECT_EQ(KindOf(c.object), c.kind);
        EXPECT_EQ(AskConnectedParts(c.object), joined);
        EXPECT_EQ(WELD_ask_connected_parts(c.set->ask_tag()), joined);
        // The answer is the set, not the single weld that the object belongs to.
        EXPECT_EQ(WELD_is_object_weld_or_datum(true, c.object), c.set->ask_tag());
        EXPECT_EQ(AskText(c.object, "ID"), c.weld->GetUserName());
        EXPECT_EQ(WELD_locate_welds2(stack.part, c.kind), std::vector{c.set});
    }
    // The points are returned even for the stud that has a solid. Solids have their own question,
    // which stays empty for the plain set.
    EXPECT_EQ(WELD_ask_body_id(plain.ask_tag()), (tag_list{point(members(plain)[0]), point(second)}));
    EXPECT_EQ(WELD_ask_body_id(studs.ask_tag()), tag_list{point(solid)});
    EXPECT_EQ(WELD_ask_solid_body_id(studs.ask_tag()), tag_list{body});
    EXPECT_TRUE(WELD_ask_solid_body_id(plain.ask_tag()).empty());
    // A member of a set is not accepted in place of the set and raises a fault.
    EXPECT_EQ(code_of([&] { WELD_ask_body_id(second->ask_tag()); }), Fault::not_a_feature);
    EXPECT_EQ(FindLegacyWeldSetOfObject(point(second)), (LegacyWeldSet{true, plain.ask_tag()}));
    EXPECT_EQ(FindLegacyWeldSetOfObject(point(solid)), (LegacyWeldSet{false, studs.ask_tag()}));
    // The stud at (20, 10) is 20 from the weld at (20, 30) and about 44.7 from the one at (60,
    // 30), so 20 is the least.
    EXPECT_NEAR(*WELD_find_min_dist_with_two_point_set(WELD_ask_body_id(plain.ask_tag()), std::array{point(solid)}), 20,
                1e-9);
    // Two plain points and one stud make three.
    EXPECT_EQ(GetWeldsInAssembly({.points = true}).size(), 3u);
    // A free point belongs to no weld, and 0 says so.
    EXPECT_EQ(WELD_is_object_weld_or_datum(true, ES_create_point({})), 0u);
}

TEST_F(Spots, AttributesPassBetweenTheFeatureAndWhatShowsIt) {
    FEATURE_RECORD &plain = stack.spot({20, 30}), &solid = stack.spot({60, 30}, with_body());
    // All writing goes through the point; the second value is where the result must show, which is
    // the point itself or, if there is one, the solid.
    for (const auto& [f, shown] : {std::pair{&plain, point(&plain)}, {&solid, FREC_ask_body_eid(solid)}}) {
        WELD_assign_str_attribute(point(f), "ID", "spw12");
        // The ID becomes the name of the feature as typed, while the name of the shown object is
        // in capitals.
        EXPECT_EQ(f->GetUserName(), "spw12");
        EXPECT_EQ(OM::UserObjectName::Get(shown), "SPW12");
        WELD_assign_decimal_places_str_attribute(point(f), "Force", 12.5);
        // The number is stored as text, so the comparison is with a string and not with 12.5.
        EXPECT_EQ(Attr::GetUserAttribute(shown, "Force")->value, Attr::Value(std::string("12.5")));
        WELD_delete_attribute(point(f), "Force");
        EXPECT_FALSE(WELD__read_attribute(shown, "Force"));
    }

    struct Boxes : UI::Observer {
        std::vector<std::string> lines;
        // Only the first line of a box is kept, and at() throws if a box has none. The unattended
        // answer lets the test run on.
        UI::Answer OnMessage(const UI::MessageBox& box) override {
            lines.push_back(box.lines.at(0));
            return UI::Unattended(box);
        }
    } boxes;
    UI::SetObserver(&boxes);
    // Both features get the same title, but only one message is expected. The plain weld's point
    // has no diameter afterwards, while the solid's body does.
    for (const FEATURE_RECORD* f : {&plain, &solid}) Attr::SetUserAttribute(f->ask_tag(), "diameter", 6.0);
    // The observer is a local object, so it is taken out before it ends.
    UI::SetObserver(nullptr);
    EXPECT_EQ(boxes.lines, std::vector<std::string>{"The specified title is a reserved weld attribute name."});
    EXPECT_FALSE(WELD__read_attribute(point(&plain), "diameter"));
    EXPECT_TRUE(Attr::HasUserAttribute(FREC_ask_body_eid(solid), "diameter"));
}

TEST_F(Spots, ASolidHearsOfChangesWhileItsWeldIsSuppressedAndTakesItAlong) {
    for (FEATURE_RECORD* f : {&stack.spot({20, 30}, with_body()), &marks::single(stack, {60, 30})}) {
        // The tags are taken while everything exists, because the weld is looked up by its tag
        // after it is deleted.
        const tag_t weld = f->ask_tag(), body = FREC_ask_body_eid(*f);
        // Robot is set before the suppression and removed during it, and Gun is added during it.
        // The body must show both changes once the weld is back.
        Attr::SetUserAttribute(weld, "Robot", "R1");
        SUP_suppress_feature_list({&f, 1}, true);
        UPDATE_do_update();
        Attr::SetUserAttribute(weld, "Gun", "G7");
        Attr::RemoveUserAttribute(weld, "Robot");
        SUP_suppress_feature_list({&f, 1}, false);
        UPDATE_do_update();
        EXPECT_TRUE(Attr::HasUserAttribute(body, "Gun") && !Attr::HasUserAttribute(body, "Robot"));

        // Here only the solid is logged, and the weld has to go with it.
        UPDATE_log_object_to_delete(body);
        UPDATE_do_update();
        EXPECT_FALSE(OM::find(weld));
    }
}

TEST_F(Spots, PointAndBodyGoToTheLayerAndIntoTheReferenceSets) {
    // The name has to be set before the weld is placed, as that is when the reference set is
    // chosen.
    PMAN_set("Weld_ReferenceSet", "WELDS");
    FEATURE_RECORD& spot = stack.spot({20, 30}, with_body());
    WELD_put_points_in_weld_layer(33, &spot, Kind::resistance_spot);
    for (const tag_t t : {point(&spot), FREC_ask_body_eid(spot)}) {
        EXPECT_EQ(ES_ask_entity_layer(t), 33);
        EXPECT_TRUE(OCC_ref_set_member(OCC_find_ref_set_by_name(stack.part, "WELDS"), t));
    }
}

TEST_F(Spots, SharedLinkedFacesOutliveTheirSetAndGoWithTheirLastWeld) {
    // Two sets and a mark on one stack give three users of the faces, which are then deleted one
    // after the other.
    FEATURE_RECORD &first = stack.weld({{20, 30}, {40, 30}}), &second = stack.weld({{60, 30}});
    const FEATURE_RECORD& mark = marks::point_mark(stack);
    // Deleting one member leaves its set in being with the other weld.
    EXPECT_EQ(WELD_modl_delete_feature(std::array{members(first)[0]->ask_tag()}), 0);
    EXPECT_EQ(WELD_ask_body_id(first.ask_tag()).size(), 1u);
    EXPECT_EQ(WELD_modl_delete_feature(std::array{first.ask_tag()}), 0);
    EXPECT_EQ(WELD_locate_welds2(stack.part, Kind::resistance_spot), std::vector{&second});
    // The remaining set still finds all three sheets, so the faces it shares did not go with the
    // first set.
    EXPECT_EQ(WELD_ask_connected_parts(second.ask_tag()), joined);

    EXPECT_EQ(WELD_modl_delete_feature(std::array{second.ask_tag()}), 0);
    EXPECT_EQ(WELD_ask_connected_parts(mark.ask_tag()), joined);
    EXPECT_EQ(WELD_modl_delete_feature(std::array{mark.ask_tag()}), 0);
    // After the last user no feature is left in the part at all, so the linked faces are gone too.
    EXPECT_TRUE(FREC_ask_all_frecs_of_part(stack.part).empty());
}

TEST_F(Spots, MarksLeadToTheirJointmarkAndAreMeasuredAtTheirPoints) {
    FEATURE_RECORD& master = marks::jointmark(stack, {{20, 30, 0}, {60, 30, 0}});
    // For a jointmark this returns the symbols of its elements, not their points.
    const tag_list symbols = WELD_ask_body_id(master.ask_tag());
    // The test stops here if the number is wrong, since both symbols are indexed below.
    ASSERT_EQ(symbols.size(), 2u);
    const FEATURE_RECORD* element = WeldOf(symbols[1]);
    EXPECT_EQ(KindOf(symbols[1]), Kind::jointmark);
    // Element, symbol and point all lead up to the jointmark and not to the element.
    for (const tag_t t : {element->ask_tag(), symbols[1], point(element)})
        EXPECT_EQ(WELD_is_object_weld_or_datum(true, t), master.ask_tag());
    EXPECT_EQ(WELD_get_objects_from_feat_set(element->ask_tag()), tag_list{point(element)});
    EXPECT_EQ(WELD_ask_connected_parts(master.ask_tag()), joined);
    // The points differ only in x, by 60 - 20 = 40.
    EXPECT_NEAR(*WELD_find_min_dist_with_two_point_set({&symbols[0], 1}, {&symbols[1], 1}), 40, 1e-9);
}

TEST_F(Spots, AScriptFindsGroupsAndChecksTheWeldsOfTheAssembly) {
    // Every script starts by locating the welds afresh, so changes between two runs are seen.
    // Printed lines are joined without a break.
    const auto run = [](const char* source) {
        std::string out;
        JAM::run_script(
            std::string("var m = QVOpen.Weld.CustomManager, all = m.LocateWelds(true, false, false, true);") + source,
            "welds.js", {.print = [&](std::string_view line) { out += line; }});
        return out;
    };
    FEATURE_RECORD &first = marks::single(stack, {20, 30}), &second = marks::single(stack, {60, 30});
    // There are two marks, each joins three sheets, and null in gives null out.
    EXPECT_EQ(run("print(all.length, m.AskConnectedParts(all[0]).GetNumberSets(), m.AskConnectedParts(null));"),
              "2 3 null");

    EXPECT_EQ(run("var mark = QVOpen.Features.FeatureCollection(QVOpen.find('')).GetContents()[0];"
                  "print(mark.GetFeatureLayer(), mark.GetFeatureObjectColor() == all[0].GetColor());"),
              "255 true")
        << "its point is shown, not its solid";

    // A distance between two free points is a feature too, but no weld, so nothing may be grouped.
    run("var part = QVOpen.find(''), points = QVOpen.PointCollection(part);"
        "var a = points.CreatePoint({X: 0, Y: 0, Z: 0}), b = points.CreatePoint({X: 9, Y: 0, Z: 0});"
        "m.CreateFeatureGroupsForCommonConnectedParts([QVOpen.MeasureManager(part).CreateDistance('gap', a, b)]);");
    EXPECT_FALSE(FSET_frec_ask_group_of_member(first)) << "only another feature was picked";
    // The whole contents of the part are picked this time, and the group must still hold just the
    // two marks, which join the same sheets.
    run("m.CreateFeatureGroupsForCommonConnectedParts("
        "    QVOpen.Features.FeatureCollection(QVOpen.find('')).GetContents());");
    const FEATURE_RECORD* group = FSET_frec_ask_group_of_member(first);
    ASSERT_TRUE(group);
    EXPECT_EQ(FSET_ask_group_members(*group), (std::vector{&first, &second}));
    EXPECT_EQ(FREC_ask_displayed_name(*group).substr(0, 11), "Connection(");

    // With every sheet present the check must raise no alert, so the alerts below can only come
    // from the removed component.
    run("m.ImpactAnalysisCheck(all);");
    EXPECT_FALSE(AskMissingPartsAlert(&first));
    OCC_remove_component(stack.sheets[2].component);
    // Each of the two checks gets a different weld. Both alerts together therefore prove that both
    // checks work, in whatever order the welds were found.
    run("m.ImpactAnalysisCheckConnectedParts([all[0]]); m.ImpactAnalysisCheck([all[1]]);");
    EXPECT_TRUE(AskMissingPartsAlert(&first) && AskMissingPartsAlert(&second));
}
