// Memory, time and the ways out of a script.
#include "host/jam/interpreter.h"
#include "host/ui/ahead.h"
#include <atomic>
#include <cstdlib>
#include <ctime>
#include <link.h>
#include <new>
#include <optional>
#include <sys/syscall.h>
#include <ucontext.h>
#include <unistd.h>

namespace KYR::JAM {
// Keeps a script's heap within its memory and time, and gets out of it when it must end. run()
// sets the place to jump to, and the outermost run() also starts a clock whose signal calls
// tick(). When the time is up or a stop was asked for, tick() jumps at once if it interrupted the
// interpreter library; otherwise it leaves a mark that the next reallocate() acts on. m_end is set
// before such a jump, and from then on run() refuses the heap and the destructor frees it block by
// block.
static Interpreter* volatile running = nullptr; // the one whose code the thread of scripts runs
static std::atomic<bool> stop_asked = false;
static constexpr long ticks_per_second = 100;
static constexpr std::size_t part_of_one_value = 16; // of the memory: a text or list takes this part at most

// Sets a flag and no more: the next tick() or must_end() acts on it, and an outermost run() clears
// it.
void stop_scripts() noexcept { stop_asked = true; }

// ---- memory -------------------------------------------------------------------------------------------------------

struct alignas(16) Interpreter::Block {
    // This header stands in front of the memory that the heap gets. The alignment rounds its size
    // up to a multiple of 16, which keeps the memory behind it aligned too.
    Block *previous, *next;
    std::size_t size;
};

void* Interpreter::allocate(void* self, duk_size_t size) { return reallocate(self, nullptr, size); }
void* Interpreter::reallocate(void* self, void* memory, duk_size_t size) {
    if (size == 0) {
        release(self, memory);
        return nullptr;
    }
    auto& i = *static_cast<Interpreter*>(self);
    // No block is half linked here and malloc is not at work, so the jump that tick() put off can
    // be made.
    if (i.m_is_due && i.m_exit && !i.m_in_command) i.leave_late();
    Block* old = memory ? static_cast<Block*>(memory) - 1 : nullptr;
    // Growing counts just the difference. With 1600 bytes of memory and 1500 in use, a block may
    // grow from 40 to 100, since 1460 is not above 1500. The first test keeps size below the
    // memory, so the subtraction after it cannot wrap.
    const std::size_t former = old ? old->size : 0;
    // A text that doubles again and again would take many seconds until the whole memory is full.
    if (size > i.m_options.memory / part_of_one_value || i.m_used - former > i.m_options.memory - size)
        return nullptr; // a script error follows
    auto* b = static_cast<Block*>(std::realloc(static_cast<void*>(old), sizeof(Block) + size));
    if (!b) return nullptr;
    // A new block goes to the head of the list. A moved one brings its links along, but its
    // neighbours point to the old place until they are set below.
    if (!old) {
        b->previous = nullptr;
        b->next = i.m_blocks;
    }
    b->size = size;
    (b->previous ? b->previous->next : i.m_blocks) = b;
    if (b->next) b->next->previous = b;
    i.m_used += size - former;
    return b + 1;
}
void Interpreter::release(void* self, void* memory) {
    if (!memory) return;
    auto& i = *static_cast<Interpreter*>(self);
    Block* b = static_cast<Block*>(memory) - 1;
    (b->previous ? b->previous->next : i.m_blocks) = b->next;
    if (b->next) b->next->previous = b->previous;
    i.m_used -= b->size;
    std::free(b);
}

Interpreter::Interpreter(const ScriptOptions& o) : m_options(o) {
    // Creating the heap can already end in fatal(), which needs the m_exit that run() sets.
    run([this] { m_context = duk_create_heap(allocate, reallocate, release, this, fatal); });
    if (!m_context) throw std::bad_alloc();
}
Interpreter::~Interpreter() {
    Ahead::Forget();
    // After a jump the heap may be half changed, so it is not asked to clean up; the loop frees
    // its blocks from the list.
    if (m_end == End::none) duk_destroy_heap(m_context);
    while (m_blocks) release(this, m_blocks + 1);
}
Interpreter& Interpreter::of(duk_context* d) {
    duk_memory_functions f;
    duk_get_memory_functions(d, &f);
    return *static_cast<Interpreter*>(f.udata);
}

// ---- ways out -----------------------------------------------------------------------------------------------------

bool Interpreter::must_end() {
    if (m_end == End::none && stop_asked) m_end = End::stopped;
    return m_end != End::none;
}
void Interpreter::leave() { siglongjmp(*m_exit, 1); }
void Interpreter::leave_late() {
    m_end = stop_asked ? End::stopped : End::out_of_time;
    leave();
}
void Interpreter::fatal(void* self, const char*) {
    auto& i = *static_cast<Interpreter*>(self);
    i.m_end = End::fault;
    i.leave();
}

// The executable code of the interpreter library. Elsewhere, as inside of malloc, a jump would leave locks behind.
struct CodeRange {
    // Both stay 0 when no segment is found: the range is then empty, and tick() leaves the jump to
    // reallocate().
    std::uintptr_t begin = 0, end = 0;
    CodeRange() {
        dl_iterate_phdr(
            [](dl_phdr_info* library, std::size_t, void* data) {
                // The address of one library function shows which segment is meant. Loaded at
                // 0x10000, with p_vaddr 0x2000 and p_memsz 0x3000, it goes from 0x12000 up to, but
                // not including, 0x15000.
                const auto inside = reinterpret_cast<std::uintptr_t>(&duk_create_heap);
                for (int i = 0; i < library->dlpi_phnum; ++i) {
                    const auto& segment = library->dlpi_phdr[i];
                    const std::uintptr_t begin = library->dlpi_addr + segment.p_vaddr, end = begin + segment.p_memsz;
                    if (segment.p_type != PT_LOAD || inside < begin || inside >= end) continue;
                    static_cast<CodeRange*>(data)->begin = begin;
                    static_cast<CodeRange*>(data)->end = end;
                    return 1;
                }
                return 0;
            },
            this);
    }
};
static const CodeRange& interpreter_code() {
    static const CodeRange code;
    return code;
}
static std::uintptr_t interrupted_at(void* machine_context) {
    const auto& machine = static_cast<ucontext_t*>(machine_context)->uc_mcontext;
#if defined(__x86_64__)
    return static_cast<std::uintptr_t>(machine.gregs[REG_RIP]);
#elif defined(__aarch64__)
    return machine.pc;
#else
#error "Say here where the interrupted instruction is found"
#endif
}

void Interpreter::tick(int, siginfo_t*, void* machine_context) {
    Interpreter* i = running;
    if (!i || i->m_in_command || !i->m_exit) return;
    ++i->m_ticks;
    // m_ticks is not reset between runs, so the limit covers them together. With 2 seconds, tick
    // 200 is in time and tick 201 is late.
    const bool late = static_cast<double>(i->m_ticks) > i->m_options.seconds * ticks_per_second;
    if (!late && !stop_asked) return;
    const auto at = interrupted_at(machine_context);
    if (at >= interpreter_code().begin && at < interpreter_code().end) i->leave_late();
    i->m_is_due = 1; // a script that copies long texts is hardly ever found in that code
}

namespace {
// Ticks for the processor time of this thread alone, so that nothing is interrupted while it waits.
class Clock {
  public:
    explicit Clock(void (*tick)(int, siginfo_t*, void*)) {
        interpreter_code(); // found before the first signal
        struct sigaction a {};
        a.sa_sigaction = tick;
        a.sa_flags = SA_SIGINFO | SA_RESTART | SA_NODEFER; // the jump restores no signal mask
        sigaction(SIGVTALRM, &a, &m_former);
        sigevent e{};
        e.sigev_notify = SIGEV_THREAD_ID;
        e.sigev_signo = SIGVTALRM;
        e._sigev_un._tid = static_cast<pid_t>(syscall(SYS_gettid));
        m_works = timer_create(CLOCK_THREAD_CPUTIME_ID, &e, &m_timer) == 0;
        const timespec interval{0, 1'000'000'000 / ticks_per_second};
        const itimerspec every{interval, interval};
        if (m_works) timer_settime(m_timer, 0, &every, nullptr);
    }
    ~Clock() {
        // The timer goes first, so that it sends no new signal to the former handler.
        if (m_works) timer_delete(m_timer);
        sigaction(SIGVTALRM, &m_former, nullptr);
    }

  private:
    struct sigaction m_former {};
    timer_t m_timer{};
    bool m_works;
};
} // namespace

bool Interpreter::run(void (*f)(const void*), const void* data) {
    if (m_end != End::none) return false;
    struct Scope { // what changes while f runs
        Interpreter& self;
        Interpreter* const outer = running;
        sigjmp_buf* const exit = self.m_exit;
        const std::sig_atomic_t in_command = self.m_in_command;
        std::optional<Clock> clock{};
        ~Scope() {
            running = outer;
            self.m_exit = exit;
            self.m_in_command = in_command;
        }
    } scope{*this};
    if (!scope.outer) {
        stop_asked = false; // meant for an earlier script
        m_is_due = 0;
        scope.clock.emplace(tick);
    }
    // A jump lands in this frame while it is still on the stack. Scope was made before, so it puts
    // the outer state back after a jump as well.
    sigjmp_buf here;
    if (sigsetjmp(here, 0) == 0) {
        m_exit = &here;
        // A command may have called back into a script: time counts again while that runs.
        m_in_command = 0;
        running = this;
        f(data);
    }
    return m_end == End::none;
}
} // namespace KYR::JAM
