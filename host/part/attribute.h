// User attributes: titled values that users, scripts and the module write on objects. They keep their order.
#pragma once
#include "host/system/tag.h"
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace KYR {
class ENTITY;
}

namespace KYR::Attr {
enum class Type { none = 0, null = 1, logical = 2, integer = 3, real = 4, string = 5, time = 6, any = 100 };

struct Time {
    int year{}, month{}, day{}, hour{}, minute{}, second{};
    bool operator==(const Time&) const = default;
};

struct Desc {
    std::string title, alias, category;
    Type type = Type::null;
    int unit = 0; // UNIT_type
    bool locked = false, required = false;
    bool set = true;           // false: the attribute is known but has no value yet
    bool in_base_unit = false; // the value is in millimetres already: true of everything that was read from an object

    void SetUnitType(int u) { // the value that goes with this descriptor is in `u`
        unit = u;
        in_base_unit = false;
    }
    const std::string& GetAlias() const { return alias; }
    bool operator==(const Desc&) const = default;
};

using Value = std::variant<std::monostate, bool, int, double, std::string, Time>;

class Attr {
  public:
    Desc desc;
    Value value;

    Attr() = default;
    Attr(std::string title, Value);                                 // the type follows from the value
    void SetLockedNow(bool locked = true) { desc.locked = locked; } // stops users and scripts, never the module
    bool operator==(const Attr&) const = default;

    void pack(std::string&) const;
    void unpack(std::string_view&);
};

// Titles compare byte for byte. An occurrence of an entity reads and writes the attributes of its prototype; a part
// occurrence has its own; a sub-object shares those of the entity that owns it.
std::optional<Attr> GetUserAttribute(tag_t, std::string_view title, Type = Type::any);
bool HasUserAttribute(tag_t, std::string_view title, Type = Type::any);
std::optional<std::string> GetText(tag_t, std::string_view title); // nothing: it has none, or no text
// Replaces an attribute of the same title at its place, whatever its type was.
void SetUserAttribute(tag_t, Attr);
void SetUserAttribute(tag_t, const std::string& title, int);
void SetUserAttribute(tag_t, const std::string& title, double, int unit = 0);
void SetUserAttribute(tag_t, const std::string& title, bool);
void SetUserAttribute(tag_t, const std::string& title, const char*);
void SetUserAttribute(tag_t, const std::string& title, const std::string&);
void SetNullUserAttribute(tag_t, const std::string& title);
bool RemoveUserAttribute(tag_t, std::string_view title, Type = Type::any); // only when the type matches
void RemoveUserAttributes(tag_t);
void CopyUserAttributes(tag_t from, tag_t to, bool overwrite);

// Over the attributes as they were when it was made.
class Iterator {
  public:
    explicit Iterator(tag_t, bool include_unset = false);
    std::optional<Attr> GetNext();

  private:
    std::vector<Attr> m_attributes;
    std::size_t m_next = 0;
};

struct Titles {
    std::vector<std::string> first, second; // all, and those that have a value
};
Titles GetTitlesFromAlias(tag_t, std::string_view alias);

// Raised after a write (also of the same value), before a removal, and after it; not by undo and not while loading.
// The record of the call is a Change.
extern const int ADD_USER_ATTRIBUTE_REASON, PRE_REMOVE_USER_ATTRIBUTE_REASON, POST_REMOVE_USER_ATTRIBUTE_REASON;
struct Change {
    tag_t object, part;
    Desc desc;
    bool through_occurrence;
};
} // namespace KYR::Attr
