// What other libraries ask of plug and slot welds and their builder.
#include "host/system/library.h"
#include "tests/code_of.h"
#include "tests/weld/kinds/plugslot/lap.h"
#include "weld/base/exits/dialog_library.h"
#include "weld/base/feature/connected_parts.h"
#include "weld/kinds/plugslot/faults.h"
#include <gtest/gtest.h>

using namespace KYR;
using Weld::PlugSlot;

static FEATURE_RECORD& commit(WeldJA::PlugSlotBuilder& b) {
    FEATURE_RECORD& weld = *OM::find_as<FEATURE_RECORD>(b.Commit());
    b.Destroy();
    return weld;
}

TEST(PlugSlot, TheBuilderProposesTheDepthAndLeavesNothing) {
    const Lap lap(2);
    auto& b = lap.builder();
    const auto sections = OM::objects_of(lap.part, SC_section::ThisClass()).size();
    const auto holes = b.GetDepthOfPlugSlot();
    EXPECT_NEAR(holes.depth, 5, 1e-9);
    EXPECT_EQ(std::pair(holes.closed, holes.open), std::pair(2, 0));
    EXPECT_EQ(OM::objects_of(lap.part, SC_section::ThisClass()).size(), sections);
}

TEST(PlugSlot, TellsItsCentreAndItsPlatesAndTakesAllAlongWhenItGoes) {
    const Lap lap(1);
    struct Dialogs : Weld::ISeamappWeldUtils {
        tag_list told;
        void Notify(tag_t body, tag_t what) override { told = {body, what}; }
    } dialogs;
    const System::LibraryCallbackRegistrant published(static_cast<Weld::ISeamappWeldUtils*>(&dialogs), {},
                                                      "libseamapp");
    FEATURE_RECORD& weld = commit(lap.builder());
    EXPECT_TRUE(PlugSlot::IsWeldPlugSlot(&weld));
    EXPECT_EQ(dialogs.told, (tag_list{FREC_ask_body_eid(weld), 10}));
    EXPECT_LT(distance(ES_ask_coordinates_of_point(PLUGSLOT_ask_centerline_curve(&weld)), {0, 0, 15}), 1e-9);
    EXPECT_EQ(parms_of<PlugSlot>(&weld)->appl_ask_exps(weld).list.at(0).second, "Depth");
    std::vector<std::set<tag_t>> plates;
    WELD_ask_connected_parts(weld.ask_tag(), &plates);
    EXPECT_EQ(plates, (std::vector<std::set<tag_t>>{{ES_solid_ask_body(lap.top)}, {ES_solid_ask_body(lap.bottom)}}));

    UPDATE_log_object_to_delete(weld.ask_tag());
    UPDATE_do_update();
    for (const OM::Class* c :
         {&SC_base::ThisClass(), &EXP_expression::ThisClass(), &POINT::ThisClass(), &DIRECTION::ThisClass()})
        EXPECT_TRUE(OM::objects_of(lap.part, *c).empty()) << c->name;
}

TEST(PlugSlot, RefusesARecordWithoutDirection) {
    const Lap lap(1);
    PLUGSLOT_appl_data_s r = Weld::ReadPlugSlot(commit(lap.builder()));
    r.direction = {};
    EXPECT_EQ(code_of([&] { FREC_edit(*r.frec, r); }), Fault::direction_without_length);
}

TEST(PlugSlot, OldNumbersBecomeExpressions) {
    const Lap lap(1);
    FEATURE_RECORD& f = commit(lap.builder());
    PlugSlot& weld = *parms_of<PlugSlot>(&f);
    weld.SetDepth(nullptr);
    weld.SetDepthOld(4);
    weld.PartConvert(&f, 52);
    EXPECT_FALSE(weld.GetDepth());
    weld.PartConvert(&f, 51);
    EXPECT_EQ(weld.GetDepth()->ask_value(), 4);
}

TEST(PlugSlot, KeepsEachLabelOnce) {
    const Lap lap(1);
    PlugSlot& weld = *parms_of<PlugSlot>(&commit(lap.builder()));
    const auto label = [&](const tag_list& tags) {
        auto* l = OM::create<LABEL_tag_labels>(lap.part);
        l->SetTags({tags.begin(), tags.end()});
        return l;
    };
    weld.SetEndCapLabels(std::array{label({lap.top}), label({lap.bottom, lap.top})});
    weld.SetStartCapLabels(std::array{label({lap.top}), label({lap.bottom, lap.top}), label({lap.top})});
    weld.SetLatrlLabels(std::array{label({lap.top})});
    EXPECT_EQ(weld.GetEndCapLabels().size() + weld.GetLatrlLabels().size(), 2u);
    EXPECT_EQ(weld.GetStartCapLabels().size(), 2u);
    EXPECT_EQ(OM::objects_of(lap.part, LABEL_tag_labels::ThisClass()).size(), 4u);
}
