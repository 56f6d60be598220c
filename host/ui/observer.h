// The one place that hears of everything a window would show. Programs and tests set their own.
#pragma once
#include "host/math/math.h"
#include "host/system/tag.h"
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace KYR::UI {
enum class DisplayEvent {
    regenerated, // its geometry, colour, layer or visibility changed
    erased,
    renamed,
    highlighted,
    unhighlighted,
    temporary_changed, // what DSS_TEMP_ask_items answers
    navigator_updated  // features in the part navigator; without tags the whole list
};

enum class BoxKind { Information, Warning, Error };
enum class Answer { None = 0, First = -1, Second = -2, Third = -3 };
struct MessageBox {
    BoxKind kind;
    std::string title;
    std::vector<std::string> lines, buttons;
};
// What a box says that nobody sees: with several buttons it is a question, and silence is no consent.
inline Answer Unattended(const MessageBox& box) { return box.buttons.size() < 2 ? Answer::First : Answer::None; }

class Observer {
  public:
    virtual ~Observer() = default;
    virtual void OnDisplay(DisplayEvent, std::span<const tag_t>) {}
    virtual bool OnPan(const Point3& /*centre*/) { return false; } // false: there is no view that could be moved
    virtual Answer OnMessage(const MessageBox& box) { return Unattended(box); }
    virtual void OnStatus(std::string_view /*text*/) {}                                // empty: cleared
    virtual void OnProgress(std::string_view /*text*/, int /*done*/, int /*total*/) {} // total 0: removed
    virtual void OnListing(std::string_view /*text*/) {}
};
Observer* SetObserver(Observer*); // the previous one; null: nobody listens
Observer* AskObserver();
} // namespace KYR::UI
