// What all welds share, asked of fillet welds that the builder made between components.
#include "host/om/undo.h"
#include "host/part/refset.h"
#include "host/part/xform.h"
#include "host/pdm/managed.h"
#include "host/system/defaults.h"
#include "host/system/library.h"
#include "tests/weld/tools/finder/assembly.h"
#include "toy_weld.h"
#include "weld/base/feature/bodies.h"
#include "weld/base/feature/entities.h"
#include "weld/base/feature/faults.h"
#include "weld/base/feature/linked_geometry.h"
#include "weld/base/feature/named_sets.h"
#include "weld/base/feature/search.h"
#include "weld/base/feature/services.h"
#include "weld/base/feature/sources.h"
#include "weld/base/plates/inventory.h"
#include "weld/tools/queries/guides.h"

using namespace KYR;
using namespace KYR::Weld;

namespace {
// Builds fillet welds between two components, a plate and a web standing on it, and asks the
// shared weld functions about them: which weld an object belongs to, which parts it joins, and
// what becomes of it when those parts are closed, deleted or undone. The top of the plate meets
// the side of the web along an edge 100 long, which is what the expected volumes and spacings are
// worked out from. A builder from open stays uncommitted until commit turns it into a weld and
// destroys it. Preferences and defaults have to be set before the commit that should obey them.
class Fillets : public assembly::Assembly {
  protected:
    void SetUp() override {
        System::InitializeLibraries();
        Assembly::SetUp();
        plate = add("PLATE", assembly::block({0, -50, -10}, {100, 50, 0}));
        web = add("WEB", assembly::block({0, -10, 0}, {100, 0, 50}));
        top = face(plate, {50, 20, 0});
        side = face(web, {50, 0, 20});
        joined = {{ES_solid_ask_body(top)}, {ES_solid_ask_body(side)}};
    }
    static void three_segments(Builder& b) {
        b.SetToggleCreateSkipWelds(true);
        b.SetEnumMethod(Builder::EnumSkipWeldMethod::NumberLength);
        EXP_edit_exp(*b.GetNumberOfWelds(), "3");
        EXP_edit_exp(*b.GetSegmentLength(), "20");
    }
    // The face is linked from the component's own part, and the transform records through which
    // occurrence it was reached. That record is what later leads from the link back to the right
    // component.
    static FEATURE_RECORD& link(tag_t shown) {
        return WELDPT_create_linked_face(OCC_ask_prototype_of_occ(shown),
                                         XFORM_assy_context_parms_create(0, OCC_ask_part_occurrence(shown)));
    }
    Builder* open() const {
        Builder* b = WeldJA::FilletBuilderFactory::Create(nullptr, nullptr);
        b->SetThroatThickToggle(false);
        EXP_edit_exp(*b->GetFirstLeg(), "5");
        b->GetFaceSet1()->ReplaceRules({SC_face_rule({&top, 1})});
        b->GetFaceSet2()->ReplaceRules({SC_face_rule({&side, 1})});
        return b;
    }
    // The weld has to be fetched before Destroy, since it is reached through the builder. If
    // Commit throws, Destroy is not reached and the builder can be committed again later.
    static FEATURE_RECORD& commit(Builder* b) {
        b->Commit();
        FEATURE_RECORD& weld = *SetMembers<FilletWeldParms>(*b->get_frec())[0];
        b->Destroy();
        return weld;
    }
    // The preferences are stored as a whole, so they are read first; otherwise setting one would
    // reset the others.
    template <class P, class V> void prefer(P preference, V value) {
        Preferences all = AskPreferencesOf(part);
        all[preference] = value;
        StorePreferences(part, all);
    }
    static int erase(const FEATURE_RECORD& f) { return WELD_modl_delete_feature(std::array{f.ask_tag()}); }

    tag_t plate = 0, web = 0, top = 0, side = 0;
    ConnectedParts joined;
};
} // namespace

TEST_F(Fillets, AnyObjectLeadsToItsWeldItsKindAndItsParts) {
    const auto welds = fillet(top, side, three_segments);
    FEATURE_RECORD& weld = *welds[1];
    const tag_t set = SetOf(weld)->ask_tag(), body = FREC_ask_body_eid(weld), face = ES_solid_ask_faces(body)[0];
    // Feature, body, face and edge of the middle segment must all lead to the same weld.
    for (const tag_t t : {weld.ask_tag(), body, face, weld_modl_ask_face_edges(face)[0]}) {
        EXPECT_EQ(WeldOf(t), &weld);
        EXPECT_EQ(KindOf(t), Kind::fillet);
        EXPECT_EQ(AskConnectedParts(t), joined);
        EXPECT_EQ(AskText(t, "ID"), weld.GetUserName());
    }
    std::vector<std::set<tag_t>> per_set;
    EXPECT_EQ(WELD_ask_connected_parts(set, &per_set), joined);
    // One entry for each face set, in the order of the face sets: the plate, then the web.
    EXPECT_EQ(per_set, (std::vector<std::set<tag_t>>{{joined[0][0]}, {joined[1][0]}}));
    // The tag of a set yields the bodies of all its segments, the tag of a single weld only its
    // own body.
    EXPECT_EQ(WELD_ask_body_id(set), BodiesOf(welds));
    EXPECT_EQ(WELD_ask_body_id(weld.ask_tag()), tag_list{body});
    // A segment made as part of a set is answered for by the set, not by its own feature.
    EXPECT_EQ(WELD_is_object_weld_or_datum(true, body), set);
    EXPECT_EQ(WELD_is_object_weld_or_datum(false, body), 0u);
    EXPECT_EQ(FindLegacyWeldSetOfObject(body), (LegacyWeldSet{true, set}));
    EXPECT_EQ(WELD_ask_number_of_welds(set), 3);
    EXPECT_NEAR(WELD_ask_segment_len_of_welds(set), 20, 1e-9);
    // Three segments of 20 fill 60 of the 100 long edge; the remaining 40 is divided between two
    // gaps of 20.
    EXPECT_NEAR(WELD_ask_spacing_of_welds(set), 20, 1e-9);
    EXPECT_TRUE(WELD_ask_guide_curves(set).empty());

    const tag_t no_weld = joined[0][0];
    // KindOf gives a kind even for the body of the plate, so its answer means something only after
    // IsWeldObject has said yes.
    EXPECT_EQ(KindOf(no_weld), Kind::resistance_spot);
    EXPECT_FALSE(IsWeldObject(no_weld));
    EXPECT_TRUE(AskConnectedParts(no_weld).empty());
    EXPECT_EQ(WELD_is_object_weld_or_datum(true, no_weld), 0u);
    EXPECT_EQ(FindLegacyWeldSetOfObject(no_weld), LegacyWeldSet{});
    EXPECT_EQ(code_of([&] { WELD_ask_body_id(WeldOf(no_weld)->ask_tag()); }), Fault::not_a_feature);
    // A face is the wrong sort of object here and raises a fault, while a body that is no weld
    // merely gives 0.
    EXPECT_EQ(code_of([&] { WELD_is_object_weld_or_datum(true, top); }), Fault::not_a_body);

    // The welded assembly is itself a component: its parts are named as that assembly shows them.
    PART_save(part);
    const tag_t car = PART_create(dir / "car.prt", 0);
    OCC_add_component(car, PART_ask(part).ask_file(), get_translation_matrix(0, 0, 500), "FRAME");
    CONTEXT_set_root_part_quiet(car);
    const tag_t seen = OCC_ask_occurrences_of_entity(body).at(0);
    EXPECT_EQ(WeldOf(seen), &weld);
    EXPECT_TRUE(IsWeldObject(seen));
    EXPECT_EQ(WELD_is_object_weld_or_datum(true, seen), set);
    // The expected parts are looked up anew from their prototypes, because the occurrences in
    // joined belong to the welded assembly as root and not to the car.
    ConnectedParts in_car;
    for (const auto& entry : joined)
        in_car.push_back(OCC_ask_occurrences_of_entity(OCC_ask_prototype_of_occ(entry[0])));
    EXPECT_EQ(AskConnectedParts(seen), in_car);
    // The search returns the bodies in the part that owns the welds, not their occurrences in the
    // car.
    EXPECT_EQ(GetWeldsInAssembly({.entire_assembly = true, .solids = true}), BodiesOf(welds));
    CONTEXT_set_root_part_quiet(part);
    // The list begins with the car even though the root has been set back to the welded assembly.
    EXPECT_EQ(WELD__ask_all_parts_in_assem(),
              (tag_list{car, part, OCC_ask_prototype_of_occ(plate), OCC_ask_prototype_of_occ(web)}));
}

TEST_F(Fillets, LinksLeadToTheirSourcesWhileThoseAreLoaded) {
    // The web is linked first and the plate second; the orders expected below depend on this.
    FEATURE_RECORD &on_web = link(side), &on_plate = link(top);
    const tag_list own{WELDPT_ask_linked_face(&on_web), WELDPT_ask_linked_face(&on_plate)};
    SC_collector* both = SC_collectorFactory::from_rules(part, {SC_face_rule(own)});
    const tag_t plate_body = joined[0][0], web_body = joined[1][0];
    const auto bodies = [&](const BodySearch& how) { return WELD_ask_bodies_from_collectors({&both, 1}, how).bodies; };
    // Without sorting, the bodies follow the order of the links; sorted for welds, the plate comes
    // first.
    EXPECT_EQ(bodies({}), (tag_list{web_body, plate_body}));
    EXPECT_EQ(bodies({.sort = Family::weld}), (tag_list{plate_body, web_body}));
    // Outside the assembly context the answer is the body in the component's own part.
    EXPECT_EQ(bodies({.in_assembly = false})[0], OCC_ask_prototype_of_occ(web_body));
    // The collector holds faces from two components, but only that of its first face is reported.
    EXPECT_EQ(ComponentsOfRules({&both, 1}).bodies, tag_list{web});
    EXPECT_EQ(WELD_ask_source_body_from_face_collector(true, both), (tag_list{web_body, plate_body}));
    EXPECT_EQ(WELD_ask_linked_feat_source(on_web), side);
    EXPECT_EQ(WELD_ask_linked_face_parent(own[1]), top);
    EXPECT_EQ(WELD_ask_linked_face_parent(top), 0u);
    // A linked face and a link feature both resolve to the face they came from, and a body that is
    // no link passes through unchanged. With true, as below, the linked faces themselves are kept.
    EXPECT_EQ(WELD__resolve_source_faces(std::array{own[0], on_plate.ask_tag(), web_body}, false),
              (tag_list{side, top, web_body}));
    EXPECT_EQ(WELD__resolve_source_faces(own, true), own);
    const tag_t xform = VEXIL_ask_link_xform(on_web);
    EXPECT_EQ(WELD_get_assy_ctxt_part_occ(xform, OCC_ask_root_of_occ_part(part)), web);
    // The transform leads to the web, so following it from the plate's occurrence is a fault and
    // not an empty answer.
    EXPECT_EQ(code_of([&] { WELD_get_assy_ctxt_part_occ(xform, plate); }), Fault::occurrence_unfit_for_transform);
    // Each component is named once, in order of first appearance: the face and the body of the web
    // give a single "WEB".
    EXPECT_EQ(WELD_ask_conn_string(std::array{side, top, web_body}), "WEB,PLATE");

    UPDATE_do_update();
    PART_save(OCC_ask_prototype_of_occ(web));
    PART_close(OCC_ask_prototype_of_occ(web));
    EXPECT_EQ(WELD_ask_linked_feat_source(on_web), 0u);
    // A source that is not loaded leaves a 0, placed after the bodies that were found, even though
    // the web was linked first. Callers that cannot handle a 0 switch the placeholder off.
    EXPECT_EQ(bodies({}), (tag_list{plate_body, 0}));
    EXPECT_EQ(bodies({.placeholder = false}), tag_list{plate_body});
    // A closed source is only out of reach; it does not make the link a broken one.
    EXPECT_FALSE(both->RefersToBrokenLink());
}

TEST_F(Fillets, AWeldThatHasLostAPartIsRetainedAndSaysSo) {
    const tag_t instance = OCC_ask_instance(web), source = OCC_ask_prototype_of_occ(joined[1][0]);
    const std::vector<std::string> titles{"PLATE", "WEB"};
    // Four cases: the web is picked directly or through a linked face, and either its component or
    // its source body is deleted.
    for (const bool linked : {false, true})
        for (const tag_t gone : {instance, source}) {
            SCOPED_TRACE(std::string(linked ? "linked, " : "picked, ") + (gone == source ? "body" : "component"));
            // Undoes the weld and the link at the end of the pass, so the next case starts from
            // the untouched assembly.
            const UNDO_scope start_anew;
            FEATURE_RECORD& weld = *fillet(top, linked ? WELDPT_ask_linked_face(&link(side)) : side)[0];
            const tag_t body = FREC_ask_body_eid(weld);
            EXPECT_FALSE(HasMissingConnectedParts(body, true));
            {
                // Ends before the last two checks, which need the deletion undone.
                const UNDO_scope deletion;
                UPDATE_log_object_to_delete(gone);
                UPDATE_do_update();
                EXPECT_TRUE(AskMissingPartsAlert(&weld));
                EXPECT_EQ(weld.GetParms()->ask_icon(), "exclamationred");
                EXPECT_EQ(FREC_ask_body_eid(weld), body);
                // The lost part keeps its place as a 0, so the plate stays first and the second
                // side is still seen to exist. The titles keep both names.
                EXPECT_EQ(AskConnectedParts(body), (ConnectedParts{joined[0], {0}}));
                EXPECT_EQ(AskConnectedPartTitles(weld.ask_tag()), titles);
            }
            EXPECT_FALSE(HasMissingConnectedParts(body, false));
            EXPECT_EQ(AskConnectedParts(body), joined);
        }
}

TEST_F(Fillets, AnEditLoadsAClosedPlateAndKeepsTheNumberOfALostOne) {
    const auto set_leg = [](FEATURE_RECORD& weld, const char* leg) {
        Builder* b = WeldJA::FilletBuilderFactory::Create(nullptr, &weld);
        EXP_edit_exp(*b->GetFirstLeg(), leg);
        commit(b);
        EXPECT_EQ(AskConnectedPartTitles(weld.ask_tag()), (std::vector<std::string>{"PLATE", "WEB"}));
        return toy::volume(weld);
    };
    const tag_t web_part = OCC_ask_prototype_of_occ(web);
    FEATURE_RECORD &picked = *fillet(top, side)[0], &linked = *fillet(top, WELDPT_ask_linked_face(&link(side)))[0];
    PART_save(part);
    for (FEATURE_RECORD* weld : {&picked, &linked}) {
        PART_close(web_part);
        // The edit has to load the web again to rebuild the weld. Its section is a triangle with
        // legs of 4, so the volume is 4 * 4 / 2 * 100 = 800.
        EXPECT_NEAR(set_leg(*weld, "4"), 800, 1e-6);
        PART_close(web_part);
        RunImpactAnalysisCheck(std::array{weld->ask_tag()}, true);
        EXPECT_FALSE(PART_partially_loaded(web_part)) << "what is not loaded cannot be checked";
    }
    remove(web);
    // With the component gone for good, the linked weld still rebuilds: 6 * 6 / 2 * 100 = 1800.
    // Its titles still name the web, as set_leg checks, but the alert is raised.
    EXPECT_NEAR(set_leg(linked, "6"), 1800, 1e-6);
    EXPECT_TRUE(AskMissingPartsAlert(&linked));
}

TEST_F(Fillets, ALinkedFaceOfAComponentStaysThatComponentsOwn) {
    // The link must be created in the web's own part, so that the weld uses a linked face which
    // its own part does not own.
    CONTEXT_set_work_part_quiet(OCC_ask_prototype_of_occ(web));
    const FEATURE_RECORD& theirs = WELDPT_create_linked_face(OCC_ask_prototype_of_occ(side), 0);
    const tag_t face = WELDPT_ask_linked_face(&theirs);
    const int layer = ES_ask_entity_layer(FREC_ask_body_eid(theirs));
    CONTEXT_set_work_part_quiet(part);
    // Deleting the weld must neither delete that link nor move its body to another layer.
    EXPECT_EQ(erase(*fillet(top, OCC_find_occurrence(web, face))[0]), 0);
    ASSERT_TRUE(OM::find(face));
    EXPECT_EQ(ES_ask_entity_layer(FREC_ask_body_eid(theirs)), layer);
}

TEST_F(Fillets, OpenBuildersShareTheNumbersUpToTheEndOfTheRange) {
    prefer(Preference::weld_name_prefix, "W");
    prefer(Preference::id_num_lower_range, 1);
    prefer(Preference::id_num_upper_range, 3);
    PMAN_set("Weld_IdNumReuse", "false");
    Builder *first = open(), *second = open();
    // The builder opened second is committed first and gets W1, so the number is settled at the
    // commit and not at opening.
    FEATURE_RECORD& one = commit(second);
    EXPECT_EQ(one.GetUserName(), "W1");
    EXPECT_EQ(commit(first).GetUserName(), "W2");
    EXPECT_EQ(erase(one), 0);
    // W1 is free again, but reuse is switched off, so the count goes on to W3, the last number of
    // the range.
    EXPECT_EQ(commit(open()).GetUserName(), "W3");

    Builder* last = open();
    EXPECT_EQ(code_of([&] { last->Commit(); }), Fault::identifiers_used_up);
    // W2 and W3 remain; the failed commit has left no weld behind.
    EXPECT_EQ(WELD_locate_welds2(part, Kind::fillet).size(), 2u);
    PMAN_set("Weld_IdNumReuse", "true");
    // The builder that failed is still usable and, with reuse allowed, takes the number of the
    // deleted weld.
    EXPECT_EQ(commit(last).GetUserName(), "W1");
}

TEST_F(Fillets, SegmentsArePlacedCountedAndDeletedAsOneSet) {
    PMAN_set("Weld_ReferenceSet", "WELDS");
    prefer(Preference::weld_object_layer, 40);
    const tag_t linked = link(side).ask_tag();
    const auto welds = fillet(top, WELDPT_ask_linked_face(OM::find_as<FEATURE_RECORD>(linked)), three_segments);
    FEATURE_RECORD& set = *SetOf(*welds[0]);
    const tag_list bodies = BodiesOf(welds);
    for (const tag_t body : bodies) {
        EXPECT_EQ(ES_ask_entity_layer(body), 40);
        EXPECT_TRUE(OCC_ref_set_member(OCC_find_ref_set_by_name(part, "WELDS"), body));
    }
    Attr::SetUserAttribute(welds[2]->ask_tag(), "Welder", "7");
    // An attribute set on the feature of a segment shows on that segment's body and not on its
    // neighbour's.
    EXPECT_TRUE(Attr::HasUserAttribute(bodies[2], "Welder") && !Attr::HasUserAttribute(bodies[1], "Welder"));

    // The second tag is a body, not a feature, and makes the call refuse the whole list, valid
    // first entry included. The update that follows proves that nothing was left waiting for
    // deletion.
    EXPECT_EQ(WELD_modl_delete_feature(std::array{welds[0]->ask_tag(), bodies[1]}), Fault::not_a_feature);
    EXPECT_EQ(UPDATE_do_update().code, 0);
    EXPECT_EQ(WELD_ask_body_id(set.ask_tag()), bodies) << "all or none";
    EXPECT_NE(WELD_modl_delete_feature({&linked, 1}), 0) << "the welds cannot do without it";
    EXPECT_EQ(erase(*welds[0]), 0);
    EXPECT_EQ(WELD_ask_number_of_welds(set.ask_tag()), 2);
    UPDATE_log_object_to_delete(bodies[1]);
    UPDATE_do_update();
    EXPECT_EQ(SetMembers<FilletWeldParms>(set), std::vector{welds[2]}) << "a weld goes with its body";
    EXPECT_EQ(erase(set), 0);
    // Deleting the set takes its last weld along, and the linked face too, now that no weld needs
    // it.
    EXPECT_TRUE(FREC_ask_all_frecs_of_part(part).empty());
}

TEST_F(Fillets, ExportsGoToTheDataManagementElseWhereTheEnvironmentSays) {
    setenv("KYII_TMP_DIR", "/exports", 1);
    EXPECT_EQ(WELD_get_export_dir(), "/exports");
    // The environment variable is still set at this point, so the managed folder takes precedence
    // over it.
    PDM_set_managed(dir);
    EXPECT_EQ(WELD_get_export_dir(), dir.string());
}
