// A row of commands, each of which takes long, is tried ahead: copies of the process do them at the same time. Of what
// they work out the commands take those answers that still hold, so the outcome is that of a plain row.
#pragma once
#include "host/kernel/reading.h"
#include "host/om/value.h"

namespace KYR::Ahead {
// Before each command of a row is done: copies of the process do it and those behind it, up to `count`. Waits for what
// they tell of this one. Nothing of what they change comes back.
void Try(std::size_t i, std::size_t count, std::string_view what, const std::function<void(std::size_t)>& command);
void Stop();           // the copies
void Remember();       // from now on, what is worked out: a row may ask the same again
void RememberInCopy(); // the same, for the others to hear
void Forget();         // all of it: at the end of a script
bool IsInCopy();       // of which no handler of the site is to hear
bool IsOn();           // while there may be answers: else nobody needs to word a question
bool Remembers();

const std::string* Find(const std::string& question); // null: it is not known, or holds no more. Raises what was raised
class Noting {                                        // how an answer is found
  public:
    explicit Noting(const std::string& question);
    void Keep(const std::string& answer, const Error::Cause& = {});

  private:
    const std::string& m_question;
    Kernel::Reading m_reading;
    std::size_t m_logged;
};

// A body as an answer. Its attributes name objects: those of the command itself, such as the feature that it makes,
// have other tags in a copy, and go by their places in `own`. Empty where it names one that only the copy knows.
std::string WriteBody(BV_ENTITY_t, const std::vector<tag_t>& own);
template <class... More>
std::string WriteBody(BV_ENTITY_t body, const std::vector<tag_t>& own, const More&... behind) { // what is behind it
    std::string out = WriteBody(body, own);
    if (!out.empty()) (OM::pack(out, behind), ...);
    return out;
}
BV_ENTITY_t ReadBody(std::string_view& in, const std::vector<tag_t>& own);

// The answer depends on what the question tells, and on bodies of the kernel, which may change. An empty question has
// no answer ahead. What `write` makes of the answer in a copy, `read` gives back here.
template <class Ask, class Write, class Read>
std::invoke_result_t<Ask> Answer(const std::string& question, const Ask& ask, const Write& write, const Read& read) {
    if (question.empty()) return ask();
    if (const std::string* known = Find(question)) return read(std::string_view(*known));
    if (!Remembers()) return ask();
    Noting noting(question);
    try {
        auto answer = ask();
        noting.Keep(write(answer));
        return answer;
    } catch (const Error::Exception&) {
        noting.Keep({}, Error::InFlight());
        throw;
    }
}
template <class Ask> std::invoke_result_t<Ask> Answer(const std::string& question, const Ask& ask) {
    using Plain = std::invoke_result_t<Ask>;
    return Answer(
        question, ask,
        [](const Plain& answer) {
            std::string out;
            OM::pack(out, answer);
            return out;
        },
        [](std::string_view in) {
            Plain answer{};
            OM::unpack(in, answer);
            return answer;
        });
}
// Only a refusal is taken over: what a copy was able to do is done here again, with the answers to its own questions.
template <class Ask> std::invoke_result_t<Ask> UnlessRefused(const std::string& question, const Ask& ask) {
    using Plain = std::invoke_result_t<Ask>;
    return Answer(
        question, ask, [](const Plain&) { return std::string(); }, [](std::string_view) { return Plain{}; });
}
} // namespace KYR::Ahead
