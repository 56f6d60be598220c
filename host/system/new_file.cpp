// Writes a file beside the old one, and lets it take its place.
#include "host/system/new_file.h"
#include "host/system/checksum.h"
#include "host/system/child.h"
#include "host/system/error.h"
#include "host/system/files.h"
#include <cerrno>
#include <cstdio>
#include <cstring>
#include <fcntl.h>
#include <random>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <unistd.h>

namespace fs = std::filesystem;

// All programs on this machine ask for the same name, which lies in no folder, and is free again when its owner is
// gone, however that went. Their turns take milliseconds: one that lasts belongs to a program that was halted.
Turn::Turn() : m_socket(socket(AF_UNIX, SOCK_DGRAM | SOCK_CLOEXEC, 0)) {
    constexpr char name[] = "\0seam puts its files in place";
    sockaddr_un address{AF_UNIX, {}};
    std::memcpy(address.sun_path, name, sizeof name);
    const auto length = static_cast<socklen_t>(offsetof(sockaddr_un, sun_path) + sizeof name);
    for (int waited = 0; waited < 10000; ++waited) {
        if (bind(m_socket, reinterpret_cast<const sockaddr*>(&address), length) == 0 || errno != EADDRINUSE) return;
        usleep(1000);
    }
}
Turn::~Turn() { close(m_socket); }

void NewFile::raise_unwritten(const std::string& path) { raise_unwritten(path, std::strerror(errno)); }
void NewFile::raise_unwritten(const std::string& path, const std::string& why) { RaiseUnusable(path, "written", why); }

static fs::path behind_links(fs::path path) { // also when nothing is there yet
    std::error_code e;
    for (int links = 0; links < 40 && fs::is_symlink(path, e); ++links)
        path = path.parent_path() / fs::read_symlink(path, e);
    return path;
}
bool write_all(int file, std::string_view data) {
    while (!data.empty()) {
        const ssize_t n = write(file, data.data(), data.size());
        if (n > 0)
            data.remove_prefix(static_cast<std::size_t>(n));
        else if (n == 0 || errno != EINTR)
            return false;
    }
    return true;
}

std::string NewFile::new_id() {
    std::random_device random;
    std::string id;
    for (int i = 0; i < 16; ++i) id += "0123456789abcdef"[random() & 15];
    return id;
}
std::string NewFile::short_name(const fs::path& target) {
    const std::string name = target.filename();
    if (name.size() <= 200) return name; // no file can have a much longer one
    return name.substr(0, 180) + std::to_string(mix_checksum(checksum_start, name.data(), name.size()));
}
fs::path NewFile::beside(const fs::path& target, const std::string& id, const char* what) {
    return fs::path(target).replace_filename(short_name(target) + '.' + id + '.' + what);
}
static fs::path folder_of(const fs::path& file) { return file.has_parent_path() ? file.parent_path() : fs::path("."); }
void NewFile::sync_folder_of(const fs::path& file) {
    if (const int d = open(folder_of(file).c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC); d >= 0) {
        fsync(d);
        close(d);
    }
}

// A file without a name goes with the program when that is killed. It gets its name once it is complete.
static constexpr const char* open_files = "/proc/self/fd/";
static int open_nameless(const fs::path& folder) { // -1: not every disk knows such files
    return access(open_files, X_OK) == 0 ? open(folder.c_str(), O_TMPFILE | O_WRONLY | O_CLOEXEC, 0666) : -1;
}
static bool give_name(int file, const fs::path& name) {
    return linkat(AT_FDCWD, (open_files + std::to_string(file)).c_str(), AT_FDCWD, name.c_str(), AT_SYMLINK_FOLLOW) ==
           0;
}

static fs::path replaceable(const std::string& path) { // what is to be replaced
    const fs::path target = behind_links(path);
    std::error_code e;
    if (fs::is_symlink(target, e)) NewFile::raise_unwritten(path, "its links lead in a circle");
    if (fs::exists(target, e) && !fs::is_regular_file(target, e)) NewFile::raise_unwritten(path, "it is no file");
    if (IsWriteProtected(target))
        NewFile::raise_unwritten(path, "it is write-protected"); // which a renaming passes over
    return target;
}
void NewFile::check(const std::string& path) {
    const int nameless = open_nameless(folder_of(replaceable(path)));
    if (nameless < 0) const NewFile trial(path, new_id(), "");
    close(nameless);
}

NewFile::NewFile(const std::string& path, const std::string& id, std::string_view data)
    : m_path(path), m_target(replaceable(path)) {
    EndIfChild();
    const fs::path beside_it = beside(m_target, id, "new");
    const int nameless = open_nameless(folder_of(m_target));
    const int file = nameless < 0 ? open(beside_it.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0666) : nameless;
    if (file < 0) raise_unwritten(path);
    if (struct stat old{}; stat(m_target.c_str(), &old) == 0) fchmod(file, old.st_mode & 07777);
    const bool complete = write_all(file, data) && fsync(file) == 0 && (nameless < 0 || give_name(file, beside_it));
    const int why = complete ? 0 : errno;
    close(file);
    if (why) {
        if (nameless < 0) std::remove(beside_it.c_str());
        raise_unwritten(path, std::strerror(why));
    }
    m_file = beside_it;
}
NewFile::~NewFile() {
    if (!m_file.empty()) std::remove(m_file.c_str());
}
void NewFile::put_in_place() {
    if (std::rename(m_file.c_str(), m_target.c_str()) != 0) raise_unwritten(m_path);
    m_file.clear();
}
