// Keeps the observer in charge.
#include "host/ui/observer.h"
#include <utility>

namespace KYR::UI {
static Observer* s_observer = nullptr;
Observer* SetObserver(Observer* o) { return std::exchange(s_observer, o); }
Observer* AskObserver() { return s_observer; }
} // namespace KYR::UI
