// Message boxes, the status line and progress: what a command tells its user while it runs.
#pragma once
#include "host/ui/observer.h"

void mtInformationDialog(std::string title, std::vector<std::string> lines);
void mtErrorDialog(std::string title, std::vector<std::string> lines);
KYR::UI::Answer mtWarningDialog(std::string title, std::vector<std::string> lines, std::vector<std::string> buttons);
void mtStatusAreaImmediate(std::string_view);
void mtClearStatusArea();

namespace KYR {
class ProgressBar {
  public:
    ProgressBar() = default;
    ~ProgressBar(); // removes the bar, also when an exception passes
    ProgressBar(const ProgressBar&) = delete;
    void Update(std::string_view text, int done, int total);

  private:
    bool m_shown = false;
};
} // namespace KYR
