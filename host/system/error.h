// Errors: numeric codes with readable texts, raised as exceptions that know where they came from.
#pragma once
#include <functional>
#include <source_location>
#include <stdexcept>
#include <string>
#include <string_view>

namespace KYR::Error {
class Exception : public std::runtime_error {
  public:
    Exception(int code, const std::string& text = {}, std::source_location where = std::source_location::current());
    int askCode() const noexcept { return m_code; }
    const std::source_location& where() const noexcept { return m_where; }

  private:
    int m_code;
    std::source_location m_where;
};

// Codes of the host layer itself.
enum Code : int {
    null_object = 68,
    foreign_exception = 200,
    index_out_of_range = 201,
    damaged_part_file = 202,
    unknown_class = 203,
    default_without_value = 204,
    no_edit_dialog = 205,
    file_exists = 206,
    contains_itself = 207,
    unreadable_geometry = 208,
    user_abort = 210,
    endless_calls = 220,
    unclear_face = 240,
    wrong_argument = 670156,
    file_unusable = 3065080, // cannot be opened, read or written
};
} // namespace KYR::Error

// Without a text the message is that of the code.
[[noreturn]] void ERROR_raise(int code, std::string text = {},
                              std::source_location where = std::source_location::current());

// Only inside a catch block: the code of the error in flight, whatever its type; never 0. Codes above 65 are logged.
int ERROR_acknowledge(std::source_location where = std::source_location::current());

std::string ERROR_decode(int code); // "Error <code>" for a code without text
void ERROR_log(std::string_view text);
void ERROR_assertion_failed(std::string_view text, std::source_location where = std::source_location::current());
void ERROR_set_observer(std::function<void(std::string_view)>); // receives the log; empty: standard error

extern int MACH__checking_level; // 0; tests raise it for extra consistency checks
