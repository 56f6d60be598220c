// Customer defaults, callbacks, environment names and text files.
#include "host/system/callback.h"
#include "host/system/defaults.h"
#include "host/system/error.h"
#include "host/system/files.h"
#include "host/system/library.h"
#include "tests/code_of.h"
#include "tests/folder.h"
#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>

namespace fs = std::filesystem;

// The test framework makes a new fixture for each test, so none finds the files of another.
struct Files : testing::Test {
    const TemporaryFolder dir;
};

TEST_F(Files, ALaterTableOfDefaultsWinsAndABadOneChangesNothing) {
    EXPECT_EQ(PMAN_ask_int("Assemblies_AllowInterPart"), 2); // shipped
    // Starts with a byte order mark and ends its lines as Windows does; neither may get into a
    // name or value.
    WriteTextFile(
        dir / "site",
        "\xEF\xBB\xBF# site\r\nA = 1.5\r\nList += x = y\r\nList += b\r\nFlag=TRUE\r\nNone =\r\nEndless = inf\r\n"
        "Assemblies_AllowInterPart = 2\r\nPin1_A = 7\r\nPin1_B += 3\r\nPin1_B += 4\r\n"
        "Pin10* = Pin1*\r\nPin1_A = 8\r\nNo* = None of these*\r\n");
    WriteTextFile(dir / "own", "List += c");
    WriteTextFile(dir / "bad", "A = 3\nno such line\n");
    // The names come back sorted and once each. Assemblies_AllowInterPart is missing, as the file
    // sets it to the 2 it had already. No* is there under its own name, since its pattern matches
    // nothing.
    EXPECT_EQ(PMAN_load_file(dir / "site"), (std::vector<std::string>{"A", "Endless", "Flag", "List", "No*", "None",
                                                                      "Pin10_A", "Pin10_B", "Pin1_A", "Pin1_B"}));
    // A line with patterns copies the values as they are at that line: Pin1_A was 7 then and
    // becomes 8 only afterwards.
    EXPECT_EQ(PMAN_ask_int("Pin10_A"), 7);
    EXPECT_EQ(PMAN_ask_string_list("Pin10_B"), (std::vector<std::string>{"3", "4"}));
    // The line is split at its first sign, so the second "=" belongs to the value.
    EXPECT_EQ(PMAN_ask_string_list("List"), (std::vector<std::string>{"x = y", "b"}));
    PMAN_load_file(dir / "own");
    // The first line of this file is good, but the second spoils the whole: A stays 1.5 below and
    // does not become 3.
    EXPECT_EQ(code_of([&] { PMAN_load_file(dir / "bad"); }), Fault::file_unusable);
    EXPECT_EQ(PMAN_ask_real("A"), 1.5);
    EXPECT_TRUE(PMAN_ask_logical("Flag"));
    // "+=" adds to what the same file has given. In a later file it starts the list anew, so x = y
    // and b are gone.
    EXPECT_EQ(PMAN_ask_string_list("List"), std::vector<std::string>{"c"});
    EXPECT_EQ(PMAN_ask_string("None"), "");
    // Empty, unknown, a fraction and a text: none is taken for a whole number, not even as 0.
    for (const char* const key : {"None", "Unknown", "A", "List"})
        EXPECT_EQ(code_of([&] { PMAN_ask_int(key); }), 204) << key;
    EXPECT_EQ(code_of([] { PMAN_ask_real("Endless"); }), 204);
    // An empty value is still a known one, which asking for its text would not tell from a missing
    // name.
    EXPECT_TRUE(PMAN_is_known_default("None"));
    EXPECT_FALSE(PMAN_is_known_default("Unknown"));
}

TEST_F(Files, ATextIsWrittenWholeOrNotAtAll) {
    // On Linux this device opens for writing but reports a full disk as soon as something is
    // written.
    EXPECT_EQ(code_of([] { WriteTextFile("/dev/full", "text"); }), Fault::file_unusable);
    EXPECT_EQ(code_of([&] { ReadTextFile(dir / "none"); }), Fault::file_unusable);
    // A lone E4 byte is not valid UTF-8, so the text is read as Latin-1 and comes back as UTF-8.
    std::ofstream(dir / "old") << "L\xE4nge"; // Latin-1
    EXPECT_EQ(ReadTextFile(dir / "old"), "Länge");
    // A user's own file that happens to have the name of a draft. Writing "old" must neither use
    // nor remove it.
    std::ofstream(dir / "old.new") << "a draft";
    // The function runs before the old file is replaced, so what it throws reaches the caller and
    // the old text stays.
    EXPECT_EQ(code_of([&] { WriteFile(dir / "old", "x", [] { ERROR_raise(1); }); }), 1);
    EXPECT_EQ(ReadTextFile(dir / "old"), "Länge");
    WriteTextFile(dir / "old", "x");
    EXPECT_EQ(ReadTextFile(dir / "old"), "x");
    EXPECT_EQ(ReadTextFile(dir / "old.new"), "a draft");
    EXPECT_EQ(CFI_list_files(dir).size(), 2u);
    EXPECT_EQ(CFI_check_output_filespec(dir / "new"), 0);
    // No name, a folder, and a file in a folder that does not exist.
    for (const fs::path& p : {fs::path(), fs::path(dir), dir / "no" / "x"})
        EXPECT_EQ(CFI_check_output_filespec(p), Fault::file_unusable) << p;
}

TEST_F(Files, NamesAreTakenApartAndPutTogether) {
    // The ending is added only where the name lacks it.
    EXPECT_EQ(CFI_merge_filespec("/a", "b", CFI_jt), "/a/b.jt");
    EXPECT_EQ(CFI_merge_filespec("/a", "b.jt", CFI_jt), "/a/b.jt");
    // The dot in the folder's name does not count, only that in the last part.
    EXPECT_EQ(CFI_get_simple_name("/a/b.c/d.prt"), "d");
    // The file is created along with its name, so the second call finds the first name taken.
    const std::string one = CFI_create_unique_filename(dir.string(), CFI_jt),
                      two = CFI_create_unique_filename(dir.string(), CFI_jt);
    EXPECT_NE(one, two);
    EXPECT_EQ(CFI_list_files(dir).size(), 2u);
}

TEST(Callback, AFunctionMayRemoveItselfAndExceptionsReachTheCaller) {
    const int reason = CALLBACK_add_reason("KYWELD: Weld Point create exit");
    EXPECT_GT(reason, 0);
    EXPECT_EQ(CALLBACK_add_reason("KYWELD: Weld Point create exit"), reason);
    int calls = 0;
    // Removes the reason while its list is being called. The second function must still get its
    // turn, hence two calls in all.
    CALLBACK_add_function(reason, [&](int r, const CALLBACK_data_t&) {
        ++calls;
        CALLBACK_remove_reason(r);
    });
    CALLBACK_add_function(reason, [&](int, const CALLBACK_data_t&) {
        ++calls;
        throw std::runtime_error("no");
    });
    EXPECT_THROW(CALLBACK_call_list(reason, {}), std::runtime_error);
    EXPECT_EQ(calls, 2);
    EXPECT_EQ(CALLBACK_ask_reason_number("KYWELD: Weld Point create exit"), 0);
    // A removed reason may still be called; nothing happens.
    CALLBACK_call_list(reason, {});
    EXPECT_EQ(calls, 2);
}

TEST(Environment, KnownNamesAreReplaced) {
    setenv("SEAM_A", "x", 1);
    unsetenv("SEAM_B");
    // Unset names stay as written, and so do a lone $ and a brace that is not closed.
    EXPECT_EQ(ENV_expand_name("$SEAM_A/${SEAM_A}b/$SEAM_B/${SEAM_B}$/${SEAM_A"), "x/xb/$SEAM_B/${SEAM_B}$/${SEAM_A");
}

namespace {
struct Greeter {
    virtual ~Greeter() = default;
    virtual int greet() = 0;
};
struct One : Greeter {
    int greet() override { return 1; }
};
} // namespace

TEST(Library, AnInterfaceIsFoundWhileItIsPublished) {
    // Kept in an optional so that the test can end the publication by reset. The cast makes it a
    // Greeter*, the type asked for below.
    static One one;
    static std::optional<KYR::System::LibraryCallbackRegistrant> registrant(std::in_place, static_cast<Greeter*>(&one),
                                                                            "first");
    // The test program publishes the interface itself, so the library's name is that of the
    // running file without its ending.
    const std::string here = fs::read_symlink("/proc/self/exe").stem();
    ASSERT_TRUE(KYR::System::GetInterface<Greeter>(here, "first"));
    EXPECT_EQ(KYR::System::GetInterface<Greeter>(here, "first")->greet(), 1);
    // Neither the library alone nor the name alone is enough; both have to match.
    EXPECT_FALSE(KYR::System::GetInterface<Greeter>(here));
    EXPECT_FALSE(KYR::System::GetInterface<Greeter>("libother", "first"));
    registrant.reset();
    EXPECT_FALSE(KYR::System::GetInterface<Greeter>(here, "first"));
}

TEST(Error, ACodeWithoutTextIsToldByItsNumber) {
    EXPECT_EQ(ERROR_decode(Fault::no_part), "Part is NULL, cannot do operation");
    EXPECT_EQ(ERROR_decode(12345), "Error 12345");
}

TEST(Error, EveryExceptionHasACodeAndOnlyThoseAbove65AreLogged) {
    std::string log;
    ERROR_set_observer([&](std::string_view line) { log += line; });
    // ERROR_acknowledge takes no argument and must therefore be called inside the handler, where
    // the exception is still the current one.
    const auto code_of_thrown = [](const auto& thrown) {
        try {
            throw thrown;
        } catch (...) { return ERROR_acknowledge(); }
    };
    EXPECT_EQ(code_of_thrown(KYR::Error::Exception(9, "quiet")), 9);
    EXPECT_EQ(log, "");
    EXPECT_EQ(code_of_thrown(KYR::Error::Exception(0)), 200); // never taken for success
    // Things thrown that carry no code, even a plain int, get 200 as well.
    EXPECT_EQ(code_of_thrown(42), 200);
    EXPECT_EQ(code_of_thrown(std::runtime_error("no root")), 200);
    EXPECT_NE(log.find("no root"), std::string::npos);
    ERROR_set_observer({}); // the log ends with this test
}
