// A command that makes many things loses only those that fail.
#include "tests/host/geometry/fixture.h"
#include "weld/base/commit/make_each.h"
#include "weld/base/terms/faults.h"

using MakeEach = test::InPart;

TEST_F(MakeEach, AFailedItemGoesAloneAndTheLastIdentifierEndsTheLoop) {
    const auto make = [](int i) {
        ES_create_point({double(i), 0, 0});
        if (i == 1) ERROR_raise(Fault::weld_not_made);
        return i == 3 ? Fault::identifiers_used_up : 0;
    };
    EXPECT_EQ(WELD_make_each("Points", 5, true, make),
              (std::vector{0, Fault::weld_not_made, 0, Fault::identifiers_used_up, Fault::identifiers_used_up}));
    // Points 0 and 2 are left. Item 1 raised and item 3 returned a fault, each after creating its
    // point, and both lose it. Item 4 is not made and takes over the fault.
    EXPECT_EQ(ES_cycle_entities_by_type(part, 2).size(), 2u);
    // With false, item 4 is made in spite of the fault before it.
    EXPECT_EQ(WELD_make_each("Points", 5, false, make),
              (std::vector{0, Fault::weld_not_made, 0, Fault::identifiers_used_up, 0}));
}
