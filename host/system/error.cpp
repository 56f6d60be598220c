// Raising, acknowledging and wording errors.
#include "host/system/error.h"
#include "host/system/cause.h"
#include "host/system/error_text.h"
#include "host/system/lasting.h"
#include <cstdio>
#include <unordered_map>

// Turns codes into exceptions, and caught exceptions back into a code and a line in the log.
// ERROR_raise throws; in a catch block ERROR_acknowledge lets InFlight throw the current exception
// once more to learn its type. Text objects enter their wording in a shared map, which
// ERROR_decode reads. Log lines go to the observer if one is set, else to standard error.
int MACH__checking_level = 0;

namespace KYR::Error {
// The wording is looked up and copied now, so the message stays readable even when the Text that
// gave it is gone.
Exception::Exception(int code, const std::string& text, std::source_location where, std::string for_log)
    : std::runtime_error(text.empty() ? ERROR_decode(code) : text), m_code(code), m_where(where),
      m_forLog(std::move(for_log)) {}
} // namespace KYR::Error

void ERROR_raise(int code, std::string text, std::source_location where) {
    throw KYR::Error::Exception(code, text, where);
}
// The words reach only for_log; what() gets the text of the code, because an empty text is passed.
void ERROR_raise(int code, ERROR_for_log words, std::source_location where) {
    throw KYR::Error::Exception(code, {}, where, std::move(words.text));
}

static KYR::Lasting<std::function<void(std::string_view)>> observer;
void ERROR_set_observer(std::function<void(std::string_view)> f) { observer() = std::move(f); }
void ERROR_log(std::string_view text) {
    if (observer())
        observer()(text);
    else
        std::fprintf(stderr, "%.*s\n", static_cast<int>(text.size()), text.data());
}

static std::string with_place(std::string_view text, const std::source_location& at) {
    return std::string(text) + " (" + at.file_name() + ":" + std::to_string(at.line()) + ")";
}
void ERROR_assertion_failed(std::string_view text, std::source_location where) {
    ERROR_log(with_place("Assertion failed: " + std::string(text), where));
}

// Without an exception in flight the bare throw would end the program. An Exception with code 0
// gets the foreign code, since 0 means success to callers. Foreign exceptions know no origin, so
// the place is that of the caller.
KYR::Error::Cause KYR::Error::InFlight(std::source_location where) {
    try {
        throw;
    } catch (const Exception& e) {
        return {e.askCode() ? e.askCode() : Fault::foreign_exception, e.what(), e.where(), e.for_log()};
    } catch (const std::exception& e) {
        return {Fault::foreign_exception, ERROR_decode(Fault::foreign_exception) + " (" + e.what() + ")", where};
    } catch (...) { return {Fault::foreign_exception, ERROR_decode(Fault::foreign_exception), where}; }
}
int ERROR_acknowledge(std::source_location where) {
    const KYR::Error::Cause cause = KYR::Error::InFlight(where);
    // 65 is still silent, 66 is logged.
    if (cause.code > 65)
        ERROR_log(with_place("Error " + std::to_string(cause.code) + ": " +
                                 (cause.for_log.empty() ? cause.text : cause.for_log),
                             cause.where));
    return cause.code;
}

// Created at first use, since Text objects at file scope may register before the statics of this
// file are set up.
static std::unordered_map<int, const char*>& texts() {
    static std::unordered_map<int, const char*> known;
    return known;
}
// The map keeps the pointer, not a copy, so the characters must live as long as this object.
KYR::Error::Text::Text(int code, const char* text) : m_code(code) { texts().emplace(code, text); }
KYR::Error::Text::~Text() { texts().erase(m_code); }

std::string ERROR_decode(int code) {
    const auto t = texts().find(code);
    return t == texts().end() ? "Error " + std::to_string(code) : t->second;
}
