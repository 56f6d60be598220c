// What a run of the advisor has found. Plain values and tags: it stays readable when its welds are gone. Messages,
// attributes and the report read these, and judge nothing anew.
#pragma once
#include "weld/base/plates/records.h"
#include "weld/base/preferences/gauges.h"
#include "weld/tools/advisor/settings.h"
#include <fmt/format.h>
#include <map>

// Of the first of the flags of a panel, for the check of the stack; any other question gets the last answer again.
const std::string& WELD_ADV_get_check_status_message(unsigned flags, int checker);

namespace KYR::Weld::Advisor {
using Check = WeldJA::WeldAdvisorCheckerType;
inline double Rounded(double value) { return WELD_ADV_round_up(value, 2); }

struct Finding {                 // one comparison that failed
    std::optional<double> value; // none: there was nothing to measure
    double limit = 0;
    tag_list objects{};     // what the weld was measured against: an edge, one or two faces, another weld
    std::string other_id{}; // of that weld
};
struct Verdict { // of one check on one weld
    bool passed = true;
    std::optional<double> value{}; // the worst that was measured; none: something could not be
    double limit = 0;
    std::vector<Finding> findings{};
    bool with_sealer = false;
    double determining_thickness = 0; // of the spacing for its panels,
    bool names_missing = false;       // which needs to know its connected parts
    bool guide_changed = false;       // of a bead: it does not merely lie beside its faces

    void Fail(Finding f) {
        passed = false;
        findings.push_back(std::move(f));
    }
    const char* Text() const { return passed ? "Pass" : "Fail"; }
};

// ---- the sheets at a weld -----------------------------------------------------------------------------------------

struct Sealer {
    std::string material; // empty: nobody told it
    bool in_table = false;
    std::string symbol{};
};
struct Panel {
    enum Flag : unsigned {
        no_material = 2,
        no_thickness = 4,
        not_in_table = 8,
        no_owner = 16,
        has_exception = 64,
        gauge_out_of_range = 128
    };
    tag_t face = 0;
    unsigned flags = 0;
    double thickness = 0;
    std::string owner{}, material{}, gauge{};                       // as its part says them, in units of the work part
    std::string symbol{}, exception{}, least_gauge{}, most_gauge{}; // as the table says them
    std::string notation{};                                         // "AG0.80GA"
    std::optional<Sealer> sealer{};                                 // between it and the next
    int decimals = 2;                                               // of lengths in these units
    std::string Written(double length) const { return fmt::format("{:.{}f}", length, decimals); }
    std::string GaugeText() const; // what its part says, or why that will not do
};
struct WeldingData {                   // of a resistance spot
    std::vector<std::string> faying{}; // for each two neighbouring panels
    std::string metal_combination{}, governing_metal{}, resistance{}, stackup{};
    int weld_force = 0;
};
struct Measure {
    double value = 0, limit = 0;
    bool Passed() const { return value <= limit + epsilon; }
};
struct MetalStack {
    std::vector<Panel> panels;
    Measure count{}, total{}, ratio{}; // the largest between any two
    std::optional<Measure> outer_ratio{};
    WeldingData data{};
};

// ---- the run ------------------------------------------------------------------------------------------------------

struct CheckedWeld : WELD_ADV_POINT_s { // its places are in units of the work part
    WELD_ADV_SETTING_s limits;
    PART_scale scale{0.001, 1000};   // of the work part
    bool is_resistance_spot = false; // by its attribute: only for those the site has tables
    bool is_own = true; // of the displayed design. Results are written on no others: those lie in files of components
    std::map<Check, Verdict> verdicts{};
    std::optional<MetalStack> stack{};

    const Verdict* VerdictOf(Check) const; // null: it did not run, or does not apply
    const char* Standard() const;          // "Yes", "No", or empty without any verdict
    tag_t Face(std::size_t set) const;     // 0: it has none there that could be measured
    tag_t AttributeHolder() const;
    int Decimals() const { return DecimalsIn(scale); }
    double RoundedLength(double l) const { return WELD_ADV_round_up(l, Decimals()); }
};
struct CheckedBead {
    tag_t feature, context, body, group;
    std::string id;
    bool retained = false, removed = false;
    std::optional<Verdict> verdict{};
};
struct Run {
    std::vector<CheckedWeld> welds; // in feature order
    std::vector<CheckedBead> beads;
    PART_scale scale{0.001, 1000}; // of the work part, in which all of this is told
    std::string failure;           // of the last check that raised: which, at which weld, and why

    // By what it was picked by, which tells two uses of one part apart; else by itself. Null: it was not checked.
    CheckedWeld* FindWeld(tag_t);
    CheckedBead* FindBead(tag_t);
    void Index(); // when all are there

  private:
    std::map<tag_t, std::size_t> m_welds, m_beads;
};
} // namespace KYR::Weld::Advisor
