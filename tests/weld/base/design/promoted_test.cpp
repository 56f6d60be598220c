// What is picked on a promoted body goes to the component behind it, and back.
#include "host/feature/links.h"
#include "host/kernel/topology.h"
#include "host/pdm/design_context.h"
#include "host/system/library.h"
#include "tests/toys/features.h"
#include "weld/base/design/promoted.h"
#include "weld/base/design/queries.h"
#include "weld/base/feature/feature_set.h"
#include "weld/kinds/fillet/builder.h"

using namespace KYR;
using namespace KYR::Weld;

namespace {
// A frame has a floor of its own and two walls of one part; the second wall is promoted.
class Promoted : public toy::PartTest {
  protected:
    // Builds the frame with walls at x 20 and x 100 and promotes the body of the second. The tests
    // rely on the order of the lists: walls[1] is the promoted component, and faces[i] is the
    // promoted counterpart of sources[i], where 0 is the far side used for welding and 1 is the
    // top.
    void SetUp() override {
        System::InitializeLibraries();
        PartTest::SetUp();
        CONTEXT_set_root_part_quiet(PART_create(dir / "wall.prt", 0));
        wall = toy::make<toy::Plate>({{"10", "100", "50"}});
        UPDATE_do_update();
        PART_save(wall->ask_part());
        CONTEXT_set_root_part_quiet(frame = PART_create(dir / "frame.prt", 0));
        floor = toy::make<toy::Plate>({{"200", "100", "10"}});
        for (const double x : {20, 100})
            OCC_add_component(frame, dir / "wall.prt", get_translation_matrix(x, 0, 10), "wall" + std::to_string(x));
        walls = OCC_ask_part_occs_in_part(frame, wall->ask_part());
        // The transform names the component through which the body is taken. Without it the
        // promotion could not tell the second wall from the first, as both show the same part.
        promotion = link<PROM_feature_parms>({FREC_ask_body_eid(*wall)}, XFORM_assy_context_parms_create(0, walls[1]));
        sources = {toy::face_towards(*wall, toy::far), toy::face_towards(*wall, toy::up)};
        for (const tag_t t : sources) faces.push_back(VEXIL_map_source_to_link_geom(*promotion, t));
    }
    // Makes a linked feature of the given kind in the work part. An xform of 0 is used for sources
    // that lie in that part already. The update has to come before the return, since callers go on
    // to map sources to the linked geometry.
    template <class Parms> static FEATURE_RECORD* link(const tag_list& objects, tag_t xform) {
        auto& parms = *OM::create<Parms>(CONTEXT_ask_work_part());
        parms.SetSources(objects, xform);
        FEATURE_RECORD* made = &FREC_create(parms);
        UPDATE_do_update();
        return made;
    }
    SC_collector& collector(const tag_list& picked) const {
        return *SC_collectorFactory::from_rules(CONTEXT_ask_work_part(), {SC_face_rule(picked)});
    }
    // Welds the top of the floor to whatever the collector holds. The builder receives the rules
    // and not the collector itself, so a test can go on changing its collector and weld again.
    FEATURE_RECORD& weld(const SC_collector& side) const {
        auto* b = WeldJA::FilletBuilderFactory::Create(nullptr, nullptr);
        b->SetThroatThickToggle(false);
        b->SetAssociative(true);
        b->GetFaceSet1()->ReplaceRules({SC_face_rule(tag_list{toy::face_towards(*floor, toy::up)})});
        b->GetFaceSet2()->ReplaceRules(side.AskRules());
        EXP_edit_exp(*b->GetFirstLeg(), "5");
        FEATURE_RECORD& set = *OM::find_as<FEATURE_RECORD>(b->Commit());
        b->Destroy();
        return *SetMembers<FilletWeldParms>(set).at(0);
    }
    // Gives both source faces as seen in one component, in the order of sources.
    tag_list shown_in(tag_t component) const {
        return {OCC_establish_occurrence(component, sources[0]), OCC_establish_occurrence(component, sources[1])};
    }

    FEATURE_RECORD *wall{}, *floor{}, *promotion{};
    tag_t frame{};
    tag_list walls, sources, faces;
};
} // namespace

TEST_F(Promoted, EveryFaceOfARuleGoesToItsSourceAndBack) {
    // Both faces are in a single rule, so the replacement has to go through the whole rule and not
    // stop at its first face.
    SC_collector& c = collector(faces);
    tag_t found = 0;
    EXPECT_TRUE(IsPromotedObjectInCollectorRule(c.AskRules()[0], found));
    EXPECT_FALSE(IsSourceOfPromoteObjectInCollectorRule(c.AskRules()[0], found));
    EXPECT_NEAR(toy::volume(weld(c)), 1250, 1e-6);

    ReplacePromoteToSourceInCollector(c);
    EXPECT_EQ(c.AskKyEids(), shown_in(walls[1]));
    EXPECT_TRUE(IsSourceOfPromoteObjectInCollectorRule(c.AskRules()[0], found));
    EXPECT_EQ(found, sources[0]);
    tag_list components;
    CpdGetCollectorPartOccurrences(c, components);
    // Two faces are picked, but they lie in the same component, which is listed once.
    EXPECT_EQ(components, tag_list{walls[1]});
    // The component has the same place as the promoted body, so the weld keeps its volume of 5 * 5
    // / 2 * 100 = 1250.
    EXPECT_NEAR(toy::volume(weld(c)), 1250, 1e-6);

    ReplaceSourceToPromoteInCollector(c);
    EXPECT_EQ(c.AskKyEids(), faces);
    EXPECT_EQ(c.AskRules().size(), 1u);
}

TEST_F(Promoted, WhatHasNoCounterpartStays) {
    // The floor belongs to the frame itself and has no source. Its face must keep its position in
    // the list while the promoted one beside it is exchanged.
    const tag_t top = toy::face_towards(*floor, toy::up);
    SC_collector& mixed = collector({top, faces[0]});
    ReplacePromoteToSourceInCollector(mixed);
    EXPECT_EQ(mixed.AskKyEids(), (tag_list{top, shown_in(walls[1])[0]}));

    // These are the same faces of the same part as the promoted ones, but seen in the first wall.
    // Comparing the part alone would wrongly turn them into promoted faces; the component has to
    // match as well.
    SC_collector& other_wall = collector(shown_in(walls[0]));
    ReplaceSourceToPromoteInCollector(other_wall);
    EXPECT_EQ(other_wall.AskKyEids(), shown_in(walls[0]));
}

TEST_F(Promoted, TheWaysLeadThroughTheAssemblyThatHasThePromotion) {
    // The frame is saved first because the ship takes it from its file.
    PART_save(frame);
    const tag_t ship = PART_create(dir / "ship.prt", 0);
    for (const char* name : {"fore", "aft"}) OCC_add_component(ship, dir / "frame.prt", {}, name);
    CONTEXT_set_root_part_quiet(ship);
    // The frame is used twice, so a promoted face alone does not tell which use is meant. The way
    // through aft does, and the wall found has to be the one below aft.
    const tag_t aft = OCC_ask_part_occs_in_part(ship, frame).at(1), way = XFORM_assy_context_parms_create(0, aft);
    const tag_t aft_wall = OCC_ask_children_of_part_occ(aft).at(1);
    EXPECT_EQ(GetSourcePartOccFromPromotedObject(faces[0], way), aft_wall);
    const tag_t down = CreateXformFromSourcePartOcc(faces[0], way);
    EXPECT_EQ(XFORM_assy_context_ask_part_occ(down, 0), aft_wall);
    tag_t promoted = 0;
    // The way back starts from the source face and the way down to the wall. It has to end at aft,
    // one level higher, and deliver the promoted face as well.
    EXPECT_EQ(XFORM_assy_context_ask_part_occ(CreateXformFromPromotePartOcc(sources[0], down, promoted), 0), aft);
    EXPECT_EQ(promoted, faces[0]);
    EXPECT_EQ(CpdGetPromotionXform(sources[0]), 0u);
}

TEST_F(Promoted, ALinkedFaceStaysPickedAndItsWeldTheSame) {
    // The collector holds copies of the promoted faces. The replacement leaves these copies picked
    // and changes what their link takes as its source.
    FEATURE_RECORD* linked = link<EXTRACT_face_parms>(faces, 0);
    const tag_list copies{VEXIL_map_source_to_link_geom(*linked, faces[0]),
                          VEXIL_map_source_to_link_geom(*linked, faces[1])};
    SC_collector& c = collector(copies);
    const FEATURE_RECORD& fillet = weld(c);
    tag_list found;
    EXPECT_TRUE(IsPromotedObjectInCollectorVexilLink(c, found));
    EXPECT_EQ(found, faces);

    ReplacePromoteToSourceInVexillinkCollector(c);
    EXPECT_EQ(UPDATE_do_update().code, 0);
    // The link now refers to faces in the wall's own part, which say nothing of their place, so
    // its transform has to lead through the promoted component.
    EXPECT_EQ(parms_of<LinkedGeometryParms>(linked)->AskSources(), sources);
    EXPECT_EQ(XFORM_assy_context_ask_part_occ(VEXIL_ask_link_xform(*linked), 0), walls[1]);
    EXPECT_FALSE(IsPromotedObjectInCollectorVexilLink(c, found));
    // The copies keep their tags, and so the weld built on them survives the change of source
    // without a diagnostic.
    EXPECT_EQ(c.AskKyEids(), copies);
    EXPECT_NEAR(toy::volume(fillet), 1250, 1e-6);
    EXPECT_TRUE(fillet.AskDiagnostics().empty());
}

TEST_F(Promoted, ALinkedCurveStaysInItsPlaceAndItsWayBecomesAManagedOne) {
    const tag_t edge = pxlook(BV_FACE_ask_edges(PX_ask_ptag_of_ky_eid(faces[0])).at(0));
    FEATURE_RECORD* linked = link<EXTRACT_curve_parms>({edge}, 0);
    const tag_t curve = VEXIL_map_source_to_link_geom(*linked, edge);
    // Measured before the source is exchanged, as a wrong transform would show as a curve that has
    // moved.
    const Point3 middle = DFM_ask_start_mid_end_pts(curve)[1];
    SC_section& s = *SC_sectionFactory::object(frame);
    s.AddRule(SC_curve_rule({&curve, 1}));
    tag_list found;
    EXPECT_TRUE(IsPromotedBodyInSectionVexilLink(s, found));

    ReplacePromoteToSourceInVexillinkSection(s);
    EXPECT_EQ(UPDATE_do_update().code, 0);
    EXPECT_EQ(PART_ask_part_of_object(VEXIL_ask_link_source(*linked)), wall->ask_part());
    EXPECT_LT(distance(DFM_ask_start_mid_end_pts(curve)[1], middle), 1e-6);
    // The source is already in the wall's part here; this step changes the kind of context that
    // the link's transform goes through.
    CpdConvertSectionLinkUsage(s);
    EXPECT_TRUE(OM::find_as<Assy::Core::PdmInterPartLinkContext>(
        XFORM_ask_assy_context_of_xform(VEXIL_ask_link_xform(*linked))));
}
