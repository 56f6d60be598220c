// Many questions that take long are shared out to copies of the process, one for each core: the caches of the kernel
// are not for threads. Tells the user how far it is.
#pragma once
#include "host/om/value.h"
#include <functional>
#include <optional>

// Questions that are answered in a moment need no copies; those that take longest are to come first. Whatever a copy
// could not answer, as it crashed or an error was raised, is asked here once more, in order. So the outcome is that of
// a plain loop. Raises 210 when the user stops it.
std::vector<std::string> AskOnAllCores(std::size_t count, std::string_view what,
                                       const std::function<std::string(std::size_t)>& ask);

// The questions from `first` up to `last`, as far as copies answer them.
std::vector<std::optional<std::string>> AskCopies(std::size_t first, std::size_t last, std::string_view what,
                                                  const std::function<std::string(std::size_t)>& ask);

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

// In copies alone, for questions over which the kernel may break down: such a one keeps the empty answer.
std::vector<std::optional<std::string>> AskCopiesAlone(std::size_t count, std::string_view what,
                                                       const std::function<std::string(std::size_t)>& ask);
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
