// Work that may crash or never end, such as a foreign reader on a damaged file, is done in a copy of the process.
#pragma once
#include <chrono>
#include <functional>
#include <optional>
#include <string>

// What the work answers; nothing else of what it does comes back. An error that it raises is raised here. Empty when it
// crashed, or used up its time on the processor.
std::optional<std::string> RunInChildProcess(const std::function<std::string()>& work, std::chrono::seconds most);
