// Forks, and reads the answer of the child from a pipe: a code, and then the result or the text of the error.
#include "host/system/child.h"
#include "host/system/error.h"
#include "host/system/new_file.h"
#include <cerrno>
#include <csignal>
#include <cstring>
#include <fcntl.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {
struct Head {
    long code;
    std::size_t size;
};

std::string receive(int pipe) {
    std::string data;
    char block[65536];
    for (ssize_t n; (n = read(pipe, block, sizeof block)) != 0 && (n > 0 || errno == EINTR);)
        if (n > 0) data.append(block, static_cast<std::size_t>(n));
    return data;
}

// The child dies in silence, and never goes back into the program that it is a copy of.
[[noreturn]] void be_child(const int (&ends)[2], const std::function<std::string()>& work, rlim_t seconds) noexcept {
    close(ends[0]); // else it would wait for itself to read, should the program have been killed by now
    const int pipe = ends[1];
    for (const int s : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT}) std::signal(s, [](int) { _exit(1); });
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    const rlimit time{seconds, seconds}, no_core{0, 0};
    setrlimit(RLIMIT_CPU, &time);
    setrlimit(RLIMIT_CORE, &no_core);
    const int nowhere = open("/dev/null", O_WRONLY);
    for (const int stream : {STDOUT_FILENO, STDERR_FILENO}) dup2(nowhere, stream);
    Head head{};
    std::string answer;
    try {
        answer = work();
    } catch (const KYR::Error::Exception& e) {
        head.code = e.askCode();
        answer = e.what();
    }
    head.size = answer.size();
    if (write_all(pipe, {reinterpret_cast<const char*>(&head), sizeof head})) write_all(pipe, answer);
    _exit(0);
}
} // namespace

std::optional<std::string> RunInChildProcess(const std::function<std::string()>& work, std::chrono::seconds most) {
    int ends[2] = {-1, -1};
    const pid_t child = pipe2(ends, O_CLOEXEC) == 0 ? fork() : -1;
    if (child == 0) be_child(ends, work, static_cast<rlim_t>(most.count()));
    const int cause = errno;
    close(ends[1]);
    std::string answer = child > 0 ? receive(ends[0]) : "";
    close(ends[0]);
    if (child < 0)
        ERROR_raise(Fault::foreign_exception, std::string("No process can be started: ") + std::strerror(cause));
    while (waitpid(child, nullptr, 0) < 0 && errno == EINTR) {}

    Head head{};
    if (answer.size() < sizeof head) return {};
    std::memcpy(&head, answer.data(), sizeof head);
    if (answer.erase(0, sizeof head).size() != head.size) return {};
    if (head.code) ERROR_raise(static_cast<int>(head.code), answer);
    return answer;
}
