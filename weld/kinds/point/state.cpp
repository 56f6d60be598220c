// How a weld point is doing: whether its sheets are still there, what the part navigator shows for it, and whether its
// data is sound.
#include "host/feature/links.h"
#include "host/feature/module_root.h"
#include "host/part/occurrence.h"
#include "weld/base/terms/kind_titles.h"
#include "weld/base/terms/traits.h"
#include "weld/kinds/point/feature.h"
#include "weld/kinds/point/images.h"

using namespace KYR;
using namespace KYR::Weld;
using Record = WELDPT_appl_data_s;

// ---- links --------------------------------------------------------------------------------------------------------

// Within an update the links have had their turn before the point.
static bool is_out_of_date(const FEATURE_RECORD& link) {
    // Outside an update, a link that is logged for one counts as out of date even without an
    // error. Inside, only its error counts.
    return link.AskLastError() || (!UPDATE_is_in_update() && UPDATE_is_object_logged(link.ask_tag()));
}

// The command wrote on the weld how many sheets it had then.
static std::optional<Attr::Attr> sheets_written(const Record& d) {
    // Nothing is read while the feature is still being created, or for a kind that is neither
    // point nor aid.
    if (!d.frec || !Is(d.weld_type, Trait::point | Trait::aid)) return std::nullopt;
    const char* title = AskFamily(d.weld_type) == Family::weld ? Title::sheets_welded : Title::sheets;
    return Attr::GetUserAttribute(d.frec->ask_tag(), title, Attr::Type::integer);
}
static int sheets_used(const Record& d) {
    // Counts the face sets that still hold something; emptied ones remain in the list but do not
    // count.
    return static_cast<int>(std::ranges::count_if(d.face_set_info.face_sets, [](const auto& s) { return !s.empty(); }));
}
static bool has_all_its_sheets(const Record& d) {
    const auto written = sheets_written(d);
    const int* sheets = written ? std::get_if<int>(&written->value) : nullptr;
    const int used = sheets_used(d);
    // With no number written there is nothing to compare, and the sheets pass. Written 3 and used
    // 2 fails, unless the weld connects only one part, where one used set suffices. A written
    // number below 1 fails in either case.
    return !sheets || (*sheets >= 1 && (d.connecting_only_one_part ? used > 0 : *sheets == used));
}
void WELDPT_renew_number_of_sheets(const WeldPtParms& parms) {
    const Record d = parms.AskRecord();
    // Past this line a written number surely exists, which is why it can be dereferenced below.
    // With no sheet left the old number stays, so the loss continues to show as a broken link.
    if (has_all_its_sheets(d) || !sheets_used(d)) return;
    Attr::Attr number = *sheets_written(d);
    number.value = sheets_used(d);
    Attr::SetUserAttribute(d.frec->ask_tag(), std::move(number));
}

WELDPT_links WELDPT_ask_links(const WeldPtParms& parms) {
    const Record d = parms.AskRecord();
    // Collects the first link of each face set, for the test whether its source part file is
    // missing.
    std::set<FEATURE_RECORD*> first_links;
    for (const WELDPT_face_set_s& set : d.face_set_info.face_sets) {
        for (const FEATURE_RECORD* link : set.features) {
            // The first bad link in list order decides. Broken is tested before out of date, and
            // an out-of-date link also reports `broken`, so look_of must ask for both.
            if (VEXIL_is_link_broken(link->ask_tag()).broken) return {.broken = true};
            if (is_out_of_date(*link)) return {.broken = true, .out_of_date = true};
        }
        if (!set.features.empty()) first_links.insert(set.features[0]);
    }
    // Reached when no single link is bad. A point without face sets, with a missing source file or
    // with too few sheets is then broken, but not out of date.
    return {.broken = d.face_set_info.face_sets.empty() || ModuleRoot::HasSourcePartFileMissing(first_links) ||
                      !has_all_its_sheets(d)};
}
bool WeldPtParms::LinksBroken() { return WELDPT_ask_links(*this).broken; }

// ---- in the part navigator ----------------------------------------------------------------------------------------

namespace {
struct Look {
    std::string icon, prefix;
};
Look look_of_image(const Record& d) {
    Look look = d.point_method == Record::Method::Mirror ? Look{"qv_weldpt_mirror", "Mirror Weld"}
                                                         : Look{"qv_weldpt_translate", "Translate Weld"};
    // A stub means that the source exists but is not loaded, so it must be told apart before
    // asking for its feature. A loaded source without a feature counts as deleted.
    const tag_t source = SourceOfImage(d.point);
    if (!d.point || OM::is_stub(source))
        look.icon += "_not_loaded";
    else if (!MOD_UI_ask_frec_of_disp_entity(source))
        look.icon += "_parent_deleted";
    return look;
}
Look look_of(const WeldPtParms& parms) {
    const Look retained{"exclamationred", "Retained"};
    // The order of these tests is the order of precedence: broken links hide everything else, and
    // a fixed weld that has images shows as a parent, not as fixed.
    if (const WELDPT_links links = WELDPT_ask_links(parms); links.broken)
        return links.out_of_date ? Look{"clock", "Out of Date"} : retained;
    if (!WeldPtParms::FindChildren(parms.AskPoint()).empty()) return {"qv_weldpt_parent", "Parent Weld"};
    const Record d = parms.AskRecord();
    if (d.output_type == Record::Output::Fixed) {
        const Family family = AskFamily(d.weld_type);
        return {"qv_weldpt_fixed", family == Family::datum         ? "Fixed Datum"
                                   : family == Family::measurement ? "Fixed Measurement"
                                                                   : "Fixed Weld"};
    }
    return d.IsImage() ? look_of_image(d) : Look{"qv_weldpt_assoc", "Associative Weld"};
}
} // namespace
// The look is worked out anew for the icon and again for the prefix, so both follow the present
// state of the links.
std::string WeldPtParms::ask_icon() { return look_of(*this).icon; }
std::string WeldPtParms::ask_name_prefix() { return look_of(*this).prefix; }

// ---- the checker --------------------------------------------------------------------------------------------------

// As stored: the record leaves out what is gone.
template <class Item, class Test> static bool all_stored(const DieDesItems& items, int slot, Test is_sound) {
    const auto* item = items.Item<Item>(slot);
    // An item that was not stored passes. In a stored one, a single tag that is 0 or an occurrence
    // fails the whole list.
    return !item ||
           std::ranges::all_of(item->Ask(), [&](tag_t t) { return t && !OCC_is_occurrence(t) && is_sound(t); });
}
static bool has_its_inputs(const Record& d) {
    // A mirror image needs its source point to exist still. Apart from that, only an associative
    // row has inputs to check; single and translated points pass.
    if (d.point_method == Record::Method::Mirror) return OM::find_as<POINT>(d.point);
    if (d.point_method != Record::Method::Multiple || d.output_type != Record::Output::Associative) return true;
    // A row along the centre line runs between two sections and needs both; other locations manage
    // with the first.
    return d.first_section.section && (d.location != Record::Location::AlongCenterLine || d.second_section.section);
}
int WeldPtParms::Checker(FEATURE_RECORD&) {
    constexpr int faulty = 5;
    const auto is_sound_link = [](tag_t t) {
        const auto* f = OM::find_as<FEATURE_RECORD>(t);
        // A tag that leads to no feature passes here. One that does must have parameters, and
        // these must be an extraction.
        return !f || (f->GetParms() && f->GetParms()->is_extraction());
    };
    const bool sound = has_its_inputs(AskRecord()) && all_stored<DIEDES_GENERIC_frec>(*this, 1, is_sound_link) &&
                       all_stored<DIEDES_GENERIC_fref>(*this, 3, ES_solid_is_a_face) &&
                       all_stored<DIEDES_GENERIC_tag>(*this, 5, WELDPT_is_face_set_curve);
    // Returns 0 when all the tests pass and the one faulty code otherwise, without telling which
    // test failed.
    return sound ? 0 : faulty;
}
