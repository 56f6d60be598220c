// Finds free numbers in the range of a family, and writes identifiers.
#include "weld/base/feature/identifiers.h"
#include "host/feature/categories.h"
#include "host/feature/fset.h"
#include "host/system/defaults.h"
#include "host/system/text.h"
#include "host/ui/display.h"
#include "weld/base/feature/attributes.h"
#include "weld/base/feature/numbers.h"
#include "weld/base/feature/search.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/base/terms/titles.h"
#include "weld/base/terms/traits.h"
#include "weld/base/terms/work_place.h"
#include <algorithm>
#include <charconv>

namespace KYR::Weld {
namespace {
constexpr int most = 2'000'000'000; // leaves room to count on above the range
struct Rules {                      // what the preferences and customer defaults say about the numbers of a family
    int lower = 0, upper = 0;
    std::string last;   // the customer default for the last number that the site allows; empty: there is no limit
    bool reuse = false; // numbers of deleted objects are given again
    std::string prefix;
    int category = 0;
};
Rules rules_of(Family family) {
    if (family == Family::none) return {};
    const FamilyPreferences& p = PreferencesOf(family);
    const std::string stem = WordsOf(family).defaults;
    Rules rules{AskPreference(p.lowest_number),        AskPreference(p.highest_number), stem + "IdNumUpperRange",
                PMAN_ask_logical(stem + "IdNumReuse"), AskPreference(p.name_prefix),    WordsOf(family).category};
    // A part has kept its range since its first weld. A site that sets a wider one means the parts that are full.
    if (PMAN_is_set_by_site(rules.last)) rules.upper = std::max(rules.upper, PMAN_ask_int(rules.last));
    rules.upper = std::min(rules.upper, most);
    rules.lower = std::clamp(rules.lower, 1, most + 1); // an object without a number reads 0
    return rules;
}

std::optional<UsedNumbers::Entry> number_of(FEATURE_RECORD& f) {
    if (!f.GetParms() || FSET_frec_is_a_group(&f)) return {};
    return UsedNumbers::Entry{f.GetParms()->ask_category(), AskNumber(f.ask_tag()), {}};
}
// Those of its sub-assemblies and plates count, too: lists of the part name their welds beside its own.
std::vector<int> numbers_shown_in(tag_t part, int category) {
    static UsedNumbers used(number_of);
    return category ? used.ShownIn(part, category) : std::vector<int>{};
}
} // namespace

Identifiers::Numbers& Identifiers::NumbersOf(int kind) {
    const Family family = AskFamily(kind);
    const auto [known, fresh] = m_numbers.try_emplace(family);
    Numbers& numbers = known->second;
    if (!fresh) return numbers;
    numbers.current = std::min(WELD_ask_current_weld_id_from_udo(kind), most + 1);
    const Rules rules = rules_of(family);
    int next = rules.lower;
    for (const int n : numbers_shown_in(PartAtWork(), rules.category)) {
        if (n < next || n > rules.upper || n == 0) continue;
        if (n != next) numbers.free.push_back({next, n - 1});
        next = n + 1;
    }
    if (next <= rules.upper || numbers.free.empty()) numbers.free.push_back({next, rules.upper});
    return numbers;
}

int Identifiers::NextNumber(int kind) {
    const Rules rules = rules_of(AskFamily(kind));
    Numbers& numbers = NumbersOf(kind);
    std::vector<Range>& free = numbers.free;
    int number;
    if (rules.reuse) {
        number = free.front().first++;
        if (free.front().first > free.front().last && free.size() > 1) free.erase(free.begin());
        if (number <= numbers.current) return number;
    } else {
        number = numbers.current ? numbers.current + 1 : rules.lower;
        for (const Range& r : free)
            if (number <= r.last) {
                number = std::max(number, r.first);
                break;
            }
    }
    numbers.current = number;
    WELD_set_current_weld_id_into_udo(kind, number);
    return number;
}
std::string Identifiers::Next(int kind, int too_high) {
    const Rules rules = rules_of(AskFamily(kind));
    const Numbers before = NumbersOf(kind);
    const int number = NextNumber(kind);
    if (rules.last.empty() || number <= rules.upper) return rules.prefix + std::to_string(number);
    NumbersOf(kind) = before; // it is not given out
    ERROR_raise(too_high, "The identifier " + std::to_string(number) + " lies above the range, which ends with " +
                              std::to_string(rules.upper) + "; the setting " + rules.last + " allows more");
}

int NumberOfId(std::string_view id) {
    const std::size_t letters = id.find_last_not_of("0123456789");
    id.remove_prefix(letters == id.npos ? 0 : letters + 1);
    int number = 0;
    std::from_chars(id.data(), id.data() + id.size(), number);
    return number;
}
int AskNumber(tag_t t) {
    const auto id = Attr::GetText(t, Title::id);
    return id ? NumberOfId(*id) : 0;
}

bool HasId(tag_t feature) { return Attr::HasUserAttribute(feature, Title::id, Attr::Type::string); }
void WriteId(tag_t feature, const std::string& id, std::span<const tag_t> named, bool attribute_on_named) {
    WELD_assign_str_attribute(feature, Title::id, id);
    OM::UserObjectName::Set(feature, id);
    for (const tag_t t : named) {
        if (!t) continue;
        OM::UserObjectName::Set(t, id);
        if (attribute_on_named) Attr::SetUserAttribute(t, Title::id, id);
    }
}
bool IsIdTaken(const FEATURE_RECORD& weld, tag_t part, const FEATURE_RECORD* except) {
    const auto own = Attr::GetText(weld.ask_tag(), Title::id);
    return own && std::ranges::any_of(GetWeldsInPart(part, {FeatureCategory::weld}), [&](const FEATURE_RECORD* f) {
               const auto id = f != except ? Attr::GetText(f->ask_tag(), Title::id) : std::nullopt;
               return id && STR_compare_i(*id, *own) == 0;
           });
}
void CheckPastedId(const FEATURE_RECORD& pasted) {
    if (IsIdTaken(pasted, pasted.ask_part(), &pasted))
        ERROR_raise(Fault::pasted_id_exists, "Cannot paste into part with same ID.");
}
} // namespace KYR::Weld

using namespace KYR::Weld;

// Points, datums, measurements, fills, beads and user-defined welds have a prefix and a limit; others the bare number.
static std::string next_id(int kind) {
    return Is(kind, Trait::prefixed) ? Identifiers().Next(kind, Fault::spot_identifiers_used_up)
                                     : std::to_string(Identifiers().NextNumber(kind));
}
void WELD_attr_assign_id(int kind, FEATURE_RECORD& f, const std::string& id) {
    const tag_t body = FREC_ask_body_eid(f);
    WriteId(f.ask_tag(), id.empty() ? next_id(kind) : id, {&body, 1});
    if (!body) return;
    at020(body);
    DSS_REGEN_regen_object(body);
}
