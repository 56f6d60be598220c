// Answers go by their questions, each with the bodies that were looked at for it.
#include "host/ui/ahead.h"
#include "host/kernel/codec.h"
#include "host/kernel/measured.h"
#include "host/kernel/topology.h"
#include "host/om/changes.h"
#include "host/ui/all_cores.h"
#include <algorithm>
#include <unordered_map>

namespace KYR::Ahead {
namespace {
struct Seen {
    BV_ENTITY_t body;
    std::uint64_t edition;
};
struct Known {
    std::string question, answer;
    std::vector<Seen> seen;
    std::vector<std::string> logged;
    Error::Cause cause; // why there is no answer

    template <class K, class F> static void members(K& k, const F& f) {
        f(k.question, k.answer, k.seen, k.logged, k.cause.code, k.cause.text, k.cause.where, k.cause.for_log);
    }
};
std::unordered_map<std::string, Known> all_known;
struct Memory { // of this process
    bool is_copy;
    std::vector<Known> found{}; // what a copy is to tell
    std::vector<std::string> log{};
    tag_t last_tag = OM::last_tag(); // of the objects that there are outside, too
};
std::optional<Memory> memory;
void begin(bool in_copy) {
    memory.emplace(in_copy);
    Kernel::Reading::begin();
}
} // namespace

void Remember() {
    if (!IsInCopy()) begin(false);
}
void RememberInCopy() {
    if (IsInCopy()) return;
    begin(true);
    ERROR_set_observer([](std::string_view line) { memory->log.emplace_back(line); });
}
static std::optional<Copies> at_work;
void Try(std::size_t i, std::size_t count, std::string_view what, const std::function<void(std::size_t)>& command) {
    const auto work = [&](std::size_t k) {
        RememberInCopy();
        try {
            command(k);
        } catch (const std::exception&) {} // the command itself will tell, too
        std::string told;
        OM::pack(told, std::exchange(memory->found, {}));
        return told;
    };
    if (!at_work) {
        at_work.emplace(count, what, [](std::size_t, std::string_view told) {
            std::vector<Known> found;
            OM::unpack(told, found);
            for (Known& k : found) all_known.insert_or_assign(k.question, std::move(k));
        });
        for (std::size_t k = 0; k < i; ++k) at_work->Claim(k); // they are done
    }
    at_work->Read();
    if (at_work->IsAnswered(i)) return;
    if (at_work->IsOneMoreOfUse()) at_work->Start(work); // those at work don't keep ahead
    at_work->Await(i);
}
void Stop() { at_work.reset(); }
void Forget() {
    Stop();
    all_known.clear();
    if (!IsInCopy()) memory.reset();
}
bool IsInCopy() { return memory && memory->is_copy; }
bool IsOn() { return memory || !all_known.empty(); }
bool Remembers() { return memory.has_value(); }

const std::string* Find(const std::string& question) {
    const auto i = all_known.find(question);
    if (i == all_known.end()) return nullptr;
    const Known& known = i->second;
    if (!std::ranges::all_of(known.seen, [](const Seen& s) { return Kernel::Reading::is_same(s.body, s.edition); }))
        return nullptr;
    for (const std::string& line : known.logged) ERROR_log(line);
    if (known.cause.code) known.cause.raise();
    return &known.answer;
}

std::string WriteBody(BV_ENTITY_t body, const std::vector<tag_t>& own) {
    bool is_known = true;
    const std::string written = Kernel::body_codec().write(
        body, [&](tag_t t) { is_known &= t <= memory->last_tag || std::ranges::count(own, t) > 0; });
    if (!is_known) return {};
    std::string out;
    const bool is_solid = BV_BODY_ask_type(body) == BV_BODY_TYPE::solid;
    OM::pack(out, own), OM::pack(out, written);
    OM::pack(out, is_solid ? BV_BODY_ask_measured(body) : BV_measured{});
    return out;
}
BV_ENTITY_t ReadBody(std::string_view& in, const std::vector<tag_t>& own) {
    std::vector<tag_t> there;
    std::string written;
    BV_measured measured;
    OM::unpack(in, there), OM::unpack(in, written), OM::unpack(in, measured);
    Kernel::body_codec().start_part();
    const BV_ENTITY_t body = Kernel::body_codec().read(written, [&](tag_t t) {
        const auto i = std::ranges::find(there, t);
        return i == there.end() ? t : own.at(static_cast<std::size_t>(i - there.begin()));
    });
    BV_BODY_keep_measured(body, measured);
    return body;
}

Noting::Noting(const std::string& question) : m_question(question), m_logged(memory->log.size()) {}
void Noting::Keep(const std::string& answer, const Error::Cause& cause) {
    if (m_reading.is_known_here_alone() || (answer.empty() && !cause.code)) return;
    Known known{m_question, answer, {}, {}, cause};
    for (const auto& [body, edition] : m_reading.seen()) known.seen.push_back({body, edition});
    known.logged.assign(memory->log.begin() + static_cast<std::ptrdiff_t>(m_logged), memory->log.end());
    if (IsInCopy()) memory->found.push_back(known);
    all_known.insert_or_assign(m_question, std::move(known)); // it may be asked here again
}
} // namespace KYR::Ahead
