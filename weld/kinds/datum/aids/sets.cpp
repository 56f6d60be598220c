// The kinds and names of process aids, their members, and what those rest on.
#include "weld/kinds/datum/aids/sets.h"
#include "host/part/xform.h"
#include "weld/base/feature/entities.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/feature/sources.h"
#include "weld/base/terms/work_place.h"
#include <bit>

using namespace KYR;
using KYR::Weld::process_aid_names, KYR::Weld::weld_aid_names;
namespace Aids = KYR::Weld::Aids;
using Names = std::span<const char* const>;

// ---- kinds and names ----------------------------------------------------------------------------------------------

static std::optional<int> index_in(Names table, std::string_view name) {
    // The position in the table is also the bit number of the kind: entry 3 means 1 << 3 = 8.
    // Reordering a table would change which kind its names stand for.
    if (const auto found = std::ranges::find(table, name); found != table.end())
        return static_cast<int>(found - table.begin());
    const bool is_former_name = name == "HOLE_DAT_LOCATION_NA";
    return is_former_name ? std::optional(std::countr_zero(unsigned{QD_HOLE_DAT_LOCATION_NON_ASSOC})) : std::nullopt;
}
template <class K> static int kind_of_name(Names table, std::string_view name, K* kind) {
    const auto index = index_in(table, name);
    if (index && kind) *kind = K(1u << *index);
    return index ? 0 : Fault::not_a_feature;
}
static int name_of_kind(Names table, unsigned kinds, char** name) {
    // This has to come first: PROCESS_AID__search_string looks up by index only while the text is
    // null, and would search for any text left in it.
    if (const int code = Aids::Clear(name)) return code;
    // The lowest bit decides: 12 is binary 1100 and gives 2. For 0 the result is the full width of
    // unsigned, which the range check in PROCESS_AID__search_string turns into a null name.
    int index = std::countr_zero(kinds);
    return PROCESS_AID__search_string(table.data(), static_cast<int>(table.size()), &index, name);
}
static std::string type_of(tag_t feature) { return MODL_ask_feat_type(OM::find_as<FEATURE_RECORD>(feature)); }

int PROCESS_AID__search_string(const char* const* table, int count, int* index, char** text) {
    if (!index || !text) return Fault::wrong_argument;
    // A null text asks for the name at index, any other text for its index. A position outside the
    // table gives null instead of reading past the end.
    if (!*text)
        return ERROR_as_code([&] { *text = *index >= 0 && *index < count ? SM_string_copy(table[*index]) : nullptr; });
    // A negative count becomes 0 here, since the cast to size_t would turn it into a huge length.
    const auto found = index_in({table, static_cast<std::size_t>(std::max(count, 0))}, *text);
    if (found) *index = *found;
    return found ? 0 : Fault::not_a_feature;
}
int PROCESS_AID__ask_feat_set_string(QD_PROCESS_AID_types_e kind, char** name) {
    return name_of_kind(process_aid_names, kind, name);
}
int PROCESS_AID__ask_weld_feat_set_string(QD_PROCESS_AID_WELD_types_e kind, char** name) {
    return name_of_kind(weld_aid_names, kind, name);
}
int PROCESS_AID__ask_feat_set_type(const char* name, QD_PROCESS_AID_types_e* kind) {
    return kind_of_name(process_aid_names, name ? name : "", kind);
}
int PROCESS_AID__ask_weld_feat_set_type(const char* name, QD_PROCESS_AID_WELD_types_e* kind) {
    return kind_of_name(weld_aid_names, name ? name : "", kind);
}
int PROCESS_AID__ask_feat_type_of_set(tag_t set, QD_PROCESS_AID_types_e* kind) {
    return kind_of_name(process_aid_names, type_of(set), kind);
}
int PROCESS_AID__ask_weld_feat_type_of_set(tag_t set, QD_PROCESS_AID_WELD_types_e* kind) {
    return kind_of_name(weld_aid_names, type_of(set), kind);
}
// Both tables start at bit 0, so the number in kind means something only together with is_weld.
// The process names are tried first; a set in neither table leaves is_weld true and kind
// untouched, and returns a fault.
int PROCESS_AID__ask_feat_type_num_of_set(tag_t set, int* kind, bool* is_weld) {
    if (!kind || !is_weld) return Fault::wrong_argument;
    *is_weld = kind_of_name(process_aid_names, type_of(set), kind) != 0;
    return *is_weld ? kind_of_name(weld_aid_names, type_of(set), kind) : 0;
}
bool PROCESS_AID__is_feat_mlf_dlf_type(tag_t set) {
    Aids::AidKind kind{};
    // A nonzero code ends the test early, so an object that is no process aid gives true as well;
    // only the vector kinds give false.
    return PROCESS_AID__ask_feat_type_of_set(set, &kind) || !(kind & Aids::vectors);
}

namespace KYR::Weld::Aids {
// ---- sets ---------------------------------------------------------------------------------------------------------

AidKind KindOfSet(tag_t set) {
    AidKind kind{};
    if (const int code = PROCESS_AID__ask_feat_type_of_set(set, &kind))
        ERROR_raise(code, "The object is no process aid");
    return kind;
}
tag_list FindSets(tag_t part, AidKind kinds, QD_PROCESS_AID_WELD_types_e weld_kinds) {
    // Bit i of wanted selects table[i], so 5 selects entries 0 and 2. Unlike in index_in, the name
    // need only occur somewhere in the type, so a longer type name that contains it matches too.
    const auto holds_one = [](const std::string& type, Names table, unsigned wanted) {
        for (std::size_t i = 0; i < table.size(); ++i)
            if (wanted >> i & 1 && type.find(table[i]) != type.npos) return true;
        return false;
    };
    tag_list sets;
    for (const FEATURE_RECORD* f : FREC_ask_all_frecs_of_part(part))
        if (const std::string type = MODL_ask_feat_type(f);
            !parms_of<WeldFsetParms>(f) && FSET_frec_is_a_group(f) &&
            (holds_one(type, process_aid_names, kinds) || holds_one(type, weld_aid_names, weld_kinds)))
            sets.push_back(f->ask_tag());
    return sets;
}
Features Members(tag_t set, std::initializer_list<std::string_view> types) {
    const Features all = WELD__ask_fset_members(WELD__need_feature(set));
    if (!types.size()) return all;
    Features out;
    // The outer loop runs over the types, which gives the promised order; a type listed twice
    // would bring its members twice.
    for (const std::string_view type : types)
        std::ranges::copy_if(all, std::back_inserter(out),
                             [&](const FEATURE_RECORD* f) { return MODL_ask_feat_type(f) == type; });
    return out;
}

tag_list PointsAndAxes(tag_t set, AidKind kind) {
    OM::Set objects;
    int axes = 0;
    for (const FEATURE_RECORD* f : Members(set, {"DATUM_AXIS"}))
        if (const auto* axis = parms_of<DAXIS_point_dir_parms>(f)) {
            // The second axis of a location leaves its point out: two axes give point, axis, axis,
            // while for other kinds the second point is inserted as well.
            if (++axes != 2 || !(kind & locations)) objects.insert(OM_ask_object_tag(axis->GetPoint()));
            objects.insert(axis->AskDatum() ? axis->AskDatum() : OM_ask_object_tag(axis->GetDirection()));
        }
    return {objects.begin(), objects.end()};
}

static tag_list planes_of_hem(tag_t set) {
    if (const auto* cut = FirstMember<ICURVES_parms>(set)) {
        // Only the first entry of each side is tested, and the first side that passes is returned
        // whole.
        for (const tag_list& side : {TagsOf(cut->GetFirst()), TagsOf(cut->GetSecond())})
            if (!side.empty() && OM::find_as<DATUM_PLANE>(side[0])) return side;
        return {};
    }
    const auto* section = FirstMember<INTSEC_parms>(set);
    return section ? TagsOf(section->GetPlanes()) : tag_list{};
}
tag_list SectionPlanes(tag_t set, AidKind kind) {
    if (kind == QD_HEM_VECTOR) return planes_of_hem(set);
    // Climbs two levels from the direction of the first axis, to its parents and then to theirs,
    // and stops at the first plane.
    if (const auto* axis = FirstMember<DAXIS_point_dir_parms>(set))
        for (const tag_t parent : SO_ask_parents(axis->GetDirection().tag))
            for (const tag_t t : SO_ask_parents(parent))
                if (OM::find_as<PLANE>(t) || OM::find_as<DATUM_PLANE>(t)) return {t};
    return {0};
}

// ---- objects ------------------------------------------------------------------------------------------------------

tag_t InWorkOccurrence(tag_t t) {
    const tag_t work = UseAtWork(), shown = t && work && !OCC_is_occurrence(t) ? OCC_find_occurrence(work, t) : 0;
    return shown ? shown : t;
}
tag_t InComponent(tag_t t, tag_t part_occ) {
    // An object without any occurrence is returned unchanged, just as an occurrence is; only what
    // passes this line can end up as 0.
    if (!t || !part_occ || OCC_is_occurrence(t) || OCC_ask_occurrences_of_entity(t).empty()) return t;
    return OCC_find_occurrence(part_occ, t);
}
tag_t SourceOf(const FEATURE_RECORD& link, tag_t linked) {
    const tag_t source = linked ? VEXIL_map_link_geom_to_source(link, linked) : WELD_ask_linked_feat_source(link);
    // A source that no longer exists gives 0, and one that is already an occurrence needs no
    // further mapping.
    if (!OM::find(source) || OCC_is_occurrence(source)) return OM::find(source) ? source : 0;
    const tag_t shown = WELD__ask_occ_tag_frm_lnk_feat(link, source);
    return InWorkOccurrence(shown ? shown : source);
}
tag_t FaceBehind(tag_t t) {
    if (ES_solid_is_a_face(t)) return t;
    // Searches depth first and takes the first face it meets. Transforms are not followed, so a
    // face reached only through one is not found.
    for (const tag_t parent : SO_ask_parents(t))
        if (const tag_t face = OM::find_as<XFORM>(parent) ? 0 : FaceBehind(parent)) return face;
    return 0;
}
} // namespace KYR::Weld::Aids
