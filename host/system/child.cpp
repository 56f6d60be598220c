// Forks, and reads the answer of the child from a pipe.
#include "host/system/child.h"
#include "host/system/abort/abort.h"
#include "host/system/error.h"
#include "host/system/new_file.h"
#include <cerrno>
#include <csignal>
#include <cstring>
#include <fcntl.h>
#include <poll.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>
#include <utility>

// Forks a copy of the process for one piece of work and hands back the bytes that it wrote into a
// pipe. ChildProcess owns the process and the reading end. RunInChildProcess puts a protocol on
// top, a head with code and size and then the text, by which the parent tells a whole answer from
// a broken one. The flag becomes true in the child alone, where EndIfChild acts on it.
static bool is_child = false;
void EndIfChild() {
    if (is_child) _exit(0);
}

// It never goes back into the program that it is a copy of. Ctrl+C is left to that one, which ends its children.
[[noreturn]] static void be_child(const int (&ends)[2], const std::function<void(int)>& work,
                                  std::optional<std::chrono::seconds> most) noexcept {
    is_child = true;
    close(ends[0]); // else it would wait for itself to read, should the program have been killed by now
    // Handlers that the program has set are inherited by a fork; these replace them, so that a
    // crash ends the copy at once.
    for (const int s : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT}) std::signal(s, [](int) { _exit(1); });
    std::signal(SIGINT, SIG_IGN);
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    const rlim_t seconds = most ? static_cast<rlim_t>(most->count()) : RLIM_INFINITY;
    const rlimit time{seconds, seconds}, no_core{0, 0};
    if (most) setrlimit(RLIMIT_CPU, &time);
    setrlimit(RLIMIT_CORE, &no_core);
    if (const int first_to_go = open("/proc/self/oom_score_adj", O_WRONLY); first_to_go >= 0) // when memory runs out
        write_all(first_to_go, "1000"), close(first_to_go);
    const int nowhere = open("/dev/null", O_WRONLY);
    for (const int stream : {STDOUT_FILENO, STDERR_FILENO}) dup2(nowhere, stream);
    work(ends[1]);
    // Unlike exit, this runs no destructors of static objects and flushes no stdio buffers, which
    // are copies of the parent's.
    _exit(0);
}

ChildProcess::ChildProcess(const std::function<void(int)>& work, std::optional<std::chrono::seconds> most) {
    int ends[2] = {-1, -1};
    m_process = pipe2(ends, O_CLOEXEC) == 0 ? fork() : -1;
    if (m_process == 0) be_child(ends, work, most);
    const int cause = errno;
    // As long as the parent held a writing end itself, Read would never see the end of the answer.
    close(ends[1]);
    m_pipe = ends[0];
    if (m_process > 0) return;
    close(m_pipe);
    ERROR_raise(Fault::foreign_exception, std::string("No process can be started: ") + std::strerror(cause));
}
// With -1 for its process the source's destructor returns early and leaves the shared pipe open.
ChildProcess::ChildProcess(ChildProcess&& other) noexcept
    : m_process(std::exchange(other.m_process, -1)), m_pipe(other.m_pipe) {}
ChildProcess::~ChildProcess() {
    if (m_process < 0) return;
    kill(m_process, SIGKILL);
    close(m_pipe);
    while (waitpid(m_process, nullptr, 0) < 0 && errno == EINTR) {}
}
bool ChildProcess::Read(std::string& told) {
    char block[65536];
    ssize_t n;
    while ((n = read(m_pipe, block, sizeof block)) < 0 && errno == EINTR) {}
    if (n > 0) told.append(block, static_cast<std::size_t>(n));
    return n > 0;
}

std::optional<std::string> RunInChildProcess(const std::function<std::string()>& work, std::chrono::seconds most) {
    struct Head {
        long code;
        std::size_t size;
    };
    ChildProcess child(
        [&](int pipe) {
            Head head{};
            std::string answer;
            // Other exceptions meet the noexcept of be_child, which aborts: no head arrives and
            // the answer is empty.
            try {
                answer = work();
            } catch (const KYR::Error::Exception& e) {
                head.code = e.askCode();
                answer = e.what();
            }
            head.size = answer.size();
            if (write_all(pipe, {reinterpret_cast<const char*>(&head), sizeof head})) write_all(pipe, answer);
        },
        most);
    std::string answer;
    constexpr int moment = 200; // milliseconds
    // A timeout or an interrupted poll skips Read and goes to the body, so a request to stop is
    // noticed within about 200 ms. If that raises, the destructor of `child` ends the process.
    for (pollfd pipe{child.pipe(), POLLIN, 0}; poll(&pipe, 1, moment) <= 0 || child.Read(answer);)
        ABORT_stop_if_asked();

    Head head{};
    if (answer.size() < sizeof head) return {};
    std::memcpy(&head, answer.data(), sizeof head);
    // A head that promises 100 bytes with only 60 behind it comes from a child that died while
    // writing.
    if (answer.erase(0, sizeof head).size() != head.size) return {};
    if (head.code) ERROR_raise(static_cast<int>(head.code), answer);
    return answer;
}
