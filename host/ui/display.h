// What a graphics window would show. The objects keep their own looks; here is only what no part stores: highlighting
// and temporary items.
#pragma once
#include "host/math/math.h"
#include "host/system/tag.h"
#include <span>
#include <string>
#include <vector>

void DSS_REGEN_regen_object(tag_t);
void DSS_REGEN_regen_objs_in_views(std::span<const tag_t>);
void DSS_NAME_update_object(tag_t);
bool VIEW_pan_to(const Point3&); // a point of the displayed part comes into the middle; false: the view stays

void DIEDES_UTILS_object_visibility(tag_t, bool show, bool regenerate); // blanks it and puts it to sleep, or both back
namespace KYR::Join {
inline void ObjectVisibility(tag_t t, bool show, bool regenerate) {
    DIEDES_UTILS_object_visibility(t, show, regenerate);
}
} // namespace KYR::Join

void DSS_HILT_highlight_list(std::span<const tag_t>, bool on);
inline void DSS_HILT_highlight_object(tag_t t) { DSS_HILT_highlight_list({&t, 1}, true); }
inline void DSS_HILT_unhighlight_object(tag_t t) { DSS_HILT_highlight_list({&t, 1}, false); }
void DSS_HILT_highlight_in_context(tag_t object, tag_t part_occ); // as the part occurrence shows it
std::vector<tag_t> DSS_HILT_ask_highlighted();                    // in the order of highlighting

// Items that go with the next erasing, unless they are protected. Those added between new and end share a label.
struct TempItem {
    enum Kind { Marker, Text, ConeHead, Object } kind = Marker;
    int label = 0;            // 0: the one that was started last, if it has not ended
    bool isProtected = false; // set by DSS_TEMP_add
    Point3 at{};
    Vector3 direction{};
    int colour = 0;
    std::string text{};
    tag_t object = 0;
};
int DSS_TEMP_new_label(); // from 100 up
void DSS_TEMP_end_label();
void DSS_TEMP_set_protect_status(bool); // of the items added from now on
void DSS_TEMP_add(TempItem);
void DSS_TEMP_delete_by_label(int);
void DSS_TEMP_erase_temp_display();
std::span<const TempItem> DSS_TEMP_ask_items();

void at020(tag_t); // the name changed
void gt316(tag_t); // erased from the display
