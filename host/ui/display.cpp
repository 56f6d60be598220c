// Reports display calls to the observer.
#include "host/ui/display.h"
#include "host/part/occurrence.h"
#include "host/system/lasting.h"
#include "host/ui/observer.h"
#include "host/ui/part_navigator.h"

using KYR::UI::DisplayEvent;

namespace {
// Turns display calls into events for the observer and keeps what no part stores: the highlighted
// tags and the temporary items, with the label and the protection that new items take on. The
// calls that change one of the two lists do so first and report afterwards, so an observer that
// asks back finds the new state. With no observer set, the lists are kept all the same and the
// events are dropped.
struct Display {
    std::vector<tag_t> highlighted;
    std::vector<TempItem> items;
    // Counted up before it is handed out, so 99 makes the first label 100. A label of 0 means that
    // none is open.
    int last_label = 99, label = 0;
    bool protect = false;
};
KYR::Lasting<Display> display;
void report(DisplayEvent e, std::span<const tag_t> tags) {
    if (auto* o = KYR::UI::AskObserver()) o->OnDisplay(e, tags);
}
// The span points at the parameter and ends with the call: an observer that needs the tag later
// must copy it.
void report(DisplayEvent e, tag_t t) { report(e, {&t, 1}); }
} // namespace

void DSS_REGEN_regen_object(tag_t t) { report(DisplayEvent::regenerated, t); }
void DSS_REGEN_regen_objs_in_views(std::span<const tag_t> tags) { report(DisplayEvent::regenerated, tags); }
void DSS_NAME_update_object(tag_t t) { report(DisplayEvent::renamed, t); }
bool VIEW_pan_to(const Point3& p) { return KYR::UI::AskObserver() && KYR::UI::AskObserver()->OnPan(p); }
void at020(tag_t t) { report(DisplayEvent::renamed, t); }
void gt316(tag_t t) { report(DisplayEvent::erased, t); }

void DIEDES_UTILS_object_visibility(tag_t t, bool show, bool regenerate) {
    ES_write_blank_status(t, !show);
    RM_set_sleep_state(t, !show);
    if (regenerate) DSS_REGEN_regen_object(t);
}

void DSS_HILT_highlight_list(std::span<const tag_t> tags, bool on) {
    auto& all = display().highlighted;
    for (const tag_t t : tags) {
        // Taken out before it is added, so a tag stands here once, at the place of its last
        // highlighting: 5, 7 and 5 again leave 7, 5. A null tag is not kept, though the report
        // still passes it on.
        std::erase(all, t);
        if (on && t) all.push_back(t);
    }
    report(on ? DisplayEvent::highlighted : DisplayEvent::unhighlighted, tags);
}
void DSS_HILT_highlight_in_context(tag_t object, tag_t part_occ) {
    const tag_t seen = OCC_find_occurrence(part_occ, object);
    DSS_HILT_highlight_object(seen ? seen : object);
}
std::vector<tag_t> DSS_HILT_ask_highlighted() { return display().highlighted; }

int DSS_TEMP_new_label() { return display().label = ++display().last_label; }
void DSS_TEMP_end_label() { display().label = 0; }
void DSS_TEMP_set_protect_status(bool p) { display().protect = p; }
void DSS_TEMP_add(TempItem i) {
    // An item that brings its own label keeps it. After DSS_TEMP_end_label the current one is 0,
    // and so the item stays without.
    if (!i.label) i.label = display().label;
    i.isProtected = display().protect;
    display().items.push_back(std::move(i));
    report(DisplayEvent::temporary_changed, std::span<const tag_t>{});
}
void DSS_TEMP_delete_by_label(int label) {
    // Protection does not count here: it holds only against DSS_TEMP_erase_temp_display.
    std::erase_if(display().items, [&](const TempItem& i) { return i.label == label; });
    report(DisplayEvent::temporary_changed, std::span<const tag_t>{});
}
void DSS_TEMP_erase_temp_display() {
    std::erase_if(display().items, [](const TempItem& i) { return !i.isProtected; });
    report(DisplayEvent::temporary_changed, std::span<const tag_t>{});
}
// A view of the list itself: adding or deleting items may leave it dangling.
std::span<const TempItem> DSS_TEMP_ask_items() { return display().items; }

void PN_refresh_part_navigator() { PN_refresh_for_objects({}); }
void PN_refresh_part_navigator_on_update() { PN_refresh_for_objects({}); }
void PN_notify_object_updated(tag_t t) { PN_refresh_for_objects({&t, 1}); }
void PN_refresh_for_objects(std::span<const tag_t> tags) { report(DisplayEvent::navigator_updated, tags); }
