// Hands messages, status texts and progress to the observer.
#include "host/ui/messages.h"
#include <utility>

using namespace KYR::UI;

// Passes boxes, status texts and progress to the observer, which is asked for anew at each call.
// Where there is none, status and progress are dropped, but a box still gets its answer from
// Unattended: First with one button or none, None with two or more.
static Answer show(MessageBox box) {
    Observer* o = AskObserver();
    return o ? o->OnMessage(box) : Unattended(box);
}

void mtInformationDialog(std::string title, std::vector<std::string> lines) {
    show({BoxKind::Information, std::move(title), std::move(lines), {}});
}
void mtErrorDialog(std::string title, std::vector<std::string> lines) {
    show({BoxKind::Error, std::move(title), std::move(lines), {}});
}
Answer mtWarningDialog(std::string title, std::vector<std::string> lines, std::vector<std::string> buttons) {
    return show({BoxKind::Warning, std::move(title), std::move(lines), std::move(buttons)});
}

void mtStatusAreaImmediate(std::string_view text) {
    if (Observer* o = AskObserver()) o->OnStatus(text);
}
void mtClearStatusArea() { mtStatusAreaImmediate({}); }

void KYR::ProgressBar::Update(std::string_view text, int done, int total) {
    m_shown = true;
    if (Observer* o = AskObserver()) o->OnProgress(text, done, total);
}
KYR::ProgressBar::~ProgressBar() {
    // Only a bar that was updated is removed, so a command that ends before its first step sends
    // no progress at all.
    if (Observer* o = AskObserver(); o && m_shown) o->OnProgress({}, 0, 0);
}
