// The two folders, as the build tells them.
#include "tests/places.h"
#include "tests/folder.h"
#include <optional>

namespace {
// Tests write these names into lines for a shell, which ends a word at a blank. There a link stands for the folder.
class PlainName {
  public:
    explicit PlainName(const std::string& folder) : m_name(folder) {
        if (folder.find_first_of(" '\"()&;$") == folder.npos) return;
        m_name = m_link.emplace() / "folder";
        std::filesystem::create_directory_symlink(folder, m_name);
    }
    std::string operator/(const std::string& path) const { return m_name + "/" + path; }

  private:
    std::string m_name;
    std::optional<TemporaryFolder> m_link;
};
} // namespace

std::string in_tree(const std::string& path) {
    static const PlainName folder(SOURCE_FOLDER);
    return folder / path;
}
std::string in_build(const std::string& path) {
    static const PlainName folder(BUILD_FOLDER);
    return folder / path;
}
