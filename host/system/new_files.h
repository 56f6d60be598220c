// Files that take the places of the old ones together, such as the parts that one save writes.
#pragma once
#include <filesystem>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

class NewFiles {
  public:
    NewFiles() = default;
    NewFiles(const NewFiles&) = delete;
    ~NewFiles(); // what is not in its place yet goes, and the old files stay
    // Puts the data beside the old file, complete on the disk. `check` runs while no other program can write the file
    // this way; when it raises, nothing is written.
    void write(const std::string& path, std::string_view data, const std::function<void()>& check);
    bool holds(const std::string& path) const;
    void put_in_place(); // all of them; when one cannot be, the old ones come back

  private:
    struct File {
        std::string path, target; // as the user knows it, and behind links
        std::string old, fresh;   // their stamps
        enum class Place { beside, exchanged, moved } place = Place::beside;

        void put_in_place(bool for_good);
        void take_back();
    };
    std::string list(const std::filesystem::path& folder) const; // with their stamps, to finish the work later
    std::vector<File> m_files;
};
// Before a file is read: when a program was killed while it put this one and others in place, the rest follows now.
void FinishNewFiles(const std::string& path);
