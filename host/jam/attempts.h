// Inside of host/jam only: which lines of a journal were only tried. A script that looks for what fits makes something,
// asks it, and goes back to its undo mark. On a similar part such an attempt may fail, and nothing depends on it.
#pragma once
#include <string_view>
#include <vector>

namespace KYR::JAM {
class Attempts {
  public:
    Attempts() = default;
    explicit Attempts(std::string_view journal);

    bool hold(int line) const; // the first line is 1

  private:
    struct Lines {
        int first, last;
    };
    std::vector<Lines> m_taken_back;
};
} // namespace KYR::JAM
