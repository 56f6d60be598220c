// Writes files beside the old ones, and lets them take their places together.
//
// Before the first of several does so, a note beside the last one lists them all, and a hint in each other folder leads
// to it. So whoever opens one of them after the program was killed can put the rest in place.
#include "host/system/new_files.h"
#include "host/system/error.h"
#include "host/system/files.h"
#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <map>
#include <optional>
#include <set>
#include <sstream>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {
[[noreturn]] void raise_unwritten(const std::string& path, const std::string& why = std::strerror(errno)) {
    ERROR_raise(Fault::file_unusable, "File " + path + " cannot be written: " + why);
}

class OpenFile {
  public:
    OpenFile(const std::string& path, int flags, std::string shown)
        : m_shown(std::move(shown)), m_file(open(path.c_str(), flags | O_CLOEXEC, 0666)) {
        if (m_file < 0) fail();
    }
    ~OpenFile() { close(m_file); }
    OpenFile(const OpenFile&) = delete;
    void write(std::string_view data) const {
        while (!data.empty()) {
            const ssize_t n = ::write(m_file, data.data(), data.size());
            if (n > 0)
                data.remove_prefix(static_cast<std::size_t>(n));
            else if (n == 0 || errno != EINTR)
                fail();
        }
    }
    [[noreturn]] void fail() const { raise_unwritten(m_shown); }
    [[noreturn]] void fail(const std::string& why) const { raise_unwritten(m_shown, why); }
    operator int() const { return m_file; }

  private:
    std::string m_shown; // the name that the user knows
    int m_file;
};

std::string beside(const std::string& target) { return target + ".new"; }
std::string aside(const std::string& target) { return target + ".replaced"; }
constexpr const char *note_ending = ".saving", *hint_ending = ".saving-elsewhere";

// Two programs may write the same file at once. The lock keeps them out of each other's new file; one that was left
// behind by a program that was killed has no lock.
bool lock(const OpenFile& file, const std::string& path) {
    if (flock(file, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK) file.fail("another program is writing it");
    struct stat mine {
    }, there{};
    if (fstat(file, &mine) == 0 && !S_ISREG(mine.st_mode)) file.fail(path + " is no file");
    return stat(path.c_str(), &there) == 0 && mine.st_ino == there.st_ino;
}
void lock_beside(std::optional<OpenFile>& file, const std::string& target, const std::string& shown, int flags) {
    do file.emplace(beside(target), O_WRONLY | O_NOFOLLOW | O_NONBLOCK | flags, shown);
    while (!lock(*file, beside(target))); // else the other program has just put it in its place
}

// Complete on the disk, and still locked.
void write_beside(std::optional<OpenFile>& file, const std::string& target, const std::string& shown,
                  std::string_view data, const std::function<void()>& check) {
    lock_beside(file, target, shown, O_CREAT);
    try {
        check();
        if (struct stat old{}; stat(target.c_str(), &old) == 0) fchmod(*file, old.st_mode & 07777);
        if (ftruncate(*file, 0) != 0) file->fail();
        file->write(data);
        if (fsync(*file) != 0) file->fail();
    } catch (...) {
        std::remove(beside(target).c_str());
        throw;
    }
}

fs::path behind_links(fs::path path) { // also when nothing is there yet
    std::error_code e;
    for (int links = 0; links < 40 && fs::is_symlink(path, e); ++links)
        path = path.parent_path() / fs::read_symlink(path, e);
    return path;
}
fs::path folder_of(const fs::path& file) { return file.has_parent_path() ? file.parent_path() : fs::path("."); }
void sync_folder(const fs::path& folder) { // else a power cut may undo the renaming
    if (const int d = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC); d >= 0) {
        fsync(d);
        close(d);
    }
}

// Tells what a file holds from what it held before and will hold later, in a copy of its folder too.
std::string stamp(const std::string& path) {
    struct stat s {};
    if (stat(path.c_str(), &s) != 0) return "none";
    return std::to_string(s.st_size) + '@' + std::to_string(s.st_mtim.tv_sec) + '.' + std::to_string(s.st_mtim.tv_nsec);
}

bool move(const std::string& from, const std::string& to) { return std::rename(from.c_str(), to.c_str()) == 0; }
// The target and the file beside it. Some disks can't do it in one go: there the target goes aside for a moment.
bool exchange(const std::string& target) {
    const std::string other = beside(target), third = aside(target);
    if (renameat2(AT_FDCWD, other.c_str(), AT_FDCWD, target.c_str(), RENAME_EXCHANGE) == 0) return true;
    if (!move(target, third)) return false;
    const bool moved = move(other, target);
    if (moved && move(third, other)) return true;
    const int why = errno;
    if (moved) move(target, other);
    move(third, target);
    errno = why;
    return false;
}
void finish_exchange(const std::string& target) { // the program was killed in the middle of it
    std::error_code e;
    if (!fs::exists(aside(target), e)) return;
    if (!fs::exists(target, e))
        move(aside(target), target);
    else if (!fs::exists(beside(target), e))
        move(aside(target), beside(target));
}
} // namespace

// Unless it is for good, the old file then stands where the new one stood.
void NewFiles::File::put_in_place(bool for_good) {
    std::optional<OpenFile> locked;
    if (stamp(beside(target)) == fresh) lock_beside(locked, target, path, 0);
    if (!locked || stamp(beside(target)) != fresh) raise_unwritten(path, "another program is writing it");
    const bool replaces = !for_good && old != "none";
    if (!(replaces ? exchange(target) : move(beside(target), target))) locked->fail();
    place = replaces ? Place::exchanged : Place::moved;
}
void NewFiles::File::take_back() {
    if (place == Place::exchanged && stamp(beside(target)) == old && exchange(target))
        place = Place::beside;
    else if (place == Place::moved && old == "none" && move(target, beside(target)))
        place = Place::beside;
}

NewFiles::~NewFiles() {
    for (const File& f : m_files)
        if (f.place != File::Place::moved &&
            stamp(beside(f.target)) == (f.place == File::Place::beside ? f.fresh : f.old))
            std::remove(beside(f.target).c_str());
}
bool NewFiles::holds(const std::string& path) const { return std::ranges::count(m_files, path, &File::path) != 0; }

void NewFiles::write(const std::string& path, std::string_view data, const std::function<void()>& check) {
    std::error_code e;
    if (fs::exists(path, e) && !fs::is_regular_file(path, e)) { // a device, or a pipe that perhaps nobody ever reads
        const OpenFile open(path, O_WRONLY | O_NONBLOCK, path);
        fcntl(open, F_SETFL, O_WRONLY);
        return open.write(data);
    }
    const std::string target = behind_links(path); // a link stays a link
    if (fs::is_symlink(target, e)) raise_unwritten(path, "its links lead in a circle");
    if (IsWriteProtected(target)) raise_unwritten(path, "it is write-protected"); // replacing it would need no right
    std::optional<OpenFile> file;
    write_beside(file, target, path, data, check);
    std::erase_if(m_files, [&](const File& f) { return f.target == target; }); // it was written once more
    m_files.push_back({path, target, stamp(target), stamp(beside(target))});
}

namespace {
// Whoever opens one of the files waits until all are in place.
class Notes {
  public:
    Notes(const std::string& note, const std::string& shown) : m_note(note), m_shown(shown) {}
    Notes(const Notes&) = delete;
    ~Notes() {
        for (const auto& [path, locked] : m_hints) std::remove(path.c_str());
        if (m_isThere) std::remove(m_note.c_str());
    }
    void hint_in(const fs::path& folder) {
        const std::string path =
            folder / (fs::path(m_note).filename().string() + std::to_string(getpid()) + hint_ending);
        const OpenFile& hint =
            m_hints.try_emplace(path, path, O_CREAT | O_WRONLY | O_TRUNC | O_NOFOLLOW, m_shown).first->second;
        if (flock(hint, LOCK_EX | LOCK_NB) != 0) hint.fail("another program is writing it");
        hint.write(fs::path(m_note).lexically_proximate(folder).string());
        if (fsync(hint) != 0) hint.fail();
        sync_folder(folder);
    }
    void write(std::string_view list) { // from now on all will be put in place
        write_beside(m_locked, m_note, m_shown, list, [] {});
        m_isThere = move(beside(m_note), m_note);
        if (!m_isThere) {
            const int why = errno;
            std::remove(beside(m_note).c_str());
            m_locked->fail(std::strerror(why));
        }
        sync_folder(folder_of(m_note));
    }

  private:
    std::string m_note, m_shown;
    std::map<std::string, OpenFile> m_hints;
    std::optional<OpenFile> m_locked;
    bool m_isThere = false;
};
} // namespace

void NewFiles::put_in_place() {
    if (m_files.empty()) return;
    const fs::path home = folder_of(m_files.back().target);
    std::set<fs::path> folders;
    for (const File& f : m_files) folders.insert(folder_of(f.target));
    Notes notes(m_files.back().target + note_ending, m_files.back().path);
    if (m_files.size() > 1) {
        for (const fs::path& folder : folders)
            if (folder != home) notes.hint_in(folder);
        notes.write(list(home));
    }
    try {
        for (File& f : m_files) f.put_in_place(&f == &m_files.back());
    } catch (...) {
        for (File& f : m_files) f.take_back();
        throw;
    }
    for (const fs::path& folder : folders) sync_folder(folder);
}

// ---- after a program was killed -----------------------------------------------------------------------------------

std::string NewFiles::list(const fs::path& folder) const {
    std::string all;
    for (const File& f : m_files)
        for (const std::string& field : {f.old, f.fresh, fs::path(f.target).lexically_proximate(folder).string()})
            all += field + '\0';
    return all;
}
// Until the program that wrote the note has done its work, or is no more. False: it has done it.
static bool wait_for(std::optional<OpenFile>& locked, const fs::path& note) {
    if (!fs::is_regular_file(note)) return false;
    locked.emplace(note, O_RDWR, note);
    return flock(*locked, LOCK_EX) == 0 && fs::exists(note);
}
static void finish(const fs::path& note) {
    std::optional<OpenFile> locked;
    if (!wait_for(locked, note)) return;
    std::istringstream list(ReadFile(note));
    std::vector<std::string> due;
    bool fits = true; // else somebody has put other files there since
    for (std::string old, fresh, name;
         std::getline(list, old, '\0') && std::getline(list, fresh, '\0') && std::getline(list, name, '\0');) {
        const std::string target = note.parent_path() / name;
        finish_exchange(target);
        const std::string now = stamp(target);
        if (now == fresh) {
            if (stamp(beside(target)) == old) std::remove(beside(target).c_str());
            continue;
        }
        fits = fits && now == old && stamp(beside(target)) == fresh;
        due.push_back(target);
    }
    const std::string saved = note.string().substr(0, note.string().size() - std::strlen(note_ending));
    if (fits)
        for (const std::string& target : due)
            if (!move(beside(target), target)) raise_unwritten(target);
    if (!due.empty())
        ERROR_log(fits ? "The saving of " + saved + " had been interrupted, and is complete now"
                       : "The saving of " + saved + " was interrupted, and some of its files have been replaced since");
    std::remove(note.c_str());
}
static void finish_elsewhere(const fs::path& hint) {
    std::optional<OpenFile> locked;
    if (!wait_for(locked, hint)) return;
    finish(hint.parent_path() / ReadFile(hint));
    std::remove(hint.c_str());
}
void FinishNewFiles(const std::string& path) {
    const std::string target = behind_links(path);
    std::error_code e;
    if (!fs::exists(beside(target), e) && !fs::exists(aside(target), e)) return;
    const fs::path folder = folder_of(target);
    for (const std::string& name : CFI_list_files(folder))
        if (name.ends_with(note_ending))
            finish(folder / name);
        else if (name.ends_with(hint_ending))
            finish_elsewhere(folder / name);
}
