// Geometry that is linked from a component follows it, and smart objects follow what they are defined by.
#include "host/feature/links.h"
#include "host/feature/module_root.h"
#include "host/feature/smart.h"
#include "host/geometry/make_curve.h"
#include "host/part/xform.h"
#include "tests/toys/features.h"

using namespace toy;

namespace {
// These tests link geometry from a component into the work part and check that it follows its
// source through edits, moves, deletion, closing and reloading. SetUp builds and saves a plate in
// an inch part, adds that file as a component and makes the transform that link() gives to the new
// feature. Edits are made in the source and take effect in the work part after UPDATE_do_update().
// The last tests, on plain parts, cover smart points and the checksums that report changes.
struct Linked : PartTest {
    tag_t source = 0, component = 0, xform = 0;
    FEATURE_RECORD* plate = nullptr;
    tag_t top = 0;
    void SetUp() override {
        PartTest::SetUp();
        source = PART_create(dir / "plate.prt", 1); // in inches
        // make builds in the root part, so the source has to be the root while the plate is made.
        // The switch back below has to come before the component is added to part.
        CONTEXT_set_root_part_quiet(source);
        plate = make<Plate>({{"4", "2", "0.4"}});
        top = face_towards(*plate, up);
        // The component is added from the file, so the plate must be in it by then. The saved
        // length of 4 is also what a later reload brings back.
        PART_save(source);
        CONTEXT_set_root_part_quiet(part);
        component = OCC_add_component(part, dir / "plate.prt", Matrix4{}, "plate");
        xform = XFORM_assy_context_parms_create(0, OCC_ask_part_occs_in_part(part, source).at(0));
    }
    template <class P> FEATURE_RECORD* link(std::vector<tag_t> sources) {
        auto* parms = KYR::OM::create<P>(part);
        parms->SetSources(sources, xform);
        return &FREC_create(*parms);
    }
    static Box3 box(tag_t body) { return BV_TOPOL_find_box(PX_ask_ptag_of_ky_eid(body)); }
};
} // namespace

TEST_F(Linked, AWeldOnALinkedFaceFollowsItsSourceAndItsComponent) {
    // The new variable hides the method of the same name, hence this->.
    FEATURE_RECORD* link = this->link<KYR::EXTRACT_face_parms>({top});
    ASSERT_TRUE(link);
    const tag_t face = VEXIL_map_source_to_link_geom(*link, top);
    ASSERT_TRUE(face);
    EXPECT_EQ(VEXIL_map_link_geom_to_source(*link, face), top);
    auto* weld = make<Bead>({{"5"}, {face}});
    // Toy formulas count a unit as a millimetre, whatever the part says.
    EXPECT_NEAR(volume(*weld), 4 * 25, 1e-3);
    // The edit is made in the source part and reaches the weld by way of the linked face: 8 · 25 =
    // 200.
    EXP_edit_exp(formula(*plate, 0), "8");
    EXPECT_EQ(UPDATE_do_update().code, 0);
    EXPECT_NEAR(volume(*weld), 8 * 25, 1e-3);
    // The fourth number of the first row is the shift along x, so the weld must begin at 30 mm.
    OCC_move_component(component, {{1, 0, 0, 30, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}});
    EXPECT_EQ(UPDATE_do_update().code, 0);
    EXPECT_NEAR(box(FREC_ask_body_eid(*weld)).lo.x, 30 * mm, 1e-9);
    // The linked face keeps its tag through rebuilding and moving; otherwise the weld would lose
    // what it sits on.
    EXPECT_EQ(VEXIL_map_source_to_link_geom(*link, top), face);

    UPDATE_log_object_to_delete(plate->ask_tag());
    UPDATE_do_update();
    EXPECT_TRUE(VEXIL_is_link_broken(link->ask_tag()).broken);
    EXPECT_TRUE(VEXIL_refers_to_broken_link(face));
    EXPECT_NEAR(volume(*weld), 8 * 25, 1e-3); // both keep what they had
    // Asking about something that is not a feature gives an error code, which is different from a
    // broken link.
    EXPECT_EQ(VEXIL_is_link_broken(part).code, Fault::not_a_feature);
}

TEST_F(Linked, AWeldSeesWhatHasChangedInAComponentThatWasClosed) {
    auto* weld = make<Bead>({{"5"}, {VEXIL_map_source_to_link_geom(*link<KYR::EXTRACT_face_parms>({top}), top)}});
    // This edit is not saved, so memory has 8 while the file still has 4.
    EXP_edit_exp(formula(*plate, 0), "8");
    UPDATE_do_update();
    ASSERT_NEAR(volume(*weld), 8 * 25, 1e-3);
    PART_close(source); // as it is in the file, the plate has its first length
    PART_load(dir / "plate.prt");
    EXPECT_EQ(UPDATE_do_update().code, 0);
    EXPECT_NEAR(volume(*weld), 4 * 25, 1e-3);
}

TEST_F(Linked, ALinkWhoseSourceIsNotLoadedIsNotBrokenUnlessItsFileIsGone) {
    FEATURE_RECORD* link = this->link<KYR::EXTRBDY_feature_parms>({FREC_ask_body_eid(*plate)});
    // The link is looked up by its handle after the reload, since the pointer belongs to the part
    // that gets closed.
    const std::string name = KYR::OM::ask_handle(link->ask_tag());
    PART_save(part);
    PART_close(part);
    PART_close(source);
    // With the file away, loading the work part cannot bring in the source.
    std::filesystem::rename(dir / "plate.prt", dir / "away.prt");
    part = PART_load(dir / "part.prt");
    link = KYR::OM::find_as<FEATURE_RECORD>(KYR::OM::of_handle(name));
    EXPECT_FALSE(VEXIL_is_link_broken(link->ask_tag()).broken);
    EXPECT_TRUE(KYR::ModuleRoot::HasSourcePartFileMissing({link}));
    // Forces the link through an update without its source. It must succeed and keep the body of 4
    // · 2 · 0.4 = 3.2.
    UPDATE_log_object_to_update(link->ask_tag());
    EXPECT_EQ(UPDATE_do_update().code, 0);
    EXPECT_NEAR(volume(*link), 4 * 2 * 0.4, 1e-6);
    // Once the file is back it is no longer reported, without loading anything again.
    std::filesystem::rename(dir / "away.prt", dir / "plate.prt");
    EXPECT_FALSE(KYR::ModuleRoot::HasSourcePartFileMissing({link}));
}

TEST_F(Linked, ALinkIntoACopiedFileHoldsAlsoWhenItsOriginalWasOpen) {
    // The copy has the same content as plate.prt, which is open at the same time, so the link must
    // remember which of the two files it points into.
    std::filesystem::copy(dir / "plate.prt", dir / "copy.prt");
    OCC_add_component(part, dir / "copy.prt", Matrix4{}, "copy");
    const tag_t copy = PART_ask_part_of_file(dir / "copy.prt");
    // Replaces the fixture's transform, so that link() goes through the occurrence of the copy.
    xform = XFORM_assy_context_parms_create(0, OCC_ask_part_occs_in_part(part, copy).at(0));
    FEATURE_RECORD* link = this->link<KYR::EXTRBDY_feature_parms>(ES_cycle_entities_by_type(copy, 70, 0));
    const std::string name = KYR::OM::ask_handle(link->ask_tag());
    PART_save(part);
    // Everything is closed, so the link has to find its source again from what was saved.
    for (const tag_t p : PART_ask_all_loaded()) PART_close(p);
    part = PART_load(dir / "part.prt");
    EXPECT_FALSE(VEXIL_is_link_broken(KYR::OM::of_handle(name)).broken);
}

TEST_F(Linked, CurvesAndPointsKeepTheirTagsWhileTheyFollow) {
    const tag_t point = ES_create_point_in_part(source, {1, 2, 3}),
                edge = pxlook(BV_FACE_ask_edges(PX_ask_ptag_of_ky_eid(top))[0]);
    FEATURE_RECORD *points = link<KYR::EXTRACT_point_parms>({point}), *curves = link<KYR::EXTRACT_curve_parms>({edge});
    const tag_t copy = VEXIL_map_source_to_link_geom(*points, point),
                curve = VEXIL_map_source_to_link_geom(*curves, edge);
    EXPECT_NEAR(ES_ask_coordinates_of_point(copy).x, 25.4, 1e-9); // millimetres here
    const double length = DIE_ADD_ask_arc_length(curve);
    EXPECT_NEAR(length, 25.4 * DIE_ADD_ask_arc_length(edge), 1e-9);
    POINT_set_coordinates(point, {2, 2, 3});
    // The moved point is logged by hand, so that the update passes its new place on to the link.
    UPDATE_log_object_to_update(point);
    // Length and width both become 10, from 4 and 2, so the curve grows whichever edge of the top
    // came first.
    for (int i : {0, 1}) EXP_edit_exp(formula(*plate, i), "10");
    UPDATE_do_update();
    EXPECT_NEAR(ES_ask_coordinates_of_point(copy).x, 50.8, 1e-9);
    EXPECT_GT(DIE_ADD_ask_arc_length(curve), length);
    EXPECT_EQ(MOD_UI_ask_frec_of_disp_entity(curve), curves);
}

TEST_F(PartTest, SmartObjectsFollowTheirParentsBeforeTheFeaturesThatUseThem) {
    auto* plate = make<Plate>({{"100", "50", "10"}});
    const tag_t top = face_towards(*plate, up);
    // The place is kept as fractions of the face: 25 of 100 and 10 of 50 are 0.25 and 0.2. At a
    // length of 200 and a height of 20 that gives (50, 10, 20).
    const tag_t on_face = POINT_create_on_surface(0, POINT_normalize_surf_parms(top, {25, 10, 10}));
    // This point is taken from the first one, so the update has to go from the plate to on_face,
    // then to behind, and then to the bead.
    const tag_t behind = POINT_create_extract(0, on_face, 0);
    auto* user = make<Bead>({{"5"}, {top, behind}});
    EXPECT_EQ(SO_ask_parents(on_face), std::vector{top});
    EXPECT_EQ(MOD_UI_ask_frec_of_disp_entity(behind), user);
    EXP_edit_exp(formula(*plate, 0), "200");
    EXP_edit_exp(formula(*plate, 2), "20");
    EXPECT_EQ(UPDATE_do_update().code, 0);
    const Point3 expected{50, 10, 20};
    EXPECT_LT(distance(ES_ask_coordinates_of_point(on_face), expected), 1e-6);
    EXPECT_LT(distance(ES_ask_coordinates_of_point(behind), expected), 1e-6);

    SO_replace_parms(behind, on_face); // the donor becomes a plain point
    EXPECT_FALSE(SO_is_so(on_face));
    // behind had taken over the definition from on_face. Without it, it is a plain point and stays
    // put when the plate shrinks back to 100.
    SO_delete_parms(behind);
    const Point3 kept = ES_ask_coordinates_of_point(behind);
    EXP_edit_exp(formula(*plate, 0), "100");
    UPDATE_do_update();
    EXPECT_EQ(ES_ask_coordinates_of_point(behind), kept);
}

TEST_F(PartTest, ChecksumsTellWhatDiffersFromTheApprovedState) {
    auto* plate = make<Plate>({{"100", "50", "10"}});
    const tag_t top = face_towards(*plate, up);
    auto* weld = make<Bead>({{"5"}, {top}});
    auto* info = KYR::ChecksumInfo::CreateObjectForUpdate();
    // The present state is cached first and then compared by ProcessAlertMessages, so the flag is
    // read last.
    const auto measure = [&](double depth) {
        info->CacheCollectorChecksums(*weld, {&top, 1}, false);
        info->CacheFeatureOutputChecksums(*weld);
        info->CacheFeatureSpecificChecksums({{depth}, {45}});
        info->ProcessAlertMessages({}, *weld);
        return info->GetAlertFlag();
    };
    EXPECT_FALSE(measure(3)); // the first state counts as approved
    // A relative difference of 1e-9 counts as equal, so rounding raises no alert.
    EXPECT_FALSE(measure(3 * (1 + 1e-9)));
    EXPECT_EQ(info->CompareFeatureSpecificChecksums().same, (std::vector{true, true}));
    // The comparison gives one answer per group of numbers: the depth differs from the approved 3,
    // the 45 does not.
    measure(4);
    EXPECT_EQ(info->CompareFeatureSpecificChecksums().same, (std::vector{false, true}));
    EXP_edit_exp(formula(*plate, 1), "60");
    UPDATE_do_update();
    // The depth is 3 again, so it is the changed plate that raises the flag.
    EXPECT_TRUE(measure(3));
    // After a reset the next state measured counts as approved, here the one with the width of 60.
    info->Reset();
    EXPECT_FALSE(measure(3));
}
