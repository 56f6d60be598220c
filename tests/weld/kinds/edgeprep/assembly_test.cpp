// Joints of an assembly or a workset, whose cuts lie in the parts of their plates.
#include "host/feature/bref.h"
#include "host/om/refs.h"
#include "host/part/in_part.h"
#include "host/pdm/design_context.h"
#include "host/weld/plate_preparation.h"
#include "shop.h"
#include "weld/kinds/edgeprep/faults.h"

using namespace structure;

namespace {

// Keeps two plates in part files of their own and joins them in an assembly or a workset, so a cut
// has to be made in another part than the joint. SetUp models the plates at the origin of their
// parts, and place puts them side by side and turns them together. joined selects their
// occurrences and commits the joint, and expect_each updates and measures the plates in their own
// parts. The tests set the part that holds the joint as the root part before they call joined.
// Tags of plates are looked up again after files were closed.
struct Hull : Shop {
    std::array<tag_t, 2> plates{}, parts{};
    const std::array<const char*, 2> files{"left.prt", "right.prt"};
    // The new x axis is a unit vector, as 0.36 + 0.64 = 1, so the plates are turned and moved but
    // not scaled. A cut that mixed up the coordinates of part and assembly would miss its plate.
    const Matrix4 turned = MTX4_csys_to_csys({}, X, Y, {5, 6, 7}, Vector3{0.6, 0.8, 0}, Z);

    void SetUp() override { // both plates lie at the origin of their parts
        Shop::SetUp();
        for (const std::size_t i : {0, 1}) {
            CONTEXT_set_root_part_quiet(parts[i] = PART_create(dir / files[i], 0));
            plates[i] = plate({0, 0, -10}, {100, 200, 0}, Z);
            CM_create_brep_frecs(parts[i]);
        }
    }
    // The second plate moves by its width of 100 along x, so the edges meet. In an assembly in
    // inches that is 100 / 25.4 = 3.937, hence the unit.
    Matrix4 place(std::size_t i, double unit = 1) const {
        return concat_matrices(turned, get_translation_matrix(100. * double(i) / unit, 0, 0));
    }
    FEATURE_RECORD* joined(Destination where) const {
        JointBuilder& b = builder();
        b.SetDestination(where);
        // The bodies belong to other parts, so the builder gets their occurrences in the assembly.
        // This needs the components to be in place already.
        for (const tag_t body : plates) b.GetShipComponent()->Add(OCC_ask_occurrences_of_entity(body).at(0));
        EXPECT_EQ(b.ShowJoints(), 0);
        return commit(b).at(0);
    }
    // The plates come in as elements of a subset that lives in a part of its own. The workset must
    // be the root part before the joint is made, since its result goes there.
    FEATURE_RECORD* in_a_workset() {
        part = PDM_create_workset(dir / "workset.prt", 0);
        const tag_t subset = PDM_add_subset(part, dir / "deck.prt", "HULL");
        for (const std::size_t i : {0, 1}) PDM_add_element(subset, dir / files[i], place(i));
        CONTEXT_set_root_part_quiet(part);
        return joined(Destination::NewComponent);
    }
    void expect_each(double v) const {
        EXPECT_EQ(UPDATE_do_update().code, 0);
        for (const tag_t one : plates) EXPECT_NEAR(taken_off(one), v, 0.01);
    }
};
} // namespace

TEST_F(Hull, MillimetrePlatesAreCutInTheirOwnPartsByAJointInInches) {
    CONTEXT_set_root_part_quiet(part = PART_create(dir / "top.prt", 1));
    for (const std::size_t i : {0, 1}) OCC_add_component(part, dir / files[i], place(i, 25.4), files[i]);
    for (const Destination where : {Destination::WorkPart, Destination::NewComponent}) {
        // Each destination starts from the same uncut plates.
        const UNDO_scope back;
        // The joint lies in a part in inches, so depths and opening are converted. The angle is
        // not.
        const Steps bevel{{Position::Upper, 8 / 25.4, 30}, {Position::Middle, 2 / 25.4, 0}};
        // Whatever the destination of the joint, a cut belongs to the part of one of the two
        // plates.
        for (const tag_t cut : prepare(joined(where), bevel, bevel, 2 / 25.4))
            EXPECT_EQ(std::ranges::count(parts, PART_ask_part_of_object(cut)), 1);
        // Cutting works in the parts of the plates, and the work part has to be set back
        // afterwards.
        EXPECT_EQ(CONTEXT_ask_work_part(), part);
        // The plates are measured in millimetres, so the same numbers as for a joint in
        // millimetres are due: half of the opening of 2 over a thickness of 10 adds 10 to the
        // section.
        expect_each(200 * (v_area + 10));
        for (const tag_t one : plates)
            BREF_replace_body(*OM::find_as<BREF>(one), [&]() -> BREF& {
                // The new body must be created in the part of the plate that it replaces. The
                // guard ends with the lambda, before the body is replaced.
                const InPartOf working(*OM::find(one));
                return *OM::find_as<BREF>(plate({0, 0, -10}, {100, 300, 0}, Z));
            }());
        expect_each(300 * (v_area + 10));
    }
}

TEST_F(Hull, APlateThatWasChangedAloneKeepsItsCutWhereItIsTheSame) {
    CONTEXT_set_root_part_quiet(part = PART_create(dir / "top.prt", 0));
    for (const std::size_t i : {0, 1}) OCC_add_component(part, dir / files[i], place(i), files[i]);
    prepare(joined(Destination::WorkPart), v_bevel, v_bevel, 2);
    for (const tag_t one : {parts[0], parts[1], part}) PART_save(one);
    // The assembly is closed before the parts that it uses. All tags from before are stale then,
    // which is why plate_of finds the body through the first feature of a part.
    for (const tag_t one : {part, parts[0], parts[1]}) PART_close(one);

    const auto plate_of = [](tag_t own) { return FREC_ask_body_eid(*FREC_ask_all_frecs_of_part(own).at(0)); };
    const tag_t alone = PART_load(dir / files[0]);
    CONTEXT_set_root_part_quiet(alone);
    // Its cut is kept as long as nothing has changed along the joint.
    for (const auto& [length, code] : {std::pair{190., int{Fault::no_joint_to_prepare}}, {200., 0}}) {
        BREF_replace_body(*OM::find_as<BREF>(plate_of(alone)),
                          *OM::find_as<BREF>(plate({-50, 0, -10}, {100, length, 0}, Z)));
        EXPECT_EQ(UPDATE_do_update().code, code);
    }
    PART_save(alone);
    PART_close(alone);

    CONTEXT_set_root_part_quiet(PART_load(dir / "top.prt"));
    // The tags of the plates are filled in again, because expect_each reads them.
    for (const std::size_t i : {0, 1}) plates[i] = plate_of(PART_load(dir / files[i]));
    expect_each(200 * (v_area + 10));
}

TEST_F(Hull, InAWorksetTheAttributeGroupHoldsAndCutsAnew) {
    const FEATURE_RECORD* f = in_a_workset();
    const tag_t curve = curves(f).at(0);
    const tag_list made = prepare(f, v_bevel, v_bevel, 2);
    expect_each(200 * (v_area + 10));
    double gap = 0;
    LeaveLoose loose;
    // Preparing the joint from its own values writes no group on the curve, so there is nothing to
    // read yet.
    EXPECT_FALSE(ReadJointValuesFromAttributeGroup(curve, gap, loose));

    EdgePrepValuesBuilder& values = values_of({f->ask_tag()}, true);
    for (const Side side : {Side::First, Side::Second})
        set_steps(*values.GetJointExitBuilder(), side, {{Position::Upper, 8, 45}});
    EXP_edit_exp(*values.GetLeaveLooseEndValue()->GetExpression(), "25");
    values.Commit();
    values.Destroy();
    // A bevel 8 deep at 45 degrees has a section of 8 * 8 / 2 = 32. With 10 for half the opening
    // that makes 42 * 200 = 8400 for one plate and 16800 for both.
    expect_each(8400);
    EXPECT_NEAR(number(curve, "Estimated Volume"), 16800, 0.01);
    // The joint feature still has its former steps. The new ones are in the attribute group, and
    // the cut follows the group.
    EXPECT_EQ(joint(f).GetJoints()[0]->ReadEdgePrepValues()[Side::First], v_bevel);
    const tag_t group = AskJointManagedAttributeGroup(curve, false)->ask_tag();
    EXPECT_EQ(TextOf(group, "Side2_Angle4"), "45.000000");
    EXPECT_EQ(TextOf(group, "Leave_Loose_Start"), "0.00");
    EXPECT_TRUE(ReadJointValuesFromAttributeGroup(curve, gap, loose));
    EXPECT_EQ(std::pair(gap, loose.end), std::pair(2., 25.));
    EdgePrepValuesBuilder& again = values_of({curve}, false); // while there is a group, it holds
    EXPECT_EQ(again.GetJointExitBuilder()->GetEdgePrepValues(Position::Upper).angle, 45);
    EXPECT_EQ(again.GetLeaveLooseEndValue()->GetExpression()->ask_value(), 25);
    again.Destroy();

    // Each plate sees the joint through a link, which goes with the cut.
    const tag_t link = parms_of<EdgePrep>(OM::find_as<FEATURE_RECORD>(made.at(0)))->AskCurve();
    EXPECT_EQ(PART_ask_part_of_object(link), PART_ask_part_of_object(made[0]));
    // Deleting the cut must take its link along, or the part of the plate would be left with a
    // curve that nothing uses.
    UPDATE_log_object_to_delete(made[0]);
    UPDATE_do_update();
    EXPECT_FALSE(OM::find(link));
}

TEST_F(Shop, ACurveLeadsToItsJointThroughTwoLinksAndNoMore) {
    const Butt p;
    const FEATURE_RECORD* f = join({p.left, p.right});
    tag_t curve = curves(f)[0];
    // Each round links the curve of the round before, so the distance to the joint grows by one.
    // The joint is found over one and two links, and over three the answer is null.
    for (const bool found : {true, true, false}) {
        auto* link = OM::create<EXTRACT_curve_parms>(part);
        link->SetSources({&curve, 1});
        curve = curves(&FREC_create(*link)).at(0);
        EXPECT_EQ(Weld::Bevels::GetJointSplitFeatureOfCurve(curve).curve, found ? curves(f)[0] : 0);
    }
    // A curve that leads to no joint is passed over without an error.
    EXPECT_EQ(cut({curve}).code, 0);
    EdgePrepBuilder& b = *WeldJA::EdgePrepBuilderFactory::Create(nullptr, nullptr);
    b.GetWeldObjects()->Add(f->ask_tag());
    EXPECT_TRUE(b.IsObjectSelected(curves(f)[0]));
    EXPECT_FALSE(b.IsObjectSelected(curve));
}

// The design has marked the mold face and its edge, and draws the weld in two pieces.
TEST_F(Shop, ALinkedCurveCutsTheSideThatItNamesAlongTheMarkedTopology) {
    const Butt p;
    const FEATURE_RECORD* f = join({p.left, p.right});
    enter(f, {{Position::Upper, 10, 45}}, v_bevel);
    const tag_t curve = curves(f)[0];
    auto* link = OM::create<EXTRACT_curve_parms>(part);
    link->SetSources({&curve, 1});
    const tag_t copy = curves(&FREC_create(*link)).at(0);
    // The pieces are 80 and 120 long and together cover the 200 of the joint.
    const tag_list lines{ES_create_line_in_part(part, {100, 0, 0}, {100, 80, 0}),
                         ES_create_line_in_part(part, {100, 80, 0}, {100, 200, 0})};
    Attr::SetUserAttribute(part, "SA_MASTER_FEATURE_NAME", "plate");
    Attr::SetUserAttribute(face(p.left, Z), "MK_SIDE", "opposingCuttingSide");
    Ship::SetEntityStringAttribute(face(p.left, Z), Ship::face_label, "top");
    // The topology is marked before the manufacturing body is made, since the check below expects
    // the mark on the edge of that copy.
    for (const tag_t one : {face(p.left, Z), edge(p.left, Z, X)})
        Ship::SetEntityStringAttribute(one, Ship::weld_topology, "J_0");
    const tag_t marked = FREC_ask_body_eid(Ship::CreatePlateFeature("ManufacturingBody", p.left));
    const tag_t body = FREC_ask_body_eid(Ship::CreatePlateFeature("Plate Preparation", p.left, lines));
    EXPECT_EQ(Ship::AskEntityStringAttribute(edge(marked, Z, X), Ship::weld_topology), "J_0");
    for (const tag_t one : {marked, body}) Attr::SetUserAttribute(face(one, Z), "MK_SIDE", "opposingCuttingSide");
    for (const tag_t one : {copy, lines[0], lines[1]}) Attr::SetUserAttribute(one, "MK_WELD_NAME", "W1");
    // The index selects the second side, which has v_bevel. The first side has a bevel 10 deep at
    // 45 degrees, so cutting the wrong side would show in the volume.
    Attr::SetUserAttribute(copy, "MK_JOINT_INDEX", 1);
    if (distance(SWEEP_extract_end_pts(curve)[0], {100, 0, 0}) > 1) // pieces run as the joint does
        parms_of<Ship::PlatePreparationParms>(MOD_UI_ask_frec_of_disp_entity(body))
            ->SetCurves(OM::refs_to(std::array{lines[1], lines[0]}));

    const Cut result = cut({copy});
    EXPECT_EQ(result.code, 0);
    EXPECT_EQ(result.features.size(), 1u);
    EXPECT_NEAR(volume(p.left) - volume(body), 200 * v_area, 0.01);
    // The linked curve stands for one side, so the other plate gets no manufacturing body at all.
    EXPECT_EQ(taken_off(p.right), -1);
}

TEST_F(Hull, ASubordinateElementKeepsTheGroupOfAllCurvesInItsPart) {
    in_a_workset();
    const tag_t section = PART_create(dir / "section.prt", 0), line = ES_create_line_in_part(section, {}, {1, 0, 0});
    auto& component = static_cast<Assy::Core::DesignOccurrenceInstance&>(
        OCC_add_component_of_class(Assy::Core::DesignOccurrenceInstance::ThisClass(), PART_load(dir / "deck.prt"),
                                   section, {}, "section", OCC_panel));
    // Without a revision on the component there is no place for the group, even when it may be
    // created.
    EXPECT_FALSE(AskJointManagedAttributeGroup(line, true));
    component.SetRevision(OM::create<Assy::Core::DesignSubordinateRevision>(section));
    Attr::SetUserAttribute(component.GetRevision().tag, "Zrk0DesignFeature:zrk0design_feature_id", "DF7");
    ASSERT_TRUE(AskJointManagedAttributeGroup(line, true));
    // Asking without leave to create finds the group made just before, named by the ID in the
    // revision's part.
    EXPECT_EQ(TextOf(AskJointManagedAttributeGroup(line, false)->ask_tag(), "Name"), "DF7");
}
