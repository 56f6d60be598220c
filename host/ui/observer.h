// The one place that hears of everything a window would show. Programs and tests set their own.
#pragma once
#include "host/om/tag.h"
#include <span>

namespace KYR::UI {
enum class DisplayEvent {
    created,     // a new object becomes usable
    regenerated, // its geometry, colour, layer or visibility changed
    erased,
    renamed,
    highlighted,
    unhighlighted,
    temporary_changed,  // what DSS_TEMP_ask_items answers
    navigator_updated,  // features in the part navigator; without tags the whole list
    navigator_deleted
};

class Observer {
  public:
    virtual ~Observer() = default;
    virtual void OnDisplay(DisplayEvent, std::span<const tag_t>) {}
};
Observer* SetObserver(Observer*); // the previous one; null: nobody listens
Observer* AskObserver();
} // namespace KYR::UI
