// Questions leave traces: scratch geometry, labels on faces, a matrix that is kept for next time.
#pragma once
#include <cstdint>

// What is recorded while it lives is undone like everything else, but is no change of the part: the part does not count
// as modified, and a redo stays possible. That redo takes it back first.
class UNDO_looking_scope {
  public:
    explicit UNDO_looking_scope(bool looks = true); // false: stays as it is
    ~UNDO_looking_scope();
    UNDO_looking_scope(const UNDO_looking_scope&) = delete;

  private:
    bool m_was;
};
bool UNDO_is_looking();
bool UNDO_is_since_undo(std::uint64_t recorded); // a redo, while there is one, takes that back first
void UNDO_give_up_redo();
namespace KYR::OM {
// True when the builder came after the last undo, and nothing was changed since: all that it takes back when it goes is
// its own trace.
bool has_only_looked(std::uint32_t builder);
} // namespace KYR::OM
