// The program `seam`: makes parts of STEP files, shows them, and runs scripts that weld them.
#include "app/commands.h"
#include "app/console.h"
#include "app/interrupt.h"
#include "host/part/part.h"
#include "host/system/defaults.h"
#include "host/system/error.h"
#include "host/system/library.h"
#include "host/system/text.h"
#include <cerrno>
#include <csignal>
#include <cstdio>
#include <fcntl.h>
#include <iostream>
#include <optional>
#include <poll.h>
#include <string_view>
#include <unistd.h>

namespace {
// Each command here is written as "seam " with its blank, since usage_as_called() searches for
// just that. A new line that names the program has to do the same, and no other word may end that
// way.
constexpr const char* usage = R"(seam new  MODEL.step PART.prt [--inch]     make a part from a STEP file
seam show PART.prt [--edges] [--only C3]   what is in it, under the names that scripts use
seam run  SCRIPT.js [PART.prt] [ARG...]    weld it; each script begins with lines that tell its arguments
    -o OUT.prt          save the part
    --journal FILE.js   write down what was done, as a script that runs again
    --defaults FILE     settings of a site, over the shipped ones
    --yes               answer questions with yes
seam help fillet.js                        what a script does, and its arguments
seam help CLASS                            what scripts can do with a class, such as FilletBuilder
seam help QVOpen                           how scripts begin, and the names of all classes

--check LEVEL, with any command: from 1 on, commands check their own work and report what they find

For example, with a script of this program:
  seam new  app/example/tee.step tee.prt
  seam run  fillet.js tee.prt 5 -o tee.prt               fillets with 5 mm legs wherever a plate stands on another
  seam show tee.prt
)";

std::string usage_as_called() { // so that its commands can be copied
    std::string text = usage;
    // This is the name as it was typed, with its path if one was given, so the examples work where
    // the program is not in the search path.
    const std::string program = shell_word(program_invocation_name);
    // Only the four letters are replaced, and the search goes on behind the new name. With
    // "./seam", a hit at 0 continues at 6, on the blank. A path that itself holds "seam " is thus
    // not replaced again without end.
    for (std::size_t at = 0; (at = text.find("seam ", at)) != text.npos; at += program.size())
        text.replace(at, 4, program);
    return text;
}

// This is no std::exception, so status_of() lets it through to main(), which adds the usage and
// returns 2. Work that fails returns 1.
struct WrongUse {
    std::string text;
};

// Options may stand anywhere; "--" ends them, for arguments of the script that look like one.
class Arguments {
  public:
    // Words 0 and 1 are the program and the command, so main() has to make sure of the command
    // first. A single dash that starts no known option makes a plain word: -5 reaches the script
    // as a number would.
    Arguments(int count, char** words) {
        bool options = true;
        for (int i = 2; i < count; ++i) {
            const std::string_view word = words[i];
            if (options && word == "--")
                options = false;
            else if (options && (word == "--edges" || word == "--inch" || word == "--yes"))
                m_options.emplace_back(word, "");
            else if (options && (word == "-o" || word == "--journal" || word == "--defaults" || word == "--check" ||
                                 word == "--only")) {
                // The next word is the value whatever it looks like, even with dashes in front.
                // The end is tested before words[i] is read, as the word behind the last one is
                // null.
                if (++i == count)
                    throw WrongUse{std::string(word) + (word == "--check"  ? " needs a level"
                                                        : word == "--only" ? " needs a component, such as C3"
                                                                           : " needs a file name")};
                m_options.emplace_back(word, words[i]);
            } else if (options && word.starts_with("--"))
                throw WrongUse{"There is no option " + std::string(word)};
            else
                m_plain.emplace_back(word);
        }
    }
    // An option is removed as it is taken, so what remains is what no one asked for, and
    // check_all_taken() refuses it. Of an option given twice the second remains, and is refused
    // too.
    std::optional<std::string> take(std::string_view option) {
        for (auto i = m_options.begin(); i != m_options.end(); ++i)
            if (i->first == option) {
                std::string value = std::move(i->second);
                m_options.erase(i);
                return value;
            }
        return std::nullopt;
    }
    std::vector<std::string>& plain() { return m_plain; }
    // Plain words have no names: the order of these calls alone decides which word means what.
    std::string next(const char* what) {
        if (m_plain.empty()) throw WrongUse{std::string(what) + " is missing"};
        std::string first = std::move(m_plain.front());
        m_plain.erase(m_plain.begin());
        return first;
    }
    void check_all_taken(bool plain_too) const {
        if (!m_options.empty()) throw WrongUse{"This command has no option " + m_options[0].first};
        if (plain_too && !m_plain.empty()) throw WrongUse{"\"" + m_plain[0] + "\" is one argument too many"};
    }

  private:
    std::vector<std::pair<std::string, std::string>> m_options;
    std::vector<std::string> m_plain;
};

// The length is tested first because size() - 4 would wrap around for a shorter name and substr()
// would throw. ".prt" alone names no part, "a.prt" does.
bool names_part(std::string_view file) {
    return file.size() > 4 && STR_compare_i(file.substr(file.size() - 4), ".prt") == 0;
}
std::string checked_part_name(std::string file) { // under another name "seam run" would take it for an argument
    if (!names_part(file)) throw WrongUse{"The name of a part ends with .prt, unlike \"" + file + '"'};
    return file;
}

// Whoever reads the output may leave early, as "head" does. What was printed so far names welds that are to be saved.
bool has_reader_left() {
    // POLLERR is reported without being asked for, and a timeout of 0 returns at once. A pipe
    // whose reader is gone sets it, while a full disk does not and so still counts as an error.
    pollfd out{STDOUT_FILENO, 0, 0};
    return poll(&out, 1, 0) > 0 && (out.revents & POLLERR);
}

// Each command takes its words and options, then calls check_all_taken(), and only then starts its
// work. A mistyped call therefore leaves nothing half done. An option taken after that check would
// be refused.
void run_command(std::string_view command, Arguments& args, const std::vector<std::string>& settings) {
    // Ignored, the signal turns into a failed write, and the command goes on to save its work. The
    // other commands keep the default and end as soon as no one reads them.
    if (command == "new" || command == "run") std::signal(SIGPIPE, SIG_IGN);
    if (command == "new") {
        // Braces evaluate from left to right, so the first word is the STEP file. As arguments in
        // parentheses the two calls could run in either order.
        NewOptions o{args.next("The STEP file"), checked_part_name(args.next("The name of the new part")),
                     args.take("--inch").has_value()};
        args.check_all_taken(true);
        make_part(o);
    } else if (command == "show") {
        const std::string part = args.next("The part");
        const ShowOptions o{.edges = args.take("--edges").has_value(), .only = args.take("--only").value_or("")};
        args.check_all_taken(true);
        show_part(part, o);
    } else if (command == "help") {
        const std::string name = args.next("The class");
        args.check_all_taken(true);
        if (name == "new" || name == "show" || name == "run")
            return void(std::fputs(usage_as_called().c_str(), stdout));
        help(name);
    } else if (command == "run") {
        RunOptions o;
        o.script = find_script(args.next("The script"));
        if (names_part(o.script.string())) throw WrongUse{"The script comes first, and then the part"};
        // Only the word right behind the script can be the part. In "run fillet.js 5 tee.prt" both
        // words go to the script, and no part is set.
        if (!args.plain().empty() && names_part(args.plain()[0])) o.part = args.next("The part");
        if (const auto out = args.take("-o")) o.out = checked_part_name(*out);
        o.journal = args.take("--journal").value_or("");
        args.check_all_taken(false);
        o.args = args.plain();
        o.settings = settings;
        run(o);
    } else
        throw WrongUse{"There is no command " + std::string(command)};
}

// Just one digit passes: "7" gives 7, while "10", "-1" and an empty word are refused.
int checking_level(const std::string& text) {
    if (text.size() != 1 || text[0] < '0' || text[0] > '9') throw WrongUse{"A checking level is a number from 0 to 9"};
    return text[0] - '0';
}

std::vector<std::string> read_settings(std::string_view command, Arguments& args) { // answers the options that it took
    std::vector<std::string> taken;
    // The script is only looked at here, not taken, since run_command() still needs it as its
    // first word. The options of the command line follow, so a level from --check replaces one set
    // before.
    if (command == "run" && !args.plain().empty()) take_settings_of_journal(find_script(args.plain()[0]));
    if (const auto defaults = args.take("--defaults")) {
        for (const std::string& key : PMAN_load_file(*defaults))
            std::fprintf(stderr, "%s: there is no customer default %s\n", defaults->c_str(), key.c_str());
        taken.insert(taken.end(), {"--defaults", *defaults});
    }
    if (const auto level = args.take("--check")) {
        MACH__checking_level = checking_level(*level);
        taken.insert(taken.end(), {"--check", *level});
    }
    return taken;
}

template <class Step> int status_of(const Step& step) { // 1 after telling why it failed
    try {
        step();
        return 0;
    } catch (const KYR::Error::Exception& e) {
        tell("error " + std::to_string(e.askCode()) + ": " + e.what());
    } catch (const std::exception& e) { // a script's error names file, line, code and cause itself
        tell(e.what());
    }
    return 1;
}
} // namespace

// A file or pipe that is opened while one of these is closed would get its number, and all that is printed.
static void open_standard_streams() {
    // open() gives the lowest free number. If only 1 is closed, the first call fills it and the
    // second gets 3, which ends the loop. A failure gives -1 and ends it too.
    for (int file = 0; file >= 0 && file <= STDERR_FILENO;) file = open("/dev/null", O_RDWR);
}

int main(int count, char** words) {
    open_standard_streams();
    std::signal(SIGXFSZ, SIG_IGN);                 // a file that grows too large is an error like a full disk
    std::setvbuf(stdout, nullptr, _IOLBF, BUFSIZ); // in one file with the messages, each line stays whole
    if (count < 2) {
        std::fputs(usage_as_called().c_str(), stdout);
        return 2;
    }
    if (const std::string_view first = words[1];
        first == "--help" || first == "-h" || (first == "help" && count == 2)) {
        std::fputs((usage_as_called() + names_of_scripts()).c_str(), stdout);
        return 0;
    }
    try {
        Arguments args(count, words);
        // Taken here, --yes is gone before a command checks for leftovers, so it is accepted with
        // any of them.
        Console console(args.take("--yes").has_value());
        KYR::UI::SetObserver(&console);
        // The level is read at each error, so one that read_settings() sets later still counts.
        ERROR_set_observer([](std::string_view line) { // an error that reaches the user is told once, where it ends
            if (MACH__checking_level) std::cerr << line << '\n'; // with --check also where it began
        });
        const auto library = KYR::System::LocateLibrary("libseam");
        if (library.empty()) {
            std::fputs("libseam.so is missing: it belongs beside libhost.so\n", stderr);
            return 1;
        }
        std::vector<std::string> settings;
        if (status_of([&] { settings = read_settings(words[1], args); })) return 1;
        const LDR_Module module(library); // which takes over the settings of the site at once
        // A failure comes back as a number, not as an exception, so the parts are still closed
        // below.
        const int result = status_of([&] { run_command(words[1], args, settings); });
        for (const tag_t part : PART_ask_all_loaded()) PART_close(part); // before the module's code goes
        KYR::UI::SetObserver(nullptr);
        // Death by a signal does not flush stdout, so what is still buffered has to be written
        // first.
        if (interrupted) std::fflush(stdout), end_by_interrupt();
        // ferror() also tells of an earlier write that failed, which a last successful flush would
        // hide. If the reader left, the result of the command stands.
        if ((std::fflush(stdout) == 0 && !std::ferror(stdout)) || has_reader_left()) return result;
        std::fputs("The output could not be written to its end\n", stderr);
        return 1;
    } catch (const WrongUse& e) {
        std::fprintf(stderr, "%s\n\n%s", e.text.c_str(), usage_as_called().c_str());
        return 2;
    } catch (const std::exception& e) { // a damaged module
        tell(e.what());
        return 1;
    }
}
