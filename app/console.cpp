// Writes messages, status texts, progress and listings to the console.
#include "app/console.h"
#include "host/system/text.h"
#include <cctype>
#include <csignal>
#include <cstdio>
#include <fmt/format.h>
#include <unistd.h>

using namespace KYR::UI;

// The length comes from the view, so the text needs no closing zero byte and may even hold one.
static void write(std::FILE* to, std::string_view text) { std::fwrite(text.data(), 1, text.size(), to); }
static std::string shown(std::string_view text) { return STR_visible(text, "\n\t"); }

void tell(std::string_view line) { write(stderr, shown(line) + '\n'); }

// What a script does that has run for some seconds, and how far that is.
static std::string s_script, s_reassurance;
// The alarm handler sets this and OnProgress() reads it. A handler may interrupt the program at
// any point, and this is the type that the language lets it set there.
static volatile std::sig_atomic_t s_takes_long = 0;
static std::string at_work(const std::string& how_far) {
    // The codes that return to the start of the line and clear its rest are added after shown()
    // has treated the text, since they must reach the terminal as they are.
    return "\r" + shown(s_script + " is still at work" + how_far + "; Ctrl+C stops it") + "\033[K";
}
void reassure_of(const std::string& script) {
    // Without a terminal no alarm is set, so s_takes_long stays 0 and OnProgress() writes nothing
    // into a log either.
    if (!isatty(STDERR_FILENO)) return;
    s_script = script;
    // Made before the handler is installed, because a signal handler may call write() but must not
    // allocate or format. Once the alarm is set, this text has to stay unchanged.
    s_reassurance = at_work("") + "\n";
    std::signal(SIGALRM, [](int) {
        s_takes_long = 1;
        [[maybe_unused]] const ssize_t written = ::write(STDERR_FILENO, s_reassurance.data(), s_reassurance.size());
    });
    // Rings once, after three seconds. A script that ends sooner shows neither this line nor
    // progress.
    alarm(3);
}

std::string shell_word(std::string word) {
    constexpr std::string_view plain = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789_./:,+@%=-";
    if (word.find_first_not_of(plain) == word.npos) return word;
    // Inside single quotes a shell takes no escape, so each quote closes the text, adds an escaped
    // quote and opens it again: it's becomes 'it'\''s'. The step of 4 jumps over what was just put
    // in; a shorter one would find the new quotes and replace them again.
    for (std::size_t at = 0; (at = word.find('\'', at)) != word.npos; at += 4) word.replace(at, 1, "'\\''");
    return "'" + word + "'";
}
void print(std::string_view line) {
    // Asked at the first call and kept for the rest of the run.
    static const bool terminal = isatty(STDOUT_FILENO);
    write(stdout, (terminal ? shown(line) : std::string(line)) + '\n');
}

Answer Console::OnMessage(const MessageBox& box) {
    std::string text = box.title + ":";
    for (const std::string& line : box.lines) text += " " + line;
    // The same answer is shown below and returned, so what the user reads is what the caller acts
    // on.
    const Answer answer = m_yes ? Answer::First : Unattended(box);
    if (box.buttons.size() > 1) {
        std::string first = box.buttons[0];
        std::erase(first, '&'); // which only underlines a letter
        text += answer == Answer::First ? " [" + first + "]" : " [not answered; --yes answers \"" + first + "\"]";
    }
    // Questions, with two or more buttons, are told each time. Other messages are told once per
    // text, title included; insert() reports whether the text is new.
    if (box.buttons.size() > 1 || m_said.insert(text).second) tell(text);
    return answer;
}
void Console::OnStatus(std::string_view text) {
    if (!text.empty()) tell(text);
}
void Console::OnProgress(std::string_view text, int done, int total) {
    if (!s_takes_long) return;
    // Decides the order of words: "pairs" with 3 of 12 gives " (3 of 12 pairs)", while "Building"
    // gives " (Building: 3 of 12)". The cast is needed because islower() is undefined for negative
    // characters, as bytes beyond ASCII may be.
    const bool is_counted = !text.empty() && std::islower(static_cast<unsigned char>(text[0])); // "pairs", no sentence
    const std::string how_far = is_counted ? fmt::format(" ({} of {} {})", done, total, text)
                                           : fmt::format(" ({}: {} of {})", text, done, total);
    // A total of 0 or less wipes the line, so that the next output begins on a clean one.
    write(stderr, total > 0 ? at_work(how_far) : "\r\033[K");
}
void Console::OnListing(std::string_view text) { write(stdout, text); }
