// The life of a weld point on stacked sheets.
#include "checks.h"
#include "host/feature/links.h"
#include "weld/base/feature/bodies.h"
#include "weld/base/feature/lookup.h"
#include "weld/kinds/point/exported.h"

using namespace spots;

namespace {
// One combination of stack and weld. PrintTo is found by googletest through the argument's type,
// and its output becomes part of the test's name, so it has to be unique and of letters and
// digits, such as "3BodiesWithSphere".
struct Case {
    int sheets;
    Layout layout;
    bool body;
    friend void PrintTo(const Case& c, std::ostream* s) {
        *s << c.sheets << (c.layout == assembly ? "Components" : "Bodies") << (c.body ? "WithSphere" : "");
    }
};
// Builds a fresh stack from the parameter for each test. linked tells whether the weld reaches its
// sheets through linked faces, as in an assembly, or directly within one part.
struct SpotOnSheets : testing::TestWithParam<Case> {
    Stack stack{GetParam().sheets, GetParam().layout};
    const Record like = GetParam().body ? with_sphere() : Record{};
    const bool linked = GetParam().layout == assembly;

    // Gives the same displacement in both layouts: bodies in one part are replaced by a sheet at
    // the new place, while a component is moved and the update is then run here. In the latter
    // case the tags of the sheet stay as they were.
    void move_first_sheet(const Vector3& by) {
        if (!linked) return replace_body(stack.sheets[0].body, sheet_solid(Point3{} + by));
        OCC_move_component(stack.sheets[0].component, get_translation_matrix(by.x, by.y, by.z));
        UPDATE_do_update();
    }
    // Counts the objects by class name, so that two states can be compared as maps and a failure
    // names the class that was left over or lost.
    std::map<std::string, int> objects() const { // but for faces and edges, which stay once they were looked at
        std::map<std::string, int> count;
        for (const OM::Object* o : OM::objects_of(stack.part, OM::Object::ThisClass()))
            if (!(o->ask_class().kind & (OM::handle | OM::derived))) ++count[o->ask_class().name];
        return count;
    }
};
// Each layout is run with two and with three sheets, and each has one case with a body and one
// without.
INSTANTIATE_TEST_SUITE_P(On, SpotOnSheets,
                         testing::Values(Case{2, one_part, false}, Case{3, one_part, true}, Case{2, assembly, true},
                                         Case{3, assembly, false}),
                         testing::PrintToStringParamName());
} // namespace

TEST_P(SpotOnSheets, HasItsPointAxesAttributesAndParts) {
    FEATURE_RECORD& f = stack.spot({20, 30}, like);
    const tag_t point = parms(f).AskPoint(), set = SetOf(f)->ask_tag();
    expect_spot_at(f, {20, 30, 0});
    EXPECT_TRUE(MTX3_is_identity(axes(f), 1e-12));
    EXPECT_EQ(FREC_ask_body_eid(f) != 0, GetParam().body);
    // When there is a body, the point is hidden behind it but remains what the weld is known by,
    // as the checks of the set below show.
    EXPECT_EQ(ES_is_blanked(point), GetParam().body) << "the body is shown in its stead";
    EXPECT_EQ(f.GetParms()->ask_icon() + ' ' + f.GetParms()->ask_name_prefix(), "qv_weldpt_assoc Associative Weld");
    EXPECT_EQ(f.GetParms()->Checker(f), 0);
    EXPECT_EQ(WeldOf(point), &f);
    EXPECT_EQ(WELD_ask_body_id(set), tag_list{point});

    // One list for each sheet, in the order of the stack, and the set and the point must give the
    // same answer.
    ConnectedParts sheets;
    for (const Stack::Sheet& s : stack.sheets) sheets.push_back({s.body});
    EXPECT_EQ(AskConnectedParts(set), sheets);
    EXPECT_EQ(AskConnectedParts(point), sheets);
    if (linked) { EXPECT_EQ(AskConnectedPartTitles(f.ask_tag()).at(1), "S2"); }
}

TEST_P(SpotOnSheets, FollowsItsSheetUnlessItIsFixed) {
    // The point of a record is tied to the sheet. Its parameters are deleted before the weld is
    // made, so that the fixed weld starts from a plain position.
    Record fixed = stack.record({60, 10}, like);
    fixed.output_type = Record::Output::Fixed;
    SO_delete_parms(fixed.point);
    FEATURE_RECORD &stays = Stack::make(fixed), &follows = stack.spot({20, 30}, like);
    const tag_t point = parms(follows).AskPoint(), body = FREC_ask_body_eid(follows);
    // The mark comes after both welds are made, so undoing takes back the move and nothing else.
    const UNDO_mark_t before = UNDO_KY_set_mark();

    move_first_sheet({5, -7, 1});
    // The sheet goes by {5, -7, 1}, which takes {20, 30, 0} to {25, 23, 1}.
    expect_spot_at(follows, {25, 23, 1});
    // An update must change the point and the body in place, since others hold on to their tags.
    EXPECT_EQ(parms(follows).AskPoint(), point);
    EXPECT_EQ(FREC_ask_body_eid(follows), body);
    // The position is also written as an attribute, and the object that is shown must carry the
    // new value like the weld itself.
    EXPECT_EQ(value(body ? body : point, "Z_Pos"), value(follows.ask_tag(), "Z_Pos"));
    expect_spot_at(stays, {60, 10, 0});
    EXPECT_EQ(stays.GetParms()->ask_name_prefix(), "Fixed Weld");

    UNDO_KY_undo_to_mark(before);
    expect_spot_at(follows, {20, 30, 0});
}

TEST_P(SpotOnSheets, IsRetainedWhenASheetGoes) {
    FEATURE_RECORD& f = stack.spot({20, 30}, like);
    // The first and the last sheet are tried in turn. The undo at the end of each round gives the
    // next one a complete stack.
    for (const std::size_t gone : {std::size_t{0}, stack.sheets.size() - 1}) {
        SCOPED_TRACE(gone);
        const UNDO_mark_t before = UNDO_KY_set_mark();
        // Between them the rounds use two ways of losing a sheet: removing the component, and
        // deleting the feature that made the body.
        if (linked && gone == 0)
            OCC_remove_component(stack.sheets[gone].component);
        else
            UPDATE_log_object_to_delete(WeldOf(stack.sheets[gone].body)->ask_tag());
        // Losing a sheet is no failure of the update: the weld stays in place and tells of the
        // loss by its name, icon, colour and diagnostics.
        EXPECT_EQ(UPDATE_do_update().code, 0);
        expect_spot_at(f, {20, 30, 0});
        EXPECT_EQ(parms(f).ask_feature_name(), "RETAINED_WELD_PT");
        EXPECT_EQ(f.GetParms()->ask_icon(), "exclamationred");
        EXPECT_EQ(ES_ask_entity_color(parms(f).AskPoint()), 186);
        EXPECT_EQ(diagnostics(f), std::vector{Fault::connected_parts_missing});
        // The missing sheet keeps its index and is given as zero.
        EXPECT_EQ(AskConnectedParts(f.ask_tag()).at(gone), tag_list{0});
        EXPECT_EQ(f.GetParms()->Checker(f), linked ? 0 : 5) << "a linked face outlives its source";

        // Undoing must take the marks of a retained weld off again, both the name and the colour.
        UNDO_KY_undo_to_mark(before);
        EXPECT_EQ(parms(f).ask_feature_name(), "WELD_PT");
        EXPECT_NE(ES_ask_entity_color(parms(f).AskPoint()), 186);
    }
}

TEST_P(SpotOnSheets, ComesBackFromItsFileAndGoesOnFollowing) {
    // Tags and references do not outlast the closing of the parts, so the weld and the first sheet
    // are remembered by their handles.
    const std::string spot = OM::ask_handle(stack.spot({20, 30}, like).ask_tag());
    const std::string first = OM::ask_handle(linked ? stack.sheets[0].component : stack.sheets[0].body);
    PART_save(stack.part);
    for (const tag_t part : PART_ask_all_loaded()) PART_close(part);

    CONTEXT_set_root_part_quiet(PART_load(stack.folder / "welds.prt"));
    FEATURE_RECORD& f = *OM::find_as<FEATURE_RECORD>(OM::of_handle(spot));
    expect_spot_at(f, {20, 30, 0});
    // The links have to be whole as loaded, before any update is run.
    EXPECT_FALSE(WELDPT_are_links_broken(&parms(f)));
    EXPECT_EQ(AskConnectedParts(f.ask_tag()).size(), stack.sheets.size());
    // The stack still holds tags from before the closing. Both members get the same new tag
    // because move_first_sheet reads only one of them: the component when linked, the body
    // otherwise.
    stack.sheets[0].component = stack.sheets[0].body = OM::of_handle(first);
    move_first_sheet({0, 0, 4});
    expect_spot_at(f, {20, 30, 4});
}

TEST_P(SpotOnSheets, LeavesNothingBehind) {
    // Three states are compared: the bare sheets, the set with two welds, and what each removal
    // leaves.
    const auto empty = objects();
    const UNDO_mark_t start = UNDO_KY_set_mark();
    FEATURE_RECORD& set = stack.weld({{20, 30}, {40, 30}}, like);
    const auto points = WELDPT_get_all_WeldPtParms(&set).points;
    const auto both = objects();

    remove(Stack::make(stack.record({60, 30}, like)).ask_tag());
    EXPECT_EQ(objects(), both) << "a point on its own";
    const UNDO_mark_t whole = UNDO_KY_set_mark();
    // The tags are taken while the records are there, because the removals go by tag and the undo
    // brings the objects back under the same ones.
    const tag_t set_tag = set.ask_tag(), first = points[0]->ask_tag(), second = points[1]->ask_tag();
    remove(set_tag);
    EXPECT_EQ(objects(), empty) << "the set";
    UNDO_KY_undo_to_mark(whole);
    // The set outlives its first point with one member left, and goes together with the last.
    remove(first);
    EXPECT_EQ(WELD_ask_body_id(set_tag).size(), 1u);
    remove(second);
    EXPECT_EQ(objects(), empty) << "one point after the other";
    // This goes back to before the set was made, so undoing the creation has to be as thorough as
    // a removal.
    UNDO_KY_undo_to_mark(start);
    EXPECT_EQ(objects(), empty) << "undone";
}

TEST_P(SpotOnSheets, SharesItsAttributesWithPointAndBody) {
    FEATURE_RECORD& f = stack.spot({20, 30}, like);
    // What the user sees is the body if there is one and else the point, and the attributes must
    // be readable there.
    const tag_t point = parms(f).AskPoint(), shown = GetParam().body ? FREC_ask_body_eid(f) : point;
    WELD_assign_str_attribute(point, "Gun", "G7");
    EXPECT_EQ(value(f.ask_tag(), "Gun"), Attr::Value("G7"));
    EXPECT_EQ(value(shown, "Gun"), Attr::Value("G7"));
    EXPECT_EQ(WELD__read_attribute(point, "Gun")->value, Attr::Value("G7"));
    // Removal works in the other direction: taken from the weld, the attribute also goes from what
    // is shown.
    Attr::RemoveUserAttribute(f.ask_tag(), "Gun");
    EXPECT_FALSE(WELD__read_attribute(shown, "Gun"));

    Attr::SetUserAttribute(f.ask_tag(), "ID", "spw12");
    // The ID doubles as the object's name, which is kept in capitals.
    EXPECT_EQ(OM::UserObjectName::Get(shown), "SPW12");
    Attr::SetUserAttribute(f.ask_tag(), "diameter", 6.0);
    EXPECT_EQ(Attr::HasUserAttribute(f.ask_tag(), "diameter"), GetParam().body) << "reserved without a body";
}

TEST_P(SpotOnSheets, KeepsItsObjectsWhenAnEditGivesItAnotherPoint) {
    FEATURE_RECORD& f = stack.spot({20, 30}, like);
    const tag_t point = parms(f).AskPoint(), csys = parms(f).GetCsys();
    const auto before = objects();
    // The first round gives a free point at fixed coordinates, the second one that lies on the
    // sheet. The order matters for the last check, which needs the weld tied to the sheet again.
    for (const bool on_face : {false, true}) {
        // A record read from a weld refers to that weld, so handing it back changes the weld
        // instead of making another.
        Record d = WELDPT_read_parms(&f);
        d.point = on_face ? stack.record({70, 10}).point : POINT_create_three_scalars(0, {70, 10, 0});
        // The given point carries a marker of 2 in the second round, which must not spread to the
        // weld's own point.
        OM::find_as<POINT>(d.point)->SetMarker(on_face ? 2 : 40);
        ASSERT_EQ(WELDPT_create_or_update_frec(d), 0);
        UPDATE_do_update();
        expect_spot_at(f, {70, 10, 0});
        EXPECT_EQ(OM::find_as<POINT>(point)->GetMarker(), 40) << "a weld's own marker stays";
    }
    EXPECT_EQ(parms(f).GetCsys(), csys);
    // Equal counts show that neither edit left a given point or an old one behind.
    EXPECT_EQ(objects(), before);
    move_first_sheet({1, 0, 0});
    // 70 + 1 = 71: the weld follows through the point of the second round.
    expect_spot_at(f, {71, 10, 0});
}

TEST(SpotPoint, IsRefusedWithoutAPointAndRetainedWithoutSheets) {
    Stack stack;
    Record d;
    d.point_method = Record::Method::Single;
    EXPECT_EQ(WELDPT_create_or_update_frec(d), Fault::no_point_given);
    // These two records belong to the two sheets, so the refusal left no half-made weld.
    EXPECT_EQ(FREC_ask_all_frecs_of_part(stack.part).size(), 2u);
    d.point = POINT_create_three_scalars(0, {1, 2, 3});
    ASSERT_EQ(WELDPT_create_or_update_frec(d), 0);
    // A position is enough to make a weld, but with no face sets it is retained from the start.
    EXPECT_EQ(d.frec->GetParms()->ask_name_prefix(), "Retained");
}

TEST(SpotPoint, CountsItsSheetsUnlessItJoinsOnePartOnly) {
    Stack stack;
    for (const bool one_part_only : {false, true}) {
        Record d;
        d.connecting_only_one_part = one_part_only;
        FEATURE_RECORD& f = stack.spot({20, 30}, d);
        // The attribute claims three sheets where the stack has two. That counts as a broken link
        // unless the weld is meant to join one part only.
        Attr::SetUserAttribute(f.ask_tag(), "Number of sheets welded", 3);
        EXPECT_EQ(WELDPT_are_links_broken(&parms(f)), !one_part_only);
    }
}

TEST(SpotPoint, IsOutOfDateWhileALinkWaits) {
    Stack stack(2, assembly);
    FEATURE_RECORD& f = stack.spot({20, 30});
    // Only the link of the second sheet is put in the queue; the weld itself is not touched, yet
    // has to show that it waits.
    UPDATE_log_object_to_update(stack.face_sets().face_sets[1].features[0]->ask_tag());
    EXPECT_EQ(f.GetParms()->ask_icon(), "clock");
    UPDATE_do_update();
    EXPECT_EQ(f.GetParms()->ask_icon(), "qv_weldpt_assoc");
    EXPECT_NE(ES_ask_entity_color(parms(f).AskPoint()), 186);
}

TEST(SpotPoint, HasDefaultAxesOnlyWhenItWasToldSo) {
    Stack stack;
    for (const int kind : {Kind::resistance_spot, Kind::weld_stud}) {
        Record d = stack.record({20, 30});
        d.weld_type = kind;
        d.ref_sheet_type = Record::SheetType::Top;
        // The axes are given with a length of 2 and turned by a quarter round Z; the weld keeps
        // the direction and reads back unit length.
        WELDPT_create_blanked_csys(d, {{0, 2, 0}, {-2, 0, 0}, {0, 0, 2}});
        FEATURE_RECORD& f = Stack::make(d);
        EXPECT_TRUE(is_at(axes(f).x, {0, 1, 0})) << "given axes stay";
        EXPECT_FALSE(parms(f).IsWeldCsysDefault());
        // The stud accepts the request. The resistance spot goes on reporting axes that are not
        // the default, even after being told.
        parms(f).SetWeldCsysDefault(true);
        EXPECT_EQ(parms(f).IsWeldCsysDefault(), kind == Kind::weld_stud);
    }
}

TEST(SpotObjects, LeadToTheirPointsAndSets) {
    Stack stack(2, assembly);
    FEATURE_RECORD& set = stack.weld({{20, 30}, {40, 30}}, with_sphere());
    FEATURE_RECORD& second = *WELDPT_get_all_WeldPtParms(&set).points[1];
    const tag_t point = parms(second).AskPoint(), body = FREC_ask_body_eid(second), plate = stack.sheets[0].body;
    const WELDPT_set_members members = WELDPT_get_WeldFsetParms_children(&second);
    // The index counts from 0, so the second weld is 1.
    EXPECT_TRUE(members.set == &set && members.index == 1 && members.linked_faces.size() == 2);

    const tag_t loose = ES_create_point({});
    // A weld's record and its body both turn into its point, even if that gives the same one
    // twice. Anything else passes through unchanged, so the result stays aligned with the input.
    EXPECT_EQ(WELDPT_objects_to_final_points(tag_list{second.ask_tag(), body, loose, plate}),
              (tag_list{point, point, loose, plate}));
    EXPECT_EQ(WELDPT_get_point_from_feature(body), point);
    EXPECT_EQ(WELDPT_get_point_from_feature(loose), loose);
    // Unlike the list above, this lookup does not hand back an object that has nothing to do with
    // a weld, but gives zero.
    EXPECT_EQ(WELDPT_get_point_from_feature(plate), 0u);
    EXPECT_TRUE(WELDPT_is_weld_generated_object(ES_solid_ask_faces(body)[0]));
    // The linked face counts as made by the weld, while the sheet's own face, from which it was
    // linked, does not.
    EXPECT_TRUE(WELDPT_is_weld_generated_object(stack.face_sets().AllFaces()[0]));
    EXPECT_FALSE(WELDPT_is_weld_generated_object(stack.sheets[0].top));

    const tag_t line = ES_create_line_in_part(0, {}, {1, 0, 0});
    const WELDPT_face_set_s& sheet = stack.face_sets().face_sets[0];
    // Of the objects the face and the line are sorted into their lists and the loose point is
    // dropped; of the features the link stays and the set is dropped.
    EXPECT_EQ(WELDPT_classify_face_set_objects(tag_list{loose, line, sheet.faces[0]},
                                               tag_list{set.ask_tag(), sheet.features[0]->ask_tag()}),
              (WELDPT_face_set_s{sheet.features, sheet.faces, {line}}));
    // The face of the sheet itself, in place of its link, is not dropped like the loose point but
    // refused.
    EXPECT_THROW(WELDPT_classify_face_set_objects(tag_list{stack.sheets[0].top}), Error::Exception);
}

TEST(SpotValues, OutsideCallersReadAndWriteThemOneByOne) {
    Stack stack(2, assembly);
    WeldPtParms& p = *WELDPT_get_weldpt_parms(&stack.spot({20, 30}, with_sphere()));
    EXPECT_EQ(WELDPT_ask_display_values(p).radius, with_sphere().radius);
    EXPECT_EQ(WELDPT_ask_point_method(p), Record::Method::Single);
    Record d = p.AskRecord();
    d.output_type = Record::Output::Fixed;
    d.ref_sheet_type = Record::SheetType::Top;
    d.sequence_number = -1;
    d.guide_distance = 12;
    // This makes the record refer to the existing weld, so the call below updates it.
    d.frec = p.AskFrec();
    ASSERT_EQ(WELDPT_create_or_update_frec(d), 0);
    EXPECT_EQ(WELDPT_ask_output_type(p), Record::Output::Fixed);
    EXPECT_EQ(WELDPT_ask_ref_sheet_type(p), Record::SheetType::Top);
    EXPECT_EQ(WELDPT_get_sequence_number(p), -1);
    EXPECT_EQ(WELDPT_ask_guide_distance(p), 12);
    // A fixed weld no longer follows its sheets, which shows as a frozen state.
    EXPECT_EQ(WELDPT_ask_update_state(p), WeldPtParms::UpdateState::frozen);
    const tag_t faces = SC_collectorFactory::object(stack.part)->ask_tag();
    // Of the three tags the last belongs to the faces of the reference sheet.
    WELDPT_set_section_tags(p, 0, 0, faces);
    EXPECT_EQ(p.AskRecord().ref_sheet_faces.section, faces);
    // The colour has to be set before the update that makes the weld a retained one. Without face
    // sets even the frozen weld gets it.
    WELDPT_set_retained_color(77);
    WELDPT_clear_weldpt_face_sets(&p);
    UPDATE_log_object_to_update(p.AskFrec()->ask_tag());
    UPDATE_do_update();
    EXPECT_EQ(ES_ask_entity_color(p.AskPoint()), 77);
}
