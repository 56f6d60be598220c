/*
 * Picks an object that is known, or a class that needs none, then one of its members, makes up a
 * value for each input from its described type, and invokes it. Tags in the outputs of a call that
 * succeeded join the known objects, so later calls work on what earlier ones made. Each call
 * starts by dropping the tags whose objects are gone. The choices all draw on the one generator,
 * so one draw more or less changes every choice after it.
 */
#include "tests/jobs/mishaps/random_calls.h"
#include "host/jam/callback.h"
#include "host/jam/members.h"
#include "host/part/context.h"
#include <limits>
#include <map>

using namespace KYR::JAM;

namespace {
constexpr int whole[] = {0, 1, 2, 3, 5, -1, 100, std::numeric_limits<int>::max(), std::numeric_limits<int>::min()};
constexpr double real[] = {0,
                           1,
                           2,
                           5,
                           10,
                           30,
                           0.1,
                           1e-9,
                           -10,
                           1e12,
                           1e300,
                           45,
                           0.5,
                           std::numeric_limits<double>::quiet_NaN(),
                           std::numeric_limits<double>::infinity()};
const std::string texts[] = {"",
                             "5",
                             "2*3",
                             "1/0",
                             "ID",
                             "SPW1",
                             "Weld_Type",
                             "out.csv",
                             "missing/file",
                             "all.xml",
                             "%s%n%d",
                             "a\"b'c\\",
                             "ä ß",
                             "O1",
                             "arrow.prt",
                             "ARROW",
                             std::string(5000, 'x'),
                             "((((",
                             "p1 + 1"};
// What would end the test rather than try the system, and what needs another process.
bool is_left_out(const Member& m) {
    return m.cls->name == "QVOpen.Mishap" || m.cls->name == "QVOpen.Session" ||
           (m.cls->name == "QVOpen.Part" && m.name == "Close");
}
// Does nothing when it is called, so a member that takes a callback can be tried without a script
// behind it.
struct Handler : QVOpen::BaseCallback {
    std::unique_ptr<BaseCallback> clone() const override { return std::make_unique<Handler>(*this); }
    void invoke(std::span<const tag_t>) const override {}
};
} // namespace

// Null and repeated tags are dropped. New ones go to the end, and receiver() relies on that order
// to prefer what was found lately.
void RandomCalls::Know(tag_t t) {
    if (t && std::find(m_known.begin(), m_known.end(), t) == m_known.end()) m_known.push_back(t);
}
// Goes down into nested lists but takes at most eight of each, so that one long answer does not
// crowd out the other objects.
void RandomCalls::learn(const Value& v) {
    if (const auto* t = std::get_if<Tag>(&v)) Know(t->tag);
    if (const auto* all = std::get_if<Values>(&v))
        for (std::size_t i = 0; i < std::min<std::size_t>(all->size(), 8); ++i) learn((*all)[i]);
}

// Gives 0 on purpose once in twelve times. Otherwise it draws up to 60 times, so it can also miss
// a rare class: one match among 60 known tags is missed in about 36 of 100 tries.
tag_t RandomCalls::object(const char* cls) {
    if (one_in(12)) return 0;
    if (m_known.empty()) return 0;
    for (int i = 0; i < 60; ++i) {
        const tag_t t = any_of(m_known);
        if (KYR::OM::find(t) && is_a(class_of(t), cls)) return t;
    }
    return 0;
}

Value RandomCalls::value(const Type& t, int depth) {
    if (t.array) {
        Values out;
        // Zero to three elements, so empty lists are tried as well.
        for (std::size_t n = below(4); n > 0; --n) out.push_back(value(t.one(), depth + 1));
        return out;
    }
    switch (t.kind) {
    case Kind::Int:
        return one_in(3) ? any_of(whole) : static_cast<int>(below(4));
    case Kind::Double:
        // Three times in four a multiple of 0.5 from 0 to 19.5, which many members can take; else
        // one of the extremes above.
        return one_in(4) ? any_of(real) : static_cast<double>(below(40)) / 2;
    case Kind::Logical:
        return one_in(2);
    case Kind::Enum:
        return any_of(t.enumeration->members).second;
    case Kind::String:
        return any_of(texts);
    case Kind::Tag:
    case Kind::Ptr:
        return Tag{object(t.name)};
    case Kind::Struct: {
        Values out;
        for (const Field& f : *t.fields) out.push_back(value(f.type, depth + 1));
        return out;
    }
    case Kind::Plain:
        return one_in(2) ? Value(any_of(texts)) : Value(static_cast<double>(below(20)));
    case Kind::Function:
        return one_in(4) ? Callback() : Callback(std::make_shared<Handler>());
    }
    return {};
}

// One of each class as likely as one of another, and rather one that was found lately.
tag_t RandomCalls::receiver() {
    std::map<const Class*, std::vector<tag_t>> known;
    for (const tag_t t : m_known)
        if (const Class* c = class_of(t)) known[c].push_back(t);
    if (known.empty()) return 0;
    const auto& [cls, objects] = *std::next(known.begin(), static_cast<std::ptrdiff_t>(below(known.size())));
    // Counts back from the newest: of ten objects the offset 0 or 1 gives index 9 or 8. Once in
    // three times it reaches back over as many as a hundred.
    return objects[objects.size() - 1 - below(std::min<std::size_t>(objects.size(), one_in(3) ? 100 : 2))];
}

void RandomCalls::Call() {
    // Earlier calls may have deleted objects. Their tags must go before receiver() asks for the
    // class of each.
    std::erase_if(m_known, [](tag_t t) { return !KYR::OM::find(t); });
    tag_t self = CONTEXT_ask_work_part();
    const Class* cls = nullptr;
    // One call in six starts at the manager, a quarter of the others at a class without objects,
    // and the remaining 15 of 24 at a known object.
    if (one_in(6))
        cls = find_class("QVOpen.Weld.WeldManager");
    else if (one_in(4)) { // a collection, or a class without objects
        const auto all = all_classes();
        while (!cls || cls->members.empty() || cls->members[0]->receiver == Receiver::object) cls = any_of(all);
    } else
        cls = class_of(self = receiver());
    while (cls && (cls->members.empty() || one_in(5)) && find_class(cls->super)) cls = find_class(cls->super);
    if (!cls || cls->members.empty() || !self) return;
    const Member* m = any_of(cls->members).get();
    // Commit would seldom be drawn among all the members of a builder, and without it little would
    // be made.
    if (self && is_a(class_of(self), "QVOpen.Builder") && one_in(12)) {
        cls = find_class("QVOpen.Builder");
        for (const auto& commit : cls->members)
            if (commit->name == "Commit") m = commit.get();
    }
    if (m->receiver == Receiver::object) // as scripts find it
        if (const Member* nearest = find_member(class_of(self), m->script_name())) m = nearest;
    if (is_left_out(*m)) return;
    m->cls->declare();
    Values args;
    // Outputs get an empty value too, so that args and m->args keep the same index for the loop
    // that learns from them.
    for (const Argument& a : m->args) args.push_back(a.dir == Dir::in ? value(a.type) : Value());
    // Written before the call, so that after a breakdown the last name without a code tells which
    // member it was.
    std::fprintf(stderr, "%s.%s\n", m->cls->name.c_str(), m->script_name().c_str());
    const int code = invoke(*m, m->receiver == Receiver::none ? Value() : Value(Tag{self}), args);
    std::fprintf(stderr, " -> %d\n", code);
    if (code == 0)
        for (std::size_t i = 0; i < args.size(); ++i)
            if (m->args[i].dir != Dir::in) learn(args[i]);
}
