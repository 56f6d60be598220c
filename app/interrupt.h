// Ctrl+C. The program ends by its signal, however late that is: only then does a shell end its loops, too.
#pragma once
#include "host/jam/script.h"
#include "host/system/abort/abort.h"
#include <csignal>

inline volatile std::sig_atomic_t interrupted = 0;

inline void end_by_interrupt() {
    std::signal(SIGINT, SIG_DFL);
    std::raise(SIGINT);
}
// These two are handlers. The first Ctrl+C ends the script between two commands, the second one the program.
inline void end_soon(int) {
    if (interrupted) end_by_interrupt();
    interrupted = 1;
    ABORT_request();
    KYR::JAM::stop_scripts();
}
inline void end_later(int) { interrupted = 1; } // what is saved is saved whole
