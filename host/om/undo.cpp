// The one undo log: closures in the order of the changes, with marks between them.
#include "host/om/undo.h"
#include "host/om/looking.h"
#include "host/system/lasting.h"
#include <algorithm>
#include <deque>

namespace {
struct Record {
    std::uint64_t serial;
    std::unique_ptr<UNDO_record> change;
};
struct Mark {
    UNDO_mark_t serial;
    std::string name;
};
struct Undone { // what one undo took back
    UNDO_mark_t mark;
    std::uint64_t when;          // records from this serial number on are traces of questions
    std::vector<Record> records; // the newest first
    std::vector<Mark> later_marks;
};
// Never destroyed: objects of unloaded modules must not be freed while the program ends.
struct Log {
    std::deque<Record> records;
    std::vector<Mark> marks;
    std::vector<Undone> undone; // the last undo last
    std::vector<std::function<void()>> followers;
    std::uint64_t serial = 1;
    bool paused = false, looking = false;
};
KYR::Lasting<Log> undo_log;

std::vector<Mark>::iterator find_mark(UNDO_mark_t m) {
    auto& marks = undo_log().marks;
    const auto i = std::find_if(marks.begin(), marks.end(), [&](const Mark& x) { return x.serial == m; });
    if (i == marks.end()) ERROR_raise(Fault::index_out_of_range, "There is no such undo mark any more");
    return i;
}

std::vector<Record> take_back_after(std::uint64_t serial) { // the newest first
    auto& l = undo_log();
    std::vector<Record> taken;
    while (!l.records.empty() && l.records.back().serial > serial) {
        taken.push_back(std::move(l.records.back()));
        l.records.pop_back();
        taken.back().change->exchange();
    }
    return taken;
}

// Records older than the oldest mark can never be asked for. Dropping one may free objects, which may look at the log,
// so each leaves the log before it dies.
void drop_old_records() {
    auto& l = undo_log();
    if (!l.undone.empty() && !UNDO_KY_ask_mark_exist(l.undone.back().mark)) UNDO_give_up_redo();
    while (!l.records.empty() && (l.marks.empty() || l.records.front().serial < l.marks.front().serial)) {
        const Record r = std::move(l.records.front());
        l.records.pop_front();
    }
}
} // namespace

// The records hold the objects that were made and undone; these die only after the log has let go of them.
void UNDO_give_up_redo() { std::exchange(undo_log().undone, {}); }

bool UNDO_is_since_undo(std::uint64_t recorded) {
    return !undo_log().undone.empty() && recorded >= undo_log().undone.back().when;
}

UNDO_mark_t UNDO_KY_set_mark(std::string name) {
    auto& l = undo_log();
    l.marks.push_back({l.serial, std::move(name)});
    return l.serial++;
}

void UNDO_KY_undo_to_mark(UNDO_mark_t m) {
    auto& l = undo_log();
    const auto mark = find_mark(m);
    const UNDO_pause_scope pause;
    Undone undone{m, l.serial, take_back_after(m), {mark + 1, l.marks.end()}};
    l.marks.erase(mark + 1, l.marks.end());
    if (std::ranges::any_of(undone.records, [](const Record& r) { return !UNDO_is_since_undo(r.serial); }))
        l.undone.push_back(std::move(undone));
    else if (!l.undone.empty() && !UNDO_KY_ask_mark_exist(l.undone.back().mark)) {
        // Nothing lies between that mark and this one: the next redo starts here and brings it back.
        Undone& next = l.undone.back();
        std::erase_if(undone.later_marks, [](const Mark& x) { return UNDO_is_since_undo(x.serial); });
        next.later_marks.insert(next.later_marks.begin(), undone.later_marks.begin(), undone.later_marks.end());
        next.mark = m;
    }
    for (const auto& f : l.followers) f();
}

void UNDO_KY_redo() {
    auto& l = undo_log();
    if (l.undone.empty())
        ERROR_raise(Fault::index_out_of_range,
                    "There is nothing to redo: nothing was undone, or something was changed since");
    const UNDO_pause_scope pause;
    Undone undone = std::move(l.undone.back());
    l.undone.pop_back();
    take_back_after(undone.when - 1);
    for (auto r = undone.records.rbegin(); r != undone.records.rend(); ++r) {
        r->change->exchange();
        l.records.push_back(std::move(*r));
    }
    l.marks.erase(find_mark(undone.mark) + 1, l.marks.end()); // set since the undo, for the state that is left now
    l.marks.insert(l.marks.end(), undone.later_marks.begin(), undone.later_marks.end());
    for (const auto& f : l.followers) f();
}
void UNDO_follow(std::function<void()> f) { undo_log().followers.push_back(std::move(f)); }

void UNDO_KY_delete_mark(UNDO_mark_t m) {
    undo_log().marks.erase(find_mark(m));
    drop_old_records();
}

void UNDO_KY_delete_to_mark(UNDO_mark_t m) {
    undo_log().marks.erase(find_mark(m), undo_log().marks.end());
    drop_old_records();
}

std::optional<UNDO_mark_t> UNDO_KY_ask_newest_mark() {
    const auto& marks = undo_log().marks;
    return marks.empty() ? std::nullopt : std::optional(marks.back().serial);
}

bool UNDO_KY_ask_mark_exist(UNDO_mark_t m) {
    const auto& marks = undo_log().marks;
    return std::any_of(marks.begin(), marks.end(), [&](const Mark& x) { return x.serial == m; });
}

UNDO_mark_t UNDO_KY_ask_mark(const std::string& name) {
    const auto& marks = undo_log().marks;
    const auto i = std::find_if(marks.rbegin(), marks.rend(), [&](const Mark& m) { return m.name == name; });
    if (i == marks.rend()) ERROR_raise(Fault::index_out_of_range, "There is no undo mark \"" + name + "\"");
    return i->serial;
}

std::vector<UNDO_mark_t> UNDO_KY_ask_mark_list() {
    std::vector<UNDO_mark_t> out;
    for (auto i = undo_log().marks.rbegin(); i != undo_log().marks.rend(); ++i) out.push_back(i->serial);
    return out;
}

void UNDO_forget_all() {
    undo_log().marks.clear();
    drop_old_records();
}

bool UNDO_must_log(std::uint64_t recorded) {
    const auto& l = undo_log();
    return !l.paused && !l.marks.empty() && recorded < l.marks.back().serial;
}

void UNDO_push(std::uint64_t& recorded, std::unique_ptr<UNDO_record> change) {
    auto& l = undo_log();
    if (!l.undone.empty() && !l.looking && !UNDO_is_since_undo(recorded)) UNDO_give_up_redo();
    l.records.push_back({l.serial, std::move(change)});
    recorded = l.serial++;
}

bool UNDO_is_paused() { return undo_log().paused; }
UNDO_pause_scope::UNDO_pause_scope() : m_was(std::exchange(undo_log().paused, true)) {}
UNDO_pause_scope::~UNDO_pause_scope() { undo_log().paused = m_was; }

bool UNDO_is_looking() { return undo_log().looking; }
UNDO_looking_scope::UNDO_looking_scope(bool looks) : m_was(undo_log().looking) { undo_log().looking |= looks; }
UNDO_looking_scope::~UNDO_looking_scope() { undo_log().looking = m_was; }

UNDO_scope::~UNDO_scope() {
    if (!UNDO_KY_ask_mark_exist(m_mark)) return; // the part was closed meanwhile
    if (!m_keep) UNDO_KY_undo_to_mark(m_mark);
    UNDO_KY_delete_to_mark(m_mark);
}
