// Objects with a tag: their classes, their attribute tables and their references.
//
// A class states each of its members once, in one line between OM_BEGIN and OM_PUBLIC, behind which all is public.
// Undo, copying, reference queries and the part file all read that table; no class writes code for any of them.
#pragma once
#include "host/om/value.h"
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace KYR::OM {

// ---- classes ----------------------------------------------------------------------------------------------------

struct Attribute {
    int number;
    const char* name;
    const Type* type;
    void* (*member)(Object&);
    // Filled in by the class that declares it.
    const Class* declared_by = nullptr;
    std::size_t place = 0; // in the memory that keeps all values of an object

    bool is_stored() const;
};

enum Kind : unsigned {
    builder = 4096,
    builder_part = 4608,
    parameters = 512,
    handle = 2,  // stands for a piece of a body and is named by it; gets a number only when somebody asks
    derived = 4, // follows from other objects: never written, made again when needed
    abstract_class = 1
};

struct Class {
    std::string name;
    const Class* parent;
    std::uint32_t number;
    unsigned kind;
    std::string group;
    int version;
    std::vector<std::string> former_names;
    std::unique_ptr<Object> (*create)();                      // null for an abstract class
    std::vector<Attribute> own;                               // without those of the parent
    std::vector<const Attribute*> all_attributes, references; // with the parent's, those first
    std::size_t values_size = 0;

    Class(std::string name, const Class* parent, std::uint32_t number, unsigned kind, std::string group, int version,
          std::vector<std::string> former_names, std::unique_ptr<Object> (*create)(), std::vector<Attribute> own);
    ~Class(); // withdraws the class when its module is unloaded
    Class(const Class&) = delete;

    bool is_a(const Class&) const;
    bool is_transient() const { return kind & (builder | derived); } // never written to a file
    static const Class* of_name(std::string_view);                   // also by a former name; null when not registered
    static std::vector<const Class*> all();
};
// Members that only matter while the program runs have numbers below that of their class.
inline bool Attribute::is_stored() const {
    return !declared_by->is_transient() && std::int64_t{number} > std::int64_t{declared_by->number};
}

// ---- objects ----------------------------------------------------------------------------------------------------

class Object {
  public:
    Object() = default;
    virtual ~Object() = default;
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

    virtual const Class& ask_class() const { return ThisClass(); }
    static const Class& ThisClass();
    virtual std::string ask_journal_class_name() const { return {}; }

    tag_t ask_tag() const { return m_tag; }
    tag_t ask_part() const; // the part of the top owner
    Object* ask_owner() const { return find(m_owner); }
    Object* ask_top(); // last in the chain of owners
    void log();        // before a change; does nothing when undo already knows the old values

    // Deletes the owned sub-objects. Overrides do their own work first, then call the base.
    virtual void cascade_destroy();

    // What the update asks of an object that was logged for it.
    virtual int rebuild() { return 0; }                    // 0 or the error code
    virtual bool is_up_to_date() { return false; }         // asked when something that it may rest on was built again
    virtual int post_update() { return 0; }                // after the geometry of all objects of the round
    virtual std::uint64_t time_stamp() const { return 0; } // its place among them; 0: before all that have one
    virtual std::vector<Object*> ask_dependents() const { return {}; }
    virtual void on_logged_as_dependent(Object& /*deleted*/) {}
    virtual bool is_condemned() const { return false; } // dies when nothing refers to it
    // Made for those who refer to it, such as a collector, a section or an expression: it follows what it refers to,
    // and stays while somebody uses it.
    virtual bool is_auxiliary() const { return false; }
    // Asked before an object that was logged for deletion goes; `going` holds all that go in the same update.
    virtual bool may_be_deleted(const class Set& going) const;
    virtual void on_loaded() {} // after all objects of the part were read

  protected:
    void set_part(tag_t); // of an object that was made without one
    // A builder owns what it made until a stored object uses it. It does not take over what is used already.
    void release_used();
    // Logs, stores, and takes over the objects that an owning member now names.
    template <class T, class V> void set(T& member, V&& value) {
        log();
        member = std::forward<V>(value);
        adopt(member);
    }
    // index == size appends, a larger one raises 201
    template <class T, class V> void set_at(std::vector<T>& member, std::size_t index, V&& value) {
        if (index > member.size()) raise_index(index, member.size());
        log();
        if (index == member.size())
            member.push_back(std::forward<V>(value));
        else
            member[index] = std::forward<V>(value);
        if constexpr (holds_references<T>()) adopt(member[index]); // alone: lists of thousands are filled this way
    }
    template <class T> static const T& at(const std::vector<T>& member, std::size_t index) {
        if (index >= member.size()) raise_index(index, member.size());
        return member[index];
    }

  private:
    friend struct Store;
    template <class T> void adopt(T& member) {
        if constexpr (holds_references<T>())
            visit_references(member, [this](std::uint32_t& t, Reference k) {
                if (k == Reference::owned) own(t);
            });
    }
    void own(tag_t);
    std::vector<Object*> ask_owned(); // each once
    [[noreturn]] static void raise_index(std::size_t index, std::size_t size);

    tag_t m_tag = 0, m_owner = 0, m_part = 0;
    bool m_going = false;         // is being deleted
    bool m_touched = false;       // its references may have changed since somebody asked for them
    std::uint64_t m_recorded = 0; // serial number of the last undo record
};

// ---- one line for each member -----------------------------------------------------------------------------------

template <auto M> struct member_of;
template <class C, class T, T C::*M> struct member_of<M> {
    using type = T;
    static void* address(Object& o) { return &(static_cast<C&>(o).*M); }
};
template <auto M> Attribute attribute(int number, const char* name) {
    return {number, name, &type_of<typename member_of<M>::type>, &member_of<M>::address, nullptr, 0};
}

// Each attribute line adds an overload of om_attribute, told apart by its line number; this walks the lines. They are
// templates so that only the file which registers the class compiles them.
template <int> struct Line {};
template <class C, int I> void collect(std::vector<Attribute>& out) {
    if constexpr (requires { C::om_attribute(Line<I>{}); }) out.push_back(C::om_attribute(Line<I>{}));
}
template <class C> std::vector<Attribute> attributes() {
    std::vector<Attribute> out;
    [&]<int... I>(std::integer_sequence<int, I...>) { (collect<C, C::om_first_line + 1 + I>(out), ...); }
    (std::make_integer_sequence<int, C::om_last_line - C::om_first_line - 1>{});
    return out;
}
template <class C, unsigned K> std::unique_ptr<Object> (*maker())() {
    if constexpr ((K & abstract_class) != 0)
        return nullptr;
    else
        return [] { return std::unique_ptr<Object>(new C); };
}

#define OM_BEGIN(NAME, BASE)                                                                                           \
  public:                                                                                                              \
    using Self = NAME;                                                                                                 \
    using Super = BASE;                                                                                                \
    static const KYR::OM::Class& ThisClass();                                                                          \
    const KYR::OM::Class& ask_class() const override { return ThisClass(); }                                           \
    static constexpr int om_first_line = __LINE__;                                                                     \
    static void om_attribute(); /* hides those of the base */
#define OM_PUBLIC                                                                                                      \
  public:                                                                                                              \
    static constexpr int om_last_line = __LINE__;
// The member, its number and its default; accessors are written by hand.
#define OM_MEMBER(NUMBER, TYPE, MEMBER, ...)                                                                           \
  protected:                                                                                                           \
    TYPE MEMBER{__VA_ARGS__};                                                                                          \
                                                                                                                       \
  public:                                                                                                              \
    static constexpr int MEMBER##AttId = NUMBER;                                                                       \
    template <class S = Self> static KYR::OM::Attribute om_attribute(KYR::OM::Line<__LINE__>) {                        \
        return KYR::OM::attribute<&S::MEMBER>(NUMBER, #MEMBER);                                                        \
    }
// A member with GetName() and a SetName(value) that logs it for undo.
#define OM_ATTRIBUTE(NUMBER, TYPE, NAME, MEMBER, ...)                                                                  \
    OM_MEMBER(NUMBER, TYPE, MEMBER __VA_OPT__(, ) __VA_ARGS__)                                                         \
    const TYPE& Get##NAME() const { return MEMBER; }                                                                   \
    void Set##NAME(TYPE value) { set(MEMBER, std::move(value)); }
// The name under which scripts and journals know the class: "QVOpen.Weld.FilletBuilder".
#define OM_JOURNAL_CLASS(NAME)                                                                                         \
  public:                                                                                                              \
    static constexpr char journalClass[] = NAME;                                                                       \
    std::string ask_journal_class_name() const override { return journalClass; }
// In one source file: class, number, kind, version group, group version, former names.
#define OM_REGISTER(NAME, NUMBER, KIND, GROUP, VERSION, ...)                                                           \
    const KYR::OM::Class& NAME::ThisClass() {                                                                          \
        static const KYR::OM::Class c{#NAME,                                                                           \
                                      &NAME::Super::ThisClass(),                                                       \
                                      NUMBER,                                                                          \
                                      KIND,                                                                            \
                                      GROUP,                                                                           \
                                      VERSION,                                                                         \
                                      {__VA_ARGS__},                                                                   \
                                      KYR::OM::maker<NAME, KIND>(),                                                    \
                                      KYR::OM::attributes<NAME>()};                                                    \
        return c;                                                                                                      \
    }                                                                                                                  \
    [[maybe_unused]] static const KYR::OM::Class& OM_UNIQUE(om_registered_, __COUNTER__) = NAME::ThisClass();
// A builder, which no part file holds; these are numbered by themselves.
#define OM_REGISTER_BUILDER(NAME, NUMBER) OM_REGISTER(NAME, (1u << 31) + NUMBER, KYR::OM::builder, #NAME, 0)
#define OM_UNIQUE(A, B) OM_UNIQUE_(A, B)
#define OM_UNIQUE_(A, B) A##B

// A record with an owner.
class SubObject : public Object {
    OM_BEGIN(SubObject, Object)
    OM_PUBLIC
};

// Has a name that the user can see and change.
class TaggedObject : public Object {
    OM_BEGIN(TaggedObject, Object)
    OM_ATTRIBUTE(1, std::string, UserName, m_userName)
    OM_PUBLIC
};

// ---- making, finding, deleting ----------------------------------------------------------------------------------

Object* create(const Class&, tag_t part = 0);
template <class T> T* create(tag_t part = 0) { return static_cast<T*>(create(T::ThisClass(), part)); }
// Makes an object and lets it set itself up; when that raises, the half-made object goes again.
template <class T> struct Factory { template <class... A> static T* Create(A&&... a); };
void destroy(Object*); // at once, with its owned objects; null and already deleted ones are skipped
Object* deep_copy(const Object&, const Object* beside); // with what it owns; same owner and part as `beside`
// The old object keeps its tag and takes the data of another one of its class, which is deleted with the old data.
void replace_data(Object& old, Object& source);

// Objects of a derived class keep their tag while they come and go with what they follow from; undo knows nothing of
// that. Whoever makes them keeps them, and shows or hides them.
tag_t reserve_tag();
std::shared_ptr<Object> create_derived(const Class&, tag_t reserved);
void show_derived(const std::shared_ptr<Object>&, bool);

template <class T> T* find_as(tag_t t) { return dynamic_cast<T*>(find(t)); }
std::vector<Object*> objects_of(tag_t part, const Class&);
std::vector<Object*> referencing(tag_t, const Class& of_top, tag_t in_part = 0);
template <class T> T* known_as(Object* o) { return static_cast<T*>(o); }
template <class T> std::vector<T*> objects_of(tag_t part) { // in the order of creation; part 0: of all parts
    return each(objects_of(part, T::ThisClass()), known_as<T>);
}
// Top owners of what refers to the object, each once. Thousands may refer to a plate, but few in any one part.
template <class T> std::vector<T*> referencing(tag_t t, tag_t in_part = 0) {
    return each(referencing(t, T::ThisClass(), in_part), known_as<T>);
}
std::vector<tag_t> ask_references(tag_t); // the other way round: what the object itself refers to or owns, each once

bool is_stub(tag_t); // stands for an object of a part that is not loaded
// Names an object the same way in every session: "part uid:number", a derived one by what it follows from. Draws the
// number when there is none yet.
std::string ask_handle(tag_t);
tag_t of_handle(std::string_view); // a stub when its part is not loaded; 0 for a text that names nothing
struct DerivedNames {              // how handles and part files name derived objects
    virtual ~DerivedNames() = default;
    virtual std::string handle_of(tag_t) = 0;      // never "uid:number"
    virtual tag_t of_handle(std::string_view) = 0; // also while its object cannot be there; 0 for another text
};
void set_derived_names(DerivedNames*);
std::uint32_t ask_number(tag_t); // the number within the part
tag_t of_number(tag_t part, std::uint32_t number);

// Unique tags in the order of insertion.
class Set {
  public:
    Set() = default;
    explicit Set(tag_span tags) {
        for (const tag_t t : tags) insert(t);
    }
    bool insert(tag_t); // false: already in it, or 0
    bool erase(tag_t);
    bool contains(tag_t) const;
    std::span<const tag_t> tags() const { return m_tags; }
    bool empty() const { return m_tags.empty(); }
    std::size_t size() const { return m_tags.size(); }
    void clear();
    auto begin() const { return m_tags.begin(); }
    auto end() const { return m_tags.end(); }

  private:
    std::vector<tag_t> m_tags;
    std::vector<tag_t> m_sorted;
};

namespace UserObjectName {
void Set(tag_t, const std::string&);
std::string Get(tag_t);
} // namespace UserObjectName

template <class T> template <class... A> T* Factory<T>::Create(A&&... a) {
    T* o = create<T>();
    try {
        o->InitCreate(std::forward<A>(a)...);
    } catch (...) {
        destroy(o);
        throw;
    }
    return o;
}
} // namespace KYR::OM

inline tag_t OM_ask_object_tag(const KYR::OM::Object* o) { return o ? o->ask_tag() : 0; }
