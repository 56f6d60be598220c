// Writes messages, status texts, progress and listings to the console.
#include "app/console.h"
#include "host/system/text.h"
#include <cstdio>
#include <unistd.h>

using namespace KYR::UI;

static void write(std::FILE* to, std::string_view text) { std::fwrite(text.data(), 1, text.size(), to); }
static std::string shown(std::string_view text) { return STR_visible(text, "\n\t"); }

void tell(std::string_view line) { write(stderr, shown(line) + '\n'); }
void print(std::string_view line) {
    static const bool terminal = isatty(STDOUT_FILENO);
    write(stdout, (terminal ? shown(line) : std::string(line)) + '\n');
}

Answer Console::OnMessage(const MessageBox& box) {
    std::string text = box.title + ":";
    for (const std::string& line : box.lines) text += " " + line;
    const Answer answer = m_yes ? Answer::First : Unattended(box);
    if (box.buttons.size() > 1)
        text += answer == Answer::First ? " [" + box.buttons[0] + "]"
                                        : " [not answered; --yes answers \"" + box.buttons[0] + "\"]";
    if (box.buttons.size() > 1 || m_said.insert(text).second) tell(text);
    return answer;
}
void Console::OnStatus(std::string_view text) {
    if (!text.empty()) tell(text);
}
void Console::OnProgress(std::string_view text, int done, int total) {
    static const bool terminal = isatty(STDERR_FILENO);
    if (!terminal) return;
    if (total > 0)
        std::fprintf(stderr, "\r%s %d/%d\033[K", STR_visible(text).c_str(), done, total);
    else
        write(stderr, "\r\033[K");
}
void Console::OnListing(std::string_view text) { write(stdout, text); }
