// Compound welds of older releases: user-defined objects that link to weld sets. They are converted to features.
#include "host/feature/fset.h"
#include "host/part/udobj.h"
#include "host/system/text.h"
#include "host/ui/listing.h"
#include "weld/base/feature/entities.h"
#include "weld/base/terms/work_place.h"
#include "weld/kinds/derived/compound.h"
#include "weld/kinds/fillet/feature.h"
#include "weld/kinds/groove/feature.h"

namespace KYR::Weld {
using C = CompoundWeld;

// Reads compound welds that are stored as user-defined objects, compares them with new sides and
// replaces them by features. GetUdoSideWelds turns the links of an object into two lists of welds,
// from which Create builds the feature. An object whose conversion works is logged for deletion;
// one that fails stays and is reported in the listing window. Converting all of them sets one undo
// mark and ends in one update.
tag_list C::GetUdoCompoundWelds() {
    return UDOBJ_cycle_udos_by_class(PartAtWork(), UDOBJ_create_class("Compound Weld"));
}
bool C::HasUdoCompoundWelds(tag_t) { return !GetUdoCompoundWelds().empty(); }

// The first number says how many of the links belong to side 1.
C::Sides C::GetUdoSideWelds(tag_t object) {
    const UDOBJ_data_t data = UDOBJ_ask_udo_data(object);
    Sides sides;
    if (data.integers.size() < 2) return sides;
    for (int i = 0; i < std::ssize(data.links); ++i) {
        auto* set = OM::find_as<FEATURE_RECORD>(data.links[i]);
        // A link that leads to no weld set is skipped, but it still counts in i, so the border
        // between the sides does not shift.
        if (!FSET_frec_is_a_group(set)) continue;
        const auto members = FSET_GetAllMembersOfFeatureSet(*set);
        const auto weld = std::ranges::find_if(members, [](const FEATURE_RECORD* f) {
            return GWELD_is_a_GrooveWeld_frec(f) || FILLWELD_is_a_fillweld_frec(f);
        });
        // The comparison gives the index of the side. With a first number of 2, links 0 and 1 go
        // to side 1 and link 2 goes to side 2. Only the first fillet or groove weld stands for its
        // set.
        if (weld != members.end()) sides[i >= data.integers[0]].push_back((*weld)->ask_tag());
    }
    return sides;
}
int C::IsMatchingExistingUdoObjects(const Sides& sides) {
    int code = 0;
    for (const tag_t object : GetUdoCompoundWelds()) code = Gravest(code, Compare(sides, GetUdoSideWelds(object)));
    return code;
}

static void report_failure(const C::Sides& sides, int code) {
    const auto line = [](const std::string& text) { listUIprintf("%s\n", text); };
    // An open window keeps its text, and a blank line sets this report apart; otherwise the window
    // is cleared and opened.
    if (LISTUI_ask_qd_lwin_open())
        line("");
    else {
        listUIclear();
        LISTUI_open();
        LISTUI_set_qd_lwin_open(true);
    }
    line(nat110("User defined compound weld did not convert correctly."));
    line(ERROR_decode(code));
    for (const int side : {0, 1}) {
        if (!sides[side].empty()) line(fmt::sprintf("%s %d %s", nat110("Side"), side + 1, nat110("Configuration:")));
        for (const tag_t weld : sides[side]) line("  " + FREC_ask_displayed_name(WELD__need_feature(weld)));
    }
}

int C::ConvertUdoCompoundWeld(tag_t object) {
    if (!object) return 0;
    const Sides sides = GetUdoSideWelds(object);
    // An error becomes a code here, so one object that fails does not stop the others. Without any
    // welds there is nothing to build, and the object is logged for deletion with no feature in
    // its place.
    const int code = sides == Sides{} ? 0 : ERROR_as_code([&] { Create(sides, false); });
    if (code)
        report_failure(sides, code);
    else
        UPDATE_log_object_to_delete(object);
    return code;
}
void C::ConvertUdoCompoundWelds(tag_t) {
    const tag_list objects = GetUdoCompoundWelds();
    if (objects.empty()) return;
    UNDO_KY_set_mark("Convert Compound Weld");
    for (const tag_t object : objects) ConvertUdoCompoundWeld(object);
    UPDATE_do_update();
}
} // namespace KYR::Weld
