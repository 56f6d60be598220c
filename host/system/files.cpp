// Text files and file names.
#include "host/system/files.h"
#include "host/system/error.h"
#include "host/system/utf8.h"
#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <memory>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {
[[noreturn]] void raise(const std::string& path, const std::string& what, const std::string& why) {
    ERROR_raise(KYR::Error::file_unusable, "File " + path + " cannot be " + what + ": " + why);
}
void check(const std::error_code& e, const std::string& path, const char* what) {
    if (e) raise(path, what, e.message());
}
const char* extension(int type) { return type == CFI_jt ? ".jt" : ""; }
} // namespace

std::string CFI_merge_filespec(std::string_view directory, std::string_view name, int type) {
    std::string path = fs::path(directory) / name;
    if (!path.ends_with(extension(type))) path += extension(type);
    return path;
}
CFI_FileSpec CFI_split_filespec(std::string_view path) {
    const fs::path p(path);
    return {p.parent_path(), p.filename()};
}
std::string CFI_get_simple_name(std::string_view path) { return fs::path(path).stem(); }

bool CFI_ask_file_exist(std::string_view path) {
    std::error_code unreadable;
    return fs::is_regular_file(fs::path(path), unreadable);
}
void CFI_copy_file(const std::string& from, const std::string& to) {
    std::error_code e;
    fs::copy_file(from, to, fs::copy_options::overwrite_existing, e);
    check(e, from, ("copied to " + to).c_str());
}
void CFI_delete_file(const std::string& path) {
    std::error_code e;
    fs::remove(path, e);
    check(e, path, "deleted");
}
std::string CFI_create_unique_filename(std::string_view directory, int type) {
    std::string path = fs::path(directory) / "seamXXXXXX";
    path += extension(type);
    const int file = mkstemps(path.data(), static_cast<int>(std::strlen(extension(type))));
    if (file < 0) raise(path, "made", std::strerror(errno));
    close(file);
    return path;
}
std::vector<std::string> CFI_list_files(const std::string& directory) {
    std::vector<std::string> names;
    std::error_code e;
    for (fs::directory_iterator i(directory, e), end; !e && i != end; i.increment(e))
        if (std::error_code unreadable; i->is_regular_file(unreadable)) names.push_back(i->path().filename());
    std::sort(names.begin(), names.end());
    return names;
}
int CFI_check_output_filespec(const std::string& path) {
    std::error_code e;
    const fs::path p(path), directory = p.has_parent_path() ? p.parent_path() : fs::path(".");
    return p.has_filename() && !fs::is_directory(p, e) && fs::is_directory(directory, e) ? 0
                                                                                         : KYR::Error::file_unusable;
}

std::string ReadTextFile(const std::string& path) {
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(std::fopen(path.c_str(), "rb"), &std::fclose);
    if (!file) raise(path, "opened", std::strerror(errno));
    std::string text;
    char block[65536];
    while (const std::size_t n = std::fread(block, 1, sizeof block, file.get())) text.append(block, n);
    if (std::ferror(file.get())) raise(path, "read", std::strerror(errno));
    if (text.starts_with("\xEF\xBB\xBF")) text.erase(0, 3);
    if (KYR::Utf8::is_valid(text)) return text;
    std::string converted;
    for (const char c : text) KYR::Utf8::append(converted, static_cast<unsigned char>(c));
    return converted;
}

void WriteTextFile(const std::string& path, std::string_view text) {
    const bool is_device = fs::exists(path) && !fs::is_regular_file(path);
    const std::string fresh = is_device ? path : path + ".new";
    std::FILE* const file = std::fopen(fresh.c_str(), "wb");
    if (!file) raise(path, "written", std::strerror(errno));
    // On a full disk the write may succeed and only the flush fails.
    const bool written = std::fwrite(text.data(), 1, text.size(), file) == text.size() && std::fflush(file) == 0;
    int why = written ? 0 : errno;
    if (std::fclose(file) != 0 && !why) why = errno;
    if (!why && !is_device && std::rename(fresh.c_str(), path.c_str()) != 0) why = errno;
    if (!why) return;
    if (!is_device) std::remove(fresh.c_str());
    raise(path, "written", std::strerror(why));
}
