// Inputs of a weld that lie in other parts, copied into the part of its design feature.
#include "design.h"
#include "host/feature/record.h"
#include "host/geometry/objects.h"
#include "host/kernel/measure.h"
#include "host/pdm/cpd_utils.h"
#include "host/system/library.h"

using namespace test;

namespace {
// Copies faces, expressions, collectors and bodies from the panels into the part of a design
// feature. The setup creates that feature in the left subset and makes its part the work part,
// which is where the copies are expected to land. Objects are mostly handed over as occurrences,
// the way the assembly shows them.
struct Copies : Design {
    KYR::CPD::ICPDUtils& utils = *KYR::System::GetInterface<KYR::CPD::ICPDUtils>("libcollabutil");
    tag_t part{};
    void SetUp() override {
        Design::SetUp();
        for (const tag_t panel : {plate, rib}) CM_create_brep_frecs(panel);
        part = create(left).part;
        CONTEXT_set_work_part_quiet(part);
    }
    // The object needs at least one occurrence, since the first is taken without a check.
    tag_t seen(tag_t object) const { return OCC_ask_occurrences_of_entity(object).front(); }
};
} // namespace

TEST_F(Copies, AFaceOfAnotherPartIsLinkedOnceAndLiesWhereTheAssemblyShowsIt) {
    const auto& block = *KYR::OM::find_as<KYR::BREF>(ES_cycle_entities_by_type(rib, 70, 0).front());
    const tag_t top_face = pxlook(BV_BODY_ask_faces(block.ask_body()).back());
    const tag_t copy = utils.CopyObject(seen(top_face));
    ASSERT_NE(copy, 0u);
    EXPECT_EQ(KYR::OM::find(copy)->ask_part(), part);
    const Point3 there = OCC_transform_point(seen(top_face), ES_ask_plane_data(top_face).origin);
    // The origins may differ within the plane, so just the distance along the normal is compared.
    EXPECT_NEAR(dot(there - ES_ask_plane_data(copy).origin, ES_ask_plane_data(copy).normal), 0, 1e-9);
    // The copy is looked up by the face itself, not by its occurrence, and by the part that holds
    // the copy.
    EXPECT_EQ(utils.FindCopy(top_face, part), copy);
    EXPECT_EQ(utils.FindCopy(top_face, plate), 0u);
    EXPECT_EQ(utils.CopyObject(seen(top_face)), copy);
    // An object already in the work part is its own copy.
    EXPECT_EQ(utils.CopyObject(copy), copy);
}

TEST_F(Copies, ALengthKeepsItsSizeInAPartOfOtherUnits) {
    EXP_expression* leg = EXP_create_sys_exp_with_units_all_errors("0.5/2", KYR::Unit::length, rib);
    // 0.5/2 is 0.25 inch in the rib, and 0.25 * 25.4 = 6.35 mm in the copy.
    EXPECT_DOUBLE_EQ(utils.CopyExpression(leg)->ask_value(), 6.35);
    EXPECT_EQ(utils.CopyExpression(nullptr), nullptr);
}

TEST_F(Copies, ACollectorOverPanelsBecomesOneOverTheirCopies) {
    SC_collector* faces = KYR::SC_collectorFactory::object(workset);
    for (const tag_t p : {plate, rib})
        faces->AddRule(SC_face_rule(
            std::vector{seen(first_face(*KYR::OM::find_as<KYR::BREF>(ES_cycle_entities_by_type(p, 70, 0).front())))}));
    const std::vector<tag_t> copied = utils.CopyCollector(faces)->AskKyEids();
    ASSERT_EQ(copied.size(), 2u);
    for (const tag_t t : copied) EXPECT_EQ(KYR::OM::find(t)->ask_part(), part);
    // Copying the collector leaves work behind that stays pending until it is done explicitly.
    EXPECT_TRUE(utils.HasPendingWork());
    utils.DoPendingWork();
    EXPECT_FALSE(utils.HasPendingWork());
}

TEST_F(Copies, ABodyIsMadeWhereTheMatrixPutsIt) {
    const tag_t body = utils.MakeBody(ES_solid_ask_body(face), turned(90, {0, 0, 40}));
    EXPECT_EQ(KYR::OM::find(body)->ask_part(), part);
    const Box3 box = BV_TOPOL_find_box(PX_ask_ptag_of_ky_eid(body));
    // The kernel measures in metres. The quarter turn lays the plate's y range of -25 to 25 mm
    // along x, and its top at 10 mm rises by 40 to 0.05.
    EXPECT_NEAR(box.lo.x, -0.025, 1e-9);
    EXPECT_NEAR(box.hi.z, 0.05, 1e-9);
}
