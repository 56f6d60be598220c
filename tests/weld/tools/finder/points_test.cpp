// Spot welds whose sheets were replaced: what the tree shows of them, and where its commit puts them.
#include "command.h"
#include "host/feature/links.h"
#include "host/feature/smart.h"
#include "host/om/undo.h"
#include "host/system/library.h"
#include "tests/weld/kinds/mark/marks.h"
#include "weld/base/exits/dialog_library.h"
#include "weld/tools/finder/faults.h"
#include <gtest/gtest.h>

using namespace KYR;
using namespace finder;
using Features = std::vector<FEATURE_RECORD*>;
using Texts = std::vector<std::string>;

namespace {
// Stacks two sheets, welds them, replaces sheets, and lets a finder command bring the welds to the
// new ones. A test removes a sheet, which breaks the links of the welds on it, adds others at
// chosen places, marks nodes in the tree and commits. Afterwards it asks the points for their part
// titles, set, links, axes and place. These helpers take an index into points, which a test or
// derived fixture has to fill first.
class Sheets : public testing::Test { // S1 above S2
  protected:
    spots::Stack stack{2, spots::assembly};
    Features points;

    // The index is 0 for S1 and 1 for S2. The update is what lets the welds notice that their
    // sheet has gone.
    void remove(int sheet) {
        OCC_remove_component(stack.sheets[sheet].component);
        UPDATE_do_update();
    }
    // A sheet from x to x + 100 and 2 thick, with its top through the point. Answers that face.
    tag_t add(const std::string& number, const Matrix4& place) {
        const auto file = stack.folder / (std::to_string(++m_files) + ".prt");
        const tag_t own = PART_create(file, 0), body = BREF::create(own, spots::sheet_solid({})).ask_tag();
        CM_create_brep_frecs(own);
        // The number is written under the title that welds look up, so that a new sheet can be
        // recognised as the successor of an old one.
        Attr::SetUserAttribute(own, Weld::AskPartNumberTitle(Weld::Family::weld), number);
        OCC_add_component(stack.part, file, place, number);
        // The point lies in the middle of the top. The answer is the face's occurrence in the
        // assembly, from which callers can get back to the component.
        return OCC_ask_occs_of_entity_in_part(spots::face_near(body, {50, 30, 0}), stack.part).at(0);
    }
    tag_t add(const std::string& number, double x, double z) { return add(number, get_translation_matrix(x, 0, z)); }

    tag_t tag(int i) const { return points[i]->ask_tag(); }
    Texts titles(int i) const { return Weld::AskConnectedPartTitles(tag(i)); }
    // Asked anew each time, because a commit may move a point into another set.
    FEATURE_RECORD* set_of(int i) const { return Weld::SetOf(*points[i]); }
    bool retained(int i) const { return WELDPT_are_links_broken(WELDPT_get_weldpt_parms(points[i])); }
    Matrix3 axes(int i) const { return ES_ask_matrix_values_of_entity(WELDPT_ask_frec_csys(points[i])); }
    Point3 place(int i) const { return ES_ask_coordinates_of_point(WELDPT_get_point_from_feature(tag(i))); }
    // The features of the part in their order: link, point, set, or something else.
    std::string order() const {
        std::string text;
        // The text shows both what exists and in which order it is built. Two links, three points
        // and their set read llpppS.
        for (const FEATURE_RECORD* f : FREC_ask_all_frecs_of_part(stack.part))
            text += parms_of<EXTRACT_face_parms>(f) ? 'l'
                    : WELDPT_is_weldpt_type(f)      ? 'p'
                    : parms_of<WeldFsetParms>(f)    ? 'S'
                                                    : '?';
        return text;
    }

  private:
    int m_files = 0;
};
class Spots : public Sheets { // three in a row
  protected:
    FEATURE_RECORD* const set = &stack.weld({{20, 30}, {40, 30}, {80, 30}});
    // Kept as a tag, because the set itself may be gone after a commit while its tag can still be
    // looked up.
    const tag_t old_set = set->ask_tag();
    Spots() { points = WELDPT_get_all_WeldPtParms(set).points; }
};
} // namespace

TEST_F(Spots, GoToTheSheetsThatReplacedTheirOwnAndFollowThem) {
    set->SetUserName("Door");
    remove(0);
    remove(1);
    // The new sheets reach from -5 to 95 and from -10 to 90, so all three spots, at 20, 40 and 80,
    // still lie on both.
    const tag_t top = add("S1", -5, 0);
    add("S2", -10, -2);
    ASSERT_TRUE(retained(0));
    Command c({set});
    // No status, code or message is expected on any line, since both sheets carry the numbers that
    // the spots name.
    std::string expected = FREC_ask_proper_name(*set) + " \"Door\"\n  Connected Face Set 1\n  Connected Face Set 2\n";
    for (const FEATURE_RECORD* p : points)
        expected += "  Point \"" + p->GetUserName() + "\"\n    Connected Face Set 1\n    Connected Face Set 2\n";
    EXPECT_EQ(c.shown(), expected);
    ASSERT_EQ(c.save_all(), 0) << c.error;

    EXPECT_EQ(order(), "llpppS") << "each sheet is linked once, and the old links are gone";
    EXPECT_EQ(set_of(0)->GetUserName(), "Door");
    // Two links and three points.
    EXPECT_EQ(FSET_ask_group_members(*set_of(0)).size(), 5u);
    // The part ends at its last feature and is not left rolled back.
    EXPECT_EQ(CM_part_get_current_feature(stack.part), set_of(0));
    for (const int i : {0, 1, 2}) EXPECT_FALSE(retained(i));
    EXPECT_LT(distance(place(2), {80, 30, 0}), 1e-6);
    // The sheet moves from -5 to 0, and the spot at 80 goes with it to 85. It is tied to the sheet
    // again, not merely placed on it.
    OCC_move_component(OCC_ask_instance(OCC_ask_part_occurrence(top)), get_translation_matrix(0, 0, 0));
    EXPECT_EQ(UPDATE_do_update().code, 0);
    EXPECT_LT(distance(place(2), {85, 30, 0}), 1e-6);
}

TEST_F(Spots, AreRegroupedByThePartsThatTheyJoinNow) {
    auto& parms = *OM::create<FSET_parms>(stack.part);
    FEATURE_RECORD& group = CM_create_frec(parms);
    // A group made by the user that holds only the first point, to see what a regrouping does to
    // it.
    FSET_populate_feature(group, std::array{points[0]}, false, "Mine");
    remove(1);
    // Front ends at 60 and so lies under the spots at 20 and 40. Rear begins there and takes the
    // one at 80.
    add("Front", -40, -2);
    add("Rear", 60, -2);
    {
        const Command by_sets({set});
        EXPECT_EQ(by_sets.node(set).GetChildren()[1]->GetErrorCode(), Fault::face_of_other_component)
            << "one set cannot have both";
        EXPECT_EQ(by_sets.node(set).GetWeldStatusOfNode(), NodeStatus::failed);
    }
    Command c({set}, false);
    // Listed by points, the sheet is accepted in spite of its other number, and the message names
    // both.
    EXPECT_EQ(c.node(points[2]).GetChildren()[1]->GetErrorMessage(), "Expected:S2 Found:Rear");
    const auto mark = UNDO_KY_set_mark();
    ASSERT_EQ(c.save_all(), 0) << c.error;
    EXPECT_EQ((std::vector{titles(0), titles(1), titles(2)}),
              (std::vector<Texts>{{"S1", "Front"}, {"S1", "Front"}, {"S1", "Rear"}}));
    EXPECT_EQ(WELDPT_get_all_WeldPtParms(set_of(0)).points, (Features{points[0], points[1]}));
    EXPECT_EQ(WELDPT_get_all_WeldPtParms(set_of(2)).points, Features{points[2]});
    EXPECT_FALSE(OM::find(old_set));
    // The set is split in two, each with its own links before its points. The user's group, shown
    // as a question mark, stays last.
    EXPECT_EQ(order(), "llpSllppS?");
    // The group still holds its point and has gained the point's new set.
    EXPECT_EQ(FSET_ask_group_members(group), (Features{points[0], set_of(0)}));

    // A single undo takes back the whole commit, with features, order and titles.
    UNDO_KY_undo_to_mark(mark);
    EXPECT_EQ(order(), "llpppS?");
    EXPECT_EQ(titles(2), (Texts{"S1", "S2"}));
}

TEST_F(Spots, TakeTheSheetsAtThemWhereTheirOwnEndBesideThem) {
    for (const int sheet : {0, 1}) {
        const std::string own = "S" + std::to_string(sheet + 1);
        remove(sheet);
        // The sheet with the right number ends at 15, short of the spot at 20. The one with the
        // other number covers all three spots, so what lies at the spot counts for more than the
        // name.
        add(own, -85, -2 * sheet); // ends 5 before the first spot
        add(own + "b", 15, -2 * sheet);
    }
    Command c({set}, false);
    ASSERT_EQ(c.save_all(), 0) << c.error;
    for (const int i : {0, 1, 2}) EXPECT_EQ(titles(i), (Texts{"S1b", "S2b"}));
}

TEST_F(Spots, OneThatHasLostItsSheetIsReportedAndStaysAsItIs) {
    remove(1);
    // This sheet ends at 60 and leaves the third spot, at 80, with only one sheet.
    add("S2", -40, -2);
    Command c({set}, false);
    EXPECT_EQ(c.node(points[2]).GetWeldStatusOfNode(), NodeStatus::failed);
    EXPECT_EQ(c.node(points[2]).GetChildren()[1]->GetErrorCode(), Fault::no_connected_faces);
    ASSERT_EQ(c.save_all(), 0) << c.error;
    // The commit succeeds even so: two spots are linked anew, and the failed one is passed over.
    EXPECT_EQ((std::array{retained(0), retained(1), retained(2)}), (std::array{false, false, true}));
    // The spot left behind keeps the old set, while the others have moved to a new one.
    EXPECT_EQ(OM_ask_object_tag(set_of(2)), old_set);
    EXPECT_EQ(WELDPT_get_all_WeldPtParms(set).linked_faces.size(), 2u) << "it needs them, broken or not";

    // It may do without its second sheet, but not without its first.
    Command again({points[2]}, false);
    const tag_list faces = again->GetFaces(tag(2));
    // A side that is not required may be empty, which turns the failure into a warning.
    again->RequiredFaceNode(faces[1], false);
    EXPECT_EQ(again.node(points[2]).GetWeldStatusOfNode(), NodeStatus::warning);
    // Swapping the two sides puts the empty one first, and there the commit refuses it. The same
    // call once more restores the order.
    again->ReorderAfterFaceNode(tag(2), 0, 1);
    EXPECT_EQ(again.save_all(), Fault::side_without_faces);
    again->ReorderAfterFaceNode(tag(2), 0, 1);
    EXPECT_EQ(again.commit(), 0) << again.error;
    EXPECT_EQ(titles(2), Texts{"S1"});
    EXPECT_FALSE(retained(2)) << "it has all the sheets that it is meant to have now";
}

TEST_F(Spots, TheirAxesStandSquareOnTheNewSheetAndKeepTheirSide) {
    const Matrix3 down{{1, 0, 0}, {0, -1, 0}, {0, 0, -1}};
    // The middle spot looks down, to show that a new normal does not turn it over.
    ES_replace_matrix_of_entity(WELDPT_ask_frec_csys(points[1]), down);
    remove(0);
    // The squares of the two add up to 1, so they are sine and cosine of one angle. The shift in
    // the matrix keeps the line y = 30, z = 0 in place: for y = 30 it gives 30k + 30 - 30k = 30
    // and 30s - 30s = 0. The spots thus stay on the sheet while its normal becomes 0, -s, k.
    const double s = 0.28, k = 0.96; // turned about the row
    add("S1", {{1, 0, 0, 0, 0, k, -s, 30 - 30 * k, 0, s, k, -30 * s, 0, 0, 0, 1}});
    {
        Command c({points[2]}, false);
        // Without this update the spot gets its new sheet but keeps its old z axis.
        c->SetUpdateCoordinateSystem(false);
        c->SaveNode(tag(2));
        ASSERT_EQ(c.commit(), 0) << c.error;
        EXPECT_LT(length(axes(2).z - Vector3{0, 0, 1}), 1e-9);
    }
    Command c({points[0], points[1]}, false);
    ASSERT_EQ(c.save_all(), 0) << c.error;
    EXPECT_LT(length(axes(0).z - Vector3{0, -s, k}), 1e-9);
    // The z axis is the reverse of the sheet's normal, 0, s, -k, so the spot still looks to its
    // own side.
    EXPECT_LT(length(axes(1).z + Vector3{0, -s, k}), 1e-9);
    // The axes remain right-handed for the spot that looks down, too.
    EXPECT_LT(length(cross(axes(1).x, axes(1).y) - axes(1).z), 1e-9);
    // The attribute follows the new axes and holds the y part of z, which is s for this spot.
    EXPECT_EQ(std::stod(std::get<std::string>(Attr::GetUserAttribute(tag(1), "Weld_j_value")->value)), s);
}

TEST_F(Spots, ThoseOnTheSameSheetsKeepTheAxesThatSomebodyHasTurned) {
    const Vector3 along_y{0, 1, 0};
    for (const FEATURE_RECORD* p : points)
        ES_replace_matrix_of_entity(WELDPT_ask_frec_csys(p), {along_y, {-1, 0, 0}, {0, 0, 1}});
    // No sheet has changed here, so saving must not lay the axes out afresh in either list.
    for (const bool by_sets : {true, false}) {
        Command c({set}, by_sets);
        ASSERT_EQ(c.save_all(), 0) << c.error;
        for (const int i : {0, 1, 2}) EXPECT_LT(length(axes(i).x - along_y), 1e-9) << by_sets << i;
    }
    // S2 ends at -4, so this sheet lies 0.1 below it. Only the first spot is given to it.
    const tag_t other = add("Other", 0, -4.1);
    Command c({set}, false);
    c->GetReassignFace()->ReplaceRules({SC_face_rule({&other, 1})});
    // The faces are picked first, and this call then gives them to the node, here in place of the
    // second sheet.
    c->ReassignFaceNode(tag(0), c->GetFaces(tag(0))[1]);
    ASSERT_EQ(c.save_all(), 0) << c.error;
    EXPECT_EQ(titles(0), (Texts{"S1", "Other"}));
    // The two other spots are saved along with the first and keep their turned axes, although one
    // member of their set has changed.
    for (const int i : {1, 2}) EXPECT_LT(length(axes(i).x - along_y), 1e-9) << i;
}

TEST_F(Spots, MarksOfMembersAndTheirSetAgree) {
    Command c({set});
    const auto marks = [&] {
        std::string text;
        // The letters stand for the set, its first face set, and the first and second point, in
        // this order.
        for (const Node* n : {&c.node(set), c.node(set).GetChildren()[0], &c.node(points[0]), &c.node(points[1])})
            text += n->IsSaved() ? 's' : n->IsDeleted() ? 'd' : '-';
        return text;
    };
    c->SaveNode(tag(0));
    // Saving one member also marks the set and its faces, but not the other members.
    EXPECT_EQ(marks(), "sss-");
    c->DeleteNode(tag(0));
    // No member is saved any longer, so the set loses its mark. It is not marked as deleted while
    // other members are not.
    EXPECT_EQ(marks(), "--d-");
    // A set with both kinds of members shows up under both filters.
    EXPECT_TRUE(c.node(set).Display(FinderFilter::Deleted) && c.node(set).Display(FinderFilter::NotSaved));
    c->DeleteNode(old_set);
    EXPECT_EQ(marks(), "dddd");
    c->SaveNode(tag(1));
    // Saving one member brings the set back. The others stay marked for deletion.
    EXPECT_EQ(marks(), "ssds");
    // The tags are noted beforehand, because the commit deletes these two features.
    const tag_t first = tag(0), third = tag(2);
    ASSERT_EQ(c.commit(), 0) << c.error;
    EXPECT_FALSE(OM::find(first) || OM::find(third));
    EXPECT_EQ(order(), "llpS");
    EXPECT_EQ(OM_ask_object_tag(set_of(1)), old_set);
    EXPECT_FALSE(retained(1));
}

TEST_F(Spots, DeletingAllThatAreListedSparesTheRestOfTheirSet) {
    Command c({points[0]});
    c->DeleteNode(tag(0));
    // This speaks of the listed points only. The set has two more that are not in the tree, and
    // they survive with it.
    EXPECT_TRUE(c->IsAllPointDataDeleted());
    ASSERT_EQ(c.commit(), 0) << c.error;
    EXPECT_EQ(order(), "llppS");
}

TEST_F(Spots, MembersHaveTheirOwnWarningsUntilTheSetIsReassigned) {
    remove(1);
    const tag_t other = add("Other", 0, -2);
    Command c({set});
    const auto of_member = [&] { return c.node(points[1]).GetChildren()[1]; };
    auto& of_set = *c.node(set).ChildrenOf<CollectorNode>()[1];
    auto& alone = *c->GetPointListNodes()[1]->ChildrenOf<CollectorNode>()[1];
    // From here on, what is done to the second face set of the set also reaches that of the second
    // point.
    of_set.Associate(alone);
    EXPECT_EQ(of_member()->GetErrorCode(), Fault::other_part_named);
    EXPECT_EQ(of_member()->GetErrorMessage(), "Expected:S2 Found:Other");

    // Nothing has been picked yet, so reassigning takes the faces away, from the member as well.
    // The same call after a pick hands that face to both.
    c->ReassignFaceNode(old_set, of_set.GetCollector()->ask_tag());
    EXPECT_EQ(of_member()->GetErrorCode(), Fault::no_connected_faces);
    EXPECT_TRUE(alone.AskObjects().empty());
    c->GetReassignFace()->ReplaceRules({SC_face_rule({&other, 1})});
    c->ReassignFaceNode(old_set, of_set.GetCollector()->ask_tag());
    EXPECT_EQ(c.node(set).GetWeldStatusOfNode(), NodeStatus::passed);
    EXPECT_EQ(alone.AskObjects(), tag_list{other});
}

TEST_F(Spots, OneThatFollowsAnotherPointIsLeftToTheDialogsIfThereAreAny) {
    const tag_t parent = ES_create_point({60, 30, 0});
    spots::Record d = stack.record({60, 30});
    // The point of the weld is an extract that follows parent, so its place is not the weld's own.
    d.point = POINT_create_extract(stack.part, parent, 0);
    FEATURE_RECORD& follower = spots::Stack::make(d);
    stack.group({&follower});
    remove(1);
    add("S2", 0, -2);
    const auto save = [&] {
        EXPECT_EQ(Command({&follower}).save_all(), 0);
        // True if the commit has linked the weld again.
        return !WELDPT_are_links_broken(WELDPT_get_weldpt_parms(&follower));
    };
    {
        struct : Automotive::ISeamappAutomotiveUtils {
            void TakeFaceSets(const std::vector<tag_list>& faces, tag_t point, int) override {
                got = {faces.size(), point};
            }
            std::pair<std::size_t, tag_t> got;
        } dialogs;
        // Declared after dialogs, so the registration ends before the object it refers to. The
        // block ends both, and the last save finds no dialogs.
        const System::LibraryCallbackRegistrant published(static_cast<Automotive::ISeamappAutomotiveUtils*>(&dialogs),
                                                          {}, "libseamapp");
        EXPECT_FALSE(save());
        // The dialogs get both sets of faces and the parent point, not the extract. The links stay
        // broken, as the work is left to them.
        EXPECT_EQ(dialogs.got, std::pair(2ul, parent));
    }
    // With no dialogs registered, the commit does the work itself.
    EXPECT_TRUE(save());
}

TEST_F(Sheets, ARowKeepsItsPlacesAndTheSheetThatItWasLaidOutOn) {
    FEATURE_RECORD& set = marks::rows(stack);
    const auto row = WELDPT_get_all_WeldPtParms(&set);
    points = row.points;
    // Noted before the commit, to compare it with the sheet of whatever set the row is in
    // afterwards.
    const tag_t sheet = row.sheet->ask_tag();
    remove(1);
    add("S2", -10, -2);
    Command c({&set});
    ASSERT_EQ(c.save_all(), 0) << c.error;
    for (const int i : {0, 1, 2}) {
        EXPECT_FALSE(retained(i));
        // The row runs at 20, 50 and 80. Only the lower sheet was replaced, so no place may move.
        EXPECT_LT(distance(place(i), {20.0 + 30 * i, 10, 0}), 1e-6);
    }
    EXPECT_EQ(OM_ask_object_tag(WELDPT_get_all_WeldPtParms(set_of(0)).sheet), sheet) << order();
}

TEST_F(Sheets, MarksTakeANewSheetInEitherList) {
    FEATURE_RECORD& master = marks::point_mark(stack);
    FEATURE_RECORD& alone = marks::single(stack, {30, 40});
    points = Weld::WeldsOf(master);
    points.push_back(&alone);
    ASSERT_EQ(points.size(), 4u);
    for (const bool by_sets : {true, false}) {
        remove(1);
        // Each round brings a number that the marks do not know yet, or the second would have
        // nothing to change.
        const std::string number = by_sets ? "T" : "U";
        // The new sheet takes the place of the old one in the stack, so that remove finds it in
        // the next round.
        stack.sheets[1].component = OCC_ask_instance(OCC_ask_part_occurrence(add(number, 0, -2)));
        Command c({});
        // The command starts empty and gets one mark of the master and the single one, as a
        // selection in a dialog would give them.
        c.builder.GetRetainedWelds()->Set(tag_list{tag(1), tag(3)});
        c.builder.PerformAnalysis();
        EXPECT_TRUE(c.builder.GetFeaturesAdded()) << "one mark stands for all of its master";
        c.builder.SetListFeatureSet(by_sets);
        // By sets there are the master and the single mark, by points all four marks.
        EXPECT_EQ(c->ActiveList().size(), by_sets ? 2u : 4u);
        ASSERT_EQ(c.save_all(), 0) << c.error;
        for (const int i : {0, 1, 2, 3}) {
            EXPECT_EQ(titles(i), (Texts{"S1", number})) << c.shown();
            EXPECT_FALSE(marks::element(*points[i]).IsMissingParts());
        }
    }
}

TEST_F(Sheets, ASpotThatNamesNoPartsKeepsItsFaces) {
    spots::Record d;
    d.ref_sheet_type = spots::Record::SheetType::None;
    points = {&stack.spot({20, 30}, d)};
    Weld::ForgetConnectedParts(tag(0));
    // Both the names and the count of sheets have to go, so that nothing tells which parts are
    // expected.
    Attr::RemoveUserAttribute(tag(0), "Number of sheets welded");
    Command c(points, false);
    EXPECT_EQ(c.node(points[0]).GetErrorCode(), Fault::names_no_parts);
    ASSERT_EQ(c.save_all(), 0) << c.error;
    EXPECT_FALSE(retained(0));
    // The node reports the fault, yet the commit passes and leaves the spot as it was.
    EXPECT_TRUE(c.builder.GetCommittedObjects().empty());
}

TEST_F(Spots, AreSavedInTheirOwnPartWhileAnAssemblyAboveItIsShown) {
    remove(0);
    add("S1", -5, 0);
    const tag_t top = PART_create(stack.folder / "top.prt", 0);
    // The welds' part is turned about x and moved by 500, so a spot at 20, 30, 0 appears at 520,
    // 0, 30 in the assembly above. A mix-up of the two systems would show in the place or the
    // axes.
    OCC_add_component(top, stack.folder / "welds.prt", {{1, 0, 0, 500, 0, 0, -1, 0, 0, 1, 0, 0, 0, 0, 0, 1}}, "door");
    CONTEXT_set_root_part_quiet(top);
    CONTEXT_set_work_part_quiet(stack.part);
    Command c({set});
    ASSERT_EQ(c.save_all(), 0) << c.error;
    EXPECT_EQ(order(), "llpppS");
    EXPECT_FALSE(retained(0)) << c.shown();
    // Place and axes are those of the spot's own part. The two errors are added, so both have to
    // be small.
    EXPECT_LT(distance(place(0), {20, 30, 0}) + length(axes(0).z - Vector3{0, 0, 1}), 1e-6);
}

TEST_F(Sheets, ADatumGetsItsAxesUnderItsOwnTitles) {
    Weld::Preferences preferences = Weld::AskPreferencesOf(stack.part);
    // Datums look up part numbers under a preference of their own.
    preferences[Weld::Preference::datum_conn_part_num_title] = "PART_NUMBER";
    Weld::StorePreferences(stack.part, preferences);
    spots::Record datum;
    datum.weld_type = Weld::Kind::datum_pin;
    points = {&stack.spot({20, 30}, datum)};
    remove(0);
    add("S1", -5, 0);
    Command c(points, false);
    ASSERT_EQ(c.save_all(), 0) << c.error;
    EXPECT_FALSE(retained(0));
    // The axes of a datum go to other titles than those of a weld, which must not appear beside
    // them.
    EXPECT_TRUE(Attr::HasUserAttribute(tag(0), "CSYS_K_VALUE"));
    EXPECT_FALSE(Attr::HasUserAttribute(tag(0), "Weld_k_value"));
}

TEST_F(Spots, AMirroredOneStaysOutOfTheSetOfItsOriginal) {
    spots::Record d;
    d.face_set_info = stack.face_sets();
    d.point_method = spots::Record::Method::Mirror;
    d.point = WELDPT_get_point_from_feature(tag(0));
    auto* plane = OM::create<PLANE>(stack.part);
    // The plane stands at x = 40, so the image of the spot at 20 lies at 60, on the same sheets.
    plane->SetOrigin({40, 0, 0});
    plane->SetDirection({1, 0, 0});
    d.mirror_plane = plane->ask_tag();
    points.push_back(&spots::Stack::make(d));
    FEATURE_RECORD* images = &WELDPT_create_fset(std::array{points[3]}, Weld::Kind::resistance_spot);
    UPDATE_do_update();
    remove(1);
    add("S2", -10, -2);

    Command c({set, images});
    ASSERT_EQ(c.save_all(), 0) << c.error;
    // Both name the same parts, which would otherwise bring them into one set. The image is kept
    // apart all the same.
    EXPECT_EQ(titles(3), titles(0));
    EXPECT_EQ(set_of(1), set_of(0));
    EXPECT_NE(set_of(3), set_of(0));
}
