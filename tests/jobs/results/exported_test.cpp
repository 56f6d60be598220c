// C callers pass attribute values of any kind in a cell that tells which it is.
#include "host/jam/types.h"
#include "host/part/part.h"
#include "host/system/memory.h"
#include "tests/folder.h"
#include <gtest/gtest.h>

using KYR::JAM::PlainCell;
// These prototypes are written out by hand, and C linkage carries no parameter types, so a
// mismatch with the definition would still link.
extern "C" int XJA_HOST_ATTRIBUTE_OWNER_SetUserAttribute(const void* object, const char* title, const PlainCell*);
extern "C" int XJA_HOST_ATTRIBUTE_OWNER_GetUserAttribute(const void* object, const char* title, PlainCell*);

TEST(PlainValues, ComeBackToCCallersAsTheyWereGiven) {
    const TemporaryFolder folder;
    const tag_t part = PART_create(folder / "a.prt", 0);
    // One title takes each kind in turn, so every write after the first must also replace a value
    // of another kind.
    for (const PlainCell given : {PlainCell{PlainCell::logical, 1, nullptr},
                                  {PlainCell::whole, -3, nullptr},
                                  {PlainCell::real, 2.5, nullptr},
                                  {PlainCell::text, 0, "S355"},
                                  {PlainCell::nothing, 0, nullptr}}) {
        // The cell starts with a number that none of the given cells has, so a getter that leaves
        // it untouched fails.
        PlainCell read{PlainCell::real, 99, nullptr};
        ASSERT_EQ(XJA_HOST_ATTRIBUTE_OWNER_SetUserAttribute(KYR::OM::find(part), "A", &given), 0);
        ASSERT_EQ(XJA_HOST_ATTRIBUTE_OWNER_GetUserAttribute(KYR::OM::find(part), "A", &read), 0);
        EXPECT_EQ(read.kind, given.kind);
        EXPECT_EQ(read.number, given.number);
        EXPECT_STREQ(read.string, given.string);
        // The string handed back belongs to the caller.
        SM_free(const_cast<char*>(read.string));
    }
    PART_close(part);
}
