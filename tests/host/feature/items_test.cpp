// Generic items: old layouts, missing entries, and values of every kind.
#include "tests/toys/features.h"

using namespace toy;
using KYR::ItemKind;

// These tests work on the numbered items of a parameter object, which hold values of one kind
// each. Reading is tolerant and gives zero or null for what is not there, while NeedItem and the
// setters make room. The later tests check what the items for tags, latent bodies and lengths do
// when objects are deleted, copied or shared.
struct Items : PartTest {
    KYR::DiedesGenericBCNewParms& parms = *KYR::OM::create<KYR::DiedesGenericBCNewParms>();
};

TEST_F(Items, AnObjectWithFewerOrShorterItemsReadsAsZeroAndIsCompletedOnlyByWriting) {
    using enum ItemKind;
    const std::vector<ItemKind> layout{Tag, Integer, ExpressionLen};
    // The result is the number of items there were before: 0 now, 3 at the second call.
    EXPECT_EQ(parms.CreateDiedesItems(layout), 0);
    EXPECT_EQ(parms.CreateDiedesItems(std::vector{Integer}), 3); // acts only when there are none
    // Writing at index 1 lengthens the item, and index 0 before it reads as 0.
    parms.SetSingleDieDesItems<Integer>(1, 1, 7);
    EXPECT_EQ(parms.GetSingleDieDesItems<Integer>(1, 0), 0);
    EXPECT_EQ(parms.GetSingleDieDesItems<Integer>(1, 5), 0);
    EXPECT_EQ(parms.GetSingleDieDesItems<Double>(1, 1), 0); // another kind
    EXPECT_EQ(parms.GetSingleDieDesItems<ExpressionLen>(9, 0), nullptr);
    EXPECT_EQ(parms.GetNumDiedesItems(), 3);
    // Asking for item 5 raises the count from 3 to 6. Items 3 and 4 are gaps and read as null.
    parms.NeedItem<KYR::DIEDES_GENERIC_string>(5).Set({"a", "b"});
    EXPECT_EQ(parms.GetNumDiedesItems(), 6);
    EXPECT_EQ(parms.GetNthDiedesItems(4), nullptr);
}

TEST_F(Items, ADeletedObjectReadsZeroAndALatentBodyIsHandedOutAsACopy) {
    auto* plate = make<Plate>({{"100", "50", "10"}});
    auto& tags = parms.NeedItem<KYR::DIEDES_GENERIC_tag>(0);
    tags.Set({plate->ask_tag(), part});
    auto& latent = parms.NeedItem<KYR::DIEDES_GENERIC_latent_body>(1);
    latent.Set(0, PX_ask_ptag_of_ky_eid(FREC_ask_body_eid(*plate)));
    UPDATE_log_object_to_delete(plate->ask_tag());
    UPDATE_do_update();
    // The deleted plate leaves a 0 in its place, so the part keeps its index.
    EXPECT_EQ(tags.Ask(), (std::vector<tag_t>{0, part}));
    const BV_ENTITY_t a = latent.Ask(0), b = latent.Ask(0);
    EXPECT_NE(a, b);
    // Deleting one copy must not touch the other. The volume is 0.1 · 0.05 · 0.01 = 5e-5 cubic
    // metres, although the plate is gone.
    BV_ENTITY_delete(a);
    EXPECT_NEAR(BV_TOPOL_eval_mass_props(b).amount, 5e-5, 1e-12);
    const auto* copy = static_cast<KYR::DIEDES_GENERIC_latent_body*>(KYR::OM::deep_copy(latent, &latent));
    // The original is emptied first, which shows that the deep copy has a body of its own.
    latent.Set({});
    EXPECT_TRUE(BV_ENTITY_is(copy->Ask(0)));
}

TEST_F(Items, EqualLegsShareAnExpressionUntilOneIsEdited) {
    auto& legs = parms.NeedItem<KYR::DIEDES_GENERIC_exp_len>(0);
    legs.SetText(0, "5");
    EXP_expression* first = legs.Ask(0);
    legs.SetText(0, "6"); // the same object
    EXPECT_EQ(legs.Ask(0), first);
    legs.Set(1, first);
    // The expression now has two users, so this leg gets a new one, and first keeps 6 for the
    // other leg.
    legs.SetText(1, "7");
    EXPECT_NE(legs.Ask(1), first);
    EXPECT_EQ(first->ask_value(), 6);
    legs.SetText(1, "");
    EXPECT_EQ(legs.Ask(1), nullptr);
}
