// Bodies, curves and templates as JT files.
#include "host/geometry/objects.h"
#include "host/pdm/jt.h"
#include "host/pdm/jt_file.h"
#include "tests/host/part/assembly.h"
#include <fstream>

using namespace test;

// Writes bodies, curves and facets to JT files and reads them back to compare volume, length and
// position. The volume is a sum of signed tetrahedra, one from the origin to each triangle, so the
// shape must be closed and its triangles wound the same way; the parts outside the body then
// cancel. Every three points form one triangle. A translation reports failure by a code other than
// 0, whereas opening a damaged file raises a fault.
static double volume(const KYR::JT::Shape& s) {
    double v = 0;
    for (std::size_t i = 0; i + 2 < s.points.size(); i += 3) {
        const auto at = [&](std::size_t k) { return s.points[k] - Point3{}; };
        v += dot(at(i), cross(at(i + 1), at(i + 2))) / 6;
    }
    return v;
}

TEST_F(Assembly, ABodyHasItsVolumeInAJtFile) {
    const double inch3 = 25.4 * 25.4 * 25.4;
    // Radius 0.01 and height 0.03 are in metres: pi * 10 * 10 * 30 = 9424.78 cubic millimetres, or
    // about 0.575 cubic inches in the rib.
    const tag_t cylinder = KYR::BREF::create(rib, BV_BODY_create_solid_cyl({}, z, x, 0.01, 0.03)).ask_tag();
    const struct {
        tag_t object, part;
        double volume;
    } cases[] = {
        {ES_solid_ask_body(face), plate, 50000},
        {cylinder, rib, 9424.78 / inch3},
        {OCC_ask_occurrences_of_entity(cylinder)[1], top, 9424.78}}; // where the assembly shows it, in millimetres
    for (const auto& c : cases) {
        ASSERT_EQ(PVTRANS_KY_translate_refset({&c.object, 1}, c.part, "", dir, "weld", true), 0);
        const auto model = KYR::JT::read(dir / "weld.jt");
        ASSERT_EQ(model.shapes.size(), 1u);
        EXPECT_EQ(model.inches, c.part == rib);
        // Compared as a ratio, so one tolerance of half a percent serves both units and allows for
        // facets that only approach the cylinder.
        EXPECT_NEAR(volume(model.shapes[0]) / c.volume, 1, 0.005);
    }
}

TEST_F(Assembly, ACurveIsWrittenAsAPolyline) {
    CONTEXT_set_work_part_quiet(plate);
    ArcData half_circle{};
    half_circle.centre = {50, 25, 10};
    half_circle.radius = 20;
    half_circle.end = 180 * degrees;
    const tag_t arc = ES_create_arc(half_circle);
    ASSERT_EQ(PVTRANS_KY_translate_refset({&arc, 1}, plate, "", dir, "arc", true), 0);
    const auto line = KYR::JT::read(dir / "arc.jt").shapes.at(0);
    ASSERT_TRUE(line.is_line);
    double length = 0;
    for (std::size_t i = 1; i < line.points.size(); ++i) length += distance(line.points[i], line.points[i - 1]);
    // Half a circle of radius 20 is 20 * pi = 62.83 long; the chords of a polyline fall slightly
    // short of it.
    EXPECT_NEAR(length, 62.83, 0.1);
}

TEST_F(Assembly, NothingToShowGivesACodeAndNoFile) {
    EXPECT_NE(PVTRANS_KY_translate_refset({}, plate, "", dir, "weld", true), 0);
    EXPECT_FALSE(std::filesystem::exists(dir / "weld.jt"));
    // A folder that does not exist gives a code as well, not an exception.
    EXPECT_NE(PVTRANS_KY_translate_refset({&face, 1}, plate, "", dir / "none", "weld", true), 0);
}

TEST_F(Assembly, ATemplateOpensAsFacetsThatCanBeMovedAndWrittenAgain) {
    const tag_t body = ES_solid_ask_body(face);
    ASSERT_EQ(PVTRANS_KY_translate_refset({&body, 1}, plate, "", dir, "weld_12", true), 0);
    // Until a directory has been set, the template is not found and the answer is empty.
    EXPECT_EQ(KYMGR_efm_ask_eng_feature_vis_data(plate, 0, "weld_12"), "");
    PDM_set_visualisation_directory(dir);
    const tag_t form = BASE_open_part_quietly(KYMGR_efm_ask_eng_feature_vis_data(plate, 0, "weld_12"));
    // The opened file becomes a part named after it, with _jt.prt in place of .jt.
    EXPECT_EQ(PART_ask_part_of_file(dir / "weld_12_jt.prt"), form);
    const std::vector<tag_t> facets = ES_cycle_entities_by_type(form, 139, 3);
    // The matrix stays in force for later translations, so it is reset right after this one.
    PVTRANS_KY_set_external_matrix(turned(90, {1000, 0, 0}));
    ASSERT_EQ(PVTRANS_KY_translate_refset(facets, plate, "", dir, "moved", true), 0);
    PVTRANS_KY_set_external_matrix({});
    const auto moved = KYR::JT::read(dir / "moved.jt");
    EXPECT_NEAR(volume(moved.shapes.at(0)), 50000, 1);
    // The plate reaches 25 to either side in y; the quarter turn lays that along x, around the
    // shift of 1000.
    for (const auto& p : moved.shapes[0].points) EXPECT_NEAR(p.x, 1000, 25.001);
}

TEST_F(Assembly, ADamagedJtFileIsRefused) {
    const tag_t body = ES_solid_ask_body(face);
    ASSERT_EQ(PVTRANS_KY_translate_refset({&body, 1}, plate, "", dir, "weld", true), 0);
    std::ifstream in(dir / "weld.jt", std::ios::binary);
    const std::string good{std::istreambuf_iterator<char>(in), {}};
    // From an empty file to one that lacks just its last five bytes.
    for (const std::size_t size : {std::size_t{0}, std::size_t{90}, good.size() / 2, good.size() - 5}) {
        // The stream is a temporary, so the file is written out and closed before the next line
        // opens it.
        std::ofstream(dir / "bad.jt", std::ios::binary) << good.substr(0, size);
        EXPECT_EQ(code_of([&] { BASE_open_part_quietly(dir / "bad.jt"); }), Fault::file_unusable);
        // A refused file must not leave a part behind under the name it would have had.
        EXPECT_EQ(PART_ask_part_of_file(dir / "bad_jt.prt"), 0u);
    }
}
