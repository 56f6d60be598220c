// Files, read and written whole, and the parts of file names. Failures raise 3065080 with the path and the cause.
#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <vector>

enum CFI_type : int { CFI_plain = 0, CFI_template = 82, CFI_jt = 133 }; // only the last one has an extension, ".jt"

struct CFI_FileSpec {
    std::string directory, name;
};
std::string CFI_merge_filespec(std::string_view directory, std::string_view name, int type = CFI_plain);
CFI_FileSpec CFI_split_filespec(std::string_view);
std::string CFI_get_simple_name(std::string_view); // without directory and extension

bool CFI_ask_file_exist(std::string_view);
void CFI_copy_file(const std::string& from, const std::string& to);
void CFI_delete_file(const std::string&); // one that does not exist is no error
std::string CFI_create_unique_filename(std::string_view directory,
                                       int type);                      // makes the file, so that the name stays its own
std::vector<std::string> CFI_list_files(const std::string& directory); // names, sorted; none when it cannot be read
int CFI_check_output_filespec(
    const std::string&); // 0, or 3065080: empty, a directory, or in a directory that is not there

// What is wrong with a file that was to be "opened", "read" or "written", or that none was named.
[[noreturn]] void RaiseUnusable(const std::string& path, const std::string& what, const std::string& why);
std::string ReadFile(const std::string& path);
bool IsWriteProtected(const std::string& path); // a file that is there, itself or with its folder
// Takes the place of an old file as a whole: until the new one is complete on the disk, the old one stays as it was.
void WriteFile(const std::string& path, std::string_view data);
// `check` runs while no other program can write the file this way; when it raises, nothing is written.
void WriteFile(const std::string& path, std::string_view data, const std::function<void()>& check);
void CheckCanBeWritten(const std::string& path);   // before long work; leaves nothing there
std::string ReadTextFile(const std::string& path); // without byte-order mark; what is no UTF-8 is taken as Latin-1
// Raises for a file that a text must not replace: one that holds a part, a model, a picture.
void CheckHoldsText(const std::string& path);
void WriteTextFile(const std::string& path, std::string_view text); // a table or report: replaces no script either
