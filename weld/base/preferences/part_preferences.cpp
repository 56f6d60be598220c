// Reading, completing and writing the preference object of a part.
#include "weld/base/preferences/part_preferences.h"
#include "host/annotation/preferences.h"
#include "host/om/undo.h"
#include "host/om/update.h"
#include "host/part/udobj.h"
#include "host/system/defaults.h"
#include "host/system/error.h"
#include "host/system/text.h"
#include "weld/base/preferences/faults.h"
#include "weld/base/terms/design_mode.h"
#include "weld/base/terms/traits.h"
#include "weld/base/terms/work_place.h"
#include <algorithm>
#include <map>
#include <optional>

namespace KYR::Weld {
using namespace Preference;

namespace {
// The object holds these numbers of integers, reals and texts. Behind the integers stand the lengths of the four lists,
// behind the texts what is in them.
constexpr std::size_t kept_integers = reuse_del_id, kept_reals = reals, kept_texts = texts;

UDOBJ_data_t to_data(const Preferences& p) {
    UDOBJ_data_t d;
    for (std::size_t i = 0; i < kept_integers; ++i) d.integers.push_back(AskInForce(p, Integer(i)));
    for (std::size_t i = 0; i < kept_reals; ++i) d.doubles.push_back(AskInForce(p, Real(i)));
    d.strings.assign(p.texts.begin(), p.texts.end());
    for (const auto& list : p.lists) {
        d.integers.push_back(static_cast<int>(list.size()));
        d.strings.insert(d.strings.end(), list.begin(), list.end());
    }
    return d;
}
// What is missing stays as it is in `p`.
void from_data(Preferences& p, const UDOBJ_data_t& d) {
    std::copy_n(d.integers.begin(), std::min(d.integers.size(), kept_integers), p.integers.begin());
    std::copy_n(d.doubles.begin(), std::min(d.doubles.size(), kept_reals), p.reals.begin());
    std::copy_n(d.strings.begin(), std::min(d.strings.size(), kept_texts), p.texts.begin());
    if (d.integers.size() != kept_integers + lists) return;
    auto next = d.strings.begin() + static_cast<std::ptrdiff_t>(std::min(d.strings.size(), kept_texts));
    for (std::size_t i = 0; i < lists; ++i) {
        const int size = d.integers[kept_integers + i];
        if (size < 0 || size > d.strings.end() - next) return;
        p.lists[i].assign(next, next + size);
        next += size;
    }
}

std::optional<Integer> current_number(int kind) {
    using namespace NamedSet;
    const auto is_it = [kind](int named) { return IsNamedSet(kind, named); };
    if (IsNamedSet(kind) && std::ranges::none_of(std::array{edge, plug, slot, spot, seam, bead}, is_it))
        return std::nullopt;
    const Family family = AskFamily(kind);
    return family == Family::none ? std::nullopt : std::optional(PreferencesOf(family).current_number);
}
// What was chosen in a collaborative design. No part keeps it there: it holds for all welds until the program ends.
std::optional<Preferences> chosen;
void choose(const Preferences& p) {
    std::uint64_t always = 0;
    UNDO_log(always, [other = chosen, &current = CurrentPreferences(), before = CurrentPreferences()]() mutable {
        std::swap(chosen, other);
        std::swap(current, before);
    });
    CurrentPreferences() = *(chosen = p);
}

int ask_integer(Integer i) {
    const UDOBJ_data_t d = UDOBJ_ask_udo_data(PreferenceObject(PartAtWork()));
    return i < d.integers.size() ? d.integers[i] : 0;
}
void set_integer(Integer i, int value) {
    const tag_t object = PreferenceObject(PartAtWork());
    UDOBJ_data_t d = UDOBJ_ask_udo_data(object);
    if (i >= d.integers.size() || d.integers[i] == value) return;
    d.integers[i] = value;
    UDOBJ_edit_data(object, d);
}
} // namespace

const FamilyPreferences& PreferencesOf(Family family) {
    static constexpr FamilyPreferences welds{weld_object_layer,  assoc_color,     id_num_lower_range,
                                             id_num_upper_range, current_weld_id, weld_name_prefix,
                                             conn_part_num_title},
        datums{datum_object_layer, datum_object_color, datum_id_num_lower_range, datum_id_num_upper_range,
               current_datum_id,   datum_name_prefix,  datum_conn_part_num_title},
        measurements{measurement_object_layer,       measurement_object_color, measurement_id_num_lower_range,
                     measurement_id_num_upper_range, current_measurement_id,   measurement_name_prefix,
                     measurement_conn_part_num_title};
    return family == Family::datum ? datums : family == Family::measurement ? measurements : welds;
}

int PreferenceClass() { return UDOBJ_create_class("Weld Preference"); }
tag_t PreferenceObject(tag_t part) {
    if (!part) return 0;
    // Every weld asks several times, and searching a part of many thousand objects takes a millisecond.
    static std::map<tag_t, tag_t> known;
    tag_t& own = known[part];
    if (const OM::Object* o = OM::find(own); o && o->ask_part() == part) return own;
    const auto objects = UDOBJ_cycle_udos_by_class(part, PreferenceClass());
    return own = first_of(objects);
}
void DeleteWeldPreferenceObject(tag_t part) {
    if (const tag_t object = PreferenceObject(part)) UPDATE_log_object_to_delete(object);
}

std::string AskPartNumberTitle(Family family) {
    if (CpdIsEnableStandaloneDfInWeld()) return PMAN_ask_string("Weld_ConnectedPartNumberTitle");
    const Text title = PreferencesOf(family).part_number_title;
    if (const tag_t object = PreferenceObject(PartAtWork())) {
        const UDOBJ_data_t d = UDOBJ_ask_udo_data(object);
        return title < d.strings.size() ? d.strings[title] : "";
    }
    return IsCollaborativeDesign() ? AskPreference(title) : "";
}

Preferences AskPreferencesOf(tag_t part) {
    const tag_t object = PreferenceObject(part);
    Preferences p = !object && IsCollaborativeDesign() && chosen
                        ? *chosen
                        : AskCustomerDefaults(object ? Missing::stays_built_in : Missing::raises, LongTexts::taken);
    p[stds] = ANN_WELD_ask_standard(part);
    if (!object) return p;
    const Preferences defaults = p;
    from_data(p, UDOBJ_ask_udo_data(object));
    p[stds] = defaults[stds];
    for (const Family family : {Family::datum, Family::measurement}) {
        const FamilyPreferences& f = PreferencesOf(family);
        for (const Integer i : {f.layer, f.colour, f.lowest_number, f.highest_number})
            if (p[i] < 1) p[i] = defaults[i];
        if (const Text t = f.part_number_title; p[t].empty()) p[t] = defaults[t];
    }
    return p;
}

int CheckPreferences(const Preferences& p) {
    const auto of_any = [](const auto& is_so) { return std::ranges::any_of(families, is_so, PreferencesOf); };
    if (of_any([&](auto& f) { return p[f.lowest_number] >= p[f.highest_number]; })) return Fault::range_reversed;
    if (of_any([&](auto& f) { return p[f.lowest_number] < 0; })) return Fault::range_negative;
    const auto ends_in_digit = [&](auto& f) { // it would run into the number that follows
        const std::string& prefix = p[f.name_prefix];
        return !prefix.empty() && prefix.back() >= '0' && prefix.back() <= '9';
    };
    return of_any(ends_in_digit) ? Fault::prefix_ends_in_number : 0;
}

void StorePreferences(tag_t part, const Preferences& p) {
    tag_t object = PreferenceObject(part);
    if (!object && IsCollaborativeDesign()) {
        if (p == AskPreferencesOf(part))
            CurrentPreferences() = p;
        else
            choose(p);
        return;
    }
    if (!object) {
        object = UDOBJ_create_udo(part, PreferenceClass());
        ES_set_layer(object, LAYER_discarded);
        ES_write_blank_status(object, 1);
    }
    const UDOBJ_data_t old = UDOBJ_ask_udo_data(object);
    UDOBJ_data_t data = to_data(p);
    data.links = old.links;
    if (data.integers != old.integers || data.doubles != old.doubles || data.strings != old.strings)
        UDOBJ_edit_data(object, data);
}
} // namespace KYR::Weld
using namespace KYR::Weld;

int WELD_initialize() {
    PreferenceClass();
    return WELD_prf_initialize();
}

static void check_and_store(tag_t part, const Preferences& p) {
    if (const int code = CheckPreferences(p)) ERROR_raise(code);
    StorePreferences(part, p);
}
void WELD_pref_populate_udo_data_from_part(tag_t part, bool make) {
    if (HasPreferences(part)) {
        CurrentPreferences() = AskPreferencesOf(part);
    } else if (part && make) {
        Preferences p = AskPreferencesOf(part);
        for (std::string& text : p.texts) text = STR_make_uc(text);
        p[Preference::ref_set_name] = WELD_ask_pref_ref_set_name();
        check_and_store(part, p);
    }
}
void WELD_pref_populate_udo_data() {
    const tag_t part = PartAtWork();
    if (!part) ERROR_raise(Fault::no_part);
    check_and_store(part, AskPreferencesOf(part));
}

int WELD_ask_current_weld_id_from_udo(int kind) {
    const auto number = current_number(kind);
    return number ? ask_integer(*number) : 0;
}
void WELD_set_current_weld_id_into_udo(int kind, int value) {
    if (const auto number = current_number(kind)) set_integer(*number, value);
}
int WELD_ask_current_color_index_from_udo() { return ask_integer(Preference::current_color_idx); }
void WELD_set_current_color_index_into_udo(int index) { set_integer(Preference::current_color_idx, index); }

int WELD_ask_pref_weld_object_layer_part(tag_t object) {
    const tag_t part = PART_ask_part_of_object(object);
    if (const tag_t preferences = PreferenceObject(part)) {
        const UDOBJ_data_t d = UDOBJ_ask_udo_data(preferences);
        return d.integers.empty() ? 1 : d.integers[Preference::weld_object_layer];
    }
    return part && IsCollaborativeDesign() ? WELD_ask_pref_weld_object_layer() : 1;
}
