// The listing window: reports, line by line.
#pragma once
#include <fmt/printf.h>
#include <string>
#include <string_view>

void listUIclear();
void LISTUI_open();
void LISTUI_set_qd_lwin_open(bool); // a report that finds it open is added to what stands there
bool LISTUI_ask_qd_lwin_open();
void LISTUI_write(std::string_view text);
std::string LISTUI_ask_text(); // everything since the last clear

// Names and values are always arguments, never the format.
template <class... A> void listUIprintf(std::string_view format, const A&... arguments) {
    LISTUI_write(fmt::sprintf(format, arguments...));
}
