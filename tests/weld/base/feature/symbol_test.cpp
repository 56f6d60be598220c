// The PMI symbol of a weld over its life.
#include "host/om/undo.h"
#include "host/om/update.h"
#include "host/weld/weldsym.h"
#include "toy_weld.h"
#include "weld/base/commit/symbol.h"

using namespace test;

TEST_F(Welds, OneSymbolFollowsItsWeldThroughEditingDeletionAndUndo) {
    FEATURE_RECORD& weld = bar();
    const tag_t feature = weld.ask_tag();
    const auto symbols = [&] { return OM::objects_of(part, Annot::Weld::ThisClass()).size(); };
    const tag_t symbol = Utils::CreatePmiSymbol(weld);
    ASSERT_NE(symbol, 0u);
    EXPECT_EQ(Utils::CreatePmiSymbol(weld), symbol);

    const auto* s = OM::find_as<Annot::Weld>(symbol);
    ASSERT_EQ(s->Ask().leaders.size(), 1u);
    EXPECT_EQ(ES_solid_ask_body(s->Ask().leaders[0].object), FREC_ask_body_eid(weld));

    // A second one, as a copied part can bring it: all go, and one new one stands in their place.
    Annot::CreateWeldSymbol(part, s->Ask());
    const tag_t fresh = Utils::CreatePmiSymbol(weld);
    UPDATE_do_update();
    EXPECT_EQ(symbols(), 1u);
    EXPECT_NE(OM::find(fresh), nullptr);

    const UNDO_mark_t mark = UNDO_KY_set_mark("delete");
    UPDATE_log_object_to_delete(feature);
    UPDATE_do_update();
    EXPECT_EQ(symbols(), 0u);
    UNDO_KY_undo_to_mark(mark);
    EXPECT_EQ(symbols(), 1u);

    Utils::DeletePmiSymbolsOfFeature(*OM::find_as<FEATURE_RECORD>(feature));
    UPDATE_do_update();
    EXPECT_EQ(symbols(), 0u);
}
