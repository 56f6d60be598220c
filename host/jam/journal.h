// Inside of host/jam only: recorded calls as lines of JavaScript that can be run again.
#pragma once
#include "host/jam/class.h"
#include <map>
#include <sstream>

namespace KYR::JAM {
class Journal {
  public:
    explicit Journal(std::ostream&);

    struct Line {
        std::string call{};         // without its results; empty when no script could find its objects
        std::string declarations{}; // of the objects that are named for the first time, a line each
        std::vector<std::pair<tag_t, int*>> declared{}; // these, each with the count of its variables
        bool is_about_new = false;                      // it asks or changes something that this session has made
        std::string counts{}; // of the lists that it gave, as "faces: 4", when their items are named by place
    };
    // Worded before it runs, since it may delete or change the objects that it names.
    Line word(const Member&, const Value& self, std::span<const Value> args);
    void write(Line, const Member&, std::span<const Value> args, int code);

    // What a handler calls is held back, and follows the line of the command that raised it. When that fails it goes.
    void hold(bool on) { m_holding = on; }
    void handler_failed() { m_handlerFailed = true; }

  private:
    std::ostream& out() { return m_holding ? m_held : m_file; }
    void name(tag_t, const std::string&);
    void take_back(const Line&);
    void release(bool keep);

    struct Known {
        std::string variable; // "expression1", "results1[0]"
        const Class* cls;     // when it was named
    };
    struct Nameless {}; // thrown for an object that no script could find again
    std::string call(const Member&, const Value& self, std::span<const Value> args);
    std::string text(const Type&, const Value&);
    std::string literal_text(const Type&, const Value&);
    std::string whole_list(const Values&) const; // its variable; empty when they are not all of one
    std::string object(tag_t, const char* declared);
    struct Variable {
        std::string name;
        int* count; // of those of its kind
    };
    Variable new_variable(std::string_view cls);
    std::string name_results(Line&, const Member&, std::span<const Value> args);

    std::ostream& m_file;
    Line m_line; // that is being worded
    std::ostringstream m_held;
    std::vector<tag_t> m_namedInHeld;
    bool m_holding = false, m_handlerFailed = false;
    std::map<tag_t, Known> m_names;
    std::map<std::string, std::size_t> m_lists; // variables of lists, with their sizes
    // The variables of points that calls have answered, by their coordinates. A script that hands such a point on means
    // that place of the plate, wherever the next part has it.
    std::map<std::string, std::string> m_points;
    std::map<std::string, int, std::less<>> m_counts;
};
} // namespace KYR::JAM
