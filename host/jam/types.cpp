// Values in C cells, and the enumerations that are known by name.
#include "host/jam/wording.h"
#include "host/system/error.h"
#include "host/system/lasting.h"
#include "host/system/memory.h"
#include "host/system/numbers.h"
#include <algorithm>
#include <map>

namespace KYR::JAM {

// ---- enumerations -------------------------------------------------------------------------------------------------

static Lasting<std::vector<const Enumeration*>> enumerations;

static std::vector<std::pair<std::string, int>> read_members(std::string_view text) {
    std::vector<std::pair<std::string, int>> out;
    int value = 0;
    for (const std::string& item : STR_split(text, ',')) {
        const auto equals = item.find('=');
        if (equals != item.npos) value = PlainNumber<int>(STR_trim(item.substr(equals + 1))).value();
        out.emplace_back(STR_trim(item.substr(0, equals)), value++);
    }
    return out;
}

Enumeration::Enumeration(const char* n, std::string_view m) : name(n), members(read_members(m)) {
    enumerations().push_back(this);
}
Enumeration::~Enumeration() { std::erase(enumerations(), this); }
std::vector<const Enumeration*> Enumeration::all() { return enumerations(); }

// ---- C cells ------------------------------------------------------------------------------------------------------

void wrong_kind(std::string_view expected) {
    ERROR_raise(Fault::wrong_argument, "An argument is of the wrong kind: expected " + std::string(expected));
}

OM::Object* object(const Value& v) {
    const tag_t t = As<tag_t>::from(v);
    OM::Object* o = OM::find(t);
    if (t && !o) ERROR_raise(Fault::wrong_argument, "The object of an argument does not exist any more");
    return o;
}

// f(field, its offset), as a C compiler lays them out; answers the end of the last one.
template <class F> static std::size_t each_field(const std::vector<Field>& fields, const F& f) {
    std::size_t at = 0;
    for (const Field& field : fields) {
        at = (at + field.type.align - 1) / field.type.align * field.type.align;
        f(field, at);
        at += field.type.size;
    }
    return at;
}
Type structure(const char* name, const std::vector<Field>& fields) {
    Type t{Kind::Struct, name};
    t.fields = &fields;
    const std::size_t end =
        each_field(fields, [&](const Field& f, std::size_t) { t.align = std::max(t.align, f.type.align); });
    t.size = (end + t.align - 1) / t.align * t.align;
    return t;
}

template <class T> static T read(const void* cell) {
    T v;
    std::memcpy(&v, cell, sizeof v);
    return v;
}
template <class T> static void write(void* cell, T v) { std::memcpy(cell, &v, sizeof v); }

static Value load_plain(const PlainCell& c) {
    if (c.kind == PlainCell::logical) return c.number != 0;
    if (c.kind == PlainCell::whole) return static_cast<int>(c.number);
    if (c.kind == PlainCell::real) return c.number;
    return c.kind == PlainCell::text && c.string ? Value(std::string(c.string)) : Value();
}
static PlainCell plain_cell(const Value& v) {
    if (const auto* b = std::get_if<bool>(&v)) return {PlainCell::logical, *b ? 1.0 : 0.0, nullptr};
    if (const auto* i = std::get_if<int>(&v)) return {PlainCell::whole, static_cast<double>(*i), nullptr};
    if (const auto* d = std::get_if<double>(&v)) return {PlainCell::real, *d, nullptr};
    if (const auto* s = std::get_if<std::string>(&v)) return {PlainCell::text, 0, SM_string_copy(*s)};
    return {PlainCell::nothing, 0, nullptr};
}

Value load(const Type& t, const void* cell) {
    switch (t.kind) {
    case Kind::Int:
    case Kind::Enum:
        return read<int>(cell);
    case Kind::Double:
        return read<double>(cell);
    case Kind::Logical:
        return read<unsigned char>(cell) != 0;
    case Kind::Tag:
        return Tag{read<tag_t>(cell)};
    case Kind::Ptr:
        return Tag{OM_ask_object_tag(read<const OM::Object*>(cell))};
    case Kind::String: {
        const char* s = read<const char*>(cell);
        if (!s && *t.name) return {}; // it may be left out
        return std::string(s ? s : "");
    }
    case Kind::Struct: {
        Values out;
        each_field(*t.fields, [&](const Field& f, std::size_t at) {
            out.push_back(load(f.type, static_cast<const char*>(cell) + at));
        });
        return out;
    }
    case Kind::Plain:
        return load_plain(read<PlainCell>(cell));
    case Kind::Function:
        break;
    }
    return {};
}

void store(const Type& t, const Value& v, void* cell) {
    switch (t.kind) {
    case Kind::Int:
    case Kind::Enum:
        return write(cell, As<int>::from(v));
    case Kind::Double:
        return write(cell, As<double>::from(v));
    case Kind::Logical:
        return write(cell, As<bool>::from(v));
    case Kind::Tag:
        return write(cell, As<tag_t>::from(v));
    case Kind::Ptr:
        return write(cell, object(v));
    case Kind::String:
        return write(cell, SM_string_copy(As<std::string>::from(v)));
    case Kind::Struct: {
        const auto* fields = std::get_if<Values>(&v);
        if (!fields || fields->size() != t.fields->size()) wrong_kind(t.name);
        auto value = fields->begin();
        each_field(*t.fields, [&](const Field& f, std::size_t at) {
            const Value& own = *value++;
            if (own.index() != 0 || f.type.kind == Kind::Tag || f.type.kind == Kind::Ptr)
                store(f.type, own, static_cast<char*>(cell) + at);
        });
        return;
    }
    case Kind::Plain:
        return write(cell, plain_cell(v));
    case Kind::Function:
        break;
    }
}

std::string type_text(const Type& t) {
    if (t.array) return "[" + type_text(t.one()) + "]";
    if (t.kind == Kind::Function && t.element) return "function(" + std::string(t.element) + ")";
    static const std::map<Kind, const char*> plain{{Kind::Int, "whole number"},      {Kind::Double, "number"},
                                                   {Kind::Logical, "true or false"}, {Kind::String, "text"},
                                                   {Kind::Function, "function"},     {Kind::Plain, "any value"}};
    const auto i = plain.find(t.kind);
    return i == plain.end() ? t.name : i->second;
}
} // namespace KYR::JAM
