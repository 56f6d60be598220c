// Questions leave traces: scratch geometry, labels on faces, a matrix that is kept for next time.
#pragma once

// What is recorded while it lives is undone like everything else, but is no change of the part: the part does not count
// as modified, and a redo stays possible. That redo takes it back first.
class UNDO_looking_scope {
  public:
    UNDO_looking_scope();
    ~UNDO_looking_scope();
    UNDO_looking_scope(const UNDO_looking_scope&) = delete;

  private:
    bool m_was;
};
bool UNDO_is_looking();
