// Jointmarks and point marks: where their elements lie, what they show, and what they answer.
#include "checks.h"
#include "weld/base/feature/bodies.h"
#include "weld/base/feature/links.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/feature/search.h"
#include "weld/base/feature/sources.h"
#include "weld/kinds/mark/orientation.h"

using namespace marks;

namespace {
// The update runs before the feature is handed back, so its point, symbol and frame can be asked
// for at once.
FEATURE_RECORD& build(JointmarkElementParms& e) {
    FEATURE_RECORD& f = FREC_create(e);
    UPDATE_do_update();
    return f;
}
// Logging the feature forces it to be computed again even where nothing it depends on has changed,
// as after a change of a customer default.
void update(const FEATURE_RECORD& f) {
    UPDATE_log_object_to_update(f.ask_tag());
    UPDATE_do_update();
}
tag_t plane_at_x(double x) {
    auto* plane = OM::create<PLANE>(CONTEXT_ask_work_part());
    plane->SetOrigin({x, 0, 0});
    plane->SetDirection({1, 0, 0});
    return plane->ask_tag();
}
// The symbol is a line of length 5 that starts at the mark, so dividing by 5 gives a unit vector.
Vector3 symbol_direction(const FEATURE_RECORD& f) {
    const auto [start, end] = SWEEP_extract_end_pts(element(f).GetSymbol());
    EXPECT_TRUE(is_at(start, place(f)));
    return (end - start) / 5;
}
// One face set for each sheet, in the order given. {1, 0} therefore makes sheet 1 the first
// connected part.
FaceSets tops(const Stack& stack, std::initializer_list<std::size_t> sheets) {
    FaceSets out;
    for (const std::size_t i : sheets) out.faces.push_back({stack.sheets[i].top});
    return out;
}
using Titles = std::vector<std::string>;
} // namespace

TEST(Jointmark, LiesOnItsSheetWithItsSymbolAndAnswersQueries) {
    Stack stack(2, spots::assembly);
    // The first position is 5 above the sheet and must be projected down to z = 0.
    FEATURE_RECORD& f = jointmark(stack, {{20, 30, 5}, {60, 30, 0}});
    const Features elements = master(f).AskElements();
    FEATURE_RECORD& first = *elements[0];
    const tag_t symbol = element(first).GetSymbol();
    expect_mark_at(first, {20, 30, 0});

    EXP_edit_exp(*element(first).GetAngle(), "90");
    // Angle, direction and sheet all change before the one update inside move_sheet.
    element(first).SetReverseDirection(true);
    move_sheet(stack, 0, {0, 0, 2});
    expect_mark_at(first, {20, 30, 2});
    // The line is changed in place, so its tag stays valid for others that refer to it.
    EXPECT_EQ(element(first).GetSymbol(), symbol);
    EXPECT_TRUE(is_at(symbol_direction(first), {0, 1, 0}));
    EXPECT_TRUE(is_at(frame(first).z, {0, 0, -1}));
    // Reversing turns the frame of the mark, whose z now points down, but the direction given to
    // the connection finder stays up.
    EXPECT_TRUE(is_at(element(first).GetConnectionFinderWeldDirection().direction, {0, 0, 1}));
    EXPECT_EQ(value(symbol, "CSYS_K_VALUE"), Attr::Value{-1.0});
    EXPECT_EQ(value(first.ask_tag(), "Weld_Type"), Attr::Value{"Jointmark"});
    EXPECT_EQ(AskConnectedPartTitles(first.ask_tag()), (Titles{"S1", "S2"}));

    const WELD_jointmark_info info = WELD_ask_jointmark_weld_info(f.ask_tag());
    EXPECT_EQ(info.bodies, (tag_list{symbol, element(*elements[1]).GetSymbol()}));
    EXPECT_EQ(info.points, (tag_list{element(first).GetPoint(), element(*elements[1]).GetPoint()}));
    EXPECT_EQ(info.face_sets, FacesOfSheets(stack.face_sets(), false));
    EXPECT_EQ(WELD_ask_jointmark_weld_info(first.ask_tag()).face_sets, info.face_sets);
    EXPECT_EQ(WELD_ask_body_id(f.ask_tag()), info.bodies);
    EXPECT_EQ(WELD_ask_body_id(first.ask_tag()), tag_list{symbol});
    // The queries accept the master and an element alike and answer with the same master.
    for (const tag_t t : {f.ask_tag(), first.ask_tag()}) {
        EXPECT_EQ(WELD_ask_jointmark_master_feature(t), f.ask_tag());
        EXPECT_EQ(WELD__ask_feat_type_of_set2(t), Kind::jointmark);
        EXPECT_EQ(WELD_ask_pointmark_weld_type(t), std::nullopt);
    }
    // The sheet feature belongs to the mark, but it is not one of its elements, so the answer is
    // 0.
    EXPECT_EQ(WELD_ask_jointmark_master_feature(master(f).GetSheetFrec()->ask_tag()), 0u);
    for (const tag_t t : {symbol, info.points[0], first.ask_tag()})
        EXPECT_EQ(WELD_is_object_weld_or_datum(true, t), f.ask_tag());
    // It is the element that counts as a weld, not the master that holds it.
    EXPECT_TRUE(WELD_IsAWeldFeature(&first));
    EXPECT_FALSE(WELD_IsAWeldFeature(&f));
    EXPECT_EQ(KindOf(symbol), Kind::jointmark);
}

TEST(Jointmark, IsProjectedAsItsOptionSays) {
    Stack stack(2, spots::assembly);
    // The sheets now follow z = 0.75 y, and (50, 24, 18) lies on them.
    Matrix4 tilted = MTX4_csys_to_csys({}, {1, 0, 0}, {0, 1, 0}, {}, {1, 0, 0}, {0, 0.8, 0.6}); // normal (0, -0.6, 0.8)
    for (const auto& sheet : stack.sheets) OCC_move_component(sheet.component, tilted);
    auto& e = element(*master(jointmark(stack, {{50, 24, 18}})).AskElements()[0]);
    const Point3 off{50, 24, 23};
    // The point is 5 above the sheet in z and 4 away along the normal, so stepping back by 4 * (0,
    // -0.6, 0.8) gives (50, 26.4, 19.8). The principal axis is z, the largest part of the normal.
    // A line along x runs parallel to the sheet and misses it, so the point stays where it is.
    // Along y, z = 23 is met at 23 / 0.75.
    for (const auto& [option, lands] : {std::pair{MarkProjection::none, off},
                                        {MarkProjection::along_face_normal, {50, 26.4, 19.8}},
                                        {MarkProjection::principal_axis, {50, 24, 18}},
                                        {MarkProjection::x, off},
                                        {MarkProjection::y, {50, 23 / 0.75, 23}}}) {
        e.SetProjectionDirectionOption(option);
        EXPECT_TRUE(is_at(e.ComputeAdjustedLocation(off), lands)) << static_cast<int>(option);
    }
    EXPECT_TRUE(is_at(frame(*e.Feature()).z, {0, -0.6, 0.8}));
}

TEST(Jointmark, MirroredFollowsItsSourceAndGoesWithIt) {
    Stack stack(2, spots::assembly);
    FEATURE_RECORD& source = *master(jointmark(stack, {{20, 30, 0}, {30, 30, 0}})).AskElements()[0];
    // Both mirrors use the plane x = 50 and differ only in whether they stay associative.
    const auto mirror = [&](bool associative) -> FEATURE_RECORD& {
        auto& e = new_element(MarkMethod::mirror, element(source).GetSymbol());
        e.SetOwnPlane(plane_at_x(50));
        e.SetOwnUIAssociativity(associative);
        return build(e);
    };
    FEATURE_RECORD &follows = mirror(true), &fixed = mirror(false);
    EXPECT_EQ(AskConnectedPartTitles(follows.ask_tag()), (Titles{"S1", "S2"}));
    EXPECT_EQ(value(element(follows).GetSymbol(), "SymbolID"), Attr::Value{"DASH"});
    // A mirrored element has no master above it and answers with itself.
    EXPECT_EQ(WELD_ask_jointmark_master_feature(follows.ask_tag()), follows.ask_tag());

    // The source goes from x = 20 to x = 10. The associative mirror must follow to 90, while the
    // other stays at the 80 it was made with.
    POINT_set_coordinates(element(source).GetReference(), {10, 30, 0});
    // Mirroring turns an angle a into 180 - a, brought back into the range up to 180: -30 gives
    // 210, which is expected as -150.
    for (const auto& [angle, mirrored] : {std::pair{"30", 150.0}, {"-30", -150.0}, {"0", 180.0}}) {
        EXP_edit_exp(*element(source).GetAngle(), angle);
        update(source);
        EXPECT_EQ(element(follows).GetAngle()->ask_value(), mirrored);
        const Vector3 own = symbol_direction(source);
        EXPECT_TRUE(is_at(symbol_direction(follows), {-own.x, own.y, 0})) << angle;
    }
    expect_mark_at(follows, {90, 30, 0});
    expect_mark_at(fixed, {80, 30, 0});

    const tag_t follower = follows.ask_tag();
    // The associative mirror is deleted along with its source. The fixed one outlives it and only
    // reports that the source is missing.
    spots::remove(source.ask_tag());
    EXPECT_FALSE(OM::find(follower));
    expect_mark_at(fixed, {80, 30, 0});
    EXPECT_TRUE(std::ranges::count(diagnostics(fixed), Fault::source_missing));
}

TEST(Jointmark, AtAnExistingPointTakesItsFaceAndTellsWhenThePointMoves) {
    Stack stack;
    // The point is made on the underside of sheet 0, at z = -2, so the normal of the mark must
    // point down.
    const tag_t point = WELDPT_create_point_on_face({20, 30, -2}, {&stack.sheets[0].bottom, 1});
    auto& e = new_element(MarkMethod::existing_points, point);
    FEATURE_RECORD& f = build(e);
    // No connected parts were given, so placeholders stand in for the titles.
    EXPECT_EQ(AskConnectedPartTitles(f.ask_tag()), (Titles{"-------", "-------"}));
    // The point follows its face and takes the mark from x = 20 to 25. Moving along is right, but
    // it has to be reported.
    move_sheet(stack, 0, {5, 0, 0});
    expect_mark_at(f, {25, 30, -2});
    EXPECT_TRUE(is_at(frame(f).z, {0, 0, -1}));
    EXPECT_EQ(diagnostics(f), std::vector{Fault::reference_point_moved});
    EXPECT_FALSE(e.CanBeMoved());
    spots::remove(point);
    // Once the point is gone, this message replaces the one about the move.
    EXPECT_EQ(diagnostics(f), std::vector{Fault::reference_point_gone});
}

TEST(PointMark, HasTheSolidThatTheSiteChoosesForItsType) {
    Stack stack(4);
    Record clinch;
    clinch.weld_type = Kind::clinch; // has the customer defaults of number 3
    FEATURE_RECORD& f = single(stack, {20, 30}, clinch);
    const std::string key = "Weld_PointLocatorCustom3_";
    // These stay in force to the end of the test. The mark was made earlier, so it takes them up
    // only when it is updated in the loop.
    const SiteDefault sizes[] = {
        {key + "SolidRadius_MU", "2"}, {key + "AboveHeight_MU", "5"}, {key + "BelowHeight_MU", "1"}};
    const struct {
        const char *solid, *direction;
        double volume, centre;
    } cases[] = {{"", "0", M_PI * 8 * 4 / 3, 0}, // not set: a sphere
                 {"1", "0", M_PI * 4 * 6, 2},
                 {"1", "1", M_PI * 4 * 6, -2},
                 {"2", "0", M_PI * 4 * 2, 3.5},
                 {"2", "1", M_PI * 4 * 2, -3.5},
                 {"3", "0", 2.5 * 4 * std::sin(72 * degrees) * 6, 2}}; // five sides for four sheets
    for (const auto& c : cases) {
        const SiteDefault solid(key + "OutputSolid", c.solid), direction(key + "Direction", c.direction);
        update(f);
        EXPECT_NEAR(volume(f), c.volume, 1e-6) << c.solid;
        EXPECT_TRUE(is_at(BV_TOPOL_eval_mass_props(spots::solid(f)).centre * 1e3, {20, 30, c.centre})) << c.solid;
    }
    EXPECT_EQ(KindOf(FREC_ask_body_eid(f)), Kind::clinch);
    EXPECT_EQ(WELD__ask_feat_type_of_set2(f.ask_tag()), Kind::jointmark);
    const SiteDefault none(key + "OutputSolid", "9");
    update(f);
    EXPECT_EQ(FREC_ask_body_eid(f), 0u);
}

TEST(PointMark, OfACustomTypeIsNamedAndMarkedByTheSite) {
    Stack stack;
    const SiteDefault name("Weld_PointLocatorCustom8_Name", "Rivet"),
        marker("Weld_PointLocatorCustom8_Marker", "6,7:31");
    Record custom;
    custom.weld_type = Kind::custom_point1 + 2;
    FEATURE_RECORD& f = single(stack, {20, 30}, custom);
    EXPECT_EQ(f.GetParms()->ask_name_prefix(), "Rivet");
    EXPECT_EQ(value(f.ask_tag(), "Weld_Type"), Attr::Value{"Custom3 \"Rivet\""});
    EXPECT_EQ(GetWeldObjectFormType(f.ask_tag()), 102);
    const PointMarkDefaults d = parms_of<PointMarkPoint>(&f)->Defaults();
    EXPECT_EQ(d.markers, (std::array{6, 7, 7}));
    EXPECT_EQ(d.point_colours, (std::array{31, 31, 31}));
}

TEST(PointMark, IsRetainedWhileAPartIsMissingAndTakesNewFaces) {
    Stack stack(3, spots::assembly);
    FEATURE_RECORD &whole = point_mark(stack), &alone = single(stack, {20, 30});
    const Features both{master(whole).AskElements()[1], &alone};
    OCC_remove_component(stack.sheets[2].component);
    UPDATE_do_update();
    for (const FEATURE_RECORD* f : both) {
        EXPECT_TRUE(HasMissingConnectedParts(f->ask_tag(), false));
        EXPECT_EQ(diagnostics(*f), std::vector{missing_parts_alert});
        EXPECT_EQ(ES_ask_entity_color(FREC_ask_body_eid(*f)), 186);
        EXPECT_EQ(AskConnectedPartTitles(f->ask_tag()), (Titles{"S1", "S2", "S3"}));
    }

    master(whole).UpdateFromConnectedFaceFinder({{{stack.sheets[0].top}, {}}, {}}, true); // changes nothing
    EXPECT_EQ(master(whole).GetXforms().size(), 3u);
    const tag_list unused = master(whole).UpdateFromConnectedFaceFinder(tops(stack, {0, 1}), true);
    element(alone).UpdateFromConnectedFaceFinder(tops(stack, {1, 0}), true);
    UPDATE_do_update();
    ASSERT_FALSE(unused.empty());
    for (const tag_t link : unused) EXPECT_TRUE(IsLinkUnused(*OM::find_as<FEATURE_RECORD>(link), nullptr));
    EXPECT_EQ(element(alone).GetFaceSetIndexForMatrix(), 1);
    for (const FEATURE_RECORD* f : both) {
        EXPECT_FALSE(element(*f).IsRetained());
        EXPECT_EQ(diagnostics(*f), std::vector<int>{});
        EXPECT_FALSE(element(*f).GetChecksumInfo()->GetAlertFlag());
        EXPECT_EQ(ES_ask_entity_color(FREC_ask_body_eid(*f)), 6);
        EXPECT_EQ(value(f->ask_tag(), "Number of sheets welded"), Attr::Value{2});
    }
    EXPECT_EQ(AskConnectedPartTitles(both[0]->ask_tag()), (Titles{"S1", "S2"}));
    EXPECT_EQ(AskConnectedPartTitles(alone.ask_tag()), (Titles{"S2", "S1"}));
    move_sheet(stack, 1, {0, 4, 0});
    expect_mark_at(*both[0], {50, 14, 0});
}

TEST(PointMark, FindsItsGuideOnANewSheet) {
    Stack stack(2, spots::assembly);
    FEATURE_RECORD& whole = point_mark(stack);
    FEATURE_RECORD& first = *master(whole).AskElements()[0];
    const Point3 was = place(first);
    spots::remove(master(whole).GetSheetFrec()->ask_tag());
    EXPECT_TRUE(master(whole).IsRetained());
    for (std::size_t i = 0; i < 2; ++i) move_sheet(stack, i, {0, 8, 0});
    expect_mark_at(first, was);
    master(whole).UpdateFromConnectedFaceFinder(tops(stack, {0, 1}), true);
    UPDATE_do_update();
    expect_mark_at(first, was + Vector3{0, 8, 0});
}

TEST(PointMark, RunsUnderAnExistingCurveAndStaysWhenThatGoes) {
    Stack stack(2, spots::assembly);
    FEATURE_RECORD& whole = point_mark(stack);
    const FEATURE_RECORD& middle = *master(whole).AskElements()[1];
    const tag_t line = ES_create_line_in_part(stack.part, {0, 20, 5}, {100, 20, 5});
    SC_section* section = SC_sectionFactory::object(stack.part);
    section->AddRule(SC_curve_rule({&line, 1}));
    JointmarkChildGuideParms& guide = *master(whole).GetGuideChildrenParms()[0];
    guide.SetGuideCreationOption(GuideLocation::existing_curve);
    guide.SetSection4(section);
    for (std::size_t i = 0; i < 2; ++i) move_sheet(stack, i, {0, 0, 1});
    expect_mark_at(middle, {50, 20, 1});
    spots::remove(line);
    expect_mark_at(middle, {50, 20, 1});
}

TEST(PointMark, FollowsWhileAPanelIsTheWorkPart) {
    Stack stack(2, spots::assembly);
    for (std::size_t i = 0; i < 2; ++i) move_sheet(stack, i, {7, 0, 0});
    FEATURE_RECORD& whole = point_mark(stack);
    CONTEXT_set_work_part_quiet(stack.sheets[0].part);
    spots::replace_body(stack.sheets[0].body, spots::sheet_solid({0, 6, 0}));
    expect_mark_at(*master(whole).AskElements()[1], {57, 16, 0});
    EXPECT_EQ(PART_ask_part_of_object(master(whole).GetOutputs().at(0)), stack.part);
    EXPECT_EQ(CONTEXT_ask_work_part(), stack.sheets[0].part);
}

TEST(PointMark, AloneIsMovedAndCopiedIntoAnotherPart) {
    Stack stack(2, spots::assembly);
    Record fixed;
    fixed.output_type = Record::Output::Fixed;
    FEATURE_RECORD& f = single(stack, {20, 30}, fixed);
    ASSERT_TRUE(element(f).CanBeMoved());
    element(f).TransformGeometry(f, get_translation_matrix(10, 0, 0));
    update(f);
    expect_mark_at(f, {30, 30, 0});
    EXPECT_EQ(element(f).CopyFrecs(f, single(stack, {50, 30})), Fault::copy_into_own_part);

    const tag_t other = PART_create(stack.folder / "other.prt", 0);
    OCC_add_component(stack.part, stack.folder / "other.prt", {}, "other");
    CONTEXT_set_work_part_quiet(other);
    const auto pasted = [] {
        return &build(new_element<PointMarkPoint>(MarkMethod::points, ES_create_point_condemned({30, 30, 0})));
    };
    FEATURE_RECORD* copy = pasted();
    EXP_edit_exp(*element(f).GetAngle(), "2*10");
    element(*copy).SetAngle(element(f).GetAngle());
    ASSERT_EQ(element(f).CopyFrecs(f, *copy), 0);
    element(*copy).SetCheckConnectedParts(false);
    update(*copy);
    EXPECT_EQ(element(*copy).GetAngle()->ask_rhs(), "20");
    EXPECT_EQ(element(*copy).Checker(*copy), 0);
    EXPECT_EQ(element(*copy).GetCachedFaces(), tops(stack, {0, 1}).faces);
    EXPECT_EQ(AskConnectedPartTitles(copy->ask_tag()), (Titles{"S1", "S2"}));

    Attr::SetUserAttribute(f.ask_tag(), "ID", "A1");
    Attr::SetUserAttribute(copy->ask_tag(), "ID", "a1");
    EXPECT_EQ(element(f).CopyFrecs(f, *pasted()), Fault::pasted_id_exists);
}
