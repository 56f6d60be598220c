// Joints between components: in containers, at routing ports, and in a collaborative design.
#include "host/feature/links.h"
#include "host/part/faults.h"
#include "host/part/xform.h"
#include "host/pdm/managed.h"
#include "host/system/callback.h"
#include "host/weld/routing.h"
#include "weld/base/commit/faults.h"
#include "weld/base/design/design_feature.h"
#include "weld/base/feature/connected_parts.h"
#include "weld/kinds/joint/faults.h"
#include "weld/kinds/joint/pipe.h"
#include "yard.h"

using namespace structure;

namespace {
// Builds small assemblies or worksets out of two plates, joins them through a joint builder, and
// checks curves, attributes, links and design features. SetUp leaves the plates in two parts of
// their own. Then assemble() or design() must show them as components before found() can look up
// their occurrences, set up the search and hand the builder to a commit. Tests that promote a
// plate put the promoted body into bodies first, so that found() takes that one instead. The tests
// on Yard need no such assembly: they join plates of the work part or pipes that meet at routing
// ports.
struct Structure : Yard {
    // These are the prototypes. A joint in the assembly needs their occurrences, which each test
    // looks up once the components exist.
    std::array<tag_t, 2> bodies{}; // in base.prt and web.prt
    // X goes to (0.6, 0.8, 0) and Y to Z, with the origin at (5, 6, 7). No axis stays where it
    // was, so a result that forgets the component's placement cannot match by chance.
    const Matrix4 turned = MTX4_csys_to_csys({}, X, Y, {5, 6, 7}, Vector3{0.6, 0.8, 0}, Z);

    void SetUp() override {
        Yard::SetUp();
        for (const std::size_t i : {0, 1}) {
            CONTEXT_set_root_part_quiet(PART_create(dir / (i ? "web.prt" : "base.prt"), 0));
            // The web stands on the base: its lower edge lies at z = 10, the top of the base, and
            // both reach from y = 0 to 200. This gives a T-joint of 200 along Y.
            bodies[i] = i ? plate({100, 0, 10}, {112.7, 200, 110}, X) : plate({0, 0, 0}, {300, 200, 10}, Z);
            CM_create_brep_frecs(CONTEXT_ask_work_part());
            // The part numbers come back as the titles of the connected parts, by which the tests
            // tell the base, 4711, from the web, 4712.
            Attr::SetUserAttribute(CONTEXT_ask_work_part(), "PART_NUMBER", i ? "4712" : "4711");
        }
    }
    void assemble(int units) {
        CONTEXT_set_root_part_quiet(part = PART_create(dir / "top.prt", units));
        // Both components get the same placement, so the plates still touch in the assembly.
        for (const char* file : {"base.prt", "web.prt"}) OCC_add_component(part, dir / file, turned, file);
    }
    // Each plate sits in a subset of its own and is not moved, so here the joint lies where the
    // coordinates in SetUp say.
    void design() {
        part = PDM_create_workset(dir / "workset.prt", 0);
        PDM_add_element(PDM_add_subset(part, dir / "deck.prt", "HULL"), dir / "base.prt", {});
        PDM_add_element(PDM_add_subset(part, dir / "wall.prt", "HULL"), dir / "web.prt", {});
        CONTEXT_set_root_part_quiet(part);
    }
    JointBuilder& found() const {
        JointBuilder& b = builder();
        b.SetDestination(Destination::NewComponent);
        b.SetDuplicateCheck(true);
        // The call to at() throws when a plate has no occurrence yet, so the assembly must be
        // complete before this.
        for (const tag_t body : bodies) b.GetShipComponent()->Add(OCC_ask_occurrences_of_entity(body).at(0));
        // The search reports no error even where the joint exists already; a duplicate is refused
        // only by Commit.
        EXPECT_EQ(b.ShowJoints(), 0);
        return b;
    }
};
// Takes a copy and sorts it, so that a comparison does not depend on the order in which the parts
// are told.
Texts sorted(Texts t) {
    std::ranges::sort(t);
    return t;
}
} // namespace

TEST_F(Structure, AJointGetsAContainerInAnInchAssemblyAndIsNotMadeTwice) {
    assemble(1);
    JointBuilder& b = found();
    b.Commit();
    // The feature and the new component are asked of the builder itself, so both come before
    // Destroy.
    FEATURE_RECORD* f = b.get_frec();
    ASSERT_EQ(b.GetCommittedComponents().size(), 1u);
    EXPECT_EQ(OCC_ask_prototype_of_occ(b.GetCommittedComponents()[0]), f->ask_part());
    b.Destroy();
    const tag_t curve = curves(f).at(0);
    EXPECT_EQ(TextOf(curve, "ID"), "J_0"); // after its container
    // 200 mm / 25.4 = 7.874016 inches.
    EXPECT_NEAR(DIE_ADD_ask_arc_length(curve), 7.874016, 1e-6);
    EXPECT_NEAR(number(curve, "Length"), 200, 1e-9); // attributes keep millimetres
    // The middle of the joint lies at y = 100, on the web's face at x = 112.7. Only the point is
    // divided by 25.4: the 5, 6, 7 of the placement already count in inches of the assembly.
    EXPECT_LT(distance(DFM_ask_start_mid_end_pts(curve)[1], apply(turned, Point3{112.7, 100, 10} * (1 / 25.4))), 1e-9);
    // The web is 12.7 mm thick, which is half an inch.
    EXPECT_NEAR(joint(f).GetPrimaryThickness(), 0.5, 1e-12);
    EXPECT_EQ(sorted(Weld::AskConnectedPartTitles(curve)), (Texts{"4711", "4712"}));
    EXPECT_EQ(CONTEXT_ask_work_part(), part);
    // The same plates once more: with the duplicate check on, nothing is left to make, and Commit
    // says so.
    EXPECT_EQ(code_of([&] { found().Commit(); }), Fault::no_joint_made);

    JointBuilder& edit = builder(f);
    split(edit, SplitType::EqualSegments);
    // Two halves of 7.874016 inches.
    EXPECT_EQ(lengths(curves(commit(edit).at(0))), (Numbers{3.937, 3.937}));
}

TEST_F(Structure, AJointKnowsItsComponentsAndHasItsPlatesCopiedInTheirOwnParts) {
    assemble(0);
    JointBuilder& b = found();
    b.SetDestination(Destination::WorkPart);
    const FEATURE_RECORD* f = commit(b).at(0);
    EXPECT_EQ(joint(f).AskConnectedParts().size(), 2u);
    const FEATURE_RECORD* copy = joint(f).GetJoints()[0]->ExtractManufacturingBody(Side::First);
    // The copy is made in web.prt, the part that owns the plate, though the joint lies in the
    // assembly. The work part must be the same afterwards.
    EXPECT_EQ(copy->ask_part(), PART_ask_part_of_object(bodies[1]));
    EXPECT_EQ(CONTEXT_ask_work_part(), part);
    bool elsewhere = false;
    EXPECT_EQ(Joint::FindManufacturingBody(OCC_ask_occurrences_of_entity(bodies[1])[0], f, &elsewhere),
              FREC_ask_body_eid(*copy));
    EXPECT_TRUE(elsewhere);

    JointBuilder& manual = builder();
    const tag_t web = OCC_ask_occurrences_of_entity(face(bodies[1], X)).at(0);
    // One picked face is enough to tell the component; nothing is searched or committed here.
    pick(manual.Collector(primary_face), {web});
    EXPECT_EQ(manual.GetConnectedParts(), tag_list{OCC_ask_part_occurrence(web)});
}

TEST_F(Structure, APromotedPlateCountsAsItsComponent) {
    assemble(0);
    PMAN_set("Weld_JointPromotedBodySource", "true");
    const tag_t web = OCC_ask_occurrences_of_entity(bodies[1]).at(0);
    auto* parms = OM::create<PROM_feature_parms>(part);
    parms->SetSources({&web, 1}, XFORM_assy_context_find_or_create(0, OCC_ask_part_occurrence(web)));
    const tag_t promoted = FREC_ask_body_eid(FREC_create(*parms));
    // This is the web's X direction, across its thickness, after the component's placement has
    // turned it.
    mark(promoted, {0.6, 0.8, 0});
    const auto made = commit(shown({OCC_ask_occurrences_of_entity(bodies[0]).at(0), promoted}));
    // The promoted body lies in the assembly's own part, yet the title is still that of web.prt,
    // from which it comes.
    EXPECT_EQ(sorted(Weld::AskConnectedPartTitles(curves(made.at(0)).at(0))), (Texts{"4711", "4712"}));
    EXPECT_TRUE(std::ranges::count(joint(made[0]).AskConnectedComponents(), OCC_ask_part_occurrence(web)));
    PMAN_set("Weld_JointPromotedBodySource", "false");
}

TEST_F(Structure, TheLinkToAPromotedPlateGetsItsEndsWhenTheWorksetIsLoaded) {
    part = PDM_create_workset(dir / "workset.prt", 0);
    const tag_t subset = PDM_add_subset(part, dir / "deck.prt", "HULL");
    PDM_add_element(subset, dir / "base.prt", {});
    PDM_add_control_element(subset, dir / "wall.prt");
    const tag_t element = PART_load(dir / "wall.prt");
    CONTEXT_set_root_part_quiet(element);
    OCC_add_component(element, dir / "web.prt", {}, "web");
    // Must be asked before bodies[1] is replaced below, since the component is found through the
    // plate in web.prt.
    const tag_t component = OCC_ask_part_occurrence(OCC_ask_occurrences_of_entity(bodies[1]).at(0));
    auto* parms = OM::create<PROM_feature_parms>(element);
    parms->SetSources({&bodies[1], 1}, XFORM_assy_context_find_or_create(0, component));
    // From here on found() picks the promoted body in wall.prt instead of the plate.
    bodies[1] = FREC_ask_body_eid(FREC_create(*parms));
    CONTEXT_set_root_part_quiet(part);
    // Only the file name outlives the closing of the parts; tags and features from before must not
    // be used after it.
    const auto file = PART_ask_filename_of_part(commit(found()).at(0)->ask_part());
    for (const tag_t loaded : PART_ask_all_loaded()) PART_save(loaded);
    while (!PART_ask_all_loaded().empty()) PART_close(PART_ask_all_loaded().back());

    CONTEXT_set_root_part_quiet(part = PART_load(dir / "workset.prt"));
    const Picks picks = joint(FREC_ask_all_frecs_of_part(PART_load(file)).at(0)).GetMasterJoint()->AskPicks();
    const auto* link =
        OM::find_as<Assy::Core::PdmInterPartLinkContext>(XFORM_ask_assy_context_of_xform(picks[master_edge][0].xform));
    // Both ends of the link must be there after loading: its own revision and that of its source.
    EXPECT_TRUE(link && link->GetLinkRevision() && link->GetSourceRevision());
}

TEST_F(Structure, NoContainerNoJoint) {
    assemble(0);
    JointBuilder& b = found();
    const std::size_t components = OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(part)).size();
    // The link points to itself, so following it ends in an error, neither in a file nor in none.
    std::filesystem::create_symlink("J.prt", dir / "J.prt"); // nobody can tell whether this name is free
    EXPECT_EQ(code_of([&] { b.Commit(); }), Fault::no_unique_name);
    // A commit that fails for want of a name must not leave a component behind.
    EXPECT_EQ(OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(part)).size(), components);
}

TEST_F(Structure, WhatIsWrittenOnASegmentGoesToItsOwnDesignFeature) {
    design();
    JointBuilder& b = found();
    b.SetNumberSegments(2);
    split(b, SplitType::EqualSegments);
    const tag_list segments = curves(commit(b).at(0));
    // Each segment has 100 of the 200. Writing 77 on the second one must change its design feature
    // only and leave the first at 100.
    Attr::SetUserAttribute(segments.at(1), length_title, 77.);
    const auto length = [](tag_t c) { return number(Weld::GetDesignFeature(c), "Zrk0DesignFeature:zrk0length"); };
    EXPECT_NEAR(length(segments[0]), 100, 1e-6);
    EXPECT_NEAR(length(segments[1]), 77, 1e-6);
}

TEST_F(Structure, InADataManagementTheContainerIsAnItem) {
    assemble(0);
    PDM_set_managed(dir / "", {"Weld"});
    PMAN_set("Weld_JointContainerItemType", "Weld");
    const FEATURE_RECORD* f = commit(found()).at(0);
    EXPECT_TRUE(TextOf(curves(f)[0], "ID").starts_with("WeldingJoint_Weld-")) << TextOf(curves(f)[0], "ID");
    // Both settings go back, so that later tests get ordinary containers again.
    PMAN_set("Weld_JointContainerItemType", "Item");
    PDM_set_managed({});
}

TEST_F(Yard, PlatesOfTheAssemblyItselfCanBeJoinedInAContainer) {
    const Frame f;
    JointBuilder& b = shown({f.base, f.web, f.next});
    b.SetDestination(Destination::NewComponent);
    const auto made = commit(b);
    // Each joint has its own container, and the ID is that one's name with _0 behind it: J gives
    // J_0, and J_2 gives J_2_0.
    EXPECT_EQ(told(made), (Texts{"T-joint J_0 200", "Butt J_2_0 200"}));
    EXPECT_TRUE(made[0]->AskDiagnostics().empty());
}

TEST_F(Structure, ABodyOfTheWorkPartThatIsShownTwiceCannotBePicked) {
    assemble(0);
    OCC_add_component(part, dir / "web.prt", {}, "AGAIN");
    const tag_t base = OCC_ask_occurrences_of_entity(bodies[0])[0], web = OCC_ask_occurrences_of_entity(bodies[1])[0];
    // With web.prt as work part, the web is seen through two components, so a pick would not tell
    // which one is meant. The base is shown once and stays pickable.
    CONTEXT_set_work_part_quiet(PART_ask_part_of_object(bodies[1]));
    JointBuilder& b = builder();
    EXPECT_TRUE(b.FilterSolidBody(base));
    EXPECT_FALSE(b.FilterSolidBody(web));
    EXPECT_NE(b.GetFilterAlert().find("context.  Work part"), std::string::npos);
    // A manufacturing body is refused for what it is, even if it is shown only once.
    Attr::SetUserAttribute(base, "MK_TYPE", "manufacturingbody");
    EXPECT_FALSE(b.FilterSolidBody(base));
}

TEST_F(Structure, EachCurveOfAWorksetGetsItsDesignFeature) {
    design();
    tag_list updated;
    const int reason = CALLBACK_add_reason("KYWELD: weld joint updated");
    CALLBACK_add_function(reason, [&](int, const CALLBACK_data_t& data) { updated.push_back(data.tags[0]); });
    const struct {
        SplitType type;
        bool associative;
        std::size_t features, curves;
    } cases[] = {
        {SplitType::None, true, 1, 1}, {SplitType::EqualSegments, true, 1, 2}, {SplitType::EqualSegments, false, 2, 2}};
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        // Takes back the joint at the end of each round. Otherwise the duplicate check in found()
        // would leave the next case nothing to make.
        const UNDO_scope back;
        updated.clear();
        JointBuilder& b = found();
        // Set in every case, but without a split it has no effect: the first case still expects
        // one curve.
        b.SetNumberSegments(2);
        b.SetAssociativeSplit(c.associative);
        split(b, c.type);
        const auto made = commit(b);
        ASSERT_EQ(made.size(), c.features);
        std::set<tag_t> design_features;
        for (const FEATURE_RECORD* f : made)
            for (const tag_t curve : curves(f)) {
                const tag_t design = Weld::GetDesignFeature(curve);
                ASSERT_TRUE(design);
                design_features.insert(design);
                EXPECT_TRUE(TextOf(curve, "ID").starts_with("WeldingJoint_")) << TextOf(curve, "ID");
                EXPECT_EQ(TextOf(curve, "ID"), TextOf(design, Weld::design_feature_name));
                // One curve has all 200, two have 100 each.
                EXPECT_NEAR(number(design, "Zrk0DesignFeature:zrk0length"), 200. / c.curves, 1e-6);
                // Every curve is reported once, neither left out nor told again when its design
                // feature is written.
                EXPECT_EQ(std::ranges::count(updated, curve), 1);
                EXPECT_EQ(Weld::AskConnectedPartTitles(curve).size(), 2u);
            }
        // A set holds each tag once, so this fails if two curves share a design feature.
        EXPECT_EQ(design_features.size(), c.curves);
    }
    // The callback holds a reference to the local list, so it has to go before that does.
    CALLBACK_remove_reason(reason);
}

TEST_F(Structure, SegmentsOfAControlElementComeAndGoWithTheirDesignFeaturesUnlessItIsFrozen) {
    design();
    JointBuilder& b = found();
    b.SetNumberSegments(2);
    split(b, SplitType::EqualSegments);
    FEATURE_RECORD* f = commit(b).at(0);
    const auto edit = [&](int segments) {
        JointBuilder& e = builder(f);
        e.SetNumberSegments(segments);
        split(e, SplitType::EqualSegments);
        const int code = code_of([&] { e.Commit(); });
        // Also reached after a refused commit, since code_of turns the exception into a number; 0
        // means success.
        e.Destroy();
        return code;
    };
    const auto design_features = [&] {
        return OM::objects_of(f->ask_part(), Part::PdmDesignFeature::ThisClass()).size();
    };
    EXPECT_EQ(edit(4), 0);
    EXPECT_EQ(design_features(), 4u);
    EXPECT_TRUE(TextOf(curves(f).at(3), "ID").starts_with("WeldingJoint_"));
    EXPECT_EQ(edit(3), 0);
    EXPECT_EQ(design_features(), 3u);

    PDM_set_change_management(true);
    const auto* design = OM::find_as<Part::PdmDesignFeature>(Weld::GetDesignFeature(curves(f)[0]));
    // The freeze is on the control element that holds the design features, reached through the
    // first segment's. Taking away a segment would change it, so the edit is refused as a whole.
    PDM_freeze(design->GetDesignControlElement()->GetReferencingDor()->ask_tag());
    EXPECT_EQ(edit(2), Fault::change_not_allowed);
    // Off again, so that deleting the joint below is allowed.
    PDM_set_change_management(false);
    UPDATE_log_object_to_delete(f->ask_tag());
    // Asked before the update, which deletes the feature.
    const tag_t element = f->ask_part();
    UPDATE_do_update();
    EXPECT_TRUE(OM::objects_of(element, Part::PdmDesignFeature::ThisClass()).empty());
}

TEST_F(Yard, TwoPortsInOnePlaceGetOnePipeJointOfTheTypeThatTheSiteSays) {
    const tag_t pipe = PART_create(dir / "pipe.prt", 0);
    BREF::create(pipe, BV_BODY_create_solid_cyl({}, -X, Y, 30.15 * mm, 0.5));
    ROUTE_create_port(pipe, {.direction = X, .diameter = 60.3});
    Attr::SetUserAttribute(pipe, "PART_NUMBER", "P60");
    // The second pipe is turned end for end, so the two meet at the origin and their ports
    // coincide there, facing each other.
    const std::array components{OCC_add_component(part, dir / "pipe.prt", {}, "A"),
                                OCC_add_component(part, dir / "pipe.prt", MTX4_csys_to_csys({}, X, Y, {}, -X, Y), "B")};
    tag_list ports;
    FindPortsInPart(pipe, ports);
    // A third port, alone and without a diameter, stands for those that get no joint.
    ports.push_back(ROUTE_create_port(part, {.point = {9, 9, 9}, .direction = X}));
    const auto search = [&]() -> JointBuilder& {
        JointBuilder& b = builder();
        b.SetCreatedApplication(Application::Routing);
        b.GetShipComponent()->Set(ports);
        b.ShowJoints();
        return b;
    };
    JointBuilder& unheard = search();
    // The pair counts as one place and is told by its first port, so two entries stand for three
    // ports.
    EXPECT_EQ(unheard.AskList(List::no_pipe_joint), (tag_list{ports[0], ports[2]}));
    EXPECT_EQ(unheard.GetPipeTypeMessageStrings(), (Texts{"", ERROR_decode(Fault::no_port_data)}));
    EXPECT_EQ(code_of([&] { unheard.Commit(); }), Fault::no_joint_made);
    {
        // Lives only in this block, so the handler below is the only one at work afterwards.
        const Handler failing(WeldExit::PipeJoint, [](tag_span) { ERROR_raise(1, "No such pipe"); });
        JointBuilder& refused = search();
        EXPECT_EQ(refused.GetPipeTypeMessageStrings(), (Texts{"No such pipe", ERROR_decode(Fault::no_port_data)}));
        try {
            refused.Commit();
            ADD_FAILURE();
        } catch (const Error::Exception& e) { EXPECT_STREQ(e.what(), "No such pipe"); }
    }

    const Handler site(WeldExit::PipeJoint, [](tag_span tags) {
        OM::find_as<WeldJA::JointItemBuilder>(tags[0])->SetWeldType(Type::Socket);
    });
    const auto made = commit(search());
    // The length is the pipe's circumference: 60.3 * pi = 189.438.
    ASSERT_EQ(told(made), Texts{"Socket J_0 189.438"});
    EXPECT_EQ(made[0]->GetParms()->ask_name_prefix(), "Pipe Welding Joint");
    EXPECT_TRUE(JointSplit::IsSocketWeldJointSplit(made[0]) && !JointSplit::IsMechanicalWeldJointSplit(made[0]));
    EXPECT_EQ(Weld::AskConnectedPartTitles(curves(made[0])[0]), (Texts{"P60", "P60"}));

    OCC_move_component(components[0], get_translation_matrix(0, 70, 0));
    UPDATE_do_update();
    // Only the first pipe moves, and the joint goes with it: it follows the port it was made from,
    // not the other one.
    EXPECT_LT(distance(CurveEvaluator(curves(made[0])[0]).centroid(), {0, 70, 0}), 1e-3);
    EXPECT_EQ(builder(made[0]).ActiveItems().at(0)->AskPort(), ports[0]);
}

TEST_F(Yard, APipeJointFollowsTheLongestCurveInThePlaneOfItsPort) {
    const tag_t pipe = BREF::create(part, BV_BODY_create_solid_cyl({}, -X, Y, 40 * mm, 0.5)).ask_tag();
    const tag_list rims = Shown(EdgesOf(FacesOf(PieceOf(pipe))));
    // Both rims are equally long, but only the one at x = 0 lies in the plane of the port; the
    // other is 500 mm away.
    const tag_t port = ROUTE_create_port(part, {.direction = X, .diameter = 60.3, .curves = rims});
    const Path path = CreatePipeJointCurve(port).value();
    // The curve is the rim of 80 mm, although the port says 60.3: its own curves count, not its
    // diameter.
    EXPECT_NEAR(path.length(), 80 * mm * std::numbers::pi, 1e-9);
    EXPECT_NEAR(Middle(path).point.x, 0, 1e-9);
}

TEST_F(Yard, APipeThatStopsShortInItsSocketIsWeldedAtTheMouth) {
    BREF::create(part, BV_BODY_create_solid_cyl({-2 * mm, 0, 0}, -X, Y, 30 * mm, 0.5));
    BREF::create(part, BV_BODY_create_solid_cyl({-10 * mm, 0, 0}, X, Y, 40 * mm, 0.1));
    // The pipe ends 2 mm short of the port at x = 0. The mouth lies the engagement of 10 before
    // the port, at x = -10 mm, and there the weld belongs.
    const tag_t port = ROUTE_create_port(part, {.direction = X, .diameter = 60, .engagement = 10});
    EXPECT_NEAR(CreatePipeJointCurve(port).value().centroid().x, -10 * mm, 1e-6);
}

TEST_F(Structure, ALinkToAPromotedPlateGetsItsEndsWhenTheWorksetIsLoaded) {
    part = PDM_create_workset(dir / "workset.prt", 0);
    const tag_t deck = PDM_add_subset(part, dir / "deck.prt", "HULL");
    PDM_add_element(deck, dir / "web.prt", {});
    const tag_t frame = PDM_add_control_element(deck, dir / "frame.prt");
    OCC_add_component(frame, dir / "base.prt", {}, "base");
    CONTEXT_set_root_part_quiet(frame);
    const tag_t base = OCC_ask_occurrences_of_entity(bodies[0]).at(0);
    auto* parms = OM::create<PROM_feature_parms>(frame);
    parms->SetSources({&base, 1}, XFORM_assy_context_find_or_create(0, OCC_ask_part_occurrence(base)));
    // Now found() joins the web to the promoted base, not to the plate in base.prt.
    bodies[0] = FREC_ask_body_eid(FREC_create(*parms));
    CONTEXT_set_root_part_quiet(part);
    const FEATURE_RECORD* made = commit(found()).at(0);
    const auto file = PART_ask(made->ask_part()).ask_file();
    for (const OM::Object* x : OM::objects_of(made->ask_part(), XFORM::ThisClass()))
        XFORM_convert_link_usage_type_for_xform(x->ask_tag(), 1);
    const auto complete_links = [&] {
        using Link = Assy::Core::PdmInterPartLinkContext;
        // Looks the part up by its file each time, because the tag from before the closing is no
        // longer valid.
        return std::ranges::count_if(OM::objects_of(PART_ask_part_of_file(file), Link::ThisClass()), [](OM::Object* o) {
            return static_cast<Link*>(o)->GetLinkRevision() && static_cast<Link*>(o)->GetSourceRevision();
        });
    };
    EXPECT_EQ(complete_links(), 0);
    for (const tag_t p : PART_ask_all_loaded()) PART_save(p);
    for (const tag_t p : PART_ask_all_loaded()) PART_close(p);
    part = PART_load(dir / "workset.prt");
    // Only the workset was loaded by name, so the joint's part must have come in with it and its
    // link been completed on the way.
    EXPECT_EQ(complete_links(), 1);
}
