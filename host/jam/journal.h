// Inside of host/jam only: recorded calls as lines of JavaScript that can be run again.
#pragma once
#include "host/jam/class.h"
#include <map>
#include <sstream>

namespace KYR::JAM {
class Journal {
  public:
    explicit Journal(std::ostream& out) : m_file(out) {}

    // The call without its results. Worded before it runs, since it may delete or change the objects that it names.
    std::string word(const Member&, const Value& self, std::span<const Value> args);
    void write(const std::string& call, const Member&, std::span<const Value> args, int code);

    // What a handler calls is held back, and follows the line of the command that raised it. When that fails it goes.
    void hold(bool on) { m_holding = on; }
    void handler_failed() { m_handlerFailed = true; }

  private:
    std::ostream& out() { return m_holding ? m_held : m_file; }
    void name(tag_t, const std::string&);
    void release(bool keep);

    struct Known {
        std::string variable; // "expression1", "results1[0]"
        const Class* cls;     // when it was named
    };
    struct Nameless {}; // thrown for an object that no script could find again
    std::string text(const Type&, const Value&);
    std::string object(tag_t, const char* declared);
    std::string new_variable(std::string_view cls);

    std::ostream& m_file;
    std::ostringstream m_held;
    std::vector<tag_t> m_namedInHeld;
    bool m_holding = false, m_handlerFailed = false;
    std::map<tag_t, Known> m_names;
    std::map<std::string, int, std::less<>> m_counts;
};
} // namespace KYR::JAM
