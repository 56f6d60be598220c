// Which number a new weld gets.
#include "host/system/defaults.h"
#include "toy_weld.h"

using namespace test;

// Checks which number comes next for a weld or a datum while others already bear some. The fixture
// limits weld numbers to 1 to 7 and writes four identifiers, whose trailing numbers occupy 1, 2
// and 5. Its tests switch reuse on or off and reset the stored current number before they ask,
// because numbering without reuse goes on from that stored number.
class Numbers : public Welds {
  protected:
    Numbers() {
        prefer(Preference::id_num_lower_range, 1);
        prefer(Preference::id_num_upper_range, 7);
        prefer(Preference::weld_name_prefix, "SPW");
        for (const char* id : {"1", "SPW2", "W5", "none"}) WriteId(bar().ask_tag(), id);
    }
    // The object is taken by reference, so that a later call goes on from the numbers already
    // given out.
    static std::vector<int> next(Identifiers& ids, int kind, int n) {
        std::vector<int> out;
        while (n-- > 0) out.push_back(ids.NextNumber(kind));
        return out;
    }
};

TEST_F(Numbers, GapsAreFilledOnlyWhereNumbersAreUsedAgain) {
    PMAN_set("Weld_IdNumReuse", "true");
    Identifiers again;
    // 8 lies above the upper limit of 7. NextNumber gives it all the same; it is Next, further
    // down, that reports the end of the range.
    EXPECT_EQ(next(again, Kind::fillet, 5), (std::vector{3, 4, 6, 7, 8}));
    PMAN_set("Weld_IdNumReuse", "false");
    WELD_set_current_weld_id_into_udo(Kind::fillet, 0);
    Identifiers onward;
    EXPECT_EQ(next(onward, Kind::fillet, 2), (std::vector{3, 4}));
    // Counting goes on after the stored 4: 5 is in use by W5, so 6 and 7 are what is left.
    WELD_set_current_weld_id_into_udo(Kind::fillet, 4);
    onward = {};
    EXPECT_EQ(next(onward, Kind::fillet, 2), (std::vector{6, 7}));
    EXPECT_EQ(code_of([&] { onward.Next(Kind::fillet); }), Fault::identifiers_used_up);
    EXPECT_EQ(code_of([&] { WELD_attr_assign_id(Kind::bead, bar()); }), Fault::spot_identifiers_used_up);
}

TEST_F(Numbers, EndBeforeTheyBecomeTooLargeToCount) {
    prefer(Preference::id_num_upper_range, 2147483647);
    WriteId(bar().ask_tag(), "W2147483647");
    for (const char* reuse : {"true", "false"}) {
        PMAN_set("Weld_IdNumReuse", reuse);
        prefer(Preference::id_num_lower_range, 1);
        EXPECT_EQ(Identifiers().Next(Kind::fillet), "SPW3");
        prefer(Preference::id_num_lower_range, 2147483647);
        // What the call above may have stored must not decide where this one starts.
        WELD_set_current_weld_id_into_udo(Kind::fillet, 0);
        // The one number in the range is in use and an int has none after it, so a fault must come
        // instead of an overflow.
        EXPECT_EQ(code_of([] { Identifiers().Next(Kind::fillet); }), Fault::identifiers_used_up);
        WELD_set_current_weld_id_into_udo(Kind::fillet, 0);
    }
}

TEST_F(Numbers, TwoBuildersNeverGiveTheSameNumber) {
    for (const char* reuse : {"true", "false"}) {
        PMAN_set("Weld_IdNumReuse", reuse);
        WELD_set_current_weld_id_into_udo(Kind::fillet, 0);
        // Both builders are open; each takes its numbers when it is committed.
        FEATURE_RECORD &first = bar(), &second = bar();
        WriteId(first.ask_tag(), Identifiers().Next(Kind::fillet));
        // This object is made after the first identifier is written and so finds 3 in use. Fillets
        // and grooves share one sequence.
        WriteId(second.ask_tag(), Identifiers().Next(Kind::groove));
        EXPECT_EQ(first.GetUserName(), "SPW3");
        EXPECT_EQ(second.GetUserName(), "SPW4");
        // Left in place, these two would occupy 3 and 4 in the second round.
        for (FEATURE_RECORD* f : {&first, &second}) UPDATE_log_object_to_delete(f->ask_tag());
        UPDATE_do_update();
    }
    // Datums have numbers of their own.
    prefer(Preference::datum_id_num_lower_range, 100);
    prefer(Preference::datum_id_num_upper_range, 200);
    Identifiers ids;
    // Reuse is still off from the last round: 3 and 4 are free again but are not given, 5 is in
    // use, so 6 follows.
    EXPECT_EQ(ids.NextNumber(Kind::fillet), 6);
    EXPECT_EQ(ids.NextNumber(Kind::datum_pin), 100);
}

TEST_F(Numbers, BeginWithOneWhereTheRangeBeginsBelow) {
    for (const int lower : {0, -3})
        for (const char* reuse : {"true", "false"}) {
            PMAN_set("Weld_DatumIdNumReuse", reuse);
            prefer(Preference::datum_id_num_lower_range, lower);
            WELD_set_current_weld_id_into_udo(Kind::datum_pin, 0);
            Identifiers ids;
            // Welds of the fixture have 1 and 2, yet the datums get them too.
            EXPECT_EQ(next(ids, Kind::datum_pin, 3), (std::vector{1, 2, 3})) << lower << reuse;
        }
}

TEST(Identifier, ItsNumberStandsAtTheEnd) {
    EXPECT_EQ(NumberOfId("abc0123"), 123);
    EXPECT_EQ(NumberOfId("12a"), 0);
    EXPECT_EQ(NumberOfId("42"), 42);
    // This is 2^32 + 1, which would read as 1 if cut to 32 bits. A number that does not fit gives
    // 0, like text without digits at its end.
    EXPECT_EQ(NumberOfId("W4294967297"), 0);
    EXPECT_EQ(NumberOfId(""), 0);
}
