// The faces of a set of weld points, and where each point meets them.
#include "checks.h"
#include "weld/base/feature/linked_geometry.h"
#include "weld/kinds/point/spot_info.h"

using namespace spots;

namespace {
// The face must be the very same tag, while position and normal are compared with a tolerance. The
// checks are not fatal, so a wrong face still lets the other two be reported.
void expect_meets(const QD_WELD_spot_face_s& met, tag_t face, const Point3& where, const Vector3& normal) {
    EXPECT_EQ(met.face, face);
    EXPECT_TRUE(is_at(met.position, where));
    EXPECT_TRUE(is_at(met.normal, normal));
}
} // namespace

TEST(SpotFaces, AreMetSheetBySheet) {
    for (const Layout layout : {one_part, assembly}) {
        SCOPED_TRACE(layout);
        Stack stack(3, layout);
        // The sphere is given in one layout only, so the answers are checked for points with and
        // without a body.
        const tag_t set = stack.weld({{20, 30}, {70, 10}}, layout == assembly ? with_sphere() : Record{}).ask_tag();
        const auto& s = stack.sheets;
        const WELD_weld_info info = WELD_ask_spot_weld_info(set);
        EXPECT_EQ(info.sheets.faces, (std::vector<tag_list>{{s[0].top}, {s[1].top}, {s[2].top}}));
        EXPECT_TRUE(info.sheets.all_valid);

        const auto spots = WELD_ask_spot_face_data(set);
        ASSERT_EQ(spots.size(), 2u);
        // The set names its points here, in their order, even where they carry a sphere.
        EXPECT_EQ(info.bodies, (tag_list{spots[0].point, spots[1].point}));
        ASSERT_EQ(spots[1].faces.size(), 3u);
        const auto told = WELD_ask_spot_face_info(set).at(1).faces;
        ASSERT_EQ(told.size(), 3u);
        // Both ways of asking must agree, so the second answer is converted to the type of the
        // first and put through the same checks. The sheets are 2 thick, which puts their tops at
        // 0, -2 and -4.
        for (int i = 0; i < 3; ++i)
            for (const QD_WELD_spot_face_s& met : {spots[1].faces[i], QD_WELD_spot_face_s(told[i])})
                expect_meets(met, s[i].top, {70, 10, -2.0 * i}, {0, 0, 1});
    }
}

TEST(SpotFaces, AreFoundOnEitherSideAndMissedBesideASheet) {
    Stack stack(3);
    const auto& s = stack.sheets;
    // Shifted by 50, the third sheet begins at x = 50 and no longer lies under the point at x =
    // 20.
    replace_body(s[2].body, sheet_solid({50, 0, -4}));
    Record d;
    d.point_method = Record::Method::Single;
    // Halfway into the second sheet, which reaches from -2 to -4, the point is 1 away from either
    // of its faces.
    d.point = POINT_create_three_scalars(0, {20, 30, -3});
    d.face_set_info.face_sets = {{.faces = {s[1].bottom, s[1].top}}, {.faces = {s[0].top}}, {.faces = {s[2].top}}};
    const auto met = WELD_ask_spot_face_data(stack.group({&Stack::make(d)}).ask_tag()).at(0).faces;
    expect_meets(met[0], s[1].top, {20, 30, -3}, {0, 0, 1}); // the later of two that are equally near
    // The set names the top, but the bottom of that sheet is 1 away from the point and the top 3,
    // so the nearer face is told.
    expect_meets(met[1], s[0].bottom, {20, 30, -2}, {0, 0, -1});
    // A missed sheet keeps its place in the list with a zero face, so the indices still match the
    // face sets.
    EXPECT_EQ(met[2].face, 0u);
}

TEST(SpotFaces, LieWhereTheAssemblyShowsThem) {
    Stack stack(2, assembly);
    const tag_t set = stack.weld({{20, 30}}).ask_tag();
    const tag_t top = PART_create(stack.folder / "top.prt", 0);
    // The placement maps (x, y, z) to (x, -z, y + 500). The spot on the second sheet at (20, 30,
    // -2) thus shows at (20, 2, 530), and its normal Z becomes -Y.
    OCC_add_component(top, stack.folder / "welds.prt", {{1, 0, 0, 0, 0, 0, -1, 0, 0, 1, 0, 500, 0, 0, 0, 1}}, "W");
    CONTEXT_set_root_part_quiet(top);
    // Shown and worked part differ on purpose: the answer must follow the one that is shown.
    CONTEXT_set_work_part_quiet(stack.part);
    const QD_WELD_spot_info_s spot = WELD_ask_spot_face_data(set).at(0);
    // The sheet's face is known as an occurrence in the welds' part; it has to go back to its
    // prototype to be found again as an occurrence in the top assembly.
    const tag_t face = OCC_ask_occs_of_entity_in_part(OCC_ask_prototype_of_occ(stack.sheets[1].top), top).at(0);
    EXPECT_TRUE(OCC_is_occurrence(spot.point));
    expect_meets(spot.faces[1], face, {20, 2, 530}, {0, -1, 0});
}

TEST(SpotFaces, OfAComponentInInchesAreTheSameWhicheverPartIsWorkedInOrShown) {
    Stack stack(2, assembly);
    const tag_t welds = PART_create(stack.folder / "inch.prt", 1);
    OCC_add_component(stack.part, stack.folder / "inch.prt", get_translation_matrix(0, 25.4, 0), "welds");
    CONTEXT_set_work_part_quiet(welds);
    Record cone;
    cone.display_type = Record::Display::SolidCone;
    cone.radius = 0.1;
    // In inches, and within a component that is moved by 25.4 in y: x = 25.4, y = 12.7 + 25.4 =
    // 38.1.
    const FEATURE_RECORD& spot = stack.spot({1, 0.5}, cone);
    // The radius of 0.1 inch is 2.54 mm, and the cone is as high as a sheet is thick. The factor
    // 1e9 turns cubic metres into cubic millimetres.
    EXPECT_NEAR(BV_TOPOL_eval_mass_props(solid(spot)).amount * 1e9, M_PI * 2.54 * 2.54 * thickness / 3, 1e-6);
    for (const auto& [root, work] : {std::pair{stack.part, welds}, {stack.part, stack.part}, {welds, welds}}) {
        CONTEXT_set_root_part_quiet(root);
        CONTEXT_set_work_part_quiet(work);
        const QD_WELD_spot_info_s met = WELD_ask_spot_face_data(SetOf(spot)->ask_tag()).at(0);
        expect_meets(met.faces[0], stack.sheets[0].top, {25.4, 38.1, 0}, {0, 0, 1});
        expect_meets(met.faces[1], stack.sheets[1].top, {25.4, 38.1, -2}, {0, 0, 1});
    }
}

TEST(SpotFaces, OfASheetThatIsGoneAreZeroAndLeaveTheLinkedFace) {
    Stack stack(2, assembly);
    FEATURE_RECORD& spot = stack.spot({20, 30});
    const tag_t set = SetOf(spot)->ask_tag();
    // Asked this way, each sheet is answered with its part instead of its face.
    EXPECT_EQ(WELD_get_new_spot_weld_faces(spot.ask_tag(), WELD_linked_faces::to_source_parts).faces,
              (std::vector<tag_list>{{stack.sheets[0].part}, {stack.sheets[1].part}}));
    OCC_remove_component(stack.sheets[1].component);
    UPDATE_do_update();
    const WELD_face_sets left = WELD__ask_weld_faces(set);
    // The sheet that is gone leaves a zero in its place instead of shortening the list.
    EXPECT_EQ(left.faces, (std::vector<tag_list>{{stack.sheets[0].top}, {0}}));
    EXPECT_FALSE(left.all_valid);
    // The body comes from the linked face of the sheet that remains, not from the sheet itself.
    EXPECT_EQ(left.body, ES_solid_ask_body(stack.face_sets().AllFaces()[0]));
    EXPECT_EQ(WELD_ask_spot_face_data(set).at(0).faces.at(1).face, 0u);

    // A weld's point is answered with no faces, while its feature record is refused with an
    // exception.
    EXPECT_TRUE(WELD__ask_weld_faces(parms(spot).AskPoint()).faces.empty());
    EXPECT_THROW(WELD__ask_weld_faces(spot.ask_tag()), Error::Exception);
}

TEST(SpotFaces, ThatPointsOnlyNameAreMerged) {
    Stack stack(3);
    // Makes a point that is not a weld but names its faces. The first number in counts is that of
    // the sets and the others are the objects in each; the faces are then named by set and object,
    // counted from 1. The attributes sit on the parent, so a reader must go from the extracted
    // point to it.
    const auto naming = [](const char* counts, const tag_list& faces) {
        const tag_t parent = POINT_create_three_scalars(0, {});
        Attr::SetUserAttribute(parent, "Weldnumset", counts);
        for (std::size_t i = 0; i < faces.size(); ++i)
            Attr::SetUserAttribute(parent, "WeldConObject_" + std::to_string(i + 1) + "_1", OM::ask_handle(faces[i]));
        return POINT_create_extract(0, parent, 0);
    };
    const tag_t a = stack.sheets[0].top, b = stack.sheets[1].top, c = stack.sheets[2].top;
    // The first sets merge to {a, b}, without the second a, and the second sets to {b, c}. "2_1"
    // gives no count for its second set, so the a named there is left out.
    const tag_list points{naming("2_1_1", {a, b}), naming("2_1_1", {a, c}), naming("2_1", {b, a})};
    EXPECT_EQ(WELD_get_spot_weld_faces_from_attributes(points).faces, (std::vector<tag_list>{{a, b}, {b, c}}));
    // A huge count with no objects behind it has to end as invalid.
    EXPECT_FALSE(WELD_get_spot_weld_faces_from_attributes(tag_list{naming("1_2000000000", {})}).all_valid);
}
