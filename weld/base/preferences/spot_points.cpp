// Settings of spot welds, dollops and clinches.
#include "weld/base/preferences/spot_points.h"
#include "host/system/defaults.h"
#include "host/system/text.h"
#include "weld/base/terms/traits.h"

namespace KYR::Weld {
// The settings are shared by the whole program, and the reference lets callers change them in
// place. The order of SpotKind is the index.
SpotSettings& AskSpotSettings(SpotKind k) {
    static std::array<SpotSettings, 4> settings;
    return settings[static_cast<std::size_t>(k)];
}
// Larger stacks are split into tens. With the initial tolerances, 23 sheets give 5 * 2 for the
// tens and 2 for the other three, 12 in all; a single sheet left over adds 1.
int AskSheetTolerance(SpotKind k, int sheets) {
    if (sheets < 2) return -1;
    const auto& t = AskSpotSettings(k).tolerance;
    if (sheets <= 10) return t[static_cast<std::size_t>(sheets - 2)];
    const int tens = sheets / 10, rest = sheets % 10;
    return t.back() * tens + (rest < 2 ? rest : t[static_cast<std::size_t>(rest - 2)]);
}
void SetSheetTolerance(SpotKind k, int sheets, int value) {
    if (sheets >= 2 && sheets <= 10) AskSpotSettings(k).tolerance[static_cast<std::size_t>(sheets - 2)] = value;
}
} // namespace KYR::Weld

int WELD_ask_tolerance_from_dpx(int kind, int sheets) {
    using namespace KYR::Weld;
    struct Row {
        int sheets = 0, tolerance = 0;
    };
    std::vector<Row> rows; // each for one sheet more than the row before
    for (const std::string& entry : PMAN_ask_string_list(WordsOf(kind).tolerance)) {
        const auto fields = STR_split(entry, ':');
        const bool numbers = fields.size() > 1 && STR_is_all_digits(fields[0]) && STR_is_all_digits(fields[1]);
        // An unreadable entry still takes a row of zeros, because rows are found by their
        // position.
        rows.push_back(numbers ? Row{std::atoi(fields[0].c_str()), std::atoi(fields[1].c_str())} : Row{});
    }
    if (rows.empty()) return -1;
    const int first = rows[0].sheets, count = static_cast<int>(rows.size());
    // Only the first row's number of sheets is used; later rows are taken to follow it one by one.
    const auto tolerance = [&](int n) {
        return n < first || n - first >= count ? -1 : rows[std::size_t(n - first)].tolerance;
    };
    if (sheets < first + count) return tolerance(sheets);
    // With rows 2:1, 3:2 and 4:2 a full stack is 4 sheets, so 11 sheets give 2 * 2 + 2 = 6. A rest
    // of 1 adds 1.
    const int last = rows.back().tolerance, whole = sheets / (count + 1), rest = sheets % (count + 1);
    return last * whole + (rest == 1 ? 1 : rest > 1 && rest >= first ? tolerance(rest) : 0);
}
int WELD_ask_def_group_id_color(int group) {
    // Groups 1 and 13 both ask for colour 0; a group below 1 has none and gives 0.
    return group < 1 ? 0 : PMAN_ask_int("Weld_Group_ID_Color_" + std::to_string((group - 1) % 12));
}
void WELD_set_def_group_id_color(int, int) {}
