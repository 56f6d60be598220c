// Questions that copies of the process answer.
#include "host/system/abort/abort.h"
#include "host/system/abort/faults.h"
#include "host/system/error.h"
#include "host/ui/all_cores.h"
#include "tests/code_of.h"
#include <csignal>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

// Taken before any copy is made. A question compares it with getpid() to learn whether it runs in
// a copy.
static const pid_t own = getpid();
// With WNOHANG, waitpid gives 0 while a child is still running and -1 where there is none.
static bool has_children() { return waitpid(-1, nullptr, WNOHANG) == 0; }

TEST(AllCores, AnswerAsALoopWouldAlsoWhereACopyDies) {
    const std::string long_answer(300'000, 'x'); // which no pipe takes at once
    const auto answers = AnswersOnAllCores<std::string>(40, "questions", [&](std::size_t i) {
        usleep(10'000); // else it needs no copies
        // Kills the copies that get 7, 22 or 37. Asked again in this process, the same question is
        // answered.
        if (i % 15 == 7 && getpid() != own) std::raise(SIGSEGV);
        return i % 2 ? std::to_string(i) : long_answer;
    });
    ASSERT_EQ(answers.size(), 40u);
    for (std::size_t i = 0; i < 40; ++i) EXPECT_EQ(answers[i], i % 2 ? std::to_string(i) : long_answer) << i;

    std::size_t asked = 0; // here, of the first one
    const auto refuse = [&](std::size_t i) -> int {
        usleep(60'000);
        // Counts in this process only; a copy raises its own count.
        asked += i == 0;
        if (i >= 5) ERROR_raise(Fault::file_unusable, std::to_string(i));
        return 0;
    };
    EXPECT_EQ(code_of([&] { AnswersOnAllCores<int>(9, "questions", refuse); }), Fault::file_unusable);
    EXPECT_EQ(asked, sysconf(_SC_NPROCESSORS_ONLN) > 1 ? 0u : 1u) << "what a copy has answered is asked again";
    EXPECT_FALSE(has_children());
}

TEST(AllCores, EndWhenTheUserStopsThem) {
    // The request comes from a signal, while the questions are still asleep.
    std::signal(SIGALRM, [](int) { ABORT_request(); });
    alarm(1);
    const auto sleep_long = [](std::size_t) { return sleep(30); };
    EXPECT_EQ(code_of([&] { AnswersOnAllCores<unsigned>(4, "questions", sleep_long); }), Fault::user_abort);
    EXPECT_FALSE(has_children());
    // Ending the questions has used up the request, so it does not stop whatever runs next.
    EXPECT_FALSE(ABORT_is_requested());
}
