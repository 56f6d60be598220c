// Values that pass between scripts, C callers and C++: what each C++ type is called, how it looks in a C argument, and
// how it becomes a Value and comes back.
#pragma once
#include "host/om/object.h"
#include <cstddef>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <variant>
#include <vector>

namespace QVOpen {
struct BaseCallback;
}

namespace KYR::JAM {

// ---- values -----------------------------------------------------------------------------------------------------

struct Tag { // every object: builders, features, faces; 0 = none
    tag_t tag = 0;
    bool operator==(const Tag&) const = default;
};
struct Value;
using Values = std::vector<Value>; // the elements of an array, or the fields of a structure in their order
using Callback = std::shared_ptr<const QVOpen::BaseCallback>;
struct Value : std::variant<std::monostate, bool, int, double, std::string, Tag, Values, Callback> {
    using variant::variant;
};

// Of a kind that only the call tells: a truth value, a number, a text, or nothing.
struct Plain {
    Value value;
};
struct PlainCell { // the same for C callers
    enum : int { nothing, logical, whole, real, text } kind;
    double number;
    const char* string;
};

// ---- declared types ---------------------------------------------------------------------------------------------

// Known by name to scripts and journals as long as its library is loaded.
class Enumeration {
  public:
    Enumeration(const char* name, std::string_view members); // "A, B = 5, C": C is 6
    ~Enumeration();
    Enumeration(const Enumeration&) = delete;
    static std::vector<const Enumeration*> all();

    const std::string name;
    const std::vector<std::pair<std::string, int>> members;
};

enum class Kind { Int, Double, Logical, Enum, String, Tag, Ptr, Struct, Function, Plain };
struct Field;
struct Type {
    Kind kind;
    const char* name = "";           // of the class, enumeration, structure or kind of function
    std::size_t size = 0, align = 1; // of one C cell
    const Enumeration* enumeration = nullptr;
    const std::vector<Field>* fields = nullptr; // of a structure
    bool array = false;
    bool counted = true; // an array's length has a C cell of its own; false: the array before it tells it
    const char *list = nullptr, *element = nullptr; // a typed list: the general list class, and what it may hold

    Type one() const { // the type of an array's elements
        Type t = *this;
        t.array = false;
        return t;
    }
};
struct Field {
    const char* name;
    Type type;
};
template <class T> constexpr Type cell(Kind kind, const char* name = "") { return {kind, name, sizeof(T), alignof(T)}; }
Type structure(const char* name, const std::vector<Field>&); // laid out as a C compiler does

Value load(const Type&, const void* cell);         // C cell -> value
void store(const Type&, const Value&, void* cell); // value -> C cell; texts are allocated for the caller
OM::Object* object(const Value&);                  // null for none; raises for a tag without object
[[noreturn]] void wrong_kind(std::string_view expected);

template <class E> struct EnumOf;
template <class S> struct StructOf;

// Beside an enumeration, outside of all namespaces:
// JA_ENUM(KYR::WeldJA::FilletBuilder::EnumContour, "QVOpen.Weld.FilletBuilder.EnumContour", "None,Convex,Flush")
#define JA_ENUM(E, NAME, MEMBERS)                                                                                      \
    template <> struct KYR::JAM::EnumOf<E> { static inline const KYR::JAM::Enumeration enumeration{NAME, MEMBERS}; };
// The enumeration and its description in one: JA_NEW_ENUM(KYR, Units, "QVOpen.Part.Units", Millimeters, Inches = 5)
#define JA_NEW_ENUM(NAMESPACE, E, NAME, ...)                                                                           \
    namespace NAMESPACE {                                                                                              \
    enum class E : int { __VA_ARGS__ };                                                                                \
    }                                                                                                                  \
    JA_ENUM(NAMESPACE::E, NAME, #__VA_ARGS__)
// Beside a structure: JA_STRUCT(Point3, "QVOpen.Point3d", JA_FIELD("X", x), JA_FIELD("Y", y), JA_FIELD("Z", z)).
// Fields may be of any type that a member line may use.
#define JA_STRUCT(S, NAME, ...)                                                                                        \
    template <> struct KYR::JAM::StructOf<S> {                                                                         \
        static constexpr const char* name = NAME;                                                                      \
        template <class T, class F> static void each(T& s, const F& f) { __VA_ARGS__; }                                \
    };
#define JA_FIELD(NAME, MEMBER) f(NAME, s.MEMBER)
template <class S, class F> void each_member(S& s, const F& f) {
    StructOf<std::remove_const_t<S>>::each(s, [&](const char*, auto& member) { f(member); });
}

// ---- C++ types --------------------------------------------------------------------------------------------------

template <class... T> struct List {};

// type(), to(), from(), and the C parameters of an input (In) and of an output (Out).
template <class T, class = void> struct As;

template <class T, Kind K> struct Basic {
    using In = List<T>;
    using Out = List<void*>;
    static Type type() { return cell<T>(K); }
    static Value to(T v) { return v; }
    static T from(const Value& v) {
        if (const auto* p = std::get_if<T>(&v)) return *p;
        wrong_kind(K == Kind::Logical ? "true or false" : "a number");
    }
};
template <> struct As<int> : Basic<int, Kind::Int> {};
template <> struct As<bool> : Basic<bool, Kind::Logical> {};
template <> struct As<double> : Basic<double, Kind::Double> {
    static double from(const Value& v) {
        if (const auto* i = std::get_if<int>(&v)) return *i;
        return Basic::from(v);
    }
};
template <> struct As<std::string> {
    using In = List<const char*>;
    using Out = List<void*>;
    static Type type() { return cell<char*>(Kind::String); }
    static Value to(const std::string& s) { return s; }
    static std::string from(const Value& v) {
        if (const auto* p = std::get_if<std::string>(&v)) return *p;
        wrong_kind("a text");
    }
};
template <> struct As<tag_t> {
    using In = List<tag_t>;
    using Out = List<void*>;
    static Type type() { return cell<tag_t>(Kind::Tag, "QVOpen.QVObject"); }
    static Value to(tag_t t) { return Tag{OM::find(t) ? t : 0}; } // it may have been deleted since it was given
    static tag_t from(const Value& v) {
        if (v.index() == 0) return 0;
        if (const auto* p = std::get_if<Tag>(&v)) return p->tag;
        wrong_kind("an object");
    }
};
template <> struct As<OM::Tag> : As<tag_t> {};
template <class E> struct As<E, std::enable_if_t<std::is_enum_v<E>>> {
    using In = List<int>;
    using Out = List<void*>;
    static Type type() {
        Type t = cell<int>(Kind::Enum, EnumOf<E>::enumeration.name.c_str());
        t.enumeration = &EnumOf<E>::enumeration;
        return t;
    }
    static Value to(E e) { return static_cast<int>(e); }
    static E from(const Value& v) { return static_cast<E>(As<int>::from(v)); }
};

// A class that scripts know says so with OM_JOURNAL_CLASS("QVOpen.…").
template <class T> constexpr const char* journal_class() {
    if constexpr (requires { T::journalClass; })
        return T::journalClass;
    else
        return "QVOpen.TaggedObject";
}
template <class T> struct As<T*, std::enable_if_t<std::is_base_of_v<OM::Object, T>>> {
    using In = List<void*>;
    using Out = List<void*>;
    static Type type() { return cell<T*>(Kind::Ptr, journal_class<T>()); }
    static Value to(const T* o) { return Tag{OM_ask_object_tag(o)}; }
    static T* from(const Value& v) {
        OM::Object* o = object(v);
        T* t = dynamic_cast<T*>(o);
        if (o && !t) wrong_kind(journal_class<T>());
        return t;
    }
};
// An object that C callers name by its tag instead.
template <class T> struct ByTag {
    T* object;
    ByTag(T* o) : object(o) {}
    operator T*() const { return object; }
};
template <class T> struct As<ByTag<T>> : As<T*> {
    using In = List<tag_t>;
    static Type type() { return cell<tag_t>(Kind::Tag, journal_class<T>()); }
};
// Members of objects: a reference to one class is passed like a pointer, one to just any object by its tag.
template <class T, OM::Reference K> struct As<OM::ReferenceTo<T, K>> : As<T*> {
    static Value to(const OM::ReferenceTo<T, K>& r) { return Tag{OM_ask_object_tag(r.get())}; }
};
template <OM::Reference K> struct As<OM::ReferenceTo<OM::Object, K>> : As<tag_t> {
    static Value to(const OM::ReferenceTo<OM::Object, K>& r) { return Tag{OM_ask_object_tag(r.get())}; }
    static OM::ReferenceTo<OM::Object, K> from(const Value& v) {
        return OM::ReferenceTo<OM::Object, K>::of(As<tag_t>::from(v));
    }
};

template <class S> struct As<S, std::void_t<decltype(StructOf<S>::name)>> {
    using In = List<const void*>;
    using Out = List<void*>;
    static Type type() {
        static const std::vector<Field> fields = [] {
            std::vector<Field> out;
            S s{};
            StructOf<S>::each(s, [&]<class T>(const char* name, T&) { out.push_back({name, As<T>::type()}); });
            return out;
        }();
        return structure(StructOf<S>::name, fields);
    }
    static Value to(const S& s) {
        Values out;
        StructOf<S>::each(s, [&]<class T>(const char*, const T& v) { out.push_back(As<T>::to(v)); });
        return out;
    }
    static S from(const Value& v) {
        const auto* fields = std::get_if<Values>(&v);
        S s{};
        std::size_t i = 0;
        StructOf<S>::each(s, [&]<class T>(const char*, T& m) {
            if (!fields || i == fields->size()) wrong_kind(StructOf<S>::name);
            m = As<T>::from((*fields)[i++]);
        });
        return s;
    }
};
template <class T> struct As<std::vector<T>> {
    using In = List<int, const void*>; // count and array, or the places for them
    using Out = List<void*, void*>;
    static Type type() {
        Type t = As<T>::type();
        t.array = true;
        return t;
    }
    static Value to(const std::vector<T>& a) {
        Values out;
        out.reserve(a.size());
        for (const T& x : a) out.push_back(As<T>::to(x));
        return out;
    }
    static std::vector<T> from(const Value& v) {
        std::vector<T> out;
        if (v.index() == 0) return out;
        const auto* a = std::get_if<Values>(&v);
        if (!a) wrong_kind("an array");
        out.reserve(a->size());
        for (const Value& x : *a) out.push_back(As<T>::from(x));
        return out;
    }
};
// An output of the same length as the array before it: C callers get one count for both.
template <class T> struct OfSameLength : std::vector<T> { using std::vector<T>::vector; };
template <class T> struct As<OfSameLength<T>> : As<std::vector<T>> {
    using Out = List<void*>;
    static Type type() {
        Type t = As<std::vector<T>>::type();
        t.counted = false;
        return t;
    }
};
template <> struct As<Plain> {
    using In = List<const void*>;
    using Out = List<void*>;
    static Type type() { return cell<PlainCell>(Kind::Plain); }
    static Value to(const Plain& p) { return p.value; }
    static Plain from(const Value& v) { return {v}; }
};
template <> struct As<Callback> {
    using In = List<void*>; // a plain function
    static Type type() { return cell<void*>(Kind::Function); }
    static Callback from(const Value& v) {
        const auto* p = std::get_if<Callback>(&v);
        return p ? *p : nullptr;
    }
};
} // namespace KYR::JAM
