// Weld points in rows along guides, and as images of others.
#include "checks.h"
#include "host/feature/links.h"
#include "host/geometry/make_curve.h"
#include "host/part/xform.h"
#include "weld/kinds/point/chains.h"
#include "weld/kinds/point/exported.h"
#include "weld/kinds/point/faults.h"

using namespace spots;

namespace {
constexpr int lost = Fault::no_room_on_guide, moved = Fault::weld_point_moved;

struct RowOfSpots : testing::Test {
    Stack stack;
    const tag_t top = stack.sheets[0].top;

    tag_t section(tag_t curve) {
        SC_section* s = SC_sectionFactory::object(stack.part);
        s->AddRule(SC_make_rule(OM::find_as<EREF>(curve) ? SC_rule_type::Edges : SC_rule_type::Curves, {&curve, 1}));
        return s->ask_tag();
    }
    tag_t long_edge(double y) {
        const BV_list edges = BV_FACE_ask_edges(PX_ask_ptag_of_ky_eid(top));
        return pxlook(BV_range(edges, shapes::at(50, y, 0)).a.entity);
    }
    // Every 20 along a line above the sheet, from x = 15 on.
    Record third_of_row() {
        Record d;
        d.face_set_info = stack.face_sets();
        d.first_section.section = section(ES_create_line_in_part(0, {5, 20, 9}, {95, 20, 9}));
        d.ref_sheet_faces.section = SC_collectorFactory::from_rules(stack.part, {SC_face_rule({&top, 1})})->ask_tag();
        d.start_distance = d.end_distance = formula(10);
        d.spacing_distance = formula(20);
        d.sequence_number = 2;
        return d;
    }
    FEATURE_RECORD& make(const Record& d) {
        FEATURE_RECORD& f = Stack::make(d);
        EXPECT_EQ(UPDATE_do_update().code, 0);
        return f;
    }
};
} // namespace

TEST_F(RowOfSpots, GivesEachPointItsPlaceAndItsDirection) {
    const struct {
        const char* what;
        std::function<void(Record&)> change;
        Point3 where;
    } cases[] = {
        {"by distance", [](Record&) {}, {55, 20, 0}},
        {"by number",
         [](Record& d) { d.spacing_method = Record::Spacing::NumPoints, d.number_of_points = formula(8); },
         {35, 20, 0}},
        {"at its own distance", [](Record& d) { d.sequence_number = -1, d.guide_distance = 12; }, {17, 20, 0}},
        {"beyond the end", [](Record& d) { d.sequence_number = -1, d.guide_distance = 500; }, {95, 20, 0}},
        {"beside an edge",
         [&](Record& d) {
             d.location = Record::Location::AlongGuideEdge;
             d.first_section.section = section(long_edge(0));
             d.offset_distance = formula(8);
         },
         {50, 8, 0}},
        {"between two edges",
         [&](Record& d) {
             d.location = Record::Location::AlongCenterLine;
             d.first_section.section = section(long_edge(0));
             d.second_section.section = section(long_edge(60));
         },
         {50, 30, 0}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        Record d = third_of_row();
        c.change(d);
        const std::size_t curves = ES_cycle_entities_by_type(stack.part, 3).size();
        const FEATURE_RECORD& f = make(d);
        expect_spot_at(f, c.where);
        EXPECT_TRUE(is_at(axes(f).z, {0, 0, 1}));
        EXPECT_NEAR(std::abs(axes(f).y.x), 1, 1e-9);
        EXPECT_TRUE(diagnostics(f).empty());
        EXPECT_EQ(ES_cycle_entities_by_type(stack.part, 3).size(), curves);
    }
}

TEST_F(RowOfSpots, SaysWhenAPointMovesAndKeepsOneThatItHasNoRoomFor) {
    FEATURE_RECORD& f = make(third_of_row());
    const auto space = [&](const char* by) {
        EXP_edit_exp(*parms(f).AskGuideCurveExpressions()[3], by);
        UPDATE_do_update();
        return diagnostics(f);
    };
    EXPECT_EQ(space("20.01"), std::vector<int>{}) << "within the tolerance";
    EXPECT_EQ(space("25"), std::vector{moved});
    expect_spot_at(f, {65, 20, 0});
    EXPECT_EQ(space("50"), std::vector{lost});
    expect_spot_at(f, {65, 20, 0});
    EXPECT_EQ(space("10"), std::vector{moved}) << "it is the third again";

    Record d = WELDPT_read_parms(&f);
    d.sequence_number = 0;
    ASSERT_EQ(WELDPT_create_or_update_frec(d), 0);
    EXPECT_TRUE(diagnostics(f).empty()) << "who edits it knows that it moves";
    UPDATE_do_update();
    expect_spot_at(f, {15, 20, 0});
}

TEST_F(RowOfSpots, FollowsItsSheetWhileAnotherPartIsWorkedIn) {
    Record d = third_of_row();
    d.location = Record::Location::AlongGuideEdge;
    d.first_section.section = section(long_edge(0));
    d.offset_distance = formula(8);
    d.sequence_number = 1;
    FEATURE_RECORD& f = make(d);
    const Point3 before = position(f);
    EXPECT_TRUE(is_at(WELDPT_read_parms(&f).first_section.points.at(0), {50, 0, 0}));

    CONTEXT_set_root_part_quiet(PART_create(stack.folder / "inches.prt", 1));
    replace_body(stack.sheets[0].body, sheet_solid({3, 4, 5}));
    expect_spot_at(f, before + Vector3{3, 4, 5});

    parms(f).TransformGeometry(f, get_translation_matrix(5, 0, 0));
    EXPECT_TRUE(is_at(WELDPT_read_parms(&f).first_section.points.at(0), {55, 0, 0}));
}

TEST_F(RowOfSpots, CanBeLaidOutStepByStepFromOutside) {
    const tag_t above = ES_create_line_in_part(0, {10, 20, 9}, {90, 20, 9}), edge = long_edge(0);
    const tag_list flat = WELDPT__project_curve_on_face(above, top);
    ASSERT_EQ(flat.size(), 1u);
    const WELDPT_chord chord = WELDPT__ask_curve_ends_and_chord(flat[0]);
    EXPECT_TRUE(is_at(chord.start, {10, 20, 0}) && is_at(chord.end, {90, 20, 0}) && is_at(chord.direction, {1, 0, 0}));
    const tag_list both{edge, flat[0]};
    const Join::Nearest whole = WELDPT_calculate_min_dist_of_objects({10, 20, 3}, both),
                        middle = WELDPT_calculate_min_dist_of_center_points({50, 5, 0}, both);
    EXPECT_EQ(std::pair(whole.index, middle.index), std::pair(1, 0));
    EXPECT_NEAR(whole.distance, 3, 1e-9);
    EXPECT_NEAR(middle.distance, 5, 1e-9);

    const tag_t path = WELDPT_offset_curve_in_face({&edge, 1}, {&top, 1}, 8, false);
    const Join::Layout row = WELDPT_calculate_weld_point_coordinates(
        WELDPT_ask_sc_tag_entities(path), {.start = 10, .end = 10, .option = Join::Number, .spacing = 3});
    ASSERT_EQ(row.points.size(), 3u);
    EXPECT_TRUE(is_at(row.points[1], {50, 8, 0}));

    Record d;
    d.face_set_info = stack.face_sets();
    d.point_method = Record::Method::Single;
    d.point = WELDPT_create_three_scalars_point(row.points[1]);
    FEATURE_RECORD& f = make(d);
    expect_spot_at(f, {50, 8, 0});
    EXPECT_TRUE(is_at(WELDPT_transform_point(parms(f).AskPoint(), false, get_translation_matrix(0, 0, 7)), {50, 8, 7}));
    WELDPT_set_input_point(parms(f), WELDPT_create_three_scalars_point({70, 40, 0}));
    UPDATE_log_object_to_update(f.ask_tag());
    EXPECT_EQ(UPDATE_do_update().code, 0);
    expect_spot_at(f, {70, 40, 0});
    EXPECT_EQ(WELDPT_ask_input_point(parms(f)), 0u) << "the weld has taken it over";
}

TEST_F(RowOfSpots, SharesItsSectionsUntilTheLastPointGoesAndAFixedPointNeedsNone) {
    Record d = third_of_row();
    const tag_t first = make(d).ask_tag(), second = make(d).ask_tag();
    remove(first);
    EXPECT_TRUE(OM::find(d.first_section.section));
    remove(second);
    EXPECT_FALSE(OM::find(d.first_section.section) || OM::find(d.ref_sheet_faces.section));
    EXPECT_TRUE(OM::objects_of(stack.part, EXP_expression::ThisClass()).empty());

    d = third_of_row();
    d.output_type = Record::Output::Fixed;
    d.point = POINT_create_three_scalars(0, {55, 20, 0});
    expect_spot_at(make(d), {55, 20, 0});
    EXPECT_FALSE(OM::find(d.first_section.section));

    d = third_of_row();
    d.first_section.section = top;
    EXPECT_EQ(WELDPT_create_or_update_frec(d), Fault::unusable_input);
}

namespace {
struct Image : testing::Test {
    Stack stack;
    FEATURE_RECORD& source = stack.spot({20, 30});

    FEATURE_RECORD& mirrored(tag_t point) { // in x = 50
        Record d;
        d.face_set_info = stack.face_sets();
        d.point_method = Record::Method::Mirror;
        d.point = point;
        auto* plane = OM::create<PLANE>(stack.part);
        plane->SetOrigin({50, 0, 0});
        plane->SetDirection({1, 0, 0});
        d.mirror_plane = plane->ask_tag();
        FEATURE_RECORD& f = Stack::make(d);
        UPDATE_do_update();
        return f;
    }
};
} // namespace

TEST_F(Image, FollowsItsSourceAndStaysWhenThatGoes) {
    FEATURE_RECORD& mirror = mirrored(parms(source).AskPoint());
    Record d = with_sphere();
    d.face_set_info = stack.face_sets();
    d.point_method = Record::Method::Translate;
    d.point = POINT_create_extract(0, parms(mirror).AskPoint(), 0);
    d.translate_csys = ES_create_csys({7, 7, 7}, {{0, 1, 0}, {-1, 0, 0}, {0, 0, 1}});
    d.translate_x = formula(10);
    FEATURE_RECORD& shifted = Stack::make(d);
    UPDATE_do_update();
    expect_spot_at(mirror, {80, 30, 0});
    expect_spot_at(shifted, {80, 40, 0});
    EXPECT_EQ(WeldPtParms::FindChildren(parms(source).AskPoint()), (std::set{mirror.ask_tag(), shifted.ask_tag()}));
    EXPECT_EQ(source.GetParms()->ask_name_prefix(), "Parent Weld");
    EXPECT_EQ(shifted.GetParms()->ask_icon(), "qv_weldpt_translate");
    EXP_expression* const by_x = WELDPT_get_weldpt_parms(&shifted)->AskTranslateExpressions()[0];
    WELD_assign_ref_attribute(shifted.ask_tag(), "BY", by_x);
    EXPECT_EQ(AskText(shifted.ask_tag(), "BY"), "<X.3@" + by_x->ask_name() + '>');

    replace_body(stack.sheets[0].body, sheet_solid({5, 0, 0}));
    expect_spot_at(shifted, {75, 40, 0});
    EXPECT_EQ(diagnostics(shifted), std::vector{moved});

    remove(source.ask_tag());
    expect_spot_at(mirror, {75, 30, 0});
    EXPECT_EQ(mirror.GetParms()->Checker(mirror), 5);
    remove(mirror.ask_tag());
    expect_spot_at(shifted, {75, 40, 0});
    EXPECT_EQ(shifted.GetParms()->ask_icon(), "qv_weldpt_translate_parent_deleted");
    remove(shifted.ask_tag());
    EXPECT_FALSE(OM::find(d.point));
}

TEST_F(Image, TakesItsLinkedPointAlong) {
    auto* link = OM::create<EXTRACT_point_parms>(stack.part);
    link->SetSources(std::array{parms(source).AskPoint()});
    const tag_t linked = FREC_create(*link).ask_tag();
    FEATURE_RECORD &one = mirrored(link->AskResults()[0]), &other = mirrored(link->AskResults()[0]);
    EXPECT_EQ(WeldPtParms::FindChildren(parms(source).AskPoint()).size(), 2u);
    EXPECT_EQ(one.GetParms()->ask_icon(), "qv_weldpt_mirror");
    remove(one.ask_tag());
    EXPECT_TRUE(OM::find(linked));
    remove(other.ask_tag());
    EXPECT_FALSE(OM::find(linked));
}

TEST_F(Image, HoldsTheDirectionsOfItsSource) {
    Attr::SetUserAttribute(source.ask_tag(), "CONTROL_I_DIRECTION", 1);
    Attr::SetUserAttribute(source.ask_tag(), "CONTROL_K_DIRECTION", 1);
    FEATURE_RECORD& f = mirrored(parms(source).AskPoint());
    EXPECT_EQ(value(f.ask_tag(), "CONTROL_DIRECTION"), Attr::Value("I:K"));
    EXPECT_EQ(parms(f).GetSecondReference(), Record::Axis::Z);

    Attr::SetUserAttribute(source.ask_tag(), "CONTROL_I_DIRECTION", 0);
    UPDATE_log_object_to_update(source.ask_tag());
    UPDATE_do_update();
    EXPECT_EQ(value(f.ask_tag(), "CONTROL_DIRECTION"), Attr::Value("K"));
    EXPECT_EQ(value(f.ask_tag(), "CONTROL_I_DIRECTION"), Attr::Value(0));
    EXPECT_EQ(parms(f).GetSecondReference(), Record::Axis::Invalid);
}
