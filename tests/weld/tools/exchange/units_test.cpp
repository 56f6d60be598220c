// What welds say of themselves, in an assembly that has other units than their own part.
#include "host/annotation/preferences.h"
#include "host/part/unit.h"
#include "tests/weld/kinds/joint/yard.h"
#include "weld/base/feature/attributes.h"
#include "weld/tools/exchange/values.h"

using namespace structure;

namespace {
// Stores an attribute on a weld in a part of one unit, shows a part of the same or the other unit,
// and compares what AttributesOf then tells. The two numbers serve as units for PART_create and as
// index into parts, so they have to stay 0 and 1 in the order of that array.
constexpr int millimetres = 0, inches = 1;
struct Units : toy::PartTest {
    const std::array<tag_t, 2> parts{PART_create(dir / "mm.prt", millimetres), PART_create(dir / "in.prt", inches)};
    void show(int units) const { CONTEXT_set_root_part_quiet(parts.at(static_cast<std::size_t>(units))); }
    // The part is shown before the weld is made in it, and it stays shown afterwards. Tests call
    // show again before they read.
    tag_t weld_in(int units) const {
        show(units);
        return ES_create_point({});
    }
    static Attr::Value first(tag_t weld) { return Weld::Exchange::AttributesOf(weld).at(0).value; }
};
} // namespace

TEST_F(Units, OfTheAssemblyCountWhateverTypeAnAttributeHas) {
    struct {
        const char* title;
        // Lengths differ by 25.4, as in 114.3 / 25.4 = 4.5, and the volume by its cube, 16387.064.
        // Angles, counts, factors, words and the title Heat stay the same in both columns.
        Attr::Value in_millimetres, in_inches; // of the same weld
    } const cases[] = {{"X_Pos", 114.3, 4.5},
                       {"Hole_Size", 10.16, 0.4},
                       {"Penetration Depth", std::string("8.255"), std::string("0.325")},
                       {"Root Opening", std::string("1.651"), std::string("0.065")},
                       {"Slot Width", std::string("-2.54"), std::string("-0.1")},
                       {"estimated volume", 16387.064, 1.0},
                       {"Groove Angle", std::string("62.5"), std::string("62.5")},
                       {"Number of Welds", 7, 7},
                       {"Weld_k_value", std::string("0.6"), std::string("0.6")},
                       {"Depth", std::string("full"), std::string("full")},
                       {"Heat", 127.0, 127.0}};
    // Both units are tried for the weld's part and for the shown one, so two of the four pairs
    // must change nothing.
    for (const int own : {millimetres, inches})
        for (const auto& c : cases) {
            const tag_t weld = weld_in(own);
            Attr::SetUserAttribute(weld, Attr::Attr(c.title, own ? c.in_inches : c.in_millimetres));
            for (const int here : {millimetres, inches}) {
                show(here);
                const Attr::Value told = first(weld), expected = here ? c.in_inches : c.in_millimetres;
                // A text remains a text and a number keeps its type, even when the value is
                // converted.
                EXPECT_EQ(told.index(), expected.index()) << c.title;
                // Numbers may differ by rounding. Texts must agree to the letter, so no stray
                // digits may be left by the division.
                if (const auto* number = std::get_if<double>(&told))
                    EXPECT_NEAR(*number, std::get<double>(expected), 1e-9) << c.title << own << here;
                else
                    EXPECT_EQ(told, expected) << c.title << own << here;
            }
        }
}

TEST_F(Units, AreKeptByTextsWithADecimalComma) {
    // Under 2 the comma is the decimal sign: 1,270 is 1.27 millimetres, and 1.27 / 25.4 gives 0,05
    // with a comma again.
    ANN_GBL_preferences().decimalPoint = 2;
    const tag_t weld = weld_in(millimetres);
    WELD_assign_str_attribute(weld, "Depth",
                              "1,270"); // with commas of their own, annotations put none between thousands
    show(inches);
    EXPECT_EQ(first(weld), Attr::Value(std::string("0,05")));
    // Under 1 the same comma separates thousands: 1270 / 25.4 is 50.
    ANN_GBL_preferences().decimalPoint = 1;
    EXPECT_EQ(first(weld), Attr::Value(std::string("50")));
}
