// Checks the entries of an import against each other, the work part and its preferences.
#include "host/feature/record.h"
#include "host/pdm/contents.h"
#include "host/system/text.h"
#include "weld/base/feature/attributes.h"
#include "weld/base/preferences/preferences.h"
#include "weld/base/terms/titles.h"
#include "weld/base/terms/work_place.h"
#include "weld/tools/exchange/import_file.h"
#include <fmt/printf.h>

namespace KYR::Weld::Exchange {
static void refuse(int code, const Texts& ids, ImportErrors& errors) {
    constexpr std::size_t longest = 373;
    if (ids.empty()) return;
    std::string message = "\n(";
    for (const std::string& id : ids) {
        const std::string piece = (&id == ids.data() ? "" : ", ") + id;
        const bool fits = message.size() + piece.size() < longest;
        message += fits ? piece : ", ...";
        if (!fits) break;
    }
    errors.emplace_back(code, message + ')');
}

static void check_identifiers(const Entries& entries, ImportErrors& errors) {
    std::set<std::string> in_file;
    Texts repeated, in_part;
    for (const Entry& e : entries)
        if (!IsBlank(e.id) && !in_file.insert(STR_make_uc(e.id)).second) repeated.push_back(e.id);
    refuse(Fault::ids_repeated, repeated, errors);

    for (const FEATURE_RECORD* f : PDM_ask_features(PartAtWork()))
        if (const std::string id = AskText(f->ask_tag(), Title::id); in_file.contains(STR_make_uc(id)))
            in_part.push_back(id);
    refuse(Fault::ids_in_part, in_part, errors);
}

// Group identifiers count like numbers: Z comes before AA.
static bool comes_before(const std::string& a, const std::string& b) {
    return a.size() != b.size() ? a.size() < b.size() : a < b;
}
void CheckEntries(Entries& entries, ImportErrors& errors) {
    check_identifiers(entries, errors);
    const std::string lowest = STR_make_uc(WELD_ask_pref_group_id_lower_range()),
                      highest = STR_make_uc(WELD_ask_pref_group_id_upper_range());
    for (Entry& e : entries) {
        if (IsBlank(e.group_id)) continue;
        const std::string& group = e.group_id = STR_make_uc(e.group_id);
        if (comes_before(group, lowest))
            errors.emplace_back(Fault::group_id_too_low, fmt::sprintf("(%s < %s)", group, lowest), e.Label());
        if (comes_before(highest, group))
            errors.emplace_back(Fault::group_id_too_high, fmt::sprintf("(%s > %s)", group, highest), e.Label());
    }
}
} // namespace KYR::Weld::Exchange
