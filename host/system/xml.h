// Writing XML that every parser can read, whatever the names and texts that users gave.
#pragma once
#include <memory>
#include <string>
#include <string_view>

class XmlWriter {
  public:
    explicit XmlWriter(std::string_view root);
    ~XmlWriter();
    void Pi(std::string_view name, std::string_view data); // before anything is written into the root
    void Open(std::string_view name);
    void Attr(std::string_view name, std::string_view value);
    void Declare(std::string_view prefix); // of names within the open element
    void Close();
    std::string Finish(); // the whole document

  private:
    void start_root();
    struct Document;
    std::unique_ptr<Document> m_document;
    std::string m_root;
};

std::string XmlName(std::string_view); // a valid name, with one prefix at most
std::string XmlText(std::string_view); // without the characters that XML forbids
// The same, with entities for those of the text that are among the special ones: some of "&'<> and the end of a line.
std::string XmlEscaped(std::string_view, std::string_view special);
