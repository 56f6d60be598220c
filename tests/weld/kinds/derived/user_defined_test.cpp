// A bar that somebody modelled into the corner of two components is declared their weld.
#include "host/feature/bref.h"
#include "host/system/library.h"
#include "tests/weld/tools/finder/assembly.h"
#include "weld/base/commit/steps.h"
#include "weld/base/feature/bodies.h"
#include "weld/base/feature/lookup.h"
#include "weld/kinds/derived/faults.h"
#include "weld/kinds/derived/transform_builder.h"
#include "weld/kinds/derived/user_defined.h"
#include "weld/kinds/derived/user_defined_builder.h"

using namespace assembly;
using namespace KYR::Weld;

namespace {
// Models bars into the corner of two plates, which are components with part numbers 4711 and 4712,
// and declares them to be one weld feature. declare collects the bodies, their root edges and the
// faces of both plates into parameters, creates the feature from them and updates it. The
// parameters stay in a member, so a test can change them and update again. The bars remain bodies
// of their own, so the tests measure them after the weld was suppressed, edited or deleted.
// Attributes on the feature and on its bodies carry the results.
class UserDefinedWeld : public Assembly {
  protected:
    void SetUp() override {
        // The libraries are initialised before the assembly is built, as the plates and the bar
        // are made right after it.
        System::InitializeLibraries();
        Assembly::SetUp();
        base = add("4711", block({0, -50, -10}, {100, 50, 0}));
        web = add("4712", block({0, -8, 0}, {100, 0, 50}));
        bar = modelled({0, 0, 0}, {60, 4, 5});
    }
    tag_t modelled(const Point3& lo, const Point3& hi) {
        const tag_t body = BREF::create(part, block(lo, hi)).ask_tag();
        CM_create_brep_frecs(part);
        return body;
    }
    // Boxes are in metres, so the limit is a hundredth of a millimetre. It finds the edge of bars
    // whose lower corner lies on y = z = 0: edges that run along y or z reach beyond the limit.
    // Otherwise the answer is 0.
    static tag_t root_of(tag_t body) { // the edge along x through the origin
        for (const BV_ENTITY_t edge : BV_BODY_ask_edges(PX_ask_ptag_of_ky_eid(body)))
            if (const Box3 b = BV_TOPOL_find_box(edge); b.hi.y < 1e-5 && b.hi.z < 1e-5) return pxlook(edge);
        return 0;
    }
    // Expects at least one body, since the first one gets the ID. The order of the bodies and of
    // their edges is the same.
    FEATURE_RECORD& declare(const tag_list& bodies) {
        parms = OM::create<WeldUDWGroupBodyParms>(part);
        parms->set_bodies(bodies);
        tag_list edges;
        for (const tag_t body : bodies) edges.push_back(root_of(body));
        parms->set_edges(edges);
        const tag_t floor = face(base, {50, 20, 0}), wall = face(web, {50, 0, 20});
        parms->SetSelectConnectParts(
            SC_collectorFactory::from_rules(part, {SC_face_rule({&floor, 1}), SC_face_rule({&wall, 1})}));
        // The floor and the wall belong to different components, so the collector has to accept
        // faces from several of them.
        parms->GetSelectConnectParts()->SetMultiComponent(true);
        FEATURE_RECORD& f = FREC_create(*parms);
        WriteId(f.ask_tag(), "UDW1", {&bodies[0], 1});
        EXPECT_EQ(UPDATE_do_update().code, 0);
        return f;
    }
    static Attr::Value value(tag_t t, const char* title) {
        const auto a = Attr::GetUserAttribute(t, title);
        return a ? a->value : Attr::Value{};
    }
    // The kernel measures in cubic metres, and the factor makes cubic millimetres of them.
    static double volume(tag_t body) { return BV_TOPOL_eval_mass_props(PX_ask_ptag_of_ky_eid(body)).amount * 1e9; }

    tag_t base, web, bar;
    WeldUDWGroupBodyParms* parms;
};
} // namespace

TEST_F(UserDefinedWeld, TakesItsBodiesAsTheyAreAndTellsLengthVolumeAndParts) {
    const tag_t rest = modelled({70, 0, 0}, {95, 4, 5});
    FEATURE_RECORD& f = declare({bar, rest});
    EXPECT_EQ(FREC_ask_body_eids(f), (tag_list{bar, rest}));
    EXPECT_EQ(Weld_UserDefined_AskFeatureofBody(rest), &f);
    EXPECT_EQ(KindOf(bar), Kind::user_defined);
    // The length adds up the root edges, 60 + 25 = 85. The volume expected below is that of the
    // first bar, 60 * 4 * 5 = 1200, without the 500 of the other one.
    EXPECT_EQ(std::stod(std::get<std::string>(value(f.ask_tag(), "Segment Length"))), 85);
    EXPECT_NEAR(std::get<double>(value(f.ask_tag(), "Weld Volume")), 1200, 1e-6);
    EXPECT_EQ(value(bar, "ID"), Attr::Value{"UDW1"});
    EXPECT_EQ(AskConnectedPartTitles(f.ask_tag()), (std::vector<std::string>{"4711", "4712"}));
    // The middles of the two root edges lie at 30 and 82.5, and the centre halfway between them at
    // 56.25.
    EXPECT_NEAR(parms->GetConnectionFinderCenterLocation().x, (30 + 82.5) / 2, 1e-3);

    // The bar shrinks to a length of 50, which leaves 50 + 25 = 75 and 50 * 4 * 5 = 1000. The weld
    // has to follow a change of the body that it refers to.
    BREF_replace_body(*BREF_ask_bref_of_eidbody(bar), BREF::create(part, block({0, 0, 0}, {50, 4, 5})));
    UPDATE_do_update();
    EXPECT_EQ(std::stod(std::get<std::string>(value(f.ask_tag(), "Segment Length"))), 75);
    EXPECT_NEAR(std::get<double>(value(bar, "Weld Volume")), 1000, 1e-6);
}

TEST_F(UserDefinedWeld, LeavesItsBodyAloneWhenItIsSuppressedEditedOrDeleted) {
    FEATURE_RECORD* f = &declare({bar});
    SUP_suppress_feature_list({&f, 1}, true);
    UPDATE_do_update();
    // Suppression takes the body from the feature, but the bar itself must stay in the part
    // unchanged.
    EXPECT_NEAR(volume(bar), 1200, 1e-6);
    EXPECT_EQ(FREC_ask_body_eid(*f), 0u);
    SUP_suppress_feature_list({&f, 1}, false);
    UPDATE_do_update();
    EXPECT_EQ(FREC_ask_body_eid(*f), bar);

    const tag_t other = modelled({0, 0, 0}, {10, 4, 5});
    // The other bar was modelled after the weld, so its feature has to be put into place in the
    // order before the weld can refer to it.
    FREC_insert_feature_no_checking(*f, std::array{MOD_UI_ask_frec_of_disp_entity(other)});
    // Switching to the other body and back shows that neither is consumed while the weld uses the
    // other.
    for (const tag_t body : {other, bar}) {
        parms->set_bodies({&body, 1});
        UPDATE_log_object_to_update(f->ask_tag());
        EXPECT_EQ(UPDATE_do_update().code, 0);
        EXPECT_EQ(FREC_ask_body_eid(*f), body);
    }
    EXPECT_NEAR(volume(other), 200, 1e-6);

    UPDATE_log_object_to_delete(f->ask_tag());
    UPDATE_do_update();
    EXPECT_NEAR(volume(bar), 1200, 1e-6);
    // Deleting the weld also takes away the attributes and the name that it had written on the
    // bar.
    EXPECT_FALSE(Attr::Iterator(bar).GetNext());
    EXPECT_EQ(OM::UserObjectName::Get(bar), "");
}

TEST_F(UserDefinedWeld, FailsWhenOneOfItsBodiesIsGone) {
    const tag_t rest = modelled({70, 0, 0}, {95, 4, 5});
    FEATURE_RECORD& f = declare({bar, rest});
    UPDATE_log_object_to_delete(rest);
    UPDATE_do_update();
    // Losing one of two bodies is an error of the whole feature, and the remaining bar keeps its
    // 1200.
    EXPECT_EQ(f.AskLastError(), Fault::body_gone);
    EXPECT_NEAR(volume(bar), 1200, 1e-6);
}

TEST_F(UserDefinedWeld, IsRetainedWithoutAPlateUntilItIsGivenTheNewOne) {
    FEATURE_RECORD& f = declare({bar});
    remove(web);
    EXPECT_TRUE(AskMissingPartsAlert(&f));
    EXPECT_EQ(parms->ask_name_prefix(), "Retained Weld");
    // The number of the removed plate is still told, so it must have been kept from the time when
    // the plate was there.
    EXPECT_EQ(AskConnectedPartTitles(f.ask_tag()), (std::vector<std::string>{"4711", "4712"}));

    const auto found = find(f.ask_tag());
    ASSERT_EQ(found.size(), 2u);
    EXPECT_EQ(found[0], (Found{{face(base, {50, 20, 0}), 0}}));
    // The side of the missing plate keeps its entry with a null face, so the sides stay in order
    // and the new face can be given in the second place.
    EXPECT_EQ(found[1].at(0).first, 0u);
    // Its face towards the bar lies in the same plane y = 0 as that of the removed web.
    const tag_t thicker = add("4713", block({0, -12, 0}, {100, 0, 40}));
    parms->UpdateFromConnectedFaceFinder({{{found[0][0].first}, {face(thicker, {50, 0, 20})}}, {}}, true);
    UPDATE_do_update();
    EXPECT_FALSE(AskMissingPartsAlert(&f));
    EXPECT_EQ(AskConnectedPartTitles(f.ask_tag()), (std::vector<std::string>{"4711", "4713"}));
}

TEST_F(UserDefinedWeld, OutsideASetCannotBeEditedAndItsCopyCountsItsParts) {
    FEATURE_RECORD& f = declare({bar});
    try {
        UserDefinedWeldBuilderFactory::Create(nullptr, &f);
        // Reached when Create does not throw, which would otherwise pass unnoticed.
        ADD_FAILURE();
    } catch (const KYR::Error::Exception& e) { EXPECT_EQ(e.askCode(), Fault::user_defined_without_set); }

    auto* b = KYR::WeldJA::TransformBuilderFactory::Create(nullptr, nullptr);
    b->GetFeatures()->Add(f.ask_tag());
    b->SetType(JA_WELD_TRANSFORM_BUILDER_TransformationTypes::Translate);
    Transform& copy = *parms_of<Transform>(OM::find_as<FEATURE_RECORD>(b->Commit()));
    b->Destroy();
    EXPECT_EQ(copy.GetChecksumCode(), 0);
    const tag_t floor = face(base, {50, 20, 0});
    // The original joins two faces of two plates. Giving the same floor for both sides leaves one
    // part, and the copy reports that the number differs.
    copy.UpdateFromConnectedFaceFinder({{{floor}, {floor}}, {}}, false);
    EXPECT_EQ(copy.GetChecksumCode(), Fault::copy_joins_other_number);
}
