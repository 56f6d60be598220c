// The types of weld points that a site offers, and counting in the lists of the dialog.
#include "weld/kinds/point/command/dialog.h"
#include "host/ui/display.h"
#include "weld/base/preferences/defaults.h"
#include "weld/base/terms/traits.h"
#include <algorithm>

using namespace KYR;
using namespace KYR::Weld;

// The display solid counts from 1, so 1 gives "weld_resistance_spot", 2 "sphere" and 3 "cylinder".
// Other values, 0 and negatives included, end at "cone", so the subtraction cannot leave the
// array.
static const char* icon_of_custom_point(int kind) {
    constexpr std::array icons{"weld_resistance_spot", "sphere", "cylinder"};
    const int solid = AskDisplaySolid(kind).output;
    return solid >= 1 && solid <= std::ssize(icons) ? icons[solid - 1] : "cone";
}
std::vector<WELDUI_SPOT_weld_type_s> WELDUI_get_weld_type() {
    std::vector<int> kinds = KindsThatAre(Trait::point);
    // This sort settles the order among entries with the same menu order, since the later sort by
    // order is stable too.
    std::ranges::stable_sort(kinds, {}, [](int kind) { return WordsOf(kind).locator; });
    std::vector<WELDUI_SPOT_weld_type_s> menu;
    for (const int kind : kinds) {
        const WeldPointOptions site = AskWeldPointOptions(kind);
        const std::string label = WordsOf(kind).label;
        // A custom kind is shown under the joint name from the site options. Other kinds use their
        // own label, or the type text of the kind when that label is empty.
        if (Is(kind, Trait::custom))
            menu.push_back({site.jointName, icon_of_custom_point(kind), site.menuOrder, kind});
        else
            menu.push_back({label.empty() ? AskKind(kind).typeText : label, AskKind(kind).icon, site.menuOrder, kind});
    }
    // A menu order of 0 keeps a kind out of the menu.
    std::erase_if(menu, [](const WELDUI_SPOT_weld_type_s& entry) { return entry.order == 0; });
    std::ranges::stable_sort(menu, {}, &WELDUI_SPOT_weld_type_s::order);
    return menu;
}

// The gaps go from a copy of the pointers; the list itself keeps its positions.
std::vector<UICOMP_row*> WELDUI_SPOT_ask_list_instances(const UICOMP_list& list) {
    std::vector<UICOMP_row*> rows = list.components;
    std::erase(rows, nullptr);
    return rows;
}
int WELDUI_SPOT_ask_list_instances_count(const UICOMP_list& list) {
    return static_cast<int>(WELDUI_SPOT_ask_list_instances(list).size());
}
// With nothing selected the search is for null, which the filtered rows no longer hold, so the
// result is -1.
int WELDUI_SPOT_ask_selected_list_comp(const UICOMP_list& list) {
    const auto rows = WELDUI_SPOT_ask_list_instances(list);
    const auto row = std::ranges::find(rows, list.selected);
    return row == rows.end() ? -1 : static_cast<int>(row - rows.begin());
}
int WELDUI_SPOT_convert_list_component_index(const UICOMP_list& list, int instance) {
    // The instance counts down on rows that are there. With components {A, null, B}, instance 1
    // passes A, skips the gap and gives position 2. A negative instance runs to the end and gives
    // -1.
    for (int position = 0; position < std::ssize(list.components); ++position)
        if (list.components[position] && instance-- == 0) return position;
    return -1;
}
// With components {A, null, B}, position 2 gives 1. A position past the end gives the number of
// all rows, and a negative one gives 0.
int WELDUI_SPOT_convert_list_instance_index(const UICOMP_list& list, int position) {
    int instances = 0;
    for (int i = 0; i < position && i < std::ssize(list.components); ++i) instances += list.components[i] != nullptr;
    return instances;
}
void WELDUI_SPOT_set_list_secondary_visibility(UICOMP_list& list, bool visible, bool enabled) {
    for (UICOMP_row* row : WELDUI_SPOT_ask_list_instances(list)) {
        row->secondary_visible = visible;
        row->secondary_enabled = enabled;
    }
}
void WELDUI_SPOT_unhighlight_selected_list_comp(const UICOMP_list& list) {
    if (list.selected) DSS_HILT_highlight_list(list.selected->objects, false);
}
