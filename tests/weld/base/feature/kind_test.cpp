// The table of kinds.
#include "host/system/defaults.h"
#include "weld/base/terms/kinds.h"
#include <gtest/gtest.h>

using namespace KYR::Weld;

// Checks how the number of a kind leads to its row of texts and figures, and how the names of
// feature sets turn into bits and back. The name of a custom point is put into its row from a
// customer default, so that test sets the default before it asks for the row.
TEST(Kinds, CustomPointsTakeTheirNamesFromTheCustomerDefaults) {
    PMAN_set("Weld_Custom2WeldPoints_JointName", "Sealer");
    const WeldKind kind = AskKind(Kind::custom_point1 + 1);
    // The name is put in capitals for the keyword and the set name, while the type text keeps it
    // as the customer wrote it.
    EXPECT_EQ(kind.keyword, "CUSTOM2 \"SEALER\"");
    EXPECT_EQ(kind.setName, "SEALER");
    EXPECT_EQ(kind.typeText, "Custom2 \"SEALER\"");
    // No kind has the number 7, and that raises an exception instead of giving an empty row.
    EXPECT_THROW(AskKind(7), KYR::Error::Exception);
}

TEST(Kinds, EachHasItsRowAndFamily) {
    struct Case {
        int kind;
        const char *keyword, *title;
        int category, characteristics;
    };
    // Joint and surface welds belong to no category and give -1.
    const Case cases[] = {{Kind::fillet, "FILLET_FEATURE", "Weld_Type", 7, 24},
                          {Kind::weld_stud, "WELDSTUD_FEATURE", "Weld_Type", 7, 31},
                          {Kind::datum_custom3, "DATUM_CUSTOM3_FEATURE", "Datum Type", 8, 41},
                          {Kind::measurement_hem, "MEASUREMENT_HEM_FEATURE", "Measurement Type", 9, 47},
                          {Kind::joint, "Joint", "Weld_Type", -1, 54},
                          {Kind::plug_slot, "PLUGSLOT_FEATURE", "Weld_Type", 7, 55},
                          {Kind::surface, "Surface Weld", "Weld_Type", -1, 81}};
    for (const Case& c : cases) {
        const WeldKind row = AskKind(c.kind);
        EXPECT_EQ(row.keyword, c.keyword);
        // The std::string makes this a comparison of text; two plain char pointers would be
        // compared by address.
        EXPECT_EQ(AskTypeTitle(c.kind), std::string(c.title));
        EXPECT_EQ(WELDPT_get_weld_category(c.kind), c.category);
        EXPECT_EQ(row.characteristics, c.characteristics);
    }
    EXPECT_EQ(AskCpdInfoOfWeldCategory(4).specialization, "Adhesive Fill");
    EXPECT_EQ(WELD__ask_feat_set_type("WELD_FILLET"), 1u << 24);
    EXPECT_EQ(WELD__ask_feat_set_type("TAPE"), 1u << 8);
    EXPECT_EQ(WELD__ask_feat_set_type("CLINCH_NON_ASSOCIATIVE"), 1u << 23);
    EXPECT_EQ(WELD__ask_feat_set_type("SPOT_WELD_NON_ASSOCIATIVE"), 1u << 18);
    EXPECT_EQ(WELD__ask_feat_set_type("SPOT"), 0u); // only the last four kinds have a short name
    // Names are matched with their case, and an unknown one gives no bit.
    EXPECT_EQ(WELD__ask_feat_set_type("spot_weld"), 0u);
    // 0x41 has bits 0 and 6 set, yet a single name comes back.
    EXPECT_EQ(WELD__ask_feat_set_string(0x41), "FILLET_WELD");
    EXPECT_EQ(WELD__ask_feat_set_string(0), "");
}
