// Groove welds over their life: made, edited, divided, followed, refused; and what dialogs ask on the way.
#include "host/feature/commands.h"
#include "host/feature/found_again.h"
#include "host/feature/links.h"
#include "host/feature/measurement.h"
#include "host/geometry/make_curve.h"
#include "host/system/defaults.h"
#include "plates.h"
#include "tests/code_of.h"
#include "tests/weld/kinds/fillet/joint.h"
#include "weld/base/commit/faults.h"
#include "weld/base/feature/connected_parts.h"
#include "weld/base/feature/sides.h"
#include "weld/base/geometry/display_info.h"
#include "weld/base/geometry/selections.h"
#include "weld/base/reconnect/faults.h"
#include "weld/entry/exports/geometry.h"
#include "weld/kinds/groove/create.h"
#include "weld/kinds/groove/faults.h"
#include "weld/kinds/groove/links.h"
#include "weld/kinds/groove/solid.h"
#include "weld/kinds/groove/terms.h"
#include "weld/kinds/groove/utilities.h"

using namespace groove;
using enum B::Types;

namespace {
// Takes groove welds through creation, editing, suppression, undo, deletion and refusal, and calls
// the services that dialogs and other libraries use. Most tests lay two plates side by side, fill
// a builder through a lambda and commit it. They then compare the volume of the weld and the metal
// its plates have lost with figures worked out by hand. The plain case is a V of 60 degrees, 10
// deep and 100 long: v_area is 100 x tan 30 = 57.735, v is 5773.50, and each plate loses v / 2.
// Changes made past a builder, as in erase(), take effect only at UPDATE_do_update, so that call
// must come before measuring.
void erase(const FEATURE_RECORD* f) {
    UPDATE_log_object_to_delete(f->ask_tag());
    UPDATE_do_update();
}
// The count is taken before and after an action to show that it left no objects behind. Without
// the subtraction, merely looking at a body between two counts would change the result.
struct Groove : Assembly {
    std::size_t count() const { // but for faces and edges, which are made for whoever looks at them
        return Assembly::count() - OM::objects_of(part, BODY_PIECE::ThisClass()).size() -
               OM::objects_of(part, PIECE_LABEL::ThisClass()).size();
    }
};

TEST_F(Groove, SaysWhatItIs) {
    // The limits are measured inwards from either end of the 100 mm seam, so 10 and 20 leave 70,
    // from x = 10 to x = 80, and a volume of 70 x 57.735 = 4041.45.
    FEATURE_RECORD* w = weld(butt(), [](B& b) { limits(b, 10, 20); }).at(0);
    EXPECT_EQ(attribute<std::string>(w, "Weld_Type"), "GROOVE-V");
    EXPECT_EQ(attribute<std::string>(w, "QV_PREPARED_EDGES"), "Yes");
    EXPECT_EQ(attribute<std::string>(w, "ID"), "SPW1");
    EXPECT_EQ(std::stod(attribute<std::string>(w, "Groove Angle")), 60);
    EXPECT_NEAR(attribute<double>(w, "Segment Length"), 70, 1e-9);
    EXPECT_VOLUME(attribute<double>(w, "Weld Volume"), 4041.45);
    // No opening was asked for, so the attribute is missing altogether instead of being there with
    // a zero.
    EXPECT_FALSE(Attr::GetUserAttribute(w->ask_tag(), "Root Opening"));
    EXPECT_NEAR(DIE_ADD_ask_arc_length(GWELD_ask_centerline_curve(w)), 70, 1e-6);
    auto& parms = *parms_of<WeldGrooveBCParms>(w);
    EXPECT_LT(distance(parms.GetFirstLimitPoint(), {10, 0, 0}) + distance(parms.GetLastLimitPoint(), {80, 0, 0}), 1e-6);
    EXPECT_EQ(parms.ask_name_prefix(), "V Weld");
    EXPECT_STREQ(Weld_GetGrooveIcon(w, -2), "qv_weldpt_v_groove");
    // The number passed can override the weld's own type: the same V weld gives the square butt
    // icon here.
    EXPECT_STREQ(Weld_GetGrooveIcon(w, 9), "qv_weldpt_square_butt");
    EXPECT_EQ(parms.appl_ask_exps(*w).list.size(), 7u);
    EXPECT_EQ(parms.AskBaseFaces(FREC_ask_body_eid(*w)).size(), 3u);
    EXPECT_EQ(WELD_new_grv_ask_faces(*Weld::SetOf(*w)).faces[1].size(), 1u);
    EXPECT_EQ(GWELD_ask_root_frec_of_object(ES_solid_ask_faces(FREC_ask_body_eid(*w))[0]), w);
}

TEST_F(Groove, GivesMetalBackWhenItIsEditedSuppressedDeletedOrUndone) {
    const auto plates = butt();
    FEATURE_RECORD* w =
        weld(plates,
             [&](B& b) { // the edges that it picks are those that it cuts away
                 for (const int i : {0, 1}) {
                     // Of the edges around the top face, the one nearest to the middle of the seam
                     // at (50, 0, 0) is taken.
                     const tag_t edge = pxlook(
                         BV_range(BV_FACE_ask_edges(PX_ask_ptag_of_ky_eid(plates[i].top[0])), at(50, 0, 0)).a.entity);
                     (i ? b.GetEdgeSet2() : b.GetEdgeSet1())->AddRule(SC_edge_rule({&edge, 1}));
                 }
             })
            .at(0);
    // The tag of the centreline is kept to show further down that an edit changes the curve in
    // place, so whatever refers to it stays valid.
    const tag_t line = GWELD_ask_centerline_curve(w);
    const std::size_t objects = count();
    {
        // This builder is changed and asked for its path, but goes out of scope without a commit.
        // Neither its new angle nor any helper object may survive the update that follows.
        const auto given_up = open(w);
        edit(given_up->GetGrooveAngle(), 20);
        EXPECT_EQ(given_up->ManagePath(), 0);
        EXPECT_NEAR(given_up->GetIntersectionLength(), 100, 1e-9);
    }
    UPDATE_do_update();
    EXPECT_EQ(count(), objects);
    EXPECT_VOLUME(plates[0].lost(), v / 2);

    const UNDO_mark_t mark = UNDO_KY_set_mark();
    // With 40 degrees the volume falls from 5773.50 to 100 x 100 x tan 20 = 3639.70, half from
    // each plate. The plate regains metal, so the edit must cut it afresh and not deepen the old
    // cut.
    change(w, [](B& b) { edit(b.GetGrooveAngle(), 40); });
    EXPECT_VOLUME(volume_of(w), 3639.70);
    EXPECT_VOLUME(plates[1].lost(), 1819.85);
    EXPECT_EQ(GWELD_ask_centerline_curve(w), line);
    UNDO_KY_undo_to_mark(mark);
    EXPECT_VOLUME(plates[1].lost(), v / 2);

    for (const bool suppressed : {true, false}) {
        SUP_suppress_feature_list({&w, 1}, suppressed);
        UPDATE_do_update();
        EXPECT_VOLUME(plates[0].lost(), suppressed ? 0 : v / 2);
    }
    // The whole set is deleted here, not just the weld, and both plates must be back at full
    // volume.
    erase(Weld::SetOf(*w));
    EXPECT_VOLUME(plates[0].lost() + plates[1].lost(), 0);
}

TEST_F(Groove, IsNotBuiltAgainForTheValuesThatAreSwitchedOff) {
    const auto plates = butt();
    const auto b = prepare(plates[0].top, plates[1].top);
    // This clears pending updates first, so that anything found logged after the commit was logged
    // by the commit.
    UPDATE_do_update();
    FEATURE_RECORD* set = nullptr;
    b->commit_feature(set);
    EXPECT_EQ(b->GetRootOpening()->ask_value(), 0);
    // The opening is switched off. Were its expression logged, the next update would build the new
    // weld a second time for a value that it does not use.
    EXPECT_FALSE(UPDATE_is_object_logged(b->GetRootOpening()->ask_tag()));
    UPDATE_do_update();
}

// A slot parts the seam. The same command twice fills one half after the other, and then there is nothing left.
TEST_F(Groove, GoesWhereTheSeamIsOpenAndIsRefusedOnceAllIsWelded) {
    // The slot runs from x = 41 to 63 and sticks out of the plate above and below, so it parts the
    // seam into pieces of 41 and 37. The point used to pick the top lies well away from it.
    const auto slotted = [](const Point3& from, const Point3& to, double side) {
        return imported(combined(block(from, to), block({41, -13, -11}, {63, 13, 1}), BV_subtract), {{9, side, 0}});
    };
    const std::array plates{slotted({0, 0, -10}, {100, 50, 0}, 40), slotted({0, -50, -10}, {100, 0, 0}, -40)};
    std::vector<double> volumes{volume_of(weld(plates)[0]), volume_of(weld(plates)[0])};
    // The test does not settle which half is filled first, so the volumes are sorted before
    // comparing.
    std::ranges::sort(volumes);
    EXPECT_VOLUME(volumes[0], 37 * v_area);
    EXPECT_VOLUME(volumes[1], 41 * v_area);
    const double left = volume_of(plates[0].body);
    EXPECT_EQ(code_of([&] { weld(plates); }), Fault::flare_filled);
    // A shallower groove is refused as well: the seam counts as filled whatever the depth asked
    // for.
    EXPECT_EQ(code_of([&] { weld(plates, [](B& b) { edit(b.GetPenetrationDepth(), 7); }); }), Fault::flare_filled);
    EXPECT_DOUBLE_EQ(volume_of(plates[0].body), left);
}

TEST_F(Groove, OverAGapStaysAsWideWhenItIsEdited) {
    FEATURE_RECORD* w = weld(butt(10, 4), [](B& b) { b.SetType(SquareButt); }).at(0);
    change(w, [](B& b) { edit(b.GetPenetrationDepth(), 5); });
    // The plates stand 4 apart, so a depth of 5 gives 4 x 5 x 100 = 2000. The width still has to
    // be that of the gap after the edit, when the first weld has already been laid in it.
    EXPECT_VOLUME(volume_of(w), 2000);
}

TEST_F(Groove, FollowsItsPlatesAndSharesOneWithAnotherWeld) {
    std::array<Plate, 3> plates;
    for (const int i : {0, 1, 2})
        plates[i] = imported(block({0, 50. * i, -10}, {100, 50. * i + 50, 0}), {{50, 50. * i + 25, 0}});
    FEATURE_RECORD *first = weld({plates[0], plates[1]}).at(0), *second = weld({plates[1], plates[2]}).at(0);
    // The middle plate has a seam on either side and gives half a V to each: v / 2 + v / 2.
    EXPECT_VOLUME(plates[1].lost(), v);
    change(first, [](B& b) { edit(b.GetGrooveAngle(), 40); });
    EXPECT_VOLUME(plates[1].lost(), v / 2 + 1819.85);

    // The bodies are replaced beneath the welds by ones 150 long instead of 100. Both welds must
    // find their faces again on the new bodies.
    for (const int i : {0, 1, 2})
        BREF_replace_body(*OM::find_as<BREF>(plates[i].body),
                          BREF::create(0, block({0, 50. * i, -10}, {150, 50. * i + 50, 0})));
    UPDATE_do_update();
    EXPECT_VOLUME(volume_of(second), 8660.25);
    // The new plate holds 150 x 50 x 10 = 75000 before cutting, and each cut grows by half with
    // the seam.
    EXPECT_VOLUME(75000 - volume_of(plates[1].body), 1.5 * (v / 2 + 1819.85));
    erase(first);
    // Deleting the first weld returns its share alone; the second still holds 1.5 x v / 2 = 0.75
    // v.
    EXPECT_VOLUME(75000 - volume_of(plates[1].body), 0.75 * v);
}

TEST_F(Groove, LeavesTheRestOfALongEdgeToOtherWelds) {
    const Plate along = imported(block({0, 0, -11}, {230, 60, 0}), {{115, 30, 0}});
    const auto beside = [&](double from, double to) {
        return weld({along, imported(block({from, -55, -11}, {to, 0, 0}), {{(from + to) / 2, -25, 0}})},
                    [](B& b) { shape(b, VGroove, 7.3, 60); })
            .at(0);
    };
    // Half the width at the top is 7.3 x tan 30, and times the depth that gives the area of the
    // whole V, about 30.77.
    const double section = 7.3 * 7.3 * std::tan(30 * degrees);
    // The middle stretch is welded first, so the later two meet an edge that is already cut beside
    // them. The lengths 77, 95 and 58 add up to 230, the whole edge, which the last check relies
    // on.
    for (const auto& [from, to] : {std::pair{95., 172.}, {0., 95.}, {172., 230.}}) {
        const FEATURE_RECORD* w = beside(from, to);
        EXPECT_VOLUME(volume_of(w), section * (to - from));
        EXPECT_TRUE(w->AskDiagnostics().empty());
    }
    EXPECT_VOLUME(along.lost(), section / 2 * 230);
}

TEST_F(Groove, BesideAnotherInOneJointFillsWhatThatHasCutOrSaysHow) {
    for (const auto edge : {B::Edge::Prepared, B::Edge::NotPrepared}) {
        next_part(dir);
        const auto plates = butt();
        // The first weld covers x = 0 to 43 and the second 43 to 100, so the second is 57 long.
        weld(plates, [](B& b) { limits(b, 0, 57); });
        const FEATURE_RECORD* w = weld(plates, [&](B& b) { limits(b, 43, 0), b.SetEdgeType(edge); }).at(0);
        // If the edges are not taken as prepared, the bevels are read as a gap 11.547 wide and 10
        // deep, area 115.47. With a new V of 57.735 on top that makes 173.21, three times the
        // plain section, and a diagnostic on the weld tells of it.
        EXPECT_VOLUME(volume_of(w), (edge == B::Edge::Prepared ? 0.57 : 3 * 0.57) * v); // else in a gap as wide as a V
        std::vector<int> notes;
        for (const FREC_diagnostic& d : w->AskDiagnostics()) notes.push_back(d.code);
        EXPECT_EQ(notes, edge == B::Edge::Prepared ? std::vector<int>{} : std::vector<int>{Fault::groove_on_bevel});
    }
}

// What counts is what another weld holds between the limits of the new one. From the other side a full V comes up.
TEST_F(Groove, IsLaidWhereNoOtherLiesAndHoldsNothingOfThose) {
    // The first weld fills x = 0 to 57. Starting at 57 leaves 43 free, and ending 43 short asks
    // for the very stretch that is taken. Starting at 31 overlaps by 26 and must shrink to the
    // free 43. From below, 43 is counted from x = 100, so the weld would run from 57 to 0, where
    // the V's root is already open.
    const struct {
        double start, end; // of the second weld
        bool from_below;
        double length; // 0: refused
    } cases[] = {{57, 0, false, 43},
                 {0, 43, false, 0},
                 {31, 0, false, 43},
                 {43, 0, true, 0}}; // seen from below it runs the other way
    for (const auto& c : cases) {
        next_part(dir);
        auto plates = butt();
        weld(plates, [](B& b) { limits(b, 0, 43); });
        // For the case from below, the tops are replaced by the undersides, found as the faces
        // nearest to points at z = -10.
        for (Plate& p : plates)
            if (c.from_below)
                p.top = {pxlook(GEN_BVTPAD_find_closest_face(PX_ask_ptag_of_ky_eid(p.body),
                                                             Point3{50, &p == &plates[0] ? 25. : -25., -10} * mm))};
        const auto lay = [&] {
            return volume_of(weld(plates, [&](B& b) {
                                 shape(b, B::Types::VGroove, c.from_below ? 3.7 : 10, 60), limits(b, c.start, c.end);
                                 b.SetEdgeType(c.from_below ? B::Edge::NotPrepared : B::Edge::Prepared);
                             }).at(0));
        };
        if (c.length > 0) {
            EXPECT_VOLUME(lay(), c.length * v_area) << c.start;
        } else {
            EXPECT_EQ(code_of(lay), Fault::flare_filled) << c.start;
        }
    }
}

TEST_F(Groove, InSegmentsCutsItsPlatesOnce) {
    // Each method fixes two of the three values, and the 100 mm seam yields the third: three welds
    // of 20 with two gaps of 20 between them, a pitch of 40.
    for (const auto method :
         {B::SkipWeldMethod::NumberLength, B::SkipWeldMethod::NumberSpacing, B::SkipWeldMethod::SpacingLength}) {
        const auto plates = butt();
        const Features welds = weld(
            plates, [&](B& b) { three_segments(b), b.SetMethod(method), b.SetPrepareEdges(B::Prepare::WeldLimits); });
        ASSERT_EQ(welds.size(), 3u);
        for (const FEATURE_RECORD* w : welds) {
            EXPECT_VOLUME(volume_of(w), 1154.70);
            EXPECT_NEAR(attribute<double>(w, "PITCH"), 40, 1e-9);
            EXPECT_EQ(attribute<int>(w, "Number of Welds"), 3);
            // The last segment makes the cut for all of them. Were each to cut, they would compete
            // for the same edges.
            EXPECT_EQ(attribute<std::string>(w, "QV_PREPARED_EDGES"), w == welds.back() ? "Yes" : "No");
        }
        EXPECT_VOLUME(plates[0].lost(), v / 2);
        // The length worked out from number and spacing is not written back to its expression,
        // which still reads 3 although the segments are 20 long.
        EXPECT_EQ(open(welds[0])->GetSegmentLength()->ask_value(), method == B::SkipWeldMethod::NumberSpacing ? 3 : 20);
    }
}

TEST_F(Groove, InSegmentsKeepsItsGapsUntilTheyAreRecreated) {
    const auto plates = butt();
    Features welds = weld(plates, three_segments);
    erase(welds[1]);
    // The edit must not bring the deleted middle segment back, nor move the third one, which still
    // starts at x = 80.
    welds = change(welds[0], [](B& b) { edit(b.GetGrooveAngle(), 40); });
    ASSERT_EQ(welds.size(), 2u);
    EXPECT_NEAR(parms_of<WeldGrooveBCParms>(welds[1])->GetFirstLimitPoint().x, 80, 1e-6);
    EXPECT_VOLUME(plates[0].lost(), 1819.85);
    welds = change(welds[0], [](B& b) { b.SetRecreateDeletedWelds(true); });
    ASSERT_EQ(welds.size(), 3u);
    EXPECT_VOLUME(plates[0].lost(), 1819.85);

    erase(welds[2]); // the one that cuts
    // The job of cutting has to pass to a segment that is left, or the plates would be whole again
    // under the remaining welds.
    EXPECT_VOLUME(plates[0].lost(), 1819.85);
    welds = change(welds[0], [](B& b) { b.SetCreateSkipWelds(false); });
    ASSERT_EQ(welds.size(), 1u);
    // Without segments a single weld fills the full 100 mm at the 40 degrees set earlier.
    EXPECT_VOLUME(volume_of(welds[0]), 3639.70);
    EXPECT_VOLUME(plates[1].lost(), 1819.85);
    EXPECT_FALSE(Attr::GetUserAttribute(welds[0]->ask_tag(), "Number of Welds"));
}

TEST_F(Groove, InSegmentsCutsItsPlatesAlsoWhenOneOfThemFailsOrIsSuppressed) {
    const auto plates = butt();
    const Features welds = weld(plates, [](B& b) { three_segments(b), b.SetMethod(B::SkipWeldMethod::SpacingLength); });
    // Checks the state after an update: the third segment's error, the cut along the full length
    // of both plates, and the volume of the first two unless suppressed. A plate is 50 x 10 in
    // section, hence 500 times its length.
    const auto expect = [&](double length, int code) {
        UPDATE_do_update();
        EXPECT_EQ(welds.at(2)->AskLastError(), code);
        for (const Plate& p : plates) EXPECT_VOLUME(500 * length - volume_of(p.body), length * v_area / 2);
        for (const int i : {0, 1}) {
            if (!welds[i]->IsSuppressed()) { EXPECT_VOLUME(volume_of(welds[i]), 20 * v_area); }
        }
    };
    // The third segment would start at 80. On a seam of 60 it fails, though it is the one that
    // cuts, and the plates must still be cut along all 60.
    for (const double length : {60., 100.}) { // there is no room for the third, and then there is
        for (const int i : {0, 1})
            BREF_replace_body(*OM::find_as<BREF>(plates[i].body),
                              BREF::create(0, block({0, -50. * i, -10}, {length, 50 - 50. * i, 0})));
        expect(length, length < 100 ? Fault::no_room_for_segment : 0);
    }
    for (const int i : {1, 2}) {
        SUP_suppress_feature_list({&welds[i], 1}, true);
        expect(100, 0);
        SUP_suppress_feature_list({&welds[i], 1}, false);
        expect(100, 0);
    }
    EXPECT_VOLUME(volume_of(welds[2]), 20 * v_area);
    change(welds[0], [](B& b) { edit(b.GetGrooveAngle(), 40); });
    EXPECT_VOLUME(plates[0].lost(), 1819.85);
}

TEST_F(Groove, TellsWhereItsSegmentsWillLie) {
    GWELD_appl_data_s r;
    // Each pair holds the distance of a segment's start from the beginning and of its end from the
    // far end, the same form as the weld's limits. The flags in r choose which values are given,
    // and r keeps its values from call to call.
    const auto row = [&](double length, bool closed) {
        std::vector<std::array<double, 2>> ends;
        for (const auto& s : GWELD_compute_skip_weld_trim_locations(r, length, closed))
            ends.push_back({s.start, s.end});
        return ends;
    };
    // A closed path has as many gaps as welds, so each weld is (200 - 4 x 10) / 4 = 40 long. The
    // second runs from 50 to 90, which leaves 110 after it.
    r.number_of_welds.value = 4, r.spacing.value = 10, r.is_number_of_welds = r.is_spacing = true;
    EXPECT_EQ(row(200, true), (std::vector<std::array<double, 2>>{{0, 160}, {50, 110}, {100, 60}, {150, 10}}));
    EXPECT_EQ(r.segment_length.value, 40);
    r.is_number_of_welds = false, r.is_segment_length = true, r.segment_length.value = 20;
    // Steps of 30 put the fourth start at 90. Only 10 of its 20 fit, so it is cut short and ends
    // at 0 from the far end.
    EXPECT_EQ(row(100, false), (std::vector<std::array<double, 2>>{{0, 80}, {30, 50}, {60, 20}, {90, 0}}));
    r.is_spacing = false;
    EXPECT_EQ(row(100, false).size(), 4u);
    // With the number still 4 from before and a length of 20, the open path leaves (100 - 80) / 3
    // between welds, and this is written to the spacing's expression.
    EXPECT_NEAR(r.spacing.exp->ask_value(), 20. / 3, 1e-6);
}

TEST_F(Groove, SegmentsFollowTheFormulaOfTheirLength) {
    const auto plates = butt();
    EXP_expression* step = EXP_create_sys_exp_with_units_all_errors("10", Unit::length);
    // The formula gives 2 x 10 = 20 at first. The segments must keep the formula and not its
    // value, or raising step to 15 could not lengthen them to 30.
    const std::string twice = "2*" + step->ask_name();
    const Features welds = weld(plates, [&](B& b) { three_segments(b), EXP_edit_exp(*b.GetSegmentLength(), twice); });
    EXPECT_EQ(open(welds[0])->GetSegmentLength()->ask_rhs(), twice);
    edit(step, 15);
    UPDATE_do_update();
    ASSERT_EQ(welds.size(), 3u);
    for (const FEATURE_RECORD* f : welds) EXPECT_VOLUME(volume_of(f), 30 * v_area);
    EXPECT_VOLUME(plates[0].lost(), 50 * v_area);
}

TEST_F(Groove, ThatIsRefusedLeavesAllAsItWas) {
    // A and B are an ordinary pair that can be welded. The sheet, the pin and the plate with a
    // hole for that pin serve single cases below, each of which spoils the ordinary pair in one
    // way.
    const tag_t a = add("A", block({0, 0, -10}, {100, 50, 0})), c = add("B", block({0, -50, -10}, {100, 0, 0})),
                sheet = add("C", BV_BODY_create_sheet_rectangle(at(50, -25, 0), Z, X, 0.1, 0.05)),
                pin = add("D", rod(3, 10, at(50, 100, -10))),
                pierced = add("E", joint::without(block({0, 70, -10}, {100, 130, 0}), rod(3, 10, at(50, 100, -10))));
    const tag_list first{face(a, {50, 25, 0})}, second{face(c, {50, -25, 0})};
    const tag_t edge = pxlook(BV_FACE_ask_edges(PX_ask_ptag_of_ky_eid(second[0])).front());
    // Each entry pairs the expected code with the change that provokes it. Limits of 60 and 60 use
    // up more than the 100 mm seam, and at 170 degrees half the groove is 10 x tan 85, about 114
    // wide, on plates of 50.
    const std::pair<int, Setting> cases[] = {
        {Fault::path_too_short, [](B& b) { limits(b, 60, 60); }},
        {Fault::plate_without_faces, [](B& b) { b.GetFaceSet2()->Clear(); }},
        {Fault::plate_without_faces, [&](B& b) { pick(b.GetFaceSet2(), {edge}); }},
        {Fault::sheet_to_prepare,
         [&](B& b) {
             pick(b.GetFaceSet2(), {face(sheet, {50, -25, 0})});
         }},
        {Fault::groove_tops_opposed,
         [&](B& b) { // the walls that touch
             pick(b.GetFaceSet1(), {face(a, {50, 0, -5})});
             pick(b.GetFaceSet2(), {face(c, {50, 0, -5})});
         }},
        {Fault::groove_depth, [](B& b) { edit(b.GetPenetrationDepth(), 0); }},
        {Fault::groove_angle, [](B& b) { edit(b.GetGrooveAngle(), 180); }},
        {Fault::groove_angle, [](B& b) { edit(b.GetGrooveAngle(), 0); }},
        {Fault::groove_radius, [](B& b) { shape(b, UGroove, 4, 20, 4); }},
        {Fault::groove_contour, [](B& b) { b.SetContourType(B::Contour::Concave), edit(b.GetContourHeight(), 8); }},
        {Fault::groove_without_width, [](B& b) { b.SetType(SquareButt), opening(b, 0); }},
        {Fault::groove_without_width, [](B& b) { opening(b, -1); }},
        {Fault::groove_off_plate, [](B& b) { edit(b.GetGrooveAngle(), 170); }}, // wider than the plates
        {KYR::Weld::Groove::walls_cross,
         [&](B& b) { // a V that is wider than the pin
             // At the surface the V reaches 10 x tan 30 = 5.77 to each side, but the pin has a
             // radius of only 3.
             pick(b.GetFaceSet1(), {face(pierced, {10, 100, 0})});
             pick(b.GetFaceSet2(), {face(pin, {50, 100, 0})});
         }},
        {Fault::groove_not_flared, [](B& b) { shape(b, FlaredVGroove, 5); }},
        {Fault::no_tolerance, [](B& b) { b.SetDistanceTolerance(0); }},
        {Fault::weld_not_made, [](B& b) { b.SetType(B::Types(77)); }},
        {Fault::penetration_without_opening, [](B& b) { b.SetIsRootPenetration(true); }},
        {Fault::negative_limit, [](B& b) { limits(b, -5, 0); }},
        {Fault::no_segments, [](B& b) { three_segments(b), edit(b.GetNumberOfWelds(), 0); }},
    };
    for (const auto& [code, set] : cases) {
        const auto b = prepare(first, second, set);
        // Counted after the builder is filled, since the builder owns objects too; a refused
        // commit must add nothing to them and take nothing away.
        const std::size_t before = count();
        EXPECT_EQ(code_of([&] { b->Commit(); }), code);
        EXPECT_EQ(count(), before) << code;
    }
    // The first good weld still gets the first identifier, so the refusals above have used none
    // up.
    EXPECT_EQ(attribute<std::string>(commit(*prepare(first, second)).at(0), "ID"), "SPW1");
}

TEST_F(Groove, ThatIsRefusedForItsSizeTellsTheLimit) {
    try {
        // The radius of 6 does not fit a depth of 4.5, and the message must end with that bound so
        // that the user knows what is possible.
        weld(butt(), [](B& b) { shape(b, UGroove, 4.5, 20, 6); });
        FAIL();
    } catch (const Error::Exception& e) { EXPECT_TRUE(std::string(e.what()).ends_with(" 4.5")) << e.what(); }
}

TEST_F(Groove, BetweenSheetsLiesOnTheSideThatIsAskedFor) {
    const auto sheet = [](double y, const Vector3& normal) {
        return tag_list{ES_solid_ask_faces(
            BREF::create(0, BV_BODY_create_sheet_rectangle(at(50, y, 0), normal, X, 0.1, 0.05)).ask_tag())};
    };
    // A sheet has no inside to tell top from bottom, so its normal decides. These two point
    // opposite ways, which is refused until the first one is turned.
    const auto b = prepare(sheet(25, Z), sheet(-25, -Z), [](B& b) { b.SetPrepareEdges(B::Prepare::None); });
    EXPECT_EQ(code_of([&] { b->Commit(); }), Fault::groove_tops_opposed);
    b->SetDirectionVector1(true);
    // With both tops now facing down, the groove goes up from the sheets: 10 mm, or 0.01 in the
    // kernel's metres.
    EXPECT_NEAR(BV_TOPOL_find_box(PX_ask_ptag_of_ky_eid(FREC_ask_body_eid(*commit(*b).at(0)))).hi.z, 0.01, 1e-6);
}

// ---- components ---------------------------------------------------------------------------------------------------

struct Components : Assembly, testing::WithParamInterface<int> {
    // Three plates lie side by side along y as separate components, so the middle one has two
    // seams. The parameter selects how a weld gets its own copy of them; with 2 the copies are
    // promotions.
    void SetUp() override {
        Assembly::SetUp();
        PMAN_set("Weld_GrooveDataLinkMethod", std::to_string(GetParam()));
        for (const int i : {0, 1, 2}) {
            components.push_back(add(std::string(1, char('A' + i)), block({0, 50. * i, -10}, {100, 50. * i + 50, 0})));
            tops.push_back({face(components.back(), {50, 50. * i + 25, 0})});
        }
    }
    void TearDown() override { PMAN_set("Weld_GrooveDataLinkMethod", "1"); }
    tag_list components;
    std::vector<tag_list> tops;
};
TEST_P(Components, AreCutAsCopiesThatTwoWeldsShare) {
    FEATURE_RECORD *first = commit(*prepare(tops[0], tops[1])).at(0),
                   *second = commit(*prepare(tops[1], tops[2])).at(0);
    const Features links = GWELD_get_WeldFsetParms_children(first).links;
    ASSERT_EQ(links.size(), 2u);
    // The second weld takes over the first one's copy of the middle plate. With a copy each,
    // neither would show both cuts.
    EXPECT_EQ(GWELD_get_WeldFsetParms_children(second).links.at(0), links[1]);
    EXPECT_EQ(PROM_is_prom_frec(*links[0]), GetParam() == 2);
    EXPECT_VOLUME(50000 - volume_of(links[1]), v);
    // The cuts are made in the copies: the component keeps its 50000 and its part is not even
    // marked as modified.
    EXPECT_VOLUME(volume_of(ES_solid_ask_body(tops[1][0])), 50000);
    EXPECT_FALSE(OM_is_part_modified(OCC_ask_prototype_of_occ(components[1])));
    EXPECT_EQ(Weld::AskConnectedPartTitles(second->ask_tag()), (std::vector<std::string>{"B", "C"}));
    EXPECT_EQ(FILLWELD_ask_bodies_in_parts({&components[0], 1}).empty(),
              GetParam() == 2); // the promotion stands for it
    EXPECT_EQ(GWELD_ask_occ_of_promoted_entity(FREC_ask_body_eid(*links[0]), OCC_ask_prototype_of_occ(tops[0][0])),
              GetParam() == 2 ? tops[0][0] : 0);
    // The parents are reported as the faces picked on the components, not as those of the linked
    // copies.
    EXPECT_EQ(parms_of<WeldGrooveBCParms>(first)->AskParentFaces().faces, (std::vector{tops[0], tops[1]}));

    change(first, [](B& b) { edit(b.GetGrooveAngle(), 40); });
    EXPECT_EQ(GWELD_get_WeldFsetParms_children(first).links, links);
    EXPECT_FALSE(GWELD_is_vexil_link_broken(links[0]));
    remove(components[0]);
    EXPECT_TRUE(GWELD_is_vexil_link_broken(links[0]));
    EXPECT_TRUE(GWELD_are_links_broken(first->GetParms()));
    // Once its component is gone the link is broken, but the weld keeps the shape from its last
    // edit.
    EXPECT_VOLUME(volume_of(first), 3639.70);
}
TEST_P(Components, ComeAsWholeBodiesOnlyOnceTheyAreToBeCut) {
    const auto b = prepare(tops[0], tops[1], [](B& b) { b.SetPrepareEdges(B::Prepare::None); });
    // The faces are linked before the commit here, and the commit must reuse that link: the
    // recorded seed is the same face.
    const tag_t seed = b->CreateLinkedFaces(0);
    FEATURE_RECORD* w = commit(*b).at(0);
    GWELD_appl_data_s record = Weld::ReadGroove(*w);
    EXPECT_EQ(record.first_set.seed_face, seed);
    EXPECT_TRUE(B::AliveFaces(record));
    const tag_t linked_face = GWELD_get_WeldFsetParms_children(w).links.at(0)->ask_tag();
    EXPECT_TRUE(parms_of<EXTRACT_face_parms>(OM::find_as<FEATURE_RECORD>(linked_face)));
    {
        // The conversion is tried on a record inside an undo scope, because the real edit below
        // should start from face links again. The index 1 stands for the second set.
        const UNDO_scope trial;
        EXPECT_TRUE(B::ConvertExtractFace(1, record));
        B::ReplaceCollectorRules(1, record);
        EXPECT_EQ(GWELD_get_entities_from_collector(record.second_set.faces), tops[1]);
    }
    change(w, [](B& b) { b.SetPrepareEdges(B::Prepare::EntireLength); });
    // Turning preparation on makes the edit exchange the face link for a whole body, as only that
    // can lose volume.
    EXPECT_VOLUME(50000 - volume_of(GWELD_get_WeldFsetParms_children(w).links.at(0)), v / 2);
}
TEST_P(Components, AndTheirLinksAreKnownToOtherLibraries) {
    FEATURE_RECORD* w = commit(*prepare(tops[0], tops[1])).at(0);
    auto& parms = *parms_of<WeldGrooveBCParms>(w);
    const Features links = GWELD_get_WeldFsetParms_children(w).links;
    const GWELD_appl_data_s record = Weld::ReadGroove(*w);
    const bool promotes = GetParam() == 2;
    // Asking for a link to faces that the weld has already linked gives back the weld's own link,
    // not a second one.
    EXPECT_EQ((promotes ? GWELD_create_body_promotion : GWELD_create_face_links)(tops[0]).links, Features{links[0]});
    EXPECT_EQ((promotes ? GWELD_edit_body_promotion : GWELD_edit_face_links)(tops[1], links).links, Features{links[1]});
    EXPECT_EQ(GWELD_edit_face_links(GWELD_get_entities_from_collector(record.first_set.faces), links).links.size(), 1u);
    const Features single = GWELD_create_extracted_face_links(tops[0]).links; // of the one face
    EXPECT_EQ(GWELD_create_flared_face_links(tops[0]).links, single);
    EXPECT_EQ(GWELD_edit_flared_face_links(tops[0], single).links, single);
    // A link to the single face is a feature apart from the weld's, and the edit given the weld's
    // links must not return it.
    EXPECT_NE(GWELD_edit_extracted_face_links(tops[0], links).links, single); // which is later than the weld's own

    tag_list ways;
    // The two sets lie in different components, so two transforms are expected. The call for
    // sections after it is given an empty list.
    GWELD_ask_xforms_from_collectors(ways, std::array{record.first_set.faces, record.second_set.faces});
    EXPECT_EQ(ways.size(), 2u);
    GWELD_ask_xforms_from_sections(ways, {});
    const PartOccurrences at = parms.AskPartOccurrences();
    EXPECT_EQ(at.occurrences, (tag_list{components[0], components[1]}));
    EXPECT_FALSE(at.missing);
    const auto [x, y, z] = parms.GetConnectionFinderWeldMatrix().axes; // one of them runs along the weld
    EXPECT_NEAR(std::max({std::abs(x.x), std::abs(y.x), std::abs(z.x)}), 1, 1e-6);
}

INSTANTIATE_TEST_SUITE_P(Groove, Components, testing::Values(1, 2));

TEST_F(Groove, PromotesNothingWhereTheSiteForbidsIt) {
    const tag_t top = face(add("A", block({0, 0, -10}, {100, 50, 0})), {50, 25, 0});
    PMAN_set("Assemblies_AllowPromotions", "no");
    EXPECT_EQ(code_of([&] { GWELD_create_body_promotion({&top, 1}); }), Fault::promotions_not_allowed);
    // The preference is set back because it would otherwise forbid promotions in later tests.
    PMAN_set("Assemblies_AllowPromotions", "yes");
}

// ---- dialogs and other libraries ----------------------------------------------------------------------------------

TEST_F(Groove, ShowsItsPathAndOutlineBeforeItIsMade) {
    const auto plates = butt(10, 4);
    const auto b = prepare(plates[0].top, {});
    // Only one plate has been picked so far. The path reports that as a code and does not throw,
    // so the same builder can go on once the second is there.
    EXPECT_EQ(b->ManagePath(), Fault::plate_without_faces);
    pick(b->GetFaceSet2(), plates[1].top);
    limits(*b, 0, 30);
    ASSERT_EQ(b->ManagePath(), 0);
    EXPECT_NEAR(b->GetEndDistance()->AskLocation()->point.x, 70, 1e-6);
    const auto [code, outline] = b->CreateSectionShape();
    ASSERT_EQ(code, 0);
    // The section is a 60 degree V widened by the gap of 4: an equilateral triangle with sides of
    // 11.547, so 34.64 round, plus 4 at the top and 4 at the root.
    EXPECT_NEAR(DIE_ADD_ask_arc_length(outline), 8 + 3 * v_area / 5, 1e-6);
    EXPECT_TRUE(b->AreFacesPerpendicular(21));
    b->SetSeedFace1(OM::Ref<OM::Object>::of(plates[0].top[0]));
    EXPECT_EQ(b->FaceRefOfSeedFace(true), plates[0].top[0]);

    // Two bars of radius 10 touch along y = 0. At a depth of 6 each surface is 10 - 8 = 2 away, so
    // the outline has a straight side of 4 and two arcs of 10 x asin 0.6. The seed point at z = -6
    // puts the weld below the touching line.
    const auto bar = [](double y) { return imported(rod(10, 100, at(0, y, 0), X), {{50, y, 10}}).top; };
    const auto flared = prepare(bar(-10), bar(10), [](B& b) {
        shape(b, FlaredVGroove, 6), b.SetSeedPoint1({50, -2, -6});
    });
    EXPECT_NEAR(DIE_ADD_ask_arc_length(flared->CreateSectionShape().curve), 4 + 20 * std::asin(0.6), 1e-3);
    EXPECT_NEAR(BV_TOPOL_find_box(PX_ask_ptag_of_ky_eid(FREC_ask_body_eid(*commit(*flared).at(0)))).lo.z, -0.006, 1e-6);
}

TEST_F(Groove, HasItsValuesChecked) {
    using Record = GWELD_appl_data_s;
    // Each entry spoils a fresh copy of a sound record, so the cases do not add up. Where two
    // values are wrong, as with an angle of 200 and a depth of 0, the code shows which check comes
    // first.
    const std::pair<int, std::function<void(Record&)>> cases[] = {
        {0, [](Record&) {}},
        {Fault::groove_angle,
         [](Record& r) { r.section.groove_shape = GWELD_shape::j, r.section.groove_angle.value = 90; }},
        {Fault::groove_radius,
         [](Record& r) { r.section.groove_shape = GWELD_shape::u, r.section.groove_radius.value = 10; }},
        {Fault::groove_depth,
         [](Record& r) { r.section.groove_angle.value = 200, r.section.penetration_depth.value = 0; }},
        {Fault::negative_limit,
         [](Record& r) { // a groove too narrow for any contour does not hide the limit
             r.section.groove_angle.value = 0, r.section.contour_shape = Weld::Contour::convex;
             r.section.has_root_opening = true, r.start_distance.value = -1;
         }},
        {Fault::groove_segments,
         [](Record& r) {
             // The text is what counts: 2.5 welds are refused although the value beside it is a
             // whole 2.
             r.skip_method = GWELD_method::skip, r.is_number_of_welds = true, r.number_of_welds = {nullptr, "2.5", 2};
         }},
    };
    Record sound;
    sound.section.penetration_depth.value = 10;
    sound.section.groove_angle.value = 60;
    sound.section.groove_radius.value = 4;
    for (const auto& [code, spoil] : cases) {
        Record r = sound;
        spoil(r);
        EXPECT_EQ(GWELD_check_data(r).code, code);
    }
    sound.section.contour_shape = Weld::Contour::concave;
    // For this section the bound comes to a third of the depth of 10.
    EXPECT_NEAR(GWELD_ask_max_contour_height(sound), 10. / 3, 1e-9);
}

TEST_F(Groove, IsMadeAndEditedByTheOlderBuilderToo) {
    const auto plates = butt();
    GWELD_appl_data_s record;
    const auto picking = prepare(plates[0].top, plates[1].top);
    record = picking->CreateApplicationData();
    // The record decides what happens: with no feature in it a weld is made, and with frec set
    // that same weld is edited and returned.
    const auto run = [&] {
        const std::unique_ptr<WeldGrooveFeatBuilder, Destroy> b(
            OM::find_as<WeldGrooveFeatBuilder>(GWELD_create_feature_builder(record)));
        return OM::find_as<FEATURE_RECORD>(b->Commit());
    };
    FEATURE_RECORD* w = run();
    EXPECT_VOLUME(volume_of(w), v);
    EXPECT_EQ(attribute<std::string>(w, "ID"), "SPW1");
    record.frec = w;
    // The record is read back from the weld first, so that the new angle is the one thing the
    // second run changes.
    ASSERT_EQ(GWELD_read_parms(record), 0);
    record.section.groove_angle.text = "40";
    EXPECT_EQ(run(), w);
    EXPECT_VOLUME(plates[0].lost(), 1819.85);
}

TEST_F(Groove, LendsItsServicesToOtherLibraries) {
    // Angles are in radians and the radius in millimetres, which are turned into the kernel's
    // metres.
    const auto arc = [](double radius, double from, double to) {
        const Weld::Owned circle(BV_CIRCLE_create({}, Z, X, radius * mm));
        return kfp_bv_edge(Weld::Owned(BV_CURVE_trim(circle, {from, to})));
    };
    const tag_t inner = arc(50, 0, 1), outer = arc(52, 0.5, 2);
    // The arcs share only the angles from 0.5 to 1. The stations on both must start and stop
    // there, each on its own radius.
    const auto stations = GWELD_compute_common_stations(inner, outer).points;
    EXPECT_NEAR(stations[0].front().y, 50 * std::sin(0.5), 1e-6);
    EXPECT_NEAR(stations[1].back().y, 52 * std::sin(1), 1e-6);
    // Each end grows by 10, which on a radius of 50 is 0.2 radians. The arc now ends at 1.2, and
    // its length is 50 + 2 x 10 = 70.
    GWELD_edit_curve_length(inner, 10, GWELD_ends::both);
    EXPECT_NEAR(GWELD_ask_curve_end_point(inner, true).y, 50 * std::sin(1.2), 1e-6);
    EXPECT_NEAR(DIE_ADD_ask_arc_length(GWELD_normalize_curve(inner)), 70, 1e-3);
    EXPECT_EQ(GWELD_round_value(-1.004), -0.99);
    EXPECT_NEAR(GWELD_ask_face_radius(imported(rod(10, 100, {}, X), {{50, 0, 10}}).top[0]), 10, 1e-9);

    // An arc length of 5 on a radius of 50 is an angle of 0.1.
    const double on_arc = 50 * 0.1;
    EXPECT_LT(distance(GWELD_ask_section_point(arc(50, 0, 1), on_arc), {50 * std::cos(0.1), 50 * std::sin(0.1), 0}),
              1e-6);
    EXPECT_LT(distance(GWELD_ask_point_on_curve({0, 80, 0}, arc(50, 0, 3)), {0, 50, 0}), 1e-6);
    EXPECT_NEAR(GWELD_ask_crv_tangent_at_point(arc(50, 0, 3), {0, 50, 0}).x, -1, 1e-9);

    // A cut 2 wide runs in from one end up to x = 100, so the sheet stays in one piece. Its two
    // long sides, at y = 0 and y = -2, are the edges to be found.
    const Weld::Owned slotted(
        sheet_towards(combined(block({0, -50, -1}, {150, 50, 0}), block({-1, -2, -2}, {100, 0, 1}), BV_subtract), Z));
    const auto sides = GWELD_find_common_edges_between_two_sheets(slotted, {50, 20, 0}, 0.0254);
    ASSERT_EQ(sides.edges[0].size() + sides.edges[1].size(), 2u);
    EXPECT_NEAR(BVP_EDGE_get_mid_point(sides.edges[1][0]).y, -0.002, 1e-9);

    FEATURE_RECORD *w = weld(butt(), [](B&b) { limits(b, 10, 0); }).at(0), *set = Weld::SetOf(*w);
    const tag_t body = GWELD_ask_feat_body(w->ask_tag()), start = FREF_find_face_of_index(*w, 1);
    const auto* top = OM::find_as<FREF>(FREF_find_face_of_index(*w, 108));
    GWELD_set_display_hatching(body, 10, 0, 0);
    EXPECT_TRUE(top->GetHatching().empty());
    GWELD_refresh_grid_display(body, 10);
    EXPECT_FALSE(top->GetHatching().empty());
    GWELD_update_display_info_faces(body, 0, 0);
    EXPECT_EQ(FILLWELD_ask_display_info(PX_ask_ptag_of_ky_eid(start))->type, FILLWELD_face_type_t::start_at_path_end);
    const auto near = GWELD_range_point_and_face_set({50, 0, 5}, tag_list{top->ask_tag()});
    EXPECT_NEAR(near->distance, 5, 1e-6);
    // Assigning zero leaves no attribute, while 3 does. A null attribute, further down, does exist
    // although it holds no value.
    GWELD_assign_int_attribute(w->ask_tag(), "PASSES", 0);
    EXPECT_FALSE(Attr::GetUserAttribute(w->ask_tag(), "PASSES"));
    GWELD_assign_int_attribute(w->ask_tag(), "PASSES", 3);
    EXPECT_EQ(attribute<int>(w, "PASSES"), 3);
    GWELD_delete_attribute(w->ask_tag(), "PASSES", Attr::Type::integer);
    GWELD_assign_null_attribute(w->ask_tag(), "CHECKED");
    GWELD_assign_str_attribute(w->ask_tag(), "WELDER", "A");
    EXPECT_EQ(attribute<std::string>(w, "WELDER"), "A");
    EXPECT_FALSE(Attr::GetUserAttribute(w->ask_tag(), "PASSES"));
    EXPECT_TRUE(Attr::GetUserAttribute(w->ask_tag(), "CHECKED"));
    GWELD_appl_data_s fixed;
    fixed.output_type = GWELD_output::fixed;
    GWELD_set_color_attribute(w->ask_tag(), fixed);
    EXPECT_EQ(ES_ask_entity_color(body), WELD_ask_pref_non_assoc_color());
    // An empty list takes the weld out of its set, so this comes last.
    GWELD_edit_fset(*set, {});
    EXPECT_FALSE(Weld::SetOf(*w));
}

TEST_F(Groove, StartsWhereAMeasurementSaysButItsSegmentsDoNotShareThat) {
    const tag_t from = ES_create_point_in_part(part, {0, 0, 0}), to = ES_create_point_in_part(part, {10, 0, 0});
    MEASURE_create_distance(part, "free", from, to);
    FEATURE_RECORD* w = weld(butt(), [](B& b) { EXP_edit_exp(*b.GetStartDistance()->GetExpression(), "free"); }).at(0);
    OM::find_as<POINT>(to)->SetPosition({20, 0, 0});
    // Moving the point does not by itself start an update; it is logged by hand so that the
    // measurement, and with it the weld, is worked out anew. The start goes from 10 to 20 and
    // leaves 0.8 of the seam.
    UPDATE_log_object_to_update(to);
    UPDATE_do_update();
    EXPECT_VOLUME(volume_of(w), 0.8 * v);
    // The segments get the number 20 as text in place of the name of the measurement.
    EXPECT_EQ(Weld::ReadGroove(*change(w, three_segments).at(2)).start_distance.text, "20");
}

TEST_F(Groove, GoesToAnotherPartUnlessThatHasItsIdentifier) {
    weld(butt());
    const tag_t other = PART_create(dir / "other.prt", 0);
    CONTEXT_set_root_part_quiet(other);
    const Features taken = FREC_import_features(part, other);
    UPDATE_do_update();
    // The import brings the plates along, so the weld is searched for among the features. It must
    // be editable in its new part and cut the plate there.
    const auto copy = std::ranges::find_if(taken, GWELD_is_a_GrooveWeld_frec);
    ASSERT_NE(copy, taken.end());
    EXPECT_VOLUME(volume_of(change(*copy, [](B& b) { edit(b.GetGrooveAngle(), 40); }).at(0)), 3639.70);
    EXPECT_VOLUME(volume_of(taken[0]), 50000 - 1819.85);
    // The other part already holds a weld with this identifier, so a second import is refused.
    EXPECT_EQ(code_of([&] { FREC_import_features(part, other); }), Fault::pasted_id_exists);
}

TEST_F(Groove, IsMeasuredInInchesInSuchAPart) {
    CONTEXT_set_root_part_quiet(PART_create(dir / "inches.prt", 1));
    // The blocks are given in millimetres: 101.6 is 4 inches and 12.7 is half an inch. A V of
    // depth 0.5 then has 0.25 x tan 30 x 4 = 0.57735 cubic inches, while the length of its
    // centreline reads 4.
    const std::array plates{imported(block({0, 0, -12.7}, {101.6, 50, 0}), {{50, 25, 0}}),
                            imported(block({0, -50, -12.7}, {101.6, 0, 0}), {{50, -25, 0}})};
    const FEATURE_RECORD* w = weld(plates, [](B& b) { shape(b, VGroove, 0.5, 60); }).at(0);
    EXPECT_NEAR(attribute<double>(w, "Weld Volume"), 0.57735 * std::pow(25.4, 3), 0.01); // kept in mm3 in any part
    EXPECT_NEAR(DIE_ADD_ask_arc_length(GWELD_ask_centerline_curve(w)), 4, 1e-6);
}
} // namespace
