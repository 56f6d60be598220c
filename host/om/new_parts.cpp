// Puts part files in their places together, and tells which files count when that was interrupted.
#include "host/om/new_parts.h"
#include "host/om/sealed.h"
#include "host/system/child.h"
#include "host/system/error.h"
#include "host/system/files.h"
#include <fstream>
#include <set>
#include <sstream>
#include <sys/file.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace KYR::OM {
namespace {
// Renaming a note from the first ending to the second finishes a save: the parts still name the
// first, which is then gone, so note_against() finds nothing and the new files count.
constexpr const char *unfinished = "saving", *finished = "saved";
constexpr std::string_view first_line = "Seam is saving these parts together:\n";

// The stem of that example is "top.prt.ID", whose extension is ".ID", and the dot is cut off.
// Without a second ending the answer is empty.
std::string id_of(const fs::path& note) { // "top.prt.ID.saving"
    const std::string id = note.stem().extension().string();
    return id.empty() ? id : id.substr(1);
}
fs::path old_beside(const fs::path& part, const fs::path& note) { return NewFile::beside(part, id_of(note), "old"); }

// The note that the file names, if it is there.
fs::path note_against(const fs::path& part, std::string_view end) {
    const std::string_view name = note_in(end);
    const fs::path note = part.parent_path() / name;
    std::error_code e;
    return !name.empty() && fs::is_regular_file(note, e) ? note : fs::path();
}
std::optional<std::string> read_end(const fs::path& path) {
    std::error_code e;
    const auto size = fs::is_regular_file(path, e) ? fs::file_size(path, e) : 0;
    if (e || !size) return {};
    std::string end(std::min<std::uintmax_t>(size, longest_end), '\0');
    std::ifstream(path, std::ios::binary)
        .seekg(-static_cast<std::streamoff>(end.size()), std::ios::end)
        .read(end.data(), static_cast<std::streamsize>(end.size()));
    return end;
}
fs::path note_against(const fs::path& part) { return note_against(part, read_end(part).value_or("")); }

// All that the note lists is as it was before, unless the save was finished; and what was made for it goes. Where that
// cannot be, the note stays, and the old files count.
void clear(const fs::path& note) {
    const std::string text = ReadFile(note);
    std::istringstream list(text.substr(std::min(text.size(), first_line.size()))); // it is shorter on a full disk
    std::error_code e, same;
    // Names end with a null character. One that the end of the file cuts short sets eof and is
    // passed over, as its entry was not written completely.
    for (std::string name; std::getline(list, name, '\0') && !list.eof();) {
        const fs::path part = note.parent_path() / name, old = old_beside(part, note);
        // True when the new file is in its place and the save unfinished. A part that does not
        // name this note is still the old file, or belongs to a finished save, and stays.
        if (const fs::path against = note_against(part); !against.empty() && fs::equivalent(against, note, same)) {
            // An empty old file is the mark of keep_old_files() that there was no part before, so
            // the new one is removed instead of replaced.
            if (fs::is_empty(old, e))
                fs::remove(part, e);
            else if (!e)
                fs::rename(old, part, e);
            if (e) return;
        }
        fs::remove(NewFile::beside(part, id_of(note), "new"), e);
        fs::remove(old, e);
    }
    // Last, because the old files count through the note until the parts are put back.
    fs::remove(note, e);
}
bool has_name_of_note(const fs::path& file) {
    const std::string id = id_of(file), what = file.extension().string().substr(file.has_extension());
    return (what == unfinished || what == finished) && id.size() == 16 &&
           id.find_first_not_of("0123456789abcdef") == id.npos;
}
void clear_if_left(const fs::path& note) { // by a program that was killed
    std::error_code e;
    if (!has_name_of_note(note) || !fs::is_regular_file(fs::symlink_status(note, e))) return;
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(std::fopen(note.c_str(), "r+e"), &std::fclose);
    // The writer holds this lock while it lives, so failing to get it means that the save may
    // still be going on.
    if (!file || flock(fileno(file.get()), LOCK_EX | LOCK_NB) != 0) return;
    // The second test takes in a note whose writer was killed before the first line was whole,
    // also an empty one.
    if (const std::string text = ReadFile(note); text.starts_with(first_line) || first_line.starts_with(text))
        clear(note);
}
} // namespace

NewParts::NewParts(const fs::path& last) : m_last(last), m_note(NewFile::beside(last, m_id, unfinished)) {
    EndIfChild();
    m_list.reset(std::fopen(m_note.c_str(), "wxe"));
    if (!m_list) NewFile::raise_unwritten(last);
    flock(fileno(m_list.get()), LOCK_EX | LOCK_NB);
    std::fwrite(first_line.data(), 1, first_line.size(), m_list.get());
    std::fflush(m_list.get());
}
NewParts::~NewParts() {
    // The new files go first, then clear() puts back the old ones. m_list is still open meanwhile,
    // which keeps the lock on the note.
    m_files.clear();
    try {
        clear(m_note);
    } catch (...) { ERROR_acknowledge(); }
}

std::string NewParts::write(const std::string& image, const fs::path& path) {
    const bool alone = path == m_last && m_files.empty();
    const std::string file = sealed(image, alone ? "" : m_note.lexically_proximate(path.parent_path()).string());
    const std::string name = path.lexically_proximate(m_last.parent_path()).string();
    // Listed before the new file is made, so that clear() finds it if the program is killed in
    // between. The terminating null is written too, as the separator.
    if (std::fwrite(name.c_str(), 1, name.size() + 1, m_list.get()) != name.size() + 1 ||
        std::fflush(m_list.get()) != 0)
        NewFile::raise_unwritten(path);
    m_files.erase(path); // it is written once more
    m_files.try_emplace(path, path, m_id, file);
    return end_of(file);
}

void NewParts::sync_folders() const {
    std::set<fs::path> folders;
    for (const auto& [path, file] : m_files)
        if (folders.insert(path.parent_path()).second) NewFile::sync_folder_of(path);
}
void NewParts::keep_old_files() {
    for (const auto& [path, file] : m_files) {
        const fs::path old = old_beside(path, m_note);
        std::error_code e;
        if (!fs::exists(path, e)) {
            if (!std::ofstream(old)) NewFile::raise_unwritten(path); // an empty file: there was none
            continue;
        }
        fs::create_hard_link(path, old, e);
        if (e) fs::copy_file(path, old, e); // some disks know no links
        if (e) NewFile::raise_unwritten(path, e.message());
    }
    // The list and the old files must be on disk before the first part is replaced; otherwise a
    // crash could leave new files without a way back.
    if (fsync(fileno(m_list.get())) != 0) NewFile::raise_unwritten(m_last);
    sync_folders();
}
void NewParts::put_in_place(const std::function<void()>& check) {
    m_turn.emplace();
    for (const std::string& name : CFI_list_files(m_last.parent_path()))
        if (name.starts_with(NewFile::short_name(m_last))) clear_if_left(m_last.parent_path() / name);
    for (const auto& [path, file] : m_files) {
        clear_if_left(note_against(path));
        if (!note_against(path).empty()) NewFile::raise_unwritten(path, "another program is writing it");
    }
    check();
    const bool several = m_files.size() > 1;
    if (several) keep_old_files();
    for (auto& [path, file] : m_files) file.put_in_place();
    // The new names reach the disk before the note is renamed, else a crash could leave a finished
    // save with some parts still old.
    sync_folders();
    if (!several) return;
    const fs::path done = NewFile::beside(m_last, m_id, finished);
    // This one rename makes the new files valid together. m_note follows it, so that the
    // destructor finds the note and takes away the old files with it.
    if (std::rename(m_note.c_str(), done.c_str()) != 0) NewFile::raise_unwritten(m_last);
    m_note = done;
    NewFile::sync_folder_of(m_last);
}

// ---- reading --------------------------------------------------------------------------------------------------------

std::string read_part_file(const fs::path& path) {
    std::string file = ReadFile(path);
    const fs::path note = note_against(path, file);
    if (note.empty()) return file;
    try {
        return ReadFile(old_beside(path, note));
    } catch (const Error::Exception&) { return file; } // the save has just come to its end
}
std::optional<std::string> end_of_file(const fs::path& path) {
    std::optional<std::string> end = read_end(path);
    if (!end) return end;
    std::error_code e;
    if (const fs::path note = note_against(path, *end); !note.empty())
        if (const fs::path old = old_beside(path, note); fs::exists(old, e)) end = read_end(old);
    return end ? std::optional(end_of(*end)) : end;
}
bool is_there(const fs::path& path) {
    if (!fs::exists(path)) return false; // raises when nobody can tell
    std::error_code e;
    const fs::path note = note_against(path);
    // is_empty() sets `e` when the old file is gone, as it is once the save has come to its end;
    // then the part is there.
    return note.empty() || !fs::is_empty(old_beside(path, note), e) || e;
}
} // namespace KYR::OM
