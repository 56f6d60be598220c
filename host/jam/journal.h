// Inside of host/jam only: recorded calls as lines of JavaScript that can be run again.
#pragma once
#include "host/jam/class.h"
#include <iosfwd>
#include <map>

namespace KYR::JAM {
class Journal {
  public:
    explicit Journal(std::ostream& out) : m_out(out) {}

    // The call without its results. Worded before it runs, since it may delete or change the objects that it names.
    std::string word(const Member&, const Value& self, std::span<const Value> args);
    void write(const std::string& call, const Member&, std::span<const Value> args, int code);

  private:
    struct Nameless {}; // thrown for an object that no script could find again
    std::string text(const Type&, const Value&);
    std::string object(tag_t, const char* declared);
    std::string new_variable(std::string_view cls);

    std::ostream& m_out;
    std::map<tag_t, std::string> m_names; // "expression1", "results1[0]"
    std::map<std::string, int, std::less<>> m_counts;
};
} // namespace KYR::JAM
