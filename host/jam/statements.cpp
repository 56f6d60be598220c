// Reads a script no further than to tell its brackets from those in texts, comments and regular expressions.
#include "host/jam/statements.h"
#include <algorithm>
#include <cctype>
#include <span>
#include <string_view>
#include <utility>

namespace KYR::JAM {
namespace {
bool is_one_of(std::string_view word, std::span<const std::string_view> words) {
    return std::ranges::find(words, word) != words.end();
}
bool is_of_word(char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_' || c == '$' || c & 0x80; }

class Reader {
  public:
    Reader(std::string_view source, std::vector<std::size_t>& starts) : m_source(source), m_starts(starts) {}

    // The places of the functions that are declared outside of all others: where each begins and ends.
    std::vector<std::pair<std::size_t, std::size_t>> read() {
        std::vector<std::pair<std::size_t, std::size_t>> functions;
        std::size_t declared = none;
        while (m_at < m_source.size()) {
            const char c = m_source[m_at];
            const std::size_t from = m_at;
            if (std::isspace(static_cast<unsigned char>(c))) {
                m_new_line |= c == '\n';
                ++m_at;
                continue;
            }
            if (m_source.substr(m_at, 2) == "//" || m_source.substr(m_at, 2) == "/*") {
                skip_comment();
                continue;
            }
            const std::string_view word = read_word();
            if (m_depth == 0 && (m_last == ';' || m_last == '}' || (m_after_value && m_new_line)) &&
                may_begin_statement(c, word)) {
                m_starts.push_back(from);
                if (word == "function") declared = from;
            }
            m_new_line = false;
            if (!word.empty())
                m_after_value = !is_one_of(word, before_values);
            else if (c == '"' || c == '\'' || (c == '/' && !m_after_value))
                skip_quoted(c);
            else
                read_sign(c);
            m_last = c;
            if (c == '}' && m_depth == 0 && declared != none)
                functions.emplace_back(std::exchange(declared, none), m_at);
        }
        return functions;
    }

  private:
    static constexpr std::size_t none = std::string_view::npos;
    // After these a slash begins a regular expression.
    static constexpr std::string_view before_values[] = {"return", "typeof", "case", "in", "delete",    "void",
                                                         "throw",  "new",    "else", "do", "instanceof"};
    // They go on with the statement before.
    static constexpr std::string_view going_on[] = {"else", "catch", "finally", "while", "instanceof", "in"};

    std::string_view read_word() {
        const std::size_t from = m_at;
        while (m_at < m_source.size() && is_of_word(m_source[m_at])) ++m_at;
        return m_source.substr(from, m_at - from);
    }
    void skip_comment() {
        const bool is_line = m_source[m_at + 1] == '/';
        const std::size_t end = m_source.find(is_line ? "\n" : "*/", m_at + 2);
        m_at = end == none ? m_source.size() : end + (is_line ? 0 : 2);
    }
    void skip_quoted(char quote) { // also a regular expression, in which a slash may stand between square brackets
        bool in_set = false;
        while (++m_at < m_source.size() && m_source[m_at] != '\n' && (in_set || m_source[m_at] != quote)) {
            if (quote == '/' && (m_source[m_at] == '[' || m_source[m_at] == ']')) in_set = m_source[m_at] == '[';
            if (m_source[m_at] == '\\') ++m_at;
        }
        m_at = std::min(m_at + 1, m_source.size());
        m_after_value = true;
    }
    void read_sign(char c) {
        ++m_at;
        if ((c == '+' || c == '-') && m_source.substr(m_at, 1) == std::string_view(&c, 1)) { // i++ stays a value
            ++m_at;
            return;
        }
        if (c == '(' || c == '[' || c == '{') ++m_depth;
        if (c == ')' || c == ']' || c == '}') --m_depth;
        m_after_value = c == ')' || c == ']' || c == '}';
    }
    static bool may_begin_statement(char c, std::string_view word) {
        return word.empty() ? c == '"' || c == '\'' : !is_one_of(word, going_on);
    }

    std::string_view m_source;
    std::vector<std::size_t>& m_starts;
    std::size_t m_at = 0;
    int m_depth = 0; // of brackets
    bool m_new_line = false, m_after_value = false;
    char m_last = ';'; // begins the last word or sign
};
} // namespace

Statements::Statements(const std::string& source) : functions(source), others(source), starts{0} {
    std::size_t done = 0;
    const auto blank = [](std::string& text, std::size_t from, std::size_t to) {
        std::replace_if(
            &text[from], &text[to], [](char c) { return c != '\n'; }, ' ');
    };
    for (const auto& [from, to] : Reader(source, starts).read()) {
        blank(functions, done, from);
        blank(others, from, to);
        done = to;
    }
    blank(functions, done, source.size());
    starts.push_back(source.size());
}
} // namespace KYR::JAM
