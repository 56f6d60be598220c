// Reads a script no further than to tell its brackets from those in texts, comments and regular expressions.
#include "host/jam/statements.h"
#include <algorithm>
#include <cctype>
#include <span>
#include <string_view>
#include <utility>

namespace KYR::JAM {
namespace {
// Divides a script into its outermost functions and everything else, and finds where its outermost
// statements start and which variables it declares outside of functions. The constructor of
// Statements has a Reader go over the source once; the Reader fills in starts and variables and
// answers where the functions lie. With these ranges the constructor blanks one part in each of
// two copies. Both copies stay as long as the source and keep its line breaks, so a place or line
// means the same in all three. Syntax is not checked.
bool is_one_of(std::string_view word, std::span<const std::string_view> words) {
    return std::ranges::find(words, word) != words.end();
}
// Bytes above 127 count as part of a word, so that names with letters beyond ASCII stay whole.
bool is_of_word(char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_' || c == '$' || c & 0x80; }

// Looks into the source without copying it, so the text has to outlive the Reader. The state moves
// forward only, so read() is good for one call.
class Reader {
  public:
    Reader(std::string_view source, Statements& found) : m_source(source), m_found(found) {}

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
            // A statement starts outside of brackets, after ';' or '}', or on a new line after a
            // finished value. In "a = 1", new line, "b = 2" the b starts one; in "a =", new line,
            // "1" the 1 does not, as no value came before it.
            if (m_open.empty() && (m_last == ';' || m_last == '}' || (m_after_value && m_new_line)) &&
                may_begin_statement(c, word)) {
                m_found.starts.push_back(from);
                m_declaring = none;
                // Only a statement that begins with the word counts; "var f = function () {}"
                // stays with the rest.
                if (word == "function") declared = from;
            }
            m_new_line = false;
            if (!word.empty())
                take_word(word);
            else if (c == '"' || c == '\'' || (c == '/' && !m_after_value))
                skip_quoted(c);
            else
                read_sign(c);
            // Set only now, because the steps above still need the word or sign before this one.
            m_last = c;
            m_word = word;
            // Outside of all brackets again, so this one closes the body; m_at is already past it.
            if (c == '}' && m_open.empty() && declared != none)
                functions.emplace_back(std::exchange(declared, none), m_at);
        }
        return functions;
    }

  private:
    enum class Bracket { of_value, head, parameters, block, body }; // a head is that of "if (a)"

    static constexpr std::size_t none = std::string_view::npos;
    // After these a slash begins a regular expression.
    static constexpr std::string_view before_values[] = {"return", "typeof", "case", "in", "delete",    "void",
                                                         "throw",  "new",    "else", "do", "instanceof"};
    static constexpr std::string_view before_heads[] = {"if", "for", "while", "with"};
    static constexpr std::string_view before_blocks[] = {"else", "do", "try", "finally"};
    // They go on with the statement before.
    static constexpr std::string_view going_on[] = {"else", "catch", "finally", "while", "instanceof", "in"};

    std::string_view read_word() {
        const std::size_t from = m_at;
        while (m_at < m_source.size() && is_of_word(m_source[m_at])) ++m_at;
        return m_source.substr(from, m_at - from);
    }
    void take_word(std::string_view word) {
        m_after_value = !is_one_of(word, before_values);
        m_after_function |= word == "function";
        if (std::exchange(m_expects_name, false)) m_found.variables.emplace(word);
        // Inside a function's body the variable is local. One in the head of a loop or in a block
        // counts, since var reaches beyond both.
        if (word != "var" || std::ranges::count(m_open, Bracket::body)) return;
        m_expects_name = true;
        // Only commas at this depth lead to another name: in "var a = [b, c], d" the comma after b
        // is one bracket deeper, so a and d are found.
        m_declaring = m_open.size();
    }
    void skip_comment() {
        const bool is_line = m_source[m_at + 1] == '/';
        const std::size_t end = m_source.find(is_line ? "\n" : "*/", m_at + 2);
        // A line comment ends before its line break, which read() then sees as a new line. A
        // comment that is not closed runs to the end.
        m_at = end == none ? m_source.size() : end + (is_line ? 0 : 2);
    }
    void skip_quoted(char quote) { // also a regular expression, in which a slash may stand between square brackets
        bool in_set = false;
        while (++m_at < m_source.size() && m_source[m_at] != '\n' && (in_set || m_source[m_at] != quote)) {
            if (quote == '/' && (m_source[m_at] == '[' || m_source[m_at] == ']')) in_set = m_source[m_at] == '[';
            // Steps over the escaped character, so an escaped quote does not end the text, nor
            // does an escaped line break.
            if (m_source[m_at] == '\\') ++m_at;
        }
        // A backslash at the very end has already moved past the source, hence the limit.
        m_at = std::min(m_at + 1, m_source.size());
        m_after_value = true;
    }
    Bracket opened_by(char c) {
        if (c == '(')
            return std::exchange(m_after_function, false) ? Bracket::parameters
                   : is_one_of(m_word, before_heads)      ? Bracket::head
                                                          : Bracket::of_value;
        // The bracket that closed last tells "function (a) {" from "if (a) {".
        if (c == '{' && m_last == ')') return m_closed == Bracket::parameters ? Bracket::body : Bracket::block;
        const bool is_block =
            c == '{' && (m_last == ';' || m_last == '{' || m_last == '}' || is_one_of(m_word, before_blocks));
        // What is left is an object literal, and after that a slash divides.
        return is_block ? Bracket::block : Bracket::of_value;
    }
    void read_sign(char c) {
        ++m_at;
        if ((c == '+' || c == '-') && m_source.substr(m_at, 1) == std::string_view(&c, 1)) { // i++ stays a value
            ++m_at;
            return;
        }
        m_after_value = false;
        if (c == '(' || c == '[' || c == '{') m_open.push_back(opened_by(c));
        if ((c == ')' || c == ']' || c == '}') && !m_open.empty()) {
            m_closed = m_open.back();
            m_open.pop_back();
            // After "(a)" a slash divides, but after the head in "if (a) /x/.test(b)" it begins a
            // regular expression, as it does after a block.
            m_after_value = m_closed == Bracket::of_value;
        }
        if (m_declaring != m_open.size()) return;
        m_expects_name = c == ',';
        if (c == ';') m_declaring = none;
    }
    static bool may_begin_statement(char c, std::string_view word) {
        // A line that begins with a sign such as '(' or '[' is taken to go on with the one before;
        // a quote may begin a statement, as in "use strict".
        return word.empty() ? c == '"' || c == '\'' : !is_one_of(word, going_on);
    }

    std::string_view m_source;
    Statements& m_found;
    std::size_t m_at = 0;
    std::vector<Bracket> m_open;
    Bracket m_closed = Bracket::of_value; // the last one
    std::size_t m_declaring = none;       // variables, between so many brackets
    bool m_new_line = false, m_after_value = false, m_after_function = false, m_expects_name = false;
    char m_last = ';';         // begins the last word or sign
    std::string_view m_word{}; // the last one, unless a sign has followed
};
} // namespace

// The Reader writes into this object while it is being constructed, so the members it fills have
// to be initialized by then.
Statements::Statements(const std::string& source) : functions(source), others(source), starts{0} {
    std::size_t done = 0;
    const auto blank = [](std::string& text, std::size_t from, std::size_t to) {
        std::replace_if(
            &text[from], &text[to], [](char c) { return c != '\n'; }, ' ');
    };
    // In "var a; function f() {} f();" the range is 7 to 22: `functions` keeps just that stretch,
    // and `others` keeps the text on both sides of it.
    for (const auto& [from, to] : Reader(source, *this).read()) {
        blank(functions, done, from);
        blank(others, from, to);
        others[from] = ';'; // what follows goes on from nothing
        done = to;
    }
    blank(functions, done, source.size());
    // The end closes the list, so that a statement reaches from its own entry to the next one.
    starts.push_back(source.size());
}
} // namespace KYR::JAM
