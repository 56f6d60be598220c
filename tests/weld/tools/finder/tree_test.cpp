// The finder's tree over welds with a body: what it shows, how it is edited, and what its commit does and refuses.
#include "assembly.h"
#include "command.h"
#include "host/jam/property.h"
#include "host/part/xform.h"
#include "host/system/abort/abort.h"
#include "host/system/abort/faults.h"
#include "host/ui/observer.h"
#include "weld/base/feature/connected_parts.h"
#include "weld/base/feature/entities.h"
#include "weld/base/feature/linked_geometry.h"
#include "weld/base/plates/connected_part.h"
#include "weld/tools/finder/faults.h"

using namespace assembly;
using namespace finder;
using Texts = std::vector<std::string>;
// C linkage carries no parameter types, so the linker would not notice if these hand-written
// declarations strayed from the definitions.
extern "C" int XJA_WELD_CONNECTED_PART_GetNumberSets(void* record, int* sets);
extern "C" int XJA_WELD_CONNECTED_PART_GetSetInformation(void* record, int set, int* count, void* tags);
extern "C" int XJA_WELD_CONNECTED_PART_dispose(void* record);

namespace {
// Lies on two faces and takes the edges of the second one, as a datum pin takes those of its hole.
class Pin : public Weld::WeldFeature<DiedesGenericBCNewParms> {
    using Base = Weld::WeldFeature<DiedesGenericBCNewParms>;
    OM_BEGIN(Pin, Base)
    OM_PUBLIC
    std::vector<tag_list> plates;
    // What a test wants to happen when faces are handed to the pin. An empty std::function throws
    // when called, so it is set before a commit that gets that far.
    std::function<void(const FaceSets&)> take;

    const Weld::WeldTraits& Traits() const override {
        static constexpr Weld::WeldTraits traits{"Pin", "QVOpen.Test.Pin", "PIN", "Pin", "pin", Weld::Kind::fill};
        return traits;
    }
    // A bar of 5 by 5 where the left fillet lies: it touches the floor at z = 10 and the left
    // wall's far side at x = 110.
    BodyResult appl_create_body(ApplData&) override { return {0, block({110, 0, 10}, {115, 100, 15})}; }
    FaceSets AskParentFaces() override { return {plates, {}}; }
    // One entry for each set of plates: the first keeps its faces, the second and third are turned
    // into edges. The tree then shows one face set followed by two edge sets.
    std::vector<bool> GetEdgeConversionMap() const override { return {false, true, true}; }
    // Only the first face of a set gives its edges, so a set that is to be converted must not be
    // empty.
    tag_list GetEdgesFromFaces(tag_span faces) const override { return weld_modl_ask_face_edges(faces[0]); }
    tag_list UpdateFromConnectedFaceFinder(const FaceSets& found, bool) override { return take(found), tag_list{}; }
};

class Tree : public Assembly { // two walls on a floor, each with a fillet on its far side
  protected:
    // Wall 0 spans x = 100 to 110 and wall 1 spans 200 to 210, both standing on the floor's top at
    // z = 10. The user names L and R are what name() expects later.
    void SetUp() override {
        Assembly::SetUp();
        floor = add("floor", block({0, 0, 0}, {300, 100, 10}));
        for (const int i : {0, 1}) {
            walls[i] = wall(i, i ? "right" : "left");
            welds[i] = fillet(face(floor, {50, 50, 10}), side(walls[i], i))[0];
            sets[i] = Weld::SetOf(*welds[i]);
            sets[i]->SetUserName(i ? "R" : "L");
        }
    }
    tag_t wall(int i, const std::string& number, double length = 100, double height = 50) {
        return add(number, block({100.0 + 100 * i, 0, 10}, {110.0 + 100 * i, length, 10 + height}));
    }
    // Takes the plate from under a weld and puts another in its place. The weld is not touched, so
    // it still remembers the old part number and the tree has to find the new wall by where it
    // lies.
    template <class... A> void replace(int i, A... wall_data) {
        remove(walls[i]);
        walls[i] = wall(i, wall_data...);
    }
    // The point is 1 above the floor and 30 along the wall, so it also lies on the walls that
    // tests make only 2 high or 80 long.
    static tag_t side(tag_t wall, int i) { return face(wall, {110.0 + 100 * i, 30, 11}); }
    // Gives each face a rule of its own. With an empty list the collector is left empty, which is
    // how a test takes all faces from a node.
    static void pick(SC_collector& c, const tag_list& faces) {
        c.Clear();
        for (const tag_t f : faces) c.AddRule(SC_face_rule({&f, 1}));
    }
    // The plates are filled in before the feature is created, so that AskParentFaces has its
    // answer from the start.
    Pin& pin(std::vector<tag_list> plates) {
        auto& parms = *OM::create<Pin>(part);
        parms.plates = std::move(plates);
        FREC_create(parms);
        UPDATE_do_update();
        return parms;
    }
    // Rounded to three decimals, so that tests can compare with EXPECT_EQ. A leg of 5 gives 5 * 5
    // / 2 * 100 = 1250 on a full wall and 1000 on one of length 80.
    double volume(int i) const { return std::round(toy::volume(*welds[i]) * 1e3) / 1e3; }
    Texts titles(int i) const { return Weld::AskConnectedPartTitles(welds[i]->ask_tag()); }
    tag_t set(int i) const { return sets[i]->ask_tag(); }
    std::string name(int i) const { return FREC_ask_proper_name(*sets[i]) + (i ? " \"R\"" : " \"L\""); }

    tag_t floor{}, walls[2]{};
    FEATURE_RECORD *welds[2]{}, *sets[2]{};
};
} // namespace
OM_REGISTER(Pin, 100, KYR::OM::parameters, "test", 1)

TEST_F(Tree, ShowsWhatWasFoundAndSavesAllThatHasNotFailed) {
    // The left weld finds a plate with another number, which is only a warning. The right one
    // finds none, which is a failure, so SaveAllTree passes it over.
    replace(0, "other", 80);
    remove(walls[1]);
    Command c({sets[0], sets[1]});
    c->SaveAllTree();
    EXPECT_EQ(c.shown(), name(0) + " warning [saved]\n" +
                             "  Connected Face Set 1 [saved]\n"
                             "  Connected Face Set 2 warning 3630222 Expected:left Found:other [saved]\n" +
                             name(1) + " failed\n" +
                             "  Connected Face Set 1\n"
                             "  Connected Face Set 2 failed 3630224\n");
    // Children are counted from 0 here, while the titles in the tree count from 1: index 1 is
    // "Connected Face Set 2".
    EXPECT_EQ(c->GetFaceNodeCollector(set(0), 1)->AskKyEids(), tag_list{side(walls[0], 0)});
    EXPECT_TRUE(c->IsFaceNodeEmpty(set(1), 1));
    EXPECT_EQ(c.commit(), 0) << c.error;
    EXPECT_EQ(c.builder.GetCommittedObjects(), tag_list{welds[0]->ask_tag()});
    EXPECT_EQ(volume(0), 1000);
    // The commit writes the number it found into the weld's titles, whereas the weld that was not
    // saved keeps its old one.
    EXPECT_EQ(titles(0), (Texts{"floor", "other"}));
    EXPECT_EQ(titles(1), (Texts{"floor", "right"}));

    // A failed weld can still be marked by hand; then it is the commit that refuses.
    c->SaveNode(set(1));
    EXPECT_EQ(c.commit(), Fault::side_without_faces) << "nothing is saved without its plate";
    EXPECT_TRUE(c.error.starts_with(name(1))) << c.error;
    // Read before the commit deletes the weld, since welds[1] can't be asked for its tag
    // afterwards.
    const tag_t lost = welds[1]->ask_tag();
    c->DeleteNode(set(1));
    EXPECT_EQ(c.commit(), 0) << c.error;
    EXPECT_FALSE(OM::find(lost));
}

TEST_F(Tree, FiltersChooseWhatIsSaved) {
    // Same wall without a part number: the right weld has a warning while the left one passes, so
    // each filter can tell them apart.
    replace(1, "");
    using F = FinderFilter;
    for (const auto& [filter, left, right] : {std::tuple{F::All, true, true},
                                              {F::Passed, true, false},
                                              {F::Warning, false, true},
                                              {F::Failed, false, false},
                                              {F::Saved, false, false},
                                              {F::NotSaved, true, true}}) {
        // A new command for each filter, so that marks set under one don't count for the next. As
        // nothing is marked at first, Saved chooses neither weld and NotSaved both.
        Command c({welds[0], welds[1]}, false);
        EXPECT_EQ(c.node(welds[1]).GetChildren()[1]->GetErrorCode(), Fault::no_part_number);
        c->SetFilter(filter);
        c->SaveAllTree();
        EXPECT_EQ(std::pair(c.node(welds[0]).IsSaved(), c.node(welds[1]).IsSaved()), std::pair(left, right));
        EXPECT_EQ(c->IsAnyNodeMarkedForProcessing(), left || right);
    }
}

TEST_F(Tree, EditsReachTheWeldAndFollowTheUndo) {
    Command c({sets[0], sets[1]});
    const std::string before = c.shown();
    const auto mark = UNDO_KY_set_mark();
    // Runs twice from the same state: once to be undone before any commit, and once to be
    // committed and then undone.
    const auto edit = [&] {
        pick(*c->GetReassignFace(), {face(walls[0], {100, 30, 30})}); // the weld shall be on the near side
        c->ReassignFaceNode(set(1), c->GetFaces(set(0))[1]);          // not a node of that weld
        EXPECT_TRUE(c->GetWarningMessage().empty());
        // The node is named by a face it holds instead of by its own tag; either will do.
        c->ReassignFaceNode(set(0), side(walls[0], 0));
        // Moves the wall before the floor, which is why the titles read left, floor after the
        // commit.
        c->ReorderBeforeFaceNode(set(0), 1, 0);
        // With two children the places are 0 and 1, so -1 and 2 lie just outside and must change
        // nothing.
        for (const int beyond : {-1, 2}) c->ReorderAfterFaceNode(set(0), beyond, 0);
        // The left weld is edited but not yet marked. SaveNode settles that, and the warning is
        // gone below.
        EXPECT_EQ(c->GetWarningMessage(), Warnings{"Node is modified, but not marked to saved."});
        c->SaveNode(set(0));
        c->DeleteNode(set(1));
        EXPECT_TRUE(c->GetWarningMessage().empty());
    };
    edit();
    UNDO_KY_undo_to_mark(mark);
    EXPECT_EQ(c.shown(), before);
    EXPECT_EQ(c->GetFaceNodeCollector(set(0), 1)->AskKyEids(), tag_list{side(walls[0], 0)});

    edit();
    EXPECT_EQ(c.commit(), 0) << c.error;
    EXPECT_EQ(titles(0), (Texts{"left", "floor"}));
    // The centroid of the triangle lies a third of the leg from the wall. The near side is at x =
    // 100, so x = 100 - 5 / 3, here in metres.
    EXPECT_NEAR(BV_TOPOL_eval_mass_props(PX_ask_ptag_of_ky_eid(FREC_ask_body_eid(*welds[0]))).centre.x, 0.1 - 0.005 / 3,
                1e-7);
    // Undoing the commit also brings back the right weld that it deleted, so welds[1] can be asked
    // for its volume again.
    UNDO_KY_undo_to_mark(mark);
    EXPECT_EQ(c.shown(), before);
    EXPECT_EQ(titles(0), (Texts{"floor", "left"}));
    EXPECT_EQ(volume(1), 1250);
}

TEST_F(Tree, RefusesFacesThatAreNoPlates) {
    const tag_t plate = side(walls[0], 0);
    const tag_t linked =
        WELDPT_ask_linked_face(&WELDPT_create_linked_face(plate, XFORM_assy_context_parms_create(0, walls[0])));
    // A plain face is accepted, an empty node has no plate, and a linked copy of the same face is
    // refused although it lies in the same place.
    for (const auto& [faces, code] :
         {std::pair{tag_list{plate}, 0}, {{}, Fault::side_without_faces}, {{linked}, Fault::linked_faces_refused}}) {
        Command c({sets[0]});
        pick(*c->GetReassignFace(), faces);
        c->ReassignFaceNode(0, c->GetFaces(set(0))[1]);
        c->RequiredFaceNode(c->GetFaces(set(0))[1], false); // a fillet needs both plates
        // Only marked welds are validated. The edit stays the same and the mark alone brings out
        // the code below.
        EXPECT_EQ(c.builder.validate_nothrow(), 0) << "while it is not to be saved";
        c->SaveNode(set(0));
        EXPECT_EQ(c.builder.validate_nothrow(), code);
    }
}

TEST_F(Tree, AWeldThatCannotBeBuiltOnItsNewPlateFailsTheCommitAndNotTheNextOne) {
    replace(0, "left", 100, 2); // lower than the leg
    replace(1, "right", 80);
    Command c({sets[0], sets[1]});
    // One bad weld refuses the whole commit: the right weld could have shrunk to 1000 but stays at
    // 1250.
    EXPECT_EQ(c.save_all(), Fault::plate_too_narrow);
    EXPECT_TRUE(c.error.starts_with("SPW1: A plate is too narrow")) << c.error;
    EXPECT_EQ(volume(1), 1250) << "nothing was saved";
    EXPECT_EQ(c.node(sets[0]).GetWeldStatusOfNode(), NodeStatus::failed);
    // The left node is failed by now, so this round leaves it out and only the right weld is
    // rebuilt, on its wall of length 80.
    EXPECT_EQ(c.save_all(), 0) << c.error;
    EXPECT_EQ(std::pair(volume(0), volume(1)), std::pair(1250.0, 1000.0));
}

TEST_F(Tree, WeldsThatFailForOneReasonAreNamedTogether) {
    replace(0, "left", 100, 2);
    replace(1, "right", 80, 2);
    Command c({sets[0], sets[1]});
    EXPECT_EQ(c.save_all(), Fault::plate_too_narrow);
    EXPECT_TRUE(c.error.starts_with("SPW1, SPW2: A plate is too narrow")) << c.error;
    // First and last place are the same, so the reason is given once for both welds.
    EXPECT_EQ(c.error.find("too narrow"), c.error.rfind("too narrow")) << c.error;
}

TEST_F(Tree, AWeldThatRaisesOrAUserWhoStopsLeavesAllAsItWas) {
    replace(1, "right", 80);
    Pin& weld = pin({{face(floor, {50, 50, 10})}});
    Command c({weld.Feature(), sets[1]});
    const tag_t t = weld.Feature()->ask_tag();
    const tag_list picked{face(floor, {50, 50, 10})}; // it would not be asked to take what it has
    c->GetReassignFace()->ReplaceRules({SC_face_rule(picked)});
    c->ReassignFaceNode(t, c->GetFaceNodeCollector(t, 0)->ask_tag());
    weld.take = [](const FaceSets&) { ABORT_request(); };
    // A lock other than 0 shows two things: the user's stop gets through all the same, and the
    // commit puts the lock back as it was.
    ABORT_set_lock(1);
    EXPECT_EQ(c.save_all(), Fault::user_abort);
    EXPECT_EQ(ABORT_ask_lock(), 1);
    ABORT_set_lock(0);
    weld.take = [](const FaceSets&) { ERROR_raise(Fault::weld_not_made, "No"); };
    // Nothing is marked again: the marks outlive the stopped commit, so this one reaches the pin
    // too.
    EXPECT_EQ(c.commit(), Fault::weld_not_made);
    EXPECT_EQ(volume(1), 1250);
}

TEST_F(Tree, AWeldGetsEdgesWhereItWantsThem) {
    const tag_t top = face(floor, {50, 50, 10}), plate = side(walls[0], 0);
    Pin& weld = pin({{top}, {plate}, {top}});
    const tag_t t = weld.Feature()->ask_tag();
    Command c({weld.Feature()});
    EXPECT_EQ(c.shown(), FREC_ask_proper_name(*weld.Feature()) + " warning\n" +
                             "  Connected Face Set 1 warning 3630222\n"
                             "  Connected Edge Set 2 warning 3630222\n"
                             "  Connected Edge Set 3 warning 3630222\n");
    // Edge nodes are counted apart from face nodes: 0 is the second child and 1 the third. For 2
    // there is none, so the collector is null and the question whether it is empty throws.
    EXPECT_EQ(c->GetEdgeNodeCollector(t, 0)->AskKyEids(), weld_modl_ask_face_edges(plate));
    EXPECT_FALSE(c->GetEdgeNodeCollector(t, 2));
    EXPECT_THROW(c->IsEdgeNodeEmpty(t, 2), Error::Exception);

    // One edge of the wall and one of the floor: together they can't be one set, as they belong to
    // two parts.
    const tag_list one{weld_modl_ask_face_edges(plate)[0]}, other{weld_modl_ask_face_edges(top)[0]};
    c->GetReassignEdge()->ReplaceRules({SC_edge_rule(one), SC_edge_rule(other)});
    c->ReassignEdgeNode(t, c->GetEdgeNodeCollector(t, 0)->ask_tag());
    EXPECT_EQ(c.save_all(), Fault::set_in_several_parts);
    c->GetReassignEdge()->ReplaceRules({SC_edge_rule(one)});
    c->ReassignEdgeNode(t, one[0]);
    c->ReorderBeforeEdgeNode(t, 1, 0); // the first child is a face node
    // Reordering counts all children, unlike GetEdgeNodeCollector. Child 1, the wall's edge, goes
    // behind child 2, the floor's edges, and the pin is handed them in that order.
    c->ReorderAfterEdgeNode(t, 1, 2);
    FaceSets taken;
    weld.take = [&](const FaceSets& found) { taken = found; };
    EXPECT_EQ(c.commit(), 0) << c.error;
    EXPECT_EQ(taken.faces, std::vector<tag_list>{c->GetFaceNodeCollector(t, 0)->AskKyEids()});
    EXPECT_EQ(taken.edges, (std::vector{weld_modl_ask_face_edges(top), one}));
}

TEST_F(Tree, OneSegmentStandsForItsSetAndOnlyFeaturesAreLookedAt) {
    const auto segments = fillet(face(floor, {50, 50, 10}), face(walls[0], {100, 30, 30}), [](Builder& b) {
        b.SetToggleCreateSkipWelds(true);
        EXP_edit_exp(*b.GetNumberOfWelds(), "3");
        EXP_edit_exp(*b.GetSegmentLength(), "20");
    });
    Command c({}, false);
    // Two segments of one set make a single node, and the body of a weld is no feature and makes
    // none.
    c.builder.GetRetainedWelds()->Set(
        tag_list{segments[1]->ask_tag(), segments[2]->ask_tag(), FREC_ask_body_eid(*welds[1])});
    c.builder.PerformAnalysis();
    EXPECT_TRUE(c->GetListFeatureSet());
    EXPECT_EQ(c->GetPointListNodes().size(), 1u);
    EXPECT_FALSE(c.builder.GetFeaturesAdded());

    replace(0, "new");
    // Given the set itself, the tree lists one feature with its three segments, and saving reaches
    // all of them.
    c.builder.GetRetainedWelds()->Set(tag_list{Weld::SetOf(*segments[0])->ask_tag()});
    c.builder.PerformAnalysis();
    EXPECT_EQ(std::pair(c->GetFeatureListNodes().size(), c->GetPointListNodes().size()), std::pair(1ul, 3ul));
    EXPECT_TRUE(c.builder.GetFeaturesAdded());
    EXPECT_EQ(c.save_all(), 0) << c.error;
    for (const FEATURE_RECORD* f : segments)
        EXPECT_EQ(Weld::AskConnectedPartTitles(f->ask_tag()), (Texts{"floor", "new"}));
}

TEST_F(Tree, LeavesNothingBehindWhenItIsCancelled) {
    { const Command looks_at_faces_first({sets[0], sets[1]}); }
    // Both counts are taken after an update, and after a first command, so that objects which stay
    // from a first look don't count as left behind.
    UPDATE_do_update();
    const auto before = count();
    { const Command cancelled({sets[0], sets[1]}); }
    UPDATE_do_update();
    EXPECT_EQ(count(), before);
}

TEST_F(Tree, CentresTheViewOnAWeld) {
    struct View : UI::Observer {
        // Notes where the view is sent and answers whether it could move.
        bool OnPan(const Point3& p) override { return centre = p, movable; }
        void OnStatus(std::string_view text) override { status = text; }
        Point3 centre;
        bool movable = true;
        std::string status;
    } view;
    const Command c({});
    UI::SetObserver(&view);
    // The command lists no welds, so a weld can be centred without being in the tree.
    c->CenterNode(welds[1]->ask_tag());
    // The middle of the fillet's box, half a leg from wall and floor: 210 + 2.5 and 10 + 2.5. The
    // centroid would lie nearer to both.
    EXPECT_LT(distance(view.centre, {212.5, 50, 12.5}), 1e-3);
    view.movable = false;
    c->CenterNode(set(0));
    EXPECT_EQ(view.status, "Unable to reposition this view");
    // The observer is a local object, so it is unset before it goes out of scope.
    UI::SetObserver(nullptr);
}

TEST_F(Tree, AnswersByNameAndHandsOutConnectedParts) {
    const Command c({});
    const tag_t tree = c->ask_tag();
    Texts names;
    for (const auto& [name, value] : Property::GetProperties(tree)) names.push_back(name);
    // Only the first five names and their order are held fixed.
    names.resize(5);
    EXPECT_EQ(names, (Texts{"Filter", "ListFeatureSet", "ReassignFace", "UpdateCoordinateSystem", "ReassignEdge"}));
    Property::SetProperty(tree, "list_feature_set", false);
    EXPECT_TRUE(c->GetListFeatureSet()) << "only the command chooses the list";
    Property::SetProperty(c.builder.ask_tag(), "list_feature_set", false);
    EXPECT_FALSE(c->GetListFeatureSet());

    const JAM::Tag parts{ConnectedPart::Create({{floor}, {walls[0], walls[1]}})->ask_tag()};
    const auto call = [&](const char* member, JAM::Values arguments = {}) {
        return JAM::journalled(ConnectedPart::journalClass, parts, member, std::move(arguments));
    };
    EXPECT_EQ(std::get<int>(call("GetNumberSets")), 2);
    // Index 1 is the last of two sets. Those beyond either end give an empty list and no error.
    for (const auto& [index, tags] : {std::pair{1, tag_list{walls[0], walls[1]}}, {2, {}}, {-1, {}}})
        EXPECT_EQ(JAM::As<tag_list>::from(call("GetSetInformation", {index})), tags);
    call("Dispose");
    EXPECT_FALSE(OM::find(parts.tag));
}

TEST_F(Tree, CCallersAskTheRecordOfAWeldThatJoinsNothing) {
    // None of the three starts as 0 or null, so the check proves that the calls write their
    // results even without a record.
    int sets = 5, parts = 5;
    void* tags = &parts;
    EXPECT_EQ(XJA_WELD_CONNECTED_PART_GetNumberSets(nullptr, &sets), 0);
    EXPECT_EQ(XJA_WELD_CONNECTED_PART_GetSetInformation(nullptr, 0, &parts, &tags), 0);
    EXPECT_EQ(XJA_WELD_CONNECTED_PART_dispose(nullptr), 0);
    EXPECT_EQ(std::tuple(sets, parts, tags), std::tuple(0, 0, nullptr));
}

TEST_F(Tree, ASegmentAnswersForAllThatGetItsFaces) {
    const auto segments = fillet(face(floor, {50, 50, 10}), face(walls[0], {100, 50, 20}), intermittent);
    remove(walls[0]);
    // The cut leaves the wall only 2 high from y = 80 to 100, too low for the leg there but high
    // enough elsewhere.
    const tag_t low_at_one_end =
        add("left", combined(block({100, 0, 10}, {110, 100, 60}), block({90, 80, 12}, {120, 110, 70}), BV_subtract));
    for (const bool only_one : {true, false}) {
        Command c(segments, false);
        // Saving one segment must fail like saving all, because its new faces go to the whole set,
        // including the segment at the low end.
        only_one ? c->SaveNode(segments[0]->ask_tag()) : c->SaveAllTree();
        EXPECT_NE(c.commit(), 0);
        EXPECT_FALSE(c->IsAnyNodeMarkedForProcessing());
    }
    remove(low_at_one_end);
    wall(0, "left");
    Command c({segments[1]}, false);
    EXPECT_EQ(c.save_all(), 0) << c.error;
    // Only one segment was listed, yet each one of its set is committed.
    EXPECT_EQ(c.builder.GetCommittedObjects().size(), segments.size());
}
