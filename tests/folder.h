// An empty folder for the files of one test or bench, which goes with all that is in it.
#pragma once
#include <cstdlib>
#include <filesystem>
#include <string>

class TemporaryFolder : public std::filesystem::path {
  public:
    TemporaryFolder() : path(made()) {}
    ~TemporaryFolder() { std::filesystem::remove_all(*this); }
    TemporaryFolder(const TemporaryFolder&) = delete;

  private:
    static std::string made() {
        std::string name = std::filesystem::temp_directory_path() / ("seam_" + std::string(6, 'X'));
        if (!mkdtemp(name.data()))
            throw std::filesystem::filesystem_error("mkdtemp", name, {errno, std::generic_category()});
        return name;
    }
};
