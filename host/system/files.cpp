// Text files and file names.
#include "host/system/files.h"
#include "host/system/child.h"
#include "host/system/error.h"
#include "host/system/new_file.h"
#include "host/system/utf8.h"
#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <memory>
#include <sys/stat.h>
#include <unistd.h>

namespace fs = std::filesystem;

// Reads, writes, lists and names files, and words failures of the system as errors that tell the
// file and what could not be done with it. ReadTextFile brings text of several origins to UTF-8
// and line feeds, and WriteTextFile refuses to replace files that hold something else. Writing
// ends in WriteFile, which writes devices and pipes directly and prepares other files as a NewFile
// before they take their place. Copying, deleting and making files begin with EndIfChild, so that
// a child process ends there instead.
void RaiseUnusable(const std::string& path, const std::string& what, const std::string& why) {
    if (path.empty()) ERROR_raise(Fault::file_unusable, "No file was named");
    ERROR_raise(Fault::file_unusable, "File " + path + " cannot be " + what + ": " + why);
}

namespace {
void check(const std::error_code& e, const std::string& path, const char* what) {
    if (e) RaiseUnusable(path, what, e.message());
}
const char* extension(int type) { return type == CFI_jt ? ".jt" : ""; }
} // namespace

// With CFI_jt "a" becomes "a.jt", and "a.jt" stays. Other types have an empty extension, which
// each path ends with, so nothing is added. An absolute name replaces the directory.
std::string CFI_merge_filespec(std::string_view directory, std::string_view name, int type) {
    std::string path = fs::path(directory) / name;
    if (!path.ends_with(extension(type))) path += extension(type);
    return path;
}
CFI_FileSpec CFI_split_filespec(std::string_view path) {
    const fs::path p(path);
    return {p.parent_path(), p.filename()};
}
// Only the last extension goes: "/x/a.b.jt" gives "a.b".
std::string CFI_get_simple_name(std::string_view path) { return fs::path(path).stem(); }

// A folder, a device or a path that cannot be examined answers false; with the error code nothing
// is thrown.
bool CFI_ask_file_exist(std::string_view path) {
    std::error_code unreadable;
    return fs::is_regular_file(fs::path(path), unreadable);
}
void CFI_copy_file(const std::string& from, const std::string& to) {
    EndIfChild();
    std::error_code e;
    fs::copy_file(from, to, fs::copy_options::overwrite_existing, e);
    check(e, from, ("copied to " + to).c_str());
}
// A file that does not exist is no error, since remove reports none for it.
void CFI_delete_file(const std::string& path) {
    EndIfChild();
    std::error_code e;
    fs::remove(path, e);
    check(e, path, "deleted");
}
std::string CFI_create_unique_filename(std::string_view directory, int type) {
    EndIfChild();
    std::string path = fs::path(directory) / "seamXXXXXX";
    path += extension(type);
    // mkstemps writes its choice over the six X and creates the file, so no one else can get the
    // name. It needs the length of the extension, 3 for ".jt", to find the X before it.
    const int file = mkstemps(path.data(), static_cast<int>(std::strlen(extension(type))));
    if (file < 0) RaiseUnusable(path, "made", std::strerror(errno));
    close(file);
    return path;
}
// A folder that cannot be opened gives an empty list, and a failure on the way ends it with the
// names found so far. Sorting is needed because the system lists entries in no certain order.
std::vector<std::string> CFI_list_files(const std::string& directory) {
    std::vector<std::string> names;
    std::error_code e;
    for (fs::directory_iterator i(directory, e), end; !e && i != end; i.increment(e))
        if (std::error_code unreadable; i->is_regular_file(unreadable)) names.push_back(i->path().filename());
    std::sort(names.begin(), names.end());
    return names;
}
// Answers a code instead of raising. "out/" fails for want of a file name; a bare "a.jt" is
// checked against the current folder. Permission to write is not tested.
int CFI_check_output_filespec(const std::string& path) {
    std::error_code e;
    const fs::path p(path), directory = p.has_parent_path() ? p.parent_path() : fs::path(".");
    return p.has_filename() && !fs::is_directory(p, e) && fs::is_directory(directory, e) ? 0 : Fault::file_unusable;
}

std::string ReadFile(const std::string& path) {
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(std::fopen(path.c_str(), "rb"), &std::fclose);
    if (!file) RaiseUnusable(path, "opened", std::strerror(errno));
    std::string data;
    std::error_code unknown;
    // The size only spares the string from growing. The loop below reads until nothing comes, so a
    // pipe without a size, or a file that grows, is read as well.
    if (const auto size = fs::file_size(path, unknown); !unknown) data.reserve(size);
    char block[65536];
    while (const std::size_t n = std::fread(block, 1, sizeof block, file.get())) data.append(block, n);
    // fread answers 0 at the end and on failure alike; only this tells them apart.
    if (std::ferror(file.get())) RaiseUnusable(path, "read", std::strerror(errno));
    return data;
}
std::string ReadTextFile(const std::string& path) {
    std::string text = ReadFile(path);
    if (text.starts_with("\xEF\xBB\xBF")) text.erase(0, 3);
    // Done only when there is no line feed at all, so lines that end with both characters keep
    // them.
    if (text.find('\n') == text.npos) std::ranges::replace(text, '\r', '\n'); // some spreadsheets end lines so
    if (KYR::Utf8::is_valid(text)) return text;
    std::string converted;
    // Bytes that are no UTF-8 are taken as Latin-1, where byte and code point are equal: E9
    // becomes C3 A9. The cast keeps bytes above 7F from turning negative.
    for (const char c : text) KYR::Utf8::append(converted, static_cast<unsigned char>(c));
    return converted;
}

[[noreturn]] static void refuse_to_replace(const std::string& path, const char* why) {
    ERROR_raise(Fault::file_unusable, "File " + path + " is not replaced: " + why);
}
void CheckHoldsText(const std::string& path) {
    if (!CFI_ask_file_exist(path)) return;
    // Filled with blanks, so that the unread rest of a short file does not look like zero bytes.
    // Zeros behind the first 4096 bytes go unnoticed.
    std::string start(4096, ' ');
    std::ifstream(path, std::ios::binary).read(start.data(), static_cast<std::streamsize>(start.size()));
    // UTF-16 has a zero byte in each plain letter, so its mark at the start exempts the file from
    // the test for zeros.
    const bool wide = start.starts_with("\xFF\xFE") || start.starts_with("\xFE\xFF"); // of a spreadsheet
    if (!wide && start.find('\0') != start.npos) refuse_to_replace(path, "it holds something else than text");
    if (start.starts_with("ISO-10303-21")) refuse_to_replace(path, "it is a model");
}
// The checks are handed over instead of being made here, because WriteFile runs them twice, and
// not at all for a device.
void WriteTextFile(const std::string& path, std::string_view text) {
    WriteFile(path, text, [&] {
        CheckHoldsText(path);
        if (path.ends_with(".js") && CFI_ask_file_exist(path)) refuse_to_replace(path, "it is a script");
    });
}

// A file that does not exist is not protected. The mode bits are looked at besides access, which
// grants root writing even where no write bit is set.
bool IsWriteProtected(const std::string& path) {
    const fs::path folder = fs::path(path).parent_path();
    struct stat file {};
    const bool exists = stat(path.c_str(), &file) == 0;
    return exists && ((file.st_mode & 0222) == 0 || access(path.c_str(), W_OK) != 0 ||
                      access(folder.empty() ? "." : folder.c_str(), W_OK) != 0);
}

static void write_to_device(const std::string& path, std::string_view data) { // or to a pipe that perhaps nobody reads
    EndIfChild();
    // Without O_NONBLOCK, opening a pipe that has no reader would wait for one; so it fails at
    // once.
    const int file = open(path.c_str(), O_WRONLY | O_NONBLOCK | O_CLOEXEC);
    if (file < 0) NewFile::raise_unwritten(path);
    // Waiting is switched on again, else a slow reader with a full pipe would make the write fail.
    fcntl(file, F_SETFL, O_WRONLY);
    const bool written = write_all(file, data);
    // Kept before close, which may change errno.
    const int why = errno;
    close(file);
    if (!written) NewFile::raise_unwritten(path, std::strerror(why));
}
// Folders count here too; opening one for writing then fails with an error.
static bool is_device(const std::string& path) {
    std::error_code e;
    return fs::exists(path, e) && !fs::is_regular_file(path, e);
}
void CheckCanBeWritten(const std::string& path) {
    if (!is_device(path)) NewFile::check(path);
}
void WriteFile(const std::string& path, std::string_view data) {
    WriteFile(path, data, [] {});
}
// The first check refuses before the new file is made. The second must stay directly before
// put_in_place, since the target may have changed while the data were written. When a check
// raises, the old file has not been replaced.
void WriteFile(const std::string& path, std::string_view data, const std::function<void()>& check) {
    if (is_device(path)) return write_to_device(path, data);
    check();
    NewFile file(path, NewFile::new_id(), data);
    const Turn turn;
    check(); // what another program has put there meanwhile
    file.put_in_place();
    NewFile::sync_folder_of(file.target());
}
