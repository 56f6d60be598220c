// From materials to symbols, from neighbouring symbols to the governing metal, and from that to force and resistance.
//
// The last letter of a symbol is its surface: B bare, N and G coated. A letter before it is a further coating.
#include "weld/tools/advisor/welding_data.h"
#include "host/system/numbers.h"
#include "weld/base/feature/attributes.h"
#include <fmt/format.h>
#include <fmt/ranges.h>

namespace KYR::Weld::Advisor {
using Row = std::vector<std::string>;
// Turns the materials of the sheets at a weld into symbols, and these into force, resistance and
// attributes. LookUpMaterials has to come first, as WeldingDataOf reads the symbols, notations and
// flags that it leaves in the panels. WeldingDataOf reduces each pair of touching sheets to a
// faying condition, picks the one that governs and searches the schedules and resistances with it.
// WriteWeldingData then puts the results on the weld in place of those of an earlier run.
static bool has(const std::string& text, std::string_view piece) { return text.find(piece) != text.npos; }

// ---- materials ----------------------------------------------------------------------------------------------------

static const Row* row_of(const WELD_ADV_CSV_TABLE_s& table, const std::string& material) {
    // Matches without regard to case. The first cell is read unasked, so no row of the table may
    // be empty.
    const auto found = std::ranges::find_if(table, [&](const Row& r) { return STR_compare_i(r[0], material) == 0; });
    return found == table.end() ? nullptr : &*found;
}
static std::string field(const Row& header, const Row& row, std::string_view title) {
    // A row may be shorter than the header; a cell that it lacks reads as empty, just like an
    // unknown title.
    for (std::size_t c = 0; c < std::min(header.size(), row.size()); ++c)
        if (STR_compare_i(header[c], title) == 0) return row[c];
    return {};
}

static void describe(Panel& panel, const Row& header, const Row& row) {
    const std::string& s = panel.symbol = field(header, row, "Symbol");
    // The symbol is mirrored around the thickness, so that its surface letter is outermost on both
    // sides: VN gives NV, the thickness, then VN. A symbol of another length leaves the notation
    // as it was.
    if (s.size() == 1 || s.size() == 2)
        panel.notation = std::string(s.rbegin(), s.rend()) + panel.Written(panel.thickness) + s;
    panel.exception = field(header, row, "Usage Exceptions");
    if (!panel.exception.empty()) panel.flags |= Panel::has_exception;
    panel.least_gauge = field(header, row, "Minimum Nominal Thickness");
    panel.most_gauge = field(header, row, "Maximum Nominal Thickness");
    const auto gauge = WrittenNumber(panel.gauge), least = WrittenNumber(panel.least_gauge),
               most = WrittenNumber(panel.most_gauge);
    // Each bound counts only if it can be read as a number, and a gauge that cannot be read is not
    // flagged. The bounds themselves are in range.
    if (gauge && ((least && *gauge < *least - epsilon) || (most && *gauge > *most + epsilon)))
        panel.flags |= Panel::gauge_out_of_range;
}

void LookUpMaterials(std::vector<Panel>& panels, const WELD_ADV_CSV_TABLE_s& table) {
    for (Panel& panel : panels) {
        // Comes before the test of the panel, so a sealer is looked up even where the sheet has no
        // face or no material.
        if (auto& sealer = panel.sealer; sealer && !sealer->material.empty())
            if (const Row* row = row_of(table, sealer->material)) {
                sealer->in_table = true;
                sealer->symbol = field(table[0], *row, "Symbol");
            }
        if (!panel.face || panel.flags & Panel::no_material) continue;
        if (const Row* row = row_of(table, panel.material)) {
            describe(panel, table[0], *row);
        } else {
            // This flag makes the stack incomplete, which later keeps WeldingDataOf from searching
            // for force and resistance.
            panel.flags |= Panel::not_in_table;
            panel.notation = "NOMATCH" + panel.Written(panel.thickness);
        }
    }
}

// ---- where two sheets touch ---------------------------------------------------------------------------------------

// Of two symbols the first letter of that with the severer coating; empty when neither has one that counts.
static std::string coating_of(const std::string& a, const std::string& b) {
    // The letters are the outer loop, so a V in the second symbol wins over an X in the first: XN
    // and VG give V.
    for (const char* letter : {"V", "X"})
        for (const std::string* symbol : {&a, &b})
            if (has(*symbol, letter)) return symbol->substr(0, 1);
    return {};
}
static bool is_coated(const std::string& a, const std::string& b) {
    // Needs both symbols, and a second letter in at least one of them.
    return !a.empty() && !b.empty() && (a.size() == 2 || b.size() == 2);
}
static std::string faying_condition(const std::string& a, const std::string& b) {
    if (a.empty() || b.empty()) return {};
    std::string text = is_coated(a, b) ? coating_of(a, b) : "";
    if (is_coated(a, b) && text.empty()) text = a[0];
    // Puts B before N and N before G, the only spellings that governing_condition searches for. G
    // with VN and VN with G both give VNG; G with B gives BG.
    const char* key = has(a + b, "B") ? "B" : "N";
    const bool second_leads = has(b, key) && !has(a, key);
    return text + (second_leads ? b : a).back() + (second_leads ? a : b).back();
}

// The condition that is hardest to weld, with the coating of the stack. Empty when none is known.
static std::string governing_condition(const std::vector<std::string>& faying, const std::string& coating) {
    // The surfaces are the outer loop, so the hardest pair wins wherever it lies in the stack.
    for (const char* surfaces : {"GG", "NG", "NN", "BG", "BN", "BB"})
        for (const std::string& text : faying) {
            if (!has(text, surfaces)) continue;
            if (!has("VXvx", text.substr(0, 1))) return coating + text;
            // A V of the stack replaces the letter in front: XNG becomes VNG. With any other
            // coating the condition keeps its own letter. One without such a letter, like NG, was
            // given that of the stack above.
            return STR_make_uc(coating) == "V" ? coating + text.substr(1) : text;
        }
    return {};
}

// ---- the whole stack ----------------------------------------------------------------------------------------------

static bool is_complete(const std::vector<Panel>& panels) {
    return std::ranges::none_of(panels,
                                [](const Panel& p) { return p.flags & (Panel::no_material | Panel::not_in_table); });
}
static bool has_governing_metal(std::size_t panels) { return panels > 1 && panels != 4; }

WeldingData WeldingDataOf(const std::vector<Panel>& panels, const std::vector<std::size_t>& order,
                          const WELD_ADV_CSV_TABLE_s& schedules, const WELD_ADV_CSV_TABLE_s& resistances) {
    WeldingData data;
    std::vector<std::string> layers, owners;
    std::vector<double> thicknesses;
    std::string coating;
    double total = 0;
    // Notations, sealers and owners follow the order in which the panels are given, but the faying
    // conditions follow `order`, since only sheets that lie on each other touch.
    for (std::size_t i = 0; i < panels.size(); ++i) {
        layers.push_back(panels[i].notation);
        if (panels[i].sealer) layers.push_back(panels[i].sealer->symbol);
        owners.push_back(panels[i].owner);
        total += thicknesses.emplace_back(panels[i].thickness);
        if (i == 0) continue;
        const std::string &a = panels[order[i - 1]].symbol, &b = panels[order[i]].symbol;
        data.faying.push_back(faying_condition(a, b));
        if (is_coated(a, b)) coating = coating_of(a, b);
    }
    data.metal_combination = fmt::format("{}", fmt::join(layers, "-"));
    data.stackup = fmt::format("{}", fmt::join(owners, "-"));
    // The texts above are given for every stack; what follows needs a stack that can have a
    // governing metal and materials that are all known.
    if (!has_governing_metal(panels.size()) || !is_complete(panels)) return data;

    std::ranges::sort(thicknesses, std::greater{});
    // With more than four sheets the 0 leaves the governing metal empty, but the tables are still
    // searched with it.
    const double thickness = panels.size() <= 3 ? thicknesses[1] : 0; // the thinner of two, the middle one of three
    const std::string metal = governing_condition(data.faying, coating);
    if (thickness > 0 && !metal.empty()) data.governing_metal = panels[0].Written(thickness) + metal;

    // The metal must match exactly. A row whose force is no number is passed over, and a later one
    // may still fit.
    const auto schedule = std::ranges::find_if(schedules, [&](const Row& r) {
        return r.size() >= 6 && r[1] == metal && IsInRange(thickness, r[2], r[3]) && NumberIn(r[5]);
    });
    if (schedule != schedules.end())
        data.weld_force = static_cast<int>(std::clamp(*NumberIn((*schedule)[5]), -2e9, 2e9));
    // The first row that fits wins, so the order of the table matters. A piece of the metal is
    // enough here: a row for NG also fits VNG.
    const auto resistance = std::ranges::find_if(resistances, [&](const Row& r) {
        return r.size() >= 7 && r[0] == std::to_string(panels.size()) && (r[3] == "any" || has(metal, r[3])) &&
               IsInRange(thickness, r[1], r[2]) && IsInRange(total, r[4], r[5]);
    });
    if (resistance != resistances.end()) data.resistance = (*resistance)[6];
    return data;
}

// ---- on the weld --------------------------------------------------------------------------------------------------

constexpr char surface_title[] = "Surface Condition Symbol", faying_title[] = "Faying Surface Condition",
               stackup_title[] = "Stackup";

// Tells which titles on a weld belong to this data, including numbers that the present stack does
// not reach. After a third sheet is removed, "Surface Condition Symbol 3" must still be recognised
// to be cleared. A title newly written by WriteWeldingData has to be added here as well.
static bool is_welding_data(const std::string& text) {
    const auto title = [](SpotAttribute a) { return AskAdvisorAttribute(a).title; };
    const std::string plain[] = {faying_title, title(SpotAttribute::material_symbol), title(SpotAttribute::weld_force),
                                 title(SpotAttribute::resistance_welds)};
    const std::string numbered[] = {surface_title + std::string(" "), faying_title + std::string(" "), stackup_title,
                                    title(SpotAttribute::metal_combination)};
    return std::ranges::count(plain, text) || std::ranges::any_of(numbered, [&](const std::string& s) {
               return text.starts_with(s) && STR_is_all_digits(text.substr(s.size()));
           });
}

void WriteWeldingData(tag_t weld, const MetalStack& stack) {
    const WeldingData& data = stack.data;
    const std::size_t n = stack.panels.size();
    TitledTexts texts;
    const auto write = [&](SpotAttribute which, const std::string& value) {
        if (const AdvisorAttribute a = AskAdvisorAttribute(which); a.written) texts.emplace_back(a.title, value);
    };
    for (std::size_t i = 0; i < n; ++i)
        texts.emplace_back(fmt::format("{} {}", surface_title, i + 1), stack.panels[i].notation);
    for (std::size_t i = 0; i + 1 < n; ++i)
        texts.emplace_back(n == 2 ? faying_title : fmt::format("{} {}", faying_title, i + 1), data.faying[i]);
    write(SpotAttribute::metal_combination, data.metal_combination);
    // The same condition under which WeldingDataOf goes on to the tables; the two have to change
    // together.
    const bool looked_up = has_governing_metal(n) && is_complete(stack.panels);
    if (looked_up && n <= 3) write(SpotAttribute::material_symbol, data.governing_metal);
    // An unknown force is written as an empty text, not as 0.
    if (n != 4) write(SpotAttribute::weld_force, data.weld_force ? std::to_string(data.weld_force) : "");
    if (looked_up) write(SpotAttribute::resistance_welds, data.resistance);
    texts.emplace_back(stackup_title, data.stackup);
    ReplaceTexts(weld, texts, is_welding_data);
}
} // namespace KYR::Weld::Advisor
