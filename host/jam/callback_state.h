// While a site's handlers run inside a command, the journal records their calls too, so that it does the same without
// them.
#pragma once
#include "host/system/tag.h"

namespace KYR::JAM {
class CallbackStateManager {
  public:
    explicit CallbackStateManager(tag_t exit_object); // calls on that are left out: no replay has it
    ~CallbackStateManager();
    CallbackStateManager(const CallbackStateManager&) = delete;

  private:
    int m_recordedDepth, m_exceptions;
    tag_t m_exitObject;
};
} // namespace KYR::JAM
