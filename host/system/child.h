// Work that may crash or never end, such as a foreign reader on a damaged file, and work that many cores can share, is
// done in copies of the process.
#pragma once
#include <chrono>
#include <functional>
#include <optional>
#include <string>
#include <sys/types.h>

class ChildProcess {
  public:
    // `work` writes its answer into the pipe; nothing else of what it does comes back. The child dies in silence when
    // it crashes, or has used up its time on the processor.
    explicit ChildProcess(const std::function<void(int pipe)>& work, std::optional<std::chrono::seconds> most = {});
    ChildProcess(ChildProcess&&) noexcept;
    ~ChildProcess(); // ends it
    int pipe() const { return m_pipe; }
    bool Read(std::string& told); // waits for more of the answer; false: that was all

  private:
    pid_t m_process;
    int m_pipe;
};

void EndIfChild(); // before a file is written or removed: of a child only its answer is to be seen

// What the work answers. An error that it raises is raised here. Empty when it crashed, or used up its time.
std::optional<std::string> RunInChildProcess(const std::function<std::string()>& work, std::chrono::seconds most);
