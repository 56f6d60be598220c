// Each copy takes the next question that none has taken.
#include "host/ui/all_cores.h"
#include "host/system/abort/abort.h"
#include "host/system/child.h"
#include "host/system/error.h"
#include "host/system/new_file.h"
#include "host/ui/messages.h"
#include <algorithm>
#include <atomic>
#include <chrono>
#include <poll.h>
#include <sched.h>
#include <sys/mman.h>

namespace {
bool is_copy = false; // which shares out nothing more

std::size_t count_cores() { // that this process may use
    if (is_copy) return 1;
    cpu_set_t own;
    CPU_ZERO(&own);
    return sched_getaffinity(0, sizeof own, &own) ? 1 : static_cast<std::size_t>(CPU_COUNT(&own));
}
class SharedCounter { // with all copies
  public:
    explicit SharedCounter(std::size_t first)
        : m_memory(mmap(nullptr, sizeof(Number), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0)) {
        if (m_memory == MAP_FAILED) throw std::bad_alloc();
        new (m_memory) Number(first);
    }
    SharedCounter(const SharedCounter&) = delete;
    ~SharedCounter() { munmap(m_memory, sizeof(Number)); }
    std::size_t next() { return (*static_cast<Number*>(m_memory))++; }

  private:
    using Number = std::atomic<std::size_t>;
    void* m_memory;
};

struct Copy {
    ChildProcess process;
    std::string told{};

    template <class Take> void hand_over(const Take& take) { // the answers that are here as a whole
        std::string_view in = told;
        for (std::uint64_t head[2]; in.size() >= sizeof head;) {
            std::memcpy(head, in.data(), sizeof head);
            if (in.size() - sizeof head < head[1]) break;
            take(head[0], std::string(in.substr(sizeof head, head[1])));
            in.remove_prefix(sizeof head + head[1]);
        }
        told.erase(0, told.size() - in.size());
    }
};
} // namespace

using Ask = std::function<std::string(std::size_t)>;

std::vector<std::optional<std::string>> AskCopies(std::size_t first, std::size_t last, std::string_view what,
                                                  const Ask& ask) {
    std::vector<std::optional<std::string>> answers(last);
    KYR::ProgressBar progress;
    std::size_t done = first;
    const auto take = [&](std::size_t i, std::string answer) {
        answers[i] = std::move(answer);
        progress.Update(what, static_cast<int>(++done), static_cast<int>(last));
    };
    SharedCounter questions(first);
    const auto answer_in_copy = [&](int pipe) {
        is_copy = true;
        KYR::UI::SetObserver(nullptr);
        for (std::size_t i; (i = questions.next()) < last;) try {
                const std::string answer = ask(i);
                const std::uint64_t head[2] = {i, answer.size()};
                if (!write_all(pipe, {reinterpret_cast<const char*>(head), sizeof head}) || !write_all(pipe, answer))
                    return;
            } catch (const std::exception&) {} // it is raised again where it is heard
    };
    std::vector<Copy> copies;
    std::vector<pollfd> pipes;
    if (const std::size_t cores = std::min(count_cores(), last - first); cores > 1) try {
            while (copies.size() < cores) {
                copies.push_back({ChildProcess(answer_in_copy)});
                pipes.push_back({copies.back().process.pipe(), POLLIN, 0});
            }
        } catch (const KYR::Error::Exception&) {} // there are as many processes as there may be
    constexpr int moment = 200;                   // milliseconds
    for (std::size_t open = pipes.size(); open > 0;) {
        poll(pipes.data(), pipes.size(), moment);
        ABORT_stop_if_asked();
        for (std::size_t k = 0; k < pipes.size(); ++k) {
            if (pipes[k].fd < 0 || !pipes[k].revents) continue;
            if (!copies[k].process.Read(copies[k].told)) pipes[k].fd = -1, --open;
            copies[k].hand_over(take);
        }
    }
    return answers;
}

// The last questions are tried here: those that take longest come first, and nobody is to wait for one alone.
std::vector<std::string> AskOnAllCores(std::size_t count, std::string_view what, const Ask& ask) {
    constexpr auto worth_copies = std::chrono::milliseconds(50);
    const auto start = std::chrono::steady_clock::now();
    std::vector<std::string> tried;
    try {
        while (tried.size() < count && std::chrono::steady_clock::now() - start < worth_copies)
            tried.push_back(ask(count - 1 - tried.size()));
    } catch (const std::exception&) {} // an earlier one may raise another error, as in a loop
    const std::size_t left = count - tried.size();
    std::vector<std::string> all;
    for (std::optional<std::string>& answer : AskCopies(0, left, what, ask)) {
        ABORT_stop_if_asked();
        all.push_back(answer ? std::move(*answer) : ask(all.size()));
    }
    all.insert(all.end(), std::make_move_iterator(tried.rbegin()), std::make_move_iterator(tried.rend()));
    return all;
}

std::vector<std::optional<std::string>> AskCopiesAlone(std::size_t count, std::string_view what, const Ask& ask) {
    constexpr std::chrono::seconds longest{60};
    std::vector<std::optional<std::string>> answers = AskCopies(0, count, what, ask);
    for (std::size_t i = 0; i < count; ++i) // on one core there were no copies yet
        if (!answers[i]) answers[i] = RunInChildProcess([&] { return ask(i); }, longest);
    return answers;
}
