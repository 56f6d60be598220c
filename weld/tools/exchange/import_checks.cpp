// Checks the entries of an import against each other, the work part and its preferences.
#include "host/pdm/contents.h"
#include "host/system/ranges.h"
#include "host/ui/messages.h"
#include "weld/base/feature/attributes.h"
#include "weld/base/plates/inventory.h"
#include "weld/base/preferences/preferences.h"
#include "weld/base/terms/titles.h"
#include "weld/base/terms/work_place.h"
#include "weld/tools/exchange/collect.h"
#include "weld/tools/exchange/import_file.h"
#include <filesystem>
#include <fmt/printf.h>
#include <map>

namespace KYR::Weld::Exchange {
// Compares the entries with the components, the work part and the range of group identifiers
// before anything is built. CheckEntries first drops what a component already has, so that those
// rows no longer count as repeated, then checks the identifiers, and last the groups. Faults are
// added to the errors of the caller; lists of identifiers go through refuse, which adds nothing
// for an empty list.
static void refuse(int code, const Texts& ids, ImportErrors& errors) {
    constexpr std::size_t longest = 373;
    if (ids.empty()) return;
    std::string message = "\n(";
    for (const std::string& id : ids) {
        const std::string piece = (&id == ids.data() ? "" : ", ") + id;
        // Text and next piece must stay below 373 bytes together. The first piece that does not
        // fit is replaced by the dots and ends the list.
        const bool fits = message.size() + piece.size() < longest;
        message += fits ? piece : ", ...";
        if (!fits) break;
    }
    errors.emplace_back(code, message + ')');
}

// The table of an assembly also has the welds in the files of its components, which are there wherever these are.
static void leave_out_those_of_components(Entries& entries) {
    // A tenth of a millimetre in units of the part: 0.1 in a metric part, about 0.0039 in one in
    // inches.
    const double same_place = 0.1 / PART_millimetres_per_unit(PartAtWork());
    std::map<std::string, Texts> present; // by the names of the files
    for (const ShownWeld& shown : ShownWelds(PartAtWork())) {
        if (shown.is_own) continue;
        for (const Attributes& weld : CollectWeldAttributes(shown.objects, Source::object).welds) {
            std::string id;
            Point3 at{};
            for (const Attr::Attr& a : weld) {
                if (a.desc.title == Title::id) id = Weld_ExportInternal_FormatAttributeValue(a.value).text;
                if (a.desc.title == Title::x_pos) at.x = NumberOf(a.value).value_or(0);
                if (a.desc.title == Title::y_pos) at.y = NumberOf(a.value).value_or(0);
                if (a.desc.title == Title::z_pos) at.z = NumberOf(a.value).value_or(0);
            }
            // Identifier and place must both agree. A weld with a blank identifier matches
            // nothing, and a coordinate that is no number counts as 0.
            const auto is_it = [&](const Entry& e) {
                return !IsBlank(id) && !STR_compare_i(e.id, id) && distance(e.position, at) < same_place;
            };
            if (std::erase_if(entries, is_it))
                present[std::filesystem::path(PART_ask_filename_of_part(shown.component)).filename()].push_back(id);
        }
    }
    for (const auto& [file, ids] : present)
        mtStatusAreaImmediate(fmt::format("Not imported, as {} has them already: {}", file, STR_join_ranges(ids)));
}

static void check_identifiers(const Entries& entries, ImportErrors& errors) {
    std::set<std::string> in_file;
    Texts repeated, in_part;
    for (const Entry& e : entries)
        if (!IsBlank(e.id) && !in_file.insert(STR_make_uc(e.id)).second) repeated.push_back(e.id);
    refuse(Fault::ids_repeated, repeated, errors);

    // The set holds upper case, so w1 in the part clashes with W1 in the file. Blank identifiers
    // never entered it, so features without one match nothing.
    for (const FEATURE_RECORD* f : PDM_ask_features(PartAtWork()))
        if (const std::string id = AskText(f->ask_tag(), Title::id); in_file.contains(STR_make_uc(id)))
            in_part.push_back(id);
    refuse(Fault::ids_in_part, in_part, errors);
}

// Group identifiers count like numbers: Z comes before AA.
static bool comes_before(const std::string& a, const std::string& b) {
    // The length decides before the letters: in a range from A to AB, Z lies inside and AC above.
    return a.size() != b.size() ? a.size() < b.size() : a < b;
}
void CheckEntries(Entries& entries, ImportErrors& errors) {
    leave_out_those_of_components(entries);
    check_identifiers(entries, errors);
    const std::string lowest = STR_make_uc(WELD_ask_pref_group_id_lower_range()),
                      highest = STR_make_uc(WELD_ask_pref_group_id_upper_range());
    for (Entry& e : entries) {
        if (IsBlank(e.group_id)) continue;
        // Changes the entry itself, so the feature later gets the same upper-case form that is
        // tested here.
        const std::string& group = e.group_id = STR_make_uc(e.group_id);
        if (comes_before(group, lowest))
            errors.emplace_back(Fault::group_id_too_low, fmt::sprintf("(%s < %s)", group, lowest), e.Label());
        if (comes_before(highest, group))
            errors.emplace_back(Fault::group_id_too_high, fmt::sprintf("(%s > %s)", group, highest), e.Label());
    }
}
} // namespace KYR::Weld::Exchange
