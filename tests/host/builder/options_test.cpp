// Projection options and line styles, as scripts set them.
#include "host/builder/line_style.h"
#include "host/builder/projection_options.h"
#include "host/builder/sc_section.h"
#include "host/jam/manager.h"
#include "tests/host/geometry/fixture.h"

using namespace KYR;
using Options = test::InPart;

// Sets options the way scripts do and checks both what is accepted and what is refused. The first
// test follows a helper object through replacement and destruction. The others send values through
// the journalled call, where one past the limit throws and the last accepted value stays.
TEST_F(Options, AProjectionTakesTheNormalOfItsSectionAndLeavesNoDirectionBehind) {
    SC_section* section = SC_sectionFactory::object(part);
    // The arc lies in the plane y = 0, so the normal of the section runs along y.
    section->AddRule(SC_curve_rule(tag_list{OPTCRV_create_arc_thru_3points({0, 0, 0}, {5, 0, 5}, {10, 0, 0})}));
    PROJDIR_DATA* options = PROJDIR_DATAFactory::Create(part);
    options->SetSection(section->ask_tag());
    options->TakeDirectionFromSection();
    // Taken twice on purpose: the direction from the first call must not stay in the part once the
    // second has replaced it.
    options->TakeDirectionFromSection();
    EXPECT_NEAR(DFM_abs_angle_between_vecs(DIRR_ask_direction(options->AskDirection()), {0, -1, 0}), 0, 1e-6);
    OM::destroy(options);
    EXPECT_TRUE(OM::objects_of(part, DIRECTION::ThisClass()).empty());
}

TEST_F(Options, ALineStyleRefusesWhatNoCurveCouldShow) {
    const auto* style = Part::LineColorFontWidthBuilderFactory::Create(part);
    const auto set = [&](const char* member, int value) {
        JAM::journalled(style->journalClass, JAM::Tag{style->ask_tag()}, member, {value});
    };
    set("SetColor", 216);
    set("SetFont", 3);
    EXPECT_THROW(set("SetColor", 217), Error::Exception);
    EXPECT_THROW(set("SetFont", 8), Error::Exception);
    const tag_t curve = ES_create_line_in_part(part, {}, {1, 0, 0});
    style->ApplyTo(curve);
    // The refused 217 and 8 have not displaced 216 and 3, which is what the curve receives.
    EXPECT_EQ(std::pair(ES_ask_entity_color(curve), ES_ask_line_font(curve)), std::pair(216, 3));
}

TEST_F(Options, AScriptPutsNothingOnTheLayersThatNobodySees) {
    const tag_t curve = ES_create_line_in_part(part, {}, {1, 0, 0});
    const auto move = [&](int layer) {
        JAM::journalled(OM::find(curve)->ask_journal_class_name(), JAM::Tag{curve}, "SetLayer", {layer});
    };
    // Layer 256 is the last one accepted; after both refusals the curve is still on it.
    move(256);
    EXPECT_THROW(move(257), Error::Exception);
    EXPECT_THROW(move(258), Error::Exception);
    EXPECT_EQ(ES_ask_entity_layer(curve), 256);
}
