// Part files that take the places of the old ones together or not at all.
//
// Each new file names a note that lies beside the last one of them. While the note is there, the old files count, which
// wait beside the new ones; taking the note away makes all of them valid at once. So whoever opens a part, also after
// the program was killed, finds one state, and has nothing to put in order. The next save of a part does that.
#pragma once
#include "host/system/new_file.h"
#include <cstdio>
#include <functional>
#include <map>
#include <memory>
#include <optional>

namespace KYR::OM {
class NewParts {
  public:
    explicit NewParts(const std::filesystem::path& last); // that file is written after all others
    NewParts(const NewParts&) = delete;
    ~NewParts(); // what is not in its place yet goes, and the old files stay

    std::string write(const std::string& image, const std::filesystem::path&); // its seal
    bool holds(const std::filesystem::path& file) const { return m_files.contains(file); }
    // `check` runs while no other program can replace the old files; when it raises, they stay.
    void put_in_place(const std::function<void()>& check);

  private:
    void keep_old_files();
    void sync_folders() const;

    std::optional<Turn> m_turn;
    std::string m_id = NewFile::new_id();
    std::filesystem::path m_last, m_note;
    std::unique_ptr<std::FILE, int (*)(std::FILE*)> m_list{nullptr,
                                                           &std::fclose}; // locked as long as this program lives
    std::map<std::filesystem::path, NewFile> m_files;
};

std::string read_part_file(const std::filesystem::path&);
// The seal of a part file; nothing for a file that holds nothing to lose.
std::optional<std::string> end_of_file(const std::filesystem::path&);
// Not when only an interrupted save has put it there.
bool is_there(const std::filesystem::path&);
} // namespace KYR::OM
