// Each copy takes the next question that none has taken.
#include "host/ui/all_cores.h"
#include "host/system/abort/abort.h"
#include "host/system/abort/faults.h"
#include "host/system/cause.h"
#include "host/system/error.h"
#include "host/system/new_file.h"
#include <algorithm>
#include <atomic>
#include <cstring>
#include <poll.h>
#include <sched.h>
#include <sys/mman.h>

static bool is_copy = false; // which shares out nothing more

static std::size_t count_cores() { // that this process may use
    if (is_copy) return 1;
    cpu_set_t own;
    CPU_ZERO(&own);
    return sched_getaffinity(0, sizeof own, &own) ? 1 : static_cast<std::size_t>(CPU_COUNT(&own));
}

Copies::Copies(std::size_t count, std::string_view what, Take take)
    : m_isAnswered(count), m_what(what), m_take(std::move(take)),
      m_taken(mmap(nullptr, count + 1, PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0)) {
    if (m_taken == MAP_FAILED) throw std::bad_alloc();
}
Copies::~Copies() { munmap(m_taken, m_isAnswered.size() + 1); }

bool Copies::Claim(std::size_t i) {
    const bool is_free = !static_cast<std::atomic<bool>*>(m_taken)[i].exchange(true);
    m_done += is_free;
    return is_free;
}

// Each gets ready anew what it looks at: beside a process that works, too, more than these save hardly any time.
bool Copies::IsOneMoreOfUse() const {
    const auto* taken = static_cast<const std::atomic<bool>*>(m_taken);
    return m_started < count_cores() / 2 &&
           std::any_of(taken, taken + m_isAnswered.size(), [](const std::atomic<bool>& is_taken) { return !is_taken; });
}
void Copies::Start(const Ask& ask, std::optional<std::chrono::seconds> longest) {
    ++m_started;
    const auto answer_in_copy = [&](int pipe) {
        is_copy = true;
        KYR::UI::SetObserver(nullptr);
        for (std::size_t i = 0; i < m_isAnswered.size(); ++i) try {
                if (!Claim(i)) continue;
                const std::string answer = ask(i);
                const std::uint64_t head[2] = {i, answer.size()};
                if (!write_all(pipe, {reinterpret_cast<const char*>(head), sizeof head}) || !write_all(pipe, answer))
                    return;
            } catch (const std::exception&) {} // it is raised again where it is heard
    };
    try {
        m_copies.push_back({ChildProcess(answer_in_copy, longest)});
    } catch (const KYR::Error::Exception&) {} // there are as many processes as there may be
}

void Copies::hand_over(std::string& told) { // the answers that are here as a whole
    std::string_view in = told;
    for (std::uint64_t head[2]; in.size() >= sizeof head;) {
        std::memcpy(head, in.data(), sizeof head);
        if (in.size() - sizeof head < head[1]) break;
        m_isAnswered[head[0]] = true;
        m_take(head[0], std::string(in.substr(sizeof head, head[1])));
        m_progress.Update(m_what, static_cast<int>(++m_done), static_cast<int>(m_isAnswered.size()));
        in.remove_prefix(sizeof head + head[1]);
    }
    told.erase(0, told.size() - in.size());
}
void Copies::read(int milliseconds) {
    std::vector<pollfd> pipes;
    for (const Copy& c : m_copies) pipes.push_back({c.process.pipe(), POLLIN, 0});
    poll(pipes.data(), pipes.size(), milliseconds);
    ABORT_stop_if_asked();
    auto copy = m_copies.begin();
    for (const pollfd& p : pipes) {
        const bool goes_on = !p.revents || copy->process.Read(copy->told);
        hand_over(copy->told);
        copy = goes_on ? std::next(copy) : m_copies.erase(copy);
    }
}
static constexpr int moment = 200; // milliseconds
void Copies::Await(std::size_t i) {
    while (!m_isAnswered[i] && !m_copies.empty()) read(moment);
}
void Copies::AwaitAll() {
    while (!m_copies.empty()) read(moment);
}

// The copies begin with what takes longest, for which nobody is to wait alone in the end. The others are asked here.
std::vector<std::string> AskOnAllCores(std::size_t count, std::string_view what, const Copies::Ask& ask) {
    constexpr std::chrono::milliseconds worth_copies{100};
    const auto start = std::chrono::steady_clock::now();
    std::vector<std::optional<std::string>> answers(count);
    Copies copies(count, what, [&](std::size_t i, std::string answer) { answers[i] = std::move(answer); });
    for (std::size_t i = count; i-- > 0 && copies.Claim(i);) {
        try {
            answers[i] = ask(i);
        } catch (const std::exception&) { // an earlier one may raise another error, as in a loop
            if (KYR::Error::InFlight().code == Fault::user_abort) throw;
        }
        if (std::chrono::steady_clock::now() - start > worth_copies)
            while (copies.IsOneMoreOfUse()) copies.Start(ask);
        copies.Read();
    }
    copies.AwaitAll();
    std::vector<std::string> all;
    for (std::optional<std::string>& answer : answers) {
        ABORT_stop_if_asked();
        all.push_back(answer ? std::move(*answer) : ask(all.size()));
    }
    return all;
}

std::vector<std::optional<std::string>> AskCopiesAlone(std::size_t count, std::string_view what,
                                                       const Copies::Ask& ask) {
    constexpr std::chrono::seconds longest{60};
    std::vector<std::optional<std::string>> answers(count);
    Copies copies(count, what, [&](std::size_t i, std::string answer) { answers[i] = std::move(answer); });
    if (count == 0) return answers;
    do copies.Start(ask, longest);
    while (copies.IsOneMoreOfUse());
    copies.AwaitAll();
    for (std::size_t i = 0; i < count; ++i) // where one broke down, others were left
        if (!answers[i]) answers[i] = RunInChildProcess([&] { return ask(i); }, longest);
    return answers;
}
