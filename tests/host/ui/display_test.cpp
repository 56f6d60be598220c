// Highlighting, temporary items, and what the observer hears.
#include "host/ui/display.h"
#include "host/ui/observer.h"
#include "host/ui/part_navigator.h"
#include <gtest/gtest.h>

using KYR::UI::DisplayEvent;

TEST(Display, ReportsToTheObserverAndKeepsWhatIsHighlighted) {
    struct : KYR::UI::Observer {
        std::vector<std::pair<DisplayEvent, std::vector<tag_t>>> heard;
        void OnDisplay(DisplayEvent e, std::span<const tag_t> t) override {
            // Copied, because a span does not own the tags it shows.
            heard.emplace_back(e, std::vector(t.begin(), t.end()));
        }
    } observer;
    KYR::UI::SetObserver(&observer);
    DSS_HILT_highlight_list(std::vector<tag_t>{5, 6}, true);
    DSS_HILT_highlight_object(5);
    DSS_HILT_unhighlight_object(6);
    EXPECT_EQ(DSS_HILT_ask_highlighted(), std::vector<tag_t>{5});
    PN_notify_object_updated(7);
    // One event for each call, not for each tag: the list of two is one, and highlighting 5 again
    // is heard although it was highlighted already.
    ASSERT_EQ(observer.heard.size(), 4u);
    EXPECT_EQ(observer.heard[0], std::pair(DisplayEvent::highlighted, std::vector<tag_t>{5, 6}));
    EXPECT_EQ(observer.heard[3], std::pair(DisplayEvent::navigator_updated, std::vector<tag_t>{7}));
    // The observer is a local variable and must be taken away before it goes.
    KYR::UI::SetObserver(nullptr);
}

TEST(Display, ErasingSparesProtectedItems) {
    // A and B get this label, C comes after its end. Protection is switched on before B and still
    // holds for C.
    const int label = DSS_TEMP_new_label();
    DSS_TEMP_add({.text = "A"});
    DSS_TEMP_set_protect_status(true);
    DSS_TEMP_add({.text = "B"});
    DSS_TEMP_end_label();
    DSS_TEMP_add({.text = "C"});
    DSS_TEMP_erase_temp_display();
    // Only A was unprotected.
    ASSERT_EQ(DSS_TEMP_ask_items().size(), 2u);
    // Deleting by label takes B in spite of its protection.
    DSS_TEMP_delete_by_label(label);
    ASSERT_EQ(DSS_TEMP_ask_items().size(), 1u);
    EXPECT_EQ(DSS_TEMP_ask_items()[0].text, "C");
}
