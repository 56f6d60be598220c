// Many questions that take long are shared out to copies of the process: the caches of the kernel are not for threads.
// Tells the user how far it is.
#pragma once
#include "host/om/value.h"
#include "host/system/child.h"
#include "host/ui/messages.h"
#include <algorithm>
#include <chrono>
#include <functional>
#include <list>
#include <optional>

class Copies { // of the process, at work beside it on a row of questions; they end with this
  public:
    using Ask = std::function<std::string(std::size_t)>;
    using Take = std::function<void(std::size_t, std::string answer)>;
    // The questions up to `count`; `take` hears the answers while this process waits or reads.
    Copies(std::size_t count, std::string_view what, Take take);
    Copies(const Copies&) = delete;
    ~Copies();
    // One more, which begins with the first that nobody has taken, and may use the processor for `longest`.
    void Start(const Ask&, std::optional<std::chrono::seconds> longest = {});
    bool IsOneMoreOfUse() const; // beside this process, with the questions that are left
    bool Claim(std::size_t i);   // for this process. False: a copy has taken it
    void Read() { read(0); }
    bool IsAnswered(std::size_t i) const { return m_isAnswered[i]; }
    // Until a copy has answered this one, or all have ended. Raises 210 when the user stops it.
    void Await(std::size_t i);
    void AwaitAll();

  private:
    struct Copy {
        ChildProcess process;
        std::string told{};
    };
    void read(int milliseconds);
    void hand_over(std::string& told);

    std::vector<bool> m_isAnswered;
    std::string m_what;
    Take m_take;
    void* m_taken; // a mark for each question, which the copies see, too
    std::list<Copy> m_copies;
    std::size_t m_started = 0, m_done = 0;
    KYR::ProgressBar m_progress;
};

// Questions that are answered in a moment need no copies; those that take longest are to come first. Whatever a copy
// could not answer, as it crashed or an error was raised, is asked here once more, in order. So the outcome is that of
// a plain loop. Raises 210 when the user stops it.
std::vector<std::string> AskOnAllCores(std::size_t count, std::string_view what, const Copies::Ask& ask);

template <class Ask> auto Packed(const Ask& ask) {
    return [&ask](std::size_t i) {
        std::string out;
        KYR::OM::pack(out, ask(i));
        return out;
    };
}
// The same for any record that OM::pack takes. A question may keep things in the part for later ones, or undo its
// steps, but what it makes is not there afterwards: an answer names only tags that were there before.
//
//     const auto pairs = AnswersOnAllCores<Found>(near.size(), "pairs", [&](std::size_t i) { return judge(near[i]); });
template <class Answer, class Ask>
std::vector<Answer> AnswersOnAllCores(std::size_t count, std::string_view what, const Ask& ask) {
    std::vector<Answer> answers;
    for (const std::string& packed : AskOnAllCores(count, what, Packed(ask))) {
        std::string_view in = packed;
        KYR::OM::unpack(in, answers.emplace_back());
    }
    return answers;
}

// About each item, those first that cost most: else all would wait for them in the end.
template <class Answer, class Items, class Ask, class Cost>
std::vector<Answer> AnswersOnAllCores(const Items& items, std::string_view what, const Ask& ask, const Cost& cost) {
    std::vector<std::pair<std::size_t, std::size_t>> order; // costs, and places
    for (const auto& item : items) order.emplace_back(cost(item), order.size());
    std::ranges::stable_sort(order, std::greater{}, [](const auto& o) { return o.first; });
    std::vector<Answer> answers(order.size()),
        told =
            AnswersOnAllCores<Answer>(order.size(), what, [&](std::size_t i) { return ask(items[order[i].second]); });
    for (std::size_t i = 0; i < told.size(); ++i) answers[order[i].second] = std::move(told[i]);
    return answers;
}

// In copies alone, for questions over which the kernel may break down: such a one keeps the empty answer.
std::vector<std::optional<std::string>> AskCopiesAlone(std::size_t count, std::string_view what,
                                                       const Copies::Ask& ask);
template <class Answer, class Ask>
std::vector<Answer> AnswersOfCopies(std::size_t count, std::string_view what, const Ask& ask) {
    std::vector<Answer> answers;
    for (const std::optional<std::string>& packed : AskCopiesAlone(count, what, Packed(ask))) {
        answers.emplace_back();
        std::string_view in = packed ? *packed : std::string_view();
        if (packed) KYR::OM::unpack(in, answers.back());
    }
    return answers;
}
