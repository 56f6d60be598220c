// The builders of marks: what they refuse, what they leave behind, and what a dialog asks of them.
#include "checks.h"
#include "host/feature/module_root.h"
#include "host/part/refset.h"
#include "host/ui/display.h"
#include "lap.h"
#include "tests/code_of.h"
#include "weld/base/preferences/defaults.h"
#include "weld/kinds/mark/matching.h"

using namespace marks;

namespace {
// The way to a component that was picked from once is kept for all who pick there later.
std::map<std::string, int> contents(tag_t part) {
    // Counts by class name. Two of these counts can be compared whole, and then any object left
    // over or lost shows up.
    auto all = census(part);
    std::erase_if(all, [](const auto& n) { return n.first == "KYR::XFORM" || n.first.ends_with("LinkContext"); });
    return all;
}
// Creates the points but appends no marks, so that the caller can still set a direction before
// AppendPoints. The created points stay in the part whatever becomes of the builder.
void at_points(const Lap& lap, JointmarkBuilder& b, const std::vector<Point3>& places) {
    b.SetConstructionMethod(MarkMethod::points);
    lap.sheet(b);
    for (const Point3& p : places) b.GetSelectPointsObject()->Add(ES_create_point(p));
}
// Only the normal is set. Mirroring at this plane turns x into -x and leaves y and z alone.
tag_t plane_x0() {
    auto* plane = OM::create<PLANE>(CONTEXT_ask_work_part());
    plane->SetDirection({1, 0, 0});
    return plane->ask_tag();
}
// Plane and source have to be set before AppendPoints, which makes the image from them. Committing
// is left to the caller.
void mirror(JointmarkBuilder& b, tag_t source, tag_t plane) {
    b.SetConstructionMethod(MarkMethod::mirror);
    b.SetPlane(plane);
    b.GetSelectMirrorObject()->Add(source);
    b.AppendPoints(false, 0);
}

// Each case prepares a fresh builder that must fail at Commit with its own code. After Destroy the
// part must hold exactly what it held before, so whatever the cases need is created before the
// count is taken.
TEST(MarkBuilder, RefusesWhatCannotBeMadeAndLeavesNothingBehind) {
    const Lap lap;
    const tag_t aside = lap.add("aside", panel_solid(200, 0), "A").top, plane = plane_x0();
    // The direction leans only 0.1 in 1 from z, about 6 degrees, and one case below expects that
    // no y direction can be had from it.
    const tag_t point = ES_create_point({100, 10, 4}), up = DIRR_create_doubles(lap.part, {}, {0.1, 0, 1});
    const Features old = lap.row(2);
    PointMarkBuilder& first = lap.open();
    mirror(first, old[1]->ask_tag(), plane);
    const tag_t image = Lap::finish(first)[1]->ask_tag();
    Preferences few = AskPreferencesOf(lap.part);
    // Two marks and an image exist by now. Three more still fit under 8, but six more would make
    // nine.
    few[Preference::id_num_upper_range] = 8;
    StorePreferences(lap.part, few);

    using B = PointMarkBuilder&;
    // Lays a complete row and hands back its guide, so that a case can spoil one thing in
    // something otherwise valid.
    const auto row = [&](B b, int n) -> JointmarkGuideBuilder& {
        lap.sheet(b);
        JointmarkGuideBuilder& g = Lap::guide(b, n);
        b.AppendPoints(false, 0);
        return g;
    };
    // The attributes go to the second mark only, so one bad mark has to be enough to stop the
    // whole commit.
    const auto flagged = [&](B b, std::initializer_list<Attr::Attr> attributes) {
        row(b, 2);
        for (const Attr::Attr& a : attributes) Attr::SetUserAttribute(b.Locations()[1]->GetInitialPointCharx(), a);
    };
    const std::vector<std::pair<int, std::function<void(B)>>> cases{
        {Fault::no_overlap,
         [&](B b) {
             Lap::pick(b, {lap.upper.top, aside});
             EXPECT_EQ(b.UpdateReferenceSheet(true), Fault::no_overlap);
         }},
        {Fault::no_location,
         [&](B b) {
             // A guide alone makes no marks: AppendPoints is left out here.
             lap.sheet(b);
             Lap::guide(b, 3);
         }},
        {Fault::guide_section_empty, [&](B b) { row(b, 3).GetSection2()->Clear(); }},
        {Fault::no_spacing_of_marks,
         [&](B b) {
             auto& g = row(b, 3);
             g.SetSpacingOption(Join::Distance);
             EXP_edit_exp(*g.GetSpacing(), "0");
         }},
        {Fault::no_number_of_marks, [&](B b) { row(b, 3).SetNumberOfPoints(0); }},
        {Fault::no_tolerance,
         [&](B b) {
             row(b, 3);
             b.SetDistanceTolerance(1e-10);
         }},
        {Fault::no_y_direction,
         [&](B b) {
             // Called with no places and then given the point made earlier. Points created here
             // would outlast the builder and upset the comparison of contents.
             at_points(lap, b, {});
             b.GetSelectPointsObject()->Add(point);
             b.SetVector(up);
             b.AppendPoints(false, 0);
         }},
        {Fault::mirror_of_an_image, [&](B b) { mirror(b, image, plane); }},
        {Fault::source_missing, [&](B b) { mirror(b, point, plane); }},
        {Fault::identifiers_used_up, [&](B b) { row(b, 6); }},
        {Fault::several_controls,
         [&](B b) {
             flagged(b, {{"KPC", {}}, {"PROCESS_CTRL", {}}});
         }},
        {Fault::justification_without_kpc,
         [&](B b) {
             flagged(b, {{"KPC_JUSTIFICATION", "load"}});
         }},
        {Fault::cannot_be_mapped,
         [&](B b) {
             row(b, 2);
             b.Locations()[0]->GetMappingFeature()->Set(old[1]->ask_tag());
         }}, // it is mirrored
        {Fault::cannot_be_mapped, [&](B b) {
             // Both marks ask for the same feature, and one feature cannot become two marks.
             row(b, 2);
             for (auto* l : b.Locations()) l->GetMappingFeature()->Set(old[2]->ask_tag());
         }}};
    const auto before = contents(lap.part);
    for (const auto& [code, prepare] : cases) {
        PointMarkBuilder& b = lap.open();
        prepare(b);
        EXPECT_EQ(code_of([&] { b.Commit(); }), code);
        b.Destroy();
        EXPECT_EQ(contents(lap.part), before) << code;
    }
    // The marks were made by the other kind of builder, and a sheet is no mark at all. Both are
    // refused on opening, before any commit.
    EXPECT_EQ(code_of([&] { lap.open<JointmarkBuilder>(old[0]); }), Fault::wrong_parameters);
    EXPECT_EQ(code_of([&] { lap.open(master(*old[0]).GetSheetFrec()); }), Fault::wrong_parameters);
}

// The same edit is run twice, first dropped and then committed. Dropping it must bring back
// positions, contents and what is shown. Committing it must change the existing features and not
// make new ones.
TEST(MarkBuilder, ChangesNothingUntilAnEditIsCommitted) {
    const Lap lap;
    const tag_t third = lap.add("third", panel_solid(-64, -2), "T").top;
    const Features row = lap.row(4);
    const auto before = contents(lap.part);
    const auto add_third = [&]() -> JointmarkBuilder& {
        PointMarkBuilder& b = lap.open(row[0]);
        b.HideSymbolPointDisplayDuringEdit(true, true);
        // The edit hides the marks and shows the sheet, so the Destroy below has both to undo.
        EXPECT_FALSE(is_shown(element(*row[1]).GetPoint()));
        b.MoveReferenceSheet();
        EXPECT_TRUE(is_shown(FREC_ask_body_eid(*b.GetSheetFrec())));
        Lap::pick(b, {0, third}); // an empty one between counts for nothing
        EXPECT_EQ(b.UpdateReferenceSheet(true), 0);
        // The guide is 480 long, so the last mark goes from 480 - 15 = 465 to 480 - 165 = 315.
        EXP_edit_exp(*b.Guides()[0]->GetEndDistance()->GetExpression(), "165");
        b.AppendPoints(false, 0);
        return b;
    };
    add_third().Destroy();
    EXPECT_EQ(contents(lap.part), before);
    expect_mark_at(*row[4], {465, 10, 4});
    EXPECT_TRUE(is_shown(element(*row[1]).GetPoint()));
    EXPECT_FALSE(is_shown(FREC_ask_body_eid(*master(*row[0]).GetSheetFrec())));

    // Only the order may differ: the committed features must be the very ones of the row.
    EXPECT_TRUE(std::ranges::is_permutation(Lap::finish(add_third()), row));
    expect_mark_at(*row[4], {315, 8, 4});
    EXPECT_EQ(AskConnectedPartTitles(row[4]->ask_tag()), (std::vector<std::string>{"U", "L", "T"}));
    // The sheet has been changed in place. A second one would mean that the old sheet was left
    // behind.
    EXPECT_EQ(features_of<SheetNewParms>(lap.part).size(), 1u);

    // The first feature of a row is its master. Deleting it has to take the marks with it, along
    // with their points, curves, expressions, sections and collectors.
    UPDATE_log_object_to_delete(row[0]->ask_tag());
    UPDATE_do_update();
    EXPECT_TRUE(FREC_ask_all_frecs_of_part(lap.part).empty());
    for (const char* made :
         {"KYR::POINT", "KYR::CSYS", "KYR::CURVE", "KYR::EXP_expression", "KYR::SC_section", "KYR::SC_collector"})
        EXPECT_EQ(contents(lap.part)[made], 0) << made;
}

// Breaking up a row keeps the mark features and drops the master. A single mark then stays put
// when a panel moves, until it is edited itself.
TEST(MarkBuilder, MakesSingleFeaturesOfARowAndEditsOneOfThem) {
    const Lap lap;
    const Features row = lap.row(3);
    PointMarkBuilder& all = lap.open(row[0]);
    all.SetCreateSingleFeatures(true);
    const Features singles = Lap::finish(all);
    EXPECT_EQ(FREC_ask_all_frecs_of_part(lap.part), singles);
    EXPECT_EQ(singles, Features(row.begin() + 1, row.end()));

    // Moving one of the two panels by 6 shifts the middle of their overlap by half of that, so y
    // goes from 10 to 13 once a mark is updated.
    OCC_move_component(lap.upper.component, get_translation_matrix(0, 6, 0));
    UPDATE_do_update();
    PointMarkBuilder& one = lap.open(singles[1]);
    EXPECT_EQ(one.validate_nothrow(), 0); // a commit finds the sheet that it lacks; here none is left behind
    EXPECT_FALSE(one.IsReferenceSheetAvailable());
    // Finds the panels again and builds the sheet, without which the mark has nothing to be placed
    // on. It must come before UpdateFeatures.
    ASSERT_EQ(one.CreateReferenceData(), 0);
    EXPECT_TRUE(one.IsUpdateAllowable());
    EXPECT_EQ(one.AskConnectedFaces(), (Panels{{lap.upper.top}, {lap.lower.top}}));
    one.UpdateFeatures();
    Lap::finish(one);
    expect_mark_at(*singles[1], {240, 13, 4});
    // The other single mark was not edited and stays at 10, although the panel under it has moved
    // as well.
    expect_mark_at(*singles[0], {15, 10, 4});
    EXPECT_FALSE(element(*singles[1]).GetChecksumInfo()->GetAlertFlag());
    EXPECT_EQ(FREC_ask_all_frecs_of_part(lap.part), singles);
}

// The marks start at x = 15, 165, 315 and 465. The second is moved to 120 and the third deleted,
// and laying the row again must respect both. Locations count from 0 but row[0] is the master, so
// location 1 is row[2] and location 2 is row[3].
TEST(MarkBuilder, KeepsMovedAndDeletedMarksWhenTheSameRowIsLaidAgain) {
    const Lap lap;
    const Features row = lap.row(4);
    PointMarkBuilder& b = lap.open(row[0]);
    b.Locations()[1]->SetPoint(ES_create_point({120, 10, 4}));
    b.GetPointList()->Erase(b.Locations()[2]->ask_tag());
    // Turned off so that the remaining marks are not spread evenly again, which would undo the
    // move.
    b.Guides()[0]->SetRespacePoints(false);
    Lap::finish(b);

    PointMarkBuilder& again = lap.open(row[0]);
    EXP_edit_exp(*again.Guides()[0]->GetStartDistance()->GetExpression(), "30");
    again.AppendPoints(false, 0);
    // row[3] does not come back, and the start distance of 30 moves only the first mark.
    EXPECT_EQ(Lap::finish(again), (Features{row[0], row[1], row[2], row[4]}));
    expect_mark_at(*row[1], {30, 10, 4});
    expect_mark_at(*row[2], {120, 10, 4});
}

// Points taken as they are have no master, so the features made are just the two marks. Each gets
// the normal of the panel it lies on, and the flip turns only the first one round.
TEST(MarkBuilder, TakesExistingPointsWithTheNormalOfTheirPanel) {
    const Lap lap;
    const tag_t point = ES_create_point({100, 80, 3}), tilted = ES_create_csys({}, MTX3_init_z({0, 1, 1}));
    PointMarkBuilder& b = lap.open();
    b.SetConstructionMethod(MarkMethod::existing_points);
    b.GetSelectPointsObject()->Set(std::array{point, ES_create_point({50, -30, 2})});
    b.SetConnectPartType(ConnectPartType::ignore_filtering);
    b.SetShowThruState(true);
    b.AppendPoints(false, 0);
    const auto locations = b.Locations();
    // These settings go to single locations, and the checks below tell them apart: only the second
    // mark is without an identifier.
    locations[1]->SetAutoId(false);
    locations[1]->SetItemSelected(true);
    locations[0]->SetFlipDirection(true);
    // Emptied just before the commit, so that the list read later holds only what this commit has
    // made.
    ModuleRoot::EmptyWorkingFeatures();
    const Features made = Lap::finish(b);
    ASSERT_EQ(made.size(), 2u);
    EXPECT_NEAR(frame(*made[0]).z.y, -1, 1e-9);
    EXPECT_NEAR(frame(*made[1]).z.z, -1, 1e-9);
    EXPECT_EQ(AskConnectedPartTitles(made[1]->ask_tag()).at(0), "L");
    EXPECT_FALSE(HasId(made[1]->ask_tag()));
    EXPECT_TRUE(DSS_ATTR_ask_show_through(element(*made[0]).GetPoint()));
    EXPECT_EQ(ModuleRoot::AskWorkingFeatures().at(1).status, ModuleRoot::Status::newly_created);

    PointMarkBuilder& edit = lap.open(made[0]);
    edit.SetOrientationMethod(MarkOrientation::coordinate_system);
    edit.SetFixedCsys(tilted);
    edit.SetConnectPartType(ConnectPartType::ignore_filtering);
    // Choosing a coordinate system does not change a location that is already there. This call
    // takes it over.
    edit.Locations()[0]->UpdateCsysValuesFromCurrentCsys();
    Lap::finish(edit);
    // The z direction (0, 1, 1) brought to length 1 has a z part of the square root of 0.5.
    EXPECT_NEAR(frame(*made[0]).z.z, std::sqrt(0.5), 1e-9);
    EXPECT_EQ(element(*made[0]).GetConnectOnlyOnePart(), ConnectPartType::ignore_filtering);
}

// An image that is not associative must outlive its source, with its place, its angle and its
// connected parts. The symbol drawn for it comes from a small part file made here.
TEST(MarkBuilder, ImagesThatFollowNothingStayAndDoNotTurnFurther) {
    const Lap lap;
    const tag_t symbol = PART_create(lap.folder / "dash.prt", 0);
    ES_create_line_in_part(symbol, {}, {5, 0, 0});
    Attr::SetUserAttribute(symbol, "CustomSymbol", "DASH");
    const SiteDefault site("Weld_JointmarkCustomSymbolDirectory", lap.folder / "");
    JointmarkBuilder& b = lap.open<JointmarkBuilder>();
    at_points(lap, b, {{100, 10, 4}});
    b.SetVector(DIRR_create_doubles(lap.part, {}, {0, 1, 0}));
    b.AppendPoints(false,
                   b.CreateSymbolCurve(std::filesystem::path(WELD_ask_joint_mark_symbol_dir()) / "dash.prt", "DASH"));
    // Turned by 30 degrees, the x axis gets a y part of sin 30 = 0.5, which the checks below look
    // for.
    EXP_edit_exp(*b.Locations()[0]->GetAngle(), "30");
    const Features source = Lap::finish(b);

    JointmarkBuilder& moved = lap.open<JointmarkBuilder>();
    moved.SetConstructionMethod(MarkMethod::translate);
    moved.SetAssociativity(false);
    moved.SetCreateSingleFeatures(true);
    moved.GetSelectTranslateObject()->Add(element(*source[1]).GetSymbol());
    EXPECT_EQ(moved.GetSymbolNameForMirror(source[1]->ask_tag()), "DASH");
    // A symbol file that is not there gives 0 and no error.
    EXPECT_EQ(moved.CreateSymbolCurve(lap.folder / "none.prt", "NONE"), 0u);
    moved.AppendPoints(false, 0);
    EXP_edit_exp(*moved.GetTranslateX(), "50");
    // Updated twice on purpose: if the angle were added at each update, the second would turn the
    // image to 60 degrees and give 0.866.
    for (int i = 0; i < 2; ++i) moved.UpdateFeatures();
    EXPECT_NEAR(moved.Locations()[0]->Axes().x.y, 0.5, 1e-9);
    FEATURE_RECORD& image = *Lap::finish(moved).at(0);

    UPDATE_log_object_to_delete(source[0]->ask_tag());
    UPDATE_do_update();
    // x is 100 + 50, still so after the source is deleted.
    expect_mark_at(image, {150, 10, 4});
    EXPECT_NEAR(frame(image).x.y, 0.5, 1e-9);
    EXPECT_TRUE(is_shown(element(image).GetSymbol()));
    EXPECT_EQ(AskConnectedPartTitles(image.ask_tag()), (std::vector<std::string>{"U", "L"}));
}

// The single marks have no master to hold their guide, so after the panel has moved the builder
// must work out faces, guide and ends from the marks alone. Picked by its place, the edge is now 4
// further on, and the builder has to report that it guessed.
TEST(MarkBuilder, FindsAnEdgeThatHasMovedAndSaysSo) {
    const Lap lap;
    PointMarkBuilder& b = lap.open();
    b.SetCreateSingleFeatures(true);
    lap.sheet(b);
    JointmarkGuideBuilder& g = Lap::guide(b, 3);
    g.SetLocationOption(GuideLocation::offset_from_edge);
    Lap::pick_edge(b, g.GetSection3(), {240, 20, 4});
    EXP_edit_exp(*g.GetOffsetDistance(), "5");
    // The offset runs back into the sheet, so the marks lie at y = 20 - 5 = 15.
    EXPECT_NEAR(g.GetOffsetDirection().direction.y, -1, 1e-9);
    g.CreateGuideCurves();
    b.AppendPoints(false, 0);
    const Features old = Lap::finish(b);
    OCC_move_component(lap.lower.component, get_translation_matrix(0, 4, 0));
    UPDATE_do_update();

    PointMarkBuilder& anew = lap.open();
    anew.GetGuideCurvesList()->Add(anew.NewGuide()->ask_tag());
    // The old features only offer their data here. They become the new marks at
    // MapFeaturesToPoints.
    for (const FEATURE_RECORD* f : old) anew.GetReuseFeatures()->Add(f->ask_tag());
    EXPECT_EQ(anew.AskReuseMainDefaults().value().method, MarkMethod::guide_curve);
    EXPECT_EQ(anew.GetReuseFeatureWeldType(), PointType::ResistanceSpot);
    EXPECT_EQ(anew.CheckMappingFeatures(), 0);
    // The first call takes over the face sets, and the second finds nothing left to take.
    EXPECT_TRUE(anew.FromReuseFeatures().face_sets);
    EXPECT_FALSE(anew.FromReuseFeatures().face_sets);
    ASSERT_EQ(anew.CreateReferenceData(), 0);
    EXPECT_EQ(anew.GetStatusCodes(), (std::vector<std::pair<std::string, int>>{{"", Fault::guide_edge_guessed}}));
    // Spoilt on purpose. RediscoverGuideEnds has to read the distance back from the old marks,
    // otherwise the last mark would not come to lie 15 from the end.
    EXP_edit_exp(*anew.Guides()[0]->GetEndDistance()->GetExpression(), "0");
    EXPECT_EQ(anew.Guides()[0]->RediscoverGuideEnds(), 0);
    anew.AppendPoints(false, 0);
    // Needs the new points, so it comes after AppendPoints. It gives each point an old feature,
    // which is why the commit returns the old marks behind a new master.
    anew.MapFeaturesToPoints();
    const Features row = Lap::finish(anew);
    EXPECT_EQ(Features(row.begin() + 1, row.end()), old);
    // The edge now lies at 20 + 4 = 24, and 5 back from it is 19.
    expect_mark_at(*old[2], {15, 19, 4});
    OCC_move_component(lap.lower.component, {}); // now they have a master, and follow
    UPDATE_do_update();
    expect_mark_at(*old[2], {15, 15, 4});
}

// Opening a mark and not the master edits that mark alone. Out of the row it stops following the
// panels and the master forgets it, back with a master it follows again.
TEST(MarkBuilder, TakesOneMarkOutOfItsRowAndGivesItAMasterAgain) {
    const Lap lap;
    const Features row = lap.row(3);
    PointMarkBuilder& out = lap.open(row[2]);
    out.SetCreateSingleFeatures(true);
    Lap::finish(out);
    OCC_move_component(lap.upper.component, get_translation_matrix(0, 6, 0));
    UPDATE_do_update();
    expect_mark_at(*row[1], {15, 13, 4});
    expect_mark_at(*row[2], {240, 10, 4});
    EXPECT_EQ(master(*row[0]).GetTimeStampSubstructure(), (std::vector{row[1], row[3]}));
    // Both lists of the master have to lose the mark, the features as well as the points shown for
    // them.
    EXPECT_EQ(master(*row[0]).AskProxyObjects(), (tag_list{element(*row[1]).GetPoint(), element(*row[3]).GetPoint()}));

    PointMarkBuilder& in = lap.open(row[2]);
    in.SetCreateSingleFeatures(false);
    in.SetAssociativity(true);
    EXPECT_EQ(in.CreateReferenceData(), 0);
    in.UpdateFeatures();
    const Features again = Lap::finish(in);
    // The new master is made after the mark but must come before it in the order of features,
    // because the mark is built from it.
    EXPECT_LT(again.at(0)->time_stamp(), row[2]->time_stamp());
    OCC_move_component(lap.upper.component, get_translation_matrix(0, 2, 0));
    UPDATE_do_update();
    // The move sets the place of the component and does not add to the last one: 2 and not 6 + 2,
    // so y is 10 + 1.
    expect_mark_at(*row[2], {240, 11, 4});

    SUP_suppress_feature_list({&row[1], 1}, true);
    OCC_remove_component(lap.lower.component);
    UPDATE_do_update();
    EXPECT_TRUE(std::ranges::count(diagnostics(*row[1]), Fault::connected_parts_missing)); // suppressed as it is
}

// A guide may run along a curve that belongs to the user. Marks are placed below the curve on the
// sheet, follow it when it moves, and the curve itself survives changes to the guides.
TEST(MarkBuilder, FollowsAnExistingCurveAndChangesItsGuides) {
    const Lap lap;
    const tag_t line = ES_create_line_in_part(lap.part, {100, 5, 30}, {300, 5, 30});
    const Features row = lap.row(2);
    PointMarkBuilder& b = lap.open(row[0]);
    JointmarkGuideBuilder& g = Lap::guide(b, 2);
    g.SetLocationOption(GuideLocation::existing_curve);
    g.GetSection4()->AddRule(SC_curve_rule({&line, 1}));
    g.CreateGuideCurves();
    EXPECT_EQ(b.UpdateReferenceSheet(true), 0); // the user's curve stays
    b.AppendPoints(false, 0);
    const Features both = Lap::finish(b);
    ASSERT_EQ(both.size(), 5u);
    // The line ends at x = 300 and the last mark sits 15 before that. Its height of 30 is dropped,
    // as the mark lies on the sheet at 4.
    expect_mark_at(*both[4], {285, 5, 4});

    PointMarkBuilder& less = lap.open(row[0]);
    less.GetGuideCurvesList()->Erase(less.Guides()[0]->ask_tag());
    // The points are cleared and laid again for the one guide that is left. Its marks must keep
    // their features, while those of the erased guide go.
    less.GetPointList()->Clear();
    less.AppendPoints(false, 0);
    EXPECT_EQ(Lap::finish(less), (Features{row[0], both[3], both[4]}));
    EXPECT_EQ(census(lap.part)["KYR::CURVE"], 2);
    EXPECT_EQ(census(lap.part)["KYR::SC_section"], 1);
    OPTCRV_transform_curve_tag_ky(get_translation_matrix(0, 7, 0), line);
    // Transforming the curve alone tells nobody. Logging it makes the update rebuild what depends
    // on it, and y becomes 5 + 7 = 12.
    UPDATE_log_object_to_update(line);
    UPDATE_do_update();
    expect_mark_at(*both[4], {285, 12, 4});
}

// Turning a characteristic on changes the marker of the point, and turning it off must bring the
// usual one back. Only one mark is edited, so its neighbour shows that the row is not affected.
TEST(MarkBuilder, GivesCharacteristicsAndTheirMarker) {
    const SiteDefault site("Weld_PointLocatorCustom0_Characteristics", "NONE:Key:KPC::POINT_x_marker:77");
    const Lap lap;
    const auto set_kpc = [](JointmarkBuilder& b, bool on) {
        const tag_t selection = b.GetCharacteristics()->GetSelectionList()->AskObjects().at(0);
        OM::find_as<WeldJA::CharacteristicsSelectionBuilder>(selection)->Entries().at(0)->ChangeActive(on);
    };
    const auto marker = [](const FEATURE_RECORD* f) { return OM::find_as<POINT>(element(*f).GetPoint())->GetMarker(); };
    const Features row = lap.row(2);
    const int usual = marker(row[1]);
    EXPECT_EQ(usual, MarkerOfName("POINT_2t_res_spot_weld_marker"));
    EXPECT_EQ(ES_ask_entity_color(FREC_ask_body_eid(*row[1])), 36);
    // Order matters: the second round starts from the mark that the first has changed.
    for (const bool on : {true, false}) {
        PointMarkBuilder& b = lap.open(row[2]);
        set_kpc(b, on);
        Lap::finish(b);
        EXPECT_EQ(Attr::HasUserAttribute(row[2]->ask_tag(), "KPC"), on);
        EXPECT_EQ(marker(row[2]), on ? MarkerOfName("POINT_x_marker") : usual);
        EXPECT_FALSE(Attr::HasUserAttribute(row[1]->ask_tag(), "KPC"));
    }
}

// The marks are made in a component that sits 100 higher than the assembly, from panels that
// belong to the assembly. Then one of them is picked through that component and mirrored one level
// up.
TEST(MarkBuilder, WorksInAComponentAndMirrorsTheMarksOfOne) {
    const Lap lap;
    const tag_t welds = PART_create(lap.folder / "welds.prt", 0);
    const tag_t model = OCC_create_reference_set(welds, "MODEL", {});
    const tag_t component =
        OCC_add_component(lap.part, lap.folder / "welds.prt", get_translation_matrix(0, 0, 100), "welds");
    OCC_use_reference_set(component, model);
    CONTEXT_set_work_part_quiet(welds);
    // Made through the factory, because the builder has to belong to the component's part and not
    // to the assembly.
    PointMarkBuilder& b = *WeldJA::PointMarkBuilderFactory::Create(&PART_ask(welds), nullptr);
    JAM::initialise(b.ask_tag(), false);
    lap.sheet(b);
    const tag_t sheet = FREC_ask_body_eid(*b.GetSheetFrec());
    EXPECT_TRUE(OCC_ref_set_member(model, sheet)); // else the user could not pick its edges
    Lap::guide(b, 2);
    b.AppendPoints(false, 0);
    const Features row = Lap::finish(b);
    // The sheet is in the reference set only while the builder needs it and is taken out again by
    // the commit.
    EXPECT_FALSE(OCC_ref_set_member(model, sheet));
    // Coordinates are those of the component: 4 in the assembly is 4 - 100 there.
    EXPECT_NEAR(place(*row[1]).z, -96, 1e-9);

    CONTEXT_set_work_part_quiet(lap.part);
    OCC_use_reference_set(component, 0);
    const Point3 own = place(*row[1]);
    PointMarkBuilder& above = lap.open();
    // The source is the occurrence of the point in the assembly, since the point itself lives in
    // another part.
    mirror(above, OCC_ask_occs_of_entity_in_part(element(*row[1]).GetPoint(), lap.part).at(0), plane_x0());
    const FEATURE_RECORD& image = *Lap::finish(above).at(1);
    EXPECT_TRUE(JointmarkElementParms::IsJointmarkElementMirrorType(&image));
    expect_mark_at(image, {-own.x, 10, 4});
    OCC_move_component(lap.upper.component, get_translation_matrix(0, 6, 0));
    UPDATE_do_update();
    // The change goes through two steps: the panel moves the mark in the component, and the mark
    // moves its image.
    expect_mark_at(image, {-own.x, 13, 4});
}

TEST(MarkBuilder, AnswersADialog) {
    const Lap lap;
    const Features row = lap.row(5);
    PointMarkBuilder& b = lap.open(row[0]);
    JointmarkGuideBuilder &own = *b.Guides()[0], &other = *b.NewGuide();
    // Five marks leave four gaps between 15 and 465, so 450 / 4 = 112.5.
    EXPECT_EQ(own.AskNumberPointsAndSpacing().spacing, 112.5);
    EXPECT_EQ(DSS_TEMP_ask_items().size(), 3u);
    // The guide that is being edited does not count as another one, so asking with itself gives
    // false.
    EXPECT_TRUE(b.IsEntityInOtherGuide(own.GetGuideCurves()[0], &other));
    EXPECT_FALSE(b.IsEntityInOtherGuide(own.GetGuideCurves()[0], &own));
    EXPECT_TRUE(b.IsEntityOnReferenceSheet(b.GetSheetEdges()[0]));
    EXPECT_FALSE(b.IsEntityOnReferenceSheet(lap.upper.top));
    // 120 of 480 is a quarter of the way. A point 5 beside the curve is not on it and has no
    // fraction.
    EXPECT_NEAR(b.GetGuideCurveFromJointmarkFeature(row[0], {120, 10, 4}).fraction.value(), 0.25, 1e-9);
    EXPECT_FALSE(b.GetGuideCurveFromJointmarkFeature(row[0], {120, 15, 4}).fraction);
    const tag_t offset = b.CreateTemporaryGuideCurve(GuideLocation::offset_from_edge, own.GetSection1(), nullptr, 3);
    EXPECT_TRUE(is_at(OCF_section_curve_close_to_pt(*OM::find_as<SC_section>(offset), {50, 0, 4}), {50, 3, 4}));
    EXPECT_EQ(b.GetFacesToExclude().size(), 4u); // the links and their sources
    EXPECT_EQ(b.FaceSets()[1]->GetProtoPartOfSelectedFaces(), lap.lower.part);
    EXPECT_EQ(b.GetCustomNames().at(static_cast<std::size_t>(b.GetDefaultIndex(PointType::Clinch))), "Clinch");
    EXPECT_TRUE(JointmarkElementParms::IsJointmarkElement(Utils::AskJointmarkElementFrec(row[1])));
    b.HighlightSheet(true);
    EXPECT_EQ(DSS_HILT_ask_highlighted().size(), 1u);

    // Commit would refuse a guide with no marks. With validation bypassed it goes through, and the
    // highlight and temporary items must still be cleared.
    own.SetNumberOfPoints(0);
    b.SetBypassValidate(true);
    Lap::finish(b);
    EXPECT_TRUE(DSS_HILT_ask_highlighted().empty() && DSS_TEMP_ask_items().empty());
}

// The answer has one entry for each point of the second list: the index of its partner in the
// first list, or -1 if none is left for it.
TEST(MarkMatching, PairsTheNearestAndSeesARowThatHasMoved) {
    const auto row = [](std::initializer_list<double> xs) {
        std::vector<Point3> out;
        for (const double x : xs) out.push_back({x, 0, 0});
        return out;
    };
    const MatchTolerances tol{1, 18.75};
    using Indices = std::vector<int>;
    // All are off by the same 45, so they pair in order. Taken singly, 50 would have gone to 45,
    // its nearest.
    EXPECT_EQ(MapFeaturesToIndices(row({45, 95, 145}), row({0, 50, 100}), tol), (Indices{0, 1, 2}));
    EXPECT_EQ(MapFeaturesToIndices(row({0, 100}), row({2, 50, 99}), tol), (Indices{0, -1, 1}));
    // 0 is equally near to both points and can serve only one. The other takes 300, at a distance
    // of 290, before -300, at 310.
    EXPECT_EQ(MapFeaturesToIndices(row({-300, 0, 300}), row({-10, 10}), tol), (Indices{1, 2}));
    EXPECT_EQ(MapFeaturesToIndices({}, row({0}), tol), Indices{-1});
}
} // namespace
