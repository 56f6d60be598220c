// The plates of weld points: those that they know, and those that are found by their numbers when they don't.
#include "host/feature/modelling.h"
#include "host/system/defaults.h"
#include "tests/weld/kinds/point/spots.h"
#include "tests/weld/tools/finder/assembly.h"
#include "weld/tools/queries/weld_points.h"

using namespace assembly;
using namespace WELD_ADV_code;
using Record = spots::Record;

namespace {
// A sheet of 100 by 60, 2 thick, given by the height of its upper side.
BV_ENTITY_t sheet_at(double top, double x = 0) { return block({x, 0, top - 2}, {x + 100, 60, top}); }

class Gathering : public Assembly { // the sheets "a", "b" and "c" lie below each other, from z = 0 on
  protected:
    // The tops lie at 0, -2 and -4, so each sheet rests on the next and a search at the wrong
    // depth would meet a neighbour.
    void SetUp() override {
        Assembly::SetUp();
        for (const int i : {0, 1, 2}) sheets.push_back(add({char('a' + i)}, sheet_at(-2 * i)));
    }
    static tag_t top(tag_t sheet) { return face(sheet, {50, 30, 30}); }
    // Links each face and gives it a face set of its own, in the order of the list. The record
    // comes by value, so a caller can use one as a pattern for several spots.
    static FEATURE_RECORD& spot(const tag_list& faces, const Point3& at, Record d = {}) {
        for (const tag_t f : faces) d.face_set_info.face_sets.push_back(WELDPT_link_faces_to_work_part({&f, 1}));
        d.point_method = Record::Method::Single;
        d.point = ES_create_point(at);
        return spots::Stack::make(d);
    }
    // Puts the spots into one set together with the link features of the first one's faces. The
    // kind of the set is also the first one's, so the members should be alike.
    static tag_t in_set(std::vector<FEATURE_RECORD*> members) { // the point of the first
        const WeldPtParms* first = WELDPT_get_weldpt_parms(members[0]);
        for (const auto& set : first->AskRecord().face_set_info.face_sets)
            members.insert(members.end(), set.features.begin(), set.features.end());
        WELDPT_create_fset(members, first->Kind());
        UPDATE_do_update();
        return first->AskPoint();
    }
    tag_t through_all(const Record& like = {}) const {
        return in_set({&spot({top(sheets[0]), top(sheets[1]), top(sheets[2])}, {20, 30, 0}, like)});
    }
    // Brings a plain list into the shape that find returns, with one group of faces for each face
    // set.
    static std::vector<Found> each(const Found& faces) {
        std::vector<Found> sets;
        for (const auto& f : faces) sets.push_back({f});
        return sets;
    }
    tag_list sheets;
};
} // namespace

// While its faces exist, a spot is not retained and leads to them directly. Its third projection
// lies on top of the third sheet, at -4.
TEST_F(Gathering, TakesTheFacesThatASpotKnows) {
    const tag_t point = through_all();
    const WELD_ADV_POINT_s record = Weld::WeldGathering().Gather(point);
    EXPECT_FALSE(record.retained);
    EXPECT_EQ(record.feature_type, Weld::Kind::resistance_spot);
    EXPECT_EQ(record.weld_object, Weld::SetOf(*OM::find_as<FEATURE_RECORD>(record.feature))->ask_tag());
    EXPECT_FALSE(record.id.empty());
    EXPECT_LT(distance(record.projection_points.at(2), {20, 30, -4}), 1e-6);
    // A hidden face leaves an empty place with a code, so the third sheet keeps its position in
    // the list.
    ES_write_blank_status(top(sheets[1]), 1);
    EXPECT_EQ(find(point), each({{face(sheets[0], {50, 30, 0}), 0}, {0, no_face}, {top(sheets[2]), 0}}));
}

TEST_F(Gathering, FindsTheSheetsOfARetainedSpotByTheirNumbers) {
    Record with_body; // which lies in the way
    with_body.display_type = Record::Display::SolidSphere;
    with_body.radius = 3;
    const tag_t point = through_all(with_body), a = top(sheets[0]), c = top(sheets[2]);
    // Takes away the middle sheet. Its neighbours stay, so only the second face set has to be
    // searched for by its number.
    remove(sheets[1]);
    const struct {
        const char* what;
        const char* number;
        double x;
        int code;
    } cases[] = {
        {"the same number in another case", "B", 0, 0},
        {"another part", "other", 0, other_part},
        {"the right part, ending beside the spot; the third is not taken for it", "b", 21, no_face},
        {"far away", "b", 500, no_face},
    };
    // Each row adds one sheet where the old one was, or off to the side, and removes it again, so
    // the rows do not affect each other. A sheet moved by 21 begins 1 beside the spot at x = 20.
    // With another number the face is still given, but marked other_part.
    for (const auto& k : cases) {
        const tag_t b = add(k.number, sheet_at(-2, k.x));
        EXPECT_EQ(find(point), each({{a, 0}, {k.code == no_face ? 0 : top(b), k.code}, {c, 0}})) << k.what;
        remove(b);
    }
    EXPECT_EQ(find(point), each({{a, 0}, {0, no_face}, {c, 0}}));

    add("other", sheet_at(-2));
    const WELD_ADV_POINT_s record = Weld::WeldGathering().Gather(point);
    EXPECT_TRUE(record.retained);
    // Both titles are kept, the one the spot asks for and the one on the sheet at its place.
    EXPECT_EQ(record.face_sets[1][0].object.expected_title, "b");
    EXPECT_EQ(record.face_sets[1][0].object.found_title, "other");
    EXPECT_LT(distance(record.projection_points[1], {20, 30, -2}), 1e-6);
}

TEST_F(Gathering, SaysWhenTheFirstSheetIsTooFarOrTheSpotNamesNone) {
    const tag_t point = in_set({&spot({top(sheets[0]), top(sheets[1])}, {20, 30, 0})});
    const tag_t feature = WELD_spot_get_sm_point_feature(point)->ask_tag();
    remove(sheets[0]);
    remove(sheets[2]);
    // The new first sheet has its top at -1.5, not at 0 where the spot is. Its face is still
    // returned, together with the code too_far.
    const tag_t thin = add("a", block({0, 0, -2}, {100, 60, -1.5}));
    EXPECT_EQ(find(point), each({{top(thin), too_far}, {top(sheets[1]), 0}}));

    // Titles are numbered from 1, so number 2 belongs to the face set at index 1. Its face is
    // still known and returned; the code tells that no title goes with it.
    Attr::RemoveUserAttribute(feature, PMAN_ask_string("Weld_ConnectedPartTitle") + " 2");
    EXPECT_EQ(find(point)[1], (Found{{top(sheets[1]), no_title}}));
    // Without the number of sheets there are no face sets at all, and the code stands on the weld
    // point itself.
    Attr::RemoveUserAttribute(feature, "Number of sheets welded");
    const WELD_ADV_POINT_s record = Weld::WeldGathering().Gather(point);
    EXPECT_EQ(record.object.code, no_parts);
    EXPECT_TRUE(record.face_sets.empty());
}

// Another wall of the tube lies nearer to the spot then.
TEST_F(Gathering, FollowsATubeAndItsStrapThatHaveMovedOnTogether) {
    // A square tube of 30.6 with walls of 2.6. The inner block sticks out by 1 at both ends so
    // that the tube is open there.
    const auto tube_at = [](double top) {
        return combined(block({200, 0, top - 30.6}, {300, 30.6, top}),
                        block({199, 2.6, top - 28}, {301, 28, top - 2.6}), BV_subtract);
    };
    const auto strap_at = [](double foot) { return block({210, 5, foot}, {290, 25, foot + 3.1}); };
    const tag_t tube = add("tube", tube_at(0)), strap = add("strap", strap_at(0));
    const tag_t point = in_set({&spot({face(tube, {250, 15, 0}), face(strap, {250, 15, 3.1})}, {250, 15, 0})});
    remove(tube);
    remove(strap);
    // Moved up by 18, the tube has its upper wall at 15.4 to 18 and the inside of its lower wall
    // at -10. From the spot at z = 0 the lower wall is nearer, but the strap lies on the upper
    // one, and that is the expected answer.
    const tag_t moved = add("tube", tube_at(18)), its_strap = add("strap", strap_at(18));
    const std::vector<Found> found = find(point);
    EXPECT_EQ(found.at(0).at(0).first, face(moved, {250, 15, 18}));
    EXPECT_EQ(found.at(1).at(0).first, face(its_strap, {250, 15, 21.1}));
}

TEST_F(Gathering, FindsBothLayersOfAFoldedSheet) {
    // Two layers of 2 with a gap of 2 between them, joined at x = 298 to 300, since the block
    // taken out ends there.
    const auto folded = [] {
        return combined(block({200, 0, -6}, {300, 60, 0}), block({199, -1, -4}, {298, 61, -2}), BV_subtract);
    };
    const tag_t hem = add("hem", folded()), outer = face(hem, {250, 30, 0}), inner = face(hem, {250, 30, -4});
    Record twice;
    twice.connecting_only_one_part = true;
    // The same face is given twice, but the second place must lead to the lower layer at -4. This
    // holds both for the known sheet and for one found again after it was replaced.
    const tag_t point = in_set({&spot({outer, outer}, {220, 30, 0}, twice)});
    EXPECT_EQ(find(point), each({{outer, 0}, {inner, 0}}));
    remove(hem);
    const tag_t other = add("hem", folded());
    EXPECT_EQ(find(point), each({{face(other, {250, 30, 0}), 0}, {face(other, {250, 30, -4}), 0}}));
}

TEST_F(Gathering, ListsTheSheetsOfOneSetInOneOrderButNotForTheChecks) {
    const tag_t a = top(sheets[0]), b = top(sheets[1]);
    // Two spots of one set with the same sheets in opposite order.
    FEATURE_RECORD &first = spot({a, b}, {20, 30, 0}), &second = spot({b, a}, {60, 30, 0});
    const tag_t earlier = in_set({&first, &second}), later = WELDPT_get_point_from_feature(second.ask_tag());
    // The feature is replaced by its point and the face between the two picks is passed over.
    const WELD_ADV_welds picked = WELD_ADV__ask_objects(tag_list{second.ask_tag(), a, earlier}).points;
    ASSERT_EQ(picked.welds, (tag_list{later, earlier}));
    // Normally both records begin with sheet a, so that sheets of one set compare place by place.
    // For a check run the second spot keeps its own order and begins with b, whose top is at -2.
    for (const bool check_run : {false, true}) {
        const auto records = Weld::WeldGathering({.check_run = check_run}).Gather(picked);
        EXPECT_EQ(records.at(1).object.tag, later);
        EXPECT_EQ(records[1].face_sets[0][0].object.tag, check_run ? b : a);
        EXPECT_NEAR(records[1].projection_points[0].z, check_run ? -2 : 0, 1e-6);
    }
}

TEST_F(Gathering, LocatesTheWeldPointsOfAComponentWhereTheAssemblyShowsThem) {
    // One spot keeps both of its sheets; the other goes through all three and loses the third
    // below, which makes it the retained one.
    const tag_t kept = in_set({&spot({top(sheets[0]), top(sheets[1])}, {60, 30, 0})}), lost = through_all();
    remove(sheets[2]);
    const tag_t above = PART_create(dir / "above.prt", 0);
    // The component is added from the file, so the part has to be saved with its welds first.
    PART_save(part);
    OCC_add_component(above, dir / "part.prt", get_translation_matrix(0, 0, 500), "welded");
    CONTEXT_set_root_part_quiet(above);
    // Preferences belong to a part, so the new top part gets those of the part with the welds.
    Weld::StorePreferences(above, Weld::AskPreferencesOf(part));

    using Selection = Weld::WeldGathering::Selection;
    EXPECT_EQ(Weld::WeldGathering().GatherWeldPoints(Selection::all).size(), 2u);
    const auto records = Weld::WeldGathering().GatherWeldPoints(Selection::fixed_or_retained);
    ASSERT_EQ(records.size(), 1u);
    // The record holds the occurrence of the point; its prototype is the point made above. Places
    // are those of the assembly: -2 raised by 500 gives 498.
    EXPECT_EQ(OCC_ask_prototype_of_occ(records[0].object.tag), lost);
    EXPECT_LT(distance(records[0].projection_points.at(1), {20, 30, 498}), 1e-6);
    EXPECT_EQ(records[0].face_sets.at(2)[0].object.code, no_face);
    EXPECT_EQ(WELD_ADV_ask_assembly_weld_points().at(0).point, kept);
}

TEST_F(Gathering, PrefersTheFaceRoundAMeasuredHoleToItsWall) {
    // The rod of radius 4 goes right through the sheet, so at the centre of the hole there is no
    // face. The upper face and the wall of the hole are equally far from it, 4 each, and the upper
    // face has to win.
    const auto drilled = [] { return combined(sheet_at(0, 200), rod(4, 10, at(250, 30, -5)), BV_subtract); };
    // Reads all preferences, changes one and stores them back, so that the others stay as they
    // were.
    Weld::Preferences preferences = Weld::AskPreferencesOf(part);
    preferences[Weld::Preference::measurement_conn_part_num_title] = "NUMBER";
    Weld::StorePreferences(part, preferences);
    const tag_t old = add("holed", drilled());
    Record hole;
    hole.weld_type = Weld::Kind::measurement_hole;
    const tag_t point = in_set({&spot({face(old, {210, 30, 1})}, {250, 30, 0}, hole)});
    remove(old);
    const tag_t other = add("holed", drilled());
    EXPECT_EQ(find(point), each({{face(other, {210, 30, 1}), 0}})); // it stands in the middle
}

// In a table its place is rounded, and may lie beside the sheet.
TEST_F(Gathering, FindsTheSheetAtWhoseTrimmedEdgeAPointWasMeasured) {
    Weld::Preferences preferences = Weld::AskPreferencesOf(part);
    preferences[Weld::Preference::measurement_conn_part_num_title] = "NUMBER";
    Weld::StorePreferences(part, preferences);
    const tag_t old = add("trimmed", sheet_at(0, 200));
    tag_list points;
    // The sheet ends at y = 60. The first place is just inside, the next on the edge, the others
    // outside by up to 0.127, and all have to find the sheet again.
    for (const double beside : {-0.011, 0., 3e-10, 0.0004, 0.013, 0.127}) {
        const Point3 place{237.3, 60 + beside, 0};
        Record trim;
        trim.weld_type = Weld::Kind::measurement_trim;
        trim.csys = ES_create_csys(place, {X, Y, Z});
        FEATURE_RECORD& point = spot({face(old, {210, 30, 1})}, place, trim);
        WELDPT_get_weldpt_parms(&point)->SetWeldCsysDefault(false);
        points.push_back(in_set({&point}));
    }
    remove(old);
    const tag_t other = add("trimmed", sheet_at(0, 200));
    // All points are asked against one new sheet with the old number, after the one they were made
    // on is gone.
    for (const tag_t point : points) EXPECT_EQ(find(point), each({{face(other, {210, 30, 1}), 0}}));
}

TEST_F(Gathering, LinksAFaceOnceForASetAndPutsTheLinkBeforeIt) {
    const tag_t point = in_set({&spot({top(sheets[0]), top(sheets[1])}, {20, 30, 0})});
    FEATURE_RECORD& weld = *WELD_spot_get_sm_point_feature(point);
    // The second sheet was linked when the spot was made, so that link is used again.
    EXPECT_FALSE(WELD_ADV_link_face_to_work_part(top(sheets[1]), point).is_new);
    const WELD_ADV_linked_face made = WELD_ADV_link_face_to_work_part(top(sheets[2]), point);
    ASSERT_TRUE(made.is_new);
    EXPECT_NEAR(PX_face_ask_centroid(made.face).z, -4, 1e-6);
    EXPECT_TRUE(WELD_ADV__is_hidden(made.face));
    // The new link feature was made after the weld and has to come before it to serve as its
    // input; it ends up first in the part.
    WELD_ADV_reorder_linked_faces(weld, {&made.feature, 1});
    EXPECT_EQ(FREC_ask_time_stamp(*made.feature), 1);
    // Asking again returns the link just made and not another copy.
    EXPECT_EQ(WELD_ADV_link_face_to_work_part(top(sheets[2]), point).face, made.face);
}

// This point has no weld feature of its own. The number of sheets and the title of the sheet are
// attributes on the point itself, and the sheet is found by that title.
TEST_F(Gathering, FindsTheSheetOfAPlainPointInANamedSet) {
    const tag_t point = ES_create_point({20, 30, 0});
    Attr::SetUserAttribute(point, "Number of sheets", 1);
    Attr::SetUserAttribute(point, PMAN_ask_string("Weld_ConnectedPartTitle") + " 1", "a");
    // A set takes features, not points, so the point is wrapped in a point feature first. The name
    // given to the set below is what marks its members as welds.
    auto* points = OM::create<POINT_feature_parms>(part);
    points->SetPoints(OM::refs_to({&point, 1}));
    FEATURE_RECORD* member = &FREC_create(*points);
    FSET_populate_feature(CM_create_frec(*OM::create<FSET_parms>(part)), {&member, 1}, false, "SPOT_WELD");
    const auto records = Weld::WeldGathering().GatherWeldPoints(Weld::WeldGathering::Selection::all);
    ASSERT_EQ(records.size(), 1u);
    EXPECT_TRUE(WELD_ADV_is_pre_qv5_weld(point));
    EXPECT_LT(distance(records[0].centre, {20, 30, 0}), 1e-9);
    EXPECT_EQ(records[0].face_sets.at(0)[0].object.tag, top(sheets[0]));
}
