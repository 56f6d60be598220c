// A file that is written beside the old one, and takes its place as a whole.
#pragma once
#include <filesystem>
#include <string>
#include <string_view>

// One program after the other: from the last look at an old file until the new one stands in its place.
class Turn {
  public:
    Turn();
    Turn(const Turn&) = delete;
    ~Turn();

  private:
    int m_socket;
};

bool write_all(int file, std::string_view data); // false leaves the cause in errno

class NewFile {
  public:
    // Complete on the disk, under a name that tells of its target, and that nothing else has.
    NewFile(const std::string& path, const std::string& id, std::string_view data);
    NewFile(const NewFile&) = delete;
    ~NewFile(); // unless it was put in its place, it goes
    void put_in_place();
    static void
    check(const std::string& path); // that it could be made; a program that is killed meanwhile leaves nothing
    const std::filesystem::path& target() const { return m_target; } // behind links: a link stays a link

    static std::string new_id();
    // What belongs to the target for a while: its name, the id, and what it is.
    static std::string short_name(const std::filesystem::path& target);
    static std::filesystem::path beside(const std::filesystem::path& target, const std::string& id, const char* what);
    static void sync_folder_of(const std::filesystem::path&); // else a power cut may undo the renaming
    [[noreturn]] static void raise_unwritten(const std::string& path);
    [[noreturn]] static void raise_unwritten(const std::string& path, const std::string& why);

  private:
    std::string m_path; // as the user knows it
    std::filesystem::path m_target, m_file;
};
