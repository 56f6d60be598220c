// While a site's handlers run inside a command, the journal records their calls too, so that it does the same without
// them.
#pragma once
#include "host/system/tag.h"
#include <cstdint>
#include <optional>

namespace KYR::JAM {
class CallbackStateManager {
  public:
    explicit CallbackStateManager(tag_t exit_object); // calls on that are left out: no replay has it
    ~CallbackStateManager();
    CallbackStateManager(const CallbackStateManager&) = delete;

  private:
    int m_recordedDepth, m_exceptions;
    tag_t m_exitObject;
    std::optional<std::uint64_t> m_markBefore;
};

// A handler runs inside of a command, which goes on afterwards with its parts and its undo marks: 670156 when a handler
// would close a part, redo, or take back what was done before it.
void check_outside_handlers(const char* action);
void check_since_handler(std::uint64_t undo_mark);
} // namespace KYR::JAM
