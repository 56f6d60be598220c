// XML documents by libxml2's writer, which escapes values but leaves names and forbidden characters to its caller.
#include "host/system/xml.h"
#include "host/system/error.h"
#include "host/system/utf8.h"
#include <libxml/tree.h>
#include <libxml/xmlwriter.h>
#include <utility>

namespace {
const xmlChar* chars(const std::string& s) { return reinterpret_cast<const xmlChar*>(s.c_str()); }
void check(int result) {
    if (result < 0) ERROR_raise(Fault::file_unusable, "The XML document could not be made");
}

struct Name { // "a:b" has a prefix
    std::string prefix, local;
    explicit Name(std::string_view any) : local(XmlName(any)) {
        if (const auto colon = local.find(':'); colon != local.npos) {
            prefix = local.substr(0, colon);
            local.erase(0, colon + 1);
        }
    }
    const xmlChar* ask_prefix() const { return prefix.empty() ? nullptr : chars(prefix); }
};
const std::string any_namespace = "/";
} // namespace

struct XmlWriter::Document {
    std::unique_ptr<xmlBuffer, decltype(&xmlBufferFree)> text{xmlBufferCreate(), &xmlBufferFree};
    std::unique_ptr<xmlTextWriter, decltype(&xmlFreeTextWriter)> writer{xmlNewTextWriterMemory(text.get(), 0),
                                                                        &xmlFreeTextWriter};
    std::vector<std::set<std::string>> declared; // prefixes, by each open element

    // Null where the prefix is known already; else the name brings its declaration along.
    const xmlChar* MissingNamespace(const std::string& prefix) {
        const auto knows_it = [&](const std::set<std::string>& known) { return known.contains(prefix); };
        if (prefix.empty() || std::ranges::any_of(declared, knows_it)) return nullptr;
        declared.back().insert(prefix);
        return chars(any_namespace);
    }
};

XmlWriter::XmlWriter(std::string_view root) : m_document(new Document), m_root(root) {
    if (!m_document->writer) check(-1);
    xmlTextWriterSetIndent(m_document->writer.get(), 1);
    check(xmlTextWriterStartDocument(m_document->writer.get(), "1.0", "UTF-8", nullptr));
}
XmlWriter::~XmlWriter() = default;

void XmlWriter::start_root() {
    if (!m_root.empty()) Open(std::exchange(m_root, {}));
}
void XmlWriter::Pi(std::string_view name, std::string_view data) {
    std::string text = XmlText(data);
    for (std::size_t i; (i = text.find("?>")) != text.npos;) text.erase(i, 1); // would end the instruction
    check(xmlTextWriterWritePI(m_document->writer.get(), chars(XmlName(name)), chars(text)));
}
void XmlWriter::Open(std::string_view name) {
    start_root();
    const Name n(name);
    m_document->declared.emplace_back();
    check(xmlTextWriterStartElementNS(m_document->writer.get(), n.ask_prefix(), chars(n.local),
                                      m_document->MissingNamespace(n.prefix)));
}
void XmlWriter::Attr(std::string_view name, std::string_view value) {
    start_root();
    const Name n(name);
    check(xmlTextWriterWriteAttributeNS(m_document->writer.get(), n.ask_prefix(), chars(n.local),
                                        m_document->MissingNamespace(n.prefix), chars(XmlText(value))));
}
void XmlWriter::Declare(std::string_view prefix) {
    const std::string name = XmlName(prefix);
    if (m_document->MissingNamespace(name))
        check(xmlTextWriterWriteAttribute(m_document->writer.get(), chars("xmlns:" + name), chars(any_namespace)));
}
void XmlWriter::Close() {
    check(xmlTextWriterEndElement(m_document->writer.get()));
    m_document->declared.pop_back();
}
std::string XmlWriter::Finish() {
    start_root();
    check(xmlTextWriterEndDocument(m_document->writer.get()));
    check(xmlTextWriterFlush(m_document->writer.get()));
    return reinterpret_cast<const char*>(xmlBufferContent(m_document->text.get()));
}

std::string XmlName(std::string_view any) {
    std::string name;
    bool prefixed = false, starts = true;
    for (std::size_t i = 0; i < any.size();) {
        const std::size_t begin = i;
        const bool valid = KYR::Utf8::next(any, i) != KYR::Utf8::invalid;
        const std::string c(valid ? any.substr(begin, i - begin) : "_");
        if (c == ":" && !prefixed && !starts && i < any.size() && !name.starts_with("xml")) {
            name += c;
            prefixed = starts = true;
            continue;
        }
        const bool may_start = xmlValidateNCName(chars(c), 0) == 0;
        const bool may_follow = may_start || xmlValidateNCName(chars("_" + c), 0) == 0;
        if (starts && !may_start && may_follow) name += '_';
        name += may_follow ? c : "_";
        starts = false;
    }
    return name.empty() || name == "xmlns" ? "_" + name : name; // that one would declare a namespace
}

std::string XmlText(std::string_view any) {
    std::string text;
    for (std::size_t i = 0; i < any.size();) {
        const std::size_t begin = i;
        const char32_t c = KYR::Utf8::next(any, i);
        const bool allowed =
            c >= 0x20 ? c != 0xFFFE && c != 0xFFFF && c != KYR::Utf8::invalid : c == '\t' || c == '\n' || c == '\r';
        if (allowed) text.append(any, begin, i - begin);
    }
    return text;
}
std::string XmlEscaped(std::string_view any, std::string_view special) {
    std::string out;
    for (const char c : XmlText(any))
        if (special.find(c) == special.npos)
            out += c;
        else
            out += c == '"'    ? "&quot;"
                   : c == '&'  ? "&amp;"
                   : c == '\'' ? "&apos;"
                   : c == '<'  ? "&lt;"
                   : c == '>'  ? "&gt;"
                               : "&#10;";
    return out;
}
