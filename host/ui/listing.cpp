// Keeps the text of the listing window and hands it to the observer.
#include "host/ui/listing.h"
#include "host/ui/observer.h"

namespace {
std::string s_text;
bool s_open = false;
} // namespace

void listUIclear() { s_text.clear(); }
void LISTUI_open() {}
void LISTUI_set_qd_lwin_open(bool open) { s_open = open; }
bool LISTUI_ask_qd_lwin_open() { return s_open; }
void LISTUI_write(std::string_view text) {
    s_text += text;
    if (auto* o = KYR::UI::AskObserver()) o->OnListing(text);
}
std::string LISTUI_ask_text() { return s_text; }
