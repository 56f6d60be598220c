// Another library of the host finds the families of functions in the module, and each answers for its own key.
#include "tests/weld/kinds/fillet/joint.h"
#include "weld/base/feature/dependents.h"
#include "weld/base/feature/identifiers.h"
#include "weld/base/feature/linked_geometry.h"
#include "weld/base/preferences/spot_points.h"
#include "weld/entry/exports/characteristics.h"
#include "weld/entry/exports/defaults.h"
#include "weld/entry/exports/fillet.h"
#include "weld/entry/exports/geometry.h"
#include "weld/entry/exports/preferences.h"
#include "weld/entry/exports/welds.h"
#include "weld/kinds/datum/aids/process_aid.h"
#include "weld/kinds/point/feature.h"

using namespace KYR;
using namespace KYR::Weld;

namespace {
struct InInches : joint::InPart {
    InInches() : InPart(1) { WELD_initialize(); }
};
struct InMillimetres : joint::InPart {
    InMillimetres() { WELD_initialize(); }
};
} // namespace

TEST_F(InInches, PreferencesAreConvertedOrRound) {
    EXPECT_DOUBLE_EQ(WELD_ask_pref_arcspot_maximum_gap(), 0.4921259842519685);
    EXPECT_EQ(WELD_ask_pref_bead_maximum_gap(), 0.25);
    EXPECT_EQ(WELD_ask_pref_resspot_tolerance(23), 12);
    WELD_set_pref_tape_maximum_gap(1);
    EXPECT_DOUBLE_EQ(CurrentPreferences()[Preference::tape_maximum_gap], 25.4);
}

TEST_F(InInches, EachReaderAsksItsOwnKey) {
    const std::pair<const char*, std::function<double()>> readers[] = {
        {"Weld_Advisor_ResSpotMinimumSpacing_EU", WELD_advisor_ask_pref_resspot_min_spacing},
        {"Weld_Advisor_WeldStudFacePlanarityTolerance", WELD_advisor_ask_pref_weld_stud_face_planarity_tolerance},
        {"Weld_Advisor_Custom4MaxNumOfLoosePanels", WELD_advisor_ask_pref_custom4_max_num_of_loose_panels},
        {"Weld_Custom2WeldPoints_SolidDiameter_EU", WELD_custom_weld_points_ask_pref_custom2_solid_diameter},
        {"Weld_ClinchWeldPoints_CylinderDiameter_EU", WELD_clinch_weld_points_ask_pref_cylinder_diameter},
        {"Weld_CustomWeldPoints_c", WELD_pref_menulist_ask_order_dollop},
        {"Weld_DatumPinOutputSolid", WELD_datum_pin_ask_output_solid},
        {"Weld_MeasurementHem_DefaultWidth_EU", WELD_measurement_hem_ask_default_width},
        {"Weld_MeasurementIdNumUpperRange", WELD_measurement_ask_idnum_upper_range}};
    int value = 70;
    for (const auto& [key, read] : readers) {
        PMAN_set(key, std::to_string(++value));
        EXPECT_EQ(read(), value) << key;
    }
}

TEST_F(InMillimetres, ANewPreferenceObjectHasUpperCaseTextsAndOnlySomeNamedSetsHaveNumbers) {
    PMAN_set("Weld_WeldPrefixName", "seam");
    WELD_pref_populate_udo_data_from_part(part, false);
    EXPECT_FALSE(WELD_get_pref_udo_in_work_part());
    WELD_pref_populate_udo_data_from_part(part, true);
    EXPECT_EQ(WELD_ask_pref_weld_name_prefix(), "SEAM");
    WELD_set_current_weld_id_into_udo(6, 5);
    WELD_set_current_weld_id_into_udo(0, 9);
    EXPECT_EQ(WELD_ask_current_weld_id_from_udo(21), 5);
    EXPECT_EQ(WELD_ask_current_weld_id_from_udo(5), 0);
    EXPECT_EQ(WELD_id_mgr_ask_id(Kind::fillet), 6);
}

TEST_F(InMillimetres, CharacteristicsGoByKindOrByBuilderType) {
    PMAN_set("Weld_ResSpotCharacteristics", "INTEGER:Class:cls:7");
    PMAN_set("PMAN_Ship_Hull_WeldCharacteristics", "INTEGER:Class:cls:7");
    EXPECT_EQ(WELD_charx_ask_attr_titles(WELD_charx_read_to_list(6).list, 1), WELD_texts{"CLS"});
    EXPECT_TRUE(WELD_charx_read_to_list_ja(6).list.empty());
    EXPECT_TRUE(WELD_charx_read_to_list(57).list.empty());
    EXPECT_EQ(WELD_charx_read_to_list_ja(57).list.size(), 1u);
    const std::pair<int, const char*> keywords[] = {{11, "CLINCH_WELD"},
                                                    {12, ""},
                                                    {24, "WELD_FILLET"},
                                                    {25, "GROOVE_FEATURE"},
                                                    {33, "CUSTOM2_POINT_FEATURE"},
                                                    {51, "USER_DEFINED_WELD_FEATURE"},
                                                    {52, ""}};
    for (const auto& [kind, keyword] : keywords) EXPECT_EQ(WELD_CHARX_get_feat_type_from_weld_type(kind), keyword);
    EXPECT_EQ(WELD_charx_ask_option_str_list(",A, B,,", ","), (WELD_texts{"A", " B"}));
}

TEST_F(InMillimetres, AFilletIsMadeAndReadWithoutItsBuilder) {
    FILLWELD_appl_data_s record = joint::weld(joint::tee(), 6, 6);
    CM_create_brep_frecs(part);
    ASSERT_EQ(WeldFillet_create_feature_with_copied_collectors(record), 0);
    const tag_t body = FILLWELD_ask_feat_body(record.frec->ask_tag());
    EXPECT_NEAR(shapes::volume(PX_ask_ptag_of_ky_eid(body)), 3600, 1e-3);

    FILLWELD_appl_data_s read(record.frec);
    FILLWELD_read_appl_data(read);
    EXPECT_NE(read.face_set1.collector, record.face_set1.collector);
    EXPECT_EQ(WeldFillet_ask_referencing_frecs(read.face_set1.collector), std::vector{record.frec});

    WeldFillet_assign_str_attribute(body, "Weld_Type", "Fillet");
    EXPECT_EQ(FILLELD_ask_category_and_name(body)->category, 7);
    constexpr const char* methods[] = {"Continuous", "Skip"};
    int index = 0;
    std::optional<std::string> text = "skip";
    EXPECT_EQ(FILLWELD_map_enum_name(methods, index, text), Fault::not_a_feature);
}

// The kernel speaks metres, and the callers the units of their part.
TEST_F(InInches, KernelBodiesAreMeasuredInUnitsOfThePart) {
    using namespace shapes;
    constexpr double inch = 0.0254;
    const BV_ENTITY_t body = BV_BODY_create_solid_block(at(50.8, 25.4, 0), Z, X, 4 * inch, 2 * inch, inch),
                      top = face_towards(body, Z);
    EXPECT_NEAR(FILLWELD_body_size(body), 4, 1e-4);

    const Box3 cut = FILLWELD_ask_plane_section_box(body, {3, 0, 0}, X, 1e-3);
    EXPECT_NEAR(distance(cut.lo, Point3{3, 0, 0}) + distance(cut.hi, Point3{3, 2, 1}), 0, 1e-4);
    EXPECT_NEAR(FILLWELD_ask_plane_section_box(body, {5, 0, 0}, X, 1e-3).hi.x, 4, 1e-4);

    const BV_list faces = BV_BODY_ask_faces(body), rim = BV_FACE_ask_edges(top);
    const Point3 above = Point3{1, 1, 3} * inch, on_top = Point3{1, 1, 1} * inch;
    EXPECT_NEAR(FILLWELD_ask_ray_hit_on_faces(above, -Z, faces).value().distance, 2, 1e-6);
    EXPECT_NEAR(FILLWELD_ask_ray_hit_on_faces(on_top, -Z, faces).value().distance, 0, 1e-6);
    EXPECT_FALSE(FILLWELD_ask_ray_hit_on_faces(above, Z, faces));

    EXPECT_TRUE(FILLWELD_order_edges_into_chain(1e-3, rim).value().closed);
    EXPECT_EQ(FILLWELD_ask_edge_nearest_edge_midpoint(rim, rim[2]), rim[2]);
    const Owned curve(FILLWELD_create_trimmed_bv_curve(rim[2]));
    EXPECT_NEAR(FILLWELD_range_point_to_curves(curve.get(), BVP_EDGE_get_mid_point(rim[2]) + Z * inch).distance, inch,
                1e-9);

    const Owned sheet(BV_FACE_make_sheet_body(top));
    FILLWELD_trim_to_edges_box(inch, {}, BV_FACE_ask_edges(face_towards(body, X)), sheet);
    EXPECT_NEAR(BV_TOPOL_find_box(sheet.get()).lo.x, 3 * inch, 1e-5);

    const Owned band(BV_FACE_make_sheet_body(top)), halves(BV_FACE_make_sheet_body(top));
    const BV_list end = edges_where(band, [](const Point3& p) { return p.x > 3.9 * inch; });
    FILLWELD_trim_with_offset_edges(band, 1e-3, end, 0.75);
    EXPECT_NEAR(BV_TOPOL_find_box(band.get()).lo.x, 3.25 * inch, 1e-5);

    BV_BODY_boolean_2(halves, BV_BODY_create_solid_block(Point3{1.75, 1, 0} * inch, Z, X, inch / 2, 1, 1),
                      {BV_subtract});
    FILLWELD_trim_to_bounding_box(halves, rim, inch, Point3{0.5, 1, 1});
    EXPECT_NEAR(BV_TOPOL_find_box(halves.get()).hi.x, 1.5 * inch, 1e-5);
}

TEST_F(InMillimetres, WhatIsMissingIsRefusedAndLeavesNothing) {
    const tag_t gone = ES_create_point({1, 2, 3}), point = ES_create_point({4, 5, 6});
    OM::destroy(OM::find(gone));
    const auto features = FREC_ask_all_frecs_of_part(part);
    for (const tag_t t : {tag_t{0}, gone}) {
        EXPECT_THROW(WELDPT_create_linked_face(t, 0), Error::Exception);
        EXPECT_THROW(WELDPT_create_linked_curve(t, 0, true), Error::Exception);
        EXPECT_TRUE(WELD__ask_groove_edge_connected_parts(t).empty());
        EXPECT_EQ(PROCESS_AID_ask_children_features(t, nullptr, nullptr), Fault::wrong_argument);
        EXPECT_EQ(PROCESS_AID_ask_datums_in_part(t, QD_PROCESS_AID_types_e{}, nullptr), Fault::wrong_argument);
        EXPECT_EQ(PROCESS_AID_ask_source_object(t, true, nullptr, nullptr), Fault::wrong_argument);
        EXPECT_EQ(PROCESS_AID_ask_section_of_datum(t, nullptr, nullptr), Fault::wrong_argument);
        EXPECT_EQ(PROCESS_AID__ask_surfdlf_geom_r_feats(false, t, nullptr, nullptr), Fault::wrong_argument);
    }
    WELDPT_appl_data_s nowhere, of_no_kind;
    of_no_kind.point_method = WELDPT_appl_data_s::Method::Single;
    of_no_kind.point = point;
    of_no_kind.weld_type = 99;
    EXPECT_NE(WELDPT_create_or_update_frec(nowhere), 0);
    EXPECT_NE(WELDPT_create_or_update_frec(of_no_kind), 0);
    EXPECT_EQ(FREC_ask_all_frecs_of_part(part), features);
    FEATURE_RECORD* const none = nullptr;
    EXPECT_TRUE(WELDPT_ask_faces_of_features({&none, 1}).empty());
}

TEST_F(InMillimetres, PreferencesThatAreReadAnewForgetWhatWasSetSince) {
    WELD_set_pref_resspot_tolerance(3, 9);
    WELD_set_resspot_create_csys_val(true);
    WELD_set_resspot_update_tgl_val(true);
    WELD_prf_initialize();
    EXPECT_EQ(WELD_ask_pref_resspot_tolerance(3), 2);
    EXPECT_FALSE(WELD_read_resspot_create_csys_val());
    EXPECT_TRUE(WELD_read_resspot_update_tgl_val()); // that one is the user's
    WELD_set_resspot_update_tgl_val(false);
}
