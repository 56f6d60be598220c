// The sample rules, which choose bevel steps, fillet sizes and root opening from tables. Those are in millimetres.
#include "host/geometry/polygon.h"
#include "host/system/files.h"
#include "host/system/library.h"
#include "host/system/numbers.h"
#include "host/system/text.h"
#include "weld/kinds/joint/exit_builder.h"
#include "weld/kinds/joint/site.h"
#include <sstream>

namespace KYR::Weld::Joints {
namespace {
using Lines = std::vector<std::string>;

std::optional<Lines> read_table(const char* name) {
    const std::filesystem::path kit = System::EnvironmentVariable("KYWELD_DIR");
    const std::string file = kit / "samples" / name;
    if (!kit.is_absolute() || !CFI_ask_file_exist(file)) return std::nullopt;
    Lines lines = STR_split(ReadTextFile(file), '\n');
    for (std::string& line : lines)
        if (line.ends_with('\r')) line.pop_back();
    if (!lines.empty() && lines.back().empty()) lines.pop_back();
    return lines;
}

// ---- fillets: a line "T" of values, then lines "N" with the regions of angle and thickness in which they hold

bool is_in_region(const Point2& p, const std::vector<double>& numbers) {
    std::vector<Point2> region;
    for (std::size_t i = 0; i + 1 < numbers.size(); i += 2) region.push_back({numbers[i], numbers[i + 1]});
    return FACETOPS_pt_is_in_polygon_on_parity_2d(p, region) <= 0;
}
// The 13 numbers of the rule that holds; those of a group that is not complete are 0.
std::vector<double> fillet_rule(double angle, double thickness) {
    std::vector<double> rule;
    for (const std::string& line : read_table("fillet_example.txt").value_or(Lines{})) {
        if (line.starts_with('T')) rule = DFM_convert_to_doubles(line.substr(1));
        if (!line.starts_with('N') || !is_in_region({angle, thickness}, DFM_convert_to_doubles(line.substr(1))))
            continue;
        std::size_t complete = 0;
        for (const std::size_t group_end : {2, 4, 6, 9, 12, 13})
            if (rule.size() >= group_end) complete = group_end;
        rule.resize(complete);
        rule.resize(13);
        return rule;
    }
    return std::vector<double>(13);
}
void apply_fillet_rules(SegmentValues& values, double thickness, double mm) {
    const std::vector<double> n = fillet_rule(values.angle_between, thickness / mm);
    values.SetStep(Side::First, {Position::Lower, n[5] * thickness, n[4]});
    values.SetStep(Side::First, {Position::Middle, n[3] * thickness, n[2]});
    values.SetStep(Side::First, {Position::Upper, n[1] * thickness, n[0]});
    values.mold = {n[6] * mm, n[7] * mm, n[8] * mm};
    values.opposite = {n[9] * mm, n[10] * mm, n[11] * mm};
    values.root_opening = n[12] * mm;
}

// ---- grooves: a header that tells for which plates it holds, then one line for each of the five steps

// Free of what rounding has left in the last digits: rules hold up to a limit, and 12.9 - 9.7 shall be 3.2.
double exact(double length) { return std::round(length * 1e9) / 1e9; }

struct PlatePair {
    double thin, thick;
    double difference() const { return exact(thick - thin); }

    double Term(const std::string& term) const {
        const double d = difference(), step = d <= 1 ? 0 : d < 2 ? 0.5 : d < 4 ? 1 : 2.5;
        const std::map<std::string, double> names{{"T1", thin},         {"T2", thick},         {"DIFF", d},
                                                  {"HALFT1", thin / 2}, {"HALFT2", thick / 2}, {"STEP", step}};
        if (names.contains(term)) return names.at(term);
        return first_of(DFM_convert_to_doubles(term));
    }
    double Sum(const std::string& token) const { // "T1-2"; one that starts with a sign is 0
        double sum = 0, sign = 1;
        for (std::size_t at = 0; at < token.size();) {
            const std::size_t end = std::min(token.find_first_of("+-", at), token.size());
            if (end == at) break;
            sum += sign * Term(token.substr(at, end - at));
            at = std::min(token.find_first_not_of("+-", end), token.size());
            sign = token.substr(end, at - end) == "-" ? -1 : 1;
        }
        return sum;
    }
    std::optional<double> RootGapOf(const std::string& header) const {
        std::istringstream in(header);
        in.imbue(std::locale::classic());
        std::array<std::string, 4> words;
        double low = 0, high = 0, limit = 0, gap = 0;
        char test = 0;
        if (!(in >> words[0] >> low >> words[1] >> high >> words[2] >> test >> limit >> words[3] >> gap) ||
            words != std::array<std::string, 4>{"ThicknessBetween", "And", "Difference", "RootGap"})
            return std::nullopt;
        const double d = difference();
        const bool holds = (test == '=' && d < 1e-8) || (test == '<' && d <= limit) || (test == '>' && d > limit);
        return holds && low < thin && thin <= high ? std::optional(gap) : std::nullopt;
    }
};
// False: the table has no complete rule for these plates.
bool apply_groove_rules(SegmentValues& values, Lines lines, double t1, double t2, double mm) {
    const PlatePair plates{exact(std::min(t1, t2) / mm), exact(std::max(t1, t2) / mm)};
    const Side thinner = t1 <= t2 ? Side::First : Side::Second;
    std::erase_if(lines, [](const std::string& line) { return line.starts_with('!'); });
    auto line =
        std::ranges::find_if(lines, [&](const std::string& l) { return l.starts_with('T') && plates.RootGapOf(l); });
    if (line == lines.end()) return false;
    const double gap = *plates.RootGapOf(*line);
    using enum Position;
    for (const Position position : {LowerChamfer, Lower, Middle, Upper, UpperChamfer}) {
        if (++line == lines.end()) return false;
        std::istringstream tokens(*line);
        for (const Side side : {thinner, Other(thinner)}) {
            std::string thickness, angle;
            tokens >> thickness >> angle;
            values.SetStep(side, {position, plates.Sum(thickness) * mm, plates.Sum(angle)});
        }
    }
    if (gap > 0) values.root_opening = gap * mm;
    return true;
}
} // namespace

void ApplyDefaultRules(tag_t exit_builder) {
    if (auto* exit = OM::find_as<WeldJA::JointExitBuilder>(exit_builder)) ApplyDefaultRules(*exit);
}
void ApplyDefaultRules(WeldJA::JointExitBuilder& exit) {
    const bool fillet = exit.GetWeldType() == Type::Fillet;
    const double t1 = exit.GetPrimaryThickness(), t2 = exit.GetSecondaryThickness();
    if (t1 <= 1e-10 || (!fillet && t2 <= 1e-10)) return;
    const double mm = 1 / PART_millimetres_per_unit(exit.ask_part());
    SegmentValues values = exit.GetValues();
    if (fillet)
        apply_fillet_rules(values, t1, mm);
    else if (const auto table = read_table("groove_example.txt");
             table && !apply_groove_rules(values, *table, t1, t2, mm))
        exit.SetCallbackMessage("Plugin failed to set some segment values.");
    exit.SetValues(values);
    if (const FEATURE_RECORD* f = exit.get_frec())
        Attr::SetUserAttribute(f->ask_tag(), "JOINT DESIGNATION", fillet ? "T4.F.1" : "B2.V.1");
    Guarded([&] { return exit.Commit(); });
}
} // namespace KYR::Weld::Joints
