// Errors: numeric codes with readable texts, raised as exceptions that know where they came from.
#pragma once
#include "host/system/faults.h"
#include <functional>
#include <source_location>
#include <stdexcept>
#include <string>
#include <string_view>

namespace KYR::Error {
class Exception : public std::runtime_error {
  public:
    Exception(int code, const std::string& text = {}, std::source_location where = std::source_location::current(),
              std::string for_log = {});
    int askCode() const noexcept { return m_code; }
    const std::source_location& where() const noexcept { return m_where; }
    const std::string& for_log() const noexcept { return m_forLog; } // empty: nothing that the text doesn't tell

  private:
    int m_code;
    std::source_location m_where;
    std::string m_forLog;
};
} // namespace KYR::Error

// Without a text the message is that of the code.
[[noreturn]] void ERROR_raise(int code, std::string text = {},
                              std::source_location where = std::source_location::current());
// Words that name the function which failed. Users read what the code means.
struct ERROR_for_log {
    std::string text;
};
[[noreturn]] void ERROR_raise(int code, ERROR_for_log, std::source_location where = std::source_location::current());

// Only inside a catch block: the code of the error in flight, whatever its type; never 0. Codes above 65 are logged.
int ERROR_acknowledge(std::source_location where = std::source_location::current());

std::string ERROR_decode(int code); // "Error <code>" for a code without text
void ERROR_log(std::string_view text);
void ERROR_assertion_failed(std::string_view text, std::source_location where = std::source_location::current());
void ERROR_set_observer(std::function<void(std::string_view)>); // receives the log; empty: standard error

extern int MACH__checking_level; // 0; tests raise it for extra consistency checks
