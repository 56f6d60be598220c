// Ctrl+C. The program ends by its signal, however late that is: only then does a shell end its loops, too.
#pragma once
#include <csignal>

inline volatile std::sig_atomic_t interrupted = 0;

inline void end_by_interrupt() {
    std::signal(SIGINT, SIG_DFL);
    std::raise(SIGINT);
}
inline void end_later(int) { interrupted = 1; } // a handler: what is saved is saved whole
