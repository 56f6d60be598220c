// Joints are limited and split, edited and painted, and follow their plates.
#include "host/geometry/loft.h"
#include "host/geometry/make_curve.h"
#include "host/part/occurrence.h"
#include "weld/kinds/joint/faults.h"
#include "yard.h"

using namespace structure;

namespace {
struct LongTee : Yard { // each plate in a part of its own, from where it can be made longer
    std::array<FEATURE_RECORD*, 2> plates{};
    // These are the plates as they occur in the assembly, in the order of plates: 0 is the base, 1
    // the web.
    tag_list bodies;
    void SetUp() override {
        Yard::SetUp();
        const std::array<toy::Data, 2> sizes{toy::Data{{"1000", "200", "10"}}, toy::Data{{"1000", "12", "100"}}};
        for (const std::size_t i : {0, 1}) {
            const auto file = dir / (i ? "web.prt" : "base.prt");
            // A plate is built in its own file, so that file has to be the root part while it is
            // made. The assembly becomes root again after the loop, before the tests create
            // joints.
            CONTEXT_set_root_part_quiet(PART_create(file, 0));
            plates[i] = toy::make<toy::Plate>(sizes[i]);
            UPDATE_do_update();
            mark(FREC_ask_body_eid(*plates[i]), i ? Y : Z);
            // The web is moved by 90 along y and 10 up. It thus stands on the base, with its mold
            // face at y = 90 + 12 = 102.
            OCC_add_component(part, file, get_translation_matrix(0, 90. * i, 10. * i), "PLATE");
        }
        CONTEXT_set_root_part_quiet(part);
        for (const FEATURE_RECORD* f : plates)
            bodies.push_back(OCC_ask_occurrences_of_entity(FREC_ask_body_eid(*f)).at(0));
    }
    // Both plates get the new length, so the joint can follow over the whole of it. The update has
    // to succeed; tests that expect a joint to fail edit the expressions themselves.
    void lengthen(const char* to) const {
        for (const FEATURE_RECORD* f : plates) EXP_edit_exp(toy::formula(*f, 0), to);
        ASSERT_EQ(UPDATE_do_update().code, 0);
    }
    // The limits go to the selected joints, so the selection comes first, and LimitsChange comes
    // last, when both expressions have their new values.
    static void limit(JointBuilder& b, const char* start, const char* end) {
        b.GetJoint()->Set(previews(b));
        EXP_edit_exp(*b.GetLimits()->GetStart()->GetExpression(), start);
        EXP_edit_exp(*b.GetLimits()->GetEnd()->GetExpression(), end);
        b.LimitsChange(b.GetLimits());
    }
    // Welds of 150 with 90 between them start every 240. On a length of 1000 that makes four full
    // welds, the last ending at 870, and a fifth from 960 that is only 40 long.
    FEATURE_RECORD* skip_joint() const {
        JointBuilder& b = shown(bodies);
        b.SetSplitLength(150);
        b.SetSpacingLength(90);
        split(b, SplitType::Skip);
        return commit(b).at(0);
    }
};
} // namespace

// None keeps just the part between the limits, 1000 - 100 - 250 = 650, while Limits also keeps the
// pieces outside them. Skip divides what lies between: 650 is a weld of 300, a space of 100 and a
// rest of 250. With lengths of zero Skip leaves the joint whole.
TEST_F(LongTee, ThePreviewAndTheFeatureHaveTheSameSegments) {
    const struct {
        SplitType type;
        const char *start, *end;
        double weld, spacing;
        Numbers lengths;
    } cases[] = {{SplitType::EqualSegments, "0", "0", 0, 0, {250, 250, 250, 250}},
                 {SplitType::None, "100", "250", 0, 0, {650}},
                 {SplitType::Limits, "100", "250", 0, 0, {100, 650, 250}},
                 {SplitType::Limits, "0", "250", 0, 0, {750, 250}},
                 {SplitType::Limits, "0.03", "250", 0, 0, {749.97, 250}},
                 {SplitType::Skip, "0", "0", 150, 90, {150, 150, 150, 150, 40}},
                 {SplitType::Skip, "100", "250", 300, 100, {300, 250}},
                 {SplitType::Skip, "0", "0", 0, 0, {1000}}};
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        JointBuilder& b = shown(bodies);
        b.SetNumberSegments(4);
        b.SetSplitLength(c.weld);
        b.SetSpacingLength(c.spacing);
        limit(b, c.start, c.end);
        split(b, c.type);
        EXPECT_EQ(lengths(previews(b)), c.lengths);
        // A start limit of 0.03 would cut off a piece too short to keep. It is left out and
        // reported, and the next piece still starts at the limit: 1000 - 0.03 - 250 = 749.97.
        EXPECT_EQ(b.AskList(List::small_segments).size(), c.lengths[0] == 749.97 ? 1u : 0u);
        const FEATURE_RECORD* f = commit(b).at(0);
        EXPECT_EQ(lengths(curves(f)), c.lengths);
        // The end limit alone can decide this, because each case with a start limit has an end
        // limit too.
        EXPECT_EQ(joint(f).GetMasterJoint()->IsLimited(), c.end != std::string("0"));
    }
}

// The ring is closed, so the last weld also needs its space before the first. The fourth starts at
// 3 * 50 = 150 and could run for 38.4956; less the space of 10 it is 28.4956.
TEST_F(Yard, SkipWeldsRoundABarKeepTheirDistanceAlsoFromTheFirst) {
    const tag_t base = plate({0, 0, 0}, {300, 200, 10}, Z),
                bar = BREF::create(part, BV_BODY_create_solid_cyl(Point3{100, 100, 10} * mm, Z, Y, 30 * mm, 0.1))
                          .ask_tag();
    JointBuilder& b = shown({base, bar});
    b.SetSplitLength(40);
    b.SetSpacingLength(10);
    split(b, SplitType::Skip);
    EXPECT_EQ(lengths(curves(commit(b).at(0))), (Numbers{40, 40, 40, 28.4956})); // of 188.4956
}

// The fault shown by the split and the one thrown by the commit can differ: Length with a negative
// length shows none but cannot be committed. The web stands upright all along, so its angle runs
// from 90 to 90 and a step of 25 finds nowhere to split.
TEST_F(LongTee, ASplitThatCannotBeLeavesNothing) {
    const struct {
        SplitType type;
        int segments;
        double angle;
        int shown, committed;
    } cases[] = {{SplitType::Length, 4, 5, 0, Fault::no_joint_curve},
                 {SplitType::EqualSegments, 1, 5, 0, Fault::too_few_segments},
                 {SplitType::Angle, 2, 25, Fault::split_gives_one_piece, Fault::split_gives_one_piece},
                 {SplitType::Angle, 2, -5, Fault::split_gives_one_piece, Fault::split_gives_one_piece},
                 {SplitType::ComputedAngle, 2, 5, Fault::no_bevel_handler, Fault::no_bevel_handler},
                 {SplitType::Skip, 2, 5, Fault::split_gives_one_piece, Fault::no_joint_curve}}; // of -37 each
    const std::size_t before = leftovers();
    for (const auto& c : cases) {
        JointBuilder& b = shown(bodies);
        // A new component as destination makes the failed commit prove more: no component may be
        // left over, and the work part has to be the assembly again.
        b.SetDestination(Destination::NewComponent);
        b.SetNumberSegments(c.segments);
        b.SetSplitAngle(c.angle);
        b.SetSplitLength(-37);
        split(b, c.type);
        EXPECT_EQ(b.GetErrorCode(), c.shown);
        EXPECT_EQ(b.GetErrorMessageStrings(), c.angle == 25 ? Texts{"Angle range 90.0 - 90.0"} : Texts{});
        EXPECT_EQ(code_of([&] { b.Commit(); }), c.committed);
        b.Destroy();
        EXPECT_EQ(leftovers(), before);
        EXPECT_EQ(CONTEXT_ask_work_part(), part);
    }
}

TEST_F(LongTee, LimitsThatLeaveNothingOfTheJointAreRefused) {
    JointBuilder& crossed = shown(bodies);
    // The start limit of 600 and the end limit of 500 are measured from opposite ends and together
    // exceed the length of 1000.
    limit(crossed, "600", "500");
    EXPECT_EQ(code_of([&] { crossed.Commit(); }), Fault::no_joint_curve);
    crossed.Destroy();
    JointBuilder& b = shown(bodies);
    limit(b, "100", "250");
    const FEATURE_RECORD* f = commit(b).at(0);
    // The limits take 100 + 250 = 350 of a joint that is now only 300 long. The feature reports
    // the fault and keeps its last good curve of 650.
    for (const FEATURE_RECORD* plate : plates) EXP_edit_exp(toy::formula(*plate, 0), "300");
    UPDATE_do_update();
    EXPECT_EQ(f->AskLastError(), Fault::no_joint_curve);
    EXPECT_EQ(lengths(curves(f)), Numbers{650});
}

TEST_F(LongTee, SegmentsKeepTheirTagsAndIdentifiersWhenThePlatesChange) {
    FEATURE_RECORD* f = skip_joint();
    const tag_list old = curves(f);
    EXPECT_EQ(number(old[0], "PITCH"), 240);
    EXPECT_EQ(f->GetParms()->ask_name_prefix(), "Welding Joint Split");
    // While the joint has several segments, identifier and length belong to these and not to the
    // feature. Further down, with one segment left, the feature has the identifier itself.
    EXPECT_FALSE(Attr::HasUserAttribute(f->ask_tag(), "ID") || Attr::HasUserAttribute(f->ask_tag(), "Length"));

    // Five steps of 240 reach 1200, so a sixth weld of 100 fits in. The fifth grows from 40 to 150
    // but keeps its tag and name; only the sixth is new.
    lengthen("1300");
    EXPECT_EQ(told({f}), (Texts{"T-joint J_0 150", "T-joint J_1 150", "T-joint J_2 150", "T-joint J_3 150",
                                "T-joint J_4 150", "T-joint J_5 100"}));
    EXPECT_TRUE(std::ranges::equal(old, tag_span(curves(f)).first(5)));
    EXPECT_EQ(std::get<int>(Attr::GetUserAttribute(old[0], "Number of Welds")->value), 6);

    // The second weld would start at 240, beyond the end of the plates, so its curve is deleted
    // and the first one alone stays.
    lengthen("200");
    EXPECT_EQ(told({f}), Texts{"T-joint J_0 150"});
    EXPECT_EQ(TextOf(f->ask_tag(), "ID"), "J_0");
    EXPECT_FALSE(OM::find(old[1]));
    UPDATE_log_object_to_delete(f->ask_tag());
    UPDATE_do_update();
    EXPECT_EQ(leftovers(), 2u); // the components
}

TEST_F(LongTee, AnEditChangesTheJointOnlyWhenItIsCommitted) {
    FEATURE_RECORD* f = skip_joint();
    const tag_list old = curves(f);
    const std::size_t before = count();
    // The edit that is given up has to come first, as the committed one changes the joint for
    // good. Without a commit the object count and the last segment of 40 must be as before.
    for (const bool committed : {false, true}) {
        JointBuilder& b = builder(f);
        EXPECT_EQ(b.GetSplitLength(), 150);
        EXPECT_TRUE(b.JointGroupTest() && b.IsJointFeatureSelected() && !b.HasActiveJoints());
        EXPECT_EQ(b.FindWeldTypeOfSelection(), Type::Fillet);
        limit(b, "100", "300");
        split(b, SplitType::EqualSegments);
        if (committed) b.Commit();
        b.Destroy();
        UPDATE_do_update();
        EXPECT_TRUE(committed || (count() == before && lengths(old)[4] == 40));
    }
    // The limits leave 1000 - 100 - 300 = 600, divided into two halves. The first two segments are
    // used again with their names, and the pitch of the former skip weld is taken off them.
    EXPECT_EQ(told({f}), (Texts{"T-joint J_0 300", "T-joint J_1 300"}));
    EXPECT_EQ(curves(f)[1], old[1]);
    EXPECT_FALSE(Attr::HasUserAttribute(old[1], "PITCH"));
}

TEST_F(LongTee, APaintedJointTakesTheSplitAndTheLimits) {
    FEATURE_RECORD* model = skip_joint();
    // With 500 taken off the end, welds start at 0, 240 and 480, and the last has 20 left. The
    // plain joint must get the same three when it is painted.
    EXP_edit_exp(*joint(model).GetMasterJoint()->GetLimits().end_exp, "500");
    UPDATE_do_update();
    FEATURE_RECORD* plain = commit(shown(bodies)).at(0);
    FREC_paint(*model, *plain);
    EXPECT_EQ(lengths(curves(plain)), (Numbers{150, 150, 20}));
    EXPECT_EQ(code_of([&] { FREC_paint(*model, *plates[0]); }), Fault::not_paintable);
}

// A missing plate is a failure of the feature, not a reason to delete it. The new component is a
// different occurrence of the same file, so the duplicate check does not take the failed joint for
// one between the present plates.
TEST_F(LongTee, AJointWhosePlateIsGoneFailsAndKeepsItsCurve) {
    FEATURE_RECORD* f = commit(shown(bodies)).at(0);
    OCC_remove_component(OCC_ask_instance(OCC_ask_part_occurrence(bodies[1])));
    UPDATE_do_update();
    EXPECT_EQ(f->AskLastError(), Fault::joint_plates_missing);
    EXPECT_EQ(lengths(curves(f)), Numbers{1000});

    // The plate that takes its place gets a joint of its own.
    OCC_add_component(part, dir / "web.prt", get_translation_matrix(0, 90, 10), "PLATE");
    JointBuilder& b = builder();
    b.SetDuplicateCheck(true);
    b.GetShipComponent()->Set(tag_list{bodies[0], OCC_ask_occurrences_of_entity(FREC_ask_body_eid(*plates[1])).at(0)});
    b.ShowJoints();
    EXPECT_EQ(b.GetNumJointCreated(), 1);
}

TEST_F(LongTee, OthersCanLoadJointsAndSplitThemAtCurvesOfTheirOwn) {
    const FEATURE_RECORD* f = skip_joint();
    JointBuilder& b = shown(bodies);
    // The two lines follow the foot of the web at y = 102 and z = 10, and replace the one joint
    // found by the search with pieces of 400 and 600.
    const tag_list pieces{ES_create_line_in_part(part, {0, 102, 10}, {400, 102, 10}),
                          ES_create_line_in_part(part, {400, 102, 10}, {1000, 102, 10})};
    b.CreateNewJoints(*b.ActiveItems()[0], pieces);
    EXPECT_EQ(lengths(previews(b)), (Numbers{400, 600}));
    b.MarkJointsToKeep();
    b.CreateJointsForFeaturesInPart();
    // The second call must add nothing: five segments of the feature and the two pieces make
    // seven. The loaded joints are the curves of the feature themselves, not copies.
    b.CreateJointsForFeaturesInPart();
    EXPECT_EQ(b.GetJointsInAssembly(), curves(f));
    EXPECT_EQ(previews(b).size(), 7u);
    b.DeleteOnBack();
    // Selecting one of the curves still shown is enough for Delete to leave no preview at all.
    b.GetJoint()->Set(tag_list{previews(b).at(1)});
    EXPECT_FALSE(b.JointGroupTest());
    b.Delete();
    EXPECT_TRUE(previews(b).empty());
}

TEST_F(Yard, LimitsGoToAllSelectedJointsAtTheSameEnd) {
    const Frame f;
    mark(f.web, -X, "FILLET");
    JointBuilder& b = shown({f.base, f.web});
    b.GetJoint()->Set(previews(b));
    CURVE_reverse(b.GetJointLimits(previews(b)[1])->AskPath()); // however the edges run, one case is the crossed one
    EXP_edit_exp(*b.GetLimits()->GetStart()->GetExpression(), "50");
    // Both joints must lose 50 at the same end of the web. If the limit followed the direction of
    // each path, one middle would be at y = 125 and the other at 75, though both lengths were 150.
    b.LimitsChange(b.GetLimits());
    EXPECT_EQ(lengths(previews(b)), (Numbers{150, 150}));
    EXPECT_NEAR(DFM_ask_start_mid_end_pts(previews(b)[0])[1].y, DFM_ask_start_mid_end_pts(previews(b)[1])[1].y, 1e-6);
}

// A web of 500 along x on z = 0, whose angle to the base goes evenly from one value to another.
static BV_ENTITY_t twisted_web(double from, double to) {
    // The corners go round the section: 0 and 1 at the foot, 12 apart, then 2 and 3 at the top,
    // moved sideways by 100 / tan(angle). At 60 degrees that is 57.7 towards +y. The angle must
    // not be 0, where the tangent vanishes.
    const auto corner = [&](double along, int k) {
        const double angle = (from + (to - from) * along) * degrees, up = k >= 2 ? 100 : 0;
        return Point3{500 * along, (k == 1 || k == 2 ? 12 : 0) + up / std::tan(angle), up} * mm;
    };
    const auto line = [&](double along, int k) {
        return CurveThrough(std::array{corner(along, k), corner(along, (k + 1) % 4)});
    };
    BV_list sheets;
    // A side is lofted through eleven sections from one end to the other. The corners at either
    // end share one x, so flat sheets can close the body before it is sewn.
    for (int k = 0; k < 4; ++k) {
        BV_list sections;
        for (int i = 0; i <= 10; ++i) sections.push_back(line(i / 10., k));
        sheets.push_back(LoftSheet(sections, false));
    }
    for (const double end : {0, 1})
        sheets.push_back(FlatSheet(BV_list{line(end, 0), line(end, 1), line(end, 2), line(end, 3)}));
    return BV_BODY_sew_bodies(sheets, 1e-5).body;
}

TEST_F(Yard, ALeaningWebHasTheAcuteAngleAndItsLongPointAtTheUpperFace) {
    const tag_t base = plate({-50, -100, -10}, {550, 200, 0}, Z);
    for (const bool upper : {true, false}) {
        // The web leans towards +y, so its face towards -Y looks up and the one towards Y looks
        // down. The angle is 60 from both, not 120 from one of them; only the long point depends
        // on the mold face.
        const tag_t web = adopt(twisted_web(60, 60), upper ? -Y : Y, 10);
        JointBuilder& b = builder(commit(shown({base, web})).at(0));
        b.CalculateAngleBetweenValue();
        EXPECT_NEAR(b.GetAngleBetween(), 60, 1e-6);
        EXPECT_EQ(b.GetIsLongPoint(), upper);
    }
}

TEST_F(Yard, ATwistingWebIsSplitWhereItPassesTheLimitOfABand) {
    const tag_t base = plate({-50, -100, -10}, {550, 200, 0}, Z), web = adopt(twisted_web(62, 88), -Y, 12);
    // The handler supplies the limits for ComputedAngle, and it has to exist before the split,
    // which otherwise fails with no_bevel_handler.
    const Handler site(WeldExit::VariableBevel, [](tag_span tags) {
        JointBuilder& b = *OM::find_as<JointBuilder>(tags[0]);
        EXPECT_TRUE(b.GetSingleJoint(tags[1]));
        if (b.GetPrimaryThickness() == 12) b.SetVariableBevelAngles({0, 75, 90});
    });
    for (const SplitType type : {SplitType::Angle, SplitType::ComputedAngle}) {
        JointBuilder& b = shown({base, web});
        b.SetSplitAngle(25);
        split(b, type);
        const Numbers preview = lengths(previews(b));
        ASSERT_EQ(preview.size(), 2u);
        // Steps of 25 have a limit at 75, the same as the handler gives. The angle passes it at
        // (75 - 62) / (88 - 62) = 0.5 of the length of 500, thus near 250 for both types.
        EXPECT_NEAR(preview[0], 250, 10);
        EXPECT_EQ(lengths(curves(commit(b).at(0))), preview);
    }
}
