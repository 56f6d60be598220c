// What a member of an object can be: plain values, texts, references, and arrays of them; and how each is read,
// written and searched for references.
#pragma once
#include "host/system/lists.h"
#include <cstdint>
#include <cstring>
#include <functional>
#include <limits>
#include <new>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <variant>
#include <vector>

namespace KYR::OM {
class Object;
Object* find(tag_t); // null: no object, deleted, or its part is not loaded
struct Class;
bool is_a(const Object&, const Class&);

enum class Reference { two_way, made, owned, one_way, kernel };

struct TagHolder {
    tag_t tag = 0;
    bool operator==(const TagHolder&) const = default;
};
template <class T, Reference K> struct ReferenceTo : TagHolder {
    using Named = T;
    ReferenceTo() = default;
    ReferenceTo(const T* p) : TagHolder{p ? p->ask_tag() : 0} {}
    static ReferenceTo of(tag_t t) {
        ReferenceTo r;
        r.tag = t;
        return r;
    }
    // Null also when the tag stands for something else, as after another part was put back to an older state.
    T* get() const {
        Object* const o = find(tag);
        return o && is_a(*o, T::ThisClass()) ? static_cast<T*>(o) : nullptr;
    }
    operator T*() const { return get(); }
    T* operator->() const { return get(); }
    explicit operator bool() const { return get() != nullptr; }
};
// Reads null once the object is deleted, and the object again after an undo.
template <class T> using Ref = ReferenceTo<T, Reference::two_way>;
// The same, to an object that a feature has made.
template <class T> using Made = ReferenceTo<T, Reference::made>;
// A reference to an object that is deleted and copied with its owner.
template <class T> using Owned = ReferenceTo<T, Reference::owned>;
// A tag that does not count as a reference, but is mapped on load and copy.
struct Tag : TagHolder {
    Tag(tag_t t = 0) : TagHolder{t} {}
    operator tag_t() const { return tag; }
};

struct Bytes {
    std::string data;
    bool operator==(const Bytes&) const = default;
};
using Value = std::variant<std::monostate, std::int64_t, double, std::string, Bytes>;
using ReferenceVisitor = std::function<void(std::uint32_t&, Reference)>;

template <class T> struct is_vector : std::false_type {};
template <class T> struct is_vector<std::vector<T>> : std::true_type {};
template <class T> inline constexpr bool is_reference = false;
template <class T, Reference K> inline constexpr bool is_reference<ReferenceTo<T, K>> = true;
template <> inline constexpr bool is_reference<Tag> = true;
template <> inline constexpr bool is_reference<BV_ENTITY_t> = true;
template <class T> constexpr Reference kind_of(const T&) {
    if constexpr (std::is_same_v<T, Tag>)
        return Reference::one_way;
    else
        return Reference::kernel;
}
template <class T, Reference K> constexpr Reference kind_of(const ReferenceTo<T, K>&) { return K; }

template <class T> constexpr bool holds_references() {
    if constexpr (is_vector<T>::value)
        return holds_references<typename T::value_type>();
    else
        return is_reference<T>;
}
// The class of what a member's references stand for; null: no references, or to objects of any class.
template <class T> constexpr auto named_class() -> const Class& (*)() {
    if constexpr (is_vector<T>::value)
        return named_class<typename T::value_type>();
    else if constexpr (requires { typename T::Named; })
        return &T::Named::ThisClass;
    else
        return nullptr;
}
template <class T, class F> void visit_references(T& v, const F& f) {
    if constexpr (std::is_same_v<T, BV_ENTITY_t>) {
        auto n = static_cast<std::uint32_t>(v);
        f(n, Reference::kernel);
        v = static_cast<BV_ENTITY_t>(n);
    } else if constexpr (is_reference<T>)
        f(v.tag, kind_of(v));
    else if constexpr (is_vector<T>::value)
        for (auto&& e : v) visit_references(e, f);
}

[[noreturn]] void raise_damaged_value();

// A record with members of several kinds lists them, or those that count: template <class R, class F> static void
// members(R& record, const F& f) { f(record.one, record.other); }. Else it packs itself: void pack(std::string&) const,
// void unpack(std::string_view&).
template <class T>
concept ListsMembers = requires(T& v) {
    T::members(v, [](auto&...) {});
};
template <class T> void pack(std::string& out, const T& v) {
    if constexpr (requires { v.pack(out); })
        v.pack(out);
    else if constexpr (ListsMembers<T>)
        T::members(v, [&](const auto&... member) { (pack(out, member), ...); });
    else if constexpr (is_vector<T>::value || std::is_same_v<T, std::string>) {
        const auto n = static_cast<std::uint32_t>(v.size());
        out.append(reinterpret_cast<const char*>(&n), sizeof n);
        for (const auto& e : v) pack(out, static_cast<const typename T::value_type&>(e));
    } else {
        static_assert(std::is_trivially_copyable_v<T>);
        out.append(reinterpret_cast<const char*>(&v), sizeof v);
    }
}
template <class T> void unpack(std::string_view& in, T& v) {
    if constexpr (requires { v.unpack(in); })
        v.unpack(in);
    else if constexpr (ListsMembers<T>)
        T::members(v, [&](auto&... member) { (unpack(in, member), ...); });
    else if constexpr (is_vector<T>::value || std::is_same_v<T, std::string>) {
        std::uint32_t n = 0;
        unpack(in, n);
        if (n > in.size()) raise_damaged_value(); // each element takes a byte at least
        v.clear();
        v.reserve(n);
        for (std::uint32_t i = 0; i < n; ++i) {
            typename T::value_type e{};
            unpack(in, e);
            v.push_back(std::move(e));
        }
    } else {
        if (in.size() < sizeof v) raise_damaged_value();
        std::memcpy(static_cast<void*>(&v), in.data(), sizeof v);
        in.remove_prefix(sizeof v);
    }
}

enum class Form { whole, real, text, packed }; // how a value is kept in the part file
template <class T> constexpr Form form_of() {
    if constexpr (std::is_same_v<T, double>)
        return Form::real;
    else if constexpr (std::is_same_v<T, std::string>)
        return Form::text;
    else if constexpr (std::is_enum_v<T> || std::is_integral_v<T> || is_reference<T>)
        return Form::whole;
    else
        return Form::packed;
}
template <class T> Value to_value(const T& v) {
    if constexpr (form_of<T>() == Form::packed) {
        Bytes b;
        pack(b.data, v);
        return b;
    } else if constexpr (form_of<T>() != Form::whole)
        return v;
    else if constexpr (is_reference<T> && !std::is_same_v<T, BV_ENTITY_t>)
        return std::int64_t{v.tag};
    else
        return static_cast<std::int64_t>(v);
}
template <class T> void from_value(T& v, Value&& x) {
    if constexpr (form_of<T>() == Form::real)
        if (x.index() == 0) x = std::numeric_limits<double>::quiet_NaN(); // which the part file keeps as an empty value
    if (x.index() != static_cast<std::size_t>(form_of<T>()) + 1) raise_damaged_value();
    if constexpr (form_of<T>() == Form::packed) {
        std::string_view in = std::get<Bytes>(x).data;
        T read{};
        unpack(in, read);
        if (!in.empty()) raise_damaged_value();
        v = std::move(read);
    } else if constexpr (form_of<T>() != Form::whole)
        v = std::get<T>(std::move(x));
    else if constexpr (is_reference<T> && !std::is_same_v<T, BV_ENTITY_t>)
        v.tag = static_cast<tag_t>(std::get<std::int64_t>(x));
    else
        v = static_cast<T>(std::get<std::int64_t>(x));
}

struct Type {
    Value (*get)(const void* member);
    void (*put)(void* member, Value&&);
    void (*references)(void* member, const ReferenceVisitor&); // null: the type holds none
    const Class& (*named_class)();
    // A copy in raw memory, as undo keeps it.
    std::size_t size, alignment;
    void (*copy)(void* to, const void* member);
    void (*give_back)(void* member, void* copy);
    void (*end)(void* copy);
};
template <class T> constexpr auto reference_walk() -> void (*)(void*, const ReferenceVisitor&) {
    // A plain tag would neither be mapped on load nor count as a reference: members are Ref, Owned or Tag.
    static_assert(!std::is_same_v<T, tag_t>, "declare the member as OM::Ref, OM::Owned or OM::Tag");
    if constexpr (holds_references<T>())
        return [](void* p, const ReferenceVisitor& f) { visit_references(*static_cast<T*>(p), f); };
    else
        return nullptr;
}
template <class T>
inline constexpr Type type_of{[](const void* p) { return to_value(*static_cast<const T*>(p)); },
                              [](void* p, Value&& v) { from_value(*static_cast<T*>(p), std::move(v)); },
                              reference_walk<T>(),
                              named_class<T>(),
                              sizeof(T),
                              alignof(T),
                              [](void* to, const void* p) { new (to) T(*static_cast<const T*>(p)); },
                              [](void* p, void* copy) { *static_cast<T*>(p) = std::move(*static_cast<T*>(copy)); },
                              [](void* copy) { static_cast<T*>(copy)->~T(); }};
} // namespace KYR::OM
