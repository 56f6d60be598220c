// Follows the undo marks of a journal from line to line.
#include "host/jam/attempts.h"
#include <algorithm>

namespace KYR::JAM {
// As a journal writes them: QVOpen.Session.SetUndoMark(true, "name");
static std::string_view mark_in(std::string_view line, std::string_view call) {
    constexpr std::string_view session = "QVOpen.Session.";
    if (!line.starts_with(session) || !line.substr(session.size()).starts_with(call)) return {};
    return line.substr(std::min(line.find('"'), line.size()));
}

Attempts::Attempts(std::string_view journal) {
    struct Mark {
        std::string_view name;
        int line; // of the mark, or of the last return to it
    };
    std::vector<Mark> marks;
    for (int line = 1; !journal.empty(); ++line) {
        const auto end = std::min(journal.find('\n'), journal.size() - 1);
        const std::string_view text = journal.substr(0, end);
        journal.remove_prefix(end + 1);
        const auto named = [&](std::string_view name) {
            return std::ranges::find(marks.rbegin(), marks.rend(), name, &Mark::name);
        };
        if (const auto set = mark_in(text, "SetUndoMark"); !set.empty()) marks.push_back({set, line});
        if (const auto mark = named(mark_in(text, "UndoToMark")); mark != marks.rend()) {
            m_taken_back.push_back({mark->line, line});
            mark->line = line;
            marks.erase(mark.base(), marks.end()); // later ones are gone
        }
        if (const auto mark = named(mark_in(text, "DeleteUndoMark")); mark != marks.rend())
            marks.erase(std::next(mark).base());
    }
}
bool Attempts::hold(int line) const {
    return std::ranges::any_of(m_taken_back, [&](const Lines& l) { return l.first < line && line < l.last; });
}
} // namespace KYR::JAM
