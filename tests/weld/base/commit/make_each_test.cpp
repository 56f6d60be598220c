// A command that makes many things loses only those that fail.
#include "tests/host/geometry/fixture.h"
#include "weld/base/commit/make_each.h"

using MakeEach = test::InPart;

TEST_F(MakeEach, AFailedItemGoesAloneAndTheLastIdentifierEndsTheLoop) {
    const auto make = [](int i) {
        ES_create_point({double(i), 0, 0});
        if (i == 1) ERROR_raise(3630022);
        return i == 3 ? 3630027 : 0;
    };
    EXPECT_EQ(WELD_make_each("Points", 5, true, make), (std::vector{0, 3630022, 0, 3630027}));
    EXPECT_EQ(ES_cycle_entities_by_type(part, 2).size(), 2u);
    EXPECT_EQ(WELD_make_each("Points", 5, false, make), (std::vector{0, 3630022, 0, 3630027, 0}));
}
