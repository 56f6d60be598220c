// Jumps back from the signal of a machine fault to where the call began.
#include "host/jam/fault.h"
#include "host/part/in_part.h"
#include <csetjmp>
#include <csignal>
#include <memory>

namespace KYR::JAM {
static thread_local sigjmp_buf* way_back = nullptr;
static constexpr int signals[] = {SIGSEGV, SIGBUS, SIGFPE, SIGILL};
static struct sigaction former[std::size(signals)];

static void on_fault(int signal) {
    if (way_back) siglongjmp(*way_back, 1);
    for (std::size_t i = 0; i < std::size(signals); ++i) // not ours: it happens again under whoever was there before
        if (signals[i] == signal) sigaction(signal, &former[i], nullptr);
}

static void install() {
    struct sigaction a {};
    a.sa_handler = on_fault;
    a.sa_flags = SA_NODEFER | SA_ONSTACK; // the jump restores no signal mask
    for (std::size_t i = 0; i < std::size(signals); ++i) sigaction(signals[i], &a, &former[i]);
}

// After a stack overflow the handler needs another stack to run on.
struct SignalStack {
    std::unique_ptr<char[]> memory;
    SignalStack() {
        stack_t now{};
        if (sigaltstack(nullptr, &now) != 0 || !(now.ss_flags & SS_DISABLE)) return;
        constexpr std::size_t size = 64 * 1024;
        memory = std::make_unique<char[]>(size);
        const stack_t mine{memory.get(), 0, size};
        sigaltstack(&mine, nullptr);
    }
    ~SignalStack() {
        const stack_t none{nullptr, SS_DISABLE, 0};
        if (memory) sigaltstack(&none, nullptr);
    }
};

bool survives_faults(void (*f)(void*), void* data) {
    [[maybe_unused]] static const bool once = (install(), true);
    static thread_local const SignalStack stack;
    sigjmp_buf here;
    sigjmp_buf* const outer = way_back;
    const struct Restore {
        sigjmp_buf* outer;
        ~Restore() { way_back = outer; } // also when f throws
    } restore{outer};
    const WorkState before = CONTEXT_ask_state();
    if (sigsetjmp(here, 0)) {
        CONTEXT_restore_state(before);
        return false;
    }
    way_back = &here;
    f(data);
    return true;
}
} // namespace KYR::JAM
