// Weld points become point marks, and nothing that the user had is lost on the way.
#include "checks.h"
#include "host/feature/links.h"
#include "host/pdm/design_context.h"
#include "lap.h"

using namespace marks;

namespace {
// About 268.08 cubic millimetres.
constexpr double default_sphere = 4.0 / 3 * M_PI * 64; // radius 4

// Tags are kept beside values so that a test can tell an object that was kept from an equal one
// that was made anew.
struct Before { // what must be the same afterwards
    FEATURE_RECORD* feature;
    // The body is 0 for a point that had no solid, and expect_the_same branches on that.
    tag_t point, csys, body;
    Point3 at;
    Matrix3 axes;
    Attr::Value id;
    std::vector<std::string> titles;
};
// This also writes to the features: each point gets a user attribute that conversion must carry
// over, and a k value held as text that conversion must replace by a number. Call it before
// converting.
std::vector<Before> remember(FEATURE_RECORD& set) {
    std::vector<Before> all;
    for (FEATURE_RECORD* f : points_of(set)) {
        Attr::SetUserAttribute(f->ask_tag(), "Gun", "G7");
        Attr::SetUserAttribute(f->ask_tag(), "Weld_k_value", "1.000");
        all.push_back({f, spots::parms(*f).AskPoint(), spots::parms(*f).GetCsys(), FREC_ask_body_eid(*f), place(*f),
                       spots::axes(*f), value(f->ask_tag(), "ID"), AskConnectedPartTitles(f->ask_tag())});
    }
    return all;
}
// The second argument is the number of sheets that each mark must report as welded. Places are
// compared with the remembered ones, so call this before any sheet is moved.
void expect_the_same(const std::vector<Before>& all, int sheets) {
    for (const Before& was : all) {
        const FEATURE_RECORD& f = *was.feature;
        ASSERT_TRUE(PointMarkPoint::IsPointMarkPoint(&f));
        expect_mark_at(f, was.at);
        EXPECT_EQ(element(f).GetPoint(), was.point);
        EXPECT_EQ(element(f).GetCsys(), was.csys);
        EXPECT_TRUE(MTX3_is_equal(frame(f), was.axes, 1e-9));
        // A solid that was there must keep its tag. Where there was none, a new one may have any
        // tag.
        EXPECT_TRUE(!was.body || FREC_ask_body_eid(f) == was.body);
        // Points without a solid get one as well, so the volume is asked of every mark.
        EXPECT_NEAR(volume(f), default_sphere, 1e-6);
        // Exactly one of the two is shown: the solid where there was one before, otherwise the
        // point. The solid that a bare point gains therefore has to be hidden.
        EXPECT_EQ(is_shown(FREC_ask_body_eid(f)), was.body != 0) << "the user goes on seeing what he saw";
        EXPECT_EQ(is_shown(was.point), !was.body);
        EXPECT_EQ(diagnostics(f), std::vector<int>{});
        // Without remembered titles there is nothing to compare with, so the check is left out.
        if (!was.titles.empty()) { EXPECT_EQ(AskConnectedPartTitles(f.ask_tag()), was.titles); }
        // The feature and its solid must carry the same attributes, hence the loop over both tags.
        for (const tag_t t : {f.ask_tag(), FREC_ask_body_eid(f)}) {
            EXPECT_EQ(value(t, "ID"), was.id);
            EXPECT_EQ(value(t, "Gun"), Attr::Value{"G7"});
            EXPECT_EQ(value(t, "Weld_Type"), Attr::Value{"Resistance Spot"});
            EXPECT_EQ(value(t, "Number of sheets welded"), Attr::Value{sheets});
            // The text "1.000" must have become a real number, the z component of the mark's z
            // axis. std::get throws if the value is still text.
            EXPECT_NEAR(std::get<double>(value(t, "Weld_k_value")), was.axes.z.z, 1e-9);
        }
    }
}
tag_list components(const Stack& stack) {
    tag_list out;
    for (const auto& s : stack.sheets) out.push_back(OCC_ask_part_occurrence(s.body));
    return out;
}
// Only the first object of each entry is looked at, which is enough to name its part or component.
// An empty entry makes at() throw.
tag_list connected(const FEATURE_RECORD& f) {
    tag_list out;
    for (const tag_list& entry : AskConnectedParts(f.ask_tag())) out.push_back(PartOrComponentOf(entry.at(0)));
    return out;
}
Record centred() {
    Record d;
    d.location = Record::Location::AlongCenterLine;
    return d;
}

// Each test of this fixture runs twice, with three sheets in a single part and with three sheets
// as components. Expectations that differ between the two ask in_assembly.
class Conversion : public testing::TestWithParam<spots::Layout> {
  protected:
    Stack stack{3, GetParam()};
    const bool in_assembly = GetParam() == spots::assembly;
};
INSTANTIATE_TEST_SUITE_P(Of, Conversion, testing::Values(spots::one_part, spots::assembly),
                         [](const auto& p) { return p.param == spots::assembly ? "Assembly" : "OnePart"; });
} // namespace

TEST_P(Conversion, ToSingleFeaturesLeavesTheMarksAndNothingElse) {
    // Three points in a row without solids, and two free points with spheres, so that both
    // branches of expect_the_same are used.
    FEATURE_RECORD &row = rows(stack), &solids = stack.weld({{30, 40}, {70, 40}}, spots::with_sphere());
    const auto bare = remember(row), with_solids = remember(solids);
    // An associative copy of the first point. It lets the test check below that conversion leaves
    // the dependents of a point attached to it.
    const tag_t follower = POINT_create_extract(stack.part, bare[0].point, 0);

    // The empty list makes the call take both sets, and true asks for single features instead of a
    // master with elements. A result of 0 means success.
    ASSERT_EQ(Utils::ConvertLegacyWeldPoints({}, true), 0);
    expect_the_same(bare, 3);
    expect_the_same(with_solids, 3);
    // The five are the three marks of the row and the two free ones. In one part the three sheets
    // are features too, which makes eight.
    EXPECT_EQ(FREC_ask_all_frecs_of_part(stack.part).size(), in_assembly ? 5u : 8u) << "no set, sheet or link is left";
    EXPECT_EQ(ES_ask_entity_color(FREC_ask_body_eid(*bare[0].feature)), 6) << "of three sheets";
    EXPECT_EQ(SourceMarkOf(follower).element, &element(*bare[0].feature));
    EXPECT_EQ(bare[0].feature->GetParms()->ask_name_prefix(), "Resistance Spot");
    if (in_assembly) { EXPECT_EQ(connected(*bare[0].feature), components(stack)); }

    const WELD_jointmark_info info = WELD_ask_jointmark_weld_info(with_solids[1].feature->ask_tag());
    EXPECT_EQ(info.construction_method, MarkMethod::points);
    EXPECT_EQ(info.points, tag_list{with_solids[1].point});
    // One entry for each sheet, in stacking order, each holding the face that the mark was welded
    // on.
    EXPECT_EQ(info.face_sets,
              (std::vector<tag_list>{{stack.sheets[0].top}, {stack.sheets[1].top}, {stack.sheets[2].top}}));

    // Alone, a mark has its own place. It says so when its sheet has left it.
    move_sheet(stack, 0, {0, 0, 1});
    expect_mark_at(*with_solids[0].feature, {30, 40, 0});
    EXPECT_EQ(diagnostics(*with_solids[0].feature), std::vector{off_its_faces_alert});
    EXPECT_TRUE(element(*bare[0].feature).GetChecksumInfo()->GetAlertFlag());
    move_sheet(stack, 0, {});
    EXPECT_EQ(diagnostics(*with_solids[0].feature), std::vector<int>{});
}

TEST_P(Conversion, OfAWholeSetGivesAPointMarkThatFollowsItsSheets) {
    // Two edges are picked, at y = 0 and y = 60. Each becomes a guide with three points, which
    // gives the six points counted below.
    FEATURE_RECORD& set = rows(stack, spots::with_sphere(), {{50, 0, 0}, {50, 60, 0}});
    const auto before = remember(set);
    convert(set, false);
    expect_the_same(before, 3);
    ASSERT_TRUE(PointMark::IsPointMark(&set));
    EXPECT_EQ(master(set).GetGuideChildrenParms().size(), 2u);
    // The points belong to the master through its guides now, no longer as members of a feature
    // set.
    EXPECT_FALSE(FSET_frec_is_a_member(*before[0].feature));
    // The master has to come before its elements in the feature order, since they are computed
    // from it.
    EXPECT_LT(set.time_stamp(), before[0].feature->time_stamp());
    // Conversion moves features about, and must leave the last one current, or new features would
    // land in the middle of the part.
    EXPECT_EQ(CM_part_get_current_feature(stack.part), FREC_ask_all_frecs_of_part(stack.part).back());
    EXPECT_FALSE(element(*before[0].feature).IsRetained());
    if (in_assembly) {
        EXPECT_EQ(connected(set), components(stack));
        EXPECT_EQ(connected(*before[5].feature), components(stack));
    }

    const WELD_jointmark_info info = WELD_ask_jointmark_weld_info(set.ask_tag());
    ASSERT_EQ(info.points.size(), 6u);
    EXPECT_EQ(info.points[4], before[4].point);
    // Two guides, each 100 long.
    EXPECT_NEAR(DIEDES_UTILS_length(info.outputs), 200, 1e-6);
    EXPECT_EQ(info.sheet_bodies.size(), 1u);
    EXPECT_EQ(info.face_sets.size(), 3u);
    EXPECT_EQ(WELD_ask_pointmark_weld_type(set.ask_tag()), PointType::ResistanceSpot);

    // The sheets move one at a time with an update after each. They go on overlapping on the way,
    // 15 of 60 in y, so the guides can be computed at each step.
    for (std::size_t i = 0; i < 3; ++i) move_sheet(stack, i, {5, 45, 7});
    for (const Before& was : before) expect_mark_at(*was.feature, was.at + Vector3{5, 45, 7});
    // The first two sheets cover x from 5 to 105 and the third now covers 55 to 155, so 50 of 100
    // is shared. The spacing halves with it: a mark that was at x = 50 lands at 55 + 25 = 80.
    move_sheet(stack, 2, {55, 45, 7}); // half of the overlap is left
    for (const Before& was : before) expect_mark_at(*was.feature, {55 + was.at.x / 2, was.at.y + 45, 7});
    // The guide curves are recomputed in place. Their tags must survive, or whatever refers to
    // them would lose them.
    EXPECT_EQ(master(set).GetOutputs(), info.outputs);

    // Without any overlap the marks wait where they are.
    const Point3 last = place(*before[0].feature);
    move_sheet(stack, 2, {500, 45, 7});
    EXPECT_EQ(diagnostics(set), std::vector{Fault::no_overlap});
    expect_mark_at(*before[0].feature, last);
    // In y the third sheet now starts 5 further on than the others. The near edge of the overlap
    // goes with it, and so does the row that is measured from that edge.
    move_sheet(stack, 2, {55, 50, 7});
    EXPECT_EQ(diagnostics(set), std::vector<int>{});
    expect_mark_at(*before[0].feature, last + Vector3{0, 5, 0});
}

TEST_P(Conversion, ThatFailsLeavesThePartAsItWas) {
    FEATURE_RECORD &row = rows(stack), &free = stack.weld({{30, 40}});
    // Pending changes are settled first, so that the state remembered below is not altered by a
    // later update.
    UPDATE_do_update();
    const Features order = FREC_ask_all_frecs_of_part(stack.part), members = FSET_ask_group_members(row);
    const auto objects = census(stack.part);
    {
        // A radius of 0 makes the conversion fail. The inner block ends the override before the
        // checks, so that the updates below run with the usual default.
        const SiteDefault no_solid("Weld_PointLocatorCustom0_SolidRadius_MU", "0");
        EXPECT_NE(Utils::ConvertLegacyWeldPoints({}, false), 0);
    }
    EXPECT_EQ(FREC_ask_all_frecs_of_part(stack.part), order);
    // Half-built masters, guides or links would show up here as additional objects.
    EXPECT_EQ(census(stack.part), objects);
    EXPECT_EQ(FSET_ask_group_members(row), members);
    // An unchanged list of features is not enough: the old points must still be associative, so
    // both sets have to rise with sheet 0.
    move_sheet(stack, 0, {0, 0, 3});
    spots::expect_spot_at(*points_of(row)[1], {50, 10, 3});
    spots::expect_spot_at(*points_of(free)[0], {30, 40, 3});
}

TEST_P(Conversion, AndDeletionLeaveNothingBehind) {
    // Called before the count, so that anything it creates is in both censuses and only what the
    // mark adds can make a difference.
    stack.face_sets();
    auto objects = census(stack.part);
    FEATURE_RECORD& set = point_mark(stack, centred());
    const Features elements = master(set).AskElements();
    // On the centre line of the overlap, halfway between y = 0 and y = 60.
    expect_mark_at(*elements[1], {50, 30, 0});
    const tag_t t = set.ask_tag();
    // Taking one of three elements leaves the guide and the master in place, with two elements.
    spots::remove(elements[0]->ask_tag());
    EXPECT_EQ(master(set).GetGuideChildrenParms()[0]->GetElementFrecs().size(), 2u);
    spots::remove(elements[1]->ask_tag());
    spots::remove(elements[2]->ask_tag());
    EXPECT_FALSE(OM::find(t)) << "the master goes with its last element";
    EXPECT_EQ(census(stack.part), objects);
}

TEST(Conversions, KeepWhatOtherSetsNeedAndTheOrderOfWhatLiesBetween) {
    Stack stack(2, spots::assembly);
    FEATURE_RECORD* first = &Stack::make(stack.record({20, 30}));
    FEATURE_RECORD& other = stack.spot({50, 30}); // has the links in its set
    FEATURE_RECORD& set = stack.group({first, &Stack::make(stack.record({80, 30}))});
    FEATURE_RECORD* member = &set;
    // An outer group that has the set as its only member. When the set is dissolved, its points
    // have to take its place in this group.
    FEATURE_RECORD& group = CM_create_frec(*OM::create<FSET_parms>(stack.part));
    FSET_append_members(group, {&member, 1});
    const Features points = points_of(set);

    convert(set, false); // points on faces have no guide: they become single features
    // No master means that the element stands alone.
    EXPECT_EQ(element(*first).Master(), nullptr);
    EXPECT_EQ(FSET_ask_group_members(group), points);
    // The second point was made after the other spot, yet it must come before that spot in the
    // feature order.
    EXPECT_LT(points[1]->time_stamp(), other.time_stamp());
    // One link for each sheet is left, because the other spot still takes its faces from them.
    EXPECT_EQ(features_of<EXTRACT_face_parms>(stack.part).size(), 2u);
    // Shows that the links that were kept still work: the spot that was not converted rises with
    // its sheet.
    move_sheet(stack, 0, {0, 0, 3});
    spots::expect_spot_at(other, {50, 30, 3});
}

TEST(Conversions, OfImagesGoOnFollowingTheirSources) {
    Stack stack;
    FEATURE_RECORD& row = rows(stack);
    Record image;
    image.face_set_info = stack.face_sets();
    image.point = spots::parms(*points_of(row)[1]).AskPoint(); // (50, 10, 0)
    // Mirrored at the plane y = 30, the source at (50, 10, 0) gives (50, 50, 0).
    image.point_method = Record::Method::Mirror;
    auto* plane = OM::create<PLANE>(stack.part);
    plane->SetOrigin({0, 30, 0});
    plane->SetDirection({0, 1, 0});
    image.mirror_plane = plane->ask_tag();
    FEATURE_RECORD& mirrored = Stack::make(image);
    image.point_method = Record::Method::Translate;
    // The x axis of this system points along the y of the part, so a translation of 12 in x takes
    // (50, 10, 0) to (50, 22, 0).
    image.translate_csys = ES_create_csys({}, {{0, 1, 0}, {-1, 0, 0}, {0, 0, 1}});
    image.translate_x = spots::formula(12);
    // Both images are made from one record and so share its coordinate system.
    FEATURE_RECORD &shifted = Stack::make(image), &twin = Stack::make(image);
    stack.group({&mirrored, &shifted, &twin});

    ASSERT_EQ(Utils::ConvertLegacyWeldPoints({}, false), 0);
    // Deleting one user of the shared coordinate system must not take it away from the other,
    // whose place is checked below.
    spots::remove(twin.ask_tag()); // had the same coordinate system
    for (std::size_t i = 0; i < 2; ++i) move_sheet(stack, i, {1, 2, 0});
    // The source moves to (51, 12, 0). The plane stays at y = 30, so the mirror image lands at 60
    // - 12 = 48 and the shifted one at 12 + 12 = 24.
    expect_mark_at(mirrored, {51, 48, 0});
    expect_mark_at(shifted, {51, 24, 0});
    EXPECT_EQ(mirrored.GetParms()->ask_icon(), "mirror_sphere");
    // The icon tells the two apart: the second element is the source of the images, the first is
    // not.
    EXPECT_EQ(master(row).AskElements()[1]->GetParms()->ask_icon(), "qv_weldpt_parent");
    EXPECT_EQ(master(row).AskElements()[0]->GetParms()->ask_icon(), "anchor_point");
}

TEST(Conversions, KeepFixedPointsAndTheUsersAxes) {
    Stack stack;
    Record fixed;
    fixed.output_type = Record::Output::Fixed;
    FEATURE_RECORD& row = rows(stack, fixed);
    FEATURE_RECORD& leaning = stack.spot({30, 40});
    // A unit vector, as 0.36 + 0.64 = 1. It differs from the normal of the sheet, so axes computed
    // afresh from the face would be noticed.
    const Matrix3 axes = MTX3_init_z({0, 0.6, 0.8});
    ES_replace_matrix_of_entity(spots::parms(leaning).GetCsys(), axes);
    ASSERT_EQ(Utils::ConvertLegacyWeldPoints({}, false), 0);
    for (std::size_t i = 0; i < 2; ++i) move_sheet(stack, i, {1, 2, 0});
    // The sheets moved by (1, 2, 0), but a fixed point keeps its coordinates.
    expect_mark_at(*master(row).AskElements()[1], {50, 10, 0});
    EXPECT_EQ(value(master(row).AskElements()[1]->ask_tag(), "Output_type"), Attr::Value{"Fixed"});
    EXPECT_TRUE(MTX3_is_equal(frame(leaning), axes, 1e-12));
}

TEST(Conversions, OfFixedRowsCanBeEditedOnTheGuideThatTheyHadLetGoOf) {
    Stack stack;
    Record fixed;
    fixed.output_type = Record::Output::Fixed;
    FEATURE_RECORD& row = rows(stack, fixed);
    ASSERT_EQ(Utils::ConvertLegacyWeldPoints({}, false), 0);
    const Point3 second = place(*master(row).AskElements()[1]);

    // Passing the existing feature opens it for editing instead of making a new one.
    auto* b = OM::Factory<PointMarkBuilder>::Create(&PART_ask(stack.part), &row);
    JAM::initialise(b->ask_tag(), false);
    b->SetWeldType(PointType::Clinch);
    b->Commit();
    b->Destroy();
    ASSERT_EQ(master(row).AskElements().size(), 3u);
    // The commit runs the row through its guide again, and this must give the fixed point its old
    // place.
    expect_mark_at(*master(row).AskElements()[1], second);
    EXPECT_EQ(value(master(row).AskElements()[1]->ask_tag(), "Weld_Type"), Attr::Value{"Clinch"});
    EXPECT_FALSE(master(row).GetGuideChildrenParms().at(0)->GetOutputCurves().empty());
}

TEST(Conversions, KeepPointsInTheirRowThatWereMovedOffItsGuide) {
    Stack stack;
    Record row;
    row.face_set_info = stack.face_sets();
    FEATURE_RECORD& sheet = overlap_for(row);
    row.first_section.section = edge_section(sheet, {{50, 0, 0}});
    // The copy is taken after the section is set, so the section must be cleared here: this point
    // has a place of its own and no guide.
    Record moved = row;
    moved.first_section = {};
    moved.output_type = Record::Output::Fixed;
    moved.point_method = Record::Method::Single;
    moved.sequence_number = -2;
    moved.point = POINT_create_three_scalars(0, {53.7, 16.2, 0});
    // The elements are built from left to right, so the moved point comes between the two points
    // of the row. The tests below rely on that order.
    std::vector<FEATURE_RECORD*> members{&Stack::make(row), &Stack::make(moved)};
    row.sequence_number = 2;
    members.push_back(&Stack::make(row));
    members.push_back(&sheet);
    FEATURE_RECORD& set = stack.group(members);
    const Point3 last = place(*members[2]);

    ASSERT_EQ(Utils::ConvertLegacyWeldPoints({}, false), 0);
    // The point without a section must not bring a guide of its own.
    EXPECT_EQ(master(set).GetGuideChildrenParms().size(), 1u);
    EXPECT_EQ(diagnostics(set), std::vector<int>{});
    // A commit without any change computes the row once more. The point that was moved by hand
    // must not be drawn back to the guide, nor its neighbour be spaced anew.
    auto* b = OM::Factory<PointMarkBuilder>::Create(&PART_ask(stack.part), &set);
    b->Commit();
    b->Destroy();
    ASSERT_EQ(master(set).AskElements().size(), 3u);
    expect_mark_at(*master(set).AskElements()[1], {53.7, 16.2, 0});
    expect_mark_at(*master(set).AskElements()[2], last);
}

TEST(Conversions, LoadAComponentFirst) {
    Stack stack(2, spots::assembly);
    FEATURE_RECORD& spot = stack.spot({30, 40});
    // The components are saved before the assembly that refers to them.
    for (const tag_t part : {stack.sheets[0].part, stack.sheets[1].part, stack.part}) PART_save(part);
    // With its part closed, the second sheet offers no faces until the conversion loads it. Both
    // faces and both titles are asked for below.
    PART_close(stack.sheets[1].part);
    ASSERT_EQ(Utils::ConvertLegacyWeldPoints({}, true), 0);
    EXPECT_EQ(element(spot).GetCachedFaces().size(), 2u);
    EXPECT_EQ(AskConnectedPartTitles(spot.ask_tag()), (std::vector<std::string>{"S1", "S2"}));
    // The faces are held by the element itself, so the links are no longer needed.
    EXPECT_TRUE(features_of<EXTRACT_face_parms>(stack.part).empty());
}

// Guides of several pieces, closed ones and curved ones: the marks stay where the points were, and move with the
// panels.
TEST(Conversions, KeepRowsOnBentAndCurvedPanels) {
    const struct {
        const char* name;
        BV_ENTITY_t (*panel)();
        // One position on each edge picks the pieces that the guide is made of.
        std::vector<Point3> edges;
        int points;
    } cases[] = {{"round a tube", [] { return shapes::tube_wall(); }, {{125, 0, 0}}, 4},
                 {"over a fold", shapes::bent_sheet, {{0, 50, 0}, {0, 0, 30}}, 5},
                 {"round a plate", shapes::plate_top, {{150, -100, 0}, {300, 0, 0}, {150, 100, 0}, {0, 0, 0}}, 25},
                 {"over a dome", shapes::dome, {{150, 100, 0}}, 8}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        // No flat sheets are made, since each case brings its own panels.
        Stack stack(0);
        Record d;
        tag_list panels;
        // Both panels have the same shape and place, so the overlap is the whole panel.
        for (int i = 0; i < 2; ++i) {
            panels.push_back(BREF::create(stack.part, c.panel()).ask_tag());
            CM_create_brep_frecs(stack.part);
            d.face_set_info.face_sets.push_back({.faces = ES_solid_ask_faces(panels.back())});
        }
        Features members{&overlap_for(d)};
        d.first_section.section = edge_section(*members[0], c.edges);
        // The sequence number of the record is itself the counter, so each point is made with the
        // next place in the row, from 0 to points - 1.
        for (d.sequence_number = 0; d.sequence_number < c.points; ++d.sequence_number)
            members.push_back(&Stack::make(d));
        FEATURE_RECORD& set = WELDPT_create_fset(members, d.weld_type);
        const auto before = remember(set);
        convert(set, false);
        expect_the_same(before, 2);

        const Vector3 by{3, -4, 5};
        for (const tag_t panel : panels) {
            const BV_ENTITY_t moved = c.panel();
            // The modeller counts in metres, so 0.003 is the 3 millimetres of the vector above.
            // The two must be changed together.
            BV_BODY_transform(moved, Owned(BV_TRANSF_create(get_translation_matrix(0.003, -0.004, 0.005))));
            // Only the geometry is exchanged. The panel keeps its tag, on which the marks depend.
            BREF_replace_body(*OM::find_as<BREF>(panel), BREF::create(stack.part, moved));
        }
        // One update after both panels have moved, so that no mark is computed while only one of
        // them is in its new place.
        UPDATE_do_update();
        for (const Before& was : before) EXPECT_TRUE(is_at(place(*was.feature), was.at + by, 1e-3));
    }
}

// The welds have a part of their own beside the panels, in inches and at another place; one is mirrored from a third.
TEST(Conversions, WorkInAComponentOfOtherUnits) {
    Stack stack(2, spots::assembly);
    // This one lies in the assembly's own part, in millimetres, and is the source of the image
    // made below.
    FEATURE_RECORD& source = single(stack, {20, 30});
    const tag_t welds = PART_create(stack.folder / "inch.prt", 1);
    // The offset of 25.4 millimetres is one inch, so y = 0 in this part is y = 25.4 in the
    // assembly.
    OCC_add_component(stack.part, stack.folder / "inch.prt", get_translation_matrix(0, 25.4, 0), "welds");
    // What is created from here on goes into the work part, so this has to come before the sheet,
    // the points and the coordinate system.
    CONTEXT_set_work_part_quiet(welds);
    WELD_pref_populate_udo_data();
    Record d;
    d.face_set_info = stack.face_sets();
    Record image = d;
    FEATURE_RECORD& sheet = overlap_for(d);
    // In inches of this part. In the assembly it is (50.8, 0, 0), on the front edge of the sheets.
    d.first_section.section = edge_section(sheet, {{2, -1, 0}});
    d.offset_distance = d.start_distance = d.end_distance = d.spacing_distance = spots::formula(1);
    FEATURE_RECORD& spot = Stack::make(d);
    stack.group({&spot, &sheet});
    image.point_method = Record::Method::Translate;
    // The source lies in another part, so the copy of its point needs the assembly context to find
    // its place as seen from here.
    image.point = POINT_create_extract(welds, element(source).GetPoint(),
                                       XFORM_assy_context_parms_create(CONTEXT_ask_work_occ(), 0));
    image.translate_csys = ES_create_csys({}, {});
    image.translate_x = spots::formula(1);
    FEATURE_RECORD& shifted = Stack::make(image);
    stack.group({&shifted});
    const Point3 at = place(spot);
    // The edge lies at y = -1 and the offset is 1, which gives 0.
    ASSERT_NEAR(at.y, 0, 1e-9);

    ASSERT_EQ(Utils::ConvertLegacyWeldPoints({}, false), 0);
    CONTEXT_set_work_part_quiet(stack.part);
    move_sheet(stack, 1, {0, 12.7, 0});
    // 12.7 millimetres are half an inch, and the overlap now begins that much further on.
    EXPECT_TRUE(is_at(place(spot), at + Vector3{0, 0.5, 0}));
    // The source is at (20, 30) millimetres. One inch along x gives 45.4, and taking off the
    // offset of the part in y gives 4.6. Dividing by 25.4 turns both into inches.
    EXPECT_TRUE(is_at(place(shifted), Point3{45.4, 4.6, 0} * (1 / 25.4)));
    // The radius here is 0.157 inch, about 3.988 millimetres, and not exactly 4, so default_sphere
    // would not fit.
    EXPECT_NEAR(volume(spot), 4.0 / 3 * M_PI * std::pow(0.157 * 25.4, 3), 1e-6);
    for (const FEATURE_RECORD* f : {&spot, &shifted}) {
        EXPECT_EQ(connected(*f), components(stack));
        EXPECT_EQ(diagnostics(*f), std::vector<int>{});
    }
}

TEST(Conversions, WorkFromAWorksetThatShowsThePartInTwoSubsets) {
    Stack stack(2, spots::assembly);
    FEATURE_RECORD& set = rows(stack);
    const auto before = remember(set);
    const tag_t workset = PDM_create_workset(stack.folder / "workset.prt", 0);
    // Both subsets hold the same part, so it occurs twice in the workset and looking for its
    // occurrence gives no single answer.
    for (const char* subset : {"left.prt", "right.prt"})
        PDM_add_element(PDM_add_subset(workset, stack.folder / subset, "FRAME"), stack.folder / "welds.prt", {});
    CONTEXT_set_root_part_quiet(workset);
    convert(set, false);
    // The conversion may change the work part while it runs, but must hand back the one it found.
    EXPECT_EQ(CONTEXT_ask_work_part(), workset);
    expect_the_same(before, 2);
    move_sheet(stack, 1, {0, 15, 0});
    // The overlap now begins at y = 15, and the row stays 10 inside it.
    expect_mark_at(*before[1].feature, {50, 25, 0});
}

TEST(Conversions, AreUndoneAndLeaveSuppressedPointsSuppressed) {
    Stack stack(2, spots::assembly);
    FEATURE_RECORD& set = rows(stack);
    const Features points = points_of(set);
    // The point is suppressed before the undo mark is set, so undoing brings it back suppressed.
    SUP_suppress_feature_list({&points[1], 1}, true);
    UPDATE_do_update();
    const UNDO_mark_t mark = UNDO_KY_set_mark();
    convert(set, false);
    // Sheet 0 moves while the point is suppressed, so the point can only take up the new place
    // once it is released below, at 10 + 5 = 15.
    move_sheet(stack, 0, {0, 5, 0});
    EXPECT_EQ(FREC_ask_body_eid(*points[1]), 0u);
    SUP_suppress_feature_list({&points[1], 1}, false);
    UPDATE_do_update();
    expect_mark_at(*points[1], {50, 15, 0});
    for (const FEATURE_RECORD* f : points) EXPECT_EQ(ES_ask_entity_color(FREC_ask_body_eid(*f)), 36) << "the site's";
    EXPECT_EQ(value(FREC_ask_body_eid(*points[1]), "ID"), value(points[1]->ask_tag(), "ID"));

    UNDO_KY_undo_to_mark(mark);
    EXPECT_EQ(points_of(set), points);
    move_sheet(stack, 0, {0, 7, 0});
    // The x is read from the point itself, so only y = 10 + 7 and z are really tested here.
    spots::expect_spot_at(*points[0], {place(*points[0]).x, 17, 0});
}
