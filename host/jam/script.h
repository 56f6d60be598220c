// Runs JavaScript: the classes of the automation under "QVOpen", print(…) and args, and nothing else of the machine.
#pragma once
#include "host/system/tag.h"
#include <cstddef>
#include <functional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace KYR::JAM {
struct ScriptError
    : std::runtime_error { // what() reads "fillet.js:12: error 3520011: Part is NULL, cannot do operation"
    ScriptError(std::string file, int line, int code, std::string text);
    std::string file;
    int line; // 0: not known
    int code; // that of the failed command; 0: an error of the script itself
    std::string text;
};

struct ScriptCommand { // of which the user runs the next script; QVOpen.command quotes each word
    std::string program{"seam"};
    std::string part{}, part_as_it_was; // which another script takes, now and after an error
    std::vector<std::string> settings{};
};
struct ScriptOptions {
    std::vector<std::string> args{};
    ScriptCommand command{};
    std::function<void(std::string_view)> print{}; // a line without its end; unset: standard output
    double seconds = 300;                          // of the script's own computing; commands take the time they need
    std::size_t memory = std::size_t{1} << 30;     // bytes that its own values may take
};

// Raises ScriptError. A script that is stopped, or runs out of a limit, ends between two commands.
void run_script(const std::string& source, const std::string& file, const ScriptOptions& = {});
void stop_scripts() noexcept; // ends the running script as soon as no command runs; a signal handler may call it

// What to add to the error of a member that has refused an object, such as which other one takes it. Whoever knows puts
// itself here, and takes itself away when its library goes.
extern std::string (*advise)(const std::string& member, tag_t refused);
} // namespace KYR::JAM
