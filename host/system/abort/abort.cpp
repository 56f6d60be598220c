// Keeps the request and the lock.
#include "host/system/abort/abort.h"
#include "host/system/abort/faults.h"
#include "host/system/error.h"
#include <csignal>

static volatile std::sig_atomic_t s_requested = 0;
static int s_lock = 0;

void ABORT_request() noexcept { s_requested = 1; }
bool ABORT_is_requested() { return s_requested != 0 && s_lock == 0; }
void ABORT_clear() { s_requested = 0; }
void ABORT_stop_if_asked() {
    if (!ABORT_is_requested()) return;
    ABORT_clear();
    ERROR_raise(Fault::user_abort);
}
int ABORT_ask_lock() { return s_lock; }
void ABORT_set_lock(int lock) { s_lock = lock; }
