// Inside of host/jam only: one JavaScript heap, and the means to end a script that doesn't end by itself.
//
// The interpreter library unwinds with longjmp and knows no time limit. So no C++ object may live in a frame that
// script code runs above, and an endless script is left by a jump out of a timer signal; its heap is never entered
// again.
#pragma once
#include "host/jam/attempts.h"
#include "host/jam/class.h"
#include "host/jam/script.h"
#include <csetjmp>
#include <csignal>
#include <duktape.h>
#include <map>
#include <set>

namespace KYR::JAM {
class Interpreter : public std::enable_shared_from_this<Interpreter> {
  public:
    enum class End { none, stopped, out_of_time, fault };

    explicit Interpreter(const ScriptOptions&);
    ~Interpreter();
    Interpreter(const Interpreter&) = delete;
    static Interpreter& of(duk_context*);

    duk_context* context() const { return m_context; }
    const ScriptOptions& options() const { return m_options; }

    // Runs f, which may run script code and must own nothing. False when the script was ended meanwhile, or before.
    template <class F> bool run(const F& f) {
        return run([](const void* data) { (*static_cast<const F*>(data))(); }, &f);
    }
    End ended() const { return m_end; }
    void end(End how) { m_end = how; }
    bool must_end();           // after a command: it may have ended the script, or somebody asked for it meanwhile
    [[noreturn]] void leave(); // out of the running script; no C++ object may live between here and run()

    // While a command runs for the script, no time is counted and nothing jumps.
    class Command {
      public:
        explicit Command(Interpreter& i) : m_interpreter(i), m_outer(i.m_in_command) { i.m_in_command = 1; }
        ~Command() { m_interpreter.m_in_command = m_outer; }
        Command(const Command&) = delete;

      private:
        Interpreter& m_interpreter;
        std::sig_atomic_t m_outer;
    };

    // The members that the heap's functions stand for, by their numbers; good until another class is withdrawn.
    std::vector<const Member*> members;
    unsigned classes_withdrawn = 0;
    std::string_view source;                   // of the script that runs
    int rows = 0;                              // of commands, one within the other
    bool replays = false;                      // it is a journal, whose questions may have no answer here
    Attempts attempts{};                       // of that journal
    std::map<tag_t, std::string> incomplete{}; // builders that were to get what is missing here, and what that is
    std::set<std::string, std::less<>> met{};  // the classes of the objects that the script has got

  private:
    bool run(void (*f)(const void*), const void* data);
    static void tick(int, siginfo_t*, void* machine_context);
    [[noreturn]] void leave_late();

    struct Block;
    static void* allocate(void*, duk_size_t);
    static void* reallocate(void*, void*, duk_size_t);
    static void release(void*, void*);
    [[noreturn]] static void fatal(void*, const char*);

    ScriptOptions m_options;
    duk_context* m_context = nullptr;
    Block* m_blocks = nullptr; // all memory of the heap: it must go also when the heap can't be asked any more
    std::size_t m_used = 0;
    sigjmp_buf* m_exit = nullptr;
    volatile std::sig_atomic_t m_in_command = 0;
    volatile End m_end = End::none;
    volatile std::sig_atomic_t m_is_due = 0; // its time was up where no tick may leave; its next use of memory does
    long m_ticks = 0;
};
} // namespace KYR::JAM
